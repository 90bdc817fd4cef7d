/*
 * Keeps a dBase table as two strings, the header with its column descriptions and the rows of
 * fixed width, so a field is found by arithmetic and changed in place. Bytes from a file and those
 * made by Create both pass through Parse, which sets up all members or leaves the table empty.
 * Fields are read and written through FieldAt, which checks row and column; a new row has to be
 * appended before it can be set. Bytes joins both strings again under a renewed header, and Save
 * puts the result in place of the file.
 */
#include "modules/xbasetable/XbaseTable.h"

#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr std::uint64_t LargestFile = 256 << 20;
constexpr char HeaderEnd = '\r';
constexpr char FileEnd = '\x1A';
constexpr char Deleted = '*';

#pragma pack(push, 1)
// Packed to match the file byte for byte, so it is copied in and out whole. Its numbers are taken
// as they lie, which fits the format on a little-endian machine.
struct Header
{
    std::uint8_t version;
    std::uint8_t year; // since 1900
    std::uint8_t month;
    std::uint8_t day;
    std::uint32_t rows;
    std::uint16_t headerSize;
    std::uint16_t rowSize;
    char reserved[20];
};

struct Description
{
    char name[11];
    char type;
    std::uint32_t address;
    std::uint8_t size;
    std::uint8_t decimals;
    char reserved[14];
};
#pragma pack(pop)
static_assert(sizeof(Header) == 32 && sizeof(Description) == 32);

constexpr int Version = 3; // the low bits: 0x03 plain, 0x83 with a file of long texts

} // namespace

// A file that can't be read becomes an empty string, which Parse refuses, so the table is empty
// then too.
bool CXbaseTable::Open(std::string_view path) { return Parse(files::Read(path, LargestFile).value_or(std::string())); }

bool CXbaseTable::IsWhole(std::string_view path)
{
    struct [[gnu::packed]]
    {
        char versionAndDate[4];
        std::uint32_t rowCount;
        std::uint16_t headerSize;
        std::uint16_t rowSize;
    } head;
    CFile file(path, CFile::modeRead);
    // Reads only the first 12 bytes and compares lengths. The product needs 64 bits: 3,000,000
    // rows of 2,000 bytes make 6,000,000,000. The end mark isn't counted, so a file without it
    // still passes.
    return file.IsOpen() && file.ReadRecord(head) && head.rowSize > 0
        && file.GetLength() >= head.headerSize + std::int64_t { head.rowCount } * head.rowSize;
}

bool CXbaseTable::Parse(std::string bytes)
{
    *this = {};
    CByteReader reader(bytes);
    const auto header = reader.Read<Header>();
    // A row needs its mark and at least one byte of data, hence 2. The header must lie within the
    // bytes, as the loop below and the copy into m_header rely on it.
    if (!reader.Ok() || (header.version & 7) != Version || header.headerSize > bytes.size() || header.headerSize < sizeof header
        || header.rowSize < 2)
        return false;

    std::vector<Column> columns;
    size_t at = 1; // behind the mark of deleted rows
    // The descriptions end at the mark or where no further 32 bytes fit. The length is tested
    // first, so there is a byte to look at.
    while (reader.Position() + sizeof(Description) <= header.headerSize && reader.Rest()[0] != HeaderEnd) {
        const auto description = reader.Read<Description>();
        // A column that would reach beyond the row ends the list, and those before it stay usable.
        // With rows of 11 bytes, a first column of 10 fits (1 + 10), but another of 1 doesn't.
        if (at + description.size > header.rowSize)
            break;
        columns.push_back({ std::string(text::Trim(text::Field(description.name))), description.type, description.size,
            description.decimals, static_cast<std::uint16_t>(at) });
        at += description.size;
    }
    if (columns.empty())
        return false;

    reader.SeekTo(header.headerSize);
    const size_t rows = reader.ClipCount(header.rows, header.rowSize);
    // The header has to be copied before the bytes are cut down to the rows below.
    m_header.assign(bytes, 0, header.headerSize);
    m_columns = std::move(columns);
    m_rowSize = header.rowSize;
    // Drops what follows the last row, such as the end mark. RowCount divides the length,
    // AppendRow adds right at the end and Bytes writes its own mark.
    bytes.resize(reader.Position() + rows * m_rowSize);
    m_rows = std::move(bytes.erase(0, header.headerSize)); // as many pages of memory as one file, not two
    return true;
}

// Builds the bytes of a file without rows and has Parse read them, so offsets are counted in one
// place; the caller's "at" is ignored. Columns of 8 and 10 bytes give rows of 1 + 8 + 10 = 19 and
// a header of 32 + 2 * 32 + 1 = 97.
bool CXbaseTable::Create(const std::vector<Column>& columns)
{
    *this = {};
    Header header {};
    header.version = Version;
    std::string descriptions;
    size_t rowSize = 1;
    for (const Column& column : columns) {
        Description description {};
        text::SetField(description.name, text::Upper(column.name));
        description.type = column.type;
        description.size = column.size;
        description.decimals = column.decimals;
        descriptions.append(reinterpret_cast<const char*>(&description), sizeof description);
        rowSize += column.size;
    }
    const size_t headerSize = sizeof header + descriptions.size() + 1;
    // Both sizes are stored in 16 bits, and the casts below would silently cut larger ones.
    if (rowSize > UINT16_MAX || headerSize > UINT16_MAX)
        return false;
    header.headerSize = static_cast<std::uint16_t>(headerSize);
    header.rowSize = static_cast<std::uint16_t>(rowSize);
    return Parse(std::string(reinterpret_cast<const char*>(&header), sizeof header) + descriptions + HeaderEnd);
}

int CXbaseTable::FindColumn(std::string_view name) const
{
    for (size_t column = 0; column < m_columns.size(); ++column)
        if (text::EqualNoCase(m_columns[column].name, name))
            return static_cast<int>(column);
    return -1;
}

// The pointer leads into m_rows and holds only until the rows change, as AppendRow may move them.
// With rows of 19 bytes, row 2 and a column at 9 give 2 * 19 + 9 = 47.
char* CXbaseTable::FieldAt(int row, int column)
{
    if (row < 0 || row >= RowCount() || column < 0 || column >= static_cast<int>(m_columns.size()))
        return nullptr;
    return m_rows.data() + static_cast<size_t>(row) * m_rowSize + m_columns[static_cast<size_t>(column)].at;
}

bool CXbaseTable::IsDeleted(int row) const
{
    // A deleted row keeps its place and number and can still be read, so callers that want to
    // leave it out must ask here.
    return row >= 0 && row < RowCount() && m_rows[static_cast<size_t>(row) * m_rowSize] == Deleted;
}

std::string_view CXbaseTable::GetField(int row, int column) const
{
    // FieldAt changes nothing itself, so the cast only lets reading share its checks. The view
    // returned points into m_rows.
    const char* field = const_cast<CXbaseTable*>(this)->FieldAt(row, column);
    return field ? text::Field(field, m_columns[static_cast<size_t>(column)].size) : std::string_view();
}

std::string_view CXbaseTable::GetText(int row, int column) const { return text::Trim(GetField(row, column)); }

bool CXbaseTable::SetText(int row, int column, std::string_view text)
{
    char* field = FieldAt(row, column);
    if (!field)
        return false;
    const Column& shape = m_columns[static_cast<size_t>(column)];
    const bool isNumber = shape.type == 'N' || shape.type == 'F';
    // Too long a number is written anew with fewer decimals instead of being cut. SetNumber comes
    // back here only with text that fits, so the two don't call each other endlessly.
    if (isNumber && text.size() > shape.size)
        return SetNumber(row, column, text::ToDouble(text));

    const std::string_view kept = text::Cut(text, shape.size);
    // Blanks first, so that nothing of a longer old value remains. Numbers stand at the right:
    // "12.5" in 8 bytes starts at 8 - 4 = 4.
    std::fill_n(field, shape.size, ' ');
    std::copy(kept.begin(), kept.end(), field + (isNumber ? shape.size - kept.size() : 0));
    return true;
}

bool CXbaseTable::SetNumber(int row, int column, double number)
{
    if (!FieldAt(row, column) || !std::isfinite(number))
        return false;
    const Column& shape = m_columns[static_cast<size_t>(column)];
    // For 123.456 in 5 bytes with 2 decimals, "123.46" is too long and "123.5" is taken. If even
    // the whole number is too long, the field stays as it was.
    for (int decimals = shape.decimals; decimals >= 0; --decimals)
        if (const std::string written = text::Format("%.*f", decimals, number); written.size() <= shape.size)
            return SetText(row, column, written);
    return false;
}

int CXbaseTable::AppendRow()
{
    if (m_rowSize == 0)
        return -1;
    // The blank in the first byte also marks the row as not deleted.
    m_rows.append(m_rowSize, ' ');
    return RowCount() - 1;
}

std::string CXbaseTable::Bytes() const
{
    if (m_header.empty())
        return {};
    std::string bytes = m_header;
    const int today = clocks::Today();
    Header header;
    // Only the date and the row count change, and only in the copy; version, sizes and
    // descriptions go out as they were read. The year counts from 1900, so 2024 is stored as 124.
    std::copy_n(bytes.data(), sizeof header, reinterpret_cast<char*>(&header));
    header.year = static_cast<std::uint8_t>(today / 10000 - 1900);
    header.month = static_cast<std::uint8_t>(today / 100 % 100);
    header.day = static_cast<std::uint8_t>(today % 100);
    header.rows = static_cast<std::uint32_t>(RowCount());
    std::copy_n(reinterpret_cast<const char*>(&header), sizeof header, bytes.data());
    return bytes + m_rows + FileEnd;
}

// An empty table is refused before the file is touched, so a failed Open followed by Save doesn't
// wipe a file.
bool CXbaseTable::Save(std::string_view path) const { return !m_header.empty() && files::Replace(path, Bytes()); }
