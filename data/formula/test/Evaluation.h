#pragma once

// What a back-test makes of an instrument's bars and a formula's signals. Returns are fractions: 0.05 is five per cent.

#include "modules/formulacalc/CalcRecords.h"

#include <array>
#include <cmath>
#include <span>
#include <string_view>
#include <vector>

// Prices, returns and weights below this count as none.
constexpr double Negligible = 0.0001;

struct SignalBars
{
    enum Line { EnterLong, ExitLong, EnterShort, ExitShort, Lines };

    std::span<const CalcBarRecord> bars;
    std::array<std::span<const float>, Lines> lines; // a value for each bar; empty where the formula has no such line

    bool IsMet(size_t bar) const { return Signals(0, bar); } // of a condition
    bool IsBuy(size_t bar) const { return Signals(EnterLong, bar) || Signals(ExitShort, bar); }
    bool IsSell(size_t bar) const { return !IsBuy(bar) && (Signals(ExitLong, bar) || Signals(EnterShort, bar)); }

private:
    bool Signals(size_t line, size_t bar) const { return bar < lines[line].size() && std::fabs(lines[line][bar] - 1) < Negligible; }
};

double TradeCostRate(std::string_view code, int market); // of a purchase, and of a sale
double CalcPeriodChange(std::span<const CalcBarRecord> bars);

// ---- Trade systems

enum TradeTarget { TotalReturn, AverageReturn, TrimmedReturn, AverageWin, AverageLoss, MaxWin, MaxLoss, ProfitFactor, TestTargets };

constexpr const char* TradeTargetNames[TestTargets] = {
    "总收益最大化", "平均收益最大化", "扣除最大赢利后收益最大化", "平均赢利最大化",
    "平均亏损最小化", "单次最大赢利最大化", "单次最大亏损最小化", "盈亏系数最大化",
};

struct TradeStats
{
    int wins = 0;
    int losses = 0;
    double sumOfWins = 0;
    double sumOfLosses = 0;
    double largestWin = 0;
    double largestLoss = 0;

    void Add(double tradeReturn);
    int GetTrades() const { return wins + losses; }

    double Calc(int target) const; // the more, the better
    double CalcTotalReturn() const { return sumOfWins + sumOfLosses; }
    double CalcAverageReturn() const { return PerTrade(CalcTotalReturn()); }
    double CalcTrimmedReturn() const { return CalcTotalReturn() - largestWin; }
    double CalcAverageWin() const { return PerTrade(sumOfWins); }
    double CalcAverageLoss() const { return PerTrade(sumOfLosses); }
    double CalcMaxWin() const { return largestWin; }
    double CalcMaxLoss() const { return largestLoss; }
    double CalcProfitFactor() const;

private:
    double PerTrade(double sum) const { return GetTrades() > 0 ? sum / GetTrades() : 0; }
};

// Each buy signal invests the same sum, a sell signal sells all, and what is held at the end is sold at the last close.
TradeStats SimulateTrades(const SignalBars& run, double costRate);

// ---- Conditions

// The change from a signal's close to the highest high, the lowest low, the weighted price and the last close behind it.
enum ConditionTarget { HighTotal, HighAverage, LowTotal, LowAverage, WeightedTotal, WeightedAverage, EndTotal, EndAverage };

constexpr const char* ConditionTargetNames[TestTargets] = {
    "最高涨幅总收益最大化", "最高涨幅平均收益最大化", "最低亏损总收益最大化", "最低亏损平均收益最大化",
    "加权均价总收益最大化", "加权均价平均收益最大化", "固定周期总收益最大化", "固定周期平均收益最大化",
};

struct ConditionStats
{
    int signals = 0;
    std::array<double, TestTargets> values {};
};

// What followed the signals within so many bars. One on the last bar has no sequel and doesn't count.
ConditionStats CalcConditionStats(const SignalBars& run, int windowLength);

// ---- Single events

struct [[gnu::packed]] TestTradeRecord
{
    enum Kind : std::int16_t { Closing = -1, Sell = 0, Buy = 1, ConditionMet = 3 };

    std::int32_t instrument; // global index
    std::uint16_t year;
    std::uint8_t month;
    std::uint8_t day;
    std::uint8_t hour;
    std::uint8_t minute;
    std::uint8_t second;
    std::int16_t kind;
    float price;
    std::int32_t volume; // shares
    float profit;
    float profitPercent;
    float bestPercent; // had it been sold at the highest high since the latest purchase
    float worstPercent;

    int Date() const { return year * 10000 + month * 100 + day; }
    bool operator==(const TestTradeRecord&) const = default;
};
static_assert(sizeof(TestTradeRecord) == 37);

using TestTradeRecords = std::vector<TestTradeRecord>;

// Unlike the statistics, these buy whole lots.
TestTradeRecords BuildTradeRecords(const SignalBars& run, double costRate, int instrument);
TestTradeRecords BuildConditionRecords(const SignalBars& run, int instrument);
