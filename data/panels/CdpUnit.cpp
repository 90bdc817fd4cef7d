/*
 * Builds a sheet of labelled facts whose rows depend on the kind of instrument. Load prepares what
 * the table lacks: market statistics are calculated for an index, and pivot levels are requested
 * for a share that has none yet. PaintSheet fetches the quote, lets one group of Add functions
 * collect rows in a CFieldRows, and draws them all at the end. An extended instrument needs no
 * loading, and one of a kind not handled here gets no rows.
 */
#include "data/panels/CdpUnit.h"

#include "data/pages/unit/UnitTypes.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/NumberText.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/InstrumentValues.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

using enum QuoteField;

constexpr int pivotsReply = 0;
constexpr int bandHeight = 20, narrowest = 80;
constexpr double tiny = 0.0001, sharesPerUnit = 10000;

const UnitClass<CCdpUnit> isRegistered(CDP_UNIT);

void AddShare(CFieldRows& rows, const CodeRecord& code, const QuoteRecord& quote)
{
    // Before the first trade the last price is missing, so the previous close of the quote stands
    // in, then that of the code record.
    const double price = IsGiven(quote.last) ? quote.last : IsGiven(quote.prevClose) ? quote.prevClose : code.prevClose;
    rows.Line("所属行业", NumberText, GetIndustryText(&code));
    // Share counts are in units of 10000: 50000 units at a price of 10 make 5,000,000,000. H
    // shares are left out, as the label speaks of A and B shares.
    rows.Line("AB股总市值", DimAmount, (code.finance.totalShares - code.finance.hShares) * price * sharesPerUnit);
    rows.Line("流通市值", DimAmount, code.floatShares * price * sharesPerUnit);
    rows.Separator();

    // Without farHigh the whole set counts as absent, so that no half-filled levels are shown.
    const PivotValues pivot = IsGiven(code.pivot.farHigh) ? code.pivot : PivotValues {};
    rows.Line("ＡＨ", Price, pivot.farHigh).Line("ＮＨ", Price, pivot.nearHigh).Line("ＣＤＰ", Price, pivot.cdp);
    rows.Line("ＮＬ", Price, pivot.nearLow).Line("ＡＬ", Price, pivot.farLow);
    rows.Separator();
    rows.Line("多空平衡", Price, pivot.balanceLevel);
    // The same two levels change their meaning with the trend, so only the labels are switched.
    rows.Line(pivot.trend ? "多头获利" : "空头回补", Price, pivot.coverLevel);
    rows.Line(pivot.trend ? "多头止损" : "空头止损", Price, pivot.stopLevel);
}

void AddContract(CFieldRows& rows, const ContractTerms& terms)
{
    rows.Line("每手乘数", Count, terms.multiplier).Line("最小变动价位", Number, terms.firstRatio);
    // Held as a fraction: 0.05 is shown as 5.
    rows.Line("涨停限制(%)", PlainPercent, terms.secondRatio * 100.0);
}

void AddHongKongQuote(CFieldRows& rows, const QuoteRecord& quote, const DsQuoteExtraRecord& extra)
{
    // Gap between the two best levels of a side. Bids of 10.02 and 10.00 give 0.020; if either is
    // missing, "--" shows instead of a whole price.
    const auto step = [](double higher, double lower) {
        return IsGiven(higher) && IsGiven(lower) ? FormatDecimals(higher - lower, 3) : "--";
    };
    rows.Line("买卖差价", Text, step(quote.bid[0], quote.bid[1]) + "/" + step(quote.ask[1], quote.ask[0]));
    rows.Line("参考价", Number, extra.referencePrice).Line("参考量", Number, extra.referenceVolume);
    rows.Separator();
}

void AddHongKongCompany(CFieldRows& rows, const CodeRecord& code)
{
    const FinanceFigures& finance = code.finance;
    const auto [issuedShares, earnings, dividend, netAssets] = GetHongKongFigures(code);
    // The text is empty unless the whole exceeds the least value, so zero or negative revenue,
    // assets or earnings give no ratio. A part of 25 in 200 gives "12.50".
    const auto ratio = [](double part, double whole, double least, const char* unit = "") {
        return whole > least ? FormatDecimals(part * 100 / whole, 2) + unit : std::string();
    };
    rows.Line("财务日期", Text, code.financeDate > 0 ? std::to_string(code.financeDate) : "");
    rows.Line("H股股本(万)", Number, issuedShares).Line("总资产(万)", Number, finance.totalAssets);
    rows.Line("净资产(万)", Number, finance.netAssets).Line("营业收入(万)", Change, finance.mainRevenue);
    rows.Line("净利润(万)", Change, finance.netProfit).Line("每股收益", Change, earnings);
    rows.Line("每股净资产", Number, netAssets);
    rows.Line("净利润率", NumberText, ratio(finance.netProfit, finance.mainRevenue, 1));
    rows.Line("净益率", NumberText, ratio(finance.netProfit, finance.netAssets, 1));
    rows.Line("权益比", NumberText, ratio(finance.netAssets, finance.totalAssets, 1, "%"));
    // Earnings per share are often below 1, so the limit here is tiny; a limit of 1 would blank a
    // ratio on earnings of 0.5.
    rows.Line("每股股息", Number, dividend).Line("派息比例", NumberText, ratio(dividend, earnings, tiny, "%"));
}

void AddHongKongWarrant(CFieldRows& rows, const CodeRecord& code)
{
    const WarrantTerms terms = GetWarrantTerms(code);
    const auto date = [](int day) { return day > 0 ? FormatDateSep(day, '-') : "--"; };
    // For a warrant the industry and region fields carry its type and its exercise style as
    // characters.
    rows.Line("权证类别", Text, GetWarrantTypeName(static_cast<char>(code.industry)));
    rows.Line("行权方式", Text, GetExerciseStyleName(static_cast<char>(code.region)));
    rows.Line("行权价", Number, terms.strike);
    // The ratio shows only when the strike is given.
    rows.Line("行权比例", NumberText, IsGiven(terms.strike) ? FormatFloatTrim(terms.ratio, 3) : "");
    rows.Line("上市日期", Text, date(code.listingDate));
    rows.Line("最后交易日", Text, date(terms.lastTradingDay)).Line("到期日", Text, date(terms.expiryDay));
    rows.Line("发行量", Wan, terms.issued).Line("收回价", Number, terms.callPrice);
}

} // namespace

void CCdpUnit::Load(bool mayRequest)
{
    if (IsExtended)
        return;
    if (IsIndex) {
        // The CSI 300 and block indexes span both markets; other indexes get the figures of their
        // own.
        m_statistics = CalcMarketStatistics(IsCsi300Index || IsBlockIndex ? StatisticsOfBoth : Market);
    } else if (mayRequest && CanRequest() && !IsGiven(Code->pivot.farHigh)) { // they hold for the whole day
        Ask(pivotsReply)->RequestIntradayAux1322(Code);
        m_isPending = true;
    }
}

void CCdpUnit::OnReply(int sub)
{
    m_isPending = false;
    // The kind is tested again before decoding, because only a share asks for pivots. AddShare
    // reads them from the code record when the sheet is next painted.
    if (sub == pivotsReply && !IsExtended && !IsIndex)
        g_quoteProtocol->DecodeIntradayAux1322(Code);
}

void CCdpUnit::AddStatistics(CFieldRows& rows) const
{
    const char* const market = IsCsi300Index || IsBlockIndex ? "沪深" : Market == Shanghai ? "上海" : "深圳";
    const MarketStatistics& all = m_statistics;
    // Exactly 0 stands for "no figure"; a negative average is still printed.
    const auto ratio = [](double value, const char* unit = "") { return value != 0 ? FormatDecimals(value, 2) + unit : "--"; };
    rows.Line(text::Format("%s市场统计 含B股,除H股:", market).c_str(), QuoteField::Text, "");
    rows.Separator();
    rows.Line("总股本", Wan, all.totalShares).Line("总流通盘", Wan, all.floatShares);
    rows.Line("AB股总市值", Amount, all.totalValue).Line("流通市值", Amount, all.floatValue);
    rows.Line("A股平均市盈率", NumberText, ratio(all.priceEarnings)).Line("A股平均市净率", NumberText, ratio(all.priceBook));
    rows.Line("A股平均净益率", NumberText, ratio(all.returnOnEquity * 100, "%"));
}

void CCdpUnit::PaintSheet(CTextSheet& sheet)
{
    constexpr int air = 3, contractRow = 18, hongKongRow = 20;
    const int width = LocalRect.Width();
    // Too narrow for labels and values side by side, so the sheet stays empty; PaintGround uses
    // the same limit.
    if (width < narrowest)
        return;
    QuoteRecord quote {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetQuote(Code, &quote, nullptr, &extra);
    QuoteFieldPlace place { .width = width,
        .bottom = LocalRect.bottom,
        .top = air,
        .decimals = PriceDecimals,
        .reference = quote.prevClose,
        .separatorStep = air };

    CFieldRows rows;
    if (!IsExtended) {
        sheet.Put(GetPanelMargin(width), air, g_scheme[SchemeAxisText], "提示：以下数据仅供参考", TextFont, width);
        sheet.Line(0, width, bandHeight);
        // Moves the rows below the hint and its line: 3 + 20 + 1 puts the first at 24.
        place.top += bandHeight + 1;
        rows.Line("涨停价", Price, CalcLimitPrice(Code, quote.prevClose, true))
            .Line("跌停价", Price, CalcLimitPrice(Code, quote.prevClose, false));
        rows.Separator();
        // Both kinds share the limit prices above; only the rest differs.
        IsIndex ? AddStatistics(rows) : AddShare(rows, *Code, quote);
    } else if (Code->kind == FuturesClass && !::IsDsMarket23To26(Market) && !IsDsMarket50To53) {
        place.rowStep = contractRow;
        AddContract(rows, Code->contract);
    } else if (Code->kind == HongKongClass
        && (Market == HongKongMainBoard || Market == HongKongGrowthBoard || Market == HongKongWarrantMarket)) {
        place.rowStep = hongKongRow;
        AddHongKongQuote(rows, quote, extra);
        Market == HongKongWarrantMarket ? AddHongKongWarrant(rows, *Code) : AddHongKongCompany(rows, *Code);
    }
    // Rows are drawn only now, once place has its final top and row step.
    DrawQuoteFieldRows(sheet, place, rows.rows);
}

void CCdpUnit::PaintGround(CDC& dc)
{
    // Shades the band behind the hint, under the same conditions as PaintSheet writes it.
    if (!IsExtended && LocalRect.Width() >= narrowest)
        g_GdiKit.FillBox(&dc, 0, 0, LocalRect.right, bandHeight, ShadedBrush);
}
