#include "modules/utilkit/ZipWriter.h"

#include <zlib.h>

#include <initializer_list>

namespace
{

constexpr std::uint16_t VersionNeeded = 20;
constexpr std::uint16_t Deflated = 8;

std::string Deflate(std::string_view bytes)
{
    z_stream stream {};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

void Put(std::string& to, size_t bytes, size_t number)
{
    for (size_t byte = 0; byte < bytes; ++byte)
        to += static_cast<char>(number >> (8 * byte));
}

void PutShorts(std::string& to, std::initializer_list<size_t> numbers)
{
    for (const size_t number : numbers)
        Put(to, 2, number);
}

void PutLongs(std::string& to, std::initializer_list<size_t> numbers)
{
    for (const size_t number : numbers)
        Put(to, 4, number);
}

} // namespace

void CZipWriter::Add(std::string_view name, std::string_view bytes, bool deflate, std::uint32_t dosTime)
{
    const std::string packed = deflate ? Deflate(bytes) : std::string(bytes);
    const auto check = crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), static_cast<uInt>(bytes.size()));

    std::string common; // of both headers
    PutShorts(common, { VersionNeeded, 0, deflate ? Deflated : 0u });
    PutLongs(common, { dosTime, check, packed.size(), bytes.size() });
    PutShorts(common, { name.size(), 0 });

    PutLongs(m_directory, { 0x02014B50 });
    PutShorts(m_directory, { VersionNeeded });
    m_directory += common;
    PutShorts(m_directory, { 0, 0, 0 });
    PutLongs(m_directory, { 0, m_entries.size() });
    m_directory += name;

    PutLongs(m_entries, { 0x04034B50 });
    m_entries += common;
    m_entries += name;
    m_entries += packed;
    ++m_count;
}

std::string CZipWriter::Finish(std::string_view comment) const
{
    std::string archive = m_entries + m_directory;
    PutLongs(archive, { 0x06054B50 });
    PutShorts(archive, { 0, 0, m_count, m_count });
    PutLongs(archive, { m_directory.size(), m_entries.size() });
    PutShorts(archive, { comment.size() });
    return archive.append(comment);
}
