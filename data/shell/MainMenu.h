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

// Commands that bring a page to the front and nothing else. Null: none of these.
const char* FindPageToOpen(int command);

// Commands of a page that the main menu offers everywhere: the page comes to the front for them. Null: none of these.
const char* FindPageOfCommand(int command);

enum FrameCommand
{
    CommandNews = 605, CommandFundPlatform = 795, CommandBigFont = 4002, CommandBack = 4439, CommandFavorites = 32860, CommandWizard = 32959, CommandFormulas = 33031,
    CommandChooseInstrument = 33042, CommandCommSettings = 9272, CommandDeepIntraday = 33050, CommandLockCursor = 33090, CommandCalculator = 33251, CommandConnect = 33297, CommandDisconnect = 33302,
    CommandReplay = 33294, CommandHostNotice = 33307, CommandHomePage = 33047,
    CommandDarkScheme = 34201, CommandLightScheme = 34202, CommandSignInAnew = 34203, CommandHide = 34204, CommandIndicatorDesk = 34205,
    CommandConnectExtended = 34383,
    CommandFirstHelpLink = 34211, CommandLastHelpLink = 34219,
    CommandAbout = 57664, CommandExit = 57665, CommandHelp = 57667,
};

// Addresses of the web that the edition has put into the help menu.
struct HelpLink
{
    std::string name;
    std::string address;
};
std::vector<HelpLink> GetHelpLinks();
