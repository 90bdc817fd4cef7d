#pragma once

// The tables of the made-up market as a host of financial data serves them: those of the last close, made when they are first
// asked for. Any thread may ask.

#include "quotehost/HostMarket.h"
#include "quotehost/reports/ReportFiles.h"

class CReportShelf
{
public:
    explicit CReportShelf(CHostMarket& market) : m_market(market) {}

    std::string Table(int number); // empty for one that there isn't

private:
    CHostMarket& m_market;
    std::mutex m_lock;
    int m_day = -1;
    ReportFiles m_tables;
};
