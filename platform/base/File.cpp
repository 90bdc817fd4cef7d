/*
 * Reads and writes an open file with pread and pwrite at m_position, so the descriptor's own
 * offset plays no part. Write gathers bytes in m_pending, and reading, seeking, measuring and
 * closing first push them out through FlushWrites. Reads go through Fill, which loads m_buffer at
 * the position; Write and SetLength drop that buffer because its bytes may be outdated. A failed
 * flush stays noted in m_failed until Close reports it.
 */
#include "platform/base/Files.h"
#include "platform/base/FilesInside.h"
#include "platform/base/FolderNames.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstring>

namespace
{

constexpr size_t LargestBuffer = 64 * 1024;
constexpr size_t FirstBuffer = 4 * 1024; // after a jump: often a single record is wanted

} // namespace

CFile::CFile(CFile&& other) noexcept { *this = std::move(other); }

CFile& CFile::operator=(CFile&& other) noexcept
{
    if (this == &other)
        return *this;
    // Writes out what this object still holds before the other's m_pending takes its place.
    Close();
    m_descriptor = std::exchange(other.m_descriptor, -1);
    m_text = other.m_text;
    m_failed = std::exchange(other.m_failed, false);
    m_position = other.m_position;
    // exchange leaves the source surely empty, which a moved-from std::string need not be.
    m_pending = std::exchange(other.m_pending, {});
    m_buffer = std::exchange(other.m_buffer, {});
    m_bufferStart = other.m_bufferStart;
    return *this;
}

bool CFile::Open(std::string_view path, unsigned flags)
{
    Close();
    const auto native = files::NativePath(path);
    const bool create = flags & modeCreate;
    const bool write = create || flags & (modeWrite | modeReadWrite);
    // Checked before open, since O_TRUNC would empty the file there, and a privileged process may
    // open a file that has no write bits.
    if (write && files::IsWriteProtected(native))
        return files::Fail(EACCES);

    struct stat state
    {};
    // Has to be asked before open makes the file. Without modeCreate nothing can be made, so the
    // file counts as existing.
    const bool existed = !create || stat(native.c_str(), &state) == 0;
    const int making = !create ? 0 : flags & modeNoTruncate ? O_CREAT : O_CREAT | O_TRUNC;
    m_descriptor = write ? open(native.c_str(), O_RDWR | making | O_CLOEXEC, 0666) : files::OpenToRead(native);
    if (m_descriptor < 0)
        return files::Fail();

    if (!existed)
        foldernames::Added(native.native());
    if (create)
        files::Changed();
    m_text = flags & typeText;
    m_failed = false;
    m_position = 0;
    m_buffer.clear();
    return true;
}

bool CFile::Close()
{
    if (!IsOpen())
        return true;
    FlushWrites();
    // The descriptor is given up even when close fails, so it is not closed twice. Fail returns
    // false, hence m_failed becomes true.
    if (close(std::exchange(m_descriptor, -1)) != 0)
        m_failed = !files::Fail();
    m_pending.clear();
    m_buffer.clear();
    return !std::exchange(m_failed, false);
}

size_t CFile::Read(void* buffer, size_t size)
{
    if (!IsOpen() || !FlushWrites())
        return 0;
    return m_text ? ReadText(static_cast<char*>(buffer), size) : ReadPlain(static_cast<char*>(buffer), size);
}

bool CFile::Fill()
{
    const std::int64_t bufferEnd = m_bufferStart + static_cast<std::int64_t>(m_buffer.size());
    // An empty buffer makes this range empty, so an old m_bufferStart does no harm.
    if (m_position >= m_bufferStart && m_position < bufferEnd)
        return true;

    // Reading on from the buffer's end takes a large step, anything else a small one: from the
    // start of a long file, 4096 bytes at 0, then 65536 at 4096.
    const bool readsOn = m_position == bufferEnd && !m_buffer.empty();
    m_buffer.resize(readsOn ? LargestBuffer : FirstBuffer);
    const ssize_t size = pread(m_descriptor, m_buffer.data(), m_buffer.size(), m_position);
    if (size < 0)
        files::Fail();
    m_buffer.resize(size > 0 ? static_cast<size_t>(size) : 0);
    m_bufferStart = m_position;
    return size > 0;
}

size_t CFile::ReadPlain(char* buffer, size_t size)
{
    size_t done = 0;
    while (done < size) {
        // A large rest that is not buffered goes straight to the caller's memory. With bytes 0 to
        // 4095 buffered, position 96 and 70000 wanted, 4000 come from the buffer and the other
        // 66000 are asked for here.
        if (size - done >= LargestBuffer
            && (m_position < m_bufferStart || m_position >= m_bufferStart + static_cast<std::int64_t>(m_buffer.size()))) {
            const ssize_t read = pread(m_descriptor, buffer + done, size - done, m_position);
            if (read < 0)
                files::Fail();
            if (read <= 0)
                break;
            done += static_cast<size_t>(read);
            m_position += read;
            continue;
        }
        if (!Fill())
            break;
        const auto from = static_cast<size_t>(m_position - m_bufferStart);
        const size_t taken = std::min(size - done, m_buffer.size() - from);
        std::memcpy(buffer + done, m_buffer.data() + from, taken);
        done += taken;
        m_position += static_cast<std::int64_t>(taken);
    }
    return done;
}

size_t CFile::ReadText(char* buffer, size_t size)
{
    size_t done = 0;
    while (done < size && Fill()) {
        const char byte = m_buffer[static_cast<size_t>(m_position - m_bufferStart)];
        ++m_position;
        // CR is dropped only when LF follows, which the next round then stores; a lone CR stays.
        // Fill is asked again because the pair may lie across two buffers.
        if (byte == '\r' && Fill() && m_buffer[static_cast<size_t>(m_position - m_bufferStart)] == '\n')
            continue;
        buffer[done++] = byte;
    }
    return done;
}

bool CFile::Write(const void* bytes, size_t size)
{
    if (!IsOpen())
        return files::Fail(EBADF);
    m_buffer.clear();
    const size_t before = m_pending.size();
    const std::string_view written(static_cast<const char*>(bytes), size);
    if (m_text)
        for (size_t from = 0; from < size;) {
            const size_t end = written.find('\n', from);
            m_pending.append(written.substr(from, end - from));
            if (end == std::string_view::npos)
                break;
            m_pending.append("\r\n");
            from = end + 1;
        }
    else
        m_pending.append(written);
    // Added CRs count too: "a\nb" in text mode moves the position by 4.
    m_position += static_cast<std::int64_t>(m_pending.size() - before);
    // True may just mean that the bytes are waiting; a later Flush or Close tells of a failure.
    return m_pending.size() < LargestBuffer || FlushWrites();
}

bool CFile::ReadString(std::string& line)
{
    line.clear();
    if (!IsOpen() || !FlushWrites() || !Fill())
        return false;
    do {
        const std::string_view there = std::string_view(m_buffer).substr(static_cast<size_t>(m_position - m_bufferStart));
        const size_t end = there.find('\n');
        line.append(there.substr(0, end));
        m_position += static_cast<std::int64_t>(end == std::string_view::npos ? there.size() : end + 1);
        if (end != std::string_view::npos)
            break;
    } while (Fill());
    // Done after the loop, since CR may end one buffer and LF begin the next. It happens in either
    // mode.
    if (line.ends_with('\r'))
        line.pop_back();
    return true;
}

std::int64_t CFile::Seek(std::int64_t offset, SeekPosition from)
{
    // The place of m_pending follows from m_position alone, so it must be written before the
    // position moves.
    if (!IsOpen() || !FlushWrites())
        return -1;
    const std::int64_t base = from == begin ? 0 : from == current ? m_position : GetLength();
    if (base < 0 || base + offset < 0) {
        files::Fail(EINVAL);
        return -1;
    }
    return m_position = base + offset;
}

std::int64_t CFile::GetPosition() { return IsOpen() ? m_position : -1; }

std::int64_t CFile::GetLength()
{
    struct stat state
    {};
    if (!IsOpen() || !FlushWrites() || fstat(m_descriptor, &state) != 0)
        return -1;
    return state.st_size;
}

bool CFile::SetLength(std::int64_t length)
{
    if (!IsOpen() || !FlushWrites())
        return false;
    m_buffer.clear();
    if (ftruncate(m_descriptor, length) != 0)
        return files::Fail();
    // Cutting the file pulls the position back to the new end; lengthening leaves it where it was.
    m_position = std::min(m_position, length);
    return files::Changed();
}

bool CFile::Flush() { return IsOpen() && FlushWrites() && !m_failed; }

bool CFile::FlushWrites()
{
    if (m_pending.empty())
        return true;
    // Taken out first: bytes that fail are not tried again, and m_failed remembers the loss. With
    // position 100 and 30 bytes pending, they go to offset 70.
    const std::string pending = std::exchange(m_pending, {});
    if (!files::WriteAll(m_descriptor, pending, m_position - static_cast<std::int64_t>(pending.size()))) {
        m_failed = true;
        return false;
    }
    return files::Changed();
}
