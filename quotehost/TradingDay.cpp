/*
 * Works out what an instrument or a whole market shows at a given second of a simulated day.
 * Building an instrument's day first recalls its history, then lays its path of trades and sums it
 * up minute by minute. A question about a second starts from the minutes that are over and, where
 * more detail is needed, replays the running minute's trades up to that second. The trading day
 * keeps these days in the order of the markets and fills the quote, depth and extra records from
 * them.
 */
#include "quotehost/TradingDay.h"

#include "data/records/ExtendedMarkets.h"
#include "data/records/FuturesTrades.h"
#include "quotehost/Parallel.h"
#include "quotehost/Yields.h"

#include <algorithm>
#include <cmath>

namespace
{

using enum InstrumentKind;

constexpr int BookLife = 15;           // seconds after which a book has changed without a trade
constexpr std::ptrdiff_t KeptDays = 9; // for the longest sum of the order flow
constexpr int FundsPublish = SecondOf(18, 0);

float PriceOf(const Instrument& it, int steps) { return static_cast<float>(static_cast<double>(steps) / it.divisor); }

float AverageOf(const Instrument& it, const Turnover& sum)
{
    // Amount by volume is money per unit; StepMoney makes price steps of it and the divisor a
    // price. Without volume there is no average, and 0 also avoids the division by zero.
    return sum.volume ? static_cast<float>(sum.amount / sum.volume / it.StepMoney() / it.divisor) : 0;
}

// An index's level is not what was paid.
float AverageLevel(const Instrument& it, std::span<const MinuteBar> minutes)
{
    double volume = 0, levels = 0;
    for (const auto& minute : minutes) {
        volume += minute.volume;
        // Each minute's close weighs as much as its volume: closes of 300000 and 301000 with
        // volumes of 1 and 3 average 300750 steps.
        levels += static_cast<double>(minute.close) * minute.volume;
    }
    return volume > 0 ? static_cast<float>(levels / volume / it.divisor) : 0;
}

// Of the last days on which it was traded: a suspension doesn't count. 0 on its first day, which has nothing to compare with.
// Terminals know it as a whole number, which is rounded only after the unit is that of quotes: it may be as small as 1.
std::int32_t AverageMinuteVolume(const Instrument& it, std::span<const DayBar> past)
{
    constexpr std::uint64_t wantedDays = 5;
    std::uint64_t volume = 0, days = 0;
    // Goes back from the newest day until five with volume are found. A younger instrument is
    // averaged over the days it has.
    for (auto bar = past.rbegin(); bar != past.rend() && days < wantedDays; ++bar) {
        volume += bar->volume;
        days += bar->volume > 0;
    }
    const double minutes = static_cast<double>(days) * HoursOf(it).Minutes();
    const double units = static_cast<double>(volume) * it.UnitsPerLot();
    // Two traded days with 72,000 lots together, 100 units to the lot and 240 minutes a day, give
    // 7,200,000 / 480 = 15,000. The lower bound keeps a thinly traded instrument from reading as
    // 0, the upper one keeps the cast within range.
    return minutes > 0 ? static_cast<std::int32_t>(std::clamp<double>(std::round(units / minutes), 1, INT32_MAX)) : 0;
}

// What a share or a fund's unit has become over night, by bonus shares or a split. Prices of before count so many times less.
double UnitsFromOne(const Instrument& it, const DayBar& yesterday, const DayBar& today)
{
    // When 100 million shares become 200 million this is 2, and older prices are halved. Indexes
    // and days without a share count give 1, which leaves prices as they are.
    return it.IsIndex() || yesterday.totalShares <= 0 ? 1 : today.totalShares / yesterday.totalShares;
}

// An open fund has one price a day, so open, high, low and last are all the published value.
// Fields not set here stay 0, the book among them.
QuoteRecord FundQuoteOf(const Instrument& it, const PublishedValue& published, int date)
{
    QuoteRecord quote {};
    const float value = PriceOf(it, published.value);
    quote.prevClose = PriceOf(it, published.before);
    quote.open = quote.high = quote.low = quote.last = value;
    quote.netValue = static_cast<float>(it.kind == MoneyFund ? DailyIncomeOf(value) : value + FundDividendOf(it, date));
    return quote;
}

void ShowFuture(const CInstrumentDay& day, const Moment& moment, int second, QuoteRecord& quote)
{
    // Needs a quote whose settlement is still 0: without volume the method returns early and
    // leaves it so, which also keeps the average below from dividing by zero.
    quote.openedVolume = static_cast<std::int32_t>(moment.positions.Opened());
    quote.openInterest = day.Bar().interestBefore + moment.interestChange;
    quote.interestChange = moment.trade.interestChange;
    if (!moment.volume)
        return;
    // Futures settle at their close. Until then the average stands in.
    const bool isSettled = second >= day.Path().Hours().Close() * 60;
    // The average is brought to price steps and put on a tick, so that it is a price the contract
    // can have.
    const int average = day.Of().OnTick(moment.amount / moment.volume / day.Of().StepMoney());
    quote.settlement = PriceOf(day.Of(), isSettled ? moment.last : average);
}

void ShowBond(const Instrument& it, int date, QuoteRecord& quote)
{
    constexpr int YieldShift = 2; // hundredths of a per cent, above the side of the last trade
    // Before the first trade the last price is 0, and yesterday's close has to stand in. The
    // caller therefore sets last, prevClose and flags first.
    const auto figures = BondFiguresOf(it, date, quote.last > 0 ? quote.last : quote.prevClose);
    quote.referencePrice = static_cast<float>(figures.accruedInterest);
    // The side keeps the two lowest bits. A yield of 2.5 per cent becomes 250, shifted 1000, and
    // with side 1 the flags are 1001.
    quote.flags = static_cast<std::uint16_t>(quote.flags | std::lround(figures.yield * 100) << YieldShift);
}

} // namespace

// Recall runs while m_path is being initialised. It reads m_instrument and fills other members, so
// all of these have to be declared before m_path; otherwise they would be used before they are
// initialised.
CInstrumentDay::CInstrumentDay(const CMarket& market, const Instrument& instrument, int day)
    : m_instrument(&instrument), m_path(market, instrument, Recall(market, day))
{
    m_path.CountTrades();
    m_totals.reserve(m_path.Minutes().size());
    Total total;
    for (const auto& minute : m_path.Minutes()) {
        // A minute without trades must not widen the range. Indexes are let through because they
        // may move without having volume. A low of 0 means that there is none yet.
        if (minute.volume > 0 || instrument.IsIndex()) {
            total.high = std::max(total.high, minute.high);
            total.low = total.low ? std::min(total.low, minute.low) : minute.low;
        }
        total += minute;
        // Has to come before push_back: until then the size of m_totals is the number of this
        // minute, and RisesAt finds the total of the minute before as the last entry.
        total.rises = RisesAt(m_path.Hours().StartOf(static_cast<int>(m_totals.size())) * 60, total);
        m_totals.push_back(total);
    }
}

// Keeps what quotes need of the past and returns the day itself.
DayBar CInstrumentDay::Recall(const CMarket& market, int day)
{
    // The last bar is the day itself, so there must be at least one. Today's bar is kept out of
    // the average volume and the past days, which would otherwise tell what is still to come.
    const auto history = market.HistoryOf(*m_instrument, day);
    const auto& bars = history.bars;
    m_changeCount = static_cast<std::int16_t>(std::min<size_t>(history.changes.size() + history.announced.size(), INT16_MAX));
    m_minuteVolume = AverageMinuteVolume(*m_instrument, std::span(bars).first(bars.size() - 1));
    // Takes up to nine bars before today's: of four bars in all, the first three.
    m_pastDays.assign(bars.end() - 1 - std::min(std::ssize(bars) - 1, KeptDays), bars.end() - 1);
    double high = 0, low = INT32_MAX;
    // A year is 244 bars, today's included. Each step divides the extremes so far by the day's
    // growth in shares, so they end on today's scale: a high of 3000 before a doubling counts as
    // 1500. Today enters with its reference only, since its real high and low lie ahead; ExtraAt
    // adds them as they happen.
    for (size_t i = bars.size() - std::min<size_t>(bars.size(), 244); i < bars.size(); ++i) {
        const double units = i > 0 ? UnitsFromOne(*m_instrument, bars[i - 1], bars[i]) : 1;
        const bool isToday = i == bars.size() - 1;
        high = std::max<double>(high / units, isToday ? bars[i].reference : bars[i].high);
        low = std::min<double>(low / units, isToday ? bars[i].reference : bars[i].low);
    }
    m_yearHigh = high / m_instrument->divisor;
    m_yearLow = low / m_instrument->divisor;
    return bars.back();
}

// The price to the whole minute, without replaying trades, which makes it cheap enough to ask of
// every member of an index. Until a minute is over it is the reference, or the opening price once
// the auction has ended on a day with volume. Between minutes it stays at the last close; At gives
// the exact trade.
int CInstrumentDay::LastAt(int second) const
{
    const auto& hours = m_path.Hours();
    const int passed = hours.Passed(second / 60);
    if (passed == 0)
        return second >= (hours.Open() - AuctionLead) * 60 && Bar().volume > 0 ? Bar().open : Bar().reference;
    return m_path.Minute(passed - 1).close;
}

Turnover CInstrumentDay::TurnoverAt(int second) const
{
    const int passed = m_path.Hours().Passed(second / 60);
    // Entry n holds the sum of minutes 0 to n, so after three minutes the answer is entry 2.
    // Trades of the running minute are not in it.
    return passed == 0 ? Total() : m_totals[static_cast<size_t>(passed) - 1];
}

// Weighs the volume bought and sold since the last full minute by how far the price stands from
// the reference, and adds it to the sums so far. With a reference of 1000, a price of 1020 and 500
// traded, 300 of it bought, the rise is 0.02 and the sums grow by 6 and 4.
CInstrumentDay::Rises CInstrumentDay::RisesAt(int second, const Turnover& until) const
{
    const int passed = m_path.Hours().Passed(second / 60);
    const Total before = passed == 0 ? Total() : m_totals[static_cast<size_t>(passed) - 1];
    const double rise = static_cast<double>(LastAt(second)) / Bar().reference - 1;
    const double volume = until.volume - before.volume, bought = until.outer - before.outer;
    return { before.rises.bought + bought * rise, before.rises.sold + (volume - bought) * rise };
}

// Full minutes are copied from the path. The running one is rebuilt from its trades, because the
// path's bar already knows how the minute ends.
std::vector<MinuteBar> CInstrumentDay::MinutesAt(int second) const
{
    const auto& hours = m_path.Hours();
    const auto all = m_path.Minutes();
    const auto passed = static_cast<size_t>(hours.Passed(second / 60));
    std::vector<MinuteBar> minutes(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(passed));
    if (m_instrument->IsOpenFund())
        for (auto& minute : minutes)
            minute.open = minute.high = minute.low = minute.close = PublishedAt(second).value;
    // No minute is running after the close, before the open or in a break, so there is nothing to
    // add.
    if (passed == all.size() || hours.StartOf(static_cast<int>(passed)) > second / 60)
        return minutes;

    const auto& whole = all[passed];
    MinuteBar now;
    // Until its first trade the minute is flat at the close before it, or at its own opening price
    // if it is the first of the day.
    now.open = now.high = now.low = now.close = passed ? all[passed - 1].close : whole.open;
    bool isFirst = true;
    for (const auto& trade : m_path.TradesOf(static_cast<int>(passed))) {
        // Stopping here relies on trades being in the order of time.
        if (trade.second > second)
            break;
        if (isFirst)
            now.open = now.high = now.low = trade.price;
        isFirst = false;
        now.high = std::max(now.high, trade.price);
        now.low = std::min(now.low, trade.price);
        now.close = trade.price;
        now.Add(*m_instrument, trade);
    }
    minutes.push_back(now);
    return minutes;
}

std::vector<Trade> CInstrumentDay::TradesAt(int second) const
{
    std::vector<Trade> trades;
    // The running minute has the number of the minutes passed. After the close that would be one
    // beyond the last, hence the bound. On a path without minutes it is -1 and the loop doesn't
    // run.
    const int last = std::min(m_path.Hours().Passed(second / 60), static_cast<int>(m_totals.size()) - 1);
    for (int i = 0; i <= last; ++i)
        for (const auto& trade : m_path.TradesOf(i))
            if (trade.second <= second)
                trades.push_back(trade);
    return trades;
}

// The state to the second: sums of the full minutes, then the trades of the running one, then a
// search backwards if that had none. A last price of 0 means that nothing is to be shown yet, and
// callers test for it.
Moment CInstrumentDay::At(int second) const
{
    Moment moment;
    const auto& hours = m_path.Hours();
    const int count = static_cast<int>(m_totals.size());
    const bool isAuctionOver = second >= (hours.Open() - AuctionLead) * 60;
    const int passed = hours.Passed(second / 60);
    // Counts the minutes begun, the running one included: ten seconds after the open it is 1,
    // though none has passed. In a break the next minute hasn't started and adds nothing.
    moment.minute = std::min(count, passed + (second / 60 >= hours.Open() && passed < count && hours.StartOf(passed) <= second / 60));
    if (!isAuctionOver && second >= (hours.Open() - AuctionOpens) * 60)
        moment.second = second / 3 * 3; // the opening auction's book moves without trades
    // On a day without trades only an index goes on from here; others keep their empty prices all
    // day.
    if (!isAuctionOver || (Bar().volume == 0 && !m_instrument->IsIndex()))
        return moment;

    if (passed > 0) {
        const auto& total = m_totals[static_cast<size_t>(passed) - 1];
        moment.high = total.high;
        moment.low = total.low;
        moment += total;
        moment.last = m_path.Minute(passed - 1).close;
    }
    moment.open = Bar().open;
    // Plays a minute's trades up to the second asked for. With counts false it only finds the last
    // trade, because that minute's volume and range are already in the total; adding them again
    // would count them twice.
    const auto follow = [&](int minute, bool counts) {
        for (const auto& trade : m_path.TradesOf(minute)) {
            if (trade.second > second)
                break;
            moment.change = moment.last ? trade.price - moment.last : 0;
            moment.last = trade.price;
            moment.trade = trade;
            moment.second = trade.second;
            if (!counts)
                continue;
            moment.high = std::max(moment.high, trade.price);
            moment.low = moment.low ? std::min(moment.low, trade.price) : trade.price;
            moment.Add(*m_instrument, trade);
        }
    };
    // The running minute goes first, since its trades are the latest. The search back stops at the
    // first minute that yields a trade, and for an index without volume it ends without one.
    if (passed < count)
        follow(passed, true);
    // The last trade lies further back.
    for (int back = passed - 1; moment.trade.volume == 0 && back >= 0; --back)
        if (m_path.Minute(back).volume > 0)
            follow(back, false);

    // Indexes without volume of their own move all the same.
    if (moment.last == 0)
        moment.last = moment.high = moment.low = Bar().open;
    if (moment.open == 0)
        moment.open = moment.last;
    // The second moves on every 15 seconds even without trades, up to the close: 34217 becomes
    // 34215. A later trade wins through the maximum below.
    const int quiet = std::min(second, hours.Close() * 60) / BookLife * BookLife;
    moment.second = std::max(moment.second, quiet);
    return moment;
}

PublishedValue CInstrumentDay::PublishedAt(int second) const
{
    // Before 18:00 a fund still shows the value of the day before. On its first day there is none,
    // and its own bar is used from the start.
    const DayBar& bar = second >= FundsPublish || m_pastDays.empty() ? Bar() : m_pastDays.back();
    return { bar.day, bar.close, bar.reference };
}

CTradingDay::CTradingDay(const CMarket& market, int day, int dayOfNight)
    : m_market(&market), m_day(day), m_dayOfNight(dayOfNight), m_byNumber(market.All().size())
{
    // A contract of today has no day before.
    const auto dayOf = [&](const Instrument& it) { return HoursOf(it).RunsPastMidnight() ? std::max(dayOfNight, it.listedDay) : day; };
    // Listed instruments are gathered first, so that m_days has its final size before the threads
    // start. Each then writes to its own slot, which needs no lock and keeps the market's order.
    std::vector<const Instrument*> listed;
    for (const auto& it : market.All())
        if (market.IsListed(it, day))
            listed.push_back(&it);
    m_days.resize(listed.size());
    InParallel(static_cast<int>(listed.size()), [&](int i) {
        const Instrument& it = *listed[static_cast<size_t>(i)];
        m_days[static_cast<size_t>(i)] = std::make_unique<CInstrumentDay>(market, it, dayOf(it));
    });
    for (const auto& it : m_days) {
        m_byNumber[static_cast<size_t>(it->Of().number)] = it.get();
        // Adds the instrument to the end of its own market and of those after it; markets from 2
        // up share the last end. With 3, 2 and 1 instruments the ends are 3, 5 and 6, and
        // Market(1) is the two from position 3. This holds only while the market lists its
        // instruments sorted by market.
        for (int i = std::min<int>(it->Of().market, 2); i < 3; ++i)
            ++m_ends[i];
    }
}

std::span<const std::unique_ptr<CInstrumentDay>> CTradingDay::Market(int market) const
{
    const size_t first = market ? m_ends[market - 1] : 0;
    return All().subspan(first, m_ends[market] - first);
}

const CInstrumentDay* CTradingDay::Find(int market, std::string_view code) const
{
    const auto* it = m_market->Find(market, code);
    // Null both for an unknown code and for an instrument that isn't listed on this day.
    return it ? Find(it->number) : nullptr;
}

std::string CTradingDay::NameOf(const Instrument& it) const
{
    // On a share's first day N takes a place, and at most six bytes of the name follow it.
    return it.listedDay == m_day && it.kind == Share ? "N" + it.name.substr(0, 6) : it.name;
}

std::optional<float> CTradingDay::SpeedAt(const CInstrumentDay& day, int second, int minutes, float last) const
{
    const int before = day.Path().Hours().Passed(second / 60) - minutes;
    // Empty until more than the wanted minutes are over. After ten minutes, a speed over five
    // compares with the fifth minute's close: from 10.00 to 10.20 is 2.
    if (before <= 0 || day.Bar().volume == 0)
        return {};
    const auto then = static_cast<double>(PriceOf(day.Of(), day.Path().Minute(before - 1).close));
    return static_cast<float>(100 * (static_cast<double>(last) - then) / then);
}

// One Moment feeds the whole record, so price, volume and book belong to the same second. Last,
// prevClose and flags are set before the parts for futures, bonds and indexes, which read or
// extend them.
QuoteRecord CTradingDay::QuoteAt(const CInstrumentDay& day, int second) const
{
    const auto& it = day.Of();
    if (it.IsOpenFund())
        return FundQuoteOf(it, day.PublishedAt(second), Date());
    QuoteRecord quote {};
    const auto price = [&](int steps) { return PriceOf(it, steps); };
    const auto moment = day.At(second);
    quote.prevClose = price(day.Bar().reference);
    constexpr std::uint32_t mostTold = 65535; // lists rank by it: it doesn't begin anew
    // 0 says that there is no price yet. The bound comes before the cast, or 70,000 deals would
    // wrap round to a small number.
    quote.serial = static_cast<std::uint16_t>(moment.last ? std::min<std::uint32_t>(2 + moment.deals, mostTold) : 0);
    quote.open = price(moment.open);
    quote.high = price(moment.high);
    quote.low = price(moment.low);
    quote.last = price(moment.last);
    quote.volume = it.ToldVolume(moment.volume);
    quote.currentVolume = it.ToldVolume(moment.trade.volume);
    quote.amount = static_cast<float>(moment.amount);
    quote.outerVolume = it.ToldVolume(moment.outer);
    quote.innerVolume = it.ToldVolume(moment.volume - moment.outer);
    quote.jump = price(moment.change);
    quote.flags = moment.trade.side;
    if (it.kind == Future)
        ShowFuture(day, moment, second, quote);
    else {
        // Seconds counted through all trading days, so a later day has a higher stamp. The 1 keeps
        // the very first second apart from 0.
        quote.stamp = static_cast<std::uint32_t>(m_day) * 86400 + static_cast<std::uint32_t>(moment.second) + 1;
        // Hong Kong has a letter there for trades of a special kind.
        quote.tradeCount = it.IsHongKong() ? 0 : static_cast<std::int32_t>(moment.deals);
    }
    if (it.IsIndex()) {
        // Returning here matters: ShowIndex puts its figures where the book goes, and the code
        // below would write over them.
        ShowIndex(day, second, quote);
        return quote;
    }
    if (it.kind == Fund) {
        quote.netValue = price(day.Bar().reference) * 1.21f;     // accumulated
        quote.referencePrice = price(day.Bar().reference) * 100; // net value of yesterday
        // A thousandth above the last price, to three places: 1.234 gives 1.235.
        quote.iopv = std::round(quote.last * 1001) / 1000;       // and of now
    }
    if (it.kind == Bond || it.kind == Convertible)
        ShowBond(it, Date(), quote);
    const auto book = day.BookAt(second, moment);
    for (int i = 0; i < 5; ++i) {
        quote.bid[i] = price(book.bid[i]);
        quote.ask[i] = price(book.ask[i]);
        quote.bidVolume[i] = it.ToldVolume(book.bidVolume[i]);
        quote.askVolume[i] = it.ToldVolume(book.askVolume[i]);
    }
    return quote;
}

void CTradingDay::ShowMarketAmounts(int market, int second, QuoteRecord& quote) const
{
    double funds = 0, treasuries = 0, otherBonds = 0, warrants = 0, foreignShares = 0;
    for (const auto& day : Market(market)) {
        switch (day->Of().kind) {
        case Fund: funds += day->AmountAt(second); break;
        case Bond:
        case Convertible:
        // Repos and both kinds of bonds are split by IsTreasury and not by their kind.
        case Repo: (day->Of().IsTreasury() ? treasuries : otherBonds) += day->AmountAt(second); break;
        case Warrant: warrants += day->AmountAt(second); break;
        case ForeignShare: foreignShares += day->AmountAt(second); break;
        default: break;
        }
    }
    quote.bid[0] = static_cast<float>(funds);
    quote.bid[1] = static_cast<float>(otherBonds);
    quote.bid[2] = static_cast<float>(treasuries);
    quote.ask[0] = static_cast<float>(warrants);
    // Place 2 of the asks is left alone, as ShowIndex has already put the previous close there.
    quote.ask[1] = static_cast<float>(foreignShares);
}

std::vector<const CInstrumentDay*> CTradingDay::MembersOf(const Instrument& index) const
{
    std::vector<const CInstrumentDay*> members;
    for (int number : m_market->MembersOf(index)) {
        const auto* member = Find(number);
        // A new share joins only FirstIndexedDay days after its listing. A negative listing day
        // lies before the calendar, and such a share is in from the start.
        if (member && (member->Of().listedDay < 0 || m_day >= member->Of().listedDay + FirstIndexedDay))
            members.push_back(member);
    }
    return members;
}

// The places of the book hold what an index tells about its market.
void CTradingDay::ShowIndex(const CInstrumentDay& day, int second, QuoteRecord& quote) const
{
    const auto& it = day.Of();
    int rising = 0, falling = 0, justRisen = 0;
    double before = 0, now = 0;
    const int passed = StockHours.Passed(second / 60);
    // With this second, LastAt gives the close one minute further back, so justRisen counts the
    // members that rose in the last full minute. Before any minute has passed it is 0, and the
    // comparison is with the reference.
    const int minuteBefore = passed > 0 ? StockHours.StartOf(passed - 1) * 60 : 0;
    // Within a minute the average goes straight to where the minute will end.
    const int secondsOfMinute = passed < StockHours.Minutes() ? std::max(0, second - StockHours.StartOf(passed) * 60) : 0;
    for (const CInstrumentDay* member : MembersOf(it)) {
        const int last = member->LastAt(second), reference = member->Bar().reference;
        rising += last > reference;
        falling += last < reference;
        justRisen += last > member->LastAt(minuteBefore);
        before += 1;
        // From 1000 towards a minute's end at 1012, a quarter of a minute adds 3. Without this the
        // average would jump once a minute.
        const int way = secondsOfMinute > 0 ? member->Path().Minute(passed).close - last : 0;
        now += (last + way * secondsOfMinute / 60.0) / reference;
    }
    // The mean of price to reference, carried over to the index's previous close: a mean of 1.01
    // on 3000 gives 3030. An index without members stays at its previous close.
    const float reference = quote.prevClose * static_cast<float>(before > 0 ? now / before : 1); // every member counts the same
    quote.bidVolume[0] = rising;
    quote.askVolume[0] = falling;
    quote.ask[2] = quote.prevClose; // what the average stood at a day before
    quote.referencePrice = quote.last > 0 ? reference : 0;
    // 60 rising and 40 falling give 20. Unchanged members don't count, and with no others the
    // breadth is 0.
    quote.netValue =
        rising + falling > 0 ? 100.0f * static_cast<float>(rising - falling) / static_cast<float>(rising + falling) : 0; // breadth
    quote.jump = static_cast<float>(justRisen);
    if (it.market > 1)
        return;
    if (it.code == "399001" || it.code == "999999")
        ShowMarketAmounts(it.market, second, quote);
    if (it.code == "999997")
        ShowMarketBooks(second, quote);
}

// What stands in the books of both markets, in units of 10,000 of money: best bids, best asks, five bids, five asks.
// Opening every book would take too long: each counts with its usual size, leaning to the side that its price goes to.
void CTradingDay::ShowMarketBooks(int second, QuoteRecord& quote) const
{
    constexpr double MinutesAtBest = 0.75, MinutesAtFive = 6.75, Lean = 0.1; // a book holds the trade of so many minutes
    // Place 2 is skipped because it is taken: the asks hold the previous close there.
    constexpr int Places[] = { 0, 1, 3, 4 };
    if (second < (StockHours.Open() - AuctionLead) * 60)
        return;
    for (int market : { Shenzhen, Shanghai }) {
        double bids = 0, asks = 0;
        for (const auto& day : Market(market)) {
            if (day->Of().kind != Share)
                continue;
            // The whole day's amount spread evenly over its minutes. With 240 million in 240
            // minutes it is 100, and a share above its reference then adds 110 * 0.75 = 82.5 to
            // the best bids and 67.5 to the best asks.
            const double minute = day->Bar().amount / StockHours.Minutes() / 10000;
            const double lean = day->LastAt(second) > day->Bar().reference ? Lean : -Lean;
            bids += minute * (1 + lean);
            asks += minute * (1 - lean);
        }
        const double totals[] = { bids * MinutesAtBest, asks * MinutesAtBest, bids * MinutesAtFive, asks * MinutesAtFive };
        // Shenzhen's four figures go to the bids and Shanghai's to the asks.
        for (size_t i = 0; i < std::size(Places); ++i)
            (market == Shenzhen ? quote.bid[Places[i]] : quote.ask[Places[i]]) = static_cast<float>(totals[i]);
    }
}

QuoteDepthRecord CTradingDay::DepthAt(const CInstrumentDay& day, int second) const
{
    QuoteDepthRecord depth {};
    const auto& it = day.Of();
    if (it.IsIndex())
        return depth;
    const auto book = day.BookAt(second, day.At(second));
    double bids = 0, asks = 0, bidMoney = 0, askMoney = 0;
    for (int i = 0; i < DepthLevels; ++i) {
        bids += book.bidVolume[i];
        asks += book.askVolume[i];
        // What a call auction leaves over has no price of its own.
        bidMoney += static_cast<double>(book.bid[i] ? book.bid[i] : book.bid[0]) * book.bidVolume[i];
        // Volume left without a price counts at the best price; at 0 it would pull the average
        // down.
        askMoney += static_cast<double>(book.ask[i] ? book.ask[i] : book.ask[0]) * book.askVolume[i];
        if (i < 5)
            continue;
        // The quote has the first five levels, so level 5 goes to place 0 here.
        depth.bid[i - 5] = static_cast<float>(static_cast<double>(book.bid[i]) / it.divisor);
        depth.ask[i - 5] = static_cast<float>(static_cast<double>(book.ask[i]) / it.divisor);
        depth.bidVolume[i - 5] = it.ToldVolume(book.bidVolume[i]);
        depth.askVolume[i - 5] = it.ToldVolume(book.askVolume[i]);
    }
    // What waits behind the book lies further off, but within the price limits.
    const auto average = [&](double money, double orders, bool isAsk) {
        constexpr double BehindBook = 0.01;
        if (orders <= 0)
            return 0.0f;
        // Moves the average of the visible levels one per cent away from the market: asks of 1000
        // steps become 1010, or 10.1 with a divisor of 100. Where there are limits, the limit of
        // that side bounds it.
        double price = money / orders * (isAsk ? 1 + BehindBook : 1 - BehindBook);
        if (it.HasLimits()) {
            const double limit = CMarket::LimitOn(it, day.Bar(), isAsk);
            price = isAsk ? std::min(price, limit) : std::max(price, limit);
        }
        return static_cast<float>(std::round(price / it.divisor * 1000) / 1000);
    };
    depth.averageBid = average(bidMoney, bids, false);
    depth.averageAsk = average(askMoney, asks, true);
    depth.totalBidVolume = it.ToldVolume(static_cast<double>(book.allBids));
    depth.totalAskVolume = it.ToldVolume(static_cast<double>(book.allAsks));
    return depth;
}

// Hong Kong tells how many orders wait at each price.
static void CountOrders(DsQuoteExtraRecord& extra, const Instrument& it, const Book& book)
{
    constexpr int Near = DepthLevels / 2;
    const auto orders = [&it](std::uint32_t volume) {
        // The fourth root grows slowly: 10,000 units are 10 orders, and even the largest volume
        // stays far within 16 bits. Rounding up gives any volume at least one order, while 0 stays
        // 0.
        return static_cast<std::int16_t>(std::ceil(std::sqrt(std::sqrt(static_cast<double>(volume) / it.countedSides))));
    };
    for (int i = 0; i < Near; ++i) {
        extra.bidOrders[i] = orders(book.bidVolume[i]);
        extra.askOrders[i] = orders(book.askVolume[i]);
        extra.farBidOrders[i] = orders(book.bidVolume[Near + i]);
        extra.farAskOrders[i] = orders(book.askVolume[Near + i]);
    }
}

DsQuoteExtraRecord CTradingDay::ExtraAt(const CInstrumentDay& day, int second) const
{
    DsQuoteExtraRecord extra {};
    const auto& it = day.Of();
    const auto moment = day.At(second);
    extra.averagePrice = it.IsIndex() ? AverageLevel(it, day.MinutesAt(second)) : AverageOf(it, moment);
    extra.prevSettlement = it.kind == Future ? static_cast<float>(static_cast<double>(day.Bar().reference) / it.divisor)
                                             : static_cast<float>(8 + it.seed % 30);
    extra.prevOpenInterest = day.Bar().interestBefore;
    const int published = it.IsOpenFund() ? day.PublishedAt(second).value : 0;
    // Open funds bring their published value, others 0, which leaves the moment's figures as they
    // are.
    const int high = std::max(moment.high, published), low = std::max(moment.low, published);
    extra.yearHigh = static_cast<float>(std::max(day.YearHigh(), static_cast<double>(high) / it.divisor));
    // A low of 0 means no price yet and is kept out, or the year's low would drop to 0.
    extra.yearLow = static_cast<float>(low ? std::min(day.YearLow(), static_cast<double>(low) / it.divisor) : day.YearLow());
    extra.lotSize = it.IsHongKong() ? it.lotSize : 0;
    // A fund's date goes with its value, so until 18:00 it is that of the day before.
    extra.date = it.IsOpenFund() ? m_market->Calendar().DateOf(day.PublishedAt(second).day) : DateOf(day);
    extra.tradeSecond = moment.trade.second % SecondsOfClock;
    if (it.kind == Future) {
        extra.closingPerMille =
            ClosingPerMille(static_cast<int>(moment.trade.volume) / it.countedSides, moment.trade.interestChange / it.countedSides);
        const auto& positions = moment.positions;
        extra.longsOpened = static_cast<int>(positions.longsOpened);
        extra.longsClosed = static_cast<int>(positions.LongsClosed());
        extra.shortsOpened = static_cast<int>(positions.shortsOpened);
        extra.shortsClosed = static_cast<int>(positions.ShortsClosed());
    }
    if (it.classNumber == HongKongClass) {
        CountOrders(extra, it, day.BookAt(second, moment));
        // What the opening auction came to is told all day.
        if (const auto trades = day.Path().TradesOf(0); moment.last > 0 && !trades.empty()) {
            // The first trade of minute 0 is taken for the auction's. The check on the last price
            // holds it back until the auction is over.
            extra.referencePrice = PriceOf(it, trades.front().price);
            extra.referenceVolume = static_cast<float>(it.ToldVolume(trades.front().volume));
        }
    }
    if (it.market == IndexFuturesMarket && moment.last > 0) {
        // The result of Find is used directly, so 000300 has to be listed in market 1 on each day
        // when these futures have a price.
        const CInstrumentDay& index = *Find(1, "000300");
        const int last = index.At(second).last; // the futures open first
        // Until the index has a price its reference stands in. A future at 4010 over a level of
        // 4000 gives a premium of 10.
        const double level = static_cast<double>(last > 0 ? last : index.Bar().reference) / index.Of().divisor;
        extra.premium = static_cast<float>(static_cast<double>(moment.last) / it.divisor - level);
    }
    // In the first minutes there is nothing to compare with, and the record shows 0.
    extra.speed = SpeedAt(day, second, 5, PriceOf(it, moment.last)).value_or(0);
    extra.minuteVolume = day.MinuteVolume();
    return extra;
}
