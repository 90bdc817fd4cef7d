#pragma once

// A command of the main frame, with its place in the menu and its key. The page in front is asked before it.
//
//     static const FrameCommand showsDiary(CommandDiary, [](CWnd& frame) { CDiaryDlg(&frame).DoModal(); });
//     static const MenuEntry diaryEntry(CommandDiary, "投资日记\tCtrl+J", CommandCalculator);
//     static const FrameShortcut diaryKey(CommandDiary, ACCEL::FCONTROL, 'J');

#include "data/store/Registered.h"
#include "platform/ui/Frame.h"

#include <functional>

struct FrameCommand : Registered<FrameCommand>
{
    struct Range
    {
        int first;
        int last;
    };
    using Update = std::function<void(CCmdUI& state)>; // greys or ticks it, just before it shows
    using IsOffered = std::function<bool()>;           // false: menus, tool bar and keyboard wizard leave it out

    FrameCommand(int id, std::function<void(CWnd& frame)> action, Update updater = {}, IsOffered offered = {});
    FrameCommand(Range range, std::function<void(CWnd& frame, int id)> action, Update updater = {}, IsOffered offered = {});

    static const FrameCommand* Find(int id);
    static bool Offers(int id);
    static bool Route(CWnd& frame, int id, CCmdUI* state); // as OnCmdMsg does

    Range ids;
    std::function<void(CWnd& frame, int id)> run;
    Update update;
    IsOffered isOffered;
};

// For a command that the table of the main menu doesn't list. It stands behind the entry of another command, offered or not.
struct MenuEntry : Registered<MenuEntry>
{
    MenuEntry(int id, const char* label, int behindCommand) : Registered(id), command(id), text(label), behind(behindCommand) {}

    int command;
    const char* text;
    int behind;
};

struct FrameShortcut : Registered<FrameShortcut>
{
    FrameShortcut(int command, int modifiers, int virtualKey) : key { modifiers, virtualKey, command } {}

    ACCEL key;
};
