#pragma once

// The page layouts that menus, tabs and the keyboard know: those of the installation first, then the user's own.

#include <string>
#include <string_view>
#include <vector>

struct ScreenLayoutRecord
{
    enum Kind { Custom = 0, System = 1 };
    std::string shortName; // of its file, without ".sp"
    std::string displayName;
    int kind = Custom;
    int number = 0; // 1 to 99: ".001" to ".099" on the keyboard; 0: none
    bool showsTab = true;
    bool leavesForInstrument = false; // a typed instrument opens in its own page

    std::string Path() const;
    std::string Shortcut() const; // ".001", or empty
};

constexpr int MostCustomLayouts = 99; // each has a number
extern std::vector<ScreenLayoutRecord> g_layouts;

void ReloadLayoutList();                                      // a file without a number of its own gets the first free one
int FindLayoutByName(std::string_view displayName, int kind); // letter case doesn't matter; -1
int FindLayoutByFile(std::string_view shortName, int kind);
int CountLayouts(int kind);
std::string GetLayoutFolder(int kind);
std::string GetNewLayoutPath();                         // of the one that has no name yet
bool WriteLayoutInfo(const ScreenLayoutRecord& layout); // its name, its number and what a typed instrument does
int GetFreeLayoutNumber();                              // 0: none is left
std::string FormatLayoutNumber(int number);             // "001"; empty outside 1 to 99

// Where one from outside belongs: in place of the user's own of that name, else in a file that no other has.
ScreenLayoutRecord FindPlaceForLayout(const std::string& shortName, std::string_view displayName);
