#pragma once

// An engine with the shipped formulas and an empty user folder, and bars to compute with.

#include "modules/formulacalc/CalcInterface.h"

#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>

inline std::vector<CalcBarRecord> MakeBars(int count)
{
    std::vector<CalcBarRecord> bars(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
        CalcBarRecord& bar = bars[static_cast<size_t>(i)];
        bar.year = static_cast<std::uint16_t>(2000 + i / 336), bar.month = static_cast<std::uint8_t>(1 + i / 28 % 12),
        bar.day = static_cast<std::uint8_t>(1 + i % 28);
        bar.close = static_cast<float>(20 + 3 * std::sin(i * 0.2) + i % 5 * 0.1);
        bar.open = static_cast<float>(20 + 3 * std::sin(i * 0.2 - 0.1));
        bar.high = std::max<float>(bar.open, bar.close) + 0.3f;
        bar.low = std::min<float>(bar.open, bar.close) - 0.2f;
        bar.volume = static_cast<float>(1000 + i % 7 * 100);
        bar.amount = bar.volume * bar.close;
    }
    return bars;
}

struct Engine
{
    Engine() { isReady = calc.Init("install\\", folder.Path(), ""); }

    int Give(const std::vector<CalcBarRecord>& bars, int period = 4)
    {
        return calc.InputData("600000", 1, period, bars.data(), static_cast<int>(bars.size()), 0);
    }

    std::vector<std::vector<float>> Compute(int kind, std::string_view code)
    {
        const int count = static_cast<int>(calc.GetBars().size());
        const tag_INDEXINFO* info = calc.GetIndexInfo(kind, code);
        if (!info) {
            ADD_FAILURE() << "no formula";
            return {};
        }
        std::vector<std::vector<float>> result(static_cast<size_t>(info->lineCount));
        std::vector<float*> lines;
        for (std::vector<float>& line : result) {
            CalcInterface::Allocfloat(line, count);
            lines.push_back(line.data());
        }
        EXPECT_EQ(calc.Calc(kind, info->number, lines), 0) << info->number;
        for (std::vector<float>& line : result)
            line.resize(static_cast<size_t>(count));
        return result;
    }

    CTemporaryFolder folder;
    CalcInterface calc;
    bool isReady = false;
};
