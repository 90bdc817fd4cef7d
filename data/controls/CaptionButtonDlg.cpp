/*
 * Keeps up to two buttons at the right end of a dialog's strip, each as wide as its text needs.
 * Showing or hiding a button and resizing the dialog both lead to DrawCaptionButtons, which places
 * them anew. Their clicks arrive as one message with the button's id, which OnSkinButton passes to
 * the virtual handlers.
 */
#include "data/controls/CaptionButtonDlg.h"

BEGIN_MESSAGE_MAP(CCaptionButtonDlg, CDialog)
    ON_WM_SIZE()
    ON_MESSAGE(WM_SKINBTN_CLICKED, OnSkinButton)
END_MESSAGE_MAP()

bool CCaptionButton::Create(CWnd* owner, int id, bool isCheckable, bool isChecked, std::string_view text)
{
    m_isCheckable = isCheckable;
    m_ticksWhileChecked = false;
    Init(id, text, SKINBTN_PUSH, DT_CENTER, false, 0x00FF00);
    // The button starts without WS_VISIBLE and with an empty rectangle; it gets its place from
    // DrawCaptionButtons once it is shown.
    if (!CSkinButton::Create("", "", WS_CHILD, CRect(), owner, id))
        return false;
    SetChecked(isChecked);
    return true;
}

void CCaptionButton::Show(bool show)
{
    ShowWindow(show ? SW_SHOW : SW_HIDE);
    if (auto* dialog = dynamic_cast<CCaptionButtonDlg*>(GetParent()))
        dialog->DrawCaptionButtons();
}

int CCaptionButton::GetWantedWidth() const
{
    CFont font;
    CreateStateFont(&font);
    CDC measuring;
    measuring.SelectObject(&font);
    return measuring.GetTextExtent(GetText()).cx + 20;
}

bool CCaptionButtonDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // Must come before the layout, which passes over buttons that aren't visible yet.
    SetupCaptionButtons();
    DrawCaptionButtons();
    return true;
}

CRect CCaptionButtonDlg::GetContentRect() const
{
    CRect all = GetClientRect();
    for (const CCaptionButton* button : { &m_button1, &m_button2 })
        if (button->IsVisible()) {
            // In a dialog lower than the strip the result is empty rather than upside down.
            all.top = std::min(all.bottom, all.top + StripHeight);
            break;
        }
    return all;
}

void CCaptionButtonDlg::DrawCaptionButtons()
{
    int right = GetClientRect().right - 4;
    for (CCaptionButton* button : { &m_button1, &m_button2 }) {
        if (!button->IsVisible())
            continue;
        // In a client area 400 wide, buttons of 60 and 80 stand at 336 to 396 and at 254 to 334. A
        // hidden one leaves no gap.
        const int width = button->GetWantedWidth();
        button->MoveWindow(right - width, 3, width, StripHeight - 6);
        right -= width + 2;
    }
}

void CCaptionButtonDlg::OnSize(unsigned, int, int)
{
    Default();
    DrawCaptionButtons();
}

LRESULT CCaptionButtonDlg::OnSkinButton(WPARAM, LPARAM id)
{
    if (id == Button1)
        OnCaptionButton1();
    else if (id == Button2)
        OnCaptionButton2();
    return 0;
}
