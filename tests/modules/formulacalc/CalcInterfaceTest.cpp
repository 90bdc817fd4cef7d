#include "modules/formulacalc/CalcInterface.h"

#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

std::vector<CalcBarRecord> MakeBars(int count)
{
    std::vector<CalcBarRecord> bars(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
        CalcBarRecord& bar = bars[i];
        bar.year = static_cast<std::uint16_t>(2000 + i / 336), bar.month = static_cast<std::uint8_t>(1 + i / 28 % 12), bar.day = static_cast<std::uint8_t>(1 + i % 28);
        bar.close = static_cast<float>(20 + 3 * std::sin(i * 0.2) + i % 5 * 0.1);
        bar.open = static_cast<float>(20 + 3 * std::sin(i * 0.2 - 0.1));
        bar.high = std::max(bar.open, bar.close) + 0.3f;
        bar.low = std::min(bar.open, bar.close) - 0.2f;
        bar.volume = static_cast<float>(1000 + i % 7 * 100);
        bar.amount = bar.volume * bar.close;
    }
    return bars;
}

struct Engine
{
    Engine() { isReady = calc.Init("install\\", folder.Path(), ""); }

    std::vector<std::vector<float>> Compute(int kind, std::string_view code)
    {
        const int count = static_cast<int>(calc.GetBars().size());
        float* lines[50] = {};
        const tag_INDEXINFO* info = calc.GetIndexInfo(kind, code);
        if (!info)
            return {};
        for (int i = 0; i < info->lineCount; ++i)
            lines[i] = calc.Allocfloat(count);
        EXPECT_EQ(calc.Calc(kind, info->number, lines), 0) << code;
        std::vector<std::vector<float>> result;
        for (int i = 0; i < info->lineCount; ++i) {
            result.emplace_back(lines[i], lines[i] + count);
            calc.Freefloat(lines[i]);
        }
        return result;
    }

    CTemporaryFolder folder;
    CalcInterface calc;
    bool isReady = false;
};

TEST(CalcInterface, ValuesWrittenIntoASlotCountForItsPeriod)
{
    Engine engine;
    ASSERT_TRUE(engine.isReady);
    const auto bars = MakeBars(100);
    tag_INDEXINFO* ma = engine.calc.GetIndexInfo(IndicatorFormula, "MA");
    ASSERT_TRUE(ma);
    ma->parameters[0].values[5] = 2;
    ma->parameters[1].values[5] = 0;

    EXPECT_EQ(engine.calc.InputData("600000", 1, 4, bars.data(), 100, 0), 100);
    auto lines = engine.Compute(IndicatorFormula, "MA");
    EXPECT_EQ(ma->lines[0].name, "MA2");
    EXPECT_TRUE(IsNoValue(lines[0][0]));
    EXPECT_NEAR(lines[0][1], (bars[0].close + bars[1].close) / 2, 1e-5);
    EXPECT_TRUE(IsNoValue(lines[1][99])); // a length of 0 hides the line

    EXPECT_EQ(engine.calc.InputData("600000", 1, 7, bars.data(), 100, 0), 100);
    lines = engine.Compute(IndicatorFormula, "MA");
    EXPECT_EQ(ma->lines[0].name, "MA5");
    EXPECT_TRUE(IsNoValue(lines[0][3]));
    EXPECT_FALSE(IsNoValue(lines[0][4]));
}

} // namespace
