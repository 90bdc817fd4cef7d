/*
 * Converts between the ways of naming a list of instruments: a menu command, a CategoryChoice and
 * the text shown to the user. A block number is the base of its kind plus the position within the
 * kind, and the ranges in blockCommands tie these bases to commands in both directions. Names and
 * counts are read on each call from the global block tables and from g_state, so the same number
 * may mean another block after a change there. FollowBlock and ClampStartCategory mend choices
 * that were kept across such changes.
 */
#include "data/manage/CategoryNames.h"

#include "data/ids/GridCommands.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"

#include <algorithm>

namespace
{

// The index is both the category number and the distance from CommandFirstCategory, so index 6,
// "深沪Ａ股", opens with CommandFirstCategory + 6. An entry put in the middle shifts the commands and
// names of those after it.
constexpr const char* categoryNames[] = {
    "上证Ａ股", "上证Ｂ股", "深证Ａ股", "深证Ｂ股", "上证债券", "深证债券", "深沪Ａ股", "深沪Ｂ股", "深沪债券", "交易所基金", "所有股票",
    "所有指数", "中小企业", "深沪权证", "创业板", "自选股", "条件股", "三板证券", "板块指数", "A+H对照", "定制品种", "持仓股", "港股关联权证",
    "即时决策模型", "资金背离模型", "决策先锋模型", "资金强势模型", "交易系统池", "吸筹", "拉升", "板块吸筹", "板块拉升", "决策信号",
};
constexpr int categoryCount = static_cast<int>(std::size(categoryNames));

// The first command with which industries open follows the classification in use.
struct BlockCommands
{
    int first;
    int last;
    int block;
};
// Both industry ranges share the base BlockIndustry, so a command of either leads to the same
// block numbers.
constexpr BlockCommands blockCommands[] = {
    { CommandFirstUserBlock, CommandLastUserBlock, BlockUser },
    { CommandFirstRegion, CommandLastRegion, BlockRegion },
    { CommandFirstIndustry, CommandLastIndustry, BlockIndustry },
    { CommandFirstSecondIndustry, CommandLastSecondIndustry, BlockIndustry },
    { CommandFirstConceptBlock, CommandLastConceptBlock, BlockConcept },
    { CommandFirstStyleBlock, CommandLastStyleBlock, BlockStyle },
    { CommandFirstIndexBlock, CommandLastIndexBlock, BlockIndex },
    { CommandFirstCompositeBlock, CommandLastCompositeBlock, BlockComposite },
    { CommandFirstClass0, CommandLastClass0, BlockClass0 },
    { CommandFirstClass2, CommandLastClass2, BlockClass2 },
    { CommandFirstClass4, CommandLastClass4, BlockClass4 },
    { CommandFirstExtendedBlock, CommandLastExtendedBlock, BlockExtended },
    { CommandFirstHongKongBlock, CommandLastHongKongBlock, BlockHongKong },
};

// Picks the range with the highest base that isn't above the block. The upper end isn't checked: a
// position beyond the blocks or commands of its kind still yields a range, and callers test it
// themselves. Null when the block lies below all bases.
const BlockCommands* CommandsOfBlock(int block)
{
    const BlockCommands* found = nullptr;
    for (const BlockCommands& range : blockCommands) {
        // Passes over the industry range that doesn't fit the classification in use. Without this
        // the first of the two would win, as the later one has no higher base.
        const bool isOther = range.block == BlockIndustry && (range.first == CommandFirstSecondIndustry) != g_state.useSecondClassification;
        if (!isOther && block >= range.block && (!found || range.block > found->block))
            found = &range;
    }
    return found;
}

std::string NameIn(const std::vector<SystemBlock>& blocks, int position)
{
    return position < std::ssize(blocks) ? blocks[static_cast<size_t>(position)].name : std::string();
}

// Takes the base of a kind, not a block number. Industries change their list with the same setting
// by which CommandsOfBlock changes their commands, so the two must stay in step.
int ClassListOf(int block)
{
    switch (block) {
    case BlockIndustry: return g_state.useSecondClassification ? ClassListSwhyLevel2 : ClassListQzvnhyLevel2;
    case BlockClass0: return ClassListZjhhy;
    case BlockClass2: return ClassListQzvnhy;
    default: return ClassListSwhy;
    }
}

// How many lists of a kind there are.
int CountBlocks(int first)
{
    switch (first) {
    case BlockUser: return static_cast<int>(g_userBlocks.size());
    case BlockRegion: return RegionCount;
    case BlockConcept: return static_cast<int>(g_conceptBlocks.size());
    case BlockStyle: return static_cast<int>(g_styleBlocks.size());
    case BlockIndex: return static_cast<int>(g_indexBlocks.size());
    case BlockComposite: return static_cast<int>(g_compositeBlocks.size());
    case BlockIndustry:
    case BlockClass0:
    case BlockClass2:
    case BlockClass4: return g_configTables ? g_configTables->GetCount(ClassListOf(first)) : 0;
    default: return 0;
    }
}

// The position can't be negative here, because CommandsOfBlock returns only ranges whose base is
// at or below the block. Each case therefore checks just the upper end.
std::string GetBlockName(int block)
{
    const BlockCommands* range = CommandsOfBlock(block);
    if (!range)
        return {};
    const int position = block - range->block;
    switch (range->block) {
    case BlockUser: return position < std::ssize(g_userBlocks) ? g_userBlocks[static_cast<size_t>(position)].name : std::string();
    // Regions are numbered from 1, positions from 0: position 0 asks for region 1.
    case BlockRegion: return position < RegionCount ? GetRegionNameOf(position + 1) : std::string();
    case BlockConcept: return NameIn(g_conceptBlocks, position);
    case BlockStyle: return NameIn(g_styleBlocks, position);
    case BlockIndex: return NameIn(g_indexBlocks, position);
    case BlockComposite: return NameIn(g_compositeBlocks, position);
    case BlockExtended: return position < DsCategoryCount ? GetDsCategoryName(position) : std::string();
    case BlockHongKong: {
        const std::vector<std::string> names = GetHkBlockNames();
        return position < std::ssize(names) ? names[static_cast<size_t>(position)] : std::string();
    }
    // CountBlocks gives 0 while g_configTables is null, so this test also keeps the pointer from
    // being used then.
    default: return position < CountBlocks(range->block) ? g_configTables->GetName(ClassListOf(range->block), position) : std::string();
    }
}

} // namespace

std::string GetCategoryName(int category, int block)
{
    if (category >= CategoryExtended && category < CategoryExtendedEnd)
        return GetDsMarketNameByPosition(category - CategoryExtended);
    if (category >= 0 && category < categoryCount)
        return categoryNames[category];
    // A category that is neither an extended market nor in the table of names leaves the block to
    // decide.
    return block >= 0 ? GetBlockName(block) : std::string();
}

std::optional<CategoryChoice> GetCategoryOfCommand(int command)
{
    if (command >= CommandFirstCategory && command < CommandFirstCategory + categoryCount)
        return CategoryChoice { command - CommandFirstCategory, -1 };
    // Commands carry the market's own number, categories its position in the table of markets,
    // hence the lookup. A market that isn't in the table ends the search without a choice.
    if (command >= CommandFirstMarket && command <= CommandLastMarket) {
        const int position = FindDsMarket(command - CommandFirstMarket);
        return position < 0 ? std::nullopt : std::optional(CategoryChoice { CategoryExtended + position, -1 });
    }
    for (const BlockCommands& range : blockCommands) {
        if (command >= range.first && command <= range.last)
            return CategoryChoice { CategoryBlocks, range.block + command - range.first };
    }
    return std::nullopt;
}

int GetCommandOfCategory(const CategoryChoice& choice)
{
    // Has to come before the next test, which returns for every category from 0 up.
    if (choice.category >= CategoryExtended)
        return CommandFirstMarket + GetDsMarketSlotNumber(choice.category - CategoryExtended);
    if (choice.category >= 0)
        return choice.category < categoryCount ? CommandFirstCategory + choice.category : 0;
    const BlockCommands* range = choice.block >= 0 ? CommandsOfBlock(choice.block) : nullptr;
    const int command = range ? range->first + choice.block - range->block : 0;
    // A kind may hold more blocks than it has commands. With ten commands, position 10 gives first
    // + 10, one past last, and so 0 instead of a command of something else.
    return range && command <= range->last ? command : 0;
}

CategoryChoice GetCategoryOfInstrument(int stock)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    if (!code)
        return {};
    // Markets above Shanghai are listed by market alone; the kinds below serve the others.
    if (code->market > Shanghai) {
        const int position = FindDsMarket(code->market);
        return { position < 0 ? -1 : CategoryExtended + position, -1 };
    }
    struct { int kind; int category; } constexpr categories[] = {
        { KindSzShare, CategorySzAShares }, { KindSzWarrant, CategoryWarrants }, { KindShWarrant, CategoryWarrants }, { KindSzFund, CategoryFunds },
        { KindShFund, CategoryFunds }, { KindSzBShare, CategorySzBShares }, { KindSzSmallBoard, CategorySmallBoard }, { KindSzGrowthBoard, CategoryGrowthBoard },
        { KindShShare, CategoryShAShares }, { KindShBShare, CategoryShBShares }, { KindSzThirdBoard, CategoryThirdBoard },
    };
    const int kind = GetCodeKind(code->market, code->code);
    for (const auto& one : categories) {
        if (one.kind == kind)
            return { one.category, -1 };
    }
    // The order settles codes that pass several tests: own instruments go before block indexes,
    // and these before the other indexes.
    if (IsLocalCustomCode(code))
        return { CategoryOwnInstruments, -1 };
    if (Is880Code(code->code))
        return { CategoryBlockIndexes, -1 };
    return { IsIndexRecord(code) ? CategoryIndexes : CategoryAll, -1 };
}

// Looks by name only within the kind of the old block, and the first match wins. If the user block
// at position 0 is deleted, a choice of position 2 becomes position 1. An empty name, or one that
// still fits the number, changes nothing.
CategoryChoice FollowBlock(const CategoryChoice& choice, std::string_view blockName)
{
    const BlockCommands* range = choice.category == CategoryBlocks && choice.block >= 0 ? CommandsOfBlock(choice.block) : nullptr;
    if (!range || blockName.empty() || GetBlockName(choice.block) == blockName)
        return choice;
    for (int position = 0; position < CountBlocks(range->block); ++position) {
        if (GetBlockName(range->block + position) == blockName)
            return { CategoryBlocks, range->block + position };
    }
    return choice;
}

// Lists other than blocks keep their category but lose the block number. A block past the end
// moves to the last of its kind: with three user blocks, BlockUser + 5 becomes BlockUser + 2.
CategoryChoice ClampStartCategory(CategoryChoice kept)
{
    constexpr CategoryChoice standard { CategoryAShares, -1 };
    if (kept.category == CategoryHShares || kept.category < CategoryBlocks)
        return standard;
    if (kept.category != CategoryBlocks)
        return { kept.category, -1 };
    const BlockCommands* range = CommandsOfBlock(std::max(kept.block, 0));
    const int count = range ? CountBlocks(range->block) : 0;
    // The count must be tested first, since std::clamp needs an upper bound that isn't below the
    // lower one. A kind without blocks opens the standard list.
    return count ? CategoryChoice { CategoryBlocks, std::clamp(kept.block, range->block, range->block + count - 1) } : standard;
}
