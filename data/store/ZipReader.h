#pragma once

// Reads a ZIP archive from a file: its entries in order, each in pieces of any size.

#include "platform/base/Files.h"

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct ZipEntryInfo
{
    std::uint16_t versionMadeBy = 0;
    std::uint16_t versionNeeded = 0;
    std::uint16_t flags = 0;
    std::uint16_t method = 0;
    std::uint32_t dosTime = 0; // date in the high half
    std::uint32_t crc = 0;
    std::uint32_t compressedSize = 0;
    std::uint32_t size = 0;
    std::uint16_t internalAttributes = 0;
    std::uint32_t externalAttributes = 0;
    std::uint32_t headerOffset = 0;
    std::time_t modified = 0; // 0 where the archive holds no date
    std::string name;         // as stored: GBK, or UTF-8 where bit 11 of the flags is set
    std::string extra;
    std::string comment;
};

// What every operation below raises when it can't go on.
class CZipError : public std::runtime_error
{
public:
    enum Code {
        FileError = -1, // the archive cannot be opened
        NoEntry = -102,
        BadArchive = -103,
        BadData = -105, // other bytes than were packed
    };

    CZipError(int code, std::string_view path); // also with the codes of zlib
    int GetCode() const { return m_code; }

private:
    int m_code;
};

class CZipReader
{
public:
    explicit CZipReader(std::string_view path);
    ~CZipReader();

    void Open(std::string_view path); // and goes to the first entry
    void Close();

    void GoToFirstEntry();
    bool GoToNextEntry(); // false behind the last
    const ZipEntryInfo& GetEntryInfo() const;

    void OpenEntry();
    size_t ReadEntry(void* buffer, size_t length); // how many bytes were read: fewer than asked for at the end of the entry
    void CloseEntry();                             // raises BadData when all was read and differs from what was packed

private:
    struct ReadState;

    [[noreturn]] void Raise(int code) const { throw CZipError(code, m_path); }
    std::int64_t FindEndRecord();
    void ReadEntryHeader();
    std::string ReadAt(std::int64_t position, size_t size);

    std::string m_path;
    CFile m_file;
    std::int64_t m_before = 0; // bytes that stand before the archive in its file
    std::uint16_t m_entryCount = 0;
    std::uint32_t m_directoryOffset = 0;
    std::uint32_t m_directorySize = 0;
    std::uint16_t m_entry = 0;
    std::uint32_t m_entryAt = 0; // its header, counted from the directory's start
    bool m_hasEntry = false;
    ZipEntryInfo m_info;
    std::unique_ptr<ReadState> m_open;
};

// Unpacks everything into the folder. False as soon as something is wrong: an archive that names places outside of the
// folder unpacks nothing, a file that can't be unpacked whole stays as it was. The flag tells whether "newhost.lst" was
// among the entries.
bool ExtractZipToFolder(std::string_view archive, std::string_view folder, bool* hasHostList = nullptr);

// The files that ExtractZipToFolder puts into the folder. Empty for an archive that can't be read.
struct ExtractedFile
{
    std::string path;
    std::uint64_t size = 0;
};
std::vector<ExtractedFile> ListExtractedFiles(std::string_view path, std::string_view folder);
