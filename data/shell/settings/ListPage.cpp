/*
 * Runs the list and its buttons for pages whose entries it knows only as rows of text. Each button
 * or double click ends in OnButton, which has the derived page change its entries through the
 * virtual methods and then fills the list anew from them. The buttons are enabled afresh after
 * that and whenever the selection changes.
 */
#include "data/shell/settings/ListPage.h"

#include "data/formula/indicators/FormulaTree.h"

#include <utility>

// The range needs the ids from AddButton to StandardButton to follow each other without a gap, as
// they do in Control.
BEGIN_MESSAGE_MAP(CListPageBase, CPropertyPage)
    ON_COMMAND_RANGE(AddButton, StandardButton, OnButton)
    ON_NOTIFY(LVN_ITEMCHANGED, List, OnChoiceChanged)
    ON_NOTIFY(NM_DBLCLK, List, OnRowOpened)
    ON_NOTIFY(NM_DBLCLK, Offers, OnOfferTaken)
END_MESSAGE_MAP()

CListPageBase::CListPageBase(int templateId, std::vector<Column> columns, int mostRows)
    : CPropertyPage(templateId), m_columns(std::move(columns)), m_mostRows(mostRows)
{}

bool CListPageBase::OnInitDialog()
{
    // Room is kept for the vertical scroll bar, so columns that add up to 100 percent still fit
    // once it appears.
    constexpr int scrollBar = 16;
    m_list.SubclassDlgItem(List, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    const int width = m_list.GetClientRect().Width() - scrollBar;
    for (const Column& column : m_columns)
        m_list.InsertColumn(m_list.GetColumnCount(), column.title, LVCFMT_LEFT, width * column.percent / 100);
    ShowRows(0);
    return CPropertyPage::OnInitDialog();
}

void CListPageBase::ShowRows(int chosen)
{
    m_list.DeleteAllItems();
    for (int row = 0; row < CountRows(); ++row) {
        const std::vector<std::string> texts = Describe(row);
        m_list.InsertItem(row, texts.front());
        for (size_t column = 1; column < texts.size(); ++column)
            m_list.SetItemText(row, static_cast<int>(column), texts[column]);
    }
    // After the last of three rows is removed, row 2 is asked for and row 1 chosen; an empty list
    // gives -1.
    SelectRow(m_list, std::min(chosen, CountRows() - 1));
    EnableButtons();
}

void CListPageBase::EnableButtons()
{
    const int row = GetChosenRow();
    const std::pair<Control, bool> states[] = {
        { AddButton, CountRows() < m_mostRows }, { ChangeButton, row >= 0 }, { RemoveButton, row >= 0 }, { UpButton, row > 0 },
        { DownButton, row >= 0 && row < CountRows() - 1 },
    };
    for (const auto& [id, isEnabled] : states) {
        // A template may lack some of the buttons.
        if (CWnd* button = GetDlgItem(id))
            button->EnableWindow(isEnabled);
    }
}

void CListPageBase::OnButton(int id)
{
    if (!GetDlgItem(id)->IsWindowEnabled()) // a double click comes here too
        return;
    int row = GetChosenRow();
    switch (id) {
    case AddButton:
        // If the user cancels, the row chosen before stays chosen.
        if (const int added = AddRow(); added >= 0)
            row = added;
        break;
    case ChangeButton: ChangeRow(row); break;
    case RemoveButton: RemoveRow(row); break;
    case StandardButton: RestoreStandard(); break;
    default: {
        // Up on row 2 swaps rows 2 and 1 and leaves row at 1, so the selection moves along with
        // the entry.
        const int from = std::exchange(row, id == UpButton ? row - 1 : row + 1);
        SwapRows(from, row);
    }
    }
    ShowRows(row);
}
