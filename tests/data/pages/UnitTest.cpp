/*
 * Checks the base of the chart units by sending them messages and reading what they answer and
 * keep: place, instrument, chosen day and colours. Beside that it checks the picture a chart is
 * painted on and the names of the unit types. The connection flags and the colour scheme are
 * globals, so the test of the colours sets them in its loops and clears the flags at its end.
 */
#include "data/controls/GdiKit.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitPicture.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/LinkState.h"
#include "data/store/table/DsMarkets.h"
#include "tests/MadeMarket.h"

namespace
{

TEST(Unit, IsPlacedFromItsOwnOrigin)
{
    CUnit unit(nullptr);
    // The first parameter packs the origin and the second the size, so the right edge is 30 + 200
    // = 230 and the lower one 40 + 100 = 140.
    EXPECT_EQ(unit.ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(30, 40), MAKELPARAM(200, 100)), 1);
    EXPECT_EQ(unit.Rect, CRect(30, 40, 230, 140));
    EXPECT_EQ(unit.LocalRect, CRect(0, 0, 200, 100));
    // 0xFFFF is a width of -1 in 16 bits. The size is then replaced as a whole: the height of 100
    // becomes 19 as well.
    unit.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(0xFFFF, 100));
    EXPECT_EQ(unit.LocalRect, CRect(0, 0, 19, 19));
    EXPECT_EQ(unit.ProcessMsg(WM_TIMER, 1, 0), 0);
}

TEST(Unit, KnowsItsInstrument)
{
    CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    CUnit unit(nullptr);
    const auto show = [&unit](int id, const char* code) { unit.ProcessMsg(WM_UNIT_SETCODE, g_stockTable->GetCodeIndex(code, id), 0); };

    struct Case
    {
        int market;
        const char* code;
        int mainIndex;
        bool isCsi300;
    };
    // One unit takes the instruments in turn, so that a flag left over from the one before would
    // show.
    for (const Case& one : { Case { 1, "999999", 0, false }, { 0, "399001", 1, false }, { 1, "000300", 3, true } }) {
        show(one.market, one.code);
        EXPECT_TRUE(unit.IsIndex) << one.code;
        EXPECT_EQ(unit.MainIndexId, one.mainIndex) << one.code;
        EXPECT_EQ(unit.IsCsi300Index, one.isCsi300) << one.code;
    }

    show(1, "600000");
    EXPECT_EQ(unit.MainIndexId, -1); // nothing stays from the index before
    EXPECT_TRUE(unit.IsEquityKind && !unit.IsIndex && !unit.IsExtended);
    EXPECT_EQ(unit.SessionMinutes, 240);
    EXPECT_EQ(unit.ProcessMsg(WM_UNIT_GETCODE, 0, 0), g_stockTable->GetCodeIndex("600000", 1));

    const IndexList futures = g_stockTable->GetIndexFuturesCodes();
    ASSERT_FALSE(futures.empty());
    unit.ProcessMsg(WM_UNIT_SETCODE, futures[0], 0);
    EXPECT_TRUE(unit.IsExtended && unit.IsDsClass3Plain && unit.DsTime);

    unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0);
    EXPECT_EQ(unit.Code, nullptr);
    EXPECT_EQ(unit.ProcessMsg(WM_UNIT_GETCODE, 0, 0), -1);
}

TEST(Unit, TheCurrentDayIsNoPastDay)
{
    CMadeMarket market;
    CUnit unit(nullptr);
    unit.ProcessMsg(WM_UNIT_SETCODE, g_stockTable->GetCodeIndex("600000", 1), 0);
    unit.ProcessMsg(WM_UNIT_SETVALUE, 20261201, 0);
    EXPECT_EQ(unit.ProcessMsg(WM_UNIT_GETVALUE, 0, 0), 20261201);
    // The trading day itself reads back as 0, unlike the other date above.
    unit.ProcessMsg(WM_UNIT_SETVALUE, g_state.tradingDate, 0);
    EXPECT_EQ(unit.ProcessMsg(WM_UNIT_GETVALUE, 0, 0), 0);
}

TEST(Unit, PricesAreDimWhereItsOwnHostIsGoneWhateverIsInFront)
{
    CMadeMarket market;
    CUnit share(nullptr), future(nullptr);
    share.StockIndex = 0;
    future.StockIndex = FirstExtendedIndex;
    const COLORREF live = g_scheme[SchemeRise];
    // The colours of a unit hold while its UnitColors lives, so the comparison is made in here.
    // After the call the scheme is the page's own again, which the last check of the loop relies
    // on.
    const auto isLive = [live](const CUnit& unit) {
        const UnitColors colors(unit);
        EXPECT_EQ(g_GdiKit.colors[0], g_scheme[SchemeRise]); // pens and brushes are as the texts
        return g_scheme[SchemeRise] == live;
    };
    // One host is up while the other is down, so a unit that asked for the wrong one would fail.
    for (const bool isMainUp : { true, false }) {
        g_bHqConnected = isMainUp;
        g_bDsConnected = !isMainUp;
        for (const bool isPageDim : { true, false }) {
            DimColorScheme(isPageDim);
            EXPECT_EQ(isLive(share), isMainUp);
            EXPECT_EQ(isLive(future), !isMainUp);
            EXPECT_EQ(g_scheme[SchemeRise] != live, isPageDim);
        }
    }
    g_bHqConnected = g_bDsConnected = 0;
}

// A scale such as 1.25 shows a row or a column more than the chart has painted.
TEST(Unit, BesideTheNextChartNothingShowsOfAnEarlierOne)
{
    // The second picture has the pixels 0 to 79. A pixel at 80 lies beyond it but within the 100
    // of the first, where red would still stand if its bitmap were used again.
    constexpr int first = 100, next = 80;
    {
        CUnitPicture earlier;
        earlier.Fit(nullptr, { first, first });
        earlier.FillSolidRect({ 0, 0, first, first }, RGB(255, 0, 0));
    }
    CUnitPicture picture;
    picture.Fit(nullptr, { next, next });
    for (const CPoint beyond : { CPoint(next / 2, next), CPoint(next, next / 2), CPoint(next, next) })
        EXPECT_EQ(picture.GetPixel(beyond.x, beyond.y), g_scheme[SchemeBackground]) << beyond.x << ' ' << beyond.y;
}

TEST(UnitTypes, NamesLeadBackToTheirNumbers)
{
    for (int type : { ZST_UNIT, FXT_UNIT, GRCG_UNIT, EXTERN1_UNIT, EXTERN100_UNIT })
        EXPECT_EQ(FindUnitType(GetUnitTypeName(type)), type);
    EXPECT_EQ(FindUnitType("EXTERN101_UNIT"), -1);
    EXPECT_EQ(GetUnitTypeName(14), "");
}

} // namespace
