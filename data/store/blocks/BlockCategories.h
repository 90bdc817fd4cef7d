#pragma once

// Every list of instruments has an address: a category and, for category -1, a block id.

#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"
#include "data/store/table/StockTable.h"

#include <string>
#include <string_view>

enum Category : int {
    CategoryBlocks = -1, // see BlockId
    CategoryShAShares = 0,
    CategoryShBShares = 1,
    CategorySzAShares = 2,
    CategorySzBShares = 3,
    CategoryShBonds = 4,
    CategorySzBonds = 5,
    CategoryAShares = 6,
    CategoryBShares = 7,
    CategoryBonds = 8,
    CategoryFunds = 9,
    CategoryAll = 10,
    CategoryIndexes = 11,
    CategorySmallBoard = 12,
    CategoryWarrants = 13,
    CategoryGrowthBoard = 14,
    CategoryFavorites = 15,
    CategoryCondition = 16,
    CategoryThirdBoard = 17,
    CategoryBlockIndexes = 18,
    CategoryHShares = 19,
    CategoryOwnInstruments = 20,
    CategoryTradeCache = 21,
    CategoryLinks = 22,
    CategorySignal0 = 23,
    CategoryFlowScreen = 24,
    CategorySignal1 = 25,
    CategoryFlowTop = 26,
    CategoryPool = 27, // of trade systems
    CategorySignal2 = 28,
    CategorySignal3 = 29,
    CategorySignal4 = 30,
    CategorySignal5 = 31,
    CategoryStrategy = 32,
    CategoryExtended = 50, // plus the position in the extended market list
    CategoryExtendedEnd = 300,
};

// Where each kind of block starts; the number within the kind is added.
enum BlockId : int {
    BlockUser = 0,
    BlockRegion = 400,
    BlockIndustry = 500,
    BlockConcept = 600,
    BlockStyle = 1000,
    BlockIndex = 1400,
    BlockComposite = 1800,
    BlockClass0 = 2200,
    BlockClass2 = 2700,
    BlockClass4 = 2900,
    BlockExtended = 3300,
    BlockHongKong = 3500,
};

IndexList GetCategoryCodes(int blockId, int category, int maximum = 8000, int strategy = 0);
bool IsUserBlockCategory(int category, int blockId);
constexpr bool IsSpecialCategory(int category)
{
    return category == CategoryBlocks || (category >= CategoryFavorites && category <= CategoryStrategy);
}
// Kinds of a quote grid whose lists have order flow.
constexpr bool IsCategory0Or1Or17To24(int kind) { return kind == 0 || kind == 1 || (kind >= 17 && kind <= 24); }
constexpr int GetFavoritesCategory() { return CategoryFavorites; }

// Lists of extended instruments from several markets
constexpr int DsCategoryCount = 15;
std::string GetDsCategoryName(int number);
int GetDsCategoryClass(int number);
IndexList GetDsCategoryCodes(int number, int maximum = 8000, int part = 0); // 0 all, 1 domestic, 2 from abroad

// Regions and industries
constexpr int RegionCount = 32;
constexpr int IndustryCount = 52;
std::string GetRegionNameOf(int number);   // from 1
std::string GetIndustryNameOf(int number); // from 1
IndexList GetRegionCodes(int position, int maximum = 8000);
IndexList GetIndustryNumberCodes(int position, int maximum = 8000);
IndexList GetClassCodesByPrefix(std::string_view code, int maximum = 8000);
IndexList GetClassCodesBySecondCode(std::string_view code, int maximum = 8000);
IndexList GetClassListCodes(int entry, bool secondList, int maximum = 8000);
IndexList GetSecondClassListCodes(int entry, bool secondList, int maximum = 8000);
IndexList GetClass0Codes(int entry, int maximum = 8000);
std::string GetRegionName(const CodeRecord* record);
std::string_view GetIndustryCode(const CodeRecord& record); // in the classification that this edition uses
std::string GetIndustryText(const CodeRecord* record, bool asCode = false);
bool IsFinanceIndustry(int index);
bool IsIndustryDefinition(const IndexConfigRecord& index); // in the classification that the user chose for block indexes

// Building blocks of lists: false when the code doesn't exist or the list is full.
bool AppendCode(IndexList& list, std::string_view code, int market, int maximum);

// All Shenzhen and Shanghai instruments that fit, in the order of the table.
template <typename Fits>
IndexList SelectCodes(int maximum, Fits fits)
{
    IndexList found;
    const int count = g_stockTable->GetCount(MainCount);
    for (int index = 0; index < count && static_cast<int>(found.size()) < maximum; ++index) {
        if (fits(*g_stockTable->GetCodeRecord(index)))
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

// A block in a list of blocks, and all that several of them hold together.
struct BlockRef
{
    std::int16_t kind = 0; // 0 category, 1-6 region to composite, 7 user block, 8 extended market
    std::int16_t number = 0;
    char owner[51] = {};
};
IndexList GetBlockRefCodes(const BlockRef& block, int maximum = 8000);
IndexList GatherBlockCodes(std::span<const BlockRef> blocks, int maximum, bool withExtended, bool* hasExtendedMarket = nullptr);
