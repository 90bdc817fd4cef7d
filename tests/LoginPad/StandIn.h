#pragma once

// A program in the terminal's or another's place that runs until this object goes: a copy of "cat", which reads from a pipe.

#include "Patcher/common/Installation.h"
#include "platform/base/Files.h"

#include <fcntl.h>
#include <unistd.h>

class CStandIn
{
public:
    CStandIn()
    {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0)
            std::abort();
        dup2(ends[0], STDIN_FILENO);
        close(ends[0]);
        m_pipe = ends[1];
    }
    ~CStandIn() { close(m_pipe); }

    std::string InstallIn(const std::string& folder, const char* name = MainProgramFile) const
    {
        std::filesystem::copy_file("/bin/cat", files::NativePath(folder + name));
        return folder + name;
    }

private:
    int m_pipe;
};
