#pragma once

// While it lives, a variable of the environment has another value.

#include <cstdlib>
#include <optional>
#include <string>

class CEnvironmentVariable
{
public:
    CEnvironmentVariable(const char* name, const std::string& value) : m_name(name)
    {
        if (const char* before = std::getenv(name))
            m_before = before;
        setenv(name, value.c_str(), 1);
    }
    ~CEnvironmentVariable() { m_before ? setenv(m_name, m_before->c_str(), 1) : unsetenv(m_name); }
    CEnvironmentVariable(const CEnvironmentVariable&) = delete;
    CEnvironmentVariable& operator=(const CEnvironmentVariable&) = delete;

private:
    const char* const m_name;
    std::optional<std::string> m_before;
};
