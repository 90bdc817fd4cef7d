#pragma once

// The reference files that the quote host leaves in hq_cache: capital changes, Hong Kong and fund files, related codes,
// name changes and code maps. Each is read on first use or with the extended markets, and kept.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"

#include <climits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct ShareCapital
{
    float floating = 0; // in units of 10,000 shares
    float total = 0;
};

class CHqCacheStore
{
public:
    void FreeAll();

    // Capital changes (gbbq)
    int LoadGbbq();                                                         // records, -1 when the file is missing or of a wrong size
    std::span<const GbbqRecord> CapitalChangesOf(const CodeRecord* record); // in date order, until the next load
    std::vector<GbbqRecord> GetCapitalChanges(const CodeRecord* record, bool priceEventsOnly = false, int maximum = INT_MAX);
    // A shares' events after today (0), of today (1), within the past year (2).
    std::vector<GbbqRecord> GetCapitalChangesByDate(int selection);
    std::vector<ShareCapital> GetShareCapitalSeries(const CodeRecord* record, std::span<const int> dates, ShareCapital missing = {});
    ShareCapital GetShareCapitalAt(const CodeRecord* record, int date, ShareCapital missing = {});

    // Ex-rights adjustment, in place. First and last are positions within the bars.
    void AdjustMinuteBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int yearsBack);
    void AdjustDayBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period);
    void AdjustHkBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period);
    void AdjustClass89Bars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period);

    // Hong Kong files, and the events of Hong Kong shares and funds
    void LoadHkFiles();
    std::vector<SideEventRecord> GetSideEvents(const CodeRecord* record, int maximum = INT_MAX) const;

    // Funds
    void LoadFundFiles();
    bool GetQsFundRecord(const CodeRecord* record, QsFundRecord& found) const;

    // Related codes, former names, code maps
    std::vector<RelationRecord> GetRelatedCodes(const CodeRecord* record, int maximum = 100); // whole groups
    std::span<const ProfileRecord> GetProfiles();
    std::vector<ProfileRecord> GetProfileRecords(const CodeRecord* record, int maximum = 100);
    void FreeRelations();
    void FreeProfiles();
    void LoadCodeMapIni();
    void LoadCode2Gp();
    bool GetCodeMapEntry(const CodeRecord* record, CodeMapEntry& found) const;
    std::vector<std::int16_t> GetCode2GpIndexes(std::string_view code, int maximum = INT_MAX) const;
    int GetCode2GpProductCount() const { return static_cast<int>(m_products.size()); }

    // Before the extended markets are loaded again.
    void ClearSideTables();

private:
    enum SideEventKind { AnyEvent = -1, HongKongEvent = 0, FundEvent = 1 };
    std::vector<SideEventRecord> SideEventsOf(const CodeRecord* record, int kind) const;

    bool LoadRelations();
    bool LoadProfiles();

    std::vector<GbbqRecord> m_capitalChanges;       // deciphered, instrument by instrument
    std::vector<std::uint32_t> m_capitalChangeKeys; // market and code of each, ascending
    std::vector<RelationRecord> m_relations;
    std::vector<int> m_groupSizes;
    std::vector<ProfileRecord> m_profiles;
    std::vector<SideEventRecord> m_sideEvents;
    std::vector<QsFundRecord> m_qsFunds;
    std::vector<CodeMapEntry> m_codeMap;
    std::vector<Code2GpEntry> m_code2Gp;
    std::vector<std::string> m_products;
};

// The fund tables, one set for the program.
struct FundTables
{
    std::vector<FundHoldRecord> holdings;         // jjhold.dat
    std::vector<FundBaseRecord> base;             // jjbase.dat
    std::vector<FundInfoRecord> info;             // fundinfo.dat
    std::vector<FundHoldRecord> extendedHoldings; // fundhold.dat
};
extern FundTables g_funds;

void LoadFundHoldingFiles();
