/*
 * Lets the user pick ranges from one list of all kinds. In the mode for several choices the icon
 * of a row serves as its check mark, which clicks and the space bar toggle; in the single mode the
 * selected row counts. OnOK turns the rows back into m_choices, relying on m_rows having the same
 * order as the list.
 */
#include "data/manage/ChangeRangeDlg.h"

namespace
{

constexpr int RangeList = 1220;
constexpr int KindWidth = 90;

// In the order of RangeKind. Neighbours differ in their icons, so that one sees where a kind ends.
constexpr struct
{
    const char* name;
    CIconListCtrl::Icon icon;
} kinds[] = {
    { "分类", CIconListCtrl::BlockIcon },     { "地区板块", CIconListCtrl::MarketIcon }, { "行业板块", CIconListCtrl::BlockIcon },
    { "概念板块", CIconListCtrl::MarketIcon }, { "风格板块", CIconListCtrl::BlockIcon },  { "指数板块", CIconListCtrl::MarketIcon },
    { "组合板块", CIconListCtrl::BlockIcon },  { "用户板块", CIconListCtrl::BlockIcon },  { "扩展市场", CIconListCtrl::MarketIcon },
};

} // namespace

BEGIN_MESSAGE_MAP(CChangeRangeDlg, CDialog)
    ON_NOTIFY(NM_CLICK, RangeList, OnClick)
    ON_NOTIFY(LVN_KEYDOWN, RangeList, OnKey)
    ON_NOTIFY(NM_DBLCLK, RangeList, OnDoubleClick)
END_MESSAGE_MAP()

bool CChangeRangeDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (m_isSingle)
        SetWindowText("选择分类或板块");
    m_list.TakeOver(RangeList, this, { { "名称" }, { "类别", KindWidth } });

    // Relies on extended markets being the last kind, right after user blocks.
    for (int kind = CategoryRange; kind <= (m_allowsExtended ? ExtendedMarketRange : UserBlockRange); ++kind)
        std::ranges::copy(ListRanges(static_cast<RangeKind>(kind)), std::back_inserter(m_rows));
    for (const BlockRef& range : m_rows) {
        const bool isChosen = std::ranges::any_of(
            m_choices, [&](const BlockRef& choice) { return choice.kind == range.kind && choice.number == range.number; });
        m_list.AddRow(isChosen ? CIconListCtrl::ChosenBlockIcon : kinds[range.kind].icon, { range.owner, kinds[range.kind].name });
    }
    return true;
}

void CChangeRangeDlg::Toggle(int row)
{
    // A click beside the rows arrives as row -1. Unchecking has to restore the icon of the row's
    // own kind.
    if (!m_isSingle && row >= 0)
        m_list.SetItemImage(row, 0, IsChecked(row) ? kinds[m_rows[row].kind].icon : CIconListCtrl::ChosenBlockIcon);
}

void CChangeRangeDlg::OnClick(NMHDR* notice, LRESULT*) { Toggle(reinterpret_cast<NMLISTVIEW*>(notice)->iItem); }

void CChangeRangeDlg::OnKey(NMHDR* notice, LRESULT*)
{
    if (reinterpret_cast<NMKEYDOWN*>(notice)->wVKey == VK_SPACE)
        Toggle(m_list.GetSelectedRow());
}

void CChangeRangeDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    if (m_isSingle)
        OnOK();
}

void CChangeRangeDlg::OnOK()
{
    m_choices.clear();
    const int selected = m_list.GetSelectedRow();
    // Rows are taken from the top, so checked ones beyond MostChoices are dropped.
    for (int row = 0; row < m_list.GetItemCount() && m_choices.size() < MostChoices; ++row) {
        if (m_isSingle ? row == selected : IsChecked(row))
            m_choices.push_back(m_rows[row]);
    }
    // Several choices may be none at all, but the single mode stays open until a row is selected.
    if (!m_isSingle || !m_choices.empty())
        CDialog::OnOK();
}
