// Signing in to the trade client, where the chosen way needs it.

#include "data/bridge/ModuleEntries.h"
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
#include "data/quote/UserRights.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"

namespace
{

constexpr int longestField = 30;

int UpdateClientKindCode()
{
    constexpr int embeddedClient = 5;
    const int own = g_loginEdition.clientKind;
    return own >= 1 && own <= 99 ? own : embeddedClient;
}

// Wipes a text that held a secret when its scope ends.
struct Secret
{
    std::string text;
    ~Secret() { CSafeEdit::WipeString(text); }
};

const FrameCommand readsRightsAgain(CommandRereadRights, [](CWnd&) { RenewUserRights(tradeclient::GetGrantedRights()); });

} // namespace

// Whether the inputs for the trade login are complete; says what is missing.
bool CLoginDlg::CheckVerification()
{
    const int mode = GetVerifyMode();
    const auto refuse = [this](const char* why) {
        ShowFault(why);
        m_verifyInput.SetFocus();
        return false;
    };
    const Secret typed { m_verifyInput.GetText() };
    if (m_hasCheckPicture) {
        if (typed.text.empty())
            return refuse("请输入右边灰色图片中的4个数字!");
        if (m_checkPicture.Matches(typed.text))
            return true;
        RefreshCheckPicture();
        return refuse("验证码不匹配,请重新输入右边4个数字!");
    }
    const int key = g_loginEdition.keyMode;
    const bool isExempt = mode == 4 && key >= FilledByKeyDevice && key <= CheckedByKeyDevice;
    if (mode != 0 && !isExempt && typed.text.empty() && m_verifyInput.IsWindowEnabled())
        return refuse("请输入安全密码!");
    return true;
}

CLoginDlg::TradeResult CLoginDlg::RefuseTradeInput(const std::string& why, CWnd* missing, bool inStatus)
{
    EnableInputs(1);
    if (inStatus)
        ShowFault(why);
    if (missing)
        missing->SetFocus();
    Tell(why, MB_ICONINFORMATION);
    return TradeResult::Refused;
}

void CLoginDlg::FillTradeLogin(TradeLoginRecord& record, bool byTradeClient)
{
    const auto& tables = g_tradeAccounts;
    const int kind = GetAccountKind();
    record = {};
    record.accountKind = static_cast<std::int16_t>(kind == QuoteCustomer ? CustomerNumber : kind);
    m_accountBox.GetSafeEdit().GetTextBuf(record.account, longestField);
    m_tradePassword.GetTextBuf(record.password, longestField);

    const bool hasModes = OffersModes(1, 7);
    const int mode = GetVerifyMode();
    constexpr int byClientMode = 7;
    record.verifyMode = static_cast<std::uint8_t>(byTradeClient ? byClientMode : hasModes ? mode : 0);
    if (!byTradeClient && hasModes && mode != 0) {
        const Secret second { m_secondPassword.GetText() }, verification { m_verifyInput.GetText() };
        const Secret both { tables.hasSecondPassword ? second.text + "," + verification.text : verification.text };
        text::SetField(record.verifyText, longestField + 1, both.text);
    }

    const int branch = m_branchList.GetCurSel();
    if (IsQuoteUserAccountKind(kind))
        text::SetField(record.branchCode, "10000");
    else if (branch >= 0) {
        text::SetField(record.branchCode, tables.branches[static_cast<size_t>(branch)].code);
        record.branchId = tables.branches[static_cast<size_t>(branch)].id;
    }
}

CLoginDlg::TradeResult CLoginDlg::SignInToTrade(bool byTradeClient)
{
    auto& tables = g_tradeAccounts;
    const int kind = GetAccountKind();
    if (kind < 0)
        return RefuseTradeInput("请选择登录方式!", nullptr, false);
    const Secret account { m_accountBox.GetSafeEdit().GetText() };
    if (account.text.empty())
        return RefuseTradeInput("请输入帐号信息!", &m_accountBox.GetSafeEdit());
    if (m_tradePassword.GetLength() == 0)
        return RefuseTradeInput("请输入密码信息!", &m_tradePassword);
    if ((kind == FundAccount || kind == CustomerNumber) && tables.fixedAccountLength > 0
        && static_cast<int>(account.text.size()) != tables.fixedAccountLength)
        return RefuseTradeInput(text::Format("提示:必须输入%d位帐号!", tables.fixedAccountLength), &m_accountBox.GetSafeEdit(), false);

    if (tradeclient::IsLoggedIn()) {
        if (m_lastTradeKind == kind && m_lastTradeAccount == account.text)
            return TradeResult::Done;
        Tell("检测到此次登录的帐号与本界面上次成功登录的帐号不一致，为保证安全，点[确定]按钮后重新登录.", MB_ICONWARNING);
        startsAgain = !g_hMainWnd;
        OnCancel();
        return TradeResult::Refused;
    }

    tables.verifyIndex = m_verifyList.GetCurSel();
    tables.kindIndex = GetKindIndex();
    tables.branchIndex = m_branchList.GetCurSel();
    tables.branchCode = tables.branchIndex >= 0 ? tables.branches[static_cast<size_t>(tables.branchIndex)].code : "";
    TradeLoginRecord record;
    FillTradeLogin(record, byTradeClient);
    brokerservice::BeforeTradeLogin();
    const bool isIn = tradeclient::Login(record, kind == QuoteCustomer);
    if (!isIn) {
        const std::string why = tradeclient::GetLoginText();
        ShowFault("登录交易失败!");
        if (!why.empty())
            Tell(why + GetTradeHint(), MB_OK);
        EnableInputs(1);
        RefreshCheckPicture();
        m_tradePassword.SetFocus();
        return TradeResult::Refused;
    }
    m_lastTradeKind = kind;
    m_lastTradeAccount = tables.account = account.text;
    if (m_saveAccount)
        AddRecentAccount(account.text);
    SaveRecentAccounts(m_saveAccount != 0);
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
    const Secret account { m_accountBox.GetSafeEdit().GetText() }, password { m_tradePassword.GetText() };
    if (account.text.empty())
        return RefuseTradeInput("请输入帐号信息!", &m_accountBox.GetSafeEdit());
    if (password.text.empty())
        return RefuseTradeInput("请输入密码信息!", &m_tradePassword);
    if (UQJ_Login && account.text.size() <= longestText && password.text.size() <= longestText
        && UQJ_Login(ownLogin, account.text.c_str(), password.text.c_str(), 0))
        return TradeResult::Done;
    EnableInputs(1);
    ShowFault("登录失败!");
    m_tradePassword.SetFocus();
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
