#pragma once

// A trade system or a condition under test, on one instrument after the other.

#include "data/formula/test/TestedBars.h"

#include <functional>

struct TestResult
{
    int trades = 0; // or signals
    int wins = 0;
    int losses = 0;
    double periodChange = 0;
    std::array<double, TestTargets> targets {};
    TestedValues values;
};

struct ParamTest
{
    int kind = SystemFormula;
    int number = 0;
    TestSpan span;
    bool deductsCosts = true;
    int windowLength = 0; // conditions: so many bars behind a signal count

    // Nothing where the instrument has no bars.
    std::optional<TestResult> RunParameterSet(const CodeRecord& code, const TestedValues& values) const;
    // The best result; the first one of several that are equally good. Runs without a trade don't take part. goOn is asked after each
    // run: when it says no, the search ends and returns nothing.
    std::optional<TestResult> FindBest(const CodeRecord& code, const CCombinations& combinations, int target, CCombinationTotals& totals,
        const std::function<bool()>& goOn) const;
    std::optional<TestTradeRecords> ListEvents(const CodeRecord& code, const TestedValues& values) const;

private:
    double GetCostRate(const CodeRecord& code) const;
    TestResult Evaluate(CTestedBars& bars, TestedValues values, double costRate) const;
};
