#include "data/fxt/FxtUnit.h"

#include "data/fxt/CursorDataDlg.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/CodeGroups.h"

#include <algorithm>

static const UnitClass<CFxtUnit> klineChart(FXT_UNIT);

CFxtUnit::CFxtUnit(const UnitCreateBlock* block) : CUnit(block)
{
    m_layout.m_isCompact = Style == CompactStyle;
    m_periodChosen = m_periodByHand = IsValidPeriod(g_settings.defaultPeriod) ? g_settings.defaultPeriod : PeriodDay;
    m_bars.SetPeriod(m_periodChosen);
    LoadChartDefaults();
    if (g_shell.activeIndex)
        CodeGroup = GetCodeGroupForUnit(g_shell.activeIndex());
    m_panes.Begin();
    if (!m_layout.m_isCompact) {
        for (const int kind : { GbbqMine, GgbwMine, FcMine, ThunderMine, DsdivMine, SignMine, CjmxMine })
            m_marks.events.push_back(std::make_unique<CKlineInfoMine>(kind, m_layout));
    }
    if (!Host)
        return;
    m_tip.CreateFor(Host);
    if (!m_layout.m_isCompact)
        m_strip.Create(g_settings.klineTab);
}

CFxtUnit::~CFxtUnit()
{
    SaveChartDefaults();
    CloseDataWindow();
    if (m_drag.kind != Drag::None)
        ClipCursor(nullptr);
    if (Host && Host->m_hWnd)
        m_tip.RemoveTool(Host);
}

void CFxtUnit::Notify(Notice kind)
{
    if (Host)
        Host->SendMessage(WM_UNIT_NOTIFY, static_cast<WPARAM>(kind), UnitId);
}

// ---- What pages ask

void CFxtUnit::SetYAxisMode(int mode)
{
    m_layout.m_axisWidth = mode == 1 ? 0 : AxisColumnWidth;
    Spoil(Places);
}

void CFxtUnit::SetKlineStyle(int style)
{
    m_bars.SetStyle(std::clamp(style, 0, 2));
    if (m_bars.GetCount() == 0)
        return;
    // The new bars may cover other spans of time. The chart goes on showing the same days.
    const bool wasAtEnd = m_layout.IsAtEnd();
    const int date = m_bars.GetBar(m_layout.m_lastBar).date;
    CancelCursor();
    m_marks.rangeStart = m_marks.rangeEnd = -1;
    m_bars.Rebuild();
    m_layout.m_lastBar = wasAtEnd ? m_bars.GetCount() - 1 : std::max(m_layout.FindBarByDate(date), 0);
    if (!OnPanesChanged(m_panes.ReapplyRememberedOverlays()))
        m_panes.RefreshOverlays();
    LoadMines();
    m_panes.CalcAllSeries();
    Spoil(Scales);
    LoadBarsForAverages(); // rises and falls are fewer than the days they are made of
}

void CFxtUnit::SetPanMode(bool on)
{
    m_panMode = on;
    if (on)
        return;
    m_layout.ResetPan();
    Spoil(Scales);
    Repaint();
}

// ---- What one chart hands to the next

constexpr int fewestFirstBars = 20, mostBlocks = 4; // that each instrument is to bring, also over a slow link

// 0: as many as before.
int CFxtUnit::GetFirstBarsSetting() const
{
    const int setting = IsInLayout() ? g_settings.firstBarsMulti : g_settings.firstBars;
    return setting >= fewestFirstBars ? std::min(setting, g_state.BarsPerBlock()) : 0;
}

// Who sees all the bars that there are has no wish for a closer look.
int CFxtUnit::GetZoom() const
{
    const int count = m_bars.GetCount();
    const int zoom = m_layout.m_barsWanted < count ? m_layout.m_barsWanted - EmptySlots : std::max(count, m_defaultBars);
    return std::clamp(zoom, fewestFirstBars, mostBlocks * g_state.BarsPerBlock());
}

// The next instrument or period, and the same one loaded anew, show as many bars as the user has zoomed to, or wants in all charts.
void CFxtUnit::KeepZoom()
{
    const int setting = GetFirstBarsSetting();
    m_defaultBars = setting > 0 ? setting : GetZoom();
    m_layout.m_barsWanted = m_defaultBars + EmptySlots;
}

void CFxtUnit::LoadChartDefaults()
{
    const int most =
        g_state.BarsPerBlock() * (m_layout.m_isCompact || IsInLayout() ? 1 : mostBlocks); // one chart among many has little room
    m_defaultBars = g_charts.InitShowNum > 0 ? g_charts.InitShowNum : std::clamp(g_charts.barCount, fewestFirstBars, most);
    KeepZoom();
    m_bars.SetStyle(g_charts.klineStyle);
    m_layout.m_axisMode = g_charts.klineAxis;
    m_layout.m_isFlipped = g_charts.isKlineFlipped;
    if (m_layout.m_isCompact)
        m_layout.m_paneSplit[2] = { 0.75f, 1.0f };
    else if (g_charts.paneShares.size() == m_layout.m_paneSplit.size())
        m_layout.m_paneSplit = g_charts.paneShares;
}

void CFxtUnit::SaveChartDefaults()
{
    if (IsInLayout() || m_layout.m_isCompact || UnitId != 0)
        return;
    g_charts.barCount = GetZoom();
    g_charts.klineStyle = m_bars.GetStyle();
    g_settings.klineTab = m_strip.GetTab();
}

// ---- Painting

void CFxtUnit::Repaint()
{
    Spoil(Picture);
    if (!Host || IsRectEmpty())
        return;
    PreparePicture(); // keys and mouse rely on it at once
    m_repaint.Want();
}

void CFxtUnit::RepaintNow()
{
    if (!Code || !Host->IsWindowVisible() || IsRectEmpty())
        return;
    CUnitPageDC page(*this);
    Paint(&page);
}

void CFxtUnit::PreparePicture()
{
    if (m_picture.Fit())
        Spoil(Places);
    if (m_stale < Scales || !m_picture.HasRoom())
        return;
    if (m_stale == Places)
        m_layout.LayoutPanes(
            CFxtPicture::TitleHeight(), m_picture.HasQuoteLine(), m_panes.FindSeries(0, SystemFormula) ? RoomForSignals : 0);
    m_layout.LayoutBars();
    m_stale = Picture;
    PublishView();
}

// The costs beside the chart stand level with its prices. They stay on the day that the user points at.
void CFxtUnit::PublishView()
{
    const bool isFollowed = m_marks.cursor.IsOn() && !g_charts.isCursorLocked;
    PublishCursorState(m_layout.FindCursor(m_marks.cursor).y, isFollowed ? GetCursorBar() : m_layout.m_lastBar);
    Notify(BarsNotice);
    if (m_marks.cursor.IsOn())
        OnCursorMoved();
    else if (m_hasBoxes)
        FollowMouse(m_lastMouse);
}

void CFxtUnit::Paint(CDC* page)
{
    PreparePicture();
    if (m_stale != Fresh)
        m_picture.Paint(m_drawnLines);
    if (m_stale == Picture)
        m_stale = Fresh;
    m_picture.GetLayer().ShowPicture(page);
    PaintLayer(page);
}

void CFxtUnit::PaintLayer(CDC* page)
{
    m_drawnLines.PaintLayer(page, m_picture.GetLayer());
    const bool isDragged = m_drag.kind == Drag::Band || m_drag.kind == Drag::Border || m_isBandKept;
    if (isDragged)
        DrawDrag(page);
    const bool hasCross = m_marks.cursor.IsOn() && !isDragged;
    if (hasCross || m_hasBoxes)
        m_picture.PaintCursor(page, hasCross ? m_layout.FindCursor(m_marks.cursor) : m_lastMouse, hasCross);
}

void CFxtUnit::UpdateCursor()
{
    if (!Host || m_stale != Fresh || IsRectEmpty())
        return;
    CUnitPageDC page(*this);
    m_picture.GetLayer().Erase(&page);
    PaintLayer(&page);
}
