#pragma once

// The report engine, started on the tables and indicator files of a small made-up market. They are made once for a test
// program and written anew for each test. The test folder's file USES names the room "quotehost".

#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"
#include "quotehost/reports/ReportFiles.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"

constexpr int ReportDataDate = 20261225;

class CReportData
{
public:
    CReportData()
    {
        for (const char* folder : { ReportTableFolder, "figs\\adv", "figs\\cwzb", "T0001\\adv_user\\py", "T0001\\cwzb_user" })
            files::CreateFolder(m_folder / folder);
        static const ReportFiles made = MakeReportFiles(Day());
        for (const auto& file : made)
            files::Replace(m_folder / file.name, file.bytes);
        StartDataEngine(m_folder.Path());
    }
    ~CReportData() { StopDataEngine(); }

    static const CTradingDay& Day()
    {
        static const CMarket market({ .seed = 3, .isSmall = true, .date = ReportDataDate });
        static const CTradingDay day(market, market.Calendar().DayOf(ReportDataDate));
        return day;
    }

    std::string SystemFile(std::string_view name) const { return m_folder / ("figs\\" + std::string(name)); }
    std::string UserFile(std::string_view name) const { return m_folder / ("T0001\\" + std::string(name)); }
    std::string TableFile(int table) const { return m_folder / (ReportTableFolder + std::to_string(table) + ".txt"); }

    void WriteTable(int table, const std::string& text) // "T001\tT003\n1\t甲"
    {
        files::Replace(TableFile(table), text + "\n");
        StartDataEngine(m_folder.Path());
    }

    // Of the first row that meets the conditions; empty without one.
    std::string Cell(int table, const std::string& field, const std::string& conditions) const
    {
        const std::string query = text::Format("select %s from %d where %s", field.c_str(), table, conditions.c_str());
        const QueryAnswer answer = GetGlobalMainT2EEClientSession()->engine->Ask(query);
        return answer.rows.empty() ? std::string() : std::string(answer.Cell(0, 0));
    }

private:
    CMorningClock m_clock { ReportDataDate };
    CTemporaryFolder m_folder;
};
