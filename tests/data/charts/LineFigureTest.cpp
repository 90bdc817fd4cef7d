/*
 * Checks the figures of the drawing tools without a chart around them. A Sketch makes a line
 * record and its place from pixel positions and values; BuildLineFigure turns both into a figure
 * with labels, while CDrawLineStore tests hits and draws from the same pair. The tests ask that a
 * point on the figure is hit and one beside it isn't, that labels carry the right numbers, and
 * that what is drawn through a CChartLayer can be erased again. The last test uses the layer by
 * itself.
 */
#include "data/charts/lines/LineFigure.h"

#include "data/charts/ChartLayer.h"
#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/controls/GdiKit.h"

namespace
{

constexpr int width = 600, height = 400, barStep = 5;

struct Sketch
{
    // Points and values don't depend on each other: the pixels place the figure, the values feed
    // the labels. Values and bars are set just for the anchors that the tool has, so pointCount
    // must be known before the loop.
    Sketch(int tool, std::array<CPoint, MostAnchors> points, std::array<float, MostAnchors> values = { 10, 40, 20 })
    {
        line.tool = tool;
        line.decimals = 2;
        place = { .pane = { 0, 0, width, height },
            .pointCount = FindDrawTool(tool).anchors,
            .points = points,
            .lastBar = 110,
            .xOfBar = [](int bar) { return bar * barStep; },
            .zeroY = height,
            .band = RegressionBand { points[0], points[1], 20, 30 } };
        for (size_t k = 0; k < static_cast<size_t>(place.pointCount); ++k) {
            line.SetAnchor(static_cast<int>(k), { 0, values[k] });
            // At five pixels a bar the usual anchors stand on bars 20, 40 and 60, and the last
            // bar, 110, at column 550.
            place.bars[k] = points[k].x / barStep;
        }
    }
    LineFigure Figure() const { return BuildLineFigure(line, place, LineLook::Plain); }
    // Joins the labels in the figure's order, so that one string checks text, number and order.
    std::string Labels() const
    {
        std::string all;
        for (const LineFigure::Label& label : Figure().labels)
            all += label.text + ";";
        return all;
    }

    DrawLineRecord line {};
    LinePlace place;
};

constexpr std::array<CPoint, MostAnchors> usual { { { 100, 300 }, { 200, 200 }, { 300, 300 } } };

} // namespace

TEST(LineFigure, IsHitWhereItIsDrawn)
{
    // The usual anchors lie on a line where x + y is 400. (152, 252) is less than 3 pixels off and
    // hit, (150, 258) nearly 6 and missed; the horizontal and the vertical line show the limit, 4
    // pixels hit and 5 not. The golden section spans rows 300 to 200, so its 1.618 is at 300 - 162
    // = 138. The band's lower edge runs 30 below the line: at column 150 that is 250 + 30 = 280.
    const struct
    {
        int tool;
        // The point beside is often one that a kindred tool does hit, so that the two can't be
        // mixed up: (50, 350) belongs to the line but not to the ray.
        CPoint on, beside;
    } cases[] = {
        { DrawToolSegment, { 152, 252 }, { 300, 100 } },
        { DrawToolRay, { 300, 100 }, { 50, 350 } },
        { DrawToolLine, { 50, 350 }, { 150, 258 } },
        { DrawToolHorizontal, { 10, 304 }, { 10, 305 } },
        { DrawToolVertical, { 96, 10 }, { 95, 10 } },
        { DrawToolPriceLabel, { 500, 300 }, { 50, 300 } },
        { DrawToolRectangle, { 150, 200 }, { 150, 250 } },
        { DrawToolPriceChannel, { 100, 100 }, { 100, 200 } }, // the mirrored line
        { DrawToolParallelLines, { 250, 350 }, { 100, 100 } },
        { DrawToolParallelRays, { 400, 200 }, { 250, 350 } },
        { DrawToolArc, { 100, 100 }, { 3, 200 } },
        { DrawToolCircle, { 100, 159 }, { 150, 250 } },
        { DrawToolCircumcircle, { 200, 398 }, { 200, 300 } },
        { DrawToolUpMark, { 100, 312 }, { 100, 288 } },
        { DrawToolDownMark, { 100, 288 }, { 100, 312 } },
        { DrawToolGoldenSection, { 20, 138 }, { 20, 120 } },
        { DrawToolPercentages, { 20, 275 }, { 20, 225 } },
        { DrawToolWaveBands, { 20, 225 }, { 20, 138 } },
        { DrawToolGoldenLevels, { 20, 100 }, { 20, 180 } },
        { DrawToolGoldenTargets, { 500, 238 }, { 500, 150 } },
        { DrawToolRegressionLine, { 150, 250 }, { 150, 280 } },
        { DrawToolRegressionBand, { 150, 280 }, { 300, 130 } },
        { DrawToolExtendedRegressionBand, { 300, 130 }, { 50, 350 } },
        { DrawToolCycles, { 500, 50 }, { 598, 50 } }, // none beyond the last bar
        { DrawToolFibonacciTimes, { 300, 50 }, { 280, 50 } },
        { DrawToolGannTimes, { 355, 50 }, { 340, 50 } },
        { DrawToolSpeedLines, { 400, 201 }, { 400, 300 } },
        { DrawToolGannFan, { 150, 100 }, { 50, 350 } },
    };
    for (const auto& [tool, on, beside] : cases) {
        const Sketch sketch(tool, usual);
        EXPECT_EQ(CDrawLineStore::HitTest(sketch.line, sketch.place, on), HitBody) << tool;
        EXPECT_EQ(CDrawLineStore::HitTest(sketch.line, sketch.place, beside), HitNothing) << tool;
    }
    // The point lies on the parallel through the third anchor, yet the answer is that anchor's
    // index: anchors go before the body.
    EXPECT_EQ(Sketch(DrawToolPriceChannel, usual).Figure().HitTest({ 303, 297 }), 2);
    // The second anchor is at column 200, but here it is gripped in the middle of the width, at
    // its row.
    EXPECT_EQ(Sketch(DrawToolGoldenSection, usual).Figure().HitTest({ width / 2, 200 }), 1);
    // With the second anchor to the left of the first, not even the first anchor can be hit.
    EXPECT_EQ(Sketch(DrawToolGannFan, { usual[1], usual[0] }).Figure().HitTest(usual[1]), HitNothing);
}

TEST(LineFigure, LabelsTellValuesAndDistances)
{
    Sketch levels(DrawToolPercentages, usual);
    // The levels divide the way from 10 to 40: 25% is 10 + 0.25 * 30 = 17.50. The share of a third
    // is 0.333, hence 19.99 and not 20.00.
    EXPECT_EQ(levels.Labels(), "Base 10.00;25.0% 17.50;33.3% 19.99;50.0% 25.00;100% 40.00;");
    levels.place.isLogarithmic = true;
    // On a logarithmic scale the middle is the root of 10 * 40, which is 20, instead of 25.
    EXPECT_NE(levels.Labels().find("50.0% 20.00"), std::string::npos);
    // Targets put the height of 30 on top of the third anchor: 20 + 0.191 * 30 = 25.73.
    EXPECT_EQ(Sketch(DrawToolGoldenTargets, usual).Labels().substr(0, 23), "Base 20.00;19.1% 25.73;");
    // These levels start from zero instead of the first anchor: 0.191 * 40 = 7.64.
    EXPECT_EQ(Sketch(DrawToolGoldenLevels, usual).Labels().substr(0, 11), "19.1% 7.64;");
    EXPECT_EQ(Sketch(DrawToolCycles, usual).Labels(), "间距:20;");
    EXPECT_EQ(Sketch(DrawToolFibonacciTimes, usual).Labels(), "1;2;3;5;8;13;21;34;55;");
    EXPECT_EQ(Sketch(DrawToolMeasure, usual).Labels(), "距离:20 涨跌:30.00 幅度:300.00%;");
    // A rise from zero has no percentage, so a dash takes its place.
    EXPECT_EQ(Sketch(DrawToolMeasure, usual, { 0, 1 }).Labels(), "距离:20 涨跌:1.00 幅度:-%;");
}

// Also with all anchors in one place, in a row, and years away.
TEST(LineFigure, LeavesNoTraceOnTheLayer)
{
    UseColorScheme(BuiltInSchemes[0]);
    const std::array<CPoint, MostAnchors> layouts[] = { usual, { { { 411, 37 }, { 130, 333 }, { 580, 251 } } },
        { usual[0], usual[0], usual[0] }, { { { 10, 10 }, { 300, 201 }, { 590, 391 } } },
        { { { -1500000, -9999999 }, { 310, 190 }, { 311, 9999999 } } } };
    CUnitPicture picture, page;
    picture.Fit(nullptr, { width, height });
    page.Fit(nullptr, { width, height });
    picture.FillSolidRect(0, 0, width, height, 0);
    // The picture is filled with 0 and shown on the page first, so whatever differs from 0 was
    // drawn by a tool.
    const auto countInk = [&page] {
        int count = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                count += page.GetPixel(x, y) != 0;
        return count;
    };
    CChartLayer layer(picture);
    layer.ShowPicture(&page);
    for (const DrawTool& tool : GetDrawTools()) {
        if (IsTextTool(tool.id))
            continue;
        for (const auto& points : layouts) {
            const Sketch sketch(tool.id, points);
            CDrawLineStore::Draw(&page, sketch.line, sketch.place, LineLook::Moving, &layer);
            // Just the usual layout must show something. In the others a tool may have next to
            // nothing to draw within the picture.
            EXPECT_TRUE(points != usual || countInk() > 20) << tool.id;
            layer.Erase(&page);
        }
        // Ends the test at the first tool that leaves ink, since the rest would be counted for the
        // next tools too.
        ASSERT_EQ(countInk(), 0) << tool.id;
    }
}

// At a scale of 1.5 a line of one pixel is two of the screen's, while its rectangle may hold only one of them.
TEST(ChartLayer, TakesAwayTheWholeLineOnAScaledScreen)
{
    CUnitPicture picture, page;
    for (CUnitPicture* each : { &picture, &page }) {
        each->Fit(nullptr, { 20, 20 });
        each->FillSolidRect(0, 0, 20, 20, 0);
    }
    CChartLayer layer(picture);
    layer.Fill(&page, { 5, 0, 6, 20 }, RGB(255, 0, 0));
    layer.Fill(&page, { 0, 9, 20, 10 }, RGB(255, 0, 0));
    // Painted past the layer, which has been told of rectangles one pixel thick.
    page.FillSolidRect(5, 0, 2, 20, RGB(255, 0, 0)); // as thick as the screen draws them
    page.FillSolidRect(0, 9, 20, 2, RGB(255, 0, 0));
    layer.Erase(&page);
    // Column 6 and row 10 are the second pixels, outside of the rectangles that Fill got.
    for (int at = 0; at < 20; ++at) {
        EXPECT_EQ(page.GetPixel(6, at), 0u) << at;
        EXPECT_EQ(page.GetPixel(at, 10), 0u) << at;
    }
}
