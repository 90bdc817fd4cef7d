/*
 * Puts a container of a given class into a frame and turns user actions into mouse and key input
 * through a robot. Fetch and ChooseFromMenu end with WaitForFigures, after which Cells gives the
 * grid as one line of text. Dialogs and menus hold up the call that opens them, so their input is
 * queued with Later beforehand. The base fixture points the path globals at its own data and can
 * write small tables whose numbers tell periods and sectors apart.
 */
#pragma once

// A sector window over four sectors and a few indicators, and the ways in which a user works it.

#include "platform/ui/FindInside.h"
#include "platform/ui/Menu.h"
#include "platform/ui/Robot.h"
#include "qzvframe/common/FramePaths.h"
#include "qzvframe/sector/SectorContainers.h"
#include "qzvframe/sector/SectorIds.h"
#include "tests/Notices.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

constexpr unsigned Patience = 60000;

// In the order of the menu, because ChooseFromMenu counts Down keys by these values.
enum GridMenuEntry { DeleteIndicator, DeleteAllIndicators, DeleteSector, DeleteAllSectors };

class CSectorWindow
{
public:
    // With waitsForSectors false the sector tree may still be empty on return, which suits a test
    // that closes the window early; AddSector needs the filled tree.
    explicit CSectorWindow(const char* className, bool waitsForSectors = true) : container(MakeWindowOfClass<CQzvContainer>(className))
    {
        frame.Create("Frame", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 1200, 760 }, nullptr, 0);
        container->Create(className, {}, PaneStyle, frame.GetClientRect(), &frame, 0);
        frame.SetActiveWindow();
        Get<CSectorTreePane>().GetIndicators();
        if (waitsForSectors)
            robot.WaitUntil([this] { return Get<CCodeListTree>().GetRootItem() != nullptr; }, Patience);
    }

    template <typename Wanted>
    Wanted& Get(int id = 0)
    {
        return *FindInside<Wanted>(*container, id);
    }
    CGridCtrl& Grid() { return Get<CGridCtrl>(); }
    void Press(int id) { robot.Click(Get<CButton>(id), { 8, 8 }); }

    void AddSector(std::string_view name, std::string_view group = {})
    {
        auto& tree = Get<CCodeListTree>();
        // The inner search finds the group and the outer one the name below it, which is how a
        // test reaches the second of two equal names.
        HTREEITEM item = FindItem(tree, name, FindItem(tree, group));
        CRect place;
        // An item scrolled out of view has no rectangle to click, so this must come before
        // GetItemRect.
        tree.EnsureVisible(item);
        tree.GetItemRect(item, &place, true);
        robot.DoubleClick(tree, place.CenterPoint());
    }

    void Activate(int treeId, std::string_view text)
    {
        auto& tree = Get<TListTree>(treeId);
        // A template tree has to be brought forward by its tab command before it can take the
        // focus for the Return key.
        if (treeId == BkzbTemplateTreeId || treeId == BkhbTemplateTreeId)
            tree.GetParent()->SendMessage(WM_COMMAND, treeId == BkzbTemplateTreeId ? +BkzbTemplatesTab : +BkhbTemplatesTab);
        frame.SetActiveWindow();
        tree.GoToItem(FindItem(tree, text));
        tree.SetFocus();
        robot.Key(VK_RETURN);
    }

    void WaitForFigures()
    {
        // ASSERT_TRUE leaves just this function when the wait fails; the caller runs on. With no
        // request out the condition already holds, so a call without a fetch does no harm.
        ASSERT_TRUE(robot.WaitUntil([this] { return !Get<CSectorTreePane>().IsFetching(); }, Patience));
        frame.SetActiveWindow();
    }

    void Fetch(int button)
    {
        Press(button);
        WaitForFigures();
    }

    // "a b -; c d e": all rows from one column on.
    std::string Cells(int firstColumn = 0, int firstRow = 0)
    {
        std::vector<std::string> rows;
        // The parameters name the column before the row, unlike the grid's own calls: Cells(1, 2)
        // starts at column 1 of row 2.
        for (int row = firstRow; row < Grid().GetRowCount(); ++row) {
            std::vector<std::string> cells;
            // A blank cell becomes "-", so it cannot pass unseen or shift its neighbours in the
            // text.
            for (int column = firstColumn; column < Grid().GetColumnCount(); ++column)
                cells.push_back(Grid().GetItemText(row, column).empty() ? "-" : Grid().GetItemText(row, column));
            rows.push_back(JoinTexts(cells, " "));
        }
        return JoinTexts(rows, "; ");
    }

    // Clicks these buttons in the next dialog, after the work in it.
    void InNextDialog(std::vector<int> buttons, const std::function<void(CDialog&)>& work = {})
    {
        robot.Rest();
        // Buttons and work are copied, as this runs after InNextDialog has returned; whatever work
        // itself refers to must still be alive then. The button that closes the dialog has to come
        // last.
        robot.Later([this, buttons, work] {
            auto& dialog = dynamic_cast<CDialog&>(*CWnd::GetActiveWindow());
            if (work)
                work(dialog);
            for (const int button : buttons)
                robot.Click(*dialog.GetDlgItem(button), { 8, 8 });
        });
    }

    void SaveTemplate(int button, const char* name)
    {
        constexpr int nameEdit = 3085;
        InNextDialog({ IDOK }, [name](CDialog& dialog) { dialog.SetDlgItemText(nameEdit, name); });
        Press(button);
    }

    // False: no menu opened.
    bool ChooseFromMenu(int row, int column, GridMenuEntry entry)
    {
        frame.SetActiveWindow();
        robot.Rest();
        const CPoint at = Grid().GetCellRect(row, column).CenterPoint();
        robot.Press(Grid(), at, VK_RBUTTON);
        std::optional<bool> hasOpened;
        // Queued before the button is released, because the release opens the menu. If none is
        // open, no keys are sent that could reach the grid instead.
        robot.Later([&] {
            hasOpened = CMenu::IsTracking();
            if (!*hasOpened)
                return;
            // The first Down selects entry 0, so DeleteSector, value 2, takes three presses.
            for (int down = 0; down <= entry; ++down)
                robot.Key(VK_DOWN);
            robot.Key(VK_RETURN);
        });
        robot.Release(Grid(), at, VK_RBUTTON);
        // The queued work refers to hasOpened on this stack, so the function must not return
        // before it has run.
        robot.WaitUntil([&] { return hasOpened.has_value(); }, Patience);
        robot.Rest();
        WaitForFigures();
        return hasOpened.value();
    }

    // Members are destroyed in reverse order: the container goes before the frame that is its
    // parent, and the robot last.
    CRobot robot;
    CWnd frame;
    std::unique_ptr<CQzvContainer> container;
};

class SectorTest : public testing::Test
{
protected:
    SectorTest()
    {
        // Members are built before this body runs, so data can already give paths, and no test
        // body has opened a window yet.
        BkzbSysIndexPath = data.SystemFile("cwzb\\BkzbSysIndex.xml");
        BkzbUserTemplatePath = data.UserFile("cwzb_user\\BkzbUserTemplate.xml");
        BkhbSysIndexPath = data.SystemFile("adv\\BkhbSysIndex_0.xml");
        BkhbUserTemplatePath = data.UserFile("adv_user\\BkhbUserTemplate_0.xml");
    }

    void UseFourSectors()
    {
        data.WriteTable(CodeListTable,
            "T001\tT002\tT003\tT004\n964\ta\t甲\t0\n964\tb\t乙\t0\n964\tn\t无\t0\n964\tx\t空\t0\n974\ta\t丙\t\n966\ta\t甲\t0");
        // T002 is the number under which tables 7 and 8 hold a sector's figures. The code from the
        // code list stands in T006 where T003 is 2, in T007 for 3 and in T010 for 8, so 甲 of list
        // 966 is sector 4, not 1.
        data.WriteTable(SectorTable,
            "T001\tT002\tT003\tT006\tT007\tT010\n"
            "甲\t1\t2\ta\t\t\n"
            "乙\t2\t2\tb\t\t\n"
            "丙\t3\t3\t\ta\t\n"
            "甲\t4\t8\t\t\ta\n"
            "无\t5\t2\tn\t\t\n"
            "空\t6\t14\tx\t\t\n"
            "怪\t7\t99\ta\t\t");
        data.WriteTable(DataDateTable, "T002\n20261130\n20261201");
        // The figures show which period was read: 甲 has 11 and 12 at the year ends, 99 at mid-2025
        // and 100 at the newest period. The blank of 乙 in 2024 is the gap that the grid and chart
        // tests expect.
        data.WriteTable(7,
            "T001\tT003\tT004\tT005\n"
            "1\t20241231\t11\t0.1\n"
            "1\t20250630\t99\t9.9\n"
            "1\t20251231\t12\t0.2\n"
            "1\t20260930\t100\t1\n"
            "2\t20241231\t\t0.3\n"
            "2\t20251231\t22\t0.4\n"
            "2\t20260930\t9\t2\n"
            "3\t20260930\t30\t3\n"
            "4\t20260930\t40\t4");
        data.WriteTable(8, "T001\tT003\tT004\n1\t20261201\t5\n2\t20261201\t6\n1\t20261130\t4");
        // Here c is the table and d the column of the figure, while k and l limit the rows that
        // count. 无表 names table 9, which is not written above.
        const char* indicators = R"(<r><g n="全部" open="1">
            <i a="利润" b="利润" c="7" d="T004" e="1" f="T001" g="" h="T003报告期" i="T003"/>
            <i a="比率" b="比率" c="7" d="T005" e="1" f="T001" g="" h="T003报告期" i="T003"/>
            <i a="中等" b="中等" c="7" d="T004" e="1" f="T001" g="" h="T003报告期" i="T003" j="" k="T005&gt;1" l="T005&lt;3"/>
            <i a="市值" b="市值" c="8" d="T004" e="1" f="T001" g="" h="T003日期" i=""/>
            <i a="无参" b="无参" c="7" d="T004" e="1" f="T001" g="" h="T003" i="T003"/>
            <i a="无表" b="无表" c="9" d="T004" e="1" f="T001" g="" h="T003报告期" i="T003"/>
            </g></r>)";
        files::Replace(BkzbSysIndexPath, indicators);
        files::Replace(BkhbSysIndexPath, indicators);
    }

    CReportData data;
    CNotices notices;
};
