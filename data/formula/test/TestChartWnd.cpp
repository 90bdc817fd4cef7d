/*
 * Shows a back-test's trades as candles of accumulated profit over bars of their amounts, and
 * answers mouse and keys. SetData and view-changing keys run Layout, which works out panes and
 * scales and marks the cached picture stale; the next OnPaint has UpdatePicture redraw it. The
 * cross-hair and the details are painted over that bitmap each time, so moving them leaves the
 * chart itself alone. A point is named by its place in the view, and GetFirst is added wherever
 * the whole series is meant. The dialog at the end creates the window, gives it the records and
 * passes the keys on.
 */
#include "data/formula/test/TestChartWnd.h"

#include "data/controls/GdiKit.h"
#include "data/formula/test/ProfitDetailDlg.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

// Shares of the window's size.
constexpr double LeftMargin = 0.07;
constexpr double TopMargin = 0.1;
constexpr double RightEnd = 0.96;
constexpr double BottomEnd = 0.97;
constexpr double SplitRatio = 0.7;

// Added at both ends of the profit scale, so its range never shrinks to nothing and Layout has no
// zero to divide by, even when all profits are equal.
constexpr int ProfitMargin = 5; // per cent
constexpr double AmountHeadroom = 1.1;
constexpr int TitleCharacters = 4; // beside the left margin
constexpr int LabelGap = 6;
constexpr int NumbersBelowFrame = 8;
constexpr int DatesBelowFrame = 16;
// Compared with a strict less-than, so the mouse must be within one pixel of the point on each
// axis.
constexpr int HoverReach = 2;

constexpr int CloseAveragePeriods[] = { 5, 10, 20 };
constexpr int AmountAveragePeriods[] = { 5, 10 };
// The third average of the closes, over 20 points, is drawn in this same colour, since
// DrawAverages counts up from SchemeOutput1.
constexpr int SchemeAxisTitle = SchemeOutput1 + 2;

constexpr const char* KeyHelp[] = {
    "→右移 ←左移 Ctrl+→快速右移 Ctrl+←快速左移 ↓缩小 ↑放大",
    "Enter显示明细 Esc隐藏十字光标 Home移至起始日期 End移至终结日期",
};

std::string GetInstrumentName(const TestTradeRecord& record)
{
    const char* name = g_stockTable->GetNameByIndex(record.instrument);
    // A std::string can't be built from a null pointer, so an instrument without a name gives an
    // empty text.
    return name ? name : "";
}

void Write(CDC& dc, int x, int y, std::string_view words, int align = TA_LEFT)
{
    dc.SetTextAlign(align);
    dc.TextOut(x, y, words);
    // DrawText relies on the default alignment, so it has to be put back after each text.
    dc.SetTextAlign(TA_LEFT);
}

// Layout measures the characters with this font, so what is drawn with the frame's sizes must use
// it too.
void PrepareText(CDC& dc)
{
    g_GdiKit.SelectFont(&dc, AxisFont);
    dc.SetBkMode(TRANSPARENT);
}

} // namespace

BEGIN_MESSAGE_MAP(CTestChartWnd, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_SETCURSOR()
    ON_WM_LBUTTONDOWN()
    ON_WM_KEYDOWN()
END_MESSAGE_MAP()

void CTestChartWnd::SetData(TestTradeRecords records)
{
    // Layout reads the visible points, so the chart needs its records first.
    m_chart.SetData(std::move(records));
    Layout();
    Invalidate();
}

// ---- Mouse and keys

void CTestChartWnd::OnMouseMove(unsigned, CPoint at)
{
    int hovered = -1;
    // While the cross-hair is shown the loop doesn't run, hovered stays -1, and details come from
    // the cross-hair alone. Otherwise the first point within reach wins.
    for (int point = 0; m_chart.GetCursor() < 0 && hovered < 0 && point < std::ssize(m_chart.GetVisible()); ++point) {
        const CPoint place = GetPlace(point);
        if (std::abs(place.x - at.x) < HoverReach && std::abs(place.y - at.y) < HoverReach)
            hovered = point;
    }
    // Repaints only when another point, or none, is hovered, and not at each move of the mouse.
    if (std::exchange(m_hovered, hovered) != hovered)
        Invalidate();
}

bool CTestChartWnd::OnSetCursor(CWnd*, unsigned, unsigned)
{
    SetCursor(m_hovered >= 0 ? IDC_HAND : IDC_ARROW);
    // Tells Windows that the cursor is set; default handling would put the class's cursor back.
    return true;
}

void CTestChartWnd::OnLButtonDown(unsigned, CPoint) { ShowTrade(m_hovered); }

void CTestChartWnd::OnKeyDown(unsigned key, unsigned, unsigned)
{
    // First point and zoom together decide what is in view, so comparing them before and after a
    // key shows whether the geometry has changed.
    const auto getView = [this] { return std::pair(m_chart.GetFirst(), m_chart.GetZoom()); };
    const auto viewBefore = getView();
    switch (key) {
    // Leaves at once, as opening the details changes nothing in the chart.
    case VK_RETURN: return ShowTrade(m_chart.GetCursor());
    case VK_ESCAPE: m_chart.HideCursor(); break;
    case VK_HOME: m_chart.GoToStart(); break;
    case VK_END: m_chart.GoToEnd(); break;
    case VK_LEFT: OnArrow(-1); break;
    case VK_RIGHT: OnArrow(1); break;
    case VK_UP: m_chart.ZoomIn(); break;
    case VK_DOWN: m_chart.ZoomOut(); break;
    default: return;
    }
    // A cross-hair that moves within the same view keeps the cached picture; scrolling or zooming
    // needs new scales and a new one.
    if (getView() != viewBefore)
        Layout();
    // The index belongs to the old view and might lie beyond the end of the new one, where OnPaint
    // would still use it. The next mouse move finds the point again.
    m_hovered = -1;
    Invalidate();
}

// A new cross-hair begins at the next point from the mouse.
void CTestChartWnd::OnArrow(int direction)
{
    if (m_chart.GetCursor() >= 0)
        return m_chart.MoveCursor(direction, IsKeyDown(VK_CONTROL));
    CPoint mouse;
    GetCursorPos(&mouse);
    ScreenToClient(&mouse);
    // Finds the first point at or right of the mouse. With points at 100, 110 and 120 and the
    // mouse at 113 that is number 2; the right key takes it, the left key the one before, number
    // 1. A point exactly under the mouse is taken by both keys.
    int point = 0;
    while (point < std::ssize(m_chart.GetVisible()) && GetX(point) < mouse.x)
        ++point;
    m_chart.SetCursor(direction < 0 && GetX(point) > mouse.x ? point - 1 : point);
}

void CTestChartWnd::ShowTrade(int visiblePoint)
{
    // Both the hovered point and the cross-hair are negative when there is none, so callers
    // needn't check.
    if (visiblePoint < 0)
        return;
    // GetTrade counts from the start of the test, not of the view. The title takes the instrument
    // from the trade's last record.
    const TestTradeRecords trade = m_chart.GetTrade(m_chart.GetFirst() + visiblePoint);
    CProfitDetailDlg::Open(this, GetInstrumentName(trade.back()) + "单次", trade);
}

// ---- Geometry

void CTestChartWnd::Layout()
{
    // The character size comes first because the frame's left and bottom depend on it. A client
    // area of 1000 by 600 with characters of 8 by 16 gives a frame from 102 to 960 across and from
    // 60 to 550 down.
    CClientDC dc(this);
    PrepareText(dc);
    TEXTMETRIC metrics;
    dc.GetTextMetrics(&metrics);
    m_character = { metrics.tmAveCharWidth, metrics.tmHeight };

    const CRect client = GetClientRect();
    m_frame = CRect(TitleCharacters * m_character.cx + static_cast<int>(LeftMargin * client.Width()),
        static_cast<int>(TopMargin * client.Height()), static_cast<int>(RightEnd * client.Width()),
        static_cast<int>(BottomEnd * client.Height()) - 2 * m_character.cy);
    m_upperPane = m_lowerPane = m_frame;
    // The share is taken of the frame's bottom edge, counted from the window's top, not of the
    // frame's height: a bottom of 550 puts the split at 385.
    m_upperPane.bottom = m_lowerPane.top = static_cast<int>(SplitRatio * m_frame.bottom);
    // A greater zoom value makes narrower candles, and the added 1 keeps them from vanishing.
    m_halfWidth = CPerfChart::FirstZoom / m_chart.GetZoom() + 1;

    const auto points = m_chart.GetVisible();
    // Starts at the first open rather than at zero, so a view far from zero still fills the pane.
    // Closes aren't measured: they fit as far as high and low enclose them.
    double highest = points.empty() ? 0 : points.front().open;
    double lowest = highest;
    // Starting at 1 keeps the upper end of the amount scale at 1 or more, so makeScale never
    // divides by zero when there are no amounts.
    double largestAmount = 1;
    for (const Point& point : points) {
        highest = std::max({ highest, point.open, point.high });
        lowest = std::min({ lowest, point.open, point.low });
        largestAmount = std::max(largestAmount, point.amount);
    }
    const auto makeScale = [](const CRect& pane, double from, double to, int freeOnTop) {
        // The strip left free on top holds the line of text from DrawDetails. A pane from 60 to
        // 385 with 32 pixels free and a scale from -5 to 15 gets 293 / 20 = 14.65 pixels for one
        // unit, so 15 lies at 92, just below the strip.
        return Scale { pane.bottom, from, to, (pane.Height() - freeOnTop) / (to - from) };
    };
    m_profits = makeScale(m_upperPane, std::trunc(lowest - ProfitMargin), std::trunc(highest + ProfitMargin), 2 * m_character.cy);
    m_amounts = makeScale(m_lowerPane, 0, std::floor(AmountHeadroom * largestAmount), m_character.cy * 3 / 2);
    m_isPictureStale = true;
}

int CTestChartWnd::GetX(int visiblePoint) const
{
    // Splits the width into one gap more than there are points, so none sits on the frame: three
    // points in a frame from 102 with a width of 858 lie at 316, 531 and 745. An empty view still
    // divides by 1. The cast keeps the sum in signed numbers.
    return m_frame.left + (visiblePoint + 1) * m_frame.Width() / static_cast<int>(m_chart.GetVisible().size() + 1);
}

CPoint CTestChartWnd::GetPlace(int visiblePoint) const
{
    return { GetX(visiblePoint), m_profits.ToY(m_chart.GetVisible()[visiblePoint].close) };
}

// Two rows of text lie above the frame.
CRect CTestChartWnd::GetTopRow(int row, int left) const
{
    return { left, row * m_frame.top / 2, m_frame.right, (row + 1) * m_frame.top / 2 };
}

// ---- Drawing

void CTestChartWnd::OnPaint()
{
    // The bitmap must be up to date before it is copied. The copy covers the whole client area and
    // so wipes the previous cross-hair and details.
    UpdatePicture();
    const CRect client = GetClientRect();
    CPaintDC dc(this);
    CDC picture;
    picture.CreateCompatibleDC(&dc);
    picture.SelectObject(&m_picture);
    dc.BitBlt(0, 0, client.Width(), client.Height(), &picture, 0, 0, SRCCOPY);
    PrepareText(dc);
    if (m_chart.GetCursor() >= 0)
        DrawCursor(dc);
    else if (m_hovered >= 0)
        DrawDetails(dc, m_chart.GetVisible()[m_hovered]);
}

void CTestChartWnd::UpdatePicture()
{
    // Clears the mark while testing it, so the picture is drawn once for each Layout.
    if (!std::exchange(m_isPictureStale, false))
        return;
    const CRect client = GetClientRect();
    CClientDC screen(this);
    // Made for the screen's DC, because a new memory DC holds a monochrome bitmap and one made to
    // match it would have no colours.
    m_picture.CreateCompatibleBitmap(&screen, client.Width(), client.Height());
    CDC dc;
    dc.CreateCompatibleDC(&screen);
    dc.SelectObject(&m_picture);
    dc.FillSolidRect(client, g_scheme[SchemeBackground]);
    PrepareText(dc);
    DrawChart(dc);
    DrawKeyHelp(dc);
}

void CTestChartWnd::DrawChart(CDC& dc) const
{
    for (const CRect& pane : { m_upperPane, m_lowerPane })
        g_GdiKit.FrameRectWithPen(&dc, pane, g_scheme[SchemeAxes]);
    const auto points = m_chart.GetVisible();
    // An empty test shows just the two frames; DrawTradeAxis takes the first and last point and
    // needs at least one.
    if (points.empty())
        return;
    DrawScales(dc);
    DrawTradeAxis(dc);
    for (int i = 0; i < std::ssize(points); ++i) {
        DrawCandle(dc, points[i], GetX(i));
        DrawAmountBar(dc, points[i], GetX(i));
    }
    DrawAverages(dc, m_upperPane, m_profits, &Point::close, CloseAveragePeriods);
    DrawAverages(dc, m_lowerPane, m_amounts, &Point::amount, AmountAveragePeriods);
}

void CTestChartWnd::DrawScales(CDC& dc) const
{
    constexpr int percentsInLine = 5;
    constexpr int mostLines = 10;
    constexpr int dotsInLine = 62;
    constexpr int amountLabels = 5;
    constexpr double amountUnit = 10000;
    const COLORREF color = g_scheme[SchemeAxisTitle];
    const auto label = [&](int y, double value) {
        Write(dc, m_frame.left - LabelGap, y - m_character.cy / 2, FormatDecimals(std::trunc(value), 0), TA_RIGHT);
    };

    dc.SetTextColor(color);
    const int titleLeft = m_character.cx / 2;
    dc.DrawText("累\r\n计\r\n盈\r\n亏\r\n(%)", CRect(titleLeft, m_upperPane.top, m_frame.left, m_upperPane.bottom), DT_LEFT);
    dc.DrawText("成\r\n交\r\n额\r\n(万元)", CRect(titleLeft, m_lowerPane.top + m_character.cy / 2, m_frame.left, m_frame.bottom), DT_LEFT);

    // The step is the smallest multiple of 5 that keeps the lines to ten at most. A range of 20
    // gives floor(20 / 50) + 1 = 1, a line every 5 per cent; a range of 120 gives 3, a line every
    // 15.
    const double step = percentsInLine * (std::floor((m_profits.highest - m_profits.lowest) / (percentsInLine * mostLines)) + 1);
    // Counts whole multiples of the step, so zero gets a line whenever it is in range. From -5 to
    // 15 by 5 the lines are -5, 0, 5 and 10; the upper end gets none.
    for (double line = std::ceil(m_profits.lowest / step); line * step < m_profits.highest; ++line) {
        const int y = m_profits.ToY(line * step);
        dc.DottedLine({ m_frame.left, y }, { m_frame.right, y }, std::max(m_frame.Width() / dotsInLine, 1), color);
        label(y, line * step);
    }
    // Labels stand at 0, 1/5 to 4/5 of the scale, in units of 10000 as the title says, with
    // decimals cut off: 25000 reads 2.
    for (int i = 0; i < amountLabels; ++i) {
        const double amount = m_amounts.highest * i / amountLabels;
        label(m_amounts.ToY(amount), amount / amountUnit);
    }
}

void CTestChartWnd::DrawTradeAxis(CDC& dc) const
{
    constexpr int mostNumbers = 20;
    constexpr int tickLength = 4;
    constexpr std::string_view title = "交易(次)";
    const auto points = m_chart.GetVisible();
    const int count = static_cast<int>(points.size());
    const int numbersTop = m_frame.bottom + NumbersBelowFrame;
    const int titleLeft = GetClientRect().right - dc.GetTextExtent(title).cx - m_character.cx / 2;

    dc.SetTextColor(g_scheme[SchemeAxisTitle]);
    Write(dc, titleLeft, numbersTop, title);
    // Measured on the largest number in view plus one character of space, so that all the numbers
    // fit at the same step.
    const int numberWidth = dc.GetTextExtent(std::to_string(m_chart.GetFirst() + count)).cx + m_character.cx;
    // Takes the stricter of two limits, the count of numbers and their width. For 100 points,
    // numbers 32 wide and a frame of 858, these are 5 and 32 * 101 / 858 = 3, so the step is 6 and
    // the numbers run 1, 7, 13. The added 1 keeps the step above zero.
    const int step = std::max(count / mostNumbers, numberWidth * (count + 1) / std::max(m_frame.Width(), 1)) + 1;
    for (int i = 0; i < count; i += step) {
        const int x = GetX(i);
        g_GdiKit.DrawLineWithPen(&dc, x, m_upperPane.bottom, x, m_upperPane.bottom - tickLength, g_scheme[SchemeAxes]);
        const std::string number = std::to_string(m_chart.GetFirst() + i + 1);
        // A number that would run into the title is left out, though its tick stays.
        if (x + dc.GetTextExtent(number).cx < titleLeft)
            Write(dc, x, numbersTop, number, TA_CENTER);
    }

    dc.SetTextColor(g_scheme[SchemeLevel]);
    const int datesTop = m_frame.bottom + DatesBelowFrame + m_character.cy / 2;
    Write(dc, m_frame.left, datesTop, FormatEventDate(points.front().sale));
    Write(dc, m_frame.right, datesTop, FormatEventDate(points.back().sale), TA_RIGHT);
}

void CTestChartWnd::DrawCandle(CDC& dc, const Point& point, int x) const
{
    // Compares the values and not the pixels, so a loss too small to show a body still gets the
    // falling colour. An unchanged close counts as a rise.
    const bool falls = point.close < point.open;
    const int top = m_profits.ToY(std::max(point.open, point.close));
    const int bottom = m_profits.ToY(std::min(point.open, point.close));
    g_GdiKit.SelectPen(&dc, falls ? FallBarPen : RiseBarPen);
    // Open and close on the same pixel row leave no body to fill, so a flat line stands for it.
    if (top == bottom)
        dc.Line(x - m_halfWidth, top, x + m_halfWidth + 1, top);
    else
        g_GdiKit.FillBox(&dc, x - m_halfWidth, top, x + m_halfWidth, bottom, falls ? FallBarBrush : RiseBrush);
    dc.Line(x, m_profits.ToY(point.high), x, m_profits.ToY(point.low));
}

void CTestChartWnd::DrawAmountBar(CDC& dc, const Point& point, int x) const
{
    const int brush = point.close < point.open ? FallBarBrush : RiseBrush;
    g_GdiKit.FillBox(&dc, x - m_halfWidth, m_amounts.ToY(point.amount), x + m_halfWidth, m_lowerPane.bottom, brush);
}

// They reach back to points out of view, and so may leave the pane's scale.
void CTestChartWnd::DrawAverages(CDC& dc, const CRect& pane, const Scale& scale, double Point::*value, std::span<const int> periods) const
{
    int color = SchemeOutput1;
    for (const int period : periods) {
        std::vector<CPointF> curve;
        for (int i = 0; i < std::ssize(m_chart.GetVisible()); ++i) {
            const double average = m_chart.GetAverage(m_chart.GetFirst() + i, period, value);
            curve.push_back({ static_cast<float>(GetX(i)), static_cast<float>(scale.ToExactY(average)) });
        }
        const CPen pen(PS_SOLID, 1, g_scheme[color++]);
        // RestoreDC lifts the clipping and also deselects the pen, which must happen before the
        // pen is destroyed at the end of the loop's body.
        dc.SaveDC();
        dc.IntersectClipRect(pane);
        dc.SelectObject(&pen);
        dc.Curve(curve);
        dc.RestoreDC();
    }
}

void CTestChartWnd::DrawKeyHelp(CDC& dc) const
{
    // Starts further right than the date and name that DrawDetails writes from the frame's left
    // edge into the same two rows.
    const int left = (m_frame.left + m_frame.right) / 4;
    dc.SetTextColor(g_scheme[SchemeText]);
    for (int row = 0; row < std::ssize(KeyHelp); ++row)
        dc.DrawText(KeyHelp[row], GetTopRow(row, left), DT_SINGLELINE | DT_VCENTER);
}

void CTestChartWnd::DrawCursor(CDC& dc) const
{
    const CPoint place = GetPlace(m_chart.GetCursor());
    g_GdiKit.DrawLineWithPen(&dc, m_frame.left, place.y, m_frame.right, place.y, g_scheme[SchemeText]);
    g_GdiKit.DrawLineWithPen(&dc, place.x, m_frame.top, place.x, m_frame.bottom, g_scheme[SchemeText]);
    DrawDetails(dc, m_chart.GetVisible()[m_chart.GetCursor()]);
}

void CTestChartWnd::DrawDetails(CDC& dc, const Point& point) const
{
    const TestTradeRecord& sale = point.sale;
    const auto write = [&](const CRect& place, const std::string& words) {
        dc.DrawText(words, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    };
    const auto topOf = [&](const CRect& pane) {
        return CRect(pane.left + LabelGap, pane.top, pane.right, pane.top + m_character.cy * 3 / 2);
    };
    const auto percent = [](double value) { return FormatDecimals(value, 2) + "%"; };

    // A profit that isn't above Negligible gets the falling colour, so a trade that breaks even
    // does too.
    dc.SetTextColor(g_scheme[sale.profitPercent > Negligible ? SchemeRise : SchemeFall]);
    write(GetTopRow(0, m_frame.left), text::Format("时间:%d-%d-%d", sale.year, sale.month, sale.day));
    write(GetTopRow(1, m_frame.left), "品种:" + GetInstrumentName(sale));
    write(topOf(m_upperPane),
        "本次盈亏:" + percent(sale.profitPercent) + " ,最大盈亏:" + percent(sale.bestPercent) + ", 最小盈亏:" + percent(sale.worstPercent)
            + ", 总盈亏:" + percent(point.close));
    write(topOf(m_lowerPane), text::Format("成交额:%.0f元", point.amount));
}

// ---- The dialog around it

CTestPerfChartDlg::CTestPerfChartDlg(CWnd* parent, TestTradeRecords records) : CDialog(IDD, parent), m_records(std::move(records)) {}

bool CTestPerfChartDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // The window must exist before SetData, which measures its client area and font.
    m_chart.Create("CTestChartWnd", "", WS_CHILD | WS_VISIBLE, GetClientRect(), this, 0);
    m_chart.SetData(std::move(m_records));
    m_chart.SetFocus();
    // False keeps the focus just given to the chart; true would let the dialog move it to its
    // first control.
    return false;
}

bool CTestPerfChartDlg::PreTranslateMessage(MSG* message)
{
    // The dialog would otherwise use these keys itself, Enter and Esc as its buttons and the
    // arrows to move the focus. So Esc hides the cross-hair here and doesn't close the dialog.
    constexpr WPARAM chartKeys[] = { VK_RETURN, VK_ESCAPE, VK_END, VK_HOME, VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN };
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_KEYUP;
    if (!isKey || std::ranges::count(chartKeys, message->wParam) == 0)
        return CDialog::PreTranslateMessage(message);
    m_chart.SendMessage(message->message, message->wParam, message->lParam);
    return true;
}
