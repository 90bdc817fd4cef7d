#include "data/charts/ChartLayer.h"

#include "data/controls/GdiKit.h"

#include <algorithm>
#include <cmath>

void CChartLayer::ShowPicture(CDC* page)
{
    m_covered.clear();
    page->BitBlt(0, 0, m_picture.GetSize().cx, m_picture.GetSize().cy, &m_picture, 0, 0, SRCCOPY);
}

void CChartLayer::Erase(CDC* page)
{
    // Always the whole picture, within a clip: its parts could lie a pixel off on a scaled screen.
    for (const CRect& rect : m_covered) {
        const int saved = page->SaveDC();
        page->IntersectClipRect(rect);
        page->BitBlt(0, 0, m_picture.GetSize().cx, m_picture.GetSize().cy, &m_picture, 0, 0, SRCCOPY);
        page->RestoreDC(saved);
    }
    m_covered.clear();
}

void CChartLayer::Cover(const CRect& rect)
{
    const CSize size = m_picture.GetSize();
    // On a scaled screen a line is as thick wherever it stands, so it may reach into the next pixel.
    if (CRect inside; inside.IntersectRect({ rect.left, rect.top, rect.right + 1, rect.bottom + 1 }, { 0, 0, size.cx, size.cy }))
        m_covered.push_back(inside);
}

// Notes the place of a slanting line as a row of small boxes, since one box around it could be most of the picture. The ends may lie
// far outside the picture.
void CChartLayer::CoverLine(CPoint from, CPoint to, int reach)
{
    constexpr int stepDepth = 32;
    const bool isSteep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    const auto turned = [isSteep](CPoint at) { return isSteep ? CPoint { at.y, at.x } : at; };
    CPoint start = turned(from), end = turned(to);
    if (start.x > end.x)
        std::swap(start, end);
    const double slope = start.x == end.x ? 0 : static_cast<double>(end.y - start.y) / (end.x - start.x);
    const int last = std::min(end.x, (isSteep ? m_picture.GetSize().cy : m_picture.GetSize().cx) + reach);
    const auto step = static_cast<int>(stepDepth / std::max(std::abs(slope), 0.001));
    for (int x = std::max(start.x, -reach); x <= last; x += step) {
        const int next = std::min(x + step, last);
        const auto [top, bottom] = std::minmax({ start.y + slope * (x - start.x), start.y + slope * (next - start.x) });
        const CPoint corner = turned({ x - reach, static_cast<int>(std::floor(top)) - reach });
        const CPoint other = turned({ next + reach + 1, static_cast<int>(std::ceil(bottom)) + reach + 1 });
        Cover({ corner.x, corner.y, other.x, other.y });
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
