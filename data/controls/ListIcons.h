#pragma once

// Icons beside the rows of lists and trees.

#include "platform/ui/Lists.h"

#include <initializer_list>

enum ListIcon { FolderIcon = 148, InstrumentIcon = 324, FormulaIcon = 585 };

CImageList MakeListIcons(std::initializer_list<int> icons);
