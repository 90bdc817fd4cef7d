#include "modules/formulacalc/BarSeries.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <limits>

namespace formula
{

namespace
{

int GetWeekday(const CalcBarRecord& bar)
{
    const std::chrono::year_month_day date(std::chrono::year(bar.year), std::chrono::month(bar.month), std::chrono::day(bar.day));
    return date.ok() ? static_cast<int>(std::chrono::weekday(std::chrono::sys_days(date)).c_encoding()) : 0;
}

constexpr SeriesName names[] = {
    { "OPEN", OpenSeries, "开盘价" }, { "O", OpenSeries, "" },
    { "HIGH", HighSeries, "最高价" }, { "H", HighSeries, "" },
    { "LOW", LowSeries, "最低价" }, { "L", LowSeries, "" },
    { "CLOSE", CloseSeries, "收盘价" }, { "C", CloseSeries, "" },
    { "VOL", VolumeSeries, "成交量，股票和基金的单位为股" }, { "V", VolumeSeries, "" },
    { "LOTS", LotsSeries, "成交量，单位为手" },
    { "AMOUNT", AmountSeries, "成交额" },
    { "ADVANCE", AdvanceSeries, "上涨家数，指数有效" },
    { "DECLINE", DeclineSeries, "下跌家数，指数有效" },
    { "DATE", DateSeries, "日期，如20261225" },
    { "TIME", TimeSeries, "时间，如1430" },
    { "YEAR", YearSeries, "年" }, { "MONTH", MonthSeries, "月" }, { "DAY", DaySeries, "日" },
    { "WEEKDAY", WeekdaySeries, "星期，0为星期日" },
    { "HOUR", HourSeries, "时" }, { "MINUTE", MinuteSeries, "分" },
    { "BARPOS", PositionSeries, "第几根K线，从1开始" },
    { "BARSREST", RestSeries, "到最后一根K线的周期数，属于未来数据" },
    { "CAPITAL", FloatSharesSeries, "流通股本，单位与VOL相同" },
    { "TOTALCAPITAL", TotalSharesSeries, "总股本，单位与VOL相同" },
};

// Bars of futures hold their open interest in the amount's place, as a whole number: read as an amount it is next to nothing.
double AmountOf(const CalcBarRecord& bar)
{
    constexpr float leastAmount = 1e-3f;
    return std::fabs(bar.amount) < leastAmount ? 0 : bar.amount;
}

double ValueOf(const CalcBarRecord& bar, int series)
{
    switch (series) {
    case OpenSeries: return OnTick(bar.open);
    case HighSeries: return OnTick(bar.high);
    case LowSeries: return OnTick(bar.low);
    case CloseSeries: return OnTick(bar.close);
    case VolumeSeries:
    case LotsSeries: return bar.volume;
    case AmountSeries: return AmountOf(bar);
    case AdvanceSeries: return bar.advancing;
    case DeclineSeries: return bar.declining;
    case DateSeries: return bar.Date();
    case TimeSeries: return bar.hour * 100 + bar.minute;
    case YearSeries: return bar.year;
    case MonthSeries: return bar.month;
    case DaySeries: return bar.day;
    case WeekdaySeries: return GetWeekday(bar);
    case HourSeries: return bar.hour;
    case MinuteSeries: return bar.minute;
    default: return 0;
    }
}

} // namespace

double OnTick(float held)
{
    constexpr double precision = 1.5 * std::numeric_limits<float>::epsilon();
    const double price = held;
    for (const double ticksPerUnit : { 100.0, 1000.0, 10000.0 }) {
        const double nearest = std::rint(price * ticksPerUnit) / ticksPerUnit;
        if (std::fabs(nearest - price) <= precision * std::fabs(price))
            return nearest;
    }
    return price;
}

std::span<const SeriesName> AllSeries() { return names; }

int FindSeries(std::string_view name)
{
    for (const SeriesName& entry : names) {
        if (entry.name == name)
            return entry.series;
    }
    return -1;
}

void CBarSeries::Set(std::span<const CalcBarRecord> bars)
{
    m_bars.assign(bars.begin(), bars.end());
    m_isMade.fill(false);
}

const double* CBarSeries::Get(int series) const
{
    if (!m_isMade[series]) {
        m_isMade[series] = true;
        m_series[series].resize(m_bars.size());
        if (series == FloatSharesSeries || series == TotalSharesSeries)
            MakeShares();
        else
            Make(series, m_series[series]);
    }
    return m_series[series].data();
}

void CBarSeries::Make(int series, std::vector<double>& values) const
{
    const int count = GetCount();
    if (!hasIssues && (series == AdvanceSeries || series == DeclineSeries)) {
        std::ranges::fill(values, 0);
        return;
    }
    for (int i = 0; i < count; ++i)
        values[i] = series == PositionSeries ? i + 1 : series == RestSeries ? count - 1 - i : ValueOf(m_bars[i], series);
    if (series != LotsSeries || !getUnitsPerLot)
        return;
    // The bars hold shares in single precision: of a large count the last ones are lost, though lots were traded whole.
    constexpr double precision = std::numeric_limits<float>::epsilon() / 2;
    const double unitsPerLot = getUnitsPerLot();
    for (double& value : values) {
        const double lots = value / unitsPerLot, whole = std::rint(lots);
        value = std::fabs(whole - lots) <= precision * whole ? whole : lots;
    }
}

void CBarSeries::MakeShares() const
{
    std::vector<int> dates;
    for (const CalcBarRecord& bar : m_bars)
        dates.push_back(bar.Date());
    std::vector<float> shares = getShares ? getShares(dates) : std::vector<float>();
    shares.resize(m_bars.size() * 2);
    for (int series : { TotalSharesSeries, FloatSharesSeries }) {
        m_isMade[series] = true;
        m_series[series].resize(m_bars.size());
        for (size_t i = 0; i < m_bars.size(); ++i)
            m_series[series][i] = shares[i * 2 + (series == FloatSharesSeries)];
    }
}

} // namespace formula
