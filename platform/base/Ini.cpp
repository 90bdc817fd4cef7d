/*
 * Serves settings from parsed copies of their files kept in memory, and writes edits back. A call
 * takes the guard, gets the file's entry from the cache, and either copies something out of its
 * document or hands it a change to run. The entry first compares the disk with what it saw at its
 * last read; where that differs, it loads the file again and lays the overlay and the unwritten
 * changes over it, in that order. An edit is written at once unless a batch is open, into the file
 * itself or, failing that, into the overlay.
 */
#include "platform/base/Ini.h"

#include "platform/base/Files.h"
#include "platform/base/FilesInside.h"
#include "platform/base/IniDocument.h"
#include "platform/base/IniOverlay.h"
#include "platform/base/Replacement.h"
#include "platform/base/Text.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <functional>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <utility>

namespace ini
{

namespace
{

constexpr std::uint64_t LargestFile = 16 << 20;
constexpr std::uint64_t LineWeight = 32;      // in memory a line takes far more than its bytes
constexpr std::int64_t DiskTick = 20'000'000; // ns: two changes within one tick of the disk's clock look like one

// A file of 10 bytes with two line ends weighs 10 + 2 * 32 = 74. One of nothing but line ends
// weighs 33 for each, so it reaches the limit at about 508,000 lines, with far fewer bytes than
// the limit.
std::uint64_t Weigh(std::string_view bytes)
{
    return bytes.size() + LineWeight * static_cast<std::uint64_t>(std::ranges::count(bytes, '\n'));
}

// Null also for a file whose bytes alone would fit but whose lines make it too heavy.
std::optional<std::string> ReadSettings(std::string_view file)
{
    auto bytes = files::Read(file, LargestFile);
    return bytes && Weigh(*bytes) <= LargestFile ? std::move(bytes) : std::nullopt;
}

std::int64_t Nanoseconds(const timespec& time) { return time.tv_sec * 1'000'000'000ll + time.tv_nsec; }

std::int64_t Now(clockid_t clock)
{
    timespec now {};
    clock_gettime(clock, &now);
    return Nanoseconds(now);
}

// What a file on the disk looked like when it was read.
class CLook
{
public:
    CLook() = default;
    explicit CLook(std::string_view file)
        : m_native(files::NativePath(file).native()), m_there(!m_native.empty() && stat(m_native.c_str(), &m_state) == 0)
    {}

    bool IsThere() const { return m_there; }
    // A time stamp ahead of the clock gives a negative age and so counts as young too.
    bool IsYoung() const { return m_there && Now(CLOCK_REALTIME) - Nanoseconds(m_state.st_mtim) < DiskTick; }
    bool IsStillTrue() const
    {
        struct stat now
        {};
        // A file that is missing now is no news if it was missing then. An empty path, as in a
        // default look, counts as missing both times.
        if (m_native.empty() || stat(m_native.c_str(), &now) != 0)
            return !m_there;
        // The inode tells a file that was put in place of the old one, even with equal size and
        // times. The change time tells an edit after which somebody set the modification time
        // back.
        return m_there && now.st_ino == m_state.st_ino && now.st_size == m_state.st_size
            && Nanoseconds(now.st_mtim) == Nanoseconds(m_state.st_mtim) && Nanoseconds(now.st_ctim) == Nanoseconds(m_state.st_ctim);
    }

private:
    // The order of these three matters: the path must exist before stat reads it, and the state
    // must be zeroed before the initializer of m_there lets stat fill it.
    std::string m_native;
    struct stat m_state
    {};
    bool m_there = false;
};

// One file in memory.
class CCachedFile
{
public:
    explicit CCachedFile(std::string_view file) : m_file(file) {}

    const CDocument& Read()
    {
        Refresh();
        return m_document;
    }

    // Applies a change and writes the file, or lets an open batch do so. False when the file stays as it was.
    template <typename Change>
    bool Edit(Change change)
    {
        // Whether the change alters anything is decided on the current content, so a stale
        // document would give the wrong answer below.
        Refresh();
        if (m_state == Unreadable)
            return false;
        // Nothing to change is a success, and no write takes place.
        if (!change(m_document))
            return true;
        // The change is kept because each Load starts from a new document and runs it again. It
        // must therefore own its strings and work on whatever content it finds.
        m_pending.emplace_back(change);
        return m_batches > 0 || Write();
    }

    void BeginBatch() { ++m_batches; }
    bool HasBatch() const { return m_batches > 0; }
    std::uint64_t GetWeight() const { return m_weight; }

    // Only the outermost batch writes, and only if a change is waiting; otherwise there is nothing
    // that could fail.
    bool EndBatch() { return --m_batches > 0 || m_pending.empty() || Write(); }

private:
    // Unknown makes the next Refresh load. Missing counts as an empty document that may be edited,
    // while Unreadable refuses edits, so that a file whose content could not be taken in is not
    // replaced by an almost empty one.
    enum State { Unknown, Missing, Present, Unreadable };

    // Hundreds of keys are read in a row: after some looks at the disk without news, one in a tick of the clock will do,
    // unless this process wrote something.
    void Refresh()
    {
        constexpr int looksPerTick = 16;
        // The coarse clock stands still for some milliseconds at a time, so equal values mean the
        // same tick.
        const std::int64_t tick = Now(CLOCK_MONOTONIC_COARSE);
        const std::uint64_t changes = files::ChangeCount();
        if (tick != m_tick || changes != m_changes)
            m_looks = 0;
        else if (m_looks >= looksPerTick)
            return;
        m_tick = tick;
        m_changes = changes;

        // A young file is loaded again even if its look still fits, because a second change within
        // the same disk tick could have left the same times. Once it is old enough at a load,
        // comparing looks will do.
        if (m_state == Present && !m_young && m_seen.IsStillTrue() && m_overlaySeen.IsStillTrue()) {
            ++m_looks;
            return;
        }
        const State before = m_state;
        Load();
        // A file that stays missing counts as a look without news, so asking for many keys of it
        // doesn't end in a load for each.
        m_looks = before == Missing && m_state == Missing ? m_looks + 1 : 0;
    }

    void Load()
    {
        const std::string overlay = OverlayOf(m_file);
        // The looks are taken before the bytes are read. If somebody changes the file in between,
        // the look is already outdated and the next comparison finds it; the other way round, old
        // bytes would pass for new ones.
        m_seen = CLook(m_file);
        m_overlaySeen = CLook(overlay);
        m_young = m_seen.IsYoung() || m_overlaySeen.IsYoung();
        const auto bytes = m_seen.IsThere() ? ReadSettings(m_file) : std::nullopt;
        m_state = bytes ? Present : m_seen.IsThere() ? Unreadable : Missing;
        m_weight = bytes ? Weigh(*bytes) : 0;
        m_document = CDocument(bytes ? *bytes : std::string());
        // The overlay comes before the waiting changes, so that the newest edit of a key wins.
        if (m_overlaySeen.IsThere())
            Apply(CDocument(ReadSettings(overlay).value_or("")), m_document);
        for (const auto& change : m_pending)
            change(m_document);
    }

    // Other programs change the same files: the changes are made anew in what is there once nobody else writes.
    bool Write()
    {
        CReplacement replacement(m_file);
        const bool mayWrite = replacement.Open();
        Load();
        // Load has just put the changes into the document. They are dropped whatever the outcome,
        // so a failed write is not tried again by a later edit.
        m_pending.clear();
        m_looks = 0;
        if (std::exchange(m_state, Unknown) == Unreadable) // the next reader takes what is there, also after a failure
            return false;

        const std::string overlay = OverlayOf(m_file), bytes = m_document.Bytes();
        if (Weigh(bytes) > LargestFile) // nobody could read it any more
            return files::Fail(EFBIG);
        // The document includes the overlay's changes, so the overlay has no use once the file is
        // finished. Deleting it any earlier would lose the user's settings if the write failed.
        if (mayWrite && replacement.Write(bytes) && replacement.Finish())
            return overlay.empty() || !files::Exists(overlay) || files::Delete(overlay);
        return !overlay.empty() && WriteOverlay(overlay);
    }

    bool WriteOverlay(const std::string& overlay) const
    {
        // The overlay is worked out afresh against the file itself, not added to. A key that is
        // back at the file's own value thus drops out of it.
        const CDocument original(ReadSettings(m_file).value_or(""));
        files::CreateFolder(overlay.substr(0, text::FindLast(overlay, '\\')));
        return files::Replace(overlay, Difference(original, m_document).Bytes());
    }

    std::string m_file;
    State m_state = Unknown;
    CDocument m_document;
    std::uint64_t m_weight = 0; // of the file that it was made of
    CLook m_seen;
    CLook m_overlaySeen;
    bool m_young = false;
    std::int64_t m_tick = 0;
    std::uint64_t m_changes = 0;
    int m_looks = 0;
    int m_batches = 0;
    std::vector<std::function<bool(CDocument&)>> m_pending; // changes that the file doesn't hold yet
};

// The open files by the names that callers use for them.
class CFileCache
{
public:
    CCachedFile& Get(std::string_view file)
    {
        const auto found = m_files.find(file);
        // The reference holds until Forget removes the entry, so it is used only while the guard
        // is held. Names are compared exactly: a batch gathers only edits that name the file in
        // the same spelling.
        if (found != m_files.end())
            return found->second;
        std::uint64_t weight = 0;
        for (const auto& [name, known] : m_files)
            weight += known.GetWeight();
        // There is no order of age here. When there are too many files or they weigh too much
        // together, all those without a batch go and are read again on demand.
        if (m_files.size() >= MostFiles || weight > LargestFile)
            Forget();
        return m_files.try_emplace(std::string(file), file).first->second;
    }

    void Forget()
    {
        // An entry with an open batch holds the count and the changes that Commit will look for.
        std::erase_if(m_files, [](const auto& entry) { return !entry.second.HasBatch(); });
    }

private:
    static constexpr size_t MostFiles = 500;

    struct Hash
    {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    std::unordered_map<std::string, CCachedFile, Hash, std::equal_to<>> m_files;
};

// Covers the cache, the documents in it and the overlay folders. It is not recursive, so nothing
// called under it may take it again.
std::mutex guard;

CFileCache& Cache()
{
    static auto* cache = new CFileCache; // outlives whatever is saved at the very end
    return *cache;
}

struct OverlayFolders
{
    std::string folder;
    std::string own;
};

OverlayFolders& Overlay()
{
    static auto* overlay = new OverlayFolders;
    return *overlay;
}

// Names that would turn into something else when read again.
bool IsSectionName(std::string_view name)
{
    // The length is given because the zero byte would otherwise end the set. A name "a\nb" would
    // come back as two lines.
    return !text::Trim(name).empty() && text::FindAnyOf(name, std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

bool IsKeyName(std::string_view name)
{
    // A leading semicolon would make the line a comment, and a leading bracket could make it a
    // section. The key "a=b" with the value "c" would be read back as key "a" with value "b=c".
    const std::string_view trimmed = text::Trim(name);
    return IsSectionName(name) && !trimmed.starts_with(';') && !trimmed.starts_with('[') && trimmed.find('=') == std::string_view::npos;
}

std::string_view OrEmpty(const char* text) { return text ? text : ""; }

} // namespace

void SetOverlayFolder(std::string_view folder, std::string_view ownFolder)
{
    const std::lock_guard lock(guard);
    Overlay() = { std::string(folder), std::string(ownFolder) };
    // The documents in memory were put together with the former overlays.
    Cache().Forget();
}

// In small letters, so that all spellings of a file have one overlay.
std::string OverlayOf(std::string_view file)
{
    // Takes no lock, since Load and Write call it with the guard held. The folder is compared as a
    // plain prefix and the rest joined on as it is: with "C:\App\" and "D:\Me\", the file
    // "c:\app\Skins\A.ini" gives "D:\Me\skins\a.ini".
    const auto& [folder, own] = Overlay();
    if (folder.empty() || file.size() <= folder.size() || !text::EqualNoCase(file.substr(0, folder.size()), folder))
        return {};
    return own + text::Lower(file.substr(folder.size()));
}

std::string GetText(std::string_view file, std::string_view section, std::string_view key, std::string_view missing)
{
    const std::lock_guard lock(guard);
    const std::string_view value = Cache().Get(file).Read().Value(section, key);
    // Null data means no such key; a key with an empty value gives the empty text, not the missing
    // one.
    return std::string(value.data() ? value : missing);
}

int GetInt(std::string_view file, std::string_view section, std::string_view key, int missing)
{
    const std::lock_guard lock(guard);
    const std::string_view value = Cache().Get(file).Read().Value(section, key);
    // Unlike in GetText, an empty value counts as missing here.
    return value.empty() ? missing : text::ToInt(value);
}

bool Has(std::string_view file, std::string_view section, std::string_view key)
{
    const std::lock_guard lock(guard);
    return Cache().Get(file).Read().Value(section, key).data() != nullptr;
}

bool SetText(std::string_view file, std::string_view section, std::string_view key, std::string_view value)
{
    if (!IsSectionName(section) || !IsKeyName(key))
        return false;
    const std::lock_guard lock(guard);
    // The strings are copied into the change because it may wait in a batch long after the
    // caller's views are gone.
    return Cache().Get(file).Edit([section = std::string(section), key = std::string(key), value = std::string(value)](
                                      CDocument& document) { return document.Set(section, key, value); });
}

bool SetInt(std::string_view file, std::string_view section, std::string_view key, int value)
{
    return SetText(file, section, key, std::to_string(value));
}

bool DeleteKey(std::string_view file, std::string_view section, std::string_view key)
{
    const std::lock_guard lock(guard);
    // The names need no check: one that cannot stand in a file matches nothing, and deleting
    // nothing succeeds.
    return Cache().Get(file).Edit(
        [section = std::string(section), key = std::string(key)](CDocument& document) { return document.Delete(section, key); });
}

bool DeleteSection(std::string_view file, std::string_view section)
{
    const std::lock_guard lock(guard);
    return Cache().Get(file).Edit([section = std::string(section)](CDocument& document) { return document.DeleteSection(section); });
}

std::vector<std::string> Sections(std::string_view file)
{
    const std::lock_guard lock(guard);
    return Cache().Get(file).Read().SectionNames();
}

std::vector<Entry> Entries(std::string_view file, std::string_view section)
{
    const std::lock_guard lock(guard);
    return Cache().Get(file).Read().Entries(section);
}

CBatch::CBatch(std::string_view file) : m_file(file)
{
    const std::lock_guard lock(guard);
    Cache().Get(m_file).BeginBatch();
}

CBatch::~CBatch() { Commit(); }

bool CBatch::Commit()
{
    // Ends the batch only once. The destructor after an explicit Commit, or a second Commit, just
    // gets the first result.
    if (!std::exchange(m_open, false))
        return m_written;
    const std::lock_guard lock(guard);
    return m_written = Cache().Get(m_file).EndBatch();
}

} // namespace ini

size_t GetPrivateProfileString(const char* section, const char* key, const char* missing, char* buffer, size_t size, const char* file)
{
    if (!buffer || size == 0)
        return 0;
    // A null key becomes an empty one, which no line can have, so the answer is the missing text.
    const std::string value = ini::GetText(ini::OrEmpty(file), ini::OrEmpty(section), ini::OrEmpty(key), ini::OrEmpty(missing));
    text::SetField(buffer, size, value);
    return std::strlen(buffer);
}

int GetPrivateProfileInt(const char* section, const char* key, int missing, const char* file)
{
    return ini::GetInt(ini::OrEmpty(file), ini::OrEmpty(section), ini::OrEmpty(key), missing);
}

bool WritePrivateProfileString(const char* section, const char* key, const char* value, const char* file)
{
    if (!section || !file)
        return false;
    if (!key)
        return ini::DeleteSection(file, section);
    return value ? ini::SetText(file, section, key, value) : ini::DeleteKey(file, section, key);
}
