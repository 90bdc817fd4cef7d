// Day and 5-minute bars.

#include "quotehost/Bars.h"
#include "quotehost/MarketFiles.h"

namespace
{

constexpr int MinutesPerBar = 5;

// Day files keep bond prices in thousandths even where two decimals are shown.
int StoredDivisor(const Instrument& it)
{
    // Code elsewhere counts prices in steps of 1/divisor; the file wants them in 1/1000 or 1/100,
    // and this picks which.
    return it.decimals == 3 || it.kind == InstrumentKind::Bond || it.kind == InstrumentKind::Convertible || it.kind == InstrumentKind::Repo
        ? 1000
        : 100;
}

template <typename Record>
void Append(std::string& bytes, const Record& record)
{
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

} // namespace

std::string CMarketFiles::DayFile(const CMarket& market, const Instrument& it, std::span<const DayBar> bars)
{
    std::string bytes;
    bytes.reserve(bars.size() * sizeof(DayRecord));
    for (const auto& bar : bars) {
        // A day without volume leaves no record, except for an index or an open fund. MinuteFile
        // is stricter and passes over such days of open funds as well.
        if (bar.volume == 0 && !it.IsIndex() && !it.IsOpenFund())
            continue;
        const auto record = DayBarOf(market, it, bar);
        // Extended instruments keep the record of DayBarOf with its float prices; the others get
        // whole numbers below.
        if (it.IsExtended()) {
            Append(bytes, record);
            continue;
        }
        // Scales a step to the stored unit: with a divisor of 100 and a stored divisor of 1000
        // each step counts 10, so 10234 becomes 102340.
        const auto price = [&](int steps) { return static_cast<std::uint32_t>(steps * (StoredDivisor(it) / it.divisor)); };
        Append(bytes,
            StoredDayRecord { .date = record.date,
                .open = price(bar.open),
                .high = price(bar.high),
                .low = price(bar.low),
                .close = price(bar.close),
                .amount = record.amount,
                .volume = record.volume,
                .tailWord = record.tailWord });
    }
    return bytes;
}

std::string CMarketFiles::MinuteFile(const CMarket& market, const Instrument& it, std::span<const DayBar> bars)
{
    std::string bytes;
    for (const auto& bar : bars) {
        if (bar.volume == 0 && !it.IsIndex())
            continue;
        const CDayPath path(market, it, bar);
        // Each day is cut into bars by itself, so no bar reaches across two days, and the bars
        // stay in the order of the days given.
        for (const auto& record : MinuteBarsOf(it, path, market.Calendar().DateOf(bar.day), path.Minutes(), MinutesPerBar))
            Append(bytes, record);
    }
    return bytes;
}
