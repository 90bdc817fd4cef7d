// The second host: minutes, trades, bars and brokers of one instrument. Its records go out as they are.

#include "data/records/ExtendedMarkets.h"
#include "data/records/FuturesTrades.h"
#include "data/records/HostRecords.h"
#include "quotehost/Bars.h"
#include "quotehost/DayView.h"

namespace
{

constexpr size_t MostBars = 800;

void PutInstrument(HostRequest& request, const wire::ExtInstrument& instrument, size_t size)
{
    request.reply.Put(instrument);
    request.reply.PutZeros(size - sizeof instrument);
}

// Prices of records without decimals of their own: thousandths, of currencies the smallest step.
int PriceNumber(const Instrument& it, int steps)
{
    return it.classNumber == CurrencyClass ? steps : static_cast<int>(std::int64_t(steps) * 1000 / it.divisor);
}

TickRecord TickOf(const Instrument& it, const Trade& trade)
{
    TickRecord tick { static_cast<std::int16_t>(trade.second / 60 % MinutesOfClock), PriceNumber(it, trade.price),
        it.ToldVolume(trade.volume), trade.deals, trade.side };
    if (it.kind == InstrumentKind::Future) {
        const int closing = ClosingPerMille(static_cast<int>(trade.volume) / it.countedSides, trade.interestChange / it.countedSides);
        tick.value = trade.interestChange;
        tick.nature = static_cast<std::uint16_t>(trade.side * FuturesSideFactor + closing);
    } else if (it.IsHongKong())
        tick.nature = static_cast<std::uint16_t>(trade.side << 8);
    return tick;
}

void PutTicks(HostRequest& request, const DayView& view, size_t start, size_t count, size_t countAt)
{
    const auto trades = view.day->TradesAt(view.second);
    const auto shown = Newest(trades, start, std::min(count, (wire::MaxReplyBody - request.reply.Size()) / sizeof(TickRecord)));
    for (const auto& trade : shown)
        request.reply.Put(TickOf(view.Of(), trade));
    request.SetCount(shown.size(), countAt);
}

void AnswerTrades(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtDetailRequest>();
    PutInstrument(request, asked.instrument, 16);
    if (const auto view = TodayOf(request, asked.instrument))
        PutTicks(request, view, asked.start, asked.count, 14);
}

void AnswerPastTrades(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtHistoryDetailRequest>();
    PutInstrument(request, asked.instrument, 16);
    if (const auto view = PastDayOf(request, asked.instrument, asked.date))
        PutTicks(request, view, asked.start, asked.count, 14);
}

void AnswerTickChart(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtHistoryDetailRequest>();
    PutInstrument(request, asked.instrument, 28);
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    if (!view)
        return;
    request.reply.Set(14, view.Reference());
    request.reply.Set(18, view.day->Bar().interestBefore + view.day->At(view.second).interestChange); // after its last trade
    PutTicks(request, view, asked.start, asked.count, 26);
}

constexpr size_t OldMinuteRest = 8; // older clients take records of 26 bytes, with two figures before the last

void PutMinutes(HostRequest& request, const DayView& view, size_t countAt)
{
    const bool isOld = request.type == wire::ExtMinutesOld || request.type == wire::ExtHistoryMinutesOld;
    const auto& it = view.Of();
    const auto& hours = view.day->Path().Hours();
    const auto minutes = view.day->MinutesAt(view.second);
    Turnover sum;
    double levels = 0; // an index's, by what traded at them
    size_t count = 0;
    for (; count < minutes.size() && request.HasRoomFor(sizeof(ShortMinuteRecord) + OldMinuteRest); ++count) {
        const auto& minute = minutes[count];
        sum += minute;
        const double price = static_cast<double>(minute.close) / it.divisor;
        levels += price * minute.volume;
        const double paid = it.IsIndex() ? levels : sum.amount / it.StepMoney() / it.divisor;
        const double average = sum.volume > 0 ? paid / sum.volume : price;
        const ShortMinuteRecord record { static_cast<std::int16_t>(hours.ClockAtEndOf(static_cast<int>(count))), static_cast<float>(price),
            static_cast<float>(average), it.ToldVolume(minute.volume), view.day->Bar().interestBefore + sum.interestChange };
        const std::string_view bytes(reinterpret_cast<const char*>(&record), sizeof record);
        request.reply.PutBytes(bytes.substr(0, offsetof(ShortMinuteRecord, openInterest)));
        if (isOld)
            request.reply.PutZeros(OldMinuteRest);
        request.reply.PutBytes(bytes.substr(offsetof(ShortMinuteRecord, openInterest)));
    }
    request.SetCount(count, countAt);
}

void AnswerMinutes(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtInstrumentRequest>();
    PutInstrument(request, asked.instrument, 12);
    if (const auto view = TodayOf(request, asked.instrument))
        PutMinutes(request, view, 10);
}

void AnswerPastMinutes(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtHistoryMinutesRequest>();
    PutInstrument(request, asked.instrument, 20);
    const auto view = PastDayOf(request, asked.instrument, asked.date);
    if (!view)
        return;
    request.reply.Set(14, view.Reference());
    PutMinutes(request, view, 18);
}

void AnswerBars(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtBarsRequest>();
    PutInstrument(request, asked.instrument, 20);
    const auto* day = request.Find(asked.instrument);
    if (!day)
        return;
    const auto leaveOut = static_cast<int>(std::min<std::uint32_t>(asked.offset, 1u << 24));
    const auto bars = BarsOf(request.board, *day, asked.period, asked.periodValue, leaveOut, std::min<int>(asked.count, MostBars));
    for (const auto& bar : bars)
        request.reply.Put(bar);
    request.SetCount(bars.size(), 18);
}

void AnswerBarsDownload(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtBarsDownloadRequest>();
    request.reply.Put(asked.instrument);
    request.reply.Put(asked.period);
    request.reply.Put<std::uint16_t>(0);
    const auto* day = request.Find(asked.instrument);
    if (!day || asked.period != PeriodDay)
        return;
    const auto bars = DaysBetween(request.board, *day, static_cast<int>(asked.from), static_cast<int>(asked.to));
    const size_t count = std::min(bars.size(), (wire::MaxReplyBody - request.reply.Size()) / sizeof(DayRecord));
    for (const auto& bar : std::span(bars).last(count))
        request.reply.Put(DayBarOf(request.board.Day().Market(), day->Of(), bar));
    request.SetCount(count, 12);
}

void AnswerPriceTable(HostRequest& request)
{
    constexpr size_t MostRows = 800;
    struct Row
    {
        std::int32_t price, volume, buys, sells;
    };
    const auto asked = request.Read<wire::ExtInstrumentRequest>();
    PutInstrument(request, asked.instrument, 12);
    const auto view = TodayOf(request, asked.instrument);
    if (!view)
        return;
    std::map<int, Row, std::greater<>> rows;
    for (const auto& trade : view.day->TradesAt(view.second)) {
        const int price = SharedPrice(*view.day, trade.price);
        auto& row = rows[price];
        row.price = PriceNumber(view.Of(), price);
        row.volume += view.Of().ToldVolume(trade.volume);
        (trade.side == 1 ? row.sells : row.buys) += view.Of().ToldVolume(trade.volume);
    }
    size_t count = 0;
    for (auto row = rows.begin(); row != rows.end() && count < MostRows; ++row, ++count)
        request.reply.Put(row->second);
    request.SetCount(count, 10);
}

// The seats that stand in the queues of a Hong Kong share, best price first.
constexpr int SeatCount = 200;
int SeatAt(const CInstrumentDay& day, int second, int side, int place)
{
    constexpr int Patience = 60; // seconds that a queue stays as it is
    CChance chance(CChance::Mix(day.Of().seed, static_cast<std::uint64_t>(second / Patience * 100 + side * 50 + place)));
    return 1 + chance.Below(SeatCount);
}

void AnswerBrokers(HostRequest& request)
{
    constexpr size_t EntrySize = 38;
    constexpr int Most = 40;
    const auto asked = request.Read<wire::ExtBrokerQueuesRequest>();
    auto& reply = request.reply;
    PutInstrument(request, asked.instrument, 13);
    const auto* day = request.Find(asked.instrument);
    if (!day || day->Of().classNumber != HongKongClass || day->At(request.board.Second()).last == 0)
        return;
    const int count = std::min<int>(asked.b, Most);
    reply.Set(11, static_cast<std::uint8_t>(count));
    reply.Set(12, static_cast<std::uint8_t>(count));
    for (int side : { 0, 1 })
        for (int place = 0; place < count; ++place)
            reply.PutField(text::Format("%04d", SeatAt(*day, request.board.Second(), side, place)), EntrySize);
}

struct [[gnu::packed]] SeatPlace
{
    std::uint8_t market;
    char code[11];
    std::int16_t step; // above 0 in the sell queue, below 0 in the buy queue
    float price;
};
static_assert(sizeof(SeatPlace) == 18);

void AnswerSeat(HostRequest& request)
{
    constexpr int Places = 10;
    constexpr size_t Most = 200;
    const auto asked = request.Read<wire::ExtBrokersRequest>();
    auto& reply = request.reply;
    reply.PutZeros(4);
    size_t count = 0;
    for (const auto* day : request.board.RowsOf(FirstExtendedCategory + HongKongMainBoard)) {
        const auto moment = day->At(request.board.Second());
        if (moment.last == 0)
            continue;
        const auto book = day->BookAt(request.board.Second(), moment);
        for (int side : { 0, 1 })
            for (int place = 0; place < Places && count < Most; ++place) {
                const int level = place / 2;
                const int price = side == 0 ? book.bid[level] : book.ask[level];
                if (price == 0 || SeatAt(*day, request.board.Second(), side, place) != asked.value)
                    continue;
                SeatPlace found { day->Of().market, {}, static_cast<std::int16_t>(side == 0 ? -(level + 1) : level + 1),
                    static_cast<float>(static_cast<double>(price) / day->Of().divisor) };
                text::SetField(found.code, day->Of().code);
                reply.Put(found);
                ++count;
            }
    }
    request.SetCount(count);
}

constexpr Answer answers[] = {
    { wire::ExtTradeDetail, AnswerTrades },
    { wire::ExtHistoryTrades, AnswerPastTrades },
    { wire::ExtTickChart, AnswerTickChart },
    { wire::ExtMinutes, AnswerMinutes },
    { wire::ExtMinutesOld, AnswerMinutes },
    { wire::ExtHistoryMinutes, AnswerPastMinutes },
    { wire::ExtHistoryMinutesOld, AnswerPastMinutes },
    { wire::ExtBars, AnswerBars },
    { wire::ExtBarsDownload, AnswerBarsDownload },
    { wire::ExtPriceTable, AnswerPriceTable },
    { wire::ExtBrokerQueues, AnswerBrokers },
    { wire::ExtBrokers, AnswerSeat },
};

} // namespace

std::span<const Answer> SecondHostDayAnswers() { return answers; }
