/*
 * Converts drawn lines between what a record stores, bar times and values, and pixels on a chart's
 * panes, using the bars and axes that the derived chart supplies. PlaceLine turns a record into
 * points, bars and, for regression tools, a fitted band; StoreLineAnchor goes the other way for
 * one anchor; MoveLine joins both to shift a line. Pinned notes bypass the bars and are kept as
 * parts of the pane. Points and bands are in pixels, so they hold only until the chart scrolls or
 * changes scale.
 */
#include "data/charts/lines/LineChart.h"

#include "data/charts/lines/DrawTool.h"
#include "platform/base/Text.h"

#include <cmath>

namespace
{

// A pinned note keeps its place in so many parts of the pane, and away from its edges.
constexpr int paneParts = 10000;
constexpr int nearestPart = 100, farthestPart = 9900;

// The division truncates, which the half added in FromParts makes good: 100 pixels of 700 become
// 1428 parts, and these give 99.96 + 0.5, so 100 again. A length of 0 counts as 1 to keep the
// division valid.
int ToParts(int distance, int length) { return std::clamp(distance * paneParts / std::max(length, 1), nearestPart, farthestPart); }
int FromParts(double parts, int length)
{
    return static_cast<int>(length * std::clamp<double>(parts, nearestPart, farthestPart) / paneParts + 0.5);
}

} // namespace

bool LineChart::Holds(int number, const DrawLineRecord& line) const
{
    if (number < 0 || number >= GetPaneCount())
        return false;
    const LinePane pane = GetPane(number);
    // The pane's indicator is cut to what the record's field can hold; otherwise a longer name
    // would never match its stored form.
    return pane.code && line.period == pane.period && text::Field(line.indicator) == text::Cut(pane.indicator, sizeof line.indicator - 1)
        && line.market == pane.code->market && GetLineCode(line) == text::Field(pane.code->code);
}

int LineChart::ValueToRow(int pane, double value) const
{
    constexpr double farthest = 1e7;
    const double y = ValueToY(pane, value);
    // NaN, an infinity or a huge row has no int to become, so NaN gives row 0 and the rest is
    // clamped first.
    return std::isnan(y) ? 0 : static_cast<int>(std::lround(std::clamp(y, -farthest, farthest)));
}

void LineChart::StoreLineAnchor(int pane, DrawLineRecord& line, int k, CPoint at) const
{
    // An index beyond the tool's anchors leaves the line as it was.
    if (k >= FindDrawTool(line.tool).anchors)
        return;
    if (line.tool != DrawToolPinnedText)
        return line.SetAnchor(k, { GetBarTime(XToBar(at.x)), static_cast<float>(YToValue(pane, at.y)) });
    // For a pinned note, time holds the parts across and value the parts down, so scrolling
    // doesn't move it.
    const CRect rect = GetPane(pane).rect;
    line.SetAnchor(k, { ToParts(at.x - rect.left, rect.Width()), static_cast<float>(ToParts(at.y - rect.top, rect.Height())) });
}

std::optional<CPoint> LineChart::GetLineAnchorPoint(int pane, const DrawLineRecord& line, int k, int* bar) const
{
    const LineAnchor anchor = line.GetAnchor(k);
    const auto value = static_cast<double>(anchor.value);
    if (!std::isfinite(value))
        return {};
    if (line.tool == DrawToolPinnedText) {
        const CRect rect = GetPane(pane).rect;
        return CPoint { rect.left + FromParts(anchor.time, rect.Width()), rect.top + FromParts(value, rect.Height()) };
    }
    const std::optional<int> found = FindBar(anchor.time);
    if (!found)
        return {};
    // A pinned note has returned above and leaves the caller's bar untouched.
    if (bar)
        *bar = *found;
    return CPoint { XOfBar(*found), ValueToRow(pane, value) };
}

std::optional<LinePlace> LineChart::PlaceLine(int number, const DrawLineRecord& line, int pointCount) const
{
    const LinePane pane = GetPane(number);
    // xOfBar keeps a pointer to this chart, so the place must not outlive it. On a logarithmic
    // axis the base row is that of 1, as 0 has no logarithm.
    LinePlace place { .pane = pane.rect,
        .pointCount = std::min(pointCount, FindDrawTool(line.tool).anchors),
        .lastBar = GetBars().last,
        .xOfBar = [this](int bar) { return XOfBar(bar); },
        .isLogarithmic = pane.isLogarithmic,
        .zeroY = ValueToRow(number, pane.isLogarithmic ? 1 : 0) };
    for (size_t k = 0; k < static_cast<size_t>(place.pointCount); ++k) {
        const std::optional<CPoint> point = GetLineAnchorPoint(number, line, static_cast<int>(k), &place.bars[k]);
        if (!point)
            return {};
        place.points[k] = *point;
    }
    // The anchors may have been placed right to left, but the range runs from the earlier bar to
    // the later one.
    if (IsRegressionTool(line.tool) && pane.hasPrices && place.pointCount > 1)
        place.band = FitRegressionBand(number, { std::min(place.bars[0], place.bars[1]), std::max(place.bars[0], place.bars[1]) });
    return place;
}

// Least squares over the closes; the band holds all highs and lows.
std::optional<RegressionBand> LineChart::FitRegressionBand(int pane, BarRange bars) const
{
    const std::vector<PriceSample> prices = GetPrices(pane, bars);
    // One sample gives no slope: squares would be 0.
    if (prices.size() < 2)
        return {};
    double meanNumber = 0, meanClose = 0;
    for (const PriceSample& price : prices) {
        meanNumber += price.number;
        meanClose += price.close;
    }
    meanNumber /= static_cast<double>(prices.size());
    meanClose /= static_cast<double>(prices.size());
    // Slope is products / squares. Closes of 10, 12 and 11 at numbers 0, 1 and 2 have means 1 and
    // 11, so products is 1, squares 2, and the ends lie at 10.5 and 11.5.
    double products = 0, squares = 0;
    for (const PriceSample& price : prices) {
        products += (price.number - meanNumber) * (price.close - meanClose);
        squares += (price.number - meanNumber) * (price.number - meanNumber);
    }
    const auto onLine = [&](const PriceSample& price) {
        return CPoint { price.x, ValueToRow(pane, meanClose + (price.number - meanNumber) * products / squares) };
    };

    RegressionBand band { onLine(prices.front()), onLine(prices.back()) };
    const int first = prices.front().number;
    // Between its ends the line is straight in pixels, so highs and lows are measured from the
    // drawn row. On a logarithmic axis the fitted value would lie elsewhere.
    const double slope = static_cast<double>(band.to.y - band.from.y) / (prices.back().number - first);
    for (const PriceSample& price : prices) {
        const int row = band.from.y + static_cast<int>(std::lround(slope * (price.number - first)));
        // With braces, minmax returns copies; given the two temporaries directly, it would return
        // references to dead ones.
        const auto [top, bottom] = std::minmax({ ValueToRow(pane, price.high), ValueToRow(pane, price.low) }); // the axis may be flipped
        band.above = std::max(band.above, row - top);
        band.below = std::max(band.below, bottom - row);
    }
    return band;
}

DrawLineRecord LineChart::MoveLine(int pane, const DrawLineRecord& line, int part, CPoint by) const
{
    DrawLineRecord moved = line;
    const std::optional<LinePlace> place = PlaceLine(pane, line, MostAnchors);
    if (!place || place->pointCount == 0)
        return moved;
    if (line.tool == DrawToolPinnedText) {
        StoreLineAnchor(pane, moved, 0, place->points[0] + by);
        return moved;
    }

    // All go by the same number of bars, and stop together at the first or last one: the figure keeps its shape.
    const auto first = static_cast<size_t>(part == HitBody ? 0 : part);
    const auto end = static_cast<size_t>(part == HitBody ? place->pointCount : part + 1);
    const BarRange bars = GetBars();
    int shift = XToBar(place->points[first].x + by.x) - place->bars[first];
    // With bars 0 to 99 and anchors on 90 and 95, a shift of 9 is cut to 4, giving 94 and 99. The
    // zeros keep each range valid, and let an anchor stay, where it already lies outside the bars.
    for (size_t k = first; k < end; ++k)
        shift = std::clamp(shift, std::min(bars.first - place->bars[k], 0), std::max(bars.last - place->bars[k], 0));
    for (size_t k = first; k < end; ++k) {
        LineAnchor anchor = line.GetAnchor(static_cast<int>(k));
        anchor.time = GetBarTime(place->bars[k] + shift);
        if (by.y != 0) // else a value that was typed stays exact
            anchor.value = static_cast<float>(YToValue(pane, place->points[k].y + by.y));
        moved.SetAnchor(static_cast<int>(k), anchor);
    }
    return moved;
}
