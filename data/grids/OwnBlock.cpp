#include "data/grids/OwnBlock.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"

static bool IsComposite(const CategoryChoice& list)
{
    return list.category == CategoryBlocks && list.block >= BlockComposite && list.block < BlockClass0;
}

static size_t CountLike(const CategoryChoice& list) { return IsComposite(list) ? g_compositeBlocks.size() : g_userBlocks.size(); }

bool COwnBlock::IsOwn(const CategoryChoice& list)
{
    return IsComposite(list) || (list.category == CategoryBlocks && list.block >= 0 && list.block < UserBlockMaximum);
}

bool COwnBlock::IsSame(const CategoryChoice& list, std::string_view name, const CategoryChoice& other, std::string_view otherName)
{
    return IsOwn(list) ? IsOwn(other) && IsComposite(list) == IsComposite(other) && name == otherName : list == other;
}

void COwnBlock::Remember(const CategoryChoice& list)
{
    m_name = IsOwn(list) ? GetCategoryName(list.category, list.block) : std::string();
    m_count = CountLike(list);
}

CategoryChoice COwnBlock::Follow(CategoryChoice list)
{
    list = FollowBlock(list, m_name);
    if (!m_name.empty() && GetCategoryName(list.category, list.block) != m_name && CountLike(list) < m_count)
        list = {};
    Remember(list); // it may have another name
    return list;
}
