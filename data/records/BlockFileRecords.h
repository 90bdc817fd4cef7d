#pragma once

// The files in which a host delivers its blocks: a small tree of named nodes with values.

#include <cstdint>

struct [[gnu::packed]] RegTreeHeader
{
    char version[64];
    std::int32_t nodeTable; // offsets within the file
    std::int32_t valueArea;
    std::int32_t nodeCount;
    std::int32_t reserved;
    std::int32_t liveCount;
};
static_assert(sizeof(RegTreeHeader) == 84);

struct [[gnu::packed]] RegTreeNode
{
    char name[64];
    std::int32_t type;    // 0-63 key, 64-127 value; 0 and 64 carry nothing, 3 and 67 a text
    std::int32_t address; // meaningless in a file
    std::int32_t valueLength;
    std::int32_t valueOffset; // from the value area
    std::int32_t previousSibling;
    std::int32_t nextSibling;
    std::int32_t parent;
    std::int32_t firstChild;
    std::int32_t inUse;
};
static_assert(sizeof(RegTreeNode) == 100);

constexpr const char* SystemBlockFileVersion = "Registry ver:1.0 (1999-9-28)";
constexpr int SystemBlockMaximum = 400;

// A row of the value "Block\Val"; the key "Block" holds their number.
struct [[gnu::packed]] SysBlockFileRecord
{
    static constexpr int MostMembers = 400;
    char name[9];
    std::int16_t count;
    std::int16_t reserved;
    char codes[MostMembers][7];
};
static_assert(sizeof(SysBlockFileRecord) == 2813);
