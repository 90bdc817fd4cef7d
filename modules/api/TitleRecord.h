#pragma once

#include <cstdint>

// A title of news, of the information tree or of a ranking list.
struct [[gnu::packed]] TitleRecord
{
    std::int32_t item;
    std::int32_t folder; // lists come sorted by this, largest first, then by the next
    std::int32_t order;
    char text[126];
    std::uint8_t rollKind;
    char reserved[31];
    std::uint8_t contentKind;
    char address[201];
};
static_assert(sizeof(TitleRecord) == 372);
