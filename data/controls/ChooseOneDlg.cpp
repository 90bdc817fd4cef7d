/*
 * Fills a dialog's list with the texts that AddItem gathered before it opened. m_choice goes in as
 * the line to preselect and comes out as the chosen one; it changes only when OnOK finds a
 * selection.
 */
#include "data/controls/ChooseOneDlg.h"

#include "platform/base/Text.h"
#include "platform/ui/Controls.h"

enum Control { ChoiceList = 1398, ChoicePrompt = 1726 };

// A double click on a line does the same as OK.
BEGIN_MESSAGE_MAP(CChooseOneDlg, CDialog)
    ON_LBN_DBLCLK(ChoiceList, OnOK)
END_MESSAGE_MAP()

void CChooseOneDlg::AddItem(std::string_view text)
{
    constexpr size_t longest = 250;
    m_items.emplace_back(text::Cut(text, longest));
}

bool CChooseOneDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (!m_prompt.empty())
        SetDlgItemText(ChoicePrompt, m_prompt);
    if (auto* list = dynamic_cast<CListBox*>(GetDlgItem(ChoiceList))) {
        for (const std::string& item : m_items)
            list->AddString(item);
        // An index outside the list preselects nothing, and OnOK then waits until the user picks a
        // line.
        list->SetCurSel(m_choice >= 0 && m_choice < std::ssize(m_items) ? m_choice : -1);
    }
    return true;
}

void CChooseOneDlg::OnOK()
{
    const auto* list = dynamic_cast<CListBox*>(GetDlgItem(ChoiceList));
    const int choice = list ? list->GetCurSel() : -1;
    if (choice < 0)
        return;
    m_choice = choice;
    CDialog::OnOK();
}
