#pragma once

// A window as it shows.

#include "platform/ui/Robot.h"

class Picture
{
public:
    Picture(CRobot& robot, CWnd& window)
    {
        robot.TakePicture(window, &m_bitmap);
        m_dc.SelectObject(&m_bitmap);
    }
    COLORREF At(int x, int y) const { return m_dc.GetPixel(x, y); }

    // Where a colour is; null: nowhere.
    CRect Of(COLORREF color) const
    {
        CRect all;
        ForEachPixel([&](int x, int y) {
            if (At(x, y) == color)
                all.UnionRect(all, { x, y, x + 1, y + 1 });
        });
        return all;
    }
    int CountOthersThan(COLORREF color) const
    {
        int count = 0;
        ForEachPixel([&](int x, int y) { count += At(x, y) != color; });
        return count;
    }

private:
    template <typename Action>
    void ForEachPixel(Action action) const
    {
        for (int y = 0; y < m_bitmap.GetSize().cy; ++y) {
            for (int x = 0; x < m_bitmap.GetSize().cx; ++x)
                action(x, y);
        }
    }

    CBitmap m_bitmap;
    CDC m_dc;
};
