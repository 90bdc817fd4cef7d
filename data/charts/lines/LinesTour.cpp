// The stops of the tour at the drawing tools: each family drawn by hand, and the dialogs.

#include "data/charts/lines/DrawLineBrowseDlg.h"
#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/charts/lines/DrawToolBar.h"
#include "data/charts/lines/DrawToolDlg.h"
#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/MarkTextDlg.h"
#include "data/pages/ViewList.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/Frame.h"

namespace
{

constexpr int order = 45;

struct Sketch
{
    int tool;
    // Points that a sketch leaves out are (0, 0); how many are used depends on the tool.
    std::array<CPoint, MostAnchors> points; // per cent of the chart
    const char* text = nullptr;
};

// A chart in front, with the tool bar and without lines. The user's own come back afterwards.
class CDrawingDesk
{
public:
    // The records are copied in the initializer list, before the body empties the store; the
    // destructor puts this copy back.
    CDrawingDesk(CTour& tour, int type)
        : m_tour(tour), m_type(type), m_before(g_drawLines.GetRecords().begin(), g_drawLines.GetRecords().end())
    {
        g_drawLines.ReplaceAll({});
        OpenCodeInComView(g_stockTable->FindCodeRecordAnyMarket("600000"));
        tour.robot.Rest();
        tour.Command(type == FXT_UNIT ? CommandKlinePage : CommandIntradayPage);
        // Chart() is null until the wanted page is in front, and a chart may still be loading
        // after that. If the wait fails, m_isReady stays false and Draw refuses to start.
        m_isReady = tour.WaitUntil([this] { return Chart() && !dynamic_cast<ChartUnit*>(Chart())->IsLoading(); });
        tour.Command(CommandDrawToolBar);
    }
    // Sends the tool bar's command a second time to undo the constructor's, then restores the
    // records before asking for a repaint, so that the user's lines are what gets painted.
    ~CDrawingDesk()
    {
        m_tour.Command(CommandDrawToolBar);
        g_drawLines.ReplaceAll(std::move(m_before));
        m_tour.Command(CommandRepaintLine);
    }

    // Stops at the first sketch that fails; those after it are not tried.
    bool Draw(std::initializer_list<Sketch> sketches)
    {
        return m_isReady && std::ranges::all_of(sketches, [this](const Sketch& sketch) { return DrawOne(sketch); });
    }
    // Needs the page and the chart to exist, so call it only after Draw has succeeded.
    void Click(CPoint percent) { m_tour.robot.Click(*Page(), Place(percent)); }

private:
    static CComView* Page() { return dynamic_cast<CComView*>(g_viewList.ActiveView()); }
    // Looked up anew on each call, since the active view may change while commands are being
    // carried out.
    CUnit* Chart() const { return Page() ? Page()->GetFocusUnitOfType(m_type) : nullptr; }
    // In a chart of 800 by 400 with its corner at (20, 30), the point (25, 12) becomes (220, 78).
    // Fractions of a pixel are dropped.
    CPoint Place(CPoint percent) const
    {
        const CRect chart = Chart()->Rect;
        return chart.TopLeft() + CPoint { chart.Width() * percent.x / 100, chart.Height() * percent.y / 100 };
    }

    // Presses the tool's button as a user would and waits until it shows as checked, so no click
    // reaches the chart before the tool is active. False if the bar or the button cannot be found.
    bool Arm(int tool)
    {
        m_tour.robot.Rest();
        auto* bar = dynamic_cast<CDrawToolBar*>(dynamic_cast<CFrameWnd&>(m_tour.frame).GetControlBar(CDrawToolBar::Id));
        CRect button;
        if (!bar || !bar->GetToolBarCtrl().GetItemRect(bar->GetToolBarCtrl().CommandToIndex(tool), &button))
            return false;
        m_tour.robot.Click(bar->GetToolBarCtrl(), button.CenterPoint());
        return m_tour.WaitUntil([&] { return bar->GetToolBarCtrl().IsButtonChecked(tool); });
    }

    // Chooses the gesture by the tool: a click and a dialog for texts, a click for a single
    // anchor, otherwise a drag from the first point to the second. Success is judged by the number
    // of stored lines.
    bool DrawOne(const Sketch& sketch)
    {
        // Counted before the first click, as the wait at the end compares with it.
        const int count = g_drawLines.GetCount();
        if (!Arm(sketch.tool))
            return false;
        if (sketch.text) {
            // The click is handed over as a function, because it is what opens the dialog that
            // InDialog then works in.
            m_tour.InDialog<CTextToolDlg>([&] { Click(sketch.points[0]); },
                [&](CTextToolDlg& dialog) {
                    m_tour.robot.Type(sketch.text);
                    m_tour.Picture(sketch.tool == DrawToolText ? "text" : "pinned");
                    m_tour.robot.Click(*dialog.GetDlgItem(IDOK));
                    return true;
                });
        } else if (FindDrawTool(sketch.tool).anchors == 1) {
            Click(sketch.points[0]);
        } else {
            m_tour.robot.Press(*Page(), Place(sketch.points[0]));
            m_tour.robot.MoveTo(*Page(), Place(sketch.points[1]));
            // The picture is taken while the button is still down; measuring adds no line to the
            // store that could be shown later.
            if (sketch.tool == DrawToolMeasure)
                m_tour.Picture("measure");
            m_tour.robot.Release(*Page(), Place(sketch.points[1]));
        }
        // Tools with the full number of points get their third by a separate click after the drag.
        if (GetToolPointCount(sketch.tool) == MostAnchors)
            Click(sketch.points[2]);
        // The comparison counts as 1 or 0: with 4 lines before, 5 are expected, but still 4 after
        // measuring.
        return m_tour.WaitUntil([&] { return g_drawLines.GetCount() == count + (sketch.tool != DrawToolMeasure); });
    }

    CTour& m_tour;
    const int m_type;
    std::vector<DrawLineRecord> m_before;
    bool m_isReady = false;
};

// The picture is taken even if a sketch failed, and while the desk still exists, since its
// destructor removes the sketched lines.
bool Show(CTour& tour, int type, std::initializer_list<Sketch> sketches)
{
    CDrawingDesk desk(tour, type);
    const bool areDrawn = desk.Draw(sketches);
    tour.Picture();
    return areDrawn;
}

// Measuring stands last in the list and has its own picture taken from within DrawOne.
const TourStop straightStop(order, "lines-straight", [](CTour& tour) {
    return Show(tour, FXT_UNIT,
        { { DrawToolSegment, { { { 25, 12 }, { 40, 20 } } } }, { DrawToolArrow, { { { 50, 10 }, { 58, 20 } } } },
            { DrawToolRay, { { { 62, 25 }, { 75, 18 } } } }, { DrawToolHorizontal, { { { 50, 8 } } } },
            { DrawToolVertical, { { { 45, 30 } } } }, { DrawToolPriceLabel, { { { 70, 28 } } } },
            { DrawToolPriceChannel, { { { 30, 45 }, { 70, 38 }, { 50, 47 } } } }, { DrawToolLine, { { { 30, 70 }, { 60, 66 } } } },
            { DrawToolMeasure, { { { 25, 30 }, { 42, 24 } } } } });
});

// The two figures are dragged at different heights, 30 to 52 and 81 to 92 per cent, which keeps
// their anchors apart.
const TourStop levelsStop(order, "lines-levels", [](CTour& tour) {
    return Show(tour, FXT_UNIT,
        { { DrawToolGoldenSection, { { { 30, 52 }, { 60, 30 } } } }, { DrawToolPercentages, { { { 30, 92 }, { 60, 81 } } } } });
});

const TourStop targetsStop(order, "lines-targets", [](CTour& tour) {
    return Show(tour, FXT_UNIT,
        { { DrawToolGoldenTargets, { { { 25, 50 }, { 40, 25 }, { 50, 38 } } } },
            { DrawToolExtendedRegressionBand, { { { 55, 30 }, { 80, 30 } } } } });
});

const TourStop fansStop(order, "lines-fans-times", [](CTour& tour) {
    return Show(tour, FXT_UNIT,
        { { DrawToolGannFan, { { { 25, 52 }, { 60, 15 } } } }, { DrawToolFibonacciTimes, { { { 28, 70 }, { 30, 70 } } } },
            { DrawToolCycles, { { { 30, 88 }, { 40, 88 } } } } });
});

// The two sketches with a text go through the text dialog; the marks need just one click each.
const TourStop shapesStop(order, "lines-shapes-notes", [](CTour& tour) {
    return Show(tour, FXT_UNIT,
        { { DrawToolRectangle, { { { 22, 12 }, { 36, 28 } } } }, { DrawToolCircle, { { { 48, 22 }, { 54, 22 } } } },
            { DrawToolCircumcircle, { { { 62, 20 }, { 68, 10 }, { 74, 24 } } } }, { DrawToolArc, { { { 25, 38 }, { 35, 50 } } } },
            { DrawToolUpMark, { { { 55, 45 } } } }, { DrawToolDownMark, { { { 60, 45 } } } },
            { DrawToolText, { { { 66, 42 } } }, "放量突破" }, { DrawToolPinnedText, { { { 78, 8 } } }, "止损看前低" } });
});

// The other chart type makes the desk open the intraday page instead of the K-line page.
const TourStop intradayStop(order, "lines-intraday", [](CTour& tour) {
    return Show(tour, ZST_UNIT,
        { { DrawToolRegressionBand, { { { 16, 30 }, { 42, 30 } } } }, { DrawToolSpeedLines, { { { 50, 45 }, { 70, 20 } } } },
            { DrawToolPriceLabel, { { { 30, 10 } } } }, { DrawToolParallelRays, { { { 55, 12 }, { 75, 8 }, { 55, 16 } } } } });
});

// Uses the desk directly instead of Show, because the lines must still be there while the dialogs
// are open.
const TourStop dialogsStop(order, "lines-dialogs", [](CTour& tour) {
    CDrawingDesk desk(tour, FXT_UNIT);
    if (!desk.Draw({ { DrawToolParallelLines, { { { 25, 45 }, { 70, 30 }, { 50, 20 } } } }, { DrawToolPriceLabel, { { { 60, 10 } } } } }))
        return false;
    // This is the first anchor of the parallel lines. The click picks that line, and the
    // properties dialog must then name its tool.
    desk.Click({ 25, 45 });
    return tour.InDialog<CDrawToolDlg>(CommandEditLine, [](CDrawToolDlg& dialog) {
        return dialog.GetDlgItemText(CDrawToolDlg::ToolText) == "平行直线";
    }) && tour.InDialog<CDrawLineBrowseDlg>(CommandBrowseLines, [](CDrawLineBrowseDlg& dialog) {
        // Two is the number of lines sketched above; it comes out right because the desk has put
        // the user's own aside.
        return dialog.GetWindowText() == "画线浏览(共2个)";
    }) && tour.InDialog<CMarkTextDlg>(CommandTextMark);
});

} // namespace
