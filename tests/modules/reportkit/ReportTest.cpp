/*
 * Tests the report, desk and topic windows against an invented market instead of a real host.
 * Answer plays the data callback and fills records at fixed byte offsets, while TakeCommand notes
 * which quotes a window asks for; the tests steer both through global variables, since plain
 * function pointers carry no state. A test that changes such a variable sets it back, because
 * later tests rely on the starting values. Pages, schemes and tables are written to a temporary
 * folder, and timer and header messages are sent directly, so no test waits for a clock.
 */
#include "modules/api/ReportTables.h"
#include "modules/reportkit/DeskWnd.h"
#include "modules/reportkit/ReportWnd.h"
#include "modules/reportkit/Sessions.h"
#include "modules/reportkit/TopicWnd.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Legible.h"
#include "platform/ui/Robot.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(ReportWindow, ShowsTheDataOrSaysWhyThereIsNone)
{
    const CTemporaryFolder folder;
    // The three bytes in front mark the text as UTF-8; they must not appear in the window.
    files::Replace(folder / "page.qzv", "\xEF\xBB\xBF" + text::ToUtf8("说明"));
    files::Replace(folder / "stock.xml", "<s><i 日期='20261225'/><i 日期='20261224'/></s>");
    CReportWnd window;
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0, nullptr));
    const auto text = [&window] { return window.GetDlgItem(1)->GetWindowText(); };

    // The third argument names no existing file, and the page is shown all the same.
    EXPECT_TRUE(window.Load(folder / "page.qzv", Origin::Own, "any"));
    EXPECT_EQ(text(), "说明");
    // With readable data the list takes the place of the text: each element is a row, each
    // attribute a column.
    EXPECT_TRUE(window.Load(folder / "page.qzv", Origin::Own, folder / "stock.xml"));
    EXPECT_TRUE(window.GetDlgItem(2)->IsWindowVisible());
    EXPECT_EQ(static_cast<CListCtrl*>(window.GetDlgItem(2))->GetItemText(1, 0), "20261224");
    // Neither file exists, so Load fails and the text returns with a message for the user.
    EXPECT_FALSE(window.Load(folder / "missing.qzv", Origin::Own, folder / "nojy.xml"));
    EXPECT_TRUE(window.GetDlgItem(1)->IsWindowVisible());
    EXPECT_EQ(text(), "请先登录交易,再查看该品种的资料。");
}

std::string g_followed;

TEST(ReportWindow, ACardLeadsToItsLink)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "page.qzv",
        "<cards title='a'><card title='b' text='c' link='http://qzvwx.test/ZXG'/><card title='d' link='http://example.test/'/></cards>");
    CReportWnd window;
    // The link comes with its length, so exactly that many characters are taken. The origin tells
    // whether the content came from outside.
    const auto follow = [](char*, short, char* link, long length, short, short, unsigned long origin) -> long {
        g_followed.append(link, static_cast<size_t>(length)).append(origin ? " from outside " : " ");
        return 1;
    };
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 200), nullptr, 0, follow));
    // Clicks both cards and hands back what was followed, emptying the record for the next round.
    const auto clickAll = [&window] {
        for (const int card : { 1, 2 })
            static_cast<CButton*>(window.GetDlgItem(3)->GetDlgItem(card))->Click();
        return std::exchange(g_followed, {});
    };
    EXPECT_TRUE(window.Load(folder / "page.qzv", Origin::Own, ""));
    EXPECT_FALSE(window.GetDlgItem(1)->IsWindowVisible());
    EXPECT_EQ(clickAll(), "http://qzvwx.test/ZXG http://example.test/ ");
    EXPECT_TRUE(window.Load(folder / "page.qzv", Origin::Outside, ""));
    EXPECT_EQ(clickAll(), "http://qzvwx.test/ZXG from outside http://example.test/ from outside ");
    // Data counts as coming from outside even when the page's origin is Own, so its links carry
    // that mark.
    EXPECT_TRUE(window.Load("", Origin::Own, folder / "page.qzv"));
    EXPECT_EQ(clickAll(), "http://qzvwx.test/ZXG from outside http://example.test/ from outside ") << "data that a host sent";
}

TEST(ReportWindow, StandsAloneUntilItIsClosed)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "page.txt", "说明");
    const auto pop = GetProcAddressAs<void (*)(const std::string&, int, int, const std::string&, const std::string&)>(
        LoadLibrary("ReportKit.dll"), "PopF10WndAsModalDlg");
    ASSERT_TRUE(pop);
    CRobot robot;
    std::string title;
    // The pop-up call returns only when its window closes, so the key press has to be arranged
    // beforehand. The title is read first, while the window still exists.
    robot.Later([&] {
        title = CWnd::GetActiveWindow()->GetWindowText();
        robot.Key(VK_ESCAPE);
    });
    pop("服务信息", 400, 300, folder / "page.txt", "");
    EXPECT_EQ(title, "服务信息");
}

// The previous close is 10, so 11 is a rise of 10 percent.
float g_priceOfFirst = 11;
std::string_view g_unfed; // whose host is gone
char g_marketOfLast = 1;

// A market of three instruments.
long Answer(char* code, short, short type, void* buffer, short count, tag_NTime, tag_NTime, unsigned char, unsigned long)
{
    constexpr const char* codes[] = { "600000", "600001", "600002" };
    // The sixth character tells the instruments apart: "600002" gives 2, an empty code 0.
    const int which = code[0] ? code[5] - '0' : 0;
    char* bytes = static_cast<char*>(buffer);
    if (type == 102) {
        MarketQuote quote {};
        quote.previousClose = 10;
        // The third instrument has no price yet; windows show "--" for it.
        quote.last = which == 2 ? 0.0f : which == 1 ? 9.0f : g_priceOfFirst;
        std::memcpy(buffer, &quote, sizeof quote);
        return 1;
    }
    if (type == 105) {
        const float shares = 1e8f * (which + 1);
        // Copied bytewise, because offset 49 is not aligned for a float.
        std::memcpy(bytes + 49, &shares, sizeof shares);
        return 1;
    }
    // Only codes that start with 60000 are known here, so 123456 has no name.
    if (type == 120 && std::string_view(code).starts_with("60000")) {
        // The angle brackets test that a name is shown as it is and never read as markup.
        std::strcpy(bytes + 8, "沅浦<银行>");
        const std::int16_t decimals = 2;
        std::memcpy(bytes + 31, &decimals, sizeof decimals);
        return 1;
    }
    // Answers whether the instrument is still fed; only the one named by g_unfed is not.
    if (type == 135)
        return g_unfed != code;
    if (type != CMarketReader::Categories)
        return 0;
    // A count of -1 asks for the size alone: 2201 bytes of head and three members of 15 bytes,
    // 2246 in all.
    if (count == -1)
        return 2201 + 3 * 15;
    bytes[0] = 1;
    std::strcpy(bytes + 1, "自选股");
    const std::int16_t members = 3;
    std::memcpy(bytes + 2001, &members, sizeof members);
    for (int i = 0; i < members; ++i) {
        // Each member is a market byte followed by its code. The third starts at 2201 + 30 = 2231,
        // its code at 2232.
        bytes[2201 + 15 * i] = i == members - 1 ? g_marketOfLast : 1;
        std::memcpy(bytes + 2202 + 15 * i, codes[i], 6);
    }
    return 1;
}

std::string g_asked; // whose quotes the desk wants

long TakeCommand(char*, short, char* data, long length, short command, short, unsigned long)
{
    // These two commands carry the list of wanted instruments; others are accepted without a
    // trace.
    if (command == 40 || command == 50)
        g_asked.assign(data, static_cast<size_t>(length));
    return 1;
}

TEST(ReportWindow, FillsInTheValuesOfItsInstrument)
{
    const CTemporaryFolder folder;
    files::CreateFolder(folder / "figs\\adv");
    // A line gives record, offset and kind, then optionally a factor and the decimals: 200000000
    // shares times 0.00000001 are shown as 2.0.
    files::Replace(folder / "figs\\adv\\HQIndex.ini", "现价=102,20,price\r\n流通(亿)=105,49,number,0.00000001,1\r\n");
    // Covers what must stay untouched: an unknown name, doubled braces that shrink to single ones,
    // and a brace that is never closed.
    files::Replace(folder / "text.qzv", "{名称}({代码}){参数}: {现价} {流通(亿)} {{代码}} {无此项} {");
    files::Replace(folder / "html.qzv", "<html><body><b>{名称}</b>{现价}</body></html>");
    const HMODULE kit = LoadLibrary("ReportKit.dll");
    const auto registerCallBack =
        GetProcAddressAs<int (*)(ModuleDataCallback, ModuleCommandCallback, ModuleQueryCallback)>(kit, "RegisterCallBack");
    registerCallBack(Answer, nullptr, nullptr);
    GetProcAddressAs<int (*)(const std::string&, const std::string&)>(kit, "InitDataEngin")(folder / "cache\\", folder / "Revazez.dll");
    CWnd parent;
    parent.Create("Parent", {}, WS_POPUP, CRect(0, 0, 300, 200), nullptr, 0);
    const auto create = GetProcAddressAs<IF10Wnd* (*)(HWND, const CRect&, std::uint32_t, int)>(kit, "CreateF10Wnd");
    // Declared after its parent and therefore destroyed before it.
    const std::unique_ptr<IF10Wnd> window(create(parent.m_hWnd, CRect(), WS_CHILD | WS_VISIBLE, 0));

    struct Case
    {
        const char *page, *subject, *shown;
    };
    for (const auto& [page, subject, shown] : {
             // What follows the bar replaces {参数}. It looks like a placeholder itself but is not
             // filled in a second time.
             Case { "text.qzv", "600001|{现价}", "沅浦<银行>(600001){现价}: 9.00 2.0 {600001} {无此项} {" },
             Case { "text.qzv", "123456", "--(123456): -- -- {123456} {无此项} {" },
             Case { "html.qzv", "600002", "沅浦<银行>--" },
         }) {
        EXPECT_TRUE(window->Load(folder / page, subject, "InitContainer", Origin::Own));
        EXPECT_EQ(text::Trim(parent.GetFirstChild()->GetDlgItem(1)->GetWindowText()), shown);
    }
    // The module stays loaded after this test, so it is not left with the callback.
    registerCallBack(nullptr, nullptr, nullptr);
    GetProcAddressAs<int (*)()>(kit, "UnInitDataEngin")();
}

// Sets up the invented market and two sources of indicators, which the desk joins into one list.
class Desk : public testing::Test
{
protected:
    Desk()
    {
        market.Use(Answer);
        // Offset 158, record 1 and offset -4 are entries that the desk has to leave out.
        files::Replace(folder / "hq.ini",
            "[行情]\r\n现价=102,20,price\r\n涨幅%=102,20,rise\r\n越界=102,158,number\r\n未知=1,0,number\r\n负=102,-4,number\r\n");
        // The second source repeats 现价 with another offset; the name is still offered only once.
        files::Replace(folder / "sys.xml",
            "<x><index group='股本' name='流通(亿)' offset='49' factor='0.00000001' decimals='1'/><index name='现价' offset='0'/></x>");
    }
    CTemporaryFolder folder;
    CMarketReader market;
    CDeskFigures desk;
};

TEST_F(Desk, OffersWhatLiesInTheRecords)
{
    EXPECT_FALSE(desk.Load(folder / "none.ini", folder / "none.xml", ""));
    ASSERT_TRUE(desk.Load(folder / "hq.ini", folder / "sys.xml", ""));
    std::string names;
    for (const DeskIndex& index : desk.Indexes())
        names += index.name + "|";
    EXPECT_EQ(names, "现价|涨幅%|流通(亿)|");
}

TEST_F(Desk, APageOfTheQuoteGridShowsItsOwnGroup)
{
    constexpr int id = 7;
    const HMODULE kit = LoadLibrary("ReportKit.dll");
    const auto create =
        GetProcAddressAs<IDomainGridWnd* (*)(IIndicatorDesk*, HWND, HWND, const CRect&, std::uint32_t, int)>(kit, "CreateDomainGridWnd");
    ASSERT_TRUE(desk.Load(folder / "hq.ini", folder / "sys.xml", "") && create);
    CWnd parent;
    parent.Create("Parent", {}, WS_POPUP, CRect(0, 0, 300, 200), nullptr, 0);
    const std::unique_ptr<IDomainGridWnd> pane(create(&desk, parent.m_hWnd, parent.m_hWnd, {}, WS_CHILD, id));
    auto& grid = dynamic_cast<CListCtrl&>(*parent.GetDlgItem(id));
    const int ownColumns = 2; // code and name
    // No such pages are written: the part of the file name after dg_cfg_ picks the group. A name
    // that matches no group shows all three figures.
    for (const auto& [page, figures] : { std::pair("dg_cfg_股本.xml", 1), { "dg_cfg_行情.xml", 2 }, { "dg_cfg_none.xml", 3 } }) {
        pane->LoadPage(folder / "dg\\all\\" + page, nullptr, 0);
        EXPECT_EQ(grid.GetColumnCount(), ownColumns + figures) << page;
    }
}

TEST_F(Desk, HandsOutAPriceAsItIsWritten)
{
    MarketQuote quote {};
    quote.last = 3.99f;
    // 3.99f is a little more than 3.99 once widened to double, so the value must be rounded for
    // this exact comparison to hold.
    EXPECT_EQ(ValueOf({ "", "", DeskIndex::QuoteRecord, 20, DeskIndex::Price }, { quote }), 3.99); // a script may compare it
    // The number of decimals comes with the figures of the instrument, not with the indicator.
    EXPECT_EQ(TextOf({ .kind = DeskIndex::Price }, 1.234, { .decimals = 3 }), "1.234");
    EXPECT_EQ(TextOf({ .kind = DeskIndex::Price }, 3521.2, { .decimals = 1 }), "3521.2"); // a future
}

TEST_F(Desk, HasNoEarningsWhereNoStatementIsPublished)
{
    const DeskIndex units { .record = DeskIndex::FinanceRecord, .offset = 61 },
        earnings { .record = DeskIndex::FinanceRecord, .offset = 185 };
    FigureSource fund;
    const auto set = [&fund](size_t offset, float value) { std::memcpy(&fund.finance[offset], &value, sizeof value); };
    set(61, 5e8f);
    EXPECT_EQ(ValueOf(units, fund), 5e8);
    // Zero earnings count as missing while the total assets are zero too; once those are set, the
    // same zero is a real figure.
    EXPECT_EQ(ValueOf(earnings, fund), std::nullopt);
    set(89, 1e9f); // total assets: a company that earned nothing
    EXPECT_EQ(ValueOf(earnings, fund), 0);
}

TEST_F(Desk, WritesNoSignBeforeZero)
{
    // Rounding -0.004 to two decimals would otherwise print "-0.00". The sign returns as soon as a
    // digit remains, as with -0.01.
    for (const auto& [rise, shown] : { std::pair { 0.0, "0.00" }, { -0.004, "0.00" }, { 0.004, "0.00" }, { -0.01, "-0.01" } })
        EXPECT_EQ(TextOf({ .kind = DeskIndex::Rise }, rise, {}), shown);
}

TEST_F(Desk, FiguresThatFollowQuotesAreDimWhereTheirHostIsGone)
{
    ASSERT_TRUE(desk.Load(folder / "hq.ini", folder / "sys.xml", ""));
    CDeskWnd window(desk, market, nullptr);
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0));
    files::Replace(folder / "scheme.ini", "Columns=现价|流通(亿)\r\n");
    window.SetScheme(folder / "scheme.ini", "");
    auto& grid = *static_cast<CValueGrid*>(window.GetDlgItem(3));
    // Draws the grid into a picture and returns the strongest contrast of any pixel in the cell
    // with the window colour, which stands for the brightness of the text.
    const auto contrastOf = [&grid](int row, int column) {
        CRobot().Rest();
        CBitmap picture;
        grid.CopyPicture(&picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        CRect cell;
        grid.GetSubItemRect(row, column, 0, cell);
        double most = 0;
        for (int y = cell.top; y < cell.bottom; ++y)
            for (int x = cell.left; x < cell.right; ++x)
                most = std::max(most, GetContrast(dc.GetPixel(x, y), GetTheme().window));
        return most;
    };
    constexpr int price = 2, shares = 3;
    // Measured while all instruments are fed, as the standard for the comparisons below.
    const double live[] = { contrastOf(0, price), contrastOf(1, price) }, constant = contrastOf(1, shares);
    // The second round, with an empty code, brings the feed back and has to restore the contrast;
    // it also resets the global for later tests.
    for (const std::string_view gone : { "600001", "" }) {
        g_unfed = gone;
        window.SendMessage(WM_TIMER, 1);
        EXPECT_EQ(contrastOf(0, price), live[0]);
        // The price must lose more than a fifth of its contrast exactly when its host is gone.
        EXPECT_EQ(contrastOf(1, price) < 0.8 * live[1], !gone.empty());
        // The number of shares does not come from quotes, so it keeps its contrast.
        EXPECT_EQ(contrastOf(1, shares), constant);
    }
}

TEST_F(Desk, TheFiguresOfACompanyFollowItsPrice)
{
    files::CreateFolder(folder / "figs\\adv");
    files::Replace(folder / "figs\\adv\\HQIndex.ini", "现价=102,20,price\r\n");
    files::Replace(folder / "topic.xml", "<topic title='{名称}'><grid title='行情'><figure name='现价'/></grid></topic>");
    // Started after the indicator file is in place, since the figure in the topic is looked up
    // there.
    StartDataEngine(folder.Path());
    CTopicWnd window(market, TakeCommand);
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0) && window.Load(folder / "topic.xml"));
    window.SetSubject("600000");
    // Cleared after the subject is set, so that only what ShowGrid asks for is recorded.
    g_asked.clear();
    window.ShowGrid(1);
    const auto price = [&window] { return static_cast<CListCtrl*>(window.GetDlgItem(2))->GetItemText(0, 1); };
    EXPECT_EQ(price(), "11.00");
    EXPECT_TRUE(g_asked.ends_with("600000")) << "no other page may have asked for its quote";
    g_priceOfFirst = 12;
    // Sends the timer message directly; the new price has to show after this single tick.
    window.SendMessage(WM_TIMER, 2);
    EXPECT_EQ(price(), "12.00");
    g_priceOfFirst = 11;
    StopDataEngine();
}

TEST_F(Desk, ATopicTellsTheSmallestCompaniesApart)
{
    files::CreateFolder(folder / "figs\\reportdata");
    // Divided by the unit of 10000, 22.86 and 23.04 become 0.002286 and 0.002304. With only three
    // decimals both would read 0.002; five keep them apart.
    files::Replace(folder / "figs\\reportdata\\7.txt", "T001\tT002\n甲\t57143.03\n乙\t22.86\n丙\t\n丁\t23.04\n");
    files::Replace(folder / "topic.xml",
        "<topic title='a'><grid title='b' query='select T001,T002 from 7'><column title='公司' field='T001' kind='text'/>"
        "<column title='收益(亿元)' field='T002' unit='10000'/></grid></topic>");
    StartDataEngine(folder.Path());
    CTopicWnd window(market, TakeCommand);
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0) && window.Load(folder / "topic.xml"));
    window.ShowGrid(1);
    const auto& list = *static_cast<CListCtrl*>(window.GetDlgItem(2));
    std::string shown;
    NMLISTVIEW head {};
    // Imitates a click on the header of the list, whose control number is 2. The first click sorts
    // from high to low.
    head.hdr = { list.m_hWnd, 2, LVN_COLUMNCLICK };
    head.iSubItem = 1;
    window.SendMessage(WM_NOTIFY, 2, reinterpret_cast<LPARAM>(&head));
    for (int row = 0; row < list.GetItemCount(); ++row)
        shown += list.GetItemText(row, 0) + list.GetItemText(row, 1) + " ";
    // The row without a value comes last and shows "--".
    EXPECT_EQ(shown, "甲5.71430 丁0.00230 乙0.00229 丙-- ");
    StopDataEngine();
}

TEST_F(Desk, ATopicIsFilledAgainWhenNewerTablesCome)
{
    // Writes both tables before starting the engine again; the second start is what brings the
    // newer tables in.
    const auto writeTables = [this](const char* names, const char* figures) {
        const std::string tables = folder / ReportTableFolder;
        files::CreateFolder(tables);
        files::Replace(tables + std::to_string(SecurityTable) + ".txt", names);
        files::Replace(tables + "7.txt", figures);
        StartDataEngine(folder.Path());
    };
    // The table of names has only its heading, so the names stay empty at first.
    writeTables("T001\tT002\tT003\tT004\n", "T001\tT002\n1600000\t5\n1600001\t7\n");
    files::Replace(folder / "topic.xml",
        "<topic title='a'><grid title='b' query='select T001,T002 from 7' opens='T001'><column title='名称' field='T001' kind='name'/>"
        "<column title='净值' field='T002'/></grid></topic>");
    CTopicWnd window(market, TakeCommand);
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0) && window.Load(folder / "topic.xml"));
    window.ShowGrid(1);
    auto& list = *static_cast<CListCtrl*>(window.GetDlgItem(2));
    NMLISTVIEW head {};
    head.hdr = { list.m_hWnd, 2, LVN_COLUMNCLICK };
    head.iSubItem = 1;
    window.SendMessage(WM_NOTIFY, 2, reinterpret_cast<LPARAM>(&head));
    // Sorted from high to low, the fund 1600001 with 7 is on top; the empty name adds nothing to
    // the text.
    EXPECT_EQ(list.GetItemText(0, 0) + list.GetItemText(0, 1), "7");
    list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);

    writeTables("T001\tT002\tT003\tT004\n1600000\t600000\t甲\t1\n1600001\t600001\t乙\t1\n", "T001\tT002\n1600001\t8\n1600000\t9\n");
    // The window refills itself while messages are handled, so the test waits for a name to
    // appear.
    EXPECT_TRUE(CRobot().WaitUntil([&list] { return list.GetItemText(0, 0) == "甲"; }, 60000));
    EXPECT_EQ(list.GetItemText(0, 1) + list.GetItemText(1, 1), "98") << "in the user's order";
    // The new values reverse the order. The selection must follow fund 1600001 from row 0 to row 1
    // and not stay at its old place.
    EXPECT_EQ(list.GetNextItem(-1, LVNI_SELECTED), 1) << "the same fund";
    StopDataEngine();
}

TEST_F(Desk, TellsThatAListHasInstrumentsThatItLeavesOut)
{
    constexpr char hongKong = 31;
    CDeskWnd window(desk, market, nullptr);
    ASSERT_TRUE(window.Open(WS_POPUP, CRect(0, 0, 700, 300), nullptr, 0));
    window.SetScheme("", "");
    auto& grid = *static_cast<CValueGrid*>(window.GetDlgItem(3));
    grid.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    // In the first round the last member belongs to a market that the desk leaves out, so two rows
    // remain and the title says so. The second round restores the market. The name market hides
    // the fixture's member inside this loop.
    for (const auto& [market, name, rows] : { std::tuple(hongKong, "自选股 (仅深沪)", 2), { 1, "自选股", 3 } }) {
        g_marketOfLast = market;
        window.Command(0, "", ""); // the user has put another one in
        EXPECT_EQ(window.GetDlgItem(1)->GetWindowText(), name);
        EXPECT_EQ(grid.GetItemCount(), rows);
        // The selected row survives both refills.
        EXPECT_EQ(grid.GetNextItem(-1, LVNI_SELECTED), 1);
    }
}

TEST_F(Desk, ShowsAndSortsTheChosenFigures)
{
    ASSERT_TRUE(desk.Load(folder / "hq.ini", folder / "sys.xml", ""));
    files::Replace(folder / "scheme.ini", "[Scheme]\r\nColumns=涨幅%|流通(亿)\r\n");
    CDeskWnd window(desk, market, TakeCommand);
    ASSERT_TRUE(window.Open(WS_POPUP | WS_VISIBLE, CRect(0, 0, 700, 300), nullptr, 0));
    window.SetScheme(folder / "scheme.ini", folder / "user.ini");
    auto& grid = *static_cast<CValueGrid*>(window.GetDlgItem(3));
    const auto shown = [&grid](int column) {
        std::string texts;
        for (int row = 0; row < grid.GetItemCount(); ++row)
            texts += grid.GetItemText(row, column) + " ";
        return texts;
    };
    // Against the previous close of 10, the prices 11 and 9 give +10.00 and -10.00.
    EXPECT_EQ(shown(2), "+10.00 -10.00 -- ");
    EXPECT_EQ(shown(3), "1.0 2.0 3.0 ");
    // Each code follows its market byte. The literals are split because "\1" directly before a 6
    // would be read as the longer octal escape \160.
    EXPECT_EQ(g_asked,
        "\1"
        "600000\1"
        "600001\1"
        "600002");
    // The first sorting by a column goes from high to low, the second one reverses it.
    grid.SortBy(2);
    EXPECT_EQ(shown(0), "600000 600001 600002 ");
    grid.SortBy(2);
    EXPECT_EQ(shown(0), "600001 600000 600002 "); // without a figure: below, either way

    // Rows out of sight get their quotes before they are ranked.
    window.MoveWindow(0, 0, 700, 50);
    g_asked.clear();
    NMLISTVIEW head {};
    head.hdr = { grid.m_hWnd, 3, LVN_COLUMNCLICK };
    head.iSubItem = 2;
    window.SendMessage(WM_NOTIFY, 3, reinterpret_cast<LPARAM>(&head));
    EXPECT_NE(g_asked.find("600002"), g_asked.npos);
    EXPECT_EQ(shown(0), "600000 600001 600002 ");

    // The ranking follows the prices.
    g_priceOfFirst = 8;
    // At 8 the first instrument has fallen by 20 percent, below the second with 10. Five ticks
    // must suffice for the new order.
    for (int second = 0; second < 5; ++second)
        window.SendMessage(WM_TIMER, 1);
    EXPECT_EQ(shown(0), "600001 600000 600002 ");
    g_priceOfFirst = 11;

    // Another figure by a click; the choice is kept, and so is the ranking.
    window.MoveWindow(0, 0, 700, 300);
    // Turns the ranking around, from low to high, so that the checks after the next click can tell
    // whether it was kept.
    grid.SortBy(2);
    CRobot robot;
    auto& figures = *static_cast<CTreeCtrl*>(window.GetDlgItem(2));
    const HTREEITEM group = figures.GetRootItem(), price = figures.GetChildItem(group);
    // The check box lies left of the label, so a point ten pixels before the text hits it.
    const auto markOf = [&figures](HTREEITEM item) {
        CRect text;
        figures.GetItemRect(item, &text, true);
        return CPoint(text.left - 10, text.CenterPoint().y);
    };
    const auto colorAt = [&](CPoint at) {
        robot.Rest();
        CBitmap picture;
        figures.CopyPicture(&picture);
        CDC dc;
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        return dc.GetPixel(at.x, at.y);
    };
    // Just above the middle the sign of a partly chosen group differs in colour from an empty box.
    const CPoint aboveSign(0, -3);
    EXPECT_NE(colorAt(markOf(group) + aboveSign), colorAt(markOf(price) + aboveSign)) << "its group is chosen in part";
    robot.Click(figures, markOf(price));
    // Code and name plus three figures.
    EXPECT_EQ(grid.GetColumnCount(), 5);
    EXPECT_EQ(shown(0), "600001 600000 600002 ");
    // The saved order is that of the indicator list, not that of the clicks. The user's file is
    // written and the scheme file stays as it was.
    EXPECT_EQ(*files::Read(folder / "user.ini"), "Columns=现价|涨幅%|流通(亿)\r\n");

    // A whole group at once; it was checked with its last figure.
    EXPECT_TRUE(figures.GetCheck(group));
    figures.SelectItem(group);
    robot.Key(VK_SPACE);
    // The space bar removes both figures of the group at once, leaving one beside code and name.
    EXPECT_EQ(grid.GetColumnCount(), 3);
    EXPECT_FALSE(figures.GetCheck(price));

    // None stays none behind the indicator manager.
    robot.Click(*window.GetDlgItem(4));
    EXPECT_FALSE(figures.GetCheck(figures.GetRootItem()));
    EXPECT_EQ(grid.GetColumnCount(), 3);

    // Its row is bright only while the user is there.
    figures.SelectItem(figures.GetRootItem());
    figures.SetFocus();
    // Eight pixels above the box lies the background of the selected row, clear of sign and text.
    const CPoint row = markOf(figures.GetRootItem()) - CPoint(0, 8);
    const COLORREF bright = colorAt(row);
    // The click moves the focus to the grid, and the row in the tree has to change its colour.
    robot.Click(grid, { 20, 40 });
    EXPECT_NE(colorAt(row), bright);
}

} // namespace
