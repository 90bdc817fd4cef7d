/*
 * Plays the other side of the Qj module: it lays swap files into the incoming folder, notifies the
 * frame and checks which page, question or call follows. Entry points of the modules are function
 * pointers, which some tests replace by lambdas that note their arguments in a shared list. The
 * edition's switch must be written before the terminal starts, so the fixture does both in that
 * order. User consent is simulated by setting the answer before a record is received.
 */
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/QjSwap.h"
#include "data/controls/MyControlBar.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutActions.h"
#include "data/layouts/OwnAddresses.h"
#include "data/layouts/SaveLayoutDlg.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/shell/Openers.h"
#include "data/shell/PageKinds.h"
#include "data/shell/SideBars.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Text.h"
#include "platform/ui/FindInside.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// The index of the tab and also the number of panes without it: tabs 0 to 2 remain when it is
// absent.
constexpr int QjTab = 3;
// Global, because the lambdas that stand for module functions become plain function pointers and
// cannot capture anything.
std::vector<std::string> g_calls;

struct Qj : Terminal
{
    void SetUp() override
    {
        ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasQJ", 1);
        Start({ "offline" });
        HearMessages();
        g_calls.clear();
    }
    void Receive(std::string_view bytes)
    {
        // The number in the file name and the one in the message have to agree, since the message
        // carries nothing else that leads to the file.
        files::Replace(g_strHomePath + QjInFolder + QjSwapName(7), bytes);
        frame->SendMessage(WM_QJ_NOTIFY, QjRecordArrived, 7);
        robot.Rest();
    }
    void Receive(const QjSwapRecord& record) { Receive({ reinterpret_cast<const char*>(&record), sizeof record }); }
    void ReceiveKeys(std::string_view keys)
    {
        QjSwapRecord record { .type = QjSwapRecord::Instruments };
        text::SetField(record.text, keys);
        Receive(record);
    }
    void ReceiveFile(QjSwapRecord::Type type, const std::string& name, std::string_view content)
    {
        QjSwapRecord record { .type = type };
        text::SetField(record.path, g_strHomePath + name);
        // The record carries just the path, so the file itself must be on disk before the record
        // is announced.
        files::Replace(g_strHomePath + name, content);
        Receive(record);
    }
    static std::string PageInFront() { return GetPageKind(g_viewList.ActiveView())->name; }
};

// Built on Terminal and not on Qj, so the switch is not set by the fixture.
TEST_F(Terminal, TheMessengerIsOffUnlessTheEditionHasIt)
{
    Start({ "offline" });
    EXPECT_FALSE(frame->HasTarget(CommandQjWindow, true));
    ShowSideBar(FunctionSideBar, true);
    EXPECT_EQ(FindSideBar(FunctionSideBar)->GetPaneCount(), QjTab);
    ShowSideBar(FunctionSideBar, false);
}

TEST_F(Qj, EscapeClosesItsWindow)
{
    const std::string page = PageInFront();
    frame->SendMessage(WM_COMMAND, CommandQjWindow);
    robot.Rest();
    const CWnd* window = CWnd::GetActiveWindow();
    ASSERT_TRUE(window && window != frame);
    // The handle is copied beforehand, as the window object may be gone after Escape, while
    // IsWindow can still be asked about the bare handle.
    const HWND handle = window->m_hWnd;
    robot.Key(VK_ESCAPE);
    robot.Rest();
    EXPECT_FALSE(IsWindow(handle));
    EXPECT_EQ(PageInFront(), page);
}

TEST_F(Qj, WhatIsSentComesBackAndIsListedInTheSideBar)
{
    CMyControlBar& bar = *FindSideBar(FunctionSideBar);
    EXPECT_FALSE(bar.IsBarVisible());
    const std::string code = CodeInFront();
    frame->SendMessage(WM_COMMAND, CommandSendInstrument);
    robot.Rest();
    EXPECT_EQ(PageInFront(), "Com");
    EXPECT_EQ(CodeInFront(), code);

    bar.Show(true);
    bar.SelectPane(QjTab);
    const auto* list = FindInside<CListCtrl>(*bar.GetPane(QjTab));
    EXPECT_EQ(list->GetItemText(0, 1), "品种 1 个");
    EXPECT_EQ(list->GetParent()->GetClientRect(), bar.GetPane(QjTab)->GetClientRect());

    // Switching off takes the tab away while it is selected, so the selection has to fall back to
    // the first pane, and sending is refused from then on.
    bar.GetPane(QjTab)->SendMessage(WM_QJ_NOTIFY, QjSwitchOff);
    robot.Rest();
    EXPECT_EQ(bar.GetPaneCount(), QjTab);
    EXPECT_EQ(bar.GetSelectedPane(), 0);
    EXPECT_FALSE(SendCodesToQj({ 0 }));
    bar.Show(false);
}

TEST_F(Qj, SeveralInstrumentsAreOfferedForABlock)
{
    // A key counts once a comma ends it. This one has none, so nothing opens and the list stays in
    // front.
    ReceiveKeys("1#600000");
    EXPECT_EQ(PageInFront(), "Grid");
    IndexList offered;
    InDialog<CAddToBlockDlg>([&](CAddToBlockDlg& dialog) {
        offered = dialog.Codes;
        dialog.EndDialog(IDCANCEL);
    });
    // Two of the five entries survive: 600000, and 000001 in market 0, where the character between
    // market and code is a plain 0. The unknown code and the empty entry are passed over, and the
    // last one lacks its comma.
    ReceiveKeys("1#600000,1#nobody,,0000001,1#601398");
    ASSERT_EQ(offered.size(), 2u);
    EXPECT_EQ(offered[1], g_stockTable->GetCodeIndex("000001", 0));

    static QjSwapRecord s_sent;
    // The file is read during the call, which is when the module would fetch it. The record is
    // static so that the lambda can reach it without a capture.
    UQJ_TransSpecialData = [](int id, int) -> int {
        return CFile(g_strHomePath + QjOutFolder + QjSwapName(id), CFile::modeRead).ReadRecord(s_sent);
    };
    // A key with its comma takes nine characters, so a thousand would need 9000. The list is cut
    // after 217 of them, which makes 1953 characters and leaves no key broken.
    ASSERT_TRUE(SendCodesToQj(IndexList(1000, offered[0])));
    EXPECT_EQ(int { s_sent.textLength }, 1953); // the key that passes the limit is whole
    EXPECT_TRUE(text::Field(s_sent.text).ends_with("1#600000,"));
}

TEST_F(Qj, AnOrderOnlyFillsInTheFormAndOnlyIfTheUserAgrees)
{
    g_shell.isTradeLoggedIn = [] { return true; };
    TC_DoPellamJy = [](int kind, int level, int market, const char* code, const char*, const char* price, const char* quantity, int) {
        g_calls.push_back(text::Format("%d %d %d#%s %s %s", kind, level, market, code, price, quantity));
        return 1;
    };
    const struct
    {
        // The first two cases show the price format: two decimals give 9.50, while the excessive 9
        // comes out as three. The other three must not reach the form: the user refuses, the kind
        // is unknown, or the price is no number.
        std::uint16_t kind, decimals;
        double price;
        int answer;
        std::string call;
    } cases[] = {
        { 0, 2, 9.5, IDYES, "0 -1 1#600000 9.50 300" },
        { 1, 9, 9.5, IDYES, "1 -1 1#600000 9.500 300" },
        { 0, 2, 9.5, IDNO, "" }, { 2, 2, 9.5, IDYES, "" }, { 0, 2, NAN, IDYES, "" },
    };
    for (const auto& one : cases) {
        QjSwapRecord record { .type = QjSwapRecord::OrderForm };
        record.order = { .code = "600000", .market = 1, .kind = one.kind, .price = one.price, .quantity = 300, .decimals = one.decimals };
        // The empty entry makes back() valid when no call is made, and then equals the expected
        // empty text.
        g_calls = { "" };
        answer = one.answer;
        Receive(record);
        EXPECT_EQ(g_calls.back(), one.call);
    }
    // Five orders bring three questions: the unknown kind and the price that is no number are
    // dropped before the user is asked.
    EXPECT_EQ(messages.size(), 3u);
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(Qj, AFormulaIsShownOrAnnounced)
{
    const std::string file = g_strHomePath + "own.tni";
    for (const auto& [formulaKind, code] :
        { std::pair { IndicatorFormula, "MA" }, { IndicatorFormula, "KDJ" }, { SystemFormula, "MACD交易" } }) {
        int kind = formulaKind, number = g_formulas->GetIndexNo(kind, code);
        // Exports the formula to a file, which is then sent and comes back as a received one. The
        // same file serves for the three rounds, so each must be finished before the next begins.
        ASSERT_TRUE(g_formulas->AutoImportExport(1, file, kind, number));
        QjSwapRecord record { .type = QjSwapRecord::Formula };
        text::SetField(record.path, file);
        ASSERT_TRUE(SendQjSwapFile(record));
        robot.Rest();
    }
    EXPECT_EQ(PageInFront(), "Com");
    for (const char* code : { "MA", "KDJ" }) // the first one lay over the bars before
        EXPECT_TRUE(FindKlineInFront()->ShowsIndicator(FindIndicator(code))) << code;
    // The list holds a single message, so the two indicators were shown without one. The trade
    // system is announced and not applied.
    EXPECT_EQ(messages, std::vector<std::string> { "交易系统公式:MACD交易,已成功接收,请在分析图画面的右键菜单的交易系统指示中选用" });
}

TEST_F(Qj, ALayoutReplacesTheUsersOwnOnlyIfHeAgrees)
{
    const std::string folder = GetLayoutFolder(ScreenLayoutRecord::Custom);
    // Mark has no part in the layout; it tells which of the received versions is on disk.
    const auto layout = [](const char* mark, const char* name = "看盘") {
        return text::Format("[%s]\r\nName=%s\r\nCmdNum=1\r\nMark=%s\r\n", LayoutSection, name, mark);
    };
    const auto mark = [&] { return ini::GetText(folder + "Mine.sp", LayoutSection, "Mark"); };
    const auto shownLayout = [] { return g_layouts.at(g_viewList.GetViews<CComView2>().at(0)->GetLayoutNumber()); };
    // Another extension is turned down: the file does not reach the layout folder.
    ReceiveFile(QjSwapRecord::Layout, "Mine.ini", layout("other kind"));
    EXPECT_FALSE(files::Exists(folder + "Mine.ini"));
    ReceiveFile(QjSwapRecord::Layout, "Mine.sp", layout("first"));
    EXPECT_EQ(PageInFront(), "Com2");
    EXPECT_TRUE(messages.empty());

    answer = IDNO;
    // From here on the file name is taken by a layout of the same name, so the user is asked. A
    // refusal leaves the first version on disk.
    ReceiveFile(QjSwapRecord::Layout, "Mine.sp", layout("second"));
    EXPECT_EQ(mark(), "first");
    answer = IDYES;
    ReceiveFile(QjSwapRecord::Layout, "Mine.sp", layout("second"));
    CloseViewByName("Com2");
    robot.Rest();
    EXPECT_EQ(mark(), "second");

    messages.clear();
    // The file name is the same but the layout's name is not, so it is stored beside the old one,
    // whose mark stays "second". The second round must find this new layout again, or the count
    // would be 3.
    for (int time = 0; time < 2; ++time) { // another name with the same initials
        ReceiveFile(QjSwapRecord::Layout, "Mine.sp", layout("third", "开盘"));
        EXPECT_EQ(shownLayout().displayName, "开盘");
        EXPECT_EQ(shownLayout().Shortcut(), ".002");
        CloseViewByName("Com2");
        robot.Rest();
    }
    EXPECT_EQ(mark(), "second");
    EXPECT_EQ(CountLayouts(ScreenLayoutRecord::Custom), 2);

    // The file keeps its full name with both dots, while the short name ends at the first one.
    ReceiveFile(QjSwapRecord::Layout, "Mine.new.sp", layout("fourth", "收盘"));
    EXPECT_TRUE(files::Exists(folder + "Mine.new.sp"));
    EXPECT_EQ(shownLayout().shortName, "Mine");
    EXPECT_EQ(shownLayout().Shortcut(), ".001");
}

TEST_F(Qj, AReceivedLayoutKeepsOnlyWebAddressesThatTheUserAccepts)
{
    // Consent decides about the first two. The last two addresses are dropped although the answer
    // is yes.
    const struct
    {
        const char* address;
        int answer;
        bool stays;
    } cases[] = {
        { "http://a.test/", IDYES, true }, { "http://a.test/", IDNO, false }, { "http://q.test/exe:sh", IDYES, false },
        { "\\etc\\passwd", IDYES, false },
    };
    int number = 0;
    for (const auto& one : cases) {
        // A new number for each case keeps a file from meeting the one of the case before, which
        // would bring up the question about replacing it.
        const std::string name = text::Format("web%d.sp", ++number);
        answer = one.answer;
        ReceiveFile(QjSwapRecord::Layout, name, text::Format("[STEP9]\r\nUrl=%s\r\nUrl=http://b.test/?u=qzv_username\r\n", one.address));
        const int received = FindLayoutByFile(name.substr(0, name.find('.')), ScreenLayoutRecord::Custom);
        ASSERT_GE(received, 0);
        // Set up before CopyLayout is called, because its dialog is answered while that call is
        // still running.
        InDialog<CSaveLayoutDlg>([&](CSaveLayoutDlg& dialog) {
            dialog.SetDlgItemText(CSaveLayoutDlg::NameEdit, text::Format("copy%d", number));
            robot.Key(VK_RETURN);
        });
        const std::optional<ScreenLayoutRecord> copy = CopyLayout(frame, g_layouts[received]);
        ASSERT_TRUE(copy);
        // The copy is checked along with the received file, so that a refused address does not
        // come back by way of copying.
        for (const std::string& path : { GetLayoutFolder(ScreenLayoutRecord::Custom) + name, copy->Path() }) {
            EXPECT_EQ(ini::GetText(path, "STEP9", "Url"), one.stays ? one.address : "") << path;
        }
        EXPECT_FALSE(IsOwnAddress(one.address)) << "it would learn who the user is";
    }
}

TEST_F(Qj, FilesFullOfOtherBytesDoNothing)
{
    for (const char type : { 0, 1, 2, 3, 4, 99 }) {
        for (const char filling : { '\0', ',', '\\', '9', '\xFF' }) {
            // A record of full size in which one byte fills the fields. With zeros the texts are
            // empty; with the other fillings no zero ends them, so a reader has to stop at the end
            // of the field.
            std::string bytes(sizeof(QjSwapRecord), filling);
            Receive(bytes.replace(0, 4, { type, 0, 0, 0 }));
        }
    }
    // Shorter than a record: four bytes of type and five letters. The length is given because the
    // text would otherwise end at the first zero. The next message names a file that was not
    // written.
    Receive(std::string_view("\1\0\0\0short", 9));
    frame->SendMessage(WM_QJ_NOTIFY, QjRecordArrived, 12345);
    EXPECT_EQ(PageInFront(), "Grid");
    EXPECT_TRUE(messages.empty());
}

TEST_F(Qj, TheModuleIsToldOnceHowToSignIn)
{
    UQJ_SetLoginType = [](const char*, int flag, HWND, int message, int mode, int) {
        g_calls.push_back(text::Format("type %d %d %d", flag, message, mode));
        return 1;
    };
    UQJ_Login = [](int kind, const char* account, const char* branch, int) {
        g_calls.push_back(text::Format("%d %s %s", kind, account, branch));
        return 1;
    };
    // The sign-in is only of interest while the module is not logged in, so the test sets this
    // state itself.
    g_isQjLoggedIn = false;
    g_oemOptions.QJBrokerVersion = 1;
    g_loginRecord = { .account = "funds", .branch = 12 };
    LoginQjModule(0);
    text::SetField(g_loginRecord.qjAccount, "own");
    LoginQjModule(0);
    // Two logins bring one call for the type. While the Qj account is empty the first uses the
    // account "funds"; the second uses "own". Branch 12 is filled up to 0012.
    EXPECT_EQ(g_calls, (std::vector<std::string> { "type 1 6401 17", "2 funds 0012", "2 own 0012" }));
    g_oemOptions.QJBrokerVersion = 0;
    g_loginRecord = {};
}

} // namespace
