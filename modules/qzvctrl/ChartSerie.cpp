/*
 * Keeps a series fit for drawing: sizes are clamped, a fill style wraps round so that it can index
 * the table of hatchings, and points stay sorted by x.
 */
#include "modules/qzvctrl/ChartSerie.h"

#include <cmath>

namespace
{

constexpr int WidestLine = 20;
constexpr int LargestPoint = 40;

}

void CChartSerie::SetWidth(int pixels) { m_width = std::clamp(pixels, 1, WidestLine); }
void CChartSerie::SetPointSize(int pixels) { m_pointSize = std::clamp(pixels, 1, LargestPoint); }
void CChartSerie::SetFillStyle(int style) { m_fillStyle = std::max(0, style) % FillStyles; }

void CChartSerie::AddPoint(double x, double y)
{
    // Points of equal x keep the order they were added in. A NaN would upset the order the search
    // relies on.
    if (std::isfinite(x) && std::isfinite(y))
        m_points.insert(std::ranges::upper_bound(m_points, x, {}, &Point::x), { x, y });
}
