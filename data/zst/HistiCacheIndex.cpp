/*
 * Keeps days of ticks end to end in one file and finds them again through a ring of entries in
 * memory, so a lookup needs only an offset and a count.
 */
#include "data/zst/HistiCacheIndex.h"

#include "data/store/LocalStores.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"

#include <algorithm>

HistiCacheIndex g_histiCache;

namespace
{

std::string Path() { return g_strUserPath + "zst_cache\\histicache.htc"; }

const bool goesWithFolder = AddLocalStore(0, [] { g_histiCache.Clear(); });

} // namespace

void HistiCacheIndex::Append(const InstrumentId& instrument, int date, std::span<const TickRecord> ticks)
{
    CFile file;
    if (!OpenForChange(file, Path()))
        return;
    const std::int64_t offset = file.SeekToEnd();
    if (offset < 0 || !file.Write(ticks.data(), ticks.size_bytes()) || !file.Close())
        return;
    // Reached only when the write and the close succeeded, so no entry is made for a day that
    // failed. After slot 999 comes 0 again; replacing an entry doesn't shorten the file.
    m_entries[m_next] = { instrument, date, ticks.size(), offset };
    m_next = (m_next + 1) % m_entries.size();
}

std::optional<std::vector<TickRecord>> HistiCacheIndex::Read(const InstrumentId& instrument, int date) const
{
    const auto entry = std::ranges::find_if(m_entries, [&](const Entry& one) { return one.instrument == instrument && one.date == date; });
    if (entry == m_entries.end())
        return {};
    std::vector<TickRecord> ticks(entry->count);
    const size_t size = std::span(ticks).size_bytes();
    CFile file(Path(), CFile::modeRead);
    // A file that is gone or too short counts as a day not kept.
    if (!file.IsOpen() || file.Seek(entry->offset, CFile::begin) != entry->offset || file.Read(ticks.data(), size) != size)
        return {};
    return ticks;
}
