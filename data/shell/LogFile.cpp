#include "data/shell/LogFile.h"

#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <cstdarg>

CLogFile g_log;

namespace
{

constexpr long warningSize = 300L * 1024 * 1024;

} // namespace

bool CLogFile::Open(std::string_view folder, std::string_view name, bool byDay)
{
    Close();
    SYSTEMTIME now;
    GetLocalTime(&now);
    std::string path = std::string(folder) + std::string(name);
    if (byDay)
        path += text::Format("_%04d%02d%02d", now.wYear, now.wMonth, now.wDay);
    {
        std::lock_guard guard(m_lock);
        m_file = std::fopen(files::NativePath(path + ".log").c_str(), "abe");
        m_hasWarned = false;
    }
    Printf("---- opened ----");
    return IsOpen();
}

void CLogFile::Close()
{
    std::lock_guard guard(m_lock);
    if (!IsOpen())
        return;
    WriteLine("---- closed ----");
    std::fclose(m_file.exchange(nullptr));
}

void CLogFile::Printf(const char* format, ...)
{
    if (!IsOpen())
        return;
    va_list arguments;
    va_start(arguments, format);
    const std::string line = text::FormatV(format, arguments);
    va_end(arguments);
    std::lock_guard guard(m_lock);
    if (!IsOpen()) // closed meanwhile
        return;
    WriteLine(line);
    if (!m_hasWarned && std::ftell(m_file) > warningSize) {
        m_hasWarned = true;
        WriteLine("warning: this file is longer than 300 MB");
    }
}

void CLogFile::WriteLine(std::string_view line)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    const std::string stamp =
        text::Format("%04d-%02d-%02d %02d:%02d:%02d ", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute, now.wSecond);
    std::fwrite(stamp.data(), 1, stamp.size(), m_file);
    std::fwrite(line.data(), 1, line.size(), m_file);
    std::fwrite("\r\n", 1, 2, m_file);
    std::fflush(m_file);
}
