/*
 * Runs a whole quote host in this process and looks at it as terminals do, through sockets with
 * CHostClient or directly through Answer. Replies are read back field by field and compared with
 * the host's own board, or with another reply about the same instrument. The tests share one host
 * that stands at 10:30, so a test that moves its clock or changes its behaviour must undo that.
 * Tests of days, nights and starting times use clocks, markets or hosts of their own. The last
 * ones send noise, drop links, and stop and start a host under load.
 */
#include "quotehost/HostConsole.h"

#include "data/records/HistoryRecords.h"
#include "data/records/HostRecords.h"
#include "data/records/MinuteDate.h"
#include "modules/api/TitleRecord.h"
#include "quotehost/Bars.h"
#include "quotehost/Chance.h"
#include "quotehost/CompanyTexts.h"
#include "quotehost/Texts.h"
#include "tests/MorningClock.h"
#include "tests/quotehost/HostClient.h"
#include "tests/quotehost/SmallMarket.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

constexpr int Today = 20261224;

// One host for all tests: what they change they set back.
CQuoteHost& Host()
{
    // With speed 0 the clock stays at 10:30 until a test sets it, which is why tests can count on
    // 61 minutes of trading.
    static CQuoteHost host({ .seed = 7, .isSmall = true, .date = Today, .second = SecondOf(10, 30), .speed = 0 });
    // The host starts once, at the first call, and isStarted keeps the result. The check runs at
    // each call, so a failed start is reported by each test that needs the host.
    static const bool isStarted = host.Start();
    EXPECT_TRUE(isStarted) << host.Failure();
    return host;
}

// Changes the shared host for one scope, and also puts it back when an assertion leaves the test
// early. The destructor sets the default behaviour, not the one before, so two of these must not
// be nested.
class CBehaviourForNow
{
public:
    explicit CBehaviourForNow(const HostBehaviour& behaviour) { Host().SetBehaviour(behaviour); }
    ~CBehaviourForNow() { Host().SetBehaviour({}); }
};

// Sent as it lies in memory, so the order and width of its members are the format of the request:
// type, number of items, and here a single item.
struct QuotesRequest
{
    std::uint16_t type = wire::TypeQuotes;
    std::uint16_t count = 1;
    wire::StampedItem item;
};

std::string QuotesOf(std::string_view code)
{
    QuotesRequest request { .item = { 1, {}, 0 } };
    // Fills the whole field without an end mark, so the code must have at least as many characters
    // as the field.
    std::memcpy(request.item.code, code.data(), sizeof request.item.code);
    return { reinterpret_cast<const char*>(&request), sizeof request };
}

wire::Instrument Main(std::uint16_t market, std::string_view code)
{
    wire::Instrument instrument { market, {} };
    // Six characters are copied whatever the length of the view, so shorter codes must not be
    // passed.
    std::memcpy(instrument.code, code.data(), 6);
    return instrument;
}

template <typename Value>
Value At(std::string_view body, size_t at)
{
    // Reads through CByteReader rather than a cast, so a body that is too short fails the test
    // instead of being read past its end.
    CByteReader reader(body);
    reader.Skip(at);
    const auto value = reader.Read<Value>();
    EXPECT_TRUE(reader.Ok());
    return value;
}

} // namespace

TEST(QuoteHost, LetsATerminalInAndHandsOutItsCodeTables)
{
    CHostClient client(Host().MainPort());
    wire::LoginRequest login { wire::TypeLogin, 2, 2, "newjy", {} };
    // The first byte of the reply tells the result. A usual login expects 0 there, the alternative
    // one expects 1.
    EXPECT_EQ(At<std::uint8_t>(client.Ask(login).value(), 0), 0);
    EXPECT_EQ(At<std::uint8_t>(client.Ask(wire::LoginAltRequest { wire::TypeLoginAlt, "newjy", {}, {} }).value(), 0), 1);

    // The suffix s keeps the zero byte in the request; as a plain C string it would end there.
    const auto info = client.Ask("\x0D\x00\x01"s).value();
    ASSERT_EQ(info.size(), 189u);
    EXPECT_EQ(At<std::uint16_t>(info, 1), 2026);
    // The shared clock stands at 10:30, so this is the hour.
    EXPECT_EQ(At<std::uint8_t>(info, 6), 10);
    EXPECT_EQ(At<std::int32_t>(info, 42), Today);
    EXPECT_EQ(client.Ask("\xDE\x0F"s).value().size(), 173u);

    for (std::uint16_t market : { 0, 1 }) {
        const auto count = At<std::uint16_t>(client.Ask(wire::CodeCountRequest { wire::TypeCodeTableCount, market, Today }).value(), 0);
        EXPECT_GE(count, 100);
        std::string codes;
        // The next page begins after as many entries as this one brought, so the host may choose
        // the page's length. An empty page would keep the loop going forever, hence the assertion
        // below.
        for (std::uint16_t first = 0; first < count;) {
            const auto page = client.Ask(wire::CodePageRequest { wire::TypeCodeTablePage, market, first }).value();
            CByteReader reader(page);
            const auto entries = reader.Read<std::uint16_t>();
            ASSERT_GT(entries, 0);
            for (int i = 0; i < entries; ++i) {
                const auto entry = reader.Read<wire::CodeListEntry>();
                codes += " " + std::string(entry.code, 6);
                EXPECT_GT(float(entry.previousClose), 0) << codes.substr(codes.size() - 6);
            }
            first = static_cast<std::uint16_t>(first + entries);
        }
        // Seven characters were added for each code, a blank and six of its own, so 100 codes make
        // 700. The leading blank is also there for the first one.
        EXPECT_EQ(codes.size(), count * 7u);
        for (const char* code : { market ? "601398" : "399001", market ? "999999" : "000001", market ? "000300" : "399300" })
            EXPECT_NE(codes.find(code), std::string::npos) << code;
    }
}

// The stamp that the last reply brought keeps an unchanged quote off the wire.
TEST(QuoteHost, SendsAQuoteAgainOnlyWhenItChanged)
{
    CHostClient client(Host().MainPort());
    // With a stamp of 0 the terminal says that it has no quote yet, and gets one.
    QuotesRequest request { .item = { 1, {}, 0 } };
    std::memcpy(request.item.code, "600000", 6);
    const auto first = client.Ask(request).value();
    ASSERT_EQ(At<std::uint16_t>(first, 0), 1);
    const auto* day = Host().Market().Board()->Find(1, "600000");
    const auto& quote = Host().Market().Board()->QuoteOf(*day);
    EXPECT_GT(float(quote.last), 0);

    // The stamp is the one of the quote just received, so the reply has a count of 0 and no entry.
    request.item.stamp = quote.stamp;
    EXPECT_EQ(At<std::uint16_t>(client.Ask(request).value(), 0), 0);
    // One minute later the quote is another one, and the same old stamp brings it again.
    Host().Clock().Set(Today, SecondOf(10, 31), 0);
    EXPECT_EQ(At<std::uint16_t>(client.Ask(request).value(), 0), 1);
    // Other tests use this host and rely on 10:30.
    Host().Clock().Set(Today, SecondOf(10, 30), 0);
}

// Over night and over a weekend the host shows the last close; the next morning begins from there.
TEST(QuoteHost, GoesOnWithTheNextTradingDay)
{
    CHostClock clock;
    clock.Set(20261225, SecondOf(15, 30), 0);
    // This market reads the clock declared above, so setting that clock is enough to make it show
    // another time or day. The shared host isn't touched.
    CHostMarket market(7, true, clock);
    // Returns a copy of the record. The local variable keeps the board alive while the quote is
    // read, since the market may give another board at the next call.
    const auto quote = [&] {
        const auto board = market.Board();
        return board->QuoteOf(*board->Find(1, "600000"));
    };
    const auto friday = quote();
    const float close = friday.last;
    ASSERT_GT(close, 0);
    // Late on Friday, on Sunday, and on Monday before the new day begins: in all three the last
    // price is still Friday's close.
    for (auto [date, hour] : { std::pair { 20261225, 23 }, { 20261227, 11 }, { 20261228, 7 } }) {
        clock.Set(date, SecondOf(hour, 0), 0);
        EXPECT_EQ(float(quote().last), close) << date;
    }
    // By nine the new day has begun without a trade: its last price is 0, and Friday's close has
    // become the previous close.
    clock.Set(20261228, SecondOf(9, 0), 0);
    EXPECT_EQ(float(quote().last), 0);
    EXPECT_EQ(float(quote().prevClose), close);
    clock.Set(20261228, SecondOf(9, 31), 0);
    EXPECT_GT(std::int32_t(quote().volume), 0);
    EXPECT_EQ(market.Board()->Day().Date(), 20261228);

    // Beyond what one market's indexes cover; and back again, to the very same prices.
    clock.Set(20270315, SecondOf(14, 0), 0);
    EXPECT_GT(float(quote().last), 0);
    clock.Set(20261225, SecondOf(15, 30), 0);
    // Compares the whole record byte by byte, so going to another year and back must leave no
    // trace in any field. The array is there to give the returned copy an address.
    EXPECT_EQ(std::memcmp(&friday, std::array { quote() }.data(), sizeof friday), 0);
}

// Gold trades from 21:00 to 2:30 and from 9:00 to 15:00, on Monday what Friday evening began.
TEST(QuoteHost, ADayThatBeginsInTheEveningIsOneDay)
{
    constexpr int Friday = 20261225, Saturday = 20261226, Monday = 20261228, Tuesday = 20261229;
    constexpr struct
    {
        // A trading day bears the date of the evening it begins on, so Monday at 9:30 still
        // belongs to Friday. The evening has 330 minutes, and 31 more make 361 by then. The clock
        // is the end of the newest bar in minutes after midnight: 571 is 9:31, and the bar of
        // 23:59 ends at 0. At 20:50 the new day has no minutes yet, so the newest bar is the one
        // of 15:00.
        int date, second, tradingDate, minutes, clock; // of the newest bar
    } cases[] = {
        { Monday, SecondOf(9, 30), Friday, 361, 571 },
        { Monday, SecondOf(20, 40), Friday, 555, 900 },
        { Monday, SecondOf(20, 50), Monday, 0, 900 },
        { Monday, SecondOf(23, 59), Monday, 180, 0 },
        { Tuesday, SecondOf(0, 0), Monday, 181, 1 },
        { Tuesday, SecondOf(2, 40), Monday, 330, 150 },
        { Tuesday, SecondOf(9, 30), Monday, 361, 571 },
        { Saturday, SecondOf(12, 0), Friday, 330, 150 },
    };
    CHostClock clock;
    clock.Set(Monday, SecondOf(9, 30), 0);
    CHostMarket market(7, false, clock);
    for (const auto& it : cases) {
        // Names the case in the message of whatever fails below.
        SCOPED_TRACE(text::Format("%d %d", it.date, it.second));
        clock.Set(it.date, it.second, 0);
        const auto board = market.Board();
        const CInstrumentDay& gold = *board->Find(30, "AUL8");
        const int second = board->SecondOf(gold);
        EXPECT_EQ(int { board->Day().ExtraAt(gold, second).date }, it.tradingDate);
        EXPECT_EQ(std::ssize(gold.MinutesAt(second)), it.minutes);

        // Minutes, trades and bars tell the same volume as the quote.
        const QuoteRecord& quote = board->QuoteOf(gold);
        std::int64_t ofMinutes = 0, ofTrades = 0, ofBars = 0;
        for (const MinuteBar& minute : gold.MinutesAt(second))
            ofMinutes += minute.volume;
        for (const Trade& trade : gold.TradesAt(second))
            ofTrades += trade.volume;
        // A day has up to 555 minutes, so 600 bars cover it whole and reach back into the day
        // before. Those older bars are counted as 0 in the sum.
        const auto bars = BarsOf(*board, gold, Period1Minute, 1, 0, 600);
        for (const DayRecord& bar : bars)
            ofBars += MinuteDateToInt(bar.dateWord) == it.tradingDate ? bar.volume : 0;
        EXPECT_EQ(ofMinutes, quote.volume);
        EXPECT_EQ(ofTrades, quote.volume);
        EXPECT_EQ(ofBars, quote.volume);
        // The plus makes a plain number of the record's field before it is handed to the check.
        EXPECT_EQ(+bars.back().minute, it.clock);
        const DayRecord day = BarsOf(*board, gold, PeriodDay, 1, 0, 1).back();
        // Before the first minute there is no bar for the new day, and the newest one is still
        // that of the day before, with another date and volume. This is the case at 20:50.
        EXPECT_EQ(day.date == it.tradingDate, it.minutes > 0);
        EXPECT_EQ(day.volume == static_cast<std::uint32_t>(quote.volume), it.minutes > 0);

        // Its texts end with the day before.
        const CTradingCalendar& calendar = board->Day().Market().Calendar();
        const std::string recentDays = CompanyTexts(board->Day(), gold, TradingSource).back().text;
        // A row of the table begins on a new line with two blanks before its date; looking for all
        // of that avoids finding the date elsewhere in the text.
        const auto rowOf = [](int date) { return "\r\n  " + Dated(date); };
        EXPECT_EQ(recentDays.find(rowOf(it.tradingDate)), std::string::npos);
        EXPECT_NE(recentDays.find(rowOf(calendar.DateOf(gold.Bar().day - 1))), std::string::npos);
    }
}

// One who starts it without options sees prices move, also at noon and shortly before the close.
TEST(QuoteHost, TradesAtWhateverTimeItStarts)
{
    constexpr int Friday = 20261225, Sunday = 20261227, Monday = 20261228;
    constexpr struct
    {
        // The first two numbers are when the host is started, the last ones where its clock then
        // stands. Times with enough trading ahead are kept to the second; early morning, noon, the
        // last minutes and the evening become ten o'clock of the same day, and a Sunday becomes
        // Friday at ten.
        int date, second;
        HostTime starts;
    } cases[] {
        { Monday, SecondOf(7, 0), { Monday, SecondOf(10, 0) } },
        { Monday, SecondOf(9, 30), { Monday, SecondOf(9, 30) } },
        { Monday, SecondOf(12, 0), { Monday, SecondOf(10, 0) } },
        { Monday, SecondOf(13, 10, 5), { Monday, SecondOf(13, 10, 5) } },
        { Monday, SecondOf(14, 55), { Monday, SecondOf(10, 0) } },
        { Monday, SecondOf(21, 0), { Monday, SecondOf(10, 0) } },
        { Sunday, SecondOf(13, 10), { Friday, SecondOf(10, 0) } },
    };
    for (const auto& [date, second, starts] : cases) {
        const CMorningClock ten(date);
        // The test clock begins at ten, so only the difference is added, in milliseconds: 12:00 is
        // 7200 seconds later, or 7200000. For 7:00 the difference is negative.
        clocks::SetForTest(clocks::NowMilliseconds() + (second - SecondOf(10, 0)) * 1000);
        // Neither date nor second is given, so the host has to choose them from the clock set
        // above.
        CQuoteHost host({ .isSmall = true, .speed = 0 });
        EXPECT_EQ(host.Clock().Now(), starts) << date << ' ' << second;
    }
}

TEST(QuoteHost, SortsPagesByColumn)
{
    constexpr std::uint16_t AShares = 6, Percent = 14, Natural = 0, Falling = 1, Rising = 2;
    const auto& board = *Host().Market().Board();
    for (auto order : { Natural, Falling, Rising }) {
        const auto body =
            Host().Answer({ reinterpret_cast<const char*>(
                                std::array<std::uint16_t, 10> { wire::TypeSortedPage, AShares, Percent, 3, 30, order, 5, 0, 0, 0 }.data()),
                20 });
        CByteReader reader(body);
        ASSERT_EQ(reader.Read<std::uint16_t>(), 30);
        // The same order is asked of the board directly. The page was asked to begin at 3, so its
        // first entry must be row 3 of the board.
        const auto rows = board.Sorted(AShares, Percent, static_cast<SortOrder>(order), 5);
        EXPECT_EQ(reader.Read<std::uint8_t>(), (*rows)[3]->Of().market);
        EXPECT_EQ(reader.ReadBytes(6), (*rows)[3]->Of().code);
        // Starts beyond any ratio of prices, so that the first row passes in both directions.
        float before = order == Rising ? -100 : 100;
        for (const auto* row : *rows) {
            const auto& quote = board.QuoteOf(*row);
            // Natural order follows no column, and rows without a price have no change to compare.
            if (order == Natural || quote.last <= 0)
                continue;
            const float change = quote.last / quote.prevClose;
            // The ratio is worked out here in floats and may differ slightly from what the board
            // sorted by, so neighbours may be out of order by a millionth.
            EXPECT_TRUE(order == Rising ? change >= before - 1e-6f : change <= before + 1e-6f) << row->Of().code;
            before = change;
        }
    }
}

TEST(QuoteHost, SortsWhatHasNoPriceBehindAllOthers)
{
    constexpr int AShares = 6, Last = 6, Bid = 7, Ask = 8;
    constexpr int dayWithSuspendedShares = 20261126;
    const CMarket& market = SmallMarket();
    // The board is made directly for that day at 10:30, without a host or a clock.
    const CQuoteBoard board(std::make_shared<const CTradingDay>(market, market.Calendar().DayOf(dayWithSuspendedShares)), SecondOf(10, 30));
    for (int column : { Last, Bid, Ask }) {
        const auto priceOf = [&](const CInstrumentDay* row) -> float {
            const auto& quote = board.QuoteOf(*row);
            return column == Last ? quote.last : column == Bid ? quote.bid[0] : quote.ask[0];
        };
        for (auto order : { SortOrder::Descending, SortOrder::Ascending }) {
            const auto rows = board.Sorted(AShares, column, order, 5);
            EXPECT_EQ(priceOf(rows->back()), 0) << column;
            // All rows with a price must come before all without one. A plain ascending sort would
            // break this, as it would put the zeros first.
            EXPECT_TRUE(std::ranges::is_partitioned(*rows, [&](const auto* row) { return priceOf(row) > 0; })) << column;
        }
    }
}

// Terminals know no number of shares for them, and show none of these columns.
TEST(QuoteHost, RanksBondsByNothingThatIsCountedInShares)
{
    // The first six kinds asked for are the ones checked; the last three just fill the request.
    // With a count of 1 the reply has one row for each kind.
    constexpr std::uint8_t ShanghaiShares = 0, ShanghaiBonds = 4, Bonds = 8, Inflow = 12;
    wire::Ranking2Request asked {
        .type = wire::TypeRanking2, .speedMinutes = 1, .kinds = { Inflow, 10, 11, 18, 19, 20, 1, 1, 1 }, .count = 1
    };
    for (const std::uint8_t category : { ShanghaiShares, ShanghaiBonds }) {
        asked.kind = category;
        const auto body = Host().Answer({ reinterpret_cast<const char*>(&asked), sizeof asked });
        CByteReader reader(body);
        ASSERT_EQ(reader.Read<std::uint8_t>(), 1);
        // One row is 15 bytes: one skipped, six of the code, and eight skipped. All 15 must be
        // passed over, or the next kind is read from the wrong place.
        for (const std::uint8_t kind : std::span(asked.kinds).first(6)) {
            reader.Skip(1);
            // A code that begins with a zero byte means that there is no row. Inflow must be
            // filled for both categories, the other five kinds for shares but not for bonds.
            EXPECT_EQ(reader.ReadBytes(6)[0] != 0, kind == Inflow || category == ShanghaiShares)
                << int { kind } << " in " << int { category };
            reader.Skip(8);
        }
    }
    const auto& board = *Host().Market().Board();
    // A column that doesn't apply to bonds leaves them in the order in which the board lists them.
    for (const int column : { 36, 37, 38, 39, 204, 205, 256 })
        EXPECT_EQ(*board.Sorted(Bonds, column, SortOrder::Descending, 5), board.RowsOf(Bonds)) << column;
}

// Today's bar in the making closes at the quote's price, whatever the period.
TEST(QuoteHost, EveryPeriodEndsAtTheQuote)
{
    const auto& board = *Host().Market().Board();
    for (auto [market, code] :
        { std::pair<std::uint16_t, const char*> { 1, "600000" }, { 1, "999999" }, { 0, "000001" }, { 0, "159901" } }) {
        const auto* day = board.Find(market, code);
        const auto& quote = board.QuoteOf(*day);
        for (std::uint16_t period = Period5Minutes; period <= PeriodYear; ++period) {
            const wire::BarsRequest request { wire::TypeBars, Main(market, code), period, 3, 0, 280 };
            const auto body = Host().Answer({ reinterpret_cast<const char*>(&request), sizeof request });
            CByteReader reader(body);
            const int count = reader.Read<std::uint16_t>();
            // Few years fit into the history, so yearly bars get a lower bound than the other
            // periods.
            ASSERT_GT(count, period == PeriodYear ? 5 : 20) << code << " " << period;
            std::int64_t close = 0;
            std::uint32_t date = 0, dateBefore = 0;
            for (int i = 0; i < count; ++i) {
                date = reader.Read<std::uint32_t>();
                // Prices are sent as differences: the open from the close before, then the close,
                // high and low from this open. After a close of 10000 the numbers 50 and -20 mean
                // an open of 10050 and a close of 10030. Each call moves the reader on, so the
                // order of these lines is the order on the wire.
                const auto open = close + wire::ReadPacked(reader);
                close = open + wire::ReadPacked(reader);
                EXPECT_GE(open + wire::ReadPacked(reader), std::max(open, close));
                EXPECT_LE(open + wire::ReadPacked(reader), std::min(open, close));
                wire::ReadPacked(reader);
                reader.Skip(8);
                // From days upward the number grows with time as it is. For minutes the time lies
                // in the upper half and the day in the lower, so the halves are swapped to make a
                // later bar the larger number.
                const auto order =
                    period >= PeriodDay && period != Period1Minute && period != PeriodMinutes ? date : date << 16 | date >> 16;
                ASSERT_GT(order, dateBefore) << code << " period " << period << " bar " << i;
                dateBefore = order;
            }
            EXPECT_TRUE(reader.Ok());
            // The sum of differences is in thousandths. The tolerance is a little over half a
            // thousandth, which is what rounding to that unit can cost.
            EXPECT_NEAR(static_cast<double>(close) / 1000, float(quote.last), 0.0006) << code << " period " << period;
        }
    }
}

// A terminal on a fast line asks for so many, and takes a shorter page for the last one.
TEST(QuoteHost, APageOfBarsIsAsLongAsWasAsked)
{
    constexpr std::uint16_t most = 700;
    for (const std::uint16_t period : { Period5Minutes, PeriodDay }) {
        const wire::BarsRequest request { wire::TypeBars, Main(1, "999999"), period, 1, 0, most };
        const auto body = Host().Answer({ reinterpret_cast<const char*>(&request), sizeof request });
        // The history must be long enough for 700 bars in both periods, so a shorter count means
        // that the host has cut the page.
        EXPECT_EQ(CByteReader(body).Read<std::uint16_t>(), most) << period;
    }
}

// A chart takes the running minute from the quote, and all of them anew after a while.
TEST(QuoteHost, TheAverageOfAnIndexStaysWhenItsMinuteIsOver)
{
    const auto& board = *Host().Market().Board();
    const auto& index = *board.Find(1, "999999");
    const wire::MinutesRequest request { wire::TypeMinutes, Main(1, "999999"), {} };
    const auto body = Host().Answer({ reinterpret_cast<const char*>(&request), sizeof request });
    CByteReader reader(body);
    const int count = reader.Read<std::uint16_t>();
    reader.Skip(2);
    std::int64_t level = 0;
    double before = 0;
    for (int i = 0; i < count; ++i) {
        // The level is a running sum in the index's own units, while the average is sent as its
        // distance from that level in thousandths. With a divisor of 100, a level of 312345 and a
        // distance of 500 give 3123.45 + 0.5 = 3123.95.
        level += wire::ReadPacked(reader);
        const double average = static_cast<double>(level) / index.Of().divisor + static_cast<double>(wire::ReadPacked(reader)) / 1000;
        wire::ReadPacked(reader);
        // The last second of the minute, for one that starts at 9:30 it is 571 * 60 - 1, or
        // 9:30:59. For the running minute the board's own time comes first and is taken instead.
        const int lastSecond = std::min((index.Path().Hours().StartOf(i) + 1) * 60 - 1, board.SecondOf(index));
        const double quoted = static_cast<double>(board.Day().QuoteAt(index, lastSecond).referencePrice);
        if (i > 0) {
            // The two may differ by a cent and by a thirtieth of the average's last step. The
            // first minute has no step before it and isn't compared.
            EXPECT_NEAR(quoted, average, 0.01 + std::abs(average - before) / 30) << i;
        }
        before = average;
    }
}

// Minutes, trades, single deals and the price table are sums of the same trades.
TEST(QuoteHost, EveryViewTellsTheSameDay)
{
    const auto& board = *Host().Market().Board();
    const auto ask = [](const auto& request) { return Host().Answer({ reinterpret_cast<const char*>(&request), sizeof request }); };
    // The four are checked alike but for the number of deals, where 510050 is expected to differ.
    for (auto [market, code] :
        { std::pair<std::uint16_t, const char*> { 1, "600000" }, { 0, "000001" }, { 1, "510050" }, { 1, "510490" } }) {
        const auto& quote = board.QuoteOf(*board.Find(market, code));
        // Back to whole units of the instrument, as the replies below add up prices in those
        // units.
        const std::int64_t last = std::llround(quote.last * board.Find(market, code)->Of().divisor);
        const std::int64_t volume = quote.volume;
        {
            const auto body = ask(wire::MinutesRequest { wire::TypeMinutes, Main(market, code), {} });
            CByteReader reader(body);
            ASSERT_EQ(reader.Read<std::uint16_t>(), 61) << code; // 10:30
            reader.Skip(2);
            std::int64_t price = 0, traded = 0;
            // An entry is a price as a difference, a number that isn't needed here, and the
            // volume. At the end the sum of the differences is the newest price.
            while (reader.Left() > 0)
                price += wire::ReadPacked(reader), wire::ReadPacked(reader), traded += wire::ReadPacked(reader);
            EXPECT_EQ(price, last) << code;
            EXPECT_EQ(traded, volume) << code;
        }
        {
            std::int64_t price = 0, traded = 0, deals = 0;
            std::uint16_t start = 0;
            // Pages go back in time: the one at 0 has the newest deals, in rising order, so its
            // last price is the day's. The count starts at 1 just to enter the loop, and an empty
            // page ends it.
            for (int count = 1; count > 0; start = static_cast<std::uint16_t>(start + count)) {
                const auto body = ask(wire::DetailRequest { wire::TypeTradeDetail, Main(market, code), start, 700 });
                CByteReader reader(body);
                count = reader.Read<std::uint16_t>();
                // Differences start anew on each page, so the price must go back to 0 with it.
                std::int64_t at = 0;
                for (int i = 0; i < count; ++i) {
                    reader.Skip(2);
                    at += wire::ReadPacked(reader), traded += wire::ReadPacked(reader), deals += wire::ReadPacked(reader);
                    reader.Skip(2);
                }
                if (start == 0)
                    price = at;
            }
            EXPECT_EQ(price, last) << code;
            // Single deals are counted in shares and the quote in lots of 100.
            EXPECT_EQ(traded, volume * 100) << code;
            EXPECT_EQ(deals == quote.tradeCount, code != std::string_view("510050"))
                << code << ": a fund with a running net value tells that";
        }
        {
            const auto total = At<std::uint32_t>(ask(wire::TickCountRequest { wire::TypeTradeCount, Main(market, code), 0, 0, 0 }), 8);
            std::int64_t traded = 0;
            std::uint32_t start = 0;
            // The reply itself tells where the next page begins. An empty page would bring no
            // progress, so it ends the test.
            while (start < total) {
                const auto body = ask(wire::TickPageRequest { wire::TypeTradesOn, Main(market, code), start, 1000 });
                CByteReader reader(body);
                const int count = reader.Read<std::uint16_t>();
                ASSERT_GT(count, 0);
                start = reader.Read<std::uint32_t>();
                for (int i = 0; i < count; ++i)
                    reader.Skip(2), wire::ReadPacked(reader), traded += wire::ReadPacked(reader), reader.Skip(2);
                // The count must account for the whole body; bytes left over would mean that
                // entries were read in the wrong layout.
                EXPECT_EQ(reader.Left(), 0u);
            }
            EXPECT_EQ(traded, volume) << code;
        }
        {
            const auto body = ask(wire::InstrumentRequest { wire::TypePriceTable, Main(market, code) });
            CByteReader reader(body);
            reader.Skip(5);
            std::int64_t traded = 0;
            // The table has no end mark that is read here: rows of four packed numbers follow the
            // first five bytes up to the end of the body, and the second number is the volume.
            while (reader.Left() > 0)
                wire::ReadPacked(reader), traded += wire::ReadPacked(reader), wire::ReadPacked(reader), wire::ReadPacked(reader);
            EXPECT_EQ(traded, volume) << code;
        }
        {
            const auto body = ask(wire::InstrumentRequest { wire::TypeAux1380, Main(market, code) });
            CByteReader reader(body);
            reader.Skip(2);
            std::int64_t waiting[4] = {}; // of the newest minute; buyers at 1, sellers at 3
            // Each group of four overwrites the one before, so what remains after the loop is the
            // newest minute, which must agree with the depth shown now.
            while (reader.Left() > 0)
                std::ranges::generate(waiting, [&] { return wire::ReadPacked(reader); });
            const QuoteDepthRecord depth = board.DepthOf(*board.Find(market, code));
            EXPECT_EQ(waiting[1], depth.totalBidVolume) << code;
            EXPECT_EQ(waiting[3], depth.totalAskVolume) << code;
        }
    }
}

TEST(QuoteHost, ServesTheExtendedMarkets)
{
    CHostClient client(Host().SecondPort(), wire::SecondHostLink);
    const auto header = At<DsCodeHeader>(client.Ask("\xF0\x23"s).value(), 0);
    std::vector<DsCodeRecord> codes;
    // A page with fewer than 500 entries is the last one. If the number of codes is a multiple of
    // 500, an empty page ends the loop.
    for (std::uint32_t first = 0;; first += 500) {
        const auto page = client.Ask(wire::ExtTablePageRequest { wire::ExtCodes, first, 500 }).value();
        const auto count = At<std::uint16_t>(page, 4);
        for (size_t i = 0; i < count; ++i)
            codes.push_back(At<DsCodeRecord>(page, 6 + i * sizeof(DsCodeRecord)));
        if (count < 500)
            break;
    }
    EXPECT_EQ(codes.size(), static_cast<size_t>(header.codeCount));
    for (auto [market, code] : { std::pair<std::uint8_t, const char*> { 27, "HSI" }, { 31, "00001" }, { 47, "IFL0" }, { 30, "CUL3" } })
        EXPECT_TRUE(std::ranges::any_of(codes, [&](const DsCodeRecord& row) {
            return row.market == market && text::Field(row.code) == code;
        })) << code;

    wire::ExtInstrumentRequest quote { wire::ExtSingleQuote, { 47, "IFL0" } };
    const auto body = client.Ask(quote).value();
    ASSERT_EQ(body.size(), 300u);
    const auto record = At<QuoteRecord>(body, 10);
    EXPECT_GT(float(record.last), 0);
    EXPECT_EQ(At<DsQuoteExtraRecord>(body, 160).date, Today);
    quote.type = wire::ExtMinutes;
    const auto minutes = client.Ask(quote).value();
    const size_t count = At<std::uint16_t>(minutes, 10);
    // Twelve bytes come before the minutes, and each takes 18. With 61 minutes the last one starts
    // at 12 + 18 * 60 = 1092, and its price lies two bytes further, at 1094.
    ASSERT_EQ(minutes.size(), 12 + 18 * count);
    EXPECT_EQ(At<float>(minutes, 12 + 18 * (count - 1) + 2), float(record.last));
    const auto bars = client.Ask(wire::ExtBarsRequest { wire::ExtBars, quote.instrument, PeriodDay, 1, 0, 10 }).value();
    ASSERT_EQ(At<std::uint16_t>(bars, 18), 10);
    // Bars begin at byte 20 and take 32 bytes each, so the tenth and newest starts at 308.
    EXPECT_EQ(At<DayRecord>(bars, 20 + 9 * 32).date, Today);

    // Subtracting 1 from the date works because it stays within the month: 20261224 becomes
    // 20261223, which is a trading day.
    const wire::ExtHistoryDetailRequest yesterday { wire::ExtTickChart, Today - 1, quote.instrument, 0, 10 };
    const auto trades = client.Ask(yesterday).value();
    EXPECT_EQ(At<std::int32_t>(trades, 18), int { At<DsQuoteExtraRecord>(body, 160).prevOpenInterest }) << "after the day's last trade";
}

// Charts call it that.
TEST(QuoteHost, TellsTheTurnoverOfHongKongsIndexesInThousandsAsTheirVolume)
{
    CHostClient client(Host().SecondPort(), wire::SecondHostLink);
    wire::ExtInstrumentRequest asked { wire::ExtSingleQuote, { 27, "HSI" } };
    const auto body = client.Ask(asked).value();
    const auto quote = At<QuoteRecord>(body, 10);
    ASSERT_GT(quote.volume, 0);
    // The amount is kept with less precision than the whole number beside it, so a millionth of
    // difference is allowed.
    EXPECT_NEAR(quote.amount / 1000.0, quote.volume, quote.volume * 1e-6);
    asked.type = wire::ExtMinutes;
    const auto minutes = client.Ask(asked).value();
    double sum = 0;
    for (size_t i = 0; i < At<std::uint16_t>(minutes, 10); ++i)
        sum += At<ShortMinuteRecord>(minutes, 12 + i * sizeof(ShortMinuteRecord)).volume;
    // The volumes of the minutes are whole numbers, and the sum in a double stays exact, so no
    // tolerance is needed.
    EXPECT_EQ(sum, quote.volume);
    // The average of the newest minute must be the one the quote shows. Since it is an average of
    // the day's levels, it also lies between low and high.
    const float average = At<ShortMinuteRecord>(minutes, minutes.size() - sizeof(ShortMinuteRecord)).average;
    EXPECT_NEAR(average, float(At<DsQuoteExtraRecord>(body, 160).averagePrice), average * 1e-5f);
    EXPECT_GT(average, float(quote.low));
    EXPECT_LT(average, float(quote.high));
    const auto bar = At<DayRecord>(client.Ask(wire::ExtBarsRequest { wire::ExtBars, asked.instrument, PeriodDay, 1, 0, 1 }).value(), 20);
    EXPECT_EQ(bar.volume, static_cast<std::uint32_t>(quote.volume));
    EXPECT_EQ(float(bar.amount), float(quote.amount));
}

// It has room for 800 prices, and indexes of the world trade at more.
TEST(QuoteHost, APriceTableOfTheExtendedMarketsHoldsAllThatWasTraded)
{
    CHostClient client(Host().SecondPort(), wire::SecondHostLink);
    for (const auto& instrument : { wire::ExtInstrument { 12, "B11" }, { 47, "IFL0" } }) {
        const auto quote = At<QuoteRecord>(client.Ask(wire::ExtInstrumentRequest { wire::ExtSingleQuote, instrument }).value(), 10);
        const auto table = client.Ask(wire::ExtInstrumentRequest { wire::ExtPriceTable, instrument }).value();
        std::int64_t traded = 0;
        // The count is at byte 10, and rows of four 32-bit numbers, 16 bytes in all, follow from
        // byte 12.
        for (size_t i = 0; i < At<std::uint16_t>(table, 10); ++i) {
            const auto [price, volume, buys, sells] = At<std::array<std::int32_t, 4>>(table, 12 + i * 16);
            traded += volume;
            if (instrument.market == 47) {
                // Prices here are in thousandths, so a step of 0.2 is 200. A price between two
                // steps would mean that neighbouring prices were merged wrongly.
                EXPECT_EQ(price % 200, 0) << "the contract moves by 0.2, its price table says " << price / 1000.0;
            }
        }
        EXPECT_EQ(traded, std::int64_t { quote.volume }) << instrument.code;
    }
}

TEST(QuoteHost, DatesEachCommentOnTheMarketByItsOwnDay)
{
    CHostClient client(Host().MainPort());
    wire::RankingListRequest asked {};
    asked.type = wire::TypeRankingList;
    const auto titles = client.Ask(asked).value();
    ASSERT_EQ(At<std::uint16_t>(titles, 2), 5);
    for (size_t i = 0; i < 5; ++i) {
        const auto title = At<TitleRecord>(titles, 4 + i * sizeof(TitleRecord));
        EXPECT_LT(title.folder, Today);
        // The folder is a date written as a number: 20261223 / 100 % 100 gives month 12, and
        // 20261223 % 100 gives day 23, so the title must begin with 12月23日.
        EXPECT_TRUE(text::Field(title.text).starts_with(text::Format("%d月%d日", title.folder / 100 % 100, title.folder % 100)));
    }
}

TEST(QuoteHost, ATitleLeadsToItsText)
{
    // Set before the client asks, as the addresses in the titles are built from it.
    const CBehaviourForNow hasTexts({ .newsSite = "http://texts/news" });
    CHostClient client(Host().MainPort());
    wire::RankingListRequest asked {};
    asked.type = wire::TypeRankingList;
    asked.b = 1;
    text::SetField(asked.code, "600000");
    // Titles begin at byte 4, so this is the second one. The address counts it as item 2, while
    // ReportsAbout below has it at index 1.
    const auto title = At<TitleRecord>(client.Ask(asked).value(), 4 + sizeof(TitleRecord));
    EXPECT_EQ(text::Field(title.address), "http://texts/news?item=2&industry=0&market=1&code=600000");
    EXPECT_TRUE(ReportsAbout(Host().Market().Board()->Day(), 1, "600000", false)[1].text.starts_with(text::Field(title.text)));
}

TEST(QuoteHost, HandsOutFilesAndNothingElse)
{
    CHostClient client(Host().MainPort());
    wire::FileInfoRequest info { wire::TypeFileInfo, "block_gn.dat" };
    const auto size = At<std::uint32_t>(client.Ask(info).value(), 0);
    // The file must be longer than one chunk, or the loop below would not show that a second one
    // follows.
    ASSERT_GT(size, wire::FileChunk);
    wire::FileChunkRequest chunk { wire::TypeFileChunk, 0, wire::FileChunk, "block_gn.dat" };
    // Each reply begins with the length of what it carries. For a file of two and a half chunks
    // the third reply must tell half a chunk.
    for (; chunk.offset < size; chunk.offset += wire::FileChunk)
        EXPECT_EQ(At<std::uint32_t>(client.Ask(chunk).value(), 0), std::min<std::uint32_t>(wire::FileChunk, size - chunk.offset));
    // A size of 0 is the answer for a name the host doesn't hand out, be it a path that leads
    // elsewhere, an unknown file or no name at all.
    for (std::string_view name : { "../../../../../etc/passwd", "..\\..\\..\\..\\etc\\passwd", "/etc/passwd", "nothing.dat", "" }) {
        text::SetField(info.name, name);
        EXPECT_EQ(At<std::uint32_t>(client.Ask(info).value(), 0), 0u) << name;
    }
    // Some names contain folders, so a slash alone must not get a name refused. More than 50 bytes
    // shows that there is some content.
    for (std::string_view name :
        { "vipdoc/sh/lday/sh600000.day", "data/day/47#IFL0.day", "zhb.zip", "jjbase.zip", "qzvhy.cfg", "infoharbor.lst" }) {
        text::SetField(info.name, name);
        EXPECT_GT(At<std::uint32_t>(client.Ask(info).value(), 0), 50u) << name;
    }
}

TEST(QuoteHost, MisbehavesOnDemand)
{
    const std::string quotes = QuotesOf("600000");
    {
        // Each behaviour has its own block, so that it is taken back before the next one is set.
        // The client connects after the behaviour is in place.
        const CBehaviourForNow refuses({ .loginRefusal = "人数已满" });
        CHostClient client(Host().MainPort());
        EXPECT_EQ(At<std::uint8_t>(client.Ask(wire::LoginRequest { wire::TypeLogin, 2, 2, "newjy", {} }).value(), 0), 1);
    }
    {
        // Replies come in pieces of three bytes, and the client must still put them together. Two
        // are answered, and the third question finds the link closed.
        const CBehaviourForNow hangsUp({ .pieceSize = 3, .closeAfter = 2 });
        CHostClient client(Host().MainPort());
        EXPECT_TRUE(client.Ask(quotes));
        EXPECT_TRUE(client.Ask(quotes));
        EXPECT_FALSE(client.Ask(quotes));
    }
    {
        const CBehaviourForNow breaksOff({ .cutType = wire::TypeQuotes });
        EXPECT_FALSE(CHostClient(Host().MainPort()).Ask(quotes));
    }
    {
        const CBehaviourForNow silent({ .silentTypes = { wire::TypeQuotes } });
        CHostClient client(Host().MainPort());
        // The question is sent, but within 200 milliseconds nothing comes back. The link itself is
        // not expected to fail.
        ASSERT_TRUE(client.Send(quotes));
        EXPECT_FALSE(client.Receive(200));
    }
    {
        const CBehaviourForNow wild({ .wildCountType = wire::TypeQuotes });
        EXPECT_EQ(At<std::uint16_t>(CHostClient(Host().MainPort()).Ask(quotes).value(), 0), 0xFFFF);
    }
    CHostClient client(Host().MainPort());
    ASSERT_TRUE(client.Ask(quotes));
    // Dropping ends the links there are, while the host goes on listening, so a new client is
    // served at once.
    Host().DropLinks();
    EXPECT_FALSE(client.Ask(quotes));
    EXPECT_TRUE(CHostClient(Host().MainPort()).Ask(quotes));
}

TEST(QuoteHost, IsChangedWhileItRuns)
{
    CHostConsole console(Host());
    // Wrong commands must be told as unknown and change nothing, since the host is asked for
    // quotes right after them.
    for (const char* wrong : { "silent", "silent x", "closed-day 1", "port 7710", "offer none", "drop all" })
        EXPECT_TRUE(console.Run(wrong).starts_with("unknown")) << wrong;
    const std::string quotes = QuotesOf("600000");
    CHostClient client(Host().MainPort());
    ASSERT_TRUE(client.Ask(quotes));
    // The status must change with a further request, which shows that it tells of the running
    // host.
    const std::string before = console.Run("status");
    EXPECT_TRUE(client.Ask(quotes));
    EXPECT_NE(console.Run("status"), before);

    // The blank before and the carriage return after the command are there on purpose, as a
    // console must cope with both.
    console.Run(" cut " + std::to_string(wire::TypeQuotes) + "\r");
    EXPECT_FALSE(client.Ask(quotes));
    console.Run("restore");
    // The first client's link was broken off by the cut, and restoring the behaviour doesn't bring
    // it back, so a new one is needed.
    CHostClient another(Host().MainPort());
    EXPECT_TRUE(another.Ask(quotes));
    console.Run("drop");
    EXPECT_FALSE(another.Ask(quotes));
}

// Whatever a client sends: the host answers or hangs up, and goes on serving others.
TEST(QuoteHost, SurvivesWhatClientsSend)
{
    // A fixed seed gives the same requests in each run, so a failure can be repeated.
    CChance chance(99);
    for (int round = 0; round < 4000; ++round) {
        // At least two bytes, as the type is copied over the first two below. The rest may be too
        // short for the type or longer than it needs.
        std::string body(2 + static_cast<size_t>(chance.Below(60)), '\0');
        for (auto& byte : body)
            byte = static_cast<char>(chance.Hits(0.5) ? chance.Next() : chance.Below(3));
        constexpr std::uint16_t types[] = { 2, 4, 5, 10, 12, 13, 15, 16, 21, 30, 702, 706, 709, 710, 711, 715, 719, 720, 1102, 1104, 1306,
            1307, 1308, 1309, 1318, 1319, 1321, 1322, 1323, 1326, 1327, 1335, 1341, 1342, 1343, 1344, 1360, 1361, 1362, 1365, 1366, 1367,
            1379, 1380, 1381, 1385, 1390, 1391, 1392, 1393, 1394, 1395, 1396, 1397, 1398, 1721, 4013, 4020, 4021, 4023, 4024, 4029, 4037,
            4043, 4044, 4045, 4051, 4080, 4093, 9200, 9203, 9204, 9205, 9210, 9211, 9212, 9215, 9216, 9217, 9218, 9222, 9224, 9225, 9226,
            9227, 9228, 9229, 9300, 9304, 9305, 9400, 9402, 9420 };
        const auto type = types[static_cast<size_t>(chance.Below(std::size(types)))];
        std::memcpy(body.data(), &type, sizeof type);
        // Asked without a socket, which makes thousands of rounds quick. Even for a request that
        // makes no sense the reply has at least one byte and stays within the limit for a body.
        const auto reply = Host().Answer(body);
        ASSERT_LE(reply.size(), wire::MaxReplyBody) << type;
        ASSERT_GE(reply.size(), 1u) << type;
    }
    for (int round = 0; round < 60; ++round) {
        CHostClient client(Host().MainPort());
        std::string noise(static_cast<size_t>(chance.Below(3000)), '\0');
        for (auto& byte : noise)
            byte = static_cast<char>(chance.Next());
        // Here the noise goes through a real link and has no valid frame. Whether all of it was
        // sent isn't checked, as the host may hang up in between.
        network::SendAll(client.Socket(), noise.data(), noise.size(), network::In(1000));
    }
    EXPECT_TRUE(CHostClient(Host().MainPort()).Ask("\x04\x00"s));
}

TEST(QuoteHost, ServesTwoHundredClientsAndStopsCleanly)
{
    // A host of its own, because it is stopped here and its links and requests are counted from
    // zero.
    CQuoteHost host({ .seed = 7, .isSmall = true, .date = Today, .second = SecondOf(14, 0) });
    ASSERT_TRUE(host.Start());
    std::vector<std::unique_ptr<CHostClient>> clients;
    for (int i = 0; i < 200; ++i)
        clients.push_back(std::make_unique<CHostClient>(i % 5 ? host.MainPort() : host.SecondPort()));
    const std::array<std::uint16_t, 10> page { wire::TypeSortedPage2, 6, 14, 0, 80, 1, 5, 0, 0, 0 };
    for (int round = 0; round < 3; ++round) {
        // All clients send before the first one reads, so 200 requests are waiting at the same
        // time. Asking one by one would not put the host under that load.
        for (auto& client : clients)
            ASSERT_TRUE(client->Send({ reinterpret_cast<const char*>(page.data()), 20 }));
        for (auto& client : clients)
            ASSERT_EQ(At<std::uint16_t>(client->Receive().value(), 0), 80);
    }
    EXPECT_EQ(host.LinkCount(), 200);
    // Three rounds of 200 clients, counted over both ports.
    EXPECT_EQ(host.RequestCount(wire::TypeSortedPage2), 600);
    host.Stop();
    EXPECT_FALSE(clients[0]->Ask(page));
    // A stopped host can be started again. The port is asked for anew below rather than kept from
    // the first start.
    ASSERT_TRUE(host.Start());
    EXPECT_TRUE(CHostClient(host.MainPort()).Ask(page));
}

// Behind a relay one zero byte comes before everything else.
TEST(QuoteHost, PassesOverTheRelaysZeroByte)
{
    for (std::uint8_t kind : { wire::MainHostLink, wire::NoticeLink }) {
        CHostClient client(Host().MainPort(), kind);
        // An empty text still has its closing zero, and the length of 1 sends just that byte,
        // ahead of the first request.
        ASSERT_TRUE(network::SendAll(client.Socket(), "", 1, network::In(1000)));
        EXPECT_TRUE(client.Ask("\x04\x00"s)) << int(kind);
    }
}
