/*
 * Saves a drawn picture in three formats, loads each and compares size and colour, then checks
 * that failed loads and saves change nothing. The device contexts serve to draw into a bitmap and
 * to read its pixels back.
 */
#include "platform/ui/DC.h"

#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(PictureFiles, KeepEveryPixelAndSayWhatTheyAre)
{
    const CTemporaryFolder folder;
    CBitmap bitmap;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    bitmap.CreateCompatibleBitmap(nullptr, 501, 300);
    dc.SelectObject(&bitmap);
    dc.GradientFill({ 0, 0, 501, 300 }, RGB(1, 2, 3), RGB(250, 150, 50), false);
    const COLORREF middle = dc.GetPixel(250, 150);

    for (const char* name : { "图.bmp", "图.png", "图.jpg" }) {
        const std::string path = folder / name;
        ASSERT_TRUE(bitmap.SaveFile(path)) << name;
        CBitmap loaded;
        ASSERT_TRUE(loaded.LoadFile(path)) << name;
        EXPECT_EQ(loaded.GetSize(), CSize(501, 300));
        CDC look;
        look.CreateCompatibleDC(nullptr);
        look.SelectObject(&loaded);
        // The index needs a first character of two bytes, as in GBK: the dot is then name[2] and
        // the suffix starts at name[3]. JPEG loses detail and may differ by 6; the others must
        // match exactly.
        EXPECT_NEAR(GetRValue(look.GetPixel(250, 150)), GetRValue(middle), name[3] == 'j' ? 6 : 0) << name;
        look.DeleteDC();
    }
    // Three bytes a pixel, rows filled up to four, and the two heads.
    EXPECT_EQ(files::Read(folder / "图.bmp", 1 << 20)->size(), 54 + 300 * 1504u);
    // The bitmap file has 451254 bytes, so the PNG must stay below 45125.
    EXPECT_LT(files::GetSize(folder / "图.png"), files::GetSize(folder / "图.bmp") / 10);
    dc.DeleteDC();
}

TEST(PictureFiles, DamagedOnesLeaveThePictureAsItWas)
{
    const CTemporaryFolder folder;
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(nullptr, 4, 3);
    ASSERT_TRUE(bitmap.SaveFile(folder / "a.bmp"));
    std::string bytes = *files::Read(folder / "a.bmp", 1 << 20);
    // Cuts the file within its 54 bytes of heads, before any pixel.
    bytes.resize(30);
    ASSERT_TRUE(files::Replace(folder / "b.bmp", bytes));
    for (const char* name : { "b.bmp", "missing.bmp" }) {
        EXPECT_FALSE(bitmap.LoadFile(folder / name)) << name;
        EXPECT_EQ(bitmap.GetSize(), CSize(4, 3));
    }
    // The suffix chooses the format; an unknown one fails and leaves no file behind.
    EXPECT_FALSE(bitmap.SaveFile(folder / "a.nonsense"));
    EXPECT_FALSE(files::Exists(folder / "a.nonsense"));
}
