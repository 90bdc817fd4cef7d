#pragma once

// Commands and menus that stand out in a colour of their own, wherever they appear.

#include "platform/ui/Menu.h"

std::optional<COLORREF> GetMenuColor(const CMenu::Item& item);
void UseMenuColors(); // from now on, in every menu and menu bar
