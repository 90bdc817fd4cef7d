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

// Addresses of the web that the edition has put into the help menu.
struct HelpLink
{
    std::string name;
    std::string address;
};
std::vector<HelpLink> GetHelpLinks();
