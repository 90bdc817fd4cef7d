/*
 * Pairs a chart window with the dialog that holds it. The window keeps the series and its view in
 * m_chart, and Layout derives from them the frame, the panes, the scales and the candle width that
 * the const drawing methods read. Whatever changes the view must therefore run Layout before the
 * next paint.
 */
#pragma once

// The performance chart of a trade system: how the profits of its trades add up, with their amounts below.

#include "data/formula/test/PerfChart.h"
#include "platform/ui/Dialog.h"

class CTestChartWnd : public CWnd
{
public:
    // Call it once the window has been created, as the layout is measured from it.
    void SetData(TestTradeRecords records);
    const CPerfChart& GetChart() const { return m_chart; }
    CPoint GetPlace(int visiblePoint) const; // of its close

    DECLARE_MESSAGE_MAP()

private:
    using Point = CPerfChart::Point;

    // Maps a value to a height in the window. Heights grow downwards, so lowest lies at bottom and
    // greater values above it.
    struct Scale
    {
        int bottom = 0;
        double lowest = 0;
        double highest = 0;
        double pixels = 0; // for one unit

        double ToExactY(double value) const { return bottom - (value - lowest) * pixels; }
        int ToY(double value) const { return static_cast<int>(ToExactY(value)); }
    };

    void OnPaint();
    // OnPaint covers the whole client area, so erasing first would only flicker.
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnKeyDown(unsigned key, unsigned repeats, unsigned flags);
    void OnArrow(int direction);
    void ShowTrade(int visiblePoint);

    void Layout();
    int GetX(int visiblePoint) const;
    CRect GetTopRow(int row, int left) const;

    void UpdatePicture();
    void DrawChart(CDC& dc) const;
    void DrawScales(CDC& dc) const;
    void DrawTradeAxis(CDC& dc) const;
    void DrawCandle(CDC& dc, const Point& point, int x) const;
    void DrawAmountBar(CDC& dc, const Point& point, int x) const;
    void DrawAverages(CDC& dc, const CRect& pane, const Scale& scale, double Point::*value, std::span<const int> periods) const;
    void DrawKeyHelp(CDC& dc) const;
    void DrawCursor(CDC& dc) const;
    void DrawDetails(CDC& dc, const Point& point) const;

    CPerfChart m_chart;
    // Negative when no point is under the mouse.
    int m_hovered = -1; // among the points in view

    CSize m_character;
    CRect m_frame;
    CRect m_upperPane;
    CRect m_lowerPane;
    Scale m_profits;
    Scale m_amounts;
    int m_halfWidth = 0;

    CBitmap m_picture; // without cross-hair and details
    // Set by Layout and cleared by UpdatePicture.
    bool m_isPictureStale = true;
};

class CTestPerfChartDlg : public CDialog
{
public:
    static constexpr int IDD = 9029;
    CTestPerfChartDlg(CWnd* parent, TestTradeRecords records);

    CTestChartWnd& GetChartWindow() { return m_chart; }

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;

private:
    // Held only until OnInitDialog moves them into the chart.
    TestTradeRecords m_records;
    CTestChartWnd m_chart;
};
