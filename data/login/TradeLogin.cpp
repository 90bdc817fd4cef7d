// The ways to sign in, and the trade client, where the chosen one needs it.

#include "data/bridge/OutsideModules.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/login/BrokerService.h"
#include "data/login/LoginDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/TradeClient.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"

namespace
{

int UpdateClientKindCode()
{
    constexpr int embeddedClient = 5;
    const int own = g_loginEdition.clientKind;
    return own >= 1 && own <= 99 ? own : embeddedClient;
}

const FrameCommand readsRightsAgain(CommandRereadRights, [](CWnd&) { RenewUserRights(tradeclient::GetGrantedRights()); });

} // namespace

// ---- The ways to sign in

// Whether the account area is to be seen at all.
bool CLoginDlg::ShowsAccounts() const
{
    if (tradeLoginOnly)
        return true;
    if (g_oemOptions.QJBrokerVersion)
        return startupMode && !g_oemOptions.HideJYControl;
    return startupMode && g_loginType != QuotesOnly && !g_tradeAccounts.kinds.empty() && !g_oemOptions.HideJYControl;
}

int CLoginDlg::NeedsTradeLogin() const
{
    if (g_oemOptions.QJBrokerVersion)
        return 0;
    return tradeLoginOnly || (startupMode && g_loginType != QuotesOnly);
}

// Beside the pages whoever trades is signed in there already.
int CLoginDlg::GetCurrentType() const { return startupMode ? g_loginType : QuotesOnly; }

void CLoginDlg::ApplyLoginType()
{
    m_accounts.Enable(tradeLoginOnly || GetCurrentType() != QuotesOnly || g_oemOptions.QJBrokerVersion);
    m_accounts.UpdateAccountLayout();
}

int CLoginDlg::SelectDefaultTradeType()
{
    if (!m_accounts.ChooseDefaultKind())
        return 0;
    g_loginType = QuotesAndTrade;
    ApplyLoginType();
    m_accounts.FocusFirst();
    return 1;
}

void CLoginDlg::ChooseLoginType(int type)
{
    if (type == QuotesAndTrade && SelectDefaultTradeType())
        return;
    g_loginType = type;
    ApplyLoginType();
}

// In two brokers' editions another button stands for their quote service's own customers.
void CLoginDlg::UpdateTypeButtons()
{
    int shown = GetCurrentType();
    if (shown == QuotesAndTrade && m_accounts.GetAccountKind() == UserNameAccount)
        shown = g_editionCode == 1 ? QuotesOnly : g_editionCode == EmbeddedTradeEdition ? TradeOnly : QuotesAndTrade;
    for (int type = 0; type < 3; ++type)
        m_types[type].SetCheck(type == shown);
}

// ---- The trade client

CLoginDlg::TradeResult CLoginDlg::RefuseTradeInput(const std::string& why, CWnd* missing, bool inStatus)
{
    EnableInputs(1);
    if (inStatus)
        ShowFault(why);
    if (missing)
        loginform::FocusWhole(*missing);
    Tell(why, MB_ICONINFORMATION);
    return TradeResult::Refused;
}

CLoginDlg::TradeResult CLoginDlg::SignInToTrade(bool byTradeClient)
{
    auto& tables = g_tradeAccounts;
    const int kind = m_accounts.GetAccountKind();
    if (kind < 0)
        return RefuseTradeInput("请选择登录方式!", nullptr, false);
    const Secret account { m_accounts.GetAccount().GetText() };
    if (account.text.empty())
        return RefuseTradeInput("请输入帐号信息!", &m_accounts.GetAccount());
    if (m_accounts.GetPassword().GetLength() == 0)
        return RefuseTradeInput("请输入密码信息!", &m_accounts.GetPassword());
    if ((kind == FundAccount || kind == CustomerNumber) && tables.fixedAccountLength > 0
        && static_cast<int>(account.text.size()) != tables.fixedAccountLength)
        return RefuseTradeInput(text::Format("提示:必须输入%d位帐号!", tables.fixedAccountLength), &m_accounts.GetAccount(), false);

    if (tradeclient::IsLoggedIn()) {
        if (m_lastTradeKind == kind && m_lastTradeAccount == account.text)
            return TradeResult::Done;
        Tell("检测到此次登录的帐号与本界面上次成功登录的帐号不一致，为保证安全，点[确定]按钮后重新登录.", MB_ICONWARNING);
        startsAgain = !g_hMainWnd;
        OnCancel();
        return TradeResult::Refused;
    }

    m_accounts.KeepChoices();
    TradeLoginRecord record;
    m_accounts.FillTradeLogin(record, byTradeClient);
    brokerservice::BeforeTradeLogin();
    const bool isIn = tradeclient::Login(record, kind == QuoteCustomer);
    if (!isIn) {
        const std::string why = tradeclient::GetLoginText();
        ShowFault("登录交易失败!");
        if (!why.empty())
            Tell(why + GetTradeHint(), MB_OK);
        EnableInputs(1);
        m_accounts.RefreshCheckPicture();
        loginform::FocusWhole(m_accounts.GetPassword());
        return TradeResult::Refused;
    }
    m_lastTradeKind = kind;
    m_lastTradeAccount = tables.account = account.text;
    m_accounts.KeepAccount(account.text);
    tables.rights = kind == UserNameAccount ? ServiceUserRights : tradeclient::GetRights(UpdateClientKindCode(), kind);
    OtCacheRecord level {};
    text::SetField(level.text, tables.rights);
    SaveOtCacheRecord(level);
    RenewUserRights(tables.rights);
    TakeTradeSwitches(); // the trade client has just written what it knows of the account
    brokerservice::AfterTradeLogin();
    return TradeResult::Done;
}

CLoginDlg::TradeResult CLoginDlg::SignInToQj()
{
    constexpr size_t longestText = 50;
    constexpr int ownLogin = 1;
    const Secret account { m_accounts.GetAccount().GetText() }, password { m_accounts.GetPassword().GetText() };
    if (account.text.empty())
        return RefuseTradeInput("请输入帐号信息!", &m_accounts.GetAccount());
    if (password.text.empty())
        return RefuseTradeInput("请输入密码信息!", &m_accounts.GetPassword());
    if (UQJ_Login && account.text.size() <= longestText && password.text.size() <= longestText
        && UQJ_Login(ownLogin, account.text.c_str(), password.text.c_str(), 0))
        return TradeResult::Done;
    EnableInputs(1);
    ShowFault("登录失败!");
    loginform::FocusWhole(m_accounts.GetPassword());
    return TradeResult::Refused;
}

std::string CLoginDlg::GetTradeHint() const
{
    const bool hasServiceAccounts = g_serviceKinds.quoteCustomer || g_serviceKinds.trial || g_serviceKinds.userName;
    if (!startupMode || g_oemOptions.Sel2Caption.empty() || g_oemOptions.NoSwitchInLogo || hasServiceAccounts)
        return {};
    return g_state.isHongKongEdition ? "\r\n\r\n(如想浏览股票行情和信息，可选择独立行情进行查询)"
                                     : "\r\n\r\n(如果仅想浏览行情和资讯，可以选择独立行情方式)";
}

// The terminal runs without quotes; the shell sees it by the mode.
void CLoginDlg::FinishTradeOnlyLogin()
{
    constexpr int tradeOnlyMode = 2;
    g_state.loginMode = tradeOnlyMode;
    SaveHostChoices();
    SetStatusText("初始化系统平台...");
    End(IDOK);
}

// ---- What the key button of a way to verify oneself does

void CLoginDlg::OnKeyButton()
{
    switch (m_accounts.GetVerifyMode()) {
    case 2: tradeclient::OpenDialog(1); break;
    case 3:
    case 6: tradeclient::OpenDialog(21); break;
    case 4: tradeclient::OpenDialog(22); break;
    case 7: StartTradeClientLogin(); break;
    }
}

void CLoginDlg::StartTradeClientLogin()
{
    if (!NeedsTradeLogin())
        Tell("交易登录模式下才能使用此功能!", MB_ICONWARNING);
    else if (tradeclient::IsLoggedIn())
        Tell("交易已经登录了!", MB_ICONINFORMATION);
    else
        SendMessage(WM_LOGIN_PRESSED, 1);
}
