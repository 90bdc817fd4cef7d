#pragma once

// Every instrument that the program knows, with its quote and what goes with it. Used on the window thread only.

#include "data/store/table/CodeIndex.h"
#include "data/records/HistoryRecords.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/records/Records.h"
#include "data/store/table/Rows.h"

#include <array>
#include <climits>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

using IndexList = std::vector<std::int16_t>; // global indexes

// What the user's files name an instrument by: "1600000", "47#IF1201".
struct InstrumentKey
{
    int market = -1; // -1: this is no key
    std::string_view code;
};
InstrumentKey ParseInstrumentKey(std::string_view key);

// What GetCount counts.
enum CountKind {
    ShenzhenCount = 0,
    ShenzhenCountWithoutIndexes = 3,
    ShanghaiCount = 4,
    ShanghaiCountWithoutIndexes = 7,
    MainCount = 10, // Shenzhen and Shanghai
    ExtendedCount = 11,
};

class CStockTable
{
public:
    CStockTable();
    ~CStockTable(); // writes the quote files back
    CStockTable(const CStockTable&) = delete;
    CStockTable& operator=(const CStockTable&) = delete;

    // How many instruments a market's code table holds, with the file behind its header; 0: it is missing, or none that the program can
    // start with, which counts as missing for whoever asks.
    static size_t OpenCodeTable(int market, CFile& file, TnfHeader& header);
    static bool IsCodeTable(int market, const CodeRecord& first, size_t count);
    static bool HasCodeTables();

    // Loading. False when the program cannot start; the user has been told why.
    bool LoadCodeTables(bool offline);
    bool LoadDsCodeTable();
    void AppendLocalCodes(int market, bool refreshBlocks);
    void LoadMarks();
    void LoadDsMarks();

    // What follows once the codes are there, in the order of the numbers: finance data, blocks, reference files.
    enum class LoadStage { CodeTables, ExtendedMarkets };
    using LoadStep = std::function<void(CStockTable&)>;
    static bool AddLoadStep(LoadStage stage, int order, LoadStep step);

    // Instruments. The records stay where they are until the next load.
    CodeRecord* GetCodeRecord(int index);
    CodeRecord* GetMarketCodeRecord(int market, int index);
    CodeRecord* GetDsRecord(int index);
    CodeRecord* FindCodeRecord(std::string_view code, int market); // letter case doesn't matter for Shenzhen and Shanghai
    CodeRecord* FindCodeRecordAnyMarket(std::string_view code);
    CodeRecord* FindDsRecord(int market, std::string_view code);
    CodeRecord* FindCodeRecordByKey(std::string_view key);

    // Global indexes, -1 when there is none; letter case matters.
    int GetIndexByKey(std::string_view key);
    int GetCodeIndex(std::string_view code, int market);
    int GetCodeIndexAnyMarket(std::string_view code);
    int GetCodeIndexOfNumber(int number, int market);
    int GetGlobalIndex(const CodeRecord* record) const; // of one of the table's records

    const char* GetNameByIndex(int index); // null when there is none
    static int GetMarket(const CodeRecord* record) { return record ? record->market : 0; }
    bool IsDsRecord(const CodeRecord* record) const;
    bool IsDsCode(int market, std::string_view code);
    std::string GetKindCaption(const CodeRecord* record); // "期货 - 上海期货"

    // Counts and lists. "D12" is the index of the US dollar, which may be listed with the currencies.
    int GetCount(int kind) const;                       // a CountKind
    IndexList CollectIndexes(int selector, int filter); // selector 0 SZ, 1 SH, 3 both; filter 0 no indexes, 153 only those, else kinds
    IndexList CollectDsMarketIndexes(int position, int maximum = INT_MAX, bool withD12 = false);
    IndexList GetIndexFuturesCodes(int maximum = 4);
    const DsTimeRecord* GetDsTimeRecord(int slot) const;

    // Quotes and what goes with them; outputs may be null, and are cleared when there is nothing to give.
    bool GetQuote(const CodeRecord* record, QuoteRecord* quote, QuoteDepthRecord* depth = nullptr, DsQuoteExtraRecord* extra = nullptr);
    bool GetQuoteByCode(
        QuoteRecord* quote, std::string_view code, int market, QuoteDepthRecord* depth = nullptr, DsQuoteExtraRecord* extra = nullptr);
    void GetDsQuote(const CodeRecord* record, QuoteRecord* quote, QuoteDepthRecord* depth, DsQuoteExtraRecord* extra);
    bool GetOrderQueue(const CodeRecord* record, OrderQueueRecord* queue) const;
    bool GetCodeCounter(const CodeRecord* record, int* counter) const;
    bool GetFlowStats(const CodeRecord* record, FlowStatHeader* header, FlowStatRecord* flow) const;
    float GetPrevClose(const CodeRecord* record) const;
    float GetLastPrice(const CodeRecord* record);
    CodeExtraRecord* GetCodeExtra(int market, int index);
    MultiDayStatRecord* GetMultiDayStats(int market, int index);
    std::array<float, 4> SumMultiDayStats(std::span<const std::int16_t> indexes); // net amount today, over both windows, difference
    bool HasQuoteChanged(const CodeRecord* record, const QuoteRecord& quote, bool byAmount, float previousPrice, double previousValue);

    // What the hosts deliver. Whatever lies outside the table is ignored.
    void SetQuote(int market, int index, const QuoteRecord* quote, const QuoteDepthRecord* depth = nullptr);
    bool SetDsQuote(const CodeRecord* record, const QuoteRecord* quote, const QuoteDepthRecord* depth, const DsQuoteExtraRecord* extra);
    void SetOrderQueue(int market, int index, const OrderQueueRecord* queue);
    void SetFlowStats(int market, int index, const FlowStatHeader* header, const FlowStatRecord* flow);
    void SetCodeExtraBlock(const CodeRecord* record, const CodeExtraBlock* block);

    // Bars, oldest first. The count is that of a period of many days.
    std::vector<DayRecord> ReadDataFile(const CodeRecord* record, int maximum, int period, int count = 0);
    int GetLocalRecordCount(const CodeRecord* record, int period, int count = 0);
    std::vector<DayRecord> ReadLocalRecords(const CodeRecord* record, int maximum, int period, QuoteRecord* quote = nullptr, int count = 0);
    std::vector<DayRecord> ReadKnownDays(const CodeRecord* record); // that files and charts have brought, and today
    std::vector<DayRecord> ReadLastRecords(const CodeRecord* record, int maximum, int period, int skip, int count = 0);
    std::vector<DayRecord> ReadRecordsInRange(const CodeRecord* record, int maximum, int startDate, int endDate, int period, int count = 0);
    // Adjusts bars for ex-rights in place, by AdjustType; returns how many of them hold.
    int GetHistory(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period);

    // Order flow of many days
    std::vector<DayStatRecord> GetDayStats(const CodeRecord* record, int maximum);
    void ComputeMultiDayStats(int shortWindow, int longWindow);
    bool KnowsPastDays() const;                         // of both markets: without them a sum over many days says nothing
    void MarkPastDaysDue() { m_arePastDaysDue = true; } // the next computation reads the past days again

    // The reference files; null before the first load.
    CHqCacheStore* GetReferenceData() { return m_reference.get(); }
    std::vector<GbbqRecord> GetCapitalChanges(const CodeRecord* record, bool priceEventsOnly = false, int maximum = INT_MAX);
    std::vector<GbbqRecord> GetCapitalChangesByDate(int selection);
    // Where no capital change says otherwise, the shares are those of the code record.
    std::vector<ShareCapital> GetShareCapitalSeries(const CodeRecord* record, std::span<const int> dates);
    std::vector<ShareCapital> GetShareCapitalSeries(const CodeRecord* record, std::span<const DayRecord> bars);
    ShareCapital GetShareCapitalAt(const CodeRecord* record, int date);
    std::vector<RelationRecord> GetRelatedCodes(const CodeRecord* record, int maximum = 100);
    std::span<const ProfileRecord> GetProfiles();
    std::vector<ProfileRecord> GetProfileText(const CodeRecord* record, int maximum = 100);
    std::vector<SideEventRecord> GetSideEvents(const CodeRecord* record, int maximum = INT_MAX);
    bool GetQsFundRecord(const CodeRecord* record, QsFundRecord& found);
    bool GetCodeMapEntry(const CodeRecord* record, CodeMapEntry& found);
    IndexList GetCode2GpIndexes(std::string_view code, int maximum = INT_MAX);
    void LoadFundHoldings();

private:
    // One row for each instrument of Shenzhen or Shanghai, with spare rows for the user's own.
    struct MarketRows
    {
        int codeCount = 0;
        int loadedCount = 0; // from the file
        int indexCount = 0;
        CRows<CodeRecord> codes;
        CRows<CodeExtraRecord> extras;
        CRows<QuoteRecord> quotes;
        CRows<QuoteDepthRecord> depths;
        CRows<OrderQueueRecord> queues;
        CRows<FlowStatHeader> flowHeaders;
        CRows<FlowStatRecord> flows;
        CRows<MultiDayStatRecord> multiDay;
        bool hasPastDays = false; // in multiDay
        CCodeIndex byCode;
    };

    bool LoadMarket(int market, bool offline);
    bool LoadQuoteFile(int market);
    bool LoadDepthFile(int market);
    void SaveQuoteFiles(int market) const;
    void RunLoadSteps(LoadStage stage);
    bool ReadDsTimeRecords(int count, std::vector<std::int16_t>& slots);
    void AddDsRecord(const DsCodeRecord& row, int timeSlot);

    int RebuildLongBars(const CodeRecord* record, std::span<DayRecord> bars, int adjustMode, int period);
    int AdjustLongBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int adjustMode, int period);
    bool ComputePastDays(int market, int shortWindow, int longWindow);

    MarketRows* RowsOf(const CodeRecord* record); // null for extended codes and for what lies outside
    const MarketRows* RowsOf(const CodeRecord* record) const { return const_cast<CStockTable*>(this)->RowsOf(record); }
    MarketRows* RowsAt(int market, int index);

    MarketRows m_markets[2];
    std::vector<CodeRecord> m_dsCodes; // never grows beyond what is reserved, so that records stay where they are
    CCodeIndex m_dsByCode;
    CRows<QuoteRecord> m_dsQuotes;
    CRows<QuoteDepthRecord> m_dsDepths;
    CRows<DsQuoteExtraRecord> m_dsExtras;
    std::array<DsTimeRecord, DsTimeSlotCount> m_timeSlots {};
    std::unique_ptr<CHqCacheStore> m_reference;
    bool m_arePastDaysDue = true;
};

// Day or minute bars in one bar of a period of many; 1 for every other period.
int GetPeriodUnitCount(int period);

// Sums up the order flow over the two numbers of days that the user chose. Always returns 1.
int UpdateMultiDayStats();

// Whether the statistics reach as far as the last trading day. Behind a gap, as after a missed download, lie days of another time.
bool HasNewestDays(int market);

// The one table: empty until the program has signed in, a new one after each login.
extern std::unique_ptr<CStockTable> g_stockTable;
