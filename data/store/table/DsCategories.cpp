// Lists of extended instruments that belong together across markets: stock indexes of the world, commodities, currencies.

#include "data/store/blocks/BlockCategories.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/blocks/SystemBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>

struct DsPart
{
    int market;
    std::string_view codes; // empty: the whole market
};

struct DsCategory
{
    const char* name;
    int kind;
    std::vector<DsPart> first;
    std::vector<DsPart> second;
};

static const std::vector<DsCategory>& Categories()
{
    static const std::vector<DsCategory> categories = {
        { "美洲股指", 5, {}, { { 12, "A11 A12 A13 A14 A15" } } },
        { "欧洲股指", 5, {}, { { 12, "B11 B12 B13 B14" } } },
        { "亚太股指", 5, { { 27, "HSI GEM" }, { 12, "C12" } }, { { 12, "C11 C13 C14 C15 C16" } } },
        { "其它指数", 5, {}, { { 12, "D11 D12" } } },
        { "工业能源", 3, { { 50, "" }, { 30, "FUL0 RBL4 RUL3" }, { 29, "JL0 VL3 LL3" }, { 28, "TAL3" } },
            { { 15, "301100 303100" }, { 17, "119400 119920" }, { 19, "115500" } } },
        { "贵金属", 3, { { 30, "AUL4" } }, { { 13, "" }, { 16, "118020 119600" } } },
        { "基本金属", 3, { { 30, "ALL3 CUL3 ZNL3 PBL0 RBL3 RUL3" } }, { { 14, "LME11 LME12 LME13 LME14 LME15 LME16" }, { 16, "119300" } } },
        { "农产品", 3, { { 28, "CFL3 ERL3 ROL3 SRL3 WSL3 WTL3" }, { 29, "AL3 BL3 CL3 ML3 PL4 YL3" } },
            { { 18, "113100 113200 113300 113349 113800 119200" }, { 20, "119500 11MTLX" }, { 39, "300200" } } },
        { "基本汇率", 4, {}, { { 12, "D12" }, { 10, "" } } },
        { "交叉汇率", 4, {}, { { 11, "" } } },
        { "国内主要指数", 5, {}, {} },
        { "国际主要指数", 5, {}, {} },
        { "国内大宗商品", 3, {}, {} },
        { "国际大宗商品", 3, {}, {} },
        { "待上市公司", 1, {}, {} },
    };
    return categories;
}

std::string GetDsCategoryName(int number) { return number >= 0 && number < DsCategoryCount ? Categories()[number].name : ""; }
int GetDsCategoryClass(int number) { return number >= 0 && number < DsCategoryCount ? Categories()[number].kind : 0; }

static void Append(IndexList& found, const IndexList& more, int maximum)
{
    const size_t room = std::max(maximum - static_cast<int>(found.size()), 0);
    found.insert(found.end(), more.begin(), more.begin() + std::min(room, more.size()));
}

static void AppendPart(IndexList& found, const DsPart& part, int maximum)
{
    if (part.codes.empty())
        return Append(found, g_stockTable->CollectDsMarketIndexes(FindDsMarket(part.market), maximum), maximum);
    for (std::string_view code : text::Split(part.codes, ' '))
        AppendCode(found, code, part.market, maximum);
}

static void AppendParts(IndexList& found, const std::vector<DsPart>& parts, int maximum)
{
    for (const DsPart& part : parts)
        AppendPart(found, part, maximum);
}

IndexList GetDsCategoryCodes(int number, int maximum, int part)
{
    constexpr int PreciousMetals = 5, BaseMetals = 6;
    IndexList found;
    if (number < 0 || number >= DsCategoryCount)
        return found;
    const auto& categories = Categories();
    const auto appendFirst = [&](std::initializer_list<int> numbers) {
        for (int each : numbers)
            AppendParts(found, categories[each].first, maximum);
    };
    const auto appendSecond = [&](std::initializer_list<int> numbers) {
        for (int each : numbers)
            AppendParts(found, categories[each].second, maximum);
    };
    switch (number) {
    case 10:
        found = GetIndexBlockCodesByName("精选指数", maximum);
        appendFirst({ 2 });
        return found;
    case 11:
        for (int each : { 0, 1 })
            Append(found, GetDsCategoryCodes(each, maximum), maximum);
        appendSecond({ 2 });
        return found;
    case 12: appendFirst({ 6, 7, 4, 5 }); return found;
    case 13: appendSecond({ 6, 7, 4, 5 }); return found;
    case 14:
        return SelectCodes(maximum, [](const CodeRecord& record) {
            return IsAShareKind(GetCodeKind(record.market, record.code))
                && (record.listingDate == 0 || record.listingDate > g_state.tradingDate);
        });
    default: break;
    }

    const DsCategory& category = categories[number];
    if (part == 1 || part == 2) {
        AppendParts(found, part == 1 ? category.first : category.second, maximum);
    } else if (number == PreciousMetals) {
        appendSecond({ number });
        appendFirst({ number });
    } else if (number == BaseMetals) // London's metals lead
    {
        AppendPart(found, category.second[0], maximum);
        appendFirst({ number });
        AppendPart(found, category.second[1], maximum);
    } else {
        appendFirst({ number });
        appendSecond({ number });
    }
    return found;
}
