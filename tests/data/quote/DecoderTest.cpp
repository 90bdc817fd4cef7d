// The bytes that a host sends, in the terminal's records.

#include "data/quote/HostFileDownload.h"
#include "data/quote/LiveBar.h"
#include "data/quote/QuoteProtocol.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/StoreFiles.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "modules/utilkit/UtilKit.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/ClockLeap.h"
#include "tests/TemporaryFolder.h"
#include "tests/data/quote/Market.h"

#include <bit>

namespace
{

// Lays hand-made replies before the decoders of CQuoteProtocol and checks the records, files and
// global state that come out. Bytes or a CWireWriter builds a body, Reply puts it with its length
// into the global slot of a channel, and a decoder then reads that slot, so a decode without a
// fresh Reply sees the last one again. Replies of the main host use channel 0, those of the
// extended markets channel 1. The fixture renews folders, options and stock table, but clocks,
// offsets, shell and time zone have to be put back by the test that changes them.
std::string Bytes(std::string_view hex)
{
    std::string bytes;
    for (size_t at = 0; at + 1 < hex.size(); at += 3)
        bytes.push_back(static_cast<char>(std::stoi(std::string(hex.substr(at, 2)), nullptr, 16)));
    return bytes;
}

class Decoders : public testing::Test
{
protected:
    Decoders()
    {
        SetFolders(m_folder.Path(), m_folder.Path());
        g_HostOptions = {};
        g_stockTable = std::make_unique<CStockTable>();
        text::SetField(m_share.code, "600000");
        m_share.market = Shanghai;
        m_share.decimals = 2;
        m_share.lotSize = 100;
    }

    static void Reply(std::string_view body, int channel = 0)
    {
        // The slot serves one reply after another, so what the last one left in the header and in
        // isPlain is wiped. The length is kept in 16 bits: a body has to stay below 65536 bytes
        // and within the room of the slot.
        auto& reply = g_replies[channel];
        reply.header = {};
        reply.header.unpackedLength = static_cast<std::uint16_t>(body.size());
        reply.isPlain = false;
        std::memcpy(reply.body, body.data(), body.size());
    }
    static void Reply(const wire::CWireWriter& body, int channel = 0) { Reply(body.Bytes(), channel); }

    CTemporaryFolder m_folder;
    CQuoteProtocol m_protocol;
    CodeRecord m_share {};
};

} // namespace

TEST_F(Decoders, ReadAQuoteAsBothSidesAgreed)
{
    auto body = Bytes(
        "01 00 01 36 30 30 30 30 30 39 00 B4 10 13 14 1D 09 E9 03 00 00 00 F2 C0 01 28 A0 D6 44 4B 00 E0 5D 00 00 01 00 C8 01 90 03 03 02 90 03 "
        "A0 06 05 04 D8 04 B0 09 07 06 A0 06 C0 0C 09 08 E8 07 D0 0F 00 00 41 01 00 00 00 00 00 00 0B 0A C8 01 90 03 0D 0C C8 01 90 03 0F 0E C8 "
        "01 90 03 11 10 C8 01 90 03 13 12 C8 01 90 03 E8 A2 01 A8 A5 01 A0 8D 06 C0 A9 07 ");
    ASSERT_EQ(body.size(), 117u);
    // The decoder expects the body as it travels, scrambled. The six bytes checked next are
    // written out, so a change made to Scramble and its reverse alike would still be noticed.
    wire::Scramble(body.data(), body.size(), wire::S1);
    EXPECT_EQ(body.substr(0, 6), Bytes("3A 3B 3A 0D 0B 0B "));
    Reply(body);

    DeliveredQuote quotes[3];
    ASSERT_EQ(m_protocol.DecodeQuotes(quotes), 1);
    const auto& [market, code, quote, depth] = quotes[0];
    EXPECT_EQ(market, 1);
    EXPECT_STREQ(code, "600000");
    const float prices[] = { quote.last, quote.open, quote.high, quote.low, quote.prevClose, quote.bid[0], quote.bid[4], quote.ask[0],
        quote.ask[4], depth.bid[0], depth.bid[4], depth.ask[0], depth.ask[4], depth.averageBid, depth.averageAsk };
    const float expected[] = { 10.50f, 10.40f, 10.60f, 10.35f, 10.45f, 10.49f, 10.45f, 10.50f, 10.54f, 10.44f, 10.40f, 10.55f, 10.59f,
        10.42f, 10.58f };
    for (size_t i = 0; i < std::size(prices); ++i)
        EXPECT_FLOAT_EQ(prices[i], expected[i]) << i;
    const std::int64_t numbers[] = { quote.serial, quote.stamp, quote.volume, quote.currentVolume, quote.outerVolume, quote.tradeCount,
        quote.bidVolume[4], quote.askVolume[4], depth.bidVolume[2], depth.askVolume[2], depth.totalBidVolume, depth.totalAskVolume };
    const std::int64_t expectedNumbers[] = { 57, 1001, 12345, 20, 6000, 321, 500, 1000, 100, 200, 50000, 60000 };
    for (size_t i = 0; i < std::size(numbers); ++i)
        EXPECT_EQ(numbers[i], expectedNumbers[i]) << i;
    EXPECT_FLOAT_EQ(quote.amount, 12900000);

    // A second window reads the same reply.
    EXPECT_EQ(m_protocol.DecodeQuotes(quotes), 1);
    // Undoing the scrambling a second time would garble this code, so the decoder has to know that
    // the stored body is plain by now.
    EXPECT_STREQ(quotes[0].code, "600000");
}

TEST_F(Decoders, AnUnknownInstrumentLeavesTheRestOfThePopularOnes)
{
    const CTestMarket market;
    wire::CWireWriter body;
    body.Put(std::array<std::uint32_t, 3> { 7, 8, 9 });
    body.PutField("host", 21);
    // One count for each of the four lists; those not named here are zero.
    body.Put(std::array<std::int16_t, 4> { 3 });
    for (const char* code : { "600000", "nobody", "999999" }) {
        body.Put<std::uint8_t>(Shanghai);
        body.PutField(code, 6);
        body.Put<std::int32_t>(5);
    }
    // A list takes up its full room whatever its count, so the items not written follow as zeros.
    // An item is one byte of market, six of code and four of number, 11 in sum.
    constexpr size_t itemSize = 11, others = 4 * wire::PopularityRoom - 3;
    Reply(body.Take() + std::string(others * itemSize + sizeof(std::uint32_t), '\0'));

    OnlineFigures figures;
    std::string explanation;
    ASSERT_EQ(m_protocol.DecodeOnlineCount(&figures, &explanation), 1);
    // The unknown code is dropped and the third item moves up into its place.
    ASSERT_EQ(figures.lists[0].count, 2);
    EXPECT_EQ(figures.lists[0].index[1], g_stockTable->GetCodeIndex("999999", Shanghai));
}

TEST_F(Decoders, ABarWithAWrongDateLeavesTheHistoryWhole)
{
    for (const auto& [channel, market] : { std::pair { 0, Shanghai + 0 }, { 1, HongKongMainBoard + 0 } }) {
        m_share.market = static_cast<std::uint8_t>(market);
        const auto answer = [&, channel = channel](std::initializer_list<int> dates) {
            wire::CWireWriter body;
            if (channel) {
                body.Put(m_share.market);
                body.PutField("600000", sizeof(wire::ExtInstrument) - 1);
            }
            body.Put<std::uint16_t>(PeriodDay);
            // The main host gives the length of the records in bytes, with 32 bits; the extended
            // one gives their number, with 16 bits, after market and code.
            if (channel)
                body.Put(static_cast<std::uint16_t>(dates.size()));
            else
                body.Put(static_cast<std::uint32_t>(dates.size() * sizeof(StoredDayRecord)));
            for (const int date : dates)
                body.Put(StoredDayRecord { .date = date, .close = 100 });
            Reply(body, channel);
            return channel ? m_protocol.DecodeExtBarsDownload(&m_share) : m_protocol.DecodeBarsDownload(&m_share);
        };
        const auto ask = channel ? &CQuoteProtocol::RequestExtBarsDownload : &CQuoteProtocol::RequestBarsDownload;
        (m_protocol.*ask)(&m_share, 20210101, 20260105, PeriodDay);
        EXPECT_EQ(answer({ 20210104, 20230104, 20260104, 20260105 }), 1);
        (m_protocol.*ask)(&m_share, 20260105, 20260106, PeriodDay);
        // The second range begins with the last day on file. The two dates outside it are dropped,
        // and 20260105 comes again without being stored twice, which leaves 4 + 1 days.
        EXPECT_EQ(answer({ 19131024, 20260105, 20260106, 22620212 }), 1);

        std::vector<int> dates;
        for (const DayRecord& bar : ReadNewestRows(GetDayFileName(m_share.market, "600000"), 100))
            dates.push_back(bar.date);
        EXPECT_EQ(dates, (std::vector { 20210104, 20230104, 20260104, 20260105, 20260106 })) << channel;
    }
}

// The reply is shown, but the next look at the chart asks again.
TEST_F(Decoders, WhatASpoiltReplySaysIsNotKept)
{
    constexpr int pastDay = 20260105;
    const struct
    {
        const char* bytes;
        bool isSound;
    } days[] = {
        { "02 00 00 00 20 41 A0 10 00 E8 07 04 13 D8 04 ", true }, // previous close 10.00, then 10.40 and 10.42
        { "02 00 00 00 20 41 A0 10 00 E8 07 04 13 58 04 ", false }, // the numbers end before the body
        { "02 00 00 00 20 41 A0 10 00 E8 07 A0 9C 01 13 D8 04 ", false }, // a leap to 110.40
    };
    for (const auto& [bytes, isSound] : days) {
        // What the round before has kept would otherwise answer for this one.
        DeleteDirTree(g_strUserPath + "zst_cache");
        Reply(Bytes(bytes));
        ZstMinuteRecord minutes[wire::MinutesPerDay];
        float close = 0;
        EXPECT_GT(m_protocol.DecodeHistoryMinuteData(&m_share, minutes, &close, pastDay), 0);
        std::vector<char> kept(IntradayBlockSize);
        EXPECT_EQ(ReadIntradayCache(&m_share, pastDay, nullptr, kept), isSound) << bytes;
    }

    const auto keeps = [&](std::initializer_list<std::pair<int, int>> bars) {
        DeleteDirTree(g_strUserPath + "cache");
        wire::CWireWriter body;
        body.Put(static_cast<std::uint16_t>(bars.size()));
        int before = 0;
        for (const auto& [date, price] : bars) { // one price for the whole day, in thousandths
            body.Put(date);
            // The first number is the step from the price of the bar before: 10000 and 10500 go
            // out as 10000 and 500.
            for (const int number : { price - before, 0, 0, 0, 100 })
                body.PutPacked(number);
            body.Put(1000.f);
            body.Put(0);
            before = price;
        }
        Reply(body);
        DayRecord room[5];
        EXPECT_EQ(m_protocol.DecodeBars(&m_share, room, PeriodDay, 0), std::ssize(bars));
        return !ReadCacheRecords(&m_share, 5, 1).empty();
    };
    EXPECT_TRUE(keeps({ { 20260105, 10000 }, { 20260106, 10500 } }));
    // Refused because the date goes back a year. In the next case a price 500 times the one before
    // is refused as well, while 50 times, in the last, is kept.
    EXPECT_FALSE(keeps({ { 20260105, 10000 }, { 20250106, 10500 } }));
    EXPECT_FALSE(keeps({ { 20260105, 10000 }, { 20260106, 5000000 } }));
    EXPECT_TRUE(keeps({ { 20260105, 10000 }, { 20260106, 500000 } })); // fifty shares have become one
}

TEST_F(Decoders, ReadMinutesBarsAndTicksAsBothSidesAgreed)
{
    Reply(Bytes("03 00 00 00 A0 10 00 E8 07 04 13 D8 04 01 00 90 03 "));
    ZstMinuteRecord minutes[wire::MinutesPerDay];
    ASSERT_EQ(m_protocol.DecodeMinuteData(&m_share, minutes), 3);
    // Minute 570 is 9:30. The averages are those of the day so far, rounded to two decimals:
    // (10.40 * 500 + 10.42 * 300) / 800 = 10.4075, which is 10.41.
    const struct
    {
        int minute;
        float price, average;
        unsigned volume;
    } expected[] = { { 570, 10.40f, 10.40f, 500 }, { 571, 10.42f, 10.41f, 300 }, { 572, 10.41f, 10.41f, 200 } };
    for (int i = 0; i < 3; ++i) {
        // The plus makes an int of the field, so EXPECT_EQ gets a value and not a reference into
        // the record.
        EXPECT_EQ(+minutes[i].minute, expected[i].minute);
        EXPECT_FLOAT_EQ(minutes[i].price, expected[i].price);
        EXPECT_FLOAT_EQ(minutes[i].average, expected[i].average);
        EXPECT_EQ(+minutes[i].volume, expected[i].volume);
    }

    Reply(Bytes(
        "02 00 4D D9 34 01 F8 A0 01 AC 02 90 03 63 80 89 7A 00 B1 1E 4B 00 00 00 00 4E D9 34 01 63 C8 01 90 03 63 88 D9 96 01 A0 D6 44 4B 00 00 00 00 "));
    DayRecord bars[5];
    ASSERT_EQ(m_protocol.DecodeBars(&m_share, bars, Period5Minutes, 0), 2);
    EXPECT_EQ(+bars[0].date, 20240717);
    EXPECT_EQ(+bars[1].date, 20240718);
    const float prices[] = { bars[0].open, bars[0].high, bars[0].low, bars[0].close, bars[1].open, bars[1].high, bars[1].low,
        bars[1].close };
    const float expectedPrices[] = { 10.30f, 10.50f, 10.25f, 10.45f, 10.40f, 10.60f, 10.35f, 10.50f };
    for (size_t i = 0; i < std::size(prices); ++i)
        EXPECT_FLOAT_EQ(prices[i], expectedPrices[i]) << i;
    EXPECT_EQ(+bars[1].volume, 1234500u);

    Reply(Bytes("02 00 3A 02 A0 10 A0 8D 06 18 00 00 3B 02 04 E0 D4 03 10 01 00 "));
    TickRecord ticks[10];
    ASSERT_EQ(m_protocol.DecodeTradeDetail(&m_share, ticks), 2);
    EXPECT_EQ(+ticks[0].price, 10400); // thousandths
    EXPECT_EQ(+ticks[0].volume, 500);  // lots
    EXPECT_EQ(+ticks[0].value, 12);
    EXPECT_EQ(+ticks[1].minute, 571);
    EXPECT_EQ(+ticks[1].price, 10420);
    EXPECT_EQ(+ticks[1].nature, 1);
}

// Sent on 18 July 2024
wire::CWireWriter MakeLoginReply(int hour, int minute)
{
    wire::CWireWriter body;
    // Bytes that are not set stay zero; a zero in the first one means that the login is accepted.
    body.PutZeros(189);
    body.Set<std::uint16_t>(1, 2024);
    const int clock[] = { 18, 7, minute, hour, 0, 5 }; // day, month, minute, hour, hundredths, second
    for (size_t i = 0; i < std::size(clock); ++i)
        body.Set(3 + i, static_cast<std::uint8_t>(clock[i]));
    return body;
}

TEST_F(Decoders, FollowTheHostsClockAndOffers)
{
    wire::CWireWriter body = MakeLoginReply(9, 31);
    body.Set(42, 20240718);
    body.Set(50, 20240717);
    body.Set(59, std::uint8_t(1));
    body.Set(60, std::uint8_t(0x38));
    body.Set(64, std::uint8_t(2));
    body.Set(159, '#');
    body.Set(160, 'A');
    body.Set(67, std::uint8_t(1));
    std::vector<std::string> opened;
    // Holds a reference to a local vector, so it has to be cleared before the test ends.
    g_shell.open = [&](std::string_view target) { opened.emplace_back(target); };

    for (const std::string address : { "file:///bin/sh", "notepad.exe", "https://news.test/", "HTTP://news.test/" }) {
        // The whole field of 70 is written, or the end of a longer address would stay behind a
        // shorter one. The field ends at 158, just before the '#'.
        for (size_t i = 0; i < 70; ++i)
            body.Set(89 + i, i < address.size() ? address[i] : '\0');
        Reply(body);
        const auto info = m_protocol.DecodeLoginReply();
        EXPECT_TRUE(info.isAccepted);
        EXPECT_EQ(info.tableDate[0], 20240718);
        EXPECT_EQ(info.tableDate[1], 20240717);
    }
    EXPECT_EQ(opened, (std::vector<std::string> { "https://news.test/" })); // never a program, and once at most
    EXPECT_EQ(g_nHostToday, 20240718);
    EXPECT_EQ(g_HostOptions.tradingDate, 20240717);
    EXPECT_TRUE(g_HostOptions.push && g_HostOptions.pushRights && g_HostOptions.altMinuteCodes && g_HostOptions.secondCodeSet);
    EXPECT_TRUE(g_UserRights.shanghaiPush && g_UserRights.shenzhenPush);
    g_settings.tickTrades = true;
    // After this login the user's wish is overruled, but the setting itself stays as it was; the
    // exchange checks that and puts it back to false.
    EXPECT_FALSE(PrefersSingleTrades());
    EXPECT_TRUE(std::exchange(g_settings.tickTrades, false)) << "the file keeps the user's wish";
    EXPECT_EQ(CountTradeMinutes(GetSessionTable(Shanghai)), 240) << "hours without a minute of trade are not taken";
    EXPECT_EQ(g_HostOptions.sourceNames[0], "A");
    EXPECT_EQ(g_HostOptions.sourceNames[1], "");
    g_shell.open = {};

    body.Set(0, std::uint8_t(1));
    Reply(body);
    EXPECT_FALSE(m_protocol.DecodeLoginReply().isAccepted);
}

// A machine whose clock lags is put right by a time server some minutes after the start.
TEST_F(Decoders, KeepTheHostsTimeWhenThisMachinesClockIsSet)
{
    constexpr int hour = 3600, halfPastTen = 10 * 60 + 30;
    const wire::CWireWriter body = MakeLoginReply(10, 30);
    // The machine is at 7:00 while the host says 10:30, so the offset is three and a half hours.
    // The clock counts in milliseconds, the date's time and the offsets in seconds.
    const std::int64_t lagging = (DateToCTime(20240718) + 7 * hour) * std::int64_t { 1000 };
    clocks::SetForTest(lagging);
    Reply(body);
    EXPECT_TRUE(m_protocol.DecodeLoginReply().isAccepted);
    g_hostClockOffset[1] = g_hostClockOffset[0] + hour; // the second host is in another zone

    for (const std::int64_t leap : { 0, 3 * hour, -24 * hour }) {
        clocks::SetForTest(lagging + leap * 1000);
        // Clock and leap move together, as when a machine is set: three hours on it reads 10:00,
        // and the old offset of 3:30 alone would give 13:30. Taking the leap off again leaves
        // 10:30.
        clocks::SetLeapForTest(leap * 1000);
        EXPECT_EQ(GetMinuteOfDay(), halfPastTen) << leap;
        EXPECT_EQ(GetMinuteOfDay(true), halfPastTen + 60) << leap;
        Reply(body); // signing in anew changes nothing
        EXPECT_TRUE(m_protocol.DecodeLoginReply().isAccepted);
        EXPECT_EQ(GetMinuteOfDay(), halfPastTen) << leap;
    }
    // Clock, leap and offsets are global and would reach the tests that follow.
    clocks::SetLeapForTest(0);
    clocks::SetForTest({});
    g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
}

TEST_F(Decoders, KeepTheHostsTimeWhereSummerBeginsMeanwhile)
{
    constexpr std::int64_t minute = 60000, oneMinuteBefore = 1806195540000; // 28 March 2027, 1:59 in Berlin
    wire::CWireWriter body = MakeLoginReply(1, 59);
    body.Set<std::uint16_t>(1, 2027);
    body.Set<std::uint8_t>(3, 28);
    body.Set<std::uint8_t>(4, 3);
    const auto signInAt = [&](const char* zone) {
        // The C library takes up a new TZ when tzset is called. A null zone removes the variable,
        // for a machine that had none.
        zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
        tzset();
        g_HostOptions = {};
        Reply(body);
        EXPECT_TRUE(m_protocol.DecodeLoginReply().isAccepted);
    };
    const char* const set = std::getenv("TZ");
    // Copied, because the text that getenv points to may change with the next setenv.
    const std::optional<std::string> before = set ? std::optional<std::string>(set) : std::nullopt;
    clocks::SetForTest(oneMinuteBefore);
    signInAt("CET-1CEST,M3.5.0,M10.5.0/3");
    // Two minutes on, clocks in Berlin read 3:01, as summer time has begun. The host's clock makes
    // no such jump and is at 2:01, so the offset must not rest on what the local clock reads now.
    clocks::SetForTest(oneMinuteBefore + 2 * minute);
    EXPECT_EQ(GetMinuteOfDay(), 2 * 60 + 1);
    // Puts the zone back. Since this also signs in again, the offset is cleared after it and not
    // before.
    signInAt(before ? before->c_str() : nullptr);
    clocks::SetForTest({});
    g_hostClockOffset[0] = 0;
}

TEST_F(Decoders, TakeTheSecondHostsTimeTheNearerWayAroundMidnight)
{
    const auto offsetAt = [&](int localHour, int localMinute, int hostHour, int hostMinute) {
        std::tm parts {};
        // A tm counts years from 1900 and months from 0, so this is 18 July 2024; the -1 below
        // leaves it to mktime whether summer time applies.
        parts.tm_year = 124;
        parts.tm_mon = 6;
        parts.tm_mday = 18;
        parts.tm_hour = localHour;
        parts.tm_min = localMinute;
        parts.tm_isdst = -1;
        clocks::SetForTest(std::int64_t(std::mktime(&parts)) * 1000);
        g_hostClockOffset[0] = 0;
        wire::CWireWriter body;
        body.PutZeros(86);
        body.Set(0, std::uint8_t(1));
        body.Set(57, static_cast<std::uint8_t>(hostMinute));
        body.Set(58, static_cast<std::uint8_t>(hostHour));
        body.Set(82, 2.17f);
        Reply(body, 1);
        std::string error;
        EXPECT_TRUE(m_protocol.DecodeExtLogin(&error));
        clocks::SetForTest({});
        return g_hostClockOffset[1];
    };
    EXPECT_EQ(offsetAt(10, 0, 10, 2), 120);
    // The reply tells hour and minute but no day. The plain difference from 23:59 to 0:01 would be
    // -86280 seconds; the nearer way round is 120.
    EXPECT_EQ(offsetAt(23, 59, 0, 1), 120);
    EXPECT_EQ(offsetAt(0, 1, 23, 59), -120);
    g_hostClockOffset[1] = 0;
}

TEST_F(Decoders, KeepAMinutesAxisWhateverTheHostCounts)
{
    wire::CWireWriter body;
    body.Put<std::uint16_t>(1000);
    body.Put<std::uint16_t>(0);
    for (int i = 0; i < 1000; ++i)
        for (const int number : { i == 0 ? 1000 : 1, 0, 5 })
            body.PutPacked(number);
    Reply(body);
    std::vector<ZstMinuteRecord> minutes(2000);
    // The host sends 1000 minutes and there is room for 2000; the limit of 240 comes from the
    // trading hours of the share's market.
    ASSERT_EQ(m_protocol.DecodeMinuteData(&m_share, minutes), 240);
    // Slot 119 is 11:29 and slot 120 is 13:00, after the midday break; 239 is 14:59. Slot 240 lies
    // behind the last minute and stays zero.
    const std::pair<int, int> expected[] = { { 0, 570 }, { 119, 689 }, { 120, 780 }, { 239, 899 }, { 240, 0 } };
    for (const auto& [at, minute] : expected)
        EXPECT_EQ(+minutes[static_cast<size_t>(at)].minute, minute);

    // A longer session than the cache keeps is not served from it.
    int count = 270;
    m_protocol.RequestMinuteData(&m_share, &count, minutes.data(), &GetSessionTable(Shanghai));
    EXPECT_EQ(count, -1);
}

TEST_F(Decoders, ClipCountsToRoomAndBody)
{
    wire::CWireWriter events;
    events.Put<std::uint16_t>(150);
    events.PutZeros(150 * sizeof(DeepWarnRecord));
    Reply(events);
    std::vector<DeepWarnRecord> records(200);
    // The reply brings 150 and there is room for 200, yet 100 is the limit. An empty span gets the
    // same answer, so the count doesn't say how many records were written.
    EXPECT_EQ(m_protocol.DecodeHostStatus(records), 100);
    EXPECT_EQ(m_protocol.DecodeHostStatus({}), 100);

    wire::CWireWriter categories;
    categories.Put<std::uint8_t>(45);
    categories.PutZeros(1 + 45 * sizeof(F10CategoryEntry));
    Reply(categories);
    EXPECT_EQ(m_protocol.DecodeF10Categories(), 40);

    // Announces far more than it brings.
    Reply(std::string("\xFF\x7F\x01", 3));
    // A count that the three bytes can't back up gives no record, not a partial one.
    EXPECT_EQ(m_protocol.DecodeHostStatus(records), 0);
    std::vector<TitleRecord> titles(80);
    int value = 0;
    EXPECT_EQ(m_protocol.DecodeRankingList(titles, &value), 0);
    std::vector<wire::CodeListEntry> entries;
    EXPECT_EQ(m_protocol.DecodeCodeTablePage(&entries), 0);
}

TEST_F(Decoders, SortRankingTitlesByBothNumbers)
{
    wire::CWireWriter body;
    body.Put<std::int16_t>(7);
    body.Put<std::uint16_t>(4);
    const std::pair<int, int> delivered[] = { { 1, 9 }, { 5, 1 }, { 5, 3 }, { 2, 0 } };
    for (const auto& [folder, order] : delivered) {
        TitleRecord title {};
        title.folder = folder;
        title.order = order;
        body.Put(title);
    }
    Reply(body);
    std::vector<TitleRecord> titles(80);
    int value = 0;
    ASSERT_EQ(m_protocol.DecodeRankingList(titles, &value), 4);
    EXPECT_EQ(value, 7);
    // Descending by folder, then by order: the two of folder 5 come first, 3 before 1, and the
    // high order 9 doesn't lift folder 1.
    const std::pair<int, int> expected[] = { { 5, 3 }, { 5, 1 }, { 2, 0 }, { 1, 9 } };
    for (size_t i = 0; i < 4; ++i)
        EXPECT_EQ(std::pair(int(titles[i].folder), int(titles[i].order)), expected[i]) << i;
}

TEST_F(Decoders, KeepAnUrgentNoticeWithinItsRecord)
{
    const std::string title(40, 'T'), text(3000, 'x');
    wire::CWireWriter body;
    body.Put<std::uint8_t>(1);
    body.Put<std::uint32_t>(77);
    // Where the title begins, counted from the end of the eleven bytes of head: 3 skips the
    // question marks. This number lies at offset 5, behind one byte and four, which is where the
    // end of the test puts 60000.
    body.Put<std::uint16_t>(3);
    body.Put(static_cast<std::uint16_t>(title.size()));
    body.Put(static_cast<std::uint16_t>(text.size()));
    body.PutBytes("???" + title + text);
    Reply(body);
    m_protocol.DecodeCode10();
    auto file = files::Read(m_folder / "tmp\\urgent.dat");
    ASSERT_TRUE(file);
    ASSERT_EQ(file->size(), sizeof(UrgentNoticeRecord));
    const auto notice = CByteReader(*file).Read<UrgentNoticeRecord>();
    // The 40 characters of title and 3000 of text are cut to the 30 and 2048 that the record
    // keeps, so neither runs into what follows it.
    EXPECT_EQ(text::Field(notice.title), std::string(30, 'T'));
    EXPECT_EQ(text::Field(notice.text), std::string(2048, 'x'));
    EXPECT_EQ(+notice.value, 77u);

    // Places outside the reply, then no notice at all: nothing of the old one stays.
    body.Set<std::uint16_t>(5, 60000);
    Reply(body);
    m_protocol.DecodeCode10();
    file = files::Read(m_folder / "tmp\\urgent.dat");
    ASSERT_TRUE(file);
    EXPECT_TRUE(file->empty());
}

TEST_F(Decoders, MergeCapitalChangesAndKeepTheFileWhenAReplyIsCutOff)
{
    // An entry is the market, the code, the number of records and then the records. The code is
    // written as it comes, without padding, so it has to fill its place by itself.
    const auto entry = [](wire::CWireWriter& body, std::string_view code, std::initializer_list<int> dates) {
        body.Put<std::uint8_t>(1);
        body.PutBytes(code);
        body.Put(static_cast<std::uint16_t>(dates.size()));
        for (const int date : dates) {
            GbbqRecord record {};
            record.market = 1;
            text::SetField(record.code, code);
            record.date = date;
            body.Put(record);
        }
    };
    files::CreateFolder(m_folder / "hq_cache");
    CodeRecord rows[2] = { m_share, m_share };
    text::SetField(rows[1].code, "600001");
    // A positive version stands for data still to be taken over; a successful merge turns the
    // sign, 3 to -3.
    for (auto& row : rows)
        row.capitalChangeVersion = 3;
    int count = 0;
    wire::CWireWriter first;
    first.Put<std::uint16_t>(2);
    entry(first, "600000", { 20200101, 20210101 });
    entry(first, "600001", { 20200202 });
    Reply(first);
    ASSERT_EQ(m_protocol.MergeCapitalChangeBase(&count, {}, rows), 1);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(+rows[0].capitalChangeVersion, -3); // the local data is current
    EXPECT_EQ(+rows[1].capitalChangeVersion, -3);

    // The second instrument's records are missing at the end: the first one's are new, the second one's stay.
    rows[1].capitalChangeVersion = 4;
    wire::CWireWriter second;
    second.Put<std::uint16_t>(2);
    entry(second, "600000", { 20230303 });
    entry(second, "600001", { 20230101, 20240101 });
    wire::CWireWriter cutOff;
    // Five bytes less than the whole, so the last record of 600001 is no longer complete.
    cutOff.PutBytes(std::string_view(second.Bytes()).substr(0, second.Size() - 5));
    Reply(cutOff);
    ASSERT_EQ(m_protocol.MergeCapitalChangeBase(&count, {}, rows), 1);
    EXPECT_EQ(count, 1);
    EXPECT_EQ(+rows[1].capitalChangeVersion, 4);
    const auto file = files::Read(m_folder / "hq_cache\\gbbq");
    ASSERT_TRUE(file);
    // Four bytes of count, then two records. One is the new record of 600000, which takes the
    // place of its two old ones; the other is the old record of 600001. The first record of the
    // entry that was cut off isn't used, though it came whole.
    EXPECT_EQ(file->size(), 4 + 2 * sizeof(GbbqRecord));
    EXPECT_EQ(CByteReader(*file).Read<std::uint32_t>(), 2u);
}

TEST_F(Decoders, ABarWithoutPricesKeepsItsDate)
{
    wire::CWireWriter body;
    body.PutZeros(18);
    body.Put<std::int16_t>(3);
    for (const auto& [date, price] : { std::pair(20240716, 5.0f), { 20240717, 6.0f }, { 20240718, 0.0f } }) {
        DayRecord bar {};
        bar.date = date;
        bar.open = bar.high = bar.low = bar.close = price;
        body.Put(bar);
    }
    Reply(body, 1);
    DayRecord bars[3];
    ASSERT_EQ(m_protocol.DecodeExtBars(nullptr, bars, PeriodDay, 0), 3);
    EXPECT_EQ(int { bars[2].date }, 20240718);
    // The third bar came without prices and takes over the 6 of the day before, while its date
    // stays its own.
    EXPECT_EQ(float { bars[2].close }, 6);
}

TEST_F(Decoders, NoBarComesWithADateThatNoCalendarHas)
{
    constexpr int dates[] = { 20261230, 20261399, 20260231, 20261231 };
    // The two channels send bars in different forms: whole records behind 18 bytes on channel 1,
    // packed numbers on channel 0.
    for (const int channel : { 0, 1 }) {
        wire::CWireWriter body;
        if (channel)
            body.PutZeros(18);
        body.Put(static_cast<std::int16_t>(std::size(dates)));
        for (const int date : dates) {
            if (channel) {
                body.Put(DayRecord { .date = date, .open = 1, .high = 1, .low = 1, .close = 1 });
                continue;
            }
            body.Put(date);
            for (int number = 0; number < 5; ++number)
                body.PutPacked(0);
            body.Put(1000.f);
            body.Put(0);
        }
        Reply(body, channel);
        DayRecord bars[5];
        ASSERT_EQ(channel ? m_protocol.DecodeExtBars(nullptr, bars, PeriodDay, 0) : m_protocol.DecodeBars(nullptr, bars, PeriodDay, 0), 4)
            << "the host counts them all";
        // Month 13 and 31 February leave their bars in place with date 0, so the bars after them
        // keep their positions.
        for (const auto& [bar, date] : { std::pair(0, dates[0]), { 1, 0 }, { 2, 0 }, { 3, dates[3] } })
            EXPECT_EQ(int { bars[bar].date }, date) << bar;
    }
}

// Not every host tells single lots.
TEST_F(Decoders, TheWeeksOfAFutureCountLotsWhateverTheHostSends)
{
    wire::CWireWriter body;
    body.PutZeros(18);
    body.Put<std::int16_t>(2);
    // Without the mark a volume is taken in hundreds: 12 becomes 1200. SingleLots marks one that
    // is exact, so 1234 stays as it is and the mark itself is removed.
    for (const std::uint32_t volume : { 12u, 1234u | wire::SingleLots }) {
        DayRecord bar { .date = 20261225 };
        bar.volume = volume;
        body.Put(bar);
    }
    Reply(body, 1);
    CodeRecord future { .kind = FuturesClass };
    future.market = IndexFuturesMarket;
    DayRecord bars[2];
    ASSERT_EQ(m_protocol.DecodeExtBars(&future, bars, PeriodWeek, -1), 2);
    EXPECT_EQ(+bars[0].volume, 1200u);
    EXPECT_EQ(+bars[1].volume, 1234u);
}

TEST_F(Decoders, ADigestMatchesInCapitalsToo)
{
    // The download is handed no protocol, so the global one has to exist while it decodes; the
    // test's own m_protocol doesn't serve it.
    g_quoteProtocol = std::make_unique<CQuoteProtocol>();
    wire::CWireWriter information, chunk;
    information.Put<std::int32_t>(5);
    information.Put<std::uint8_t>(1);
    // The 32 digits of the digest and a closing zero make 33.
    information.PutField(text::Upper(MD5_Text("hello")), 33);
    chunk.Put<std::int32_t>(5);
    chunk.PutField("hello", 6);
    CHostFileDownload download("a.txt", m_folder / "a.txt");
    Reply(information);
    EXPECT_EQ(download.OnInfo(), CHostFileDownload::Step::More);
    Reply(chunk);
    EXPECT_EQ(download.OnChunk(), CHostFileDownload::Step::Stored);
    // The same information a second time: the file that is now on disk has the announced digest,
    // so nothing needs to be fetched.
    Reply(information);
    EXPECT_EQ(download.OnInfo(), CHostFileDownload::Step::Current);
    g_quoteProtocol.reset();
}

TEST(LiveBar, OfAFutureTellsWhatItsPanelTells)
{
    CodeRecord future {};
    future.market = IndexFuturesMarket;
    future.kind = FuturesClass;
    QuoteRecord quote {};
    quote.open = quote.high = quote.low = quote.last = 4488;
    quote.openInterest = 53970;
    quote.settlement = 4540.5f;
    DayRecord bar {};
    // The volume comes from the last argument; quote.volume is left at zero here.
    RebuildLiveBar(&future, bar, quote, 51514);
    EXPECT_EQ(bar.volume, 51514u);
    // For a future the amount field holds the open interest as the bits of an integer, and
    // tailWord holds the settlement price as the bits of a float. Read by their declared types,
    // both would give nonsense.
    EXPECT_EQ(std::bit_cast<int>(float { bar.amount }), 53970);
    EXPECT_EQ(std::bit_cast<float>(std::uint32_t { bar.tailWord }), 4540.5f);
}
