#include "quotehost/reports/ReportShelf.h"

#include "quotehost/reports/FigureTable.h"

std::string CReportShelf::Table(int number)
{
    const auto board = m_market.Board();
    const int day = board->Day().Day() - (board->Second() < EndOfDay);
    const std::lock_guard guard(m_lock);
    if (day != m_day) {
        MarketSettings settings = board->Day().Market().Settings();
        settings.date = board->Day().Market().Calendar().DateOf(day);
        const CMarket market(settings);
        m_tables = MakeReportFiles(CTradingDay(market, day));
        m_day = day;
    }
    const auto found = std::ranges::find(m_tables, TableFile(number, {}).name, &CMarketFiles::NamedFile::name);
    return found == m_tables.end() ? std::string() : found->bytes;
}
