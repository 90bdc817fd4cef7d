#include "data/login/TableRefresh.h"

#include "data/quote/ProtocolLists.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/reference/FinanceBase.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Base.h"

#include <algorithm>
#include <cctype>

namespace
{

constexpr size_t mostFinanceItems = 100;
constexpr size_t mostCapitalItems = 200;
constexpr int stampUnit = 100; // the last two digits of a table's time don't count

std::string CacheFile(int market, const char* ending) { return g_strUserPath + "hq_cache\\" + GetMarketPrefix(market) + ending; }

// Longer addresses are stored cut, and must still be recognised.
std::string_view StoredHost(std::string_view address) { return text::Cut(address, sizeof TnfHeader::host - 1); }

void ClearCaches()
{
    DeleteDirTree(g_strUserPath + "ext_cache\\");
    DeleteDirTree(g_strUserPath + "xml_cache\\");
    for (const char* name : { "tmp\\clecache.tmp", "hq_cache\\sz.tfz", "hq_cache\\sh.tfz" })
        files::Delete(g_strUserPath + name);
}

// What was spoilt on the way unpacks to a record, too.
bool CanBeInstrument(const CodeRecord& record)
{
    const std::string_view code = text::Field(record.code);
    return !code.empty() && record.prevClose >= 0 && std::ranges::all_of(code, [](unsigned char byte) { return std::isalnum(byte); });
}

// ---- The list of what the last complete login left: "length name" for each file, then a last line.

constexpr std::string_view endOfList = "end\r\n";
constexpr const char* ownTables[] = { "szex.tnf", "shex.tnf", "base.dbf", "base.map", "gbbq", "gbbq.map" };

std::string ListFile() { return g_strUserPath + "hq_cache\\tables.lst"; }

bool WriteFileList(std::vector<std::string> names)
{
    for (const char* name : ownTables)
        names.push_back(std::string("hq_cache\\") + name);
    std::string list;
    for (const std::string& name : names) {
        if (const auto entry = files::GetEntry(g_strUserPath + name))
            list += std::to_string(entry->size) + " " + name + "\r\n";
    }
    return files::Replace(ListFile(), list.append(endOfList));
}

bool AreListedFilesWhole()
{
    const std::string list = files::Read(ListFile()).value_or("");
    const auto isWhole = [](std::string_view line) {
        const size_t blank = line.find(' ');
        if (blank == std::string_view::npos)
            return true;
        const auto entry = files::GetEntry(g_strUserPath + std::string(text::Trim(line.substr(blank))));
        return entry && std::to_string(entry->size) == line.substr(0, blank);
    };
    return list.ends_with(endOfList) && std::ranges::all_of(text::Split(list, '\n'), isWhole);
}

} // namespace

void CTableRefresh::SetHost(std::string_view address, int port)
{
    m_host = address;
    m_port = port;
}

void CTableRefresh::Reset()
{
    for (auto& market : m_markets)
        market = {};
    m_withFigures.clear();
    m_position = m_leftOut = 0;
    m_total = m_done = 0;
    m_isReplaced = m_isIncomplete = false;
    m_notedFiles.clear();
}

bool CTableRefresh::AreTablesOutdated() const { return IsTnfOutdated(Shenzhen) || IsTnfOutdated(Shanghai) || !AreListedFilesWhole(); }

int CTableRefresh::IsTnfOutdated(int market) const
{
    CFile file;
    TnfHeader header;
    if (!CStockTable::OpenCodeTable(market, file, header))
        return 1;
    const bool isCurrent = text::Field(header.host) == StoredHost(m_host) && header.listWord == static_cast<std::uint16_t>(m_port)
        && header.tradingDate == m_stamps.tableDate[market] && header.listStamp / stampUnit == m_stamps.tableTime[market] / stampUnit;
    return !isCurrent;
}

void CTableRefresh::Expect(int market, int count)
{
    m_markets[market] = { .count = static_cast<size_t>(count) };
    m_markets[market].entries.reserve(static_cast<size_t>(count));
}

bool CTableRefresh::TakePage(int market)
{
    auto& table = m_markets[market];
    const int came = g_quoteProtocol->DecodeCodeTablePage(&table.entries);
    table.entries.resize(std::min(table.entries.size(), table.count));
    return came > 0;
}

int CTableRefresh::GetPercent(int market) const
{
    const auto& table = m_markets[market];
    return table.count ? static_cast<int>(table.entries.size() * 100 / table.count) : 100;
}

bool CTableRefresh::Unpack()
{
    bool areUsable = true;
    for (const int number : { Shenzhen, Shanghai }) {
        auto& market = m_markets[number];
        market.records.clear();
        for (const auto& entry : market.entries) {
            CodeRecord record {};
            record.amountFactor = 1;
            record.market = static_cast<std::uint8_t>(number);
            if (UnpackCodeListEntry(entry, record))
                market.records.push_back(record);
            m_isIncomplete |= !CanBeInstrument(record); // the next login fetches the table again
        }
        areUsable &= !market.records.empty() && CStockTable::IsCodeTable(number, market.records.front(), market.records.size());
    }
    return areUsable;
}

bool CTableRefresh::Save()
{
    MarkCurrentDataVersions(m_markets[Shenzhen].records, m_markets[Shanghai].records);
    for (Market& market : m_markets)
        market.rows.assign(reinterpret_cast<const char*>(market.records.data()), market.records.size() * sizeof(CodeRecord));
    m_isReplaced = SaveTnf(Shenzhen) && SaveTnf(Shanghai);
    CountUpdates(&CodeRecord::baseDataVersion);
    return m_isReplaced;
}

// The stamp is the host's address: without it the table serves offline, and no login takes it for current.
bool CTableRefresh::WriteTnf(int market, bool withStamp) const
{
    TnfHeader header {};
    if (withStamp)
        text::SetField(header.host, StoredHost(m_host));
    header.listWord = static_cast<std::uint16_t>(m_port);
    header.tradingDate = m_stamps.tableDate[market];
    header.listStamp = m_stamps.tableTime[market];
    return files::Replace(
        CacheFile(market, "ex.tnf"), std::string(reinterpret_cast<const char*>(&header), sizeof header) + m_markets[market].rows);
}

int CTableRefresh::SaveTnf(int market) const
{
    // These hold one row for each instrument of the table before, and must never lie beside the new one.
    files::Delete(CacheFile(market, ".tcu"));
    files::Delete(CacheFile(market, ".th2"));
    files::CreateFolder(g_strUserPath + "hq_cache");
    if (!WriteTnf(market, false))
        return 0;
    if (market == Shenzhen)
        ClearCaches();
    return CreateTodayIntradayFile(market, m_markets[market].records.size());
}

void CTableRefresh::NoteFile(const std::string& path) { m_notedFiles.push_back(path.substr(g_strUserPath.size())); }

void CTableRefresh::Commit()
{
    if (m_isIncomplete || !WriteFileList(m_notedFiles) || !m_isReplaced)
        return;
    for (const int market : { Shenzhen, Shanghai })
        WriteTnf(market, true); // where the disk refuses, the next login fetches the table again
}

int CTableRefresh::CountDue(std::int16_t CodeRecord::*version) const
{
    int due = 0;
    for (const auto& market : m_markets)
        due += static_cast<int>(std::ranges::count_if(market.records, [&](const CodeRecord& record) { return record.*version > 0; }));
    return due;
}

void CTableRefresh::CountUpdates(std::int16_t CodeRecord::*version)
{
    m_position = 0;
    m_done = 0;
    m_total = CountDue(version);
}

std::vector<wire::ListItem> CTableRefresh::NextItems(std::int16_t CodeRecord::*version, size_t most)
{
    std::vector<wire::ListItem> items;
    const auto& first = m_markets[Shenzhen].records;
    const auto& second = m_markets[Shanghai].records;
    for (; m_position < first.size() + second.size() && items.size() < most; ++m_position) {
        const auto& record = m_position < first.size() ? first[m_position] : second[m_position - first.size()];
        if (record.*version > 0)
            items.push_back(ItemOf(&record));
    }
    return items;
}

std::vector<wire::ListItem> CTableRefresh::NextFinanceItems() { return NextItems(&CodeRecord::baseDataVersion, mostFinanceItems); }

void CTableRefresh::TakeFinance()
{
    m_done += g_quoteProtocol->DecodeFinanceBase(m_markets[Shenzhen].records, m_markets[Shanghai].records, &m_withFigures);
}

// A host answers as many as fit; the rest is asked for again.
std::vector<wire::ListItem> CTableRefresh::NextCapitalItems()
{
    m_position = m_leftOut;
    return NextItems(&CodeRecord::capitalChangeVersion, mostCapitalItems);
}

CTableRefresh::Merged CTableRefresh::TakeCapitalChanges()
{
    int count = 0;
    const int due = CountDue(&CodeRecord::capitalChangeVersion);
    if (!g_quoteProtocol->MergeCapitalChangeBase(&count, m_markets[Shenzhen].records, m_markets[Shanghai].records))
        return Merged::NotWritten;
    const int came = due - CountDue(&CodeRecord::capitalChangeVersion); // what nobody asked for is no progress
    m_done += came;
    if (came > 0)
        return Merged::Some;
    m_leftOut = m_position; // the same question would get the same answer
    return Merged::Nothing;
}

bool CTableRefresh::HasCapitalChanges() const
{
    const auto isCurrent = [](const CodeRecord& record) { return record.capitalChangeVersion < 0; };
    return std::ranges::any_of(m_markets, [&](const Market& market) { return std::ranges::any_of(market.records, isCurrent); });
}

int CTableRefresh::GetUpdatePercent() const { return m_total ? std::min(m_done * 100 / m_total, 100) : 100; }

int CTableRefresh::SaveFinanceUpdates()
{
    const int isSaved =
        m_withFigures.empty() || SaveBaseDbfRows(std::vector<const CodeRecord*>(m_withFigures.begin(), m_withFigures.end()));
    if (isSaved) {
        for (CodeRecord* record : m_withFigures) {
            if (record->baseDataVersion > 0)
                record->baseDataVersion = static_cast<std::int16_t>(-record->baseDataVersion);
        }
        WriteUpdateMap(1);
    }
    m_withFigures.clear();
    CountUpdates(&CodeRecord::capitalChangeVersion);
    return isSaved;
}

// Instruments that the host left out stay out of the list, and are asked for at the next login.
void CTableRefresh::WriteUpdateMap(int finance)
{
    if (!m_isReplaced)
        return;
    std::string lines;
    for (const auto& market : m_markets) {
        for (const auto& record : market.records) {
            const int version = finance ? record.baseDataVersion : record.capitalChangeVersion;
            if (version < 0)
                lines += text::Format("%-6s%-6d\r\n", record.code, -version);
        }
    }
    files::Replace(g_strUserPath + (finance ? "hq_cache\\base.map" : "hq_cache\\gbbq.map"), lines);
}
