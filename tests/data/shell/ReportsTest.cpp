#include "data/grids/reports/HisView.h"
#include "data/pages/PageServices.h"
#include "tests/data/shell/Terminal.h"

TEST_F(Terminal, AReportOpensByItsNumberAndStaysWhileWorkRuns)
{
    Start({ "offline" });
    HearMessages();
    Find(".404");
    auto* page = dynamic_cast<CHisView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    EXPECT_TRUE(page->GetReport().MakeExportText(false, false).starts_with("区间分析报表--换手率排名"));
    Find(".402");
    EXPECT_EQ(g_viewList.ActiveView(), page);
    EXPECT_EQ(page->GetMode(), CHisView::Strength);

    CLongWork(page, "").Run(1, [this](std::int64_t) {
        CloseViewByName("His");
        robot.Rest();
        EXPECT_EQ(g_viewList.GetOpenCount<CHisView>(), 1);
    });
    EXPECT_TRUE(robot.WaitUntil([] { return g_viewList.GetOpenCount<CHisView>() == 0; }));
}
