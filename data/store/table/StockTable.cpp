#include "data/store/table/StockTable.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"

#include <algorithm>

std::unique_ptr<CStockTable> g_stockTable = std::make_unique<CStockTable>();

constexpr size_t MarketCodeLength = 6;
constexpr size_t DsCodeLength = 8;

static std::string_view CodeOf(const CodeRecord& record) { return text::Field(record.code); }

CStockTable::CStockTable() = default;

// Instruments

CodeRecord* CStockTable::GetCodeRecord(int index)
{
    if (index < 0)
        return nullptr;
    if (index >= FirstExtendedIndex)
        return g_state.hasExtendedMarkets ? GetDsRecord(index) : nullptr;

    auto& sz = m_markets[Shenzhen];
    if (index < sz.codeCount)
        return &sz.codes[index];
    return GetMarketCodeRecord(Shanghai, index - sz.codeCount);
}

CodeRecord* CStockTable::GetMarketCodeRecord(int market, int index)
{
    if (market == Shenzhen || market == Shanghai)
        return RowsAt(market, index) ? &m_markets[market].codes[index] : nullptr;
    return g_state.hasExtendedMarkets ? GetDsRecord(index) : nullptr;
}

CodeRecord* CStockTable::GetDsRecord(int index)
{
    const int position = index - FirstExtendedIndex;
    return position >= 0 && static_cast<size_t>(position) < m_dsCodes.size() ? &m_dsCodes[position] : nullptr;
}

CodeRecord* CStockTable::FindCodeRecord(std::string_view code, int market)
{
    if (market >= FirstExtendedMarket && market <= LastExtendedMarket && g_state.hasExtendedMarkets)
        return FindDsRecord(market, code);
    if (market != Shenzhen && market != Shanghai)
        return FindCodeRecordAnyMarket(code);

    auto& rows = m_markets[market];
    const std::string_view wanted = code.substr(0, MarketCodeLength);
    if (wanted.empty())
        return nullptr;
    const int row = rows.byCode.Find(wanted, [&](int at) { return text::EqualNoCase(CodeOf(rows.codes[at]), wanted); });
    return row < 0 ? nullptr : &rows.codes[row];
}

CodeRecord* CStockTable::FindCodeRecordAnyMarket(std::string_view code)
{
    for (int market : { Shenzhen, Shanghai }) {
        if (CodeRecord* found = FindCodeRecord(code, market))
            return found;
    }
    if (!g_state.hasExtendedMarkets || code.empty())
        return nullptr;
    const int row = m_dsByCode.Find(code, [&](int at) { return text::EqualNoCase(CodeOf(m_dsCodes[at]), code); });
    return row < 0 ? nullptr : &m_dsCodes[row];
}

CodeRecord* CStockTable::FindDsRecord(int market, std::string_view code)
{
    const std::string_view wanted = code.substr(0, DsCodeLength);
    if (wanted.empty())
        return nullptr;
    const int row = m_dsByCode.Find(wanted, [&](int at) { return m_dsCodes[at].market == market && CodeOf(m_dsCodes[at]) == wanted; });
    return row < 0 ? nullptr : &m_dsCodes[row];
}

// Codes of Shenzhen and Shanghai have six characters, those of extended markets up to eight.
InstrumentKey ParseInstrumentKey(std::string_view key)
{
    const size_t mark = key.find('#');
    if (mark != std::string_view::npos)
        return { text::ToInt(key.substr(0, mark)), key.substr(mark + 1) };
    if (key.size() < 2 || key[0] < '0' || key[0] > '9')
        return {};
    return { key[0] - '0', key.substr(1, MarketCodeLength) };
}

// The key of a market that is switched off must not find another market's instrument of the same code.
static bool CanBeResolved(const InstrumentKey& key)
{
    const bool isExtended = g_state.hasExtendedMarkets && key.market >= FirstExtendedMarket && key.market <= LastExtendedMarket;
    return !key.code.empty() && (key.market == Shenzhen || key.market == Shanghai || isExtended);
}

CodeRecord* CStockTable::FindCodeRecordByKey(std::string_view key)
{
    const InstrumentKey parsed = ParseInstrumentKey(key);
    return CanBeResolved(parsed) ? FindCodeRecord(parsed.code, parsed.market) : nullptr;
}

int CStockTable::GetIndexByKey(std::string_view key)
{
    const InstrumentKey parsed = ParseInstrumentKey(key);
    return CanBeResolved(parsed) ? GetCodeIndex(parsed.code, parsed.market) : -1;
}

int CStockTable::GetCodeIndex(std::string_view code, int market)
{
    if (market >= FirstExtendedMarket && market <= LastExtendedMarket && g_state.hasExtendedMarkets) {
        const CodeRecord* found = FindDsRecord(market, code);
        return found ? found->index : -1;
    }
    if (market != Shenzhen && market != Shanghai)
        return GetCodeIndexAnyMarket(code);

    const auto& rows = m_markets[market];
    const std::string_view wanted = code.substr(0, MarketCodeLength);
    if (wanted.empty())
        return -1;
    const int row = rows.byCode.Find(wanted, [&](int at) { return CodeOf(rows.codes[at]) == wanted; });
    return row >= 0 && market == Shanghai ? row + m_markets[Shenzhen].codeCount : row;
}

int CStockTable::GetCodeIndexAnyMarket(std::string_view code)
{
    const std::string_view wanted = code.substr(0, DsCodeLength);
    if (wanted.empty())
        return -1;
    for (int market : { Shenzhen, Shanghai }) {
        const auto& rows = m_markets[market];
        const int row = rows.byCode.Find(wanted, [&](int at) { return CodeOf(rows.codes[at]) == wanted; });
        if (row >= 0)
            return market == Shanghai ? row + m_markets[Shenzhen].codeCount : row;
    }
    if (!g_state.hasExtendedMarkets)
        return -1;

    // The first by its key wins, whatever the order of the table.
    const CodeRecord* best = nullptr;
    m_dsByCode.Find(wanted, [&](int at) {
        const CodeRecord& record = m_dsCodes[at];
        if (CodeOf(record) == wanted && (!best || DsKeyLess(record, *best)))
            best = &record;
        return false;
    });
    return best ? best->index : -1;
}

int CStockTable::GetCodeIndexOfNumber(int number, int market)
{
    return market == Shenzhen || market == Shanghai ? GetCodeIndex(text::Format("%06d", number), market) : -1;
}

int CStockTable::GetGlobalIndex(const CodeRecord* record) const
{
    if (!record)
        return -1;
    if (record->index >= FirstExtendedIndex)
        return record->index;
    return RowsOf(record) ? record->index + (record->market == Shanghai ? m_markets[Shenzhen].codeCount : 0) : -1;
}

const char* CStockTable::GetNameByIndex(int index)
{
    const CodeRecord* record = GetCodeRecord(index);
    return record ? record->name : nullptr;
}

bool CStockTable::IsDsRecord(const CodeRecord* record) const
{
    return record && g_state.hasExtendedMarkets && record->market >= FirstExtendedMarket && record->market <= LastExtendedMarket
        && record->index >= FirstExtendedIndex && static_cast<size_t>(record->index - FirstExtendedIndex) < m_dsCodes.size();
}

bool CStockTable::IsDsCode(int market, std::string_view code)
{
    return g_state.hasExtendedMarkets && IsDsRecord(FindDsRecord(market, code));
}

std::string CStockTable::GetKindCaption(const CodeRecord* record)
{
    constexpr const char* Classes[16] = { "综合", "国内", "香港", "期货", "外汇", "指数", "外股", "大宗定制", "开放基金", "货币基金",
        "宏观与指数", "", "", "", "", "保留" };
    if (!record || record->kind >= std::size(Classes))
        return {};
    const int position = FindDsMarket(record->market);
    return position < 0 ? std::string() : std::string(Classes[record->kind]) + " - " + GetDsMarketNameByPosition(position);
}

// Counts and lists

int CStockTable::GetCount(int kind) const
{
    const auto& sz = m_markets[Shenzhen];
    const auto& sh = m_markets[Shanghai];
    switch (kind) {
    case ShenzhenCount: return sz.codeCount;
    case ShenzhenCountWithoutIndexes: return sz.codeCount - sz.indexCount;
    case ShanghaiCount: return sh.codeCount;
    case ShanghaiCountWithoutIndexes: return sh.codeCount - sh.indexCount;
    case MainCount: return sz.codeCount + sh.codeCount;
    case ExtendedCount: return static_cast<int>(m_dsCodes.size());
    default: return 0;
    }
}

static int FilterBitOfKind(int kind)
{
    switch (kind) {
    case 0:
    case 11: return 0x001;
    case 7:
    case 18: return 0x002;
    case 6:
    case 17: return 0x004;
    case 2:
    case 13: return 0x008;
    case 3:
    case 14: return 0x010;
    case 1:
    case 12: return 0x020;
    case 8: return 0x080;
    case 21: return 0x100;
    case 9: return 0x400;
    default: return 0x040;
    }
}

IndexList CStockTable::CollectIndexes(int selector, int filter)
{
    constexpr int NoIndexes = 0, IndexesOnly = 153;
    IndexList found;
    for (int market : { Shenzhen, Shanghai }) {
        if (selector != market && selector != 3)
            continue;
        const auto& rows = m_markets[market];
        const int first = market == Shanghai ? m_markets[Shenzhen].codeCount : 0;
        for (int row = 0; row < rows.codeCount; ++row) {
            const CodeRecord& record = rows.codes[row];
            if (IsLocalCustomCode(&record))
                continue;
            const bool isWanted =
                filter == NoIndexes || filter == IndexesOnly || (FilterBitOfKind(GetCodeKind(market, record.code)) & filter) != 0;
            if (isWanted && IsIndexRecord(&record) == (filter == IndexesOnly))
                found.push_back(static_cast<std::int16_t>(first + row));
        }
    }
    return found;
}

IndexList CStockTable::CollectDsMarketIndexes(int position, int maximum, bool withD12)
{
    constexpr int ProductMarket = '<', ForeignExchange = 10;
    IndexList found;
    if (position < 0 || static_cast<size_t>(position) >= g_dsMarkets.size() || maximum <= 0)
        return found;

    const int market = g_dsMarkets[position].market;
    if (market == ProductMarket) {
        const int products = m_reference ? m_reference->GetCode2GpProductCount() : 0;
        return IndexList(std::min(maximum, products), -1);
    }
    for (const CodeRecord& record : m_dsCodes) {
        if (found.size() >= static_cast<size_t>(maximum))
            break;
        if (record.market == market || (withD12 && market == ForeignExchange && CodeOf(record) == "D12"))
            found.push_back(record.index);
    }
    return found;
}

// The front month up to the third Friday, the next month, then two quarter months.
IndexList CStockTable::GetIndexFuturesCodes(int maximum)
{
    IndexList found;
    if (!IsValidDate(g_state.tradingDate))
        return found;
    int year = g_state.tradingDate / 10000, month = g_state.tradingDate / 100 % 100;
    const auto nextMonth = [&] {
        year += month == 12;
        month = month % 12 + 1;
    };

    const int firstWeekday = DateToWeekday(MonthStartDate(g_state.tradingDate));
    const int thirdFriday = firstWeekday == 6 ? 21 : 20 - firstWeekday;
    if (g_state.tradingDate % 100 > thirdFriday)
        nextMonth();
    for (int contract = 0; contract < 4 && found.size() < static_cast<size_t>(std::max(maximum, 0)); ++contract) {
        const int index = GetCodeIndex(text::Format("IF%02d%02d", year % 100, month), IndexFuturesMarket);
        if (index >= 0)
            found.push_back(static_cast<std::int16_t>(index));
        nextMonth();
        while (contract >= 1 && month % 3 != 0)
            nextMonth();
    }
    return found;
}

const DsTimeRecord* CStockTable::GetDsTimeRecord(int slot) const
{
    return slot >= 0 && slot < DsTimeSlotCount ? &m_timeSlots[slot] : nullptr;
}

// The reference files

std::vector<GbbqRecord> CStockTable::GetCapitalChanges(const CodeRecord* record, bool priceEventsOnly, int maximum)
{
    return m_reference ? m_reference->GetCapitalChanges(record, priceEventsOnly, maximum) : std::vector<GbbqRecord>();
}

std::vector<GbbqRecord> CStockTable::GetCapitalChangesByDate(int selection)
{
    return m_reference ? m_reference->GetCapitalChangesByDate(selection) : std::vector<GbbqRecord>();
}

static ShareCapital CurrentCapital(const CodeRecord* record)
{
    return record ? ShareCapital { record->floatShares, record->finance.totalShares } : ShareCapital {};
}

std::vector<ShareCapital> CStockTable::GetShareCapitalSeries(const CodeRecord* record, std::span<const int> dates)
{
    // Of a delisted share only its changes tell how many there were last.
    const ShareCapital current = IsDelistedCode(record) ? GetShareCapitalAt(record, INT32_MAX) : CurrentCapital(record);
    return m_reference ? m_reference->GetShareCapitalSeries(record, dates, current) : std::vector<ShareCapital>(dates.size(), current);
}

std::vector<ShareCapital> CStockTable::GetShareCapitalSeries(const CodeRecord* record, std::span<const DayRecord> bars)
{
    std::vector<int> dates;
    dates.reserve(bars.size());
    for (const DayRecord& bar : bars)
        dates.push_back(bar.date);
    return GetShareCapitalSeries(record, dates);
}

ShareCapital CStockTable::GetShareCapitalAt(const CodeRecord* record, int date)
{
    return m_reference ? m_reference->GetShareCapitalAt(record, date, CurrentCapital(record)) : CurrentCapital(record);
}

std::vector<RelationRecord> CStockTable::GetRelatedCodes(const CodeRecord* record, int maximum)
{
    return m_reference ? m_reference->GetRelatedCodes(record, maximum) : std::vector<RelationRecord>();
}

std::span<const ProfileRecord> CStockTable::GetProfiles()
{
    return m_reference ? m_reference->GetProfiles() : std::span<const ProfileRecord>();
}

std::vector<ProfileRecord> CStockTable::GetProfileText(const CodeRecord* record, int maximum)
{
    return m_reference ? m_reference->GetProfileRecords(record, maximum) : std::vector<ProfileRecord>();
}

std::vector<SideEventRecord> CStockTable::GetSideEvents(const CodeRecord* record, int maximum)
{
    return m_reference ? m_reference->GetSideEvents(record, maximum) : std::vector<SideEventRecord>();
}

bool CStockTable::GetQsFundRecord(const CodeRecord* record, QsFundRecord& found)
{
    found = {};
    return m_reference && m_reference->GetQsFundRecord(record, found);
}

bool CStockTable::GetCodeMapEntry(const CodeRecord* record, CodeMapEntry& found)
{
    found = {};
    return m_reference && m_reference->GetCodeMapEntry(record, found);
}

IndexList CStockTable::GetCode2GpIndexes(std::string_view code, int maximum)
{
    return m_reference ? m_reference->GetCode2GpIndexes(code, maximum) : IndexList();
}

void CStockTable::LoadFundHoldings()
{
    if (m_reference)
        LoadFundHoldingFiles();
}
