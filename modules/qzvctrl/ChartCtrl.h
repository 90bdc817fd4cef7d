#pragma once

// Series over four axes, with a legend and titles. Dragging pans, the wheel zooms. Changes show after RefreshCtrl.

#include "modules/qzvctrl/ChartAxis.h"
#include "modules/qzvctrl/ChartSerie.h"
#include "platform/ui/Wnd.h"

#include <array>
#include <optional>

class CChartMouseListener
{
public:
    enum MouseEvent { LButtonDoubleClick = 3, RButtonUp = 4 };

    virtual ~CChartMouseListener() = default;
    virtual void OnChartMouseEvent(MouseEvent event, CPoint at) = 0; // in the chart's client area
};

class CChartLegend
{
public:
    enum DockSide { DockRight, DockLeft, DockTop, DockBottom };

    void SetVisible(bool on) { m_isVisible = on; }
    void DockLegend(DockSide side) { m_side = side, m_place.reset(); }
    void UndockLegend(int left, int top) { m_place = CPoint { left, top }; } // kept inside the chart
    void SetHorizontalMode(bool on) { m_isHorizontal = on; }                 // its entries run across, else downwards

private:
    friend class CChartPicture;

    bool m_isVisible = true;
    bool m_isHorizontal = false;
    DockSide m_side = DockBottom;
    std::optional<CPoint> m_place;
};

class CChartTitle
{
public:
    void AddString(std::string_view line) { m_lines.emplace_back(line); } // the first is the main title; empty ones take no room
    void RemoveAll() { m_lines.clear(); }

private:
    friend class CChartPicture;

    std::vector<std::string> m_lines;
};

class CChartCtrl : public CWnd
{
public:
    enum AxisPos { LeftAxis, BottomAxis, RightAxis, TopAxis, AxisCount };

    CChartCtrl(); // the right and the top axis are hidden

    bool Create(CWnd* parent, const CRect& rect, int id, std::uint32_t style = WS_CHILD | WS_VISIBLE | WS_BORDER);
    void RegisterMouseListener(CChartMouseListener* listener) { m_listener = listener; }

    void SetBackColor(COLORREF color) { m_backColor = color; } // SchemeColor at first
    void SetPanEnabled(bool on) { m_canPan = on; }
    void SetZoomEnabled(bool on) { m_canZoom = on; }

    CChartAxis* GetAxis(AxisPos side) { return &m_axes[side]; }
    CChartAxis* CreateStandardAxis(AxisPos side); // the side's axis, as new
    CChartLegend* GetLegend() { return &m_legend; }
    CChartTitle* GetTitle() { return &m_title; }

    // The chart owns its series.
    CChartSerie* CreateSerie(CChartSerie::Kind kind, bool onTopAxis = false, bool onRightAxis = false);
    void RemoveAllSeries() { m_series.clear(); }
    const std::vector<std::unique_ptr<CChartSerie>>& GetSeries() const { return m_series; }

    void RefreshCtrl();
    void Draw(CDC& dc, const CRect& area);                              // also for a picture
    CPoint PointOf(const CChartSerie& serie, double x, double y) const; // as last drawn

    DECLARE_MESSAGE_MAP()

private:
    friend class CChartPicture;

    const CChartAxis& AcrossOf(const CChartSerie& serie) const { return m_axes[serie.m_isOnTop ? TopAxis : BottomAxis]; }
    const CChartAxis& UpOf(const CChartSerie& serie) const { return m_axes[serie.m_isOnRight ? RightAxis : LeftAxis]; }
    CPointF Project(const CChartSerie& serie, CChartSerie::Point point) const;
    std::optional<ChartRange> RangeOfPoints(AxisPos side) const;
    void FitAxes();

    void OnPaint();
    void OnSize(unsigned, int, int);
    void OnLButtonDown(unsigned, CPoint at);
    void OnMouseMove(unsigned, CPoint at);
    void OnLButtonUp(unsigned, CPoint);
    void OnLButtonDblClk(unsigned, CPoint at);
    void OnRButtonUp(unsigned, CPoint at);
    bool OnMouseWheel(unsigned, short delta, CPoint screen);

    std::array<CChartAxis, AxisCount> m_axes;
    std::vector<std::unique_ptr<CChartSerie>> m_series;
    CChartLegend m_legend;
    CChartTitle m_title;
    COLORREF m_backColor = SchemeColor;
    bool m_canPan = true;
    bool m_canZoom = true;
    CChartMouseListener* m_listener = nullptr;

    CRect m_plot;
    CPoint m_dragged; // where the mouse was, while it is captured
};
