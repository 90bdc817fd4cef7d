#pragma once

// The two bars at the left of the main frame: functions (instruments, commands, indicators) and information.

class CMyControlBar;

enum SideBar { FunctionSideBar, InfoSideBar, SideBarCount };
constexpr int FirstSideBarId = 0xE820, AssistBarId = FirstSideBarId + SideBarCount;

void ShowSideBar(SideBar bar, bool isShown);
CMyControlBar* FindSideBar(SideBar bar); // null while it has never shown
void ReturnSideBars();                   // with a new page in front: the last one may have hidden them for itself

void AddQjTab(); // the last of the function bar; its window is made at once, also while the bar is hidden
void RemoveQjTab();

void RebuildInstrumentTrees(); // they list blocks and markets
void RebuildFunctionTrees();   // they list the layouts
void RebuildIndicatorTrees();
void RebuildInformationTrees(); // some of it depends on the user's level and on his trade login
