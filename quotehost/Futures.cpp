/*
 * Builds the days of a futures contract from the price walk of its leader, and counts how trades
 * open and close positions. FollowProduct goes through the walk in order, moves the open interest
 * on by a random step, picks the months that the contract stands for on that day and has BarOf
 * make their bar. The weights from WeightOf share out volume and interest, choose the main month
 * and average the prices of an index, so a change there moves all three. Positions takes no part
 * in this.
 */
#include "quotehost/Futures.h"

#include "quotehost/Chance.h"

#include <algorithm>
#include <chrono>
#include <cmath>

namespace
{

constexpr int MonthsInYear = 12;
constexpr double CarryPerMonth = 0.002; // later delivery is dearer

// One running number lets months be subtracted across a year's end: 20240718 gives 2024 * 12 + 6 =
// 24294.
int MonthOf(int date) { return date / 10000 * MonthsInYear + date / 100 % 100 - 1; }

// Contracts end on the third Friday of their month.
int ExpiryDayOf(int month)
{
    using namespace std::chrono;
    const year_month_weekday friday { year(month / MonthsInYear), std::chrono::month(static_cast<unsigned>(month % MonthsInYear + 1)),
        Friday[3] };
    return static_cast<int>(unsigned(year_month_day(friday).day()));
}

double MonthsLeft(int month, int date)
{
    // A third Friday falls between the 15th and the 21st, so the 18th serves for all. On 20240703
    // July has 15 / 31, about 0.48 months left; after the 18th the clamp holds it at 0.
    constexpr double UsualExpiryDay = 18, DaysInMonth = 31;
    return std::clamp(month - MonthOf(date) + (UsualExpiryDay - date % 100) / DaysInMonth, 0.0, double { MonthsInYear });
}

// Trade gathers in the nearest index future, and in the second month of a commodity.
double WeightOf(int market, int month, int date)
{
    // On 20240718 July and August both lie 0.5 off an index future's peak and weigh 0.73; a day
    // later August has 0.75 and becomes the main month.
    const double distance = MonthsLeft(month, date) - (market == IndexFuturesMarket ? 0.5 : 1.5);
    return 1 / (1 + 1.5 * distance * distance);
}

// What all contracts of a product share on one day.
struct ProductDay
{
    const DayBar& walk;
    double scale; // of the walk's prices
    int date;
    int dateBefore;
    double volume; // contracts, of a month at its busiest
    double interest;
    double interestBefore;
};

// A contract, or the index of several: their volumes summed, their prices weighted.
DayBar BarOf(const Instrument& it, const ProductDay& day, std::span<const int> months)
{
    constexpr int LeastVolume = 40, VolumePerChange = 3;
    DayBar bar { .day = day.walk.day };
    double weights = 0, left = 0, leftBefore = 0;
    for (int month : months) {
        const double weight = WeightOf(it.market, month, day.date);
        const int interest = static_cast<int>(day.interest * weight);
        const int before = static_cast<int>(day.interestBefore * WeightOf(it.market, month, day.dateBefore));
        // One traded contract changes open interest by one at most, so volume must cover the
        // change: a fall of 500 needs 1,500 here.
        const int traded = std::max({ static_cast<int>(day.volume * weight), LeastVolume, VolumePerChange * std::abs(interest - before) });
        bar.volume += static_cast<std::uint32_t>(traded * it.countedSides);
        bar.openInterest += interest * it.countedSides;
        bar.interestBefore += before * it.countedSides;
        weights += weight;
        left += weight * MonthsLeft(month, day.date);
        // Today's weight, but the time left a day earlier, because the reference price belongs to
        // the day before.
        leftBefore += weight * MonthsLeft(month, day.dateBefore);
    }
    const auto price = [&](int steps, double monthsLeft) {
        // Dividing by the weights gives the mean time left; with a single month its weight cancels
        // out. Without any month this would divide by zero.
        return it.OnTick(steps * day.scale * (1 + CarryPerMonth * monthsLeft / weights));
    };
    bar.reference = price(day.walk.reference, leftBefore);
    bar.open = price(day.walk.open, left);
    bar.high = price(day.walk.high, left);
    bar.low = price(day.walk.low, left);
    bar.close = price(day.walk.close, left);
    bar.amount = bar.WorthOf(it);
    return bar;
}

// The months that a contract or series stands for on a date.
std::span<const int> MonthsOf(const Instrument& it, std::span<const int> listed, int date)
{
    // The spans point into the instrument or the list, so both must outlive the result. Ahead
    // counts from 0 and must stay below the length of the list, which Month alone doesn't need.
    switch (it.series) {
    case ContractSeries::Month: return { &it.argument, 1 };
    case ContractSeries::Ahead: return listed.subspan(static_cast<size_t>(it.argument), 1);
    case ContractSeries::Main:
        return { std::ranges::max_element(listed, {}, [&](int month) { return WeightOf(it.market, month, date); }), 1 };
    default: return listed;
    }
}

} // namespace

// Commodities have the next eight months; index futures two months and the two quarter ends after them.
std::vector<int> ListedMonths(int market, int date)
{
    const bool isIndex = market == IndexFuturesMarket;
    const size_t count = isIndex ? 4 : 8;
    std::vector<int> months;
    months.reserve(count);
    // A month still trades on its expiry day: 20240719 gives an index July, August, September and
    // December, 20240720 gives August, September, December and March. Since months count from 0,
    // quarter ends leave 2 when divided by 3.
    for (int month = MonthOf(date) + (date % 100 > ExpiryDayOf(MonthOf(date))); months.size() < count; ++month)
        if (!isIndex || months.size() < 2 || month % 3 == 2)
            months.push_back(month);
    return months;
}

int FirstDayOfContract(int market, int month, const CTradingCalendar& calendar, int date)
{
    int day = std::max(calendar.DayOf(date), 0);
    const auto isListed = [&](int onDay) {
        const std::vector<int> listed = ListedMonths(market, calendar.DateOf(onDay));
        return std::ranges::find(listed, month) != listed.end();
    };
    // Stops at day 0 for a month that was listed from the calendar's start. The August 2024 index
    // future begins on the first trading day after 21 June, when June expired.
    while (day > 0 && isListed(day - 1))
        --day;
    return day;
}

History FollowProduct(const CTradingCalendar& calendar, const Instrument& contract, const Instrument& leader, const History& walk)
{
    const double scale = static_cast<double>(contract.divisor) / leader.divisor;
    const double usualInterest = contract.floatShares;
    CChance chance(CChance::Mix(contract.seed, "interest"));
    History history;
    history.bars.reserve(walk.bars.size());
    double interest = usualInterest;
    for (const auto& bar : walk.bars) {
        const double before = interest;
        // Pulls interest back by 2% of its distance from the usual: at 80,000 of 100,000 that is
        // 400, and a draw of 1 adds 2,000 more.
        interest += 0.02 * (usualInterest - interest) + 0.025 * interest * chance.Normal();
        const double range = static_cast<double>(bar.high - bar.low) / bar.reference;
        const double volume = interest * contract.turnover * (0.6 + 20 * range) * chance.Between(0.8, 1.2);
        // Skipped only after the draws: thus interest and volume on a day don't depend on when the
        // contract was listed, and contracts with the same seed and sizes agree.
        if (bar.day < contract.listedDay)
            continue;
        const ProductDay day { bar, scale, calendar.DateOf(bar.day), calendar.DateOf(std::max(bar.day - 1, 0)), volume, interest, before };
        const auto listed = contract.series == ContractSeries::Month ? std::vector<int>() : ListedMonths(contract.market, day.date);
        auto own = BarOf(contract, day, MonthsOf(contract, listed, day.date));
        if (contract.series == ContractSeries::Index && !history.bars.empty())
            own.reference = history.bars.back().close; // its weights have changed over night
        history.bars.push_back(own);
    }
    return history;
}

void Positions::Add(int contracts, int interestChange, bool isBuy)
{
    // Opened longs and shorts together must equal contracts plus change. A buy of 10 with interest
    // up 4 opens 10 longs and 4 shorts; with interest down 4 it opens no longs and 6 shorts. The
    // change must not exceed the contracts in either direction, or the unsigned sums wrap.
    const int byTaker = interestChange >= 0 ? contracts : 0;
    const int byMaker = contracts + interestChange - byTaker;
    traded += static_cast<std::uint32_t>(contracts);
    longsOpened += static_cast<std::uint32_t>(isBuy ? byTaker : byMaker);
    shortsOpened += static_cast<std::uint32_t>(isBuy ? byMaker : byTaker);
}

Positions& Positions::operator+=(const Positions& other)
{
    traded += other.traded;
    longsOpened += other.longsOpened;
    shortsOpened += other.shortsOpened;
    return *this;
}
