/*
 * Checks the grid control with real clicks, keys and drags, and by the notices that its parent
 * receives. Fill builds a list with one fixed row and one fixed column, Click finds a cell by its
 * present rectangle, and the listener writes each WM_NOTIFY into told as code, row and column.
 * Tests then compare cell texts or the whole of told, so an extra notice fails them too.
 */
#include "platform/ui/Theme.h"
#include "tests/modules/qzvctrl/Host.h"

namespace
{

class Grid : public testing::Test
{
protected:
    Grid()
    {
        grid.Create({ 0, 0, 400, 200 }, &host, 7);
        host.listener = [this](unsigned message, WPARAM, LPARAM lParam) {
            // The pointer is read only for WM_NOTIFY. The grid is the host's only control, so each
            // such notice is taken for an NM_GRIDVIEW.
            const auto* notice = reinterpret_cast<NM_GRIDVIEW*>(lParam);
            if (message == WM_NOTIFY)
                told.push_back({ notice->hdr.code, notice->iRow, notice->iColumn });
        };
    }
    // told is destroyed before grid and host, so a message sent while they go must no longer reach
    // the listener.
    ~Grid() override { host.listener = nullptr; }

    void Fill(const std::vector<Texts>& rows)
    {
        grid.SetListMode();
        grid.SetFixedRowCount(1);
        grid.SetFixedColumnCount(1);
        // The first row sets the width. Each other row needs as many texts, or the loop below
        // reads past its end.
        grid.SetColumnCount(static_cast<int>(rows[0].size()));
        grid.SetRowCount(static_cast<int>(rows.size()));
        for (int row = 0; row < grid.GetRowCount(); ++row)
            for (int column = 0; column < grid.GetColumnCount(); ++column)
                grid.SetItemText(row, column, rows[row][column]);
        robot.Rest();
    }

    Texts Column(int column) const
    {
        Texts texts;
        for (int row = 1; row < grid.GetRowCount(); ++row)
            texts.push_back(grid.GetItemText(row, column));
        return texts;
    }

    void Click(int row, int column, int button = VK_LBUTTON) { robot.Click(grid, grid.GetCellRect(row, column).CenterPoint(), button); }

    CRobot robot;
    CHost host;
    CGridCtrl grid;
    std::vector<std::array<int, 3>> told;
};

}

TEST_F(Grid, AHeadingSortsWholeRowsByValueWithEmptyCellsLast)
{
    // The values of e and f differ by 0.01 near 123 million, where a float would make them equal.
    // The comma in 1,200.5 separates thousands, and sorting must leave the text as it is.
    Fill({ { "name", "value" }, { "a", "1,200.5" }, { "b", "" }, { "c", "-3" }, { "d", "99" }, { "e", "123456789.02" },
        { "f", "123456789.01" } });
    grid.SetHeaderSort();
    Click(4, 1);

    Click(0, 1);
    EXPECT_EQ(Column(0), (Texts { "c", "d", "a", "f", "e", "b" }));
    EXPECT_TRUE(grid.IsCellSelected(2, 0)) << "the chosen row goes along";
    // A second click turns the order round, but the empty b stays last.
    Click(0, 1);
    EXPECT_EQ(Column(0), (Texts { "e", "f", "a", "d", "c", "b" }));
    EXPECT_EQ(grid.GetItemText(3, 1), "1,200.5");

    // Compares lengths. Of equal lengths the former order is kept, so d stays before c and e
    // before f. The empty b is still last although its length is the least.
    grid.SetCompareFunction([](std::string_view a, std::string_view b) { return static_cast<int>(a.size()) - static_cast<int>(b.size()); });
    grid.SortItems(1, true);
    EXPECT_EQ(Column(0), (Texts { "d", "c", "a", "e", "f", "b" }));
}

TEST_F(Grid, ClicksNameTheCellThatShowsAfterScrolling)
{
    Fill(std::vector<Texts>(100, Texts(20, "x")));
    // Scrolls the last cell into view; told shows below that neither this nor the filling sends a
    // notice.
    grid.SetFocusCell(99, 19);
    const CRect last = grid.GetCellRect(99, 19);
    EXPECT_EQ(last.right, grid.GetClientRect().right);
    EXPECT_LE(last.bottom, grid.GetClientRect().bottom);
    EXPECT_EQ(PixelOf(grid, last.CenterPoint()), GetTheme().chosen);

    Click(98, 18, VK_RBUTTON);
    Click(97, 0);
    Click(0, 19);
    EXPECT_EQ(told, (decltype(told) { { NM_RCLICK, 98, 18 }, { NM_CLICK, 97, 0 }, { NM_CLICK, 0, 19 } }));

    grid.SetRowCount(3); // what remains must not stay scrolled away
    robot.Rest();
    EXPECT_EQ(grid.GetCellFromPt({ 5, 30 }), (CCellID { 1, 0 }));
}

TEST_F(Grid, TypingIsInTheCellAtOnceAndEscapeTakesItBack)
{
    Fill({ { "", "name", "value" }, { "1", "size", "5" } });
    grid.SetEditable();
    grid.SetItemReadOnly(1, 1);

    Click(1, 1);
    robot.Type("9");
    EXPECT_EQ(grid.GetItemText(1, 1), "size");

    Click(1, 2);
    robot.Type("12");
    EXPECT_EQ(grid.GetItemText(1, 2), "12");
    // Typing had already changed the cell, so Escape has to bring back the text from before the
    // edit.
    robot.Key(VK_ESCAPE);
    EXPECT_EQ(grid.GetItemText(1, 2), "5");

    robot.Type("7.5");
    robot.Key(VK_RETURN);
    EXPECT_EQ(grid.GetItemText(1, 2), "7.5");
    EXPECT_EQ(told.back(), (std::array { GVN_ENDLABELEDIT, 1, 2 }));
    EXPECT_EQ(CWnd::GetFocus(), &grid);

    // No click comes first: Return left the cell current, and typing starts a new edit that
    // replaces 7.5.
    robot.Type("混合型");
    robot.Rest();
    EXPECT_EQ(grid.GetItemText(1, 2), "混合型");
}

TEST_F(Grid, ARowThatGoesWhileItIsEditedTakesNoOtherRowsValue)
{
    Fill({ { "", "value" }, { "a", "1" }, { "b", "2" } });
    grid.SetEditable();
    Click(1, 1);
    // Row b moves up into the place of the deleted row, so a late write to row 1 would overwrite
    // its 2.
    grid.DeleteRow(1);
    robot.Type("9");
    EXPECT_EQ(Column(1), Texts { "2" });
}

TEST_F(Grid, ListsDatesAndMarksAreChangedInPlace)
{
    Fill({ { "", "list", "date", "mark" }, { "1", "", "", "" } });
    grid.SetEditable();
    grid.SetComboCell(1, 1, { "等于", "大于" });
    grid.SetDateCell(1, 2, 20110331);
    grid.SetCheckCell(1, 3, false);
    EXPECT_EQ(grid.GetItemText(1, 2), "2011-03-31");

    Click(1, 1);
    // The cell starts empty, so the first Down reaches the first entry and the second Down the
    // next one.
    robot.Key(VK_DOWN);
    robot.Key(VK_DOWN);
    robot.Key(VK_RETURN);
    EXPECT_EQ(grid.GetItemText(1, 1), "大于");

    Click(1, 2);
    // Up changes the year, the first part of the date: 2011 becomes 2012.
    robot.Key(VK_UP);
    EXPECT_EQ(grid.GetDate(1, 2), 20120331);

    Click(1, 3);
    EXPECT_TRUE(grid.GetCheck(1, 3));
}

TEST_F(Grid, FittedColumnsHoldMergedAndTwoLineHeadings)
{
    const std::string longHeading = "经营活动产生的现金流量净额(万元)";
    Fill({ { "", longHeading, "", "净利润\r\n[报告期] : 20101231" }, { "1", "1", "2", "3" } });
    ASSERT_TRUE(grid.MergeFixedCells(0, 1, 0, 2));
    // Row 1 is not a fixed row, so its cells can't be merged.
    EXPECT_FALSE(grid.MergeFixedCells(1, 1, 1, 2));
    grid.AutoSizeColumns();

    const CDC dc;
    // The merged heading is shared by two columns: together they hold it, while neither is as wide
    // as the whole. The heading with a line break needs less width than its full text, but a row
    // of two lines.
    EXPECT_GT(grid.GetColumnWidth(1) + grid.GetColumnWidth(2), dc.GetTextExtent(longHeading).cx);
    EXPECT_LT(grid.GetColumnWidth(1), dc.GetTextExtent(longHeading).cx);
    EXPECT_LT(grid.GetColumnWidth(3), dc.GetTextExtent(grid.GetItemText(0, 3)).cx);
    EXPECT_GT(grid.GetRowHeight(0), 2 * dc.GetTextExtent("0").cy);

    // The heading's text stood in the deleted column; it has to pass to the column that is left of
    // the merged pair.
    grid.DeleteColumn(1);
    EXPECT_EQ(grid.GetItemText(0, 1), longHeading);
    EXPECT_EQ(Column(1), Texts { "2" });
}

TEST_F(Grid, AColumnsBorderIsDragged)
{
    Fill({ { "name" }, { "a" } });
    // The only column starts at x 0, so its width is also the x of its border.
    robot.Drag(grid, { grid.GetColumnWidth(0), 10 }, { 150, 10 });
    EXPECT_EQ(grid.GetColumnWidth(0), 150);
}
