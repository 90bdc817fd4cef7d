/*
 * Lays series over four axes, has them painted and turns the mouse into panning and zooming. The
 * axes are fitted before each drawing, since projecting a point reads their shown ranges. Draw
 * keeps the plot rectangle that the picture worked out, and both the projection and the mouse
 * handlers measure against it. Panning and zooming do nothing while it is empty. They change the
 * axes directly and then go through RefreshCtrl, which refits whatever is still automatic and asks
 * for a repaint.
 */
#include "modules/qzvctrl/ChartCtrl.h"

#include "modules/qzvctrl/ChartPicture.h"

#include <cmath>
#include <utility>

namespace
{

constexpr double ZoomPerNotch = 0.8;
constexpr double WheelNotch = 120;
// Keeps coordinates within bounds when zoomed in deeply: on a plot 400 pixels wide, no point lies
// more than 19950 from its left edge.
constexpr double FarthestShare = 50; // of the plot: points beyond it are drawn as if they lay there

}

BEGIN_MESSAGE_MAP(CChartCtrl, CWnd)
    ON_WM_PAINT()
    ON_WM_SIZE()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_LBUTTONUP()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONUP()
    ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

CChartCtrl::CChartCtrl()
{
    m_axes[RightAxis].SetVisible(false);
    m_axes[TopAxis].SetVisible(false);
}

bool CChartCtrl::Create(CWnd* parent, const CRect& rect, int id, std::uint32_t style)
{
    return CWnd::Create("ChartCtrl", {}, style | WS_CHILD, rect, parent, id);
}

CChartAxis* CChartCtrl::CreateStandardAxis(AxisPos side)
{
    // Replaced in place, so pointers to this axis stay valid. A new axis is visible, even on the
    // right or at the top.
    m_axes[side] = CChartAxis();
    return &m_axes[side];
}

CChartSerie* CChartCtrl::CreateSerie(CChartSerie::Kind kind, bool onTopAxis, bool onRightAxis)
{
    // The series are held by pointer, so the result stays valid as more are added, until
    // RemoveAllSeries.
    return m_series.emplace_back(std::make_unique<CChartSerie>(kind, onTopAxis, onRightAxis)).get();
}

// ---- Ranges

// Along a vertical axis only those points count that lie in view across.
std::optional<ChartRange> CChartCtrl::RangeOfPoints(AxisPos side) const
{
    std::optional<ChartRange> range;
    const auto take = [&](double value) {
        range = range ? ChartRange { std::min(range->low, value), std::max(range->high, value) } : ChartRange { value, value };
    };
    for (const auto& serie : m_series) {
        const CChartAxis& across = AcrossOf(*serie);
        const bool standsOnZero = serie->m_kind == CChartSerie::Bar || serie->m_kind == CChartSerie::Surface;
        for (const CChartSerie::Point& point : serie->m_points) {
            // Uses the range that the horizontal axis shows now, so that axis must have been
            // fitted before a vertical one is asked about.
            const double share = across.ShareOf(across.PlaceOf(point.x));
            if (&across == &m_axes[side]) {
                take(point.x);
            } else if (&UpOf(*serie) == &m_axes[side] && share >= 0 && share <= 1) {
                take(point.y);
                // Bars and surfaces grow from zero, so zero must be in range: values 5 to 8 give 0
                // to 8.
                take(standsOnZero ? 0 : point.y);
            }
        }
    }
    return range;
}

void CChartCtrl::FitAxes()
{
    // The horizontal axes come first, because the vertical ranges depend on what they show.
    for (const AxisPos side : { BottomAxis, TopAxis, LeftAxis, RightAxis }) {
        const std::optional<ChartRange> points = RangeOfPoints(side);
        m_axes[side].Fit(points ? &*points : nullptr);
    }
}

CPointF CChartCtrl::Project(const CChartSerie& serie, CChartSerie::Point point) const
{
    const auto shareOn = [](const CChartAxis& axis, double value) {
        return std::clamp(axis.ShareOf(axis.PlaceOf(value)), -FarthestShare, FarthestShare);
    };
    // Share 1 falls on the last pixel inside the plot, hence the width less one. Heights are
    // measured up from the bottom, as screen coordinates run downwards.
    return { static_cast<float>(m_plot.left + shareOn(AcrossOf(serie), point.x) * (m_plot.Width() - 1)),
        static_cast<float>(m_plot.bottom - 1 - shareOn(UpOf(serie), point.y) * (m_plot.Height() - 1)) };
}

CPoint CChartCtrl::PointOf(const CChartSerie& serie, double x, double y) const
{
    const CPointF at = Project(serie, { x, y });
    return { static_cast<int>(std::lround(at.x)), static_cast<int>(std::lround(at.y)) };
}

// ---- Painting

void CChartCtrl::RefreshCtrl()
{
    // Fitted here as well as in Draw, so that GetRange is already right before the repaint comes.
    FitAxes();
    Invalidate();
}

void CChartCtrl::Draw(CDC& dc, const CRect& area)
{
    FitAxes();
    const int saved = dc.SaveDC();
    CChartPicture picture(*this, dc, area);
    // Set before the picture draws, so that Project maps into this area and not the previous one.
    m_plot = picture.GetPlot();
    picture.Draw();
    dc.RestoreDC(saved);
}

void CChartCtrl::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc, GetClientRect());
}

void CChartCtrl::OnSize(unsigned, int, int) { Invalidate(); }

// ---- Mouse

void CChartCtrl::OnLButtonDown(unsigned, CPoint at)
{
    if (!m_canPan || !m_plot.PtInRect(at))
        return;
    m_dragged = at;
    // The capture keeps the moves coming outside the window, and it is also what tells OnMouseMove
    // that a drag is on.
    SetCapture();
}

void CChartCtrl::OnMouseMove(unsigned, CPoint at)
{
    if (GetCapture() != this || m_plot.IsRectEmpty())
        return;
    SetCursor(IDC_SIZEALL);
    // The distance since the last move, not since the button went down; the ranges have already
    // taken in the earlier part.
    const CPoint by = at - std::exchange(m_dragged, at);
    for (const AxisPos side : { BottomAxis, TopAxis })
        m_axes[side].Pan(static_cast<double>(by.x) / m_plot.Width());
    // An automatic vertical axis is left out: panning would mark it as moved, and it would stop
    // fitting itself to the points that come into view.
    for (const AxisPos side : { LeftAxis, RightAxis })
        if (!m_axes[side].m_isAutomatic)
            m_axes[side].Pan(static_cast<double>(-by.y) / m_plot.Height());
    RefreshCtrl();
}

void CChartCtrl::OnLButtonUp(unsigned, CPoint)
{
    if (GetCapture() == this)
        ReleaseCapture();
}

void CChartCtrl::OnLButtonDblClk(unsigned, CPoint at)
{
    if (m_listener)
        m_listener->OnChartMouseEvent(CChartMouseListener::LButtonDoubleClick, at);
}

void CChartCtrl::OnRButtonUp(unsigned, CPoint at)
{
    if (m_listener)
        m_listener->OnChartMouseEvent(CChartMouseListener::RButtonUp, at);
}

bool CChartCtrl::OnMouseWheel(unsigned, short delta, CPoint screen)
{
    if (!m_canZoom || m_plot.IsRectEmpty())
        return true;
    // The wheel reports screen coordinates, while m_plot is in those of the client area.
    ScreenToClient(&screen);
    const double around = std::clamp(static_cast<double>(screen.x - m_plot.left) / m_plot.Width(), 0.0, 1.0);
    // One notch forward shows 0.8 of the span, one back 1.25 of it, and a half notch of 60 about
    // 0.89. Vertical axes aren't zoomed; automatic ones refit below.
    for (const AxisPos side : { BottomAxis, TopAxis })
        m_axes[side].Zoom(around, std::pow(ZoomPerNotch, delta / WheelNotch));
    RefreshCtrl();
    return true;
}
