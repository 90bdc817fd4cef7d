/*
 * Draws filled sectors and circle outlines from points walked along the rim. Both take their
 * points from RimOf, so a sector and an outline of one disc follow the same circle; the sector
 * rounds them to whole pixels for a polygon.
 */
#include "data/panels/Discs.h"

#include <cmath>
#include <numbers>
#include <vector>

static std::vector<CPointF> RimOf(const Disc& disc, double start, double turns)
{
    constexpr int cornersOfTurn = 72;
    // A quarter turn makes 1 + 18 = 19 steps. The added 1 keeps the division by steps valid for
    // tiny sectors.
    const int steps = 1 + static_cast<int>(turns * cornersOfTurn);
    std::vector<CPointF> rim;
    for (int i = 0; i <= steps; ++i) {
        const double angle = 2 * std::numbers::pi * (start + turns * i / steps);
        // The sine is subtracted because y grows downwards while angles run counter-clockwise.
        rim.push_back({ static_cast<float>(disc.centre.x + disc.radius * std::cos(angle)),
            static_cast<float>(disc.centre.y - disc.radius * std::sin(angle)) });
    }
    return rim;
}

void FillSector(CDC& dc, const Disc& disc, double start, double turns, COLORREF color)
{
    // The negated test turns away a NaN as well.
    if (disc.radius <= 0 || !(turns > 0))
        return;
    std::vector<CPoint> corners { disc.centre };
    for (const CPointF& point : RimOf(disc, start, turns))
        corners.emplace_back(static_cast<int>(std::lround(point.x)), static_cast<int>(std::lround(point.y)));
    CPen pen;
    CBrush brush;
    pen.CreatePen(PS_SOLID, 1, color);
    brush.CreateSolidBrush(color);
    const int saved = dc.SaveDC();
    dc.SelectObject(&pen);
    dc.SelectObject(&brush);
    dc.Polygon(corners.data(), static_cast<int>(corners.size()));
    dc.RestoreDC(saved);
}

void OutlineDisc(CDC& dc, const Disc& disc, COLORREF color)
{
    if (disc.radius <= 0)
        return;
    CPen pen;
    pen.CreatePen(PS_SOLID, 1, color);
    const CPen* before = dc.SelectObject(&pen);
    dc.Curve(RimOf(disc, 0, 1));
    dc.SelectObject(before);
}
