#include "platform/ui/DC.h"

#include "platform/ui/native/TextLines.h"

#include <gtest/gtest.h>

namespace
{

CFont MakeFont(int height, const char* face, int weight = 400)
{
    CFont font;
    font.CreateFont(height, weight, face);
    return font;
}

std::vector<std::string> Lines(const char* text, int width, std::uint32_t flags, int height = 1000)
{
    static const CFont font = MakeFont(12, "宋体");
    std::vector<std::string> result;
    for (const TextLines::Line& line : TextLines(text, *font.GetFace(), { width, height }, flags).lines)
        result.push_back(line.text);
    return result;
}

struct Page
{
    Page()
    {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateCompatibleBitmap(nullptr, 200, 100);
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, 200, 100, RGB(255, 255, 255));
        dc.SetBkMode(TRANSPARENT);
    }
    ~Page() { dc.DeleteDC(); }

    CRect Inked() const // what is no longer white
    {
        CRect all;
        for (int y = 0; y < 100; ++y) {
            for (int x = 0; x < 200; ++x) {
                if (dc.GetPixel(x, y) != RGB(255, 255, 255))
                    all.UnionRect(all, CRect(x, y, x + 1, y + 1));
            }
        }
        return all;
    }

    CBitmap bitmap;
    CDC dc;
};

} // namespace

TEST(Text, ByteColumnsLineUp)
{
    const struct
    {
        const char* face;
        int height;
        const char* text;
        int width;
    } cases[] = {
        { "宋体", 12, "中", 12 }, { "宋体", 12, "8", 6 }, { "宋体", 12, "中国平安 601318", 90 }, { "宋体", -14, "中a", 21 },
        { "System", 16, "总股本:", 56 }, { "楷体_GB2312", 12, "i", 6 }, { "宋体", 12, "", 0 },
    };
    for (const auto& one : cases) {
        Page page;
        const CFont font = MakeFont(one.height, one.face);
        page.dc.SelectObject(&font);
        EXPECT_EQ(page.dc.GetTextExtent(one.text), CSize(one.width, std::abs(one.height))) << one.face << " " << one.height;
    }
}

TEST(Text, TheFontsOfAPageShareOneFace)
{
    const struct
    {
        const char* face;
        int height;
        int digit;
    } cases[] = { { "Arial", 15, 7 }, { "Arial", 14, 6 }, { "Tahoma", -16, 8 } };
    for (const auto& one : cases) {
        const CFont font = MakeFont(one.height, one.face);
        Page page;
        page.dc.SelectObject(&font);
        EXPECT_EQ(page.dc.GetTextExtent("1.0万"), CSize(5 * one.digit, std::abs(one.height))) << one.face << " " << one.height;
    }
}

TEST(Text, ProportionalFontsHaveEvenDigitsAndTheHeightAskedFor)
{
    for (const char* face : { "Liberation Sans", "DejaVu Sans" }) {
        for (const int height : { 11, 14, 20 }) {
            const CFont font = MakeFont(height, face, 700);
            Page page;
            page.dc.SelectObject(&font);
            const CSize size = page.dc.GetTextExtent("1111111111");
            EXPECT_EQ(page.dc.GetTextExtent("0123456789"), size) << face;
            EXPECT_EQ(size.cy, height) << face;
            EXPECT_LT(page.dc.GetTextExtent("iii").cx, page.dc.GetTextExtent("mmm").cx) << face;
        }
    }
}

TEST(Text, IsPartedIntoLinesByWholeCharacters)
{
    using Result = std::vector<std::string>;
    const struct
    {
        const char* text;
        int width;
        std::uint32_t flags;
        Result lines;
    } cases[] = {
        { "一\r\n二\n三", 100, 0, { "一", "二", "三" } },
        { "一\r\n二", 100, DT_SINGLELINE, { "一二" } },
        { "沪深三百指数", 40, DT_WORDBREAK, { "沪深三", "百指数" } },
        { "沪深,指数", 26, DT_WORDBREAK, { "沪", "深,", "指数" } }, // a comma never begins a line
        { "one two three", 48, DT_WORDBREAK, { "one two", "three" } },
        { "abcdefghij", 36, DT_WORDBREAK, { "abcdefghij" } },
        { "abcdefghij", 36, DT_WORDBREAK | DT_EDITCONTROL, { "abcdef", "ghij" } },
        { "中国平安保险", 50, DT_END_ELLIPSIS, { "中国..." } },
        { "誠誠誠誠誠", 45, DT_END_ELLIPSIS, { "誠誠..." } }, // the second byte of each is a backslash
        { "C:\\誠信\\行情.txt", 84, DT_PATH_ELLIPSIS, { "C:...\\行情.txt" } },
        { "abc", 12, DT_END_ELLIPSIS, { "a..." } },
        { "文件(&F)", 100, 0, { "文件(F)" } },
        { "文件(&F)", 100, DT_NOPREFIX, { "文件(&F)" } },
        { "A&&B", 100, 0, { "A&B" } },
        { "a\tb", 200, DT_EXPANDTABS, { "a       b" } },
        { "沪深三百指数", 26, DT_WORDBREAK | DT_END_ELLIPSIS, { "沪深", "三..." } },
    };
    for (const auto& one : cases)
        EXPECT_EQ(Lines(one.text, one.width, one.flags, one.flags & DT_WORDBREAK && one.flags & DT_END_ELLIPSIS ? 24 : 1000), one.lines)
            << one.text;
}

TEST(Text, StandsWhereTheFlagsSay)
{
    const CRect room(20, 20, 120, 80);
    const struct
    {
        std::uint32_t flags;
        CRect place; // of the cell
    } cases[] = {
        { DT_LEFT, { 20, 20, 44, 32 } },
        { DT_CENTER | DT_VCENTER | DT_SINGLELINE, { 58, 44, 82, 56 } },
        { DT_RIGHT | DT_BOTTOM | DT_SINGLELINE, { 96, 68, 120, 80 } },
        { DT_VCENTER, { 20, 20, 44, 32 } }, // only single lines can stand in the middle
    };
    for (const auto& one : cases) {
        Page page;
        EXPECT_EQ(page.dc.DrawText("国国", room, one.flags), 12);
        const CRect inked = page.Inked();
        EXPECT_TRUE(CRect().IntersectRect(inked, one.place) && inked.left >= one.place.left && inked.right <= one.place.right
            && inked.top >= one.place.top && inked.bottom <= one.place.bottom)
            << std::hex << one.flags << std::dec << ": " << inked.left << " " << inked.top << " " << inked.right << " " << inked.bottom;
        EXPECT_GE(inked.Width(), 20);
    }
}

TEST(Text, MeasuringDrawsNothingAndClippingHolds)
{
    Page page;
    CRect rect(10, 10, 47, 12);
    EXPECT_EQ(page.dc.DrawText("沪深三百指数", &rect, DT_WORDBREAK | DT_CALCRECT), 24);
    EXPECT_EQ(rect, CRect(10, 10, 46, 34));
    EXPECT_TRUE(page.Inked().IsRectEmpty());

    page.dc.DrawText("国国国国", { 10, 10, 29, 16 }, DT_SINGLELINE);
    EXPECT_LE(page.Inked().right, 29);
    EXPECT_LE(page.Inked().bottom, 16);
    page.dc.DrawText("国国国国", { 10, 10, 29, 16 }, DT_SINGLELINE | DT_NOCLIP);
    EXPECT_GT(page.Inked().right, 50);
}

TEST(Text, OpaqueTextCoversItsCellAndAlignmentCountsFromTheRightPoint)
{
    Page page;
    page.dc.SetBkMode(OPAQUE);
    page.dc.SetBkColor(RGB(0, 0, 255));
    page.dc.SetTextAlign(TA_RIGHT | TA_BOTTOM);
    page.dc.TextOut(100, 50, "ab中");
    EXPECT_EQ(page.Inked(), CRect(76, 38, 100, 50));
    page.dc.SetTextAlign(TA_CENTER);
    page.dc.TextOut(100, 60, "ab");
    EXPECT_EQ(page.Inked(), CRect(76, 38, 106, 72));
}

TEST(Text, SlantingLabelsStayTogether)
{
    LOGFONT look;
    look.lfEscapement = 300;
    CFont font;
    font.CreateFontIndirect(look);
    Page page;
    page.dc.SelectObject(&font);
    page.dc.TextOut(40, 70, "净资产收益率");
    // 72 pixels at 30 degrees.
    const CRect inked = page.Inked();
    EXPECT_NEAR(inked.Width(), 70, 8);
    EXPECT_NEAR(inked.Height(), 46, 8);
}
