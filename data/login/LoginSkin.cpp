// How the login looks: a head with the program's name, below it one row for each thing that the chosen way to sign in asks for.

#include "data/bridge/NoteUrls.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/PaintHelper.h"
#include "data/login/LoginDlg.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/LoginEdition.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Base.h"
#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

using namespace loginform;

namespace
{

constexpr int headHeight = 118;
constexpr int buttonHeight = 30;
constexpr int posterWidth = 260;

// A quiet day of candles behind the name, the same at each start.
void DrawCandles(CDC* dc, const CRect& head)
{
    constexpr int bodies[][2] = { { 62, 68 }, { 66, 54 }, { 55, 59 }, { 58, 46 }, { 47, 52 }, { 50, 38 }, { 38, 42 }, { 42, 30 },
        { 33, 40 }, { 40, 27 }, { 28, 33 }, { 31, 18 }, { 20, 12 } };
    constexpr int step = 13, body = 7, wick = 6, top = 14;
    int x = head.right - margin - step * static_cast<int>(std::size(bodies));
    for (const auto& [open, close] : bodies) {
        const COLORREF color = g_scheme[close < open ? SchemeRise : SchemeFallBar];
        const int high = top + std::min(open, close), low = top + std::max(open, close);
        dc->FillTranslucent(CRect(x + body / 2, high - wick, x + body / 2 + 1, low + wick), color, 60);
        dc->FillTranslucent(CRect(x, high, x + body, low), color, 55);
        x += step;
    }
}

// The one button that matters most.
void DrawLoginButton(CSkinButton* button, CDC* dc, CRect rect, int look, bool isFocused)
{
    const Theme& theme = GetTheme();
    const bool isOn = button->IsWindowEnabled();
    constexpr int half = 50; // percent
    const COLORREF ground = !isOn ? theme.face
        : look == SKINBTN_NORMAL  ? theme.accent
                                  : CPaintHelper::MixColors(theme.accent, half, look == SKINBTN_DOWN ? theme.panel : theme.text);
    dc->FillSolidRect(rect, ground);
    if (isFocused && isOn) {
        const CBrush line(theme.accentText);
        CRect inner = rect;
        inner.DeflateRect(2, 2);
        dc->FrameRect(inner, &line);
    }
}

// What the user needs seldom stands back: a link without a frame.
void DrawLinkButton(CSkinButton*, CDC* dc, CRect rect, int, bool isFocused)
{
    const Theme& theme = GetTheme();
    dc->FillSolidRect(rect, theme.panel);
    if (isFocused)
        dc->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, theme.accent);
}

void DrawCloseButton(CSkinButton*, CDC* dc, CRect rect, int look, bool isFocused)
{
    const Theme& theme = GetTheme();
    dc->FillSolidRect(rect, look == SKINBTN_NORMAL ? g_scheme[SchemeBackground] : theme.hover);
    const CPen pen(PS_SOLID, 1, look == SKINBTN_NORMAL && !isFocused ? theme.dimText : theme.text);
    const CPen* before = dc->SelectObject(&pen);
    const CPoint middle = rect.CenterPoint();
    constexpr int reach = 5;
    dc->Line(middle.x - reach, middle.y - reach, middle.x + reach + 1, middle.y + reach + 1);
    dc->Line(middle.x - reach, middle.y + reach, middle.x + reach + 1, middle.y - reach - 1);
    dc->SelectObject(before);
}

} // namespace

void CLoginDlg::CreateSkin()
{
    m_accounts.Create();
    const auto button = [this](CSkinButton& made, int id, std::string_view caption, int kind = SKINBTN_PUSH) {
        made.Init(id, caption, kind, DT_CENTER | DT_VCENTER, kind == SKINBTN_TAB);
        if (kind == SKINBTN_PUSH)
            made.SetTextLayout(0, 0, 1, 1, 0, 0); // it gives way to the finger
        made.Create("", "", WS_CHILD | WS_TABSTOP, CRect(), this, id);
    };
    button(m_login, IDOK, "登 录");
    button(m_offline, Offline, g_state.isHongKongEdition ? "离 线" : "脱 机");
    button(m_cancel, IDCANCEL, "取 消");
    button(m_settings, SettingsButton, "通讯设置");
    button(m_advanced, AdvancedButton, g_state.isHongKongEdition ? "实时港股设置" : "高级行情设置");
    button(m_help, HelpButton, g_oemOptions.UserGuideCaption);
    button(m_other, OtherButton, g_oemOptions.OtherBtCaption);
    button(m_systemCheck, SystemCheckButton, g_oemOptions.SysTestCaption);
    button(m_helpLinks[0], FirstHelpLink, g_oemOptions.LogoHelpURL.empty() ? "" : g_oemOptions.LogoHelpStr);
    button(m_helpLinks[1], FirstHelpLink + 1, g_oemOptions.LogoHelpURL2.empty() ? "" : g_oemOptions.LogoHelpStr2);
    const bool hasNames = !(g_oemOptions.Sel1Caption + g_oemOptions.Sel2Caption + g_oemOptions.Sel3Caption).empty();
    const std::string names[] = { g_oemOptions.Sel1Caption, hasNames ? g_oemOptions.Sel2Caption : "独立行情", g_oemOptions.Sel3Caption };
    for (int i = 0; i < 3; ++i)
        button(m_types[i], FirstTypeButton + i, names[i], SKINBTN_TAB);
    button(m_close, CloseButton, "");
    m_close.SetTipText("关闭");
    const COLORREF onAccent = GetTheme().accentText;
    m_login.SetTextColors(onAccent, onAccent, onAccent);
    m_login.SetFontStyles(SkinBold, SkinBold, SkinBold);
    m_login.SetFontHeights(14);
    m_login.SetDrawCallback(DrawLoginButton);
    m_close.SetDrawCallback(DrawCloseButton);
    const COLORREF accent = GetTheme().accent;
    for (CSkinButton* link : { &m_advanced, &m_help, &m_other, &m_systemCheck, &m_helpLinks[0], &m_helpLinks[1] }) {
        link->SetDrawCallback(DrawLinkButton);
        link->SetTextColors(accent, accent, accent);
        link->SetFontStyles(0, SkinUnderline, SkinUnderline);
    }

    // Whom an empty name stands for, or who is expected.
    static_cast<CEdit*>(GetDlgItem(UserEdit))
        ->SetCueBanner(g_mainConfig.offersGuest ? g_mainConfig.guestCaption : g_mainConfig.registeredCaption);
    m_status.Create("", WS_CHILD | WS_VISIBLE | SS_ENDELLIPSIS | SS_NOPREFIX, CRect(), this, StatusLabel);
    m_register.SubclassDlgItem(RegisterLabel, this);
    m_register.SetNotify(this, WM_LOGIN_REGISTER);
    m_speedTest.SubclassDlgItem(SpeedTestLabel, this);
    m_speedTest.SetNotify(this, WM_LOGIN_SPEED_TEST);
    if (IsWebAddress(g_noteUrls.logo)) {
        m_logoLink.Create("了解更多", WS_CHILD | WS_VISIBLE | WS_TABSTOP | SS_NOTIFY | SS_RIGHT, Box(width - 110, 12, 66, linkLabelHeight),
            this, LogoLink);
        m_logoLink.SetUrl(g_noteUrls.logo);
    }
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, 100);
    OpenPoster();
}

int CLoginDlg::GetWholeWidth() const { return width + (m_hasPoster ? posterWidth : 0); }

// The edition's page beside the form; its picture until the page is there, and when none comes.
void CLoginDlg::OpenPoster()
{
    const std::string picture = g_strHomePath + "logo_zd.bmp";
    const bool hasPage = !g_loginEdition.advertising.empty() && !g_oemOptions.NoAdvert && !tradeLoginOnly;
    const bool hasPicture = g_oemOptions.HideJYControl && g_loginEdition.isTerminal && !tradeLoginOnly && files::Exists(picture);
    m_hasPoster = hasPage || hasPicture;
    if (!m_hasPoster || !m_poster.Create(WS_VISIBLE, CRect(), this, PosterPage))
        return;
    m_poster.SetPicture(picture);
    m_poster.onLink = [](std::string_view address) { OpenNoteUrl(std::string(address)); }; // the page is somebody else's
    if (!hasPage)
        return;
    // No host has told today's date yet.
    std::string address = text::Replace(g_loginEdition.advertising, "##YYYYMMDD##", std::to_string(clocks::Today()));
    if (g_expandPosterAddress)
        g_expandPosterAddress(address);
    m_poster.Navigate(address);
}

void CLoginDlg::Arrange()
{
    CWnd* const focus = GetFocus(); // hiding a control takes it away
    for (const int id : std::initializer_list<int> { UserEdit, PasswordEdit, SavePasswordCheck, KindLabel, KindList, BranchList, VerifyList,
             SaveAccountCheck, EncryptAccountCheck, AccountBox, TradePasswordEdit, SecondPasswordEdit, VerifyInput, KeyButton, CheckPicture,
             SecondPasswordLabel, VerifyLabel, HelpButton, OtherButton, FirstTypeButton, FirstTypeButton + 1, FirstTypeButton + 2,
             RegisterLabel, SettingsButton, SoftKeyButton, SoftKeyboard, AdvancedButton, CloseButton, SystemCheckButton, FirstHelpLink,
             FirstHelpLink + 1 })
        ShowDlgItem(id, false);

    if (!g_oemOptions.HideCloseBt)
        Put(m_close, Box(GetWholeWidth() - 33, 5, 28, 24));
    constexpr int typeWidth = 92, typeHeight = 26;
    int left = fieldLeft;
    for (int type = 0; type < 3 && !tradeLoginOnly; ++type) {
        const bool isOffered = type == QuotesOnly || !g_tradeAccounts.kinds.empty();
        if (!isOffered || m_types[type].GetText().empty())
            continue;
        Put(m_types[type], Box(left, headHeight - typeHeight - 1, typeWidth, typeHeight));
        CRgn shape;
        m_types[type].BuildRegion(&shape);
        m_types[type].SetWindowRgn(&shape);
        left += typeWidth;
    }

    int top = headHeight + 16;
    if (ShowsAccounts())
        m_accounts.PlaceAccounts(top);
    else
        PlaceQuoteUser(top);
    if (!tradeLoginOnly) {
        GetDlgItem(HostLabel)->MoveWindow(Box(margin, top + 5, labelWidth, 16));
        GetDlgItem(HostList)->MoveWindow(Box(fieldLeft, top, fieldWidth));
        m_speedTest.MoveWindow(SideLinkBox(top));
        top += rowHeight;
    }
    for (const int id : { HostLabel, HostList, SpeedTestLabel })
        ShowDlgItem(id, !tradeLoginOnly);
    if (ShowsAccounts())
        m_accounts.PlaceSoftKeyboard(top);
    PlaceButtons(top);
    m_status.MoveWindow(Box(margin, top, width - 2 * margin, 18));
    top += 26;
    const int whole = GetWholeWidth();
    if (m_hasPoster)
        m_poster.MoveWindow(Box(width + 1, headHeight, posterWidth - 2, top - headHeight));
    m_progress.MoveWindow(Box(1, top, whole - 2, 3));
    top += 4;

    if (focus && focus != GetFocus() && IsChild(focus) && focus->IsWindowVisible() && focus->IsWindowEnabled())
        focus->SetFocus();

    CRect place;
    GetWindowRect(&place);
    if (place.Width() == whole && place.Height() == top)
        return Invalidate();
    const CPoint centre = place.CenterPoint();
    MoveWindow(centre.x - whole / 2, centre.y - top / 2, whole, top);
    Invalidate();
}

void CLoginDlg::PlaceButtons(int& top)
{
    const bool isWhole = !g_state.terminalMode && !tradeLoginOnly;
    top += 10;
    int left = fieldLeft;
    const auto button = [&](CSkinButton& one, int buttonWidth, int height = buttonHeight) {
        if (one.GetText().empty())
            return;
        Put(one, Box(left, top, buttonWidth, height));
        left += buttonWidth + gap;
    };
    constexpr int linkHeight = 18, letter = 6;
    const auto link = [&](CSkinButton& one) {
        const int linkWidth = static_cast<int>(one.GetText().size()) * letter + 8;
        if (!one.GetText().empty() && left + linkWidth > width - margin) {
            left = fieldLeft;
            top += linkHeight + gap;
        }
        button(one, linkWidth, linkHeight);
    };
    button(m_login, 98);
    const bool signsInToQj = g_oemOptions.QJBrokerVersion && !g_oemOptions.HideJYControl;
    if (startupMode && isWhole && !signsInToQj)
        button(m_offline, 60);
    button(m_cancel, 60);
    left = std::max(left, sideLeft);
    if (isWhole)
        button(m_settings, 80);
    top += buttonHeight + 12;
    left = fieldLeft;
    if (isWhole && HasAdvancedQuotes())
        link(m_advanced);
    if (isWhole && !g_mainConfig.userGuideAddress.empty() && !g_oemOptions.NoHelpBtnInLogo)
        link(m_help);
    if (isWhole && !g_mainConfig.otherButtonAddress.empty())
        link(m_other);
    if (isWhole) {
        link(m_systemCheck);
        for (CSkinButton& one : m_helpLinks)
            link(one);
    }
    top += left > fieldLeft ? linkHeight + 10 : 4;
}

void CLoginDlg::PlaceQuoteUser(int& top)
{
    SetDlgItemText(UserLabel, "登录用户:");
    SetDlgItemText(PasswordLabel, "登录密码:");
    const auto row = [&](int label, int field) {
        Put(*GetDlgItem(label), LabelBox(top));
        Put(*GetDlgItem(field), Box(fieldLeft, top, fieldWidth));
    };
    row(UserLabel, UserEdit);
    if (g_mainConfig.hostChecksUsers)
        Put(m_register, SideLinkBox(top));
    top += rowHeight;
    row(PasswordLabel, PasswordEdit);
    if (g_mainConfig.enablesUserName && startupMode)
        Put(*GetDlgItem(SavePasswordCheck), Box(sideLeft, top + 3, 110, 18));
    top += rowHeight;
}

bool CLoginDlg::OnEraseBkgnd(CDC* dc)
{
    const Theme& theme = GetTheme();
    const CRect all = GetClientRect();
    const CRect head(0, 0, all.right, headHeight);
    dc->FillSolidRect(all, theme.panel);
    dc->FillSolidRect(head, g_scheme[SchemeBackground]);
    DrawCandles(dc, head);
    dc->FillSolidRect(0, headHeight - 1, all.right, 1, theme.line);
    if (m_hasPoster)
        dc->FillSolidRect(width, headHeight, 1, all.bottom - headHeight, theme.line);

    dc->SetBkMode(TRANSPARENT);
    CFont title, small;
    title.CreateFont(-22, 700, "宋体");
    small.CreateFont(14, 700, "宋体");
    const CFont* before = dc->SelectObject(&small);
    if (g_oemOptions.WritePreNameInLogo) {
        dc->SetTextColor(theme.dimText);
        dc->TextOut(margin, 14, g_state.productName + (g_oemOptions.WriteVersionInLogo ? std::string("V") + ProgramVersion : ""));
    }
    dc->SelectObject(&title);
    dc->SetTextColor(theme.text);
    dc->DrawText(g_mainConfig.titleName, CRect(margin, 42, width - margin, 72), DT_LEFT | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc->SelectObject(before);
    const CBrush line(theme.strongLine);
    dc->FrameRect(all, &line);
    return true;
}

// The whole dialog drags like a caption; its controls take the mouse themselves.
LRESULT CLoginDlg::OnNcHitTest(CPoint) { return HTCAPTION; }

void CLoginDlg::SetStatusText(std::string_view text)
{
    m_statusText = text;
    m_status.SetTextColor(GetTheme().text);
    m_status.SetText(text);
    m_status.UpdateWindow();
}

void CLoginDlg::ShowFault(std::string_view text)
{
    SetStatusText(text);
    m_status.SetTextColor(GetTheme().warning);
}

void CLoginDlg::SetProgress(int percent) { m_progress.SetPos(percent); }

void CLoginDlg::EnableInputs(int enable)
{
    if (!enable && !m_nextKeys)
        m_nextKeys.emplace(m_hWnd);
    else if (enable && m_nextKeys) {
        m_nextKeys->Forget();
        m_nextKeys.reset();
        if (HasComeUnasked(*this))
            ComesUnasked(*this); // he may still be typing for the page
    }
    for (CWnd* control : std::initializer_list<CWnd*> {
             &m_login, &m_cancel, &m_settings, &m_offline, &m_help, &m_other, &m_advanced, &m_systemCheck, &m_register, &m_speedTest })
        control->EnableWindow(enable);
    for (auto& type : m_types)
        type.EnableWindow(enable && startupMode);
    const bool hasUser = enable && startupMode && g_mainConfig.enablesUserName && g_mainConfig.offersRegistered;
    for (const int id : { UserEdit, PasswordEdit, SavePasswordCheck })
        EnableDlgItem(id, hasUser);
    EnableDlgItem(HostList, enable && !g_mainConfig.findsFastestHost);
    if (enable)
        ApplyLoginType();
    else
        m_accounts.Enable(false);
}

// ---- Keys

// Tab leads from an account straight to its password, and to the check boxes beside them afterwards.
void CLoginDlg::MoveToNextStop(bool isBack)
{
    constexpr int stops[] = { FirstTypeButton, FirstTypeButton + 1, FirstTypeButton + 2, KindList, BranchList, UserEdit, AccountBox,
        PasswordEdit, TradePasswordEdit, SecondPasswordEdit, VerifyList, VerifyInput, KeyButton, SaveAccountCheck, EncryptAccountCheck,
        SavePasswordCheck, HostList, IDOK, Offline, IDCANCEL, SettingsButton, AdvancedButton, HelpButton, OtherButton, SystemCheckButton,
        FirstHelpLink, FirstHelpLink + 1, CloseButton };
    constexpr int count = static_cast<int>(std::size(stops));
    const CWnd* focus = GetFocus();
    int here = isBack ? 0 : count - 1;
    for (int i = 0; i < count; ++i) {
        const CWnd* stop = GetDlgItem(stops[i]);
        if (stop && focus && (stop == focus || stop->IsChild(focus)))
            here = i;
    }
    for (int step = 1; step <= count; ++step) {
        CWnd* next = GetDlgItem(stops[(here + (isBack ? count - step : step)) % count]);
        if (next && next->IsWindowVisible() && next->IsWindowEnabled())
            return FocusWhole(*next);
    }
}

void loginform::FocusWhole(CWnd& box)
{
    auto* combo = dynamic_cast<CSafeCombo*>(&box);
    CSafeEdit* edit = combo ? &combo->GetSafeEdit() : dynamic_cast<CSafeEdit*>(&box);
    (edit ? edit : &box)->SetFocus();
    if (edit)
        edit->SetSel(0, -1);
    else if (auto* plain = dynamic_cast<CEdit*>(&box))
        plain->SetSel(0, -1);
}

bool CLoginDlg::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN) {
        const int key = static_cast<int>(message->wParam);
        if (key == VK_F1) {
            OpenHelpFile();
            return true;
        }
        if (m_accounts.IsListOpen() || static_cast<CComboBox*>(GetDlgItem(HostList))->GetDroppedState())
            return CDialog::PreTranslateMessage(message);
        if (key == VK_TAB) {
            MoveToNextStop(IsKeyDown(VK_SHIFT));
            return true;
        }
        if (key == VK_ESCAPE) { // also while the host lets one wait
            PostMessage(WM_COMMAND, IDCANCEL);
            return true;
        }
        if ((key == VK_RETURN || key == VK_DOWN || key == VK_UP) && ShowsAccounts() && m_accounts.MoveFocus(key))
            return true;
        if (key == VK_RETURN) {
            const auto* button = dynamic_cast<CSkinButton*>(GetFocus());
            if (m_login.IsWindowEnabled())
                PostMessage(WM_SKINBTN_CLICKED, 0, button ? button->GetId() : IDOK);
            return true;
        }
    }
    return CDialog::PreTranslateMessage(message);
}
