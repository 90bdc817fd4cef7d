#pragma once

// Changes of the table of the user's blocks, and those in higher rooms who keep names or numbers of blocks.

#include <string_view>

// Registers itself beside its code. Blocks are numbered by their place in the table.
struct BlockTableFollower
{
    BlockTableFollower(void (*renamed)(int block, std::string_view name), void (*changed)());

    void (*onRenamed)(int block, std::string_view name); // the table still has the old one
    void (*onChanged)();
};

void AnnounceBlockRenamed(int block, std::string_view name);
bool KeepBlockTable(); // writes it and tells the followers; false: it isn't on the disk
