/*
 * Keeps dated records by instrument in one paged file for each of two markets, and merges batches
 * from a host into them. A call on CExdayStore picks the market's package, takes its lock, opens
 * the file if need be, finds the slot by code number and reads or writes through it. Header and
 * directory are held in memory as well as on disk, so a change has to reach both. MergeBatch notes
 * the last complete day before it starts and raises it only when everything is written;
 * GetLastDate never goes beyond that note where there is one.
 */
#include "data/store/history/ExdayStore.h"

#include "data/records/ExdayFile.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>
#include <unordered_map>
#include <vector>

using namespace exday;

namespace
{

// Rounds up: no records need no page, and one more than a full page needs a second.
constexpr int PagesFor(size_t records) { return static_cast<int>((records + RecordsPerPage - 1) / RecordsPerPage); }

// Both lists are in date order; of two records of a day the added one stays.
std::vector<ExdayRecord> MergeByDate(const std::vector<ExdayRecord>& stored, const std::vector<ExdayRecord>& added)
{
    std::vector<ExdayRecord> merged;
    merged.reserve(stored.size() + added.size());
    auto next = stored.begin();
    // One pass over both lists: stored days 1, 3, 5 and added days 3, 4 give 1, 3, 4, 5, with the
    // 3 from the added list.
    for (const ExdayRecord& record : added) {
        while (next != stored.end() && next->flow.date < record.flow.date)
            merged.push_back(*next++);
        while (next != stored.end() && next->flow.date == record.flow.date)
            ++next;
        merged.push_back(record);
    }
    merged.insert(merged.end(), next, stored.end());
    return merged;
}

// The batch by instrument, each list in date order with one record a day. Of a host's records only those count that
// belong to the day that was asked for.
std::map<int, std::vector<ExdayRecord>> GroupByCode(std::span<const ExdayBatch> days)
{
    std::map<int, std::vector<ExdayRecord>> groups;
    for (const ExdayBatch& day : days) {
        // A rest that is shorter than a record is ignored. The bytes are copied out because they
        // needn't be aligned for the struct.
        for (size_t at = 0; at + sizeof(ExdayRecord) <= day.records.size(); at += sizeof(ExdayRecord)) {
            ExdayRecord record;
            std::memcpy(&record, day.records.data() + at, sizeof record);
            if (record.flow.date == day.date && record.code >= 0 && record.code <= 999999)
                groups[record.code].push_back(record);
        }
    }
    for (auto& [code, records] : groups) {
        // The sort must be stable: records of the same day keep the order in which they came, and
        // the loop below relies on that to keep the last.
        std::stable_sort(records.begin(), records.end(), [](const auto& a, const auto& b) { return a.flow.date < b.flow.date; });
        size_t kept = 0;
        for (const ExdayRecord& record : records) {
            // Stepping back lets the later record overwrite the earlier: of days 5, 5, 7 the
            // second 5 and the 7 stay. Writing never overtakes reading, so it works in place.
            if (kept && records[kept - 1].flow.date == record.flow.date)
                --kept;
            records[kept++] = record;
        }
        records.resize(kept);
    }
    return groups;
}

} // namespace

// The file of one market. Page 0 is the header, then a directory page for each instrument, then pages of records.
class CExdayPackage
{
public:
    explicit CExdayPackage(std::string path) : m_path(std::move(path)) {}

    bool Open();
    int FindSlot(int codeNumber) const;
    int SlotCount() const { return m_header.usedSlots; }
    int CodeNumber(int slot) const { return m_directory[slot].codeNumber; }
    // An unknown slot counts as empty, so the -1 of FindSlot can be passed on to this and to Read
    // without a check.
    int CountRecords(int slot) const { return IsSlot(slot) ? m_directory[slot].recordCount : 0; }
    int Read(std::span<ExdayRecord> output, int slot, int skip);
    bool Append(int slot, std::span<const ExdayRecord> records, bool replaceLast);
    bool Write(int slot, std::span<const ExdayRecord> records);
    bool AddSlot(int codeNumber, std::span<const ExdayRecord> records);
    bool Flush() { return !m_file.IsOpen() || m_file.Flush(); }
    std::string GetNote() const { return m_path + ".all"; } // the last day that all instruments have

    // The methods here don't take it. The caller holds it from Open to the last use, for reading
    // too, because each page access moves the shared file position.
    std::mutex lock;

private:
    bool ReadPackage();
    bool CreatePackage();
    bool EmptyDamagedSlots();
    bool IsSlot(int slot) const { return slot >= 0 && slot < m_header.usedSlots; }
    bool ReadPage(int page, void* bytes);
    bool WritePage(int page, const void* bytes);
    bool WriteFrom(DirectoryPage& entry, int first, std::span<const ExdayRecord> records);

    std::string m_path;
    CFile m_file;
    // Its pageCount is also the number of the next page to hand out.
    HeaderPage m_header {};
    // Slot n stands in page n + 1, behind the header.
    std::vector<DirectoryPage> m_directory; // of the used slots
    std::unordered_map<int, int> m_slots;   // by code number
};

bool CExdayPackage::Open()
{
    if (m_file.IsOpen())
        return true;
    if (!OpenForChange(m_file, m_path))
        return false;
    // A file that can't be read as a package is emptied and begun anew. If that fails too, it is
    // closed, so that the next call tries again instead of taking it for open.
    if (!ReadPackage() && !CreatePackage()) {
        m_file.Close();
        return false;
    }
    m_slots.clear();
    for (int slot = 0; slot < m_header.usedSlots; ++slot)
        m_slots.emplace(m_directory[slot].codeNumber, slot);
    return true;
}

bool CExdayPackage::ReadPackage()
{
    const std::int64_t pageCount = m_file.GetLength() / PageSize;
    // Fewer pages than this means that the header and the directory area aren't all there.
    if (pageCount < FirstDataPage || pageCount > INT32_MAX || !ReadPage(0, &m_header))
        return false;
    if (m_header.capacity != SlotCapacity || m_header.usedSlots < 0 || m_header.usedSlots > SlotCapacity)
        return false;

    m_directory.resize(m_header.usedSlots);
    const size_t size = m_directory.size() * PageSize;
    if (m_file.Seek(PageSize, CFile::begin) != PageSize || m_file.Read(m_directory.data(), size) != size)
        return false;

    // A write that was broken off leaves pages that nobody owns, or slots whose pages are gone. The rest stays good.
    m_header.pageCount = static_cast<std::int32_t>(pageCount);
    return EmptyDamagedSlots();
}

// The numbers of a directory page come from the disk: counts that don't agree, pages outside the file and pages that
// another slot owns are damage.
bool CExdayPackage::EmptyDamagedSlots()
{
    std::vector<bool> isOwned(m_header.pageCount);
    // Passing a page also claims it. Where two slots name the same page, the lower slot keeps it
    // and the other one is emptied.
    const auto take = [&](int page) {
        if (page < FirstDataPage || page >= m_header.pageCount || isOwned[page])
            return false;
        // Assigning to an element of vector<bool> yields a proxy object; the comma makes the
        // result a plain bool like that of the other return.
        return isOwned[page] = true, true;
    };
    for (int slot = 0; slot < m_header.usedSlots; ++slot) {
        DirectoryPage& entry = m_directory[slot];
        // The range of pageCount is tested before the pages are walked, or a damaged count would
        // lead past the end of the array.
        if (entry.recordCount >= 0 && entry.pageCount >= 0 && entry.pageCount <= PagesPerSlot
            && entry.pageCount == PagesFor(entry.recordCount) && std::all_of(entry.pages, entry.pages + entry.pageCount, take))
            continue;
        // The code number stays, so the instrument keeps its slot and the next merge that has
        // records for it fills it again.
        entry.recordCount = entry.pageCount = 0;
        if (!WritePage(slot + 1, &entry))
            return false;
    }
    return true;
}

bool CExdayPackage::CreatePackage()
{
    m_header = { .usedSlots = 0, .capacity = SlotCapacity, .pageCount = FirstDataPage };
    m_directory.clear();
    // Cutting to nothing first drops the old content; then the file grows to hold the header and
    // the whole directory area, so the first data page comes behind them.
    return m_file.SetLength(0) && m_file.SetLength(std::int64_t { FirstDataPage } * PageSize) && WritePage(0, &m_header) && m_file.Flush();
}

int CExdayPackage::FindSlot(int codeNumber) const
{
    const auto found = m_slots.find(codeNumber);
    return found == m_slots.end() ? -1 : found->second;
}

int CExdayPackage::Read(std::span<ExdayRecord> output, int slot, int skip)
{
    // This is zero or less when skip reaches past the last record, and the loop then doesn't run.
    const int wanted = std::min<int>(output.size(), CountRecords(slot) - std::max(skip, 0));
    int done = 0;
    DataPage page;
    for (int at = std::max(skip, 0); done < wanted;) {
        if (!ReadPage(m_directory[slot].pages[at / RecordsPerPage], &page))
            return done;
        // If a page held 10 records, skipping 8 and wanting 5 would take 2 from the first page and
        // 3 from the start of the next.
        const int count = std::min(RecordsPerPage - at % RecordsPerPage, wanted - done);
        std::copy_n(page.records + at % RecordsPerPage, count, output.begin() + done);
        at += count;
        done += count;
    }
    return done;
}

bool CExdayPackage::Append(int slot, std::span<const ExdayRecord> records, bool replaceLast)
{
    if (!IsSlot(slot))
        return false;
    // Work goes on in a copy: if writing the records fails, the directory in memory still
    // describes the old list.
    DirectoryPage entry = m_directory[slot];
    // With 12 records, replaceLast starts writing at number 11, over the last one; otherwise at
    // 12, behind it. The caller sees to it that the dates go on from there.
    const int first = std::max(0, entry.recordCount - (replaceLast ? 1 : 0));
    if (!WriteFrom(entry, first, records))
        return false;
    m_directory[slot] = entry;
    return WritePage(slot + 1, &entry);
}

bool CExdayPackage::Write(int slot, std::span<const ExdayRecord> records)
{
    if (!IsSlot(slot))
        return false;
    DirectoryPage entry = m_directory[slot];
    if (!WriteFrom(entry, 0, records))
        return false;
    m_directory[slot] = entry;
    return WritePage(slot + 1, &entry);
}

bool CExdayPackage::AddSlot(int codeNumber, std::span<const ExdayRecord> records)
{
    if (m_header.usedSlots >= SlotCapacity)
        return true; // it goes without; the instruments that the package knows are still kept up to date
    DirectoryPage entry {};
    text::SetField(entry.code, text::Format("%06d", codeNumber));
    entry.codeNumber = codeNumber;
    // The order matters: records, then the directory page, and the header with the higher slot
    // count last. If it breaks off before that, ReadPackage doesn't look at the new slot and the
    // others are untouched.
    if (!WriteFrom(entry, 0, records) || !WritePage(m_header.usedSlots + 1, &entry))
        return false;

    m_directory.push_back(entry);
    m_slots.emplace(codeNumber, m_header.usedSlots);
    ++m_header.usedSlots;
    return WritePage(0, &m_header);
}

// The records from number "first" on become these; pages are taken over or added at the end of the file.
bool CExdayPackage::WriteFrom(DirectoryPage& entry, int first, std::span<const ExdayRecord> records)
{
    const size_t total = first + records.size();
    // Tested before anything is changed or written.
    if (PagesFor(total) > PagesPerSlot)
        return false;

    const int oldPageCount = m_header.pageCount;
    // Pages that the entry has are used again. If it has 2, needs 4 and the header counts 500, it
    // gets pages 500 and 501, and the header then counts 502.
    for (entry.pageCount = std::min(entry.pageCount, PagesFor(total)); entry.pageCount < PagesFor(total); ++entry.pageCount)
        entry.pages[entry.pageCount] = m_header.pageCount++;

    for (size_t done = 0; done < records.size();) {
        const size_t at = first + done;
        const int number = entry.pages[at / RecordsPerPage];
        DataPage page {};
        // Only the first page can begin in the middle, and its earlier records must survive. Later
        // pages start from zeros, since the new records run to the end of the list.
        if (at % RecordsPerPage && !ReadPage(number, &page))
            return false;
        const size_t count = std::min(RecordsPerPage - at % RecordsPerPage, records.size() - done);
        std::copy_n(records.begin() + done, count, page.records + at % RecordsPerPage);
        if (!WritePage(number, &page))
            return false;
        done += count;
    }
    entry.recordCount = static_cast<int>(total);
    // The header is written only when pages were added. The directory page is left to the caller,
    // whose entry now has the new counts.
    return m_header.pageCount == oldPageCount || WritePage(0, &m_header);
}

bool CExdayPackage::ReadPage(int page, void* bytes)
{
    // Multiplied in 64 bits, because page numbers may go up to INT32_MAX.
    const std::int64_t at = std::int64_t { page } * PageSize;
    return m_file.Seek(at, CFile::begin) == at && m_file.Read(bytes, PageSize) == PageSize;
}

bool CExdayPackage::WritePage(int page, const void* bytes)
{
    const std::int64_t at = std::int64_t { page } * PageSize;
    return m_file.Seek(at, CFile::begin) == at && m_file.Write(bytes, PageSize);
}

CExdayStore::CExdayStore(std::string_view historyFolder)
{
    // The index is the market number. Only paths are made here; each file is opened by the first
    // call that needs it.
    for (size_t market = 0; market < m_packages.size(); ++market) {
        const char* prefix = market ? "sh" : "sz";
        m_packages[market] =
            std::make_unique<CExdayPackage>(std::string(historyFolder) + text::Format("%s\\eday\\%sexday.pkg", prefix, prefix));
    }
}

// It stands behind the package class because unique_ptr can delete only a complete type.
CExdayStore::~CExdayStore() = default;

bool CExdayStore::Open()
{
    bool all = true;
    for (auto& package : m_packages) {
        std::lock_guard guard(package->lock);
        // Unlike &&, this opens the second package even when the first has failed.
        all &= package->Open();
    }
    return all;
}

CExdayPackage* CExdayStore::GetPackage(int market)
{
    return market >= 0 && market < static_cast<int>(m_packages.size()) ? m_packages[market].get() : nullptr;
}

int CExdayStore::CountRecords(int market, std::string_view code, int skip)
{
    CExdayPackage* package = GetPackage(market);
    if (!package)
        return 0;
    std::lock_guard guard(package->lock);
    return package->Open() ? std::max(0, package->CountRecords(package->FindSlot(text::ToInt(code))) - std::max(skip, 0)) : 0;
}

int CExdayStore::ReadRecords(std::span<ExdayRecord> output, int market, std::string_view code, int skip)
{
    CExdayPackage* package = GetPackage(market);
    if (!package)
        return 0;
    std::lock_guard guard(package->lock);
    return package->Open() ? package->Read(output, package->FindSlot(text::ToInt(code)), skip) : 0;
}

int CExdayStore::GetLastDate(int market)
{
    CExdayPackage* package = GetPackage(market);
    if (!package)
        return 0;
    std::lock_guard guard(package->lock);
    int last = 0;
    for (int slot = 0; package->Open() && slot < package->SlotCount(); ++slot) {
        ExdayRecord newest {};
        // An empty slot passes -1, which Read takes as 0; no record is wanted then and the slot is
        // passed over.
        if (package->Read({ &newest, 1 }, slot, package->CountRecords(slot) - 1) == 1)
            last = std::max<int>(last, newest.flow.date);
    }
    const auto note = files::Read(package->GetNote(), 8);
    // If a merge broke off, some slots may have day 8 while the note still tells day 5: the answer
    // is 5, so the days after it are fetched again.
    return note ? std::min(text::ToInt(*note), last) : last;
}

bool CExdayStore::MergeBatch(int market, std::span<const ExdayBatch> days, const std::function<void()>& pump)
{
    CExdayPackage* package = GetPackage(market);
    if (!package)
        return false;

    // Whoever ends the program on the way leaves instruments without these days: the note still tells the last one before them.
    const int last = GetLastDate(market), reached = days.empty() ? last : std::max(last, days.back().date);
    if (!files::Replace(package->GetNote(), std::to_string(last)))
        return false;

    bool all = true;
    int handled = 0;
    for (const auto& [code, added] : GroupByCode(days)) {
        if (pump && handled++ % 10 == 0)
            pump(); // without the lock: windows may read

        // Held for one instrument at a time, so that readers get their turn between two of them.
        std::lock_guard guard(package->lock);
        if (!package->Open())
            return false;
        const int slot = package->FindSlot(code);
        if (slot < 0) {
            all &= package->AddSlot(code, added);
            continue;
        }
        ExdayRecord newest {};
        const int count = package->CountRecords(slot);
        const bool hasNewest = count && package->Read({ &newest, 1 }, slot, count - 1) == 1;
        // Usually the new days follow the stored ones and the old pages needn't be rewritten. If
        // the newest stored day is 8, added days 8 and 9 replace the last record and append one;
        // added days 7 and 9 need the full merge below.
        if (hasNewest && newest.flow.date <= added.front().flow.date) {
            all &= package->Append(slot, added, newest.flow.date == added.front().flow.date);
            continue;
        }
        std::vector<ExdayRecord> stored(count);
        stored.resize(package->Read(stored, slot, 0));
        all &= package->Write(slot, MergeByDate(stored, added));
    }
    std::lock_guard guard(package->lock);
    // The note is raised last, after the flush. If any instrument failed, it keeps the old day.
    return package->Flush() && all && files::Replace(package->GetNote(), std::to_string(reached));
}
