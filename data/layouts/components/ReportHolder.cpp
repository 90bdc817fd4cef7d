#include "data/layouts/components/ReportHolder.h"

#include "data/grids/GridMessages.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/components/WindowAdapter.h"
#include "data/store/settings/UserSettings.h"

namespace
{

constexpr int RefreshTimer = 2;
constexpr int CommandFirstOfReport = 33069, CommandLastOfReport = 33081;

bool IsLayoutInFront() { return dynamic_cast<CComView2*>(g_viewList.ActiveView()) != nullptr; }
bool OpensByClick() { return g_settings.layoutLinkMode != LinkByDoubleClick && IsLayoutInFront(); }

bool MovesChosenRow(unsigned key)
{
    if (key == VK_HOME || key == VK_END)
        return IsKeyDown(VK_CONTROL);
    return key == VK_PRIOR || key == VK_NEXT || key == VK_UP || key == VK_DOWN;
}

class CReportHolderAdapter : public CWindowAdapter<CReportHolder>
{
public:
    explicit CReportHolderAdapter(const UnitCreateBlock& block) : CWindowAdapter(block) { m_component.adapter = this; }

    int Create(HWND parent) override { return m_component.Open(parent, "hidef10wnd"); }

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_KEYDOWN || message == WM_KEYUP || message == WM_UNIT_REPAINTALL)
            m_component.SendMessage(message, wParam, lParam);
        if (message == WM_GRID_RESETTABS)
            m_component.GetGrid().FollowOwnBlocks();
        if (message == WM_REFRESH_VIEWS && m_component.GetGrid().HasOldFigures())
            m_component.GetGrid().Recalculate();
        if (message == WM_UNIT_LAYOUTLOADED)
            m_component.GetGrid().MarkList({ static_cast<int>(lParam), static_cast<int>(wParam) });
        return m_component.GetGrid().OnNotice(message);
    }
};

const AdapterClass<CReportHolderAdapter> registered(RMREPORT_UNIT);

} // namespace

BEGIN_MESSAGE_MAP(CReportHolder, CComponentWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_KEYDOWN()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_RBUTTONUP()
    ON_WM_MOUSEWHEEL()
    ON_WM_TIMER()
    ON_COMMAND_RANGE(CommandFirstOfReport, CommandLastOfReport, OnGridCommand)
    ON_COMMAND_RANGE(CommandFirstBlockKind, CommandLastBlockKind, OnGridCommand)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstBlockKind, CommandLastBlockKind, OnUpdateKind)
END_MESSAGE_MAP()

int CReportHolder::OnCreate(CREATESTRUCT*)
{
    if (!m_grid.CreateControls(this))
        return -1;
    SetTimer(RefreshTimer, CHotBlockReportGrid::RefreshMilliseconds);
    // Once the page is whole: the first computation may wait for quotes.
    const int kind = std::clamp(g_settings.currentBlock, 0, CommandLastBlockKind - CommandFirstBlockKind);
    PostMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstBlockKind + kind));
    return 0;
}

LRESULT CReportHolder::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_VRLN_HSCROLL: m_grid.ScrollToColumn(static_cast<int>(wParam)); return 0;
    case WM_VRLN_VSCROLL: m_grid.OnScroll(false, static_cast<int>(wParam)); return 0; // the chosen block stays chosen
    case WM_GRID_SYNCTABS: m_grid.SyncTabs(); return 0;
    case WM_UNIT_REPAINTALL:
        m_grid.ResetScrollBars();
        Invalidate();
        return 0;
    case WM_GRID_BLOCKCMD: return adapter->NotifyHost(message, wParam, lParam);
    default: return m_grid.OnNotice(message) ? 1 : CComponentWnd::WindowProc(message, wParam, lParam);
    }
}

void CReportHolder::OnPaint()
{
    CPaintDC dc(this);
    m_grid.Paint(&dc);
}

void CReportHolder::OnKeyDown(unsigned key, unsigned, unsigned)
{
    m_grid.OnKeyDown(static_cast<int>(key));
    if (key == VK_RETURN || (g_settings.layoutLinkMode == LinkByClickAndKeys && MovesChosenRow(key)))
        m_grid.OpenSelectedBlock();
}

void CReportHolder::OnLButtonDown(unsigned, CPoint at)
{
    m_grid.OnLButtonDown(at);
    if (OpensByClick())
        m_grid.OpenSelectedBlock();
}

void CReportHolder::OnLButtonDblClk(unsigned, CPoint at)
{
    if (!OpensByClick() && m_grid.OnRowClick(at))
        m_grid.OpenSelectedBlock();
}

bool CReportHolder::OnMouseWheel(unsigned, short delta, CPoint)
{
    OnKeyDown(delta < 0 ? VK_DOWN : VK_UP, 1, 0);
    return true;
}

void CReportHolder::OnTimer(std::uintptr_t)
{
    if (IsLayoutInFront())
        m_grid.RefreshByTimer();
}

// Another kind or interval begins at its first block. The grids list it, as if the user had clicked on it.
void CReportHolder::OnGridCommand(int id)
{
    // Until a block or a kind is chosen, the grids have lists of their own.
    const bool leadsGrids = m_grid.HasMark() || (m_grid.HasFigures() && id >= CommandFirstBlockKind);
    m_grid.OnCommand(id);
    if (leadsGrids && !m_grid.HasMark() && OpensByClick())
        m_grid.OpenSelectedBlock();
}

void CReportHolder::OnUpdateKind(CCmdUI* ui) { ui->SetCheck(ui->m_nID - CommandFirstBlockKind == m_grid.GetReportKind()); }
