/*
 * Walks the entries of a ZIP file through the directory at its end and unpacks one entry at a time
 * with zlib. Opening finds the end record, works out where the directory lies and reads the first
 * entry's header; from there the caller moves on or opens the current entry. An opened entry
 * carries its own position, sizes and checksum, so moving to another entry doesn't disturb its
 * reading. Data is read until fewer bytes come than asked for, and closing the entry then compares
 * the checksum. Damaged structure is raised as CZipError, not returned.
 */
#include "data/store/ZipReader.h"

#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <zlib.h>

#include <algorithm>
#include <ctime>

namespace
{

// Text and not a number like the other two marks, because FindEndRecord searches the file's tail
// for it.
constexpr std::string_view EndMark = "PK\x05\x06";
constexpr std::uint32_t DirectoryMark = 0x02014B50;
constexpr std::uint32_t LocalMark = 0x04034B50;
constexpr size_t EndRecordSize = 22;
constexpr size_t DirectoryHeaderSize = 46;
constexpr size_t LocalHeaderSize = 30;
// The record holds the comment's length in 16 bits, which bounds how far back the search must go.
constexpr std::int64_t LongestComment = 65'535;

constexpr std::uint16_t Stored = 0;
constexpr std::uint16_t Deflated = 8;
// Bit 3 of the flags: the packer learned checksum and sizes only after writing the data, so the
// local header may lack them.
constexpr std::uint16_t SizesFollowData = 1 << 3;

constexpr size_t InputSize = 16'384;

// The high half holds 7 bits of years since 1980, 4 of month and 5 of day; the low half holds the
// time in steps of two seconds. A high half of 0x5821 gives year 44, month 1, day 1: 1 January
// 2024, with tm_year 124 because that counts from 1900.
std::time_t TimeOfDos(std::uint32_t dosTime)
{
    if (dosTime >> 16 == 0)
        return 0;
    std::tm time {};
    time.tm_year = static_cast<int>(dosTime >> 25) + 80;
    time.tm_mon = static_cast<int>(dosTime >> 21 & 15) - 1;
    time.tm_mday = static_cast<int>(dosTime >> 16 & 31);
    time.tm_hour = static_cast<int>(dosTime >> 11 & 31);
    time.tm_min = static_cast<int>(dosTime >> 5 & 63);
    time.tm_sec = static_cast<int>(dosTime & 31) * 2;
    // Lets mktime find out whether daylight saving applied on that day.
    time.tm_isdst = -1;
    // A date that mktime can't represent yields -1 and so ends up as 0, the value for no date.
    return std::max<std::time_t>(std::mktime(&time), 0);
}

} // namespace

// The path is a view that need not end in a zero byte, hence the explicit length in the format.
CZipError::CZipError(int code, std::string_view path)
    : std::runtime_error(text::Format("%.*s: %d", static_cast<int>(path.size()), path.data(), code)), m_code(code)
{}

// Must stay at one address while in use: pending points into input, and zlib keeps a pointer to
// its stream. It therefore lives on the heap and only its owner changes hands.
struct CZipReader::ReadState
{
    z_stream stream {};
    bool inflating = false;
    char input[InputSize];
    std::string_view pending; // of the input, not yet used
    std::uint32_t crc = 0;
    std::uint32_t expectedCrc = 0;
    std::uint32_t compressedLeft = 0;
    std::uint32_t left = 0;
    std::int64_t dataAt = 0;

    ~ReadState()
    {
        // Only a stream that inflateInit2 has set up may be ended; stored entries never set the
        // flag.
        if (inflating)
            inflateEnd(&stream);
    }
};

CZipReader::CZipReader(std::string_view path) { Open(path); }

// Defined here because destroying m_open needs the complete ReadState, which the header only
// declares.
CZipReader::~CZipReader() = default;

void CZipReader::Open(std::string_view path)
{
    Close();
    // Set before the first step that can fail, since Raise puts the path into the error.
    m_path = path;
    if (!m_file.Open(path, CFile::modeRead))
        Raise(CZipError::FileError);

    const std::int64_t end = FindEndRecord();
    const std::string bytes = ReadAt(end, EndRecordSize);
    CByteReader reader(bytes);
    reader.Skip(EndMark.size());
    const auto disk = reader.Read<std::uint16_t>();
    const auto directoryDisk = reader.Read<std::uint16_t>();
    const auto entriesHere = reader.Read<std::uint16_t>();
    m_entryCount = reader.Read<std::uint16_t>();
    m_directorySize = reader.Read<std::uint32_t>();
    m_directoryOffset = reader.Read<std::uint32_t>();
    // Offsets in the archive count from its own start. With the end record at 10,500, a directory
    // offset of 9,000 and a size of 500, 1,000 foreign bytes stand in front, and each later
    // position is shifted by them.
    m_before = end - m_directoryOffset - m_directorySize;
    // Archives split over several disks and archives without entries are refused too.
    if (disk != 0 || directoryDisk != 0 || entriesHere != m_entryCount || m_entryCount == 0 || m_before < 0)
        Raise(CZipError::BadArchive);
    GoToFirstEntry();
}

void CZipReader::Close()
{
    m_open.reset();
    m_hasEntry = false;
    m_file.Close();
}

// Gives exactly the size asked for or raises, so callers can parse fixed-size records without
// checking the length again.
std::string CZipReader::ReadAt(std::int64_t position, size_t size)
{
    std::string bytes(size, '\0');
    if (m_file.Seek(position, CFile::begin) != position || m_file.Read(bytes.data(), size) != size)
        Raise(CZipError::BadArchive);
    return bytes;
}

// The last mark in the file: a comment of up to 65,535 bytes may follow the record.
std::int64_t CZipReader::FindEndRecord()
{
    const std::int64_t length = m_file.GetLength();
    const std::int64_t searched = std::min<std::int64_t>(length, LongestComment + static_cast<std::int64_t>(EndRecordSize));
    const std::string tail = ReadAt(length - searched, static_cast<size_t>(searched));
    // The search starts where a whole record still fits. In a file of 100,000 bytes without a
    // comment the tail is 65,557 bytes long and begins at 34,443; the mark at 65,535 in it gives
    // 99,978.
    const size_t found = tail.size() < EndRecordSize ? std::string::npos : tail.rfind(EndMark, tail.size() - EndRecordSize);
    if (found == std::string::npos)
        Raise(CZipError::BadArchive);
    return length - searched + static_cast<std::int64_t>(found);
}

void CZipReader::GoToFirstEntry()
{
    m_entry = 0;
    m_entryAt = 0;
    ReadEntryHeader();
}

bool CZipReader::GoToNextEntry()
{
    if (!m_hasEntry || m_entry + 1 >= m_entryCount)
        return false;
    // Directory headers follow each other without gaps, so the step comes from the current entry:
    // a name of 9 bytes with no extra field or comment moves on by 55. m_info must still be that
    // of the old entry here.
    m_entryAt += static_cast<std::uint32_t>(DirectoryHeaderSize + m_info.name.size() + m_info.extra.size() + m_info.comment.size());
    ++m_entry;
    ReadEntryHeader();
    return true;
}

void CZipReader::ReadEntryHeader()
{
    // Cleared first, so that a failure below leaves no half-read entry for GetEntryInfo to hand
    // out.
    m_hasEntry = false;
    // Added in 64 bits, because a sum in 32 bits could wrap and pass the test.
    if (m_entryAt + std::uint64_t(DirectoryHeaderSize) > m_directorySize)
        Raise(CZipError::BadArchive);

    const std::int64_t position = m_before + m_directoryOffset + m_entryAt;
    const std::string bytes = ReadAt(position, DirectoryHeaderSize);
    CByteReader reader(bytes);
    if (reader.Read<std::uint32_t>() != DirectoryMark)
        Raise(CZipError::BadArchive);
    m_info = {};
    m_info.versionMadeBy = reader.Read<std::uint16_t>();
    m_info.versionNeeded = reader.Read<std::uint16_t>();
    m_info.flags = reader.Read<std::uint16_t>();
    m_info.method = reader.Read<std::uint16_t>();
    m_info.dosTime = reader.Read<std::uint32_t>();
    m_info.crc = reader.Read<std::uint32_t>();
    m_info.compressedSize = reader.Read<std::uint32_t>();
    m_info.size = reader.Read<std::uint32_t>();
    const auto nameSize = reader.Read<std::uint16_t>();
    const auto extraSize = reader.Read<std::uint16_t>();
    const auto commentSize = reader.Read<std::uint16_t>();
    reader.Skip(2); // first disk
    m_info.internalAttributes = reader.Read<std::uint16_t>();
    m_info.externalAttributes = reader.Read<std::uint32_t>();
    m_info.headerOffset = reader.Read<std::uint32_t>();
    m_info.modified = TimeOfDos(m_info.dosTime);

    const std::string texts = ReadAt(position + static_cast<std::int64_t>(DirectoryHeaderSize), size_t(nameSize) + extraSize + commentSize);
    m_info.name = texts.substr(0, nameSize);
    m_info.extra = texts.substr(nameSize, extraSize);
    m_info.comment = texts.substr(size_t(nameSize) + extraSize);
    m_hasEntry = true;
}

// The reference is to the reader's own record, which the next move to an entry overwrites.
const ZipEntryInfo& CZipReader::GetEntryInfo() const
{
    if (!m_hasEntry)
        Raise(CZipError::NoEntry);
    return m_info;
}

void CZipReader::OpenEntry()
{
    const ZipEntryInfo& info = GetEntryInfo();
    m_open.reset();

    const std::int64_t headerAt = m_before + info.headerOffset;
    const std::string bytes = ReadAt(headerAt, LocalHeaderSize);
    CByteReader reader(bytes);
    const auto mark = reader.Read<std::uint32_t>();
    reader.Skip(2); // version needed
    const auto flags = reader.Read<std::uint16_t>();
    const auto method = reader.Read<std::uint16_t>();
    reader.Skip(4); // time
    const auto crc = reader.Read<std::uint32_t>();
    const auto compressedSize = reader.Read<std::uint32_t>();
    const auto size = reader.Read<std::uint32_t>();
    const auto nameSize = reader.Read<std::uint16_t>();
    const auto extraSize = reader.Read<std::uint16_t>();
    // The local header must repeat what the directory says, unless bit 3 excuses it. The
    // directory's values are used from here on in both cases.
    const bool sizesAgree = (flags & SizesFollowData) || (crc == info.crc && compressedSize == info.compressedSize && size == info.size);
    const bool methodFits = method == info.method && (method == Stored || method == Deflated);
    if (mark != LocalMark || !methodFits || !sizesAgree || nameSize != info.name.size())
        Raise(CZipError::BadArchive);

    auto state = std::make_unique<ReadState>();
    if (method == Deflated) {
        // Negative window bits tell zlib to expect bare deflate data, as ZIP stores it, without
        // zlib's header and trailer.
        if (const int code = inflateInit2(&state->stream, -MAX_WBITS); code != Z_OK)
            Raise(code);
        state->inflating = true;
    }
    state->expectedCrc = info.crc;
    state->compressedLeft = info.compressedSize;
    state->left = info.size;
    // Uses the local header's extra size, which may differ from the directory's. A header at 0
    // with a name of 9 and an extra field of 28 bytes puts the data at 67.
    state->dataAt = headerAt + static_cast<std::int64_t>(LocalHeaderSize) + nameSize + extraSize;
    m_open = std::move(state);
}

size_t CZipReader::ReadEntry(void* buffer, size_t length)
{
    if (!m_open)
        Raise(CZipError::NoEntry);
    ReadState& state = *m_open;
    auto* const start = static_cast<Bytef*>(buffer);
    // Never more than the entry's announced size, and nothing without a buffer.
    const size_t room = buffer ? std::min<size_t>(length, state.left) : 0;
    size_t done = 0;
    while (done < room) {
        // Refills only when the last piece is used up: 40,000 packed bytes arrive as 16,384,
        // 16,384 and 7,232.
        if (state.pending.empty() && state.compressedLeft > 0) {
            // Sought anew each time, since reading headers in between moves the file's position.
            m_file.Seek(state.dataAt, CFile::begin);
            const size_t read = m_file.Read(state.input, std::min<size_t>(state.compressedLeft, InputSize));
            state.pending = { state.input, read };
            state.dataAt += static_cast<std::int64_t>(read);
            state.compressedLeft = read ? state.compressedLeft - static_cast<std::uint32_t>(read) : 0; // the file is cut off
        }

        size_t taken = 0;
        int code = Z_OK;
        if (state.inflating) {
            z_stream& stream = state.stream;
            stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(state.pending.data()));
            stream.avail_in = static_cast<uInt>(state.pending.size());
            stream.next_out = start + done;
            stream.avail_out = static_cast<uInt>(room - done);
            code = inflate(&stream, Z_SYNC_FLUSH);
            taken = room - done - stream.avail_out;
            // What zlib did not consume stays pending for the next round or the next call.
            state.pending.remove_prefix(state.pending.size() - stream.avail_in);
        } else {
            taken = std::min(room - done, state.pending.size());
            std::copy_n(state.pending.data(), taken, start + done);
            state.pending.remove_prefix(taken);
        }

        state.crc = static_cast<std::uint32_t>(crc32(state.crc, start + done, static_cast<uInt>(taken)));
        state.left -= static_cast<std::uint32_t>(taken);
        done += taken;
        if (code == Z_STREAM_END)
            break;
        // Z_BUF_ERROR only says that no progress was possible; the next round brings more input,
        // or the test below ends the loop.
        if (code != Z_OK && code != Z_BUF_ERROR)
            Raise(code);
        // Tests the output as well, because zlib may still hold unpacked bytes after the last
        // input is gone.
        if (taken == 0 && state.pending.empty() && state.compressedLeft == 0)
            break;
    }
    return done;
}

void CZipReader::CloseEntry()
{
    // Taken out of the member first, so the entry is closed and zlib's memory freed even when the
    // checksum raises. An entry read only in part is not compared, as its checksum covers just
    // that part.
    const auto closing = std::move(m_open);
    if (closing && closing->left == 0 && closing->crc != closing->expectedCrc)
        Raise(CZipError::BadData);
}
