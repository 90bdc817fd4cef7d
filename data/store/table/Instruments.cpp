#include "data/store/table/Instruments.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

std::function<std::vector<LocalInstrument>()> g_localInstruments;

static bool Begins(std::string_view code, std::string_view with) { return code.starts_with(with); }
static bool BeginsWithAny(std::string_view code, std::initializer_list<std::string_view> beginnings)
{
    return std::any_of(beginnings.begin(), beginnings.end(), [code](std::string_view with) { return code.starts_with(with); });
}

// Kinds

bool IsShareKindCode(int market, std::string_view code)
{
    const int kind = GetCodeKind(market, code);
    return !IsIndexCode(code, market) && !IsBondKind(kind) && !IsWarrantKind(kind);
}

bool IsIndexCode(std::string_view code, int market)
{
    if (market == Shenzhen)
        return Begins(code, "39");
    if (market != Shanghai)
        return false;
    const int number = text::ToInt(code);
    return Begins(code, "8") || number > 989999 || number < 1000;
}

bool IsIndexRecord(const CodeRecord* record) { return record && IsIndexCode(record->code, record->market); }
bool IsTrueIndex(const CodeRecord* record) { return IsIndexRecord(record) && !IsDelistedCode(record); }
bool Is880Code(std::string_view code) { return Begins(code, "880"); }

bool IsBlockIndexCode(std::string_view code, bool allow8800)
{
    return BeginsWithAny(code, { "880", "888", "898" }) && (allow8800 || !Begins(code, "8800"));
}

bool Is888Code(const CodeRecord* record)
{
    return record && record->market <= Shanghai && g_state.canTrade888 && Begins(record->code, "888");
}

bool IsSpecialRequestCode(const CodeRecord* record)
{
    return record && std::any_of(std::begin(g_state.statusCodes), std::end(g_state.statusCodes), [record](const StatusCode& shown) {
        return !shown.code.empty() && shown.market == record->market && text::Field(record->code).substr(0, 6) == shown.code;
    });
}

// The user's own instruments

std::vector<LocalInstrument> GetLocalInstruments() { return g_localInstruments ? g_localInstruments() : std::vector<LocalInstrument>(); }

static bool IsLocalKind(const CodeRecord* record, std::string_view beginning)
{
    return record && g_localInstruments && record->market == Shenzhen && Begins(record->code, beginning);
}

bool IsCompositeIndexCode(const CodeRecord* record) { return IsLocalKind(record, "393"); }
bool IsDelistedCode(const CodeRecord* record) { return IsLocalKind(record, "394"); }
bool IsExternCode(const CodeRecord* record) { return IsLocalKind(record, "397"); }
bool IsLocalCustomCode(const CodeRecord* record) { return IsCompositeIndexCode(record) || IsDelistedCode(record) || IsExternCode(record); }

const char* GetMarketPrefix(int market)
{
    if (market == Shenzhen)
        return "sz";
    return market == Shanghai ? "sh" : "ds";
}

bool IsSameInstrument(std::string_view code, int market, std::string_view otherCode, int otherMarket)
{
    return code == otherCode && (market == otherMarket || otherMarket < Shenzhen || otherMarket > Shanghai);
}

bool DsKeyLess(const CodeRecord& one, const CodeRecord& other)
{
    return one.market != other.market ? one.market < other.market : text::Field(one.code) < text::Field(other.code);
}

bool FindCompanionAShare(std::string& foundCode, int& foundMarket, std::string_view code, int market)
{
    const int kind = GetCodeKind(market, code);
    const CodeRecord* share = g_stockTable->FindCodeRecord(code, market);
    // Without finance data every capital is 0 and would fit.
    if (!share || !IsBShareKind(kind) || !(share->finance.totalShares > 0))
        return false;
    for (int index : GetCategoryCodes(0, CategoryAShares)) {
        const CodeRecord* other = g_stockTable->GetCodeRecord(index);
        if (!other || std::fabs(other->finance.totalShares - share->finance.totalShares) >= 1)
            continue;
        foundCode = text::Field(other->code);
        foundMarket = other->market;
        return true;
    }
    return false;
}

// Prices

static std::string FormerCode(const CodeRecord* record)
{
    const auto own = GetLocalInstruments();
    const auto found =
        std::find_if(own.begin(), own.end(), [record](const LocalInstrument& each) { return each.code == text::Field(record->code); });
    return found == own.end() ? std::string() : found->formerCode;
}

int GetPriceDecimals(const CodeRecord* record)
{
    if (!record)
        return 0;
    const std::string_view code = text::Field(record->code);
    if (IsDelistedCode(record)) {
        const std::string former = FormerCode(record);
        if (!former.empty())
            return BeginsWithAny(former, { "58", "03", "900" }) ? 3 : 2;
    }
    if (record->market >= FirstExtendedMarket) {
        const CodeRecord* own = g_stockTable->FindDsRecord(record->market, code);
        if (!own)
            return 0;
        return own->kind == IndexClass ? 2 : own->dsDecimals;
    }
    if (IsIndexRecord(record))
        return 2;
    if (record->market == Shanghai && Begins(code, "9") && text::ToInt(code) <= 998999)
        return 3;
    if (BeginsWithAny(code, { "42", "15", "16", "17", "18", "5", "03", "08" }))
        return 3;
    if (record->market == Shenzhen)
        return Begins(code, "1") ? 3 : 2;
    if (Begins(code, "2"))
        return 3;
    const bool isOldBond = Begins(code, "1") || (Begins(code, "0") && !Begins(code, "00"));
    return isOldBond && g_configTables && g_configTables->HasThreeDecimalBonds() ? 3 : 2;
}

float GetCurrentPrice(const QuoteRecord& quote) { return IsGiven(quote.last) ? quote.last : quote.prevClose; }

float GetCurrentPrice(const CodeRecord* record)
{
    QuoteRecord quote;
    return g_stockTable->GetQuote(record, &quote) ? GetCurrentPrice(quote) : 0;
}

bool IsRepo(const CodeRecord& record)
{
    const std::string_view code = text::Field(record.code);
    return (record.market == Shanghai && Begins(code, "2")) || (record.market == Shenzhen && Begins(code, "13"));
}

double GetUnitsPerLot(const CodeRecord& record) { return record.market > Shanghai ? 1 : std::max(double { record.lotSize }, 1.0); }

double GetMoneyOfLot(const CodeRecord& record, double price)
{
    constexpr double faceValue = 100; // of a bond: it is lent whatever the interest
    return GetUnitsPerLot(record) * (IsRepo(record) ? faceValue : price);
}

float GetAvgPrice(const CodeRecord* record, const QuoteRecord& quote, const DsQuoteExtraRecord* extra)
{
    constexpr float None = 0.001f;
    if (!record)
        return None;
    if (record->market >= FirstExtendedMarket)
        return extra ? extra->averagePrice : None;

    if (IsIndexRecord(record)) {
        if (quote.referencePrice >= 0.01f)
            return quote.referencePrice;
        return quote.ask[2] > 0.01f ? quote.ask[2] : quote.prevClose;
    }
    if (IsRepo(*record))
        return quote.last;
    const double shares = static_cast<double>(quote.volume) * record->lotSize + quote.OddShares();
    if (quote.volume != 0 && quote.amount >= 0.001f && shares > 0)
        return static_cast<float>(quote.amount / shares);
    return quote.prevClose;
}

float GetAverageLine(const CodeRecord* record, const QuoteRecord& quote, const DsQuoteExtraRecord* extra)
{
    const float average = GetAvgPrice(record, quote, extra);
    const float yesterday = quote.ask[2]; // an index has no asks: hosts put the average of its last day there
    return IsIndexRecord(record) && IsGiven(yesterday) ? average * (quote.prevClose / yesterday) : average;
}

double IntToPrice(const CodeRecord* record, int price, int decimals)
{
    return record && record->kind == CurrencyClass ? price / std::pow(10.0, decimals) : price * 0.001;
}

int PriceToInt(const CodeRecord* record, float price)
{
    const double units = record && record->kind == CurrencyClass ? std::pow(10.0, record->dsDecimals) : 1000.0;
    return static_cast<int>(std::clamp(WithoutNoise(price) * units + 0.5, -2147483648.0, 2147483647.0));
}

// Volumes

bool IsPlainVolumeCode(const CodeRecord* record, const QuoteRecord& quote)
{
    if (!record)
        return false;
    if (record->market <= Shanghai)
        return true;
    return !IsDsMarket23To26(record->market) && record->market != 14 && !quote.IsCountedInLots();
}

double GetQuoteVolume(bool packed, const QuoteRecord& quote)
{
    return packed && quote.IsCountedInLots() ? quote.volume * 100.0 + quote.OddShares() : quote.volume;
}

double GetCodeVolume(const CodeRecord* record, const QuoteRecord& quote)
{
    return GetQuoteVolume(record && record->market >= FirstExtendedMarket, quote);
}

double GetScaledCount(const DayRecord& bar)
{
    const double volume = bar.volume;
    return bar.tail.marker == VolumeFactorMarker ? volume * bar.tail.volumeFactor : volume;
}

void SetScaledCount(DayRecord& bar, double count)
{
    constexpr std::uint8_t hundred = 100;
    if (bar.tail.marker == VolumeFactorMarker)
        bar.tailWord = 0;
    if (count > UINT32_MAX) {
        count /= hundred;
        bar.tail.volumeFactor = hundred;
        bar.tail.marker = VolumeFactorMarker;
    }
    bar.volume = static_cast<std::uint32_t>(std::clamp<double>(count, 0, UINT32_MAX));
}

bool HasOpenInterest(const CodeRecord* record) { return record && record->market > Shanghai && record->kind == FuturesClass; }

int GetCountUnit(const CodeRecord* record, int period)
{
    if (!IsLongPeriod(period) || HasOpenInterest(record))
        return 1;
    const bool isBondOrWarrant = record && !IsShareKindCode(record->market, record->code) && !IsIndexRecord(record);
    return isBondOrWarrant ? 1 : 100;
}

double GetBarVolume(const CodeRecord* record, const DayRecord& bar, int period)
{
    return GetScaledCount(bar) * GetCountUnit(record, period);
}

double GetBarUnitsPerLot(const CodeRecord* record)
{
    // The bars of a delisted share are those of its former code; its record of today has no lot size.
    if (IsDelistedCode(record))
        return 100;
    return record && IsShareKindCode(record->market, record->code) ? GetUnitsPerLot(*record) : 1;
}

double GetSharesPerBarUnit(const CodeRecord* record)
{
    return record && !IsShareKindCode(record->market, record->code) ? GetUnitsPerLot(*record) : 1;
}

double GetTurnoverRate(const CodeRecord* record, double volume, double floatShares, int period)
{
    if (!record || !IsGiven(floatShares))
        return 0;
    return volume * GetSharesPerBarUnit(record) * GetCountUnit(record, period) * 100
        / (WithoutNoise(static_cast<float>(floatShares)) * 10000);
}

// Trading

bool CanTradeCode(const CodeRecord* record)
{
    if (!record || Is888Code(record))
        return record != nullptr;
    if (IsIndexRecord(record))
        return false;
    if (record->market <= Shanghai || IsHkRecord(record))
        return true;
    const size_t length = text::Field(record->code).size();
    if (record->kind == FuturesClass)
        return length == 5 || length == 6;
    return record->kind == HongKongClass && g_state.isHongKongEdition;
}

bool CheckTradeLogin(std::uintptr_t owner)
{
    if (g_shell.isTradeLoggedIn && g_shell.isTradeLoggedIn())
        return true;
    ShowMessageBox(owner, "Quelmar交易系统尚未登录!不能使用此功能", MB_ICONWARNING);
    return false;
}
