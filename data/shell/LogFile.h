#pragma once

// The program's log: a line with its time for each event. Passwords and accounts never stand in it.

#include <atomic>
#include <cstdio>
#include <mutex>
#include <string>
#include <string_view>

class CLogFile
{
public:
    ~CLogFile() { Close(); }

    bool Open(std::string_view folder, std::string_view name, bool byDay = false); // one file a day, or one for all
    void Close();
    bool IsOpen() const { return m_file != nullptr; }

    // Nothing while the file is closed. From any thread.
    [[gnu::format(printf, 2, 3)]] void Printf(const char* format, ...);

private:
    void WriteLine(std::string_view text);

    std::mutex m_lock;
    std::atomic<std::FILE*> m_file = nullptr; // changed under the lock
    bool m_hasWarned = false;
};
extern CLogFile g_log;
