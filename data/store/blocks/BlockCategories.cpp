/*
 * Turns a category, a block number or a BlockRef into a list of positions in the stock table.
 * GetCategoryCodes is the hub: it sends extended markets and plain groups to the table, blocks to
 * GetBlockList and the rest to GetSpecialList. GetBlockRefCodes translates a stored reference into
 * such a request, and GatherBlockCodes merges several of them without repeats. Which block indexes
 * and industries appear depends on the classification settings in g_state, and some lists come
 * from callbacks in g_shell, which may be unset.
 */
#include "data/store/blocks/BlockCategories.h"

#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>

// False means either that the code is unknown or that the list is full; a full list skips the
// lookup. Repeats are not filtered out.
bool AppendCode(IndexList& list, std::string_view code, int market, int maximum)
{
    const int index = static_cast<int>(list.size()) < maximum ? g_stockTable->GetCodeIndex(code, market) : -1;
    if (index >= 0)
        list.push_back(static_cast<std::int16_t>(index));
    return index >= 0;
}

static IndexList Cut(IndexList list, int maximum)
{
    // A negative maximum must become 0 before the cast, or -1 would turn into a huge size and
    // nothing would be cut.
    if (list.size() > static_cast<size_t>(std::max(maximum, 0)))
        list.resize(std::max(maximum, 0));
    return list;
}

// Block ids below BlockRegion are the user's own, the same bound that GetBlockList uses; -1 stands
// for no block.
bool IsUserBlockCategory(int category, int blockId)
{
    return category == CategoryFavorites || category == CategoryCondition
        || (category == CategoryBlocks && blockId != -1 && blockId < BlockRegion);
}

// Special lists

// Which of the block indexes the user wants to see.
static bool IsShownBlockIndex(std::string_view code)
{
    // The order must match the numbers kept in g_state.specialIndexSet.
    enum { AllSets, Industries, Concepts, Styles, Regions, Market };
    // Decided by the code alone, so this set works without the config tables; for the others, a
    // code without a record there is not shown.
    if (g_state.specialIndexSet == Market)
        return code.starts_with("8800");
    const IndexConfigRecord* index = g_configTables ? g_configTables->FindIndexConfig(code) : nullptr;
    if (!index)
        return false;
    switch (g_state.specialIndexSet) {
    // Types 3 to 5 are regions, concepts and styles. Industries of the classification not in use
    // stay out even here.
    case AllSets: return IsIndustryDefinition(*index) || (index->type >= 3 && index->type <= 5);
    case Industries: return IsIndustryDefinition(*index);
    case Concepts: return index->type == 4;
    case Styles: return index->type == 5;
    case Regions: return index->type == 3;
    default: return false;
    }
}

bool IsIndustryDefinition(const IndexConfigRecord& index)
{
    // The second classification overrides the special one, whatever that holds.
    const int choice = g_state.useSecondClassification ? 2 : g_state.specialClassification;
    if (choice == 2)
        return index.type == 8;
    // Choice 1 goes by the fifth field, any other by a memberText of exactly five characters. A
    // type 2 record with such a text and a fifth of 0 therefore counts under choice 0 but not
    // under 1.
    return index.type == 2 && (choice == 1 ? index.fifth != 0 : text::Field(index.memberText).size() == 5);
}

static IndexList GetBlockIndexes(int maximum)
{
    return SelectCodes(maximum, [](const CodeRecord& record) {
        const std::string_view code = text::Field(record.code);
        // Without block indexes of their own, codes from 8 on are taken unsorted, except those
        // beginning with 88888. Otherwise 880012 passes in the Market set, while 880301 needs a
        // fitting config record and another set.
        if (!g_state.hasBlockIndexes)
            return code.starts_with('8') && !code.starts_with("88888");
        return code.starts_with("880") && IsShownBlockIndex(code);
    });
}

// Keeps the order of the source, including repeats. The codes are looked up without a market,
// unknown ones are skipped, and an unset callback gives an empty list.
static IndexList FromCodes(const std::function<std::vector<ShellServices::TradeCode>()>& source, int maximum)
{
    IndexList found;
    for (const auto& each : source ? source() : std::vector<ShellServices::TradeCode>()) {
        const int index = g_stockTable->GetCodeIndexAnyMarket(each.code);
        if (index >= 0 && static_cast<int>(found.size()) < maximum)
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

static IndexList GetSpecialList(int category, int maximum, int strategy)
{
    // The callback isn't told the maximum, so its list is cut afterwards.
    const auto signals = [maximum](int kind) { return g_shell.signalStocks ? Cut(g_shell.signalStocks(kind), maximum) : IndexList(); };
    switch (category) {
    case CategoryFavorites: return GetBlockCodes(FavoritesBlock, maximum);
    case CategoryCondition: return GetBlockCodes(ConditionBlock, maximum);
    case CategoryThirdBoard:
        return SelectCodes(maximum, [](const CodeRecord& record) { return record.market == Shenzhen && record.code[0] == '4'; });
    case CategoryBlockIndexes: return GetBlockIndexes(maximum);
    case CategoryHShares: return GetHShareCompanyCodes(maximum);
    case CategoryOwnInstruments: return SelectCodes(maximum, [](const CodeRecord& record) { return IsLocalCustomCode(&record); });
    case CategoryTradeCache: return FromCodes(g_shell.tradeCache, maximum);
    case CategoryLinks: return GetLinkedCodes(-1, maximum);
    case CategorySignal0: return signals(0);
    case CategoryFlowScreen: return g_flowScreen.ScreenByFlow(maximum);
    case CategorySignal1: return signals(1);
    case CategoryFlowTop: return Cut(g_flowTopScreen.ScreenTopFlow(), maximum);
    case CategorySignal3: return signals(3);
    case CategorySignal4: return signals(4);
    case CategorySignal5: return signals(5);
    case CategoryStrategy: return g_shell.strategyStocks ? Cut(g_shell.strategyStocks(strategy), maximum) : IndexList();
    default: return {};
    }
}

// All lists

static IndexList GetBlockList(int id, int maximum)
{
    // The ranges are tested in ascending order, so each test needs only its upper bound, and a new
    // range must go in at its place. BlockRegion + 3 fails here, passes the next test and becomes
    // region 3. Own blocks are shifted by FirstOwnBlock in the numbering of GetBlockCodes.
    if (id < BlockRegion)
        return GetBlockCodes(id + FirstOwnBlock, maximum);
    if (id < BlockIndustry)
        return GetRegionCodes(id - BlockRegion, maximum);
    if (id < BlockConcept)
        return g_state.useSecondClassification ? GetSecondClassListCodes(id - BlockIndustry, false, maximum)
                                               : GetClassListCodes(id - BlockIndustry, false, maximum);
    if (id < BlockStyle)
        return GetConceptBlockCodes(id - BlockConcept, maximum);
    if (id < BlockIndex)
        return GetStyleBlockCodes(id - BlockStyle, maximum);
    if (id < BlockComposite)
        return GetIndexBlockCodes(id - BlockIndex, maximum);
    if (id < BlockClass0)
        return GetCompositeIndexCodes(id - BlockComposite, maximum);
    if (id < BlockClass2)
        return GetClass0Codes(id - BlockClass0, maximum);
    if (id < BlockClass4)
        return GetClassListCodes(id - BlockClass2, true, maximum);
    if (id < BlockExtended)
        return GetSecondClassListCodes(id - BlockClass4, true, maximum);
    if (id < BlockHongKong)
        return GetDsCategoryCodes(id - BlockExtended, maximum);
    // The last range has no upper bound: any higher id ends up here.
    return GetHkBlockCodes(id - BlockHongKong, maximum);
}

// The block id matters only for CategoryBlocks and the strategy only for CategoryStrategy. An
// unknown category gives an empty list.
IndexList GetCategoryCodes(int blockId, int category, int maximum, int strategy)
{
    struct Group
    {
        int selector;
        int filter;
    };
    // The row number is the category, so rows can't be reordered: category 6 collects with
    // selector 3 and filter 0x481.
    constexpr Group Groups[15] = { { 1, 0x1 }, { 1, 0x2 }, { 0, 0x481 }, { 0, 0x2 }, { 1, 0x58 }, { 0, 0x58 }, { 3, 0x481 }, { 3, 0x2 },
        { 3, 0x58 }, { 3, 0x4 }, { 3, 0 }, { 3, 0x99 }, { 0, 0x80 }, { 3, 0x20 }, { 0, 0x400 } };

    if (category >= CategoryExtended && category < CategoryExtendedEnd)
        return g_stockTable->CollectDsMarketIndexes(category - CategoryExtended, maximum, true);
    // The lower bound keeps negative categories from indexing the table; they go on to the special
    // lists.
    if (category >= 0 && category < static_cast<int>(std::size(Groups)))
        return Cut(g_stockTable->CollectIndexes(Groups[category].selector, Groups[category].filter), maximum);
    return category == CategoryBlocks ? GetBlockList(blockId, maximum) : GetSpecialList(category, maximum, strategy);
}

IndexList GetBlockRefCodes(const BlockRef& block, int maximum)
{
    // Indexed by kind, with the first place only filling the gap. Kind 3 with number 7 becomes
    // BlockConcept + 7, from which GetBlockList gets concept 7 again.
    constexpr int FirstIds[] = { 0, BlockRegion, BlockIndustry, BlockConcept, BlockStyle, BlockIndex, BlockComposite };
    switch (block.kind) {
    case 0: return GetCategoryCodes(0, block.number, maximum);
    case 1:
    case 2:
    case 3:
    case 4:
    case 5:
    case 6: return GetCategoryCodes(FirstIds[block.kind] + block.number, CategoryBlocks, maximum);
    // Here the number is already a complete block id, of whatever range.
    case 7: return GetCategoryCodes(block.number, CategoryBlocks, maximum);
    case 8: {
        // The reference names the market by its number, but the category needs its position in the
        // market list. A market that is no longer found gives an empty list.
        const int position = FindDsMarket(block.number - CategoryExtended);
        return position < 0 ? IndexList() : GetCategoryCodes(0, CategoryExtended + position, maximum);
    }
    default: return {};
    }
}

// Keeps the order of first appearance: lists of 5, 9 and 9, 12 give 5, 9, 12.
IndexList GatherBlockCodes(std::span<const BlockRef> blocks, int maximum, bool withExtended, bool* hasExtendedMarket)
{
    IndexList found;
    // One flag for each value that a non-negative 16-bit index can take, so no range check is
    // needed below.
    std::vector<bool> isListed(32768);
    if (hasExtendedMarket)
        *hasExtendedMarket = false;
    for (const BlockRef& block : blocks) {
        // Set by the reference itself, even if its list is empty or withExtended is false.
        if (block.kind == 8 && hasExtendedMarket)
            *hasExtendedMarket = true;
        for (std::int16_t index : GetBlockRefCodes(block)) {
            // The maximum counts merged entries, so skipped ones take no room. Returning here also
            // means that blocks further on no longer set the flag.
            if (static_cast<int>(found.size()) >= maximum)
                return found;
            // The sign is tested first, because a negative index must not reach isListed.
            if (index < 0 || isListed[index] || (index >= FirstExtendedIndex && !withExtended))
                continue;
            isListed[index] = true;
            found.push_back(index);
        }
    }
    return found;
}
