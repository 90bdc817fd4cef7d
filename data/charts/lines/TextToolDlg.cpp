/*
 * Asks for the text, size and colour of a new note and carries the size and colour over to the
 * next one through the user settings. The shared base fills the size field and the colour button;
 * the text dialog loads the settings when it is made and reads its fields on OK. A chosen colour
 * is stored at once, so it is remembered even if the dialog is then cancelled, whereas the size is
 * stored on OK.
 */
#include "data/charts/lines/TextToolDlg.h"

#include "data/charts/lines/DrawTool.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"

static constexpr int TextToolTemplate = 469;

void CNoteStyleDlg::ShowNoteSize(int size)
{
    auto* spin = dynamic_cast<CSpinButtonCtrl*>(GetDlgItem(SizeSpin));
    spin->SetBuddy(GetDlgItem(SizeEdit));
    spin->SetRange(SmallestNoteSize, LargestNoteSize);
    spin->SetPos(size);
}

int CNoteStyleDlg::TakeNoteSize() const
{
    // A number beyond the limits is pulled to the nearer one before it is stored.
    g_settings.noteSize = std::clamp(text::ToInt(GetDlgItemText(SizeEdit)), SmallestNoteSize, LargestNoteSize);
    return g_settings.noteSize;
}

void CNoteStyleDlg::ShowColor()
{
    m_colorButton.SetColor(m_isNote ? GetNoteColor(m_color) : GetStrokeColor(m_color));
    // The constructor calls this before there is a window to redraw.
    if (m_colorButton.m_hWnd)
        m_colorButton.Redraw();
}

void CNoteStyleDlg::OnColorButton()
{
    CColorDialog chooser(m_color, 0, this);
    if (chooser.DoModal() != IDOK)
        return;
    m_color = chooser.GetColor();
    g_settings.noteColor = static_cast<int>(m_color);
    ShowColor();
}

BEGIN_MESSAGE_MAP(CTextToolDlg, CDialog)
    ON_BN_CLICKED(ColorButton, OnColorButton)
END_MESSAGE_MAP()

CTextToolDlg::CTextToolDlg(CWnd* parent) : CNoteStyleDlg(TextToolTemplate, parent)
{
    m_color = static_cast<COLORREF>(g_settings.noteColor);
    ShowColor();
}

bool CTextToolDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(m_pinned ? "添加定点文字" : "添加文字");
    ShowNoteSize(g_settings.noteSize);
    return true;
}

void CTextToolDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, ColorButton, m_colorButton);
    DDX_Text(exchange, TextEdit, m_text);
    DDV_MaxChars(exchange, m_text, LongestNote);
}

void CTextToolDlg::OnOK()
{
    // If the exchange fails, for example because the text is too long, the dialog stays open and
    // nothing is stored.
    if (!UpdateData(true))
        return;
    TakeNoteSize();
    m_text = std::string(text::Trim(m_text));
    EndDialog(IDOK);
}
