// Basic data and notices in the running program.

#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/ids/PageReload.h"
#include "data/ids/TextCommands.h"
#include "data/info/InfoSearchDlg.h"
#include "data/info/texts/NewsView.h"
#include "data/info/texts/TxtView.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ExternUnit.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/DialogRequests.h"
#include "data/shell/Openers.h"
#include "data/store/blocks/UserBlocks.h"
#include "quotehost/CompanyTexts.h"
#include "quotehost/Texts.h"
#include "tests/data/shell/Life.h"

namespace
{

bool Has(const std::string& whole, std::string_view part) { return text::Find(whole, part) != std::string::npos; }

class TextPages : public Life
{
protected:
    void TearDown() override
    {
        Life::TearDown();
        InfoSearchWords.clear();
    }

    template <typename View>
    static View& InFront()
    {
        return dynamic_cast<View&>(*g_viewList.ActiveView());
    }
    static std::string Shown()
    {
        auto* basic = dynamic_cast<CTxtView*>(g_viewList.ActiveView());
        return basic ? basic->GetContent().GetText().GetWindowText() : InFront<CNewsView>().GetDlgItemText(CNewsView::TextId);
    }
    bool Shows(const std::string& part)
    {
        return robot.WaitUntil([&] { return Has(Shown(), part); }, patience);
    }
    static CListCtrl& List(int id) { return dynamic_cast<CListCtrl&>(*InFront<CNewsView>().GetDlgItem(id)); }
    void Choose(int list, int item) { List(list).SetItemState(item, LVIS_SELECTED, LVIS_SELECTED); }
};

TEST_F(TextPages, KeysStepThroughCategoriesSourcesAndTheGridsList)
{
    GoOnline();
    const std::string first = CodeInFront();
    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("最新提示"));
    EXPECT_TRUE(Has(Shown(), first));
    robot.Key(VK_BACK);
    EXPECT_TRUE(Shows("行业市值排名"));
    robot.Key(VK_SPACE);
    robot.Key(VK_SPACE);
    EXPECT_TRUE(Shows("董事长"));

    robot.Key(VK_PRIOR, CRobot::Control); // from the first to the last, in the same category
    EXPECT_NE(CodeInFront(), first);
    EXPECT_TRUE(Shows("(" + CodeInFront() + ")"));
    EXPECT_TRUE(Has(Shown(), "董事长"));
    robot.Key(VK_NEXT, CRobot::Control);
    EXPECT_EQ(CodeInFront(), first);

    robot.Key(VK_TAB);
    EXPECT_TRUE(Shows("近期行情"));
    robot.Key(VK_TAB);
    EXPECT_TRUE(Shows("权息资料"));
    MSG enter { .hwnd = g_viewList.ActiveView()->m_hWnd, .message = WM_KEYDOWN, .wParam = VK_RETURN };
    g_viewList.ActiveView()->PreTranslateMessage(&enter);
    EXPECT_TRUE(dynamic_cast<CComView*>(g_viewList.ActiveView())) << "the next key would be for the texts";
    robot.Key(VK_ESCAPE);
    robot.Key(VK_ESCAPE);
    EXPECT_FALSE(dynamic_cast<CTxtView*>(g_viewList.ActiveView()));
}

// Whoever types on means the texts: PageDown would take him to the next share, for which he may then begin an order.
TEST_F(TextPages, EnterLeadsToThemAlsoFromAChartThatStillWaitsForItsBars)
{
    GoOnline();
    host->SetBehaviour({ .silentTypes = { wire::TypeBars } });
    robot.Key(VK_RETURN);
    ASSERT_TRUE(InFront<CComView>().GetChart(FXT_UNIT));
    robot.Key(VK_RETURN);
    robot.Rest();
    EXPECT_TRUE(dynamic_cast<CTxtView*>(g_viewList.ActiveView()));
}

TEST_F(TextPages, EscLeadsBackToThePlaceInTheListThatTheUserHasSteppedTo)
{
    GoOnline();
    auto* list = dynamic_cast<InstrumentView*>(g_viewList.ActiveView());
    ASSERT_TRUE(list);
    const std::string first = CodeInFront();
    robot.Key(VK_RETURN);
    robot.Key(VK_NEXT);
    const std::string inCharts = CodeInFront();
    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("(" + inCharts + ")"));
    robot.Key(VK_F5); // the chart lies above its text now
    robot.Key(VK_ESCAPE);
    robot.Key(VK_ESCAPE);
    ASSERT_EQ(GetActiveInstrumentView(), list);
    EXPECT_NE(inCharts, first);
    EXPECT_EQ(CodeInFront(), inCharts);

    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("最新提示"));
    robot.Key(VK_NEXT, CRobot::Control);
    const std::string inTexts = CodeInFront();
    robot.Key(VK_ESCAPE);
    ASSERT_EQ(GetActiveInstrumentView(), list);
    EXPECT_NE(inTexts, inCharts);
    EXPECT_EQ(CodeInFront(), inTexts);

    robot.Key(VK_RETURN);
    const auto* chart = GetActiveInstrumentView();
    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("最新提示"));
    ASSERT_TRUE(ShowInstrumentInActiveView(0, "600000")); // as one who types it
    robot.Key(VK_ESCAPE);
    ASSERT_EQ(GetActiveInstrumentView(), chart);
    EXPECT_NE(inTexts, "600000");
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(TextPages, BehindAPageWithoutInstrumentStandsTheOneLastLookedAt)
{
    GoOnline();
    frame->SendMessage(WM_COMMAND, CommandBasicData);
    ASSERT_TRUE(Shows("最新提示"));
    frame->SendMessage(WM_COMMAND, CommandBack);
    OpenCodeInComView(g_stockTable->FindCodeRecord("600000", Shanghai));
    ActivateViewByName("DBTool");
    frame->SendMessage(WM_COMMAND, CommandBasicData);
    EXPECT_TRUE(Shows("(600000)"));
}

TEST_F(TextPages, TheHostsTextsFitTheStoredFigures)
{
    GoOnline();
    ASSERT_TRUE(robot.WaitUntil([] { return g_bDsConnected != 0; }, patience));
    robot.Key(VK_F10);
    const auto show = [](const CodeRecord* code) { InFront<CTxtView>().ShowInstrument(g_stockTable->GetGlobalIndex(code)); };
    const auto firstOf = [](int market) {
        int index = FirstExtendedIndex;
        while (g_stockTable->GetCodeRecord(index)->market != market)
            ++index;
        return g_stockTable->GetCodeRecord(index);
    };
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    show(share);
    EXPECT_TRUE(Shows(text::Format("%.2f亿股", share->finance.totalShares / 10000)));
    for (const auto& [market, word] : { std::pair(31, "每股盈利"), { 33, "基金经理" }, { 47, "合约乘数" } }) {
        show(firstOf(market));
        EXPECT_TRUE(Shows(word)) << market;
    }
}

TEST_F(TextPages, ALongTextComesWholeAndCanBeSearched)
{
    GoOnline();
    TxtViewSource = TradingSource;
    robot.Key(VK_F10);
    Find("600000"); // the text has the focus, and still the keys are the program's
    ASSERT_TRUE(dynamic_cast<CTxtView*>(g_viewList.ActiveView()));
    ASSERT_TRUE(Shows("(600000)"));
    robot.Key('Z', CRobot::Alt);
    EXPECT_TRUE(IsCodeInFavorites(g_stockTable->FindCodeRecord("600000", Shanghai)));

    robot.Key(VK_SPACE);
    const auto board = host->Market().Board();
    const std::string whole = CompanyTexts(board->Day(), *board->Find(Shanghai, "600000"), TradingSource)[1].text;
    ASSERT_GT(whole.size(), 30720u);
    ASSERT_TRUE(Shows(whole + "\r\n\r\n提示"));

    InDialog<CInfoSearchDlg>([](CInfoSearchDlg& dialog) {
        dialog.SetDlgItemText(CInfoSearchDlg::WordsCombo, "涨跌幅");
        dialog.OnOK();
    });
    frame->SendMessage(WM_COMMAND, CommandSearchTexts);
    CReaderEdit& text = InFront<CTxtView>().GetContent().GetText();
    int caret = 0, end = 0;
    text.GetSel(caret, end);
    EXPECT_EQ(text.GetTextRange(caret, caret + 6), "涨跌幅");
}

TEST_F(TextPages, AWordThatStandsInAnotherCategoryOpensIt)
{
    GoOnline();
    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("最新提示"));
    ASSERT_FALSE(Has(Shown(), "董事长"));
    InDialog<CInfoSearchDlg>([](CInfoSearchDlg& dialog) {
        dialog.SetDlgItemText(CInfoSearchDlg::WordsCombo, "董事长");
        dialog.OnOK();
    });
    frame->SendMessage(WM_COMMAND, CommandSearchTexts);
    EXPECT_TRUE(Shows("董事长"));
}

// A page that gives all requests one id, as the pages of units do.
class CUnitHost : public CWnd
{
public:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_SET_REQUEST_VIEW)
            return m_id = m_id ? m_id : TakeDialogRequestId(m_hWnd, KindMultiUnitDlg);
        if (message == WM_QUOTE_REPLY)
            unit->ProcessMsg(message, g_replies[wParam].header.routingTag % 256, static_cast<LPARAM>(wParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }
    void BeginAnew() { m_id = 0; }
    CUnit* unit = nullptr;

private:
    std::uint16_t m_id = 0;
};

TEST_F(TextPages, TheUnitShowsOnlyWhatWasAskedLast)
{
    GoOnline();
    CUnitHost page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 800, 500), frame, 0);
    const UnitCreateBlock block { .Host = &page, .Type = F10_UNIT };
    CExternUnit unit(&block);
    page.unit = &unit;
    CWnd& content = *page.GetFirstChild()->GetFirstChild();
    const auto shows = [&](const char* part) {
        return robot.WaitUntil([&] { return Has(content.GetDlgItemText(CF10TextComponent::TextId), part); }, patience);
    };
    // After a login the page in front begins anew and drops what others have asked: the unit's timer asks again.
    const auto showsInTime = [&](const char* part) {
        return robot.WaitUntil(
            [&] {
                content.SendMessage(WM_TIMER, CLostWindowReplies::Timer);
                return Has(content.GetDlgItemText(CF10TextComponent::TextId), part);
            },
            patience);
    };

    for (const char* code : { "999999", "600000" })
        unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex(code, Shanghai)), 0);
    ASSERT_TRUE(showsInTime("(600000)")); // in the category that a unit showed last
    for (const int category : { 2, 1 })
        content.SendMessage(WM_COMMAND, CF10TextComponent::FirstCategoryId + category);
    ASSERT_TRUE(showsInTime("董事长"));
    EXPECT_FALSE(Has(content.GetDlgItemText(CF10TextComponent::TextId), "资产负债"));

    // While the user steps on, the page and others in front of it drop what was asked: it is asked for again at once.
    for (const bool isPageAnew : { true, false }) {
        host->SetBehaviour({ .delayMilliseconds = 300 });
        for (const char* code : { "601398", "999999", "600000" })
            unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex(code, Shanghai)), 0);
        g_quoteConnections[0]->SetQueueLength(0);
        EXPECT_TRUE(unit.IsLoading());
        if (isPageAnew)
            page.BeginAnew();
        isPageAnew ? unit.ProcessMsg(WM_PAINT, 1, 0) : unit.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
        host->SetBehaviour({});
        EXPECT_TRUE(shows("董事长")) << isPageAnew;
    }

    // Without a link the text stays; with the next one the unit asks again.
    host->Stop();
    ASSERT_TRUE(robot.WaitUntil(IsGone, patience));
    content.SendMessage(WM_COMMAND, CF10TextComponent::FirstCategoryId);
    EXPECT_TRUE(Has(content.GetDlgItemText(CF10TextComponent::TextId), "董事长"));
    unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", Shanghai)), 0);
    StartHost();
    frame->PostMessage(WM_QUOTE_RECONNECT, 0, 0); // else it comes to that in its own time
    ASSERT_TRUE(robot.WaitUntil(IsBack, patience));
    unit.ProcessMsg(WM_PAGE_RELOAD, 0, 0);
    EXPECT_TRUE(showsInTime("董事长"));
}

TEST_F(TextPages, ATextWhoseReplyNeverComesIsAskedForAgain)
{
    GoOnline();
    const std::string headline = NewsOf(host->Market().Board()->Day(), 0)[0].title;
    const struct
    {
        std::uint16_t lost;
        int command;
        std::string text;
    } cases[] = { { wire::TypeF10Categories, CommandBasicData, "最新提示" }, { wire::TypeF10Text, CommandBasicData, "最新提示" },
        { wire::TypeNewsList, CommandAnnouncements, headline } };
    for (const auto& each : cases) {
        const int before = host->RequestCount(each.lost);
        host->SetBehaviour({ .silentTypes = { each.lost } });
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(each.command));
        ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(each.lost) > before; }, patience)) << each.lost;
        host->SetBehaviour({});
        CWnd& page = *g_viewList.ActiveView();
        CWnd* waiting = each.command == CommandBasicData ? page.GetFirstChild() : &page;
        EXPECT_TRUE(robot.WaitUntil(
            [&] {
                waiting->SendMessage(WM_TIMER, 1);
                return Has(Shown(), each.text);
            },
            patience))
            << each.lost;
        frame->SendMessage(WM_COMMAND, CommandBack);
    }
}

TEST_F(TextPages, ATextThatIsLongOnItsWayShowsAllTheSame)
{
    GoOnline();
    const std::string headline = NewsOf(host->Market().Board()->Day(), 0)[0].title;
    host->SetBehaviour({ .delayMilliseconds = 300 });
    for (const auto& [command, text] : { std::pair(CommandBasicData, std::string("最新提示")), { CommandAnnouncements, headline } }) {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        CWnd& page = *g_viewList.ActiveView();
        CWnd* waiting = command == CommandBasicData ? page.GetFirstChild() : &page;
        const auto shows = [&] {
            for (int seconds = 0; seconds <= 20; seconds += 5) // the host takes longer than the page is patient
                waiting->SendMessage(WM_TIMER, CLostWindowReplies::Timer);
            return Has(Shown(), text);
        };
        EXPECT_TRUE(robot.WaitUntil(shows, patience)) << text;
    }
}

TEST_F(TextPages, ReadersKeepTheirPlaceWhenTheLinkIsBack)
{
    GoOnline();
    const auto bringLinkBack = [] {
        auto& page = InFront<CTextPage>();
        page.RefreshLook(); // prices are no longer dim
        page.SendMessage(WM_PAGE_RELOAD, LinkIsBack);
    };
    TxtViewSource = TradingSource;
    Find("600000");
    robot.Key(VK_F10);
    ASSERT_TRUE(Shows("(600000)"));
    robot.Key(VK_SPACE);
    const auto board = host->Market().Board();
    ASSERT_TRUE(Shows(CompanyTexts(board->Day(), *board->Find(Shanghai, "600000"), TradingSource)[1].text));
    CReaderEdit& text = InFront<CTxtView>().GetContent().GetText();
    text.SetSel(10, 20);
    const std::string chosen = text.GetSelText();
    text.LineScroll(200);
    bringLinkBack();
    EXPECT_EQ(text.GetFirstVisibleLine(), 200);
    EXPECT_EQ(text.GetSelText(), chosen);

    frame->SendMessage(WM_COMMAND, CommandAnnouncements);
    const std::vector<NewsItem> notices = NewsOf(board->Day(), 0);
    ASSERT_TRUE(Shows(notices[0].title));
    Choose(CNewsView::TitlesId, 2);
    ASSERT_TRUE(Shows(notices[2].title));
    bringLinkBack();
    EXPECT_TRUE(Has(Shown(), notices[2].title));
}

TEST_F(TextPages, OfflineTheDownloadedTextShows)
{
    files::CreateFolder(g_strHistoryPath + "shf10");
    files::Replace(g_strHistoryPath + "shf10\\600000.Txt", std::string("存盘\0资料", 9));
    Start({ "offline" });
    Find("600000");
    robot.Key(VK_F10);
    EXPECT_EQ(Shown(), "存盘 资料");
    Find("601398");
    EXPECT_TRUE(Has(Shown(), "行情未连接"));
}

TEST_F(TextPages, NoticesComeInPagesAndStayForTheTimeWithoutALink)
{
    GoOnline();
    const std::vector<NewsItem> notices = NewsOf(host->Market().Board()->Day(), 0);
    const std::string cache = g_strUserPath + "info_cache\\";
    files::CreateFolder(cache);
    files::Replace(cache + "0101.txt", std::string(notices[0].text.size(), 'x')); // of another day, and just as long

    frame->SendMessage(WM_COMMAND, CommandAnnouncements);
    ASSERT_TRUE(Shows(notices[0].title));
    EXPECT_EQ(List(CNewsView::TitlesId).GetItemCount(), std::ssize(notices));

    host->SetBehaviour({ .delayMilliseconds = 50 });
    Choose(CNewsView::CategoriesId, 1);
    Choose(CNewsView::CategoriesId, 0);
    ASSERT_TRUE(robot.WaitUntil([] { return List(CNewsView::TitlesId).GetItemCount() > 0; }, patience));
    Choose(CNewsView::TitlesId, 2); // before the other pages have come
    host->SetBehaviour({});
    EXPECT_TRUE(Shows(notices[2].title));
    EXPECT_EQ(List(CNewsView::TitlesId).GetItemCount(), std::ssize(notices));
    Choose(CNewsView::TitlesId, 39);
    ASSERT_TRUE(Shows(notices[39].title));
    Choose(CNewsView::CategoriesId, 3);
    EXPECT_TRUE(Shows("今日提示"));
    Choose(CNewsView::CategoriesId, 4);
    EXPECT_TRUE(Shows("近期交易日"));

    frame->SendMessage(WM_COMMAND, CommandDisconnect);
    files::Replace(cache + "01.lst", *files::Read(cache + "01.lst") + "01100.txt第一百条\r\n\r\n");
    Choose(CNewsView::CategoriesId, 0);
    EXPECT_TRUE(Has(Shown(), notices[0].title));
    EXPECT_EQ(List(CNewsView::TitlesId).GetItemText(40, 0), "第一百条");
}

TEST_F(TextPages, TheListsOfNoticesEndWithAWholeRow)
{
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandAnnouncements);
    for (const int font : { 14, 28 }) {
        g_settings.fonts[2].height = font;
        InFront<CNewsView>().RefreshLook();
        CRect row;
        ASSERT_TRUE(List(CNewsView::CategoriesId).GetItemRect(0, &row));
        EXPECT_EQ(List(CNewsView::CategoriesId).GetClientRect().Height() % row.Height(), 0) << font;
    }
}

} // namespace
