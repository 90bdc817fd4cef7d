// The windows that the chart opens: the figures at the cursor, one day, what a range of bars comes to.

#include "data/fxt/CursorDataDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/RecalledBar.h"
#include "data/pages/UnitView.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>

// ---- The figures at the cursor

void CFxtUnit::OpenDataWindow()
{
    if (m_pDataWnd || !g_settings.klineInfoWindow || !Host)
        return;
    auto window = std::make_unique<CCursorDataDlg>(Host, UnitId, &m_titleItems);
    if (!window->Create(CCursorDataDlg::IDD, Host))
        return;
    window->ShowAtKeptPlace();
    m_pDataWnd = std::move(window);
    UpdateDataWindow();
}

bool CFxtUnit::CloseDataWindow()
{
    const std::unique_ptr<CCursorDataDlg> window = std::move(m_pDataWnd);
    if (window)
        window->KeepPlace();
    return window != nullptr;
}

void CFxtUnit::UpdateDataWindow()
{
    if (!m_pDataWnd)
        return;
    if (!g_settings.klineInfoWindow) {
        CloseDataWindow();
        m_layoutDirty = true; // the figures have a title line now
        return;
    }
    const bool isShare = !IsExtended && !IsIndex;
    m_pDataWnd->SetLastRows(IsFuture() ? "结算价" : isShare || IsHongKongShare() ? "换手率" : nullptr, isShare);
    m_pDataWnd->SendMessage(WM_DATAWND_UPDATE, m_barCount == 0);
}

// ---- One day

// Shares the bar with the windows that show its day. They also show the day's minutes, so it goes out with the prices of that day,
// neither adjusted for dividends nor merged with other bars.
int CFxtUnit::RecallBar(int bar) const
{
    const DayRecord& shown = Bars()[static_cast<size_t>(bar)];
    const auto raw = std::ranges::find(m_pRawBars, int { shown.date }, [](const DayRecord& one) { return one.date; });
    if (raw == m_pRawBars.end())
        g_recalledBar = { shown };
    else
        g_recalledBar = { *raw, raw == m_pRawBars.begin() ? 0 : GetBasePrice(raw[-1]) };
    return shown.date;
}

int CFxtUnit::OnStepBar(int direction)
{
    MoveCursor(direction, 1);
    return RecallBar(GetCursorBar());
}

// Opens the window of one day: for Enter the day at the cursor, for the menu's command also the one below the mouse.
int CFxtUnit::OpenDay(bool isCommand)
{
    constexpr int earliest = 19900101, latest = 20500101;
    if (m_period != PeriodDay || m_barCount == 0 || !(HasCursor() || isCommand))
        return isCommand ? 0 : OpenOtherPage();
    // The window steps through the days by moving this cursor.
    PlaceKeyCursor(HasCursor() ? GetCursorBar() : m_firstBar + XToVisibleBar(std::max(m_lastMouse.x, 0)));
    const int date = RecallBar(m_cursorBar);
    if (date < earliest || date > latest)
        return 0;
    CloseDataWindow();
    if (auto* page = dynamic_cast<CUnitView*>(Host))
        page->FocusSlot = UnitId;                  // the page moves the cursor of the chart that has the focus
    CUnitTabDlg(Host, StockIndex, date).DoModal(); // a new login meanwhile replaces this chart
    return 1;
}

// Enter without a day to open: the user's settings say which page it leads to.
int CFxtUnit::OpenOtherPage()
{
    if (HostOption)
        return 0;
    switch (g_settings.enterKey) {
    case 1:
    case 3: PostFrameCommand(CommandBasicData); break;
    case 2: PostToFrame(WM_FORWARD_TO_GRID, static_cast<WPARAM>(StockIndex)); break;
    default: PostFrameCommand(g_charts.isLightning ? CommandShowLightning : CommandShowIntraday); break;
    }
    return 1;
}

// ---- A range of bars

// Space: the second mark opens the statistics of what lies between the two.
void CFxtUnit::MarkRange()
{
    (m_rangeStart < 0 ? m_rangeStart : m_rangeEnd) = GetCursorBar();
    Repaint();
    if (m_rangeEnd < 0)
        return;
    CloseDataWindow();
    CancelCursor();
    ShowRangeStatistics(std::min(m_rangeStart, m_rangeEnd), std::max(m_rangeStart, m_rangeEnd));
}

void CFxtUnit::ShowRangeStatistics(int first, int last)
{
    if (first < 0 || last >= m_barCount)
        return;
    const std::weak_ptr<bool> life = m_life;
    CIntervalStatDlg dialog(Host);
    dialog.SetRange(Code, Bars(), first, last, m_period);
    dialog.SetRawBars(GetTradedBars());
    dialog.DoModal();
    if (life.expired())
        return;
    m_rangeStart = m_rangeEnd = -1;
    Repaint();
}

// Searches for other instruments with the same shape as the selected bars. The last bar of the selection is left out, unless it is
// the last one on the screen.
void CFxtUnit::MatchBand() const
{
    const auto [first, last] = m_bandBars;
    const int count = last - first + (last == m_lastBar);
    if (first < 0 || count < 1 || last >= m_barCount || CheckTradChineseEdition())
        return;
    const std::vector<DayRecord> bars(Bars().begin() + first, Bars().begin() + first + count); // new ones come during its question
    MatchPattern(Code, bars, m_period);
}
