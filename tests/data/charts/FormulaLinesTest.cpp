/*
 * Checks how CFormulaLines turns arrays of values into pixels. The fixture keeps six blocks of
 * nine floats and one more float for the command. A test fills blocks with Set and calls Draw,
 * which clears the plot and paints it anew, then counts with Ink the pixels that no longer have
 * the background's colour. Most expectations are a pair of rectangles, one that must hold ink and
 * one that must stay empty. Scheme, settings and user folder are global, so the fixture sets them
 * before each test.
 */
#include "data/charts/FormulaLines.h"

#include "data/controls/GdiKit.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int bars = 9, size = 100;
constexpr COLORREF own = RGB(10, 200, 250), first = RGB(200, 40, 40), second = RGB(40, 40, 200);

// A plot of 100 x 100 pixels: bar i stands at 10 (i + 1), a value as many pixels above the bottom.
class FormulaLines : public testing::Test
{
protected:
    FormulaLines()
    {
        UseColorScheme(BuiltInSchemes[0]);
        g_settings = {};
        dc.CreateCompatibleDC(nullptr);
        picture.CreateCompatibleBitmap(&dc, size, size);
        dc.SelectObject(&picture);
        // Two names padded with zero bytes. Text 0 is ABC; the next one would lead out of the
        // folder, and the picture case below asks for number 1.
        files::Replace(g_strUserPath + "PriText.dat", std::string("ABC") + std::string(248, '\0') + "..\\secret" + std::string(241, '\0'));
    }
    // The body of a destructor runs before the members go, so the old path is back before the
    // temporary folder is destroyed.
    ~FormulaLines() override { g_strUserPath = m_userBefore; }

    // Gives all nine bars of a block the same value. Block b starts at index 9 b, so block 2 fills
    // 18 to 26.
    void Set(int block, float value)
    {
        for (int i = 0; i < bars; ++i)
            values[static_cast<size_t>(block * bars + i)] = value;
    }
    void Set(int block, int bar, float value) { values[static_cast<size_t>(block * bars + bar)] = value; }

    void Draw(int style, int command = 0, int width = 1, int widestHalf = 100)
    {
        dc.FillSolidRect(0, 0, size, size, g_scheme[SchemeBackground]);
        // The command stands behind the six blocks, at index 54. With 0 it is the style that
        // decides what is drawn.
        values[6 * bars] = static_cast<float>(command);
        CFormulaLines lines(&dc,
            { .rect = { 0, 0, size, size },
                .x = x,
                .step = 10,
                .body = 7,
                .y = { ValueMap::Linear, 0, 1, size, -1 },
                .widestCurve = 8,
                .widestHalf = widestHalf,
                .text = { 0, 0 },
                .number = { 2, 0 } });
        lines.Draw({ .style = style, .width = width }, { values.data(), bars, 0, own, width });
    }
    // Right and bottom are exclusive: { 30, 60, 31, 99 } is column 30 alone, in rows 60 to 98.
    int Ink(const CRect& where) const
    {
        int count = 0;
        for (int y = where.top; y < where.bottom; ++y)
            for (int column = where.left; column < where.right; ++column)
                count += dc.GetPixel(column, y) != g_scheme[SchemeBackground];
        return count;
    }

    CTemporaryFolder folder;
    // Needs the folder, which is declared above and so exists already. The constructor's body then
    // writes its file under the new path.
    std::string m_userBefore = std::exchange(g_strUserPath, folder.Path());
    std::vector<int> x { 10, 20, 30, 40, 50, 60, 70, 80, 90 };
    std::vector<float> values = std::vector<float>(6 * bars + 1, NoValue);
    // Declared before the context, so that it outlives the context it is selected into.
    CBitmap picture;
    CDC dc;
};

constexpr CRect all { 0, 0, size, size };

} // namespace

TEST_F(FormulaLines, EachStyleDrawsItsValuesAndLeavesOutMissingOnes)
{
    struct Case
    {
        int style;
        CRect drawn, empty;
    };
    // Bars 1 and 2 hold 50, so they stand in columns 20 and 30 at row 50. A curve has ink between
    // the two and none behind the second; a stick runs down from row 50 and leaves column 31
    // blank. A volume stick is as wide as the body of 7, so its left edge is 30 - 3 = 27.
    for (const Case& one :
        { Case { CurveLine, { 22, 48, 28, 53 }, { 32, 0, 38, 100 } }, { DottedCurve, { 20, 48, 31, 53 }, { 42, 0, 100, 100 } },
            { Sticks, { 30, 60, 31, 99 }, { 31, 60, 40, 99 } }, { CurveWithSticks, { 30, 60, 31, 99 }, { 31, 60, 40, 99 } },
            { ColorSticks, { 30, 60, 31, 99 }, { 31, 60, 40, 99 } }, { VolumeSticks, { 27, 60, 28, 99 }, { 34, 0, 100, 99 } },
            { CircleDots, { 27, 47, 34, 54 }, { 30, 60, 31, 99 } }, { CrossDots, { 27, 47, 28, 48 }, { 28, 47, 29, 48 } },
            { FilledDots, { 30, 50, 31, 51 }, { 31, 50, 39, 51 } }, { NoLine, {}, all }, { TitleOnly, {}, all } }) {
        Set(0, NoValue);
        Set(0, 1, 50);
        Set(0, 2, 50);
        Draw(one.style);
        // An empty rectangle for drawn means that the case has no ink to look for.
        EXPECT_TRUE(one.drawn.IsRectEmpty() || Ink(one.drawn) > 0) << one.style;
        EXPECT_EQ(Ink(one.empty), 0) << one.style;
    }
    Draw(CurveLine, 0, 0); // without a width there is no curve
    EXPECT_EQ(Ink(all), 0);
    // Takes the even bars, bar 2 among them, so that bar 1 alone keeps its 50.
    for (int i = 0; i < bars; i += 2)
        Set(0, i, NoValue);
    Draw(CurveLine); // a single value has nothing to be joined with
    EXPECT_EQ(Ink({ 0, 0, size, size }), 0);
}

TEST_F(FormulaLines, EachCommandDrawsWhereItsArgumentsSay)
{
    struct Case
    {
        const char* what;
        int command;
        std::vector<std::pair<int, float>> blocks;
        CRect drawn, empty;
    };
    // Colours travel in the blocks as floats. Their 24 bits fit into a float without loss.
    const float red = static_cast<float>(first), blue = static_cast<float>(second);
    // Each block is one argument with the same value for all bars, so figures tied to a bar repeat
    // every ten pixels and many rectangles look at bar 2 in column 30. A high of 80 and a low of
    // 10 give rows 20 to 90; a stick from 20 to 50 gives rows 50 to 80. The box counts in
    // thousandths of the plot: 100 to 500 is column 10 to 50.
    const Case cases[] = {
        { "bars: high, open, low, close", 1, { { 0, 80 }, { 1, 20 }, { 2, 10 }, { 3, 60 } }, { 30, 20, 31, 90 }, { 28, 45, 30, 75 } },
        { "a stick as thin as can be", 2, { { 0, 1 }, { 1, 20 }, { 2, 50 }, { 3, 0 }, { 4, 0 } }, { 30, 50, 31, 81 }, { 31, 50, 40, 81 } },
        { "one as wide as the bar", 2, { { 0, 1 }, { 1, 20 }, { 2, 50 }, { 3, -1 }, { 4, 0 } }, { 27, 50, 34, 81 }, { 34, 50, 37, 81 } },
        { "a hollow one", 2, { { 0, 1 }, { 1, 20 }, { 2, 50 }, { 3, -1 }, { 4, 1 } }, { 27, 50, 28, 81 }, { 28, 52, 33, 79 } },
        { "no stick without its condition", 2, { { 0, 0 }, { 1, 20 }, { 2, 50 } }, {}, all },
        { "an icon", 3, { { 0, 1 }, { 1, 50 }, { 2, 43 } }, { 23, 41, 39, 57 }, { 0, 60, 100, 100 } },
        { "no icon 42", 3, { { 0, 1 }, { 1, 50 }, { 2, 42 } }, {}, all },
        { "the first text", 4, { { 0, 1 }, { 1, 50 }, { 2, 0 } }, { 30, 50, 50, 66 }, { 0, 0, 100, 50 } },
        { "no text beyond the file", 4, { { 0, 1 }, { 1, 50 }, { 2, 2 } }, {}, all },
        { "no text before it", 4, { { 0, 1 }, { 1, 50 }, { 2, -3 } }, {}, all },
        { "the first curve above", 5, { { 0, 60 }, { 1, red }, { 2, 30 }, { 3, blue } }, { 40, 45, 50, 65 }, { 0, 75, 100, 100 } },
        { "a number", 6, { { 0, 1 }, { 1, 50 }, { 2, 7 } }, { 32, 50, 41, 66 }, { 0, 0, 100, 50 } },
        { "a text at the bottom", 7, { { 0, 1 }, { 1, 0.5f }, { 2, 1 }, { 3, 0 }, { 4, 0 } }, { 50, 85, 80, 100 }, { 0, 0, 100, 84 } },
        { "a number that ends in the middle", 8, { { 0, 1 }, { 1, 0.5f }, { 2, 0 }, { 3, 1 }, { 4, 12 } }, { 30, 0, 51, 16 }, { 52, 0, 100, 100 } },
        { "no picture outside of its folder", 9, { { 0, 1 }, { 1, 50 }, { 2, 1 } }, {}, all },
        { "the ground", 10, { { 0, 1 }, { 1, red }, { 2, red }, { 3, 0 } }, { 1, 1, 99, 99 }, {} },
        { "no ground without its condition", 10, { { 0, 0 }, { 1, red }, { 2, red } }, {}, all },
        { "no ground without colours and picture", 10, { { 0, 1 }, { 1, 0 }, { 2, 0 } }, {}, all },
        { "a box in thousandths", 11, { { 0, 100 }, { 1, 200 }, { 2, 500 }, { 3, 600 }, { 4, red } }, { 11, 21, 49, 59 }, { 52, 0, 100, 100 } },
    };
    for (const Case& one : cases) {
        // Arguments that a case doesn't name are NoValue and not what the case before left there.
        std::ranges::fill(values, NoValue);
        for (const auto& [block, value] : one.blocks)
            Set(block, value);
        Draw(CurveLine, one.command);
        EXPECT_TRUE(one.drawn.IsRectEmpty() || Ink(one.drawn) > 0) << one.what;
        EXPECT_EQ(Ink(one.empty), 0) << one.what;
    }
}

TEST_F(FormulaLines, BetweenMinutesOnlyAWholeWidthHasRoom)
{
    Set(0, 1);
    Set(1, 20);
    Set(2, 50);
    // Row 60 crosses the stick, so the ink there is its width. widest limits each half: with 1
    // even a factor of 8 gives 1 + 2 * 1 = 3 pixels, with 0 only the middle one is left. A factor
    // of -1, as wide as the bar, finds no room here and gives one pixel.
    for (const auto& [factor, widest, drawn] :
        { std::tuple(0.5f, 1, 1), { 1.0f, 1, 3 }, { 8.0f, 1, 3 }, { 1.0f, 0, 1 }, { -1.0f, 1, 1 } }) {
        Set(3, factor);
        Draw(CurveLine, StickCommand, 1, widest);
        EXPECT_EQ(Ink({ 15, 60, 25, 61 }), drawn) << factor << " " << widest;
    }
}

// Where the curves cross the colours change; equal ones don't cross.
TEST_F(FormulaLines, ABandHasTwoColours)
{
    Set(1, static_cast<float>(first));
    Set(3, static_cast<float>(second));
    for (int i = 0; i < bars; ++i) {
        // Bars 0 to 3 have the first curve on top, 70 over 30, so (20, 50) lies in the first
        // colour. From bar 4 on it is 20 under 60, which are rows 40 to 80, and (70, 60) has the
        // second.
        Set(0, i, i < 4 ? 70.0f : 20.0f);
        Set(2, i, i < 4 ? 30.0f : 60.0f);
    }
    Draw(CurveLine, 5);
    EXPECT_EQ(dc.GetPixel(20, 50), first);
    EXPECT_EQ(dc.GetPixel(70, 60), second);
}
