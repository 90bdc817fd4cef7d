#include "modules/tradecore/PaperBook.h"
#include "platform/base/Base.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

const PaperStock bank { 1, "600000", "浦发银行" };

class PaperBook : public testing::Test
{
protected:
    void SetUp() override { ASSERT_TRUE(book.Create(folder.Path(), "880012345", "secret")); }

    std::string Order(int side, double price, int quantity)
    {
        return book.Place({ .stock = bank, .side = side, .price = price, .quantity = quantity });
    }
    int Match(PaperQuote quote)
    {
        return book.Match([quote](const PaperStock&) { return quote; });
    }

    std::optional<CMorningClock> clock { 20261225 };
    CTemporaryFolder folder;
    CPaperBook book;
};

TEST_F(PaperBook, OpensOnlyForItsUserAndNeverHoldsHisPassword)
{
    const std::string file = folder / "880012345.ini";
    EXPECT_EQ(files::Read(file)->find("secret"), std::string::npos);
    CPaperBook other;
    EXPECT_EQ(other.Open(folder.Path(), "880012345", "Secret"), CPaperBook::Opened::WrongPassword);
    EXPECT_EQ(other.Open(folder.Path(), "88001", "secret"), CPaperBook::Opened::Unknown);
    EXPECT_EQ(other.Open(folder.Path(), "..\\880012345", "secret"), CPaperBook::Opened::Unknown);
    EXPECT_FALSE(other.Create(folder.Path(), "880012345", "mine")) << "an account is nobody else's";
    EXPECT_FALSE(other.Create(folder.Path(), "a\\b", "mine"));
    EXPECT_EQ(other.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);

    files::Replace(file, *files::Read(file) + "1=1|2026\r\n");
    EXPECT_EQ(other.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Damaged);
}

TEST_F(PaperBook, ACutAccountIsDamagedWhereverItWasCut)
{
    ASSERT_EQ(book.Place({ .stock = { 1, "600000", "浦发银行" }, .price = 10, .quantity = 100 }), "");
    const std::string file = folder / "880012345.ini", whole = *files::Read(file);
    for (size_t end = whole.find('\n'); end + 1 < whole.size(); end = whole.find('\n', end + 1)) {
        files::Replace(file, whole.substr(0, end + 1));
        EXPECT_EQ(CPaperBook().Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Damaged) << end;
    }
}

TEST_F(PaperBook, ANameThatWasCutWithinACharacterDamagesNoAccount)
{
    ASSERT_EQ(Order(PaperBuy, 10, 100), "");
    const std::string file = folder / "880012345.ini";
    files::Replace(file, text::Replace(*files::Read(file), "发银行|", "发银\xD0|"));
    ASSERT_EQ(book.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    EXPECT_EQ(book.GetOrders().at(0).stock.name, "浦发银?");
    EXPECT_EQ(book.GetOrders().at(0).price, 10);
}

TEST_F(PaperBook, OrdersBecomeDealsWhenTheMarketMeetsThem)
{
    const struct { int side; double price; PaperQuote quote; double dealt; } cases[] = {
        { PaperBuy, 10.50, { .last = 10.5, .bid = 10.49, .ask = 10.51 }, 0 },
        { PaperBuy, 10.52, { .last = 10.5, .bid = 10.49, .ask = 10.51f }, 10.51 },
        { PaperBuy, 10.60, { .last = 10.5, .bid = 10.50 }, 0 /* nobody sells at the upper limit */ },
        { PaperBuy, 10.50, { .last = 10.5 }, 0 /* suspended */ },
        { PaperBuy, 10.50, {}, 0 /* not traded yet */ },
        { PaperBuy, 10.60, { .previousClose = 10.4, .bid = 10.5, .ask = 10.5 }, 0 /* the opening auction */ },
    };
    for (const auto& one : cases) {
        const size_t before = book.GetDeals().size();
        ASSERT_EQ(Order(one.side, one.price, 100), "");
        EXPECT_EQ(Match(one.quote), one.dealt > 0) << one.price;
        EXPECT_EQ(book.GetDeals().size(), before + (one.dealt > 0));
        EXPECT_DOUBLE_EQ(one.dealt > 0 ? book.GetDeals().back().price : 0, one.dealt);
        book.Withdraw(book.GetOrders().back().number);
    }
    EXPECT_DOUBLE_EQ(book.GetMoney(), CPaperBook::StartMoney - 1051);
    EXPECT_DOUBLE_EQ(book.GetHoldings()[0].cost, 10.51);
    EXPECT_EQ(book.Withdraw(book.GetDeals()[0].order), "此委托已全部成交或已撤单!");
    EXPECT_EQ(book.Withdraw(99), "没有这个委托!");
}

TEST_F(PaperBook, NothingIsDealtWhileTheMarketRests)
{
    PaperMoment now { 20261228, 92400 };
    book.marketClock = [&now] { return now; };
    const struct { int ordered, time; ModuleMarketPhase phase; double dealt, ask = 10; } cases[] = {
        { 92400, 92510, MarketOpened, 9.99 /* one price for all */ },
        { 92505, 92515, MarketOpened, 0 },
        { 92505, 92959, MarketRests, 0 },
        { 92505, 93000, MarketDeals, 10 },
        { 145959, 150002, MarketClosing, 0 /* the last price is still of before the auction */ },
        { 145959, 150010, MarketClosing, 9.99 },
        { 145959, 150010, MarketClosing, 0, 0 /* nobody sells at the upper limit */ },
        { 145959, 150500, MarketClosed, 0 },
    };
    for (const auto& one : cases) {
        now.time = one.ordered;
        ASSERT_EQ(Order(PaperBuy, 10, 100), "");
        now.time = one.time;
        EXPECT_EQ(Match({ .last = 9.99, .bid = 9.98, .ask = one.ask, .phase = one.phase }), one.dealt > 0)
            << one.ordered << " " << one.time;
        EXPECT_DOUBLE_EQ(one.dealt > 0 ? book.GetDeals().back().price : 0, one.dealt);
        book.Withdraw(book.GetOrders().back().number);
    }
}

TEST_F(PaperBook, MoneyAndSharesCountOnce)
{
    ASSERT_EQ(Order(PaperBuy, 10, 90000), "");
    EXPECT_DOUBLE_EQ(book.GetFreeMoney(), 100000);
    EXPECT_NE(Order(PaperBuy, 10, 20000), "") << "the first order binds the money";
    EXPECT_EQ(Match({ .last = 9.9, .ask = 9.9 }), 1);
    EXPECT_DOUBLE_EQ(book.GetFreeMoney(), 109000);
    EXPECT_NE(Order(PaperSell, 10, 100), "") << "bought today";

    clock.emplace(20261228);
    EXPECT_EQ(book.GetFreeQuantity(bank), 90000);
    ASSERT_EQ(Order(PaperSell, 11, 60000), "");
    EXPECT_EQ(book.GetFreeQuantity(bank), 30000);
    EXPECT_NE(Order(PaperSell, 11, 40000), "");
    EXPECT_EQ(book.GetOrders().size(), 2u);
    EXPECT_EQ(Match({ .last = 10, .bid = 10 }), 0);
    EXPECT_EQ(book.GetOrders().size(), 1u) << "the orders of another day are gone";

    // An order that waits ends with its day.
    clock.emplace(20261229);
    EXPECT_EQ(book.GetFreeQuantity(bank), 90000);
    EXPECT_EQ(Match({ .last = 20, .bid = 20 }), 0);

    CPaperBook again;
    ASSERT_EQ(again.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    EXPECT_DOUBLE_EQ(again.GetMoney(), 109000);
    ASSERT_EQ(again.GetHoldings().size(), 1u);
    EXPECT_EQ(again.GetHoldings()[0].stock.name, "浦发银行");
    EXPECT_EQ(again.GetHoldings()[0].quantity, 90000);
}

// As west of the market, where it is still yesterday, before the quote host is there.
TEST_F(PaperBook, OrdersEndWithTheMarketsDayNotWithThisMachines)
{
    std::optional<PaperMoment> market = PaperMoment { 20261228, 100000 };
    book.marketClock = [&market] { return market; };
    ASSERT_EQ(Order(PaperBuy, 10, 100), "");
    ASSERT_EQ(Match({ .last = 10, .bid = 9.99, .ask = 10 }), 1);
    ASSERT_EQ(Order(PaperBuy, 9, 1000), "");
    const double free = book.GetFreeMoney();
    market.reset();
    EXPECT_EQ(Match({}), 0);
    EXPECT_EQ(book.GetOrders().size(), 2u);
    EXPECT_DOUBLE_EQ(book.GetFreeMoney(), free);
    EXPECT_EQ(book.GetFreeQuantity(bank), 0);
    market = PaperMoment { 20261227, 100000 }; // a host whose clock is a day behind
    Match({});
    EXPECT_EQ(book.GetOrders().size(), 2u);
    EXPECT_DOUBLE_EQ(book.GetFreeMoney(), free);
    market = PaperMoment { 20261229, 93000 };
    Match({});
    EXPECT_TRUE(book.GetOrders().empty());
    EXPECT_EQ(book.GetFreeQuantity(bank), 100);
}

TEST_F(PaperBook, AnOrderFromBeforeTheHostWasThereIsOfTheMarketsFirstDay)
{
    std::optional<PaperMoment> market;
    book.marketClock = [&market] { return market; };
    ASSERT_EQ(Order(PaperBuy, 9, 1000), "");
    const double free = book.GetFreeMoney();
    market = PaperMoment { 20261228, 93000 };
    EXPECT_DOUBLE_EQ(book.GetFreeMoney(), free);
    Match({});
    EXPECT_EQ(book.GetOrders().size(), 1u);
    market = PaperMoment { 20261229, 93000 };
    Match({});
    EXPECT_TRUE(book.GetOrders().empty());
}

TEST_F(PaperBook, OnlyBondsAndWarrantsAreSoldOnTheDayOfTheirPurchase)
{
    for (const auto& [stock, isSold] :
        { std::pair(PaperStock { 0, "000001" }, false), { { 0, "159901" }, false }, { { 1, "510050" }, false }, { { 0, "101001" }, true },
            { { 1, "010107" }, true }, { { 0, "030002" }, true }, { { 1, "580010" }, true } }) {
        ASSERT_EQ(book.Place({ .stock = stock, .price = 10, .quantity = 100 }), "");
        ASSERT_EQ(Match({ .last = 10, .bid = 9.99, .ask = 10 }), 1);
        EXPECT_EQ(book.GetFreeQuantity(stock), isSold ? 100 : 0) << stock.code;
    }
}

TEST_F(PaperBook, AHoldingBringsTheDividendsOfEachDayOnce)
{
    const struct { int day; std::vector<MarketDividend> known; double money, cost; int quantity; std::vector<PaperSide> lines; } cases[] = {
        { 0, { { 20261228, 1, 1 } }, 0, 10, 1010, {} /* no host yet */ },
        { 20261228, { { 20261225, 1 }, { 20261228, 1, 1 } }, 0, 10, 1010, {} /* the account's first day */ },
        { 20261229, { { 20261228, 1, 1 }, { 20261230, 1 } }, 0, 10, 1010, {} },
        { 20261230, { { 20261228, 1 }, { 20261230, 0.236, 0.47 } }, 238.36, (10100 - 238.36) / 1484, 1484, { PaperDividendPaid, PaperSharesGiven } },
        { 20261230, { { 20261230, 0.236, 0.47 } }, 238.36, (10100 - 238.36) / 1484, 1484, {} },
        { 20261229, { { 20261229, 1 } }, 238.36, (10100 - 238.36) / 1484, 1484, {} /* a host of another day */ },
        { 20270107, { { 20261231, 0, 1 }, { 20270106, 0.5 } }, 238.36 + 1484, (10100 - 238.36 - 1484) / 2968, 2968, { PaperSharesGiven, PaperDividendPaid } /* days later */ },
        { 20270108, { { 20270108, 0, -0.5 } }, 238.36 + 1484, (10100 - 238.36 - 1484) / 1484, 1484, { PaperSharesGiven } /* two become one */ },
        { 20990401, {}, 238.36 + 1484, (10100 - 238.36 - 1484) / 1484, 1484, {} /* a host with a wrong clock */ },
        { 20270104, { { 20270104, 1 } }, 238.36 + 1484, (10100 - 238.36 - 1484) / 1484, 1484, {} },
        { 20261201, {}, 238.36 + 1484, (10100 - 238.36 - 1484) / 1484, 1484, {} /* one that stands still */ },
        { 20270104, { { 20270104, 1 } }, 238.36 + 1484, (10100 - 238.36 - 1484) / 1484, 1484, {} },
        { 20270112, { { 20270112, 1 } }, 238.36 + 2968, (10100 - 238.36 - 2968) / 1484, 1484, { PaperDividendPaid } },
    };
    ASSERT_EQ(Order(PaperBuy, 10, 1010), "");
    ASSERT_EQ(Match({ .last = 10, .ask = 10 }), 1);
    const double before = book.GetMoney();
    CPaperBook other; // a second program with the same account
    ASSERT_EQ(other.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    for (const auto& one : cases) {
        const size_t deals = book.GetDeals().size();
        for (CPaperBook* program : { &book, &other }) {
            program->tradingDay = [&one] { return one.day; };
            program->dividends = [&one](const PaperStock&) { return one.known; };
            EXPECT_EQ(program->Match([](const PaperStock&) { return PaperQuote(); }), program == &book ? std::ssize(one.lines) : 0)
                << one.day;
            EXPECT_NEAR(program->GetMoney(), before + one.money, 0.001) << one.day;
            EXPECT_EQ(program->GetHoldings()[0].quantity, one.quantity) << one.day;
            EXPECT_NEAR(program->GetHoldings()[0].cost, one.cost, 0.00001) << one.day;
            ASSERT_EQ(program->GetDeals().size(), deals + one.lines.size()) << one.day;
        }
        for (size_t i = 0; i < one.lines.size(); ++i)
            EXPECT_EQ(book.GetDeals()[deals + i].side, one.lines[i]) << one.day;
    }
    EXPECT_EQ(book.GetDeals().back().date, 20270112);
    EXPECT_EQ(CPaperBook().Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
}

TEST_F(PaperBook, NothingIsDoneThatTheDiskDoesNotTake)
{
    ASSERT_EQ(Order(PaperBuy, 10, 100), "");
    std::filesystem::remove_all(folder.Native());
    EXPECT_NE(Order(PaperBuy, 10, 100), "");
    EXPECT_NE(book.Withdraw(1), "");
    EXPECT_EQ(Match({ .last = 9, .ask = 9 }), 0);
    EXPECT_EQ(book.GetOrders().size(), 1u);
    EXPECT_DOUBLE_EQ(book.GetMoney(), CPaperBook::StartMoney);
}

} // namespace

TEST_F(PaperBook, TwoProgramsKeepOneAccountTogether)
{
    CPaperBook other;
    ASSERT_EQ(other.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    ASSERT_EQ(Order(PaperBuy, 10, 100), "");
    int second = 0;
    ASSERT_EQ(other.Place({ .stock = bank, .price = 9, .quantity = 200 }, &second), "");
    EXPECT_EQ(second, 2);
    EXPECT_EQ(Match({ .last = 9.5, .bid = 9.49, .ask = 9.5 }), 1);
    EXPECT_EQ(other.Withdraw(second), "");
    EXPECT_EQ(book.Withdraw(second), "此委托已全部成交或已撤单!");
    for (const CPaperBook* one : { &book, &other }) {
        EXPECT_EQ(one->GetOrders().size(), 2u);
        EXPECT_EQ(one->GetHoldings().size(), 1u);
        EXPECT_DOUBLE_EQ(one->GetMoney(), CPaperBook::StartMoney - 950);
    }
}

TEST_F(PaperBook, ASpreadWaitsForItsDifferenceBindsMoneyAndPaysWhenItNarrows)
{
    const PaperStock near { 47, "IF2701" }, far { 47, "IF2703" }, fund { 1, "510050" };
    const auto at = [&](double sold, double bought, ModuleMarketPhase phase = MarketDeals) {
        return [=](const PaperBatch&) { return PaperLegs { { .last = sold, .phase = phase }, { .last = bought, .phase = phase } }; };
    };
    int number = 0;
    EXPECT_NE(book.PlaceBatch({ .sold = { near, 9, 2700, 3520 }, .bought = { far, 9, 2700, 3500 } }, &number), "") << "beyond the money";
    ASSERT_EQ(book.PlaceBatch({ .sold = { near, 1, 300, 3520 }, .bought = { fund, 1000, 100000, 0.585 } }, &number), "");
    EXPECT_EQ(book.DealBatches(at(3521, 0.595)), 0) << "300 won by one leg, 1000 lost by the other";
    EXPECT_EQ(book.DealBatches(at(3521, 0.585)), 1);
    EXPECT_EQ(book.GetDeals().at(0).quantity, 1);
    EXPECT_EQ(book.GetDeals().at(1).quantity, 100000) << "shares, as in all other deals";
    EXPECT_EQ(book.CloseBatch(number, at(3521, 0.585)), "");
    ASSERT_EQ(book.PlaceBatch({ .sold = { near, 1, 300, 3520 }, .bought = { far, 1, 300, 3500 } }, &number), "");
    ASSERT_EQ(book.AddPreset({ bank, PaperSell, 10.5, 300 }), "");
    EXPECT_LT(book.GetFreeMoney(), CPaperBook::StartMoney);
    EXPECT_EQ(book.DealBatches(at(3519, 3500)), 0);
    EXPECT_EQ(book.DealBatches(at(0, 0)), 0) << "before the day's first trade";
    EXPECT_NE(book.CloseBatch(number, at(3519, 3500)), "");
    EXPECT_EQ(book.DealBatches(at(3530, 3510, MarketClosed)), 0);
    EXPECT_EQ(book.DealBatches(at(3530, 3510)), 1);
    constexpr float soldNow = 3520.2f, boughtNow = 3510.4f; // as quotes have them
    EXPECT_NEAR(book.GetBatches().at(0).Profit(+soldNow, +boughtNow), (9.8 + 0.4) * 300, 0.001);

    ASSERT_EQ(book.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    EXPECT_EQ(book.GetPresets(), (std::vector { PaperPreset { bank, PaperSell, 10.5, 300 } }));
    EXPECT_NE(book.CancelBatch(number), "");
    EXPECT_NE(book.CloseBatch(number, at(0, 3500)), "") << "without a quote";
    EXPECT_NE(book.CloseBatch(number, at(3505, 3500, MarketRests)), "");
    EXPECT_EQ(book.CloseBatch(number, at(3505, 3500)), "");
    EXPECT_EQ(book.GetFreeMoney(), CPaperBook::StartMoney + 15 * 300);
    double balance = 0; // the deals tell where it came from
    for (const PaperDeal& deal : book.GetDeals())
        balance += (deal.side == PaperSell ? deal.price : -deal.price) * deal.quantity * 300;
    EXPECT_NEAR(balance, 15 * 300, 0.001);
}

TEST_F(PaperBook, ASpreadThatIsNotDealtEndsWithItsDay)
{
    int day = 0;
    book.marketDay = [&day](const PaperStock&) { return day; };
    const PaperStock near { 47, "IF2701" }, far { 47, "IF2703" };
    const PaperBatch batch { .sold = { near, 1, 300, 3520 }, .bought = { far, 1, 300, 3500 } };
    const auto quotes = [](const PaperBatch&) { return PaperLegs { { .last = 5010 }, { .last = 4990 } }; };
    int number = 0;
    const auto place = [&] { ASSERT_EQ(book.PlaceBatch(batch, &number), ""); };
    place(); // before the host was there: it is of the market's first day
    day = 20261228;
    Match({});
    EXPECT_EQ(book.DealBatches(quotes), 1);
    place();
    const double free = book.GetFreeMoney();
    Match({});
    EXPECT_EQ(book.GetBatches().size(), 2u);
    day = 20261229;
    EXPECT_GT(book.GetFreeMoney(), free);
    EXPECT_EQ(book.DealBatches(quotes), 0);
    Match({});
    ASSERT_EQ(book.GetBatches().size(), 1u);
    EXPECT_TRUE(book.GetBatches()[0].isDealt);

    // An older program's file doesn't tell the day.
    place();
    const std::string file = folder.Path() + "880012345.ini";
    files::Replace(file, text::Replace(*files::Read(file), "|20261229", ""));
    ASSERT_EQ(book.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
    EXPECT_EQ(book.GetBatches().size(), 2u);
    EXPECT_EQ(book.DealBatches(quotes), 0);
}

// Whoever ends an expired one gets what it had gained, also after a restart.
TEST_F(PaperBook, ASpreadKeepsTheLastPricesOfItsLegs)
{
    const auto at = [](double sold, double bought, ModuleMarketPhase phase = MarketDeals) {
        return [=](const PaperBatch&) { return PaperLegs { { .last = sold, .phase = phase }, { .last = bought, .phase = phase } }; };
    };
    int number = 0;
    ASSERT_EQ(book.PlaceBatch({ .sold = { { 47, "IF2701" }, 1, 300, 3520 }, .bought = { { 47, "IF2703" }, 1, 300, 3500 } }, &number), "");
    ASSERT_EQ(book.DealBatches(at(3520, 3500)), 1);
    const std::string file = folder / "880012345.ini";
    const auto profitOnDisk = [&] {
        CPaperBook other;
        EXPECT_EQ(other.Open(folder.Path(), "880012345", "secret"), CPaperBook::Opened::Done);
        const PaperBatch& batch = other.GetBatches().at(0);
        return batch.Profit(batch.sold.last, batch.bought.last);
    };
    const std::string before = *files::Read(file);
    book.NotePrices(at(3510, 3500));
    EXPECT_EQ(files::Read(file), before) << "not each quote is written";
    ASSERT_EQ(book.AddPreset({ bank, PaperSell, 10.5, 300 }), "");
    EXPECT_DOUBLE_EQ(profitOnDisk(), 3000);
    book.NotePrices(at(3505, 3500, MarketClosed));
    EXPECT_DOUBLE_EQ(profitOnDisk(), 4500);
    book.NotePrices(at(0, 0)); // none comes any more
    book.NotePrices(at(3515, 3500));
    book.Close();
    EXPECT_DOUBLE_EQ(profitOnDisk(), 1500);

    // An older program's file has none.
    files::Replace(file, text::Replace(*files::Read(file), "[LastPrices]\r\n1=3515.0000|3500.0000\r\n", ""));
    EXPECT_DOUBLE_EQ(profitOnDisk(), 0);
}
