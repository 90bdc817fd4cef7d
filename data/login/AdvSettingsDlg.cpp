/*
 * Lets the user choose how the account for advanced quotes is found, and edit one typed by hand.
 * Opening reads the stored account into m_account and lets the data exchange carry it to the
 * controls; OK carries it back, checks it and stores it. The list's row number is used as the
 * account type without translation, so the order of its texts is part of the stored format. The
 * two links send the dialog a message when clicked, and the handlers open the configured pages.
 */
#include "data/login/AdvSettingsDlg.h"

#include "data/quote/MainConfig.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

constexpr int Banner = 791; // the picture and its control

// The caption is drawn after both fills, or they would cover it. With a picture 36 high, the
// accent line takes the last two rows, 34 and 35.
static const Pictures pictures {
    { Banner, { 360, 36 },
        [](CDC& dc, const CRect& whole) {
            constexpr int margin = 18, textTop = 11, lineHeight = 2;
            dc.FillSolidRect(whole, GetTheme().bar);
            dc.FillSolidRect(whole.left, whole.bottom - lineHeight, whole.Width(), lineHeight, GetTheme().accent);
            dc.SetBkMode(TRANSPARENT);
            dc.SetTextColor(GetTheme().text);
            dc.TextOut(margin, textTop, g_state.isHongKongEdition ? "Quelmar实时港股" : "Quelmar金融终端");
        } },
};

// Of the two links.
constexpr unsigned RegisterClicked = 6467;
constexpr unsigned InformationClicked = 6468;

BEGIN_MESSAGE_MAP(CAdvSettingsDlg, CDialog)
    ON_CBN_SELCHANGE(TypeList, ShowAccount)
    ON_MESSAGE(RegisterClicked, OnRegister)
    ON_MESSAGE(InformationClicked, OnUserInformation)
END_MESSAGE_MAP()

void CAdvSettingsDlg::DoDataExchange(CDataExchange* exchange)
{
    // The same 19 to which ReadL2Account cuts a stored name; a higher limit here would accept
    // names that come back shortened.
    constexpr int longestText = 19;
    DDX_CBIndex(exchange, TypeList, m_account.type);
    DDX_Text(exchange, UserEdit, m_account.user);
    DDV_MaxChars(exchange, m_account.user, longestText);
    DDX_Text(exchange, PasswordEdit, m_account.password);
    DDV_MaxChars(exchange, m_account.password, longestText);
}

bool CAdvSettingsDlg::OnInitDialog()
{
    const bool isHongKong = g_state.isHongKongEdition;
    // The first index is the edition, 0 for the terminal and 1 for Hong Kong. The second has to
    // follow AdvancedAccountType: from the trade login, by hand, ordinary quotes.
    const char* const types[2][3] = { { "根据资金帐号自动登录", "输入Quelmar金融终端帐号", "使用传统行情数据" },
        { "根据交易帐号自动登录", "输入Quelmar实时港股帐号", "默认显示延时行情" } };
    SetWindowText(isHongKong ? "实时港股设置" : "Quelmar金融终端设置");
    auto* list = static_cast<CComboBox*>(GetDlgItem(TypeList));
    for (const char* type : types[isHongKong])
        list->AddString(type);
    m_account = ReadL2Account();
    if (NeedsAdvancedQuotes()) {
        // With the list disabled the user can't leave this row, so OK stores the by-hand type,
        // too.
        m_account.type = AccountByHand;
        list->EnableWindow(false);
    }
    m_register.SubclassDlgItem(RegisterLabel, this);
    m_register.SetNotify(this, RegisterClicked);
    m_information.SubclassDlgItem(InformationLabel, this);
    m_information.SetNotify(this, InformationClicked);
    for (CLinkLabel* link : { &m_register, &m_information }) {
        link->SetUnderline(false);
        link->SetColors(GetTheme().warning, GetTheme().dimText);
        link->ShowWindow(g_mainConfig.offersRegistered ? SW_SHOW : SW_HIDE);
    }
    CBitmap banner;
    banner.LoadBitmap(Banner);
    static_cast<CStatic*>(GetDlgItem(Banner))->SetBitmap(&banner);
    // The base copies m_account into the controls, so the list must be filled and the account
    // complete by now. ShowAccount reads the row this selects and has to follow.
    CDialog::OnInitDialog();
    ShowAccount();
    if (m_account.type != AccountByHand)
        return true;
    // The focus goes to the first thing still to be filled in, or to OK if nothing is; returning
    // false keeps the dialog from moving it.
    GetDlgItem(m_account.user.empty() ? int(UserEdit) : m_account.password.empty() ? int(PasswordEdit) : int(IDOK))->SetFocus();
    return false;
}

void CAdvSettingsDlg::ShowAccount()
{
    // Asks the list itself, because m_account.type is not updated until the next UpdateData.
    const bool isByHand = static_cast<CComboBox*>(GetDlgItem(TypeList))->GetCurSel() == AccountByHand;
    for (const int id : { UserLabel, UserEdit, PasswordLabel, PasswordEdit })
        ShowDlgItem(id, isByHand);
}

LRESULT CAdvSettingsDlg::OnRegister(WPARAM, LPARAM)
{
    if (g_shell.open)
        g_shell.open(g_mainConfig.registerAddress);
    return 0;
}

LRESULT CAdvSettingsDlg::OnUserInformation(WPARAM, LPARAM)
{
    if (g_shell.open)
        g_shell.open(g_mainConfig.userInformationAddress);
    return 0;
}

void CAdvSettingsDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    // Trimmed before the check, so that a name of blanks only counts as missing.
    m_account.user = text::Trim(m_account.user);
    m_account.password = text::Trim(m_account.password);
    if (m_account.type == AccountByHand) {
        const int missing = m_account.user.empty() ? UserEdit : m_account.password.empty() ? PasswordEdit : 0;
        if (missing) {
            ShowMessageBox(m_hWnd, missing == UserEdit ? "请输入用户名" : "请输入密码", MB_ICONWARNING);
            GetDlgItem(missing)->SetFocus();
            return;
        }
    }
    // On failure the dialog stays open and what was typed is kept for another try.
    if (!SaveL2Account(m_account)) {
        ShowMessageBox(m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        return;
    }
    EndDialog(IDOK);
}
