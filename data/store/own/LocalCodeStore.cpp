/*
 * Keeps the user's own instruments in three lists, composites, imported ones and delisted ones,
 * each in a file of plain records, with one more file of members for each composite. A change is
 * made in memory, the whole list is written, and all lists are then read back, which also rebuilds
 * the joined list. Positions and pointers into the lists therefore hold only until the next
 * change. Files that belong to a code, its bars and members, are deleted only after the list has
 * been saved.
 */
#include "data/store/own/LocalCodeStore.h"

#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LocalStores.h"
#include "platform/base/Base.h"
#include "platform/base/UserFiles.h"

#include <algorithm>

// Made by the function registered below when it first runs, and kept from then on.
std::unique_ptr<CLocalCodeStore> g_localCodes;

namespace
{

constexpr const char* CompositeFile = "lcidx.lii";
constexpr const char* ExternFile = "lcext.lei";
constexpr const char* DelistedFile = "lcpts.lpi";

std::string ListPath(std::string_view name) { return g_strUserPath + "lc\\" + std::string(name); }

std::string MemberPath(const CompositeCodeRecord& record)
{
    return files::SafePath(g_strUserPath + "lc\\", std::string(text::Field(record.code)) + ".cis");
}

// Takes the arrays by reference, so that their sizes are known. Records from disk or from a caller
// may fill a field to its last byte; that byte is given up for the end of the text, and a field of
// 8 keeps at most 7 characters.
template <size_t... Sizes>
void EndTexts(char (&... fields)[Sizes])
{
    ((fields[Sizes - 1] = 0), ...);
}
void EndTexts(ExternCodeRecord& record) { EndTexts(record.code, record.name, record.path); }
void EndTexts(CompositeCodeRecord& record) { EndTexts(record.code, record.name, record.author, record.description); }
void EndTexts(DelistedCodeRecord& record) { EndTexts(record.code, record.name, record.formerCode); }
void EndTexts(CompositeMemberRecord& record) { EndTexts(record.code); }

template <typename Record>
std::vector<Record> ReadRecords(const std::string& path, size_t maximum)
{
    // A file that can't be read counts as an empty list.
    std::vector<Record> records = userfiles::ReadRecords<Record>(path, maximum).value_or(std::vector<Record>());
    for (Record& record : records)
        EndTexts(record);
    return records;
}

template <typename Record>
bool WriteRecords(const std::string& path, std::span<const Record> records)
{
    // The folder must exist before the file is written. The bytes of the records are the file's
    // format, so a change to a record's layout makes the existing files unreadable.
    return !path.empty() && files::CreateFolder(g_strUserPath + "lc")
        && files::Replace(path, { reinterpret_cast<const char*>(records.data()), records.size_bytes() });
}

template <typename Record>
bool SaveList(const char* name, const std::vector<Record>& records)
{
    return WriteRecords(ListPath(name), std::span(records));
}

template <typename Record>
bool IsSameCode(const Record& record, std::string_view code)
{
    // Only the first six characters decide: "990001AB" and "990001" are the same code.
    return text::Field(record.code).substr(0, 6) == code.substr(0, 6);
}

template <typename Record>
bool IsCodeUsed(const std::vector<Record>& records, std::string_view code, int exceptIndex)
{
    // The excepted index is that of the record being edited, which would otherwise clash with
    // itself. A negative one excepts none.
    for (size_t i = 0; i < records.size(); ++i) {
        if (static_cast<int>(i) != exceptIndex && IsSameCode(records[i], code))
            return true;
    }
    return false;
}

template <typename Record>
bool Add(std::vector<Record>& records, const Record& record)
{
    // The same limit holds for reading, so a longer list would not come back whole from the disk.
    if (records.size() >= MostLocalCodes)
        return false;
    records.push_back(record);
    // Done on the stored copy, as the caller's record is constant.
    EndTexts(records.back());
    return true;
}

template <typename Record>
bool IsInside(const std::vector<Record>& records, int index)
{
    return index >= 0 && index < static_cast<int>(records.size());
}

template <typename Record>
bool Replace(std::vector<Record>& records, const Record& record, int index)
{
    if (!IsInside(records, index))
        return false;
    records[index] = record;
    EndTexts(records[index]);
    return true;
}

template <typename Record>
bool Remove(std::vector<Record>& records, int index)
{
    if (!IsInside(records, index))
        return false;
    records.erase(records.begin() + index);
    return true;
}

std::vector<LocalInstrument> ListForTable()
{
    std::vector<LocalInstrument> list;
    for (const LocalCodeEntry& entry : g_localCodes->GetJoinedList()) {
        // The entry's list position counts within its own kind, so it may be used on the delisted
        // list only for that kind. The others get an empty former code.
        const DelistedCodeRecord* delisted = entry.kind == DelistedKind ? &g_localCodes->GetDelistedCodes()[entry.listPosition] : nullptr;
        list.push_back({ entry.code, entry.name, delisted ? delisted->formerCode : "" });
    }
    return list;
}

// A login may come while composites are computed: the store stays and reads its lists anew.
const bool isRegistered = AddLocalStore(10, [] {
    if (!g_localCodes)
        g_localCodes = std::make_unique<CLocalCodeStore>();
    // The lists are read before the table gets the function, which needs the store to exist.
    g_localCodes->Reload(true);
    g_localInstruments = ListForTable;
});

} // namespace

bool CLocalCodeStore::Reload(bool resetComputed)
{
    m_externs = ReadRecords<ExternCodeRecord>(ListPath(ExternFile), MostLocalCodes);
    m_composites = ReadRecords<CompositeCodeRecord>(ListPath(CompositeFile), MostLocalCodes);
    m_delisted = ReadRecords<DelistedCodeRecord>(ListPath(DelistedFile), MostLocalCodes);
    // Only a login asks for this; after a save the computed composites stay.
    if (resetComputed)
        InvalidateComposites();

    m_joined.clear();
    // The size is taken before the entry is added and so is its own index. With two composites and
    // three imported instruments, the second imported one has joined position 3 and list position
    // 1.
    const auto join = [this](LocalCodeKind kind, const auto& records) {
        for (size_t i = 0; i < records.size(); ++i) {
            LocalCodeEntry& entry = m_joined.emplace_back(
                LocalCodeEntry { .kind = kind, .joinedPosition = static_cast<int>(m_joined.size()), .listPosition = static_cast<int>(i) });
            text::SetField(entry.code, text::Field(records[i].code));
            text::SetField(entry.name, text::Field(records[i].name));
        }
    };
    // The order of the kinds fixes the joined positions: a new composite moves all imported and
    // delisted entries by one.
    join(CompositeKind, m_composites);
    join(ExternKind, m_externs);
    join(DelistedKind, m_delisted);
    return true;
}

// What could not be saved is given up, so that the lists and the disk agree.
bool CLocalCodeStore::SaveExternList()
{
    const bool isSaved = SaveList(ExternFile, m_externs);
    // Reload stands first on purpose: with isSaved in front, a failed save would skip it and the
    // unsaved change would stay in memory.
    return Reload(false) && isSaved;
}

bool CLocalCodeStore::SaveCompositeList()
{
    const bool isSaved = SaveList(CompositeFile, m_composites);
    return Reload(false) && isSaved;
}

bool CLocalCodeStore::SaveDelistedList()
{
    const bool isSaved = SaveList(DelistedFile, m_delisted);
    return Reload(false) && isSaved;
}

// Those of another instrument that had the code before. New ones may never come: an import can fail.
template <typename Record>
static void ForgetBars(const Record& record)
{
    const std::string_view code = text::Field(record.code);
    // Bars of local instruments are filed under Shenzhen, whatever market a delisted one came
    // from.
    for (const std::string& path : { GetDayCacheName(Shenzhen, code), GetDayFileName(Shenzhen, code) }) {
        if (!path.empty())
            files::Delete(path);
    }
}

bool CLocalCodeStore::AddExtern(const ExternCodeRecord& record)
{
    // If the list is full nothing is written, and if saving fails the bars on disk stay.
    if (!Add(m_externs, record) || !SaveExternList())
        return false;
    ForgetBars(record);
    return true;
}

bool CLocalCodeStore::ReplaceExtern(const ExternCodeRecord& record, int index)
{
    // Copied, because Replace overwrites the record and the reload the whole list. For an index
    // outside the list a blank one serves until Replace refuses.
    const ExternCodeRecord before = IsInside(m_externs, index) ? m_externs[index] : ExternCodeRecord {};
    if (!Replace(m_externs, record, index) || !SaveExternList())
        return false;
    // With the same code, such as after a new name, the bars imported before are still right.
    if (!IsSameCode(before, text::Field(record.code)))
        ForgetBars(record);
    return true;
}

// The bars stay on disk here; AddExtern deletes them should the code be used again.
bool CLocalCodeStore::RemoveExtern(int index) { return Remove(m_externs, index) && SaveExternList(); }

static bool IsSameSecurity(const DelistedCodeRecord& a, const DelistedCodeRecord& b)
{
    // The bars are those of the former security, so another former market or code makes them wrong
    // even if the local code stays.
    return IsSameCode(a, text::Field(b.code)) && a.formerMarket == b.formerMarket && text::Field(a.formerCode) == text::Field(b.formerCode);
}

bool CLocalCodeStore::AddDelisted(const DelistedCodeRecord& record)
{
    if (!Add(m_delisted, record) || !SaveDelistedList())
        return false;
    ForgetBars(record);
    return true;
}

bool CLocalCodeStore::ReplaceDelisted(const DelistedCodeRecord& record, int index)
{
    const DelistedCodeRecord before = IsInside(m_delisted, index) ? m_delisted[index] : DelistedCodeRecord {};
    if (!Replace(m_delisted, record, index) || !SaveDelistedList())
        return false;
    if (!IsSameSecurity(before, record))
        ForgetBars(record);
    return true;
}

bool CLocalCodeStore::RemoveDelisted(int index) { return Remove(m_delisted, index) && SaveDelistedList(); }

bool CLocalCodeStore::AddComposite(CompositeCodeRecord record, std::span<const CompositeMemberRecord> members)
{
    // A count too large for 16 bits would wrap here, but SaveCompositeMembers refuses it, so the
    // wrong number never reaches the list.
    record.memberCount = static_cast<std::int16_t>(members.size());
    // Members are written first, so that no composite enters the list without them.
    const bool isAdded = SaveCompositeMembers(members, record) && Add(m_composites, record);
    // The list is saved and read anew even if nothing was added; both results must be true.
    if (!SaveCompositeList() || !isAdded)
        return false;
    ForgetBars(record);
    return true;
}

// If the code changes, the old code's file of members is deleted last: should saving fail, the old list still finds it.
bool CLocalCodeStore::ReplaceComposite(CompositeCodeRecord record, int index, std::span<const CompositeMemberRecord> members)
{
    // Checked before the members are written, since Replace would refuse a wrong index only after
    // that.
    if (!IsInside(m_composites, index))
        return false;
    const CompositeCodeRecord before = m_composites[index];
    record.memberCount = static_cast<std::int16_t>(members.size());
    if (!SaveCompositeMembers(members, record) || !Replace(m_composites, record, index) || !SaveCompositeList())
        return false;
    // With an unchanged code the new members have just been written to the same file, so it must
    // not be deleted.
    if (!IsSameCode(before, text::Field(record.code))) {
        files::Delete(MemberPath(before));
        ForgetBars(record);
    }
    return true;
}

bool CLocalCodeStore::RemoveComposite(int index)
{
    if (!IsInside(m_composites, index))
        return false;
    // Needed after the removal to find the file of members. That file goes last, so that a
    // composite that is still listed after a failed save keeps its members.
    const CompositeCodeRecord before = m_composites[index];
    if (!Remove(m_composites, index) || !SaveCompositeList())
        return false;
    files::Delete(MemberPath(before));
    return true;
}

bool CLocalCodeStore::SaveCompositeMembers(std::span<const CompositeMemberRecord> members, const CompositeCodeRecord& record)
{
    // The limit is that of the 16-bit count in the composite's record. A composite without members
    // is refused as well.
    return !members.empty() && members.size() <= INT16_MAX && WriteRecords(MemberPath(record), members);
}

std::vector<CompositeMemberRecord> CLocalCodeStore::LoadCompositeMembers(int index) const
{
    // The number of members comes from the file itself and not from the count in the record.
    return IsInside(m_composites, index) ? ReadRecords<CompositeMemberRecord>(MemberPath(m_composites[index]), INT16_MAX)
                                         : std::vector<CompositeMemberRecord>();
}

// This and the next two look through one kind each, so a code that must be unique among all local
// instruments has to be asked for in all three.
bool CLocalCodeStore::IsExternCodeUsed(std::string_view code, int exceptIndex) const { return IsCodeUsed(m_externs, code, exceptIndex); }
bool CLocalCodeStore::IsCompositeCodeUsed(std::string_view code, int exceptIndex) const
{
    return IsCodeUsed(m_composites, code, exceptIndex);
}
bool CLocalCodeStore::IsDelistedCodeUsed(std::string_view code, int exceptIndex) const { return IsCodeUsed(m_delisted, code, exceptIndex); }

const DelistedCodeRecord* CLocalCodeStore::FindDelisted(std::string_view code) const
{
    const auto found =
        std::find_if(m_delisted.begin(), m_delisted.end(), [&](const DelistedCodeRecord& record) { return IsSameCode(record, code); });
    // Points into the list, which each save or reload replaces: use it at once and don't keep it.
    return found == m_delisted.end() ? nullptr : &*found;
}
