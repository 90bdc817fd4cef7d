// The panel with big figures, by the user's choice.

#include "data/panels/HqUnit.h"

#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Decimals.h"
#include "platform/base/Text.h"

namespace
{

constexpr int rowStep = 19;
constexpr int bookStep = 17; // closer, so that all fits where the usual panel does
// The best level is taller because its price is drawn in TitleFont.
constexpr int bestStep = 22;
constexpr int titleLine = 54;
// Prices are floats, so a change no larger than this counts as none.
constexpr double tiny = 0.0001;
constexpr const char* levelNumbers[] = { "①", "②", "③", "④", "⑤" };

// Decides whether 元 follows the price: for A and B shares and KindSzThirdBoard, not for other
// kinds.
bool IsCountedInMoney(const CodeRecord* code)
{
    const int kind = GetCodeKind(code->market, code->code);
    return IsAOrBShareKind(kind) || kind == KindSzThirdBoard;
}

} // namespace

// Name and code, below them the price and its change. Gives where the line below belongs.
int CHqUnit::PaintTitleLine(CTextSheet& sheet, float last, float change, double changePercent)
{
    constexpr int nameX = 36, nameY = 3, priceY = 29, hugeY = 25, smallY = 34;
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), right = RightEdge();
    const std::string_view code = text::Field(Code->code);
    const int codeWidth = sheet.Measure(code, Font()).cx;
    const COLORREF color = GetCodeBlockColor(Code, g_scheme[SchemeTitle]);
    // The name ends early enough for the code at the right edge and the mark: with right 196, a
    // code 42 wide and a mark, it must end by 136.
    const CRect name = sheet.Put(nameX, nameY, color, text::Field(Code->name), KaiTitleFont, right - codeWidth - (Code->mark ? 18 : 4));
    m_markAt = { name.right + 2, nameY + 3 };
    sheet.PutRight(name.right, right, nameY + 4, g_scheme[SchemeTitle], code, Font());

    const double reference = m_quote.prevClose;
    // Without a previous close there is nothing to measure against, and in a replay the past price
    // isn't known. The returned height is the same on each path, so the rows below don't move.
    if (!IsGiven(reference) || m_isReplay)
        return titleLine;
    // With no deal yet, a previous close of 10.00 and a change of 0.25, 10.25 is shown.
    const double price = IsGiven(last) ? last : reference + change; // in the call auction what would be dealt at
    const COLORREF priceColor = GetPriceColor(price, reference);
    const std::string priceText = text::Format("%.*f", PriceDecimals, price);
    // The price may take two fifths of the width at most, 80 of 200, to leave the rest to the
    // change and its percentage.
    const bool leavesChangeRoom = sheet.Measure(priceText, HugeFont).cx * 5 <= width * 2;
    const bool isHuge = GetPanelFontScale() > 1 && leavesChangeRoom;
    CRect shown = sheet.Put(margin, isHuge ? hugeY : priceY, priceColor, priceText, isHuge ? HugeFont : TitleFont);
    if (!IsIndex) {
        // Taken before 元 is added, so the region covers the figure alone. An index leaves it
        // empty.
        m_regions.last = shown;
        if (IsCountedInMoney(Code))
            shown = sheet.Put(shown.right + 1, smallY, priceColor, "元", SmallFont);
    }
    // Here the price drawn is merely the previous close, so no change is shown. A real last price
    // equal to it does get its 0.00%.
    if (!IsGiven(last) && std::fabs(change) <= tiny)
        return titleLine;
    const COLORREF changeColor = GetPriceColor(change, 0);
    // The percentage goes to the right edge first, because the change is fitted between it and the
    // price.
    const CRect percent = sheet.PutRight(shown.right, right, smallY, changeColor, text::FixedWithSign(changePercent, 2) + "%", SmallFont);
    const char* arrow = change > tiny ? "▲" : change < -tiny ? "▼" : "";
    sheet.PutRight(
        shown.right + 2, percent.left - 4, smallY, changeColor, arrow + text::Format("%.*f", PriceDecimals, std::fabs(change)), SmallFont);
    return titleLine;
}

void CHqUnit::PaintBigStockPanel(CTextSheet& sheet)
{
    const StockFigures& now = GetFigures();
    const int width = LocalRect.Width();
    const COLORREF volume = g_scheme[SchemeVolume];
    // The call draws the title as well as giving the height for the line.
    sheet.Line(0, width, PaintTitleLine(sheet, now.last, now.change, now.changePercent));

    int y = titleLine + 3;
    // y advances even when Row finds no room, so the order of the calls alone fixes the layout.
    const auto row = [&](const char* left, const Shown& leftValue, const char* right, const Shown& rightValue) {
        Row(sheet, y, Half::Left, left, leftValue);
        Row(sheet, y, Half::Right, right, rightValue);
        y += rowStep;
    };
    row("现量", CountOf(now.currentVolume, GetTradeColor()), "总量", CountOf(now.volume, volume));
    if (m_variant == FullPanel) {
        y = PaintBigBook(sheet, y);
    } else {
        // The compact panel has this bar in place of the book.
        PaintShareBar(sheet, y);
        y += 6;
    }
    row("今开", PriceOf(now.open), "均价", PriceOf(now.average));
    row("最高", PriceOf(now.high), "量比",
        IsGiven(now.volumeRatio) ? Shown { FormatDecimals(now.volumeRatio, PriceDecimals), GetRatioColor(now.volumeRatio) } : Shown {});
    row("最低", PriceOf(now.low), "市值", IsGiven(now.marketValue) ? Shown { FormatAmount(now.marketValue), GetFigureColor() } : Shown {});
    if (m_variant == CompactPanel) {
        PaintTradesRow(sheet, y);
        y += rowStep;
    }
    row("外盘", CountOf(now.outerVolume, g_scheme[SchemeRise]), "内盘", CountOf(now.innerVolume, g_scheme[SchemeFall]));
    sheet.Line(0, width, y - 1);
    PaintKindRows(sheet, y + 2);
    sheet.Line(0, width, LocalRect.bottom - 1);
}

// Asks run from the fifth down to the best and bids from the best down, so the two best prices
// meet at the bar. The whole takes 188 pixels: twice 22 + 4 * 17, then 6 for the bar and 2 below
// the last line.
int CHqUnit::PaintBigBook(CTextSheet& sheet, int y)
{
    const int width = LocalRect.Width(), margin = GetPanelMargin(width), right = RightEdge();
    const int numberX = margin + sheet.Measure("卖盘 ", Font()).cx;
    sheet.Line(0, width, y - 1);
    const auto paint = [&](const char* side, int level, const BookLevel& shown, CRect& region) {
        const bool isBest = level == 0;
        const int top = y, textY = isBest ? y + 3 : y;
        // Advanced before the test, so once a level doesn't fit, those below it don't either. A
        // level left out keeps its empty region.
        y += isBest ? bestStep : bookStep;
        if (y > LocalRect.bottom)
            return; // half a price could be taken for another
        if (side)
            sheet.Put(margin, textY, g_scheme[SchemeAxisText], side, Font());
        const int from = sheet.Put(numberX, textY, g_scheme[SchemeAxisText], levelNumbers[level], Font()).right + 2;
        // The region covers the price and not the volume: at width 210 it ends at 140. It is set
        // even when the level has no price.
        region = { margin, top + 2, width * 2 / 3, y - 2 };
        if (!m_hasNoData && IsGiven(shown.price)) {
            const Shown price = PriceOf(shown.price);
            const CRect place = sheet.PutRight(from, width * 2 / 3 - 2, top, price.color, price.text, isBest ? TitleFont : Font());
            sheet.PutRight(place.right + 2, right, textY, g_scheme[SchemeVolume], std::to_string(shown.volume), Font());
        }
    };
    for (int i = BookLevels - 1; i >= 0; --i)
        paint(i == BookLevels - 1 ? "卖盘" : nullptr, i, GetFigures().book.asks[i], m_regions.asks[i]);
    // The bar is 3 thick and starts 1 lower, which fits the 6 pixels added next.
    PaintShareBar(sheet, y + 1);
    y += 6;
    for (int i = 0; i < BookLevels; ++i)
        paint(i == 0 ? "买盘" : nullptr, i, GetFigures().book.bids[i], m_regions.bids[i]);
    sheet.Line(0, width, y);
    return y + 2;
}

// How the waiting orders divide into bids and asks.
void CHqUnit::PaintShareBar(CTextSheet& sheet, int y) const
{
    constexpr int thickness = 3;
    const OrderBalance& balance = GetFigures().balance;
    const double all = balance.bids + balance.asks;
    // An empty book leaves no bar, which also keeps the division below from having a zero divisor.
    if (m_hasNoData || all <= 0)
        return;
    const int left = GetPanelMargin(LocalRect.Width()), right = RightEdge();
    // Bids of 300 against asks of 100 between 4 and 196 give 4 + 0.75 * 192 = 148. Both parts use
    // this edge, so no gap opens between them.
    const int middle = left + static_cast<int>(balance.bids / all * (right - left));
    sheet.Fill({ left, y, middle, y + thickness }, g_scheme[SchemeRise]);
    sheet.Fill({ middle, y, right, y + thickness }, g_scheme[SchemeFall]);
}
