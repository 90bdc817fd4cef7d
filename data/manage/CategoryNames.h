#pragma once

// The lists of instruments that a quote grid can show: their names, and the commands of menus and tabs that open them.

#include <optional>
#include <string>

struct CategoryChoice
{
    int category = -1;
    int block = -1;
    bool operator==(const CategoryChoice&) const = default;
};

std::string GetCategoryName(int category, int block); // empty for a block that doesn't exist

std::optional<CategoryChoice> GetCategoryOfCommand(int command);
int GetCommandOfCategory(const CategoryChoice& choice); // 0 when no menu has it

CategoryChoice GetCategoryOfInstrument(int stock); // the list in which it is looked for first

// What a grid opens with after the last one closed: blocks may have gone since.
CategoryChoice ClampStartCategory(CategoryChoice kept);
