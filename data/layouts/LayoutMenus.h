#pragma once

// The menus of custom layouts, and the units that can be placed through them.

#include "platform/ui/Menu.h"

#include <optional>

struct UnitChoice
{
    int type;
    int style;
};
std::optional<UnitChoice> FindUnitOfCommand(int command);
bool IsUnitOffered(int command); // the login and the edition have what it shows

// An edition that is a centre of information gives its own layouts the whole window.
bool IsInformationEdition();

CMenu BuildEditMenu();                          // of the right button, while a layout is being edited
CMenu BuildLayoutMenu();                        // of the first tab
CMenu BuildClickModeMenu();                     // what a click into a list does
void AddLayoutMenuItems(CMenu& menu, int kind); // each layout of the kind, with its keys
