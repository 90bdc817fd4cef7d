/*
 * Checks the shared pens, brushes and text routines of g_GdiKit, the legibility of the built-in
 * colour schemes and the colour arithmetic of CPaintHelper. The drawing tests use a Paper, a small
 * picture that tells the rectangle in which anything was painted, so that edges can be compared to
 * the pixel. The scheme tests need no picture; they compute contrasts for pairs of text and
 * ground. UseColorScheme rebuilds the global kit and theme, so a test that changes the scheme goes
 * back to the first one.
 */
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Legible.h"
#include "platform/ui/Theme.h"
#include "tests/Contrast.h"
#include "tests/data/controls/Host.h"

namespace
{

constexpr COLORREF ground = RGB(1, 2, 3);

// A picture to draw on, and where it was drawn.
class Paper : public CDC
{
public:
    Paper()
    {
        CreateCompatibleDC(nullptr);
        m_bitmap.CreateCompatibleBitmap(this, size, size);
        SelectObject(&m_bitmap);
        // Without this, the ground behind letters would be painted too and count as drawn.
        SetBkMode(TRANSPARENT);
        Clear();
    }
    ~Paper() override { DeleteDC(); }
    void Clear() { FillSolidRect(0, 0, size, size, ground); }
    // Grows the rectangle by each pixel that differs from the ground. It stays null when nothing
    // was painted, which the line test relies on.
    CRect Drawn() const
    {
        CRect all;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x)
                if (GetPixel(x, y) != ground)
                    all.UnionRect(all, { x, y, x + 1, y + 1 });
        return all;
    }

private:
    static constexpr int size = 100;
    CBitmap m_bitmap;
};

} // namespace

TEST(Kit, BoxesAreFilledFromLeftToRightInclusive)
{
    Paper paper;
    // The right edge belongs to the box, the bottom doesn't: 10 to 20 fills columns 10 to 20. A
    // box one pixel wide fills just its right column, 11; one that ends left of its start still
    // gets column 10, and one without height gets one row.
    const struct { CRect box; CRect drawn; } cases[] = {
        { { 10, 10, 20, 30 }, { 10, 10, 21, 30 } }, { { 10, 10, 12, 30 }, { 10, 10, 13, 30 } },
        { { 10, 10, 11, 30 }, { 11, 10, 12, 30 } }, { { 10, 10, 9, 30 }, { 10, 10, 11, 30 } }, { { 10, 10, 20, 10 }, { 10, 10, 21, 11 } },
    };
    for (const auto& one : cases)
        for (const int brush : { static_cast<int>(RiseBrush), static_cast<int>(AxisBrush), static_cast<int>(PaletteBrush) }) {
            paper.Clear();
            g_GdiKit.FillBoxRect(&paper, one.box, brush);
            EXPECT_EQ(paper.Drawn(), one.drawn) << one.box.right << " brush " << brush;
            EXPECT_EQ(paper.GetPixel(one.drawn.left, one.drawn.top), g_GdiKit.brushes[static_cast<size_t>(brush)].m_color);
        }
}

TEST(Kit, LinesEndAtTheirRectangleAndGoWhenDrawnTwice)
{
    Paper paper;
    // The clip is 20 to 80 with its far edge left out. The line of two million pixels is cut to
    // the same limits, those that pass outside draw nothing, and the short one from 30 to 40
    // leaves out its last point.
    const struct { CPoint from, to; CRect drawn; } cases[] = {
        { { 0, 50 }, { 99, 50 }, { 20, 50, 80, 51 } }, { { 50, -1000000 }, { 50, 1000000 }, { 50, 20, 51, 80 } },
        { { 0, 10 }, { 99, 10 }, {} }, { { 0, 0 }, { 10, 90 }, {} }, { { 30, 30 }, { 40, 30 }, { 30, 30, 40, 31 } },
    };
    for (const auto& one : cases)
        for (const int mode : { R2_COPYPEN, R2_XORPEN }) {
            paper.Clear();
            const auto draw = [&] {
                return g_GdiKit.DrawClippedLine(&paper, one.from.x, one.from.y, one.to.x, one.to.y, 20, 20, 80, 80, RGB(200, 100, 0), mode);
            };
            // The return value tells whether any of the line was inside.
            EXPECT_EQ(draw(), !one.drawn.IsRectNull());
            EXPECT_EQ(paper.Drawn(), one.drawn);
            // A second drawing in XOR mode restores each pixel, which is how a moving line is
            // taken away without repainting.
            if (mode == R2_XORPEN)
                draw();
            EXPECT_TRUE(mode == R2_COPYPEN || paper.Drawn().IsRectNull());
        }
}

TEST(Kit, FiguresStandAtTheRightAndKeepTheirSigns)
{
    Paper paper;
    const CFont* before = g_GdiKit.SelectFont(&paper, SmallFont); // 6 pixels a letter
    const auto letters = [](CSize size) { return size.cx / 6.0; };
    // The padding that the format adds isn't counted, so 12.5 measures four letters. The blanks in
    // the argument below do count.
    EXPECT_EQ(letters(g_GdiKit.TextOutFormattedRight(&paper, 0, 0, 0, 90, "%8s  ", "12.5")), 4);
    EXPECT_EQ(letters(g_GdiKit.TextOutFormattedRight(&paper, 0, 0, 0, 90, "%s", "--  ")), 4);
    // The seven characters are taken as they are: the percent signs don't make it a format.
    EXPECT_EQ(letters(g_GdiKit.DrawTextBox(&paper, 0, 0, 90, 20, "100%d%s", 6)), 7);

    // From 100 on a percentage has one decimal less. A value that rounds to zero gets no sign, and
    // 9 decimals fall back to two.
    const struct { float value; int decimals, decoration; const char* shown; } numbers[] = {
        { 123.456f, 2, 1, "123.5%" }, { 12.345f, 2, 1, "12.35%" }, { 0.00005f, 2, 2, "0.00" }, { 1.5f, 3, 2, "+1.500" }, { 7, 0, 0, "7" }, { 7, 9, 0, "7.00" },
    };
    for (const auto& one : numbers) {
        paper.Clear();
        // Compares the width only, six pixels a letter, so a wrong digit of the same length would
        // pass.
        EXPECT_EQ(letters(g_GdiKit.TextOutNumber(&paper, 0, 40, RGB(255, 255, 255), one.value, one.decimals, 90, one.decoration)),
            std::strlen(one.shown))
            << one.shown;
        // The last letter must lie in the six pixels before the right edge at 90.
        EXPECT_GE(paper.Drawn().right, 84);
        EXPECT_LE(paper.Drawn().right, 90);
    }
    const struct
    {
        float value;
        int word;
    } prices[] = { { 10.001f, SchemeRise }, { 10.0002f, SchemeLevel }, { 9.999f, SchemeFall } };
    // The colour follows the value and not the shown text: 10.001 and 10 both read 10.00, yet one
    // is a rise. A difference of 0.0002 still counts as level.
    for (const auto& [value, word] : prices) {
        g_GdiKit.TextOutPriceColored(&paper, 0, 0, value, 10, 2, 50);
        EXPECT_EQ(paper.GetTextColor(), g_scheme[word]);
    }
    g_GdiKit.RestoreFont(&paper, before);
}

TEST(Kit, FollowsTheSchemeAndTheSettings)
{
    Paper paper;
    // Set before the scheme is used, because the pens get their widths then. The thin pen keeps
    // its one pixel.
    g_settings.boldKlines = true;
    UseColorScheme(BuiltInSchemes[1]);
    EXPECT_FALSE(GetTheme().isDark);
    EXPECT_EQ(g_GdiKit.pens[RisePen].m_width, 2);
    EXPECT_EQ(g_GdiKit.pens[ThinRisePen].m_width, 1);
    EXPECT_EQ(g_GdiKit.pens[VolumePen].m_color, BuiltInSchemes[1][SchemeVolume]);
    EXPECT_EQ(g_GdiKit.brushes[ShadedBrush].m_color, RGB(237, 237, 237));
    g_settings.boldKlines = false;
    UseColorScheme(BuiltInSchemes[0]);
    EXPECT_TRUE(GetTheme().isDark);
    EXPECT_EQ(g_GdiKit.pens[RisePen].m_width, 1);
    // KitPens is no pen of the kit, and such an index selects nothing.
    EXPECT_EQ(g_GdiKit.SelectPen(&paper, KitPens), nullptr);
}

TEST(Schemes, TextsCanBeReadOnTheirGround)
{
    const struct { int ground; std::vector<int> texts; } grounds[] = {
        { SchemeBackground, { SchemeAxisText, SchemeRise, SchemeLevel, SchemeFall, SchemeTitle, SchemeText, SchemeOutput1, 13, 14, 15, 16, 17, SchemeVolume } },
        { SchemeGridBackground, { SchemeGridHeader, SchemeSortMark, SchemeGridRise, SchemeGridFall, SchemeGridLevel, SchemeGridName, SchemeGridVolume, SchemeGridValue } },
        { SchemeHighlight, { SchemeText, SchemeLevel, SchemeTitle } },
        { SchemeInfoBackground, { SchemeInfoText } },
        { SchemeTreeBackground, { SchemeTreeText } },
    };
    for (const ColorScheme& scheme : BuiltInSchemes)
        for (const auto& [ground, texts] : grounds)
            for (const int text : texts) {
                // A dimmed text must stay readable and still look dimmer: with a live contrast of
                // 6 the dim one may lie between 3 and 5.1.
                const double live = Contrast(scheme[text], scheme[ground]);
                const double dim = Contrast(MakeDim(scheme[text], scheme[ground]), scheme[ground]);
                const std::string where = text::Format("word %d on %d%s", text, ground, &scheme == BuiltInSchemes ? ", dark" : ", light");
                EXPECT_GE(live, 4.5) << where;
                EXPECT_GE(dim, 3) << where;
                EXPECT_LE(dim, 0.85 * live) << where;
            }
}

TEST(Schemes, ADrawnLineIsNotTakenForAnAverage)
{
    for (const ColorScheme& scheme : BuiltInSchemes) {
        const COLORREF drawn = scheme[SchemeDrawing];
        for (int word = SchemeOutput1; word < SchemeVolume; ++word) {
            const COLORREF average = scheme[word];
            // Adds up the differences of the three channels. RGB(200, 40, 40) and RGB(40, 40, 200)
            // are 160 + 0 + 160 = 320 apart.
            EXPECT_GE(std::abs(GetRValue(drawn) - GetRValue(average)) + std::abs(GetGValue(drawn) - GetGValue(average))
                    + std::abs(GetBValue(drawn) - GetBValue(average)),
                100)
                << "word " << word << (&scheme == BuiltInSchemes ? ", dark" : ", light");
        }
    }
}

// The worst case is a price that falls and still stands above yesterday's, or the other way round.
TEST(Schemes, PricesCanBeReadOnSelectedRowsAndWhileTheirCellFlashes)
{
    for (const ColorScheme& scheme : BuiltInSchemes) {
        for (const int flash : { SchemeGridRise, SchemeGridFall }) {
            // Eight stages of a flash, mixed with the ground of a selected row.
            for (int share = 0; share <= 28; share += 4) {
                const COLORREF ground = CPaintHelper::MixColors(scheme[flash], share, scheme[SchemeHighlight]);
                for (const int word :
                    { SchemeGridRise, SchemeGridFall, SchemeGridLevel, SchemeGridName, SchemeGridVolume, SchemeAxisText }) {
                    const COLORREF text = MakeLegible(scheme[word], ground);
                    EXPECT_GE(Contrast(text, ground), 4.5) << "word " << word << " on " << std::hex << ground;
                    // A colour with a contrast of 4.7 or more must come back unchanged. Between
                    // 4.5 and 4.7 either answer is accepted, which leaves room for rounding.
                    EXPECT_TRUE(Contrast(scheme[word], ground) < 4.7 || text == scheme[word]) << "it was legible";
                }
            }
        }
    }
}

TEST(PaintHelper, MixesColorsAndReadsTheSkin)
{
    EXPECT_EQ(CPaintHelper::MixColors(0xFFFFFF, 50, 0xFFFFFF), 0xFFFFFFu);
    // Each channel stops at its limit instead of running over into the next one.
    EXPECT_EQ(CPaintHelper::LightenColor(255, 0x123456), 0xFFFFFFu);
    EXPECT_EQ(CPaintHelper::DarkenColor(255, 0x123456), 0u);
    EXPECT_EQ(CPaintHelper::LightenColor(18, 0), RGB(18, 18, 18));
    const struct
    {
        const char* key;
        const char* value;
    } values[] = { { "A", "0x10" }, { "B_3", "255" }, { "C", "" }, { "D", "last" } };
    // A key is followed by an equals sign or a blank. Blanks behind the value are dropped, the
    // last line needs no line break, and a missing key gives an empty text.
    for (const auto& [key, value] : values)
        EXPECT_EQ(CPaintHelper::FindKeyValue("A=0x10\r\nB_3 255 \r\nD=last", key), value);
    // This name gets its colour from the current theme, so it changes with the scheme; an unknown
    // name gives 0.
    EXPECT_EQ(CPaintHelper::GetHtmlResourceValue("IDR_COLOR", "Tree_MyScrollBar", 3), GetTheme().strongLine);
    EXPECT_EQ(CPaintHelper::GetHtmlResourceValue("IDR_COLOR", "Nothing"), 0u);
}
