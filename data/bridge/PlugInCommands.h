#pragma once

// Plug-ins that the menu offers, by the commands that stand for them. Some are only for users who have a certain right.

#include "platform/base/Types.h"

#include <string>
#include <vector>

struct PlugInCommand
{
    int command;
    std::string text;
};
std::vector<PlugInCommand> ListPlugInFunctions(); // then pages, then the edition's modules, in the order of their commands
bool RunPlugInFunction(int command, HWND frame);  // false: there is none
