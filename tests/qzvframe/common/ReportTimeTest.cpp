#include "platform/ui/Robot.h"
#include "qzvframe/common/ReportTime.h"
#include "qzvframe/common/WaitDialog.h"
#include "tests/MorningClock.h"

#include <gtest/gtest.h>

namespace
{

using Texts = std::vector<std::string>;

enum Button {
    LastTenYears = 3001,
    Custom = 3002,
    FirstYear = 3003,
    HalfYear = 3004,
    Descending = 3012,
    ParentCompany = 3020,
    Tree = 147852
};

void Run(CReportTime& dialog, std::vector<int> buttons)
{
    CRobot robot;
    robot.Later([&] {
        for (const int id : buttons)
            robot.Click(*dialog.GetDlgItem(id), { 8, 8 });
    });
    dialog.DoModal();
}

} // namespace

TEST(ReportPeriod, TheLatestChangesOnTheEleventh)
{
    const std::pair<int, const char*> cases[] = { { 20110110, "20100930" }, { 20110111, "20101231" }, { 20110410, "20101231" },
        { 20110411, "20110331" }, { 20110710, "20110331" }, { 20110711, "20110630" }, { 20111010, "20110630" }, { 20111011, "20110930" },
        { 20111231, "20110930" } };
    for (const auto& [today, period] : cases) {
        const CMorningClock clock(today);
        EXPECT_EQ(LatestReportPeriod(), period) << today;
    }
}

TEST(ReportTime, KeepsTheCurrentChoiceAlsoOfThisYear)
{
    const CMorningClock clock(20110815);
    CReportTime dialog;
    dialog.Periods = { "20080331", "20110630" };
    dialog.AnnualByDefault = true;
    ::Run(dialog, { Descending, ParentCompany, IDOK });
    EXPECT_EQ(dialog.Periods, (Texts { "20110630", "20080331" }));
    EXPECT_EQ(dialog.ReportType, CReportTime::ParentCompany);

    ::Run(dialog, { LastTenYears, IDCANCEL });
    EXPECT_EQ(dialog.Periods.size(), 2u);
    EXPECT_EQ(dialog.AllTime, CReportTime::CustomPeriods);
}

TEST(ReportTime, SwitchesChooseAQuarterOfEveryYear)
{
    const CMorningClock clock(20110815);
    CReportTime dialog;
    dialog.AnnualByDefault = true;
    ::Run(dialog, { IDOK });
    EXPECT_EQ(dialog.Periods, YearEnds(2006, 2010));

    ::Run(dialog, { LastTenYears, IDOK });
    EXPECT_EQ(dialog.Periods, YearEnds(2001, 2011));

    ::Run(dialog, { Custom, HalfYear, IDOK });
    EXPECT_EQ(dialog.Periods, (Texts { "20070630", "20071231", "20080630", "20081231", "20090630", "20091231", "20100630", "20101231" }));
}

TEST(ReportTime, ChecksOutliveAnotherRangeOfYears)
{
    const CMorningClock clock(20110815);
    CReportTime dialog;
    dialog.Periods = { "20080331" };
    CRobot robot;
    robot.Later([&] {
        auto& tree = dynamic_cast<CXHtmlTree&>(*dialog.GetDlgItem(Tree));
        const HTREEITEM firstQuarter = tree.GetChildItem(tree.GetRootItem());
        tree.SetCheck(firstQuarter, false);
        tree.SetCheck(tree.GetNextSiblingItem(firstQuarter));
        dialog.GetDlgItem(FirstYear)->SetFocus();
        for (const int key : { VK_UP, VK_DOWN, VK_DOWN }) // 2009, 2008, 2007
            robot.Key(key);
        EXPECT_EQ(tree.GetItemText(tree.GetRootItem()), "2007年");
        robot.Click(*dialog.GetDlgItem(IDOK));
    });
    dialog.DoModal();
    EXPECT_EQ(dialog.Periods, Texts { "20080630" });
}

TEST(WaitDialog, ClosesAtOnceAndGoesWithItsPane)
{
    CWnd pane;
    pane.Create("Pane", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 400, 300 }, nullptr, 0);
    cWaitDialog wait;
    wait.Show(&pane);
    wait.Close();
    EXPECT_FALSE(wait.IsShown());

    wait.Show(&pane);
    CRobot().Key(VK_RETURN);
    CRobot().Key(VK_ESCAPE);
    EXPECT_TRUE(wait.IsShown());
    pane.DestroyWindow();
    EXPECT_FALSE(wait.IsShown());
}
