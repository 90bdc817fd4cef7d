/*
 * Draws a small three-colour picture, converts it to bitmap files at 1, 4, 8 and 24 bits per
 * pixel, then loads each one back to check its pixels.
 */
#include "platform/ui/DC.h"
#include "platform/ui/Dib.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(Dib, GivesFilesThatShowThePictureAtEachDepth)
{
    constexpr COLORREF blue = RGB(0, 0, 200), red = RGB(250, 0, 0), darkRed = RGB(200, 10, 10);
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(nullptr, 11, 3);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&bitmap);
    dc.FillSolidRect(CRect(0, 0, 11, 3), blue);
    dc.FillSolidRect(CRect(0, 0, 3, 1), red);
    // A single pixel, against 3 red and 29 blue ones, so a two-colour palette has to drop this
    // colour.
    dc.FillSolidRect(CRect(10, 2, 11, 3), darkRed);

    struct Case
    {
        int bitCount;
        size_t fileSize;
        COLORREF rarest;
    };
    const CTemporaryFolder folder;
    // Each size is 54 header bytes, 4 per palette entry and three rows padded to multiples of 4
    // bytes: 11 pixels at 4 bits take 6 bytes, stored as 8.
    for (const auto& [bitCount, fileSize, rarest] : { Case { 1, 54 + 8 + 3 * 4, red }, Case { 4, 54 + 64 + 3 * 8, darkRed },
             Case { 8, 54 + 1024 + 3 * 12, darkRed }, Case { 24, 54 + 3 * 36, darkRed } }) {
        SCOPED_TRACE(bitCount);
        const std::string file = GetDIBits(bitmap, bitCount).value().ToBitmapFile();
        EXPECT_EQ(file.size(), fileSize);
        files::Replace(folder / "a.bmp", file);
        CBitmap read;
        ASSERT_TRUE(read.LoadFile(folder / "a.bmp"));
        CDC shown;
        shown.CreateCompatibleDC(nullptr);
        shown.SelectObject(&read);
        EXPECT_EQ(shown.GetPixel(2, 0), red);
        EXPECT_EQ(shown.GetPixel(3, 0), blue);
        EXPECT_EQ(shown.GetPixel(2, 2), blue);
        // At 1 bit the dark red pixel must come back as red, not blue.
        EXPECT_EQ(shown.GetPixel(10, 2), rarest);
    }
    // An unsupported depth or an empty bitmap must give no result.
    EXPECT_FALSE(GetDIBits(bitmap, 16));
    EXPECT_FALSE(GetDIBits(CBitmap(), 24));
    EXPECT_EQ(GetScreenBitCount(), 24);
}
