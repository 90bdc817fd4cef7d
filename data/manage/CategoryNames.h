#pragma once

// The lists of instruments that a quote grid can show: their names, and the commands of menus and tabs that open them.

#include <optional>
#include <string>
#include <string_view>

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

// Blocks are numbered by their places, which move. This is the list whose block had that name; without one, the choice itself.
CategoryChoice FollowBlock(const CategoryChoice& choice, std::string_view blockName);

// What a grid opens with after the last one closed: blocks may have gone since.
CategoryChoice ClampStartCategory(CategoryChoice kept);
