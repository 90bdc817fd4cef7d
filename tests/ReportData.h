#pragma once

// The report engine, started on the tables of a small made-up market. The test folder's file USES names the room "quotehost".

#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"
#include "tests/MorningClock.h"
#include "tests/ReportFiles.h"
#include "tests/TemporaryFolder.h"

class CReportData
{
public:
    CReportData()
    {
        WriteReportFiles(m_folder.Path());
        files::CreateFolder(UserFile("adv_user\\py"));
        files::CreateFolder(UserFile("cwzb_user"));
        StartDataEngine(m_folder.Path());
    }
    ~CReportData() { StopDataEngine(); }

    static const CTradingDay& Day() { return ReportDataDay(); }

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
