/*
 * Computes a composite's day bars from the bars of its members. All work happens on calendars of
 * equal length: FillMemberDays lays a member's bars into one, AdjustCompositeMember weighs its
 * prices, and AddMember adds it to the sum position by position. MakeCompositeBars comes last,
 * drops the days without trade, chains the rest and scales them to the base value. Previous closes
 * carry the series: each step links a day to the one before by comparing that day's close with
 * this day's previous close, so events and changes of weight don't show as moves.
 */
#include "data/store/own/CompositeIndex.h"

#include "data/store/history/BarFiles.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <ranges>

namespace
{

constexpr int MostCalendarDays = 100000;
constexpr double LeastMove = 0.000001; // a fraction, below the smallest price step

void Scale(CompositeDayWork& day, double factor)
{
    // Volume, amount and share counts stay as they are. The weight collects the product of all
    // factors applied to the day.
    day.open *= factor;
    day.high *= factor;
    day.low *= factor;
    day.close *= factor;
    day.prevClose *= factor;
    day.weight *= factor;
}

// A flat day: with the previous close equal to the close, it counts as no move.
void SetPrices(CompositeDayWork& day, double price) { day.open = day.high = day.low = day.close = day.prevClose = price; }

void FillShares(const CodeRecord& member, std::span<CompositeDayWork> days, std::span<const GbbqRecord> changes)
{
    // The days before the first change of capital need the counts from before it, not today's.
    // Float and total are looked for separately, and the member's current counts serve only where
    // no change gives one.
    double floatShares = 0;
    double totalShares = 0;
    for (const GbbqRecord& change : changes) {
        if (!ChangesCapital(change))
            continue;
        if (!IsGiven(floatShares) && change.floatBefore > 1)
            floatShares = change.floatBefore;
        if (!IsGiven(totalShares) && change.totalBefore > 1)
            totalShares = change.totalBefore;
    }
    if (!IsGiven(floatShares))
        floatShares = member.floatShares;
    if (!IsGiven(totalShares))
        totalShares = member.finance.totalShares;

    // One pass over both lists, so the changes must be in date order. A change counts from its own
    // day on, and a count of 1 or less leaves the former one in force.
    auto next = changes.begin();
    for (CompositeDayWork& day : days) {
        for (; next != changes.end() && next->date <= day.date; ++next) {
            if (!ChangesCapital(*next))
                continue;
            if (next->floatAfter > 1)
                floatShares = next->floatAfter;
            if (next->totalAfter > 1)
                totalShares = next->totalAfter;
        }
        day.floatShares = floatShares;
        day.totalShares = totalShares;
    }
}

// What a price before the event is worth after it.
double AfterEvent(double price, const GbbqRecord& change, bool withCash)
{
    // The event's terms are per ten shares. A price of 12 with 2 bonus shares and a dividend of 6
    // becomes (120 - 6) / 12 = 9.5 with cash and 10 without, if SharesFromOne gives 1.
    price /= SharesFromOne(change);
    const double shares = 10.0 + change.bonusShares + change.rightsShares;
    if (change.category != GbbqExRights || !IsGiven(shares))
        return price;
    const double cash = double { change.rightsPrice } * change.rightsShares - (withCash ? change.dividend : 0);
    return (price * 10 + cash) / shares;
}

// A member that isn't traded on the day of its event stands at the new price until it is.
void AdjustPrevCloses(bool withCash, std::span<CompositeDayWork> days, std::span<const GbbqRecord> changes)
{
    for (const GbbqRecord& change : changes) {
        auto day = std::lower_bound(
            days.begin(), days.end(), change.date, [](const CompositeDayWork& work, int date) { return work.date < date; });
        // Events after the last day or before the first one have no previous close here to adjust.
        if (day == days.end() || (day == days.begin() && day->date > change.date))
            continue;
        // Days with a close but no volume only carry an old price, so all their prices move to the
        // new one. A second event during the same pause is applied on top, from its own date on.
        for (; day != days.end() && IsGiven(day->close) && !IsGiven(day->volume); ++day)
            SetPrices(*day, AfterEvent(day->close, change, withCash));
        // On the first day with trade, the prices were already made after the event; only the
        // previous close is still from before it.
        if (day != days.end() && IsGiven(day->prevClose))
            day->prevClose = AfterEvent(day->prevClose, change, withCash);
    }
}

// How much of the capital counts as traded freely.
double BandedFloat(const CompositeDayWork& day)
{
    // Rounds the ratio up to the next tenth: 0.35 counts as 0.4, and 0.3 stays 0.3. Above 0.8 all
    // of the capital counts, and up to 0.1 the ratio itself.
    const double ratio = IsGiven(day.totalShares) ? day.floatShares / day.totalShares : 1;
    if (ratio > 0.8)
        return 1;
    for (int tenths = 7; tenths > 0; --tenths) {
        if (ratio > tenths / 10.0)
            return (tenths + 1) / 10.0;
    }
    return std::max(ratio, 0.0);
}

void WeighByShares(std::span<CompositeDayWork> days, int weighting)
{
    for (CompositeDayWork& day : days) {
        // The previous close is multiplied by the same day's shares, so that new shares don't look
        // like a rise in price.
        const double shares = weighting == ByFloatShares ? day.floatShares
            : weighting == ByTotalShares                 ? day.totalShares
                                                         : BandedFloat(day) * day.totalShares;
        Scale(day, shares);
    }
}

void ChainForward(std::span<CompositeDayWork> days)
{
    // The oldest day keeps its price and later ones are scaled. After a close of 10, a previous
    // close of 8 gives a factor of 1.25, and a close of 8.4 that day becomes 10.5. The carried
    // close is taken before scaling, which is why the factors multiply up.
    double factor = 1;
    double carried = 0;
    for (CompositeDayWork& day : days) {
        if (IsGiven(day.prevClose) && IsGiven(carried))
            factor *= carried / day.prevClose;
        carried = day.close;
        Scale(day, factor);
    }
}

void ChainBackward(std::span<CompositeDayWork> days)
{
    // The newest day keeps its price and older ones are scaled. Where a day closes at 10 and the
    // next has a previous close of 8, the factor is 0.8 and the day counts as 8.
    double factor = 1;
    double carried = 0; // the next day's previous close
    for (CompositeDayWork& day : std::views::reverse(days)) {
        if (IsGiven(day.close) && IsGiven(carried))
            factor *= carried / day.close;
        carried = day.prevClose;
        Scale(day, factor);
    }
}

void WeighEqually(std::span<CompositeDayWork> days)
{
    for (CompositeDayWork& day : days) {
        // Each member starts the day at 1, so only its relative move counts. One without a
        // previous close stands flat at 1 and doesn't move the sum.
        if (IsGiven(day.prevClose))
            Scale(day, 1 / day.prevClose);
        else
            SetPrices(day, 1);
    }
}

// Leaves the days with trade after the base date, and the last one up to it, from which the others are measured.
void KeepTradingDays(std::vector<CompositeDayWork>& days, int baseDate)
{
    // Days without trade go first, so that the day kept before the base date is one with trade. If
    // no day follows the base date, only the last one is left.
    std::erase_if(days, [](const CompositeDayWork& day) { return !IsGiven(day.volume); });
    const auto after = std::find_if(days.begin(), days.end(), [&](const CompositeDayWork& day) { return day.date > baseDate; });
    if (after - days.begin() > 1)
        days.erase(days.begin(), after - 1);
}

void ChainDays(std::span<CompositeDayWork> days)
{
    // The day before is already scaled, so the factor is set anew and not multiplied up as in
    // ChainForward. If the sum closed at 300 and a new member lifts the next previous close to
    // 400, the factor is 0.75. Where a price is lacking, the last factor goes on.
    double factor = 1;
    for (size_t i = 1; i < days.size(); ++i) {
        if (IsGiven(days[i - 1].close) && IsGiven(days[i].prevClose))
            factor = days[i - 1].close / days[i].prevClose;
        Scale(days[i], factor);
    }
}

} // namespace

std::vector<CompositeDayWork> MakeCompositeCalendar(int baseDate, int today)
{
    std::vector<CompositeDayWork> days;
    if (!IsValidDate(today) || DaysBetween(today, FirstTradingDate) >= MostCalendarDays)
        return days;

    int date = std::max(FirstTradingDate, YearStartDate(baseDate));
    // For a base date of 20240605 this goes on from the start of the year to 20240301, the first
    // date whose number plus 366 reaches it.
    while (date + 366 < baseDate && date <= today) // 366 between two yyyymmdd numbers is three to four months
        date = AddDays(date, 1);
    for (; date <= today; date = AddDays(date, 1))
        days.push_back({ .date = date });
    return days;
}

void FillMemberDays(const CodeRecord& member, std::span<const DayRecord> bars, int excludedDays, std::span<CompositeDayWork> days)
{
    if (bars.empty())
        return;
    const size_t last = bars.size() - 1;
    size_t i = 0;
    for (size_t k = 0; k < days.size();) {
        CompositeDayWork& day = days[k];
        const DayRecord& bar = bars[i];
        // The first bar never counts, even with no excluded days: it has no bar before it for the
        // previous close. This also keeps the index i - 1 below in range.
        const bool counts = i > static_cast<size_t>(std::max(excludedDays, 0));
        if (bar.date < day.date) {
            if (counts)
                SetPrices(day, bar.close);
            // Days and bars advance like two sorted lists being merged. Bars older than the day
            // are passed over; once the last one is reached it stays, and the remaining days stand
            // at its close.
            if (i < last)
                ++i;
            else
                ++k;
            continue;
        }
        if (day.date < bar.date) {
            if (counts)
                SetPrices(day, k ? days[k - 1].close : bars[i - 1].close);
            ++k;
            continue;
        }
        if (counts) {
            day.open = bar.open;
            day.high = bar.high;
            day.low = bar.low;
            day.close = bar.close;
            day.prevClose = bars[i - 1].close;
            day.volume = GetScaledCount(bar) / GetBarUnitsPerLot(&member);
            day.amount = bar.amount;
        }
        ++k;
        if (i < last)
            ++i;
    }
}

void AdjustCompositeMember(
    const CompositeCodeRecord& composite, const CodeRecord& member, std::span<CompositeDayWork> days, std::span<const GbbqRecord> changes)
{
    FillShares(member, days, changes);
    // Shares and previous closes must be ready before the weighting, which reads them. Whether
    // dividends count depends on the numeric order of the weightings: only those above ByPrice
    // take them into account. ByPrice itself has no case below, so its prices are added as they
    // are.
    if (composite.weighting != ByPrice)
        AdjustPrevCloses(composite.weighting > ByPrice, days, changes);
    switch (composite.weighting) {
    case ByFloatShares:
    case ByBandedFloat:
    case ByTotalShares: return WeighByShares(days, composite.weighting);
    case ByForwardPrice: return ChainForward(days);
    case ByBackwardPrice: return ChainBackward(days);
    case Equally: return WeighEqually(days);
    }
}

void AddMember(std::span<const CompositeDayWork> member, std::span<CompositeDayWork> sum)
{
    // The member's calendar must be at least as long as the sum's and start on the same date,
    // since dates aren't compared.
    for (size_t i = 0; i < sum.size(); ++i) {
        const CompositeDayWork& day = member[i];
        CompositeDayWork& total = sum[i];
        total.open += day.open;
        total.high += day.high;
        total.low += day.low;
        total.close += day.close;
        total.prevClose += day.prevClose;
        total.volume += day.volume;
        total.amount += day.amount;
        total.floatShares += day.floatShares;
        total.totalShares += day.totalShares;

        // Weights are the same for both closes of a day, so this is the move of the price whatever the weighting.
        total.advancing += day.prevClose > 0 && day.close > day.prevClose * (1 + LeastMove);
        // With a previous close of 10, the close must be below 9.99999 to count, so that rounding
        // in the scaling doesn't.
        total.declining += day.prevClose > 0 && day.close < day.prevClose * (1 - LeastMove);
    }
}

std::vector<StoredDayRecord> MakeCompositeBars(const CompositeCodeRecord& composite, std::vector<CompositeDayWork>& days)
{
    // Must come before the chaining, so that each day with trade is linked to the one with trade
    // before it.
    KeepTradingDays(days, composite.baseDate);
    ChainDays(days);
    std::vector<StoredDayRecord> bars;
    if (days.empty())
        return bars;

    // Without a day up to the base date, the series is measured from the open of its first day.
    const double base = days[0].date > composite.baseDate ? days[0].open : days[0].close;
    if (!(base > 0))
        return bars; // nothing to measure by
    // With a base of 250 and a base value of 1000, a sum of 255 becomes 1020.
    const auto toStored = [&](double value) { return ToStoredPrice(value / base * composite.baseValue, 100); };
    for (const CompositeDayWork& day : days) {
        if (day.date <= composite.baseDate)
            continue;
        StoredDayRecord& bar =
            bars.emplace_back(StoredDayRecord { day.date, toStored(day.open), toStored(day.high), toStored(day.low), toStored(day.close) });
        bar.amount = static_cast<float>(day.amount);
        bar.volume = static_cast<std::uint32_t>(std::min(std::round(day.volume), 4294967295.0));
        // Advancing members are in the low half and declining ones in the high half: 3 and 2 give
        // 0x00020003.
        bar.tailWord = static_cast<std::uint32_t>(day.advancing & 0xFFFF) | static_cast<std::uint32_t>(day.declining & 0xFFFF) << 16;
    }
    return bars;
}
