/*
 * Builds HTML fragments about the instrument that is active in the terminal: a table with its
 * figures, the same table for its whole industry, or a few sentences on the day's prices. The two
 * tables share TableOf and RowOf, while DescribeDay formats the quote itself. Without an active
 * instrument the result is an empty string. In a table, a figure that is not known becomes dashes
 * and the row stays.
 */
#include "modules/qzvrun/FigurePages.h"

#include "modules/common/PriceLook.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Decimals.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <span>

namespace
{

constexpr char Unknown[] = "--";
constexpr size_t ReturnOnEquityAt = 177, EarningsAt = 185, BookValueAt = 193; // in the finance record

// The figures lie at odd offsets, where a float must not be read through a pointer, so the bytes
// are copied. The offset has to leave room for four bytes within the record.
float FigureAt(const MarketFinance& finance, size_t offset)
{
    float figure;
    std::memcpy(&figure, &finance[offset], sizeof figure);
    return figure;
}

// The previous close is the base of the percentages, so it has to be above zero as well.
bool IsTraded(const MarketQuote& quote) { return quote.last > 0 && quote.previousClose > 0; }
// Here the base comes second, in PercentBetween first.
double PercentOver(double price, double base) { return PercentBetween(base, price); }
std::string Cell(bool isKnown, int decimals, double value, const std::string& style = {})
{
    // The cell is left open, as HTML ends it at the next cell, row or table end. A style must
    // begin with a space, since it directly follows the tag's name.
    return "<td" + style + ">" + (isKnown ? text::Fixed(value, decimals) : Unknown);
}
std::string TimeOf(const CMarketReader& market, const MarketInstrument& share) { return "<span>" + market.GetQuoteTime(share) + "</span>"; }

std::string RowOf(const CMarketReader& market, const MarketInstrument& share)
{
    MarketQuote quote;
    MarketFinance finance;
    // The quote is looked at only after GetQuote has succeeded; the same order holds for the
    // finance record below.
    const bool isTraded = market.GetQuote(share, quote) && IsTraded(quote);
    const bool hasFinance = market.GetFinance(share, finance) && FigureAt(finance, BookValueAt) > 0;
    const double bookValue = FigureAt(finance, BookValueAt), earnings = FigureAt(finance, EarningsAt);
    const bool hasEarnings = hasFinance && earnings != 0; // a fund has none
    // Stays 0 without a quote, which selects the level color.
    const double change = isTraded ? PercentOver(quote.last, quote.previousClose) : 0;
    const PriceLook look = GetPriceLook();
    const COLORREF color = change > 0 ? look.rise : change < 0 ? look.fall : look.level;
    // COLORREF has red in its lowest byte and HTML wants red first, so the parts are taken out one
    // by one: 0x0000FF becomes #FF0000.
    const std::string style = text::Format(" style=color:#%02X%02X%02X", GetRValue(color), GetGValue(color), GetBValue(color));
    // The cells must keep the order of the headings in TableOf.
    return "<tr><th>" + EscapeHtml(share.code + " " + share.name) + Cell(isTraded, share.decimals > 2 ? 3 : 2, quote.last, style)
        + Cell(isTraded, 2, change, style) + Cell(hasEarnings, 3, earnings) + Cell(hasFinance, 2, bookValue)
        + Cell(hasEarnings, 2, FigureAt(finance, ReturnOnEquityAt))
        + Cell(isTraded && hasFinance, 2, hasFinance ? quote.last / bookValue : 0) + "\r\n";
}

std::string TableOf(const CMarketReader& market, std::span<const MarketInstrument> shares)
{
    std::string table = "<table><tr><th>品种<td>现价<td>涨幅%<td>年化每股收益<td>每股净资产<td>净资产收益率%<td>市净率\r\n";
    for (const MarketInstrument& share : shares)
        table += RowOf(market, share);
    return table + "</table>\r\n";
}

std::optional<MarketInstrument> InFront(const CMarketReader& market)
{
    MarketInstrument found;
    return market.GetInstrument(market.GetActiveIndex(), found) ? std::optional(found) : std::nullopt;
}

} // namespace

std::string DescribeInstrument(const CMarketReader& market)
{
    const auto share = InFront(market);
    // The one share is passed as a span of length 1 that points into the optional, which outlives
    // the call.
    return share ? "<p>" + TimeOf(market, *share) + "</p>" + TableOf(market, { &*share, 1 }) : "";
}

std::string DescribeIndustry(const CMarketReader& market)
{
    const auto share = InFront(market);
    if (!share)
        return {};
    // Code and market are compared together, because the same code can exist on two markets.
    const auto isIt = [&share](const MarketInstrument& member) { return member.code == share->code && member.market == share->market; };
    // The first industry that contains the instrument is used, and its table lists all members,
    // the instrument included.
    for (const MarketBlock& industry : market.GetBlocks(CMarketReader::Industries)) {
        if (std::ranges::any_of(industry.members, isIt))
            return "<p><span>" + EscapeHtml(industry.name) + "</span>" + TimeOf(market, *share) + "</p>"
                + TableOf(market, industry.members);
    }
    return {};
}

std::string DescribeDay(const CMarketReader& market)
{
    // Amounts are shown in units of ten thousand: 123450000 becomes 12345.
    constexpr double wan = 10000;
    const auto share = InFront(market);
    MarketQuote quote;
    // An instrument without a usable quote gets no text at all.
    if (!share || !market.GetQuote(*share, quote) || !IsTraded(quote))
        return {};
    const int decimals = share->decimals;
    // Each %.*f takes two arguments, the number of decimals and then the price, so the list below
    // must change together with the text. The temporary strings behind c_str live until the call
    // is over.
    return text::Format("<p>%s</p>\r\n<p>%s 开盘 %.*f，较昨收 %s%%；最新 %.*f，较昨收 %s%%。</p>\r\n"
                        "<p>最高 %.*f，最低 %.*f，振幅 %s%%；成交金额 %.0f 万元。</p>\r\n",
        TimeOf(market, *share).c_str(), EscapeHtml(share->name).c_str(), decimals, quote.open,
        text::FixedWithSign(PercentOver(quote.open, quote.previousClose), 2).c_str(), decimals, quote.last,
        text::FixedWithSign(PercentOver(quote.last, quote.previousClose), 2).c_str(), decimals, quote.high, decimals, quote.low,
        text::Fixed(PercentBetween(quote.low, quote.high, quote.previousClose), 2).c_str(), quote.amount / wan);
}
