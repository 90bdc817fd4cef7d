#include "data/pages/MarkTextDlg.h"

#include "data/store/blocks/Marks.h"
#include "platform/base/Text.h"

static constexpr int MarkTextTemplate = 776;
static constexpr int longestText = 9999;

BEGIN_MESSAGE_MAP(CMarkTextDlg, CDialog)
    ON_BN_CLICKED(DeleteButton, OnDelete)
END_MESSAGE_MAP()

CMarkTextDlg::CMarkTextDlg(CWnd* parent) : CDialog(MarkTextTemplate, parent) {}

void CMarkTextDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, TextEdit, m_markText);
    DDV_MaxChars(exchange, m_markText, longestText);
}

bool CMarkTextDlg::OnInitDialog()
{
    m_markText = GetCodeTipText(m_pCode).value_or(std::string());
    CDialog::OnInitDialog();
    if (m_pCode)
        SetWindowText(std::string(text::Field(m_pCode->name)) + "(" + std::string(text::Field(m_pCode->code)) + ")标记文字");
    auto* edit = dynamic_cast<CEdit*>(GetDlgItem(TextEdit));
    const int end = static_cast<int>(edit->GetWindowText().size());
    edit->SetFocus();
    edit->SetSel(end, end);
    return false;
}

void CMarkTextDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    m_markText = std::string(text::Trim(m_markText));
    if (!m_markText.empty())
        EndDialog(IDOK);
}

void CMarkTextDlg::OnDelete()
{
    WriteCodeMark(m_pCode, 0);
    EndDialog(IDCANCEL);
}
