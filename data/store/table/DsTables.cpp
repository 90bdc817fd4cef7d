// The code table of the extended markets: fetched piece by piece, checked against what the host announced, loaded.

#include "data/store/table/DsMarkets.h"

#include "data/ids/Messages.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

// Fetches, stores and loads the code table and the trading hours of the extended markets. A
// transfer starts with WriteDsCodeHeader(true), which empties two memory buffers; the Append
// functions fill them, and WriteDsCodeHeader(false) puts them on disk as two files under one
// header. CheckDsCodeFile compares those files with g_dsExpectedHeader, and LoadDsTables turns
// them into the records of the stock table. Hours are joined to codes by position: a code row
// names its time record by number, and loading translates that number into a slot in memory.
constexpr size_t DsCodeRoom = 20000;

// Holds what the host announced during a transfer, but LoadDsCodeTable overwrites it with the
// header of the stored file, or with zeros when there is none.
DsCodeHeader g_dsExpectedHeader {};
DsTableState g_dsState;

static std::string CodeFile() { return g_strUserPath + "hq_cache\\ds_code.dat"; }
static std::string TimeFile() { return g_strUserPath + "hq_cache\\ds_time.dat"; }

// The tables while they are being fetched

static std::string s_fetchedCodes, s_fetchedTimes;

void CheckDsCodeFile()
{
    DsCodeHeader stored {};
    CFile file(CodeFile(), CFile::modeRead);
    if (!file.IsOpen() || !file.ReadRecord(stored))
        stored = {};

    const DsCodeHeader& announced = g_dsExpectedHeader;
    // The code file may hold more rows than announced, but the number of time records must match
    // exactly. The divisions drop a record that is cut off at the end, so a partial last row
    // doesn't count.
    const bool isCurrent = text::EqualNoCase(text::Field(stored.host), text::Field(announced.host))
        && stored.codeVersion == announced.codeVersion && stored.codeCount == announced.codeCount
        && stored.timeVersion == announced.timeVersion && stored.timeCount == announced.timeCount
        && (file.GetLength() - file.GetPosition()) / std::int64_t { sizeof(DsCodeRecord) } >= announced.codeCount
        && files::GetSize(TimeFile()) / sizeof(DsTimeRecord) == static_cast<std::uint64_t>(announced.timeCount);
    g_dsState.isCodeTableOutdated = g_dsState.isTimeTableOutdated = !isCurrent;
}

template <typename Record>
static std::string_view BytesOfRecords(std::span<const Record> records)
{
    return { reinterpret_cast<const char*>(records.data()), records.size_bytes() };
}

bool WriteDsCodeHeader(bool reset)
{
    // Both buffers are emptied on every path. After a failed write the collected rows are gone and
    // the transfer has to be repeated.
    std::string codes = std::exchange(s_fetchedCodes, {});
    const std::string times = std::exchange(s_fetchedTimes, {});
    if (reset)
        return true;
    // The header goes in front of the rows because LoadDsCodeTable reads it first. It is taken at
    // this moment, so it must still be the one announced for these rows.
    codes.insert(0, BytesOfRecords<DsCodeHeader>({ &g_dsExpectedHeader, 1 }));
    // The header of the code file vouches for both files, so that file is written last. If that fails, the old codes remain and need
    // their old hours.
    const auto oldTimes = files::Read(TimeFile());
    if (!files::Replace(TimeFile(), times))
        return false;
    if (!files::Replace(CodeFile(), codes)) {
        if (oldTimes)
            files::Replace(TimeFile(), *oldTimes);
        return false;
    }
    g_dsState.isCodeTableOutdated = g_dsState.isTimeTableOutdated = false;
    return true;
}

void AppendDsCodeRecords(std::span<const DsCodeRecord> rows) { s_fetchedCodes += BytesOfRecords(rows); }
// Order matters here: the rows of the code table refer to these records by their position.
void AppendDsTimeRecords(std::span<const DsTimeRecord> records) { s_fetchedTimes += BytesOfRecords(records); }

bool WriteDsMarkets(std::span<const DsMarketRecord> markets)
{
    return files::Replace(g_strUserPath + "hq_cache\\ds_mrk.dat", BytesOfRecords(markets));
}

// Loading

// Tells which slot each record of the file got; -1 for a record that found none. Slots in use are kept: codes that the host no
// longer lists remain in the table and need their hours.
bool CStockTable::ReadDsTimeRecords(int count, std::vector<std::int16_t>& slots)
{
    const auto bytes = files::Read(TimeFile());
    if (!bytes)
        return false;

    CByteReader reader(*bytes);
    // A negative count becomes 0 before the cast, which would otherwise turn it into a huge
    // number.
    slots.assign(reader.ClipCount(static_cast<size_t>(std::max(count, 0)), sizeof(DsTimeRecord)), -1);
    for (std::int16_t& chosen : slots) {
        auto record = reader.Read<DsTimeRecord>();
        // A market with a single session gets a second one of no length: if the first closes at
        // 900, the second opens and closes at 900.
        if (record.open[1] == 0)
            record.open[1] = record.close[1] = record.close[0];

        // Reusing the slot with the same market and key keeps the slot numbers in already loaded
        // codes valid. Only a new pair takes an empty slot.
        auto slot = std::find_if(m_timeSlots.begin(), m_timeSlots.end(),
            [&](const DsTimeRecord& used) { return used.market == record.market && used.key == record.key; });
        if (slot == m_timeSlots.end())
            slot = std::find_if(m_timeSlots.begin(), m_timeSlots.end(),
                [](const DsTimeRecord& used) { return used.market == 0 && used.key == 0 && used.lastMinute == 0; });
        // With all slots taken the entry stays -1, and LoadDsCodeTable then gives its codes slot
        // 0.
        if (slot == m_timeSlots.end())
            continue;
        *slot = record;
        chosen = static_cast<std::int16_t>(slot - m_timeSlots.begin());
    }
    return true;
}

// Regions and industries come with the finance data of Shenzhen and Shanghai. Extended instruments have none.
static void ResetDsRegionIndustry(CodeRecord& record) { record.region = record.industry = -1; }

void CStockTable::AddDsRecord(const DsCodeRecord& row, int timeSlot)
{
    const std::string_view code = text::Field(row.code), name = text::Field(row.name);
    // A known instrument keeps its record, index and name; only hours, lot size and amount factor
    // are renewed.
    if (CodeRecord* known = FindDsRecord(row.market, code)) {
        known->timeSlot = static_cast<std::int16_t>(timeSlot);
        known->lotSize = row.lotSize;
        known->amountFactor = row.amountFactor;
        return;
    }

    CodeRecord record {};
    text::SetField(record.code, code);
    text::SetField(record.name, name.empty() ? code : name);
    text::SetField(record.pinyin, GetPYStr(text::Field(record.name), 8));
    // The index follows from the position that the record is about to take, so it must be computed
    // before push_back.
    record.index = static_cast<std::int16_t>(FirstExtendedIndex + m_dsCodes.size());
    record.market = row.market;
    record.kind = row.kind;
    // The market must be in g_dsMarkets, since a position of -1 would read outside the list.
    // LoadDsCodeTable skips rows of unknown markets beforehand.
    record.dsDecimals = row.decimals ? row.decimals : g_dsMarkets[FindDsMarket(row.market)].decimals;
    record.lotSize = row.lotSize;
    record.amountFactor = row.amountFactor;
    record.timeSlot = static_cast<std::int16_t>(timeSlot);
    ResetDsRegionIndustry(record);
    record.contract.multiplier = row.multiplier;
    // The ratios come as hundredths: 20 becomes 0.2.
    record.contract.firstRatio = row.firstRatio * 0.01f;
    record.contract.secondRatio = row.secondRatio * 0.01f;
    if (row.market == IndexFuturesMarket && row.multiplier == 0) // index futures of a host that doesn't know their terms
    {
        record.contract.multiplier = 300;
        record.contract.firstRatio = 0.2f;
        record.contract.secondRatio = 0.1f;
    }

    g_dsState.hasLongNames |= text::Field(record.name).size() > 8;
    g_dsState.has23To26 |= IsDsMarket23To26(row.market);
    g_dsState.has51To53 |= IsDsMarket51To53(row.market);
    m_dsByCode.Add(text::Field(record.code), static_cast<int>(m_dsCodes.size()));
    m_dsCodes.push_back(record);
}

bool CStockTable::LoadDsCodeTable()
{
    g_dsExpectedHeader = {};
    const auto bytes = files::Read(CodeFile());
    // Comes before the early return, so the market list is read even without a code file. The rows
    // below are checked against it.
    ReadDsMarkets();
    if (!bytes || bytes->size() < sizeof(DsCodeHeader))
        return false;

    CByteReader reader(*bytes);
    g_dsExpectedHeader = reader.Read<DsCodeHeader>();
    std::vector<std::int16_t> slots;
    if (!ReadDsTimeRecords(g_dsExpectedHeader.timeCount, slots))
        return false;

    m_dsCodes.reserve(DsCodeRoom); // open pages point to these records: a later load only adds to them
    size_t listed = 0;
    // Stops at 19,999 records, within the reserved room, so push_back never moves the records.
    while (reader.Left() >= sizeof(DsCodeRecord) && m_dsCodes.size() + 1 < DsCodeRoom) {
        const auto row = reader.Read<DsCodeRecord>();
        // A code without trading hours can't be shown; such a row is damaged.
        const bool hasHours = row.timeRecord >= 0 && static_cast<size_t>(row.timeRecord) < slots.size();
        if (!hasHours || !row.code[0] || FindDsMarket(row.market) < 0)
            continue;
        AddDsRecord(row, std::max<int>(slots[row.timeRecord], 0));
        ++listed;
    }
    // Known codes count as listed too. If the table holds 100 records and the file listed 98 of
    // them, two have expired.
    g_dsState.hasExpired = listed < m_dsCodes.size();

    // Sized after the loop, when the final number of codes is known.
    m_dsQuotes.Reset(m_dsCodes.size());
    m_dsDepths.Reset(m_dsCodes.size());
    m_dsExtras.Reset(m_dsCodes.size());
    LoadDsMarks();
    RunLoadSteps(LoadStage::ExtendedMarkets);
    return true;
}

void LoadDsTables()
{
    LoadGuiMarketSets(g_strHomePath + "dsmarket.dat");
    if (!g_stockTable->LoadDsCodeTable()) {
        // Both files go together, as one is of no use without the other. The next check then finds
        // no stored header to match the announced one.
        files::Delete(CodeFile());
        files::Delete(TimeFile());
    }
    files::DeleteFolder(g_strUserPath + "ds_cache");
    files::CreateFolder(g_strUserPath + "ds_cache");
    if (g_shell.sendToFrame)
        g_shell.sendToFrame(WM_STATUS_QUOTES, 0, 0);
    LoadUserBlocks();
}
