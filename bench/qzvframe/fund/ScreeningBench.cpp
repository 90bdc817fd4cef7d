#include "bench/Compare.h"
#include "qzvframe/common/ReportPeriod.h"
#include "tests/qzvframe/fund/FundWindow.h"

namespace
{

constexpr int FundCount = 2000;
constexpr int ConditionCount = 10;
constexpr int FirstTable = 120300000;

void WriteTables(CFundData& data)
{
    std::string funds = "T001\tT003\tT005\tT002\tT006\tT011\tT012\tT023\tT024";
    for (int fund = 0; fund < FundCount; ++fund)
        funds += text::Format("\n%06d\t基金%d\t003001\t\t\t\t\t\t", fund, fund);
    data.WriteTable(FundTable, funds);

    std::string index = "<r><g n='全部' open='1'>";
    for (int table = 0; table < ConditionCount; ++table) {
        std::string rows = "T001\tT002\tT005";
        for (int fund = 0; fund < FundCount; ++fund) {
            for (const std::string& period : YearEnds(2021, 2025))
                rows += text::Format("\n%06d\t%s\t1.5", fund, period.c_str());
            rows += text::Format("\n%06d\t20260930\t%d.25", fund, fund * (table + 3) % 100);
        }
        data.WriteTable(FirstTable + table, rows);
        index +=
            text::Format("<i a='值%d' b='值%d' c='%d' d='T005' e='1' f='T001' g='' h='T002' i='1'/>", table, table, FirstTable + table);
    }
    files::Replace(JJSysIndexPath, index + "</g></r>");
}

} // namespace

int main()
{
    CFundData data;
    WriteTables(data);
    CFundWindow window;
    for (int table = 0; table < ConditionCount; ++table)
        window.Add(text::Format("值%d", table), "大于", "20");
    window.Expression().SetWindowText("(#1 or #2 or #3) and (#4 or #5 or #6) and (#7 or #8 or #9 or #10)");
    if (window.Fetch().empty())
        return 1;

    auto& editor = window.Get<CModifyParemWnd>();
    const auto screen = [&] {
        editor.StartFetch();
        window.robot.WaitUntil([&] { return !editor.IsFetching(); }, 60000);
    };

    CReportLink link;
    link.Open(window.frame.m_hWnd, WM_APP);
    const auto readAndStartPython = [&] {
        for (int table = 0; table < ConditionCount; ++table) {
            link->SendWait(MakeQuery({ "T001", "T005" }, std::to_string(FirstTable + table)));
            for (int row = 0; row < link->RowCount(); ++row)
                bench::Keep(link->TextOf(row, "T001").size() + link->TextOf(row, "T005").size());
        }
        bench::Keep(std::system("python3 -I -c pass"));
    };
    return bench::CReport().Compare("2,000 funds by ten conditions", 2, screen, readAndStartPython).Result();
}
