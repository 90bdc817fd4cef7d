/*
 * Tests views that hold a module's window within a frame: an indicator desk, a news page and a
 * plug-in page. The plug-in is played by the functions below, which a static registration exports
 * under the names the loader looks for; some of them append to g_heard, which SetUp clears for
 * each test. Show creates a view in the frame, sizes it and only then calls OnInitialUpdate, as
 * the hosted child is expected to fill the view from the start.
 */
#include "data/bridge/OutsideModules.h"
#include "data/bridge/PlugInCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/store/LinkState.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

namespace
{

std::string g_heard;
int Nothing() { return 0; }
int GetInfo(TeModuleInfo* info)
{
    info->kind = TeFunctionPage;
    // This letter ties the page to g_UserRights.mainForce: while that is 0, the page is neither
    // listed nor opened.
    info->neededRight = 'E';
    text::SetField(info->name, "Page");
    return 1;
}
int SetScheme(SchemeColorRecord, SchemeFontRecord, int) { return 1; }
int ShowFunc(HWND page, int, int, int)
{
    // A call without a window leaves no trace, so "show;" in g_heard proves that a real page was
    // handed over.
    g_heard += page ? "show;" : "";
    return 1;
}
int ArrangeWnd(int width, int height, int)
{
    g_heard += std::to_string(width) + "x" + std::to_string(height) + ";";
    return 1;
}
int GetCode(int* market, char* code, int)
{
    *market = 1;
    std::strcpy(code, "600000");
    return 1;
}
int SetCode(short, const char* code, int)
{
    g_heard += code;
    return 1;
}
using modules::Export;
// The registration is made before any test runs. The TE_Page.dll that the test writes to disk
// holds only a dash; the functions come from here.
const modules::CRegistration registration("TE_Page.dll", {
    Export("TE_GetModuleInfo", GetInfo), Export("TE_RegisterCallBack", Nothing), Export("TE_SetScheme", SetScheme), Export("TE_InitModule", Nothing),
    Export("TE_ShowFunc", ShowFunc), Export("TE_ShowModule", Nothing), Export("TE_ArrangeWnd", ArrangeWnd), Export("TE_ProcMsg", Nothing),
    Export("TE_ExitModule", Nothing), Export("TE_GetCurrentGPInfo", GetCode), Export("TE_SetCurrentGPCode", SetCode), Export("TE_UnInitModule", Nothing),
});

class HostedViews : public testing::Test
{
protected:
    void SetUp() override
    {
        g_heard.clear();
        frame.Create("Frame", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 800, 500), nullptr, 0);
    }
    void Show(CHostedView& view)
    {
        // A failed ASSERT leaves only Show, not the test that called it, so callers check the
        // child themselves.
        ASSERT_TRUE(view.CreateInFrame(&frame, nullptr, 1));
        view.MoveWindow(0, 0, 800, 500);
        view.OnInitialUpdate();
    }
    CMadeMarket market;
    CWnd frame;
};

TEST_F(HostedViews, AnIndicatorDeskFollowsTheLinkThatOpensIt)
{
    // A name that climbs out of its folder still gives a desk with its usual columns.
    AdvViewArg = "..\\x";
    {
        CDBAdvView view;
        Show(view);
        ASSERT_TRUE(view.GetFirstChild());
        EXPECT_EQ(view.GetFirstChild()->GetClientRect(), CRect(0, 0, 800, 500));
        const CWnd* grid = view.GetFirstChild()->GetDlgItem(3);
        const auto columns = [grid] { return static_cast<const CListCtrl*>(grid)->GetColumnCount(); };
        const int before = columns();
        EXPECT_GT(before, 5);

        CRobot robot;
        view.SetFocus();
        // Tab goes round the four controls and wraps from the last to the first; Shift+Tab then
        // wraps back to the fourth.
        for (const int control : { 1, 2, 3, 4, 1 }) {
            robot.Key(VK_TAB);
            EXPECT_EQ(CWnd::GetFocus(), view.GetFirstChild()->GetDlgItem(control));
        }
        robot.Key(VK_TAB, CRobot::Shift);
        EXPECT_EQ(CWnd::GetFocus(), view.GetFirstChild()->GetDlgItem(4));

        files::Replace(g_strFiguresPath + "adv\\SysIndex_own.xml", "<x><index group='a' name='b' offset='49'/></x>");
        files::Replace(g_strFiguresPath + "adv\\SysScheme_own.ini", "Columns=b\r\n");
        AdvViewArg = "own";
        // The desk name is taken up with parameter 1 alone: 10 leaves the columns as they were,
        // while 1 loads the "own" scheme, whose single named column makes a grid of 3.
        view.SendMessage(WM_HOSTVIEW_OPEN, 10);
        EXPECT_EQ(columns(), before);
        view.SendMessage(WM_HOSTVIEW_OPEN, 1);
        EXPECT_EQ(columns(), 3);
    }
    // The view's scope has ended and must have taken the hosted window along before the modules
    // are unloaded.
    EXPECT_FALSE(frame.GetFirstChild());
    UnloadOutsideModules();
}

TEST_F(HostedViews, NewsFillTheirPage)
{
    INFO_Init(g_strHomePath.c_str(), g_strUserPath.c_str());
    // The handle outlives the view's scope, so that the module can be asked afterwards about a
    // page it should no longer know.
    HWND page = 0;
    {
        CCjzxView view;
        Show(view);
        page = view.m_hWnd;
        ASSERT_TRUE(view.GetFirstChild());
        EXPECT_EQ(view.GetFirstChild()->GetClientRect(), CRect(0, 0, 800, 500));
        EXPECT_GT(static_cast<CListCtrl*>(view.GetFirstChild()->GetDlgItem(1))->GetItemCount(), 20);
    }
    EXPECT_FALSE(INFO_ProcessMsg(NewsPane, page, WM_SIZE, 0, 0));
}

TEST_F(HostedViews, APlugInHasAPageOfItsOwn)
{
    files::CreateFolder(g_strHomePath + "GNPlugins");
    files::Replace(g_strHomePath + "GNPlugins\\TE_Page.dll", "-");
    ASSERT_EQ(g_teModules.LoadAll(), 1);
    const auto count = [] { return std::ranges::count(ListPlugInFunctions(), int { CommandFirstPlugInPage }, &PlugInCommand::command); };
    g_UserRights.mainForce = 0;
    EXPECT_EQ(count(), 0) << "the user lacks its right";
    EXPECT_FALSE(OpenPlugInPage(CommandFirstPlugInPage));
    g_UserRights.mainForce = 1;
    EXPECT_EQ(count(), 1);
    EXPECT_FALSE(OpenPlugInPage(CommandFirstPlugInPage + 1));
    // The page is chosen before the view exists, and the view made next hosts it.
    EXPECT_TRUE(OpenPlugInPage(CommandFirstPlugInPage));
    CTopFuncView view;
    Show(view);
    EXPECT_EQ(g_heard, ""); // until it is asked for
    EXPECT_EQ(view.GetCurrentStock(), -1);
    // Showing comes before arranging, and the size passed on is that of the view. From then on the
    // plug-in's own market and code decide the current stock, which was -1 before.
    view.SendMessage(WM_ASSIST_SHOW);
    EXPECT_EQ(g_heard, "show;800x500;");
    const int index = g_stockTable->GetCodeIndex("600000", 1);
    EXPECT_EQ(view.GetCurrentStock(), index);
    g_heard.clear();
    EXPECT_TRUE(view.ShowInstrument(index));
    EXPECT_EQ(g_heard, "600000");
    g_teModules.Release();
}

} // namespace
