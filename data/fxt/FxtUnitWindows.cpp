// The windows that the chart opens: the figures at the cursor, one day, what a range of bars comes to.

#include "data/fxt/CursorDataDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>

// ---- The figures at the cursor

void CFxtUnit::OpenDataWindow()
{
    if (m_dataWindow || !g_settings.klineInfoWindow || !Host)
        return;
    auto window = std::make_unique<CCursorDataDlg>(Host, UnitId, &GetBarTexts());
    if (!window->Create(CCursorDataDlg::IDD, Host))
        return;
    CRect panes = m_layout.GetPanesRect();
    panes.OffsetRect(Rect.TopLeft());
    Host->ClientToScreen(&panes);
    window->ShowAtKeptPlace(panes);
    m_dataWindow = std::move(window);
    UpdateDataWindow();
}

bool CFxtUnit::CloseDataWindow()
{
    const std::unique_ptr<CCursorDataDlg> window = std::move(m_dataWindow);
    if (window)
        window->KeepPlace();
    return window != nullptr;
}

void CFxtUnit::UpdateDataWindow()
{
    if (!m_dataWindow)
        return;
    if (!g_settings.klineInfoWindow) {
        CloseDataWindow();
        Spoil(Places); // the figures have a title line now
        return;
    }
    const bool isShare = !IsExtended && !IsIndex;
    m_dataWindow->SetLastRows(m_bars.IsFuture() ? "结算价" : isShare || m_bars.IsHongKongShare() ? "换手率" : nullptr, isShare);
    m_dataWindow->SendMessage(WM_DATAWND_UPDATE, m_bars.GetCount() == 0);
}

// ---- One day

// The window of a day also shows its minutes, so it gets the bar with the prices of that day, neither adjusted for dividends nor merged
// with other bars.
int CFxtUnit::OnStepBar(int direction, RecalledBar* day)
{
    MoveCursor(direction, 1);
    const DayRecord& shown = m_bars.GetBar(GetCursorBar());
    if (day)
        *day = m_bars.GetTradedDay(shown);
    return shown.date;
}

// Opens the window of one day: for Enter the day at the cursor, for the menu's command also the one below the mouse.
int CFxtUnit::OpenDay(bool isCommand)
{
    constexpr int earliest = 19900101, latest = 20500101;
    if (m_bars.GetPeriod() != PeriodDay || m_bars.GetCount() == 0 || !(m_marks.cursor.IsOn() || isCommand))
        return isCommand ? 0 : OpenOtherPage();
    // The window steps through the days by moving this cursor.
    PlaceKeyCursor(m_marks.cursor.IsOn() ? GetCursorBar() : m_layout.m_firstBar + m_layout.XToVisibleBar(std::max(m_lastMouse.x, 0)));
    const DayRecord& shown = m_bars.GetBar(m_marks.cursor.bar);
    if (shown.date < earliest || shown.date > latest)
        return 0;
    CloseDataWindow();
    if (auto* page = dynamic_cast<CUnitView*>(Host))
        page->SetFocusSlot(UnitId);          // the page moves the cursor of the chart that has the focus
    const std::weak_ptr<bool> life = m_life; // a new login meanwhile replaces this chart
    CUnitTabDlg window(Host, StockIndex, m_bars.GetTradedDay(shown));
    m_dayWindow = &window;
    window.DoModal();
    if (!life.expired())
        m_dayWindow = nullptr;
    return 1;
}

// Enter without a day to open: the user's settings say which page it leads to.
int CFxtUnit::OpenOtherPage()
{
    if (IsInLayout())
        return 0;
    switch (g_settings.enterKey) {
    case 1:
    case 3: PostFrameCommand(CommandBasicData); break;
    case 2: SendToFrame(WM_FORWARD_TO_GRID, static_cast<WPARAM>(StockIndex)); break; // at once, for the keys behind it
    default: PostFrameCommand(g_charts.isLightning ? CommandShowLightning : CommandShowIntraday); break;
    }
    return 1;
}

// ---- A range of bars

// Space: the second mark opens the statistics of what lies between the two.
void CFxtUnit::MarkRange()
{
    (m_marks.rangeStart < 0 ? m_marks.rangeStart : m_marks.rangeEnd) = GetCursorBar();
    Repaint();
    if (m_marks.rangeEnd < 0)
        return;
    CancelCursor();
    ShowRangeStatistics(std::min(m_marks.rangeStart, m_marks.rangeEnd), std::max(m_marks.rangeStart, m_marks.rangeEnd));
}

void CFxtUnit::ShowRangeStatistics(int first, int last)
{
    if (first < 0 || last >= m_bars.GetCount())
        return;
    const std::weak_ptr<bool> life = m_life;
    CIntervalStatDlg dialog(Host);
    dialog.SetRange(Code, m_bars.GetBars(), first, last, m_bars.GetPeriod());
    dialog.SetRawBars(m_bars.GetTradedBars());
    const auto showsTheSame = [this, life, index = StockIndex, period = m_bars.GetPeriod()] {
        return !life.expired() && StockIndex == index && m_bars.GetPeriod() == period;
    };
    dialog.m_loadOlder = [&] { return showsTheSame() && (m_bars.IsAwaiting() || LoadOlderBars()); };
    m_onBars = [&] {
        if (showsTheSame())
            dialog.TakeOlder(m_bars.GetBars(), m_bars.GetTradedBars());
    };
    dialog.DoModal();
    if (life.expired())
        return;
    m_onBars = nullptr;
    m_marks.rangeStart = m_marks.rangeEnd = -1;
    Repaint();
}

// Searches for other instruments with the same shape as the selected bars. The last bar of the selection is left out, unless it is
// the last one on the screen.
void CFxtUnit::MatchBand() const
{
    const auto [first, last] = m_bandBars;
    const int count = last - first + (last == m_layout.m_lastBar);
    if (first < 0 || count < 1 || last >= m_bars.GetCount() || CheckTradChineseEdition())
        return;
    const std::vector<DayRecord> bars(
        m_bars.GetBars().begin() + first, m_bars.GetBars().begin() + first + count); // new ones come during its question
    MatchPattern(Code, bars, m_bars.GetPeriod());
}
