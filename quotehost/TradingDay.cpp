#include "quotehost/TradingDay.h"

#include "quotehost/Parallel.h"

#include <algorithm>
#include <cmath>

namespace
{

using enum InstrumentKind;

constexpr int BookLife = 15; // seconds after which a book has changed without a trade

} // namespace

CInstrumentDay::CInstrumentDay(const CMarket& market, const Instrument& instrument, int day)
    : m_instrument(&instrument), m_path(market, instrument, Recall(market, day))
{
    m_path.CountTrades();
    Total total { 0, 0, 0, 0, 0, 0 };
    for (const auto& minute : m_path.Minutes())
    {
        if (minute.volume > 0 || instrument.IsIndex())
        {
            total.high = std::max(total.high, minute.high);
            total.low = total.low ? std::min(total.low, minute.low) : minute.low;
        }
        total.amount += minute.amount;
        total.volume += minute.volume;
        total.outer += minute.outer;
        total.deals += minute.deals;
        m_totals.push_back(total);
    }
}

// Keeps what quotes need of the past and returns the day itself.
DayBar CInstrumentDay::Recall(const CMarket& market, int day)
{
    const auto history = market.HistoryOf(*m_instrument, day);
    const auto& bars = history.bars;
    m_changeCount = static_cast<std::int16_t>(std::min<size_t>(history.changes.size(), INT16_MAX));
    const auto recent = std::min<size_t>(bars.size() - 1, 5);
    std::uint64_t volume = 0;
    for (size_t i = 0; i < recent; ++i)
        volume += bars[bars.size() - 2 - i].volume;
    if (recent)
        m_minuteVolume = static_cast<std::uint32_t>(std::max<std::uint64_t>(1, volume / recent / static_cast<std::uint64_t>(HoursOf(*m_instrument).Minutes())));
    for (size_t i = 0; i < std::size(m_closes); ++i)
        m_closes[i] = i < bars.size() ? bars[bars.size() - 1 - i].reference : m_closes[i - 1];
    int high = 0, low = INT32_MAX;
    for (size_t i = bars.size() - std::min<size_t>(bars.size(), 244); i < bars.size(); ++i)
        high = std::max(high, bars[i].high), low = std::min(low, bars[i].low);
    m_yearHigh = static_cast<double>(high) / m_instrument->divisor;
    m_yearLow = static_cast<double>(low) / m_instrument->divisor;
    return bars.back();
}

int CInstrumentDay::LastAt(int second) const
{
    const auto& hours = m_path.Hours();
    const int passed = hours.Passed(second / 60);
    if (passed == 0)
        return second >= (hours.Open() - AuctionLead) * 60 && Bar().volume > 0 ? Bar().open : Bar().reference;
    return m_path.Minute(passed - 1).close;
}

double CInstrumentDay::AmountAt(int second) const
{
    const int passed = m_path.Hours().Passed(second / 60);
    return passed == 0 ? 0 : m_totals[static_cast<size_t>(passed) - 1].amount;
}

std::vector<MinuteBar> CInstrumentDay::MinutesAt(int second) const
{
    const auto& hours = m_path.Hours();
    const auto all = m_path.Minutes();
    const auto passed = static_cast<size_t>(hours.Passed(second / 60));
    std::vector<MinuteBar> minutes(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(passed));
    if (passed == all.size() || hours.StartOf(static_cast<int>(passed)) > second / 60)
        return minutes;

    const auto& whole = all[passed];
    MinuteBar now;
    now.open = now.high = now.low = now.close = passed ? all[passed - 1].close : whole.open;
    const double price = whole.volume ? whole.amount / whole.volume : 0;
    bool isFirst = true;
    for (const auto& trade : m_path.TradesOf(static_cast<int>(passed)))
    {
        if (trade.second > second)
            break;
        if (isFirst)
            now.open = now.high = now.low = trade.price;
        isFirst = false;
        now.high = std::max(now.high, trade.price);
        now.low = std::min(now.low, trade.price);
        now.close = trade.price;
        now.volume += trade.volume;
        now.amount += price * trade.volume;
        now.outer += trade.side == 0 ? trade.volume : 0;
        now.deals += trade.deals;
    }
    minutes.push_back(now);
    return minutes;
}

std::vector<Trade> CInstrumentDay::TradesAt(int second) const
{
    std::vector<Trade> trades;
    const int last = std::min(m_path.Hours().Passed(second / 60), static_cast<int>(m_totals.size()) - 1);
    for (int i = 0; i <= last; ++i)
        for (const auto& trade : m_path.TradesOf(i))
            if (trade.second <= second)
                trades.push_back(trade);
    return trades;
}

Moment CInstrumentDay::At(int second) const
{
    Moment moment;
    const auto& hours = m_path.Hours();
    const int count = static_cast<int>(m_totals.size());
    const bool isAuctionOver = second >= (hours.Open() - AuctionLead) * 60;
    const int passed = hours.Passed(second / 60);
    moment.minute = std::min(count, passed + (second / 60 >= hours.Open() && passed < count && hours.StartOf(passed) <= second / 60));
    if (!isAuctionOver && second >= (hours.Open() - AuctionOpens) * 60)
        moment.second = second / 3 * 3; // the opening auction's book moves without trades
    if (!isAuctionOver || (Bar().volume == 0 && !m_instrument->IsIndex()))
        return moment;

    if (passed > 0)
    {
        const auto& total = m_totals[static_cast<size_t>(passed) - 1];
        moment.high = total.high;
        moment.low = total.low;
        moment.volume = total.volume;
        moment.outer = total.outer;
        moment.deals = total.deals;
        moment.amount = total.amount;
        moment.last = m_path.Minute(passed - 1).close;
    }
    moment.open = Bar().open;
    const auto follow = [&](int minute, bool counts) {
        const auto& bar = m_path.Minute(minute);
        const double price = bar.volume ? bar.amount / bar.volume : 0;
        for (const auto& trade : m_path.TradesOf(minute))
        {
            if (trade.second > second)
                break;
            moment.change = moment.last ? trade.price - moment.last : 0;
            moment.last = trade.price;
            moment.current = trade.volume;
            moment.side = trade.side;
            moment.second = trade.second;
            if (!counts)
                continue;
            moment.high = std::max(moment.high, trade.price);
            moment.low = moment.low ? std::min(moment.low, trade.price) : trade.price;
            moment.volume += trade.volume;
            moment.outer += trade.side == 0 ? trade.volume : 0;
            moment.deals += trade.deals;
            moment.amount += price * trade.volume;
        }
    };
    if (passed < count)
        follow(passed, true);
    // The last trade lies further back.
    for (int back = passed - 1; moment.current == 0 && back >= 0; --back)
        if (m_path.Minute(back).volume > 0)
            follow(back, false);

    // Indexes without volume of their own move all the same.
    if (moment.last == 0)
        moment.last = moment.high = moment.low = Bar().open;
    if (moment.open == 0)
        moment.open = moment.last;
    const int quiet = std::min(second, hours.Close() * 60) / BookLife * BookLife;
    moment.second = std::max(moment.second, quiet);
    return moment;
}

// Orders stand on both sides of the last trade; at a limit one side is empty.
Book CInstrumentDay::BookAt(int second, const Moment& moment) const
{
    Book book;
    const auto& it = *m_instrument;
    const auto& hours = m_path.Hours();
    const bool isAuction = second >= (hours.Open() - AuctionOpens) * 60 && moment.last == 0;
    if (it.IsIndex() || it.turnover <= 0 || Bar().volume == 0 || (moment.last == 0 && !isAuction))
        return book;

    CChance chance(CChance::Mix(it.seed, static_cast<std::uint64_t>(Bar().day) * 100000 + static_cast<std::uint64_t>(moment.second)));
    const double typical = std::max(3.0, m_minuteVolume * 1.5);
    const auto volume = [&](int level) {
        return static_cast<std::uint32_t>(1 + typical * (0.3 + 0.25 * std::min(level, 4)) * (0.2 + 2 * chance.Unit() * chance.Unit() * 2));
    };
    if (isAuction)
    {
        // Both sides show the price at which the most would trade, nearing the open.
        const double part = std::clamp((second / 60.0 - (hours.Open() - AuctionOpens)) / 10, 0.0, 1.0);
        book.bid[0] = book.ask[0] = Bar().reference + static_cast<int>(std::lround((Bar().open - Bar().reference) * part));
        book.bidVolume[0] = book.askVolume[0] = std::max(1u, static_cast<std::uint32_t>(m_path.Minute(0).volume * part));
        book.bidVolume[1] = volume(1);
        return book;
    }
    const bool hasLimits = it.market <= 1 && (it.CountsShares() || it.kind == Warrant);
    const int top = hasLimits ? CMarket::LimitOf(it, Bar().reference, true) : INT32_MAX;
    const int bottom = hasLimits ? CMarket::LimitOf(it, Bar().reference, false) : 1;
    const int step = std::max(1, moment.last / 12000);
    int bid = moment.side == 0 && moment.last < top ? moment.last - step : moment.last;
    int ask = bid + step;
    if (moment.last == bottom)
        bid = 0, ask = bottom;
    for (int i = 0; i < DepthLevels; ++i)
    {
        if (bid >= bottom && bid > 0)
            book.bid[i] = bid, book.bidVolume[i] = volume(i) * (moment.last == top && i == 0 ? 40 : 1);
        if (ask <= top)
            book.ask[i] = ask, book.askVolume[i] = volume(i) * (moment.last == bottom && i == 0 ? 40 : 1);
        bid -= step * (1 + (chance.Below(4) == 0));
        ask += step * (1 + (chance.Below(4) == 0));
    }
    return book;
}

CTradingDay::CTradingDay(const CMarket& market, int day) : m_market(&market), m_day(day), m_byNumber(market.All().size())
{
    std::vector<const Instrument*> listed;
    for (const auto& it : market.All())
        if (market.IsListed(it, day))
            listed.push_back(&it);
    m_days.resize(listed.size());
    InParallel(static_cast<int>(listed.size()), [&](int i) {
        m_days[static_cast<size_t>(i)] = std::make_unique<CInstrumentDay>(market, *listed[static_cast<size_t>(i)], day);
    });
    for (const auto& it : m_days)
    {
        m_byNumber[static_cast<size_t>(it->Of().number)] = it.get();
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
    return it ? Find(it->number) : nullptr;
}

std::string CTradingDay::NameOf(const Instrument& it) const
{
    return it.listedDay == m_day && it.kind == Share ? "N" + it.name.substr(0, 6) : it.name;
}

std::optional<float> CTradingDay::SpeedAt(const CInstrumentDay& day, int second, int minutes) const
{
    const int before = day.Path().Hours().Passed(second / 60) - minutes;
    const int last = day.LastAt(second);
    if (before <= 0 || day.Bar().volume == 0)
        return {};
    const int then = day.Path().Minute(before - 1).close;
    return static_cast<float>(100.0 * (last - then) / then);
}

QuoteRecord CTradingDay::QuoteAt(const CInstrumentDay& day, int second) const
{
    QuoteRecord quote {};
    const auto& it = day.Of();
    const auto price = [&](int steps) { return static_cast<float>(static_cast<double>(steps) / it.divisor); };
    const auto moment = day.At(second);
    quote.prevClose = price(day.Bar().reference);
    quote.serial = static_cast<std::uint16_t>(moment.last ? 2 + moment.deals % 60000 : 0);
    quote.open = price(moment.open);
    quote.high = price(moment.high);
    quote.low = price(moment.low);
    quote.last = price(moment.last);
    quote.volume = static_cast<std::int32_t>(moment.volume);
    quote.currentVolume = static_cast<std::int32_t>(moment.current);
    quote.amount = static_cast<float>(moment.amount);
    quote.outerVolume = static_cast<std::int32_t>(moment.outer);
    quote.value44 = static_cast<std::int32_t>(moment.volume - moment.outer);
    quote.price52 = price(moment.change);
    quote.flags = moment.side;
    if (it.kind == Future)
    {
        quote.openedVolume = static_cast<std::int32_t>(moment.volume / 3);
        // It grows over the day, as the minutes show it.
        quote.openInterest = static_cast<std::int32_t>(day.Bar().openInterest * (0.98 + 0.02 * moment.minute / std::max(day.Path().Hours().Minutes(), 1)));
        quote.settlement = moment.volume ? static_cast<float>(moment.amount / moment.volume / it.multiplier) : 0;
    }
    else
    {
        quote.stamp = static_cast<std::uint32_t>(m_day) * 86400 + static_cast<std::uint32_t>(moment.second) + 1;
        quote.value142 = static_cast<std::int32_t>(moment.deals);
    }
    if (it.IsIndex())
    {
        ShowIndex(day, second, quote);
        return quote;
    }
    if (it.kind == Fund)
    {
        quote.netValue = price(day.Bar().reference) * 1.21f;        // accumulated
        quote.referencePrice = price(day.Bar().reference) * 100;    // net value of yesterday
        quote.value146 = quote.last * 1.001f;                       // and of now
    }
    if (it.kind == Bond || it.kind == Convertible)
        quote.referencePrice = static_cast<float>(it.seed % 300) / 100; // accrued interest
    const auto book = day.BookAt(second, moment);
    for (int i = 0; i < 5; ++i)
    {
        quote.bid[i] = price(book.bid[i]);
        quote.ask[i] = price(book.ask[i]);
        quote.bidVolume[i] = static_cast<std::int32_t>(book.bidVolume[i]);
        quote.askVolume[i] = static_cast<std::int32_t>(book.askVolume[i]);
    }
    return quote;
}

double CTradingDay::AmountOf(int market, InstrumentKind kind, int second) const
{
    double amount = 0;
    for (const auto& day : Market(market))
        if (day->Of().kind == kind)
            amount += day->AmountAt(second);
    return amount;
}

// The places of the book hold what an index tells about its market.
void CTradingDay::ShowIndex(const CInstrumentDay& day, int second, QuoteRecord& quote) const
{
    const auto& it = day.Of();
    int rising = 0, falling = 0;
    double before = 0, now = 0;
    for (int number : m_market->MembersOf(it))
    {
        const auto* member = Find(number);
        if (!member || (member->Of().listedDay >= 0 && m_day < member->Of().listedDay + FirstIndexedDay))
            continue;
        const int last = member->LastAt(second), reference = member->Bar().reference;
        rising += last > reference;
        falling += last < reference;
        before += 1;
        now += static_cast<double>(last) / reference;
    }
    const float reference = quote.prevClose * static_cast<float>(before > 0 ? now / before : 1); // every member counts the same
    quote.bidVolume[0] = rising;
    quote.askVolume[0] = falling;
    quote.ask[2] = quote.prevClose; // what the average stood at a day before
    quote.referencePrice = quote.last > 0 ? reference : 0;
    quote.netValue = static_cast<float>(rising - falling);
    quote.price52 = static_cast<float>(rising);
    if (it.market > 1)
        return;
    if (it.code == "399001" || it.code == "999999")
    {
        quote.bid[0] = static_cast<float>(AmountOf(it.market, Fund, second));
        quote.bid[1] = static_cast<float>(AmountOf(it.market, Convertible, second) + AmountOf(it.market, Repo, second));
        quote.bid[2] = static_cast<float>(AmountOf(it.market, Bond, second));
        quote.ask[0] = static_cast<float>(AmountOf(it.market, Warrant, second));
        quote.ask[1] = static_cast<float>(AmountOf(it.market, ForeignShare, second));
    }
    if (it.code != "999997")
        return;
    // What stands in the books of both markets, in lots: best bids, best asks, all bids, all asks.
    for (int market : { 0, 1 })
    {
        double totals[4] = {};
        for (const auto& other : Market(market))
        {
            if (other->Of().kind != Share)
                continue;
            const auto volume = static_cast<double>(other->MinuteVolume());
            totals[0] += volume, totals[1] += volume * 1.1, totals[2] += volume * 7, totals[3] += volume * 7.5;
        }
        constexpr int places[] = { 0, 1, 3, 4 };
        for (int i = 0; i < 4; ++i)
            (market == 0 ? quote.bid[places[i]] : quote.ask[places[i]]) = static_cast<float>(totals[i]);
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
    for (int i = 0; i < DepthLevels; ++i)
    {
        bids += book.bidVolume[i];
        asks += book.askVolume[i];
        bidMoney += static_cast<double>(book.bid[i]) * book.bidVolume[i];
        askMoney += static_cast<double>(book.ask[i]) * book.askVolume[i];
        if (i < 5)
            continue;
        depth.bid[i - 5] = static_cast<float>(static_cast<double>(book.bid[i]) / it.divisor);
        depth.ask[i - 5] = static_cast<float>(static_cast<double>(book.ask[i]) / it.divisor);
        depth.bidVolume[i - 5] = static_cast<std::int32_t>(book.bidVolume[i]);
        depth.askVolume[i - 5] = static_cast<std::int32_t>(book.askVolume[i]);
    }
    depth.averageBid = bids > 0 ? static_cast<float>(std::round(bidMoney / bids * 0.99 / it.divisor * 1000) / 1000) : 0;
    depth.averageAsk = asks > 0 ? static_cast<float>(std::round(askMoney / asks * 1.01 / it.divisor * 1000) / 1000) : 0;
    depth.totalBidVolume = static_cast<std::int32_t>(bids * 4);
    depth.totalAskVolume = static_cast<std::int32_t>(asks * 4);
    return depth;
}

DsQuoteExtraRecord CTradingDay::ExtraAt(const CInstrumentDay& day, int second) const
{
    DsQuoteExtraRecord extra {};
    const auto& it = day.Of();
    const auto moment = day.At(second);
    const double lot = static_cast<double>(it.lotSize) * std::max(1, it.multiplier);
    extra.averagePrice = moment.volume ? static_cast<float>(moment.amount / moment.volume / lot) : 0;
    extra.prevSettlement = it.kind == Future ? static_cast<float>(static_cast<double>(day.Bar().reference) / it.divisor) : static_cast<float>(8 + it.seed % 30);
    extra.prevOpenInterest = static_cast<std::int32_t>(day.Bar().openInterest * 0.98);
    extra.yearHigh = static_cast<float>(day.YearHigh());
    extra.yearLow = static_cast<float>(day.YearLow());
    extra.date = Date();
    extra.speed = SpeedAt(day, second, 5).value_or(0);
    extra.minuteVolume = static_cast<std::int32_t>(day.MinuteVolume());
    return extra;
}
