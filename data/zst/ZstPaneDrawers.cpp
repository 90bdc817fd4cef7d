/*
 * Draws the order statistics of each minute into the pane below the volumes, as sticks, columns
 * and curves. Tables of captions, colours and value functions tell which figures of a record a
 * pane shows. The caller hands a drawer its rectangle, slots, range and records first and then
 * calls Draw, which starts with Begin: that picks the pane's range, and values are turned into
 * pixels by this range until the next Begin. Curves are drawn last, so they lie over the sticks
 * and columns.
 */
#include "data/zst/ZstPaneDrawers.h"

#include "data/controls/GdiKit.h"
#include "data/store/history/OrderFlow.h"

#include <cmath>

namespace
{

// What orders of these sizes have brought in, less what they have taken out.
template <int First, int Last>
double NetMoney(const FlowStatRecord& record)
{
    // First and Last are both included. As template arguments they make a plain function of each
    // choice of sizes, whose address fits the value pointer of a FlowLine.
    return SumFlowBySize(record, ActiveMoneyBySize, First, Last).Net();
}
template <FlowStatValue BySize>
double LargeBought(const FlowStatRecord& record)
{
    return SumFlowBySize(record, BySize).buy;
}
template <FlowStatValue BySize>
double LargeSold(const FlowStatRecord& record)
{
    return SumFlowBySize(record, BySize).sell;
}
template <FlowStatValue Value>
double ValueOf(const FlowStatRecord& record)
{
    return GetFlowStatValue(record, Value);
}

// The sizes up to LastLargeSize and those after it make up 0 to LastSize, so the first line is the
// sum of the other two. The number after the caption picks the pen.
constexpr FlowLine driveLines[] = { { "累计净流入:%s", 1, NetMoney<0, LastSize> }, { "累计大宗净流入:%s", 2, NetMoney<0, LastLargeSize> },
    { "累计非大宗净流入:%s", 4, NetMoney<LastLargeSize + 1, LastSize> } };
constexpr FlowLine contestLines[] = { { "超大单:%s", 2, NetMoney<0, 0> }, { "大单:%s", 3, NetMoney<1, 1> },
    { "中单:%s", 4, NetMoney<2, 2> }, { "小单:%s", 5, NetMoney<3, 3> } };
constexpr FlowLine bigOrderLines[] = { { "买入累计大单量:%.0f", 1, LargeBought<VolumeBySize> },
    { "卖出累计大单量:%.0f", 2, LargeSold<VolumeBySize> } };
constexpr FlowLine causeLines[] = { { "买入总单数:%.0f", 1, ValueOf<DealsBought> }, { "卖出总单数:%.0f", 2, ValueOf<DealsSold> } };
constexpr FlowLine differenceLines[] = { { "买入大单总单数:%.0f", 1, LargeBought<DealsBySize> },
    { "卖出大单总单数:%.0f", 2, LargeSold<DealsBySize> } };

} // namespace

// The tables have static storage, so the span stays valid. Other panes get an empty span, which a
// loop passes over; code that takes lines by index has to be sure of the size first.
std::span<const FlowLine> GetFlowLines(int pane)
{
    switch (pane) {
    case DrivePane: return driveLines;
    case ContestPane: return contestLines;
    case BigOrderPane: return bigOrderLines;
    case CausePane: return causeLines;
    case BigDifferencePane: return differenceLines;
    default: return {};
    }
}

template <typename Record>
int CZstFlowDrawer<Record>::ValueToY(double value) const
{
    if (!m_range.IsWide())
        return m_rect.bottom;
    // The minimum lies on the bottom edge and the maximum on the top one. With a rect from 100 to
    // 200 and a range of 0 to 50, the value 25 gives 200 - 25 * 100 / 50 = 150.
    return static_cast<int>(m_rect.bottom - (value - m_range.min) * m_rect.Height() / (m_range.max - m_range.min));
}

template <typename Record>
bool CZstFlowDrawer<Record>::Begin(int pane)
{
    // pane is an index and must lie within 0 and WithdrawnPane. ValueToY reads this copy, so Begin
    // has to come before any drawing.
    m_range = m_ranges[static_cast<size_t>(pane)];
    return !m_records.empty() && m_slots > 0 && m_range.IsWide();
}

template <typename Record>
void CZstFlowDrawer<Record>::DrawSeries(CDC* dc, const Series& value, int pen, int from)
{
    // value is called once for each record, in rising order, and callers with a running total rely
    // on that.
    m_points.clear();
    for (int i = std::max(from, 0); i < Count(); ++i)
        m_points.push_back({ static_cast<float>(EdgeOf(i)), static_cast<float>(ValueToY(value(i))) });
    const CPen* before = g_GdiKit.SelectPen(dc, pen);
    dc->Curve(m_points);
    g_GdiKit.RestorePen(dc, before);
}

template <typename Record>
void CZstFlowDrawer<Record>::DrawSticks(CDC* dc, const Series& value, int riseWord, int fallWord)
{
    const int middle = m_rect.top + m_rect.Height() / 2;
    m_rises.clear();
    m_falls.clear();
    for (int i = m_first; i < Count(); ++i) {
        const double difference = value(i);
        // A difference of 0 falls on the middle of the range, and one as large as max - min on its
        // top. With a range of 0 to 100, a difference of 40 becomes the value 70, a fifth of the
        // height above the middle.
        const int y = ValueToY((m_range.min + m_range.max + difference) / 2);
        (difference > 0 ? m_rises : m_falls).push_back({ EdgeOf(i), std::min(y, middle), std::max(y, middle) });
    }
    dc->VerticalLines(m_rises, g_scheme[riseWord]);
    dc->VerticalLines(m_falls, g_scheme[fallWord]);
}

template <typename Record>
void CZstFlowDrawer<Record>::DrawZeroLine(CDC* dc)
{
    const int zero = ValueToY(0);
    dc->DottedLine({ m_rect.left, zero }, { m_rect.right, zero }, 2, g_scheme[SchemeAxes]);
}

// The member templates are defined in this file, so other files can link to them for the record
// types named here. Another record type needs a line of its own.
template class CZstFlowDrawer<ZstFlowRecord>;
template class CZstFlowDrawer<FlowStatRecord>;

int CZstPaneExtraDrawer::Draw(CDC* dc, int)
{
    if (!Begin(TotalPane))
        return 0;
    const auto buy = [this](int i) { return static_cast<double>(At(i).totalBuy); };
    const auto sell = [this](int i) { return static_cast<double>(At(i).totalSell); };
    DrawSticks(
        dc, [&](int i) { return buy(i) - sell(i); }, SchemeRise, SchemeFall);
    DrawSeries(dc, buy, Output1Pen, m_first);
    DrawSeries(dc, sell, Output2Pen, m_first);
    return 1;
}

int CZstPane1112Drawer::Draw(CDC* dc, int pane)
{
    if (!Begin(pane))
        return 0;
    if (pane == NetOrdersPane) {
        // The bars start at the middle in pixels while ValueToY follows the range. Both agree on
        // zero when the range reaches equally far to both sides, such as -500 to 500.
        const int middle = m_rect.top + m_rect.Height() / 2;
        std::vector<CDC::VerticalLine> bought, sold;
        for (int i = m_first; i < Count(); ++i) {
            const int up = ValueToY(static_cast<double>(At(i).buyCancelled)), down = ValueToY(-static_cast<double>(At(i).sellCancelled));
            bought.push_back({ EdgeOf(i), std::min(up, middle), std::max(up, middle) });
            sold.push_back({ EdgeOf(i), std::min(down, middle), std::max(down, middle) });
        }
        dc->VerticalLines(bought, g_scheme[SchemeRise]);
        dc->VerticalLines(sold, g_scheme[SchemeFallBar]);
        // The first minute also holds all orders of the morning's auction and would dwarf the others, so it repeats the second.
        const auto from = [](int i) { return std::max(i, 1); };
        // With a single record, from(0) gives 1 and the min brings it back to 0, so the index
        // stays within the records.
        DrawSeries(
            dc, [&](int i) { return static_cast<double>(At(std::min(from(i), Count() - 1)).buyAdded); }, Output1Pen, m_first);
        DrawSeries(
            dc, [&](int i) { return -static_cast<double>(At(std::min(from(i), Count() - 1)).sellAdded); }, Output2Pen, m_first);
    } else if (pane == WithdrawnPane) {
        // The lambdas add to these variables through references, so the totals survive the copying
        // of the function object. They count from m_first on.
        double bought = 0, sold = 0;
        DrawSeries(
            dc, [&](int i) { return bought += static_cast<double>(At(i).buyCancelled); }, Output1Pen, m_first);
        DrawSeries(
            dc, [&](int i) { return sold += static_cast<double>(At(i).sellCancelled); }, Output2Pen, m_first);
    }
    return 1;
}

int CZstPane89Drawer::Draw(CDC* dc, int pane)
{
    if (!Begin(pane))
        return 0;
    const std::span<const FlowLine> lines = GetFlowLines(pane);
    if (lines.size() != 2)
        return 1;
    const auto buy = [&](int i) { return lines[0].value(At(i)); };
    const auto sell = [&](int i) { return lines[1].value(At(i)); };
    const bool isCause = pane == CausePane; // many small buys come with falling prices
    // Only the colours change places for the cause pane. A surplus of buys still points upwards.
    DrawSticks(
        dc, [&](int i) { return buy(i) - sell(i); }, isCause ? SchemeFall : SchemeRise, isCause ? SchemeRise : SchemeFall);
    DrawSeries(dc, buy, Output1Pen, m_first);
    DrawSeries(dc, sell, Output2Pen, m_first);
    return 1;
}

int CZstPane567Drawer::Draw(CDC* dc, int pane)
{
    if (!Begin(pane))
        return 0;
    const std::span<const FlowLine> lines = GetFlowLines(pane);
    if (pane == BigOrderPane)
        DrawSticks(
            dc, [&](int i) { return lines[0].value(At(i)) - lines[1].value(At(i)); }, SchemeRise, SchemeFall);
    else
        DrawZeroLine(dc);
    if (pane == DrivePane)
        DrawFlowBars(dc);
    // This counts on the output pens following one another: output 1 gives Output1Pen itself,
    // output 4 the third pen after it.
    for (const FlowLine& line : lines)
        DrawSeries(
            dc, [&](int i) { return line.value(At(i)); }, Output1Pen + line.output - 1, m_first);
    return 1;
}

// A column for each minute: money that came in goes up from the middle line, money that went out goes down, each divided into large
// and small orders.
void CZstPane567Drawer::DrawFlowBars(CDC* dc)
{
    constexpr double noise = 1000;
    constexpr COLORREF smallIn = RGB(255, 150, 50), smallOut = RGB(110, 200, 90);
    enum { LargeIn, SmallIn, LargeOut, SmallOut };
    using Totals = std::array<double, 4>;
    const auto totalsOf = [](const FlowStatRecord& record) {
        const BuySell large = SumFlowBySize(record, ActiveMoneyBySize);
        const BuySell small = SumFlowBySize(record, ActiveMoneyBySize, LastLargeSize + 1, LastSize);
        return Totals { large.buy, small.buy, large.sell, small.sell };
    };

    std::vector<Totals> steps;
    Totals before = m_first > 0 && m_first < Count() ? totalsOf(At(m_first)) : Totals {};
    double largest = 0;
    for (int i = m_first; i < Count(); ++i) {
        const Totals now = totalsOf(At(i));
        Totals step;
        // The records hold running totals, so a minute's own money is the difference from the
        // record before. Anything below the threshold counts as 0, a falling total too, so no step
        // is negative.
        for (size_t k = 0; k < step.size(); ++k)
            step[k] = now[k] - before[k] < noise ? 0 : now[k] - before[k];
        largest = std::max({ largest, step[LargeIn] + step[SmallIn], step[LargeOut] + step[SmallOut] });
        steps.push_back(step);
        before = now;
    }
    // Steps are either 0 or at least the threshold, so this means that all are 0. Going on would
    // divide by zero in the scale.
    if (largest <= 0.0001)
        return;
    std::vector<CRect> boxes[4];
    // The columns have a scale of their own, apart from m_range: the largest one fills half the
    // height. With a height of 80 and a largest sum of 4000, a pixel stands for 100.
    const double middle = m_rect.top + m_rect.Height() * 0.5, scale = m_rect.Height() / (2 * largest);
    for (size_t i = 0; i < steps.size(); ++i) {
        const int right = EdgeOf(m_first + static_cast<int>(i)), left = std::max(right - 2, 0);
        const Totals& step = steps[i];
        const auto box = [&](int kind, double from, double to) {
            boxes[kind].push_back({ left, static_cast<int>(middle + from * scale), right, static_cast<int>(middle + to * scale) });
        };
        box(SmallIn, -step[SmallIn], 0);
        // The large part is stacked beyond the small one. At 100 to a pixel, 1000 small and 3000
        // large cover 10 pixels next to the middle and the 30 above them.
        box(LargeIn, -step[SmallIn] - step[LargeIn], -step[SmallIn]);
        box(SmallOut, 0, step[SmallOut]);
        box(LargeOut, step[SmallOut], step[SmallOut] + step[LargeOut]);
    }
    dc->FillRects(boxes[SmallIn], smallIn);
    dc->FillRects(boxes[LargeIn], g_scheme[SchemeRise]);
    dc->FillRects(boxes[SmallOut], smallOut);
    dc->FillRects(boxes[LargeOut], g_scheme[SchemeFallBar]);
}
