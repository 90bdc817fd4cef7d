#include "qzvframe/stock/Growth.h"

#include <gtest/gtest.h>

TEST(Growth, IsEmptyWhereItHasNoMeaning)
{
    struct Case
    {
        GrowthKind kind;
        const char *current, *reference, *shown;
    };
    const Case cases[] = {
        { YearRate, "110", "100", "10.00" },
        { YearRate, "0", "100", "0.00" },
        { YearRate, "-130", "-100", "-30.00" },
        { QuarterRate, "50", "-100", "150.00" },
        { YearRate, "50", "0", "" },
        { YearRate, "50", "", "" },
        { QuarterRate, "99.9999", "100", "0.00" },
        { YearGrowth, "7.5", "", "7.50" },
        { QuarterGrowth, "", "100", "" },
        { FixedGrowth, "100", "100", "" },
        { FixedGrowth, "99.999", "100", "" },
        { FixedGrowth, "7", "", "" },
        { FixedRate, "0", "100", "-100.00" },
        { FixedRate, "5", "-1", "" },
    };
    for (const auto& [kind, current, reference, shown] : cases)
        EXPECT_EQ(GrowthText(kind, current, reference), shown) << kind << ": " << current << " over " << reference;
}

TEST(Growth, TheQuarterBeforeTheFirstIsLastYears)
{
    EXPECT_EQ(ReferencePeriod(QuarterGrowth, "20100331", ""), "20091231");
    EXPECT_EQ(ReferencePeriod(QuarterRate, "20101231", ""), "20100930");
    EXPECT_EQ(ReferencePeriod(YearRate, "20100630", ""), "20090630");
}
