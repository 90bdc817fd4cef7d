/*
 * Draws into pictures in memory and compares their pixels, so no window is needed. Picture joins a
 * bitmap with a context that has it selected; its ratio gives the bitmap more pixels than units,
 * as on a scaled screen. Figures is the shared list of drawings that both the test of exclusive or
 * and the test of clipping run through, so a figure added there is held to both rules. The other
 * tests draw small cases whose pixels are written out or worked out on the spot.
 */
#include "platform/ui/DC.h"

#include "platform/ui/native/Surface.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{

constexpr COLORREF black = RGB(0, 0, 0);
constexpr COLORREF white = RGB(255, 255, 255);
constexpr COLORREF red = RGB(255, 0, 0);

// A picture in memory with a context on it.
struct Picture
{
    // The image that CreateCompatibleBitmap made is replaced before the context selects the
    // bitmap. Its size is cut to whole pixels: 17 units at 1.25 are 21. All drawing, the ground
    // included, is then given in units. QImage gives the pixels of Format_RGB32 with an alpha of
    // 0xFF, which is why tests compare white with 0xFFFFFFFF.
    Picture(int width, int height, COLORREF ground = white, double ratio = 1)
    {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateCompatibleBitmap(nullptr, width, height);
        bitmap.GetSurface()->image = QImage(static_cast<int>(width * ratio), static_cast<int>(height * ratio), QImage::Format_RGB32);
        bitmap.GetSurface()->ratio = ratio;
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, width, height, ground);
    }
    // Ends the context while the bitmap selected in it still exists.
    ~Picture() { dc.DeleteDC(); }

    const QImage& Pixels() const { return bitmap.GetSurface()->image; }

    // Every pixel another colour.
    void Scatter()
    {
        QImage& image = bitmap.GetSurface()->image;
        // The start is fixed, so each run sees the same pixels. The factor is one more than a
        // multiple of 4 and the summand is odd, so the lower 24 bits, the colour, take every value
        // once before one comes again; other factors may break that. The alpha byte is set in the
        // pixel only and not in the running value.
        std::uint32_t value = 12345;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                reinterpret_cast<std::uint32_t*>(image.scanLine(y))[x] = (value = value * 1664525 + 1013904223) | 0xFF000000;
    }

    // Rows of "#" where something was drawn.
    std::string Shape() const
    {
        // Whatever is not white counts as drawn, so the text shows where something lies but not
        // its colour, and a white figure leaves no trace. It goes by pixels of the image, not by
        // units.
        std::string rows;
        for (int y = 0; y < Pixels().height(); ++y) {
            for (int x = 0; x < Pixels().width(); ++x)
                rows += (Pixels().pixel(x, y) & 0xFFFFFF) == 0xFFFFFF ? '.' : '#';
            rows += '\n';
        }
        return rows;
    }

    CBitmap bitmap;
    CDC dc;
};

using Draw = std::function<void(CDC&)>;

const CPen thin(PS_SOLID, 1, red);
const CPen dotted(PS_DOT, 1, red);
const CPen dashDot(PS_DASHDOT, 1, red);
const CPen wide(PS_SOLID, 4, red);
const CBrush solid(RGB(10, 200, 90));

struct Figure
{
    const char* name;
    Draw draw;
};

// The list is built on the first call. The points are static because lambdas without a capture can
// name them only so. A figure that wants another pen selects it and leaves it selected, so a
// caller has to select its own pen and brush before each draw. The figures are meant for 100 by
// 100 units; the last one goes beyond, to 120.
const std::vector<Figure>& Figures()
{
    static const CPoint star[] = { { 50, 4 }, { 80, 90 }, { 5, 35 }, { 95, 35 }, { 20, 90 } };
    static const CPoint curve[] = { { 3, 60 }, { 30, -30 }, { 60, 130 }, { 97, 40 } };
    static const std::vector<Figure> figures {
        { "lines",
            [](CDC& dc) {
                dc.Line(2, 3, 90, 41);
                dc.Line(90, 80, 11, 7);
                dc.Line(50, 0, 50, 99);
                dc.Line(99, 20, 0, 20);
            } },
        { "dashes",
            [](CDC& dc) {
                dc.SelectObject(&dashDot);
                dc.Line(2, 3, 90, 41);
                dc.Line(5, 99, 45, 1);
                dc.SelectObject(&dotted);
                dc.Line(0, 50, 99, 50);
            } },
        { "wide lines",
            [](CDC& dc) {
                dc.SelectObject(&wide);
                dc.Line(10, 10, 80, 33);
                dc.Line(20, 90, 20, 30);
            } },
        { "a polyline", [](CDC& dc) { dc.Polyline(star, 5); } },
        { "a polygon", [](CDC& dc) { dc.Polygon(star, 5); } },
        { "a rectangle",
            [](CDC& dc) {
                dc.Rectangle({ 10, 10, 60, 40 });
            } },
        { "a round rectangle",
            [](CDC& dc) {
                dc.RoundRect({ 10, 10, 60, 40 }, { 9, 9 });
            } },
        { "an ellipse",
            [](CDC& dc) {
                dc.Ellipse({ 5, 20, 95, 71 });
            } },
        { "an arc",
            [](CDC& dc) {
                dc.Arc({ 5, 20, 95, 71 }, { 90, 0 }, { 0, 40 });
            } },
        { "a pie",
            [](CDC& dc) {
                dc.Pie({ 5, 5, 95, 95 }, { 90, 10 }, { 10, 99 });
            } },
        { "a curve", [](CDC& dc) { dc.PolyBezier(curve, 4); } },
        { "a path",
            [](CDC& dc) {
                dc.BeginPath();
                dc.MoveTo(10, 10);
                dc.LineTo(70, 15);
                dc.LineTo(40, 80);
                dc.CloseFigure();
                dc.Ellipse({ 30, 20, 60, 50 });
                dc.EndPath();
                dc.StrokeAndFillPath();
            } },
        { "a focus frame",
            [](CDC& dc) {
                dc.DrawFocusRect({ 7, 8, 60, 71 });
            } },
        { "a turned rectangle",
            [](CDC& dc) {
                dc.InvertRect({ 20, 20, 120, 50 });
            } },
    };
    return figures;
}

} // namespace

// The ground is noise, so a pixel that is set or mixed instead of being turned can't come back to
// its old colour by chance of a plain ground.
TEST(Drawing, ExclusiveOrTwiceRestoresEveryPixel)
{
    for (const double ratio : { 1.0, 1.5, 2.0 }) {
        for (const Figure& figure : Figures()) {
            Picture picture(100, 100, white, ratio);
            picture.Scatter();
            const QImage before = picture.Pixels().copy();
            picture.dc.SetROP2(R2_XORPEN);
            // The variable is also the expected answer: after the first pass the picture must
            // differ from the copy, or the figure drew nothing, and after the second it must be
            // equal. Pen and brush are selected in both passes, since the dashes and wide lines
            // would otherwise leave the second pass with another pen than the first.
            for (const bool again : { false, true }) {
                picture.dc.SelectObject(&thin);
                picture.dc.SelectObject(&solid);
                figure.draw(picture.dc);
                EXPECT_EQ(picture.Pixels() == before, again) << figure.name << " at " << ratio;
            }
        }
    }
}

TEST(Drawing, ThinBarsAreEquallyThickOnScaledScreens)
{
    for (const double ratio : { 1.0, 1.25, 1.5, 1.75, 2.0 }) {
        for (const bool isAcross : { false, true }) {
            Picture picture(40, 40, white, ratio);
            std::vector<CRect> bars;
            // Thirteen bars, one unit thick, begin at 1, 4, 7 and so on up to 37. Their edges fall
            // on different fractions of a pixel when the ratio isn't whole.
            for (int at = 1; at < 38; at += 3)
                bars.push_back(isAcross ? CRect(0, at, 40, at + 1) : CRect(at, 0, at + 1, 40));
            picture.dc.FillRects(bars, red);
            const QImage& pixels = picture.Pixels();
            std::vector<int> widths { 0 };
            // Counts pixels along a line across the bars. The last entry belongs to the bar being
            // read, and the first ground after a bar opens a new one. The picture ends with
            // ground, so one entry of 0 is left over and dropped; if a bar touched the far edge,
            // its own entry would be dropped instead.
            for (int i = 0; i < pixels.width(); ++i) {
                const bool isBar = (isAcross ? pixels.pixel(5, i) : pixels.pixel(i, 5)) != 0xFFFFFFFF;
                if (isBar)
                    ++widths.back();
                else if (widths.back() > 0)
                    widths.push_back(0);
            }
            widths.pop_back();
            // The thickness is the ratio rounded to whole pixels: 1 at 1.25, and 2 at 1.5 and
            // 1.75. Rounding the two edges apart would not do: at 1.5 the bar from 1 to 2 would go
            // from pixel 2 to 3, and the one from 4 to 5 from pixel 6 to 8.
            EXPECT_EQ(widths, std::vector<int>(bars.size(), static_cast<int>(ratio + 0.5))) << ratio << isAcross;
        }
    }
}

// A window that begins within a pixel of the screen: its last row and column are there, and its lines lie where the screen has them.
TEST(Drawing, WindowsAnywhereOnAScaledScreenAreDrawnAsTheScreenHasThem)
{
    const auto draw = [](CDC& dc) {
        const CBrush frame(red);
        dc.FrameRect({ 0, 0, 17, 17 }, &frame);
        dc.FillSolidRect(3, 3, 5, 6, black);
        dc.Line(2, 12, 15, 12);
    };
    for (const double ratio : { 1.25, 1.5, 1.75 }) {
        // The ratios are multiples of a quarter, so the fractions repeat after four places at the
        // latest, and eight places meet each of them.
        for (int place = 0; place < 8; ++place) {
            Picture screen(40, 40, white, ratio);
            // The model: the same drawing in a large picture that begins at a whole pixel, moved
            // by whole units.
            screen.dc.SetViewportOrg(place, place);
            draw(screen.dc);

            Picture window(17, 17, white, ratio);
            CBitmap::Surface& surface = *window.bitmap.GetSurface();
            // The place in pixels is split into the nearest whole pixel and a shift from -0.5 to
            // below 0.5. At 1.25, place 1 begins at pixel 1 with a shift of 0.25, and place 2, at
            // 2.5, begins at pixel 3 with a shift of -0.5.
            const int begin = static_cast<int>(place * ratio + 0.5);
            surface.shift = QPointF(place * ratio - begin, place * ratio - begin);
            // Asked for after the shift is set, so that the new image gets the size that belongs
            // to this place; the one made by Picture knew only the ratio.
            const QRect pixels = surface.Pixels({ 0, 0, 17, 17 });
            surface.image = QImage(pixels.size(), QImage::Format_RGB32);
            surface.image.fill(Qt::white);
            // A fresh context, because window.dc selected the bitmap when it still had its former
            // image and no shift.
            CDC dc;
            dc.CreateCompatibleDC(nullptr);
            dc.SelectObject(&window.bitmap);
            draw(dc);
            EXPECT_EQ(surface.image, screen.Pixels().copy(QRect(QPoint(begin, begin), pixels.size()))) << ratio << " at " << place;
        }
    }
}

TEST(Drawing, ClippedFiguresAreWholeOnesCutOut)
{
    CRgn hole, clip;
    hole.CreateEllipticRgn(25, 25, 70, 60);
    clip.CreateRectRgn(13, 9, 88, 77);
    // A box with an elliptic hole. The result replaces clip, which is one of the two sources as
    // well.
    clip.CombineRgn(&clip, &hole, CRgn::RGN_DIFF);
    for (const Figure& figure : Figures()) {
        Picture whole(100, 100), cut(100, 100);
        EXPECT_EQ(cut.dc.SelectClipRgn(&clip), COMPLEXREGION);
        for (Picture* picture : { &whole, &cut }) {
            picture->dc.SelectObject(&thin);
            picture->dc.SelectObject(&solid);
            figure.draw(picture->dc);
        }
        int wrong = 0;
        // Inside the clip a pixel must be the one of the whole figure, and outside it must still
        // be white. So a clip may not move the dashes or the steps of a slope. The wrong pixels
        // are counted to get one message for a figure instead of thousands.
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 100; ++x)
                wrong += cut.Pixels().pixel(x, y) != (clip.PtInRegion({ x, y }) ? whole.Pixels().pixel(x, y) : 0xFFFFFFFF);
        EXPECT_EQ(wrong, 0) << figure.name;
    }
}

TEST(Drawing, FiguresAreExactPixels)
{
    static const CPoint roof[] = { { 0, 4 }, { 4, 0 }, { 8, 4 } };
    // Cases that select nothing count on a new context having a pen that isn't white and a brush
    // that leaves the inside of a figure white. The slope is drawn both ways because each line
    // leaves out its own last pixel; together they show both ends, and any step that differs would
    // add a "#". The wide line of 4 at y = 2 goes from 2 - 2 to 2 + 2 and fills rows 0 to 3.
    const struct
    {
        const char* name;
        int width, height;
        Draw draw;
        const char* rows;
    } cases[] = {
        { "a line leaves out its last pixel", 6, 3, [](CDC& dc) { dc.Line(1, 1, 5, 1); }, "......\n.####.\n......\n" },
        { "a line up and back", 4, 4, [](CDC& dc) { dc.Line(1, 3, 1, 0); }, "....\n.#..\n.#..\n.#..\n" },
        { "a slope is the same from either end", 8, 3, [](CDC& dc) { dc.Line(0, 0, 7, 2); dc.Line(7, 2, 0, 0); }, "##......\n..####..\n......##\n" },
        { "dots are one on, three off", 9, 1, [](CDC& dc) { dc.SelectObject(&dotted); dc.Line(0, 0, 9, 0); }, "#...#...#\n" },
        { "a rectangle ends before right and bottom", 5, 4, [](CDC& dc) { dc.Rectangle({ 0, 0, 4, 3 }); }, "####.\n#..#.\n####.\n.....\n" },
        { "a frame", 4, 3, [](CDC& dc) { dc.FrameRect({ 0, 0, 4, 3 }, &solid); }, "####\n#..#\n####\n" },
        { "a small circle is round", 6, 6, [](CDC& dc) { dc.Ellipse({ 0, 0, 6, 6 }); }, ".####.\n#....#\n#....#\n#....#\n#....#\n.####.\n" },
        { "a polygon closes itself", 9, 5, [](CDC& dc) { dc.Polygon(roof, 3); }, "....#....\n...#.#...\n..#...#..\n.#.....#.\n#########\n" },
        { "a dotted grid line", 8, 2, [](CDC& dc) { dc.DottedLine({ 0, 1 }, { 8, 1 }, 4, red); }, "........\n#...#...\n" },
        { "one pixel", 2, 2, [](CDC& dc) { dc.SetPixel(1, 0, red); }, ".#\n..\n" },
        { "a wide line lies in the middle", 4, 5, [](CDC& dc) { dc.SelectObject(&wide); dc.Line(0, 2, 4, 2); }, "####\n####\n####\n####\n....\n" },
        { "the viewport moves everything", 4, 3, [](CDC& dc) { dc.SetViewportOrg(2, 1); dc.FillSolidRect(0, 0, 1, 1, red); }, "....\n..#.\n....\n" },
    };
    for (const auto& one : cases) {
        Picture picture(one.width, one.height);
        one.draw(picture.dc);
        EXPECT_EQ(picture.Shape(), one.rows) << one.name;
    }
}

TEST(Drawing, RasterOperationsCombineSourceBrushAndTarget)
{
    const CBrush brush(RGB(0x0F, 0x33, 0x55));
    const COLORREF source = RGB(0xA5, 0x3C, 0x00), target = RGB(0xF0, 0x0F, 0x99), pattern = brush.m_color;
    // The results are worked out on whole colours, bit by bit: for SRCPAINT the red byte is 0xA5 |
    // 0xF0 = 0xF5. A "~" also turns the top byte, which is 0 in a colour, so it is masked off
    // again.
    const struct
    {
        std::uint32_t operation;
        COLORREF result;
    } cases[] = {
        { SRCCOPY, source }, { SRCPAINT, source | target }, { SRCAND, source & target }, { SRCINVERT, source ^ target },
        { NOTSRCCOPY, ~source & 0xFFFFFF }, { PATCOPY, pattern }, { PATINVERT, pattern ^ target }, { DSTINVERT, ~target & 0xFFFFFF },
        { BLACKNESS, black }, { WHITENESS, white }, { 0x00C000CA, source & pattern }, { 0x00BB0226, (~source | target) & 0xFFFFFF },
    };
    for (const auto& one : cases) {
        Picture from(3, 2, source), to(3, 2, target);
        to.dc.SelectObject(&brush);
        // Only the middle column of three is written, so that the columns on either side show a
        // copy that is too wide.
        EXPECT_TRUE(to.dc.BitBlt(1, 0, 1, 2, &from.dc, 0, 0, one.operation));
        EXPECT_EQ(to.dc.GetPixel(1, 1), one.result) << std::hex << one.operation;
        EXPECT_EQ(to.dc.GetPixel(0, 0), target);
        EXPECT_EQ(to.dc.GetPixel(2, 1), target);
    }
}

TEST(Drawing, APictureIsMovedWithinItself)
{
    // The 20 by 20 square overlaps its target in each case, and each direction needs another order
    // of copying. Moved by 5 to the right and copied from the left, column 15 would be overwritten
    // before it is read for column 20.
    for (const CPoint by : { CPoint { 5, 0 }, { -5, 0 }, { 0, 4 }, { 0, -4 }, { 3, 3 }, { -3, -3 } }) {
        for (const bool isClipped : { false, true }) {
            Picture picture(40, 40);
            picture.Scatter();
            const QImage before = picture.Pixels().copy();
            if (isClipped)
                picture.dc.ExcludeClipRect({ 18, 18, 22, 22 });
            picture.dc.BitBlt(10 + by.x, 10 + by.y, 20, 20, &picture.dc, 10, 10, SRCCOPY);
            int wrong = 0;
            for (int y = 0; y < 40; ++y) {
                for (int x = 0; x < 40; ++x) {
                    // A covered pixel comes from the place it was moved from, as it was before.
                    // The hole in the clip keeps its own pixels from being written, but they are
                    // still read: moved by 5, column 18 is expected in column 23.
                    const bool isCovered = CRect(10 + by.x, 10 + by.y, 30 + by.x, 30 + by.y).PtInRect({ x, y })
                        && !(isClipped && CRect(18, 18, 22, 22).PtInRect({ x, y }));
                    wrong += picture.Pixels().pixel(x, y) != (isCovered ? before.pixel(x - by.x, y - by.y) : before.pixel(x, y));
                }
            }
            EXPECT_EQ(wrong, 0) << by.x << ", " << by.y << (isClipped ? " clipped" : "");
        }
    }
}

TEST(Drawing, StretchedPicturesKeepTheirColoursMirrorAndLeaveOutTheTransparentOne)
{
    Picture from(2, 1, red);
    from.dc.SetPixel(1, 0, RGB(0, 0, 255));
    Picture to(6, 1);
    // Each source pixel becomes two: columns 0 and 1 are red, 2 and 3 blue.
    to.dc.StretchBlt(0, 0, 4, 1, &from.dc, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(to.dc.GetPixel(1, 0), red);
    EXPECT_EQ(to.dc.GetPixel(2, 0), RGB(0, 0, 255));
    // A negative width runs to the left from 4, so the same four columns are written in mirrored
    // order, blue first.
    to.dc.StretchBlt(4, 0, -4, 1, &from.dc, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(to.dc.GetPixel(1, 0), RGB(0, 0, 255));
    EXPECT_EQ(to.dc.GetPixel(2, 0), red);

    Picture other(4, 1, black);
    // Red is the colour left out, so the black ground stays under the left half.
    other.dc.TransparentBlt(0, 0, 4, 1, &from.dc, 0, 0, 2, 1, red);
    EXPECT_EQ(other.dc.GetPixel(0, 0), black);
    EXPECT_EQ(other.dc.GetPixel(3, 0), RGB(0, 0, 255));

    // Smoothed, two colours meet in the middle: a picture made smaller stays readable.
    Picture small(1, 1);
    small.dc.SetStretchBltMode(HALFTONE);
    small.dc.StretchBlt(0, 0, 1, 1, &from.dc, 0, 0, 2, 1, SRCCOPY);
    const COLORREF mixed = small.dc.GetPixel(0, 0);
    // The mean of 255 and 0 is 127.5; a few steps are allowed for rounding.
    EXPECT_NEAR(GetRValue(mixed), 128, 4);
    EXPECT_NEAR(GetBValue(mixed), 128, 4);
}

TEST(Drawing, GradientsRunFromTheFirstColourToTheLast)
{
    for (const bool isVertical : { false, true }) {
        Picture picture(20, 20);
        // The area covers pixels 2 to 17. Both end colours must be met exactly on its first and
        // last pixel, the colour must not change across the direction, and 18 is already outside.
        picture.dc.GradientFill({ 2, 2, 18, 18 }, RGB(10, 250, 0), RGB(210, 50, 0), isVertical);
        EXPECT_EQ(picture.dc.GetPixel(2, 2), RGB(10, 250, 0));
        EXPECT_EQ(picture.dc.GetPixel(17, 17), RGB(210, 50, 0));
        EXPECT_EQ(picture.dc.GetPixel(isVertical ? 17 : 2, isVertical ? 2 : 17), RGB(10, 250, 0));
        EXPECT_EQ(picture.dc.GetPixel(18, 18), white);
    }
}

TEST(Drawing, StateComesBackAndOutsidePixelsHaveNoColour)
{
    Picture picture(10, 10);
    CDC& dc = picture.dc;
    dc.SetTextColor(red);
    // Two states are saved, and going back to the first also drops the second. That is why the
    // RestoreDC at the end finds nothing to restore.
    const int saved = dc.SaveDC();
    dc.SaveDC();
    dc.SetTextColor(black);
    dc.SetViewportOrg(3, 3);
    EXPECT_EQ(dc.IntersectClipRect({ 0, 0, 2, 2 }), SIMPLEREGION);
    // The box is given in units of the moved viewport: 0 to 2 here are pixels 3 and 4 of the
    // picture.
    EXPECT_EQ(dc.GetClipBox(), CRect(0, 0, 2, 2));
    EXPECT_FALSE(dc.RectVisible({ 2, 2, 9, 9 }));
    // Within the picture but outside the clip, which counts as having no colour too.
    EXPECT_EQ(dc.GetPixel(4, 4), CLR_INVALID);
    EXPECT_EQ(dc.IntersectClipRect({ 5, 5, 9, 9 }), NULLREGION);
    EXPECT_TRUE(dc.RestoreDC(saved));
    EXPECT_EQ(dc.GetTextColor(), red);
    EXPECT_EQ(dc.GetClipBox(), CRect(0, 0, 10, 10));
    EXPECT_EQ(dc.GetPixel(9, 9), white);
    EXPECT_EQ(dc.GetPixel(10, 9), CLR_INVALID);
    EXPECT_FALSE(dc.RestoreDC());
}

TEST(Drawing, WildPositionsNeitherHangNorTouchOtherMemory)
{
    Picture picture(50, 50);
    CDC& dc = picture.dc;
    // Twice this number, 2'000'000'000, still fits an int, so the width of a box from -far to far
    // is valid. Products of such numbers don't fit, and a loop over each point of such a line
    // would seem to hang.
    constexpr int far = 1'000'000'000;
    for (const CPen* pen : { &thin, &dotted, &wide }) {
        dc.SelectObject(pen);
        dc.SelectObject(&solid);
        dc.Line(-far, -far, far, far);
        dc.Line(-far, 10, far, 11);
        dc.Rectangle({ -far, -far, far, far });
        dc.Ellipse({ -far, -far, far, 25 });
        dc.Arc({ -30000, -30000, 25, 25 }, { 0, 0 }, { 3, 3 });
        const CPoint corners[] = { { -far, 5 }, { far, 9 }, { 7, far } };
        dc.Polygon(corners, 3);
        dc.DottedLine({ -far, 3 }, { far, 3 }, 4, red);
    }
    // Infinite values and those that are no number can't be ordered or turned into an int, so the
    // curve has to deal with them before it comes to pixels.
    const CPointF curve[] = { { -1e30f, 5 }, { 1e30f, 9 }, { NAN, 7 }, { 3, 3 }, { 8, INFINITY }, { 9, 9 } };
    dc.Curve(curve);
    dc.FillRect({ -far, -far, far, far }, &solid);
    dc.TextOut(-far, 5, "自选股");
    dc.TextOut(45, 45, "自选股");
    // Source and target are the same picture here, and this source lies wholly outside it; the
    // next one reaches beyond it on all sides.
    dc.BitBlt(-far, -far, far, far, &dc, far, far, SRCCOPY);
    dc.StretchBlt(-5, -5, 500, 500, &dc, -20, -20, 90, 90, SRCINVERT);
    // Covers whatever the calls above have left, so the two pixels show that the context still
    // draws up to its corners.
    dc.FillRect({ -far, -far, far, far }, &solid);
    EXPECT_EQ(dc.GetPixel(0, 0), solid.m_color);
    EXPECT_EQ(dc.GetPixel(49, 49), solid.m_color);
}

TEST(Drawing, RegionsFollowTheirShape)
{
    Picture picture(8, 4, RGB(0, 255, 0));
    picture.dc.FillSolidRect(1, 1, 3, 2, red);
    picture.dc.SetPixel(6, 3, red);
    CRgn shape, box, both;
    // The region is made of the pixels that don't have the given colour: the red block, columns 1
    // to 3 in rows 1 and 2, and the single pixel.
    ASSERT_TRUE(shape.CreateFromBitmap(picture.bitmap, RGB(0, 255, 0)));
    EXPECT_TRUE(shape.PtInRegion({ 6, 3 }));
    EXPECT_TRUE(shape.PtInRegion({ 3, 2 }));
    EXPECT_FALSE(shape.PtInRegion({ 4, 2 }));

    box.CreateRectRgn(0, 0, 8, 2);
    both.CombineRgn(&shape, &box, CRgn::RGN_AND);
    EXPECT_TRUE(both.PtInRegion({ 1, 1 }));
    EXPECT_FALSE(both.PtInRegion({ 1, 2 }));
    // The result is replaced and not added to. The box holds rows 0 and 1, so row 1 of the block
    // is in both and drops out, while row 2 is in one only and stays.
    both.CombineRgn(&shape, &box, CRgn::RGN_XOR);
    EXPECT_FALSE(both.PtInRegion({ 1, 1 }));
    EXPECT_TRUE(both.PtInRegion({ 1, 2 }));
    both.OffsetRgn(10, 0);
    EXPECT_TRUE(both.PtInRegion({ 11, 2 }));
}

TEST(Drawing, ACurveIsSmoothAndAsBrightAsALine)
{
    Picture picture(40, 12, black);
    const CPen pen(PS_SOLID, 1, white);
    picture.dc.SelectObject(&pen);
    const CPointF points[] = { { 0, 3 }, { 20, 3 }, { 39, 9 } };
    picture.dc.Curve(points);
    EXPECT_EQ(picture.dc.GetPixel(10, 3), white); // level: exact pixels
    EXPECT_EQ(picture.dc.GetPixel(10, 4), black);
    // Starts behind the bend at 20 and stops before the end at 39, where less of a column may be
    // covered.
    for (int x = 21; x < 38; ++x) {
        int light = 0;
        for (int y = 0; y < 12; ++y)
            light += GetRValue(picture.dc.GetPixel(x, y));
        // The slope falls 6 in 19 columns, so a line of thickness 1 covers sqrt(1 + (6 / 19)²),
        // about 1.049 pixels of a column, and 255 * 1.049 is 267.
        EXPECT_NEAR(light, 267, 14) << x; // a slope is cut a little longer
    }
}
