#include "data/store/table/InstrumentValues.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cmath>
#include <unordered_map>

constexpr double Tiny = 0.0001;

// Limit prices, in whole ticks

static double RoundUp(double value) { return std::trunc(value + 0.501); }

static float LimitByRatio(double base, double scale, double ratio, bool up)
{
    // In single precision a high price lies so far beside its tick that half a tick could be rounded the wrong way.
    const double baseTicks = std::round(base * scale);
    const double ticks = up ? baseTicks + RoundUp(baseTicks * ratio) : RoundUp(baseTicks * (1 - ratio));
    return static_cast<float>(ticks / scale);
}

// A warrant may move by 1.25 times what its stock may.
static double LimitByStock(const CodeRecord& warrant, double price, const CodeRecord& stock, double stockPrice, bool up)
{
    const double ratio = GetWarrantTerms(warrant).SharesPerWarrant();
    if (!IsGiven(price) || !IsGiven(stockPrice))
        return 0;
    const bool isShanghai = stock.market == Shanghai;
    double stockLimit;
    if (isShanghai)
        stockLimit = CalcLimitPrice(&stock, static_cast<float>(stockPrice), up);
    else
        stockLimit = up ? RoundUp((stockPrice + RoundUp(stockPrice * 100) * 0.001) * 1000) * 0.001 : RoundUp(stockPrice * 900) * 0.001;

    const double limit = std::trunc((price + (stockLimit - stockPrice) * ratio * 1.25) * 1000 + 0.51) / 1000;
    if (IsGiven(limit))
        return limit;
    return isShanghai ? 0 : 0.001;
}

static float WarrantLimit(const CodeRecord& record, int kind, float base, double scale, bool up, bool isNextDay)
{
    double limit = 0;
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(&record, 100)) {
        const CodeRecord* stock = g_stockTable->FindCodeRecord(text::Field(related.code), related.market);
        if (!stock || !IsAShareKind(GetCodeKind(stock->market, stock->code)))
            continue;
        QuoteRecord quote;
        g_stockTable->GetQuote(stock, &quote);
        const float stockBase = isNextDay ? GetCurrentPrice(quote) : quote.prevClose;
        if (const double byStock = LimitByStock(record, base, *stock, stockBase, up); byStock > 0)
            limit = byStock;
    }
    if (kind != KindSzWarrant || !up || !IsGiven(base) || base >= 1)
        return static_cast<float>(limit);
    // A warrant below 1 yuan may rise by a fixed share of its price, and the cheaper it is, the larger is that share.
    return LimitByRatio(base, scale, base >= 0.1f ? 0.1 : base >= 0.01f ? 0.2 : 0.5, true);
}

float CalcLimitPrice(const CodeRecord* record, float base, bool up, bool isNextDay)
{
    if (!record)
        return 0;
    const std::string_view code = text::Field(record->code), name = text::Field(record->name);
    const int kind = GetCodeKind(record->market, code);
    const double scale = GetPriceDecimals(record) == 3 ? 1000 : 100;
    const bool isUnlimited = !g_HostOptions.noLimitCodes.empty() && g_HostOptions.noLimitCodes.find(code) != std::string::npos;
    if (name.starts_with('N') || isUnlimited || (record->market == Shanghai && code.starts_with('7')))
        return 0;
    if (text::Find(name, "ST") != std::string_view::npos || name.starts_with('S') || kind == KindSzThirdBoard)
        return LimitByRatio(base, scale, 0.05, up);
    if (kind == KindSzWarrant || kind == KindShWarrant)
        return WarrantLimit(*record, kind, base, scale, up, isNextDay);
    if (IsBondKind(kind))
        return 0;
    if (kind != KindSzGrowthBoard)
        return LimitByRatio(base, scale, 0.1, up);
    const float growthRatio = g_configTables ? g_configTables->GetGrowthBoardLimit() : 0.1f;
    return growthRatio < Tiny ? 0 : LimitByRatio(base, scale, std::round(growthRatio * 1e6) / 1e6, up);
}

// Indexes

int GetBenchmarkIndex(const CodeRecord* record)
{
    if (!record)
        return -1;
    if (record->market == Shenzhen) {
        const int kind = GetCodeKind(Shenzhen, record->code);
        return g_stockTable->GetCodeIndex(kind == KindSzSmallBoard ? "399005" : kind == KindSzGrowthBoard ? "399006" : "399001", Shenzhen);
    }
    return record->kind == HongKongClass ? g_stockTable->GetCodeIndex("HSI", HongKongIndexMarket)
                                         : g_stockTable->GetCodeIndex("999999", Shanghai);
}

int GetBenchmarkIndexByIndex(int index) { return GetBenchmarkIndex(g_stockTable->GetCodeRecord(index)); }

int GetConfiguredIndexOfCode(const CodeRecord* record)
{
    if (!record || record->market > Shanghai || !g_configTables)
        return -1;
    for (const bool ofIndustries : { true, false }) {
        for (int i = 0; i < g_configTables->GetIndexConfigCount(); ++i) {
            const IndexConfigRecord* index = g_configTables->GetIndexConfig(i);
            const bool isIndustry = index->type == 1 || index->type == 2 || index->type == 8;
            if (isIndustry == ofIndustries && g_configTables->IsCodeInIndexConfig(record, index))
                return g_stockTable->GetCodeIndex(index->code, Shanghai);
        }
    }
    return -1;
}

// Warrants

int GetWarrantKind(const CodeRecord* record)
{
    const std::string_view name = record ? text::Field(record->name) : std::string_view();
    if (name.size() <= 2)
        return 0;
    return name.substr(name.size() - 2).find('P') != std::string_view::npos ? -1 : 1;
}

CodeRecord* FindWarrantUnderlying(const CodeRecord* record)
{
    const int kind = record ? GetCodeKind(record->market, record->code) : KindOther;
    if (kind != KindSzWarrant && kind != KindShWarrant)
        return nullptr;
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(record, 100)) {
        CodeRecord* stock = g_stockTable->FindCodeRecord(text::Field(related.code), related.market);
        if (stock && IsAShareKind(GetCodeKind(stock->market, stock->code)))
            return stock;
    }
    return nullptr;
}

WarrantValues CalcWarrantValues(const CodeRecord* record, const QuoteRecord* quote)
{
    WarrantValues values;
    const int kind = GetWarrantKind(record);
    if (!record || !quote || kind == 0)
        return values;
    const WarrantTerms terms = GetWarrantTerms(*record);
    const CodeRecord* stock = IsGiven(terms.strike) ? FindWarrantUnderlying(record) : nullptr;
    QuoteRecord stockQuote;
    if (!stock || !g_stockTable->GetQuote(stock, &stockQuote))
        return values;

    const double strike = terms.strike;
    const double ratio = terms.SharesPerWarrant();
    const double underlying = GetCurrentPrice(stockQuote);
    const double price = GetCurrentPrice(*quote);
    values.intrinsic = (underlying - strike) * ratio * kind;
    if (!IsGiven(price))
        return values;
    values.leverage = underlying / (price / ratio);
    if (IsGiven(underlying))
        values.premium = kind > 0 ? ((price / ratio + strike) / underlying - 1) * 100 : (1 - (strike - price / ratio) / underlying) * 100;
    return values;
}

// Versions

static bool IsWholeCapitalFile(const std::string& path)
{
    CFile file(path, CFile::modeRead);
    std::uint32_t count = 0;
    return file.IsOpen() && file.ReadRecord(count)
        && static_cast<std::uint64_t>(file.GetLength()) == sizeof count + std::uint64_t { count } * sizeof(GbbqRecord);
}

// If the table can't be read, the list of its versions is deleted at once. A login that breaks off brings only a part of the table,
// and the old list would vouch for all of it.
static std::unordered_map<std::string, int> ReadVersions(const std::string& path, bool isTableWhole)
{
    if (!isTableWhole) {
        files::Delete(path);
        return {};
    }
    std::unordered_map<std::string, int> versions;
    CFile file(path, CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        if (line.size() > 6)
            versions.emplace(line.substr(0, line[4] == ' ' ? 4 : 6), text::ToInt(text::Trim(std::string_view(line).substr(6))));
    }
    return versions;
}

void MarkCurrentDataVersions(std::span<CodeRecord> sz, std::span<CodeRecord> sh)
{
    const std::string folder = g_strUserPath + "hq_cache\\";
    const auto capital = ReadVersions(folder + "gbbq.map", IsWholeCapitalFile(folder + "gbbq"));
    const auto base = ReadVersions(folder + "base.map", CXbaseTable::IsWhole(folder + "base.dbf"));
    const auto isCurrent = [](const auto& versions, const CodeRecord& record, int version) {
        const auto found = versions.find(std::string(text::Field(record.code)));
        return found != versions.end() && version > 0 && found->second == version;
    };
    for (auto records : { sz, sh }) {
        for (CodeRecord& record : records) {
            if (isCurrent(capital, record, record.capitalChangeVersion))
                record.capitalChangeVersion = static_cast<std::int16_t>(-record.capitalChangeVersion);
            if (isCurrent(base, record, record.baseDataVersion))
                record.baseDataVersion = static_cast<std::int16_t>(-record.baseDataVersion);
        }
    }
}

// Names

struct LetterName
{
    char letter;
    const char* name;
};

template <size_t Size>
static std::string NameOf(const LetterName (&names)[Size], char letter)
{
    for (const LetterName& each : names) {
        if (each.letter == letter)
            return each.name;
    }
    return {};
}

std::string GetCurrencyCode(int number)
{
    constexpr const char* Codes[] = { "", "AED", "ATS", "AUD", "BDT", "BEC", "BEL", "BHD", "BND", "BRC", "BUK", "CAD", "CHF", "CNY", "CYP",
        "DEM", "DKK", "ECU", "ESP", "EUR", "FIM", "FJD", "FRF", "GBP", "HKD", "IDR", "IEP", "INR", "ITL", "JPY", "KES", "KRW", "KWD", "LBP",
        "LKR", "MOP", "MUR", "MXN", "MYR", "NGN", "NLG", "NOK", "NZD", "OMR", "PHP", "PKR", "PTE", "QAR", "SAR", "SCR", "SDR", "SEK", "SGD",
        "SLL", "THB", "USD", "ZAR" };
    static_assert(std::size(Codes) == 57);
    return number > 0 && number < static_cast<int>(std::size(Codes)) ? Codes[number] : "";
}

std::string GetExerciseStyleName(char letter)
{
    constexpr LetterName Names[] = { { 'A', "美式" }, { 'B', "百慕大式" }, { 'E', "欧式" } };
    return NameOf(Names, letter);
}

std::string GetWarrantTypeName(char letter)
{
    constexpr LetterName Names[] = { { '1', "牛证" }, { '2', "熊证" }, { '3', "认购-股" }, { '4', "认沽-股" }, { 'C', "认购" },
        { 'P', "认沽" } };
    return NameOf(Names, letter);
}

std::string GetFundPhaseName(int fundRecord)
{
    constexpr const char* Names[] = { "未发行", "认购期", "封闭期", "正常", "终止" };
    const size_t position = static_cast<size_t>(fundRecord - 1);
    const size_t phase = position < g_funds.info.size() ? g_funds.info[position].phase : std::size(Names);
    return phase < std::size(Names) ? Names[phase] : "";
}

std::string GetFundTypeName(char letter)
{
    constexpr LetterName Names[] = { { '0', "股票型" }, { '1', "债券型" }, { '2', "货币型" }, { '3', "平衡型" }, { '4', "混合型" },
        { '5', "QDII型" }, { '6', "小集合" }, { '7', "创新型" }, { '9', "其它" }, { 'A', "FOF型" } };
    return NameOf(Names, letter);
}

std::string GetFundStatusName(char letter)
{
    constexpr LetterName Names[] = { { '0', "正常交易" }, { '1', "发行" }, { '2', "发行成功" }, { '3', "发行失败" },
        { '4', "计划停止交易" }, { '5', "停止申购" }, { '6', "停止赎回" }, { '7', "权益登记" }, { '8', "红利发放" }, { '9', "计划封闭" },
        { 'A', "计划终止" }, { 'F', "计划封闭到期" }, { 'J', "计划周期中的开放期的结束" }, { 'K', "计划周期中的开放期" },
        { 'L', "计划周期到期" } };
    return NameOf(Names, letter);
}
