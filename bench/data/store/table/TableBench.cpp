/*
 * Fills a temporary folder with the files of a whole market, loads them into the global stock
 * table, and times lookups against a walk over the rows and loading against a bare read of the
 * same files. CFullMarket does all the preparation in its constructor, and the order there counts:
 * folders, market files, a first load, and then the figures, which are set on loaded records. Its
 * destructor drops the table while the temporary folder still exists.
 */
#include "bench/Compare.h"
#include "data/store/reference/FinanceBase.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <cstring>

// A table of 8,800 instruments in Shenzhen and Shanghai, as full as it gets, and 1,200 in extended markets.

namespace
{

constexpr int Count = 8800;

// Copies the object's memory as it is, padding included, so it suits only plain records whose
// layout is that of the file.
template <typename Record>
void Append(std::string& bytes, const Record& record)
{
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

class CFullMarket
{
public:
    CFullMarket()
    {
        SetFolders(m_folder / "install", m_folder / "user");
        files::CreateFolder(g_strUserPath + "hq_cache");
        WriteMarket("sz", 0);
        WriteMarket("sh", 600000);
        WriteExtended();
        SaveBaseDbfRows({});
        Load();
        // This has to follow Load, as it walks the records of the loaded table. The loads timed in
        // main then find the figures file written.
        WriteFigures();
    }
    ~CFullMarket() { table.reset(); } // it saves its quotes, which needs the layer

    void Load()
    {
        // Saving the old table's quotes is no part of loading: without its folder it leaves them.
        const std::string folder = std::exchange(g_strUserPath, "");
        table.reset();
        // The folder has to be back before the new table is built and reads its files. The old
        // table is gone by then, so the two never exist side by side.
        g_strUserPath = folder;
        table = std::make_unique<CStockTable>();
        table->LoadCodeTables(true);
        g_state.hasExtendedMarkets = true;
        table->LoadDsCodeTable();
    }

    // A reference to the global pointer, so code that uses g_stockTable sees the same table. The
    // class does not own it as a member, which is why the destructor resets it by hand.
    std::unique_ptr<CStockTable>& table = g_stockTable;
    // Every file written for the market, for the plain read that loading is compared with.
    std::vector<std::string> paths;

private:
    void Write(const std::string& name, const std::string& bytes)
    {
        paths.push_back(g_strUserPath + "hq_cache\\" + name);
        files::Replace(paths.back(), bytes);
    }

    void WriteMarket(const std::string& prefix, int firstCode)
    {
        // Row i stands for the same instrument in all three, so they must grow together. Only the
        // codes begin with a header.
        std::string codes, quotes, depths;
        Append(codes, TnfHeader {});
        for (int i = 0; i < Count / 2; ++i) {
            CodeRecord record {};
            // With 4,400 rows a market, the codes run from 000000 to 004399 and from 600000 to
            // 604399.
            text::SetField(record.code, text::Format("%06d", firstCode + i));
            text::SetField(record.name, "测试股份");
            record.prevClose = 10;
            record.lotSize = 100;
            Append(codes, record);
            Append(quotes, QuoteRecord {});
            Append(depths, QuoteDepthRecord {});
        }
        Write(prefix + "ex.tnf", codes);
        Write(prefix + ".tcu", quotes);
        // All depth records come first, then a zeroed block with one order queue record for each
        // instrument.
        Write(prefix + ".th2", depths + std::string(Count / 2 * sizeof(OrderQueueRecord), '\0'));
    }

    void WriteFigures()
    {
        std::vector<const CodeRecord*> records;
        for (int index = 0; CodeRecord* record = index < Count ? table->GetCodeRecord(index) : nullptr; ++index) {
            record->floatShares = 12345.67f + static_cast<float>(index);
            records.push_back(record);
        }
        // Without the figures the timed load would have less to do, so a failed save ends the run.
        if (!SaveBaseDbfRows(records))
            std::abort();
        // SaveBaseDbfRows writes this file without passing through Write, so its path is added
        // here.
        paths.push_back(g_strUserPath + "hq_cache\\base.dbf");
    }

    void WriteExtended()
    {
        std::string markets, codes, hours;
        DsMarketRecord market {};
        text::SetField(market.name, "香港主板");
        // The code and time records below carry the same 31, which ties them to this market.
        market.market = 31;
        Append(markets, market);
        DsCodeHeader header {};
        // The loop below runs to codeCount, so the header and the number of records agree.
        header.codeCount = 1200, header.timeCount = 1;
        Append(codes, header);
        for (int i = 0; i < header.codeCount; ++i) {
            DsCodeRecord record {};
            record.market = 31, record.kind = 2;
            text::SetField(record.code, text::Format("%05d", i));
            text::SetField(record.name, "测试控股");
            Append(codes, record);
        }
        Append(hours, DsTimeRecord { 31, 1, 0, { 570 }, { 960 }, 570, 960 });
        Write("ds_mrk.dat", markets);
        Write("ds_code.dat", codes);
        Write("ds_time.dat", hours);
    }

    CTemporaryFolder m_folder;
};

} // namespace

int main()
{
    CFullMarket market;
    bench::CReport report;

    int at = 0;
    // 997 and 4,400 have no common factor, so the steps reach every row before one repeats: 997,
    // 1994, 2991, 3988, then 585. Lookups thus jump about instead of hitting one row or its
    // neighbour.
    const auto next = [&] { return market.table->GetMarketCodeRecord(Shanghai, at = (at + 997) % (Count / 2)); };
    // Draws its instrument with next() as the lookup by code does, so both sides pay for the draw.
    const auto search = [&] {
        const CodeRecord* wanted = next();
        for (int i = 0; const CodeRecord* record = market.table->GetMarketCodeRecord(Shanghai, i); ++i) {
            if (std::memcmp(record->code, wanted->code, 6) == 0)
                return bench::Keep(record);
        }
    };
    report.Compare(
        "instrument by code, against all rows", 0.02, [&] { bench::Keep(market.table->FindCodeRecord(next()->code, Shanghai)); }, search);
    // The key is the same each time; its last six digits are a code that WriteMarket made for
    // "sh".
    report.Compare(
        "instrument by key, against all rows", 0.02, [&] { bench::Keep(market.table->FindCodeRecordByKey("1602345")); }, search);

    report.Compare(
        "10,000 instruments, against reading their files", 12, [&] { market.Load(); },
        [&] {
            for (const std::string& path : market.paths)
                bench::Keep(files::Read(path));
        });
    return report.Result();
}
