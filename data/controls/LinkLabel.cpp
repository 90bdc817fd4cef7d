/*
 * Turns a static control into an underlined link whose state is set up in PreSubclassWindow, when
 * a window is attached. Setters may run earlier: they store their values, and the attaching step
 * then applies address, font, size and tip in that order. Clicks come back by message reflection
 * to OnClicked, which either posts the configured message or tries to open m_url. Colours are
 * looked up at each paint request, so a change needs just a repaint.
 */
#include "data/controls/LinkLabel.h"

#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Programs.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"
#include "platform/ui/WindowClass.h"

static const bool registered = RegisterWindowClass<CLinkLabel>("CLinkLabel");

BEGIN_MESSAGE_MAP(CLinkLabel, CColorLabel)
    ON_WM_CTLCOLOR_REFLECT()
    ON_CONTROL_REFLECT(STN_CLICKED, OnClicked)
END_MESSAGE_MAP()

void CLinkLabel::PreSubclassWindow()
{
    // A static control reports STN_CLICKED only with this style; without it OnClicked would not
    // run.
    ModifyStyle(0, SS_NOTIFY);
    SetCursorId(IDC_HAND);
    // Address and text stand in for one another: an empty address takes the text, and an empty
    // text shows the address.
    if (m_url.empty())
        m_url = GetWindowText();
    else if (GetWindowText().empty())
        SetWindowText(m_url);
    // Has to come before FitToText, which measures with m_underlineFont.
    UpdateFont();
    if (m_adjustToFit)
        FitToText();
    if (m_tip.Create(this))
        m_tip.AddTool(this, m_url);
}

void CLinkLabel::SetUrl(std::string_view url)
{
    m_url = url;
    // Before attaching, storing the address is enough, since PreSubclassWindow reads it for the
    // text and the tip.
    if (!m_hWnd)
        return;
    m_tip.UpdateTipText(url, this);
    if (GetWindowText().empty())
        SetWindowText(url);
}

void CLinkLabel::SetColors(COLORREF link, COLORREF visited)
{
    m_linkColor = link;
    m_visitedColor = visited;
    Invalidate();
}

void CLinkLabel::SetVisited(bool isVisited)
{
    m_isVisited = isVisited;
    Invalidate();
}

void CLinkLabel::SetUnderline(bool isUnderlined)
{
    m_isUnderlined = isUnderlined;
    UpdateFont();
}

void CLinkLabel::SetNotify(CWnd* window, unsigned message)
{
    // The handle is kept, not the pointer, so the later post does not depend on the CWnd object.
    m_notifyWnd = window ? window->m_hWnd : 0;
    m_notifyMsg = message;
}

void CLinkLabel::UpdateFont()
{
    if (!m_hWnd)
        return;
    LOGFONT font;
    if (const CFont* current = GetFont())
        current->GetLogFont(&font);
    font.lfUnderline = m_isUnderlined;
    m_underlineFont.CreateFontIndirect(font);
    SetFont(&m_underlineFont);
}

// Makes the label as large as its text, which stays where it stands.
void CLinkLabel::FitToText()
{
    CRect rect;
    GetWindowRect(&rect);
    if (CWnd* parent = GetParent())
        parent->ScreenToClient(&rect);
    CDC measuring;
    measuring.SelectObject(&m_underlineFont);
    constexpr int aroundLetters = 4; // above them and for the underline
    CSize text = measuring.GetTextExtent(GetWindowText());
    text.cy += aroundLetters;
    const std::uint32_t style = GetStyle();
    // A vertically centred text keeps its middle: a box 40 high with a text of 20 loses 10 above
    // and 10 below. Otherwise the top edge stays.
    if (style & SS_CENTERIMAGE)
        rect.DeflateRect(0, std::max(0, rect.Height() - text.cy) / 2);
    else
        rect.bottom = rect.top + text.cy;
    // The edge that the text is aligned to stays in place. Centred, a box 200 wide with a text of
    // 80 loses 60 on each side; one that is already too narrow keeps its width.
    if ((style & SS_TYPEMASK) == SS_CENTER)
        rect.DeflateRect(std::max(0, rect.Width() - text.cx) / 2, 0);
    else if ((style & SS_TYPEMASK) == SS_RIGHT)
        rect.left = rect.right - text.cx;
    else
        rect.right = rect.left + text.cx;
    MoveWindow(rect);
}

const CBrush* CLinkLabel::CtlColor(CDC* dc, unsigned)
{
    // Static because its address is returned and must outlive the call.
    static const CBrush hollow;
    const Theme& theme = GetTheme();
    dc->SetTextColor(m_isVisited ? m_visitedColor.value_or(theme.dimText) : m_linkColor.value_or(theme.accent));
    return &hollow;
}

void CLinkLabel::OnClicked()
{
    // A set message wins over the address, and the link is not marked visited on this path.
    if (m_notifyMsg) {
        ::PostMessage(m_notifyWnd, m_notifyMsg);
        return;
    }
    // The text may come from a host: only web addresses and files that are there are opened, never a command.
    const bool isWeb = text::Find(m_url, "://") != std::string::npos;
    const char* reason = isWeb || files::Exists(m_url) ? "There is no application associated\nwith the given filename extension."
                                                       : "The specified file was not found.";
    // Captures the handle and the reason by value, so it can run without touching the label.
    const auto tell = [over = GetTopLevelParent()->m_hWnd, reason] {
        ShowMessageBox(over, std::string("Unable to open hyperlink:\n\n") + reason, MB_OK | MB_ICONWARNING);
    };
    if (OpenThroughDesktop(m_url, tell))
        return SetVisited(true);
    MessageBeep(MB_ICONWARNING);
    tell();
}
