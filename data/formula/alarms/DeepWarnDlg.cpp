/*
 * Shows the records of g_deepWarnRecords in a modeless window and lets the user choose their kinds
 * and block. CDeepWarnList filters, draws, hit-tests and selects; the dialog passes input to it
 * and then invalidates itself. A timer refilters when the number of records or, under the filter
 * for the current instrument, the instrument in front has changed. Confirmed settings are
 * announced to the views and refilter the monitor if it is open.
 */
#include "data/formula/alarms/DeepWarnDlg.h"

#include "data/controls/ColorScheme.h"
#include "data/formula/alarms/WindowPlace.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/View.h"

namespace
{

constexpr int WatchTimer = 256;
constexpr unsigned WatchMilliseconds = 500;

WindowPlace g_place { "DeepWarnDlg" };

class CDeepWarnSettingsDlg : public CDialog
{
public:
    static constexpr int IDD = 11018;
    explicit CDeepWarnSettingsDlg(CWnd* parent) : CDialog(IDD, parent) {}

    void DoDataExchange(CDataExchange* exchange) override
    {
        // Kind 0 has no check box. Kind 3 belongs to control 1553, so kinds from 20 on would run
        // into OwnBlockCheck at 1570.
        for (int kind = 1; kind < std::ssize(g_settings.deepAlarmKinds); ++kind)
            DDX_Check(exchange, KindChecks + kind, g_settings.deepAlarmKinds[kind]);
        DDX_Check(exchange, OwnBlockCheck, g_state.hasBigVolumeBlock);
    }

    bool OnInitDialog() override
    {
        CDialog::OnInitDialog();
        m_blocks.SubclassDlgItem(BlockCombo, this);
        // The last match stays selected: the favorites serve as the fallback, and a later block
        // with the stored abbreviation takes their place.
        for (int block = 0; block < FirstOwnBlock + std::ssize(g_userBlocks); ++block) {
            m_blocks.AddString(GetUserBlockName(block));
            if (block == FavoritesBlock || GetUserBlockAbbr(block) == g_state.bigVolumeBlock)
                m_blocks.SetCurSel(block);
        }
        return true;
    }

    void OnOK() override
    {
        // The row serves as the block number, which holds because OnInitDialog adds the blocks in
        // order from 0. Sorting the box would break this.
        g_state.bigVolumeBlock = GetUserBlockAbbr(m_blocks.GetCurSel());
        LoadUserBlocks();
        // The base class runs DoDataExchange, and only then do the check boxes reach the settings;
        // cancelling leaves them unchanged.
        CDialog::OnOK();
    }

private:
    enum Control { KindChecks = 1550, OwnBlockCheck = 1570, BlockCombo };
    CComboBox m_blocks;
};

void EditSettings(CWnd& frame)
{
    if (CDeepWarnSettingsDlg(&frame).DoModal() != IDOK)
        return;
    g_viewList.PostToAll(WM_RADAR_SIGNAL);
    // Find gives null while the monitor isn't open; it will filter anew when it opens.
    if (auto* monitor = g_modelessDialogs.Find<CDeepWarnDlg>())
        monitor->Refilter();
}

const FrameCommand showsMonitor(CommandMonitorWindow, [](CWnd& frame) { g_modelessDialogs.Show<CDeepWarnDlg>(&frame); });
const FrameCommand setsMonitor(CommandMonitorSettings, EditSettings);
const MenuEntry settingsEntry(CommandMonitorSettings, "主力监控设置", CommandMonitorWindow);

const TourStop monitorStop(442, "alarm-monitor", [](CTour& tour) {
    const auto fills = [&](CDeepWarnDlg& monitor) {
        return !g_bHqConnected || tour.WaitUntil([&] { return monitor.GetList().Count() > 0; });
    };
    return tour.InDialog<CDeepWarnDlg>(CommandMonitorWindow, fills) && tour.InDialog<CDeepWarnSettingsDlg>(CommandMonitorSettings);
});

} // namespace

BEGIN_MESSAGE_MAP(CDeepWarnDlg, CDialog)
    ON_WM_DESTROY()
    ON_WM_PAINT()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_MOUSEWHEEL()
    ON_MESSAGE(WM_UNIT_LEAVEROW, OnLeaveRow)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
END_MESSAGE_MAP()

bool CDeepWarnDlg::OnInitDialog()
{
    constexpr int rightGap = 208, bottomGap = 80;
    CDialog::OnInitDialog();
    g_place.Restore(*this, rightGap, bottomGap);
    Refilter();
    SetTimer(WatchTimer, WatchMilliseconds);
    return true;
}

// The index and count are noted together with the filtering, since OnTimer compares against them.
// If they weren't updated here, it would refilter at each tick.
void CDeepWarnDlg::Refilter()
{
    m_currentIndex = GetActiveViewCodeIndex();
    m_recordCount = g_deepWarnRecords.size();
    m_list.Refilter(m_currentIndex);
    Invalidate();
}

void CDeepWarnDlg::OnTimer(std::uintptr_t)
{
    // A negative index means that no instrument is in front; the list then stays with the last
    // one. Under other filters a change of instrument doesn't matter.
    const int inFront = GetActiveViewCodeIndex();
    if (m_recordCount != g_deepWarnRecords.size() || (m_list.filter == FilterCurrent && inFront >= 0 && inFront != m_currentIndex))
        Refilter();
}

void CDeepWarnDlg::OnPaint()
{
    const CRect room = GetClientRect();
    CPaintDC dc(this);
    const CPriceColors colors(!IsFed());
    dc.FillSolidRect(room, g_scheme[SchemeBackground]);
    dc.SetBkMode(TRANSPARENT);
    CTextSheet sheet(&dc);
    m_list.DrawDeepWarnItem(sheet, room.Size());
    sheet.Draw();
}

void CDeepWarnDlg::OnLButtonDown(unsigned, CPoint at)
{
    // Buttons have lower codes than rows, and the settings button lies below the filter buttons,
    // so it must be tested first. The filter buttons count downwards: FirstFilterButton gives
    // filter 0 and the code below it filter 1.
    const int hit = m_list.HitTestDeepWarnItem(at);
    if (hit <= CDeepWarnList::SettingsButton)
        return PostFrameCommand(CommandMonitorSettings);
    if (hit <= CDeepWarnList::FirstFilterButton) {
        m_list.filter = CDeepWarnList::FirstFilterButton - hit;
        return Refilter();
    }
    m_list.Select(hit);
    Invalidate();
}

void CDeepWarnDlg::OnLButtonDblClk(unsigned, CPoint at)
{
    const CodeRecord* code = m_list.TakeDoubleClick(at);
    Invalidate();
    if (code)
        OpenCodeInCurrentComView(code);
}

int CDeepWarnDlg::GetRowsPerPage() const { return CDeepWarnList::RowsIn(GetClientRect().Height()); }

void CDeepWarnDlg::MoveSelection(int rows)
{
    m_list.MoveSelection(rows);
    Invalidate();
}

bool CDeepWarnDlg::OnMouseWheel(unsigned, short delta, CPoint)
{
    // Only the direction counts: each wheel message moves a whole page, however large its delta
    // is.
    MoveSelection(delta < 0 ? GetRowsPerPage() : -GetRowsPerPage());
    return true;
}

LRESULT CDeepWarnDlg::OnRefreshViews(WPARAM, LPARAM)
{
    Refilter();
    return 0;
}

LRESULT CDeepWarnDlg::OnLeaveRow(WPARAM, LPARAM)
{
    m_list.Select(-1);
    Invalidate();
    return 0;
}

bool CDeepWarnDlg::PreTranslateMessage(MSG* message)
{
    // The keys are taken before the dialog's own keyboard handling, which would use the arrows to
    // move the focus. The page steps are worked out anew each time, as the window may have been
    // resized.
    const std::pair<WPARAM, int> steps[] = { { VK_UP, -1 }, { VK_DOWN, 1 }, { VK_PRIOR, -GetRowsPerPage() },
        { VK_NEXT, GetRowsPerPage() } };
    for (const auto& [key, rows] : steps) {
        if (message->message == WM_KEYDOWN && message->wParam == key) {
            MoveSelection(rows);
            return true;
        }
    }

    // A typed code is meant for the keyboard wizard of the page.
    if (message->message == WM_CHAR && message->wParam == '`')
        message->wParam = '0';
    if (!TypesForPage(*message))
        return CDialog::PreTranslateMessage(message);
    OnLeaveRow(0, 0); // an order that is typed isn't for the row here
    return true;
}

// The place is kept here because the window still exists at this point.
void CDeepWarnDlg::OnDestroy() { g_place.Keep(*this); }
// A modeless dialog isn't ended by EndDialog, so the frame is asked to close it. The class has two
// bases; the cast to CWnd* comes first so that the message carries the address of that part.
void CDeepWarnDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }
