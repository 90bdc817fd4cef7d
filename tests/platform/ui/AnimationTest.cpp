/*
 * Plays small pictures held in memory and checks each frame by drawing it and reading back single
 * pixels. An animation stands at one frame, whose time GetHundredths tells; Next moves on and,
 * after the last frame, returns to the first. The long and the damaged files are made from pieces
 * of the same array.
 */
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
// Takes its length from the array, as the data holds nulls that would end a C string.
const std::string_view Bytes(reinterpret_cast<const char*>(Gif), sizeof Gif);

constexpr COLORREF Ground = RGB(1, 2, 3);

// Each call draws on a new bitmap filled with Ground, so a pixel the frame leaves clear shows
// Ground and nothing of an earlier call.
COLORREF PixelOf(const CAnimation& animation, int x, int y)
{
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(nullptr, 4, 2);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&bitmap);
    dc.FillSolidRect(0, 0, 4, 2, Ground);
    animation.Draw(dc, { 0, 0, 4, 2 });
    const COLORREF color = dc.GetPixel(x, y);
    dc.DeleteDC();
    return color;
}

} // namespace

TEST(Animation, FramesStandOverTheGroundForTheirOwnTimeAndComeAgain)
{
    CAnimation animation { std::string(Bytes) };
    EXPECT_EQ(animation.GetSize(), CSize(4, 2));
    ASSERT_TRUE(animation.IsAnimated());
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(animation.GetHundredths(), 0);
        EXPECT_EQ(PixelOf(animation, 0, 0), RGB(255, 0, 0));
        EXPECT_EQ(PixelOf(animation, 3, 1), RGB(255, 0, 0));
        animation.Next();
        EXPECT_EQ(animation.GetHundredths(), 25);
        // The first frame was cleared and the second covers only the right half, so nothing lies
        // here.
        EXPECT_EQ(PixelOf(animation, 0, 0), Ground);
        EXPECT_EQ(PixelOf(animation, 3, 1), RGB(0, 0, 255));
        animation.Next();
    }
}

// Together its frames have a hundred million pixels.
TEST(Animation, ALongOnePlaysToItsEnd)
{
    // The sizes cut the head and the first frame out of Bytes. The side is written low byte first:
    // 1000 is 0x3E8, so E8 and then 3.
    const size_t headSize = 19, frameSize = 24, side = 1000;
    std::string bytes(Bytes.substr(0, headSize));
    bytes[6] = bytes[8] = static_cast<char>(side & 0xFF);
    bytes[7] = bytes[9] = static_cast<char>(side >> 8);
    for (int frame = 0; frame < 100; ++frame) {
        std::string one(Bytes.substr(headSize, frameSize));
        // Frame n stands for n hundredths, so the time read back tells which frame is shown.
        one[4] = static_cast<char>(frame); // hundredths
        bytes += one;
    }
    CAnimation animation(bytes + ";");
    for (int frame = 0; frame < 100; ++frame, animation.Next())
        ASSERT_EQ(animation.GetHundredths(), frame);
    EXPECT_EQ(animation.GetHundredths(), 0);
}

TEST(Animation, HalfClearPixelsAreMixedWithWhatLiesBelow)
{
    // One white pixel, half of it there.
    constexpr unsigned char png[] = { 0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n', 0, 0, 0, 13, 'I', 'H', 'D', 'R', 0, 0, 0, 1, 0, 0, 0, 1,
        8, 6, 0, 0, 0, 0x1F, 0x15, 0xC4, 0x89, 0, 0, 0, 13, 'I', 'D', 'A', 'T', 0x78, 0x9C, 0x63, 0xF8, 0xFF, 0xFF, 0x7F, 3, 0, 9, 0x7C, 3,
        0x7E, 0x4E, 0xBB, 0x1B, 0x5D, 0, 0, 0, 0, 'I', 'E', 'N', 'D', 0xAE, 0x42, 0x60, 0x82 };
    const CAnimation animation({ reinterpret_cast<const char*>(png), sizeof png });
    // The ground's red is 1 and the pixel's 255; halfway between them lies 128.
    EXPECT_EQ(GetRValue(PixelOf(animation, 0, 0)), 128);
}

TEST(Animation, DamagedFilesEndEarly)
{
    // Tries each length from none to one byte short of the whole. Both the constructor and Next
    // must cope with a frame that breaks off.
    for (size_t size = 0; size < Bytes.size(); ++size) {
        CAnimation animation { std::string(Bytes.substr(0, size)) };
        animation.Next();
        EXPECT_LE(animation.GetSize().cx, 4) << size;
    }
    // A sound file of a kind that isn't taken leaves the size at zero.
    EXPECT_EQ(CAnimation("<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>").GetSize(), CSize());
}
