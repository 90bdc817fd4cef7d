// Indexes are made of what their members did.

#include "quotehost/Blocks.h"
#include "quotehost/Chance.h"
#include "quotehost/Market.h"
#include "quotehost/Parallel.h"

#include <algorithm>
#include <cmath>
#include <mutex>

namespace
{

using enum InstrumentKind;

constexpr int DaysOfYear = 243; // of trading

// Capital in thousandths of money and units of 10,000 shares: whole numbers, so that the order of adding never shows.
std::int64_t Capital(const Instrument& it, int price, double shares)
{
    // A divisor of 100 makes each step 10 thousandths: 1234 steps and 5000 units of shares give
    // 1234 * 10 * 5000 = 61,700,000. Without the minimum, a divisor above 1000 would make the
    // factor 0. The price is widened first, so the product is reckoned in 64 bits.
    return static_cast<std::int64_t>(price) * (1000 / std::min(it.divisor, 1000)) * static_cast<std::int64_t>(shares);
}

// The numbers of the older shares, the largest company first.
std::vector<int> SharesBySize(std::span<const Instrument> all)
{
    std::vector<int> bySize;
    // A negative listing day lies before the calendar's first day, so these shares have a price on
    // every day of it.
    for (const auto& it : all)
        if (it.kind == Share && it.listedDay < 0 && !it.isSpecial)
            bySize.push_back(it.number);
    // The size is reckoned from the base price and not from a day's close, so the choice of the
    // largest holds for the whole calendar. Companies of equal size stay in the order of the list.
    std::ranges::stable_sort(bySize, std::greater(), [all](int number) {
        const auto& it = all[static_cast<size_t>(number)];
        return it.totalShares * it.basePrice;
    });
    return bySize;
}

bool Belongs(const Instrument& it, const Instrument& index)
{
    const bool isHere = it.market == index.market;
    const bool isShare = it.kind == Share;
    // Rules that pick by size don't get here: ChooseMembers handles them first, and for them this
    // would answer false.
    switch (index.rule) {
    case IndexRule::Market: return isHere && (isShare || it.kind == ForeignShare);
    case IndexRule::Shares: return isHere && isShare;
    case IndexRule::ForeignShares: return isHere && it.kind == ForeignShare;
    case IndexRule::Funds: return isHere && it.kind == Fund;
    // The argument only switches between two beginnings of the code: "12" when it is set, "0" when
    // it is 0.
    case IndexRule::Bonds: return isHere && it.kind == Bond && it.code.starts_with(index.argument ? "12" : "0");
    case IndexRule::Board: return isHere && isShare && it.code.starts_with(index.argument == 2 ? "002" : "30");
    case IndexRule::Both: return isShare;
    case IndexRule::Region: return isShare && it.region == index.argument;
    // An industry index takes the shares of its own market, but one whose code starts with 880
    // takes those of both.
    case IndexRule::Industry: return isShare && it.industry == index.argument && (isHere || index.code.starts_with("880"));
    // Several industries fall into one group by their remainder: industries 3, 14 and 25 all
    // belong to the index with argument 3.
    case IndexRule::Group: return isHere && isShare && it.industry % 11 == index.argument;
    case IndexRule::Concept: return IsInConcept(it, index.argument);
    case IndexRule::Style: return IsInStyle(it, index.argument);
    default: return false;
    }
}

std::vector<int> ChooseMembers(const Instrument& index, std::span<const Instrument> all, std::span<const int> bySize)
{
    std::vector<int> members;
    const bool isBoth = index.rule == IndexRule::LargestOfBoth;
    if (index.rule == IndexRule::Largest || isBoth) {
        // The list is sorted by size, so the first ones that fit are the largest. With fewer
        // candidates than the argument asks for, the index simply has fewer members.
        for (int number : bySize)
            if (std::ssize(members) < index.argument && (isBoth || all[static_cast<size_t>(number)].market == index.market))
                members.push_back(number);
        // Back to the order of the instruments' numbers, in which the other rules list their
        // members too.
        std::ranges::sort(members);
        return members;
    }
    for (const auto& it : all)
        if (!it.IsExtended() && Belongs(it, index))
            members.push_back(it.number);
    return members;
}

} // namespace

// What the members of an index did on one day, together.
struct CMarket::IndexDay
{
    // What one member adds to each day of its indexes.
    static std::vector<IndexDay> PartOf(const Instrument& it, const std::vector<DayBar>& bars, int days);
    static std::vector<DayBar> FollowMembers(const CMarket& market, const Instrument& index, std::span<const IndexDay> sums);

    IndexDay& operator+=(const IndexDay& other);

    std::int64_t reference = 0;
    std::int64_t open = 0;
    std::int64_t close = 0;
    std::int64_t amount = 0;
    std::int64_t volume = 0;
    std::int32_t rising = 0;
    std::int32_t falling = 0;
};

// All fields are whole numbers, so the threads in MakeIndexes may add their parts in whatever
// order they finish and the sums come out the same.
CMarket::IndexDay& CMarket::IndexDay::operator+=(const IndexDay& other)
{
    reference += other.reference;
    open += other.open;
    close += other.close;
    amount += other.amount;
    volume += other.volume;
    rising += other.rising;
    falling += other.falling;
    return *this;
}

std::vector<CMarket::IndexDay> CMarket::IndexDay::PartOf(const Instrument& it, const std::vector<DayBar>& bars, int days)
{
    // Days that are not filled stay zero and add nothing to the reference or the close. A share
    // that joins later therefore doesn't make the index jump.
    std::vector<IndexDay> part(static_cast<size_t>(days));
    for (const auto& bar : bars) {
        // A share listed on day 100 counts from day 111 on; one from before the calendar counts
        // from its first bar.
        if (it.listedDay >= 0 && bar.day < it.listedDay + FirstIndexedDay)
            continue;
        // The reference, open and close are all weighed with the shares of the same day. New
        // shares thus change the member's weight but not the ratio of close to reference from
        // which the level is made. The bar's day is used as the position, so it must be below the
        // number of days.
        part[static_cast<size_t>(bar.day)] = { Capital(it, bar.reference, bar.totalShares), Capital(it, bar.open, bar.totalShares),
            Capital(it, bar.close, bar.totalShares), static_cast<std::int64_t>(bar.amount), bar.volume, bar.close > bar.reference,
            bar.close < bar.reference };
    }
    return part;
}

std::vector<DayBar> CMarket::IndexDay::FollowMembers(const CMarket& market, const Instrument& index, std::span<const IndexDay> sums)
{
    const auto steps = [](double x) { return static_cast<int>(x + 0.5); };
    CChance chance(index.seed);
    std::vector<DayBar> bars;
    // The level is carried on unrounded, so that rounding the bars doesn't add up over the years.
    // Each reference is rounded from the same level as the close before it, and the two always
    // agree.
    double level = index.basePrice * index.divisor;
    for (const IndexDay& sum : sums) {
        DayBar bar { .day = static_cast<int>(bars.size()), .reference = steps(level) };
        // A day on which no member counts has a reference of 0. The index then stands still, and
        // its open and close are the level before.
        const double base = sum.reference > 0 ? static_cast<double>(sum.reference) : 1;
        // The open has to be reckoned before the next line replaces the level. From a level of
        // 1000, sums of 2000, 2010 and 2040 give an open of 1005 and a close of 1020.
        const double open = sum.reference > 0 ? level * static_cast<double>(sum.open) / base : level;
        level = sum.reference > 0 ? level * static_cast<double>(sum.close) / base : level;
        bar.open = steps(open);
        bar.close = steps(level);

        // Within the day it goes the way that all its members share.
        constexpr int Stride = 4;
        constexpr int Last = ShapePoints - 1;
        double top = std::max(open, level), bottom = std::min(open, level);
        const auto shape = market.ShapeOf(bar.day);
        for (int i = Stride; i < Last; i += Stride) {
            // A straight line from open to close, bent by the market's shape. With 1005 and 1020,
            // the middle of the day is 1012.5, and a shape of 0.01 there adds 1020 * 0.8 * 0.01 =
            // 8.16.
            const double at = open + (level - open) * i / Last + level * ShapeOfIndexes * shape[static_cast<size_t>(i)];
            top = std::max(top, at);
            bottom = std::min(bottom, at);
        }
        // The random stretch and the rounding come before the comparison with open and close, so
        // that the high is never below either of them; the low is held in the same way.
        bar.high = std::max({ steps(top * (1 + 0.0003 * std::fabs(chance.Normal()))), bar.open, bar.close });
        bar.low = std::min({ steps(bottom * (1 - 0.0003 * std::fabs(chance.Normal()))), bar.open, bar.close });
        // The lots of a whole market may exceed what 32 bits hold. The cap lies just below that
        // limit, so the number can't wrap round to a small one.
        bar.volume = static_cast<std::uint32_t>(std::min<std::int64_t>(sum.volume, 4000000000));
        bar.amount = static_cast<double>(sum.amount);
        bar.rising = static_cast<std::uint16_t>(sum.rising);
        bar.falling = static_cast<std::uint16_t>(sum.falling);
        bars.push_back(bar);
    }
    return bars;
}

std::vector<int> CMarket::MembersOf(const Instrument& index) const
{
    // This is a copy of the list made in MakeIndexes. It leaves out the shares that are added to
    // the index of new ones for their first year only.
    const auto slot = m_indexSlot[static_cast<size_t>(index.number)];
    return slot < 0 ? std::vector<int>() : m_members[static_cast<size_t>(slot)];
}

void CMarket::MakeIndexes()
{
    // Needs the instruments, the calendar and the market's shapes to be ready, as the walks and
    // FollowMembers read them. An instrument's number must be its position in the list.
    const std::vector<int> bySize = SharesBySize(m_all);
    m_indexSlot.assign(m_all.size(), -1);
    std::vector<std::vector<int>> indexesOf(m_all.size()); // the slots to which an instrument adds
    int slotOfNew = -1;
    for (const auto& index : m_all) {
        if (!index.IsIndex() || index.rule == IndexRule::None)
            continue;
        // Taken before the members are appended, so it is the position that they are about to get.
        const int slot = static_cast<int>(m_members.size());
        m_indexSlot[static_cast<size_t>(index.number)] = slot;
        m_members.push_back(ChooseMembers(index, m_all, bySize));
        for (int number : m_members.back())
            indexesOf[static_cast<size_t>(number)].push_back(slot);
        if (index.rule == IndexRule::Concept && ConceptPlans()[static_cast<size_t>(index.argument)].percent == 0)
            slotOfNew = slot;
    }
    // These go only into the list of slots and not into the members, so they shape the past bars
    // of the index without being named as part of it.
    for (const auto& it : m_all) // others were new in their time
        if (slotOfNew >= 0 && it.kind == Share && it.listedDay >= 0 && !it.isNew)
            indexesOf[static_cast<size_t>(it.number)].push_back(slotOfNew);
    // Each instrument stands here once, however many indexes it adds to, so that its costly walk
    // is done a single time.
    std::vector<int> members; // of any index
    for (const auto& it : m_all)
        if (!indexesOf[static_cast<size_t>(it.number)].empty())
            members.push_back(it.number);

    // A month beyond the date, so that a host can run on.
    const int days = std::min(m_calendar.DayOf(m_settings.date) + 23, m_calendar.Count());
    std::vector<std::vector<IndexDay>> sums(m_members.size(), std::vector<IndexDay>(static_cast<size_t>(days)));
    // One lock for each index: threads wait for each other only when they add to the same one, and
    // the walk itself needs none.
    std::vector<std::mutex> locks(m_members.size());
    InParallel(static_cast<int>(members.size()), [&](int i) {
        const auto& it = m_all[static_cast<size_t>(members[static_cast<size_t>(i)])];
        const std::vector<IndexDay> part = IndexDay::PartOf(it, WalkShare(it, days - 1).bars, days);
        for (int slot : indexesOf[static_cast<size_t>(it.number)]) {
            // In the index of new shares, one listed on day 100 counts up to day 342; PartOf has
            // left out the days before 111.
            const int last = slot == slotOfNew ? std::min(it.listedDay + DaysOfYear, days) : days;
            const std::span counted = std::span(part).first(static_cast<size_t>(last));
            const std::lock_guard guard(locks[static_cast<size_t>(slot)]);
            auto& sum = sums[static_cast<size_t>(slot)];
            // The transform ends with the shorter range, so the days after a share's first year
            // keep their sums as they are.
            std::ranges::transform(sum, counted, sum.begin(), [](IndexDay all, const IndexDay& one) { return all += one; });
        }
    });

    // A level follows from the sums of all members together, so this can't be done before the loop
    // above has ended.
    m_indexBars.resize(m_members.size());
    for (const auto& index : m_all) {
        if (const int slot = m_indexSlot[static_cast<size_t>(index.number)]; slot >= 0)
            m_indexBars[static_cast<size_t>(slot)] = IndexDay::FollowMembers(*this, index, sums[static_cast<size_t>(slot)]);
    }
}

History CMarket::WalkIndex(const Instrument& it, int lastDay) const
{
    // Only for an index that has a slot: the -1 of any other would point outside the bars.
    const auto& bars = m_indexBars[static_cast<size_t>(m_indexSlot[static_cast<size_t>(it.number)])];
    // Bars start at day 0 without gaps, so days up to 5 are the first six. A day beyond the last
    // bar gives all there are. The capital changes stay empty.
    return { { bars.begin(), bars.begin() + std::min<std::ptrdiff_t>(std::ssize(bars), lastDay + 1) }, {} };
}
