#pragma once

// The columns of the parameter test, behind the instrument's name.

#include "data/formula/test/ParamTest.h"
#include "data/formula/test/TestLists.h"

struct ResultColumn
{
    enum Figure { PeriodChange = TestTargets, Trades, Wins, Losses, ChosenTarget, Parameters };

    TestColumn header;
    int figure; // a target's number, or one of the above
    bool isShownAtFirst = true;
};

// The last so many figures of a table can be switched on and off.
constexpr int OptionalColumns = 8;

constexpr ResultColumn SystemColumns[] = {
    { { "同期涨幅", 80 }, ResultColumn::PeriodChange },
    { { "总收益(%)", 80 }, TotalReturn },
    { { "盈利次数", 65 }, ResultColumn::Wins },
    { { "亏损次数", 65 }, ResultColumn::Losses },
    { { "平均收益(%)", 80 }, AverageReturn, false },
    { { "去顶收益(%)", 80 }, TrimmedReturn, false },
    { { "盈利平均(%)", 80 }, AverageWin, false },
    { { "亏损平均(%)", 80 }, AverageLoss, false },
    { { "最大收益(%)", 80 }, MaxWin, false },
    { { "最大亏损(%)", 80 }, MaxLoss, false },
    { { "交易次数", 65 }, ResultColumn::Trades, false },
    { { "盈亏系数(%)", 80 }, ProfitFactor, false },
};

constexpr ResultColumn ConditionColumns[] = {
    { { "同期涨幅", 80 }, ResultColumn::PeriodChange },
    { { "交易次数", 65 }, ResultColumn::Trades },
    { { "总计最大涨幅(%)", 120 }, HighTotal, false },
    { { "平均最大涨幅(%)", 120 }, HighAverage },
    { { "总计最小亏损(%)", 120 }, LowTotal, false },
    { { "平均最小亏损(%)", 120 }, LowAverage },
    { { "加权均价总盈亏(%)", 140 }, WeightedTotal, false },
    { { "加权均价平均盈亏(%)", 140 }, WeightedAverage },
    { { "统计周期总盈亏(%)", 140 }, EndTotal, false },
    { { "统计周期平均盈亏(%)", 140 }, EndAverage },
};

constexpr ResultColumn BestSystemColumns[] = {
    { { "总收益(%)", 80 }, TotalReturn },
    { { "盈利次数", 65 }, ResultColumn::Wins },
    { { "亏损次数", 65 }, ResultColumn::Losses },
    { { "指标参数", 90 }, ResultColumn::Parameters },
};

constexpr ResultColumn BestConditionColumns[] = {
    { { "目标收益(%)", 80 }, ResultColumn::ChosenTarget },
    { { "交易次数", 65 }, ResultColumn::Trades },
    { { "指标参数", 90 }, ResultColumn::Parameters },
};

// A row's data is its instrument's global index, or this.
constexpr std::uintptr_t AverageRow = UINT16_MAX;
