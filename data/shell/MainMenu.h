#pragma once

// The main menu as one table. Entries whose command nobody takes are left out, and so are menus without entries.

#include "platform/ui/Menu.h"

#include <functional>

CMenu BuildMainMenu(const std::function<bool(int command)>& hasTarget);

// Commands of the frame that stand for a function of a page.
struct CommandFunction
{
    int command;
    int kind;
    int number;
};
const CommandFunction* FindCommandFunction(int command);

enum FrameCommand
{
    CommandConnect = 33297, CommandDisconnect = 33302, CommandBack = 4439, CommandExit = 57665, CommandAbout = 57664, CommandWizard = 32959, CommandFavorites = 32860,
    CommandDarkScheme = 34201, CommandLightScheme = 34202,
};
