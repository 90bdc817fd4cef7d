// Where the lightning chart's trades stand, and its picture.

#include "data/panels/TickZstUnit.h"

#include "data/controls/PriceLines.h"
#include "data/controls/PriceText.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// In pixels around the plot; the data window takes the width of the left axis.
constexpr int leftAxisWidth = 52, rightAxisWidth = 48, titleHeight = 24, timeAxisHeight = 18;
constexpr int halfText = 7; // figures of an axis stand this far above their line
constexpr int gap = 2;

// Of the values in one column of pixels a line needs only the first, the extremes and the last.
struct ColumnValues
{
    float first = 0, high = 0, low = 0, last = 0;

    void Add(float value)
    {
        // A first of 0 stands for no value yet, so a leading 0 is replaced by the next value.
        // PrepareLines draws no value of 0 either.
        if (first == 0)
            first = high = low = value;
        high = value > high ? value : high;
        low = value < low ? value : low;
        last = value;
    }
};

void DrawTip(CDC* dc, const CRect& box, std::string_view text)
{
    CTextSheet sheet(dc);
    sheet.Fill(box, g_scheme[SchemeHighlight]);
    sheet.PutRight(box.left, box.right - 1, box.CenterPoint().y - halfText, g_scheme[SchemeText], text, SmallAxisFont);
    sheet.Draw();
}

} // namespace

// ---- Geometry

void CTickZstUnit::Layout()
{
    constexpr int priceRow = 32, volumeRow = 18, mostPriceLines = 7, mostVolumeLines = 8;
    // The maxima keep a small unit from giving a plot of negative size. At 600 by 400 the plot
    // spans 52 to 552 and 24 to 382. Prices take the upper two thirds, down to 262, with the
    // reference at 143 in their middle; volumes get the rest. That gives 7 price lines for each
    // half and 6 for the volumes.
    m_plot = { leftAxisWidth, titleHeight, std::max(leftAxisWidth, LocalRect.Width() - rightAxisWidth),
        std::max(titleHeight, LocalRect.Height() - timeAxisHeight) };
    m_priceBottom = m_plot.top + m_plot.Height() * 2 / 3;
    m_middle = (m_plot.top + m_priceBottom) / 2;
    m_priceLines = m_mostPriceLines = std::clamp((m_priceBottom - m_plot.top) / priceRow, 1, mostPriceLines);
    m_volumeLines = std::clamp((m_plot.bottom - m_priceBottom) / volumeRow, 1, mostVolumeLines);
    m_areLinesStale = true;
}

bool CTickZstUnit::HasRoom() const
{
    constexpr int narrowest = 120, lowest = 58;
    return LocalRect.Width() >= narrowest && LocalRect.Height() >= lowest;
}

bool CTickZstUnit::HasScale() const
{
    constexpr double leastReference = 0.001;
    // The reference is a divisor for the percentages and the middle of the price scale, and
    // without slots there is nothing to place. Whatever uses the scale has to ask this first.
    return HasRoom() && Reference() >= leastReference && m_count > 0;
}

bool CTickZstUnit::HasOpenInterest() const { return IsExtended && Code->kind == FuturesClass; }

// The width is split into one step more than there are slots, which leaves a step free at both
// sides. With 99 slots on 500 pixels a step is 5: slot 0 stands at 5 and slot 98 at 495. An index
// of m_count gives the right edge.
int CTickZstUnit::IndexToX(int index) const { return m_plot.left + static_cast<int>((std::min(index, m_count) + 1) * Step() + 0.5); }

int CTickZstUnit::XToIndex(int x) const
{
    if (m_count == 0 || m_plot.Width() == 0)
        return 0;
    // The reverse of IndexToX, held to the window so that a point outside the plot still gives a
    // valid slot. At a step of 5, pixels 5 to 9 give slot 0 and pixel 10 gives slot 1.
    return std::clamp(static_cast<int>((x - m_plot.left + 0.5) / Step() - 1), 0, m_count - 1);
}

int CTickZstUnit::PriceToY(double price) const
{
    // Reference plus m_halfRange lies at the top of the plot, reference minus it at m_priceBottom.
    // With a reference of 10, a half range of 0.5 and prices from 24 to 262, a price of 10.25 is
    // 59 pixels down, at 83.
    return m_plot.top + static_cast<int>((Reference() + m_halfRange - price) * (m_priceBottom - m_plot.top) / (2 * m_halfRange));
}

int CTickZstUnit::ValueToY(double volume) const
{
    return m_plot.bottom - static_cast<int>(volume * (m_plot.bottom - m_priceBottom) / m_mostVolume);
}

int CTickZstUnit::InterestToY(double interest) const
{
    return m_plot.bottom - static_cast<int>((interest - m_leastInterest) * (m_plot.bottom - m_priceBottom) / m_interestSpan);
}

// Behind the last slot that shares its column of pixels and its day with this one.
int CTickZstUnit::GetColumnEnd(int first) const
{
    const auto window = GetWindow();
    // At half a pixel a slot, slot 8 stands at pixel 5: (5 + 0.5) / 0.5 - 1 = 10, so slots 8 and 9
    // share the column and 10 begins the next. The lower limit makes each column hold at least one
    // slot, without which the loop in PrepareLines would not move on.
    int end = std::clamp(static_cast<int>(std::ceil((IndexToX(first) - m_plot.left + 0.5) / Step())) - 1, first + 1, m_count);
    // Stops at first + 1 at the latest, where the slot is compared with itself.
    while (window[static_cast<size_t>(end - 1)].date != window[static_cast<size_t>(first)].date)
        --end;
    return end;
}

void CTickZstUnit::PrepareLines()
{
    constexpr double leastIndexRange = 0.01, leastRange = 0.004, volumeAir = 1.1;
    constexpr int leastVolume = 30;
    const TickZstPoint* const slots = GetWindow().data();
    // The reference stays in the middle, so the farthest price on either side sets the range for
    // both. A quiet day still gets 0.4 percent, or 1 percent for an index: at a reference of 10
    // that is 0.04, while a high of 10.5 makes it 0.5. The extremes are those of all slots, so
    // zooming leaves the price scale alone. Prices of 0 are missing ones and do not count.
    m_halfRange = Reference() * (IsIndex ? leastIndexRange : leastRange);
    for (const double price : { m_slots.high, m_slots.low, double { m_quote.high }, double { m_quote.low }, double { m_quote.last } }) {
        if (price > 0)
            m_halfRange = std::max(m_halfRange, std::fabs(price - Reference()));
    }
    // Takes the most lines that Layout found room for, not m_priceLines: that holds the count of
    // the last fit, which would otherwise limit this one.
    const PriceLines lines = FitPriceLines(m_halfRange, std::pow(10, -GetAxisDecimals()), m_mostPriceLines);
    m_priceLines = lines.count;
    m_halfRange = lines.reach;

    // Unlike the prices, volumes are scaled to the window. Starting at 30 keeps small trades
    // small: if the largest is 3, the scale ends at 33 and its bar fills a tenth at most.
    int mostVolume = leastVolume;
    m_timeSlots.clear();
    for (int i = 0; i < m_count; ++i) {
        if (slots[i].volume > mostVolume)
            mostVolume = slots[i].volume;
        if (i == 0 || slots[i].date != slots[i - 1].date || slots[i].hasMark)
            m_timeSlots.push_back(i);
    }
    m_mostVolume = volumeAir * mostVolume;
    constexpr double leastInterestSpan = 100, interestAir = 0.1;
    // Leaves a margin above and below, and keeps the span, by which InterestToY divides, above
    // zero. From 5000 to 6000 the margin is 100 and the span 1200; with a constant interest they
    // are 10 and 20.
    const double air = interestAir * std::max<double>(m_slots.mostInterest - m_slots.leastInterest, leastInterestSpan);
    m_leastInterest = m_slots.leastInterest - air;
    m_interestSpan = m_slots.mostInterest + air - m_leastInterest;

    // Up to four points at one x draw a column as a vertical stroke that joins its neighbours at
    // the first and last value. A point equal to the one before is left out, so a column with a
    // single price adds one point.
    const auto extend = [this](std::vector<CPoint>& line, int x, const ColumnValues& values) {
        for (const float value : { values.first, values.high, values.low, values.last }) {
            if (const CPoint point(x, PriceToY(value)); value > 0 && (line.empty() || line.back() != point))
                line.push_back(point);
        }
    };
    m_lines.clear();
    m_bars = {};
    // The inner loop moves i on to the end of the column. Columns stop where a day does, so
    // comparing the date at their start is enough to begin new lines for each day, and no line
    // joins two days.
    for (int i = 0; i < m_count;) {
        if (i == 0 || slots[i].date != slots[i - 1].date)
            m_lines.emplace_back();
        const int x = IndexToX(i);
        ColumnValues prices, averages;
        // Bars that share a column would hide each other, so the largest trade stands for all of
        // them and its side decides the group.
        const TickZstPoint* largest = nullptr;
        for (const int end = GetColumnEnd(i); i < end; ++i) {
            const TickZstPoint& slot = slots[i];
            if (!slot.isTrade)
                continue;
            prices.Add(slot.price);
            averages.Add(slot.average);
            if (!largest || slot.volume > largest->volume)
                largest = &slot;
        }
        if (!largest)
            continue;
        extend(m_lines.back().prices, x, prices);
        if (!IsIndex)
            extend(m_lines.back().averages, x, averages);
        // After the inner loop i is one past the column, so this is the interest after its last
        // slot.
        if (const int interest = slots[i - 1].openInterest; interest > 0)
            m_lines.back().interests.emplace_back(x, InterestToY(interest));
        // A mark other than 0 or 1 goes to the third group. A negative one does too, since the
        // cast turns it into a huge number.
        m_bars[std::min(static_cast<size_t>(largest->mark), m_bars.size() - 1)].push_back({ x, ValueToY(largest->volume), m_plot.bottom });
    }
    m_areLinesStale = false;
}

// ---- The picture

void CTickZstUnit::Paint()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    if (m_pictureSize != LocalRect.Size()) {
        m_pictureSize = LocalRect.Size();
        CClientDC page(Host);
        // The DC goes before its bitmap is replaced, because GDI does not delete a bitmap that is
        // still selected into a DC.
        m_memory.DeleteDC();
        m_memory.CreateCompatibleDC(&page);
        m_picture.CreateCompatibleBitmap(&m_memory, m_pictureSize.cx, m_pictureSize.cy);
        m_memory.SelectObject(&m_picture);
    }
    const UnitColors colors(*this);
    // Saved after the bitmap is selected, so that restoring undoes the pens and other settings of
    // the drawing but keeps the bitmap.
    const int saved = m_memory.SaveDC();
    m_memory.FillSolidRect(LocalRect, g_scheme[SchemeBackground]);
    if (Code && HasRoom())
        DrawChart(&m_memory);
    m_memory.RestoreDC(saved);
    ShowPicture();
}

void CTickZstUnit::ShowPicture()
{
    if (!Host || !Host->m_hWnd || IsRectEmpty())
        return;
    // Paint stores the size before it calls back here, so the two do not call each other without
    // end.
    if (m_pictureSize != LocalRect.Size())
        return Paint();
    CUnitPageDC dc(*this);
    // Copying the kept picture also wipes the last cross, tips and drag frame, so a mouse move
    // costs no new drawing of the chart.
    dc.BitBlt(0, 0, m_pictureSize.cx, m_pictureSize.cy, &m_memory, 0, 0, SRCCOPY);
    if (!HasScale())
        return;
    const COLORREF color = g_scheme[SchemeText];
    if (IsDragShown())
        g_GdiKit.FrameBoxWithPen(&dc, m_dragStart->x, m_dragStart->y, m_mouse->x, m_mouse->y, color);
    if (!GetSlotAtCursor())
        return;
    dc.FillSolidRect(m_cursor->x, m_plot.top, 1, m_plot.Height(), color);
    dc.FillSolidRect(m_plot.left, m_cursor->y, m_plot.Width(), 1, color);
    // During loading the cross shows without its values.
    if (IsLoading())
        return;
    DrawAxisTips(&dc);
    DrawDataWindow(&dc);
}

void CTickZstUnit::DrawChart(CDC* dc)
{
    CTextSheet sheet(dc);
    if (m_flag)
        dc->FillSolidRect({ m_plot.left + 1, 1, m_plot.right, titleHeight }, g_scheme[SchemeHighlight]);
    DrawFrame(dc);
    PlaceTitle(sheet);
    // Without a scale only the frame and the title appear. The sheet still has to be drawn here,
    // since the title has merely been placed on it so far.
    if (!HasScale())
        return sheet.Draw();
    if (m_areLinesStale)
        PrepareLines();
    DrawTimeAxis(dc, sheet);
    PlaceAxis(sheet, Axis::Left);
    PlaceAxis(sheet, Axis::Right);
    sheet.Draw();

    for (const DayLines& day : m_lines) {
        g_GdiKit.SelectPen(dc, Output1Pen);
        dc->Polyline(day.prices.data(), static_cast<int>(day.prices.size()));
        g_GdiKit.SelectPen(dc, Output2Pen);
        dc->Polyline(day.averages.data(), static_cast<int>(day.averages.size()));
    }
    constexpr SchemeWord sides[] = { SchemeRise, SchemeFall, SchemeLevel };
    for (size_t side = 0; side < m_bars.size(); ++side)
        dc->VerticalLines(m_bars[side], g_scheme[g_settings.colorVolumes ? sides[side] : SchemeVolume]);
    // Last, so that the line of open interest lies over the volume bars.
    g_GdiKit.SelectPen(dc, LevelPen);
    for (const DayLines& day : m_lines)
        dc->Polyline(day.interests.data(), static_cast<int>(day.interests.size()));
}

void CTickZstUnit::DrawFrame(CDC* dc) const
{
    const COLORREF color = g_scheme[SchemeAxes];
    const auto divide = [&](int top, int bottom, int parts) {
        for (int i = 1; i < parts; ++i) {
            // Multiplying before dividing keeps rounding from adding up: the sixth of seven parts
            // of 100 pixels ends at 85, not at 6 * 14 = 84.
            const int y = top + (bottom - top) * i / parts;
            dc->DottedLine({ m_plot.left, y }, { m_plot.right, y }, 4, color);
        }
    };
    divide(m_plot.top, m_middle, m_priceLines);
    divide(m_middle, m_priceBottom, m_priceLines);
    divide(m_priceBottom, m_plot.bottom, m_volumeLines);
    dc->FillSolidRect(m_plot.left, m_plot.top, m_plot.Width(), 1, color);
    dc->FillSolidRect(m_plot.left, m_middle, m_plot.Width(), 2, color);
    dc->FillSolidRect(m_plot.left, m_priceBottom, m_plot.Width(), 2, color);
    dc->FillSolidRect(0, m_plot.bottom, LocalRect.Width(), 1, color);
    dc->FillSolidRect(m_plot.left, m_plot.top, 1, m_plot.Height(), color);
    dc->FillSolidRect(m_plot.right, 0, 1, LocalRect.Height(), color);
}

void CTickZstUnit::PlaceTitle(CTextSheet& sheet) const
{
    constexpr int space = 8, widthForVolume = 300, widthForKeys = 400;
    const int y = std::min(3, titleHeight - sheet.Measure("国", ChartFont).cy);
    int x = m_plot.left;
    const auto put = [&](int word, std::string_view text, int after) {
        // A text that would run past the plot is left out whole and x stays, so a shorter one
        // after it can still find room.
        if (x + sheet.Measure(text, ChartFont).cx <= m_plot.right)
            x = sheet.Put(x, y, g_scheme[word], text, ChartFont).right + after;
    };
    put(SchemeText, text::Field(Code->name), space);
    const std::string days =
        text::Format("最近%d日闪电图", m_pastDaysDrawn + 1) + m_days[static_cast<size_t>(m_pastDaysDrawn)].adjusted.GetName();
    put(SchemeOutput1, m_pastDaysDrawn ? days : "闪电图", space);
    if (!IsIndex || g_settings.indexAverage)
        put(SchemeOutput1 + 1, "均线", space);
    if (LocalRect.Width() > widthForVolume) {
        const bool bySide = g_settings.colorVolumes;
        // The three characters serve as a legend: each has the colour of one group of bars,
        // bought, sold and neither, or all have the same one if the bars do.
        put(bySide ? SchemeRise : SchemeVolume, "成", 0);
        put(bySide ? SchemeFall : SchemeVolume, "交", 0);
        put(bySide ? SchemeLevel : SchemeVolume, IsIndex ? "额" : "量", space);
        if (HasOpenInterest())
            put(SchemeLevel, IsDsMarket50To53 ? "订货量" : "持仓量", space);
    }
    constexpr std::string_view keys = "Home键放大 End键缩小";
    x = std::max<int>(x, m_plot.right - sheet.Measure(keys, ChartFont).cx - space);
    if (LocalRect.Width() > widthForKeys)
        put(SchemeText, keys, 0);
}

void CTickZstUnit::DrawTimeAxis(CDC* dc, CTextSheet& sheet) const
{
    const COLORREF color = g_scheme[SchemeAxes];
    const auto window = GetWindow();
    int free = 0; // labels that would touch the one before are left out
    for (const int i : m_timeSlots) {
        const TickZstPoint& slot = window[static_cast<size_t>(i)];
        const int x = IndexToX(i);
        const bool isNewDay = i == 0 || slot.date != window[static_cast<size_t>(i - 1)].date;
        if (isNewDay && i > 0)
            dc->FillSolidRect(x, m_plot.top, 2, m_plot.Height(), color);
        else if (slot.hasMark && m_slots.IsSessionOpen(slot.minute))
            dc->FillSolidRect(x, m_plot.top, 1, m_plot.Height(), color);
        else if (slot.hasMark)
            dc->DottedLine({ x, m_plot.top }, { x, m_plot.bottom }, 2, color);

        const bool hasDate = isNewDay && slot.date != m_days[0].date;
        // A label appears at the first slot of a past day, at slots that ask for one, and at the
        // left edge of a window that does not begin with the first slot, which would otherwise
        // give no hint of its time.
        if (!hasDate && !slot.hasLabel && !(i == 0 && m_first > 0))
            continue;
        const std::string label = hasDate ? FormatMonthDay(slot.date) : MinuteToHHMM(slot.minute);
        // Labels end at their line. After one whose right edge is 100 the next must start at 104
        // or later: with a width of 30 it is dropped at x = 130 and shown at 134.
        const int left = x - sheet.Measure(label, ChartFont).cx;
        if (left >= free)
            free = sheet.Put(left, m_plot.bottom + gap, g_scheme[SchemeAxisText], label, ChartFont).right + 2 * gap;
    }
}

// Trades of an index count its money, in units of 10,000.
std::string CTickZstUnit::FormatTraded(double volume) const
{
    constexpr double moneyUnit = 10000;
    return IsIndex ? std::string(TrimBlank(FormatMoney(volume * moneyUnit))) : FormatVolume(static_cast<unsigned>(volume));
}

void CTickZstUnit::PlaceAxis(CTextSheet& sheet, Axis axis) const
{
    const int left = axis == Axis::Left ? 0 : m_plot.right + 1;
    const int right = (axis == Axis::Left ? m_plot.left : LocalRect.right) - gap;
    const auto put = [&](int y, COLORREF color, std::string_view text) {
        sheet.PutRight(left, right, y - halfText, color, text, ChartFont);
    };
    // The lowest price line gets no label, because the topmost volume label stands at the same
    // height. With a reference of 10, a reach of 0.5 and 5 lines, the left axis runs from 10.50 to
    // 9.60 and the right one from 5.00% through 0 to 4.00%; the colour alone tells a rise from a
    // fall.
    for (int line = m_priceLines; line > -m_priceLines; --line) {
        const double change = line * m_halfRange / m_priceLines;
        const int y = m_middle - (line > 0 ? m_middle - m_plot.top : m_priceBottom - m_middle) * line / m_priceLines;
        put(y,
            g_scheme[line > 0  ? SchemeRise
                    : line < 0 ? SchemeFall
                               : SchemeLevel],
            axis == Axis::Left ? FormatDecimals(Reference() + change, GetAxisDecimals())
                               : FormatDecimals(std::fabs(change) * 100 / Reference(), 2) + "%");
    }

    for (int line = 1; line <= m_volumeLines; ++line) {
        const int y = m_plot.bottom - (m_plot.bottom - m_priceBottom) * line / m_volumeLines;
        // The margin can put the foot of this scale below zero, and a negative number must not be
        // cast to unsigned. With no open interest at all it starts at -10 with a span of 20, so
        // the first of 8 lines would be -7.5 and shows as 0.
        if (axis == Axis::Right && HasOpenInterest())
            put(y, g_scheme[SchemeLevel],
                FormatVolume(static_cast<unsigned>(std::max(0.0, m_leastInterest + line * m_interestSpan / m_volumeLines))));
        else
            put(y, g_scheme[SchemeVolume], FormatTraded(line * m_mostVolume / m_volumeLines));
    }
}

// ---- What follows the cursor

void CTickZstUnit::DrawAxisTips(CDC* dc) const
{
    constexpr int timeWidth = 40;
    const auto [x, y] = *m_cursor;
    const TickZstPoint& slot = *GetSlotAtCursor();
    if (slot.isTrade)
        DrawTip(dc, { x - timeWidth, m_plot.bottom + 1, x, LocalRect.bottom }, MinuteToHHMM(slot.minute));
    // On a trade its exact price is shown; elsewhere the price is worked out from the height of
    // the pixel.
    const bool isOnTrade = slot.isTrade && y == PriceToY(slot.price); // a pixel can span several prices
    const double price = isOnTrade ? slot.price : Reference() + m_halfRange * (m_middle - y) / (m_middle - m_plot.top);
    const double part = static_cast<double>(m_plot.bottom - y) / (m_plot.bottom - m_priceBottom);
    const CRect box(m_plot.right + 1, y - 2 * halfText, LocalRect.right, y);
    std::string value;
    if (y <= m_priceBottom) {
        int decimals = PriceDecimals;
        // Takes away one decimal at a time until the text fits the box; without decimals it is
        // shown however wide it is.
        do
            value = FormatDecimals(price, decimals);
        while (--decimals >= 0 && CTextSheet(dc).Measure(value, SmallFont).cx >= box.Width());
    } else if (HasOpenInterest()) {
        value = FormatDecimals(m_leastInterest + m_interestSpan * part, 0);
    } else {
        value = IsIndex ? FormatTraded(m_mostVolume * part) : FormatDecimals(m_mostVolume * part, 0);
    }
    // Has to come before the tip, which it would otherwise paint over.
    ClearLabels(dc, Axis::Right, box);
    DrawTip(dc, box, value);
}

// A label that the box would cover in part goes whole.
void CTickZstUnit::ClearLabels(CDC* dc, Axis axis, const CRect& box) const
{
    CTextSheet labels(dc);
    // The labels are placed again only to learn their rectangles; this sheet is not drawn.
    PlaceAxis(labels, axis);
    for (const SheetText& label : labels.Texts()) {
        if (CRect().IntersectRect(label.rect, box))
            dc->FillSolidRect(label.rect, g_scheme[SchemeBackground]);
    }
}

void CTickZstUnit::DrawDataWindow(CDC* dc) const
{
    constexpr int rowStep = 16;
    constexpr float withoutDecimals = 100'000, withOneDecimal = 10'000;
    const TickZstPoint& slot = *GetSlotAtCursor();
    // The result is used without a check, so the date of each slot must still be in m_days.
    // Whoever changes those dates has to call BuildPoints before the cross is drawn again.
    const TickZstDay& day = *std::ranges::find(m_days, slot.date, &TickZstDay::date);
    // Adjusted like the day's prices, so that the change and the colours compare values on the
    // same basis.
    const auto reference = static_cast<float>(day.adjusted.At(day.reference));
    const float larger = std::max(slot.price, slot.average);
    // Price and average share their decimals, chosen by the larger so that both fit the narrow
    // column: 12345.67 shows as 12345.7, and from 100,000 on there are none.
    const int decimals = larger >= withoutDecimals ? 0 : larger >= withOneDecimal ? std::min(PriceDecimals, 1) : PriceDecimals;

    CTextSheet sheet(dc);
    int y = gap;
    const auto row = [&](const char* label, COLORREF color, const std::string& value, bool isKnown = true) {
        // A row takes two lines of 16 pixels, the label above its value. Once one does not fit
        // above the foot of the plot, y stays and those after it are left out too.
        if (y + 2 * rowStep > m_plot.bottom)
            return;
        sheet.Put(gap, y, g_scheme[SchemeText], label, SmallAxisFont);
        sheet.PutRight(1, leftAxisWidth - 1, y + rowStep, isKnown ? color : g_scheme[SchemeLevel], isKnown ? value : "--", SmallAxisFont);
        y += 2 * rowStep;
    };
    if (m_pastDaysDrawn > 0)
        row("日期", g_scheme[SchemeLevel], FormatMonthDay(slot.date));
    row("时间", g_scheme[SchemeLevel], MinuteToHHMM(slot.minute));
    row("价位", GetPriceColor(slot.price, reference), FormatDecimals(slot.price, decimals), slot.isTrade);
    row("均价", GetPriceColor(slot.average, reference), FormatDecimals(slot.average, decimals), slot.average > 0);
    row("涨跌", GetPriceColor(slot.price, reference), FormatDecimals(slot.price - reference, PriceDecimals), slot.isTrade);
    row(IsIndex ? "成交额" : "成交量", g_scheme[SchemeVolume], IsIndex ? FormatTraded(slot.volume) : std::to_string(slot.volume),
        slot.isTrade);
    if (HasOpenInterest())
        row(IsDsMarket50To53 ? "订货量" : "持仓量", g_scheme[SchemeVolume], std::to_string(slot.openInterest));
    // The rows are placed first because they decide the height of the box. Then the axis labels it
    // would cut are cleared and the box is filled and framed, and the text is drawn last so that
    // the fill does not cover it.
    ClearLabels(dc, Axis::Left, { 0, 0, leftAxisWidth, y + gap });
    dc->FillSolidRect(0, 0, leftAxisWidth, y + gap, g_scheme[SchemeBackground]);
    g_GdiKit.FrameBoxWithPen(dc, 0, 0, leftAxisWidth, y + gap, g_scheme[SchemeAxes]);
    sheet.Draw();
}
