#include "data/grids/OwnBlock.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"

bool COwnBlock::IsOwn(const CategoryChoice& list)
{
    return list.category == CategoryBlocks && list.block >= 0 && list.block < UserBlockMaximum;
}

void COwnBlock::Remember(const CategoryChoice& list)
{
    m_name = IsOwn(list) ? GetUserBlockName(FirstOwnBlock + list.block) : std::string();
    m_count = g_userBlocks.size();
}

CategoryChoice COwnBlock::Follow(CategoryChoice list)
{
    const int place = m_name.empty() ? -1 : FindUserBlockByName(m_name) - FirstOwnBlock;
    if (place >= 0)
        list.block = place;
    else if (!m_name.empty() && g_userBlocks.size() < m_count)
        list = {};
    Remember(list); // it may have another name
    return list;
}
