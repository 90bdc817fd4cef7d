#include "platform/ui/Animation.h"

#include "platform/ui/DC.h"

#include <gtest/gtest.h>

namespace
{

// Red over all of 4 x 2 pixels, without delay, cleared afterwards; then blue on the right half, a quarter of a second.
constexpr unsigned char Gif[] = {
    'G', 'I', 'F', '8', '9', 'a', 4, 0, 2, 0, 0xF0, 0, 0, 0xFF, 0, 0, 0, 0, 0,                                      // red, black
    0x21, 0xF9, 4, 8, 0, 0, 0, 0, 0x2C, 0, 0, 0, 0, 4, 0, 2, 0, 0, 2, 3, 0x84, 0x6F, 5, 0,                           //
    0x21, 0xF9, 4, 8, 25, 0, 0, 0, 0x2C, 2, 0, 0, 0, 2, 0, 2, 0, 0x80, 0, 0, 0xFF, 0, 0, 0, 2, 2, 0x84, 0x51, 0, ';', // blue, black
};
const std::string_view Bytes(reinterpret_cast<const char*>(Gif), sizeof Gif);

COLORREF PixelOf(AnimationFrame& frame, int x, int y)
{
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&frame.picture);
    const COLORREF color = dc.GetPixel(x, y);
    dc.DeleteDC();
    return color;
}

} // namespace

TEST(Animation, FramesStandOverTheGroundForTheirOwnTime)
{
    const COLORREF ground = RGB(1, 2, 3);
    std::vector<AnimationFrame> frames = LoadAnimation(Bytes, ground);
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].hundredths, 0);
    EXPECT_EQ(frames[1].hundredths, 25);
    EXPECT_EQ(frames[1].picture.GetSize(), CSize(4, 2));
    EXPECT_EQ(PixelOf(frames[0], 0, 0), RGB(255, 0, 0));
    EXPECT_EQ(PixelOf(frames[1], 0, 0), ground);
    EXPECT_EQ(PixelOf(frames[1], 3, 1), RGB(0, 0, 255));
}

TEST(Animation, DamagedFilesEndEarly)
{
    for (size_t size = 0; size < Bytes.size(); ++size)
        EXPECT_LE(LoadAnimation(Bytes.substr(0, size), 0).size(), 2u) << size;
    EXPECT_TRUE(LoadAnimation("<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>", 0).empty());
}
