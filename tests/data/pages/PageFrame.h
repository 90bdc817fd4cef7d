/*
 * Opens an instrument page in a live main frame and lets a test drive it with keys and commands.
 * The constructor clears shared globals, shows the frame, makes it the main window and opens the
 * page; the destructor takes the frame down and clears the page services. Key and Command return
 * after the robot has rested, so the page can be looked at straight away.
 */
#pragma once

// The page of an instrument in a main frame, as the program opens it, with units that remember what they were sent.

#include "data/pages/com/ComView.h"
#include "data/quote/LinkWindows.h"
#include "data/store/table/DsMarkets.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

class CPageFrame
{
public:
    explicit CPageFrame(CSize size = { 1000, 700 }) : m_kind(449, "Com", nullptr, "CMDIChildWnd", "CComView")
    {
        RegisterWindowClass<CMDIChildWnd>("CMDIChildWnd");
        g_comMemory = {};
        g_handOver = {};
        frame.Create("测试", { 0, 0, size.cx, size.cy });
        frame.ShowWindow(SW_SHOW);
        g_hMainWnd = frame.m_hWnd;
        Open();
    }
    ~CPageFrame()
    {
        g_hMainWnd = 0;
        frame.DestroyWindow();
        g_pageServices = {};
    }

    // Apart from the constructor, because ASSERT_TRUE needs a function that returns void.
    void Open()
    {
        page = dynamic_cast<CComView*>(m_kind.OpenDocument(&frame));
        ASSERT_TRUE(page);
        page->SetFocus();
        robot.Rest();
    }
    void Key(int key, int modifiers = CRobot::Plain)
    {
        robot.Key(key, modifiers);
        robot.Rest();
    }
    void Command(int id)
    {
        page->SendMessage(WM_COMMAND, static_cast<WPARAM>(id));
        robot.Rest();
    }
    // -2 means that the slot has no unit, which keeps it apart from the -1 for no instrument.
    int IndexOf(int slot) const { return page->GetUnit(slot) ? page->GetUnit(slot)->StockIndex : -2; }

    CMDIFrameWnd frame;
    CComView* page = nullptr;
    CRobot robot;

private:
    CDocTemplate m_kind;
};
