#pragma once

// The report page over the made-up market. Its figures are read as the user exports them.

#include "data/grids/reports/HisView.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/settings/UserSettings.h"
#include "tests/data/formula/ScreeningFixture.h"

#include <map>
#include <sstream>

class ReportFixture : public ScreeningFixture
{
protected:
    using Row = std::map<std::string, std::string>; // by the title of the column

    ReportFixture()
    {
        g_settings = {};
        CIntervalReportGrid::KeepDateRange({});
        frame.CreateEx(0, "Frame", "", WS_POPUP | WS_VISIBLE, { 0, 0, 1280, 600 }, nullptr, 0);
        page.CreateInFrame(&frame, nullptr, 1);
        page.MoveWindow(frame.GetClientRect());
        page.OnInitialUpdate();
        page.SetFocus();
    }
    ~ReportFixture() override { g_settings = {}; }

    void Command(int id) { page.SendMessage(WM_COMMAND, static_cast<WPARAM>(id)); }
    template <typename Report = CReportGrid>
    Report& Shown()
    {
        return dynamic_cast<Report&>(page.GetReport());
    }

    std::string Heading()
    {
        const std::string text = Shown().MakeExportText(false, false);
        return text.substr(0, text.find('\r'));
    }
    std::vector<Row> Rows()
    {
        std::istringstream lines(Shown().MakeExportText(false, true));
        std::vector<std::string> titles;
        std::vector<Row> rows;
        std::string line, cell;
        for (std::getline(lines, line); std::getline(lines, line);) {
            std::istringstream cells(line.substr(0, line.size() - 1));
            const bool isTitles = titles.empty();
            Row row;
            for (size_t column = 0; std::getline(cells, cell, '\t'); ++column)
                isTitles ? void(titles.push_back(cell)) : void(row[titles.at(column)] = cell);
            if (!isTitles)
                rows.push_back(row);
        }
        return rows;
    }
    Row RowOf(int stock)
    {
        const IndexList& stocks = Shown().GetRows();
        const std::vector<Row> rows = Rows();
        return rows.at(rows.size() - static_cast<size_t>(stocks.end() - std::ranges::find(stocks, stock)));
    }

    // Without a value the cell is empty; one with 万 or 亿 is rounded to its last digit.
    static void ExpectCell(const Row& row, const std::string& title, std::optional<double> expected)
    {
        const std::string& cell = row.at(title);
        SCOPED_TRACE(title + " of " + row.begin()->second + ": " + cell);
        ASSERT_EQ(cell.empty(), !expected);
        if (!expected)
            return;
        const double unit = cell.ends_with("亿") ? 1e8 : cell.ends_with("万") ? 1e4 : 1;
        const size_t point = cell.find('.');
        const size_t decimals = point == std::string::npos ? 0 : cell.size() - point - (unit > 1 ? 3 : 1);
        EXPECT_NEAR(std::stod(cell) * unit, *expected, 0.6 * unit * std::pow(0.1, decimals) + 2e-6 * std::abs(*expected));
    }
    void ExpectSortedBy(const std::string& title, bool descending)
    {
        std::vector<double> keys;
        for (const Row& row : Rows())
            keys.push_back(row.at(title).empty() ? 1e30 : std::stod(row.at(title)) * (descending ? -1 : 1));
        EXPECT_TRUE(std::ranges::is_sorted(keys)) << title;
    }

    static Days AdjustedDaysOf(const CodeRecord& code, int lastDate = MadeMarketDate)
    {
        Days days = DaysOf(code, lastDate);
        g_stockTable->GetHistory(&code, days, 0, static_cast<int>(days.size()) - 1, AdjustForward, PeriodDay);
        return days;
    }
    static void ReplaceDays(const CodeRecord& code, const Days& days)
    {
        std::filesystem::remove(files::NativePath(GetDayFileName(code.market, code.code)));
        ASSERT_TRUE(days.empty() || WriteDayFile(&code, days));
    }
    static double Rise(double value, double base) { return (value / base - 1) * 100; }

    CWnd frame;
    CHisView page;
};
