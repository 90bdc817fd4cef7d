/*
 * Runs the paper trading client the way its host does: through the TC_ functions that take a
 * login, show order forms, answer queries with arrays of records and build the trade window, and
 * in places through g_paperClient itself. A test logs in, places orders, then moves the clock, the
 * date or the quote and lets Match, OnClock or TakeQuotes act on that. Forms and questions are
 * modal, so the robot's answer is queued before the call that opens them. Much of the state lives
 * in globals that outlive a test, hence the resets at the ends.
 */
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/OutsideModules.h"
#include "data/bridge/TradeQueries.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/ModuleRequests.h"
#include "modules/api/TradeRecords.h"
#include "modules/tradecore/PaperClient.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/ui/Ui.h"
#include "platform/ui/Robot.h"
#include "tests/data/store/SmallMarket.h"
#include "tests/MadeMarket.h"
#include "tests/MorningClock.h"

#include <gtest/gtest.h>

namespace
{

constexpr int PaperBuySide = 0;

// Starts the module on a made market for each test, with nobody logged in. The members are
// destroyed after TearDown, so the market is there for as long as the module runs.
class TradeClient : public testing::Test
{
protected:
    void SetUp() override
    {
        ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "PaperTrade", 1);
        Start();
        bank = g_stockTable->FindCodeRecord("600000", Shanghai);
        ASSERT_TRUE(bank);
        // With the previous close of 10 that SetQuote puts in, a buy at the market deals at the
        // ask of 10.01, and the limits of ten percent lie at 9 and 11.
        SetQuote(10, 9.99f, 10.01f);
        g_bHqConnected = 1;
    }
    void TearDown() override
    {
        g_bHqConnected = 0;
        UnloadTradeClientModule();
        g_completeTradeAccounts = {};
    }

    // A failed ASSERT_EQ leaves only this function, so the caller goes on after it, though the
    // test counts as failed.
    static void Start()
    {
        char broker[256] = {};
        ASSERT_EQ(
            InitTradeClientModule(broker, g_strHomePath.c_str(), g_strUserPath.c_str(), (g_strHomePath + "Revazez.dll").c_str(), ""), 1);
    }

    // Replaces the whole quote: fields not given here become zero, and the previous close stays
    // 10, so the price limits don't move with last. Needs bank to be found already.
    void SetQuote(float last, float bid, float ask)
    {
        QuoteRecord quote {};
        quote.prevClose = 10;
        quote.last = last;
        quote.bid[0] = bid;
        quote.ask[0] = ask;
        g_stockTable->SetQuote(Shanghai, bank->index, &quote);
    }

    // The first time the client asks whether to open the account.
    int LogIn(std::string_view password, int key = 0)
    {
        // The record is encrypted as a whole and in place, so its fields have to be filled before.
        // With a key of 0 no key press is queued, which suits a login that asks nothing, such as
        // one to an existing account.
        TradeLoginRecord record {};
        text::SetField(record.account, "880012345");
        text::SetField(record.password, password);
        constexpr std::string_view cipher = "pwb_rkmo_fnhv_%&!";
        CBlowfish(cipher.data(), static_cast<std::int16_t>(cipher.size())).Encrypt(&record, sizeof record);
        if (key)
            robot.Later([this, key] { robot.Key(key); });
        return TC_Login(0, 1, &record, 0);
    }

    // length goes in as the bytes there is room for and comes back as the bytes filled; the vector
    // is then cut to that many whole records. A refused request gives an empty vector, the same as
    // an answer without records.
    template <typename Record>
    std::vector<Record> Ask(int request, const TradeQueryRecord& query = {}, size_t room = 100)
    {
        std::vector<Record> records(room);
        int length = static_cast<int>(room * sizeof(Record));
        if (!TC_DoPellamGN(request, &query, sizeof query, records.data(), &length, 0))
            length = 0;
        records.resize(static_cast<size_t>(length) / sizeof(Record));
        return records;
    }

    // Through the order form, as the charts open it.
    void Order(int action, const char* price, const char* quantity, bool isTaken = true)
    {
        // Runs once the form is open. An accepted order closes the form at Return; a refused one
        // leaves it standing, and without the Escape TC_DoPellamJy wouldn't return.
        robot.Later([=, this] {
            robot.Type(quantity);
            robot.Key(VK_RETURN);
            if (!isTaken)
                robot.Key(VK_ESCAPE);
        });
        TC_DoPellamJy(action, -1, Shanghai, "600000", "", price, quantity, 0);
    }

    CMadeMarket market;
    CRobot robot;
    CodeRecord* bank = nullptr;
};

TEST_F(TradeClient, LoginLeavesTheRightsThatTheAddinFetchedUnderTheInstallationsKey)
{
    // The key file is chosen before the login, so that storing the rights and reading them back
    // both use its key.
    ini::SetText(g_strHomePath + "keys.ini", "Keys", "AccountCache", "another key");
    SetKeyFile(g_strHomePath + "keys.ini");
    ASSERT_EQ(LogIn("geheim", VK_RETURN), 1);
    TakeTradeSwitches();
    ZxCacheRecord rights[5];
    EXPECT_EQ(LoadZxCacheAccounts(rights), 3);
    EXPECT_TRUE(rights[2].column == 3 && rights[2].isAllowed == 1);
    SetKeyFile("");
}

TEST_F(TradeClient, IsOffUnlessTheConfigurationTurnsItOn)
{
    // First with paper trading on, as SetUp left it. The module is then unloaded and started again
    // around the change of the setting, and the same call finds no kinds.
    LoadAccountKinds(false);
    EXPECT_EQ(g_tradeAccounts.kinds.size(), 2u);
    UnloadTradeClientModule();
    g_completeTradeAccounts = {};
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "PaperTrade", 0);
    Start();
    LoadAccountKinds(false);
    EXPECT_TRUE(g_tradeAccounts.kinds.empty()) << "the login offers quotes alone";
    EXPECT_FALSE(LogIn("secret"));
    // Bit 0 of the status tells whether somebody is logged in. Both pointers may be null when only
    // that is wanted.
    EXPECT_FALSE(TC_GetJyStatus(nullptr, nullptr, 0) & 1);
}

TEST_F(TradeClient, AnAccountIsOpenedAskedForAndGuarded)
{
    char why[1024] = {};
    EXPECT_FALSE(LogIn("secret", VK_ESCAPE));
    TC_GetLoginRet(why);
    EXPECT_EQ(std::string_view(why), "没有这个模拟交易帐号!");
    EXPECT_TRUE(LogIn("secret", VK_RETURN));
    char status[255] = {};
    EXPECT_TRUE(TC_GetJyStatus(status, nullptr, 0) & 1);
    EXPECT_EQ(std::string_view(status), "模拟交易");
    // No key is queued: the account exists, so a wrong password is refused without a question. The
    // failure also ends the session that was open, and a query after it brings nothing.
    EXPECT_FALSE(LogIn("other"));
    EXPECT_FALSE(TC_GetJyStatus(nullptr, nullptr, 0) & 1);
    EXPECT_TRUE(Ask<TradeOrderRecord>(TradeOrders).empty());
}

TEST_F(TradeClient, OrdersDealsAndHoldingsComeInTheirRecords)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    Order(BuyAction, "", "300");             // at the market's price
    Order(BuyAction, "9.50", "500");         // waits
    Order(BuyAction, "9.50", "50", false);   // no whole lot
    Order(BuyAction, "12.00", "100", false); // above the limit

    const auto orders = Ask<TradeOrderRecord>(TradeOrders);
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_EQ(text::Field(orders[0].code), "600000");
    EXPECT_FLOAT_EQ(orders[0].price, 10.01f);
    EXPECT_EQ(orders[1].quantity, 500);
    auto deals = Ask<TradeOrderRecord>(TradeOrderDeals);
    ASSERT_EQ(deals.size(), 1u);
    EXPECT_EQ(std::memcmp(&deals[0], &orders[0], offsetof(TradeOrderRecord, market)), 0) << "the four texts name the order";
    EXPECT_EQ(deals[0].dealt, 300);
    EXPECT_FLOAT_EQ(deals[0].dealPrice, 10.01f);
    const auto positions = Ask<TradePositionRecord>(TradePositions);
    ASSERT_EQ(positions.size(), 1u);
    EXPECT_EQ(positions[0].quantity, 300);
    EXPECT_EQ(positions[0].available, 0) << "bought today";
    TakeTradeSwitches();
    ASSERT_EQ(GetCachedHoldings().size(), 1u) << "for the list of held instruments and the reports on them";
    EXPECT_EQ(GetCachedHoldings()[0].code, "600000");
    // 300 shares at 10.01 cost 3003, with no fee. The 500 that wait at 9.50 aren't taken off the
    // balance, or it would be 4750 lower.
    EXPECT_DOUBLE_EQ(Ask<TradeAccountRecord>(TradeAccounts)[0].balance, 1'000'000 - 3003);
    // Both ends of the range count: a range of one day finds that day's deal, and one that ends
    // the day before finds nothing.
    EXPECT_EQ(Ask<TradeDealRecord>(TradeDeals, { .firstDate = MadeMarketDate, .lastDate = MadeMarketDate }).size(), 1u);
    EXPECT_TRUE(Ask<TradeDealRecord>(TradeDeals, { .firstDate = 20260101, .lastDate = MadeMarketDate - 1 }).empty());
    EXPECT_TRUE(Ask<TradeOrderRecord>(TradeOrders, { .market = Shenzhen, .code = "000001" }).empty());
    EXPECT_EQ(Ask<TradeOrderRecord>(TradeOrders, {}, 1).size(), 1u) << "no more than there is room for";

    TradeCancelItem items[2] = {};
    for (size_t i = 0; i < 2; ++i)
        text::SetField(items[i].number, text::Field(orders[i].number));
    TradeCancelCounts counts {};
    int length = sizeof counts;
    ASSERT_TRUE(TC_DoPellamGN(TradeCancelMany, items, sizeof items, &counts, &length, 0));
    EXPECT_EQ(counts.submitted, 2);
    EXPECT_EQ(counts.succeeded, 1) << "a deal can't be withdrawn";
    // The withdrawal shows as a second row with a negative quantity, so the sign tells it from a
    // deal.
    deals = Ask<TradeOrderRecord>(TradeOrderDeals);
    ASSERT_EQ(deals.size(), 2u);
    EXPECT_EQ(deals[1].dealt, -500);
}

TEST_F(TradeClient, NothingIsOrderedAfterTheClose)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    g_HostOptions.isClockKnown = 1;
    // Seconds after 15:00. The refusal has to come at 15:00:30 already and still at 15:05.
    for (const int later : { 30, 300 }) {
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + 15 * 3600 + later) * 1000);
        EXPECT_EQ(g_paperClient.Place(*g_paperClient.GetTerms("600000"), PaperBuy, 10.01, 100), "已经收市,今天不能再委托!");
    }
    EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
    g_HostOptions.isClockKnown = 0;
}

// A preset order is checked against them.
TEST_F(TradeClient, AfterTheCloseAWarrantsLimitsFollowFromTheCloseOfItsShare)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    CodeRecord* warrant = g_stockTable->FindCodeRecord("580001", Shanghai);
    ASSERT_TRUE(warrant);
    warrant->finance.intangibleAssets = 1; // shares for one
    // Unlike the fixture's SetQuote it takes a previous close, since the limits follow from that
    // during the day and from the last price after the close.
    const auto quote = [](const CodeRecord* code, float prevClose, float last) {
        const QuoteRecord now { .prevClose = prevClose, .last = last };
        g_stockTable->SetQuote(code->market, code->index, &now);
    };
    quote(warrant, 2, 3);
    quote(FindWarrantUnderlying(warrant), 10, 10.8f);
    g_HostOptions.isClockKnown = 1;
    // At 14:00 the share may rise from 10 to 11; this 1 times 1.25 is the room on both sides of
    // the warrant's 2, so 0.75 to 3.25. At 16:00 the last prices take over: the share may rise
    // from 10.8 to 11.88, and 1.08 times 1.25 is 1.35 around the warrant's 3, so 1.65 to 4.35.
    for (const auto& [hour, lower, upper] : { std::tuple(14, 0.75, 3.25), { 16, 1.65, 4.35 } }) {
        clocks::SetForTest((std::int64_t { DateToCTime(MadeMarketDate) } + hour * 3600) * 1000);
        const PaperTerms terms = *g_paperClient.GetTerms("580001");
        EXPECT_NEAR(terms.lowerLimit, lower, 0.0001) << hour;
        EXPECT_NEAR(terms.upperLimit, upper, 0.0001) << hour;
    }
    g_HostOptions.isClockKnown = 0;
}

// Rights that nobody took up bring nothing; when shares are split, each becomes several.
TEST_F(TradeClient, AHoldingBringsWhatTheTerminalKnowsOfItsDividends)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    Order(BuyAction, "", "300");
    files::Replace(market.UserFile("hq_cache\\gbbq"),
        CSmallMarket::CapitalChanges({ { Shanghai, "600000", 20261228, GbbqExRights, { 2.36f, 8, 4, 0 } },
            { Shanghai, "600000", 20261228, GbbqRightsListed, { 1, 1, 2, 2 } },
            { Shanghai, "600000", 20261229, GbbqExRights, { 0, 8, 0, 3 } },
            { Shanghai, "600000", 20261230, GbbqExpansion, { 0, 0, 2, 0 } } }));
    ASSERT_TRUE(market.Load());
    g_state.tradingDate = 20261230;
    // Applies the changes of three days in one call, by date. The cash of 2.36 for ten shares is
    // paid on the 300 held at first: 70.80. Then 4 new shares for ten make 420, the rights of the
    // next day change nothing, and the split into two makes 840.
    g_paperClient.Match();
    EXPECT_EQ(Ask<TradePositionRecord>(TradePositions).at(0).quantity, 840);
    EXPECT_DOUBLE_EQ(Ask<TradeAccountRecord>(TradeAccounts)[0].balance, 1'000'000 - 3003 + 70.80);
    EXPECT_EQ(Ask<TradeDealRecord>(TradeDeals).size(), 1u) << "charts mark what the user has traded";
}

TEST_F(TradeClient, NoOrderIsDealtAtAPriceOfHoursAgo)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    const CMorningClock afternoon(MadeMarketDate, 14);
    // 10.6 is above the ask of 10.01, so the order would deal at once if the quote were fresh.
    // Here it is accepted and waits; the next quote deals it at the ask of 10.5, not at the
    // buyer's 10.6.
    ASSERT_EQ(g_paperClient.Place(*g_paperClient.GetTerms("600000"), PaperBuy, 10.6, 100), "");
    EXPECT_TRUE(g_paperClient.GetBook().GetDeals().empty());
    SetQuote(10.5f, 10.49f, 10.5f);
    g_paperClient.OnClock();
    ASSERT_EQ(g_paperClient.GetBook().GetDeals().size(), 1u);
    EXPECT_DOUBLE_EQ(g_paperClient.GetBook().GetDeals()[0].price, 10.5);
}

// The host tells the new date only shortly before the opening. An order from before that was gone by then.
TEST_F(TradeClient, AfterANightTheNewDayBeginsBeforeTheHostTellsIt)
{
    g_HostOptions.isClockKnown = 1;
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    Order(BuyAction, "", "300");
    Order(BuyAction, "9.50", "500");
    g_HostOptions.closedDay = 1; // the last one that it told of
    // Sells the whole holding below the bid of 9.99, so that the price is no reason for the order
    // to stay open.
    const auto sell = [] { return g_paperClient.Place(*g_paperClient.GetTerms("600000", Shanghai), PaperSell, 9.5, 300); };
    {
        const CMorningClock sunday(20261227);
        EXPECT_NE(sell(), "") << "it would be gone by Monday";
    }
    const CMorningClock nextDay(20261228);
    SetQuote(10, 9.99f, 10.01f);
    EXPECT_EQ(sell(), "");
    // The host first still tells the old day and then the new one. Either way the waiting purchase
    // of 500 is gone, and the sale stays open until the trading date has moved on too.
    for (const int told : { MadeMarketDate, 20261228 }) {
        g_nHostToday = told;
        g_HostOptions.closedDay = 0;
        g_paperClient.Match();
        ASSERT_EQ(g_paperClient.GetBook().GetOrders().size(), 1u) << told;
        EXPECT_EQ(g_paperClient.GetBook().GetOrders()[0].Open(), 300) << "its dividends aren't known yet";
    }
    g_state.tradingDate = 20261228;
    g_paperClient.Match();
    EXPECT_EQ(g_paperClient.GetBook().GetOrders()[0].Open(), 0);
    g_HostOptions = {};
}

// Above 512 yuan, prices in single precision lie visibly beside those that a user types.
TEST_F(TradeClient, ADearShareIsOrderedAtItsLimitsAndDealtAtWhatIsAsked)
{
    const QuoteRecord quote { .prevClose = 1025.75f, .last = 1030, .bid = { 1030 }, .ask = { 1030.05f } };
    g_stockTable->SetQuote(Shanghai, bank->index, &quote);
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    const std::optional<PaperTerms> terms = g_paperClient.GetTerms("600000", Shanghai);
    ASSERT_TRUE(terms);
    // The limits lie a tenth from the previous close, rounded to a cent: 1025.75 gives 1128.325
    // and 923.175, so 1128.33 and 923.18 are the last prices taken. 1030.055 lies between them but
    // isn't a whole cent.
    for (const auto& [price, isTaken] :
        { std::pair(1128.33, true), { 1128.34, false }, { 923.18, true }, { 923.17, false }, { 1030.05, true }, { 1030.055, false } })
        EXPECT_EQ(g_paperClient.Place(*terms, PaperBuy, price, 100).empty(), isTaken) << price;
    // Of the three accepted orders, those at 1128.33 and 1030.05 reach the ask. As a float the ask
    // is about 1030.05005, a little above the double 1030.05, so a plain comparison would leave
    // the second one waiting.
    EXPECT_EQ(Ask<TradeOrderRecord>(TradeOrderDeals).size(), 2u);
}

TEST_F(TradeClient, SharesAreSoldInLotsAndWhatHasNoPriceInYuanIsNotBought)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    const PaperTerms terms = *g_paperClient.GetTerms("600000", Shanghai);
    ASSERT_EQ(g_paperClient.Place(terms, PaperBuy, 10.01, 300), "");
    // What was bought today can't be sold today, so the sales are tried on the next day.
    CMorningClock nextDay(20261228);
    EXPECT_NE(g_paperClient.Place(terms, PaperSell, 11, 150), "") << "it would leave a part of a lot";
    EXPECT_EQ(g_paperClient.Place(terms, PaperSell, 11, 200), "");

    // The terms are the bank's with just the stock exchanged, and 100 at 10.01 would do for the
    // bank, so the refusal comes from the instrument.
    for (const auto& [market, code] : { std::pair(Shanghai, "900901"), { Shanghai, "204001" }, { Shenzhen, "131810" } }) {
        PaperTerms other = terms;
        other.stock = { market, code, "" };
        EXPECT_NE(g_paperClient.Place(other, PaperBuy, 10.01, 100), "") << code;
    }
}

TEST_F(TradeClient, TheProgramSeesOrdersWithTheirDeals)
{
    std::vector<std::string> said;
    // Collects what the user would be told and answers at once. It refers to a local, so g_shell
    // has to be reset before the test ends.
    g_shell.messageBox = [&said](HWND, std::string_view text, std::uint32_t, std::string_view) {
        said.emplace_back(text);
        return IDOK;
    };
    std::vector<TradeOrderRecord> orders;
    EXPECT_FALSE(QueryTradeOrders(false, nullptr, orders)) << "before the login";
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    TakeTradeSwitches();
    EXPECT_EQ(text::Field(g_loginRecord.account), "880012345");
    Order(BuyAction, "", "300");
    Order(BuyAction, "9.50", "500");
    // This query joins the deals to their orders: dealt and dealPrice are filled for the first,
    // and dealt is 0 for the one that waits.
    ASSERT_TRUE(QueryTradeOrders(false, bank, orders));
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_EQ(orders[0].dealt, 300);
    EXPECT_FLOAT_EQ(orders[0].dealPrice, 10.01f);
    EXPECT_EQ(orders[1].dealt, 0);
    EXPECT_EQ(GetTradeHeldAndOrderedCodes(), (IndexList { static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(bank)) }));

    EXPECT_TRUE(CancelAllOpenOrders(0, Shanghai, "600000"));
    EXPECT_EQ(said, (std::vector<std::string> { "一键撤单提交1笔,成功1笔" }));
    ASSERT_TRUE(QueryTradeOrders(false, bank, orders));
    // A withdrawn order keeps its row; dealt becomes minus the withdrawn quantity and direction
    // becomes -1. The details queried below still know it as a purchase.
    EXPECT_EQ(orders[1].dealt, -500);
    EXPECT_EQ(orders[1].direction, -1);
    // With nothing open it returns without a message. Withdrawing a single finished order, in
    // contrast, tells the user why it can't be done.
    EXPECT_FALSE(CancelAllOpenOrders(0, Shanghai, "600000")) << "nothing is open";
    EXPECT_EQ(said.size(), 1u);
    EXPECT_FALSE(CancelTradeOrder(0, orders[0]));
    EXPECT_EQ(said.back(), "此委托已全部成交或已撤单!");

    std::vector<TradeOrderDetail> details;
    ASSERT_TRUE(QueryTradeOrderDetails(false, nullptr, details));
    EXPECT_EQ(details[1].order.direction, PaperBuySide);
    EXPECT_EQ(TradeOrderCache.size(), 2u);
    g_shell = {};
    TradeQueryEnabled = TradeDetailEnabled = 0;
    g_loginRecord = {};
}

TEST_F(TradeClient, OwnStocksTravelWithoutLoss)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    TradeBlockRequest request {};
    files::CreateFolder(g_strUserPath + "blocknew");
    const std::string file = GetBlockFileName("ZXG");
    text::SetField(request.file, file);
    // Mode 0 sends the block file to be kept with the account; mode 1 fetches what was kept and
    // merges it into the file.
    const auto exchange = [&request](int mode) {
        request.mode = mode;
        TradeBlockAnswer answer {};
        int length = sizeof answer;
        EXPECT_TRUE(TC_DoPellamGN(TradeOwnBlock, &request, sizeof request, &answer, &length, 0));
        return answer;
    };
    EXPECT_FALSE(exchange(1).hasChanged) << "nothing was sent yet";
    files::Replace(file, "1600000\r\n0000001\r\n");
    exchange(0);
    files::Replace(file, "1600036\r\n1600000\r\n");
    EXPECT_TRUE(exchange(1).hasChanged);
    // The file's own order comes first, then what just the kept list has. 1600000 is in both and
    // appears once, and 1600036, added since the sending, isn't lost.
    EXPECT_EQ(files::Read(file), "1600036\r\n1600000\r\n0000001\r\n");
}

TEST_F(TradeClient, AnOrderFormHasFreshQuotesAlsoBesideAndAfterAnother)
{
    // Static because the callback below captures nothing and can reach the string only this way.
    static std::string asked;
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    g_paperClient.SetCallbacks(OnModuleDataRequest, [](char*, short, char* keys, long length, short command, short, unsigned long) {
        if (command == ModuleQueueQuotes)
            asked.assign(keys, static_cast<size_t>(length));
        return 1L;
    });
    const auto isFresh = [] {
        asked.clear();
        g_paperClient.OnClock();
        return asked.find("600000") != std::string::npos;
    };
    // The outer step runs while the first form is open and opens a second one over it; the inner
    // step runs in that one. So the first form's share is checked beneath another form and again
    // when that has closed.
    robot.Later([&] {
        robot.Later([&] {
            EXPECT_TRUE(isFresh());
            robot.Key(VK_ESCAPE);
        });
        TC_DoPellamJy(BuyAction, -1, Shenzhen, "000001", "", "", "", 0);
        EXPECT_TRUE(isFresh());
        robot.Key(VK_ESCAPE);
    });
    TC_DoPellamJy(BuyAction, -1, Shanghai, "600000", "", "", "", 0);
    EXPECT_FALSE(isFresh()) << "nobody looks at it";
    g_shell.activeIndex = [this] { return g_stockTable->GetGlobalIndex(bank); };
    EXPECT_TRUE(isFresh()) << "it may be ordered next";
    g_shell.activeIndex = {};
    EXPECT_EQ(g_paperClient.Place(*g_paperClient.GetTerms("600000"), PaperBuy, 9.5, 100), "");
    EXPECT_TRUE(isFresh()) << "its order waits";
}

// An alarm or a page asks for one of them alone.
TEST_F(TradeClient, ASpreadCountsItsLegsAsTheyCameTogether)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    const PaperStock sold { Shanghai, "600000", {} }, bought { Shenzhen, "000001", {} };
    const auto quoteOther = [](float last) {
        const QuoteRecord quote { .prevClose = 10, .last = last };
        g_stockTable->SetQuote(Shenzhen, g_stockTable->FindCodeRecord("000001", Shenzhen)->index, &quote);
    };
    quoteOther(10);
    int number = 0;
    ASSERT_EQ(g_paperClient.PlaceBatch({ .sold = { sold, 1, 300, 10 }, .bought = { bought, 1, 300, 10 } }, &number), "");
    const auto batch = [] { return g_paperClient.GetBook().GetBatches().at(0); };
    g_paperClient.OnClock();
    // TakeQuotes gets the tick at which the quotes were asked for. A reply to a question older
    // than the batch doesn't deal it, while a slow reply to a later question does.
    g_paperClient.TakeQuotes(0); // asked before
    EXPECT_FALSE(batch().isDealt);
    const std::uint64_t askedAt = GetTickCount();
    robot.WaitUntil([] { return false; }, 9100); // the host is slow
    g_paperClient.TakeQuotes(askedAt);
    EXPECT_TRUE(batch().isDealt);
    // The new price isn't counted before a reply brings both legs together. Then the sold leg
    // gains (10 - 9) * 300 = 300, and the bought one still stands at 10.
    SetQuote(9, 8.99f, 9.01f);
    EXPECT_EQ(g_paperClient.GetProfit(batch()), 0);
    g_paperClient.TakeQuotes(GetTickCount());
    EXPECT_NEAR(g_paperClient.GetProfit(batch()).value(), 300, 0.01);
    // A last price of 0 means no trade yet. The previous closes of 10 on both sides give 0,
    // whereas the bank's 9 beside the other's 10 would show a profit of 300.
    quoteOther(0);
    g_paperClient.TakeQuotes(GetTickCount());
    EXPECT_EQ(g_paperClient.GetProfit(batch()), 0) << "one has traded today, the other hasn't";
    quoteOther(10);

    // A new login forgets the quotes taken before: the profit is empty rather than 0, and the
    // batch can't be ended until a reply has come.
    ASSERT_TRUE(LogIn("secret"));
    EXPECT_FALSE(g_paperClient.GetProfit(batch())) << "they haven't come again yet";
    EXPECT_NE(g_paperClient.EndBatch(number, false), "");
    g_paperClient.TakeQuotes(GetTickCount());
    // Comes after the reply, so ending the batch still reckons with 9: the wealth grows by 300,
    // not by the 600 that 8 would give.
    SetQuote(8, 7.99f, 8.01f);
    EXPECT_EQ(g_paperClient.EndBatch(number, false), "");
    EXPECT_DOUBLE_EQ(g_paperClient.GetWealth(), CPaperBook::StartMoney + 300);
}

TEST_F(TradeClient, AnAccountMayBeNamedOptions)
{
    robot.Later([this] { robot.Key(VK_RETURN); });
    ASSERT_TRUE(g_paperClient.Login("options", "secret"));
    // Saves choices between two logins. They mustn't get in the way of an account of this name, so
    // the second login has to succeed with the same password and without a question.
    ASSERT_TRUE(g_paperClient.SetChoices({ .ordersByDoubleClick = true }));
    EXPECT_TRUE(g_paperClient.Login("options", "secret")) << g_paperClient.GetLoginText();
}

TEST_F(TradeClient, ALotOfAFundCountsItsSharesInASpread)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    TradeSpreadRequest request { .batch = -1, .command = TradeSpreadRequest::NewOrder, .legCount = 2 };
    request.legs[0] = { .isTraded = 1, .market = 47, .side = SellAction, .quantity = 1, .price = 4460.4, .multiplier = 300 };
    request.legs[1] = { .isTraded = 1, .market = Shanghai, .side = BuyAction, .quantity = 3500, .price = 3.364, .multiplier = 1 };
    text::SetField(request.legs[0].code, "IF2702");
    text::SetField(request.legs[1].code, "510050");
    TradeSpreadAnswer answer {};
    int length = sizeof answer;
    robot.Later([this] { robot.Key(VK_RETURN); });
    ASSERT_TRUE(TC_DoPellamGN(TradeSpread, &request, sizeof request, &answer, &length, 0));
    ASSERT_TRUE(answer.isDone) << text::Field(answer.text);
    PaperBatch batch = g_paperClient.GetBook().GetBatches().at(0);
    // Set on a copy, so that Profit counts the legs without waiting for quotes; the book stays as
    // it is.
    batch.isDealt = true;
    // The sold leg gives (4460.4 - 4463.6) * 300 = -960, the bought one (3.362 - 3.364) * 3500 *
    // 100 = -700. The client puts in the 100 shares of a lot itself, as the request gave a
    // multiplier of 1.
    EXPECT_NEAR(batch.Profit(4463.6, 3.362), -1660, 0.01);
}

TEST_F(TradeClient, ASpreadOfAnotherTerminalWaitsUntilThisOneHasAskedForItsLegs)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    // A second book on the same folder and account plays the other terminal. What it places shows
    // up in g_paperClient's book as well.
    CPaperBook other;
    ASSERT_EQ(other.Open(g_paperClient.GetFolder(), "880012345", "secret"), CPaperBook::Opened::Done);
    const PaperBatch::Leg leg { { Shanghai, "600000", {} }, 1, 300, 10 };
    int number = 0;
    ASSERT_EQ(other.PlaceBatch({ .sold = leg, .bought = leg }, &number), "");
    const auto isDealt = [] { return g_paperClient.GetBook().GetBatches().at(0).isDealt; };
    // These replies carry recent ticks, but this client hasn't asked for the legs yet; OnClock
    // does that further down. So they can't deal the batch, however many come.
    for (int reply = 0; reply < 2; ++reply) {
        g_paperClient.TakeQuotes(GetTickCount());
        EXPECT_FALSE(isDealt());
    }
    g_paperClient.OnClock();
    g_paperClient.TakeQuotes(GetTickCount());
    EXPECT_TRUE(isDealt());
}

TEST_F(TradeClient, AnExpiredSpreadEndsAtTheLastPricesOfItsLegs)
{
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    CPaperBook before; // while it was listed
    ASSERT_EQ(before.Open(g_paperClient.GetFolder(), "880012345", "secret"), CPaperBook::Opened::Done);
    const auto at = [](double sold, double bought) {
        return [=](const PaperBatch&) { return PaperLegs { { .last = sold }, { .last = bought } }; };
    };
    constexpr int market = 47;
    int number = 0;
    ASSERT_EQ(
        before.PlaceBatch({ .sold = { { market, "IF2511" }, 1, 300, 20 }, .bought = { { market, "IF2512" }, 1, 300, 10 } }, &number), "");
    ASSERT_EQ(before.DealBatches(at(20, 10)), 1);
    // Notes the last prices in the book, to reckon with when no quotes come for the legs. The sold
    // one fell from 20 to 15, which times 300 is 1500; the bought one stayed at 10.
    before.NotePrices(at(15, 10));
    before.Close();

    g_bDsConnected = 1;
    ASSERT_TRUE(LogIn("secret"));
    EXPECT_DOUBLE_EQ(g_paperClient.GetWealth(), CPaperBook::StartMoney + 1500);
    EXPECT_EQ(g_paperClient.EndBatch(number, false), "");
    // Ending the batch turns the open profit into money, so this is the amount that the wealth
    // showed before.
    EXPECT_DOUBLE_EQ(g_paperClient.GetBook().GetMoney(), CPaperBook::StartMoney + 1500);
    g_bDsConnected = 0;
}

// He holds the bank, has chosen its row, and then opens another share to buy that.
TEST_F(TradeClient, WhoOpensAnotherShareBuysThatNotTheRowChosenBefore)
{
    CWnd page;
    page.Create("", "", WS_POPUP | WS_VISIBLE, { 0, 0, 900, 300 }, nullptr, 0);
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    ASSERT_TRUE(TC_CreateAll(page.m_hWnd, 0));
    CWnd* panel = page.GetFirstChild();
    auto* list = dynamic_cast<CListCtrl*>(panel->GetDlgItem(206));
    Order(BuyAction, "", "300");

    int shown = g_stockTable->GetCodeIndex("600000", Shanghai);
    int turns = 0;
    // The count lets the panel tell whether the user opened an instrument after choosing a row.
    // Both hooks refer to locals and are cleared at the end.
    g_shell.countPageTurns = [&] { return turns; };
    g_shell.activeIndex = [&] { return shown; };
    // Presses a button of the panel and returns the code with which the order form opens.
    // SendMessage comes back after the robot has closed the form, so code is filled by then.
    const auto codeOf = [&](int button) {
        std::string code;
        robot.Later([this, &code] {
            code = CWnd::GetActiveWindow()->GetDlgItemText(103);
            robot.Key(VK_ESCAPE);
        });
        panel->SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
        return code;
    };
    constexpr int buyButton = 202, sellButton = 203;
    list->SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(codeOf(buyButton), "600000");
    shown = g_stockTable->GetCodeIndex("000001", Shenzhen);
    Order(BuyAction, "", "100"); // the row stays chosen while the list follows the account
    EXPECT_EQ(codeOf(buyButton), "600000") << "the list has been sorted anew";
    // A turn newer than the choice of the row makes the shown share count for buying. Selling
    // stays with the row.
    ++turns;
    EXPECT_EQ(codeOf(sellButton), "600000") << "what he holds";
    EXPECT_EQ(codeOf(buyButton), "000001");

    list->SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(codeOf(buyButton), "600000");
    ++turns;
    EXPECT_EQ(codeOf(buyButton), "000001") << "he has opened it again";
    // Tells the panel that its tab has changed, after which selecting the row counts as a new
    // choice.
    NMHDR turn { panel->GetDlgItem(205)->m_hWnd, 205, TCN_SELCHANGE };
    panel->SendMessage(WM_NOTIFY, 205, reinterpret_cast<LPARAM>(&turn));
    list->SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(codeOf(buyButton), "600000") << "he has chosen the row again";
    g_shell.activeIndex = g_shell.countPageTurns = {};
}

TEST_F(TradeClient, TheTradeWindowFollowsTheAccount)
{
    CWnd page;
    page.Create("", "", WS_POPUP | WS_VISIBLE, { 0, 0, 900, 300 }, nullptr, 0);
    ASSERT_TRUE(LogIn("secret", VK_RETURN));
    ASSERT_TRUE(TC_CreateAll(page.m_hWnd, 0));
    // Of the page's 300 pixels 40 are kept free, so the panel gets 260.
    TC_ArrangeWnd(40);
    CWnd* panel = page.GetFirstChild();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->GetClientRect().Height(), 260);
    auto* list = dynamic_cast<CListCtrl*>(panel->GetDlgItem(206));
    ASSERT_TRUE(list);
    EXPECT_EQ(list->GetItemCount(), 0);

    constexpr int buyButton = 202, codeEdit = 103;
    std::string code;
    g_shell.activeIndex = [this] { return g_stockTable->GetCodeIndex(text::Field(bank->code), Shanghai); };
    robot.Later([this, &code] {
        code = CWnd::GetActiveWindow()->GetDlgItemText(codeEdit);
        robot.Key(VK_ESCAPE);
    });
    panel->SendMessage(WM_COMMAND, buyButton);
    g_shell.activeIndex = {};
    EXPECT_EQ(code, "600000") << "an order begins with the instrument that the user looks at";

    Order(BuyAction, "", "300");
    ASSERT_EQ(list->GetItemCount(), 1);
    EXPECT_EQ(list->GetItemText(0, 0), "600000");
    EXPECT_EQ(list->GetItemText(0, 2), "300");
    // Changed in the stock table alone. The list shows it after the next order, so the name isn't
    // kept from the time of the purchase.
    text::SetField(bank->name, "沅浦银行");
    Order(BuyAction, "", "100");
    EXPECT_EQ(list->GetItemText(0, 1), "沅浦银行") << "a new share drops the N before its name after a day";
    // A quote of zeros leaves no price to value the holding at, so the columns that need one show
    // dashes.
    const QuoteRecord none {};
    g_stockTable->SetQuote(Shanghai, bank->index, &none); // as if it were listed no more
    g_paperClient.OnClock();
    for (const int column : { 5, 6, 7 })
        EXPECT_EQ(list->GetItemText(0, column), "--") << "it counts at its cost";
    SetQuote(10, 9.99f, 10.01f);
    TC_DoPellamJy(ShowInstrument, 0, Shanghai, "600000", "", "", "", 0);
    EXPECT_EQ(list->GetNextItem(-1, LVNI_SELECTED), 0);
    EXPECT_NE(panel->GetDlgItemText(201).find("模拟交易"), std::string::npos);

    // Only the order that the user has chosen goes, however often he presses.
    constexpr int withdrawButton = 204;
    // Four orders below the ask, which wait, two of them at the same price. The newline after the
    // quantity confirms the form.
    for (const char* price : { "9.50", "9.50", "9.60", "9.70" }) {
        robot.Later([this] { robot.Type("100\n"); });
        TC_DoPellamJy(PresetAction, -1, Shanghai, "600000", "", price, "", 0);
    }
    ASSERT_EQ(list->GetItemCount(), 4);
    // Row 0 is withdrawn each time. After the first, the other order at 9.50 moves up; after the
    // second, the one at 9.60. The selection goes with the withdrawal, so another press finds no
    // chosen order.
    for (const char* first : { "9.500", "9.600" }) {
        list->SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        panel->SendMessage(WM_COMMAND, withdrawButton);
        EXPECT_EQ(list->GetNextItem(-1, LVNI_SELECTED), -1);
        EXPECT_EQ(list->GetItemText(0, 3), first);
    }
    EXPECT_EQ(list->GetItemCount(), 2);
}

} // namespace
