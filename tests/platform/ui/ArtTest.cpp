/*
 * Declares icons as short path texts and a picture made of them, then draws them by number and
 * reads back pixels. The global objects make the numbers known before a test runs. Icons are drawn
 * in the text's colour, with named colours that depend on how dark the ground is.
 */
#include "platform/ui/Art.h"
#include "platform/ui/native/ControlParts.h"

#include <gtest/gtest.h>

namespace
{

enum { Line = 900001, Twice = 900002, Strip = 900003 };
const Icons icons {
    { Line, "M2 3h5; rise fill M9 9h2v2h-2z" },
    { Twice, "M1 1h9" },
};
const Pictures pictures { { Strip, { Line, Twice }, RGB(192, 192, 192) } };

struct Page
{
    explicit Page(COLORREF ground)
    {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateCompatibleBitmap(nullptr, 32, 32);
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, 32, 32, ground);
    }
    // Lets go of the bitmap while it still exists, as members are destroyed only after this body.
    ~Page() { dc.DeleteDC(); }
    CBitmap bitmap;
    CDC dc;
};

} // namespace

TEST(Art, IconsTakeTheTextsColourAndSuitTheGround)
{
    const COLORREF black = 0, white = RGB(255, 255, 255);
    for (const bool isDark : { true, false }) {
        Page page(isDark ? black : white);
        const COLORREF text = isDark ? RGB(200, 208, 218) : RGB(28, 39, 51);
        page.dc.SetTextColor(text);
        page.dc.DrawIcon(0, 0, Line);
        // The line from 2 with a length of 5 fills pixels 2 to 7 of row 3 and nothing beside them,
        // so no edge is blurred.
        EXPECT_EQ(page.dc.GetPixel(2, 3), text); // whole pixels
        EXPECT_EQ(page.dc.GetPixel(7, 3), text);
        EXPECT_EQ(page.dc.GetPixel(8, 3), isDark ? black : white);
        EXPECT_EQ(page.dc.GetPixel(4, 4), isDark ? black : white);
        EXPECT_EQ(page.dc.GetPixel(10, 10), isDark ? RGB(0xF0, 0x47, 0x4F) : RGB(0xD0, 0x20, 0x2A));

        page.dc.SelectObject(static_cast<const CFont*>(nullptr));
        page.dc.IntersectClipRect({ 0, 0, 32, 22 });
        // At 32 the drawing is twice as large and its square starts at 18. Row 21 is the last
        // inside the clip, so row 22 must stay bare.
        page.dc.DrawIcon(0, 0, Line, 32);
        EXPECT_NE(page.dc.GetPixel(20, 21), isDark ? black : white);
        page.dc.SelectClipRgn(nullptr);
        EXPECT_EQ(page.dc.GetPixel(20, 22), isDark ? black : white);
    }
}

TEST(Art, PicturesLoadByNumberAndUnknownOnesDoNot)
{
    CBitmap bitmap;
    ASSERT_TRUE(bitmap.LoadBitmap(Strip));
    // Two icons of 16 pixels side by side.
    EXPECT_EQ(bitmap.GetSize(), CSize(32, 16));
    EXPECT_FALSE(CBitmap().LoadBitmap(Line));

    Page page(RGB(1, 2, 3));
    page.dc.DrawIcon(0, 0, 999999);
    EXPECT_EQ(page.dc.GetPixel(8, 8), RGB(1, 2, 3));
}

TEST(Art, ImageListsTakeTheIconsOfAStripWithoutItsGround)
{
    CImageList list;
    ASSERT_TRUE(list.Create(Strip, 16, 1, RGB(192, 192, 192)));
    ASSERT_EQ(list.GetImageCount(), 2);
    const QColor ground(10, 20, 30), text(250, 240, 230);
    QImage page(16, 16, QImage::Format_RGB32);
    page.fill(ground);
    QPainter painter(&page);
    ImagesOf(&list)->Draw(painter, {}, 0, text);
    EXPECT_EQ(page.pixelColor(4, 3), text);
    // The strip's grey is taken as clear, so the page shows through.
    EXPECT_EQ(page.pixelColor(4, 5), ground);
}

TEST(Art, FaultsAreFound)
{
    EXPECT_TRUE(ArtProblems().empty());
    // Adds to the icons declared above, which is why 900002 now exists twice although this list
    // names it once.
    const Icons faulty { { Twice, "M1 1h9" }, { 900004, "nonsense" } };
    EXPECT_EQ(ArtProblems(), (std::vector<std::string> { "Icon 900002 is declared twice.", "Icon 900004 shows nothing." }));
}
