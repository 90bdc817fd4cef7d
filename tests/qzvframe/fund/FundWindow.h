#pragma once

// A fund window over four funds and a few indicators, and the ways in which a user works it.

#include "platform/ui/FindInside.h"
#include "platform/ui/Robot.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/fund/FundIds.h"
#include "qzvframe/fund/JjHbContainer.h"
#include "tests/Notices.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

class CFundData : public CReportData
{
public:
    CFundData()
    {
        JJSysIndexPath = SystemFile("adv\\JJSysIndex_0.xml");
        JJUserTemplatePath = UserFile("adv_user\\JJUserTemplate_0.xml");
        JJUserIndexPath = UserFile("adv_user\\JJUserIndex_0.ini");
    }

    void UseFourFunds()
    {
        WriteTable(FundTable,
            "T001\tT003\tT005\tT011\tT006\tT023\tT024\tT002\tT012\n"
            "01\t甲\t003001\t1\t10\t20010101\t东方\t01\t1\n"
            "02\t乙\t003001\t2\t4\t20050101\t南方\t02\t1\n"
            "03\t丙\t003003\t1\t\t20090101\t东方\t03\t1\n"
            "04\t丁\t003002\t2\t7\t20120101\t西方\t04\t1");
        WriteTable(120201000,
            "T001\tT002\tT004\tT005\n"
            "01\t20260930\t30\t2\n02\t20260930\t8\t0\n03\t20260930\t12\t3\n01\t20251231\t1\t1\n02\t20251231\t2\t1");
        WriteTable(120203000, "T001\tT002\tT003\tT005\n01\t20260930\t1\t9\n01\t20260930\t2\t3\n02\t20260930\t1\t2\n02\t20260930\t2\t1");
        WriteTable(120204000, "T001\tT002\tT005\n01\t20261201\t1.5\n02\t20261201\t0.5\n01\t20261130\t1.4");
        WriteTable(DataDateTable, "T002\n20261130\n20261201");
        files::Replace(JJSysIndexPath, R"(<r><g n="全部" open="1">
            <i a="规模" b="规模" c="120108000" d="T006" e="1" f="T001" g="" h="" i="0"/>
            <i a="成立" b="成立" c="120108000" d="T023" e="2" f="T001" g="" h="" i="0"/>
            <i a="公司" b="公司" c="120108000" d="T024" e="3" f="T001" g="" h="" i="0" j="" k="T011=1"/>
            <i a="收入" b="收入" c="120201000" d="T004" e="1" f="T001" g="" h="T002" i="1"/>
            <i a="费用" b="费用" c="120201000" d="T005" e="0" f="T001" g="" h="T002" i="1"/>
            <i a="重仓" b="重仓" c="120203000" d="T005" e="0" f="T001" g="" h="T002" i="1" j="T003=1"/>
            <i a="净值" b="净值" c="120204000" d="T005" e="1" f="T001" g="" h="T002" i="2"/>
            <i a="无表" b="无表" c="120209999" d="T005" e="1" f="T001" g="" h="" i="0"/>
            </g></r>)");
    }
};

class CFundWindow
{
public:
    CFundWindow()
    {
        frame.Create("Frame", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 1200, 760 }, nullptr, 0);
        container.Create("TJjHbContainer", {}, PaneStyle, {}, &frame, 0);
        container.MoveWindow(frame.GetClientRect());
        frame.SetActiveWindow();
        Get<CIndexWnd>().GetIndicators();
    }

    template <typename Wanted>
    Wanted& Get(int id = 0)
    {
        return *FindInside<Wanted>(container, id);
    }
    CGridCtrl& Conditions() { return Get<CGridCtrl>(ConditionGridId); }
    CEdit& Expression() { return Get<CEdit>(ExpressionEditId); }
    void Press(int id) { robot.Click(Get<CButton>(id), { 8, 8 }); }

    void Activate(TListTree& tree, std::string_view text)
    {
        tree.GoToItem(FindItem(tree, text));
        tree.SetFocus();
        robot.Key(VK_RETURN);
    }

    void Add(std::string_view indicator, std::string_view comparison = {}, std::string_view value = {})
    {
        Activate(Get<TListTree>(IndicatorTreeId), indicator);
        const int row = Conditions().GetRowCount() - 1;
        Conditions().SetItemText(row, OperatorColumn, comparison);
        Conditions().SetItemText(row, ValueColumn, value);
    }

    std::string Fetch()
    {
        Press(CommandFetch);
        return AwaitResult();
    }

    // "甲 10.0000 -; 乙 4.0000 2": the names with their values.
    std::string AwaitResult()
    {
        robot.WaitUntil([this] { return !Get<CModifyParemWnd>().IsFetching(); }, 60000);
        const CGridCtrl& grid = Get<CGridCtrl>(ResultGridId);
        std::string shown;
        for (int row = 1; row < grid.GetRowCount(); ++row) {
            shown += (row > 1 ? "; " : "") + grid.GetItemText(row, 2);
            for (int column = 3; column < grid.GetColumnCount(); ++column)
                shown += " " + (grid.GetItemText(row, column).empty() ? "-" : grid.GetItemText(row, column));
        }
        return shown;
    }

    // Does something in the dialog that the action opens.
    template <typename Open, typename Work>
    void InDialog(Open open, Work work)
    {
        robot.Later([&] {
            auto& dialog = dynamic_cast<CDialog&>(*CWnd::GetActiveWindow());
            work(dialog);
        });
        open();
        frame.SetActiveWindow();
    }

    void EditParameters(int row, std::vector<std::pair<int, const char*>> values, int button = IDOK)
    {
        CGridCtrl& grid = Conditions();
        const auto open = [&] { robot.DoubleClick(grid, grid.GetCellRect(row, ParameterColumn).CenterPoint()); };
        InDialog(open, [&](CDialog& dialog) {
            for (const auto& [at, value] : values)
                FindInside<CGridCtrl>(dialog)->SetItemText(at, 1, value);
            dialog.SendMessage(WM_COMMAND, button);
        });
    }

    CRobot robot;
    CWnd frame;
    TJjHbContainer container;
};

class FundWindowTest : public testing::Test
{
protected:
    explicit FundWindowTest(int confirmedDialog = 0) : notices(confirmedDialog) {}
    void SetUp() override
    {
        data.UseFourFunds();
        Reopen();
    }
    void Reopen()
    {
        window.reset();
        window.emplace();
    }

    CFundData data;
    CNotices notices;
    std::optional<CFundWindow> window;
};
