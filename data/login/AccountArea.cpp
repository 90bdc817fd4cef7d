// The account area: which boxes the chosen way to sign in needs, how they are named, masked and enabled.

#include "data/controls/ControlHelpers.h"
#include "data/login/LoginDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/TradeClient.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Base.h"

namespace
{

constexpr int longestAccount = 30;

struct VerifyLook
{
    bool isMasked;
    bool hasPicture;
    bool hasKeyButton;
};

VerifyLook LookOf(int mode)
{
    const auto& edition = g_loginEdition;
    const int key = edition.keyMode;
    switch (mode) {
    case 0: return { false, true, false };
    case 2: return { true, false, true };
    case 3: return { false, false, key != FilledByKeyDevice && key != HeldByKeyDevice && !edition.hidesSmsButton };
    case 4:
        return { !edition.usesPhoneKey, edition.usesPhoneKey != 0,
            key != HeldByKeyDevice && key != CheckedByKeyDevice && !edition.usesPhoneKey };
    case 5: return { false, true, false };
    case 6: return { true, false, key != HeldByKeyDevice };
    case 7: return { true, false, true };
    default: return { true, false, false };
    }
}

std::string ShownAccount(const ReportedAccount& account)
{
    std::string shown(text::Field(account.account));
    if (g_loginEdition.showsSecondAccount)
        shown += "-" + std::string(text::Field(account.secondAccount));
    return shown;
}

void SetMasked(CSafeEdit& edit, bool isMasked)
{
    constexpr std::uint32_t nothing = 0, masked = SafeMasked;
    edit.ModifyStyle(isMasked ? nothing : masked, isMasked ? masked : nothing);
}

bool AreSame(const std::vector<ReportedAccount>& a, const std::vector<ReportedAccount>& b)
{
    const auto bytes = [](const auto& list) {
        return std::string_view(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(ReportedAccount));
    };
    return text::EqualNoCase(bytes(a), bytes(b));
}

} // namespace

// ---- What is chosen

int CLoginDlg::GetKindIndex() const { return m_kindList.GetCurSel(); }

int CLoginDlg::GetAccountKind() const
{
    const int index = GetKindIndex();
    return index >= 0 && index < static_cast<int>(g_tradeAccounts.kinds.size()) ? g_tradeAccounts.kinds[static_cast<size_t>(index)].code
                                                                                : -1;
}

int CLoginDlg::GetVerifyMode() const
{
    const int index = m_verifyList.GetCurSel();
    return index >= 0 ? static_cast<int>(m_verifyList.GetItemData(index)) : 0;
}

bool CLoginDlg::OffersModes(int first, int last) const
{
    return std::ranges::any_of(g_tradeAccounts.verifyModes, [&](const auto& mode) { return mode.mode >= first && mode.mode <= last; });
}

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

// ---- Filling

void CLoginDlg::FillAccountLists()
{
    auto& tables = g_tradeAccounts;
    for (const auto& kind : tables.kinds)
        m_kindList.AddString(text::Cut(kind.name, 32));
    m_kindList.SetCurSel(tables.kinds.empty() ? -1 : tables.kindIndex);

    int chosen = tables.branchIndex >= 0 && tables.branchIndex < static_cast<int>(tables.branches.size()) ? tables.branchIndex : 0;
    for (size_t i = 0; i < tables.branches.size(); ++i) {
        m_branchList.AddString(text::Cut(tables.branches[i].name, 34));
        if (!tables.branchCode.empty() && tables.branches[i].code == tables.branchCode)
            chosen = static_cast<int>(i);
    }
    m_branchList.SetCurSel(tables.branches.empty() ? -1 : chosen);
    DropWideEnough(m_branchList);

    for (const auto& mode : tables.verifyModes)
        m_verifyList.SetItemData(m_verifyList.AddString(mode.caption), static_cast<std::uintptr_t>(mode.mode));
    const int modes = static_cast<int>(tables.verifyModes.size());
    m_verifyList.SetCurSel(modes == 0 ? -1 : tables.verifyIndex >= 0 && tables.verifyIndex < modes ? tables.verifyIndex : 0);

    FillAccountBox(m_accountBox, m_encryptAccount);
    if (m_saveAccount && !GetRecentAccounts().empty())
        m_accountBox.GetSafeEdit().SetText(GetRecentAccounts().front());
}

void CLoginDlg::FillAccountBox(CSafeCombo& box, int isEncrypted)
{
    std::string kept = box.GetSafeEdit().GetText();
    box.ResetContent();
    const bool isReported = GetVerifyMode() == 4 && !m_reported.empty();
    if (isReported) {
        for (const auto& account : m_reported)
            box.AddString(ShownAccount(account));
    } else if (!isEncrypted && m_saveAccount && !g_loginEdition.hidesSavedAccounts) {
        for (const auto& account : GetRecentAccounts())
            box.AddString(account);
    }
    SetMasked(box.GetSafeEdit(), isEncrypted && !isReported);
    box.GetSafeEdit().SetText(kept);
    CSafeEdit::WipeString(kept);
}

std::string CLoginDlg::GetAccountLabel(int kindIndex) const
{
    if (kindIndex < 0 || kindIndex >= static_cast<int>(g_tradeAccounts.kinds.size()))
        return {};
    const auto& kind = g_tradeAccounts.kinds[static_cast<size_t>(kindIndex)];
    const auto& edition = g_loginEdition;
    const std::string* own = kind.code == FundAccount ? &edition.fundLabel
        : kind.code == CustomerNumber                 ? &edition.customerLabel
        : kind.code == QuoteCustomer                  ? &edition.quoteCustomerLabel
                                                      : nullptr;
    return own && !own->empty() ? *own : std::string(text::Cut(kind.name, 32));
}

void CLoginDlg::SetPasswordLabel(int kindIndex)
{
    const int kind = kindIndex >= 0 && kindIndex < static_cast<int>(g_tradeAccounts.kinds.size())
        ? g_tradeAccounts.kinds[static_cast<size_t>(kindIndex)].code
        : -1;
    const char* label = kind == UserNameAccount                       ? "服务密码"
        : kind >= FirstPersonalAccount && kind <= LastPersonalAccount ? "用户密码"
        : kind == TestAccount                                         ? "体验密码"
        : g_mainConfig.queryOnlyTrade                                 ? "查询密码"
        : g_state.isHongKongEdition                                   ? "密码"
                                                                      : "交易密码";
    SetDlgItemText(PasswordLabel, std::string(label) + ":");
}

// ---- Laying out

void CLoginDlg::ApplyLoginType()
{
    const bool usesAccounts = tradeLoginOnly || g_loginType != QuotesOnly || g_oemOptions.QJBrokerVersion;
    for (CWnd* control : std::initializer_list<CWnd*> { &m_accountBox, &m_tradePassword })
        control->EnableWindow(usesAccounts);
    m_secondPassword.EnableWindow(usesAccounts && g_tradeAccounts.hasSecondPassword);
    m_verifyInput.EnableWindow(usesAccounts && !m_verifyDisabled && !m_verifyReadOnly);
    for (const int check : { SaveAccountCheck, EncryptAccountCheck })
        EnableDlgItem(check, usesAccounts);
    for (int type = 0; type < 3; ++type)
        m_types[type].SetCheck(type == g_loginType);
    EnableAccountLists(usesAccounts);
    UpdateAccountLayout();
}

void CLoginDlg::EnableAccountLists(int enable)
{
    if (enable && m_accountLocked)
        return;
    m_kindList.EnableWindow(enable);
    m_branchList.EnableWindow(enable && !g_tradeAccounts.branches.empty());
    m_verifyList.EnableWindow(enable);
}

int CLoginDlg::SelectDefaultTradeType()
{
    const int index = FindDefaultAccountKindIndex();
    if (index < 0)
        return 0;
    m_kindList.SetCurSel(index);
    g_loginType = QuotesAndTrade;
    ApplyLoginType();
    UpdateTypeButtons();
    if (m_accountBox.GetSafeEdit().GetLength() == 0)
        m_accountBox.GetSafeEdit().SetFocus();
    else
        m_tradePassword.SetFocus();
    return 1;
}

void CLoginDlg::ChooseLoginType(int type)
{
    if (type == QuotesAndTrade && SelectDefaultTradeType())
        return;
    g_loginType = type;
    ApplyLoginType();
}

void CLoginDlg::UpdateAccountLayout()
{
    const int mode = GetVerifyMode();
    const VerifyLook look = LookOf(mode);
    m_hasCheckPicture = look.hasPicture;
    m_hasKeyButton = look.hasKeyButton;
    m_verifyReadOnly = (mode == 3 || mode == 6) && g_loginEdition.keyMode == HeldByKeyDevice;
    SetMasked(m_verifyInput, look.isMasked);
    m_verifyInput.EnableWindow(ShowsAccounts() && !m_verifyDisabled && !m_verifyReadOnly);

    const int kind = GetAccountKind();
    const bool isBroker = kind == FundAccount || kind == CustomerNumber;
    const int fixedLength = isBroker ? g_tradeAccounts.fixedAccountLength : 0;
    m_accountBox.GetSafeEdit().SetLimitText(fixedLength > 0 ? fixedLength : longestAccount);
    m_hasBranches = !g_tradeAccounts.branches.empty() && !IsQuoteUserAccountKind(kind)
        && !(kind == FundAccount && g_loginEdition.hasNoBranchesForFunds);
    Arrange();
    if (g_loginEdition.brokerEdition != 0)
        UpdateTypeButtons();
}

void CLoginDlg::UpdateTypeButtons()
{
    const bool isService = GetAccountKind() == UserNameAccount;
    CSkinButton& other = m_types[g_loginEdition.brokerEdition == 2 ? TradeOnly : QuotesOnly];
    m_types[QuotesAndTrade].SetCheck(!isService);
    other.SetCheck(isService);
}

void CLoginDlg::OnKindChosen()
{
    const int kind = GetAccountKind();
    const auto& branches = g_tradeAccounts.branches;
    const auto own = std::ranges::find(branches, kind, &TradeAccountTables::Branch::kind);
    if (own != branches.end())
        m_branchList.SetCurSel(static_cast<int>(own - branches.begin()));
    UpdateAccountLayout();
}

void CLoginDlg::OnBranchChosen()
{
    const int index = m_branchList.GetCurSel();
    const int kind = index >= 0 ? g_tradeAccounts.branches[static_cast<size_t>(index)].kind : -1;
    const auto& kinds = g_tradeAccounts.kinds;
    const auto own = std::ranges::find(kinds, kind, &TradeAccountTables::Kind::code);
    if (kind >= 0 && own != kinds.end())
        m_kindList.SetCurSel(static_cast<int>(own - kinds.begin()));
    UpdateAccountLayout();
}

// ---- Verification

void CLoginDlg::ApplyVerifyMode(int call)
{
    const int mode = GetVerifyMode(), key = g_loginEdition.keyMode;
    const bool isHeld = key == HeldByKeyDevice || key == CheckedByKeyDevice;
    m_verifyInput.SetText("");
    if (call != FromStart && (key == FilledByKeyDevice || key == HeldByKeyDevice)) {
        m_verifyDisabled = mode == 4;
        if (key == FilledByKeyDevice)
            TakeReportedAccount(mode == 4);
    }
    if (LookOf(mode).hasPicture)
        RefreshCheckPicture();
    UpdateAccountLayout();
    if (call == FromUser || (call == FromTradeClient && !isHeld))
        m_verifyInput.SetFocus();
}

// The account in the box, as the key device knows it.
void CLoginDlg::TakeReportedAccount(bool isTaken)
{
    for (const int check : { SaveAccountCheck, EncryptAccountCheck })
        EnableDlgItem(check, !isTaken);
    m_kindList.EnableWindow(!isTaken);
    if (isTaken) {
        CheckDlgButton(SaveAccountCheck, 0);
        m_saveAccount = 0;
        std::string typed = m_accountBox.GetSafeEdit().GetText();
        for (const auto& account : m_reported) {
            if (text::Field(account.account) != typed)
                continue;
            m_verifyInput.SetText(text::Field(account.verifyText));
            ChooseBranch(text::Field(account.branchCode));
        }
        CSafeEdit::WipeString(typed);
        if (const int kind = FindDefaultAccountKindIndex(); kind >= 0)
            m_kindList.SetCurSel(kind);
    }
    FillAccountBox(m_accountBox, m_encryptAccount);
}

void CLoginDlg::ChooseBranch(std::string_view code)
{
    const auto& branches = g_tradeAccounts.branches;
    const auto found = std::ranges::find_if(branches, [&](const auto& branch) { return branch.code == code; });
    m_branchList.SetCurSel(found == branches.end() ? -1 : static_cast<int>(found - branches.begin()));
}

void CLoginDlg::RefreshCheckPicture()
{
    if (m_verifyDisabled || m_verifyReadOnly)
        return;
    m_checkPicture.NewCheckDigits();
    m_verifyInput.SetText("");
}

void CLoginDlg::OnKeyButton()
{
    switch (GetVerifyMode()) {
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

// ---- Accounts that the trade client reports by itself, such as those of a key device

void CLoginDlg::CheckReportedAccounts()
{
    auto reported = tradeclient::GetReportedAccounts();
    if (AreSame(reported, m_reported))
        return;
    m_reported = std::move(reported);
    ApplyTradeAccounts();
}

void CLoginDlg::ApplyTradeAccounts()
{
    const bool hasAny = !m_reported.empty();
    const auto& modes = g_tradeAccounts.verifyModes;
    const auto fourth = std::ranges::find(modes, 4, &TradeAccountTables::VerifyMode::mode);
    m_verifyList.SetCurSel(modes.empty() ? -1 : hasAny && fourth != modes.end() ? static_cast<int>(fourth - modes.begin()) : 0);
    ApplyVerifyMode(FromTradeClient);
    const int key = g_loginEdition.keyMode;
    if (key == HeldByKeyDevice || key == CheckedByKeyDevice)
        return;

    const bool holdsAccount = key == NoKeyDevice || key == OwnKeyDevice;
    CSafeEdit& account = m_accountBox.GetSafeEdit();
    if (!hasAny) {
        if (g_loginEdition.choosesFirstKind && !g_tradeAccounts.kinds.empty()) {
            m_kindList.SetCurSel(0);
            UpdateAccountLayout();
        }
        m_accountLocked = false;
        EnableAccountLists(1);
        account.SetText("");
        FillAccountBox(m_accountBox, m_encryptAccount);
        m_accountBox.ModifyEditStyle(SafeReadOnly, 0);
        account.SetFocus();
        for (const int check : { SaveAccountCheck, EncryptAccountCheck })
            EnableDlgItem(check, true);
        return;
    }

    const int kind = FindDefaultAccountKindIndex();
    if (kind < 0)
        return;
    m_kindList.SetCurSel(kind);
    UpdateAccountLayout();
    m_kindList.EnableWindow(false);
    account.SetText(ShownAccount(m_reported.front()));
    FillAccountBox(m_accountBox, m_encryptAccount);
    ChooseBranch(text::Field(m_reported.front().branchCode));
    m_tradePassword.SetFocus();
    m_saveAccount = 0;
    CheckDlgButton(SaveAccountCheck, 0);
    for (const int check : { SaveAccountCheck, EncryptAccountCheck })
        EnableDlgItem(check, false);
    if (holdsAccount) {
        m_accountBox.ModifyEditStyle(0, SafeReadOnly);
        m_verifyList.EnableWindow(false);
        m_accountLocked = true;
    } else
        m_verifyInput.SetText(text::Field(m_reported.front().verifyText));
}
