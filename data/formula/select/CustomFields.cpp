/*
 * Holds the table of figures that a condition can ask for and works out one of them for an
 * instrument. GetFieldValue finds the entry by id; an entry with a member pointer is read straight
 * from the instrument's finance record, the others are calculated by a switch over company figures
 * or one over quotes. Prices are handed in by the caller, who can get the live ones from
 * GetLivePrices. An empty result means that there is no value to compare.
 */
#include "data/formula/select/CustomFields.h"

#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"

#include <algorithm>
#include <cmath>

namespace
{

using Figures = FinanceFigures;
// Name, id, group, unit and, where the value is simply stored, the member that holds it. A field
// without a member gets a value only through a case in one of the switches below. Names may
// repeat, as with ids 14 and 29, so entries are told apart by id.
constexpr CustomField fields[] = {
    { "总股本", FieldTotalShares, FinanceFields, "万股" },
    { "流通股本", FieldFloatShares, FinanceFields, "万股" },
    { "B股/A股", 4, FinanceFields, "万股", &Figures::bShares },
    { "H股", 5, FinanceFields, "万股", &Figures::hShares },
    { "AB股总市值", FieldMarketValue, FinanceFields, "万元" },
    { "流通市值", FieldFloatValue, FinanceFields, "万元" },
    { "总资产", 9, FinanceFields, "万元", &Figures::totalAssets },
    { "流动资产", 10, FinanceFields, "万元", &Figures::currentAssets },
    { "无形资产", 11, FinanceFields, "万元", &Figures::intangibleAssets },
    { "流动负债", 13, FinanceFields, "万元", &Figures::currentLiabilities },
    { "资本公积金", 14, FinanceFields, "万元", &Figures::capitalReserve },
    { "应收帐款", 15, FinanceFields, "万元", &Figures::otherProfit },
    { "营业利润", 16, FinanceFields, "万元", &Figures::operatingProfit },
    { "投资收益", 17, FinanceFields, "万元", &Figures::investmentIncome },
    { "经营现金流量", 18, FinanceFields, "万元", &Figures::subsidyIncome },
    { "总现金流量", 19, FinanceFields, "万元", &Figures::nonOperatingBalance },
    { "存货", 20, FinanceFields, "万元", &Figures::priorYearAdjustment },
    { "净利润", 21, FinanceFields, "万元", &Figures::netProfit },
    { "未分配利润", 22, FinanceFields, "万元", &Figures::undistributedProfit },
    { "净资产(股东权益)", 23, FinanceFields, "万元", &Figures::netAssets },
    { "每股净资产", FieldNetAssetsPerShare, FinanceFields, "元" },
    { "每股公积金", FieldReservePerShare, FinanceFields, "元" },
    { "每股未分配", FieldUndistributedPerShare, FinanceFields, "元" },
    { "每股收益", FieldEarningsPerShare, FinanceFields, "元" },
    { "股东权益比", FieldEquityRatio, FinanceFields, "%" },
    { "资本公积金", 29, FinanceFields, "万元", &Figures::capitalReserve },
    { "营业收入", 30, FinanceFields, "万元", &Figures::mainRevenue },
    { "利润总额", 31, FinanceFields, "万元", &Figures::profitBeforeTax },
    { "税后利润", 32, FinanceFields, "万元", &Figures::profitAfterTax },
    { "净资产收益率", FieldReturnOnEquity, FinanceFields, "%" },
    { "现价", FieldLast, QuoteFields, "元" },
    { "最高", FieldHigh, QuoteFields, "元" },
    { "最低", FieldLow, QuoteFields, "元" },
    { "今开", FieldOpen, QuoteFields, "元" },
    { "昨收", FieldPrevClose, QuoteFields, "元" },
    { "总量", FieldVolume, QuoteFields, "手" },
    { "总金额", FieldAmount, QuoteFields, "元" },
    { "涨幅", FieldChange, QuoteFields, "%" },
    { "振幅", FieldAmplitude, QuoteFields, "%" },
    { "市盈(动)", FieldPriceEarnings, QuoteFields, "倍" },
    { "换手率", FieldTurnover, QuoteFields, "%" },
    { "量比", FieldVolumeRatio, QuoteFields, "倍" },
    { "上市天数", FieldListingDays, OtherFields, "天" },
    { "KDJ中的J值", FieldKdj, OtherFields, "" },
    { "RSI指标值", FieldRsi, OtherFields, "" },
    { "DMI中的ADX值", FieldDmi, OtherFields, "" },
    { "WR指标", FieldWr, OtherFields, "" },
    { "VR指标值", FieldVr, OtherFields, "" },
};

constexpr float percent = 100;
constexpr float monthsOfYear = 12;

using Value = std::optional<float>;

// Makes an absent value of a figure that IsGiven rejects, so that it does not enter a comparison
// as a number.
Value Positive(double value) { return IsGiven(value) ? static_cast<float>(value) : Value(); }
// Gives nothing for a whole of 1 or less, which also rules out a division by zero. The part may be
// negative, so a loss gives a negative share.
Value Share(double part, double whole) { return whole > 1 ? static_cast<float>(part / whole) : Value(); }

Value GetFinanceValue(int id, const CodeRecord& code, float price)
{
    const FinanceFigures finance = code.finance;
    const bool isHongKong = IsHongKongShare(code);
    // Fetched for whatever instrument is asked about, but read only where isHongKong holds.
    const HongKongFigures ofHongKong = GetHongKongFigures(code);
    switch (id) {
    case FieldTotalShares: return isHongKong ? ofHongKong.issuedShares : float { finance.totalShares };
    case FieldFloatShares: return isHongKong ? ofHongKong.issuedShares : float { code.floatShares };
    // H shares are taken off first: 1000 in total less 200 H shares at a price of 5 gives 4000.
    // Shares count in units of ten thousand, so the value does too.
    case FieldMarketValue: return isHongKong ? Value() : (finance.totalShares - finance.hShares) * price;
    case FieldFloatValue: return (isHongKong ? ofHongKong.issuedShares : float { code.floatShares }) * price;
    case FieldNetAssetsPerShare:
        if (IsWarrant(code))
            return {};
        // The delivered figure is preferred. Only without it are net assets divided by the shares,
        // as 5000 / 1000 = 5. The sign is dropped for the test alone, so a negative figure counts
        // as given.
        if (finance.totalShares > 1 && !IsGiven(std::abs(finance.adjustedNetAssetsPerShare)))
            return finance.netAssets / finance.totalShares;
        return float { finance.adjustedNetAssetsPerShare };
    // Money and shares are both in units of ten thousand, so the quotient is in yuan for one
    // share.
    case FieldReservePerShare: return Share(finance.capitalReserve, finance.totalShares);
    case FieldUndistributedPerShare: return Share(finance.undistributedProfit, finance.totalShares);
    case FieldEarningsPerShare:
        // Of Hong Kong shares the total is unknown, and their earnings are delivered for each share.
        if (isHongKong)
            return IsGiven(std::abs(ofHongKong.earnings)) ? Value(ofHongKong.earnings) : Value();
        return Share(finance.netProfit, finance.totalShares);
    // Multiplied before the division: net assets of 300 out of 1000 give 30.
    case FieldEquityRatio: return IsIndexRecord(&code) ? Value() : Share(finance.netAssets * percent, finance.totalAssets);
    case FieldReturnOnEquity: return IsIndexRecord(&code) ? Value() : Share(finance.netProfit * percent, finance.netAssets);
    default: return {};
    }
}

Value GetQuoteValue(int id, const CodeRecord& code, const FieldPrices& prices)
{
    // Exact, since many a share has risen by just the 10 % that somebody compares with.
    const auto wayAsPercent = [&](float from, float to) {
        // The previous close is the base of both percentages, so without it there is no value.
        if (!IsGiven(prices.prevClose))
            return Value();
        // If just one of the two ends is missing, the result is 0 and not absent. From 10 to 11
        // with a previous close of 10 the way is 1, which gives 10 %.
        const double way = IsGiven(from) && IsGiven(to) ? WithoutNoise(to) - WithoutNoise(from) : 0;
        return Value(static_cast<float>(way * percent / WithoutNoise(prices.prevClose)));
    };
    switch (id) {
    case FieldLast: return Positive(prices.last);
    case FieldHigh: return Positive(prices.high);
    case FieldLow: return Positive(prices.low);
    case FieldOpen: return Positive(prices.open);
    case FieldPrevClose: return Positive(prices.prevClose);
    case FieldVolume: return Positive(prices.lots);
    case FieldAmount: return Positive(prices.amount);
    case FieldChange: return wayAsPercent(prices.prevClose, prices.last);
    // Measured against the previous close and not the low: 9.8 to 10.3 with a close of 10 gives 5
    // %.
    case FieldAmplitude: return wayAsPercent(prices.low, prices.high);
    case FieldPriceEarnings: {
        // Unknown earnings become 0 here, so that the one test below covers them too. A price of
        // 12 with yearly earnings of 0.6 gives 20.
        const float earnings = GetYearlyEarningsPerShare(code).value_or(0);
        return !IsIndexRecord(&code) && IsGiven(earnings) && IsGiven(prices.last) ? prices.last / earnings : Value();
    }
    case FieldTurnover: {
        const bool hasShares = !IsIndexRecord(&code) && GetFloatShares(code) > 1;
        // A turnover that came with the prices goes before the one calculated from the lots.
        return hasShares ? prices.turnover.value_or(static_cast<float>(GetTurnoverOfLots(code, prices.lots))) : Value();
    }
    // Indexes and markets numbered above Shanghai have no volume ratio.
    case FieldVolumeRatio: return IsIndexRecord(&code) || code.market > Shanghai ? Value() : prices.volumeRatio;
    default: return {};
    }
}

} // namespace

// Shows the table in its own order, which is also the order in which the condition tree lists the
// fields.
const std::span<const CustomField> CustomFieldTable = fields;

const CustomField* FindCustomField(int id)
{
    // The pointer leads into the constant table, so it stays valid; an unknown id gives null.
    const CustomField* found = std::ranges::find(fields, id, &CustomField::id);
    return found == std::end(fields) ? nullptr : found;
}

// Falls back on the previous close, so market values can be worked out before there is a last
// price.
float FieldPrices::GetLatestPrice() const { return IsGiven(last) ? last : prevClose; }

FieldPrices GetLivePrices(const CodeRecord& code)
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(&code, &quote);
    // Filled by position, so this order must follow the declaration of FieldPrices. Turnover is
    // not set, which makes GetQuoteValue calculate it from the lots.
    FieldPrices prices { quote.last, quote.high, quote.low, quote.open, quote.prevClose, GetCodeVolume(&code, quote), quote.amount };
    const int minutes = GetCodeElapsedMinutes(&code);
    // Lots per elapsed minute against the record's own minute volume: 12000 lots in 60 minutes are
    // 200, and with a minute volume of 100 the ratio is 2. Below 1 either divisor is refused and
    // the ratio stays unset.
    if (minutes >= 1 && code.minuteVolume >= 1)
        prices.volumeRatio = static_cast<float>(prices.lots / minutes / code.minuteVolume);
    return prices;
}

std::optional<float> GetFieldValue(int id, const CodeRecord& code, const FieldPrices& prices)
{
    const CustomField* field = FindCustomField(id);
    if (!field)
        return {};
    // The aligned copy is what allows a float to be read through the member pointer.
    alignas(float) const FinanceFigures finance = code.finance; // the record is packed
    if (field->figure)
        return IsCompanyFigure(code, field->figure) ? float { finance.*field->figure } : Value();
    // Fields of other groups than FinanceFields go to the quote switch. The price matters to the
    // company figures only for the two market values.
    return field->group == FinanceFields ? GetFinanceValue(id, code, prices.GetLatestPrice()) : GetQuoteValue(id, code, prices);
}

std::optional<float> GetYearlyEarningsPerShare(const CodeRecord& code)
{
    // Projects the profit so far onto twelve months: 300 after 3 months makes 1200, and over 600
    // shares that is 2 for each. Without report months there is no value, nor a division by zero.
    return code.reportMonths > 0 ? Share(code.finance.netProfit * monthsOfYear / code.reportMonths, code.finance.totalShares) : Value();
}
