#pragma once

// The terminal of this installation and this user. Those of others are none of the launcher's business.

#include "platform/base/Processes.h"

class CMainProgram
{
public:
    enum class State { Running, Ended, NeverRan };

    explicit CMainProgram(std::string path) : m_path(std::move(path)) {}

    bool Start();
    State Watch(); // it may start itself again, so it has ended only when two looks in a row miss it
    void Terminate();

private:
    std::string m_path;
    std::vector<ProcessEntry> m_processes; // asking these is far cheaper than walking through all
    bool m_wasSeen = false;
    bool m_wasMissed = false;
};
