#include "data/manage/IntervalStatDlg.h"

#include "data/bridge/ModuleBars.h"
#include "data/bridge/ModuleEntries.h"
#include "data/controls/ControlHelpers.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/DataChecks.h"
#include "data/store/history/PeriodBars.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

bool HasDates(int period) { return period == PeriodDay || IsLongPeriod(period); }

// The bars of futures have the open interest in that place.
bool HasAmounts(const CodeRecord& code) { return code.market <= Shanghai || code.kind != FuturesClass; }

// What is paid for an index, a currency or a repo is not its price times the volume.
bool HasAveragePrice(const CodeRecord& code)
{
    const bool isOfShares = code.market <= Shanghai ? !IsRepo(code) : !IsOnlyQuoted(code.kind);
    return HasAmounts(code) && isOfShares;
}

// Whatever the period, with a plain date and time.
std::vector<ModuleBarRecord> Convert(const CodeRecord* code, std::span<const DayRecord> bars, int period)
{
    std::vector<ModuleBarRecord> rows(bars.size());
    ConvertRecordsForModule(code, period, bars, rows);
    return rows;
}

std::string FormatTime(const ModuleBarRecord& bar, int period)
{
    return HasDates(period) ? text::Format("%d/%02d/%02d", bar.year, bar.month, bar.day)
                            : text::Format("%2d/%02d/%02d:%02d", bar.month, bar.day, bar.hour, bar.minute);
}

// "0.35(3.20%)"; nothing without a base.
std::string FormatMove(double to, double from, int decimals)
{
    if (!IsGiven(from))
        return {};
    return FormatDecimals(to - from, decimals) + "(" + FormatDecimals(PercentBetween(from, to), 2) + "%)";
}

} // namespace

void MatchPattern(const CodeRecord* code, std::span<const DayRecord> bars, int period)
{
    constexpr int matchCommand = 1;
    if (!code || bars.empty())
        return;
    if (!QzvDeep_Func) {
        ShowMessageBox(0, "深度分析模块没有装载!", MB_ICONINFORMATION);
        return;
    }
    const std::vector<ModuleBarRecord> rows = Convert(code, bars, period);
    const CodeRecord share = *code; // a download may renew the tables
    CheckMin5DataComplete();
    int result = 0;
    QzvDeep_Func(share.market, share.code, share.name, matchCommand, rows.data(), static_cast<int>(std::span(rows).size_bytes()), 0,
        &result, period, 0);
}

BEGIN_MESSAGE_MAP(CIntervalStatDlg, CDialog)
    ON_NOTIFY(DTN_DATETIMECHANGE, StartPicker, OnDateChange)
    ON_NOTIFY(DTN_DATETIMECHANGE, EndPicker, OnDateChange)
    ON_COMMAND_RANGE(RankingButton, PatternButton, OnButton)
    ON_COMMAND_RANGE(BlocksButton, BlocksButton, OnButton)
END_MESSAGE_MAP()

void CIntervalStatDlg::SetRange(const CodeRecord* code, std::span<const DayRecord> bars, int first, int last, int period)
{
    if (!code)
        return;
    m_code = *code;
    m_bars.assign(bars.begin(), bars.end());
    m_rawBars = m_bars;
    m_period = period;
    const int newest = std::max(0, static_cast<int>(bars.size()) - 1);
    m_first = static_cast<size_t>(std::clamp(first, 0, newest));
    m_last = static_cast<size_t>(std::clamp(last, static_cast<int>(m_first), newest));
}

void CIntervalStatDlg::SetRawBars(std::span<const DayRecord> bars)
{
    if (bars.size() >= m_bars.size())
        m_rawBars.assign(bars.begin(), bars.end());
}

int CIntervalStatDlg::DoModal()
{
    const int answer = CDialog::DoModal();
    m_awaitsOlder = false; // its controls are gone, and older days may come while the next window is open
    if (const auto next = std::exchange(m_next, {}))
        next();
    return answer;
}

bool CIntervalStatDlg::IsDayBased() const { return HasBars() && HasDates(m_period) && m_code.market <= Shanghai; }

bool CIntervalStatDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_isSettingDates = true;
    for (const auto& [picker, bar] : { std::pair { StartPicker, m_first }, { EndPicker, m_last } }) {
        SetDateTimeCtrlRange(Picker(picker));
        ShowDlgItem(picker, IsDayBased());
        if (IsDayBased())
            Picker(picker).SetDate(m_bars[bar].date);
    }
    m_isSettingDates = false;
    ShowDlgItem(StartEdit, !IsDayBased());
    ShowDlgItem(EndEdit, !IsDayBased());
    EnableDlgItem(RankingButton, IsDayBased() && s_showRanking);
    EnableDlgItem(BlocksButton, IsDayBased() && s_showHotBlocks);
    EnableDlgItem(PatternButton, false);
    if (HasBars())
        FillControls();
    return true;
}

CIntervalStatDlg::Figures CIntervalStatDlg::Compute() const
{
    const DayRecord& first = m_bars[m_first];
    const bool hasBarBefore = m_first > 0 && IsGiven(m_bars[m_first - 1].close);
    Figures figures { .reference = hasBarBefore ? m_bars[m_first - 1].close : first.open, .high = first.high, .low = first.low };

    const std::span<const DayRecord> bars = GetRange();
    std::vector<int> dates;
    for (const ModuleBarRecord& row : Convert(&m_code, bars, m_period))
        dates.push_back(row.Date());
    const std::vector<ShareCapital> shares = g_stockTable->GetShareCapitalSeries(&m_code, dates);
    const double unit = GetCountUnit(&m_code, m_period);
    const double issued = m_code.kind == HongKongClass ? GetFloatShares(m_code) : 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        const DayRecord& traded = m_rawBars[m_first + i];
        const double raw = GetScaledCount(traded);
        figures.high = std::max<double>(figures.high, bars[i].high);
        figures.low = std::min<double>(figures.low, bars[i].low);
        figures.amount += bars[i].amount;
        figures.volume += GetScaledCount(bars[i]) * unit;
        figures.paid += traded.amount;
        if (const double level = bars[i].open + bars[i].close; IsGiven(level))
            figures.bought += raw * unit * (traded.open + traded.close) / level;
        if (issued > 1)
            figures.turnover = figures.turnover.value_or(0) + raw * unit / issued / 100;
        else if (!IsTrueIndex(&m_code) && i < shares.size() && shares[i].floating > 1)
            figures.turnover = figures.turnover.value_or(0) + GetTurnoverOfBar(m_code, m_rawBars, m_first + i, m_period);
    }
    return figures;
}

void CIntervalStatDlg::ClearFigures()
{
    for (const int control :
        { OpenEdit, HighEdit, LowEdit, CloseEdit, ChangeEdit, AmplitudeEdit, VolumeEdit, AmountEdit, AverageEdit, TurnoverEdit, CountText })
        SetDlgItemText(control, "");
    EnableDlgItem(PatternButton, false);
}

void CIntervalStatDlg::FillControls()
{
    EnableDlgItem(PatternButton, IsDayBased());
    const Figures figures = Compute();
    const int decimals = std::clamp(GetPriceDecimals(&m_code), 2, 4);
    const std::vector<ModuleBarRecord> rows = Convert(&m_code, GetRange(), m_period);
    SetWindowText(std::string(text::Field(m_code.name)) + " 区间统计" + (g_state.adjustment.mode > 0 ? "(复权后)" : ""));
    SetDlgItemText(StartEdit, FormatTime(rows.front(), m_period));
    SetDlgItemText(EndEdit, FormatTime(rows.back(), m_period));
    SetDlgItemText(OpenEdit, FormatDecimals(rows.front().open, decimals));
    SetDlgItemText(HighEdit, FormatDecimals(figures.high, decimals));
    SetDlgItemText(LowEdit, FormatDecimals(figures.low, decimals));
    SetDlgItemText(CloseEdit, FormatDecimals(rows.back().close, decimals));
    SetDlgItemText(ChangeEdit, FormatMove(rows.back().close, figures.reference, decimals));
    SetDlgItemText(AmplitudeEdit, FormatMove(figures.high, figures.low, decimals));
    SetDlgItemText(AmountEdit, HasAmounts(m_code) ? text::Trim(FormatAmount(figures.amount)) : "");
    SetDlgItemText(TurnoverEdit, figures.turnover ? FormatDecimals(*figures.turnover, 2) + "%" : "");
    SetDlgItemText(CountText, text::Format("%zu个", rows.size()));
    FillVolumes(figures);
}

void CIntervalStatDlg::FillVolumes(const Figures& figures)
{
    constexpr double wan = 10000;
    constexpr int averageDecimals = 3;
    std::string volume, average;
    if (IsTrueIndex(&m_code)) {
        if (HasDates(m_period))
            volume = text::Format("%lld万", static_cast<long long>(figures.volume / wan));
    } else if (m_code.lotSize > 0 || IsDelistedCode(&m_code)) {
        const double units = figures.bought * GetSharesPerBarUnit(&m_code);
        volume = FormatDecimals(figures.volume / GetBarUnitsPerLot(&m_code), 0);
        if (figures.bought >= 1 && HasAveragePrice(m_code))
            average = FormatDecimals(figures.paid / units, averageDecimals);
    }
    SetDlgItemText(VolumeEdit, volume);
    SetDlgItemText(AverageEdit, average);
}

void CIntervalStatDlg::OnDateChange(NMHDR*, LRESULT*)
{
    if (IsDayBased() && !m_isSettingDates)
        ChooseBars();
}

void CIntervalStatDlg::TakeOlder(std::span<const DayRecord> bars, std::span<const DayRecord> rawBars)
{
    if (!m_awaitsOlder || bars.empty())
        return;
    m_bars.assign(bars.begin(), bars.end());
    m_rawBars = m_bars;
    SetRawBars(rawBars);
    ChooseBars();
}

// A week or a month has the date of its newest day, and counts whole wherever in it a date lies.
void CIntervalStatDlg::ChooseBars()
{
    const int start = Picker(StartPicker).GetDate(), end = Picker(EndPicker).GetDate();
    const auto keyOf = [this](int date) { return PeriodKey(m_period, date); };
    const auto keyOfBar = [&](const DayRecord& bar) { return keyOf(bar.date); };
    if (keyOf(start) <= keyOfBar(m_bars.front()) && m_loadOlder) { // the change counts from the close before
        m_awaitsOlder = true;
        ClearFigures();
        if (m_loadOlder())
            return; // they may have come already
    }
    m_awaitsOlder = false;
    m_isSettingDates = true;
    auto first = std::ranges::lower_bound(m_bars, keyOf(start), {}, keyOfBar);
    if (first == m_bars.end())
        first = m_bars.begin();
    if (keyOf(start) < keyOfBar(m_bars.front()) || keyOf(start) > keyOfBar(m_bars.back())) // the chart doesn't reach as far
        Picker(StartPicker).SetDate(first->date);
    auto beyond = std::ranges::upper_bound(first, m_bars.end(), keyOf(end), {}, keyOfBar);
    if (keyOf(end) > keyOfBar(m_bars.back()))
        Picker(EndPicker).SetDate(m_bars.back().date);
    if (beyond == first || end < start) { // no bar in between: the first alone
        beyond = first + 1;
        Picker(StartPicker).SetDate(first->date);
        Picker(EndPicker).SetDate(first->date);
    }
    m_first = static_cast<size_t>(first - m_bars.begin());
    m_last = static_cast<size_t>(beyond - m_bars.begin()) - 1;
    m_isSettingDates = false;
    FillControls();
}

void CIntervalStatDlg::OnButton(int id)
{
    if (id == PatternButton)
        m_next = [this] { MatchPattern(&m_code, GetRange(), m_period); };
    else
        m_next =
            std::bind(id == RankingButton ? s_showRanking : s_showHotBlocks, Picker(StartPicker).GetDate(), Picker(EndPicker).GetDate());
    EndDialog(IDOK);
}
