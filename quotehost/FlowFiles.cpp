// The package of a market's order flow: a page for the header, one for each instrument, then pages of daily records.

#include "data/records/ExdayFile.h"
#include "platform/base/Text.h"
#include "quotehost/Flows.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Parallel.h"

using namespace exday;

template <typename Page>
static void PutPage(std::string& file, size_t number, const Page& page)
{
    // The file only grows, so pages may be written in any order. A page type must not be larger
    // than PageSize, or the copy would run into the next page.
    file.resize(std::max(file.size(), (number + 1) * PageSize));
    std::memcpy(file.data() + number * PageSize, &page, sizeof page);
}

std::string CMarketFiles::FlowPackage(int marketNumber, int days) const
{
    const auto& market = m_day.Market();
    std::vector<const Instrument*> shares;
    for (const auto& day : m_day.Market(marketNumber))
        if (day->Of().kind == InstrumentKind::Share || day->Of().kind == InstrumentKind::ForeignShare)
            shares.push_back(&day->Of());
    // Sized before the parallel loop, so that each task fills only its own list and no lock is
    // needed.
    std::vector<std::vector<ExdayRecord>> records(shares.size());
    InParallel(static_cast<int>(shares.size()), [&](int i) {
        const auto& it = *shares[static_cast<size_t>(i)];
        const auto bars = market.HistoryOf(it, m_day.Day()).bars;
        // A share with a short history has fewer bars than asked for, and last must not reach
        // beyond them. Days without trades are left out, so recordCount can be below the number of
        // days.
        for (const auto& bar : std::span(bars).last(std::min<size_t>(bars.size(), static_cast<size_t>(days))))
            if (bar.volume > 0)
                records[static_cast<size_t>(i)].push_back(DayStatisticsOf(market, it, bar));
    });

    // Keeps the room for header and directory pages, zeroed, so data pages can be appended behind
    // them.
    std::string file(FirstDataPage * PageSize, '\0');
    // Shares beyond this number get no slot and aren't in the package.
    const auto slots = std::min<size_t>(shares.size(), SlotCapacity - 1);
    size_t next = FirstDataPage;
    for (size_t slot = 0; slot < slots; ++slot) {
        DirectoryPage directory {};
        std::memcpy(directory.code, shares[slot]->code.data(), 6);
        directory.codeNumber = text::ToInt(shares[slot]->code);
        directory.recordCount = static_cast<std::int32_t>(records[slot].size());
        // If a page held 10 records, 25 would fill pages of 10, 10 and 5. The directory's page
        // list must have room for the asked days at that rate.
        for (std::span<const ExdayRecord> left = records[slot]; !left.empty();) {
            const auto part = left.first(std::min<size_t>(left.size(), RecordsPerPage));
            left = left.subspan(part.size());
            DataPage page {};
            std::ranges::copy(part, page.records);
            directory.pages[directory.pageCount++] = static_cast<std::int32_t>(next);
            PutPage(file, next++, page);
        }
        // Written after its data pages, because only then are their numbers known. Slot 0 goes to
        // page 1, as page 0 is the header.
        PutPage(file, slot + 1, directory);
    }
    // The header comes last: next has by now become the number of pages.
    PutPage(file, 0,
        HeaderPage {
            .usedSlots = static_cast<std::int32_t>(slots), .capacity = SlotCapacity, .pageCount = static_cast<std::int32_t>(next) });
    return file;
}
