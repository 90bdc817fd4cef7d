// How the login looks: a head with the program's name, below it one row for each thing that it asks for.

#include "data/controls/ColorScheme.h"
#include "data/login/LoginDlg.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/GlobalState.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Base.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int width = 500;
constexpr int headHeight = 112;
constexpr int margin = 30;
constexpr int labelWidth = 72;
constexpr int fieldLeft = margin + labelWidth;
constexpr int fieldWidth = 230;
constexpr int sideLeft = fieldLeft + fieldWidth + 16;
constexpr int rowHeight = 34;
constexpr int boxHeight = 24;
constexpr int buttonHeight = 30;

CRect Box(int left, int top, int boxWidth, int height = boxHeight) { return { left, top, left + boxWidth, top + height }; }

// A quiet day of candles behind the name: steps from a fixed line, so that it is the same at each start.
void DrawCandles(CDC* dc, const CRect& head)
{
    constexpr int bodies[][2] = { { 70, 58 }, { 60, 66 }, { 66, 52 }, { 52, 57 }, { 56, 44 }, { 45, 50 }, { 50, 38 }, { 38, 41 }, { 42, 30 }, { 32, 39 },
        { 38, 46 }, { 45, 34 }, { 35, 27 }, { 28, 33 }, { 32, 20 }, { 21, 26 }, { 25, 14 } };
    constexpr int step = 13, body = 7, wick = 6;
    int x = head.right - margin - step * static_cast<int>(std::size(bodies));
    for (const auto& [open, close] : bodies) {
        const bool rises = close < open;
        const COLORREF color = g_scheme[rises ? SchemeRise : SchemeFallBar];
        const int top = head.top + 16 + std::min(open, close), bottom = head.top + 16 + std::max(open, close);
        dc->FillTranslucent(CRect(x + body / 2, top - wick, x + body / 2 + 1, bottom + wick), color, 60);
        dc->FillTranslucent(CRect(x, top, x + body, bottom), color, 45);
        x += step;
    }
}

} // namespace

void CLoginDlg::CreateSkin()
{
    const auto button = [this](CSkinButton& made, int id, std::string_view caption, int kind = SKINBTN_PUSH) {
        made.Init(id, caption, kind);
        made.Create("", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), this, id);
    };
    button(m_login, IDOK, "登 录");
    button(m_offline, Offline, g_state.isHongKongEdition ? "离 线" : "脱 机");
    button(m_cancel, IDCANCEL, "取 消");
    button(m_settings, SettingsButton, "通讯设置");
    button(m_close, CloseButton, "×");
    const std::string names[] = { g_oemOptions.Sel1Caption, g_oemOptions.Sel2Caption, g_oemOptions.Sel3Caption };
    for (int i = 0; i < 3; ++i)
        button(m_types[i], FirstTypeButton + i, names[i], SKINBTN_TAB);
    m_status.Create("", WS_CHILD | WS_VISIBLE | SS_ENDELLIPSIS | SS_NOPREFIX, CRect(), this, StatusLabel);
    m_register.SubclassDlgItem(RegisterLabel, this);
    m_register.SetNotify(this, WM_LOGIN_REGISTER);
    m_speedTest.SubclassDlgItem(SpeedTestLabel, this);
    m_speedTest.SetNotify(this, WM_LOGIN_SPEED_TEST);
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, 100);
    Arrange();
}

void CLoginDlg::Arrange()
{
    int top = headHeight;
    m_close.MoveWindow(Box(width - 32, 6, 26, 22));
    m_types[1].MoveWindow(Box(fieldLeft, top, 92, 26));
    m_types[1].SetCheck(true);
    for (const int other : { 0, 2 })
        m_types[other].ShowWindow(SW_HIDE);
    top += 42;

    const auto row = [&](int label, int field) {
        GetDlgItem(label)->MoveWindow(Box(margin, top + 5, labelWidth, 16));
        GetDlgItem(field)->MoveWindow(Box(fieldLeft, top, fieldWidth));
    };
    row(UserLabel, UserEdit);
    m_register.MoveWindow(Box(sideLeft, top + 5, 90, 16));
    m_register.ShowWindow(g_mainConfig.hostChecksUsers ? SW_SHOW : SW_HIDE);
    top += rowHeight;
    row(PasswordLabel, PasswordEdit);
    GetDlgItem(SavePasswordCheck)->MoveWindow(Box(sideLeft, top + 4, 100, 18));
    top += rowHeight;
    row(HostLabel, HostList);
    m_speedTest.MoveWindow(Box(sideLeft, top + 5, 90, 16));
    top += rowHeight + 10;

    int left = fieldLeft;
    for (auto* one : { &m_login, &m_offline, &m_cancel }) {
        const int buttonWidth = one == &m_login ? 96 : 64;
        one->MoveWindow(Box(left, top, buttonWidth, buttonHeight));
        left += buttonWidth + 3;
    }
    m_settings.MoveWindow(Box(sideLeft, top, 84, buttonHeight));
    top += buttonHeight + 16;
    m_status.MoveWindow(Box(margin, top, width - 2 * margin, 18));
    top += 26;
    m_progress.MoveWindow(Box(1, top, width - 2, 3));
    top += 4;

    CRect place;
    GetWindowRect(&place);
    const CPoint centre = place.CenterPoint();
    MoveWindow(centre.x - width / 2, centre.y - top / 2, width, top);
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

    dc->SetBkMode(TRANSPARENT);
    CFont title, small;
    title.CreateFont(-26, 700, "宋体");
    small.CreateFont(14, 700, "宋体");
    const CFont* before = dc->SelectObject(&small);
    if (g_oemOptions.WritePreNameInLogo) {
        dc->SetTextColor(theme.dimText);
        dc->TextOut(36, 14, g_state.productName + (g_oemOptions.WriteVersionInLogo ? "V5.81" : ""));
    }
    dc->SelectObject(&title);
    dc->SetTextColor(theme.text);
    dc->TextOut(margin, 52, g_mainConfig.titleName);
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
    m_status.SetText(text);
    m_status.UpdateWindow();
}

void CLoginDlg::SetProgress(int percent) { m_progress.SetPos(percent); }

void CLoginDlg::EnableInputs(int enable)
{
    for (CWnd* control : std::initializer_list<CWnd*> { &m_login, &m_cancel, &m_settings, &m_types[0], &m_types[1], &m_types[2], &m_register, &m_speedTest })
        control->EnableWindow(enable);
    m_offline.EnableWindow(enable && startupMode);
    const bool hasUser = enable && startupMode && g_mainConfig.enablesUserName;
    for (const int id : { UserEdit, PasswordEdit, SavePasswordCheck })
        EnableDlgItem(id, hasUser);
    EnableDlgItem(HostList, enable && !g_mainConfig.findsFastestHost);
}

bool CLoginDlg::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && message->wParam == VK_F1) {
        OpenHelpFile();
        return true;
    }
    return CDialog::PreTranslateMessage(message);
}
