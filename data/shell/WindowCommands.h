#pragma once

#include <string>
#include <vector>

// What an edition puts at the end of the tool bar: a command of the program, or one that starts another program.
struct EditionButton
{
    std::string caption;
    int command;
};
std::vector<EditionButton> GetEditionButtons();
