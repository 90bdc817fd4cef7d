// What quotes, books and trades of one day say about each other, for every instrument.

#include "quotehost/CompanyTexts.h"
#include "quotehost/Finance.h"
#include "quotehost/Flows.h"
#include "quotehost/Fundamentals.h"
#include "quotehost/MarketEvents.h"
#include "quotehost/Texts.h"
#include "tests/quotehost/SmallMarket.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numeric>
#include <set>

using enum InstrumentKind;

namespace
{

// One moment soon after the opening, one in mid-morning, one in the noon break and the end of the
// day, so that sums are checked while they grow, while they rest and when they are complete.
constexpr int moments[] = { SecondOf(9, 30, 40), SecondOf(10, 2, 20), SecondOf(12, 30), EndOfDay };

// The volume tested is that of the whole day, so an instrument returned here may still have no
// trade at an early second. The pointers lead into the static day of SmallMarketDay and stay valid
// as long as it does.
std::vector<const CInstrumentDay*> Traded(InstrumentKind kind)
{
    std::vector<const CInstrumentDay*> days;
    for (const auto& day : SmallMarketDay().All())
        if (day->Of().kind == kind && day->Bar().volume > 0)
            days.push_back(day.get());
    return days;
}

// The empty shared_ptr gives the board a pointer that owns nothing: the day is static, so nobody
// may delete it and no count has to be kept.
CQuoteBoard BoardAt(int second) { return { { std::shared_ptr<void>(), &SmallMarketDay() }, second }; }

// Runs from -1, with offers alone, to 1, with bids alone: 300 bid against 100 asked gives 200 /
// 400 = 0.5. At least one of the ten volumes must be above zero, or the division yields no number.
double OrderRatioOf(const QuoteRecord& quote)
{
    double bids = 0, asks = 0;
    for (int i = 0; i < 5; ++i)
        bids += quote.bidVolume[i], asks += quote.askVolume[i];
    return (bids - asks) / (bids + asks);
}

// The exchanges' own tables, in steps of the price.
int TickOf(const Instrument& it, int price)
{
    // The upper bound belongs to the finer step: 250 may move by 1, 251 has to be a multiple of 5
    // and so fails, 255 passes.
    if (it.IsHongKong())
        return price <= 250 ? 1 : price <= 500 ? 5 : price <= 10000 ? 10 : price <= 20000 ? 20 : price <= 100000 ? 50 : 100;
    // Contracts are told apart by the start of their code; whatever is neither IF nor CU has to
    // keep to steps of 100.
    return it.code.starts_with("IF") ? 20 : it.code.starts_with("CU") ? 1000 : 100;
}

} // namespace

// Adds up the list of trades independently at four moments and holds the quote against it, so that
// a terminal which sums the trades itself comes to the same figures.
TEST(TradingDay, QuoteIsTheSumOfItsTrades)
{
    const auto& today = SmallMarketDay();
    for (const auto& day : today.All()) {
        const auto& it = day->Of();
        if (it.IsIndex() || it.IsOpenFund())
            continue;
        constexpr double faceValue = 100; // of a repo its price tells the interest alone
        for (int second : moments) {
            double volume = 0, worth = 0, bought = 0;
            // Starts above any price so that the first trade replaces it; without trades the loop
            // goes on before this value could be compared.
            int high = 0, low = INT32_MAX;
            for (const auto& trade : day->TradesAt(second)) {
                volume += trade.volume;
                worth += (it.kind == InstrumentKind::Repo ? faceValue : static_cast<double>(trade.price) / it.divisor) * trade.volume;
                // A trade of the auction has no side that began it and counts half for the buyers:
                // 200 lots add 100 here.
                bought += trade.side == SideBuy ? trade.volume : trade.side == SideAuction ? trade.volume / 2 : 0;
                high = std::max(high, trade.price);
                low = std::min(low, trade.price);
            }
            const auto quote = today.QuoteAt(*day, second);
            // Trades count lots and quotes count units, so the sum is multiplied before it is
            // compared. Whole numbers of this size are exact in a double, which allows the strict
            // comparison.
            ASSERT_EQ(int { quote.volume }, volume * it.UnitsPerLot()) << it.code << " at " << second;
            if (volume == 0)
                continue;
            // A multiplier of 0 counts as 1. Ten lots at 5.20 make a worth of 52, and with lots of
            // 100 an amount of 5200.
            const double amount = worth * it.lotSize * std::max(it.multiplier, 1);
            ASSERT_NEAR(quote.amount, amount, amount * 1e-6) << it.code << " at " << second;
            ASSERT_EQ(int { quote.outerVolume }, bought * it.UnitsPerLot()) << it.code << " at " << second;
            // A price such as 5.23 has no exact binary form, so it is brought back to whole steps
            // before it is compared.
            ASSERT_EQ(std::lround(double { quote.high } * it.divisor), high) << it.code << " at " << second;
            ASSERT_EQ(std::lround(double { quote.low } * it.divisor), low) << it.code << " at " << second;
            // Worth and volume both count lots here, so lot size and multiplier cancel out; for a
            // repo the expected average is therefore its face value of 100.
            ASSERT_NEAR(today.ExtraAt(*day, second).averagePrice, worth / volume, worth / volume * 1e-6) << it.code << " at " << second;
        }
    }
}

// Collects the prices of history, trades and two books in one set, so that a price which occurs a
// thousand times is tested once.
TEST(TradingDay, FuturesAndHongKongPricesLieOnTheirTicks)
{
    for (auto kind : { Future, HongKongShare, HongKongWarrant })
        for (const auto* day : Traded(kind)) {
            const auto& it = day->Of();
            std::set<int> prices;
            // The reference price is held to the tick as well, not just what has been traded.
            for (const auto& bar : SmallMarket().HistoryOf(it, day->Bar().day).bars)
                prices.insert({ bar.reference, bar.open, bar.high, bar.low, bar.close });
            for (const auto& trade : day->TradesAt(EndOfDay))
                prices.insert(trade.price);
            // At 9:20 the continuous trade of Hong Kong has not begun, at 14:10 it is under way. A
            // level that is left at 0 passes, as 0 is a multiple of every step.
            for (int second : { SecondOf(9, 20), SecondOf(14, 10) }) {
                const auto book = day->BookAt(second, day->At(second));
                prices.insert(std::begin(book.bid), std::end(book.bid));
                prices.insert(std::begin(book.ask), std::end(book.ask));
            }
            for (int price : prices)
                ASSERT_EQ(price % TickOf(it, price), 0) << it.code << " " << price;
        }
}

// Of a fund that has split or merged its units they are those of the adjusted chart.
TEST(TradingDay, TheYearsHighAndLowAreInPricesOfToday)
{
    const auto& today = SmallMarketDay();
    for (const char* code : { "159919", "159937" }) {
        const CInstrumentDay& fund = *today.Find(0, code);
        const History history = today.Market().HistoryOf(fund.Of(), today.Day());
        double high = 0, low = 1e9;
        // About a year of trading days. The span needs at least 244 bars, so the two funds must
        // have a history of that length.
        for (const DayBar& bar : std::span(history.bars).last(244)) {
            // Brings an old price to today's units and out of whole steps at once. If the units
            // have doubled since and the divisor is 1000, this is 2000, and an old high of 3000
            // becomes 1.5.
            const double units = history.bars.back().totalShares / bar.totalShares * fund.Of().divisor;
            high = std::max(high, bar.high / units);
            low = std::min(low, bar.low / units);
        }
        const DsQuoteExtraRecord extra = today.ExtraAt(fund, EndOfDay);
        EXPECT_NEAR(extra.yearHigh, high, high * 1e-6) << code;
        EXPECT_NEAR(extra.yearLow, low, low * 1e-6) << code;
    }
}

// In the morning nobody knows where the day's high will be.
TEST(TradingDay, TheYearsHighAndLowCountTheDayAsFarAsItHasCome)
{
    // Counts the moments at which the day still had a new high or low before it; without a single
    // one the test could not notice a look ahead.
    int newOnes = 0;
    for (const auto* contract : Traded(Future)) {
        // Ends on the day before, because today's bar already holds the final high and low.
        const History history = SmallMarket().HistoryOf(contract->Of(), contract->Bar().day - 1);
        // With today these make the 244 days of a year; a contract listed more recently has fewer,
        // and asking the span for more than it holds would be undefined.
        const std::span<const DayBar> year = std::span(history.bars).last(std::min<size_t>(history.bars.size(), 243));
        for (int second : moments) {
            const Moment now = contract->At(second);
            // The reference price counts as one of the day's prices, so the range takes it in even
            // if no trade has touched it.
            int high = std::max(now.high, contract->Bar().reference), low = std::min(now.low, contract->Bar().reference);
            for (const DayBar& bar : year)
                high = std::max(high, bar.high), low = std::min(low, bar.low);
            const DsQuoteExtraRecord extra = SmallMarketDay().ExtraAt(*contract, second);
            EXPECT_EQ(std::lround(extra.yearHigh * contract->Of().divisor), high) << contract->Of().code << " at " << second;
            EXPECT_EQ(std::lround(extra.yearLow * contract->Of().divisor), low) << contract->Of().code << " at " << second;
            // The bar knows the whole day. If it goes beyond the range found so far, the record
            // comes later than this second, and the extra record was just shown not to tell it.
            newOnes += contract->Bar().high > high || contract->Bar().low < low;
        }
    }
    EXPECT_GT(newOnes, 0);
}

// Works out the figures from two separately built days, which must agree to the last bit: net
// assets may not follow the daily price.
TEST(TradingDay, HongKongCompaniesOwnTheSameOnTheNextDay)
{
    const CTradingDay& today = SmallMarketDay();
    const CTradingDay before(SmallMarket(), today.Day() - 1);
    for (const auto* company : Traded(HongKongShare)) {
        // The two days hold different objects for the same company, so it is found by its number.
        // The result is used without a check, which needs every company of today to be present on
        // the day before.
        const auto earlier = std::ranges::find(before.Market(2), company->Of().number, [](const auto& one) { return one->Of().number; });
        const double netAssets = HongKongFiguresOf(today, *company).netAssets;
        EXPECT_EQ(HongKongFiguresOf(before, **earlier).netAssets, netAssets) << company->Of().code;
        const double price = static_cast<double>(company->Bar().close) / company->Of().divisor;
        // Keeps the figure in a believable relation to the price: at a close of 50 it has to lie
        // between 5 and 500.
        EXPECT_TRUE(netAssets > price / 10 && netAssets < price * 10) << company->Of().code << " " << price << " " << netAssets;
    }
}

// A terminal adds the newest row to its list of trades from the quote alone.
TEST(TradingDay, ExtendedQuoteTellsItsLastTrade)
{
    const auto& today = SmallMarketDay();
    for (auto kind : { Future, HongKongShare })
        for (const auto* day : Traded(kind)) {
            const int second = SecondOf(14, 26, 31);
            // Taking the last element needs at least one trade by 14:26:31, which Traded alone
            // doesn't promise, as it looks at the whole day.
            const auto last = day->TradesAt(second).back();
            const auto quote = today.QuoteAt(*day, second);
            EXPECT_EQ(int { today.ExtraAt(*day, second).tradeSecond }, last.second) << day->Of().code;
            // The two lowest bits of the flags hold the side; the bits above them may carry
            // something else, as they do for bonds, and are masked out.
            EXPECT_EQ(quote.flags & 3, last.side) << day->Of().code;
            // For a Hong Kong share the low byte of the count must be zero: 256 would pass, 257
            // would not. Futures are free to use it.
            EXPECT_TRUE(kind == Future || (quote.tradeCount & 0xFF) == 0) << day->Of().code << " has a letter beside its trade";
        }
}

TEST(TradingDay, SpeedLeadsFromTheTradesOfFiveMinutesAgoToTheLastOne)
{
    // The running minute, 10:02, and the five full ones before it count, from 9:57 on. The price
    // to compare with is thus the last one up to 9:56:59.
    const int now = SecondOf(10, 2, 20), before = SecondOf(9, 56, 59);
    for (auto kind : { Share, Future })
        for (const auto* day : Traded(kind)) {
            const auto earlier = day->TradesAt(before), all = day->TradesAt(now);
            // Without a trade by then there is no price to start from. Where there is one, the
            // longer list isn't empty either, so its last element can be taken below.
            if (earlier.empty())
                continue;
            const double then = earlier.back().price, last = all.back().price;
            // In percent of the older price: from 10.00 to 10.20 is 2.
            EXPECT_NEAR(SmallMarketDay().ExtraAt(*day, now).speed, 100 * (last - then) / then, 1e-3) << day->Of().code;
        }
}

// Checks first that the flow and the quote of today agree on who bought, then that on days of
// strong moves the side which pushed the price had the larger part of the volume.
TEST(TradingDay, BuyersOutweighSellersWhereThePriceRose)
{
    int strongDays = 0;
    const CQuoteBoard board = BoardAt(SecondOf(10, 2));
    for (const auto* today : Traded(Share)) {
        const auto& quote = board.QuoteOf(*today);
        double net = 0;
        for (const auto& size : FlowBetween(board, *today, FlowVolume, 0, board.Second()).byDeal)
            net += size[0] - size[1];
        // Bought less sold is twice the bought part less the whole: of 1000 with 600 bought, 1200
        // - 1000 = 200, the same as 600 - 400. The factor is a double so that a result below zero
        // doesn't wrap.
        EXPECT_NEAR(net, 2.0 * quote.outerVolume - quote.volume, 0.5) << today->Of().code;

        const auto bars = SmallMarket().HistoryOf(today->Of(), today->Bar().day).bars;
        for (const auto& bar : std::span(bars).last(std::min<size_t>(bars.size(), 30))) {
            // Judges the day by its average price, not its close, since a jump in the last minutes
            // says little about who bought during the day.
            const double move = bar.Average() / bar.reference - 1;
            if (std::fabs(move) < 0.05)
                continue;
            const auto close = CInstrumentDay(SmallMarket(), today->Of(), bar.day).At(EndOfDay);
            const double buyers = static_cast<double>(close.outer) / close.volume;
            // On a day of falling prices the sellers' part is taken instead, so one bound of 55
            // percent serves both directions.
            EXPECT_GT(move > 0 ? buyers : 1 - buyers, 0.55) << today->Of().code << " day " << bar.day;
            ++strongDays;
        }
    }
    // Guards against an empty proof: with too few strong days the loop above would have compared
    // next to nothing.
    EXPECT_GT(strongDays, 10);
}

// Walks through the morning in steps of 20 seconds and compares each flow with the one before.
// Sums since the opening can only grow, so a drop would mean that earlier trades had been put into
// another size.
TEST(TradingDay, WhatTheSizesHaveBoughtAndSoldNeverBecomesLess)
{
    std::map<const CInstrumentDay*, OrderFlow> before;
    for (int second = SecondOf(9, 30); second <= SecondOf(11, 30); second += 20) {
        const CQuoteBoard board = BoardAt(second);
        for (const auto* day : Traded(Share)) {
            // The exchange stores the new flow and hands back the last one in a single step. At
            // the first look the map creates an empty flow, so the start is compared with zero.
            const OrderFlow flow = FlowBetween(board, *day, FlowVolume, 0, second), earlier = std::exchange(before[day], flow);
            // Runs over size and side with one counter: 3 is size 1, sold. The small allowance
            // covers rounding.
            for (int i = 0; i < 2 * OrderClasses; ++i)
                ASSERT_GE(flow.byDeal[i / 2][i % 2], earlier.byDeal[i / 2][i % 2] - 0.001)
                    << day->Of().code << " at " << second << " size " << i / 2;
        }
    }
}

// Compares the lead of buyers among the largest orders at 10:02 with the way the price still has
// to go. If flows were made from the known close, the two would go together and give the end of
// the day away.
TEST(TradingDay, LargeOrdersDontKnowWhereTheDayWillEnd)
{
    const CQuoteBoard board = BoardAt(SecondOf(10, 2));
    double products = 0, squares[2] = {};
    for (const auto* day : Traded(Share)) {
        const OrderFlow flow = FlowBetween(board, *day, FlowVolume, 0, board.Second());
        // Measured from the price of that second, not from the reference, so what has already
        // happened by then doesn't count.
        const double rise = static_cast<double>(day->Bar().close) / day->LastAt(board.Second()) - 1;
        // Divided by the whole flow, so that a much traded share weighs no more than a quiet one.
        const double lead = (flow.byOrder[0][0] - flow.byOrder[0][1]) / flow.total;
        products += rise * lead;
        squares[0] += rise * rise;
        squares[1] += lead * lead;
    }
    // A correlation without taking off the means, between 0 for unrelated and 1 for proportional
    // values. The sign is dropped, since a steady opposite lead would betray the close just as
    // well.
    EXPECT_LT(std::fabs(products) / std::sqrt(squares[0] * squares[1]), 0.25);
}

TEST(TradingDay, TheFlowOfASectorIsThatOfItsMembers)
{
    constexpr int Minutes = 5, Columns[] = { 211, 212, 216, 217, 226 }; // of all and of large orders: today, just now, in 5 days
    const CQuoteBoard board = BoardAt(SecondOf(10, 2, 20));
    int sectors = 0;
    for (const auto& index : SmallMarketDay().Market(Shanghai)) {
        const auto members = SmallMarketDay().MembersOf(index->Of());
        // The market holds more than indices, so most likely members are counted here: what has at
        // most one doesn't qualify as a sector.
        sectors += members.size() > 1;
        for (const int column : Columns) {
            double sum = 0, amount = 0;
            for (const auto* member : members) {
                sum += FlowColumnValue(board, *member, Minutes, column).value();
                // The amount sets the allowed error. Column 226 covers five days, which may have
                // been far busier than today, so it gets twenty times today's amount as its
                // measure.
                amount += board.QuoteOf(*member).amount * (column == 226 ? 20 : 1);
            }
            const double flow = FlowColumnValue(board, *index, Minutes, column).value();
            // Instruments without members pass untested. With an amount of 1,000,000 the sum may
            // be off by 200, which leaves room for rounding in the members' values.
            EXPECT_TRUE(members.empty() || std::fabs(flow - sum) <= amount * 0.0002)
                << index->Of().code << " " << column << ": " << flow << " for " << sum;
        }
    }
    EXPECT_GT(sectors, 10);
}

// The host sorts by these columns what the terminal works out of the same counts.
TEST(TradingDay, FlowOfSeveralDaysIsTheSumOfEachDay)
{
    // 13:02 is chosen so that the last five minutes of trade lie on both sides of the noon break.
    constexpr int Rise5Days = 209, Inflow = 211, RecentInflow = 216, Inflow5Days = 226, Minutes = 5, Second = SecondOf(13, 2);
    const CQuoteBoard board = BoardAt(Second);
    for (const auto* day : Traded(Share)) {
        const auto& quote = board.QuoteOf(*day);
        const auto value = [&](int column) { return FlowColumnValue(board, *day, Minutes, column).value(); };
        // Ends on the day before, as today comes from the board: with the last four of these bars
        // it makes five days. A younger share simply has fewer.
        const auto bars = SmallMarket().HistoryOf(day->Of(), day->Bar().day - 1).bars;
        // The three sums begin with today's part and take in the past days one by one; growth is a
        // factor and is multiplied.
        double inflow = value(Inflow), amount = quote.amount, growth = quote.last / quote.prevClose;
        for (const auto& bar : std::span(bars).last(std::min<size_t>(bars.size(), 4))) {
            const auto stored = DayStatisticsOf(SmallMarket(), day->Of(), bar).flow;
            // There are four counts for each size, of which the third and fourth are taken, bought
            // and sold: 6 and 7 for size 1. A count equal to FullCount stands for the whole scale,
            // half of it for half the scale.
            for (int size = 0; size < OrderClasses; ++size)
                inflow += (stored.groupB[size * 4 + 2] - stored.groupB[size * 4 + 3]) * double { stored.scaleB } / FullCount;
            amount += bar.amount;
            // Each day is measured against its own reference price, and the factors are chained:
            // 1.02 and 1.03 make 1.0506, a rise of 5.06 percent.
            growth *= static_cast<double>(bar.close) / bar.reference;
        }
        EXPECT_NEAR(value(Inflow5Days), inflow, amount * 0.0002) << day->Of().code;
        EXPECT_NEAR(value(Rise5Days), (growth - 1) * 100, 0.001) << day->Of().code;

        // Five minutes of trade reach back over the noon break.
        double recent = 0;
        // Back from 13:02 there are 13:01 and 13:00, then 11:29, 11:28 and 11:27. What isn't
        // marked as bought counts as sold, which is right as long as no auction falls into this
        // window.
        for (const auto& trade : day->TradesAt(Second))
            recent += trade.second < SecondOf(11, 27) ? 0 : trade.side == SideBuy ? trade.amount : -trade.amount;
        EXPECT_NEAR(value(RecentInflow), recent, quote.amount * 0.0003) << day->Of().code;
    }
}

// A terminal shows the one beside the chart and in its lists, the other as what the main force has bought.
TEST(TradingDay, LargeOrdersHaveBoughtAsMuchAsCameInWithThem)
{
    constexpr int LargeInflow = 212, LargeInflow5Days = 227, Minutes = 5;
    const CQuoteBoard board = BoardAt(SecondOf(13, 7));
    for (const auto* day : Traded(Share)) {
        const FlowStatRecord today = FlowRecordAt(board, *day);
        const auto& sizes = today.counts[FlowAmount];
        // The first two sizes together are the large orders, bought less sold. The counts are
        // fractions of the day's amount, so they are multiplied by the factor and divided by
        // FullCount.
        double bought = (sizes[0][0] + sizes[1][0] - sizes[0][1] - sizes[1][1]) * double { today.factors[FlowAmount] } / FullCount;
        double amount = today.factors[FlowAmount];
        EXPECT_NEAR(FlowColumnValue(board, *day, Minutes, LargeInflow).value(), bought, amount * 0.0001) << day->Of().code;

        // Four past days and today make five. PastDays leaves today out, so nothing is counted
        // twice.
        for (const DayBar& bar : day->PastDays().last(std::min<size_t>(day->PastDays().size(), 4))) {
            const auto stored = DayStatisticsOf(SmallMarket(), day->Of(), bar).flow;
            const auto& counts = stored.groupB;
            // Of the four counts for each size these are the first two, not the third and fourth
            // which the sum over all sizes uses in the test above: 0 and 1 for size 0, 4 and 5 for
            // size 1.
            bought += (counts[0] + counts[4] - counts[1] - counts[5]) * double { stored.scaleB } / FullCount;
            amount += bar.amount;
        }
        EXPECT_NEAR(FlowColumnValue(board, *day, Minutes, LargeInflow5Days).value(), bought, amount * 0.0001) << day->Of().code;
    }
}

TEST(TradingDay, TheOrdersOfTheWidestIndexStayPositive)
{
    QuoteRecord quote {};
    quote.volume = 1'202'485'000;
    QuoteDepthRecord depth {};
    depth.totalBidVolume = depth.totalAskVolume = 568'174'000;
    const FlowStatHeader header = FlowHeaderAt(quote, depth);
    // The header holds signed 32-bit numbers. What doesn't fit has to stop at 2,147,483,647, since
    // a wrapped value would reach the terminal as a negative one.
    EXPECT_EQ(header.buyPlaced, INT32_MAX);
    EXPECT_EQ(header.sellPlaced, INT32_MAX);
}

// The old volumes against today's float would make half of it where ten shares have become twenty.
TEST(TradingDay, TheTurnoverOfSeveralDaysCountsTheSharesOfEachDay)
{
    constexpr int Turnover10Days = 207, Minutes = 5;
    for (const auto* listed : Traded(Share)) {
        const Instrument& share = listed->Of();
        // Searches the generated history for a share whose capital has changed, instead of naming
        // one, so the test doesn't hang on a certain code.
        const auto changes = SmallMarket().HistoryOf(share, listed->Bar().day).changes;
        const auto bonus = std::ranges::find(changes, GbbqRightsListed, &CapitalChange::category);
        if (bonus == changes.end())
            continue;
        // Three days after the change the window of ten days holds both old and new share counts;
        // with one kind alone a wrong float couldn't be noticed.
        const CTradingDay today(SmallMarket(), bonus->day + 3);
        const CInstrumentDay& day = *today.Find(share.market, share.code);
        const auto bars = SmallMarket().HistoryOf(share, today.Day()).bars;
        double turnover = 0;
        // In percent, with the float in units of ten thousand shares: 50,000 lots of 100 are
        // 5,000,000 shares, and over a float of 10,000 units that gives 5,000,000 / 1,000,000 = 5.
        for (const DayBar& bar : std::span(bars).last(10))
            turnover += bar.volume * share.lotSize / (bar.floatShares * 100.0);
        // The board doesn't own the day it is given here, so the local day must outlive it.
        const CQuoteBoard board({ std::shared_ptr<void>(), &today }, EndOfDay);
        EXPECT_NEAR(FlowColumnValue(board, day, Minutes, Turnover10Days).value(), turnover, 0.001) << share.code;
        // One such share is enough. The loop ends without a return only if none was found, and
        // that is a failure.
        return;
    }
    FAIL() << "no share has become several";
}

// Two bounds from two sides: within six seconds the balance of the book hardly moves, within half
// an hour it must have moved. The second one keeps a frozen book from passing.
TEST(TradingDay, BookChangesSlowly)
{
    double quick = 0, slow = 0;
    const auto shares = Traded(Share);
    for (const auto* day : shares) {
        const auto ratioAt = [&](int second) { return OrderRatioOf(SmallMarketDay().QuoteAt(*day, SecondOf(10, 2) + second)); };
        quick += std::fabs(ratioAt(6) - ratioAt(0));
        slow += std::fabs(ratioAt(1800) - ratioAt(0));
    }
    EXPECT_LT(quick / std::ssize(shares), 0.03);
    EXPECT_GT(slow / std::ssize(shares), 0.15);
}

TEST(TradingDay, OrdersBehindTheBookKeepWithinThePriceLimits)
{
    for (const auto* day : Traded(Share)) {
        // Takes the limits of that very day from its bar and turns them from whole steps into the
        // price that the depth record holds.
        const auto limit = [&](bool isUp) {
            return CMarket::LimitOn(day->Of(), day->Bar(), isUp) / static_cast<double>(day->Of().divisor);
        };
        for (const int second : moments) {
            const QuoteDepthRecord depth = SmallMarketDay().DepthAt(*day, second);
            EXPECT_LE(depth.averageAsk, limit(true) + 0.0005) << day->Of().code;
            const Book book = day->BookAt(second, day->At(second));
            // The type of the start value decides in which type the sum is kept, hence the 64
            // bits.
            const auto shown = std::accumulate(std::begin(book.askVolume), std::end(book.askVolume), std::int64_t(0));
            // Either the tenth level is empty or it stands at the limit, within half a cent. Then
            // nothing can lie behind the book, and the total must equal what is shown; otherwise
            // it has to differ.
            const bool reachesLimit = depth.ask[4] == 0 || depth.ask[4] > limit(true) - 0.005; // the tenth
            if (day->At(second).last > 0) {
                EXPECT_EQ(depth.totalAskVolume == shown, reachesLimit) << day->Of().code;
            }
            // An average of 0 is no price but the lack of one, and would fail against the lower
            // limit.
            if (depth.averageBid > 0) {
                EXPECT_GE(depth.averageBid, limit(false) - 0.0005) << day->Of().code;
            }
        }
    }
}

// Follows the auction from 9:15 to 9:25: its last book has to show the price and volume that then
// appear as the first trade, and the volume must not come in evenly.
TEST(TradingDay, AuctionGathersInLumpsAndEndsInTheFirstTrade)
{
    for (const auto* day : Traded(Share)) {
        // Access with a check: a share without a trade at 9:25 ends the test with an exception
        // instead of reading past the list.
        const auto first = day->TradesAt(SecondOf(9, 25)).at(0);
        const auto end = day->BookAt(SecondOf(9, 25), {});
        EXPECT_EQ(std::pair(end.bid[0], end.bidVolume[0]), std::pair(first.price, first.volume)) << day->Of().code;

        double largest = 0, before = 0;
        // Forty steps of 15 seconds. Spread evenly, each would bring 2.5 percent of the final
        // volume.
        for (int second = SecondOf(9, 15); second <= SecondOf(9, 25); second += 15) {
            const double volume = day->BookAt(second, {}).bidVolume[0];
            // Takes the growth since the last look and keeps the present volume for the next. The
            // first look counts from zero, so what is there at 9:15 is a step too.
            largest = std::max(largest, volume - std::exchange(before, volume));
        }
        EXPECT_GT(largest, first.volume * 0.05) << day->Of().code; // twice the step of a ramp
    }
}

// Its limits are wider then: far above the issue price there are still offers.
TEST(TradingDay, NewShareHasOrdersOnBothSides)
{
    const auto& all = SmallMarket().All();
    // A listing day above zero means that the share came to the market within the generated
    // calendar, so its first day can be built.
    const auto young = std::ranges::find_if(all, [](const Instrument& it) { return it.kind == Share && it.listedDay > 0; });
    ASSERT_NE(young, all.end());
    const CTradingDay firstDay(SmallMarket(), young->listedDay);
    const auto day = std::ranges::find(firstDay.All(), young->number, [](const auto& one) { return one->Of().number; });
    ASSERT_NE(day, firstDay.All().end());
    const auto now = (*day)->At(SecondOf(9, 31));
    // The test says something only if the price has already left the usual limits; a book cut off
    // there would have no offers.
    ASSERT_GT(now.last, CMarket::LimitOf(*young, (*day)->Bar().reference, true));
    const auto book = (*day)->BookAt(SecondOf(9, 31), now);
    EXPECT_GT(book.bid[0], 0);
    EXPECT_GT(book.ask[0], 0);
}

TEST(TradingDay, PricesDoNotClingToTheirHighOrLow)
{
    for (const auto* day : Traded(Share)) {
        const auto& bar = day->Bar();
        // With a range below 30 steps nearly every minute would be close to one end.
        if (bar.high - bar.low < 30)
            continue;
        for (bool isUp : { true, false }) {
            const int extreme = isUp ? bar.high : bar.low;
            // Near means within a fortieth of the range, in whole steps: 10 for a range of 400,
            // and 0 for one of 30, where the close must hit the extreme itself.
            const auto isNear = [&](const MinuteBar& minute) { return std::abs(minute.close - extreme) <= (bar.high - bar.low) / 40; };
            // A share that has reached its price limit may well rest there, so that end isn't
            // tested.
            if (extreme != CMarket::LimitOf(day->Of(), bar.reference, isUp)) {
                EXPECT_LT(std::ranges::count_if(day->Path().Minutes(), isNear), 40) << day->Of().code;
            }
        }
    }
}

TEST(TradingDay, OpenFundShowsItsLastPublishedValue)
{
    const auto& today = SmallMarketDay();
    for (const auto& day : today.Market(2)) {
        const auto& it = day->Of();
        if (!it.IsOpenFund())
            continue;
        const auto bars = SmallMarket().HistoryOf(it, today.Day()).bars;
        // In the morning today's value isn't out yet, so the last bar but one counts, with its
        // date of the 23rd. At the end of the day it is the last bar, dated the 24th.
        for (auto [second, back, date] : { std::tuple { SecondOf(10, 2), 2u, 20261223 }, { EndOfDay, 1u, 20261224 } }) {
            const auto& bar = bars[bars.size() - back];
            const auto quote = today.QuoteAt(*day, second);
            EXPECT_FLOAT_EQ(quote.last, 1.0f * bar.close / it.divisor) << it.code;
            EXPECT_FLOAT_EQ(quote.prevClose, 1.0f * bar.reference / it.divisor) << it.code;
            EXPECT_EQ(int { today.ExtraAt(*day, second).date }, date) << it.code;
            // For a money fund the price is a yearly yield in percent and netValue the income of
            // one day for ten thousand units: 0.5 * 365 / 100 = 1.825.
            if (it.kind == MoneyFund)
                EXPECT_NEAR(quote.netValue * 365 / 100, quote.last, 0.001) << it.code;
            else
                EXPECT_GE(float { quote.netValue }, float { quote.last }) << it.code;
        }
    }
}

// Rebuilds from the news files the lines that the basic data should show and compares them share
// by share. Multisets are used so that a line told twice must also be there twice, while its place
// doesn't matter.
TEST(TradingDay, TheBasicDataOfAShareTellTheNewsThatItsChartsMark)
{
    // Positions within a line of the news file: the date takes eight characters after the bracket,
    // the code six.
    constexpr size_t dateAt = 1, codeAt = 17;
    std::string files;
    for (const int category : { CompanyNotices, CompanyNews })
        files += CompanyNewsFile(SmallMarket(), SmallMarketDay().Day(), category);
    // The keys are views into the string of files, which must therefore stay unchanged while this
    // map is in use.
    std::map<std::string_view, std::multiset<std::string>> marked;
    for (const std::string_view line : text::Split(files, '\n')) {
        // Puts the line into the form of the basic data: two spaces, date, two spaces, title. The
        // title begins two characters behind the closing bracket.
        if (line.starts_with('['))
            marked[line.substr(codeAt, 6)].insert(
                "  " + Dated(text::ToInt(line.substr(dateAt, 8))) + "  " + std::string(line.substr(line.find(']') + 2)));
    }
    for (const CInstrumentDay* share : Traded(Share)) {
        const std::string latest = CompanyTexts(SmallMarketDay(), *share).front().text;
        std::multiset<std::string> told;
        // If the heading is missing, substr throws and the test fails, rather than comparing two
        // empty sets.
        for (const std::string_view line : text::Split(std::string_view(latest).substr(latest.find("最新消息")), '\n')) {
            // News lines are known by two spaces and the first digit of a year from 2000 on;
            // headings and other lines drop out.
            if (line.starts_with("  2"))
                told.emplace(line);
        }
        EXPECT_EQ(told, marked[share->Of().code]) << share->Of().code;
    }
    // Two empty sets would be equal as well, so at least one share must really have news.
    EXPECT_GT(marked["600000"].size(), 3u);
    const CTradingDay dayBefore(SmallMarket(), SmallMarketDay().Day() - 1);
    // The titles of this day's market comments must already stand in the file written for the day
    // before.
    for (const NewsItem& comment : NewsOf(SmallMarketDay(), MarketComments))
        EXPECT_NE(NewsFile(dayBefore, MarketComments).find(comment.title), std::string::npos) << comment.title;
}

TEST(TradingDay, WhatCompaniesToldInTheMorningIsStillKnownTheNextDay)
{
    size_t told = 0;
    for (int day = SmallMarketDay().Day() - 5; day < SmallMarketDay().Day(); ++day) {
        // Bracket, date and space pick the lines of that very day out of a file that may hold
        // older ones too.
        const std::string date = text::Format("[%d ", SmallMarket().Calendar().DateOf(day));
        const std::string then = CompanyNewsFile(SmallMarket(), day, CompanyNews),
                          next = CompanyNewsFile(SmallMarket(), day + 1, CompanyNews);
        for (const std::string_view line : text::Split(then, '\n')) {
            if (line.starts_with(date)) {
                // The whole line is searched for, so a changed time or title counts as lost, not
                // just a missing entry.
                EXPECT_NE(next.find(line), std::string::npos) << line;
                ++told;
            }
        }
    }
    EXPECT_GT(told, 0u);
}

// New shares leave the earnings of a share as they were reported.
TEST(TradingDay, TheBasicDataCountTheSharesOfEachReport)
{
    const Report yearEnd { 2025, 4 };
    // The day's number within the calendar, by which the bars are searched; a share without a bar
    // on exactly that day is passed over.
    const int then = SmallMarket().Calendar().DayOf(yearEnd.EndDate());
    int changed = 0;
    for (const CInstrumentDay* share : Traded(Share)) {
        const auto bars = SmallMarket().HistoryOf(share->Of(), SmallMarketDay().Day()).bars;
        const auto bar = std::ranges::find(bars, then, &DayBar::day);
        // Only shares whose number has grown by at least 15 percent are of use: otherwise earnings
        // over today's shares and over those of the report would look nearly alike.
        if (bar == bars.end() || share->Bar().totalShares < bar->totalShares * 1.15f)
            continue;
        ++changed;
        const float profit = FinanceOf(share->Of(), *bar, yearEnd).figures[NetProfit];
        const std::string text = CompanyTexts(SmallMarketDay(), *share).front().text;
        const size_t line = text.find("每股收益(元)");
        ASSERT_NE(line, std::string::npos);
        const std::string shown = text.substr(line, text.find("\r\n", line) - line);
        // Reads the number behind the last space of the line. A profit of 50,000 over 10,000 share
        // units gives 50,000 / 10 / 10,000 = 0.50; the text rounds to hundredths, hence the
        // allowance of half of one.
        EXPECT_NEAR(std::atof(shown.c_str() + shown.rfind(' ')), profit / 10 / bar->totalShares, 0.0051) << share->Of().code;
    }
    EXPECT_GT(changed, 0);
}

// What it trades at are dollars, what it earns are yuan.
TEST(TradingDay, ABShareIsValuedInOneMoney)
{
    for (const auto& [market, code, price, rate] : { std::tuple(1, "900901", "美元", 6.8), { 0, "200011", "港元", 0.87 } }) {
        const CInstrumentDay& share = *SmallMarketDay().Find(market, code);
        const std::string text = CompanyTexts(SmallMarketDay(), share).front().text;
        // Reads the number behind the first place where the label stands; atof skips the spaces
        // before it and stops at the first character that doesn't belong to it.
        const auto figure = [&text](std::string_view label) { return std::atof(text.c_str() + text.find(label) + label.size()); };
        EXPECT_NE(text.find(price, text.find("昨日收盘")), std::string::npos) << code;
        // A close of 0.50 dollars is 3.40 yuan at 6.8; over net assets of 1.70 yuan this gives
        // 2.0. Two percent are allowed because the three figures are read as rounded in the text.
        EXPECT_NEAR(figure("昨日收盘") * rate / figure("每股净资产(元)"), figure("市净率"), 0.02 * figure("市净率")) << code;
    }
}

TEST(TradingDay, BondsHaveAYieldBesideTheSideOfTheirTrade)
{
    for (const auto* day : Traded(Bond)) {
        const auto quote = SmallMarketDay().QuoteAt(*day, EndOfDay);
        // Above the two bits of the side the flags hold the yield in hundredths of a percent: 1001
        // is 250 * 4 + 1, so 2.50 percent and side 1.
        const double yield = (quote.flags >> 2) * 0.01;
        EXPECT_TRUE(yield > 1 && yield < 7) << day->Of().code << " " << yield;
        EXPECT_EQ(quote.flags & 3, day->At(EndOfDay).trade.side);
    }
}

TEST(TradingDay, AAndBSharesAddUpToTheirMarketAtEverySecond)
{
    const auto& today = SmallMarketDay();
    for (int second : moments) {
        // Looks the index up by its code in market 1. The result is used without a check, so these
        // three codes must be part of the small market.
        const auto amountOf = [&](const char* code) { return double { today.QuoteAt(*today.Find(1, code), second).amount }; };
        EXPECT_NEAR(amountOf("999998") + amountOf("999997"), amountOf("999999"), amountOf("999999") * 1e-4) << second;
    }
}

TEST(TradingDay, AnIndexTradesWhatItsMembersDo)
{
    const auto& today = SmallMarketDay();
    for (const auto& day : today.All()) {
        double amount = 0;
        for (const CInstrumentDay* member : today.MembersOf(day->Of()))
            amount += today.QuoteAt(*member, EndOfDay).amount;
        // Where no member has traded, or there are none, zero is compared with zero; the amount of
        // a plain share has no members to be measured by.
        const double told = amount > 0 ? double { today.QuoteAt(*day, EndOfDay).amount } : 0;
        EXPECT_NEAR(told, amount, amount * 1e-6) << day->Of().code;
    }
}

TEST(TradingDay, IndexCountsTheMembersThatHaveJustRisen)
{
    const auto& today = SmallMarketDay();
    const auto& index = *today.Find(1, "999998");
    // Counted from 9:30 as minute 0, this is the one from 10:01 to 10:02, the last that is
    // complete at the second asked for.
    const int minute = 31;
    int risen = 0;
    // A member may be missing from the day, and a newly listed one doesn't count until
    // FirstIndexedDay days have passed; both are left out, as the index must do.
    for (int number : SmallMarket().MembersOf(index.Of()))
        if (const auto* member = today.Find(number); member && SmallMarket().IsListed(member->Of(), today.Day() - FirstIndexedDay))
            risen += member->Path().Minute(minute).close > member->Path().Minute(minute - 1).close;
    EXPECT_EQ(float { today.QuoteAt(index, SecondOf(10, 2)).jump }, risen);
}

TEST(TradingDay, TheUsualVolumeLeavesOutASuspension)
{
    const int today = SmallMarket().Calendar().DayOf(SmallMarketDate);
    int resumed = 0;
    for (const auto* share : Traded(Share)) {
        const auto bars = SmallMarket().HistoryOf(share->Of(), today).bars;
        // Finds the first five bars in a row without volume. The end of that range is the bar
        // after them, which doesn't exist if the history stops there.
        const auto pause = std::ranges::search_n(bars, 5, 0u, {}, &DayBar::volume);
        if (pause.empty() || pause.end() == bars.end())
            continue;
        const CInstrumentDay day(SmallMarket(), share->Of(), pause.end()->day);
        // Volume per minute against the usual one, with 240 minutes in a day. Had the five empty
        // days gone into the average, the divisor would be tiny and the ratio huge.
        EXPECT_LT(day.Bar().volume / 240.0 / day.MinuteVolume(), 50) << share->Of().code;
        // A longer suspension goes on after the fifth bar. Its volume of 0 passes the check above,
        // so it isn't counted as a proof.
        resumed += day.Bar().volume > 0;
    }
    EXPECT_GT(resumed, 0);
}

// Terminals divide by it: of two lots a minute none may get lost.
TEST(TradingDay, TheUsualVolumeIsRoundedInTheUnitOfQuotes)
{
    int thin = 0;
    for (auto kind : { Share, Future, HongKongShare }) {
        for (const auto* day : Traded(kind)) {
            const auto& it = day->Of();
            const auto bars = SmallMarket().HistoryOf(it, day->Bar().day).bars;
            // Five past days and today are needed.
            if (bars.size() < 6)
                continue;
            double lots = 0;
            // The five days before today: the last six without the newest.
            const auto past = std::span(bars).last(6).first(5);
            for (const DayBar& bar : past)
                lots += bar.volume;
            // 2400 lots in five days of 240 minutes are 2 lots a minute, and with 100 units to the
            // lot 200.
            const double exact = lots * it.UnitsPerLot() / 5 / HoursOf(it).Minutes();
            // Below one unit rounding says nothing, and days without volume fall under the rule
            // for suspensions above.
            if (exact < 1 || std::ranges::count(past, 0u, &DayBar::volume))
                continue;
            // Half a unit is the most that rounding may take. Rounded in lots, 2.3 lots of 100
            // units would lose 30.
            EXPECT_NEAR(day->MinuteVolume(), exact, 0.5001) << it.code;
            // Counts instruments below 20 lots a minute, where rounding in lots would be felt.
            thin += exact < 20 * it.UnitsPerLot();
        }
    }
    EXPECT_GT(thin, 0);
}

TEST(TradingDay, TheMovesOfAMinuteNameEachShareOnce)
{
    const CQuoteBoard board({ std::shared_ptr<void>(), &SmallMarketDay() }, SecondOf(10, 30));
    const auto events = EventsOf(board, 1);
    std::set<std::tuple<int, int, std::string>> told;
    // Insertion fails if the same hour, minute and code are already there. The time is packed as
    // minute and second, so 3015 gives minute 30; the code is read with its length of six.
    for (const DeepWarnRecord& event : events)
        EXPECT_TRUE(told.emplace(event.hour, event.minuteSecond / 100, std::string(event.code, 6)).second) << event.number;
    EXPECT_GT(events.size(), 20u);
}

TEST(TradingDay, TradesThatTheMonitorTellsStandInTheListOfTrades)
{
    const CQuoteBoard board = BoardAt(EndOfDay);
    std::map<int, int> told;
    for (const int market : { Shenzhen, Shanghai })
        for (const DeepWarnRecord& event : EventsOf(board, market)) {
            // These two kinds speak of single trades that can be looked up.
            if (event.kind != BigTrade && event.kind != TractorOrders)
                continue;
            const CInstrumentDay& day = *board.Find(market, { event.code, 6 });
            const auto trades = day.TradesAt(EndOfDay);
            const bool isOne = event.kind == BigTrade;
            // A big trade stands for one row. A tractor is a run of orderCount rows whose volume
            // grows by a fixed step: from 100 by 10 it is 100, 110, 120.
            for (int i = 0; i < (isOne ? 1 : event.orderCount); ++i) {
                // The big trade tells its size in shares: 50,000 with lots of 100 are 500 lots.
                const double lots = isOne ? event.secondValue / day.Of().lotSize : event.firstVolume + i * event.volumeStep;
                EXPECT_TRUE(std::ranges::any_of(trades,
                    [&](const Trade& trade) {
                        // Minute of the day, lots, side and price must fit one and the same trade;
                        // 10:05 is minute 605 on both sides.
                        return trade.second / 60 == event.hour * 60 + event.minuteSecond / 100 && trade.volume == lots
                            && trade.side == event.subKind && std::fabs(event.value * day.Of().divisor - trade.price) < 0.01;
                    }))
                    << day.Of().code << " at " << event.hour << ":" << event.minuteSecond / 100 << ", " << lots;
            }
            ++told[event.kind];
        }
    // Both kinds have to occur, or the loop would have had nothing to look up.
    EXPECT_GT(told[BigTrade], 10);
    EXPECT_GT(told[TractorOrders], 0);
}
