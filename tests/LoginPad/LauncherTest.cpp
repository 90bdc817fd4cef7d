#include "LoginPad/LoginPadDlg.h"
#include "LoginPad/ModifyPasswordDlg.h"
#include "LoginPad/StockReg2Dlg.h"
#include "tests/LoginPad/StandIn.h"
#include "tests/MessageBoxes.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"
#include "tests/WithBrowser.h"

#include <gtest/gtest.h>

namespace
{

constexpr char Unreachable[] = "无法连接会员服务器，请检查网络或稍后再试";
constexpr char ErrorPage[] = "500 Failed\r\nContent-Length: 3\r\n\r\n0|a";

class Launcher : public testing::Test
{
protected:
    Launcher()
    {
        ini::SetText(folder / LauncherSettingsFile, "Member", "BaseUrl", server.Address("/"));
        ini::SetText(folder / LauncherSettingsFile, "Member", "CheckCode", "42");
        ini::SetText(folder / LauncherSettingsFile, "Member", "Title", "终端");
    }

    void AnswerWith(std::string whole)
    {
        const std::lock_guard lock(m_guard);
        m_answer = std::move(whole);
    }
    void Reply(const std::string& text) { AnswerWith(CWebServer::Page(text)); }
    std::string LastRequest() // with "N" for its random number
    {
        const std::string path = server.GetPaths().back();
        const size_t at = path.rfind("&r=");
        return at != path.npos && text::ToInt(path.substr(at + 3)) >= 100 ? path.substr(0, at) + "&r=N" : path;
    }
    bool WaitUntil(const std::function<bool()>& isTrue) { return robot.WaitUntil(isTrue, CMessageBoxes::Patience); }

    template <typename Dialog>
    void Open(Dialog& dialog)
    {
        dialog.Create(Dialog::IDD);
        dialog.ShowWindow(SW_SHOW);
        robot.Rest();
    }
    CLoginPadDlg& OpenLogin()
    {
        login.emplace(folder.Path());
        login->checksVersion = false;
        Open(*login);
        return *login;
    }

    // Types over the edits in their order, and presses Enter.
    void Submit(CDialog& dialog, const std::vector<std::string>& fields)
    {
        dialog.SetActiveWindow();
        CWnd* edit = dialog.GetFirstChild();
        for (const std::string& field : fields) {
            edit->SetWindowText("");
            edit->SetFocus();
            robot.Type(field);
            edit = edit->GetNextSibling();
        }
        robot.Key(VK_RETURN);
    }
    void SignIn()
    {
        Reply(" 0 |a|b\r\n");
        Submit(OpenLogin(), { "张&三=", "p+w d" });
        ASSERT_TRUE(WaitUntil([this] { return !login->IsWindowVisible(); }));
    }

    std::mutex m_guard;
    std::string m_answer;
    std::atomic<bool> isSilent = false;
    CWebServer server { [this](const std::string&) {
        isSilent.wait(true);
        const std::lock_guard lock(m_guard);
        return m_answer;
    } };
    const CTemporaryFolder folder;
    const CWinApp app;
    CRobot robot;
    CMessageBoxes boxes;
    std::optional<CLoginPadDlg> login;
};

TEST_F(Launcher, TellsWhyALoginFailed)
{
    Submit(OpenLogin(), { "", "" });
    EXPECT_EQ(boxes.Next(), "终端: 请输入完整后再次登录！");
    EXPECT_TRUE(server.GetPaths().empty());

    const std::pair<std::string, std::string> cases[] = {
        { CWebServer::Page("-1|"), "系统尚未配置完成，暂时不能使用" },
        { CWebServer::Page("-2|"), "请填写完整后再次递交" },
        { CWebServer::Page("-3|"), "您输入的用户名或者密码错误" },
        { CWebServer::Page("-3"), "未知错误" },
        { CWebServer::Page("0"), "未知错误" },
        { ErrorPage, Unreachable },
        { "", Unreachable },
    };
    for (const auto& [answer, words] : cases) {
        AnswerWith(answer);
        Submit(*login, { "a", "" });
        EXPECT_EQ(boxes.Next(), "终端: " + words) << answer;
    }
    EXPECT_FALSE(files::Exists(folder / "users.ini"));

    Reply("-3|");
    Submit(*login, { "a", "wrong" });
    boxes.Next();
    robot.Type("right");
    EXPECT_EQ(login->GetDlgItemText(CLoginPadDlg::PasswordEdit), "right");

    Reply("0|sign");
    Submit(*login, { "a", "b" });
    EXPECT_TRUE(boxes.Next().starts_with("终端: 主程序无法启动"));
    EXPECT_TRUE(login->IsWindowVisible());
}

TEST_F(Launcher, CanBeClosedWhileTheServiceIsSilent)
{
    isSilent = true;
    Submit(OpenLogin(), { "a", "b" });
    WaitUntil([this] { return !server.GetPaths().empty(); });
    EXPECT_EQ(login->GetDlgItemText(CMemberDialog::StatusLabel), "正在登录…");
    robot.Key(VK_RETURN);
    robot.Key(VK_ESCAPE);
    EXPECT_FALSE(login->m_hWnd);

    // The worker must be gone before the test program is.
    const auto countThreads = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); };
    const auto waiting = countThreads();
    Reply("0|sign");
    isSilent = false;
    isSilent.notify_all();
    WaitUntil([&] { return countThreads() <= waiting - 2; });
    EXPECT_EQ(server.GetPaths().size(), 1u);
}

TEST_F(Launcher, KeepsNoPasswordInTheClear)
{
    const std::string file = folder / "users.ini";
    files::Replace(file, "[info]\r\nUserName=张三\r\nPassword=secret\r\n");
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(OpenLogin().GetDlgItemText(CLoginPadDlg::UserNameEdit), "张三");
        EXPECT_EQ(login->GetDlgItemText(CLoginPadDlg::PasswordEdit), "secret");
        EXPECT_EQ(files::Read(file)->find("secret"), std::string::npos);
    }
    ini::SetText(file, "info", "Password", ini::GetText(file, "info", "Password") + "AAAA"); // as under another key
    EXPECT_EQ(OpenLogin().GetDlgItemText(CLoginPadDlg::PasswordEdit), "");
}

TEST_F(Launcher, OffersTheNameAsItWasTyped)
{
    for (const char* name : { " 张三 ", "\"a\"", "'a", "" }) {
        WriteSavedAccount(folder.Path(), { name, "b" });
        EXPECT_EQ(ReadSavedAccount(folder.Path()).userName, name);
    }
}

TEST_F(Launcher, EndsItsOwnTerminalWhenTheSessionIsTakenAndOnlyThen)
{
    const CStandIn standIn;
    const CTemporaryFolder otherFolder;
    const std::string own = standIn.InstallIn(folder.Path()), other = standIn.InstallIn(otherFolder.Path());
    StartProgram(other);
    SignIn();
    EXPECT_EQ(LastRequest(), "/Member/Login?UserName=%D5%C5%26%C8%FD%3D&Password=p%2Bw%20d&r=N");
    EXPECT_EQ(ReadSavedAccount(folder.Path()).password, "p+w d");
    EXPECT_TRUE(WaitUntil([&] { return ListOwnProcesses(own).size() == 1; }));

    for (const std::string& answer : { CWebServer::Page(" 0\r\n"), std::string(ErrorPage), std::string() }) {
        AnswerWith(answer);
        CheckSession({ server.Address(""), "a", "b", login->m_hWnd });
        robot.Rest();
        EXPECT_TRUE(boxes.seen.empty()) << answer;
    }

    Reply("0|more");
    login->SendMessage(WM_TIMER, CLoginPadDlg::SessionTimer);
    EXPECT_EQ(boxes.Next(), "终端: 您的账户已经在别的地方登陆");
    EXPECT_EQ(LastRequest(), "/Member/IsLogin?UserName=%D5%C5%26%C8%FD%3D&SignStr=a%7Cb");
    EXPECT_FALSE(PumpMessages());
    EXPECT_TRUE(ListOwnProcesses(own).empty());
    EXPECT_EQ(ListOwnProcesses(other).size(), 1u);
}

TEST_F(Launcher, TakesTheTerminalOverFromAnEarlierOne)
{
    const CStandIn standIn;
    const std::string terminal = standIn.InstallIn(folder.Path()), earlier = standIn.InstallIn(folder.Path(), LauncherFile);
    StartProgram(earlier);
    ASSERT_TRUE(WaitUntil([&] { return ListOwnProcesses(earlier).size() == 1; }));
    SignIn();
    EXPECT_TRUE(WaitUntil([&] { return ListOwnProcesses(earlier).empty(); }));
    EXPECT_TRUE(WaitUntil([&] { return ListOwnProcesses(terminal).size() == 1; }));
}

TEST_F(Launcher, SaysSoWhenTheTerminalEndsAtOnce)
{
    std::filesystem::copy_file("/bin/false", folder.Native() / MainProgramFile);
    SignIn();
    EXPECT_EQ(boxes.Next(), "终端: 主程序无法启动，请重新安装");
    EXPECT_FALSE(PumpMessages());
}

TEST_F(Launcher, OutlastsARestartOfTheTerminalButNotItsEnd)
{
    const CStandIn standIn;
    const std::string path = standIn.InstallIn(folder.Path());
    CMainProgram program(path);
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(program.Start());
        WaitUntil([&] { return !ListOwnProcesses(path).empty(); });
        EXPECT_EQ(program.Watch(), CMainProgram::State::Running);
        files::Delete(path); // as an update does
        standIn.InstallIn(folder.Path());
        program.Terminate();
        EXPECT_EQ(program.Watch(), CMainProgram::State::Running);
    }
    EXPECT_EQ(program.Watch(), CMainProgram::State::Ended);
}

struct FormCase
{
    std::vector<std::string> fields;
    const char* reply; // null: nothing is sent
    std::string words;
};

TEST_F(Launcher, SignUpChecksAndClosesOnlyOnSuccess)
{
    const std::vector<std::string> good = { "123456789012345678901", "abc", "abc" };
    const FormCase cases[] = {
        { { "a", "abc", "" }, nullptr, "请填写完整后再次递交" },
        { { "a", "abc", "ABC" }, nullptr, "两次输入密码不一致！" },
        { good, "-5", "您输入的手机号码已经注册，请尝试别的手机注册!" },
        { good, "", "出现未知错误" },
        { good, "0\r\n", "注册成功~!" },
    };
    CStockReg2Dlg dialog(ReadLauncherSettings(folder.Path()));
    Open(dialog);
    dialog.GetDlgItem(CStockReg2Dlg::PasswordEdit)->SetFocus();
    robot.Type("123456789012345678901");
    EXPECT_EQ(dialog.GetDlgItemText(CStockReg2Dlg::StatusLabel), "最多20个字符") << "he would log in with all 21";
    for (const FormCase& one : cases) {
        ASSERT_TRUE(dialog.m_hWnd);
        Reply(one.reply ? one.reply : "");
        Submit(dialog, one.fields);
        EXPECT_EQ(boxes.Next(), "终端: " + one.words);
        EXPECT_EQ(server.GetPaths().empty(), !one.reply);
    }
    EXPECT_FALSE(dialog.m_hWnd);
    EXPECT_EQ(LastRequest(), "/Member/Reg?UserName=12345678901234567890&Password=abc&Password2=abc&CheckCode=42&r=N");
}

TEST_F(Launcher, PasswordChangeChecksAndStaysOpen)
{
    const std::vector<std::string> good = { "a", "old", "abcdef", "abcdef" };
    const FormCase cases[] = {
        { { "a", "", "abcdef", "abcdef" }, nullptr, "请输入完整后再次修改" },
        { { "a", "old", "abcde", "abcde" }, nullptr, "新密码必须输入6-20位!" },
        { { "a", "old", "abcdef", "abcdeF" }, nullptr, "两次输入密码必须一致！" },
        { good, "-3", "两次输入的密码必须一致！" },
        { good, "-4", "您输入的用户名或密码不对！" },
        { good, "0", "修改成功！" },
    };
    CModifyPasswordDlg dialog(ReadLauncherSettings(folder.Path()));
    Open(dialog);
    for (const FormCase& one : cases) {
        Reply(one.reply ? one.reply : "");
        Submit(dialog, one.fields);
        EXPECT_EQ(boxes.Next(), "终端: " + one.words);
        EXPECT_EQ(server.GetPaths().empty(), !one.reply);
    }
    EXPECT_TRUE(dialog.IsWindowVisible());
    EXPECT_EQ(LastRequest(), "/Member/ModifyPassword?UserName=a&OldPassword=old&Password=abcdef&Password2=abcdef&r=N");
}

TEST_F(Launcher, ShowsTheShippedPagesAndReadsTheirNews)
{
    std::filesystem::copy("install/webs", folder.Native() / "webs", std::filesystem::copy_options::recursive);
    OpenLogin();
    ASSERT_TRUE(WaitUntil([this] { return login->GetDlgItem(CLoginPadDlg::ContactPane); }));
    for (const int pane : { CLoginPadDlg::NoticePane, CLoginPadDlg::ContactPane })
        EXPECT_TRUE(static_cast<CWebPage*>(login->GetDlgItem(pane))->HasPage());
    login.reset();

    CScrollNewsDlg strip(ReadLauncherSettings(folder.Path()));
    Open(strip);
    auto& page = *static_cast<CBrowser*>(strip.GetDlgItem(CScrollNewsDlg::BrowserPane));
    ASSERT_TRUE(page.WaitUntilShown());
    for (const int key : { VK_ESCAPE, VK_RETURN })
        strip.PostMessage(WM_KEYDOWN, key);
    robot.Rest();
    EXPECT_TRUE(strip.IsWindowVisible());

    // The engine drops a click that comes before its page takes input.
    bool isOnLink = false;
    page.onStatusText = [&isOnLink, tellsDialog = page.onStatusText](std::string_view address) {
        isOnLink |= !address.empty();
        tellsDialog(address);
    };
    int step = 0;
    ASSERT_TRUE(WaitUntil([&] {
        robot.MoveTo(page, page.GetClientRect().CenterPoint() + CPoint(++step % 2, 0));
        return isOnLink;
    }));
    robot.Click(page);
    ASSERT_TRUE(WaitUntil([] { return dynamic_cast<CNewsDetailDlg*>(CWnd::GetActiveWindow()); }));
    CWnd* reader = CWnd::GetActiveWindow();
    auto& message = *static_cast<CBrowser*>(reader->GetDlgItem(CNewsDetailDlg::BrowserPane));
    ASSERT_TRUE(message.WaitUntilShown());
    EXPECT_TRUE(message.GetAddress().starts_with(folder / "webs\\news\\"));

    robot.Click(*strip.GetDlgItem(IDCANCEL));
    EXPECT_FALSE(strip.IsWindowVisible());
    EXPECT_TRUE(reader->IsWindowVisible());
}

} // namespace
