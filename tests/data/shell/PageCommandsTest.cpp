#include "data/ids/ChartCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/pages/com/ComView.h"
#include "data/shell/Openers.h"
#include "tests/data/shell/Terminal.h"

TEST_F(Terminal, APageEnablesOnlyWhatItsChartTakes)
{
    constexpr struct
    {
        int page, command;
        bool isEnabled;
    } cases[] = {
        { FunctionIntraday, CommandEditFormula, false },
        { FunctionIntraday, CommandIndicatorUsage, false },
        { FunctionIntraday, CommandResetLightning, false },
        { FunctionIntraday, CommandIndicatorParameters, false }, // no indicator is shown
        { FunctionIntraday, CommandRangeStatistics, true },
        { FunctionIntraday, CommandChooseOverlay, true },
        { FunctionKline, CommandEditFormula, true },
        { FunctionKline, CommandIndicatorUsage, true },
        { FunctionKline, CommandClearSignals, false },
    };
    Start({ "offline" });
    Find("600000");
    for (const auto& [page, command, isEnabled] : cases) {
        RunFunction(PageFunction, page);
        robot.Rest();
        CCmdUI state;
        state.m_nID = command;
        ASSERT_TRUE(frame->OnCmdMsg(command, 0, &state));
        EXPECT_EQ(state.m_enabled, isEnabled) << page << ' ' << command;
    }
    for (const int page : { FunctionIntraday, FunctionKline }) {
        RunFunction(PageFunction, page);
        robot.Rest();
        EXPECT_TRUE(g_viewList.ActiveView()->OnCmdMsg(CommandDiary, 0, nullptr)) << page;
    }
}

TEST_F(Terminal, AChartAmongManyIsEnlargedFromItsOwnMenu)
{
    Start({ "offline" });
    Find("600000");
    robot.Key('M', CRobot::Control);
    robot.Rest();
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page && IsMultiPage(page->PageMode));
    robot.Later([this] {
        robot.Key(VK_DOWN);
        robot.Key(VK_RETURN);
    });
    robot.Click(*page, { 100, 100 }, VK_RBUTTON);
    robot.Rest();
    EXPECT_FALSE(IsMultiPage(page->PageMode));
}
