// The add-in's dialogs out of the real library, worked as a user would.

#include "addinhost/ChangePasswordDialog.h"
#include "addinhost/SignUpDialog.h"
#include "modules/tradecore/PaperClient.h"
#include "platform/ui/Robot.h"
#include "tests/addinhost/ScriptedHost.h"

#include <gtest/gtest.h>

using SignUp = CSignUpDialog;
using Change = CChangePasswordDialog;
using Texts = std::map<int, std::string>;
using Shown = std::vector<std::string>;

namespace
{

constexpr char SignUpFeature[] = "EmbDialog.FN3", ChangeFeature[] = "EmbDialog.FN23", DiagnosisFeature[] = "EmbDialog.FN24";

const Texts newUser = {
    { SignUp::AccountEdit, "li88" }, { SignUp::PasswordEdit, "geheim" }, { SignUp::RepeatEdit, "geheim" }, { SignUp::NameEdit, "李四" },
    { SignUp::MobileEdit, "13800000000" },
};
const Texts newPassword = {
    { Change::AccountEdit, "li88" }, { Change::OldEdit, "geheim" }, { Change::NewEdit, "anders" }, { Change::RepeatEdit, "anders" },
};

int FocusId() { return CWnd::GetFocus() ? CWnd::GetFocus()->GetDlgCtrlID() : 0; }

class CUser : public CRobot
{
public:
    // The dialog is closed afterwards if it is still open.
    void InDialog(CAddinPort& host, std::string_view feature, const std::function<void(CAccountDialog&)>& work)
    {
        Later([&] {
            auto* dialog = dynamic_cast<CAccountDialog*>(CWnd::GetActiveWindow());
            ASSERT_TRUE(dialog);
            work(*dialog);
            dialog->SendMessage(WM_CLOSE);
        });
        host.RunFeature(**std::ranges::find(host.GetFeatures(), feature, &addin::IFeatureEntry::GetFeatureName));
    }

    // Fills the form with the right code, then with the changes, and presses Enter.
    void Submit(CAccountDialog& dialog, Texts texts, Texts changes = {})
    {
        const int codeEdit = dialog.GetTemplateId() == SignUp::Template ? int(SignUp::CodeEdit) : Change::CodeEdit;
        texts[codeEdit] = dialog.GetShownCode();
        changes.merge(texts);
        for (const auto& [id, text] : changes)
            dialog.SetDlgItemText(id, text);
        dialog.GetDlgItem(codeEdit)->SetFocus();
        Key(VK_RETURN);
        Rest();
    }
};

class Dialogs : public testing::Test
{
protected:
    struct Refusal
    {
        Texts changes;
        int focus;
        std::string message = "";
    };
    void ExpectRefusals(const char* feature, const Texts& good, const std::vector<Refusal>& refusals)
    {
        user.InDialog(host, feature, [&](CAccountDialog& dialog) {
            for (const auto& [changes, focus, message] : refusals) {
                host.shown.clear();
                user.Submit(dialog, good, changes);
                EXPECT_EQ(FocusId(), focus);
                EXPECT_EQ(host.shown, message.empty() ? Shown() : Shown { message + "|提示|48" }) << focus;
            }
        });
        EXPECT_TRUE(host.asked.empty());
    }

    CScriptedHost host;
    CUser user;
};

} // namespace

TEST(PaperClientAddin, SignsUpChangesThePasswordAndSignsInWithTheNewOne)
{
    const CTemporaryFolder folder;
    ini::SetInt(folder / "main.ini", "Version", "PaperTrade", 1);
    g_paperClient.Start(folder.Path().c_str(), folder.Path().c_str(), (folder / "main.ini").c_str());
    CUser user;
    Shown shown;
    bool isWatching = true;
    const std::function<void()> closeBoxes = [&] {
        CWnd* box = CWnd::GetActiveWindow();
        if (box && !dynamic_cast<CAccountDialog*>(box)) {
            shown.push_back(box->GetFirstChild()->GetNextSibling()->GetWindowText());
            user.Key(VK_RETURN);
        }
        if (isWatching)
            user.Later(closeBoxes);
    };
    user.Later([&] { user.Key(VK_RETURN); }); // opens the first account
    ASSERT_TRUE(g_paperClient.Login("880012345", "erstes"));
    CAddinPort& host = *g_paperClient.GetAddins();
    ASSERT_EQ(host.GetFeatures().size(), 7u);
    const auto submit = [&](const char* feature, const Texts& texts, const Texts& changes = {}) {
        user.InDialog(host, feature, [&](CAccountDialog& dialog) { user.Submit(dialog, texts, changes); });
        return shown.empty() ? "" : shown.back();
    };
    user.Later(closeBoxes);

    EXPECT_EQ(submit(SignUpFeature, newUser), "注册成功！您注册的用户名是：li88，请在“登录方式”中选择“用户帐号”进行登录。");
    EXPECT_EQ(submit(SignUpFeature, newUser), "该用户帐号已经存在!");
    EXPECT_EQ(submit(SignUpFeature, newUser, { { SignUp::AccountEdit, "..\\x1" } }), "用户帐号只能由字母和数字组成!");
    EXPECT_EQ(submit(ChangeFeature, newPassword, { { Change::OldEdit, "falsch" } }), "用户帐号或密码错误!");
    EXPECT_EQ(submit(ChangeFeature, newPassword), "密码修改成功！请以新密码登录。");

    // The account that is signed in writes its file again with the next order.
    submit(ChangeFeature, newPassword, { { Change::AccountEdit, "880012345" }, { Change::OldEdit, "erstes" } });
    EXPECT_EQ(g_paperClient.Place({ .stock = { 1, "600000", "银行" } }, PaperBuy, 10, 100), "");
    EXPECT_TRUE(g_paperClient.Login("880012345", "anders"));

    shown.clear();
    EXPECT_FALSE(g_paperClient.Login("li88", "geheim"));
    EXPECT_TRUE(g_paperClient.Login("li88", "anders"));
    for (const size_t feature : { 2, 5, 6 })
        host.RunFeature(*host.GetFeatures()[feature]);
    EXPECT_EQ(shown, (Shown { "申请诊断报告成功", "已获取用户产品信息。", "帐号: li88\r\n资讯权限: 1,2,3" }));
    EXPECT_NE(files::Read(folder / "papertrade\\UserProInfo.xml").value_or("").find("USERCODE=\"li88\""), std::string::npos);
    for (const files::Entry& file : files::Find(folder / "papertrade\\*.*"))
        EXPECT_EQ(files::Read(folder / ("papertrade\\" + file.name))->find("anders"), std::string::npos);

    isWatching = false;
    bool hasStopped = false;
    user.Later([&] { user.Later([&] { hasStopped = true; }); });
    user.WaitUntil([&] { return hasStopped; });
    g_paperClient.Stop();
}

TEST_F(Dialogs, SignUpRefusesEachWrongField)
{
    const std::string badAddress = "您输入的电子邮件格式不正确，请按照类似 \"name@example.com\" 的格式输入！";
    ExpectRefusals(SignUpFeature, newUser, {
        { { { SignUp::AccountEdit, "" } }, SignUp::AccountEdit },
        { { { SignUp::AccountEdit, "li8" } }, SignUp::AccountEdit, "您的输入的用户账号不能小与 4 位！" },
        { { { SignUp::PasswordEdit, "" } }, SignUp::PasswordEdit },
        { { { SignUp::PasswordEdit, "gehei" } }, SignUp::PasswordEdit, "对不起，您的密码不能小与 6 位！" },
        { { { SignUp::RepeatEdit, "" } }, SignUp::RepeatEdit },
        { { { SignUp::RepeatEdit, "Geheim" } }, SignUp::RepeatEdit, "您两次输入的密码不一致，请重新输入！" },
        { { { SignUp::NameEdit, "Lia" } }, SignUp::NameEdit },
        { { { SignUp::MobileEdit, "1380000000" } }, SignUp::MobileEdit, "请输入11位完整手机号" },
        { { { SignUp::MobileEdit, "" } }, SignUp::MobileEdit, "请至少填写移动电话或者电子邮箱中心的一项！" },
        { { { SignUp::EmailEdit, "a.b@c" } }, SignUp::EmailEdit, badAddress },
        { { { SignUp::EmailEdit, "a.b" } }, SignUp::EmailEdit, badAddress },
        { { { SignUp::EmailEdit, "a@b.c" }, { SignUp::CodeEdit, "" } }, SignUp::CodeEdit },
    });
}

TEST_F(Dialogs, SignUpSendsAllFieldsFoldedOrNot)
{
    user.InDialog(host, SignUpFeature, [&](CAccountDialog& dialog) { user.Submit(dialog, newUser); });
    BrokerFields expected = {
        { 801, "李四" }, { 4230, "li88" }, { 803, "geheim" }, { 4231, "1" }, { 4224, "" }, { 862, "-1" }, { 4232, "" }, { 4233, "" },
        { 4234, "" }, { 4235, "" }, { 4236, "" }, { 4237, "" }, { 860, "13800000000" }, { 863, "" }, { 4238, "3" },
    };
    ASSERT_EQ(host.Functions(), (std::vector { 0, 4280 }));
    EXPECT_EQ(host.asked.back().fields, expected);

    user.InDialog(host, SignUpFeature, [&](CAccountDialog& dialog) {
        std::vector<int> stops;
        for (; stops.size() < 9; user.Key(VK_TAB), user.Rest())
            stops.push_back(FocusId());
        EXPECT_EQ(stops, (std::vector { 5002, 5003, 5016, 5000, 5017, 5011, 5033, 5015, 5012 }));

        const int folded = dialog.GetClientRect().Height();
        user.Click(*dialog.GetDlgItem(SignUp::AdvancedCheck), { 6, 6 });
        user.Rest();
        EXPECT_EQ(dialog.GetClientRect().Height(), folded + 310);
        user.Click(*dialog.GetDlgItem(SignUp::MaleButton), { 6, 6 });
        user.Click(*dialog.GetDlgItem(SignUp::FaxEdit));
        for (const auto& [key, modifiers] : { std::pair { '1', CRobot::Plain }, { 'A', CRobot::Plain }, { '2', CRobot::Shift } })
            user.Key(key, modifiers);
        user.Type("-3;");
        user.Submit(dialog, newUser, { { SignUp::PostcodeEdit, "200000" } });
    });
    expected[862] = "1";
    expected[4237] = "1-3;";
    expected[4233] = "200000";
    EXPECT_EQ(host.asked.back().fields, expected);
}

TEST_F(Dialogs, PasswordChangeRefusesEachWrongField)
{
    ExpectRefusals(ChangeFeature, newPassword, {
        { { { Change::AccountEdit, "" } }, Change::AccountEdit },
        { { { Change::OldEdit, "" } }, Change::OldEdit },
        { { { Change::NewEdit, "" } }, Change::NewEdit },
        { { { Change::NewEdit, "ander" } }, Change::NewEdit, "对不起，您的新密码不能小与 6 位！" },
        { { { Change::RepeatEdit, "" } }, Change::RepeatEdit },
        { { { Change::RepeatEdit, "Anders" } }, Change::RepeatEdit, "您两次输入的新密码不一致，请重新输入！" },
    });

    host.button = IDNO;
    user.InDialog(host, ChangeFeature, [&](CAccountDialog& dialog) {
        EXPECT_EQ(dialog.GetDlgItemText(Change::AccountEdit), "");
        user.Submit(dialog, newPassword, { { Change::CodeEdit, dialog.GetShownCode() + "0" } });
        EXPECT_EQ(dialog.GetDlgItemText(Change::CodeEdit), "");
        user.Submit(dialog, newPassword, { { Change::OldEdit, "anders" } });
        EXPECT_EQ(host.shown.back(), "您修改的新密码同旧密码相同。是否继续？|提示|36");
        EXPECT_EQ(dialog.GetDlgItemText(Change::NewEdit) + dialog.GetDlgItemText(Change::RepeatEdit), "");
        EXPECT_TRUE(host.asked.empty());
    });
}

TEST_F(Dialogs, AFailedConnectionCanBeTriedAgain)
{
    host.answers[BrokerRequest::Connect] = { .errorKind = 1, .errorText = "连接失败" };
    user.InDialog(host, ChangeFeature, [&](CAccountDialog& dialog) {
        user.Submit(dialog, newPassword);
        host.answers.clear();
        user.Submit(dialog, newPassword);
    });
    EXPECT_EQ(host.shown, (Shown { "连接失败|错误|16", "密码修改成功！请以新密码登录。|注册成功|64" }));
    EXPECT_EQ(host.asked.back().fields, (BrokerFields { { 803, "geheim" }, { 804, "anders" } }));
}

TEST_F(Dialogs, ASilentHostIsFreedByEscapeOrByTheEndOfPatience)
{
    host.lostTag = 4280;
    for (const bool escapes : { true, false }) {
        addin::Held<addin::IReply> lost; // keeps the session
        user.InDialog(host, SignUpFeature, [&](CAccountDialog& dialog) {
            user.Submit(dialog, newUser);
            lost.reset(host.GetReply(host.asked.size()));
            user.Click(*dialog.GetDlgItem(SignUp::AdvancedCheck), { 6, 6 });
            user.Key(VK_RETURN);
            user.Rest();
            EXPECT_TRUE(host.IsBusy() && host.lastSession->isOpen);
            EXPECT_FALSE(dialog.IsDlgButtonChecked(SignUp::AdvancedCheck));
            if (escapes)
                return user.Key(VK_ESCAPE);
            dialog.SendMessage(WM_TIMER, CHostDialog::ReplyTimer);
            EXPECT_TRUE(!host.IsBusy() && dialog.GetDlgItem(SignUp::SignUpButton)->IsWindowEnabled());
        });
        ASSERT_TRUE(lost);
        EXPECT_FALSE(host.IsBusy() || host.lastSession->isOpen);
    }
    EXPECT_EQ(host.Functions(), (std::vector { 0, 4280, 0, 4280 }));
    EXPECT_EQ(host.shown, Shown { "未知错误|错误|16" });
}

TEST_F(Dialogs, AConnectionThatComesTooLateIsNotUsed)
{
    host.lostTag = CAccountDialog::ConnectTag;
    user.InDialog(host, ChangeFeature, [&](CAccountDialog& dialog) {
        user.Submit(dialog, newPassword);
        dialog.SendMessage(WM_TIMER, CHostDialog::ReplyTimer);
        EXPECT_EQ(dialog.GetDlgItemText(Change::CodeEdit), "");
        host.lostTag = -1;
        dialog.SendMessage(addin::WM_ADDIN_REPLY, 1, CAccountDialog::ConnectTag);
        EXPECT_FALSE(host.GetReply(1));
    });
    EXPECT_EQ(host.Functions(), std::vector { BrokerRequest::Connect });
}

TEST(DialogsOfAPlainHost, WorkWithTheirOwnItems)
{
    struct PlainHost : CScriptedHost
    {
        addin::IControl* CreateControl(const char*, HWND, const CRect&, int, std::uint32_t, const char*) override { return nullptr; }
    } host;
    CUser user;
    user.InDialog(host, SignUpFeature, [&](CAccountDialog& dialog) {
        EXPECT_EQ(dialog.GetDlgItemText(SignUp::RepeatHelp), "请重新输入密码。");
        user.Submit(dialog, newUser);
    });
    ASSERT_EQ(host.asked.size(), 2u);
    EXPECT_EQ(host.asked[1].fields[803], "geheim");
}

TEST_F(Dialogs, DiagnosisEndsWithAMessageWhateverHappens)
{
    addin::IFeatureEntry& diagnosis = host.Feature(DiagnosisFeature);
    host.RunFeature(diagnosis);
    host.SignIn(CAddinPort::MakeSession("zhang", "geheim"));
    host.answers[4286] = { .errorKind = 1, .errorText = "今日已申请" };
    host.RunFeature(diagnosis);
    host.lostTag = 4286;
    user.Later([&] {
        EXPECT_FALSE(CWnd::FromHandle(host.waitingWindow)->IsWindowVisible());
        SendMessage(host.waitingWindow, WM_TIMER, CHostDialog::ReplyTimer);
    });
    EXPECT_EQ(diagnosis.Run(nullptr, nullptr, nullptr), 1);
    EXPECT_EQ(host.shown, (Shown { "申请账户诊断失败!|提示|64", "今日已申请|错误|16", "未知错误|错误|16" }));
}

TEST(TradeHostList, TakesTheBrokersHostsWithinItsRoom)
{
    struct Client : CScriptedHost
    {
        int GetBrokerId(const char*) override { return 12; }
        IXmlDocument* GetHostConfig() override { return config.get(); }
        std::unique_ptr<IXmlDocument> config;
    } client;
    EXPECT_TRUE(TradeHostList::Read(client).hosts.empty());

    std::string sites;
    for (int site = 0; site < 160; ++site)
        sites += "<ITEM Name='" + std::string(48, 'n') + "名称' Address='a' Port='65537' HostType='3'/>";
    client.config = ParseXmlDocument("<c><Classification><ITEM qstag='x12' ClassificationName='no'><Site><ITEM/></Site></ITEM>"
                                     "<ITEM qstag='12'><Site>"
        + sites
        + "</Site></ITEM>"
          "<ITEM qstag='paper' ClassificationName='last'><Site><ITEM/></Site></ITEM><ITEM qstag='13'/></Classification></c>");
    ini::SetInt(client / "usercomm.ini", "WTHOST", "PrimaryHost", 7);
    ini::SetInt(client / "syscomm.ini", "Other", "NLB", 1);
    const TradeHostList list = TradeHostList::Read(client);
    EXPECT_EQ(list.classification, "last");
    ASSERT_EQ(list.hosts.size(), 150u);
    EXPECT_EQ(list.hosts[0].name, std::string(48, 'n'));
    EXPECT_EQ(list.hosts[0].port, 1);
    EXPECT_EQ(list.ChooseHost(), 7);
    EXPECT_EQ(list.balancing, 1);
}

TEST(TradeHostList, ChoosesAHostThatIsThere)
{
    struct Case
    {
        std::vector<int> types;
        int primary, chosen;
    };
    for (const auto& [types, primary, chosen] :
        { Case { { 3, 3 }, 1, 1 }, { { 2, 2 }, 1, 1 }, { { 2, 2, 3 }, 0, 2 }, { { 2, 3 }, 5, 1 }, { { 2, 2 }, 5, 0 }, { { 2 }, -1, 0 } }) {
        TradeHostList list { .primaryIndex = primary };
        for (const int type : types)
            list.hosts.push_back({ .type = type });
        EXPECT_EQ(list.ChooseHost(), chosen) << primary;
    }
}
