/*
 * Makes the daily prices, volumes and capital changes of a market out of one seed. The CMarket
 * constructor works in a fixed order: instruments and their keys, the factors of each day, the
 * indexes, and last the warrants' terms, which need finished histories of their underlyings.
 * HistoryOf then chooses by kind: futures follow a product or an index, warrants their underlying,
 * indexes go to WalkIndex, and other instruments pass day by day through CShareWalk. WalkShare
 * starts again from the first day at every call, so results agree between calls only while the
 * random draws keep their number and order.
 */
#include "quotehost/Market.h"

#include "data/records/ReferenceRecords.h"
#include "platform/base/Text.h"
#include "quotehost/Chance.h"
#include "quotehost/Futures.h"
#include "quotehost/Industries.h"
#include "quotehost/Parallel.h"
#include "quotehost/Yields.h"

#include <algorithm>
#include <cmath>

namespace
{

using enum InstrumentKind;

// The seed adds 0 to 5 days to it, so a young share has 4 to 9 of them.
constexpr int FirstLimitDays = 4;   // young shares rise by the limit for some days without much trade
// Trade uses it for the opening price and MakeFactors for the rest of the day's path, so the two
// always share out the same move.
constexpr double MoveAtOpen = 0.35; // the part of the market's move that happens over night

// Cheap for the small exponents of daily moves.
double Grow(double x) { return 1 + x * (1 + x * (0.5 + x * (1.0 / 6))); }

// Rounds half up and never gives less than one step: 12.5 becomes 13, and 0.2 becomes 1. A price
// of 0 would break the divisions by m_close.
int Steps(double price) { return std::max(1, static_cast<int>(price + 0.5)); }

bool HasDividends(const Instrument& it) { return it.kind == Share || it.kind == ForeignShare; }

// Most companies pay in early summer, one in six at any time of the year; in some years not at all (-1).
int PayDayOf(const Instrument& it, int year, const CTradingCalendar& calendar)
{
    constexpr std::uint64_t summerDays = 55, yearDays = 255;
    // Depends on seed and year alone, so the pay day is the same however far a walk goes. The last
    // digit decides whether there is a payment and the other digits choose the day: 1234 pays, 123
    // % 55 = 13 days after the start of the season. The season hangs on the seed only, so a
    // company keeps it through the years.
    const auto draw = CChance::Mix(it.seed, static_cast<std::uint64_t>(year));
    if (draw % 10 >= 7)
        return -1;
    if (CChance::Mix(it.seed, "season") % 6 == 0)
        return calendar.DayOf(year * 10000 + 105) + static_cast<int>(draw / 10 % yearDays);
    return calendar.DayOf(year * 10000 + 515) + static_cast<int>(draw / 10 % summerDays);
}

// What a day brings to a share from outside.
struct Surroundings
{
    int day;
    float market; // its return
    float sector; // the industry's own news
    float mood;
    float upperShadow, lowerShadow;
    // 0 on days without a payment; a split of 1 likewise means that nothing is split.
    double fundCash; // that an open fund pays for each unit
    double split;    // what each unit becomes
};

// One share's way from day to day. What is drawn, and in which order, makes its prices.
class CShareWalk
{
public:
    // An H share follows its company's A share.
    CShareWalk(const Instrument& share, const CTradingCalendar& calendar, const Instrument* aShare, std::vector<DayBar> aBars);

    // To be called once for each day, in order and without gaps, because the bars are later found
    // by their distance from the first one.
    void Go(const Surroundings& around);
    int GetPayDay() const { return m_payDay; }

    History history;

private:
    void Add(int day, std::uint8_t category, std::array<double, 4> values);
    void PayDividend(DayBar& bar);
    void SplitUnits(DayBar& bar, double split);
    void FollowAShare(DayBar& bar, const DayBar& yesterday, const DayBar& today);
    void FreeLockedShares(int day);
    bool IsPaused(int day);
    double Trade(DayBar& bar, const Surroundings& around, bool followsAShare);
    void CountTrades(DayBar& bar, double mood, double move);

    // Instrument and calendar are held by reference and must outlive the walk.
    const Instrument& m_it;
    const CTradingCalendar& m_calendar;
    const int m_firstDay;
    CChance m_chance;
    // Counted in units of ten thousand shares; CountTrades multiplies by 10000 to get single ones.
    double m_total, m_floating; // shares
    double m_anchor;            // the price that it is drawn back to
    double m_heat = 1;          // how nervous it is
    double m_interest = 1;      // how many look at it
    // In whole price steps, that is the price times the divisor, as in the bars.
    int m_close;
    // The last day of the pause, itself included.
    int m_pausedUntil = -1;
    int m_limitDays; // that are left to a young share
    int m_payDay = -1, m_payYear = 0;
    const Instrument* m_aShare;
    std::vector<DayBar> m_aBars;
};

// m_close is computed from m_anchor, so m_anchor must stay declared before it. Shares listed
// before the calendar begins have a negative listedDay and get no limit days.
CShareWalk::CShareWalk(const Instrument& share, const CTradingCalendar& calendar, const Instrument* aShare, std::vector<DayBar> aBars)
    : m_it(share), m_calendar(calendar), m_firstDay(std::max(share.listedDay, 0)), m_chance(share.seed), m_total(share.totalShares),
      m_floating(share.floatShares), m_anchor(share.basePrice * share.divisor), m_close(share.OnTick(m_anchor)),
      m_limitDays(share.listedDay >= 0 && share.kind == Share ? FirstLimitDays + static_cast<int>(share.seed % 6) : 0), m_aShare(aShare),
      m_aBars(std::move(aBars))
{}

void CShareWalk::Go(const Surroundings& around)
{
    const int day = around.day;
    DayBar bar { .day = day, .reference = m_close };
    // Whatever changes the price without trade comes first, and moves m_close and the reference
    // together. The price limits and the day's move then start from the adjusted price.
    PayDividend(bar);
    if (around.fundCash > 0) {
        const int steps = m_it.OnTick(around.fundCash * m_it.divisor);
        bar.reference = m_close = std::max(m_close - steps, 1);
        // Without this the pull towards the anchor would slowly win the paid cash back.
        m_anchor -= steps;
    }
    if (around.split != 1)
        SplitUnits(bar, around.split);
    // Strictly later than the first A bar, since the bar before today's is read as well. The A
    // bars reach the same last day as this walk, so the index stays inside them.
    const bool followsAShare = !m_aBars.empty() && day > m_aBars.front().day;
    if (followsAShare) {
        const DayBar* today = &m_aBars[static_cast<size_t>(day - m_aBars.front().day)];
        FollowAShare(bar, today[-1], *today);
    }
    FreeLockedShares(day);
    bar.totalShares = static_cast<float>(m_total);
    bar.floatShares = static_cast<float>(m_floating);

    // A paused day still gets a bar, at the last price and without a count of trades, so the bars
    // stay consecutive.
    if (IsPaused(day)) {
        bar.open = bar.high = bar.low = bar.close = m_close;
    } else {
        const double move = Trade(bar, around, followsAShare);
        CountTrades(bar, around.mood, move);
        m_close = bar.close;
    }
    history.bars.push_back(bar);
}

void CShareWalk::Add(int day, std::uint8_t category, std::array<double, 4> values)
{
    CapitalChange change { day, category, {} };
    std::ranges::transform(values, change.values, [](double value) { return static_cast<float>(value); });
    history.changes.push_back(change);
}

// Once a year most companies pay, and some hand out shares.
void CShareWalk::PayDividend(DayBar& bar)
{
    const int year = m_calendar.DateOf(bar.day) / 10000;
    if (HasDividends(m_it) && year != m_payYear) {
        m_payYear = year;
        m_payDay = PayDayOf(m_it, year, m_calendar);
    }
    // Nothing is paid in the first 60 days after the listing. Kinds without dividends keep a pay
    // day of -1, which no day equals.
    if (bar.day != m_payDay || bar.day <= m_firstDay + 60)
        return;

    const int divisor = m_it.divisor;
    // Rounded to a tenth for 10 shares. With a close of 2000, a divisor of 100 and a rate of 0.02
    // it is 4.0, or 0.40 for one share; for a very cheap share it can round to 0.
    const double cash = std::round(m_close * m_chance.Between(0.004, 0.03) * 100 / divisor) / 10; // for 10 shares
    constexpr double gifts[] = { 0, 0, 0, 0, 0, 0, 0, 2, 3, 5, 10 };
    const double bonus = m_it.kind == Share ? gifts[m_chance.Below(11)] : 0;
    // Bonus and rights exclude each other. The chance is drawn only when there is no bonus, so
    // reordering these conditions would change all later prices of the share.
    const double rights = m_it.kind == Share && bonus == 0 && m_chance.Hits(0.04) ? 3 : 0;
    const double rightsPrice = rights > 0 ? std::round(m_close * 0.7 / divisor * 100) / 100 : 0;
    const double growth = 1 + (bonus + rights) / 10;
    if (cash > 0 || bonus > 0 || rights > 0)
        Add(bar.day, GbbqExRights, { cash, rightsPrice, bonus, rights });
    if (growth > 1) {
        const double floating = std::round(m_floating * growth), total = std::round(m_total * growth);
        Add(bar.day, GbbqRightsListed, { m_floating, m_total, floating, total });
        m_floating = floating;
        m_total = total;
    }
    // The value of 10 old shares is spread over the new number. From 2000 steps, cash of 4 and a
    // bonus of 10 with a divisor of 100 give (2000 - 40) / 2 = 980.
    bar.reference = m_close = Steps((m_close - cash / 10 * divisor + rights / 10 * rightsPrice * divisor) / growth);
    m_anchor /= growth;
}

void CShareWalk::SplitUnits(DayBar& bar, double split)
{
    const double units = std::round(m_total * split);
    // Two records for one event: the factor itself, then the units before and after it. A split of
    // 2 doubles the units and halves both close and anchor.
    Add(bar.day, GbbqExpansion, { 0, 0, split, 0 });
    Add(bar.day, GbbqCapitalChange, { m_floating, m_total, units, units });
    m_floating = m_total = units;
    bar.reference = m_close = m_it.OnTick(m_close / split);
    m_anchor /= split;
}

// An H share keeps near its company's A share, and gets the same new shares.
void CShareWalk::FollowAShare(DayBar& bar, const DayBar& yesterday, const DayBar& today)
{
    // 1 on days when the A share's capital doesn't change, and then nothing is adjusted.
    const double growth = today.totalShares / yesterday.totalShares;
    m_total = m_floating = std::round(m_total * growth);
    bar.reference = m_close = m_it.OnTick(m_close / growth);
    // Set anew each day from the A share's close of the same day: if that stands at 1.2 times its
    // base price, the anchor is 1.2 times this share's own base price.
    m_anchor = m_it.basePrice * m_it.divisor * today.close / (m_aShare->basePrice * m_aShare->divisor);
}

// Shares that were locked come to the market.
void CShareWalk::FreeLockedShares(int day)
{
    if (m_it.kind != Share || m_floating >= m_total || !m_chance.Hits(0.0006))
        return;
    // A quarter of all shares comes free at a time, up to the total: a float of 40 out of 100
    // grows to 65, then 90, then 100.
    const double freed = std::round(std::min(m_total, m_floating + 0.25 * m_total));
    Add(day, GbbqNonFloatListed, { m_floating, m_total, freed, m_total });
    m_floating = freed;
}

bool CShareWalk::IsPaused(int day)
{
    // With a draw of 0 to 11 the pause lasts 2 to 13 days, this one included. The conditions
    // before the draw keep young and already paused shares from using up a random number.
    if (m_it.kind == Share && day > m_pausedUntil && m_limitDays == 0 && m_chance.Hits(0.0005))
        m_pausedUntil = day + 1 + m_chance.Below(12);
    return day <= m_pausedUntil;
}

// The day's four prices. Gives the part by which it wanted to move.
double CShareWalk::Trade(DayBar& bar, const Surroundings& around, bool followsAShare)
{
    const double common = m_it.beta * around.market + around.sector;
    const double shock = m_chance.Wild();
    // Updated before it is used, so a shock already widens its own day. From 1, a shock of 2 gives
    // 0.9 + 0.26 = 1.16.
    m_heat = std::clamp(0.9 * m_heat + 0.1 * std::fabs(shock) * 1.3, 0.5, 2.2);
    const double deviation = m_it.volatility * m_heat;
    // A part of the distance to the anchor, for each day. At 20% below it, an ordinary share is
    // drawn up by about 0.00075, one that follows its A share by 0.025 and a repo by 0.05.
    const double pull = std::clamp(m_anchor / m_close - 1, -0.8, 1.5) * (m_it.kind == Repo ? 0.2 : followsAShare ? 0.1 : 0.003);
    const double move = common + deviation * shock + pull;

    const bool isLimited = m_it.HasLimits();
    const int top = isLimited ? CMarket::LimitOf(m_it, bar.reference, true) : bar.reference * 4;
    const int bottom = isLimited ? CMarket::LimitOf(m_it, bar.reference, false) : 1;
    // A young share opens its first day at 1.2 times the reference and closes at the limit of 1.44
    // times. The anchor goes along, or the pull would work back towards the issue price. The
    // counter falls before CountTrades reads it, so the last of these days already has normal
    // volume.
    if (m_limitDays > 0) {
        --m_limitDays;
        const bool isFirst = bar.day == m_firstDay;
        bar.high = bar.close = CMarket::LimitOn(m_it, bar, true);
        bar.low = bar.open = isFirst ? Steps(bar.reference * 1.2) : top;
        m_anchor = bar.close;
        return move;
    }
    const auto fit = [&](double price) { return std::clamp(m_it.OnTick(price), bottom, top); };
    bar.close = fit(bar.reference * Grow(move));
    bar.open = fit(bar.reference * Grow(MoveAtOpen * common + 0.25 * deviation * m_chance.Normal()));
    bar.high = fit(std::max(bar.open, bar.close) * (1 + m_it.beta * around.upperShadow + 0.5 * deviation * std::fabs(m_chance.Normal())));
    bar.low = fit(std::min(bar.open, bar.close) * (1 - m_it.beta * around.lowerShadow - 0.5 * deviation * std::fabs(m_chance.Normal())));
    // Each price was rounded to a tick on its own; this keeps the bar's extremes around open and
    // close.
    bar.high = std::max({ bar.high, bar.open, bar.close });
    bar.low = std::min({ bar.low, bar.open, bar.close });
    return move;
}

void CShareWalk::CountTrades(DayBar& bar, double mood, double move)
{
    // Fades towards 1 plus 14 times the size of the move, so a strong day brings more trade for a
    // while. The move is the one wanted, before the limits cut it.
    m_interest = std::clamp(m_interest * (1 + 0.18 * m_chance.Normal()) * 0.9 + 0.1 * (1 + 14 * std::fabs(move)), 0.25, 5.0);
    const double lots =
        m_floating * 10000 / m_it.lotSize * m_it.turnover * m_interest * (m_it.IsExtended() ? 1 : mood) * (m_limitDays > 0 ? 0.05 : 1);
    // Anything with a turnover trades at least one lot on a day that isn't paused.
    bar.volume = static_cast<std::uint32_t>(std::clamp(lots, m_it.turnover > 0 ? 1.0 : 0.0, 3.9e7));
    // Hardly traded: the few deals can't show four different prices.
    if (bar.volume < LeastVolumeOfRange)
        bar.open = bar.high = bar.low = bar.close;
    // Comes after the prices are levelled, because WorthOf reads them.
    bar.amount = bar.WorthOf(m_it);
}

} // namespace

// Whole lots at whole prices, so that trades can add up to it.
double DayBar::WorthOf(const Instrument& it) const
{
    if (it.CountsTurnover() || it.kind == Repo)
        return volume * (it.kind == Repo ? it.LotMoney(close) : Instrument::TurnoverUnit);
    // Rounds volume times average price to a multiple of the tick. 3 lots at an average of 100.4
    // steps make 301.2, which becomes 301 with a tick of 1 and 300 with a tick of 5.
    const int tick = it.TickAt(low);
    return std::round(volume * Average() / tick) * tick * it.StepMoney();
}

// With less time value a warrant of Shenzhen or Shanghai would move further than its price limits let it.
WarrantTerms::WarrantTerms(const Instrument& warrant)
    : strike(warrant.strike), ratio(warrant.ratio), isPut(warrant.isPut), timeValue(warrant.HasLimits() ? 0.25 : 0.06)
{}

// Deep in the money it is what exercising brings; near the strike its time is paid for, too.
double WarrantTerms::WorthAt(double underlyingPrice) const
{
    // A smooth curve that stays above zero. With a strike of 10 and a time value of 0.06 it gives
    // 0.6 at the strike, and about 8.04 when the gain is 8, each times the ratio.
    const double gain = isPut ? strike - underlyingPrice : underlyingPrice - strike, time = timeValue * strike;
    return ratio * (gain + std::hypot(gain, 2 * time)) / 2;
}

double WarrantTerms::ToldRatio() const { return std::round(ratio * 1000) / 1000; }

void WarrantTerms::Adjust(const DayBar& yesterday, const DayBar& today)
{
    // Differs from 1 only where the reference was adjusted over night. If the price is halved, a
    // strike of 10 becomes 5 and a ratio of 1 becomes 2, so their product stays the same.
    const double change = static_cast<double>(today.reference) / yesterday.close;
    strike *= change;
    ratio /= change;
}

CMarket::CMarket(const MarketSettings& settings) : m_settings(settings)
{
    // A date of 0 stands for the middle of the calendar. It must be settled before the instruments
    // are made, as they depend on it.
    if (m_settings.date == 0)
        m_settings.date = m_calendar.DateOf(m_calendar.Count() / 2);
    m_all = MakeInstruments(settings.seed, settings.isSmall, m_settings.date);
    for (const auto& it : m_all)
        m_byKey.emplace(static_cast<char>(it.market) + it.code, it.number);
    MakeFactors();
    MakeIndexes();
    for (Instrument& it : m_all)
        if (it.IsWarrant())
            SetFirstTerms(it);
}

const Instrument* CMarket::Find(int market, std::string_view code) const
{
    const auto found = m_byKey.find(static_cast<char>(market) + std::string(code));
    // The number of an instrument is also its index in m_all. The pointer belongs to the market
    // and isn't for the caller to free.
    return found == m_byKey.end() ? nullptr : &m_all[static_cast<size_t>(found->second)];
}

int CMarket::LimitOf(const Instrument& it, int reference, bool up)
{
    const double ratio = it.isSpecial || it.kind == TransferShare ? 0.05 : 0.1;
    // The extra 0.001 keeps exact halves from falling short through binary fractions: 1005 steps
    // give 1105.5 and so an upper limit of 1106.
    return std::max(1, static_cast<int>(reference * (up ? 1 + ratio : 1 - ratio) + 0.501));
}

int CMarket::LimitOn(const Instrument& it, const DayBar& bar, bool up)
{
    // Warrants carry their limits in the bar, where SetWarrantLimits put them; for these the
    // reference alone isn't enough.
    if (it.kind == Warrant)
        return up ? bar.highest : bar.lowest;
    if (it.kind == Share && bar.day == it.listedDay)
        return Steps(bar.reference * (up ? 1.44 : 0.64));
    return LimitOf(it, bar.reference, up);
}

// Calm, rising and falling spells take turns; industries move with the market and with their own news.
void CMarket::MakeFactors()
{
    struct Spell
    {
        double drift, deviation;
    };
    constexpr Spell spells[] = { { 0.0001, 0.007 }, { 0.0016, 0.012 }, { -0.0019, 0.015 } };

    // Factors are drawn for the entire calendar, whatever the current date, so a later date never
    // changes earlier days.
    const auto days = static_cast<size_t>(m_calendar.Count());
    const auto sectors = Industries().size();
    m_market.resize(days);
    m_mood.resize(days);
    m_sectors.resize(days * sectors);
    m_shapes.resize(days * ShapePoints);
    m_shadows.resize(days);
    CChance chance(CChance::Mix(m_settings.seed, "market"));
    std::vector<double> news(sectors);
    int spell = 0;
    double level = 0;
    for (size_t day = 0; day < days; ++day) {
        if (chance.Hits(0.015))
            spell = chance.Below(3);
        // The term with the level draws the market back, so that long spells can't carry it away
        // without end.
        const double move = spells[spell].drift - 0.004 * level + spells[spell].deviation * chance.Wild();
        level += move;
        m_market[day] = static_cast<float>(move);
        m_mood[day] = static_cast<float>(std::exp(0.6 * level + 9 * std::fabs(move) + 0.1 * chance.Normal()));
        for (size_t i = 0; i < sectors; ++i) {
            // A quarter of yesterday's news lasts into today. The running values are kept in
            // double and stored as float, one row of sectors for each day.
            news[i] = 0.25 * news[i] + 0.006 * chance.Wild();
            m_sectors[day * sectors + i] = static_cast<float>(news[i]);
        }

        auto* shape = m_shapes.data() + day * ShapePoints;
        double at = 0;
        for (int i = 1; i < ShapePoints; ++i)
            shape[i] = static_cast<float>(at += 0.00068 * chance.Normal());
        const double body = (1 - MoveAtOpen) * move;
        double top = 0, bottom = 0;
        for (int i = 1; i < ShapePoints; ++i) {
            // Takes off a growing part of the final value, so that the path begins and ends at 0.
            // Adding the body then leads it exactly to the day's move after the opening.
            shape[i] -= static_cast<float>(at * i / (ShapePoints - 1));
            const double reached = shape[i] + body * i / (ShapePoints - 1);
            top = reached > top ? reached : top;
            bottom = reached < bottom ? reached : bottom;
        }
        // How far the path went beyond the body on either side. With a body of 0.013 and a top of
        // 0.018 the upper shadow is 0.005.
        m_shadows[day] = { static_cast<float>(top - std::max(body, 0.0)), static_cast<float>(std::min(body, 0.0) - bottom) };
    }
}

History CMarket::HistoryOf(const Instrument& it, int lastDay) const
{
    // The factors end with the calendar, so a later day would read behind them.
    lastDay = std::min(lastDay, m_calendar.Count() - 1);
    if (it.kind == Future)
        return FollowContract(it, lastDay);
    if (it.IsWarrant())
        return FollowUnderlying(it, lastDay);
    if (m_indexSlot[static_cast<size_t>(it.number)] >= 0)
        return WalkIndex(it, lastDay);
    return WalkShare(it, lastDay);
}

History CMarket::WalkShare(const Instrument& it, int lastDay) const
{
    if (it.listedDay > lastDay)
        return {};
    const Instrument* aShare = it.aShare >= 0 ? &m_all[static_cast<size_t>(it.aShare)] : nullptr;
    // The A share is walked first, to the same last day, because FollowAShare needs its bar of
    // each day.
    CShareWalk walk(it, m_calendar, aShare, aShare ? WalkShare(*aShare, lastDay).bars : std::vector<DayBar>());
    const double fundCash = FundDividendOf(it, FundPayDate);
    const int fundPayDay = m_calendar.DayOf(FundPayDate), splitDay = m_calendar.DayOf(Instrument::SplitDate);
    walk.history.bars.reserve(static_cast<size_t>(lastDay - std::max(it.listedDay, 0) + 1));
    for (int number = std::max(it.listedDay, 0); number <= lastDay; ++number) {
        const auto day = static_cast<size_t>(number);
        const float sector = it.industry >= 0 ? m_sectors[day * Industries().size() + static_cast<size_t>(it.industry)] : 0;
        walk.Go({ number, m_market[day], sector, m_mood[day], m_shadows[day].upper, m_shadows[day].lower,
            number == fundPayDay ? fundCash : 0, number == splitDay ? it.split : 1 });
    }
    walk.history.announced = Announced(it, walk.GetPayDay(), lastDay);
    return std::move(walk.history);
}

std::vector<CapitalChange> CMarket::Announced(const Instrument& it, int payDay, int today) const
{
    constexpr int noticeDays = 7;
    // A payment is announced from 7 days before it: on day 100 one of day 105 is told, one of day
    // 108 not yet.
    if (payDay <= today || payDay > today + noticeDays || payDay >= m_calendar.Count())
        return {};
    // Walks on to the pay day to learn what will be paid, which works because the same seed
    // repeats the same draws. That inner walk ends on the pay day, so while the year is the same
    // its own announcement returns at once.
    std::vector<CapitalChange> changes = WalkShare(it, payDay).changes;
    std::erase_if(changes, [payDay](const CapitalChange& change) { return change.day != payDay || change.category != GbbqExRights; });
    return changes;
}

// Index futures follow their index; a commodity has a walk of its own, the same for all its contracts.
History CMarket::FollowContract(const Instrument& it, int lastDay) const
{
    if (it.market != IndexFuturesMarket) {
        Instrument product = it;
        // Makes the walk start on the calendar's first day instead of the contract's own.
        product.listedDay = -1; // it is older than its contracts
        return FollowProduct(m_calendar, it, it, WalkShare(product, lastDay));
    }
    // The index must be among the instruments, as the result of Find is used directly.
    const Instrument& index = *Find(1, "000300");
    return FollowProduct(m_calendar, it, index, WalkIndex(index, lastDay));
}

// The strike lies near the underlying's price of the day on which the warrant was issued.
void CMarket::SetFirstTerms(Instrument& it) const
{
    constexpr double indexStep = 200, indexRatio = 0.001, cheap = 10;
    const Instrument& underlying = m_all[static_cast<size_t>(it.underlying)];
    // The underlying must have a bar by the warrant's listing day, or there is no last close to
    // take.
    const double price = static_cast<double>(HistoryOf(underlying, it.listedDay).bars.back().close) / underlying.divisor;
    CChance chance(CChance::Mix(it.seed, "terms"));
    if (it.kind == Warrant) {
        it.strike = std::round(price * chance.Between(0.5, 0.75) * 100) / 100;
        it.ratio = 1;
    } else {
        const double step = underlying.IsIndex() ? indexStep : price < cheap ? 0.05 : 0.5;
        // A whole number of strike steps, at least one: 23.4 times 1.02 is 23.868, and with a step
        // of 0.5 the strike is 24.
        it.strike = std::max(1.0, std::round(price * chance.Between(0.9, 1.1) / step)) * step;
        it.ratio = underlying.IsIndex() ? indexRatio : price < cheap ? 1 : 0.1;
    }
    // Must come last, since the terms are copied from the strike and ratio just set.
    it.basePrice = WarrantTerms(it).WorthAt(price);
}

WarrantTerms CMarket::TermsOf(const Instrument& it, int day) const
{
    const std::vector<DayBar> days = HistoryOf(m_all[static_cast<size_t>(it.underlying)], day).bars;
    WarrantTerms terms(it);
    for (size_t i = 1; i < days.size(); ++i) {
        // Changes up to the listing day are already in the first strike, so only later ones are
        // replayed.
        if (days[i].day > it.listedDay)
            terms.Adjust(days[i - 1], days[i]);
    }
    return terms;
}

// A warrant may move by 1.25 times what its share may; in Shenzhen a cheap one rises by a part of its own price at most.
static void SetWarrantLimits(DayBar& bar, const Instrument& it, const Instrument& share, int shareReference, double ratio)
{
    constexpr double wider = 1.25, rounding = 0.51;
    const bool isShenzhen = it.market == 0;
    // Turns steps of the share into steps of the warrant. With ratio 1 and divisors of 1000 and
    // 100 it is 12.5, so a room of 100 share steps becomes 1250.
    const double steps = ratio * wider * it.divisor / share.divisor;
    const auto room = [&](bool up) { // Shenzhen takes the exact tenth
        return isShenzhen ? shareReference * 0.1 : std::abs(CMarket::LimitOf(share, shareReference, up) - shareReference);
    };
    bar.highest = static_cast<int>(bar.reference + room(true) * steps + rounding);
    bar.lowest = std::max(1, static_cast<int>(bar.reference - room(false) * steps + rounding));
    if (isShenzhen && bar.reference < it.divisor) {
        // For prices below 1 the upper limit is replaced, in three bands. With a divisor of 1000,
        // 500 steps may rise to 550, 50 to 60 and 5 to 8.
        const double part = bar.reference >= it.divisor / 10 ? 0.1 : bar.reference >= it.divisor / 100 ? 0.2 : 0.5;
        bar.highest = bar.reference + static_cast<int>(bar.reference * part + 0.501);
    }
}

// Its own walk tells only how much was traded.
History CMarket::FollowUnderlying(const Instrument& it, int lastDay) const
{
    History history = WalkShare(it, lastDay);
    if (history.bars.empty())
        return history;
    const Instrument& underlying = m_all[static_cast<size_t>(it.underlying)];
    const std::vector<DayBar> days = HistoryOf(underlying, lastDay).bars;
    WarrantTerms terms(it);
    // The warrant's last close; 0 marks the first bar, which has no day before it to adjust from.
    int before = 0;
    // Holds the terms by reference, so each Adjust below changes what it gives.
    const auto worth = [&](int steps) { return it.OnTick(terms.WorthAt(static_cast<double>(steps) / underlying.divisor) * it.divisor); };
    for (DayBar& bar : history.bars) {
        const DayBar* day = &days[static_cast<size_t>(bar.day - days.front().day)];
        if (before)
            terms.Adjust(day[-1], *day);
        // Needs no cut when the share goes ex rights, because strike and ratio have been adjusted
        // instead.
        bar.reference = before ? before : worth(day->reference);
        if (it.HasLimits())
            SetWarrantLimits(bar, it, underlying, day->reference, terms.ToldRatio());
        const auto price = [&](int steps) { return it.HasLimits() ? std::clamp(worth(steps), bar.lowest, bar.highest) : worth(steps); };
        bar.open = price(day->open);
        bar.close = price(day->close);
        // A put is worth least at the share's high, so the two are sorted rather than assigned.
        std::tie(bar.low, bar.high) = std::minmax({ price(day->high), price(day->low) });
        if (bar.volume < LeastVolumeOfRange)
            bar.open = bar.high = bar.low = bar.close;
        // The walk's amount belonged to its own prices, which have been replaced, so it is worked
        // out again.
        bar.amount = bar.WorthOf(it);
        before = bar.close;
    }
    return history;
}
