#pragma once

// The user's own instruments, which the rest of the program treats like ordinary ones of Shenzhen: composites that are
// computed from other instruments, external ones that are imported from text files, and delisted ones.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// lc\lcext.lei: "397" and three digits
struct [[gnu::packed]] ExternCodeRecord
{
    char code[7];
    char name[9];
    std::int16_t dateFormat; // ImportDateFormat
    std::int16_t separator;  // 0 ',', 1 ';', 2 tab, 3 blank
    std::int32_t skippedLines;
    std::int16_t fieldTypes[10]; // ImportFieldType
    char reserved[18];
    std::int16_t volumeRatio; // stored volumes are divided by 10 to this power, 0-4
    char path[256];
};
static_assert(sizeof(ExternCodeRecord) == 320 && offsetof(ExternCodeRecord, volumeRatio) == 62);

enum ImportFieldType : std::int16_t { SkipField, DateField, OpenField, HighField, LowField, CloseField, VolumeField, AmountField };

// lc\lcidx.lii: "393" and three digits
struct [[gnu::packed]] CompositeCodeRecord
{
    char reserved0[4];
    char code[7];
    char name[9];
    char author[32];
    std::int16_t memberCount;
    std::int16_t weighting; // CompositeWeighting
    std::int32_t baseDate;  // yyyymmdd
    float baseValue;
    std::int32_t excludedDays; // first trading days of a member that don't count, 0-100
    char description[201];
    char reserved269[51];
};
static_assert(sizeof(CompositeCodeRecord) == 320 && offsetof(CompositeCodeRecord, baseDate) == 56
    && offsetof(CompositeCodeRecord, description) == 68);

enum CompositeWeighting : std::int16_t { ByFloatShares, ByBandedFloat, ByTotalShares, ByPrice, ByForwardPrice, ByBackwardPrice, Equally };

// lc\lcpts.lpi: "394" and three digits
struct [[gnu::packed]] DelistedCodeRecord
{
    char code[7];
    char name[9];
    std::int16_t formerMarket;
    char formerCode[7];
    char reserved[295];
};
static_assert(sizeof(DelistedCodeRecord) == 320);

// lc\<composite's code>.cis
struct [[gnu::packed]] CompositeMemberRecord
{
    std::int16_t market;
    char code[7];
    char reserved[7];
};
static_assert(sizeof(CompositeMemberRecord) == 16);

enum LocalCodeKind : std::int32_t { CompositeKind = 1, ExternKind = 2, DelistedKind = 3 };

struct LocalCodeEntry
{
    LocalCodeKind kind;
    char code[7];
    char name[9];
    std::int32_t joinedPosition;
    std::int32_t listPosition; // in the list of its kind
};

constexpr int MostLocalCodes = 400; // of a kind

struct RunningComposite;

class CLocalCodeStore
{
public:
    // Reads the lists and joins them: composites, external, delisted. With the flag all composites are to be computed again.
    bool Reload(bool resetComputed);

    std::span<const LocalCodeEntry> GetJoinedList() const { return m_joined; }
    std::span<const CompositeCodeRecord> GetCompositeCodes() const { return m_composites; }
    std::span<const ExternCodeRecord> GetExternCodes() const { return m_externs; }
    std::span<const DelistedCodeRecord> GetDelistedCodes() const { return m_delisted; }

    // Changes are saved at once; false when that failed, or the list is full.
    bool AddExtern(const ExternCodeRecord& record);
    bool ReplaceExtern(const ExternCodeRecord& record, int index);
    bool RemoveExtern(int index);
    bool AddDelisted(const DelistedCodeRecord& record);
    bool ReplaceDelisted(const DelistedCodeRecord& record, int index);
    bool RemoveDelisted(int index);
    bool AddComposite(CompositeCodeRecord record, std::span<const CompositeMemberRecord> members);
    bool ReplaceComposite(CompositeCodeRecord record, int index, std::span<const CompositeMemberRecord> members);
    bool RemoveComposite(int index); // with its members; its day file stays
    std::vector<CompositeMemberRecord> LoadCompositeMembers(int index) const;

    // By the first six characters, among the others of the same kind.
    bool IsExternCodeUsed(std::string_view code, int exceptIndex = -1) const;
    bool IsCompositeCodeUsed(std::string_view code, int exceptIndex = -1) const;
    bool IsDelistedCodeUsed(std::string_view code, int exceptIndex = -1) const;
    const DelistedCodeRecord* FindDelisted(std::string_view code) const;

    // Day bars of external instruments, from their text files. An index outside the list imports all, without a message.
    bool ImportExtern(int index);

    // Day bars of composites, from those of their members.
    void ComputeCompositesIfNeeded();                        // for who reads their days
    void ComputeQuotesIfNeeded();                            // for lists: quotes make up for missing days, so the user isn't asked for them
    bool AreCompositesPutOff() const { return m_arePutOff; } // days are missing, and nobody is there to be asked
    bool ComputeAllComposites(bool needsAllDays = true);     // false when there is none or the user doesn't want to with the data there is
    bool ComputeComposite(int index);
    bool AreFollowed() const { return m_areFollowed && !m_isComputing; } // since the first complete computation
    void FollowMembers();                                                // with the quotes that have come since
    void InvalidateComposites();

private:
    bool SaveExternList();
    bool SaveCompositeList();
    bool SaveDelistedList();
    bool SaveCompositeMembers(std::span<const CompositeMemberRecord> members, const CompositeCodeRecord& record);

    std::vector<LocalCodeEntry> m_joined;
    std::vector<CompositeCodeRecord> m_composites;
    std::vector<ExternCodeRecord> m_externs;
    std::vector<DelistedCodeRecord> m_delisted;
    std::vector<std::shared_ptr<RunningComposite>> m_running; // since they were computed
    bool m_areComputed = false; // all composites have their current day files, or the user wants to do without
    bool m_areFollowed = false; // by their members: all are computed, and none was declined or called off
    bool m_arePutOff = false;
    bool m_isComputing = false;
    bool m_isCalledOff = false; // by the user
};

// Null until the local stores are made.
extern std::unique_ptr<CLocalCodeStore> g_localCodes;
