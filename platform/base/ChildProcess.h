#pragma once

// A program that works for this one: it reads requests from its input and writes a line for each. It ends with the object.

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CChildProcess
{
public:
    CChildProcess() = default;
    ~CChildProcess() { Stop(); }
    CChildProcess(const CChildProcess&) = delete;
    CChildProcess& operator=(const CChildProcess&) = delete;

    // Not through a shell. The arguments are native; the first is looked for where the system keeps its programs.
    bool Start(std::vector<std::string> arguments);
    void Stop();
    bool IsRunning() const { return m_process > 0; }

    // The answer without its line end. Nothing when the program ends first or the time is up; it is stopped then.
    std::optional<std::string> Ask(std::string_view request, std::chrono::milliseconds patience);

private:
    int m_process = 0;
    int m_socket = -1;
};
