#include "data/controls/PriceLines.h"

#include <gtest/gtest.h>

TEST(PriceLines, StandAtPricesThatThereCanBeWhereAStepCanBeSeen)
{
    const struct
    {
        double reach, step;
        int count;
        double outermost;
    } cases[] = { { 0.0134, 0.01, 2, 0.02 }, { 0.02, 0.01, 2, 0.02 }, { 0.25, 0.01, 7, 0.28 }, { 0, 0.001, 1, 0.001 }, { 5, 0.01, 7, 5 } };
    for (const auto& [reach, step, count, outermost] : cases) {
        const PriceLines lines = FitPriceLines(reach, step, 7);
        EXPECT_EQ(lines.count, count) << reach;
        EXPECT_DOUBLE_EQ(lines.reach, outermost) << reach;
    }
}
