/*
 * Checks the tables of the extended markets: which markets and codes are accepted, how markets are
 * grouped and ordered, when a downloaded table must be fetched again, and how far a trading day
 * has run at a given time. Most tests write tables into a CTableFolder, load them and ask through
 * g_stockTable and the g_ds globals. Session times are minutes from the midnight that begins the
 * day, and they run past 1440 where trading goes on after midnight. For those tests SetClock fixes
 * the local time, and the date of the last quote tells which trading day is meant.
 */
#include "data/store/table/DsMarkets.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

TEST(DsMarkets, LoadWhatTheMarketListKnows)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    // Two codes remain of eight rows. Markets 5 and 24 are not accepted, market 6 is not in the
    // list, the time slots 9 and -1 have no hours, and the second IF1206 updates the first instead
    // of adding a record.
    folder.WriteExtended({ { 47, "股指期货", "GZ" }, { 5, "太小" }, { 16, "纽约商品" }, { 24, "要权限" } },
        { { 47, "IF1206", "", 3 }, { 5, "X" }, { 6, "Y" }, { 16, "119600", "国际黄金连续", 3, 1 }, { 47, "IF1206", "IF1206", 3, 1 },
            { 16, "NOHOURS", "", 3, 9 }, { 16, "NEG", "", 3, -1 }, { 24, "Z" } });
    ASSERT_TRUE(folder.Load(true));
    ASSERT_EQ(g_stockTable->GetCount(ExtendedCount), 2);
    EXPECT_TRUE(g_stockTable->IsDsCode(47, "IF1206") && !g_stockTable->IsDsCode(16, "IF1206"));
    EXPECT_EQ(g_dsMarkets.size(), 2u);
    EXPECT_EQ(g_dsGroups.size(), 2u);
    EXPECT_TRUE(g_dsState.hasLongNames);

    const CodeRecord* future = Find("47#IF1206");
    ASSERT_NE(future, nullptr);
    EXPECT_EQ(future->index, FirstExtendedIndex);
    EXPECT_EQ(future, g_stockTable->GetCodeRecord(FirstExtendedIndex));
    EXPECT_STREQ(future->name, "IF1206"); // a missing name is the code
    EXPECT_EQ(future->contract.multiplier, 300);
    EXPECT_FLOAT_EQ(future->contract.firstRatio, 0.2f);
    EXPECT_EQ(future->timeSlot, 1); // the second row refreshed it
    EXPECT_EQ(GetPriceDecimals(future), 2);
    EXPECT_EQ(g_stockTable->GetKindCaption(future), "期货 - 股指期货");
    // The row brings no such text, so it is made from the name, one initial for each of its six
    // characters.
    EXPECT_STREQ(Find("16#119600")->pinyin, "GJHJLX");

    // Unless they are enabled nobody sees them.
    g_state.hasExtendedMarkets = false;
    // The records are still in memory, as the pointer shows, but every lookup hides them, and even
    // a record already at hand is no longer recognised.
    EXPECT_EQ(g_stockTable->GetCodeRecord(FirstExtendedIndex), nullptr);
    EXPECT_EQ(Find("47#IF1206"), nullptr);
    EXPECT_EQ(g_stockTable->GetCodeIndexAnyMarket("IF1206"), -1);
    EXPECT_FALSE(g_stockTable->IsDsRecord(future));
}

TEST(DsMarkets, ConfiguredSetsGroupTheMarkets)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteExtended({ { 47, "股指期货" }, { 30, "上海商品" }, { 16, "纽约商品" } }, { { 47, "IF1206" } });
    // The set puts 30 before 47, against the order of the market list, and gives both short names.
    // Market 16 is in no set and falls into a second group named 其它品种.
    folder.WriteInstalled("dsmarket.dat", "[GUISet]\r\nGUIMarket01=期货\r\nGUIMarketSet01=30,47\r\nGUIMarketName01=沪,股指\r\n");
    g_state.hasExtendedMarkets = true;
    ASSERT_TRUE(folder.Load());
    g_state.hasExtendedMarkets = true;
    // A leftover that the load below has to clear away.
    folder.Write("ds_cache\\old.dat", "x");
    LoadDsTables();
    ASSERT_EQ(g_dsGroups.size(), 2u);
    EXPECT_EQ(g_dsGroups[1].name, "其它品种");
    // Turns a place in the shown order into a position in the market list: first comes 30, at
    // position 1. Past the last market the result is -1.
    EXPECT_EQ(GetDsMarketByOrder(0), 1);
    EXPECT_EQ(GetDsMarketByOrder(2), 2);
    EXPECT_EQ(GetDsMarketByOrder(3), -1);
    EXPECT_EQ(GetDsMarketSlotName(47), "股指");
    EXPECT_EQ(GetDsMarketNameByPosition(2), "纽约商品");
    EXPECT_EQ(GetDsMarketSlotNumber(1), 30);
    EXPECT_EQ(GetDsMarketSlotNumber(-1), 0);
    EXPECT_FALSE(files::Exists(g_strUserPath + "ds_cache\\old.dat"));
    EXPECT_EQ(g_stockTable->GetCount(ExtendedCount), 1);

    // A damaged table goes, so that the next connection fetches it.
    folder.Write("hq_cache\\ds_code.dat", "short");
    LoadDsTables();
    EXPECT_FALSE(files::Exists(g_strUserPath + "hq_cache\\ds_code.dat"));
}

TEST(DsMarkets, AnInterruptedDownloadIsFetchedAgain)
{
    CTableFolder folder;
    files::CreateFolder(g_strUserPath + "hq_cache");
    // This is what the host announces. The file on disk is kept only if it agrees with it.
    DsCodeHeader announced {};
    text::SetField(announced.host, "HostA");
    announced.codeVersion = 7, announced.timeVersion = 3, announced.codeCount = 1, announced.timeCount = 1;
    g_dsExpectedHeader = announced;
    const DsCodeRecord row { 3, 47, 0, {}, "IF1206" };
    const DsTimeRecord hours { 47, 1, 0, { 555 }, { 690 }, 555, 690 };
    // Writes in the order of a real download: an opening header, the records, then the closing
    // header. Without the last step the file must count as interrupted, even though its records
    // are all there.
    const auto fetch = [&](bool toTheEnd) {
        ASSERT_TRUE(WriteDsCodeHeader(true));
        AppendDsCodeRecords({ &row, 1 });
        AppendDsTimeRecords({ &hours, 1 });
        EXPECT_TRUE(!toTheEnd || WriteDsCodeHeader(false));
    };
    // The check clears the flag as well as setting it, so the helper can be called again after a
    // failure.
    const auto isKept = [] {
        CheckDsCodeFile();
        return !g_dsState.isCodeTableOutdated;
    };
    fetch(false);
    EXPECT_FALSE(isKept());
    fetch(true);
    // The host name is compared without regard to case.
    text::SetField(g_dsExpectedHeader.host, "HOSTA");
    EXPECT_TRUE(isKept());
    // A header of 31 bytes and one record of 64. The interrupted attempt had written a record too,
    // so a new download starts the file afresh.
    EXPECT_EQ(folder.Read("hq_cache\\ds_code.dat").size(), 31 + 64u);
    const std::string whole = folder.Read("hq_cache\\ds_code.dat");
    folder.Write("hq_cache\\ds_code.dat", whole.substr(0, whole.size() - 1));
    EXPECT_FALSE(isKept());
    folder.Write("hq_cache\\ds_code.dat", whole);
    // A newer version of the times alone makes both tables outdated.
    g_dsExpectedHeader.timeVersion = 4;
    EXPECT_FALSE(isKept());
    EXPECT_TRUE(g_dsState.isCodeTableOutdated && g_dsState.isTimeTableOutdated);
}

// A day of June 2012 at an hour and minute of the local clock.
static void SetClock(int hour, int minute, int day = 13)
{
    std::tm parts {};
    // Years count from 1900 and months from 0, so 112 and 5 are June 2012. The -1 lets mktime find
    // out about summer time.
    parts.tm_year = 112, parts.tm_mon = 5, parts.tm_mday = day, parts.tm_hour = hour, parts.tm_min = minute, parts.tm_isdst = -1;
    clocks::SetForTest(std::mktime(&parts) * 1000LL);
}

TEST(DsMarkets, TradingDaysRunPastMidnight)
{
    CTableFolder folder;
    const DsTimeRecord day { 47, 1, 0, { 555, 780 }, { 690, 915 }, 555, 915 };
    const DsTimeRecord night { 16, 2, 0, { 1080 }, { 1860 }, 1080, 1860 };
    const SessionTable table = GetDsSessionTable(day);
    EXPECT_EQ(CountSessions(table), 2);
    // Unused sessions are filled with the last close, which keeps the times in ascending order.
    EXPECT_EQ(table.sessions[3].open, 915);
    // The whole day: 690 - 555 and 915 - 780 are 135 minutes each.
    EXPECT_EQ(GetDsElapsedMinutes(&day, true), 270);
    SetClock(1, 0);
    // One in the morning is minute 25 * 60 of the day that began on the evening before, hence the
    // date of the 12th. The minute under way counts, hence the + 1: 421.
    EXPECT_EQ(GetDsElapsedMinutes(&night, false), 25 * 60 - 1080 + 1);
    EXPECT_EQ(GetDsCurrentDate(&night), 20120612);
    SetClock(20, 0);
    EXPECT_EQ(GetDsElapsedMinutes(&night, false), 121);
    EXPECT_EQ(GetDsCurrentDate(&night), 20120613);
    for (const int afterFriday : { 17, 18 }) {
        SetClock(1, 0, afterFriday);
        EXPECT_EQ(GetDsElapsedMinutes(&night, false, 20120615), 780) << "nothing goes on until the evening of Monday";
    }
    // Early on Saturday the session of Friday is still running.
    SetClock(1, 0, 16);
    EXPECT_EQ(GetDsElapsedMinutes(&night, false, 20120615), 25 * 60 - 1080 + 1);
    // This market dates its evening session by the day on which it ends. Early on Monday the
    // evening part of 390 minutes is complete and the part from 1980, nine in the morning, has yet
    // to begin.
    const DsTimeRecord datedByItsEnd { 50, 3, 0, { 1200, 1980 }, { 1590, 2370 }, 1200, 2370 };
    SetClock(1, 0, 18);
    EXPECT_EQ(GetDsElapsedMinutes(&datedByItsEnd, false, 20120618), 390) << "it began on Friday";
    EXPECT_EQ(GetDsElapsedMinutes(nullptr, false), 0);
}

TEST(DsMarkets, WhatBeginsInTheEveningEndsOnTheNextTradingDay)
{
    constexpr int friday = 20120615, monday = 20120618, holiday = 20120619;
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteExtended({ { 30, "上海期货" } }, { { 30, "AUL8", "", 3, 1 } });
    // From 21:00 to 2:30, then 9:00 to 10:15, 10:30 to 11:30 and 13:30 to 15:00 of the next
    // trading day: 330 + 75 + 60 + 90 = 555 minutes. The day opens at 1245, a quarter of an hour
    // before trading.
    const DsTimeRecord gold { 30, 2, 0, { 1260, 1980, 2070, 2250 }, { 1590, 2055, 2130, 2340 }, 1245, 2340 };
    folder.Write("hq_cache\\ds_time.dat", BytesOf(gold) + BytesOf(gold));
    ASSERT_TRUE(folder.Load(true));
    const CodeRecord* code = g_stockTable->FindDsRecord(30, "AUL8");
    ASSERT_TRUE(code);
    g_bDsConnected = 1;
    // After the night part the count waits at 330 until the next trading day, over the weekend or
    // the holiday on the 19th. At 9:29 it is 330 + 30 = 360. At 20:50 the new day has opened,
    // which counts as minute 1, but at 21:29 a quote still dated Friday keeps the old day at 555.
    const struct { int day, hour, minute, quoteDate, elapsed; } cases[] = {
        { 15, 21, 29, friday, 30 }, { 16, 0, 0, friday, 181 }, { 16, 12, 0, friday, 330 }, { 17, 16, 0, friday, 330 }, { 18, 1, 0, friday, 330 }, { 18, 9, 29, friday, 360 }, { 18, 15, 0, friday, 555 },
        { 18, 20, 50, monday, 1 }, { 18, 21, 29, monday, 30 }, { 18, 21, 29, friday, 555 },
        { 19, 1, 0, monday, 241 }, { 19, 10, 0, monday, 330 }, { 19, 21, 30, monday, 330 }, { 20, 1, 0, monday, 330 }, { 20, 10, 0, monday, 391 },
    };
    for (const auto& it : cases) {
        SetClock(it.hour, it.minute, it.day);
        g_HostOptions.closedDay = it.day >= holiday % 100; // told at the last login, which may be of the day before
        g_nHostToday = holiday;
        QuoteRecord quote {};
        DsQuoteExtraRecord extra {};
        extra.date = it.quoteDate;
        g_stockTable->SetDsQuote(code, &quote, nullptr, &extra);
        EXPECT_EQ(GetCodeElapsedMinutes(code, &extra), it.elapsed) << it.day << " " << it.hour << ":" << it.minute;
        // Without the argument the date comes from the quote just set in the table, so the result
        // must be the same.
        EXPECT_EQ(GetCodeElapsedMinutes(code), it.elapsed);
        // Noted while the clock still shows the time of the case. Once the link is down, the later
        // clock must not move the count on.
        NoteHostHeard(1);
        g_bDsConnected = 0;
        SetClock(12, 0, 22);
        EXPECT_EQ(GetCodeElapsedMinutes(code), it.elapsed) << "after the link broke";
        g_bDsConnected = 1;
    }
    g_bDsConnected = 0;
    g_HostOptions.closedDay = 0;

    // Minute 2340 is 15:00 of the following trading day, which for Friday is Monday. The closing
    // minute itself still belongs to the day.
    SetClock(15, 0, monday % 100);
    EXPECT_FALSE(IsDsDayOver(gold, friday)) << "the last trades are still coming";
    SetClock(15, 1, monday % 100);
    EXPECT_TRUE(IsDsDayOver(gold, friday));
    g_state.tradingDate = monday;
    SetClock(1, 0, holiday % 100);
    EXPECT_TRUE(IsDsDayOver(gold, friday)) << "nothing began on the evening before the holiday";
    EXPECT_FALSE(IsDsDayOver(gold, monday));
}

TEST(DsMarkets, ADayIsFinalSomeTimeAfterItsClose)
{
    constexpr int thursday = 20120614, friday = 20120615;
    const DsTimeRecord hongKong { 31, 0, 0, { 570, 780 }, { 720, 960 }, 570, 960 };
    const DsTimeRecord gold { 30, 2, 0, { 1260, 1980, 2070, 2250 }, { 1590, 2055, 2130, 2340 }, 1245, 2340 };
    // Final comes later than over: with a close at 16:00, 16:08 is too early and 16:45 is late
    // enough. The day of gold that begins on Thursday closes on Friday at 15:00, and that of
    // Friday only on Monday, so Saturday noon is too early for it.
    const struct { const DsTimeRecord& hours; int date, day, hour, minute; bool isFinal; } cases[] = {
        { hongKong, friday, 15, 10, 0, false }, { hongKong, friday, 15, 16, 8, false }, { hongKong, friday, 15, 16, 45, true }, { hongKong, thursday, 15, 10, 0, true },
        { gold, thursday, 14, 21, 30, false }, { gold, thursday, 15, 10, 0, false }, { gold, thursday, 15, 15, 45, true }, { gold, thursday, 15, 21, 30, true },
        { gold, friday, 16, 12, 0, false }, { gold, friday, 18, 10, 0, false }, { gold, friday, 18, 16, 0, true }, { gold, 20120525, 15, 10, 0, true },
    };
    for (const auto& it : cases) {
        SetClock(it.hour, it.minute, it.day);
        EXPECT_EQ(IsDsDayFinal(it.hours, it.date), it.isFinal)
            << int { it.hours.market } << " " << it.date << ": " << it.day << " " << it.hour << ":" << it.minute;
    }
}

TEST(DsMarkets, SmallQuestions)
{
    // The L before the 0 in CUL0 is no part of the product, while in L1205 it is the whole
    // product. A code that starts with digits has none.
    for (auto [code, product] : { std::pair { "IF1206", "IF" }, { "CUL0", "CU" }, { "LME11", "LME" }, { "L1205", "L" }, { "D", "D" },
             { "119600", "" }, { "", "" } })
        EXPECT_EQ(GetFuturesProductPrefix(code), product) << code;

    CodeRecord record {};
    for (auto [market, isFund] :
        { std::pair { 31, false }, { 33, true }, { 36, true }, { 37, false }, { 56, true }, { 59, true }, { 60, false } }) {
        record.market = static_cast<std::uint8_t>(market);
        EXPECT_EQ(IsHkRecord(&record), isFund) << market;
    }
    record.kind = 3;
    // For kind 3 an upper half of 20000 gives 2, whatever small number is in the lower half. For
    // kind 2 the mark is the top byte, 0x7F. Without a record the answer is 2.
    EXPECT_EQ(GetTickMark(&record, 20000u << 16 | 5), 2);
    record.kind = 2;
    EXPECT_EQ(GetTickMark(&record, 0x7F000000), 0x7F);
    EXPECT_EQ(GetTickMark(nullptr, 0), 2);
}
