#pragma once

// Exact pixels on a 32-bit picture: every figure of a device context ends in these loops. Positions are pixels of the
// picture. Nothing outside the clip rectangles is touched, and a clipped figure has the same pixels as a whole one.

#include "platform/base/Geometry.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// What a pen or brush does to a pixel: put its colour there, or exclusive-or with it.
struct Ink
{
    std::uint32_t value = 0xFF000000; // 0xFFRRGGBB, or the bits to turn over
    bool turns = false;
};

// Which pixels of a dashed line are there, over and over.
struct Dashes
{
    std::array<bool, 128> on;
    int period;
};

struct Canvas
{
    std::uint32_t* bits = nullptr;
    std::ptrdiff_t stride = 0;    // pixels from row to row
    std::span<const CRect> clips; // apart from each other and inside the picture

    std::uint32_t* Row(int y) const { return bits + y * stride; }

    void Fill(const CRect& rect, Ink ink) const;

    // From one pixel to another, the last one left out. Thickness grows to the right or downwards.
    // The pixels are the same in both directions.
    void Line(CPoint from, CPoint to, Ink ink, int thickness, const Dashes* dashes = nullptr, int phase = 0) const;
};

// A figure as rows of pixels: from left up to right, empty where they are equal.
struct RowSpan
{
    int y;
    int left;
    int right;
};
using Spans = std::vector<RowSpan>;

struct PointF
{
    double x = 0;
    double y = 0;
};

Spans EllipseSpans(const CRect& rect);
Spans RoundRectSpans(const CRect& rect, CSize corner);

// Parts a figure of whole spans, one for each row from the top down, into its edge, one pixel wide and without a gap, and
// what the edge surrounds. No pixel is in both or twice in one.
void SplitEdge(const Spans& figure, Spans* edge, Spans* inside);

// The rows of a figure without those of another.
Spans Without(const Spans& outer, const Spans& inner);

// Closed polygons; `winding` keeps what overlaps filled, else every second crossing is outside.
Spans PolygonSpans(const std::vector<std::vector<PointF>>& polygons, bool winding, const CRect& bounds);

void FillSpans(const Canvas& canvas, const Spans& spans, Ink ink);
