#include "modules/api/TickerBand.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

namespace
{

constexpr std::uint32_t clickMessage = 7000, closeMessage = 7001;
constexpr int timer = 4660, width = 310; // room for two items beside the close button

class CListener : public CWnd
{
public:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == clickMessage || message == closeMessage)
            heard = message == closeMessage ? -1 : static_cast<int>(lParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }
    int heard = 0;
};

// Items of 120 pixels and a gap of 32. Its timer is too slow to fire: the test makes the steps.
class Marquee : public testing::Test
{
protected:
    Marquee()
    {
        bar.Create("Bar", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, width, 20), nullptr, 0);
        marquee = NewMarquee(&bar, 1);
        marquee->SetClickNotify(bar.m_hWnd, clickMessage, 0);
        marquee->SetCloseNotify(bar.m_hWnd, closeMessage, 1);
        marquee->SetOption(timer, 50000);
        marquee->SetRolling(1);
        marquee->MoveTo(0, 0, width, 20);
    }
    ~Marquee() override { DelMarquee(marquee); }

    void Fill(int count)
    {
        marquee->ClearTextItems();
        for (int number = 1; number <= count; ++number) {
            MarqueeTextItem item { .kind = MarqueeTitle, .number = number };
            text::SetField(item.text, "一二三四五六七八九十");
            marquee->AddTextItem(item);
        }
        marquee->EndUpdate();
    }
    void Step(int times)
    {
        while (times-- > 0)
            bar.GetDlgItem(1)->SendMessage(WM_TIMER, timer);
    }
    int ItemAt(int x)
    {
        bar.heard = 0;
        bar.GetDlgItem(1)->SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(x, 10));
        CRobot().Rest();
        return bar.heard;
    }

    CListener bar;
    CMarquee* marquee = nullptr;
};

TEST_F(Marquee, AClickHitsWhatHasRolledThere)
{
    Fill(3);
    EXPECT_EQ(ItemAt(50), 1);
    EXPECT_EQ(ItemAt(140), 0); // the gap
    Step(76);
    EXPECT_EQ(ItemAt(50), 2);
    Step(76);
    EXPECT_EQ(ItemAt(200), 1); // round again
    EXPECT_EQ(ItemAt(width - 5), -1);
}

TEST_F(Marquee, StepsLeaveThePictureThatAWholePaintWould)
{
    marquee->SetBackColor(RGB(255, 255, 255));
    Fill(3);
    CWnd& window = *bar.GetDlgItem(1);
    const auto pixels = [&window] {
        window.UpdateWindow();
        const CClientDC dc(&window);
        std::vector<COLORREF> all;
        for (int i = 0; i < width * 20; ++i)
            all.push_back(dc.GetPixel(i % width, i / width));
        return all;
    };
    const std::vector<COLORREF> first = pixels();
    Step(200);
    const std::vector<COLORREF> stepped = pixels();
    window.Invalidate();
    EXPECT_TRUE(stepped != first);
    EXPECT_TRUE(stepped == pixels());
}

TEST_F(Marquee, WhatFitsStandsStill)
{
    Fill(5);
    Step(200);
    Fill(1);
    Step(40);
    EXPECT_EQ(ItemAt(100), 1);
    Fill(0);
    Step(1);
    EXPECT_EQ(ItemAt(100), 0);
}

TEST_F(Marquee, WholeScreensLeaveNoItemOut)
{
    marquee->SetScrollStyle(CMarquee::WholeScreens);
    Fill(5);
    Step(1);
    EXPECT_EQ(ItemAt(50), 3);
}

} // namespace
