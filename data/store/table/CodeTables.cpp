// The code tables and quote files of Shenzhen and Shanghai: loaded when the program starts and after each login, the
// quotes written back when the table goes.

#include "data/store/table/StockTable.h"

#include "data/store/blocks/UserBlocks.h"
#include "data/store/reference/FinanceBase.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/LinkState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <map>
#include <utility>

constexpr int SpareRows = 1200; // for the user's own instruments

static std::string CacheFile(int market, std::string_view ending)
{
    return g_strUserPath + "hq_cache\\" + GetMarketPrefix(market) + std::string(ending);
}

static bool Warn(std::string_view text)
{
    ShowMessageBox(0, text, MB_ICONWARNING);
    return false;
}

// After-load steps of all files; each adds its own before the program starts.

struct NumberedStep
{
    CStockTable::LoadStage stage;
    int order;
    CStockTable::LoadStep run;
};

static std::vector<NumberedStep>& Steps()
{
    static std::vector<NumberedStep> steps;
    return steps;
}

bool CStockTable::AddLoadStep(LoadStage stage, int order, LoadStep step)
{
    auto& steps = Steps();
    const auto place =
        std::upper_bound(steps.begin(), steps.end(), order, [](int wanted, const NumberedStep& other) { return wanted < other.order; });
    steps.insert(place, { stage, order, std::move(step) });
    return true;
}

void CStockTable::RunLoadSteps(LoadStage stage)
{
    for (const NumberedStep& step : Steps()) {
        if (step.stage == stage)
            step.run(*this);
    }
}

// Loading

size_t CStockTable::OpenCodeTable(int market, CFile& file, TnfHeader& header)
{
    CodeRecord first;
    if (!file.Open(CacheFile(market, "ex.tnf"), CFile::modeRead) || !file.ReadRecord(header) || !file.ReadRecord(first))
        return 0;
    const size_t count = (static_cast<size_t>(file.GetLength()) - sizeof header) / sizeof first;
    file.Seek(sizeof header, CFile::begin);
    return IsCodeTable(market, first, count) ? count : 0;
}

bool CStockTable::IsCodeTable(int market, const CodeRecord& first, size_t count)
{
    return count <= INT16_MAX && (market != Shenzhen || text::Field(first.code).size() == 6);
}

bool CStockTable::HasCodeTables()
{
    CFile file;
    TnfHeader header;
    return OpenCodeTable(Shenzhen, file, header) && OpenCodeTable(Shanghai, file, header);
}

bool CStockTable::LoadCodeTables(bool offline)
{
    ForgetFreshQuotes();
    g_state.hasBlockIndexes = false;
    for (MarketRows& rows : m_markets)
        rows = {};
    if (!LoadMarket(Shenzhen, offline) || !LoadMarket(Shanghai, offline))
        return false;

    SetHostToday(g_nHostToday ? g_nHostToday : clocks::Today());
    m_reference = std::make_unique<CHqCacheStore>();
    m_reference->FreeAll(); // also frees the fund tables, which are global and still hold those of the last login
    RunLoadSteps(LoadStage::CodeTables);
    LoadMarks();
    return true;
}

bool CStockTable::LoadMarket(int market, bool offline)
{
    auto& rows = m_markets[market];
    CFile file;
    TnfHeader header;
    size_t count = OpenCodeTable(market, file, header);
    if (count == 0) {
        if (!offline)
            return Warn("初始化数据没有取得!");
        return Warn(g_state.loginMode == 2
                ? "初始化文件不存在,必须先连接一次行情后才能使用独立交易方式!\r\n\r\n首次登录的客户请采用[行情+交易]方式登录."
                : "初始化文件不存在,不能脱机运行,必须先连接一次行情后才能脱机运行!");
    }

    // Global indexes of both markets and of the user's own instruments lie below those of the extended markets.
    const size_t taken = market == Shanghai ? m_markets[Shenzhen].codeCount : std::min<size_t>(GetLocalInstruments().size(), SpareRows);
    const size_t room = FirstExtendedIndex - taken;
    if (count > room) {
        std::fprintf(stderr, "%s: %zu instruments, %zu kept\n", GetMarketPrefix(market), count, room);
        count = room;
    }

    const int tradingDate = IsValidDate(header.tradingDate) ? header.tradingDate : 0; // it comes from the host
    if (std::exchange(g_state.tradingDate, tradingDate) != tradingDate)
        g_state.isDayDataComplete = false; // the program has run over night, and yesterday's bars are to be downloaded
    rows.codes.Read(file, count, count + (market == Shenzhen ? SpareRows : 0));
    rows.extras.Reset(rows.codes.size());
    for (CodeRecord& record : rows.codes) {
        record.code[sizeof record.code - 1] = 0;
        record.name[sizeof record.name - 1] = 0;
        record.pinyin[sizeof record.pinyin - 1] = 0;
        record.market = static_cast<std::uint8_t>(market);
    }

    rows.codeCount = rows.loadedCount = static_cast<int>(count);
    rows.byCode.Reserve(rows.codes.size());
    for (int row = 0; row < rows.codeCount; ++row) {
        const CodeRecord& record = rows.codes[row];
        rows.indexCount += IsIndexRecord(&record);
        g_state.hasBlockIndexes |= Is880Code(record.code);
        rows.byCode.Add(text::Field(record.code), row);
    }
    if (!LoadQuoteFile(market) || !LoadDepthFile(market))
        return Warn("文件创建错误!");

    rows.flowHeaders.Reset(rows.codes.size());
    rows.flows.Reset(rows.codes.size());
    rows.multiDay.Reset(rows.codes.size());
    AppendLocalCodes(market, false);
    for (int row = 0; row < rows.codeCount; ++row) {
        rows.codes[row].index = static_cast<std::int16_t>(row);
        rows.quotes[row].prevClose = rows.codes[row].prevClose;
    }
    return true;
}

template <typename Record>
static std::string_view BytesOf(const CRows<Record>& records, size_t count)
{
    return { reinterpret_cast<const char*>(records.data()), count * sizeof(Record) };
}

// What a short file leaves out stays zero. A missing one is made, so that the rows are saved at the end.
bool CStockTable::LoadQuoteFile(int market)
{
    auto& rows = m_markets[market];
    const std::string path = CacheFile(market, ".tcu");
    CFile file(path, CFile::modeRead);
    rows.quotes.Read(file, rows.loadedCount, rows.codes.size());
    return file.IsOpen() || files::Replace(path, BytesOf(rows.quotes, rows.loadedCount));
}

bool CStockTable::LoadDepthFile(int market)
{
    auto& rows = m_markets[market];
    const std::string path = CacheFile(market, ".th2");
    CFile file(path, CFile::modeRead);
    rows.depths.Read(file, rows.loadedCount, rows.codes.size());
    rows.queues.Read(file, rows.loadedCount, rows.codes.size());
    return file.IsOpen()
        || files::Replace(path, std::string(BytesOf(rows.depths, rows.loadedCount)) + std::string(BytesOf(rows.queues, rows.loadedCount)));
}

// Behind the rows of the file. A later call rebuilds them in the same place; those that stay keep their values.
void CStockTable::AppendLocalCodes(int market, bool refreshBlocks)
{
    auto& sz = m_markets[Shenzhen];
    if (market == Shenzhen && !sz.codes.empty()) {
        std::map<std::string, std::pair<CodeRecord, QuoteRecord>, std::less<>> before;
        for (int row = sz.loadedCount; row < sz.codeCount; ++row) {
            const CodeRecord record = std::exchange(sz.codes[row], {});
            before.try_emplace(record.code, record, std::exchange(sz.quotes[row], {}));
        }

        const int end = std::min<int>(sz.codes.size(), FirstExtendedIndex - m_markets[Shanghai].codeCount);
        sz.codeCount = sz.loadedCount;
        for (const LocalInstrument& own : GetLocalInstruments()) {
            if (sz.codeCount >= end)
                break;
            const std::string_view code = text::Cut(own.code, 6);
            CodeRecord& record = sz.codes[sz.codeCount];
            if (const auto known = before.find(code); known != before.end()) {
                record = known->second.first;
                sz.quotes[sz.codeCount] = known->second.second;
            } else {
                ResetBaseFields(record);
            }
            text::SetField(record.code, code);
            text::SetField(record.name, text::Cut(own.name, 8));
            text::SetField(record.pinyin, GetPYStr(text::Field(record.name), sizeof record.pinyin - 1)); // keys find it by these
            record.index = static_cast<std::int16_t>(sz.codeCount++);
        }
        if (!before.empty())
            sz.byCode.Clear();
        for (int row = before.empty() ? sz.loadedCount : 0; row < sz.codeCount; ++row)
            sz.byCode.Add(text::Field(sz.codes[row].code), row);
    }
    if (!refreshBlocks)
        return;
    LoadMarks();
    ReloadSystemBlocks();
    LoadUserBlocks();
}

// Saving

CStockTable::~CStockTable()
{
    for (int market : { Shenzhen, Shanghai })
        SaveQuoteFiles(market);
}

void CStockTable::SaveQuoteFiles(int market) const
{
    const auto& rows = m_markets[market];
    if (rows.flows.empty()) // not loaded to the end: what lies on the disk is better
        return;
    const size_t count = rows.loadedCount;
    if (files::Exists(CacheFile(market, ".tcu")))
        files::Replace(CacheFile(market, ".tcu"), BytesOf(rows.quotes, count));
    if (files::Exists(CacheFile(market, ".th2")))
        files::Replace(CacheFile(market, ".th2"), std::string(BytesOf(rows.depths, count)) + std::string(BytesOf(rows.queues, count)));
}
