/*
 * Shows the bytes requested from and received by the quote links, with their mean rates, from
 * start and end times refreshed by a timer. The byte counts live in globals that the dialog itself
 * writes: a reset zeroes them, a pause saves them and a resume puts the saved values back.
 * Whatever is counted during a pause therefore drops out of the totals.
 */
#include "data/manage/transfer/TrafficStatsDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/quote/QuoteConnection.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr unsigned RefreshMilliseconds = 100;

std::string FormatMoment(std::time_t moment)
{
    const std::tm local = ToLocalTime(moment);
    char text[32];
    return { text, std::strftime(text, sizeof text, " %Y-%m-%d %H:%M:%S", &local) };
}

// The bytes are widened to 64 bits before the multiplication, so a large count can't overflow.
// 10240 bytes in 4 seconds give 81920 / 4 = 20480 bits per second, shown as 20.0kbps. With no time
// elapsed the rate is 0, which avoids a division by zero.
std::string FormatTraffic(std::uint32_t bytes, std::int64_t seconds)
{
    constexpr std::int64_t bitsPerByte = 8;
    constexpr double bitsPerKilobit = 1024;
    const std::int64_t bitsPerSecond = seconds > 0 ? bytes * bitsPerByte / seconds : 0;
    return text::Format("%9u字节 (%.1fkbps)", bytes, static_cast<double>(bitsPerSecond) / bitsPerKilobit);
}

} // namespace

BEGIN_MESSAGE_MAP(CTrafficStatsDlg, CDialog)
    ON_COMMAND(StartButton, OnStart)
    ON_COMMAND(ResetButton, OnReset)
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CTrafficStatsDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    OnReset();
    return true;
}

void CTrafficStatsDlg::OnStart()
{
    m_isRunning = !m_isRunning;
    SetDlgItemText(StartButton, m_isRunning ? "暂停" : "继续");
    if (!m_isRunning) {
        m_savedIn = g_bytesReceived;
        m_savedOut = g_bytesRequested;
        KillTimer(RefreshTimer);
        return;
    }
    // Only the first start after a reset takes the time; a resume keeps the earlier one.
    if (!std::exchange(m_isStarted, true))
        m_startTime = clocks::Now();
    g_bytesReceived = m_savedIn;
    g_bytesRequested = m_savedOut;
    SetTimer(RefreshTimer, RefreshMilliseconds);
}

void CTrafficStatsDlg::OnReset()
{
    m_startTime = m_endTime = clocks::Now();
    // A reset while running counts on from zero with a new start time. When paused it clears the
    // flag, so the labels show dashes and the next start takes the time.
    m_isStarted = m_isRunning;
    if (!m_isRunning)
        SetDlgItemText(StartButton, "开始");
    g_bytesReceived = g_bytesRequested = m_savedIn = m_savedOut = 0;
    Refresh();
}

void CTrafficStatsDlg::OnTimer(std::uintptr_t)
{
    // KillTimer leaves a tick that is already queued, and that one must not move the end time of a
    // pause.
    if (!m_isRunning)
        return;
    m_endTime = clocks::Now();
    Refresh();
}

void CTrafficStatsDlg::Refresh()
{
    SetDlgItemText(StartLabel, m_isStarted ? FormatMoment(m_startTime) : "-:-:-");
    SetDlgItemText(EndLabel, m_isStarted ? FormatMoment(m_endTime) : "-:-:-");
    SetDlgItemText(InLabel, FormatTraffic(g_bytesReceived, m_endTime - m_startTime));
    SetDlgItemText(OutLabel, FormatTraffic(g_bytesRequested, m_endTime - m_startTime));
}

static const FrameCommand showsTraffic(CommandTrafficStatistics, [](CWnd& frame) { g_modelessDialogs.Show<CTrafficStatsDlg>(&frame); });
static const MenuEntry trafficEntry(CommandTrafficStatistics, "行情网络流量统计", CommandCommSettings);
static const TourStop trafficStop(606, "traffic", [](CTour& tour) { return tour.InDialog<CTrafficStatsDlg>(CommandTrafficStatistics); });
