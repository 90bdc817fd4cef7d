/*
 * Shows one trading day's quotes for each instrument, followed by the values that the chosen
 * indicators have on that day. Prepare settles the day, the columns and the indicator list, and
 * ComputeInstrument relies on all three, so it has to run after it. Figures are addressed by
 * position: the fixed ones first, then the indicator lines in the order in which their columns
 * were added. The commands change only the wanted day or the settings and then ask for a
 * recalculation. The heading and the figures go by the day that Prepare noted, not by the wanted
 * one.
 */
#include "data/grids/reports/ReportAnalysisGrid.h"

#include "data/controls/ColorScheme.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/RefreshChecks.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

namespace
{

// Positions in an instrument's figures, in the order of the titles in Prepare. A column number is
// the position plus FirstFigureColumn, and indicator values start at FirstLine, which is 5.
enum Figure : size_t { Change, Close, Volume, Amount, Turnover, FirstLine };

constexpr int MostLines = 16; // of one indicator

// A name that the engine doesn't know any more gives way to a shipped indicator.
const tag_INDEXINFO* FindSortIndicator(int slot)
{
    constexpr int substitute = 21;
    if (!g_formulas)
        return nullptr;
    const int number = g_formulas->GetIndexNo(IndicatorFormula, g_settings.sortIndicators[static_cast<size_t>(slot)]);
    return g_formulas->GetIndexInfo(IndicatorFormula, number < 0 ? substitute : number);
}

std::vector<const tag_INDEXINFO*> FindSortIndicators()
{
    std::vector<const tag_INDEXINFO*> found;
    // The first slot that yields nothing ends the list, so later slots are left out too. Without
    // the formula engine the list is empty.
    for (int slot = 0; slot < g_settings.indicatorSorts && FindSortIndicator(slot); ++slot)
        found.push_back(FindSortIndicator(slot));
    return found;
}

std::string Describe(const tag_INDEXINFO& formula)
{
    // The value set can be longer than the formula needs; only its first parameterCount entries
    // belong to it.
    const ParameterValues values = GetParameterValues(formula, DaySlot);
    const std::span used = std::span(values).first(static_cast<size_t>(formula.parameterCount));
    return formula.code + (used.empty() ? " " : "(" + FormatParameters(used) + ")   ");
}

// The joined text serves as a fingerprint: Prepare keeps it, and HasOldList compares it with a new
// one to notice changed indicators, parameters or formulas.
std::string ReadFormulas()
{
    std::string all;
    for (const tag_INDEXINFO* formula : FindSortIndicators())
        all += Describe(*formula) + DescribeFormula(formula);
    return all;
}

} // namespace

// ---- The day

void CReportAnalysisGrid::StepDay(bool isForward)
{
    const DayBars calendar = ReadCalendar();
    // With trading days 3, 4 and 7 and the report on 4, earlier is 1 and later is 2, so the steps
    // lead to 3 and 7. From a day 5 without trading both are 2, which leads to 4 and 7. An empty
    // calendar makes both 0 and stops either step.
    const size_t earlier = CountBarsBefore(calendar, reportDate), later = CountBarsUpTo(calendar, reportDate);
    if (isForward ? later == calendar.size() : earlier == 0)
        return;
    reportDate = calendar[isForward ? later : earlier - 1].date;
    m_isDayChosen = true;
    Recalculate();
}

void CReportAnalysisGrid::ChooseDay(int date)
{
    const DayBars calendar = ReadCalendar();
    if (calendar.empty())
        return;
    // FindTradingDay moves on to the next trading day or falls back to the last, so only a date in
    // the calendar comes back unchanged. It needs at least one bar, hence the check for an empty
    // calendar before it.
    if (FindTradingDay(calendar, date) != date)
        return Inform("本地无此日的数据(可能没有下载数据或此日非交易日)!");
    reportDate = date;
    m_isDayChosen = true;
    Recalculate();
}

// ---- The indicators

bool CReportAnalysisGrid::CanAddIndicator() { return g_settings.indicatorSorts < std::ssize(g_settings.sortIndicators); }

bool CReportAnalysisGrid::CanRemoveIndicator() { return g_settings.indicatorSorts > 1; }

// Fills the slot without touching the number of slots in use; a cancelled dialog changes nothing.
// The name is stored because FindSortIndicator looks the indicator up by it.
bool CReportAnalysisGrid::ChooseIndicator(int slot)
{
    CSortIndexDlg dialog(Host);
    if (!g_formulas || dialog.DoModal() != IDOK)
        return false;
    g_settings.sortIndicators[static_cast<size_t>(slot)] = g_formulas->GetIndexInfo(IndicatorFormula, dialog.m_entry.number)->code;
    return true;
}

void CReportAnalysisGrid::ChangeIndicator()
{
    if (ChooseIndicator(g_settings.indicatorSorts - 1))
        Recalculate();
}

void CReportAnalysisGrid::AddIndicator()
{
    if (!CanAddIndicator() || !ChooseIndicator(g_settings.indicatorSorts))
        return;
    // The new name went into the first unused slot, so the count may grow only after the dialog
    // has been confirmed.
    ++g_settings.indicatorSorts;
    Recalculate();
}

void CReportAnalysisGrid::RemoveIndicator()
{
    if (!CanRemoveIndicator())
        return;
    --g_settings.indicatorSorts;
    Recalculate();
}

bool CReportAnalysisGrid::HasOldList() const { return m_formulas != ReadFormulas() || CInstrumentReport::HasOldList(); }

// ---- Computing

size_t CReportAnalysisGrid::Prepare()
{
    // Has to be read before the columns are filled below, since later runs find them in place.
    const bool isFirst = m_columns.empty();
    // Until the user picks a day, each computation moves to the latest trading day up to today.
    // While today is unknown the old date stays.
    if (!m_isDayChosen && g_nHostToday > 0)
        reportDate = FindLastTradingDay(g_nHostToday);
    m_shownDate = reportDate;
    ResetColumns();
    m_columns.insert(m_columns.end(), { { "涨幅%", 7 }, { "收盘", 8 }, { "成交量", 8 }, { "总金额", 9 }, { "换手率%", 8 } });

    m_indicators.clear();
    m_indicatorText.clear();
    needsStatistics = false;
    m_formulas = ReadFormulas();
    for (const tag_INDEXINFO* formula : FindSortIndicators())
        AddIndicatorColumns(*formula);

    // The saved sort column counts only for the first computation; afterwards the order chosen in
    // the grid stands.
    if (isFirst)
        m_sort = { g_settings.reportIndicator, true };
    // With fewer indicators the sort column may lie past the end; the report then sorts by the
    // first figure. OnSortChosen stores the corrected column.
    if (m_sort.column < 0 || m_sort.column >= GetColumnCount())
        m_sort = { FirstFigureColumn, true };
    OnSortChosen();
    // The leading columns hold no figures. Two indicators with three lines and one line give 5 + 3
    // + 1 = 9 figures.
    return m_columns.size() - FirstFigureColumn;
}

void CReportAnalysisGrid::AddIndicatorColumns(const tag_INDEXINFO& formula)
{
    constexpr int width = 9;
    Indicator indicator { formula.number };
    for (int line = 0; line < std::min<int>(formula.lineCount, MostLines); ++line) {
        if (!formula.lines[line].HasValues())
            continue;
        indicator.lines.push_back(line);
        m_columns.push_back({ formula.lines[line].GetName(GetParameterValues(formula, DaySlot)), width });
    }
    m_indicators.push_back(indicator);
    m_indicatorText += Describe(formula);
    needsStatistics = needsStatistics || (formula.status & NeedsStatistics);
}

void CReportAnalysisGrid::RefreshSources(int oldestSeconds)
{
    // Statistics are fetched only if at least one indicator needs them. Without the link the user
    // is told that the report will be incomplete.
    if (!needsStatistics)
        return;
    if (!IsHqLinkReady())
        return Inform("当前使用的指标需要统计数据，但本程序不支持本地的统计数据。这样会造成报表数据不完整！");
    RefreshAllStatisticsIfDue(oldestSeconds);
    UpdateMultiDayStats();
}

void CReportAnalysisGrid::ComputeInstrument(const CodeRecord& code, std::span<double> figures)
{
    DayBars bars = ReadDayBars(&code);
    // Gives the first bar on or after the day. An instrument without a bar of exactly that day
    // gets no figures.
    const size_t day = CountBarsBefore(bars, m_shownDate);
    if (day == bars.size() || bars[day].date != m_shownDate)
        return;
    // Computed from the bars as they were read, before the adjustment below may rewrite them.
    if (code.floatShares > 1)
        figures[Turnover] = SumTurnover(code, std::span(bars).subspan(day, 1));
    if (g_settings.adjustedHistory)
        AdjustDayBars(code, bars);
    const DayRecord& bar = bars[day];
    if (const double before = GetCloseBefore(code, bars, day); IsGiven(before))
        figures[Change] = PercentBetween(before, bar.close);
    figures[Close] = bar.close;
    if (!IsIndexRecord(&code))
        figures[Volume] = GetScaledCount(bar) / GetBarUnitsPerLot(&code);
    figures[Amount] = bar.amount;

    // The same index is used for the bars and for the indicator output, so both must cover the
    // same number of days.
    if (m_indicators.empty() || LoadDayBars(code, bars, PeriodDay, g_settings.adjustedHistory) != std::ssize(bars))
        return;
    size_t first = FirstLine; // an indicator that fails leaves its columns empty
    for (const Indicator& indicator : m_indicators) {
        tag_INDEXINFO* formula = g_formulas->GetIndexInfo(IndicatorFormula, indicator.number);
        const bool isComputed = formula && m_output.Calc(*formula, DaySlot, {}, MostLines);
        for (size_t i = 0; isComputed && i < indicator.lines.size(); ++i) {
            // An output line may be shorter than the history, or have no finite value on this day;
            // its column then stays empty.
            const std::span<const float> values = m_output.Line(indicator.lines[i]);
            if (day < values.size() && !IsNoValue(values[day]) && std::isfinite(values[day]))
                figures[first + i] = WithoutNoise(values[day]);
        }
        // Moves on after a failure too, so that later indicators keep their columns. If the first
        // has two lines, it owns positions 5 and 6 and the next one starts at 7.
        first += indicator.lines.size();
    }
}

// ---- Showing

double CReportAnalysisGrid::GetSortNumber(int stock, int column) const
{
    return GetFigure(stock, static_cast<size_t>(column - FirstFigureColumn));
}

// Kept in the settings, where the first Prepare of a later report picks it up.
void CReportAnalysisGrid::OnSortChosen() { g_settings.reportIndicator = m_sort.column; }

TableCell CReportAnalysisGrid::GetFigureCell(const CodeRecord& code, int stock, int column) const
{
    const double value = GetSortNumber(stock, column);
    switch (static_cast<size_t>(column - FirstFigureColumn)) {
    case Change: return MakeSignedCell(value, 2);
    case Volume: return MakeVolumeCell(value);
    case Amount: return MakeAmountCell(value);
    case Close:
    case Turnover: return MakeNumberCell(value, GetPriceDecimals(&code), g_scheme[SchemeText]);
    default: break;
    }
    // A value of 0.034 gets four decimals, while 0 and 0.1 get those of the price.
    const bool isSmall = value != 0 && std::fabs(value) < 0.1; // the MACD of cheap shares differs by less than a cent
    TableCell cell = MakeNumberCell(value, isSmall ? 4 : GetPriceDecimals(&code), g_scheme[SchemeGridValue]);
    constexpr double tooLong = 1e8; // for the column
    // Only the text is replaced by the shorter amount. The sign is put in front separately, since
    // the amount is formatted from the absolute value.
    if (HasValue(value) && std::fabs(value) >= tooLong)
        cell.shown.text = (value < 0 ? "-" : "") + std::string(text::Trim(FormatAmount(std::fabs(value))));
    return cell;
}

CGridUnitBase::Heading CReportAnalysisGrid::GetHeading() const
{
    const std::string date = m_shownDate < 0 ? "未知" : FormatDateWithWeekday(m_shownDate);
    return { { "历史行情报表,指标排序", " 市场:", GetTitle(), " 日期:", date, " 指标:", m_indicatorText }, Hint };
}

std::vector<CReportGrid::MenuLine> CReportAnalysisGrid::GetMenuLines() const
{
    return {
        { CommandOpen, "打开" },
        {},
        { CommandPreviousDay, "前交易日" },
        { CommandNextDay, "后交易日" },
        { CommandChooseDay, "选择交易日" },
        { CommandRecalculate, "重新计算\tF8" },
        {},
        { CommandChangeSortIndicator, "更改排序指标" },
        { CommandAddSortIndicator, "附加排序指标" },
        { CommandRemoveSortIndicator, "删除排序指标" },
        {},
        { CommandBatchOperate, "批量操作" },
    };
}
