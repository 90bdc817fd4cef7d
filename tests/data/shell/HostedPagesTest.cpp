#include "data/bridge/OutsideModules.h"
#include "data/bridge/PlugInCommands.h"
#include "data/grids/BlockMenus.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/ContainerViews.h"
#include "data/info/hosted/FrameLibraryViews.h"
#include "data/shell/ChildFrames.h"
#include "data/shell/Openers.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/tradecore/PaperClient.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Lists.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// Global because the tool exports are plain functions without a context to carry. SetUp empties
// it, so entries from an earlier test can't be mistaken for new ones.
std::vector<std::string> g_heard;

struct CRecordingContainer : IF10Wnd
{
    void MoveTo(int, int, int, int, int) override {}
    // Cuts the figures folder off the front, so that expectations don't depend on where the test
    // runs. A path shorter than that folder would make substr throw.
    int Load(const std::string& path, const std::string& parameter, const std::string& entry, Origin) override
    {
        g_heard.push_back(path.substr(g_strFiguresPath.size()) + "|" + parameter + "|" + entry);
        return 1;
    }
};

int Yes() { return 1; }
int No() { return 0; }
int RunTool(int code, WPARAM wParam, LPARAM)
{
    g_heard.push_back(text::Format("%d,%zu", code, static_cast<size_t>(wParam)));
    return 0;
}
void EndTool() { g_heard.push_back("end"); }

// The two answers are template parameters because an export has to be a plain function: each
// combination gets its own module without any state.
template <int (*Register)(), int (*Init)()>
modules::CRegistration ToolModule(const char* name)
{
    using modules::Export;
    return { name,
        { Export("RegisterCallBack", Register), Export("InitDBTool", Init), Export("DBToolFunc", RunTool),
            Export("UnInitDBTool", EndTool) } };
}
// Each entry stops at another stage of loading: Half lacks three of the exports, Deaf answers 0 to
// the registration and Unwilling answers 0 to the initialisation. Only Sound gets through.
const modules::CRegistration tools[] = {
    ToolModule<Yes, Yes>("Sound.dll"),
    ToolModule<No, Yes>("Deaf.dll"),
    ToolModule<Yes, No>("Unwilling.dll"),
    { "Half.dll", { modules::Export("RegisterCallBack", Yes) } },
};

struct HostedPages : Terminal
{
    void SetUp() override
    {
        Start({ "offline" });
        HearMessages();
        // Comes after the start, so that nothing recorded while the program came up is counted.
        g_heard.clear();
    }
    void Follow(std::string_view command)
    {
        RunLinkCommand(command);
        robot.Rest();
    }
    std::string Export() // the bytes of the file
    {
        constexpr int nameEdit = 105;
        const std::string path = g_strUserPath + "rows.txt";
        // Without this a file left by an earlier export could be read back and hide that nothing
        // was written.
        files::Delete(path);
        answer = IDCANCEL; // it isn't opened
        // Queued before the command is sent: the robot fills in the file name while the dialog
        // holds up SendMessage below.
        robot.Later([&] {
            CWnd::GetActiveWindow()->SetDlgItemText(nameEdit, path);
            robot.Key(VK_RETURN);
        });
        frame->SendMessage(WM_COMMAND, CommandExport);
        // A file that was never written reads as empty text, so a caller's search fails instead of
        // the read.
        return files::Read(path).value_or("");
    }
    static std::string PageInFront() { return GetPageKind(g_viewList.ActiveView())->name; }
};

TEST_F(HostedPages, EachOpensByItsLinkAndClosesAgain)
{
    for (const auto& [link, page] : std::initializer_list<std::pair<const char*, const char*>> { { "py_a", "Py" },
             { "multipy_a", "MultiPy" }, { "pyweb", "PyWeb" }, { "info2_0", "Cjzx2" }, { "browse_0", "DBBrowse" }, { "hgadv", "HGAdv" } }) {
        Follow(link);
        EXPECT_EQ(PageInFront(), page);
        // These two pages are expected to have no child window here, which the comparison below
        // expresses as an empty rectangle. On the others the first child must fill the whole
        // client area.
        const bool isBlank = std::string_view(page) == "DBBrowse" || std::string_view(page) == "HGAdv";
        const CView* view = g_viewList.ActiveView();
        EXPECT_EQ(view->GetFirstChild() ? view->GetFirstChild()->GetClientRect() : CRect(), isBlank ? CRect() : view->GetClientRect())
            << page;
        CloseViewByName(page);
        robot.Rest();
        EXPECT_FALSE(FindOpenView(page));
    }
    EXPECT_TRUE(messages.empty());
}

TEST_F(HostedPages, ALinkNamesScriptAndParameterAndNoOtherFile)
{
    InitDataEngineOnce();
    // The recording container takes the place of the engine's window. Both pointers are replaced
    // together, since what this one makes with new the other has to delete.
    CreateF10Wnd = [](HWND, const CRect&, std::uint32_t, int) -> IF10Wnd* { return new CRecordingContainer; };
    DestroyF10Wnd = [](IF10Wnd* window) { delete window; };
    CView* page = ActivateViewByName("Py");
    // The first @ after the start divides script from parameter: a@1@2 loads a.qzv with 1@2. A
    // leading @ belongs to the name, so @a loads @a.qzv. An unknown way of opening and a name that
    // climbs out of the folder load nothing.
    const struct
    {
        const char* name;
        WPARAM how;
        const char* loaded;
    } cases[] = {
        { "a@1@2", OpenLinkedPage, "py\\a.qzv|1@2|InitContainer" }, { "a@", OpenLocalPage, "py\\a.qzv||InitContainer" },
        { "@a", OpenLinkedPage, "py\\@a.qzv||InitContainer" }, { "a", 2, "" }, { "..\\a", OpenLinkedPage, "" },
    };
    for (const auto& one : cases) {
        // Another page goes in front first, so the last check proves that the message itself
        // brings the page back, even when nothing is loaded.
        ActivateViewByName("Grid");
        // The empty entry stands for nothing loaded, and it keeps back() valid when the container
        // isn't called.
        g_heard = { "" };
        PyPageName = one.name;
        page->SendMessage(WM_HOSTVIEW_OPEN, one.how);
        EXPECT_EQ(g_heard.back(), one.loaded) << one.name;
        EXPECT_EQ(PageInFront(), "Py");
    }
}

TEST_F(HostedPages, TheBarBesideThePageChoosesItsScript)
{
    files::CreateFolder(g_strFiguresPath + "multipy");
    files::Replace(g_strFiguresPath + "multipy\\b.qzv", "<list><row name='second'/><row name='x'/></list>");
    // Must be in place before the page is activated below, since the bar beside it is built from
    // this definition.
    files::Replace(OutLookBarDefinition(), "[group]\na=http://q.test/multipy_a\nb=http://q.test/multipy_b\n");
    const CView* page = ActivateViewByName("MultiPy");
    auto* holder = dynamic_cast<CChildFrame_OutBar*>(page->GetParent());
    ASSERT_TRUE(holder);
    // Entries count from 0 and the group has two, so 2 is past the end and is refused with 0,
    // while 1 is the link to multipy_b, whose list begins with the row named second.
    EXPECT_EQ(holder->CallOutLookBar(0, 2, 1), 0);
    EXPECT_EQ(holder->CallOutLookBar(0, 1, 1), 1);
    robot.Rest();
    EXPECT_EQ(FindInside<CListCtrl>(*page)->GetItemText(0, 0), "second");
    CRect bar, view;
    FindInside<CTreeCtrl>(*holder)->GetParent()->GetWindowRect(&bar);
    page->GetWindowRect(&view);
    EXPECT_EQ(bar.right, view.left);
    EXPECT_EQ(bar.Height(), view.Height());
}

TEST_F(HostedPages, TheListOfAScriptIsExported)
{
    for (const char* folder : { "py", "reportdata" })
        files::CreateFolder(g_strFiguresPath + folder);
    // The first line names the column and the second holds its value. The topic script reaches the
    // word through its query, the plain list carries it itself, and so one search serves both.
    files::Replace(g_strFiguresPath + "reportdata\\1.txt", "T001\nfirst\n");
    for (const char* script : { "<list><row name='first'/><row name='x'/></list>",
             "<topic><grid query='select T001 from 1'><column title='t' field='T001' kind='text'/></grid></topic>" }) {
        files::Replace(g_strFiguresPath + "py\\a.qzv", script);
        Follow("py_a");
        EXPECT_NE(Export().find("first"), std::string::npos) << script;
    }
}

TEST_F(HostedPages, TheIndicatorDeskIsExportedWithAllItsRows)
{
    files::CreateFolder(g_strFiguresPath + "adv");
    files::Replace(g_strFiguresPath + "adv\\HQIndex.ini", "[行情]\r\n现价=102,20,price\r\n");
    frame->SendMessage(WM_COMMAND, CommandIndicatorDesk);
    robot.Rest();
    const auto* table = FindInside<CListCtrl>(*g_viewList.ActiveView());
    ASSERT_TRUE(table && table->GetItemCount() > 0);
    const std::string written = Export();
    // The file has one line more than the table has rows: 10 rows would give 11 line ends.
    EXPECT_EQ(std::ranges::count(written, '\n'), table->GetItemCount() + 1);
    EXPECT_NE(text::Find(written, "现价"), std::string::npos);
}

TEST_F(HostedPages, TheIndicatorDeskStaysWithTheConceptThoughTheUserCallsABlockAlike)
{
    ASSERT_FALSE(g_conceptBlocks.empty());
    // Gives the user's block the name of the first concept, so that the box holds the same text
    // twice.
    g_userBlocks = { { g_conceptBlocks[0].name, "JIA", {} } };
    WriteBlockCodes(FirstOwnBlock, {});
    frame->SendMessage(WM_COMMAND, CommandIndicatorDesk);
    robot.Rest();
    auto* lists = FindInside<CComboBox>(*g_viewList.ActiveView());
    ASSERT_TRUE(lists);
    const int own = lists->FindStringExact(-1, g_conceptBlocks[0].name);
    // The search begins behind the given entry and wraps round at the end. With a single match it
    // would return own again, which the assertion below catches.
    const int shown = lists->FindStringExact(own, g_conceptBlocks[0].name);
    ASSERT_LT(own, shown);
    lists->SetCurSel(shown);
    // A refresh that looked up the selection by its name would land on the user's block, the
    // earlier of the two.
    g_viewList.ActiveView()->SendMessage(WM_REFRESH_VIEWS);
    EXPECT_EQ(lists->GetCurSel(), shown);
}

TEST_F(HostedPages, AMissingEngineLeavesAMessageAndAnEmptyPage)
{
    InitDataEngineOnce();
    CreateF10Wnd = nullptr;
    Follow("pyweb");
    EXPECT_EQ(messages, std::vector<std::string> { "组件创建失败!请检查文件的完整性!" });
    EXPECT_EQ(PageInFront(), "PyWeb");
    Follow("py_a");
    EXPECT_FALSE(g_viewList.ActiveView()->GetFirstChild());
}

TEST_F(HostedPages, AFaultyToolModuleKeepsItsPageClosedAndTheProgramOpen)
{
    // Pairs each module with what the user is told. A module whose initialisation answers 0 is
    // turned away without a message.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        { "Gone.dll", { "找不到文件\n" + ShowPath(g_strHomePath + "DBTool\\Gone.dll") } }, { "Half.dll", { "接口错误" } },
        { "Deaf.dll", { "注册回调接口错误" } }, { "Unwilling.dll", {} },
    };
    for (const auto& [module, said] : cases) {
        messages.clear();
        EXPECT_FALSE(CChildFrame_DBTool(module).CreateInFrame(frame, "")) << module;
        EXPECT_EQ(messages, said);
    }
    // Neither the tool's function nor its closing export may have been called for a module that
    // was turned away.
    EXPECT_TRUE(g_heard.empty());
    EXPECT_TRUE(ActivateViewByName("DBTool"));
}

TEST_F(HostedPages, TheToolModuleHearsTheCommandsOfItsFrame)
{
    CChildFrame_DBTool page("Sound.dll");
    ASSERT_TRUE(page.CreateInFrame(frame, ""));
    page.ActivateFrame();
    for (const int command : { 931, 938, 944, 12345 })
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    page.SendMessage(WM_CLOSE);
    // A command number that the frame doesn't know itself, 12345, reaches the tool as the argument
    // of code 1005. Closing the page adds the final entry.
    EXPECT_EQ(g_heard, (std::vector<std::string> { "1000,0", "1002,0", "1005,12345", "end" }));
}

TEST_F(HostedPages, TheNewsKeepTheInstrumentThatTheUserCameFrom)
{
    for (const char* code : { "600000", "000001" }) {
        OpenCodeInComView(g_stockTable->FindCodeRecordAnyMarket(code));
        ActivateViewByName("Cjzx");
        EXPECT_EQ(CodeInFront(), code);
    }
}

TEST_F(HostedPages, APlugInGetsStatisticsOnlyFromAHostThatGrantsThem)
{
    int asked = 0;
    g_shell.isFrameShown = [] { return true; };
    // The comparison adds 1 for a request for statistics and 0 for whatever else is sent to the
    // frame.
    g_shell.sendToFrame = [&asked](std::uint32_t message, WPARAM, LPARAM) -> LRESULT { return asked += message == WM_REFRESH_STATISTICS; };
    TeModule module {};
    module.info.dataNeeds = 2;
    g_bHqConnected = 1;
    for (const int isGranted : { 1, 0 }) {
        // Otherwise the silence of the second round could come from the stamp of the first one and
        // not from the missing grant.
        ResetRefreshStamps();
        asked = 0;
        g_HostOptions.secondCodeSet = isGranted;
        RefreshForPlugIn(module);
        EXPECT_EQ(asked > 0, isGranted != 0);
    }
    g_bHqConnected = 0;
}

TEST_F(HostedPages, OneBrokerKeepsThemForItsCustomersHoweverTheyAreOpened)
{
    // The program is taken down and started again by hand, so that it comes up with the broker's
    // configuration already written.
    TearDown();
    const std::string configuration = g_strHomePath + "Revazez.dll";
    ini::SetInt(configuration, "Version", "PaperTrade", 1);
    for (const char* broker : { "PaperBroker", "Broker2" })
        ini::SetText(configuration, "Version", broker, "某某证券");
    SetUp();

    // A command of 0 means that the page is reached by the link instead.
    struct Way
    {
        const char* page;
        int command;
        const char* link = "";
    };
    const Way ways[] = {
        { "Cjzx", CommandNews }, { "Cjzx", CommandRelatedNews }, { "Cjzx", 0, "info_1_0_0" }, { "Cjzx2", CommandDeepNews },
        { "Cjzx2", 0, "info2_1" }, { "JJAdv", CommandFundScreening }, { "BKAdv", CommandSectorComparison },
        { "BKCwzb", CommandSectorStatements }, { "Cwzb", CommandShareStatements }, { "Cwzb", 0, "cwzb" },
        { "MultiPy", CommandMultiItemData }, { "MultiPy", 0, "outbar_0_1_1" }, { "DBTool", CommandMetadataPlatform },
        { "DBAdv", CommandIndicatorDesk }, { "Topic", 0, "topic_a" },
    };
    // Starts each way from the grid with no messages, so a refusal shows as Grid staying in front
    // and can't be left over from the way before.
    const auto go = [this](const Way& way) {
        ActivateViewByName("Grid");
        messages.clear();
        if (way.command)
            frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(way.command));
        else
            RunLinkCommand(way.link);
        robot.Rest();
        return PageInFront();
    };
    const std::vector<std::string> refusal { "您的权限不够,请登录Quelmar内嵌交易系统!" };
    // A marker: a refused link must not leave its own script name behind for the page that is
    // opened next.
    PyPageName = "shown";
    for (const Way& way : ways) {
        EXPECT_EQ(go(way), "Grid") << way.command << way.link;
        EXPECT_EQ(messages, refusal) << way.command << way.link;
        EXPECT_FALSE(FindOpenView(way.page)) << way.command << way.link;
        EXPECT_EQ(PyPageName, "shown") << "the next page would take another";
    }
    // The counterpart: a page outside the restriction opens without a login and without a message.
    EXPECT_EQ(go({ "HomePage", CommandHomePage }), "HomePage");
    EXPECT_TRUE(messages.empty());

    robot.Later([this] { robot.Key(VK_RETURN); }); // opens the account
    ASSERT_TRUE(g_paperClient.Login("880012345", "secret"));
    for (const Way& way : ways)
        EXPECT_EQ(go(way), way.page) << way.command << way.link;

    // A failed login takes the right away again. The open page stays, but the first way is refused
    // once more.
    EXPECT_FALSE(g_paperClient.Login("880012345", "another"));
    EXPECT_EQ(PageInFront(), "Topic") << "what is open stays";
    EXPECT_EQ(go(ways[0]), "Grid");
    EXPECT_EQ(messages, refusal);
}

TEST_F(HostedPages, ListsOfWarrantsNeedTheRightAndTheOthersKeepTheirCommands)
{
    // Two of the three lists are of warrants. Without the right only the middle one remains, and
    // it keeps the command of its place in the file, first + 1, rather than moving up to first +
    // 0.
    files::Replace(g_strUserPath + "hq_cache\\hkblock.dat", "#恒指权证\r\n#蓝筹股\r\n#牛熊证\r\n");
    for (const int right : { 1, 0 }) {
        g_UserRights.hongKong = right;
        CMenu menu = BuildBlockMenu(HongKongBlocks);
        EXPECT_EQ(menu.GetMenuItemCount(), right ? 3 : 1);
        EXPECT_EQ(menu.GetMenuItemID(0), CommandFirstHongKongBlock + !right);
    }
}

TEST_F(HostedPages, TheModulesOfAnEditionOpenTheirLinks)
{
    const std::string configuration = g_strHomePath + "Revazez.dll";
    // Entry 5 has no link, and entry 6 links to itself, so following it must come to an end.
    // Neither may stand behind SUP in the list of functions.
    for (const auto& [key, value] : { std::pair { "Name4", "SUP" }, { "Link4", "http://q.test/hgadv" }, { "Name5", "no link" },
             { "Name6", "circle" }, { "Link6", "http://q.test/module6" } })
        ini::SetText(configuration, "Modules", key, value);
    EXPECT_EQ(ListPlugInFunctions().back().text, "SUP");
    EXPECT_EQ(ListPlugInFunctions().back().command, CommandBlockSupStatistics);
    Follow("MODULE6");
    Follow("MODULE4");
    EXPECT_EQ(PageInFront(), "HGAdv");
}

} // namespace
