// The finance table and the capital changes, as a terminal has them after its first login.

#include "data/records/FinanceTable.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Text.h"
#include "quotehost/Delisted.h"
#include "quotehost/Finance.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Parallel.h"

namespace
{

// Writes one line of fixed width: code 600000 at version 12 becomes both fields padded to six
// characters, then the line end, 14 bytes in all. Version 0 means nothing to list and adds no
// line.
void AddVersion(std::string& map, const Instrument& it, int version)
{
    if (version > 0)
        map += text::Format("%-6s%-6d\r\n", it.code.c_str(), version);
}

} // namespace

std::vector<CMarketFiles::NamedFile> CMarketFiles::BaseFiles() const
{
    const auto& market = m_day.Market();
    // One list, market 0 before market 1, sets the order in all four files.
    std::vector<const CInstrumentDay*> all;
    for (int number : { 0, 1 })
        for (const auto& day : m_day.Market(number))
            all.push_back(day.get());

    std::vector<CXbaseTable::Column> columns;
    for (const auto& [name, type, size, decimals] : FinanceColumns)
        columns.push_back({ name, type, size, decimals });
    CXbaseTable table;
    table.Create(columns);
    std::string versions;
    for (const auto* day : all) {
        const auto& it = day->Of();
        const int version = FinanceVersion(market, it, m_day.Day(), day->ChangeCount());
        AddVersion(versions, it, version);
        // Skips the row just as AddVersion skipped the line, so table and map name the same
        // instruments in the same order.
        if (version == 0)
            continue;
        const auto finance = FinanceOf(market, it, day->Bar());
        const int row = table.AppendRow();
        table.SetText(row, 0, std::to_string(it.market));
        table.SetText(row, 1, it.code);
        // Columns are filled by position: market and code in 0 and 1, six numbers in 2 to 7, the
        // figures from 8 on. This order has to match FinanceColumns.
        int column = 2;
        for (double value : { double(finance.financeDate), double(finance.listingDate), double(finance.region), double(finance.industry),
                 double(finance.reportMonths), double(finance.floatShares) })
            table.SetNumber(row, column++, value);
        for (float figure : finance.figures)
            table.SetNumber(row, column++, figure);
    }

    // Sized before the parallel work: each task writes only to its own slot, which needs no lock
    // and keeps the order of the list.
    std::vector<std::vector<GbbqRecord>> changes(all.size());
    InParallel(static_cast<int>(all.size()), [&](int i) {
        const auto& it = all[static_cast<size_t>(i)]->Of();
        if (all[static_cast<size_t>(i)]->ChangeCount() > 0)
            changes[static_cast<size_t>(i)] = CapitalRecords(market, it, market.HistoryOf(it, m_day.Day()));
    });
    const std::string key = GetCapitalChangesKey();
    const CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    // The first four bytes hold the place of the record count, which is known only after the loop.
    std::string capital(4, '\0'), capitalVersions;
    std::uint32_t count = 0;
    for (const auto* day : all)
        AddVersion(capitalVersions, day->Of(), day->ChangeCount());
    // Delisted records go in after the rest and count in the total, but get no line in the map,
    // which is made from the list alone.
    changes.push_back(DelistedCapitalRecords(m_day));
    for (auto& records : changes) {
        for (auto& record : records) {
            // Enciphers the record in place, so it has to come before the append. Only the first
            // GbbqEncipheredBytes are passed to the cipher.
            cipher.Encrypt(&record, GbbqEncipheredBytes);
            capital.append(reinterpret_cast<const char*>(&record), sizeof record);
            ++count;
        }
    }
    std::memcpy(capital.data(), &count, sizeof count);
    return { { "base.dbf", table.Bytes() }, { "base.map", versions }, { "gbbq", capital }, { "gbbq.map", capitalVersions } };
}
