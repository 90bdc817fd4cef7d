/*
 * Shows g_layouts in a list control and runs the chosen action on the selected layout. Row n
 * stands for g_layouts[n], so the rows must be filled again whenever the list has changed.
 * OnAction does this after each action: it takes a copy of the chosen record, acts on it and calls
 * Fill, which restores the selection and lets ShowChosen set the buttons and checks.
 */
#include "data/layouts/LayoutManagerDlg.h"

#include "data/layouts/LayoutActions.h"

#include <algorithm>

// The range relies on the button and check identifiers being consecutive in the enum, from
// CopyButton to TabCheck.
BEGIN_MESSAGE_MAP(CLayoutManagerDlg, CDialog)
    ON_NOTIFY(LVN_ITEMCHANGED, List, OnChosen)
    ON_COMMAND_RANGE(CopyButton, TabCheck, OnAction)
END_MESSAGE_MAP()

void CLayoutManagerDlg::DoDataExchange(CDataExchange* exchange) { DDX_Control(exchange, List, m_list); }

bool CLayoutManagerDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    constexpr std::pair<const char*, int> columns[] = { { "版面名称", 150 }, { "类别", 50 }, { "快捷键", 60 }, { "切换标签", 70 },
        { "初始版面", 70 } };
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const auto& [title, width] : columns)
        m_list.InsertColumn(m_list.GetColumnCount(), title, LVCFMT_LEFT, width);
    Fill({});
    return true;
}

// Returns a copy, which stays valid when an action rebuilds g_layouts. The upper bound guards
// against rows that outnumber the list.
std::optional<ScreenLayoutRecord> CLayoutManagerDlg::GetChosen() const
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    return row >= 0 && row < std::ssize(g_layouts) ? std::optional(g_layouts[row]) : std::nullopt;
}

void CLayoutManagerDlg::Fill(const ScreenLayoutRecord& chosen)
{
    // Must be read before the rows go, since deleting them loses the selection.
    const int before = m_list.GetNextItem(-1, LVNI_SELECTED);
    m_list.DeleteAllItems();
    for (const ScreenLayoutRecord& layout : g_layouts) {
        const int row = m_list.InsertItem(m_list.GetItemCount(), layout.displayName);
        const std::string cells[] = { layout.kind == ScreenLayoutRecord::System ? "系统" : "定制", layout.Shortcut(),
            layout.showsTab ? "显示" : "隐藏", IsFirstLayout(layout) ? "是" : "" };
        for (int column = 1; const std::string& cell : cells)
            m_list.SetItemText(row, column++, cell);
    }
    const int same = FindLayoutByFile(chosen.shortName, chosen.kind);
    // If the layout is gone, the old row is chosen again, or the last one: with row 4 deleted out
    // of five, min(4, 3) selects row 3. An empty list gives -1 and no selection.
    if (const int row = same >= 0 ? same : std::min(std::max(before, 0), m_list.GetItemCount() - 1); row >= 0) {
        m_list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        m_list.EnsureVisible(row);
    }
    ShowChosen();
}

void CLayoutManagerDlg::ShowChosen()
{
    const std::optional<ScreenLayoutRecord> layout = GetChosen();
    for (const int control : { CopyButton, TabCheck })
        GetDlgItem(control)->EnableWindow(layout.has_value());
    // System layouts can be copied and have their tab switched, but not be renamed, deleted or
    // started with.
    for (const int control : { RenameButton, DeleteButton, FirstCheck })
        GetDlgItem(control)->EnableWindow(layout && layout->kind == ScreenLayoutRecord::Custom);
    CheckDlgButton(FirstCheck, layout && IsFirstLayout(*layout));
    CheckDlgButton(TabCheck, layout && layout->showsTab);
}

void CLayoutManagerDlg::OnAction(int control)
{
    std::optional<ScreenLayoutRecord> layout = GetChosen();
    if (!layout)
        return;
    switch (control) {
    // Without a result the old record stays, and Fill selects it again.
    case CopyButton: layout = CopyLayout(this, *layout).value_or(*layout); break;
    case RenameButton: layout = RenameLayout(this, *layout).value_or(*layout); break;
    case DeleteButton: DeleteLayout(this, *layout); break;
    case FirstCheck: ToggleFirstLayout(*layout); break;
    default: ToggleLayoutTab(this, *layout); break;
    }
    Fill(*layout);
}
