#include "data/shell/MainStatusBar.h"

#include "data/formula/alarms/WarnEngine.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/web/WebBrowser2.h"
#include "data/quote/HostChoice.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Theme.h"

BEGIN_MESSAGE_MAP(CMainStatusBar, CStatusBar)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_MESSAGE(WM_ROLL_SETTINGS_CHANGED, OnRollSettings)
    ON_MESSAGE(WM_ROLL_TITLE_READY, OnRollTitles)
END_MESSAGE_MAP()

namespace
{

constexpr int plainHeight = 19;
constexpr int bigHeight = 22;
constexpr int clockWidth = 68;
constexpr int paneMargins = 18;
constexpr int widestHost = 220;

// The user knows his hosts by the names in his list; what they call themselves may be the same for all.
std::string GetHostText()
{
    const std::string& own = g_HostOptions.hostName;
    const std::string listed = GetLinkedHostName();
    if (listed.empty() || listed == own)
        return own.empty() ? "行情已连接" : own;
    return own.empty() ? listed : listed + " " + own;
}

} // namespace

void CMainStatusBar::CreateMain(CFrameWnd* frame)
{
    Create(frame);
    SetPanes({ {}, {}, {}, {}, {}, { .width = clockWidth } });
    m_marquee.Create(this);
    m_tickers.Create(this);
    EnableWindow(true);
    FollowSettings();
    ShowState();
}

void CMainStatusBar::FollowSettings()
{
    m_tickers.ApplySettings();
    SetThickness((g_settings.bigStatusBar ? bigHeight : plainHeight) + m_tickers.GetHeight());
    if (g_settings.statusBar != IsBarVisible())
        GetDockingFrame()->ShowControlBar(this, g_settings.statusBar);
    RefreshMarquee();
}

LRESULT CMainStatusBar::OnRollSettings(WPARAM, LPARAM)
{
    const int before = GetThickness();
    FollowSettings();
    if (GetThickness() != before)
        GetDockingFrame()->RecalcLayout();
    return 0;
}

LRESULT CMainStatusBar::OnRollTitles(WPARAM content, LPARAM)
{
    m_tickers.Fill(static_cast<int>(content));
    return 0;
}

CRect CMainStatusBar::GetPanesRect() const
{
    CRect panes = GetClientRect();
    panes.top = m_tickers.GetHeight();
    return panes;
}

void CMainStatusBar::ShowState()
{
    if (g_bHqConnected)
        ShowPane(HostPane, GetHostText(), true);
    else
        ShowPane(HostPane, g_reconnectState[0] != ReconnectNone ? "正在连接行情..." : g_state.isOffline ? "脱机" : "行情未连接", false);
    // The second host is called only when a page needs it; until then its missing link is no fault.
    const bool isSecondMissed = g_bHqConnected && g_reconnectState[1] != ReconnectNone;
    ShowPane(SecondHostPane, g_bDsConnected ? g_dsOptions.name : isSecondMissed ? g_dsOptions.name + "未连接" : "", g_bDsConnected);

    ShowAlarms();
    if (g_oemOptions.CanKeyGuyInAll) // else the fields of web pages get their keys anyway
        ShowPane(WizardPane, KeyWizardSwitch ? "键盘精灵:开" : "键盘精灵:关", KeyWizardSwitch);

    // Trades carry the host's time, whatever this machine thinks.
    SYSTEMTIME now;
    GetServerLocalTime(&now);
    SetPaneText(ClockPane, text::Format("%02d:%02d:%02d", now.wHour, now.wMinute, now.wSecond));
}

// The pane names what watches the market and how many signals it has: the user's own alarms, or else the radar.
void CMainStatusBar::ShowAlarms()
{
    const bool isOwn = g_settings.conditionAlarms;
    const auto count = std::ranges::count_if(g_warnEngine.GetSignals(isOwn ? WarnList::Conditions : WarnList::Radar), IsWanted);
    const std::string name = isOwn ? "预警" : "雷达";
    ShowPane(AlarmPane, !isOwn && !g_settings.alarms ? "" : count ? name + ' ' + std::to_string(count) : name, !isOwn || count == 0);
}

void CMainStatusBar::OnLButtonDown(unsigned, CPoint at)
{
    if (GetPaneRect(AlarmPane).PtInRect(at))
        GetDockingFrame()->PostMessage(WM_COMMAND, g_settings.conditionAlarms ? CommandAlarmList : CommandRadarList);
    if (g_oemOptions.CanKeyGuyInAll && GetPaneRect(WizardPane).PtInRect(at)) {
        KeyWizardSwitch = !KeyWizardSwitch;
        ShowState();
    }
}

// Not calm: in the colour of warnings. Without a link the quotes stop moving, which alone nobody would notice.
void CMainStatusBar::ShowPane(PaneIndex pane, std::string_view text, bool isCalm)
{
    SetPaneColor(pane, isCalm ? std::nullopt : std::optional(GetTheme().warning));
    if (GetPaneText(pane) == text)
        return;
    SetPaneText(pane, text);
    CClientDC dc(this);
    CFont standard;
    dc.SelectObject(GetFont() ? GetFont() : &standard);
    SetPaneWidth(pane, text.empty() ? 0 : std::min(dc.GetTextExtent(text).cx + paneMargins, widestHost));
    PlaceMarquee();
}

// A lost link stands out from all else that the bar has to tell: nothing on the screen is live without it.
void CMainStatusBar::OnPaint()
{
    CStatusBar::OnPaint();
    if (g_bHqConnected || g_state.isOffline)
        return;
    CClientDC dc(this);
    CFont standard;
    dc.SelectObject(GetFont() ? GetFont() : &standard);
    CRect sign = GetPaneRect(HostPane);
    dc.FillSolidRect(sign, GetTheme().warning);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().panel);
    dc.DrawText(GetPaneText(HostPane), sign, DT_CENTER | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

void CMainStatusBar::PlaceMarquee()
{
    if (!m_marquee.m_hWnd)
        return;
    m_tickers.MoveWindow(0, 0, GetClientRect().right, m_tickers.GetHeight());
    CRect pane = GetPaneRect(MarqueePane);
    ++pane.top; // the bar's line
    m_marquee.MoveWindow(pane);
    m_marquee.Invalidate();
}
