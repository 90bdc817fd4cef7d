#pragma once

// While it lives no file of this process takes another byte.

#include <csignal>
#include <sys/resource.h>

class CFullDisk
{
public:
    CFullDisk()
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit none { 0, m_before.rlim_max };
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~CFullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before {};
};
