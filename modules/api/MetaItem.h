#pragma once

// An entry of a provider's list of information, from the information settings or from INFO_GetMetaItem.

#include <cstdint>

struct [[gnu::packed]] META_ITEM_INFO
{
    enum Kind : std::int8_t { Group, Item, SubItem };

    std::int16_t id;
    std::int8_t kind;
    std::int16_t parent;
    std::int8_t level; // that it needs; negative: hidden
    std::int16_t column;
    char name[50];
    char address[255];  // or a word that stands for a function
    char branches[501]; // numbers of four digits; empty: all
};
static_assert(sizeof(META_ITEM_INFO) == 814);
