/*
 * Gives the control tests a visible parent window, a listener that sees its messages, and a way to
 * read a pixel. The listener runs before the default handling.
 */
#pragma once

// A window that controls lie in. It writes down what they tell it.

#include "modules/qzvctrl/GridCtrl.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

using Texts = std::vector<std::string>;

class CHost : public CWnd
{
public:
    CHost() { Create("ControlHost", "", WS_OVERLAPPED | WS_VISIBLE, { 50, 50, 650, 450 }, nullptr, 0); }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (listener)
            listener(message, wParam, lParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    // Empty while the window is created. Whoever sets it must clear it before what it refers to is
    // destroyed.
    std::function<void(unsigned message, WPARAM wParam, LPARAM lParam)> listener;
};

inline COLORREF PixelOf(CWnd& window, CPoint at)
{
    CRobot().Rest();
    return CClientDC(&window).GetPixel(at.x, at.y);
}
