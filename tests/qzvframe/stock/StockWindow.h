#pragma once

// A stock window over three shares and a few indicators, and the ways in which a user works it.

#include "platform/ui/FindInside.h"
#include "platform/ui/Robot.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/common/QzvContainer.h"
#include "qzvframe/stock/PaDataChartWnd.h"
#include "qzvframe/stock/PaTreeWnd.h"
#include "qzvframe/stock/StockIds.h"
#include "tests/Notices.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

class CStockWindow
{
public:
    CStockWindow()
    {
        frame.Create("Frame", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 1200, 760 }, nullptr, 0);
        container->Create("CQzvFrameContainer", {}, PaneStyle, frame.GetClientRect(), &frame, 0);
        frame.SetActiveWindow();
        Get<CPaTreeWnd>().GetIndicators();
    }

    template <typename Wanted>
    Wanted& Get(int id = 0)
    {
        return *FindInside<Wanted>(*container, id);
    }
    CClrListBox& Stocks() { return Get<CClrListBox>(); }
    void Press(int id) { robot.Click(Get<CButton>(id), { 8, 8 }); }
    void Command(int id) { Get<CPaDataChartWnd>().SendMessage(WM_COMMAND, id); }

    void Activate(int treeId, std::string_view text)
    {
        auto& tree = Get<TListTree>(treeId);
        tree.GoToItem(FindItem(tree, text));
        tree.SetFocus();
        robot.Key(VK_RETURN);
    }
    void Add(std::string_view indicator) { Activate(StockIndicatorTreeId, indicator); }

    // The terminal's wizard answers with this instrument.
    void TypeCode(const char* code, std::int16_t market)
    {
        static std::pair<std::string, std::int16_t> chosen;
        chosen = { code, market };
        SetCallbackFunc([](int, void*, int, void* answer, int&, long) -> long {
            std::strcpy(static_cast<char*>(answer), chosen.first.c_str());
            std::memcpy(static_cast<char*>(answer) + 21, &chosen.second, sizeof chosen.second);
            return !chosen.first.empty();
        });
        frame.SetActiveWindow();
        Get<CEdit>(StockCodeId).SetFocus();
        robot.Type("6");
        robot.Rest();
        SetCallbackFunc(nullptr);
    }

    // The rows from one on, without their numbers: "利润 1 - 3; 收入 ...".
    std::string Rows(int first = 0)
    {
        const CGridCtrl& grid = Get<CGridCtrl>();
        std::string shown;
        for (int row = first; row < grid.GetRowCount(); ++row) {
            for (int column = 1; column < grid.GetColumnCount(); ++column)
                shown += (column > 1           ? " "
                                 : row > first ? "; "
                                               : "")
                    + (grid.GetItemText(row, column).empty() ? "-" : grid.GetItemText(row, column));
        }
        return shown;
    }

    void Extract()
    {
        Press(ExtractDataId);
        robot.WaitUntil([this] { return !Get<CPaTreeWnd>().IsExtracting(); }, 60000);
        frame.SetActiveWindow();
    }

    template <typename Work>
    void InDialog(int button, Work work)
    {
        robot.Later([&] { work(dynamic_cast<CDialog&>(*CWnd::GetActiveWindow())); });
        Press(button);
        frame.SetActiveWindow();
    }

    void ChooseFromRowMenu(int row, int entry)
    {
        CGridCtrl& grid = Get<CGridCtrl>();
        frame.SetActiveWindow();
        robot.Rest();
        robot.Later([&] {
            for (int down = 0; down <= entry; ++down)
                robot.Key(VK_DOWN);
            robot.Key(VK_RETURN);
        });
        robot.Click(grid, grid.GetCellRect(row, 1).CenterPoint(), VK_RBUTTON);
        robot.Rest();
    }

    CRobot robot;
    CWnd frame;
    std::unique_ptr<CQzvContainer> container = MakeWindowOfClass<CQzvContainer>("CQzvFrameContainer");
};

class StockTest : public testing::Test
{
protected:
    StockTest()
    {
        GpzbSysIndexPath = data.SystemFile("cwzb\\GpzbSysIndex.xml");
        GpzbUserTemplatePath = data.UserFile("cwzb_user\\GpzbUserTemplate.xml");
        data.WriteTable(SecurityTable, "T001\tT002\tT003\tT004\n1\t000001\t甲\t0\n2\t600000\t乙\t1\n3\t600001\t甲\t1\n4\t510050\t基金\t1");
        data.WriteTable(7,
            "T001\tT002\tT003\tT004\tT005\n"
            "2\t20151231\t1\t5\t\n"
            "2\t20211231\t1\t8\t\n"
            "2\t20221231\t1\t10\t1\n"
            "2\t20221231\t2\t9\t\n"
            "2\t20241231\t1\t15\t3\n"
            "2\t20250930\t1\t11\t\n"
            "2\t20251231\t1\t12\t4\n"
            "1\t20231231\t1\t70\t\n"
            "3\t20251231\t1\t90\t");
        files::Replace(GpzbSysIndexPath, R"(<r>
            <i a="利润" b="利润" c="7" d="T004" e="1" f="T001" g="" h="T002报告期" i="T003=1" j="T003=2" k="报表\损益"/>
            <i a="利润率" b="利润率" c="7" d="T005" e="1" f="T001" g="" h="T002报告期" i="T003=1" j="T003=2" k="报表\损益"/>
            <i a="无表" b="无表" c="8" d="T005" e="1" f="T001" g="" h="T002报告期" i="" j="" k="其它"/>
            </r>)");
    }

    CReportData data;
    CNotices notices;
};
