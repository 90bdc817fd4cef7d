#pragma once

// Smart screening: one pass over all A shares up to a date. It finds for each the pattern that completes on that day, what kind
// of company it is, and which indicators say "buy". The results serve for an hour, from a file in the user's folder, but not beyond the
// opening or the close.

#include "data/formula/indicators/FormulaRun.h"
#include "data/store/LifeStep.h"
#include "data/store/table/StockTable.h"

class CWnd;

// Kept in the cache.
enum KindFlags : std::int32_t {
    NewListing = 1,
    LargeSize = 0,
    MediumSize = 2,
    SmallSize = 4,
    SizeMask = 6,
    GoodEarnings = 0,
    AverageEarnings = 8,
    PoorEarnings = 0x10,
    LossEarnings = 0x18,
    EarningsMask = 0x18,
    RichInAssets = 0x20,
    RichInReserve = 0x40,
    RichInProfit = 0x80,
    FirstBuySignal = 0x100, // one bit for each
};

struct SmartKind
{
    int id;
    const char* name;
    std::int32_t mask;
    std::int32_t flags;
};
std::span<const SmartKind> GetCompanyKinds();
std::span<const SmartKind> GetBuySignalKinds();

std::int32_t ClassifyCompany(const CodeRecord& code);

class CPatternSelector
{
public:
    explicit CPatternSelector(CWnd* owner = nullptr) : m_owner(owner) {}

    bool RunSelectToDate(int* date); // asks for the date first; false when there is nothing to show
    bool Select(int date);
    bool IsComplete() const { return m_isComplete; } // else the user stopped it
    std::time_t GetTime() const { return m_time; }   // of the results, by the market's clock
    bool IsCurrent() const;                          // what was found on the running day would still serve

    IndexList GetPatternHits(int patternId) const;
    IndexList GetKindHits(const SmartKind& kind) const;
    void Renumber(const InstrumentHolder::Numbering& numberOf);

private:
    struct [[gnu::packed]] CachedRecord
    {
        char code[6];
        std::int32_t flags;
        std::int16_t pattern; // 0: none
    };
    static_assert(sizeof(CachedRecord) == 12);

    struct Entry
    {
        std::int16_t index;
        CachedRecord found;
    };

    CachedRecord ClassifyStock(const CodeRecord& code, int date);
    std::vector<CachedRecord> ReadCache(int date);
    void WriteCache(int date) const;
    IndexList Collect(const std::function<bool(const CachedRecord&)>& matches) const;

    CWnd* m_owner;
    std::vector<Entry> m_entries; // in the order of the table
    bool m_isComplete = false;
    std::int32_t m_time = 0;
    CFormulaOutput m_output;
};
