#pragma once

// A virtual screen for the programs that a bench starts. It doesn't reset between two of them, which would slow each start.

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

class CScreen
{
public:
    static constexpr int Width = 1920, Height = 1080; // as the program counts them, at every scale

    explicit CScreen(int scale)
    {
        int ends[2];
        if (pipe(ends) != 0)
            std::abort();
        const std::string size = std::to_string(Width * scale) + "x" + std::to_string(Height * scale) + "x24";
        const std::string toUs = std::to_string(ends[1]);
        const char* arguments[] = { "Xvfb", "-noreset", "-nolisten", "tcp", "-screen", "0", size.c_str(), "-displayfd", toUs.c_str(),
            nullptr };
        posix_spawn_file_actions_t quiet; // it complains of every display that is taken
        posix_spawn_file_actions_init(&quiet);
        posix_spawn_file_actions_addopen(&quiet, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
        if (posix_spawnp(&m_server, arguments[0], &quiet, nullptr, const_cast<char**>(arguments), environ) != 0)
            std::abort();
        posix_spawn_file_actions_destroy(&quiet);
        close(ends[1]);
        std::string display = ":";
        for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';)
            display += digit;
        close(ends[0]);
        setenv("DISPLAY", display.c_str(), 1);
        setenv("QT_QPA_PLATFORM", "xcb", 1);
        setenv("QT_SCALE_FACTOR", std::to_string(scale).c_str(), 1);
    }
    ~CScreen()
    {
        kill(m_server, SIGTERM);
        waitpid(m_server, nullptr, 0);
    }
    CScreen(const CScreen&) = delete;
    CScreen& operator=(const CScreen&) = delete;

private:
    pid_t m_server = 0;
};
