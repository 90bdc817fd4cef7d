/*
 * Holds the followers of the block table in one list, which each joins on construction, and calls
 * them when a block is renamed or the table is written.
 */
#include "data/manage/BlockTable.h"

#include "data/store/blocks/UserBlocks.h"

#include <vector>

static std::vector<const BlockTableFollower*>& Followers()
{
    // Built on first use, so a follower constructed during static initialization finds it ready.
    static std::vector<const BlockTableFollower*> followers;
    return followers;
}

BlockTableFollower::BlockTableFollower(void (*renamed)(int, std::string_view), void (*changed)()) : onRenamed(renamed), onChanged(changed)
{
    Followers().push_back(this);
}

void AnnounceBlockRenamed(int block, std::string_view name)
{
    for (const BlockTableFollower* follower : Followers())
        follower->onRenamed(block, name);
}

bool KeepBlockTable()
{
    const bool isSaved = SaveBlockConfig();
    AnnounceBlockChange();
    for (const BlockTableFollower* follower : Followers())
        follower->onChanged();
    return isSaved;
}
