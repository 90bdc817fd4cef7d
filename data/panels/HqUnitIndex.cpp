// The panel of indexes: what their market trades, rises and falls.

#include "data/panels/HqIcons.h"
#include "data/panels/HqUnit.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

namespace
{

constexpr int rowStep = 19;

} // namespace

// Paints from top to bottom with one running height, y, which the helpers row and line move on.
// Adding or dropping a row therefore shifts everything beneath it, down to the pair of counts at
// the end.
void CHqUnit::PaintIndexPanel(CTextSheet& sheet)
{
    constexpr int titleY = 5, titleLine = 28;
    const IndexFigures& now = m_index;
    const int width = LocalRect.Width();
    m_hasNoData = m_isReplay || !IsGiven(now.last);
    // Just two indexes have these lines, and one given sum of the four is enough. The flag
    // outlives the painting: GetTipAt uses it to decide whether the lines can have a tip.
    m_areLinesShown = !m_isReplay && (IsSzComponent || IsShComposite) && IsGiven(now.bids + now.asks + now.bestBids + now.bestAsks);

    // A replay is painted with the small title even if big figures are set. The big title already
    // holds the last value and its change, so three rows are left out below.
    const bool isBig = g_settings.bigPanel && !m_isReplay;
    int y = titleLine;
    if (isBig)
        y = PaintTitleLine(sheet, now.last, now.change, now.changePercent);
    else
        PaintTitle(sheet, titleY);
    sheet.Line(0, width, y);
    // The lines take 41 pixels where the plain gap takes 2. To make up for the 39 more, the two
    // rows for bonds and for the tick rise, 38 pixels together, are left out.
    if (m_areLinesShown) {
        PaintMarketSignal(sheet);
        y = PaintBalanceLines(sheet, y);
    } else {
        y += 2;
    }

    const COLORREF volume = g_scheme[SchemeVolume];
    const auto row = [&](const char* label, const Shown& shown) {
        Row(sheet, y, Half::Whole, label, shown);
        y += rowStep;
    };
    // A sum that hasn't come gives an empty value, not a zero.
    const auto amount = [volume](double value) { return IsGiven(value) ? Shown { FormatWanInt(value), volume } : Shown {}; };
    const auto line = [&] {
        sheet.Line(0, width, y);
        y += 2;
    };
    const char* const wholeMarket = IsCrossMarket() ? "沪深" : Market == Shanghai ? "上证" : "深证";
    if (isBig) {
        row(IsCrossMarket() ? "沪深市值" : Market == Shanghai ? "沪总市值" : "深总市值", { FormatAmount(m_statistics.totalValue), volume });
        line();
    }
    row("Ａ股成交", amount(now.aShares));
    row("Ｂ股成交", amount(now.bShares));
    row("国债成交", amount(now.treasuryBonds));
    row("基金成交", amount(now.funds));
    row("权证成交", amount(now.warrants));
    if (!m_areLinesShown)
        row("债券成交", amount(now.bonds));
    line();

    if (!isBig)
        row("最新指数", PriceOf(now.last));
    row("今日开盘", PriceOf(now.open));
    row("昨日收盘", PriceOf(now.prevClose));
    if (!isBig) {
        row("指数涨跌", ChangeOf(now.change, PriceDecimals));
        row("指数涨幅", PercentOf(now.changePercent));
    }
    row("指数振幅", IsGiven(now.amplitude) ? Shown { FormatDecimals(now.amplitude, 2) + "%", g_scheme[SchemeLevel] } : Shown {});
    if (!m_areLinesShown)
        row("指数笔涨", IsGiven(now.tickRise) ? Shown { text::Format("%.0f", now.tickRise), g_scheme[SchemeRise] } : Shown {});
    row("总成交量", now.volume ? Shown { std::to_string(now.volume), volume } : Shown {});
    row("总成交额", amount(now.amount));
    row("最高指数", PriceOf(now.high));
    row("最低指数", PriceOf(now.low));
    // The joined label is a temporary string that lives until this call ends, long enough for the
    // row to be painted from its pointer.
    row((std::string(wholeMarket) + "换手").c_str(),
        now.volume && now.turnover > 0 ? Shown { FormatDecimals(now.turnover, 2) + "%", GetFigureColor() } : Shown {});
    line();

    // Either count is enough to show both, so a day on which 900 rise and none fall shows a real
    // zero.
    const bool hasCounts = now.rising || now.falling;
    Row(sheet, y, Half::Left, "涨家数", hasCounts ? Shown { std::to_string(now.rising), g_scheme[SchemeRise] } : Shown {});
    Row(sheet, y, Half::Right, "跌家数", hasCounts ? Shown { std::to_string(now.falling), g_scheme[SchemeFall] } : Shown {});
    sheet.Line(0, width, LocalRect.bottom - 1);
}

void CHqUnit::PaintMarketSignal(CTextSheet& sheet) const
{
    constexpr int signals = 4, room = 24, top = 4;
    // Without the service the signal is -1 and nothing is drawn. Values 0 to 3 pick one of four
    // icons that follow each other.
    const int signal = g_hqServices.marketSignal ? g_hqServices.marketSignal() : -1;
    constexpr CPoint beforeName(19, top), behindPrice(80, 32); // the big title has the code in the corner
    // The small panel has the signal at its right edge. Under a big title it stands at 19, 4, but
    // the icon for related codes covers that place, so with related codes it moves down to 80, 32.
    const CPoint at = !g_settings.bigPanel ? CPoint(LocalRect.Width() - room, top) : m_related.empty() ? beforeName : behindPrice;
    if (signal >= 0 && signal < signals)
        sheet.Icon(at.x, at.y, FirstMarketSignalIcon + signal, g_scheme[SchemeAxisText]);
}

// What waits to be sold and bought in the whole market, the best price's part marked.
int CHqUnit::PaintBalanceLines(CTextSheet& sheet, int top)
{
    constexpr int barLeft = 3, longest = 149, textRoom = 56, arrowRoom = 10, thickness = 5, markWidth = 2;
    constexpr double unit = 10000;
    const IndexFigures& now = m_index;
    const int width = LocalRect.Width();
    // The bars leave 56 pixels for the sums: a panel 180 wide gives 121 pixels, and a wide one
    // stops at 149.
    const int length = std::min(width - textRoom - barLeft, longest);
    // Both bars share the scale of the larger side, so their lengths can be compared.
    const double most = std::max(now.asks, now.bids);
    const auto paint = [&](int y, double all, double best, int trend, int color) {
        // With sums of 300 and 200 and a length of 120, the bars are 120 and 80 long. Two empty
        // sides give zero instead of a division by zero, and the clamp keeps a best part larger
        // than the whole on the bar.
        const auto reach = [&](double value) { return most > 0 ? static_cast<int>(std::clamp(value / most, 0.0, 1.0) * length) : 0; };
        sheet.Fill({ barLeft, y, barLeft + reach(all), y + thickness }, g_scheme[color]);
        // The mark is a notch in the background colour, so it must be painted after the bar.
        sheet.Fill({ barLeft + reach(best), y, barLeft + reach(best) + markWidth, y + thickness }, g_scheme[SchemeBackground]);
        // The sums are kept in units of ten thousand and are brought to full money for the text.
        sheet.PutRight(width - textRoom, width - arrowRoom, y - 6, g_scheme[color], FormatAmount(all * unit), SmallFont);
        if (trend != 0)
            sheet.Icon(width - arrowRoom + 1, y - 3, trend > 0 ? MoreOrdersIcon : FewerOrdersIcon, g_scheme[color], 8);
    };
    paint(top + 9, now.asks, now.bestAsks, m_askTrend, SchemeFall);
    paint(top + 24, now.bids, now.bestBids, m_bidTrend, SchemeRise);
    // One region covers both bars and the gap between them, since they share a tip.
    m_regions.balanceLines = { 0, top + 9, width - textRoom, top + 35 };
    sheet.Line(0, width, top + 38);
    return top + 41;
}
