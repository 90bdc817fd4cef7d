/*
 * Exercises the callbacks through which modules get data, send commands and put questions to the
 * program, on a made market with a small main frame. The fixture hands the frame's window to the
 * program and catches message boxes and opened addresses, so a test calls a callback and then
 * looks at its return value, the filled buffer, or what reached the frame. Commands arrive there
 * as queued messages, so the frame has to pump before its log is read. Much of the state is
 * global: the link flags, host options, stock table and refresh queue are set by one test and must
 * not leak into the next.
 */
#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/bridge/NoteUrls.h"
#include "data/bridge/OutsideModules.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkState.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/TradingTime.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/MarketReader.h"
#include "platform/ui/Ui.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

#include <cstring>

namespace
{

// The defaulted equality lets a test compare the frame's whole log with an expected list, so an
// extra message fails as surely as a missing one.
struct Sent
{
    std::uint32_t message;
    WPARAM wParam;
    LPARAM lParam;
    bool operator==(const Sent&) const = default;
};

// The main frame, as far as commands reach it.
class CFrame : public CWnd
{
public:
    // The frame reaches from 10 to 310 across, and the check of ModuleWindows counts on this width
    // of 300.
    CFrame() { Create("", "", WS_POPUP, { 10, 20, 310, 220 }, nullptr, 0); }
    // Records the few messages that the tests are about and passes everything on to the base
    // class, recorded or not.
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_MODULE_COMMAND || message == WM_COMMAND || message == WM_REFRESH_VIEWS || message == listened) {
            got.push_back({ message, wParam, lParam });
            // The list is copied while the message is being handled, so a test can still look at
            // it after the pumping. A null pointer gives an empty list.
            refreshed = g_refreshList ? *g_refreshList : IndexList();
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    // Pumps first, because posted messages reach WindowProc only then. The exchange empties the
    // log, so the next call returns just what came after this one.
    std::vector<Sent> Take()
    {
        PumpMessages();
        return std::exchange(got, {});
    }

    std::vector<Sent> got;
    // One more message to record, for a test whose message number is known only at run time. Until
    // it is set, the largest 32-bit number keeps it from matching.
    std::uint32_t listened = ~0u;
    IndexList refreshed;
};

// Copies the bytes instead of casting the pointer, since fields of these records may lie at odd
// offsets, such as the 16-bit market at byte 21.
template <typename Value>
Value At(const void* record, size_t offset)
{
    Value value;
    std::memcpy(&value, static_cast<const char*>(record) + offset, sizeof value);
    return value;
}

class ModuleCallbacks : public testing::Test
{
protected:
    void SetUp() override
    {
        g_hMainWnd = frame.m_hWnd;
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            said = text;
            return IDOK;
        };
        g_shell.open = [this](std::string_view target) { opened.emplace_back(target); };
    }
    // The shell's handlers capture the fixture, and the services may point to a queue on a test's
    // stack, so both are emptied before the next test. The link flags are not reset here: a test
    // that sets one has to clear it itself.
    void TearDown() override
    {
        g_hMainWnd = 0;
        g_shell = {};
        g_moduleServices = {};
        g_polledIndexes.clear();
        g_customCommands = {};
    }

    // The code is taken by value, so the callback gets a writable copy of its own. A null buffer
    // with a count of -1 asks for the room that a list needs. Mind the order: param comes before
    // flag here, but after it in the callback.
    static long Data(
        std::string code, int market, short type, void* buffer, short count = 1, unsigned long param = 0, unsigned char flag = 0)
    {
        return OnModuleDataRequest(code.data(), static_cast<short>(market), type, buffer, count, {}, {}, flag, param);
    }
    // Empty data goes out as a null pointer with size 0, which is how a command without data is
    // tested. The size is passed on its own because keys can hold zero bytes: the market byte of
    // Shenzhen is 0.
    static long Command(short number, std::string data = {}, short arg = 0, unsigned long param = 0, std::string code = {}, int market = 0)
    {
        return OnModuleCommand(code.data(), static_cast<short>(market), data.empty() ? nullptr : data.data(),
            static_cast<long>(data.size()), number, arg, param);
    }
    // Turns the leading digit into a byte of that value and keeps the rest as text: "1600000"
    // becomes the byte 1 and "600000", seven bytes in all. Keys follow one another without a
    // separator, so two take 14 bytes.
    static std::string Keys(std::initializer_list<const char*> keys, int times = 1) // "1600000"
    {
        std::string all;
        for (int i = 0; i < times; ++i)
            for (const std::string_view key : keys)
                all += static_cast<char>(key[0] - '0') + std::string(key.substr(1));
        return all;
    }
    // Returns the record in the table itself, so a change made through it is what the callbacks
    // see. The made market must hold this share, for the pointer isn't checked.
    static CodeRecord& Bank() { return *g_stockTable->FindCodeRecord("600000", Shanghai); }

    CMadeMarket market;
    CFrame frame;
    std::string said;
    std::vector<std::string> opened;
};

// The share and the index get the same quote, so differences in the answers come from the kind of
// instrument and not from its numbers.
TEST_F(ModuleCallbacks, PricesOfOneInstrument)
{
    QuoteRecord quote {};
    quote.last = 10.5f;
    quote.prevClose = 10;
    quote.volume = 12000;
    Bank().floatShares = 100000;
    Bank().minuteVolume = 50;
    g_stockTable->SetQuote(Shanghai, Bank().index, &quote);
    const CodeRecord* index = g_stockTable->FindCodeRecord("999999", Shanghai);
    ASSERT_TRUE(index);
    g_stockTable->SetQuote(Shanghai, index->index, &quote);

    char code[] = "600000", unknown[] = "?", indexCode[] = "999999", name[22] = {};
    int last = 0, previous = 0;
    EXPECT_EQ(GetInstrumentPrice(code, 1, name, &last, &previous), 1);
    EXPECT_EQ(std::string_view(name), text::Field(Bank().name));
    // The price travels in an int that holds the bits of a float, so it must be reinterpreted and
    // not converted.
    EXPECT_EQ(std::bit_cast<float>(last), 10.5f);
    // An unknown code still counts as answered: the code itself comes back as the name and the
    // price is 0. The previous close may be left out by passing null.
    EXPECT_EQ(GetInstrumentPrice(unknown, 1, name, &last, nullptr), 1);
    EXPECT_EQ(std::string_view(name), "?");
    EXPECT_EQ(last, 0);

    MarqueeQuote shown;
    GetMarqueeQuote(code, 1, &shown);
    // 12000 over 240 minutes is 50 a minute, and against the usual 50 that gives a ratio of 1.
    EXPECT_FLOAT_EQ(shown.volumeRatio, 12000 / 240.0f / 50) << "without a link the quote is of the whole day";
    g_bHqConnected = 1;
    GetMarqueeQuote(code, 1, &shown);
    g_bHqConnected = 0;
    // 1,200,000 over 10,000,000 gives 0.12. The ratio below uses the minutes gone by instead of
    // the whole day: 12000 / 31 is about 387, and over 50 about 7.74.
    EXPECT_FLOAT_EQ(shown.turnover, 12000 * 100 / (100000 * 100.0f));
    EXPECT_FLOAT_EQ(shown.volumeRatio, 12000 / 31.0f / 50); // in the 31st minute of the day
    // An index keeps its volume, but turnover and volume ratio are 0 for it although its quote
    // equals the share's.
    GetMarqueeQuote(indexCode, 1, &shown);
    EXPECT_EQ(shown.volume, 12000);
    EXPECT_EQ(shown.turnover, 0);
    EXPECT_EQ(shown.volumeRatio, 0);
    // The record still holds the index's 12000 from the call before, so the 0 shows that an
    // unknown code overwrites it.
    GetMarqueeQuote(unknown, 1, &shown);
    EXPECT_EQ(shown.volume, 0);
}

TEST_F(ModuleCallbacks, BlocksComeWithTheirMembers)
{
    // The first name is longer than its field in the record. No file is written for that block, so
    // it must come with zero members.
    g_userBlocks = { { .name = "一二三四五六七八九十一", .abbreviation = "LONG" }, { .name = "银行", .abbreviation = "BANK" } };
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const CodeRecord* future = g_stockTable->GetCodeRecord(g_stockTable->GetIndexFuturesCodes().at(0));
    files::CreateFolder(g_strUserPath + "blocknew");
    // Three lines, but two members: the future, written as market#code, is left out of the
    // module's list and shows only in the reader's hasOthers flag.
    files::Replace(GetBlockFileName("BANK"), text::Format("1600000\r\n%d#%s\r\n0000001\r\n", future->market, future->code));
    // Lists are fetched in two steps: the first call tells the bytes needed, here the header and
    // two items, and the second fills a buffer of that size.
    const long room = Data("", 0, ModuleUserBlocks, nullptr, -1);
    ASSERT_EQ(room, static_cast<long>(sizeof(ModuleBlockList) + 2 * sizeof(ModuleCodeItem)));
    std::vector<char> bytes(static_cast<size_t>(room));
    ASSERT_EQ(Data("", 0, ModuleUserBlocks, bytes.data()), 1);
    ModuleBlockList list;
    std::memcpy(&list, bytes.data(), sizeof list);
    EXPECT_EQ(list.count, 2);
    EXPECT_EQ(text::Field(list.names[0]), "一二三四五六七八九") << "cut at a whole character";
    EXPECT_EQ(list.memberCounts[0], 0);
    EXPECT_EQ(list.memberCounts[1], 2);
    // The members of all blocks follow the header in one run. The first block has none, so the
    // first item already belongs to the second block.
    ModuleCodeItem item;
    std::memcpy(&item, bytes.data() + sizeof list, sizeof item);
    EXPECT_EQ(std::string_view(item.code, 6), "600000");

    CMarketReader reader;
    // The reader works on the same callback as the direct calls above, so both sides of the record
    // layout are checked against each other.
    reader.Use(OnModuleDataRequest);
    const std::vector<MarketBlock> blocks = reader.GetBlocks(CMarketReader::UserBlocks);
    EXPECT_EQ(blocks.at(1).members.size(), 2u);
    EXPECT_TRUE(blocks[1].hasOthers) << "the future";
    EXPECT_FALSE(blocks[0].hasOthers);
    g_userBlocks.clear();

    bytes.resize(static_cast<size_t>(Data("", 0, ModuleCategories, nullptr, -1)));
    ASSERT_EQ(Data("", 0, ModuleCategories, bytes.data()), 1);
    std::memcpy(&list, bytes.data(), sizeof list);
    EXPECT_EQ(list.count, 19);
    EXPECT_EQ(list.memberCounts[6], list.memberCounts[0] + list.memberCounts[2]) << "A shares of both markets";
    EXPECT_EQ(Data("", 0, ModuleRegions, nullptr, -1) > static_cast<long>(sizeof list), true);
}

TEST_F(ModuleCallbacks, SignalsAndOrderFlow)
{
    files::CreateFolder(g_strUserPath + "signals\\signals_user_7");
    // The file is raw pairs of 32-bit numbers, a date and its value, so 20260106 carries 4. The
    // folder's number 7 is the param of the request.
    const std::int32_t points[] = { 20260105, 3, 20260106, 4, 20261224, 5 };
    files::Replace(g_strUserPath + "signals\\signals_user_7\\1_600000.dat", { reinterpret_cast<const char*>(points), sizeof points });
    // The third field is the number by which the text is asked for: 9 finds this line and 8 finds
    // none.
    files::Replace(g_strUserPath + "signals\\extern_user.txt", "1|600000|9|突破|2.5\r\n");
    g_configTables = std::make_unique<CConfigTables>();
    // The room asked for is 2500, however few points the file has; here there are three.
    EXPECT_EQ(Data("600000", 1, ModuleDatedSignals, nullptr, -1, 7), 2500);
    ModuleDatedValue values[3];
    // A count of 2 limits the answer to two records although the file holds three.
    ASSERT_EQ(Data("600000", 1, ModuleDatedSignals, values, 2, 7), 2);
    EXPECT_EQ(values[1].date, 20260106);
    EXPECT_EQ(values[1].value, 4);
    EXPECT_EQ(Data("600000", 1, ModuleStrategyValues, values, 2, 7), 0);

    ModuleSignalRecord signal;
    ASSERT_EQ(Data("600000", 1, ModuleSignalText, &signal, 1, 9), 1);
    EXPECT_EQ(text::Field(signal.text), "突破");
    // A signal without a text is still answered with 1, and a single blank fills the field.
    ASSERT_EQ(Data("600000", 1, ModuleSignalText, &signal, 1, 8), 1);
    EXPECT_EQ(text::Field(signal.text), " ");

    // The queue lives on this test's stack, so the global pointer to it is set back to null before
    // the test ends.
    CQuoteRefreshQueue queue;
    g_moduleServices.refreshQueue = &queue;
    g_bHqConnected = 1;
    g_HostOptions.secondCodeSet = 1; // it tells the flow
    char full[252], brief[230];
    RefreshJob job;
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const CodeRecord* future = g_stockTable->GetCodeRecord(g_stockTable->GetIndexFuturesCodes().at(0));
    Data(std::string(text::Field(future->code)), future->market, ModuleOrderFlow, full);
    EXPECT_FALSE(queue.TakeJob(job)) << "that of a future never comes, and other jobs would give way each time";
    EXPECT_EQ(Data(std::string(text::Field(future->code)), future->market, ModuleDayStats, full), 0);
    // The request is answered at once from what the table holds, and beside that it queues a job
    // to fetch the flow of this one share.
    ASSERT_EQ(Data("600000", 1, ModuleOrderFlow, full), 1);
    ASSERT_TRUE(queue.TakeJob(job)) << "no panel asks for the flow that a module shows";
    EXPECT_EQ(job.kind, RefreshFlowRecords);
    EXPECT_EQ(job.indexes, IndexList { static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(&Bank())) });
    ASSERT_EQ(Data("000001", 0, ModuleOrderFlow, full), 1);
    // Empties the queue, so that a job found after the next two requests could come only from
    // them.
    while (queue.TakeJob(job))
        ;
    Data("600000", 1, ModuleOrderFlow, full);
    Data("000001", 0, ModuleOrderFlow, full);
    EXPECT_FALSE(queue.TakeJob(job)) << "a module that shows two instruments doesn't ask at each look";
    g_moduleServices.refreshQueue = nullptr;
    g_bHqConnected = 0;

    FlowStatRecord flow {};
    // A single count is set and all others stay zero, so finding 77 at byte 108 pins down where
    // this count lies in the record.
    flow.counts[2][3][3] = 77;
    g_stockTable->SetFlowStats(Shanghai, Bank().index, nullptr, &flow);
    // The last byte of each buffer is a guard. In the short record the code takes bytes 222 to 227
    // and its closing zero byte 228, so the guard at 229 lies right behind it. The last check
    // shows that neither guard was written over.
    full[251] = brief[229] = 'x';
    ASSERT_EQ(Data("600000", 1, ModuleOrderFlow, full), 1);
    EXPECT_EQ(At<std::uint16_t>(full, 108), 77);
    EXPECT_EQ(At<std::int16_t>(full, 242), 1);
    EXPECT_EQ(std::string_view(full + 244, 6), "600000");
    ASSERT_EQ(Data("600000", 1, ModuleShortOrderFlow, brief), 1);
    EXPECT_EQ(std::string_view(brief + 222), "600000");
    // During a replay the answer is 0 and the code in the buffer is cleared, so a caller that
    // ignores the result doesn't go on showing the earlier record.
    g_moduleServices.isReplaying = [] { return true; };
    EXPECT_EQ(Data("600000", 1, ModuleShortOrderFlow, brief), 0);
    EXPECT_EQ(brief[222], 0);
    EXPECT_TRUE(full[251] == 'x' && brief[229] == 'x');
    // The fixture doesn't release these tables, so the test that made them does.
    g_configTables.reset();
}

// Walks over the edges of the day's phases, a minute before and a minute after each change where
// it matters.
TEST_F(ModuleCallbacks, TheMarketsHoursTellWhetherDealsAreMade)
{
    g_HostOptions.isClockKnown = 1;
    const auto phaseAt = [](int hour, int minute) {
        // The clock stands at second 59, so 9:24 is tested as 9:24:59 and must still count as
        // before the opening. The sum is made in 64 bits because seconds since 1970 times 1000
        // don't fit into 32.
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + hour * 3600 + minute * 60 + 59) * 1000);
        ModuleProgramState state;
        Data("600000", 1, ModuleProgram, &state);
        return state.phase;
    };
    for (const auto& [hour, minute, phase] :
        { std::tuple(9, 24, MarketRests), { 9, 25, MarketOpened }, { 9, 29, MarketRests }, { 9, 30, MarketDeals }, { 11, 29, MarketDeals },
            { 11, 30, MarketRests }, { 13, 0, MarketDeals }, { 14, 59, MarketDeals }, { 15, 0, MarketClosing }, { 15, 1, MarketClosed } })
        EXPECT_EQ(phaseAt(hour, minute), phase) << hour << ":" << minute;
    // The host's word on a closed day outweighs the hours: 10:00 would otherwise be a time of
    // deals.
    g_HostOptions.closedDay = 1;
    EXPECT_EQ(phaseAt(10, 0), MarketClosed);
    // The options are global; a closed day left in them would change the answers in later tests.
    g_HostOptions = {};
}

// The text has three forms: date and minute while the market is on, the date alone once the day is
// over, and an offline label when there is no link to the host.
TEST_F(ModuleCallbacks, AQuoteIsOfNowOrOfTheWholeDayAndWithoutItsHostOfAnyMinute)
{
    const auto timeAt = [](int hour, int minute = 0) {
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + hour * 3600 + minute * 60) * 1000);
        char time[ModuleQuoteTimeSize] = {};
        EXPECT_EQ(Data("600000", 1, ModuleQuoteTime, time), 1);
        return std::string(text::Field(time));
    };
    const std::string date = FormatDateSep(MadeMarketDate, '-'), day = "行情日期:" + date, moment = "行情时间:" + date;
    g_bHqConnected = 1;
    // Hour 32 is eight in the morning of the next day, before trading starts, so the quote is
    // still that of the whole day before.
    for (const auto& [hour, time] : { std::pair(9, moment + " 09:00"), { 10, moment + " 10:00" }, { 16, day }, { 24 + 8, day } })
        EXPECT_EQ(timeAt(hour), time) << hour;
    EXPECT_EQ(timeAt(14, 59), moment + " 14:59");
    g_bHqConnected = 0;
    // The same hour as above gave the date as a whole day; without the link the label changes and
    // the date stays.
    EXPECT_EQ(timeAt(16), "脱机行情:" + date);
}

// From 21:00 to 2:30 and from 9:00 to 15:00, as gold does.
TEST_F(ModuleCallbacks, TheDayOfAMarketThatTradesAtNightBeganOnTheEveningBefore)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const int slot = g_stockTable->FindDsRecord(30, "CUL8")->timeSlot;
    // The table gives out its hours as const. The cast lets the test write its own sessions
    // straight into the loaded table, for every instrument that uses this slot.
    auto& hours = const_cast<DsTimeRecord&>(*g_stockTable->GetDsTimeRecord(slot));
    // Minutes from the midnight before the evening session, running on past 1440. So 1260 is
    // 21:00, 1590 is 2:30 in the night, 1980 is 9:00 and 2340 is 15:00 of the following day.
    constexpr std::int16_t open[] = { 1260, 1980, 2070, 2250 }, close[] = { 1590, 2055, 2130, 2340 };
    std::memcpy(hours.open, open, sizeof open);
    std::memcpy(hours.close, close, sizeof close);
    const int before = PrevWorkdayDate(MadeMarketDate);
    // The day is the return value itself, so no buffer is needed, and 0 means that it isn't known.
    const auto dayOf = [](const char* code, short market) { return Data(code, market, ModuleMarketDay, nullptr); };
    EXPECT_EQ(dayOf("600000", 1), 0) << "no host has told it";
    g_HostOptions.isClockKnown = 1;
    // At 1:00 and 10:00 the night market is still in the day that began on the evening before.
    // From 16:00 on it has moved to the made date, while the other two markets have that date at
    // all four hours.
    for (const auto& [hour, day] : { std::pair(1, before), { 10, before }, { 16, MadeMarketDate }, { 22, MadeMarketDate } }) {
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + hour * 3600) * 1000);
        EXPECT_EQ(dayOf("CUL8", 30), day) << hour;
        EXPECT_EQ(dayOf("IFL0", 47), MadeMarketDate) << hour;
        EXPECT_EQ(dayOf("600000", 1), MadeMarketDate) << hour;
    }
    // Counted from the made date, these are Saturday 16:00, Sunday 20:00 and Monday 10:00. No new
    // session has begun in between, so the day must not move on.
    for (const int hour : { 24 + 16, 2 * 24 + 20, 3 * 24 + 10 }) {
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + hour * 3600) * 1000);
        EXPECT_EQ(dayOf("CUL8", 30), MadeMarketDate) << "over the weekend and on Monday still Friday's " << hour;
    }
    g_stockTable = std::make_unique<CStockTable>();
    EXPECT_EQ(dayOf("CUL8", 30), 0) << "a login tells the time before it brings the tables: an order of the night must not end";
    g_HostOptions = {};
}

TEST_F(ModuleCallbacks, EachInstrumentIsFedByItsOwnHostAndOfflineAllAre)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    // The first row has only the main link, which feeds the share; the second has only the other
    // link, which feeds the future. In the third there is no link, but being offline counts both
    // as fed.
    for (const auto& [main, second, isOffline] : { std::tuple(1, 0, false), { 0, 1, false }, { 0, 0, true } }) {
        g_bHqConnected = main, g_bDsConnected = second;
        g_state.isOffline = isOffline;
        ForgetFreshQuotes();
        EXPECT_EQ(Data("600000", 1, ModuleIsFed, nullptr), isOffline) << "the quote is from before the break";
        // A link alone isn't enough: an instrument counts as fed only after a fresh quote has been
        // noted since the marks were forgotten.
        NoteFreshQuote(&Bank());
        NoteFreshQuote(g_stockTable->FindDsRecord(47, "IFL0"));
        EXPECT_EQ(Data("600000", 1, ModuleIsFed, nullptr), main || isOffline);
        EXPECT_EQ(Data("IFL0", 47, ModuleIsFed, nullptr), second || isOffline);
    }
    g_bHqConnected = g_bDsConnected = 0;
}

TEST_F(ModuleCallbacks, TheProgramTellsItsState)
{
    ModuleProgramState state;
    ASSERT_EQ(Data("600000", 1, ModuleProgram, &state), 1);
    EXPECT_EQ(state.tradingDate, MadeMarketDate);
    EXPECT_EQ(state.isDataLocal, 0);
    EXPECT_EQ(state.isTradeTime, 1);
    EXPECT_EQ(text::Field(state.loginKind), "qzv");
    // With another trading date than that of the loaded data, the same request now reports the
    // data as local.
    g_state.tradingDate = 20261224;
    Data("600000", 1, ModuleProgram, &state);
    EXPECT_EQ(state.isDataLocal, 1);
    // The right is read at each request, so a change shows in the next answer.
    for (const int right : { 1, 0 }) {
        g_UserRights.hongKong = right;
        Data("600000", 1, ModuleProgram, &state);
        EXPECT_EQ(state.hasHongKongWarrants, right);
    }

    std::int32_t places[8] = {};
    ASSERT_EQ(Data("", 0, ModuleWindows, places), 1);
    // Element 0 is the frame's left edge and element 2 its right one: 310 - 10 = 300.
    EXPECT_EQ(places[2] - places[0], 300);
    EXPECT_EQ(places[4], 0);
    char cursor[57];
    EXPECT_EQ(Data("", 0, ModuleCursor, cursor), 0);
    EXPECT_EQ(Data("", 0, ModuleActiveInstrument, nullptr), -1);
    EXPECT_EQ(Data("", 0, ModuleSignOnText, cursor, sizeof cursor), 0) << "nobody is signed in to trade";

    ModuleProfileRecord profile;
    // Without staff shares the field carries net profit over total shares instead, here 50 / 100 =
    // 0.5.
    Bank().industry = 1;
    Bank().finance.staffShares = 0;
    Bank().finance.netProfit = 50;
    Bank().finance.totalShares = 100;
    ASSERT_EQ(Data("600000", 1, ModuleProfile, &profile), 1);
    EXPECT_EQ(text::Field(profile.industryName), "金融行业");
    EXPECT_EQ(profile.color, -1);
    EXPECT_FLOAT_EQ(profile.staffShares, 0.5f);
    // The 9 is a mark: an unknown code is answered with -1 and the record stays as the caller left
    // it.
    profile.market = 9;
    EXPECT_EQ(Data("?", 1, ModuleProfile, &profile), -1);
    EXPECT_EQ(profile.market, 9);

    g_stockTable = std::make_unique<CStockTable>(); // as before the login
    // Requests that don't depend on an instrument must work with an empty table. The quote needs
    // one, and 99 is no known type, so both give -1.
    const struct
    {
        short type;
        long answer;
    } without[] = { { ModuleProgram, 1 }, { ModuleAccount, 1 }, { ModuleTicket, 1 }, { ModuleReserved, 1 }, { ModuleWindows, 1 },
        { ModuleAllCodes, 1 }, { ModuleQuote, -1 }, { 99, -1 } };
    std::vector<char> buffer(4096);
    for (const auto& one : without)
        EXPECT_EQ(Data("600000", 1, one.type, buffer.data()), one.answer) << one.type;
}

TEST_F(ModuleCallbacks, SpreadsNameWhatTheTableKnows)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    ArbitrageSet set;
    const int count = LoadArbitragePair(set, 5);
    EXPECT_EQ(count, set.count);
    EXPECT_EQ(set.isIndex[count - 1], 1);
    EXPECT_EQ(LoadArbitragePair(set, 0), 0);
    // Three legs as a user may set them: a share with its market, a code that the table can't
    // find, and a future in small letters.
    ini::SetInt(g_strUserPath + "user.ini", "TL", "TLCType", 1);
    ini::SetInt(g_strUserPath + "user.ini", "TL", "setcode1", 1);
    ini::SetText(g_strUserPath + "user.ini", "Other", "code1", "600000");
    ini::SetText(g_strUserPath + "user.ini", "Other", "code2", "IF9901");
    ini::SetInt(g_strUserPath + "user.ini", "TL", "setcode3", 47);
    ini::SetText(g_strUserPath + "user.ini", "Other", "code3", "ifl0"); // as a user types it
    g_state.hasSpreadTrading = 1;
    ReadUserSettings();
    // Four legs come back although one code is unknown: it keeps its place as "N/A", so the others
    // don't move up, and "ifl0" is found as IFL0.
    EXPECT_EQ(LoadArbitragePair(set, 2), 4);
    g_settings = {};
    EXPECT_EQ(text::Field(set.codes[0]), "600000");
    EXPECT_EQ(text::Field(set.codes[1]), "N/A");
    EXPECT_EQ(text::Field(set.codes[2]), "IFL0");
}

// Catches the request on its way to the trade module and checks the steps, multiplier and prices
// of both legs.
TEST_F(ModuleCallbacks, ASpreadIsOrderedInTheStepsOfItsContracts)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    g_shell.isTradeLoggedIn = [] { return true; };
    // Static, because the handler below has to turn into a plain function pointer and therefore
    // can't capture anything.
    static TradeSpreadRequest asked;
    const auto before = std::exchange(TC_DoPellamGN, [](int, const void* request, int size, void*, int*, int) {
        std::memcpy(&asked, request, std::min(static_cast<size_t>(size), sizeof asked));
        return 1;
    });
    std::string message;
    const CodeRecord* near = g_stockTable->GetCodeRecord(g_stockTable->GetIndexFuturesCodes().at(0));
    PlaceArbitrageOrder(near, 3520.6F, g_stockTable->FindCodeRecord("000300", 1), 3500.17F, message);
    // The real entry and the shell are put back before the first ASSERT, which would leave the
    // test at once on failure.
    TC_DoPellamGN = before;
    g_shell = {};
    // The unary plus passes a value, so that the check doesn't bind a reference to a field inside
    // the record.
    ASSERT_EQ(+asked.legCount, 2);
    EXPECT_EQ(+asked.legs[0].priceStep, 0.2); // prices have one decimal
    EXPECT_EQ(+asked.legs[0].multiplier, 300);
    EXPECT_EQ(+asked.legs[1].priceStep, 0.01);
    // As a float 3520.6 is about 3520.6001, so this exact comparison holds only if the price is
    // rounded to its decimals on the way into the request.
    EXPECT_EQ(+asked.legs[0].price, 3520.6);
    EXPECT_EQ(+asked.legs[1].price, 3500.17);
}

TEST_F(ModuleCallbacks, CommandsReachTheFrame)
{
    // A number without a meaning of its own goes on to the frame as it is, with the param as
    // lParam.
    EXPECT_EQ(Command(99, {}, 0, 7), 1);
    EXPECT_EQ(frame.Take(), (std::vector<Sent> { { WM_MODULE_COMMAND, 99, 7 } }));
    // Without keys the command is refused and nothing is posted: the log read below holds one
    // message, from the next call.
    EXPECT_EQ(Command(ModuleShowList), 0);
    EXPECT_EQ(Command(ModuleShowList, Keys({ "1600000" }, 9000)), 1);
    // 9000 keys are cut to 8000. The message carries this count in the upper 16 bits of wParam and
    // 14 in the lower, and lParam points into the global list, which must therefore stay unchanged
    // until the frame has read it.
    EXPECT_EQ(g_moduleIndexes.size(), 8000u);
    EXPECT_EQ(
        frame.Take(), (std::vector<Sent> { { WM_MODULE_COMMAND, 8000u << 16 | 14, reinterpret_cast<LPARAM>(g_moduleIndexes.data()) } }));
    Command(38);
    EXPECT_EQ(frame.Take(), (std::vector<Sent> { { WM_COMMAND, CommandMiniPage, 0 } }));
    // The unknown code is skipped and the known one still refreshed. If none is known, as in the
    // next call, no message is sent.
    Command(50, Keys({ "1600000", "1?????" }));
    EXPECT_EQ(frame.Take(), (std::vector<Sent> { { WM_COMMAND, CommandRefreshQuotes, 0 } }));
    EXPECT_EQ(frame.refreshed.size(), 1u);
    Command(50, Keys({ "1?????" }));
    EXPECT_TRUE(frame.Take().empty());

    // The same share 300 times gives 300 entries: duplicates are kept.
    EXPECT_EQ(Command(39, Keys({ "1600000" }, 300)), 1);
    EXPECT_EQ(g_polledIndexes.size(), 300u) << "all that somebody holds";
    // A key of market 47, which gives no index here. The command answers 0 and empties the list
    // rather than leaving the former 300 in place.
    const std::string extended = static_cast<char>(47) + std::string("IF2612");
    EXPECT_EQ(Command(39, extended), 0);
    EXPECT_TRUE(g_polledIndexes.empty());
}

TEST_F(ModuleCallbacks, QuotesToDealAtComeInTheirTurnHoweverOftenTheyAreAskedFor)
{
    CQuoteRefreshQueue queue;
    g_moduleServices.refreshQueue = &queue;
    g_bHqConnected = 1;
    // Plain numbers serve as window handles here; the test only compares them with the targets of
    // the jobs.
    const HWND client = 77, list = 78;
    Command(ModuleQueueQuotes, Keys({ "1600000" }), ModuleOwnWindow, client);
    const std::int16_t any = 0;
    for (const ReplaceMode mode : { WaitsItsTurn, GivesWay })
        queue.AddJob(list, 1, 0, 0, RefreshQuotes, { &any, 1 }, mode);
    // The second request of the client takes over the place of its first, ahead of both jobs of
    // the list, so asking again doesn't send it to the back. Three jobs are left in all.
    Command(ModuleQueueQuotes, Keys({ "1600000", "1580001" }), ModuleOwnWindow, client);
    RefreshJob job;
    ASSERT_TRUE(queue.TakeJob(job));
    EXPECT_EQ(job.target, client);
    EXPECT_EQ(job.indexes.size(), 3u) << "those that were wanted last, and the share on whose price a warrant's limits depend";
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(queue.TakeJob(job) && job.target == list);
    EXPECT_FALSE(queue.TakeJob(job));
    g_bHqConnected = 0;
}

TEST_F(ModuleCallbacks, OneEditionTellsItsClientOfTheFrame)
{
    // The number of a registered message is given at run time, so the frame must be told of it
    // before the broadcast.
    frame.listened = RegisterWindowMessage("ZMRBCLIENT");
    BroadcastZmrbClientMessage(FrameMoved);
    EXPECT_TRUE(frame.Take().empty());
    g_editionCode = 2;
    BroadcastZmrbClientMessage(FrameMoved);
    // The edition is put back before the check. The message is already queued by then, so Take
    // still finds it.
    g_editionCode = 0;
    EXPECT_EQ(frame.Take(), (std::vector<Sent> { { frame.listened, 4, 0 } }));
}

TEST_F(ModuleCallbacks, FavouritesAndBlocksAreWatched)
{
    files::CreateFolder(g_strUserPath + "blocknew");
    LoadUserBlocks();
    // 31 answers 0 for a share that isn't in a block yet and 1 for an unknown code. After 32 has
    // added the share, the answer for it is 1 as well.
    EXPECT_EQ(Command(31, {}, 0, 0, "600000", 1), 0);
    EXPECT_EQ(Command(31, {}, 0, 0, "?", 1), 1);
    Command(32, {}, 0, 0, "600000", -1); // a module that doesn't know the market
    // Loads the blocks afresh, so the answer below rests on what 32 has stored.
    LoadUserBlocks();
    EXPECT_EQ(Command(31, {}, 0, 0, "600000", 1), 1);
    // Each of the three flags starts raised and is lowered by asking, independently of the others,
    // so a watcher hears of a change once.
    for (const short flag : { 0, 1, 2 }) {
        EXPECT_EQ(Command(21, {}, flag), 1);
        EXPECT_EQ(Command(21, {}, flag), 0);
    }
    g_state.RaiseBlockChange();
    // Flag 3 is raised with the others but isn't given out by this command: the answer is 0 and
    // the flag stays up.
    EXPECT_EQ(Command(21, {}, 3), 0);
    EXPECT_EQ(g_state.blockChangeFlags[3], 1);
}

// Goes through the ways a link can take: to the desktop, into a page, into a window of its own, or
// nowhere.
TEST_F(ModuleCallbacks, LinksOpenWhereTheyMay)
{
    using Link = std::tuple<std::string, int, Origin>;
    std::vector<Link> links;
    const auto take = [&links](std::string_view link, int mode, Origin origin) { links.emplace_back(link, mode, origin); };
    Command(15, "https://host.test/");
    Command(15, "file:///etc/passwd");
    EXPECT_EQ(opened, (std::vector<std::string> { "https://host.test/" })) << "without a page of its own only the web, through the desktop";

    bool isFull = true;
    g_shell.openLink = take;
    g_moduleServices.isAssistBarFull = [&isFull] { return isFull; };
    // The bar is full during all three requests. A plain link is refused with a message, one to a
    // breed_ page opens in the page even with its scheme in capitals, and mode 2 opens a window.
    Command(15, "http://host.test/");
    EXPECT_EQ(said, "独立交易方式和交易全屏状态下,不能使用此功能");
    EXPECT_TRUE(links.empty());
    Command(15, "HTTP://Q.test/breed_600000");
    // The param carries the origin of the link; the 0 of the call before arrives as Origin::Own.
    Command(15, "http://host.test/", 2, static_cast<unsigned long>(Origin::Outside));
    EXPECT_EQ(links,
        (std::vector<Link> {
            { "HTTP://Q.test/breed_600000", LinkInPage, Origin::Own }, { "http://host.test/", LinkInWindow, Origin::Outside } }));
    EXPECT_EQ(Command(35), 1);

    std::pair<std::string, std::string> help;
    g_moduleServices.showHelp = [&help](std::string_view entry, std::string_view title) {
        help = { std::string(entry), std::string(title) };
    };
    EXPECT_EQ(Command(53), 0);
    // The first real bar parts the entry from the title, and later bars stay in the title.
    Command(53, "東|标题|x"); // the second byte of the first character is a bar
    EXPECT_EQ(help, (std::pair<std::string, std::string> { "東", "标题|x" }));
}

TEST_F(ModuleCallbacks, QuestionsAreAnsweredInTheirRecords)
{
    int length = 0;
    char answer[278];
    // Filled with a mark, so that the 64 zero bytes checked below must have been written by the
    // query, even though it fails for want of a wizard.
    std::memset(answer, 'x', sizeof answer);
    KeyWizardCall call { .x = 5, .hasFirst = 1, .first = 'p' };
    EXPECT_EQ(OnModuleQuery(11, &call, sizeof call, answer, length, 0), 0);
    EXPECT_EQ(length, 64);
    EXPECT_EQ(std::string_view(answer, 64), std::string_view(std::string(64, '\0')));
    g_moduleServices.runKeyWizard = [](const KeyWizardCall& how) { return how.first == 'p' && how.x == 5 ? &Bank() : nullptr; };
    EXPECT_EQ(OnModuleQuery(11, &call, sizeof call, answer, length, 0), 1);
    EXPECT_EQ(std::string_view(answer), "600000");
    EXPECT_EQ(At<std::int16_t>(answer, 21), 1);

    // The record is 23 bytes of text followed by a 32-bit number of wanted matches, 27 bytes in
    // all.
    char typed[27] = "PFYH";
    const std::int32_t wanted = 20000;
    std::memcpy(typed + 23, &wanted, sizeof wanted);
    g_moduleServices.matchKeyWizard = [](std::string_view text, int, int) { return IndexList(text == "PFYH" ? 3 : 0, 5); };
    EXPECT_EQ(OnModuleQuery(20, typed, sizeof typed, answer, length, 0), 1);
    // The limit is written back into the caller's own record: 20000 wanted become 8000. The answer
    // starts with the number found, and the 16-bit indexes begin at byte 8.
    EXPECT_EQ(At<std::int32_t>(typed, 23), 8000);
    EXPECT_EQ(At<std::int32_t>(answer, 0), 3);
    EXPECT_EQ(At<std::int16_t>(answer, 8), 5);

    // The blanks around the name must not keep it from being recognised, and this query needs no
    // answer buffer.
    char function[] = " QSRight | a | b ";
    EXPECT_EQ(OnModuleQuery(13, function, sizeof function, nullptr, length, 0), 1);
    EXPECT_EQ(OnModuleQuery(99, nullptr, 0, nullptr, length, 0), 0);
}

TEST_F(ModuleCallbacks, NotesGiveAddressesThatOpenInTheBrowser)
{
    files::CreateFolder(g_strUserPath + "hq_cache");
    const std::string longText(300, 'a');
    // Holds the cases in one file: a year mark that occurs twice, a path that is no web address,
    // and a text of 300 characters, of which 255 are kept.
    files::Replace(g_strUserPath + "hq_cache\\neednote.dat",
        "[URL]\r\nZDLogoPopURL=http://logo.test/\r\nHKJyTimeURL=http://host.test/#ShortYear#/t#ShortYear#.htm\r\nHKCenterURL=/bin/sh\r\n[F10]\r\nADSTR1="
            + longText + "\r\n");
    ReadNoteUrls();
    EXPECT_EQ(g_noteUrls.advertisements[0].size(), 255u);
    // Both year marks become 26, which gives /26/t26.htm. The path in HKCenterURL and the entry
    // that the file lacks are refused and never reach the shell.
    EXPECT_TRUE(OpenNoteUrl(g_noteUrls.tradingTimes));
    EXPECT_FALSE(OpenNoteUrl(g_noteUrls.center));
    EXPECT_FALSE(OpenNoteUrl(g_noteUrls.companyPage));
    EXPECT_EQ(opened, (std::vector<std::string> { "http://host.test/26/t26.htm" }));
    // Reading for the login window clears the other addresses and takes no logo from the user's
    // cache. After the file has moved to the program's folder, the same call finds the logo.
    ReadLogoUrl();
    EXPECT_EQ(g_noteUrls.logo, "") << "a host's link would stay in the login window at all others";
    EXPECT_EQ(g_noteUrls.advertisements[0], "");
    files::Move(g_strUserPath + "hq_cache\\neednote.dat", g_strHomePath + "neednote.dat");
    ReadLogoUrl();
    EXPECT_EQ(g_noteUrls.logo, "http://logo.test/");
}

} // namespace
