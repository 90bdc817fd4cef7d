#include "platform/base/Files.h"
#include "tests/data/zst/ChartFixture.h"
#include "tests/TemporaryFolder.h"

namespace
{

std::vector<CalcBarRecord> MakeBars(int count)
{
    std::vector<CalcBarRecord> bars(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
        CalcBarRecord& bar = bars[static_cast<size_t>(i)];
        bar = { 2026, 12, 25, static_cast<std::uint8_t>(9 + i / 60), static_cast<std::uint8_t>(i % 60) };
        bar.open = bar.high = bar.low = bar.close = 10 + std::sin(static_cast<float>(i) * 0.1f);
        bar.volume = 100;
    }
    return bars;
}

class CIndicatorTest : public testing::Test
{
protected:
    CIndicatorTest()
    {
        g_formulas = std::make_unique<CalcInterface>();
        g_formulas->Init("install\\", "", "");
        code.market = Shanghai;
        text::SetField(code.code, "600000");
    }
    ~CIndicatorTest() override { g_formulas.reset(); }

    CodeRecord code {};
};

} // namespace

// The afternoon alone begins with the 121st minute, and so do the values at the cursor. Behind a day without minutes they stand later.
TEST_F(CIndicatorTest, CursorReadsTheMinuteBelowIt)
{
    const std::vector<CalcBarRecord> bars = MakeBars(240);
    CZstIndicator whole, afternoon, second;
    for (CZstIndicator* one : { &whole, &afternoon, &second }) {
        ASSERT_TRUE(one->SetData(bars, &code));
        one->SetRect({ 100, 0, 580, 100 });
    }
    whole.SetSlots(240, 0, 0);
    afternoon.SetSlots(120, 0, 120);
    second.SetSlots(480, 240, 0);
    for (const int minute : { 120, 150, 239 }) {
        whole.SetCursorX(100 + 2 * (minute + 1));
        afternoon.SetCursorX(100 + 4 * (minute - 120 + 1));
        second.SetCursorX(100 + 240 + minute + 1);
        const auto &a = whole.GetTitle(), &b = afternoon.GetTitle(), &c = second.GetTitle();
        ASSERT_EQ(a.size(), 4u);
        EXPECT_EQ(a[0].text, "MACD(12,26,9)");
        for (size_t i = 0; i < a.size(); ++i)
            EXPECT_TRUE(a[i].text == b[i].text && a[i].text == c[i].text) << minute;
    }
}

TEST_F(CIndicatorTest, ItsTitleTellsParametersWithTheirDecimals)
{
    CZstIndicator indicator;
    tag_INDEXINFO* formula = g_formulas->GetIndexInfo(IndicatorFormula, g_formulas->GetIndexNo(IndicatorFormula, "MACD"));
    for (float& value : formula->parameters[0].values)
        value = 0.618f;
    EXPECT_EQ(indicator.GetTitle()[0].text, "MACD(0.618,26,9)");
}

TEST_F(CIndicatorTest, ItsLinesKeepTheirNamesWhileAChartOfDaysHasOthers)
{
    CZstIndicator indicator;
    ASSERT_TRUE(indicator.SelectIndicator("RSI"));
    ASSERT_TRUE(indicator.SetData(MakeBars(60), &code));
    tag_INDEXINFO* formula = g_formulas->GetIndexInfo(IndicatorFormula, "RSI");
    formula->parameters[0].values[DaySlot] = 14;
    std::vector<float> line;
    CalcInterface::Allocfloat(line, 60);
    g_formulas->InputData(code.code, code.market, PeriodDay, MakeBars(60).data(), 60, 0);
    ASSERT_EQ(g_formulas->Calc(IndicatorFormula, formula->number, std::array { line.data() }), 0);
    EXPECT_TRUE(indicator.GetTitle().at(1).text.starts_with("RSI6:")) << indicator.GetTitle().at(1).text;
}

TEST_F(CIndicatorTest, AConstantZeroIsNoSmallValue)
{
    CZstIndicator indicator;
    ASSERT_TRUE(indicator.SetData(MakeBars(1), &code)); // as the day begins
    EXPECT_EQ(indicator.GetTitle().at(1).text, "DIF:0.00");
}

TEST_F(CIndicatorTest, WhatStandsAtAPlaceOfThePaneLeavesItsAxisToTheCurve)
{
    const CTemporaryFolder folder;
    const std::string curve = "kind=indicator\r\nformula=\r\n    M5:MA(C,5);\r\n";
    ASSERT_TRUE(files::Replace(folder / "formula.txt",
        "[CURVE]\r\nnumber=500\r\n" + curve + "[PLACED]\r\nnumber=501\r\n" + curve
            + "    PLACETEXT(1,0.5,0.1,0,'HELLO');\r\n    PLACENUMBER(1,0.5,0.5,0,C);\r\n    DRAWBOX(100,100,200,200,0);\r\n"));
    g_formulas->Init("install\\", folder.Path(), "");
    CZstLayout alone, withMore;
    for (const auto& [layout, name] : { std::pair { &alone, "CURVE" }, { &withMore, "PLACED" } }) {
        CZstIndicator pane;
        ASSERT_TRUE(pane.SelectIndicator(name));
        ASSERT_TRUE(pane.SetData(MakeBars(100), &code));
        ASSERT_EQ(pane.GetTitle().size(), 2u);
        layout->ScaleIndicators(pane, nullptr);
    }
    EXPECT_GT(alone.m_paneIndicatorMin, 8);
    EXPECT_EQ(withMore.m_paneIndicatorMin, alone.m_paneIndicatorMin);
    EXPECT_EQ(withMore.m_paneIndicatorMax, alone.m_paneIndicatorMax);
}

TEST_F(CIndicatorTest, RefusesWhatADayCannotShow)
{
    CZstIndicator shown;
    ASSERT_TRUE(shown.SetData(MakeBars(100), &code));
    shown.SetRect({ 0, 0, 300, 100 });
    shown.SetSlots(240, 0, 0);
    CBitmap bitmap;
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    bitmap.CreateCompatibleBitmap(&dc, 300, 100);
    dc.SelectObject(&bitmap);
    double max = 5, min = 4;
    EXPECT_EQ(shown.Draw(&dc), 1);
    EXPECT_TRUE(shown.GetRange(&max, &min));
    EXPECT_LT(min, 0);
    EXPECT_GT(max, 0);

    tag_INDEXINFO* info = g_formulas->GetIndexInfo(IndicatorFormula, "MACD");
    const auto status = info->status;
    const auto flags = info->flags;
    constexpr COLORREF ground = RGB(1, 2, 3);
    const auto isWritten = [&dc] {
        int count = 0;
        for (int x = 0; x < 100; ++x)
            count += dc.GetPixel(x, 10) != ground;
        return count > 0;
    };
    for (const auto& [badStatus, badFlags] : { std::pair { FaultyFormula + 0u, 0u }, { DeletedFormula + 0u, 0u },
             { UsesFutureData + 0u, 0u }, { 0u, DrawnAsPucu + 0u }, { 0u, DrawnAsSar + 0u } }) {
        info->status = status | badStatus;
        info->flags = flags | badFlags;
        shown.SetData(MakeBars(100), &code); // the engine may decline
        dc.FillSolidRect({ 0, 0, 300, 100 }, ground);
        EXPECT_EQ(shown.Draw(&dc), 0) << badStatus << " " << badFlags;
        EXPECT_TRUE(isWritten()) << "it says why";
        EXPECT_EQ(shown.GetTitle().size(), 1u);
    }
    info->status = status;
    info->flags = flags;
    EXPECT_EQ(shown.SelectIndicator("no such formula"), 0);
    EXPECT_EQ(shown.Draw(&dc), 0);
    EXPECT_TRUE(shown.GetTitle().empty());
    EXPECT_EQ(shown.SetData({}, &code), 0);
}
