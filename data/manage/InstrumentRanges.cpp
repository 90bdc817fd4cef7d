#include "data/manage/InstrumentRanges.h"

#include "data/manage/CategoryNames.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Text.h"

BlockRef MakeRange(RangeKind kind, int number, std::string_view name)
{
    BlockRef range { kind, static_cast<std::int16_t>(number) };
    text::SetField(range.owner, name);
    return range;
}

static std::vector<BlockRef> ListExtendedMarkets()
{
    std::vector<BlockRef> ranges;
    for (int order = 0; g_state.hasExtendedMarkets && order < DsMarketMaximum; ++order) {
        const int position = GetDsMarketByOrder(order);
        if (position >= 0)
            ranges.push_back(
                MakeRange(ExtendedMarketRange, CategoryExtended + g_dsMarkets[position].market, GetDsMarketNameByPosition(position)));
    }
    return ranges;
}

std::vector<BlockRef> ListRanges(RangeKind kind)
{
    constexpr int firstIds[] = { 0, BlockRegion, BlockIndustry, BlockConcept, BlockStyle, BlockIndex, BlockComposite, BlockClass0 };
    std::vector<BlockRef> ranges;
    switch (kind) {
    case NoRange: break;
    case ExtendedMarketRange: return ListExtendedMarkets();
    case CategoryRange:
        for (int category = 0; category <= CategoryBlockIndexes; ++category)
            ranges.push_back(MakeRange(kind, category, GetCategoryName(category, -1)));
        break;
    case UserBlockRange:
        for (const UserBlock& block : g_userBlocks)
            ranges.push_back(MakeRange(kind, static_cast<int>(ranges.size()), block.name));
        break;
    default:
        for (int id = firstIds[kind]; id < firstIds[kind + 1]; ++id) {
            if (const std::string name = GetCategoryName(CategoryBlocks, id); !name.empty())
                ranges.push_back(MakeRange(kind, id - firstIds[kind], name));
        }
    }
    return ranges;
}
