// Day and 5-minute bars.

#include "data/store/HistoryRecords.h"
#include "quotehost/MarketFiles.h"

namespace
{

constexpr int MinutesPerBar = 5;

// Day files keep bond prices in thousandths even where two decimals are shown.
int StoredDivisor(const Instrument& it)
{
    return it.decimals == 3 || it.kind == InstrumentKind::Bond || it.kind == InstrumentKind::Convertible || it.kind == InstrumentKind::Repo ? 1000 : 100;
}

std::uint32_t BarVolume(const Instrument& it, std::uint32_t lots)
{
    const std::uint64_t volume = std::uint64_t(lots) * static_cast<std::uint64_t>(it.CountsShares() ? it.lotSize : 1);
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(volume, UINT32_MAX));
}

std::uint16_t DateWord(int date) { return static_cast<std::uint16_t>((date / 10000 - 2004) << 11 | date % 10000); }

template <typename Record> void Append(std::string& bytes, const Record& record)
{
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

} // namespace

std::string CMarketFiles::DayFile(const CMarket& market, const Instrument& it, std::span<const DayBar> bars)
{
    std::string bytes;
    bytes.reserve(bars.size() * sizeof(DayRecord));
    for (const auto& bar : bars)
    {
        if (bar.volume == 0 && !it.IsIndex() && it.turnover > 0)
            continue;
        const int date = market.Calendar().DateOf(bar.day);
        if (it.IsExtended())
        {
            const auto price = [&](int steps) { return static_cast<float>(static_cast<double>(steps) / it.divisor); };
            Append(bytes, DayRecord { .date = date, .open = price(bar.open), .high = price(bar.high), .low = price(bar.low), .close = price(bar.close),
                              .amount = static_cast<float>(bar.amount), .volume = BarVolume(it, bar.volume), .tailWord = static_cast<std::uint32_t>(bar.openInterest) });
            continue;
        }
        const auto price = [&](int steps) { return static_cast<std::uint32_t>(steps * (StoredDivisor(it) / it.divisor)); };
        Append(bytes, StoredDayRecord { .date = date, .open = price(bar.open), .high = price(bar.high), .low = price(bar.low), .close = price(bar.close),
                          .amount = static_cast<float>(bar.amount), .volume = BarVolume(it, bar.volume),
                          .tailWord = it.IsIndex() ? static_cast<std::uint32_t>(bar.rising | bar.falling << 16) : 0 });
    }
    return bytes;
}

std::string CMarketFiles::MinuteFile(const CMarket& market, const Instrument& it, std::span<const DayBar> bars)
{
    std::string bytes;
    const auto price = [&](int steps) { return static_cast<float>(static_cast<double>(steps) / it.divisor); };
    for (const auto& bar : bars)
    {
        if (bar.volume == 0 && !it.IsIndex())
            continue;
        const CDayPath path(market, it, bar);
        const auto minutes = path.Minutes();
        for (size_t first = 0; first < minutes.size(); first += MinutesPerBar)
        {
            const auto group = minutes.subspan(first, std::min<size_t>(MinutesPerBar, minutes.size() - first));
            std::uint32_t volume = 0;
            double amount = 0;
            int high = 0, low = INT32_MAX;
            for (const auto& minute : group)
            {
                volume += minute.volume;
                amount += minute.amount;
                high = std::max(high, minute.high);
                low = std::min(low, minute.low);
            }
            DayRecord record { .date = 0, .open = price(group.front().open), .high = price(high), .low = price(low), .close = price(group.back().close),
                .amount = static_cast<float>(amount), .volume = BarVolume(it, volume), .tailWord = 0 };
            record.dateWord = DateWord(market.Calendar().DateOf(bar.day));
            record.minute = static_cast<std::uint16_t>(path.Hours().StartOf(static_cast<int>(first + group.size()) - 1) + 1);
            Append(bytes, record);
        }
    }
    return bytes;
}
