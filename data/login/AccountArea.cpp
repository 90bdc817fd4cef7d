#include "data/login/AccountArea.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/ControlHelpers.h"
#include "data/login/LoginEdition.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "modules/utilkit/softkey/SoftKey.h"
#include "platform/base/Base.h"
#include "platform/ui/Art.h"
#include "platform/ui/Dialog.h"

using namespace loginform;

namespace
{

constexpr int longestAccount = 30;
constexpr int longestField = 30; // of the request to the trade client
constexpr int softKeyIcon = 11001;

const Icons icons { { softKeyIcon, "M1 4h14v9h-14z M4 7h0.5 M7 7h0.5 M10 7h0.5 M12.5 7h0 M4 10h8" } };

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

CAccountArea::~CAccountArea() { SoftKey_Close(&m_dialog); }

// ---- Opening

void CAccountArea::ReadChoices()
{
    const std::string own = UserCommonFile();
    m_saveAccount = ini::GetInt(own, "OTHER", "SAVEZH") != 0;
    m_encryptAccount = g_loginEdition.canEncryptAccount && ini::GetInt(own, "OTHER", "ENCRYPTACCOUNT") != 0;
}

void CAccountArea::SaveAccountChoices()
{
    const std::string own = UserCommonFile();
    ini::CBatch batch(own);
    ini::SetInt(own, "OTHER", "SAVEZH", m_saveAccount != 0);
    ini::SetInt(own, "OTHER", "ENCRYPTACCOUNT", m_encryptAccount != 0);
    if (!m_saveAccount)
        SaveRecentAccounts(false);
}

void CAccountArea::DoDataExchange(CDataExchange* exchange)
{
    DDX_Check(exchange, SaveAccountCheck, m_saveAccount);
    DDX_Check(exchange, EncryptAccountCheck, m_encryptAccount);
}

void CAccountArea::Create()
{
    constexpr std::uint32_t boxStyle = WS_CHILD | WS_TABSTOP;
    CWnd* const dialog = &m_dialog;
    m_kindList.SubclassDlgItem(KindList, dialog);
    m_branchList.SubclassDlgItem(BranchList, dialog);
    m_verifyList.SubclassDlgItem(VerifyList, dialog);
    m_accountBox.Create(boxStyle | CBS_DROPDOWN | CBS_AUTOHSCROLL, CRect(), dialog, AccountBox);
    const auto passwordBox = [&](CSafeEdit& edit, int id, int limit) {
        edit.Create(boxStyle, CRect(), dialog, id);
        edit.SetLimitText(OemUiOptions::PasswordLimit(limit));
    };
    passwordBox(m_tradePassword, TradePasswordEdit, g_oemOptions.LogoMaxPassordLen);
    passwordBox(m_secondPassword, SecondPasswordEdit, g_oemOptions.LogoMaxAuthPassLen);
    passwordBox(m_verifyInput, VerifyInput, g_oemOptions.LogoMaxAuthPassLen);
    m_checkPicture.Create(dialog, CheckPicture);
    for (const auto& [label, id] : { std::pair(&m_secondLabel, SecondPasswordLabel), std::pair(&m_verifyLabel, VerifyLabel) })
        label->Create("", WS_CHILD | SS_NOPREFIX, CRect(), dialog, id);

    m_softKeyButton.Init(SoftKeyButton, g_oemOptions.HasSoftKeyCaption ? "密码键盘" : "", SKINBTN_IMAGE);
    m_softKeyButton.Create("", "", WS_CHILD, CRect(), dialog, SoftKeyButton);
    m_softKeyButton.SetImage(softKeyIcon);
    m_softKeyButton.SetTipText("用鼠标输入密码");
    m_softKeyButton.Set3DColors(g_scheme[SchemeTitle], g_scheme[SchemeTitle]); // while the keyboard is open
    m_keyButton.Init(KeyButton, "获取", SKINBTN_PUSH);
    m_keyButton.SetTextLayout(0, 0, 1, 1, 0, 0); // it gives way to the finger
    m_keyButton.Create("", "", boxStyle, CRect(), dialog, KeyButton);
}

// ---- What is chosen

int CAccountArea::GetKindIndex() const { return m_kindList.GetCurSel(); }

int CAccountArea::GetAccountKind() const
{
    const int index = GetKindIndex();
    return index >= 0 && index < static_cast<int>(g_tradeAccounts.kinds.size()) ? g_tradeAccounts.kinds[static_cast<size_t>(index)].code
                                                                                : -1;
}

int CAccountArea::GetVerifyMode() const
{
    const int index = m_verifyList.GetCurSel();
    return index >= 0 ? static_cast<int>(m_verifyList.GetItemData(index)) : 0;
}

bool CAccountArea::OffersModes(int first, int last)
{
    return std::ranges::any_of(g_tradeAccounts.verifyModes, [&](const auto& mode) { return mode.mode >= first && mode.mode <= last; });
}

// ---- Filling

void CAccountArea::FillAccountLists()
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

    FillAccountBox();
    if (m_saveAccount && !GetRecentAccounts().empty())
        m_accountBox.GetSafeEdit().SetText(GetRecentAccounts().front());
}

void CAccountArea::FillAccountBox()
{
    CSafeCombo& box = m_accountBox;
    std::string kept = box.GetSafeEdit().GetText();
    box.ResetContent();
    const bool isReported = GetVerifyMode() == 4 && !m_reported.empty();
    if (isReported) {
        for (const auto& account : m_reported)
            box.AddString(ShownAccount(account));
    } else if (!m_encryptAccount && m_saveAccount && !g_loginEdition.hidesSavedAccounts) {
        for (const auto& account : GetRecentAccounts())
            box.AddString(account);
    }
    SetMasked(box.GetSafeEdit(), m_encryptAccount && !isReported);
    box.GetSafeEdit().SetText(kept);
    CSafeEdit::WipeString(kept);
}

std::string CAccountArea::GetAccountLabel() const
{
    const int kindIndex = GetKindIndex();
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

const char* CAccountArea::GetPasswordLabel() const
{
    const int kind = GetAccountKind();
    return kind == UserNameAccount                                    ? "服务密码:"
        : kind >= FirstPersonalAccount && kind <= LastPersonalAccount ? "用户密码:"
        : kind == TestAccount                                         ? "体验密码:"
        : g_mainConfig.queryOnlyTrade                                 ? "查询密码:"
        : g_state.isHongKongEdition                                   ? "密码:"
                                                                      : "交易密码:";
}

// ---- Placing and enabling

void CAccountArea::PlaceAccounts(int& top)
{
    const bool isPlain = g_oemOptions.QJBrokerVersion != 0; // account and password alone
    if (!isPlain) {
        Put(*m_dialog.GetDlgItem(KindLabel), LabelBox(top));
        const int half = (fieldWidth - gap) / 2;
        Put(m_kindList, Box(fieldLeft, top, m_hasBranches ? half : fieldWidth));
        if (m_hasBranches)
            Put(m_branchList, Box(fieldLeft + half + gap, top, half));
        top += rowHeight;
    }

    const std::string account = GetAccountLabel();
    m_dialog.SetDlgItemText(UserLabel, (account.empty() ? "登录帐号" : account) + ":");
    Put(*m_dialog.GetDlgItem(UserLabel), LabelBox(top));
    Put(m_accountBox, Box(fieldLeft, top, fieldWidth));
    if (!g_state.terminalMode)
        Put(*m_dialog.GetDlgItem(SaveAccountCheck), Box(sideLeft, top + 3, 110, 18));
    top += rowHeight;

    m_dialog.SetDlgItemText(PasswordLabel, GetPasswordLabel());
    Put(*m_dialog.GetDlgItem(PasswordLabel), LabelBox(top));
    const int keyWidth = g_oemOptions.HasSoftKeyCaption ? 82 : boxHeight + 4;
    Put(m_tradePassword, Box(fieldLeft, top, fieldWidth - keyWidth - gap));
    Put(m_softKeyButton, Box(fieldLeft + fieldWidth - keyWidth, top, keyWidth));
    if (g_loginEdition.canEncryptAccount && !isPlain && !g_state.terminalMode)
        Put(*m_dialog.GetDlgItem(EncryptAccountCheck), Box(sideLeft, top + 3, 110, 18));
    top += rowHeight;
    if (isPlain)
        return;

    if (g_tradeAccounts.hasSecondPassword) {
        m_secondLabel.SetText("通讯密码:");
        Put(m_secondLabel, LabelBox(top));
        Put(m_secondPassword, Box(fieldLeft, top, fieldWidth));
        top += rowHeight;
    }
    PlaceVerification(top);
}

// The list of ways with its input; without any way the input alone, for the digits of the picture.
void CAccountArea::PlaceVerification(int& top)
{
    const bool hasList = OffersModes(1, 7);
    m_verifyLabel.SetText(hasList ? "安全方式:" : "验 证 码:");
    Put(m_verifyLabel, LabelBox(top));
    const int half = (fieldWidth - gap) / 2;
    int left = fieldLeft;
    if (hasList) {
        Put(m_verifyList, Box(left, top, half));
        left += half + gap;
    }
    Put(m_verifyInput, Box(left, top, fieldLeft + fieldWidth - left));
    if (m_hasCheckPicture)
        Put(m_checkPicture, Box(sideLeft, top + 1, CCheckPicture::Size.cx, CCheckPicture::Size.cy));
    if (m_hasKeyButton)
        Put(m_keyButton, Box(sideLeft + (m_hasCheckPicture ? CCheckPicture::Size.cx + gap : 0), top, 50));
    top += rowHeight;
}

void CAccountArea::PlaceSoftKeyboard(int& top)
{
    if (!m_softKeyboard)
        return;
    Put(*m_softKeyboard, Box(margin, top, width - 2 * margin, SoftKeyHeight));
    top += SoftKeyHeight;
}

void CAccountArea::Enable(bool isOn)
{
    for (CWnd* control : std::initializer_list<CWnd*> { &m_accountBox, &m_tradePassword, &m_softKeyButton, &m_keyButton })
        control->EnableWindow(isOn);
    m_secondPassword.EnableWindow(isOn && g_tradeAccounts.hasSecondPassword);
    m_verifyInput.EnableWindow(isOn && !m_verifyDisabled && !m_verifyReadOnly);
    EnableChecks(isOn);
    EnableAccountLists(isOn);
}

void CAccountArea::EnableChecks(bool isOn)
{
    for (const int check : { SaveAccountCheck, EncryptAccountCheck })
        m_dialog.EnableDlgItem(check, isOn);
}

void CAccountArea::EnableAccountLists(bool isOn)
{
    if (isOn && m_accountLocked)
        return;
    m_kindList.EnableWindow(isOn);
    m_branchList.EnableWindow(isOn && !g_tradeAccounts.branches.empty());
    m_verifyList.EnableWindow(isOn);
}

void CAccountArea::UpdateAccountLayout()
{
    const int mode = GetVerifyMode();
    const VerifyLook look = LookOf(mode);
    m_hasCheckPicture = look.hasPicture;
    m_hasKeyButton = look.hasKeyButton;
    m_verifyReadOnly = (mode == 3 || mode == 6) && g_loginEdition.keyMode == HeldByKeyDevice;
    SetMasked(m_verifyInput, look.isMasked);
    m_verifyInput.EnableWindow(isShown() && !m_verifyDisabled && !m_verifyReadOnly);

    const int kind = GetAccountKind();
    const bool isBroker = kind == FundAccount || kind == CustomerNumber;
    const int fixedLength = isBroker ? g_tradeAccounts.fixedAccountLength : 0;
    m_accountBox.GetSafeEdit().SetLimitText(fixedLength > 0 ? fixedLength : longestAccount);
    m_hasBranches = !g_tradeAccounts.branches.empty() && !IsQuoteUserAccountKind(kind)
        && !(kind == FundAccount && g_loginEdition.hasNoBranchesForFunds);
    onChanged();
}

void CAccountArea::FocusFirst()
{
    if (GetAccount().GetLength() > 0)
        m_tradePassword.SetFocus();
    else
        GetAccount().SetFocus();
}

bool CAccountArea::IsListOpen() const
{
    return std::ranges::any_of(
        std::initializer_list<const CComboBox*> { &m_accountBox, &m_kindList, &m_branchList, &m_verifyList }, &CComboBox::GetDroppedState);
}

// Enter and the arrows lead through the boxes.
bool CAccountArea::MoveFocus(int key)
{
    std::vector<CWnd*> boxes;
    for (CWnd* box : std::initializer_list<CWnd*> { &m_kindList, &m_accountBox, &m_tradePassword, &m_secondPassword, &m_verifyInput }) {
        if (box->IsWindowVisible() && box->IsWindowEnabled())
            boxes.push_back(box);
    }
    const CWnd* focus = CWnd::GetFocus();
    const auto here = std::ranges::find_if(boxes, [&](const CWnd* box) { return box == focus || box->IsChild(focus); });
    if (here == boxes.end())
        return false;
    const auto next = here - boxes.begin() + (key == VK_UP ? -1 : 1);
    if (next < 0 || next >= static_cast<std::ptrdiff_t>(boxes.size()))
        return false;
    FocusWhole(*boxes[static_cast<size_t>(next)]);
    return true;
}

// ---- Choosing

bool CAccountArea::ChooseDefaultKind()
{
    const int index = FindDefaultAccountKindIndex();
    if (index >= 0)
        m_kindList.SetCurSel(index);
    return index >= 0;
}

void CAccountArea::OnKindChosen()
{
    const int kind = GetAccountKind();
    const auto& branches = g_tradeAccounts.branches;
    const auto own = std::ranges::find(branches, kind, &TradeAccountTables::Branch::kind);
    if (own != branches.end())
        m_branchList.SetCurSel(static_cast<int>(own - branches.begin()));
    UpdateAccountLayout();
}

void CAccountArea::OnBranchChosen()
{
    const int index = m_branchList.GetCurSel();
    const int kind = index >= 0 ? g_tradeAccounts.branches[static_cast<size_t>(index)].kind : -1;
    const auto& kinds = g_tradeAccounts.kinds;
    const auto own = std::ranges::find(kinds, kind, &TradeAccountTables::Kind::code);
    if (kind >= 0 && own != kinds.end())
        m_kindList.SetCurSel(static_cast<int>(own - kinds.begin()));
    UpdateAccountLayout();
}

void CAccountArea::OnAccountChecks()
{
    m_dialog.UpdateData(true);
    FillAccountBox();
}

// ---- Verification

void CAccountArea::ApplyVerifyMode(int call)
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
void CAccountArea::TakeReportedAccount(bool isTaken)
{
    EnableChecks(!isTaken);
    m_kindList.EnableWindow(!isTaken);
    if (isTaken) {
        DropSavedAccount();
        std::string typed = m_accountBox.GetSafeEdit().GetText();
        for (const auto& account : m_reported) {
            if (text::Field(account.account) != typed)
                continue;
            m_verifyInput.SetText(text::Field(account.verifyText));
            ChooseBranch(text::Field(account.branchCode));
        }
        CSafeEdit::WipeString(typed);
        ChooseDefaultKind();
    }
    FillAccountBox();
}

void CAccountArea::DropSavedAccount()
{
    m_saveAccount = 0;
    m_dialog.CheckDlgButton(SaveAccountCheck, 0);
}

void CAccountArea::ChooseBranch(std::string_view code)
{
    const auto& branches = g_tradeAccounts.branches;
    const auto found = std::ranges::find_if(branches, [&](const auto& branch) { return branch.code == code; });
    m_branchList.SetCurSel(found == branches.end() ? -1 : static_cast<int>(found - branches.begin()));
}

void CAccountArea::RefreshCheckPicture()
{
    if (m_verifyDisabled || m_verifyReadOnly)
        return;
    m_checkPicture.NewCheckDigits();
    m_verifyInput.SetText("");
}

const char* CAccountArea::CheckVerification()
{
    const int mode = GetVerifyMode();
    const auto refuse = [this](const char* why) {
        m_verifyInput.SetFocus();
        return why;
    };
    const Secret typed { m_verifyInput.GetText() };
    if (m_hasCheckPicture) {
        if (typed.text.empty())
            return refuse("请输入右边灰色图片中的4个数字!");
        if (m_checkPicture.Matches(typed.text))
            return nullptr;
        RefreshCheckPicture();
        return refuse("验证码不匹配,请重新输入右边4个数字!");
    }
    const int key = g_loginEdition.keyMode;
    const bool isExempt = mode == 4 && key >= FilledByKeyDevice && key <= CheckedByKeyDevice;
    const bool isMissing = mode != 0 && !isExempt && typed.text.empty() && m_verifyInput.IsWindowEnabled();
    return isMissing ? refuse("请输入安全密码!") : nullptr;
}

// ---- What is typed

void CAccountArea::FillTradeLogin(TradeLoginRecord& record, bool byTradeClient)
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

void CAccountArea::KeepChoices() const
{
    auto& tables = g_tradeAccounts;
    tables.verifyIndex = m_verifyList.GetCurSel();
    tables.kindIndex = GetKindIndex();
    tables.branchIndex = m_branchList.GetCurSel();
    tables.branchCode = tables.branchIndex >= 0 ? tables.branches[static_cast<size_t>(tables.branchIndex)].code : "";
}

void CAccountArea::KeepAccount(const std::string& account) const
{
    if (m_saveAccount)
        AddRecentAccount(account);
    SaveRecentAccounts(m_saveAccount != 0);
}

// ---- The keyboard for the mouse

void CAccountArea::ToggleSoftKeyboard()
{
    const bool wasOpen = SoftKey_Close(&m_dialog) != 0;
    m_softKeyboard = wasOpen ? nullptr : SoftKey_Open(&m_dialog, SoftKeyboard, [this](int key) { TypeSoftKey(key); });
    m_softKeyButton.SetCheck(!wasOpen);
    onChanged();
    const CWnd* focus = CWnd::GetFocus();
    if (!wasOpen && focus != &m_secondPassword && focus != &m_verifyInput)
        m_tradePassword.SetFocus(); // the keyboard is there for what nobody may hear
}

void CAccountArea::TypeSoftKey(int key)
{
    CSafeEdit& edit = GetTypedEdit();
    if (!edit.IsWindowEnabled())
        return;
    if (key == SoftKeyClear)
        edit.SetText("");
    else
        edit.OnKeyEvent({ .key = key == SoftKeyBack ? VK_BACK : 0, .character = static_cast<char>(key) });
}

CSafeEdit& CAccountArea::GetTypedEdit()
{
    const CWnd* focus = CWnd::GetFocus();
    for (CSafeEdit* edit : { &GetAccount(), &m_secondPassword, &m_verifyInput }) {
        if (edit == focus)
            return *edit;
    }
    return m_tradePassword;
}

// ---- Accounts that the trade client reports by itself, such as those of a key device

void CAccountArea::CheckReportedAccounts()
{
    auto reported = tradeclient::GetReportedAccounts();
    if (AreSame(reported, m_reported))
        return;
    m_reported = std::move(reported);
    ApplyTradeAccounts();
}

void CAccountArea::ApplyTradeAccounts()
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
        EnableAccountLists(true);
        account.SetText("");
        FillAccountBox();
        m_accountBox.ModifyEditStyle(SafeReadOnly, 0);
        account.SetFocus();
        EnableChecks(true);
        return;
    }

    if (!ChooseDefaultKind())
        return;
    UpdateAccountLayout();
    m_kindList.EnableWindow(false);
    account.SetText(ShownAccount(m_reported.front()));
    FillAccountBox();
    ChooseBranch(text::Field(m_reported.front().branchCode));
    m_tradePassword.SetFocus();
    DropSavedAccount();
    EnableChecks(false);
    if (holdsAccount) {
        m_accountBox.ModifyEditStyle(0, SafeReadOnly);
        m_verifyList.EnableWindow(false);
        m_accountLocked = true;
    } else
        m_verifyInput.SetText(text::Field(m_reported.front().verifyText));
}
