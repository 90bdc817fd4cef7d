#include "data/store/settings/UserSettings.h"
#include "data/zst/ZstLayout.h"

#include <gtest/gtest.h>

#include <utility>

namespace
{

constexpr SessionTable shares { { { 570, 690 }, { 780, 900 }, { 900, 900 }, { 900, 900 } } };
constexpr SessionTable night { { { 1260, 1500 }, { 1980, 2115 }, { 2115, 2115 }, { 2115, 2115 } } }; // 21:00 to 01:00, 09:00 to 11:15

CZstLayout Make(const SessionTable& sessions, int style = PlainPane, int extraDays = 0, int only = -1)
{
    CZstLayout chart;
    chart.SetSessions(sessions, only, extraDays);
    chart.SetAreas({ 0, 0, 1065, 418 }, style, style == AuctionPane);
    return chart;
}

} // namespace

TEST(ZstLayout, AreasShareTheHeight)
{
    const struct { int style, priceBottom, volumeBottom, lowerTop, chartLeft; } cases[] = {
        { PlainPane, 273, 400, 400, 55 }, { IndicatorPane, 210, 305, 325, 55 }, { WithdrawnPane, 210, 305, 325, 55 }, { AuctionPane, 273, 400, 400, 145 },
    };
    for (const auto& it : cases) {
        const CZstLayout chart = Make(shares, it.style);
        EXPECT_EQ(chart.m_priceTop, 20);
        EXPECT_EQ(chart.m_priceBottom, it.priceBottom) << it.style;
        EXPECT_EQ(chart.m_volumeBottom, it.volumeBottom) << it.style;
        EXPECT_EQ(chart.m_lowerTop, it.lowerTop) << it.style;
        EXPECT_EQ(chart.m_chartLeft, it.chartLeft) << it.style;
    }
    CZstLayout low;
    low.m_rcDraw = { 0, 0, 400, 57 };
    EXPECT_FALSE(low.HasRoom(PlainPane));
    low.m_rcDraw.bottom = 58;
    EXPECT_TRUE(low.HasRoom(PlainPane));
}

TEST(ZstLayout, LabelsInALargeFontDontOverlap)
{
    const UserSettings before = std::exchange(g_settings, {});
    for (const int font : { 15, 24, -24 }) {
        g_settings.fonts[1].height = font;
        const int least = font < 0 ? 28 : font;
        const CZstLayout chart = Make(shares, IndicatorPane);
        EXPECT_GE((chart.m_priceMid - chart.m_priceTop) / chart.m_gridPriceLines, least);
        EXPECT_GE((chart.m_volumeBottom - chart.m_priceBottom) / chart.m_gridVolumeLines, least);
        EXPECT_GE((chart.m_chartBottom - chart.m_lowerTop) / chart.m_gridLowerLines, least);
    }
    g_settings = before;
}

// Each record's place leads back to it, whatever the hours and the number of days.
TEST(ZstLayout, MinutesAndPixelsAgree)
{
    const struct { const char* name; SessionTable sessions; int days, only, minutes; } cases[] = {
        { "one day", shares, 0, -1, 240 }, { "afternoon", shares, 0, 1, 120 }, { "three days", shares, 2, -1, 240 }, { "night", night, 0, -1, 375 },
    };
    for (const auto& it : cases) {
        const CZstLayout chart = Make(it.sessions, PlainPane, it.days, it.only);
        EXPECT_EQ(chart.m_minutesPerDay, it.minutes) << it.name;
        for (int day = 0; day <= it.days; ++day) {
            for (int i = chart.m_firstRecord; i < chart.m_firstRecord + it.minutes; ++i) {
                const auto place = chart.XToPlace(chart.RecordToX(i, day));
                ASSERT_EQ(place.day, day) << it.name << " " << i;
                ASSERT_EQ(place.record, i) << it.name;
            }
        }
        EXPECT_EQ(chart.RecordToX(chart.m_firstRecord + it.minutes - 1), chart.m_chartRight) << it.name;
    }
    const CZstLayout chart = Make(shares);
    const struct
    {
        int minute, slot;
    } stamps[] = { { 571, 1 }, { 690, 120 }, { 781, 121 }, { 900, 240 }, { 700, 120 }, { 500, 1 }, { 1000, 240 } };
    for (const auto& it : stamps)
        EXPECT_EQ(chart.MinuteToX(it.minute), chart.SlotToX(it.slot)) << it.minute;
    EXPECT_EQ(Make(night).MinuteToX(30), Make(night).SlotToX(210)); // half past midnight
    const CZstLayout morning = Make(night, PlainPane, 0, 1);
    EXPECT_EQ(morning.MinuteToX(1290), morning.SlotToX(1)); // half past nine in the evening lies before what is shown
    EXPECT_EQ(chart.XToMinute(chart.SlotToX(1)), 570);
    EXPECT_EQ(chart.XToMinute(chart.SlotToX(121)), 780);
    EXPECT_EQ(chart.XToMinute(-1000), 570);
    EXPECT_EQ(chart.XToMinute(5000), 899);
}

TEST(ZstLayout, TimeMarksStandAtWholeHoursAndAtDays)
{
    const auto marks = Make(shares).GetTimeMarks(false);
    std::vector<int> slots, labels;
    for (const auto& mark : marks) {
        slots.push_back(mark.slot);
        if (mark.hasLabel)
            labels.push_back(mark.minute);
    }
    EXPECT_EQ(slots, (std::vector<int> { 0, 30, 60, 90, 120, 150, 180, 210 }));
    EXPECT_EQ(labels, (std::vector<int> { 570, 630, 780, 840 }));

    int days = 0, solid = 0;
    for (const auto& mark : Make(shares, PlainPane, 9).GetTimeMarks(false)) {
        days += mark.hasLabel;
        solid += mark.isBoundary;
    }
    EXPECT_EQ(days, 10);
    EXPECT_EQ(solid, 19) << "each noon and each night";
}

TEST(ZstLayout, OnlyTheLongestDaysHaveTheirTimesTwoHoursApart)
{
    for (const auto& [minutes, apart] : { std::pair(479, 60), { 480, 60 }, { 959, 60 }, { 960, 120 }, { 1380, 120 } }) {
        constexpr int open = 18 * 60;
        const auto close = static_cast<std::int16_t>(open + minutes);
        std::vector<int> labels;
        for (const auto& mark : Make({ { { open, close }, { close, close }, { close, close }, { close, close } } }).GetTimeMarks(false)) {
            if (mark.hasLabel)
                labels.push_back(mark.minute - open);
        }
        ASSERT_GT(labels.size(), 1u) << minutes;
        EXPECT_EQ(labels[1], apart) << minutes;
    }
}

TEST(ZstLayout, ValuesAndPixelsAgree)
{
    CZstLayout chart = Make(shares, RatioPane);
    chart.m_axisCentre = 10;
    chart.m_drawHalfRange = 1;
    for (const bool isFlipped : { false, true }) {
        chart.m_isFlipped = isFlipped;
        EXPECT_EQ(chart.PriceToY(11), isFlipped ? chart.m_priceBottom : chart.m_priceTop);
        EXPECT_EQ(chart.PriceToY(10), chart.m_priceMid);
        for (const int y : { 20, 57, 115, 180, 210 })
            EXPECT_NEAR(chart.PriceToPoint(chart.YToPrice(y)), y, 0.001);
    }
    chart.m_drawVolumeMax = 100;
    EXPECT_EQ(chart.VolumeToY(100), chart.m_priceBottom);
    EXPECT_EQ(chart.VolumeToY(0), chart.m_volumeBottom);
    chart.m_lowerMax = chart.m_lowerMin = 5; // no range: nothing is divided by zero
    EXPECT_EQ(chart.LowerToY(5), chart.m_chartBottom);
}

TEST(IntradayLayout, AnOpeningAtAQuarterHasItsLinesAtTheHalfHours)
{
    CZstLayout layout;
    layout.SetSessions({ { { 555, 690 }, { 780, 915 }, { 915, 915 }, { 915, 915 } } }, -1, 0);
    std::string labels;
    for (const CZstLayout::TimeMark& mark : layout.GetTimeMarks(false))
        labels += mark.hasLabel ? MinuteToHHMM(mark.minute) + "@" + std::to_string(mark.slot) + " " : "";
    EXPECT_EQ(labels, "09:30@15 10:30@75 13:00@135 14:00@195 15:00@255 ");
}
