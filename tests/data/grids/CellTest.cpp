/*
 * Checks the grid from a single cell up to its layout. A cell test typically takes one share with
 * round figures, changes its quote or its report and compares the text, colour or sorting number
 * for a column. Other tests damage the files of columns and tabs, which must then fall back to the
 * standard, and match commands with categories. Connection flags, user blocks and funds are
 * globals, so the tests that change them also put them back.
 */
#include "data/controls/ColorScheme.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabs.h"
#include "data/ids/GridCommands.h"
#include "data/manage/BlockTable.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/QuoteAge.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

#include <cstring>

namespace
{

// A share of Shenzhen with round figures.
struct OneShare
{
    // The row points to the code and the surroundings of the same object, so a OneShare must not
    // be copied: the copy's row would still read the original. Shares and money are in units of
    // 10000. The turnover is thus 123456 lots of 100 shares over 10000 units, or 12.35%.
    OneShare()
    {
        text::SetField(code.code, "000001");
        text::SetField(code.name, "平安石化");
        code.lotSize = 100;
        code.floatShares = 10000;
        code.finance.totalShares = 20000;
        code.finance.netProfit = 5000;
        code.finance.netAssets = 100000;
        code.reportMonths = 6;
        row.code = &code;
        row.stock = 3;
        row.around = &around;
        row.isDomestic = true;
        row.quote.prevClose = 10;
        row.quote.open = 10.1f;
        row.quote.high = 10.8f;
        row.quote.low = 9.9f;
        row.quote.last = 10.5f;
        row.quote.volume = 123456;
        row.quote.bidVolume[0] = 300;
        row.quote.askVolume[0] = 100;
    }
    std::string Text(int column) const { return std::string(text::Trim(GetCellValue(row, column).text)); }

    CodeRecord code {};
    GridSurroundings around;
    GridRow row {};
};

TEST(GridCells, ShowWhatIsKnownOfAnInstrument)
{
    CMadeMarket market;
    OneShare share;
    struct Case
    {
        int column;
        const char* text;
    };
    // Column 17 shows how the report enters: a profit of 5000 on 20000 shares is 0.25 for six
    // months or 0.50 for a year, and 10.50 / 0.50 gives 21.00. The mark ㈡ goes with the six
    // reported months. Even -1, which is no column, must give "--".
    for (const Case& one : { Case { 0, "000001" }, { 1, "平安石化" }, { 6, "10.50" }, { 12, "0.50" }, { 14, "5.00" }, { 15, "9.00" },
             { 9, "12.3万" }, { 18, "50.00" }, { 36, "12.35" }, { 17, "21.00" }, { 38, "10.50亿" }, { 81, "5.00㈡" }, { 83, "0.250㈡" },
             { 85, "5.00" }, { 110, "2.10" }, { 27, "--" }, { -1, "--" }, { 281, "--" } })
        EXPECT_EQ(share.Text(one.column), one.text) << one.column;

    // Before the first trade the auction's price counts; the last price is still missing.
    share.row.quote.last = 0;
    share.row.quote.bid[0] = share.row.quote.ask[0] = 10.2f;
    EXPECT_EQ(share.Text(14), "2.00");
    EXPECT_EQ(share.Text(6), "--");

    // Figures that would be divided by nothing.
    share.code.reportMonths = 0;
    share.row.quote.prevClose = 0;
    share.code.finance.netAssets = 0;
    for (const int column : { 14, 15, 17, 45, 81, 110 })
        EXPECT_EQ(share.Text(column), "--") << column;

    text::SetField(share.code.code, "399001");
    EXPECT_EQ(share.Text(36), "--");
}

TEST(GridCells, WhatNobodyHasToldIsNoZero)
{
    CMadeMarket market;
    OneShare untold;
    for (const float prevClose : { 0.f, 10.f }) { // the list of instruments may tell that
        untold.row.quote = { .prevClose = prevClose };
        for (const int column : { 9, 11, 15, 16, 19, 20, 22, 23, 24, 36 })
            EXPECT_EQ(untold.Text(column), "--") << column << ' ' << prevClose;
    }

    OneShare quiet; // nobody has traded it today
    quiet.row.quote = { .prevClose = 10 };
    quiet.code.minuteVolume = 500;
    // This makes the zeros count as told: the volume becomes "0" and the turnover "0.00". The
    // average price stays "--", since it would be divided by a volume of zero.
    NoteFreshQuote(&quiet.code);
    for (const auto& [column, text] : { std::pair(9, "0"), { 11, "0" }, { 36, "0.00" }, { 16, "--" }, { 35, "--" } })
        EXPECT_EQ(quiet.Text(column), text) << column;
    // The note was made for a record that dies with this test, so it is withdrawn here.
    ForgetFreshQuotes();

    OneShare abroad; // an index of another market: it trades, but has no order book
    abroad.row.isDomestic = false;
    abroad.row.quote = { .prevClose = 20000, .last = 20100, .volume = 5000 };
    for (const int column : { 22, 23, 24 })
        EXPECT_EQ(abroad.Text(column), "--") << column;
    EXPECT_EQ(abroad.Text(9), "5000");
}

TEST(GridCells, AHongKongShareTurnsOverItsIssuedShares)
{
    constexpr int turnover = 36, hongKongClass = 2;
    CMadeMarket market;
    OneShare share;
    share.row.isDomestic = false;
    share.code.kind = hongKongClass;
    // The volume is in single shares here: 123456 of 5000 units of 10000 are 0.247%, shown as
    // 0.25.
    share.code.lotSize = 1;
    share.code.floatShares = 0; // the host doesn't tell them
    share.code.finance.hShares = 5000;
    EXPECT_EQ(share.Text(turnover), "0.25");
}

TEST(GridCells, ShowNeitherMinusZeroNorNoise)
{
    constexpr int change = 14, totalAssets = 59;
    CMadeMarket market;
    OneShare share;
    share.row.quote.prevClose = 1000;
    // The fall is 0.001%, which would print as -0.00 in the colour of a fall. Sign and colour must
    // follow the rounded figure.
    share.row.quote.last = 999.99f;
    EXPECT_EQ(share.Text(change), "0.00");
    EXPECT_EQ(GetCellValue(share.row, change).color, g_scheme[SchemeGridLevel]);

    // At this size a float has steps of 0.125 and really holds 1841768.375. Printed plainly that
    // would end in .38, so the digits beyond its precision have to be rounded away first.
    share.code.finance.totalAssets = 1841768.4f;
    EXPECT_EQ(share.Text(totalAssets), "1841768.40");
    EXPECT_EQ(GetExportText(share.row, totalAssets, GetCellValue(share.row, totalAssets)), "1841768.400");
}

TEST(GridCells, HaveNoEarningsOfAFundThatPublishesNoStatement)
{
    constexpr int earnings = 83, reserves = 84;
    CMadeMarket market;
    OneShare fund;
    // No profit and no total assets together mean that there is no statement. Once total assets
    // are set below, the same zero becomes a true figure.
    fund.code.finance.netProfit = 0;
    EXPECT_EQ(fund.Text(earnings), "--");
    EXPECT_EQ(fund.Text(reserves), "--");

    fund.code.finance.totalAssets = 200000; // a company that earned nothing
    EXPECT_EQ(fund.Text(earnings), "0.000㈡");
    EXPECT_EQ(fund.Text(reserves), "0.00");
}

TEST(GridCells, TheTermsOfAWarrantAreNoFiguresOfACompany)
{
    CMadeMarket market;
    OneShare warrant;
    text::SetField(warrant.code.code, "030001");
    warrant.code.finance.netAssets = warrant.code.finance.netProfit = 0;
    warrant.code.finance.intangibleAssets = 1.5f;          // shares for one warrant
    warrant.code.finance.adjustedNetAssetsPerShare = 6.7f; // exercise price
    for (const int column : { 62, 80, 85, 110 })
        EXPECT_EQ(warrant.Text(column), "--") << column;
    EXPECT_EQ(warrant.Text(105), "6.70");
}

TEST(GridCells, AHongKongShareTellsItsDividendNotAProfit)
{
    CMadeMarket market;
    OneShare share;
    share.row.isDomestic = false;
    share.code.market = HongKongMainBoard;
    share.code.finance = { .undistributedProfit = 0.19f }; // the dividend's place in its record
    // Revenue alone makes no margin: the missing profit is unknown, not zero, so no 0.00 may
    // appear.
    share.code.finance.mainRevenue = 5000;
    EXPECT_EQ(share.Text(UndistributedProfitColumn), "--");
    EXPECT_EQ(share.Text(OperatingMarginColumn), "--") << "not told";
    EXPECT_EQ(share.Text(DividendColumn), "0.19");
}

struct CellCase
{
    int column;
    const char* text;
};

TEST(GridCells, EveryFigureStandsInItsColumn)
{
    CMadeMarket market;
    g_bHqConnected = true;
    OneShare share;
    // The record is filled by position, and neighbouring figures differ, so a column that reads
    // the field next to its own shows a wrong text. The size check below makes sure that the copy
    // covers the record exactly.
    constexpr float report[] = { 20000, 1, 12.5f, -3.25f, 1000, 3000, 0, 500000, 200000, 150000, 5000, 43210, 90000, 0, 30000, 100000,
        81000, 60000, 700, 9000, 300, 17000, -450, 2200, 8500, 7000, 5000, 25000, 0 };
    static_assert(sizeof report == sizeof share.code.finance);
    std::memcpy(&share.code.finance, report, sizeof report);
    share.code.financeDate = 20260930;
    share.code.listingDate = 20010102;
    share.code.activity = 321;
    share.code.speed = 0.66f;
    QuoteRecord& quote = share.row.quote;
    quote.amount = 127560000;
    quote.currentVolume = 1234;
    quote.outerVolume = 70000;
    quote.tradeCount = 5678; // trades
    quote.bid[0] = 10.49f;
    quote.ask[0] = 10.5f;
    quote.bidVolume[4] = 250000;
    share.around.indexChange[Shenzhen] = 0.01;
    // Some columns are computed. Column 19 is 123456 - 70000 = 53456, column 48 is 123456 / 5678,
    // rounded to 22, and column 112 is 9000 / 81000 or 11.11%. Column 18 adds up the bid levels:
    // (250300 - 100) / (250300 + 100) is 99.92%.
    for (const CellCase& one : { CellCase { 2, "10.00" }, { 3, "10.10" }, { 4, "10.80" }, { 5, "9.90" }, { 7, "10.49" }, { 8, "10.50" },
             { 10, "1.28亿" }, { 11, "1234" }, { 16, "10.33" }, { 18, "99.92" }, { 19, "53456" }, { 20, "70000" }, { 21, "0.76" },
             { 22, "25.0万" }, { 23, "300" }, { 24, "100" }, { 37, "10000.00" }, { 39, "17.85亿" }, { 45, "4.00" }, { 46, "0.66" },
             { 47, "321" }, { 48, "22" }, { 49, "0.0022" }, { 50, "20260930" }, { 51, "20010102" }, { 52, "20000.00" }, { 53, "12.35" },
             { 54, "12.50" }, { 55, "-3.25" }, { 56, "1000.00" }, { 57, "3000.00" }, { 58, "2.59" }, { 59, "500000.00" },
             { 60, "200000.00" }, { 61, "150000.00" }, { 62, "5000.00" }, { 63, "43210" }, { 64, "90000.00" }, { 65, "--" },
             { 66, "30000.00" }, { 67, "100000.00" }, { 68, "81000.00" }, { 69, "60000.00" }, { 70, "700.00" }, { 71, "9000.00" },
             { 72, "300.00" }, { 73, "17000.00" }, { 74, "-450.00" }, { 75, "2200.00" }, { 76, "8500.00" }, { 77, "7000.00" },
             { 78, "5000.00" }, { 79, "25000.00" }, { 80, "--" }, { 82, "1.25" }, { 84, "1.50" }, { 86, "20.00" }, { 87, "6.17" },
             { 111, "25.93" }, { 112, "11.11" } })
        EXPECT_EQ(share.Text(one.column), one.text) << one.column;
    g_bHqConnected = false;
}

TEST(GridCells, HowFastAPriceRisesIsKnownFromItsOwnHost)
{
    CMadeMarket market;
    OneShare share;
    share.code.speed = 0.66f;
    // Exactly one host is connected in each of the four rounds. The speed appears where that host
    // is the one the row belongs to, the main one for domestic rows.
    for (const bool isDomestic : { true, false }) {
        share.row.isDomestic = isDomestic;
        for (const bool isMainUp : { true, false }) {
            g_bHqConnected = isMainUp;
            g_bDsConnected = !isMainUp;
            EXPECT_EQ(share.Text(46), isDomestic == isMainUp ? "0.66" : "--");
        }
    }
    g_bDsConnected = false;
}

TEST(GridCells, FuturesCountContractsWhereSharesHaveEarnings)
{
    constexpr int futuresClass = 3, commodities = 28, indexFutures = 47;
    CMadeMarket market;
    OneShare future;
    future.row.isDomestic = false;
    future.code.kind = futuresClass;
    future.code.market = commodities;
    QuoteRecord& quote = future.row.quote;
    quote.volume = 5000;
    quote.openedVolume = 3000;
    quote.outerVolume = 2000;
    quote.openInterest = 41000;
    quote.settlement = 10.25f;
    future.row.extended.prevOpenInterest = 40000;
    future.row.extended.prevSettlement = 10.05f;
    EXPECT_EQ(future.Text(17), "--") << "beside shares the column is titled with their earnings";
    future.around.isOfFutures = true;
    // Column 107 is the growth of open interest, 41000 - 40000, and column 109 the contracts
    // closed, 5000 - 3000.
    for (const CellCase& one : { CellCase { 17, "41000" }, { 48, "--" }, { 89, "10.25" }, { 90, "10.05" }, { 107, "1000" }, { 108, "3000" },
             { 109, "2000" }, { 19, "3000" }, { 39, "--" } })
        EXPECT_EQ(future.Text(one.column), one.text) << one.column;
    // Counted on both sides, 5000 contracts make 10000 openings and closings. With 3000 opened,
    // 7000 were closed.
    future.code.market = indexFutures; // there a trade opens or closes on both sides
    EXPECT_EQ(future.Text(109), "7000");
}

TEST(GridCells, TodaysTurnoverDoesNotPassForThatOfManyDays)
{
    CMadeMarket market;
    OneShare index;
    CodeExtraRecord extra {};
    index.row.extra = &extra;
    // Today's turnover of 12.35% is known, yet without the earlier days it may not stand as the
    // sum of several, and a factor alone does not change that. With 0.05, or 5%, from the history
    // the sum is 17.35.
    for (FlowHistoryBlock& days : extra.flow.history)
        days.factor = 1e9f;
    EXPECT_EQ(index.Text(ThreeDaysTurnoverColumn), "--");
    for (FlowHistoryBlock& days : extra.flow.history)
        days.turnover = 0.05f;
    EXPECT_EQ(index.Text(ThreeDaysTurnoverColumn), "17.35") << "five percent more than today";
}

TEST(GridCells, BondsHaveNoTurnoverInAnyTime)
{
    CMadeMarket market;
    OneShare bond;
    CodeExtraRecord extra {};
    bond.row.extra = &extra;
    // A turnover of the last minutes is given, but without floating shares even that is not shown.
    extra.minuteTurnover = 0.01f;
    bond.code.floatShares = 0;
    for (const int column : { int { TurnoverColumn }, int { MinutesTurnoverColumn }, int { TenDaysTurnoverColumn },
             int { NetBuyingRateColumn }, int { SmallOrdersNetRateColumn } })
        EXPECT_EQ(bond.Text(column), "--") << column;
}

TEST(GridCells, AveragesHaveTheirOwnDecimals)
{
    struct Case
    {
        int column;
        double value;
        const char* text;
    };
    // The decimals depend on the column: 10.1234 gives 10.123 in column 6, but 1.2345 gives 1.23
    // in column 14. In column 81 the average has no mark of a report period, unlike the figure of
    // a single share.
    for (const Case& one : { Case { 6, 10.1234, "10.123" }, { 14, 1.2345, "1.23" }, { 46, 0.1234, "0.123" }, { 48, 12.345678, "12.35" },
             { 59, 1234.5678, "1234.568" }, { 83, 0.4567, "0.457" }, { 81, 4.5678, "4.57" }, { 23, 5e9, "50.00亿" } })
        EXPECT_EQ(text::Trim(MakeStatisticsCell(one.column, one.value, 3).text), one.text) << one.column;
}

TEST(GridCells, MissingValuesHaveNoPlaceInTheOrder)
{
    CMadeMarket market;
    OneShare share;
    EXPECT_NEAR(GetSortNumber(share.row, 14), 5, 0.001);
    // Without a last price the share still sorts by 0 in the change column, between the risen and
    // the fallen, though it has no price to sort by in column 6. Once the previous close is
    // missing too, the change also leaves the order.
    share.row.quote.last = 0;
    EXPECT_EQ(GetSortNumber(share.row, 14), 0); // neither risen nor fallen
    EXPECT_FALSE(HasValue(GetSortNumber(share.row, 6)));
    share.row.quote.prevClose = 0;
    EXPECT_FALSE(HasValue(GetSortNumber(share.row, 14)));
    // NaN compares false with any number and would break the strict order that sorting needs, so
    // it counts as missing, as does the infinite amount below.
    EXPECT_FALSE(HasValue(std::nan("")));
    share.row.quote.tradeCount = 1;
    share.row.quote.amount = std::numeric_limits<float>::infinity();
    EXPECT_FALSE(HasValue(GetCellNumber(share.row, 10)));
}

TEST(GridCells, FundsSortByTheNumbersOfTheirClasses)
{
    constexpr int openEndFunds = 33;
    CMadeMarket market;
    OneShare fund;
    fund.row.isDomestic = false;
    fund.code.market = openEndFunds;
    // The place counts from 1, so this is the first entry of g_funds.info. The company's number
    // comes from the digits of GS0012, which give 12.
    fund.code.region = 1; // its place in the list
    g_funds.info = { { .type = "2", .style = "", .company = "GS0012", .phase = 3 } };
    for (const auto& [column, number] : { std::pair { FundPhaseColumn, 3 }, { FundTypeColumn, 2 }, { FundCompanyColumn, 12 } })
        EXPECT_EQ(GetSortNumber(fund.row, column), number) << column;
    EXPECT_FALSE(HasValue(GetSortNumber(fund.row, FundStyleColumn)));
    g_funds = {};
}

TEST(GridColumns, ADamagedFileGivesTheStandardColumns)
{
    CMadeMarket market;
    const std::string path = market.UserFile("colwidth.dat");
    ReloadGridColumnSettings();
    // A width and the order are both changed, so that a later return to the standard shows that
    // the damaged file was refused as a whole.
    GetGridColumnSettings().widths[6] = 12;
    std::swap(GetGridColumnSettings().lists[0][2], GetGridColumnSettings().lists[0][3]);
    ASSERT_TRUE(SaveGridColumnSettings());
    ReloadGridColumnSettings();
    EXPECT_EQ(GetGridColumnSettings().widths[6], 12);
    EXPECT_FALSE(IsDefaultColumnOrder());

    const std::string sound = *files::Read(path);
    // The widths come first as floats, followed by the first list's count and its columns. In
    // little-endian order a second byte of 1 makes the count at least 256, and one of 2 makes the
    // column at least 512.
    constexpr size_t firstCount = GridColumnCount * sizeof(float);
    struct Case
    {
        const char* what;
        size_t at;
        char value;
        size_t length;
    };
    for (const Case& one : { Case { "short", 0, 0, 100 }, { "wild count", firstCount + 1, 1, sound.size() },
             { "wild column", firstCount + 5, 2, sound.size() }, { "no width", 3, '\x7F', sound.size() } }) {
        std::string damaged = sound.substr(0, one.length);
        damaged[one.at] = one.value;
        // Four bytes of 0xFF make a float that is not a number, while the single byte set above
        // could still leave one.
        if (std::string_view(one.what) == "no width")
            damaged.replace(0, 4, "\xFF\xFF\xFF\xFF");
        files::Replace(path, damaged);
        ReloadGridColumnSettings();
        EXPECT_TRUE(IsDefaultColumnOrder() && IsDefaultColumnWidth()) << one.what;
    }
    files::Delete(path);
    ReloadGridColumnSettings();
}

TEST(GridTabs, KeepWhatTheUserSetAndFindRenamedBlocks)
{
    CMadeMarket market;
    const std::string path = market.UserFile("gridtab.dat");
    LoadGridTabs();
    const size_t standard = GetGridTabs().size();
    ASSERT_GT(standard, 5u);
    for (const size_t length : { size_t { 0 }, size_t { 37 }, size_t { 77 } }) {
        files::Replace(path, std::string(length, 'x'));
        LoadGridTabs();
        EXPECT_EQ(GetGridTabs().size(), standard) << length;
    }

    GridTabRecord tab {};
    // 273 is WM_COMMAND, the message that goes with the tab's command.
    tab.message = 273;
    text::SetField(tab.text, "长线");
    tab.command = CommandFirstUserBlock;
    const std::string bytes(reinterpret_cast<const char*>(&tab), sizeof tab);
    files::Replace(path, bytes + bytes);
    LoadGridTabs();
    EXPECT_EQ(GetGridTabs().size(), 2u);

    const std::vector<UserBlock> before = std::exchange(g_userBlocks, { { .name = "短线" }, { .name = "长线" } });
    // The stored command points at the first block, which is now 短线. The text of the tab decides,
    // so the command moves to 长线 at index 1.
    SyncGridTabBlocks();
    EXPECT_EQ(GetGridTabs()[0].command, CommandFirstUserBlock + 1);
    // The tab's field has room for six of the eleven characters, and the cut must fall between
    // characters. The later sync has to find the block by this beginning, at index 2 once 中线
    // stands first.
    AnnounceBlockRenamed(1, "十二个字节的名字太长了");
    EXPECT_EQ(text::Field(GetGridTabs()[0].text), "十二个字节的");
    g_userBlocks[1].name = "十二个字节的名字太长了";
    g_userBlocks.insert(g_userBlocks.begin(), { .name = "中线" });
    SyncGridTabBlocks();
    EXPECT_EQ(GetGridTabs()[0].command, CommandFirstUserBlock + 2) << "the tab has only the beginning of the name";
    g_userBlocks.clear();
    KeepBlockTable();
    EXPECT_EQ(GetGridTabs()[0].command, CommandLastUserBlock); // names nothing any more
    g_userBlocks = before;
    files::Delete(path);
    LoadGridTabs();
}

TEST(GridCategories, CommandsAndListsBelongTogether)
{
    CMadeMarket market;
    struct Case
    {
        int command;
        CategoryChoice choice;
    };
    // Of the two numbers in a choice one is used and the other is -1. Each pair is checked in both
    // directions, so that a category leads back to the command it came from.
    for (const Case& one : { Case { CommandAShares, { 6, -1 } }, { CommandFirstRegion, { -1, 400 } }, { CommandFirstUserBlock, { -1, 0 } },
             { CommandFirstConceptBlock, { -1, 600 } }, { CommandFirstIndexBlock + 1, { -1, 1401 } }, { CommandFirstClass0, { -1, 2200 } },
             { CommandFirstClass4, { -1, 2900 } }, { CommandFirstHongKongBlock, { -1, 3500 } } }) {
        EXPECT_EQ(GetCategoryOfCommand(one.command), one.choice) << one.command;
        EXPECT_EQ(GetCommandOfCategory(one.choice), one.command);
    }
    EXPECT_FALSE(GetCategoryOfCommand(CommandLastMarket));
    // 19 is no category to start with and becomes 6, the A shares. The regions begin at 400, and
    // 481 is brought down to 431 instead of being given up. 3310 falls back to the A shares as
    // well.
    EXPECT_EQ(ClampStartCategory({ 19, -1 }), (CategoryChoice { 6, -1 }));
    EXPECT_EQ(ClampStartCategory({ -1, 431 + 50 }), (CategoryChoice { -1, 431 }));
    EXPECT_EQ(ClampStartCategory({ -1, 3310 }), (CategoryChoice { 6, -1 }));
}

} // namespace
