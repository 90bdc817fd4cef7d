// Whether the account service lets a user in, before any host is asked.

#include "data/login/AdvancedAccount.h"
#include "data/login/LoginDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/PassportCheck.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "modules/usersync/UserSync.h"
#include "platform/base/Base.h"

namespace
{

// What the account is called, and where it is set.
struct ServiceTexts
{
    const char* account;
    const char* user;
    const char* place;
    const char* ordinary; // without such an account
};
const ServiceTexts& GetServiceTexts()
{
    static constexpr ServiceTexts terminal { "金融终端帐号", "Quelmar金融终端", "高级行情设置",
        "如果您确实无金融终端帐号或没有绑定金融终端帐号" };
    static constexpr ServiceTexts hongKong { "实时港股帐号", "实时港股", "实时港股设置", "如果您确实无实时港股帐号" };
    return g_state.isHongKongEdition ? hongKong : terminal;
}

} // namespace

// Ordinary quotes, or those of an account of their own, which come from other hosts.
bool CLoginDlg::ChooseQuoteMode()
{
    if (!HasAdvancedQuotes())
        return true;
    AdvancedAccount account = GetL2Account();
    m_usesTradeAccount = account.type == AccountFromTrade && tradeclient::IsLoggedIn();
    g_isAccountFromTrade = m_usesTradeAccount;
    if (m_usesTradeAccount)
        account = { .user = std::string(text::Field(g_loginRecord.account)), .type = AccountByHand };
    if (NeedsAdvancedQuotes() && (account.user.empty() || (account.password.empty() && !m_usesTradeAccount))) {
        const ServiceTexts& texts = GetServiceTexts();
        EnableInputs(1);
        ShowFault(g_state.isHongKongEdition ? "实时港股帐户不能为空!" : "Quelmar金融终端的帐户不能为空!");
        Tell(text::Format("请点击[%s]输入正确的%s用户名和密码!", texts.place, g_state.isHongKongEdition ? "Quelmar实时港股" : texts.user),
            MB_ICONINFORMATION);
        return false;
    }
    const bool isAdvanced = GoesToAdvancedHosts(account);
    if (isAdvanced != (g_bLevel2Login != 0))
        SetAdvancedQuoteMode(isAdvanced);
    g_quoteProtocol->advancedUser = isAdvanced ? AdvancedUser { .name = account.user, .password = account.password } : AdvancedUser {};
    return true;
}

int CLoginDlg::VerifyUser(const std::string& user, const std::string& password, std::string* message, bool* mayRunProgram)
{
    SetStatusText("开始进行用户验证...");
    g_userSync->SetClientInfo(GetAdvancedClientName(), g_UserRights.shanghaiPush, g_UserRights.shenzhenPush);
    const auto answer = g_userSync->Verify(user, password, ProgramVersion, m_usesTradeAccount, 0);
    *message = g_userSync->GetLastMessage();
    if (mayRunProgram)
        *mayRunProgram = answer.mayRunProgram != 0;
    if (answer.result == 1 && g_bLevel2Login) {
        AdvancedUser& advanced = g_quoteProtocol->advancedUser;
        g_userSync->GetLevels(&advanced.loginKind, &advanced.mark);
        advanced.value = static_cast<std::uint16_t>(answer.value);
    }
    // Without the service nobody has an account, and ordinary quotes need none.
    return answer.result == 1 || (!answer.isReached && !g_bLevel2Login);
}

// Advanced quotes always want an account. Else a name of one's own is checked where there is a service; guests need none.
int CLoginDlg::ValidateAdvancedUser()
{
    if (g_bLevel2Login)
        return VerifyAdvancedUser();
    const bool isGuest = m_userName.empty() || text::EqualNoCase(m_userName, GuestName);
    const bool isOnTheWeb = !g_mainConfig.checkUserAddress.empty();
    if (isGuest && !g_mainConfig.offersGuest) {
        const char* missing = isOnTheWeb ? "请输入通行证用户!" : "请输入用户名!";
        ShowFault(missing);
        GetDlgItem(UserEdit)->SetFocus();
        if (isOnTheWeb)
            Tell(missing, MB_ICONINFORMATION);
        return 0;
    }
    g_mainConfig.lastLoginType = isGuest ? 0 : 1;
    g_mainConfig.userName = isGuest ? GuestName : m_userName;
    if (isGuest)
        return 1;
    if (isOnTheWeb)
        return VerifyOnTheWeb();
    if (!g_mainConfig.hostChecksUsers || !g_userSync)
        return 1;
    std::string message;
    const int isKnown = VerifyUser(m_userName, m_password, &message);
    g_userSync->Disconnect();
    if (!isKnown) {
        ShowFault(message.empty() ? "用户验证失败!" : message);
        loginform::FocusWhole(*GetDlgItem(PasswordEdit));
    }
    return isKnown;
}

int CLoginDlg::VerifyAdvancedUser()
{
    const ServiceTexts& texts = GetServiceTexts();
    const AdvancedUser& user = g_quoteProtocol->advancedUser;
    if (user.name.empty() || !g_userSync) {
        const std::string missing = g_state.isHongKongEdition ? "实时港股用户名不能为空!" : "Quelmar金融终端的用户名不能为空!";
        ShowFault(missing);
        Tell(
            missing + text::Format("\r\n\r\n请点击[%s]输入正确的%s用户名和密码!", texts.place, g_state.isHongKongEdition ? "" : texts.user),
            MB_ICONINFORMATION);
        return 0;
    }
    std::string message;
    bool mayRunProgram = false;
    if (VerifyUser(user.name, user.password, &message, &mayRunProgram)) {
        if (mayRunProgram || !g_loginEdition.checksRights)
            return 1;
        constexpr char wrongProgram[] = "程序版本错误或用户无运行此程序的权限!";
        g_userSync->Disconnect();
        ShowFault(wrongProgram);
        Tell(wrongProgram, MB_ICONWARNING);
        return 0;
    }
    ShowFault(message.empty() ? "用户验证失败!" : message);
    if (m_usesTradeAccount) {
        Tell("当前资金帐号尚未在Quelmar用户库中注册，高级行情用户校验失败,\r\n\r\n请联系证券公司相关部门处理!", MB_ICONINFORMATION);
        return 0;
    }
    std::string why = text::Format(
        "[%s]%s\r\n\r\n请确保您的%s帐号和密码信息是否正确!在[%s]中进行设置", texts.account, message.c_str(), texts.user, texts.place);
    if (!NeedsAdvancedQuotes())
        why += text::Format("\r\n\r\n%s,请在[%s]中选择[使用传统行情数据]登录类型.", texts.ordinary, texts.place);
    Tell(why, MB_ICONINFORMATION);
    return 0;
}

int CLoginDlg::VerifyOnTheWeb()
{
    SetStatusText("开始进行用户验证...");
    std::string address = ExpandUserMacros(g_mainConfig.checkUserAddress, m_userName, m_password), answer;
    const int isKnown = VerifyPassportUser(address, answer, [this] { return !m_isEnding; });
    CSafeEdit::WipeString(address);
    if (m_isEnding)
        return 0;
    if (!isKnown) {
        ShowFault(answer);
        Tell(answer, MB_ICONINFORMATION);
    }
    return isKnown;
}
