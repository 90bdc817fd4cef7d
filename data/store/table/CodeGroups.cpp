#include "data/store/table/CodeGroups.h"

#include "data/ids/GridCommands.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/table/StockTable.h"

#include <algorithm>

constexpr int UnknownGroup = 11;

int GetCodeTabKind(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (!record)
        return 0;
    if (IsIndexRecord(record))
        return 4;
    if (record->market > Shanghai)
        return record->kind == FuturesClass && !IsDsMarket23To26(record->market) ? 3 : 2;
    if (!IsCodeLinkOnline(record))
        return 5;
    return record->market == Shanghai ? 12 : 9;
}

// Futures and Hong Kong shares have the same group in all four functions below. -1 for other classes.
static int GroupOfClass(const CodeRecord* record)
{
    if (!record)
        return UnknownGroup;
    return record->kind == FuturesClass ? 5 : record->kind == HongKongClass ? 6 : -1;
}

int GetCodeGroupForTabs(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (const int group = GroupOfClass(record); group >= 0)
        return group;
    if (record->market <= Shanghai) {
        if (!g_UserRights.shanghaiPush && !g_UserRights.shenzhenPush)
            return 2;
        return IsIndexRecord(record) ? 1 : record->market == Shenzhen ? 3 : 4;
    }
    if (record->market == HongKongIndexMarket)
        return 6;
    return IsHkRecord(record) ? 7 : UnknownGroup;
}

int GetCodeGroupForCom(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (const int group = GroupOfClass(record); group >= 0)
        return group;
    if (record->market > Shanghai)
        return UnknownGroup;
    return IsIndexRecord(record) && !g_HostOptions.secondCodeSet ? 1 : 0;
}

int GetCodeGroupForUnit(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (const int group = GroupOfClass(record); group >= 0)
        return group;
    if (record->kind == CurrencyClass || record->kind == IndexClass)
        return record->kind == CurrencyClass ? 10 : 9;
    if (record->market <= Shanghai)
        return IsTrueIndex(record) ? 1 : 0;
    if (IsHkRecord(record))
        return 7;
    return IsHkOrHgRecord(record) ? 8 : UnknownGroup;
}

int GetCodeGroupForInfo(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (const int group = GroupOfClass(record); group >= 0)
        return group;
    return record->market > Shanghai || IsIndexRecord(record) ? UnknownGroup : 0;
}

// Tabs below a page

ExtTabOptions g_extTabOptions;
std::vector<ExtTabEntry> g_extTabs;

void BuildExtTabList(int pageKind)
{
    constexpr size_t TabMaximum = 38;
    constexpr int ShenzhenPage = 3, FundPage = 7;
    const ExtTabEntry institutions { "机构攻略", "个股的机构评级和诊断数据", 4, true };
    const ExtTabEntry industries { "行业攻略", "所在行业的机构评级和诊断数据", 5, true };
    const bool isSharePage = pageKind >= 0 && pageKind <= 4;
    g_extTabs = { { "关联报价", "关联的个股和板块报价", 0, false } };
    const auto add = [](std::initializer_list<ExtTabEntry> tabs) {
        for (const ExtTabEntry& tab : tabs) {
            if (g_extTabs.size() < TabMaximum)
                g_extTabs.push_back(tab);
        }
    };

    if (g_HostOptions.secondCodeSet && isSharePage)
        add({ { "资金流向分布", "对参入资金流向进行统计", 22, true } });
    if (g_state.hasExtendedMarkets && g_dsOptions.hasFunds && pageKind == FundPage)
        add({ { "基金持股", "该基金最近季度的持股情况", 35, false }, { "基金系", "与该基金相同基金公司的基金品种", 36, false },
            { "同期发行", "与该基金同期发行的基金品种", 37, false } });
    if (g_extTabOptions.hasGridPages && !IsHqLinkUsable() && isSharePage)
        add({ institutions, industries });
    if (!g_extTabOptions.webAddress.empty() && isSharePage)
        add({ { g_extTabOptions.webTitle, g_extTabOptions.webTitle, 3, true } });
    for (const ExtTabEntry& tab : g_extTabOptions.infoTabs) {
        if (isSharePage)
            add({ { tab.title, tab.title, tab.id, true } });
    }
    add({ { "资金驱动力", "对参入资金流向进行统计", 23, true } });
    if (IsHqLinkUsable() && isSharePage)
        add({ { "智能解盘", "计算机对当前品种智能解盘,自动根据模型计算", 8, false }, institutions, industries });
    if (g_UserRights.shenzhenPush && !g_HostOptions.pushRights && pageKind == ShenzhenPage)
        add({ { "逐笔委托", "按逐笔的详细委托和撤单情况", 1, false } });
    if (IsHqLinkReady() && IsHqLinkUsable()) {
        if (!isSharePage)
            return;
        add({ { "主力轨迹", "主力轨迹图,Level2行情深度分析", 2, false } });
    }
    add({ { "综合资讯", "个股新闻,公告,评析和研究", 6, true }, { "行业资讯", "行业新闻,评析和研究", 7, true } });
}

// Groups of categories

using Entry = MarketGroupEntry;

constexpr Entry HongKongGroup[] = {
    { "港板块", CommandMenuTab, Entry::Block },
    { "香港指数", CommandFirstMarket + 27, Entry::Market },
    { "香港主板", CommandFirstMarket + 31, Entry::Market },
    { "香港创业板", CommandFirstMarket + 48, Entry::Market },
    { "香港权证", CommandFirstMarket + 32, Entry::Market },
    { "香港信托基金", CommandFirstMarket + 49, Entry::Market },
};
constexpr Entry FundGroup[] = {
    { "交易所基金", CommandListedFunds, Entry::Fixed },
    { "开放式基金", CommandFirstMarket + 33, Entry::Market },
    { "货币型基金", CommandFirstMarket + 34, Entry::Market },
    { "阳光私募基金", CommandFirstMarket + 56, Entry::Market },
    { "券商集合理财", CommandFirstMarket + 57, Entry::Market },
    { "券商货币理财", CommandFirstMarket + 58, Entry::Market },
};
constexpr Entry FuturesGroup[] = {
    { "国内主力合约", CommandFirstMarket + 60, Entry::Market },
    { "股指期货", CommandFirstMarket + 47, Entry::Market },
    { "郑州商品", CommandFirstMarket + 28, Entry::Market },
    { "大连商品", CommandFirstMarket + 29, Entry::Market },
    { "上海商品", CommandFirstMarket + 30, Entry::Market },
    { "渤海商品", CommandFirstMarket + 50, Entry::Market },
    { "国际贵金属", CommandFirstMarket + 13, Entry::Market },
    { "伦敦金属", CommandFirstMarket + 14, Entry::Market },
    { "伦敦石油", CommandFirstMarket + 15, Entry::Market },
    { "纽约商品", CommandFirstMarket + 16, Entry::Market },
    { "纽约石油", CommandFirstMarket + 17, Entry::Market },
    { "芝加哥谷", CommandFirstMarket + 18, Entry::Market },
    { "东京工业品", CommandFirstMarket + 19, Entry::Market },
    { "纽约期货", CommandFirstMarket + 20, Entry::Market },
    { "马来期货", CommandFirstMarket + 39, Entry::Market },
};
constexpr Entry WorldGroup[] = {
    { "国际指数", CommandFirstMarket + 12, Entry::Market },
    { "中国概念股", CommandFirstMarket + 40, Entry::Market },
    { "美股知名公司", CommandFirstMarket + 41, Entry::Market },
    { "基本汇率", CommandFirstMarket + 10, Entry::Market },
    { "交叉汇率", CommandFirstMarket + 11, Entry::Market },
    { "中国宏观指标", CommandFirstMarket + 38, Entry::Market },
};

std::span<const MarketGroupEntry> GetMarketGroupTable(int group)
{
    switch (group) {
    case 2: return HongKongGroup;
    case 3: return FundGroup;
    case 4: return FuturesGroup;
    case 5: return WorldGroup;
    default: return {};
    }
}

static bool MatchGroupEntry(const MarketGroupEntry& entry, int category, int block)
{
    switch (entry.kind) {
    case Entry::Market: {
        const size_t position = static_cast<size_t>(category - CategoryExtended);
        return position < g_dsMarkets.size() && g_dsMarkets[position].market + CommandFirstMarket == entry.id;
    }
    case Entry::Fixed: return category == CategoryFunds;
    default: return block >= BlockHongKong && block < BlockHongKong + 300;
    }
}

int FindCodeConfigGroup(int category, int block, int& group)
{
    for (group = 2; group <= 5; ++group) {
        const auto table = GetMarketGroupTable(group);
        const auto found = std::find_if(
            table.begin(), table.end(), [&](const MarketGroupEntry& entry) { return MatchGroupEntry(entry, category, block); });
        if (found != table.end())
            return static_cast<int>(found - table.begin());
    }
    group = 5;
    return -1;
}

bool IsMarketInGroupTable(int group, int market)
{
    const auto table = GetMarketGroupTable(group);
    return std::any_of(table.begin(), table.end(),
        [market](const MarketGroupEntry& entry) { return entry.kind != Entry::Block && entry.id == market + CommandFirstMarket; });
}

void GetDefaultTabCategories(int (&categories)[6], int (&extras)[6])
{
    constexpr int Markets[4] = { 31, 33, 47, 12 };
    categories[0] = categories[1] = CategoryAShares;
    for (int i = 0; i < 4; ++i)
        categories[i + 2] = CategoryExtended + FindDsMarket(Markets[i]);
    std::fill(std::begin(extras), std::end(extras), -1);
}
