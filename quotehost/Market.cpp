#include "quotehost/Market.h"

#include "platform/base/Text.h"
#include "quotehost/Chance.h"
#include "quotehost/Futures.h"
#include "quotehost/Industries.h"
#include "quotehost/Parallel.h"

#include <algorithm>
#include <cmath>

namespace
{

using enum InstrumentKind;

constexpr int FirstLimitDays = 4;   // young shares rise by the limit for some days without much trade
constexpr double MoveAtOpen = 0.35; // the part of the market's move that happens over night

// Cheap for the small exponents of daily moves.
double Grow(double x) { return 1 + x * (1 + x * (0.5 + x * (1.0 / 6))); }

int Steps(double price) { return std::max(1, static_cast<int>(price + 0.5)); }

bool HasDividends(const Instrument& it) { return it.kind == Share || it.kind == ForeignShare; }

// Most companies pay in early summer, one in six at any time of the year; in some years not at all (-1).
int PayDayOf(const Instrument& it, int year, const CTradingCalendar& calendar)
{
    constexpr std::uint64_t summerDays = 55, yearDays = 255;
    const auto draw = CChance::Mix(it.seed, static_cast<std::uint64_t>(year));
    if (draw % 10 >= 7)
        return -1;
    if (CChance::Mix(it.seed, "season") % 6 == 0)
        return calendar.DayOf(year * 10000 + 105) + static_cast<int>(draw / 10 % yearDays);
    return calendar.DayOf(year * 10000 + 515) + static_cast<int>(draw / 10 % summerDays);
}

} // namespace

CMarket::CMarket(const MarketSettings& settings) : m_settings(settings)
{
    if (m_settings.date == 0)
        m_settings.date = m_calendar.DateOf(m_calendar.Count() / 2);
    m_all = MakeInstruments(settings.seed, settings.isSmall, m_settings.date);
    for (const auto& it : m_all)
        m_byKey.emplace(static_cast<char>(it.market) + it.code, it.number);
    MakeFactors();
    MakeIndexes();
}

const Instrument* CMarket::Find(int market, std::string_view code) const
{
    const auto found = m_byKey.find(static_cast<char>(market) + std::string(code));
    return found == m_byKey.end() ? nullptr : &m_all[static_cast<size_t>(found->second)];
}

int CMarket::LimitOf(const Instrument& it, int reference, bool up)
{
    const double ratio = it.isSpecial || it.kind == TransferShare ? 0.05 : it.kind == Warrant ? 0.5 : 0.1;
    return std::max(1, static_cast<int>(reference * (up ? 1 + ratio : 1 - ratio) + 0.501));
}

// Calm, rising and falling spells take turns; industries move with the market and with their own news.
void CMarket::MakeFactors()
{
    struct Spell
    {
        double drift, deviation;
    };
    constexpr Spell spells[] = { { 0.0001, 0.007 }, { 0.0016, 0.012 }, { -0.0019, 0.015 } };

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
        const double move = spells[spell].drift - 0.004 * level + spells[spell].deviation * chance.Wild();
        level += move;
        m_market[day] = static_cast<float>(move);
        m_mood[day] = static_cast<float>(std::exp(0.6 * level + 9 * std::fabs(move) + 0.1 * chance.Normal()));
        for (size_t i = 0; i < sectors; ++i) {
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
            shape[i] -= static_cast<float>(at * i / (ShapePoints - 1));
            const double reached = shape[i] + body * i / (ShapePoints - 1);
            top = reached > top ? reached : top;
            bottom = reached < bottom ? reached : bottom;
        }
        m_shadows[day] = { static_cast<float>(top - std::max(body, 0.0)), static_cast<float>(std::min(body, 0.0) - bottom) };
    }
}

History CMarket::HistoryOf(const Instrument& it, int lastDay) const
{
    lastDay = std::min(lastDay, m_calendar.Count() - 1);
    if (it.kind == Future)
        return FollowContract(it, lastDay);
    if (m_indexSlot[static_cast<size_t>(it.number)] >= 0)
        return WalkIndex(it, lastDay);
    return WalkShare(it, lastDay);
}

History CMarket::WalkShare(const Instrument& it, int lastDay) const
{
    if (it.listedDay > lastDay)
        return {};
    CChance chance(it.seed);
    History history;
    const int firstDay = std::max(it.listedDay, 0);
    history.bars.reserve(static_cast<size_t>(lastDay - firstDay + 1));

    const auto sectors = Industries().size();
    const double stepMoney = it.StepMoney();
    double total = it.totalShares, floating = it.floatShares;
    double anchor = it.basePrice * it.divisor;
    double heat = 1, interest = 1;
    int close = it.OnTick(anchor);
    int pausedUntil = -1;
    int limitDays = it.listedDay >= 0 && it.kind == Share ? FirstLimitDays + static_cast<int>(it.seed % 6) : 0;
    const bool isIssue = limitDays > 0;
    int payDay = -1, payYear = 0;
    const Instrument* aShare = it.aShare >= 0 ? &m_all[static_cast<size_t>(it.aShare)] : nullptr;
    const std::vector<DayBar> aBars = aShare ? WalkShare(*aShare, lastDay).bars : std::vector<DayBar>();

    for (int day = firstDay; day <= lastDay; ++day) {
        DayBar bar { .day = day, .reference = close };

        // Once a year most companies pay, and some hand out shares.
        const int year = m_calendar.DateOf(day) / 10000;
        if (HasDividends(it) && year != payYear) {
            payYear = year;
            payDay = PayDayOf(it, year, m_calendar);
        }
        if (day == payDay && day > firstDay + 60) {
            const double cash = std::round(close * chance.Between(0.004, 0.03) * 100 / it.divisor) / 10; // for 10 shares
            constexpr double gifts[] = { 0, 0, 0, 0, 0, 0, 0, 2, 3, 5, 10 };
            const double bonus = it.kind == Share ? gifts[chance.Below(11)] : 0;
            const double rights = it.kind == Share && bonus == 0 && chance.Hits(0.04) ? 3 : 0;
            const double rightsPrice = rights > 0 ? std::round(close * 0.7 / it.divisor * 100) / 100 : 0;
            const double growth = 1 + (bonus + rights) / 10;
            if (cash > 0 || bonus > 0 || rights > 0)
                history.changes.push_back({ day, 1,
                    { static_cast<float>(cash), static_cast<float>(rightsPrice), static_cast<float>(bonus), static_cast<float>(rights) } });
            if (growth > 1) {
                history.changes.push_back({ day, 2,
                    { static_cast<float>(floating), static_cast<float>(total), static_cast<float>(std::round(floating * growth)),
                        static_cast<float>(std::round(total * growth)) } });
                floating = std::round(floating * growth);
                total = std::round(total * growth);
            }
            bar.reference = close = Steps((close - cash / 10 * it.divisor + rights / 10 * rightsPrice * it.divisor) / growth);
            anchor /= growth;
        }
        // An H share keeps near its company's A share, and gets the same new shares.
        const DayBar* aBar = !aBars.empty() && day > aBars.front().day ? &aBars[static_cast<size_t>(day - aBars.front().day)] : nullptr;
        if (aBar) {
            const double growth = aBar->totalShares / (aBar - 1)->totalShares;
            total = floating = std::round(total * growth);
            bar.reference = close = it.OnTick(close / growth);
            anchor = it.basePrice * it.divisor * aBar->close / (aShare->basePrice * aShare->divisor);
        }
        // Shares that were locked come to the market.
        if (it.kind == Share && floating < total && chance.Hits(0.0006)) {
            const double freed = std::round(std::min(total, floating + 0.25 * total));
            history.changes.push_back({ day, 3,
                { static_cast<float>(floating), static_cast<float>(total), static_cast<float>(freed), static_cast<float>(total) } });
            floating = freed;
        }
        bar.totalShares = static_cast<float>(total);
        bar.floatShares = static_cast<float>(floating);

        if (it.kind == Share && day > pausedUntil && limitDays == 0 && chance.Hits(0.0005))
            pausedUntil = day + 1 + chance.Below(12);
        if (day <= pausedUntil) {
            bar.open = bar.high = bar.low = bar.close = close;
            history.bars.push_back(bar);
            continue;
        }

        const double common = it.beta * m_market[static_cast<size_t>(day)]
            + (it.industry >= 0 ? m_sectors[static_cast<size_t>(day) * sectors + static_cast<size_t>(it.industry)] : 0);
        const double shock = chance.Wild();
        heat = std::clamp(0.9 * heat + 0.1 * std::fabs(shock) * 1.3, 0.5, 2.2);
        const double deviation = it.volatility * heat;
        const double pull = std::clamp(anchor / close - 1, -0.8, 1.5) * (it.kind == Repo ? 0.2 : aBar ? 0.1 : 0.003);
        const double move = common + deviation * shock + pull;

        const bool isLimited = it.HasLimits();
        int top = isLimited ? LimitOf(it, bar.reference, true) : bar.reference * 4;
        const int bottom = isLimited ? LimitOf(it, bar.reference, false) : 1;
        if (isIssue && day == firstDay)
            top = Steps(bar.reference * 1.44);
        const auto fit = [&](double price) { return std::clamp(it.OnTick(price), bottom, top); };
        if (limitDays > 0) {
            --limitDays;
            bar.open = day == firstDay ? Steps(bar.reference * 1.2) : top;
            bar.high = bar.close = top;
            bar.low = bar.open;
            anchor = top;
        } else {
            bar.close = fit(bar.reference * Grow(move));
            bar.open = fit(bar.reference * Grow(MoveAtOpen * common + 0.25 * deviation * chance.Normal()));
            const Shadows& shadows = m_shadows[static_cast<size_t>(day)];
            bar.high = fit(std::max(bar.open, bar.close) * (1 + it.beta * shadows.upper + 0.5 * deviation * std::fabs(chance.Normal())));
            bar.low = fit(std::min(bar.open, bar.close) * (1 - it.beta * shadows.lower - 0.5 * deviation * std::fabs(chance.Normal())));
            bar.high = std::max({ bar.high, bar.open, bar.close });
            bar.low = std::min({ bar.low, bar.open, bar.close });
        }

        interest = std::clamp(interest * (1 + 0.18 * chance.Normal()) * 0.9 + 0.1 * (1 + 14 * std::fabs(move)), 0.25, 5.0);
        const double lots = floating * 10000 / it.lotSize * it.turnover * interest
            * (it.IsExtended() ? 1 : m_mood[static_cast<size_t>(day)]) * (limitDays > 0 ? 0.05 : 1);
        bar.volume = static_cast<std::uint32_t>(std::clamp(lots, it.turnover > 0 ? 1.0 : 0.0, 3.9e7));
        // Hardly traded: the few deals can't show four different prices.
        if (bar.volume < LeastVolumeOfRange)
            bar.open = bar.high = bar.low = bar.close;
        bar.amount = bar.volume * stepMoney * bar.Average();
        close = bar.close;
        history.bars.push_back(bar);
    }
    history.announced = Announced(it, payDay, lastDay);
    return history;
}

std::vector<CapitalChange> CMarket::Announced(const Instrument& it, int payDay, int today) const
{
    constexpr int noticeDays = 7, exRights = 1;
    if (payDay <= today || payDay > today + noticeDays || payDay >= m_calendar.Count())
        return {};
    std::vector<CapitalChange> changes = WalkShare(it, payDay).changes;
    std::erase_if(changes, [payDay](const CapitalChange& change) { return change.day != payDay || change.category != exRights; });
    return changes;
}

// Index futures follow their index; a commodity has a walk of its own, the same for all its contracts.
History CMarket::FollowContract(const Instrument& it, int lastDay) const
{
    if (it.market != IndexFuturesMarket)
        return FollowProduct(m_calendar, it, it, WalkShare(it, lastDay));
    const Instrument& index = *Find(1, "000300");
    return FollowProduct(m_calendar, it, index, WalkIndex(index, lastDay));
}
