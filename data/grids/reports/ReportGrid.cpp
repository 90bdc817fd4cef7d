/*
 * Reads local day bars and finds days in them, and gives the reports their common menu, their
 * tests for outdated figures and their guard against overlapping computations. The searches rely
 * on bars in ascending order of date. NoteBasis records the circumstances of a computation, and
 * HasOldFigures and HasOldPrices compare them with the present ones.
 */
#include "data/grids/reports/ReportGrid.h"

#include "data/pages/ViewList.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/history/DataChecks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <utility>

DayBars ReadDayBars(const CodeRecord* code, int newest)
{
    const int count = newest == AllBars ? g_stockTable->GetLocalRecordCount(code, PeriodDay) : newest;
    return g_stockTable->ReadLocalRecords(code, count, PeriodDay);
}

DayBars ReadIndexBars(int market)
{
    const CodeRecord* index = g_stockTable->FindCodeRecord(market == Shenzhen ? "399001" : "999999", market);
    return index ? ReadDayBars(index) : DayBars();
}

void AdjustDayBars(const CodeRecord& code, std::span<DayRecord> bars)
{
    g_stockTable->GetHistory(&code, bars, 0, static_cast<int>(bars.size()) - 1, AdjustForward, PeriodDay);
}

// Today's quote knows it also where the day before was never downloaded.
double GetCloseBefore(const CodeRecord& code, std::span<const DayRecord> bars, size_t day)
{
    if (day == 0)
        return 0;
    const int today = GetMarketToday();
    QuoteRecord quote {};
    // The quote is used only if the bars have a gap before today. If today is Thursday and the bar
    // before is Monday's, its close would give a change over several days; with Wednesday's bar in
    // place the bar is used.
    if (bars[day].date == today && bars[day - 1].date < PrevWorkdayDate(today) && g_stockTable->GetQuote(&code, &quote)
        && IsGiven(quote.prevClose))
        return quote.prevClose;
    return bars[day - 1].close;
}

size_t CountBarsBefore(std::span<const DayRecord> bars, int date)
{
    // A binary search, so the result is also the index of the first bar on or after the date, or
    // the size if there is none.
    return static_cast<size_t>(std::ranges::partition_point(bars, [date](const DayRecord& bar) { return bar.date < date; }) - bars.begin());
}

// The number after a date needn't be a real day: 0131 becomes 0132, which still sorts before 0201.
size_t CountBarsUpTo(std::span<const DayRecord> bars, int date) { return CountBarsBefore(bars, date + 1); }

int FindTradingDay(std::span<const DayRecord> calendar, int date)
{
    // The calendar must not be empty, because the last index is taken from its size.
    return calendar[std::min(CountBarsBefore(calendar, date), calendar.size() - 1)].date;
}

int FindLastTradingDay(int date)
{
    const DayBars calendar = ReadIndexBars(Shanghai);
    const size_t count = CountBarsUpTo(calendar, date);
    return count > 0 ? calendar[count - 1].date : date;
}

void CReportGrid::RefreshCaption()
{
    g_viewList.SetViewTitle(GetTitle(), dynamic_cast<CView*>(Host));
    ResetScrollBars();
}

void CReportGrid::ShowContextMenu(CPoint at)
{
    OnRowClick(at);
    CMenu menu;
    for (const MenuLine& line : GetMenuLines())
        menu.AppendMenu(line.command ? MF_STRING : MF_SEPARATOR, line.command, line.text);
    menu.UpdateItems(Host);
    // OnRowClick takes the point in client coordinates, the popup menu in screen coordinates, so
    // the conversion has to stand between them.
    Host->ClientToScreen(&at);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, at.x, at.y, Host);
}

void CReportGrid::NoteBasis()
{
    m_basis = FigureBasis::Now();
    m_minute = GetMinuteOfDay();
    m_lacksDays = LacksDaysUpTo(GetLastDay());
}

// Days that were missing may have come since, or with the link the quotes that make up for them.
bool CReportGrid::HasOldFigures() const
{
    // A report without figures has an empty basis, which differs from any present one, so it
    // counts as old.
    return m_basis != FigureBasis::Now() || HasOldList() || (m_lacksDays && !LacksDaysUpTo(GetLastDay()));
}

bool CReportGrid::HasOldPrices() const
{
    constexpr int usualMinutes = 10;
    // Applies only to figures that reach the current trading day, during trading. Computed in
    // minute 600, they are old from minute 610.
    return GetLastDay() >= g_state.tradingDate && GetDayPartOfQuotes() == DayPart::Trading && GetMinuteOfDay() >= m_minute + usualMinutes;
}

void CReportGrid::RunAlone(std::function<void()> computation)
{
    m_waiting = std::move(computation);
    if (std::exchange(m_isComputing, true))
        return;
    // Each wish is taken out before it runs, so one that arrives meanwhile is kept for the next
    // round. If B and then C are asked for while A runs, C replaces B and runs after A.
    while (m_waiting)
        std::exchange(m_waiting, {})();
    m_isComputing = false;
}

void CReportGrid::TellIfStopped(CLongWork::Outcome outcome) const
{
    if (outcome != CLongWork::Done)
        Inform("计算被取消,报表数据不完整！");
}

void CReportGrid::Inform(std::string_view text) const
{
    if (Host && Host->m_hWnd)
        ShowMessageBox(Host->m_hWnd, text, MB_ICONINFORMATION);
}

DayBars CReportGrid::ReadCalendar() const
{
    DayBars calendar = ReadIndexBars(Shanghai);
    if (calendar.empty())
        Inform("没有可用的数据,请下载数据!");
    return calendar;
}
