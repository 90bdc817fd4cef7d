#pragma once

// The information items of the first provider, as far as the user's level and branch let him see them.

#include "modules/api/MetaItem.h"
#include "modules/api/Origin.h"

#include <string>
#include <vector>

class CMetaItems
{
public:
    void Load(bool isSecondPart);
    bool IsItemAllowed(const META_ITEM_INFO& item) const;

    std::vector<META_ITEM_INFO> items;
    Origin origin = Origin::Outside; // of their addresses

private:
    void LoadRights();
    void ReadItems(bool isSecondPart);
    bool IsListed(const META_ITEM_INFO& item) const;

    int m_level = 0;
    std::vector<std::pair<int, bool>> m_rights; // to columns
};

struct LevelText
{
    std::string text;
    bool isKnown = true;
};
LevelText GetLevelText(bool asHtml);
std::string GetBranchPhone(int branch);
