// Charts that are drawn from the bars without a formula: widths by volume, crosses and circles, letters, boxes.

#include "data/controls/GdiKit.h"
#include "data/fxt/FxtPicture.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int cell = 8; // of crosses, circles and letters
// Prices closer than this count as equal. It is also the least scale that DrawOxChart divides by.
constexpr float level = 0.0001f;

// Compares open and close of the same bar, not the close of the day before. The level case is
// tested first, so tiny rounding differences don't count as a rise or fall.
SchemeWord BarColorRole(const DayRecord& bar)
{
    return std::abs(bar.close - bar.open) < level ? SchemeLevel : bar.close > bar.open ? SchemeRise : SchemeFallBar;
}

// The number is the bar's place on the screen: 0 gives A, 26 gives a, 52 gives 0, and from 61 on
// every bar gets 9. It must not be negative, since the cast would turn it into a huge index that
// also ends at 9.
char TpoLetter(int number)
{
    constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    return letters[std::min(static_cast<size_t>(number), letters.size() - 1)];
}

// Of cells, from the top of the plot.
int RowOf(const FxtPane& pane, const ValueMap& y, float value)
{
    // The result runs from 0 to Height / cell inclusive, so prices outside the plot land in its
    // first or last row. In a plot 200 pixels high a place 37 pixels below the top gives 37 / 8 =
    // 4.6, row 4, and the last row is 25.
    return static_cast<int>(
        std::clamp<double>((y.Place(static_cast<double>(value)) - pane.rcPlot.top) / cell, 0, pane.rcPlot.Height() / cell));
}

} // namespace

void CFxtPicture::DrawSpecialChart(CDC* dc, int number, int slot)
{
    const FxtPane& pane = m_layout.GetPane(number);
    const int chart = pane.series[static_cast<size_t>(slot)]->indexNo;
    const ValueMap y = m_layout.MapOf(number, slot); // laid over an indicator, it has a scale of its own
    switch (chart) {
    case EquivolumeChart:
    case EquivolumeKlines:
    case CompressedChart: DrawBoxesByVolume(dc, chart, y); break;
    case OxChart:
    case OxHighLowChart: DrawOxChart(dc, chart == OxHighLowChart, pane, y); break;
    case TpoChart: DrawTpoLetters(dc, pane, y); break;
    case LineBoxChart: DrawLineBoxes(dc, y); break;
    case TowerChart: DrawTower(dc, *m_layout.m_main, y); break;
    default: break;
    }
}

double CFxtPicture::SumVisibleVolume(int count) const
{
    double sum = 0;
    for (int i = 0; i < count; ++i)
        sum += GetScaledCount(m_bars.GetBar(m_layout.m_firstBar + i));
    return sum;
}

void CFxtPicture::DrawBoxesByVolume(CDC* dc, int chart, const ValueMap& y)
{
    const double total = SumVisibleVolume(m_layout.m_barsShown);
    // This also ends the call when no bar is shown, so max_element below never gets an empty range
    // and largest is above 0.
    if (total <= 0)
        return;
    const int width = m_layout.m_rcDraw.Width() - m_layout.m_axisWidth;
    // Pixels for each unit of volume. With a width of 800, a total of 4000 and 50 of 100 wanted
    // bars, unit is 0.1 and the boxes together take 400 pixels, half the width, as the bars would.
    const double unit = width / total * m_layout.m_barsShown / std::max(m_layout.m_barsWanted, 1);
    const DayRecord* bars = m_bars.GetBars().data() + m_layout.m_firstBar;
    const double largest = GetScaledCount(*std::max_element(
        bars, bars + m_layout.m_barsShown, [](const DayRecord& a, const DayRecord& b) { return GetScaledCount(a) < GetScaledCount(b); }));
    const auto price = [&y](float value) { return y(static_cast<double>(value)); };
    constexpr int mostBodies = 400;

    double place = 0;
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const DayRecord& bar = bars[i];
        int left = static_cast<int>(place);
        // The sum stays a double and only the edges are cut to whole pixels, so rounding errors
        // don't pile up and each box starts where the one before ended.
        place += GetScaledCount(bar) * unit;
        int right = static_cast<int>(place);
        if (chart == CompressedChart) {
            // Here the box starts at the bar's usual place instead. The largest volume makes it
            // four bar steps wide and half of that two, so it may reach over its neighbours, and
            // later bars are drawn on top.
            left = m_layout.GetMiddle(i) - m_layout.HalfBody();
            right =
                std::min(width, left + static_cast<int>((bar.volume == 0 ? 1 : GetScaledCount(bar) / largest) * m_layout.BarStep() * 4));
        }
        // Taking the smaller and larger y keeps the upper edge above the lower one, whichever way
        // the map runs.
        const int high = std::min(price(bar.high), price(bar.low)), low = std::max(price(bar.high), price(bar.low));
        if (chart == EquivolumeChart) {
            g_GdiKit.FrameBoxWithPen(dc, left, high, right, low, g_scheme[SchemeRise]);
            continue;
        }
        const SchemeWord role = BarColorRole(bar);
        const int top = std::min(price(bar.open), price(bar.close)), bottom = std::max(price(bar.open), price(bar.close)),
                  middle = (left + right) / 2;
        if (role == SchemeFallBar) {
            // From 400 bars on, the falling bodies are left out, except in the compressed chart,
            // and only the thin line from high to low remains.
            if (chart == CompressedChart || m_layout.m_barsShown < mostBodies)
                dc->FillSolidRect({ left, top, right + 1, bottom + 1 }, g_scheme[role]);
            dc->FillSolidRect(middle, high, 1, low + 1 - high, g_scheme[role]);
            continue;
        }
        g_GdiKit.FrameBoxWithPen(dc, left, top, right, bottom, g_scheme[chart == CompressedChart ? role : SchemeRise]);
        // The body is hollow, so the thin line is drawn in two pieces that stop at its frame. With
        // bottom at 120 and low at 130 the lower piece covers rows 121 to 130.
        dc->FillSolidRect(middle, high, 1, top - high, g_scheme[role]);
        dc->FillSolidRect(middle, bottom + 1, 1, low - bottom, g_scheme[role]);
    }
}

// ---- Crosses and circles, in columns of one direction

void CFxtPicture::DrawOxColumn(CDC* dc, const FxtPane& pane, int column, int fromRow, int toRow, int direction)
{
    const int x = pane.rcPlot.left + cell * column + cell / 2;
    // The two rows may come in either order, and both ends get a mark, so equal rows still draw
    // one.
    for (int row = std::min(fromRow, toRow); row <= std::max(fromRow, toRow); ++row) {
        const int y = pane.rcPlot.top + cell * row + cell / 2;
        if (direction > 0)
            g_GdiKit.DrawXMark(dc, x, y, 3);
        else
            g_GdiKit.DrawCircle(dc, x, y, CLR_INVALID, 3);
    }
}

void CFxtPicture::DrawOxChart(CDC* dc, bool byHighLow, const FxtPane& pane, const ValueMap& y)
{
    const int border = g_settings.boldKlines ? 2 : 1;
    const CPen rise(PS_SOLID, border, g_scheme[SchemeRise]), fall(PS_SOLID, border, g_scheme[SchemeFallBar]);
    const CBrush ground(g_scheme[SchemeBackground]);
    const CPen* penBefore = dc->SelectObject(&rise);
    const CBrush* brushBefore = dc->SelectObject(&ground);
    const auto draw = [&](int column, float a, float b, int direction) {
        // DrawOxColumn takes no pen, so the one for the direction has to be selected before each
        // call.
        dc->SelectObject(direction > 0 ? &rise : &fall);
        DrawOxColumn(dc, pane, column, RowOf(pane, y, a), RowOf(pane, y, b), direction);
    };

    const std::vector<DayRecord>& bars = m_bars.GetBars();
    // The price step that a turn by high and low must exceed, about two rows. A plot of 400 pixels
    // at 40 pixels a unit spans 10. With a pane height of 435 there are 55 rows, and the step is
    // 10 * 2 / 55 = 0.36.
    const double box = pane.rcPlot.Height() / std::max<double>(y.scale, level) * 2 / std::max((pane.rcPane.Height() + 5) / cell, 1);
    // The loop tests column before a turn raises it, so the last column drawn can equal this
    // number: a width of 80 gives 9 and room for columns 0 to 9.
    const int columns = pane.rcPane.Width() / cell - 1;
    int direction = 0, column = -1;
    // Each bar is compared with the one before it, so bar 0 can't start. The one before may lie
    // left of the screen.
    for (int i = std::max(m_layout.m_firstBar, 1); i < m_layout.m_firstBar + m_layout.m_barsShown && column < columns; ++i) {
        const DayRecord& bar = bars[static_cast<size_t>(i)];
        const DayRecord& before = bars[static_cast<size_t>(i - 1)];
        // An unchanged close counts as a fall.
        const int way = bar.close > before.close ? 1 : -1;
        // By close a bar either goes on or turns. By high and low it may do neither, and then
        // draws nothing; one that does both goes on, because that is tested first.
        const bool goesOn = byHighLow ? (direction > 0 ? bar.high > before.high : bar.low < before.low) : way == direction;
        const bool turns = direction == 0
            || (byHighLow ? (direction > 0 ? static_cast<double>(bar.low) < static_cast<double>(before.low) - box
                                           : static_cast<double>(bar.high) > static_cast<double>(before.high) + box)
                          : way != direction);
        if (direction != 0 && goesOn) {
            // By high and low only the end that moves on is extended. By close the spans of both
            // highs and lows are marked.
            if (!byHighLow || direction > 0)
                draw(column, before.high, bar.high, direction);
            if (!byHighLow || direction < 0)
                draw(column, before.low, bar.low, direction);
        } else if (turns) {
            // The first column takes its direction from the closes, and later ones reverse it. A
            // new column marks the bar's whole range.
            direction = direction == 0 ? way : -direction;
            draw(++column, bar.low, bar.high, direction);
        }
    }
    // The pens and the brush are locals, so the former ones must be back before they are
    // destroyed.
    dc->SelectObject(penBefore);
    dc->SelectObject(brushBefore);
}

// ---- Letters and boxes

// Each bar writes its letter into the rows of prices that it passed, one behind the other.
void CFxtPicture::DrawTpoLetters(CDC* dc, const FxtPane& pane, const ValueMap& y)
{
    CFont font;
    font.CreateFont(11, 700, "Arial");
    const CFont* before = dc->SelectObject(&font);
    dc->SetTextColor(g_scheme[SchemeText]);
    // One counter for each row that RowOf can return, hence the extra one for its inclusive upper
    // end.
    std::vector<int> written(static_cast<size_t>(pane.rcPlot.Height() / cell + 1));
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const DayRecord& bar = m_bars.GetBar(m_layout.m_firstBar + i);
        const char letter = TpoLetter(i);
        for (int row = RowOf(pane, y, bar.high); row <= RowOf(pane, y, bar.low); ++row) {
            // The counter gives the letter's column: the third letter in a row stands 16 pixels
            // from the left. It goes on counting when the pane is full and the letter is left out.
            const int x = cell * written[static_cast<size_t>(row)]++;
            if (x < pane.rcPane.Width() - cell)
                dc->TextOut(pane.rcPlot.left + x, pane.rcPlot.top + cell * row - 2, { &letter, 1 });
        }
    }
    dc->SelectObject(before);
}

void CFxtPicture::DrawLineBoxes(CDC* dc, const ValueMap& y)
{
    const int half = m_layout.HalfBody();
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const DayRecord& bar = m_bars.GetBar(m_layout.m_firstBar + i);
        const int x = m_layout.GetMiddle(i), a = y(static_cast<double>(bar.high)), b = y(static_cast<double>(bar.low));
        // Right and bottom edges are not filled, hence the + 1. A half width of 3 gives 7 pixels,
        // and a bar whose high equals its low still shows one row.
        dc->FillSolidRect({ x - half, std::min(a, b), x + half + 1, std::max(a, b) + 1 }, g_scheme[BarColorRole(bar)]);
    }
}
