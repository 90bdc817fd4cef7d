// What instruments belong to: blocks with their members, industries, spreads.

#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/ModuleRequest.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/MineTitles.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr const char* categories[] = { "上证Ａ股", "上证Ｂ股", "深证Ａ股", "深证Ｂ股", "上证债券", "深证债券", "深沪Ａ股", "深沪Ｂ股",
    "深沪债券", "交易所基金", "所有股票", "所有指数", "中小企业", "深沪权证", "创业板", "自选股", "条件股", "三板证券", "板块指数" };

enum BlockKind : std::int16_t { CategoryKind = 0, RegionKind = 1, IndustryKind = 2, ConceptKind = 3, CompositeKind = 6, UserKind = 7 };

template <typename Blocks>
std::vector<std::string> NamesOf(const Blocks& blocks)
{
    std::vector<std::string> names;
    for (const auto& block : blocks)
        names.push_back(block.name);
    return names;
}

std::vector<std::string> IndustryNames()
{
    std::vector<std::string> names;
    const int list = g_state.useSecondClassification ? ClassListSwhyLevel2 : ClassListQzvnhyLevel2;
    for (int i = 0; g_configTables && i < g_configTables->GetCount(list); ++i) {
        constexpr size_t longest = 8;
        names.emplace_back(text::Cut(g_configTables->GetName(list, i), longest));
    }
    return names;
}

std::vector<std::string> RegionNames()
{
    std::vector<std::string> names;
    for (int i = 1; i <= RegionCount; ++i)
        names.push_back(GetRegionNameOf(i));
    return names;
}

struct BlockGroup
{
    BlockKind kind;
    std::vector<std::string> names;
};
BlockGroup GroupOf(short type)
{
    switch (type) {
    case ModuleCategories: return { CategoryKind, { std::begin(categories), std::end(categories) } };
    case ModuleRegions: return { RegionKind, RegionNames() };
    case ModuleIndustries: return { IndustryKind, IndustryNames() };
    case ModuleConcepts: return { ConceptKind, NamesOf(g_conceptBlocks) };
    case ModuleUserBlocks: return { UserKind, NamesOf(g_userBlocks) };
    default: return { CompositeKind, NamesOf(g_compositeBlocks) };
    }
}

// Titles of news that the information client has given for the instrument.
int CountInformation(const CodeRecord& record)
{
    size_t count = 0;
    for (const MineTitleCache* cache : { &g_dayMineTitles, &g_klineMineTitles }) {
        if (const auto found = cache->find(IdOf(record)); found != cache->end())
            count = std::max(count, found->second.titles.size());
    }
    return static_cast<int>(std::min<size_t>(count, INT16_MAX));
}

// What each share earned stands in for staff shares where there are none.
float StaffSharesOrProfit(const FinanceFigures& of)
{
    if (IsGiven(std::fabs(of.staffShares)))
        return of.staffShares;
    return IsGiven(std::fabs(of.netProfit)) && of.totalShares > 0 ? of.netProfit / of.totalShares : 0;
}

void SetClasses(ModuleProfileRecord& profile, const CodeRecord& record)
{
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(record.market, record.index);
    if (!extra || !g_configTables)
        return;
    text::SetField(profile.classCode, text::Cut(text::Field(extra->industryCode), 5));
    text::SetField(profile.className, g_configTables->GetQzvnhyName(text::Field(profile.classCode)));
    const std::string second(text::Cut(text::Field(extra->secondClassCode), 4));
    if (!second.empty())
        text::SetField(profile.secondClassCode, second + "00");
    text::SetField(profile.secondClassName, g_configTables->GetSwhyName(text::Field(profile.secondClassCode)));
    if (const ClassEntry* entry = g_configTables->FindZjhhyEntry(record.finance.stateShares))
        text::SetField(profile.numberedClassName, text::Field(entry->name));
}

} // namespace

ModuleCodeItem MakeModuleItem(const CodeRecord& record)
{
    ModuleCodeItem item { .market = record.market };
    text::SetField(item.code, sizeof item.code, text::Field(record.code), false);
    text::SetField(item.name, sizeof item.name, text::Field(record.name), false);
    return item;
}

long AnswerBlocks(const ModuleRequest& request)
{
    const BlockGroup group = GroupOf(request.type);
    const size_t count = std::min<size_t>(group.names.size(), ModuleBlockList::Room);
    ModuleBlockList list { .count = static_cast<std::uint8_t>(count) };
    std::vector<ModuleCodeItem> members;
    for (size_t i = 0; i < count; ++i) {
        text::SetField(list.names[i], group.names[i]);
        for (const std::int16_t index : GetBlockRefCodes({ group.kind, static_cast<std::int16_t>(i) }, BlockCodeMaximum)) {
            const CodeRecord* record = g_stockTable->GetCodeRecord(index);
            if (!record || (record->market > Shanghai && !request.flag))
                continue;
            ++list.memberCounts[i];
            members.push_back(MakeModuleItem(*record));
        }
    }
    const size_t size = members.size() * sizeof(ModuleCodeItem);
    if (request.AsksForRoom())
        return static_cast<long>(sizeof list + size);
    std::memcpy(request.buffer, &list, sizeof list);
    if (size)
        std::memcpy(request.buffer + sizeof list, members.data(), size);
    return 1;
}

long AnswerProfile(const ModuleRequest& request)
{
    constexpr float sharesInUnit = 10000;
    const CodeRecord& record = *request.record;
    ModuleProfileRecord profile {};
    profile.color = static_cast<std::int32_t>(GetCodeBlockColor(&record, static_cast<COLORREF>(-1)));
    profile.mark = record.mark;
    profile.informationCount = static_cast<std::int16_t>(CountInformation(record));
    text::SetField(profile.name, text::Field(record.name));
    profile.market = record.market;
    profile.decimals = static_cast<std::int16_t>(GetPriceDecimals(&record));
    profile.isIndex = IsIndexRecord(&record);
    profile.industry = record.industry;
    text::SetField(profile.industryName, GetIndustryNameOf(record.industry));
    profile.region = record.region;
    profile.totalShares = record.finance.totalShares * sharesInUnit;
    profile.floatShares = record.floatShares * sharesInUnit;
    profile.staffShares = StaffSharesOrProfit(record.finance);
    profile.reportMonths = static_cast<std::uint8_t>(std::clamp<float>(record.reportMonths, 0, UINT8_MAX));
    SetClasses(profile, record);
    return request.Give(profile);
}

long AnswerSpreadSet(const ModuleRequest& request)
{
    ArbitrageSet set;
    LoadArbitragePair(set, ArbitrageSet::Room);
    return request.Give(set);
}

long AnswerSpreadBatches(const ModuleRequest& request)
{
    const std::vector<ArbitrageBatch> batches = QueryArbitrageBatches();
    if (request.AsksForRoom())
        return static_cast<long>(batches.size() * sizeof(ArbitrageBatch));
    const size_t given = std::min(batches.size(), static_cast<size_t>(std::max(request.count, 0)));
    if (given)
        std::memcpy(request.buffer, batches.data(), given * sizeof(ArbitrageBatch));
    return static_cast<long>(given);
}
