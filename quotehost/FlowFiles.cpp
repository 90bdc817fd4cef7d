// The package of a market's order flow: a page for the header, one for each instrument, then pages of daily records.

#include "platform/base/Text.h"
#include "quotehost/Flows.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Parallel.h"

namespace
{

constexpr size_t PageSize = 3072;
constexpr std::int32_t SlotCapacity = 6000;
constexpr size_t RecordsPerPage = PageSize / sizeof(ExdayRecord);

// Places within a page.
constexpr size_t UsedSlots = 0, Capacity = 4, PageCount = 8;
constexpr size_t RecordCount = 16, DataPages = 20, PageNumbers = 24, CodeNumber = 3068;

void Set(std::string& file, size_t page, size_t at, std::int32_t value)
{
    std::memcpy(file.data() + page * PageSize + at, &value, sizeof value);
}

} // namespace

std::string CMarketFiles::FlowPackage(int marketNumber, int days) const
{
    const auto& market = m_day.Market();
    std::vector<const Instrument*> shares;
    for (const auto& day : m_day.Market(marketNumber))
        if (day->Of().kind == InstrumentKind::Share || day->Of().kind == InstrumentKind::ForeignShare)
            shares.push_back(&day->Of());
    std::vector<std::vector<ExdayRecord>> records(shares.size());
    InParallel(static_cast<int>(shares.size()), [&](int i) {
        const auto& it = *shares[static_cast<size_t>(i)];
        const auto bars = market.HistoryOf(it, m_day.Day()).bars;
        for (const auto& bar : std::span(bars).last(std::min<size_t>(bars.size(), static_cast<size_t>(days))))
            if (bar.volume > 0)
                records[static_cast<size_t>(i)].push_back(DayStatisticsOf(market, it, bar));
    });

    std::string file((1 + SlotCapacity) * PageSize, '\0');
    const auto slots = std::min<size_t>(shares.size(), SlotCapacity - 1);
    for (size_t slot = 0; slot < slots; ++slot) {
        const auto& own = records[slot];
        const size_t pages = (own.size() + RecordsPerPage - 1) / RecordsPerPage;
        const size_t directory = slot + 1;
        std::memcpy(file.data() + directory * PageSize, shares[slot]->code.data(), 6);
        Set(file, directory, RecordCount, static_cast<std::int32_t>(own.size()));
        Set(file, directory, DataPages, static_cast<std::int32_t>(pages));
        Set(file, directory, CodeNumber, text::ToInt(shares[slot]->code));
        for (size_t page = 0; page < pages; ++page) {
            Set(file, directory, PageNumbers + 4 * page, static_cast<std::int32_t>(file.size() / PageSize));
            const auto part = std::span(own).subspan(page * RecordsPerPage, std::min(RecordsPerPage, own.size() - page * RecordsPerPage));
            const size_t at = file.size();
            file.resize(at + PageSize);
            std::memcpy(file.data() + at, part.data(), part.size_bytes());
        }
    }
    Set(file, 0, UsedSlots, static_cast<std::int32_t>(slots));
    Set(file, 0, Capacity, SlotCapacity);
    Set(file, 0, PageCount, static_cast<std::int32_t>(file.size() / PageSize));
    return file;
}
