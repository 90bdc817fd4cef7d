/*
 * Drives a colour picker through its popup with the keyboard and checks what its parent is told.
 * The first round cancels and must tell nothing; the second picks the scheme colour and must tell
 * it once, with the picker's full id.
 */
#include "modules/qzvctrl/ColourPicker.h"
#include "tests/modules/qzvctrl/Host.h"

TEST(ColourPicker, TellsAChosenColourAndKeepsItsOwnWhenCancelled)
{
    // Cut to 16 bits it would arrive as 46348, so the id has to travel whole in the LPARAM.
    constexpr int wideId = 963852; // too wide for a command's 16 bits
    constexpr COLORREF red = RGB(220, 0, 0);
    CRobot robot;
    CHost host;
    CColourPicker picker;
    picker.Create({ 10, 10, 80, 34 }, &host, wideId);
    picker.SetColour(red);
    std::vector<std::pair<WPARAM, LPARAM>> told;
    host.listener = [&](unsigned message, WPARAM color, LPARAM id) {
        if (message == CPN_SELENDOK)
            told.emplace_back(color, id);
    };

    // Queued before the click, because the keys are meant for the popup that the click opens.
    robot.Later([&] { robot.Key(VK_ESCAPE); });
    picker.Click();
    EXPECT_EQ(picker.GetColour(), red);

    picker.OfferSchemeColor();
    robot.Later([&] {
        robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
    });
    picker.Click();
    EXPECT_EQ(told, (decltype(told) { { SchemeColor, wideId } }));
    // The listener writes to told, which is destroyed before the picker and the host.
    host.listener = nullptr;
}
