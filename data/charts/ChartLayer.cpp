#include "data/charts/ChartLayer.h"

#include "data/controls/GdiKit.h"

#include <algorithm>

void CChartLayer::ShowPicture(CDC* page)
{
    m_covered.clear();
    page->BitBlt(0, 0, m_picture.GetSize().cx, m_picture.GetSize().cy, &m_picture, 0, 0, SRCCOPY);
}

void CChartLayer::Erase(CDC* page)
{
    for (const CRect& rect : m_covered)
        page->BitBlt(rect.left, rect.top, rect.Width(), rect.Height(), &m_picture, rect.left, rect.top, SRCCOPY);
    m_covered.clear();
}

void CChartLayer::Cover(const CRect& rect)
{
    const CSize size = m_picture.GetSize();
    if (CRect inside; inside.IntersectRect(rect, { 0, 0, size.cx, size.cy }))
        m_covered.push_back(inside);
}

// A slanting line is covered in steps: the one box around it may be most of the picture.
void CChartLayer::CoverLine(CPoint from, CPoint to, int reach)
{
    constexpr int stepSize = 24;
    const int across = to.x - from.x, down = to.y - from.y;
    const int steps = std::min(std::abs(across), std::abs(down)) / stepSize + 1;
    const int margin = steps > 1 ? reach + 1 : reach; // the ends of the steps are rounded
    for (int i = 0; i < steps; ++i) {
        CRect box(
            from.x + across * i / steps, from.y + down * i / steps, from.x + across * (i + 1) / steps, from.y + down * (i + 1) / steps);
        box.NormalizeRect();
        Cover({ box.left - margin, box.top - margin, box.right + margin + 1, box.bottom + margin + 1 });
    }
}

void CChartLayer::Fill(CDC* page, const CRect& rect, COLORREF color)
{
    Cover(rect);
    page->FillSolidRect(rect, color);
}

void CChartLayer::DrawBand(CDC* page, const CRect& rect)
{
    constexpr int percent = 15;
    Cover({ rect.left, rect.top, rect.right + 1, rect.bottom + 1 });
    page->FillTranslucent(rect, g_scheme[SchemeGridSelection], percent);
    g_GdiKit.FrameRectWithPen(page, rect, g_scheme[SchemeGridSelection]);
}
