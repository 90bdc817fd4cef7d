#pragma once

// What a developer tells a host: the options of its program, and lines while it runs.

#include "quotehost/QuoteHost.h"

extern const char HostUsage[];

bool ReadHostOptions(std::span<char* const> arguments, HostSettings& settings); // false where one is wrong

class CHostConsole
{
public:
    explicit CHostConsole(CQuoteHost& host) : m_host(host), m_atStart(host.Behaviour()) {}
    std::string Run(std::string_view line); // returns what to print

private:
    bool Change(std::string_view option, std::string_view value);
    std::string DescribeTraffic() const;

    CQuoteHost& m_host;
    const HostBehaviour m_atStart;
};
