#pragma once

// Files as the program names them: GBK paths with backslashes, in any letter case.

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace files
{

// The file on this disk that a path means. Parts that exist are found whatever their case; the rest is taken as written.
std::filesystem::path NativePath(std::string_view path);
std::string FromNativePath(const std::filesystem::path& path);

// "folder\" + name, for names that come from outside: empty where the name holds separators, "..", a drive letter,
// control characters or nothing at all.
bool IsSafeName(std::string_view name);
std::string SafePath(std::string_view folder, std::string_view name);

struct Entry
{
    std::string name;
    std::uint64_t size = 0;
    std::time_t modified = 0;
    bool isFolder = false;
    bool isReadOnly = false;
};

std::optional<Entry> GetEntry(std::string_view path);
bool Exists(std::string_view path);
bool IsFolder(std::string_view path);
std::uint64_t GetSize(std::string_view path);

// "%sblocknew\*.blk", by name; '*' and '?' as usual, without regard to case, "*.*" finds all.
std::vector<Entry> Find(std::string_view pattern);

// A link that leads to something of another name. Who keeps a file or a folder elsewhere keeps its name; any other may have come with
// somebody's pack, and would lead what is written or deleted here anywhere.
bool IsForeignLink(const std::filesystem::path& path);

bool CreateFolder(std::string_view path); // with its parents; true when it is there afterwards
bool Delete(std::string_view path);
bool DeleteFolder(std::string_view path); // with all that it holds
bool Copy(std::string_view from, std::string_view to, bool overwrite = true);
bool Move(std::string_view from, std::string_view to); // false where the new name is taken
bool SetReadOnly(std::string_view path, bool readOnly);
bool SetModified(std::string_view path, std::time_t time);

// The whole file; nothing when it is missing, unreadable or longer than allowed.
std::optional<std::string> Read(std::string_view path, std::uint64_t maximum = 1ull << 31);

// Written beside, flushed and renamed: the old or the new file is there at any moment, whole.
bool Replace(std::string_view path, std::string_view bytes);

std::string LastErrorText(); // why the last call of this thread failed, in the user's language

// This user's own folder for keys and small values, with a backslash at the end. Made when it is missing.
std::string UserDataFolder();

// Counts what this process changed through these functions and CFile: a cheap sign that a look at the disk is due.
std::uint64_t ChangeCount();

} // namespace files

// An open file. In text mode "\n" is written as CR LF and CR LF read as "\n"; positions are those of the file.
class CFile
{
public:
    enum OpenFlags : unsigned {
        modeRead = 0,
        modeWrite = 1,
        modeReadWrite = 2,
        modeCreate = 0x1000,     // empties an existing file
        modeNoTruncate = 0x2000, // with modeCreate: keeps it
        typeText = 0x4000,
    };
    enum SeekPosition { begin, current, end };

    CFile() = default;
    CFile(std::string_view path, unsigned flags) { Open(path, flags); }
    ~CFile() { Close(); }
    CFile(CFile&& other) noexcept;
    CFile& operator=(CFile&& other) noexcept;

    bool Open(std::string_view path, unsigned flags);
    bool Close(); // false when something written did not reach the disk
    bool IsOpen() const { return m_descriptor >= 0; }

    size_t Read(void* buffer, size_t size); // bytes read; less at the end or on an error
    bool Write(const void* bytes, size_t size);
    bool Write(std::string_view bytes) { return Write(bytes.data(), bytes.size()); }

    // One line without its end; false at the end of the file.
    bool ReadString(std::string& line);

    std::int64_t Seek(std::int64_t offset, SeekPosition from); // the new position, -1 on failure
    std::int64_t SeekToEnd() { return Seek(0, end); }
    std::int64_t GetPosition();
    std::int64_t GetLength();
    bool SetLength(std::int64_t length);
    bool Flush();

    template <typename Record>
    bool ReadRecord(Record& record)
    {
        return Read(&record, sizeof record) == sizeof record;
    }
    template <typename Record>
    bool WriteRecord(const Record& record)
    {
        return Write(&record, sizeof record);
    }

private:
    bool FlushWrites();
    bool Fill(); // reads on at the position; false at the end or on an error
    size_t ReadPlain(char* buffer, size_t size);
    size_t ReadText(char* buffer, size_t size);

    int m_descriptor = -1;
    bool m_text = false;
    bool m_failed = false;
    std::int64_t m_position = 0;
    std::string m_pending; // written, not yet on the disk; ends at the position
    std::string m_buffer;  // a piece of the file, read ahead
    std::int64_t m_bufferStart = 0;
};
