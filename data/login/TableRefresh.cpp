#include "data/login/TableRefresh.h"

#include "data/quote/ProtocolLists.h"
#include "data/store/reference/FinanceBase.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Base.h"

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
    m_position = 0;
    m_total = m_done = 0;
    m_isReplaced = false;
}

int CTableRefresh::IsTnfOutdated(int market) const
{
    CFile file(CacheFile(market, "ex.tnf"), CFile::modeRead);
    TnfHeader header;
    if (!file.IsOpen() || !file.ReadRecord(header) || file.GetLength() < static_cast<std::int64_t>(sizeof header + sizeof(CodeRecord)))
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

bool CTableRefresh::Save()
{
    for (const int number : { Shenzhen, Shanghai }) {
        auto& market = m_markets[number];
        market.records.clear();
        for (const auto& entry : market.entries) {
            CodeRecord record {};
            record.amountFactor = 1;
            record.market = static_cast<std::uint8_t>(number);
            if (UnpackCodeListEntry(entry, record))
                market.records.push_back(record);
        }
    }
    MarkCurrentDataVersions(m_markets[Shenzhen].records, m_markets[Shanghai].records);
    m_isReplaced = SaveTnf(Shenzhen) && SaveTnf(Shanghai);
    CountUpdates(&CodeRecord::baseDataVersion);
    return m_isReplaced;
}

int CTableRefresh::SaveTnf(int market) const
{
    TnfHeader header {};
    text::SetField(header.host, StoredHost(m_host));
    header.listWord = static_cast<std::uint16_t>(m_port);
    header.tradingDate = m_stamps.tableDate[market];
    header.listStamp = m_stamps.tableTime[market];
    const auto& records = m_markets[market].records;
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(CodeRecord));
    files::CreateFolder(g_strUserPath + "hq_cache");
    if (!files::Replace(CacheFile(market, "ex.tnf"), bytes)) {
        ShowMessageBox(g_hCommWnd, "不能将TNF数据存盘", MB_ICONERROR);
        return 0;
    }
    // These hold one row for each instrument of the table before.
    files::Delete(CacheFile(market, ".tcu"));
    files::Delete(CacheFile(market, ".th2"));
    if (market == Shenzhen)
        ClearCaches();
    constexpr size_t minuteRow = 5;
    return files::Replace(CacheFile(market, ".tfz"), std::string(records.size() * minuteRow, '\0'));
}

void CTableRefresh::InvalidateTnf(int market) const
{
    auto bytes = files::Read(CacheFile(market, "ex.tnf"));
    if (!bytes || bytes->size() < sizeof(TnfHeader))
        return;
    std::fill_n(bytes->begin(), sizeof TnfHeader::host, '\0');
    files::Replace(CacheFile(market, "ex.tnf"), *bytes);
}

void CTableRefresh::Invalidate()
{
    InvalidateTnf(Shenzhen);
    InvalidateTnf(Shanghai);
    m_isReplaced = false;
}

void CTableRefresh::CountUpdates(std::int16_t CodeRecord::*version)
{
    m_position = 0;
    m_total = m_done = 0;
    for (const auto& market : m_markets)
        m_total += static_cast<int>(std::ranges::count_if(market.records, [&](const CodeRecord& record) { return record.*version > 0; }));
}

std::vector<wire::ListItem> CTableRefresh::NextItems(std::int16_t CodeRecord::*version, size_t most)
{
    std::vector<wire::ListItem> items;
    const auto& first = m_markets[Shenzhen].records;
    const auto& second = m_markets[Shanghai].records;
    for (; m_position < first.size() + second.size() && items.size() < most; ++m_position) {
        const auto& record = m_position < first.size() ? first[m_position] : second[m_position - first.size()];
        if (record.*version <= 0)
            continue;
        wire::ListItem item { record.market, {} };
        std::memcpy(item.code, record.code, sizeof item.code);
        items.push_back(item);
    }
    return items;
}

std::vector<wire::ListItem> CTableRefresh::NextFinanceItems() { return NextItems(&CodeRecord::baseDataVersion, mostFinanceItems); }

bool CTableRefresh::TakeFinance()
{
    const int came = g_quoteProtocol->DecodeFinanceBase(m_markets[Shenzhen].records, m_markets[Shanghai].records, &m_withFigures);
    m_done += came;
    return came > 0;
}

// A host answers as many as fit; the rest is asked for again, from the start.
std::vector<wire::ListItem> CTableRefresh::NextCapitalItems()
{
    m_position = 0;
    return NextItems(&CodeRecord::capitalChangeVersion, mostCapitalItems);
}

CTableRefresh::Merged CTableRefresh::TakeCapitalChanges()
{
    int came = 0;
    if (!g_quoteProtocol->MergeCapitalChangeBase(&came, m_markets[Shenzhen].records, m_markets[Shanghai].records))
        return Merged::NotWritten;
    m_done += came;
    return came > 0 ? Merged::Some : Merged::Nothing;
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
