#include "LoginPad/MainProgram.h"

#include "platform/base/Programs.h"

#include <algorithm>
#include <utility>

bool CMainProgram::Start() { return StartProgram(m_path); }

CMainProgram::State CMainProgram::Watch()
{
    if (std::ranges::none_of(m_processes, IsProcessRunning))
        m_processes = ListOwnProcesses(m_path);
    const bool isMissed = m_processes.empty();
    m_wasSeen |= !isMissed;
    if (!std::exchange(m_wasMissed, isMissed) || !isMissed)
        return State::Running;
    return m_wasSeen ? State::Ended : State::NeverRan;
}

void CMainProgram::Terminate()
{
    for (const ProcessEntry& process : ListOwnProcesses(m_path))
        TerminateProcess(process);
}
