/*
 * Runs a window for one past day of an instrument: a chart on the left, and on the right one of
 * three details above a switch bar. Both are units that share m_table and are driven by messages
 * through Send. A new day or tab first updates the state and the units, then calls Reload, which
 * drops the request id. The units ask for a fresh one, and OnQuoteReply passes each reply to its
 * slot. Neighbouring days come from the source window, which StepDay asks.
 */
#include "data/fxt/UnitTabDlg.h"

#include "data/fxt/KlineBars.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartRouting.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/quote/DialogRequests.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

struct DetailRow
{
    const char* text;
    int type;
    int style;
};
// The place of a row is the number of its tab and also the distance of its command from
// CommandFirstPastDayTab.
constexpr DetailRow details[CUnitTabDlg::TabCount] = { { "分笔", TICK_UNIT, TICK_SMALL }, { "分钟", FSB_UNIT, FSB_SMALL },
    { "数值", HISK_UNIT, 0 } };

constexpr std::uint32_t intradayPageMode = 0x10000;
constexpr int switchBarId = 194, switchBarHeight = 18;
constexpr int narrowestDetail = 178, widestDetail = 320;
constexpr int borderReach = 5;
constexpr CPoint smallestWindow { 560, 320 };
constexpr unsigned refreshPeriod = 5000;

// The tab and the style that the user chose last; the next window opens with them.
int g_keptTab = CUnitTabDlg::TradesTab;
// Both are written when a window is destroyed, so the one that closes last decides.
int g_keptStyle = ZST_BIG;

} // namespace

BEGIN_MESSAGE_MAP(CUnitTabDlg, CDialog)
    ON_WM_DESTROY()
    ON_WM_SIZE()
    ON_WM_GETMINMAXINFO()
    ON_WM_PAINT()
    ON_WM_TIMER()
    ON_WM_ERASEBKGND()
    ON_WM_CAPTURECHANGED()
    ON_MESSAGE(WM_SET_REQUEST_VIEW, OnSetRequestView)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_UNIT_NOTIFY, OnUnitNotify)
    ON_MESSAGE(WM_UNIT_INDEXRELOAD, OnIndexReload)
    ON_COMMAND_RANGE(CommandFirstPastDayTab, CommandLastPastDayTab, OnDetailTab)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstPastDayTab, CommandLastPastDayTab, OnUpdateDetailTab)
    ON_COMMAND_RANGE(CommandFirstDayCount, CommandLastDayCount, OnMultiDay)
    ON_UPDATE_COMMAND_UI_RANGE(CommandFirstDayCount, CommandLastDayCount, OnUpdateMultiDay)
    ON_COMMAND(CommandOverlayPastIndex, OnOverlayIndex)
    ON_UPDATE_COMMAND_UI(CommandOverlayPastIndex, OnUpdateOverlayIndex)
    ON_COMMAND(CommandFlipIntraday, OnFlipAxis)
    ON_UPDATE_COMMAND_UI(CommandFlipIntraday, OnUpdateFlipAxis)
    ON_COMMAND(CommandNextIntradayPane, OnNextPane)
    ON_COMMAND(CommandExport, OnExport)
END_MESSAGE_MAP()

CUnitTabDlg::CUnitTabDlg(CWnd* source, int codeIndex, const RecalledBar& day)
    : CDialog(IDD, source), m_pSourceWnd(source ? source->m_hWnd : 0), m_codeIndex(codeIndex), m_date(day.bar.date),
      m_detailTab(g_keptTab), m_table { .recalledBar = day }
{}

// The window has to go while this class is still whole, because OnDestroy uses its units and
// table.
CUnitTabDlg::~CUnitTabDlg() { DestroyWindow(); }

bool CUnitTabDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_pSwitchBar.SetStyle(SwitchFlatEqual);
    m_pSwitchBar.UseScheme(12);
    m_pSwitchBar.Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, {}, this, switchBarId);
    for (int tab = 0; tab < TabCount; ++tab)
        m_pSwitchBar.InsertItem(tab, details[tab].text, WM_COMMAND, static_cast<WPARAM>(CommandFirstPastDayTab + tab));

    m_table.count = SlotCount;
    CreateUnit(ChartSlot, ZST_UNIT, g_keptStyle);
    CreateUnit(DetailSlot, details[m_detailTab].type, details[m_detailTab].style);
    Layout();
    // Comes after both units have their place, as it makes them ask for data and paint.
    Reload();
    SetTimer(UnitTimer5s, refreshPeriod);
    SetFocus();
    // The focus was set by hand; true would let the dialog move it to its first control.
    return false;
}

void CUnitTabDlg::OnDestroy()
{
    g_keptTab = m_detailTab;
    if (const CUnit* chart = GetUnit(ChartSlot))
        g_keptStyle = chart->Style;
    // The table goes before the units, so it never points to a unit that is gone.
    m_table = {};
    m_units = {};
}

// ---- Units

void CUnitTabDlg::CreateUnit(int slot, int type, int style)
{
    // Clears the slot in the table before the old unit dies, and lets it die before the new one is
    // made. The new unit gets its code, then its date, but no place and no data: the caller
    // follows with Layout and Reload.
    std::unique_ptr<CUnit>& unit = m_units[static_cast<size_t>(slot)];
    m_table.units[slot] = nullptr;
    unit.reset();
    unit = MakeUnit(
        { .Host = this, .PageMode = intradayPageMode, .UnitTable = &m_table, .UnitId = slot, .Type = type, .Style = style, .Option2 = 1 });
    m_table.units[slot] = unit.get();
    if (RecordOf(m_codeIndex))
        Send(slot, WM_UNIT_SETCODE, static_cast<WPARAM>(m_codeIndex));
    SetUnitDate(slot);
}

void CUnitTabDlg::SetUnitDate(int slot)
{
    Send(slot, WM_UNIT_SETVALUE, static_cast<WPARAM>(m_date));
    const CodeRecord* code = RecordOf(m_codeIndex);
    if (!code)
        return;
    // Splits the date by division: 20230506 gives 2023, then 202305 % 100 = 5, then 6.
    SetWindowText(text::Format("%s(%s) %04d年%02d月%02d日 星期%s PageUp/Down:前后日 %s(R)", std::string(text::Field(code->name)).c_str(),
        std::string(text::Field(code->code)).c_str(), m_date / 10000, m_date / 100 % 100, m_date % 100, GetWeekdayName(m_date),
        g_state.productTitle.c_str()));
}

int CUnitTabDlg::Send(int slot, std::uint32_t message, WPARAM wParam, LPARAM lParam) const
{
    CUnit* unit = GetUnit(slot);
    // An empty slot answers 0, so callers need not check for a unit.
    return unit ? unit->ProcessMsg(message, wParam, lParam) : 0;
}

void CUnitTabDlg::SendToUnits(std::uint32_t message, WPARAM wParam, LPARAM lParam) const
{
    for (int slot = 0; slot < SlotCount; ++slot)
        Send(slot, message, wParam, lParam);
}

void CUnitTabDlg::SetDetailTab(int tab)
{
    // Choosing the open tab again keeps its unit and its data.
    if (tab == m_detailTab || tab < 0 || tab >= TabCount)
        return;
    m_detailTab = tab;
    CreateUnit(DetailSlot, details[tab].type, details[tab].style);
    Layout();
    Reload();
}

void CUnitTabDlg::StepDay(bool forward)
{
    RecalledBar day;
    // SendMessage returns only after the source has handled it, so a pointer to the local bar will
    // do.
    const auto date = static_cast<int>(::SendMessage(m_pSourceWnd, WM_UNIT_STEPBAR, forward, reinterpret_cast<LPARAM>(&day)));
    if (date <= 0 || date == m_date)
        return;
    m_date = date;
    // Stored before the units learn the date, so that they find the new day's bar in the shared
    // table.
    m_table.recalledBar = day;
    for (int slot = 0; slot < SlotCount; ++slot)
        SetUnitDate(slot);
    Reload();
}

void CUnitTabDlg::TakeBar(const DayRecord& bar)
{
    // Bars of other days are ignored. The table is updated under every tab, but only the figures
    // are painted at once.
    if (bar.date != m_date)
        return;
    m_table.recalledBar.bar = bar;
    if (m_detailTab == FiguresTab)
        Send(DetailSlot, WM_PAINT);
}

// ---- Places

void CUnitTabDlg::Layout()
{
    // A size message can arrive before OnInitDialog has made the switch bar.
    if (!m_pSwitchBar.m_hWnd)
        return;
    const CRect client = GetClientRect();
    // A narrow window limits the panel without changing the setting. In a client area of 560 by
    // 320 with a setting of 200, the border lies at 360 and the switch bar at 302.
    const int width = std::min(g_settings.historyPanelWidth, client.right);
    const int border = client.right - width, bar = std::max(client.bottom - switchBarHeight, 0);
    Send(ChartSlot, WM_UNIT_PLACE, 0, MAKELPARAM(border, client.bottom));
    Send(DetailSlot, WM_UNIT_PLACE, MAKEWPARAM(border, 0), MAKELPARAM(width, bar));
    m_pSwitchBar.SetWindowPos(nullptr, border, bar, width, switchBarHeight);
    m_pSwitchBar.RecalcLayout();
    m_pSwitchBar.SetCurSel(m_detailTab);
    Invalidate();
}

void CUnitTabDlg::OnTimer(std::uintptr_t timer)
{
    // Pages load anew once their link is back; so does this window, which is none.
    const CUnit* chart = GetUnit(ChartSlot);
    const bool isConnected = chart && chart->IsHqConnected();
    // True only on the step from unconnected to connected, so a lasting link does not reload every
    // five seconds.
    if (!std::exchange(m_wasConnected, isConnected) && isConnected)
        Reload();
    SendToUnits(WM_TIMER, timer);
}
void CUnitTabDlg::OnSize(unsigned, int, int) { Layout(); }
void CUnitTabDlg::OnGetMinMaxInfo(MINMAXINFO* limits) { limits->ptMinTrackSize = smallestWindow; }

void CUnitTabDlg::OnPaint()
{
    {
        // Marks the window as painted; without it Windows would keep sending WM_PAINT. The block
        // ends before the units paint.
        const CPaintDC painted(this);
    }
    SendToUnits(WM_PAINT);
}

// ---- Requests

// Replies to what was asked before carry another id and are passed over, so both units ask anew.
void CUnitTabDlg::Reload()
{
    const CUnit* chart = GetUnit(ChartSlot);
    m_wasConnected = chart && chart->IsHqConnected();
    // Zero makes the next OnSetRequestView take a new id.
    m_requestId = 0;
    SendToUnits(WM_UNIT_RELOAD);
    Invalidate();
}

LRESULT CUnitTabDlg::OnSetRequestView(WPARAM, LPARAM)
{
    // The first unit to ask after a reload takes the id and the other gets the same one. The
    // channel of a reply then tells them apart.
    if (!m_requestId)
        m_requestId = TakeDialogRequestId(m_hWnd, KindUnitTabDlg);
    return m_requestId;
}

LRESULT CUnitTabDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    // Only channels 0 and 1 are passed on to units.
    if (channel > 1)
        return 0;
    const auto [slot, sub] = FindReplyTarget(m_requestId, static_cast<int>(channel));
    Send(slot, WM_QUOTE_REPLY, static_cast<WPARAM>(sub), static_cast<LPARAM>(channel));
    if (slot == ChartSlot)
        Send(DetailSlot, WM_PAINT); // the minutes tell what the day's changes count from
    return 0;
}

LRESULT CUnitTabDlg::OnUnitNotify(WPARAM kind, LPARAM minute)
{
    constexpr WPARAM cursorMinute = 1;
    // Passes the minute under the chart's cursor to the detail, so that both show the same time.
    if (kind == cursorMinute)
        Send(DetailSlot, WM_UNIT_MINUTE1, static_cast<WPARAM>(minute));
    return 0;
}

// ---- Commands

bool CUnitTabDlg::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    // The chart is offered a command first; what it takes never reaches the message map.
    return (code == 0 && OnChartCommand(id, GetUnit(ChartSlot), ZST_UNIT, ui)) || CDialog::OnCmdMsg(id, code, ui);
}

void CUnitTabDlg::OnDetailTab(int id) { SetDetailTab(id - CommandFirstPastDayTab); }
void CUnitTabDlg::OnUpdateDetailTab(CCmdUI* ui) { ui->SetCheck(ui->m_nID - CommandFirstPastDayTab == m_detailTab); }

void CUnitTabDlg::OnMultiDay(int id)
{
    CUnit* chart = GetUnit(ChartSlot);
    if (!chart)
        return;
    // Dropped before the chart asks for its earlier days, so replies to the former request no
    // longer match.
    m_requestId = 0;
    ShowEarlierDays(*chart, id - CommandFirstDayCount);
    Send(DetailSlot, WM_PAINT, 1);
}

void CUnitTabDlg::OnUpdateMultiDay(CCmdUI* ui)
{
    ui->Enable(GetUnit(ChartSlot) != nullptr);
    UpdateDayCountCommand(g_charts.past, ui);
}

void CUnitTabDlg::OnOverlayIndex()
{
    g_settings.pastIndexOverlay = !g_settings.pastIndexOverlay;
    Send(ChartSlot, WM_UNIT_AUTOOVERLAY); // the chart reads the setting; the overlays of the pages stay
}

void CUnitTabDlg::OnUpdateOverlayIndex(CCmdUI* ui) { ui->SetCheck(g_settings.pastIndexOverlay); }

void CUnitTabDlg::OnFlipAxis()
{
    g_charts.isIntradayFlipped = !g_charts.isIntradayFlipped;
    Send(ChartSlot, WM_UNIT_REPAINTALL);
}

void CUnitTabDlg::OnUpdateFlipAxis(CCmdUI* ui) { ui->SetCheck(g_charts.isIntradayFlipped); }
void CUnitTabDlg::OnNextPane() { Send(ChartSlot, WM_UNIT_AUXPANESTEP); }

void CUnitTabDlg::OnExport()
{
    const CodeRecord* code = RecordOf(m_codeIndex);
    ExportChoice choice;
    // The proposed name joins date and code, as in 20230506-600000. Cancelling the dialog ends the
    // export.
    if (!code || CheckTerminalMode() || !AskExport(this, std::to_string(m_date) + "-" + std::string(text::Field(code->code)), choice))
        return;
    if (choice.format == ExportChoice::Picture) {
        // Redrawn once the dialog has closed, before the picture is taken.
        RedrawWindow();
        return TellExportResult(m_hWnd, choice.path, SavePagePicture(*this, choice.path));
    }
    // Null for another tab as well as for a unit of another type; both end in the message.
    auto* trades = m_detailTab == TradesTab ? dynamic_cast<ChartUnit*>(GetUnit(DetailSlot)) : nullptr;
    if (trades)
        ExportTrades(m_hWnd, *trades, choice.path);
    else
        ShowMessageBox(m_hWnd, "仅分时成交明细能导出文本数据!", MB_OK | MB_ICONWARNING);
}

// ---- Keys

bool CUnitTabDlg::PreTranslateMessage(MSG* message) { return TranslateKey(*message) || CDialog::PreTranslateMessage(message); }

// True means that the key is used up and goes no further.
bool CUnitTabDlg::TranslateKey(const MSG& message)
{
    const int key = static_cast<int>(message.wParam);
    const auto post = [this](int command) { return PostMessage(WM_COMMAND, static_cast<WPARAM>(command)); };
    switch (message.message) {
    // Alt with 1 to 9 picks the day counts from the first on, so Alt+3 posts the first command
    // plus 2; Alt+0 posts the last.
    case WM_SYSKEYDOWN: return key >= '0' && key <= '9' && post(key == '0' ? CommandLastDayCount : CommandFirstDayCount + key - '1');
    case WM_KEYDOWN:
        // If the chart had no cursor to remove, the key goes on to the dialog, which closes on it.
        if (key == VK_ESCAPE)
            return Send(ChartSlot, WM_KEYDOWN, VK_ESCAPE) == 1; // its cursor goes first
        if (key == VK_DELETE)
            return post(IDCANCEL);
        if (key == 'W' || key == VK_F8)
            return post(CommandRangeStatistics);
        SendToUnits(WM_KEYDOWN, message.wParam, 1);
        return false; // else nothing would be typed: the character comes after the key
    case WM_CHAR: SendToUnits(WM_CHAR, message.wParam, 1); return true;
    // Acting on release makes a key that is held down step one day only.
    case WM_KEYUP:
        if (key == VK_PRIOR || key == VK_NEXT)
            StepDay(key == VK_NEXT);
        else if (key == VK_ADD)
            SetDetailTab((m_detailTab + (IsKeyDown(VK_SHIFT) ? TabCount - 1 : 1)) % TabCount);
        return false;
    default: return false;
    }
}

// ---- Mouse

LRESULT CUnitTabDlg::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // This range covers moves, the left button with its double click, and the right button's press
    // and release. The wheel is above it and stays with the dialog.
    if (message < WM_MOUSEMOVE || message > WM_RBUTTONUP)
        return CDialog::WindowProc(message, wParam, lParam);
    OnMouse(message, wParam, message_map::Point(lParam));
    return 0;
}

void CUnitTabDlg::OnMouse(std::uint32_t message, WPARAM keys, CPoint at)
{
    // The border comes first, so a drag never reaches the units beneath it.
    if (DragBorder(message, at))
        return;
    ::SetCursor(IDC_ARROW);
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (const CUnit* unit = GetUnit(slot); unit && unit->Rect.PtInRect(at))
            Send(slot, message, keys, MAKELPARAM(at.x, at.y));
    }
}

bool CUnitTabDlg::DragBorder(std::uint32_t message, CPoint at)
{
    const int width = GetClientRect().right - at.x;
    // Measured from the right edge: at a client width of 800 and a setting of 200, x from 595 to
    // 605 grabs. Only a move or a left press counts, so a release there without a drag still
    // reaches a unit.
    const bool isGrabbed = std::abs(width - g_settings.historyPanelWidth) <= borderReach && message <= WM_LBUTTONDOWN;
    if (!m_splitting && !isGrabbed)
        return false;
    ::SetCursor(IDC_SIZEWE);
    if (message == WM_LBUTTONDOWN) {
        // Keeps the moves coming when the mouse leaves the window.
        SetCapture();
        m_splitting = true;
    } else if (m_splitting) {
        // Dragging to x 400 of 800 would give 400 and is held at 320.
        g_settings.historyPanelWidth = std::clamp(width, narrowestDetail, widestDetail);
        Layout();
        if (message == WM_LBUTTONUP) {
            // Cleared first, because ReleaseCapture sends WM_CAPTURECHANGED before it returns.
            m_splitting = false;
            ReleaseCapture();
        }
    }
    return true;
}
