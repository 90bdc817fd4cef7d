/*
 * Drives the replay of a page's chart from a small window: buttons and a timer become messages to
 * the page, which runs the replay itself. The window holds only the page's handle, the speed,
 * whether it plays and a count of ticks. OnPlay reads and checks the speed, ShowPlaying starts or
 * stops the timer, and OnTimer counts ticks until the next step is due. OK and Cancel both stop
 * the timer before EndReplay asks the page whether a replay still runs.
 */
#include "data/zst/ZstReplayDlg.h"

#include "data/bridge/ModuleServices.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/LifeStep.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"

namespace
{

constexpr int axisRoom = 60, titleRoom = 24;
constexpr unsigned tickMilliseconds = 100;
constexpr unsigned ticksPerMinute = 600; // also the highest speed: a step with each tick

// Gives the rectangle of the first intraday unit that is not empty, in the page's client
// coordinates. A page that is no CUnitView, or has no such unit, gives its whole client area.
CRect ChartRectOf(const CWnd& page)
{
    const auto* units = dynamic_cast<const CUnitView*>(&page);
    for (int slot = 0; units && slot < units->Units.count; ++slot) {
        if (const auto* chart = dynamic_cast<const CZstUnit*>(units->GetUnit(slot)); chart && !chart->IsRectEmpty())
            return chart->Rect;
    }
    return page.GetClientRect();
}

const LifeStep offersReplay(LifeStep::AfterSettings, 0, [] {
    g_pageServices.runReplay = [](CWnd* page) { CZstReplayDlg(page).DoModal(); };
    g_moduleServices.isReplaying = [] { return g_viewList.ActiveView() && g_viewList.ActiveView()->SendMessage(WM_ZST_ISREPLAY); };
});

} // namespace

BEGIN_MESSAGE_MAP(CZstReplayDlg, CDialog)
    ON_WM_TIMER()
    ON_BN_CLICKED(PlayCheck, OnPlay)
    ON_BN_CLICKED(FirstButton, OnFirst)
    ON_BN_CLICKED(BackButton, OnBack)
    ON_BN_CLICKED(ForwardButton, OnForward)
    ON_BN_CLICKED(LastButton, OnLast)
END_MESSAGE_MAP()

CZstReplayDlg::CZstReplayDlg(CWnd* page) : CDialog(IDD, page), m_page(page->m_hWnd), m_speed(g_zstOptions.replaySpeed) {}

void CZstReplayDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, SpeedEdit, m_speed);
    DDV_MinMaxUInt(exchange, m_speed, 1, ticksPerMinute);
    DDX_Check(exchange, PlayCheck, m_play);
}

// At the upper right of the chart, where it hides the least of the day and nothing of the panel.
bool CZstReplayDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    const CWnd* page = CWnd::FromHandle(m_page);
    const CRect chart = ChartRectOf(*page);
    // A chart with its right edge at 800 and its top at 100 gives (740, 124). The window's upper
    // right corner goes there, so a width of 200 puts its left edge at 540, before the shift to
    // screen coordinates.
    CPoint corner(chart.right - axisRoom, chart.top + titleRoom);
    page->ClientToScreen(&corner);
    CRect window;
    GetWindowRect(&window);
    MoveWindow({ CPoint { corner.x - window.Width(), corner.y }, window.Size() });
    return true;
}

void CZstReplayDlg::Step(ZstReplayStep step) const { ::SendMessage(m_page, WM_ZST_REPLAYSTEP, step, 0); }

void CZstReplayDlg::OnPlay()
{
    const bool isValid = UpdateData(true);
    if (isValid)
        g_zstOptions.replaySpeed = m_speed;
    ShowPlaying(isValid && m_play);
}

void CZstReplayDlg::ShowPlaying(bool isPlaying)
{
    m_play = isPlaying;
    // Counting begins anew, so the first step comes after a full wait.
    m_tickCount = 0;
    CheckDlgButton(PlayCheck, isPlaying);
    SetDlgItemText(PlayCheck, isPlaying ? "暂停" : "播放");
    EnableDlgItem(SpeedEdit, !isPlaying);
    if (isPlaying)
        SetTimer(PlayTimer, tickMilliseconds);
    else
        KillTimer(PlayTimer);
}

void CZstReplayDlg::OnTimer(std::uintptr_t timer)
{
    // A speed of 60 waits for 600 / 60 = 10 ticks, which is one second a step. The division drops
    // the remainder, so 400 steps with each tick just as 600 does. m_play is tested before the
    // division, because a refused entry can leave 0 in m_speed.
    if (timer != PlayTimer || !m_play || ++m_tickCount < ticksPerMinute / m_speed)
        return;
    m_tickCount = 0;
    Step(ReplayNextMinute);
}

// The same command begins and ends a replay, so it is sent only while one runs.
void CZstReplayDlg::EndReplay() const
{
    if (::SendMessage(m_page, WM_ZST_ISREPLAY, 0, 0))
        ::SendMessage(m_page, WM_COMMAND, CommandReplay, 0);
}

// The base class is not called, so the window stays open for another replay.
void CZstReplayDlg::OnOK()
{
    ShowPlaying(false);
    EndReplay();
}

void CZstReplayDlg::OnCancel()
{
    ShowPlaying(false);
    // Read without UpdateData, so that a bad entry brings up no message on closing; it is just not
    // stored.
    if (const int speed = GetDlgItemInt(SpeedEdit); speed >= 1 && speed <= static_cast<int>(ticksPerMinute))
        g_zstOptions.replaySpeed = static_cast<unsigned>(speed);
    EndReplay();
    CDialog::OnCancel();
}
