/*
 * Lets the user tick fund classes in a tree and derives the matching funds from them. On creation
 * the pane restores the saved ticks and then loads all funds through CDlgProcess. GetFundList
 * filters that list anew at each call, so ticks and new tables take effect without further steps.
 * Each change of a tick is saved at once.
 */
#include "qzvframe/fund/JijinWnd.h"

#include "qzvframe/common/FramePaths.h"
#include "qzvframe/fund/DlgProcess.h"
#include "qzvframe/fund/FundIds.h"

#include <set>

namespace
{

// Pairs a code list with the fund's field that holds a code of that list; the tree and the filter
// both work from it.
struct Classification
{
    CCodeListTree::Group group;
    std::string FundInfoRecord::*code;
};

constexpr Classification Classifications[] = {
    { { "998", "基金类别", "0", "003" }, &FundInfoRecord::category },
    { { "004", "投资类型", "" }, &FundInfoRecord::investmentType },
    { { "005", "投资风格", "" }, &FundInfoRecord::investmentStyle },
};

} // namespace

BEGIN_MESSAGE_MAP(CJijinWnd, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_NOTIFY(XTN_CHECKED, FundTreeId, OnChecked)
END_MESSAGE_MAP()

int CJijinWnd::OnCreate(CREATESTRUCT*)
{
    m_tabBar = CreateTabBar(this, FundTabBarId, { { "待选基金", CommandFundsTab } });
    m_tree.Create(this, FundTreeId, true);
    // Has to be set before LoadSelection reads from it.
    m_selection = CIniProfile::Beside(JJUserIndexPath, "SelJJInfo.ini");
    BuildTree(LoadSelection());

    CDlgProcess loading;
    loading.DoModal();
    m_funds = std::move(loading.FundInfoList);
    m_failure = std::move(loading.Failure);
    return 0;
}

// At once: the user may be typing, and a dialog would take his keys.
void CJijinWnd::TakeNewTables()
{
    CReportLink link;
    link.Open(m_hWnd, 0);
    // If the query fails, the funds loaded earlier stay in use.
    if (link && link->SendWait(FundsQuery))
        m_funds = ReadFunds(*link);
}

void CJijinWnd::OnSize(unsigned, int width, int height)
{
    // A size message can arrive before OnCreate has made the children.
    if (!m_tabBar)
        return;
    m_tabBar->MoveWindow(0, 0, width, TabBarHeight);
    m_tree.MoveWindow(0, TabBarHeight, width, std::max(0, height - TabBarHeight));
}

void CJijinWnd::BuildTree(const std::vector<std::string>& chosenNames)
{
    // Names are compared, not codes, so a name that occurs in two lists is ticked in both.
    const auto isChosen = [&](const ConstListEntry& entry) { return std::ranges::count(chosenNames, entry.itemName) > 0; };
    for (const Classification& classification : Classifications)
        m_tree.AddCodeListGroup(classification.group, isChosen);

    // The root item is the first group added, so the list to be opened must stay first in
    // Classifications.
    HTREEITEM categories = m_tree.GetRootItem();
    m_tree.Expand(categories, TVE_EXPAND);
    if (HTREEITEM first = m_tree.GetChildItem(categories))
        m_tree.Expand(first, TVE_EXPAND);
}

std::vector<FundInfoRecord> CJijinWnd::GetFundList() const
{
    std::map<std::string, std::set<std::string>> checked; // the codes of each list
    for (HTREEITEM item = m_tree.GetFirstCheckedItem(); item; item = m_tree.GetNextCheckedItem(item)) {
        // Items without an entry of a code list have no code to filter by.
        if (const ConstListEntry* entry = m_tree.EntryOf(item))
            checked[entry->listCode].insert(entry->itemCode);
    }

    std::vector<FundInfoRecord> chosen;
    for (const FundInfoRecord& fund : m_funds) {
        // Classes widen the choice, they don't narrow it: with one category and one style ticked,
        // a fund that matches either is taken, and one that matches both is still listed once. A
        // list without ticks yields an empty set and matches nothing.
        const auto isInChecked = [&](const Classification& by) { return checked[by.group.listCode].contains(fund.*by.code); };
        if (std::ranges::any_of(Classifications, isInChecked))
            chosen.push_back(fund);
    }
    return chosen;
}

std::string CJijinWnd::WhyEmpty() const { return m_funds.empty() ? m_failure : "请先在左侧勾选基金的类别。"; }

std::vector<std::string> CJijinWnd::LoadSelection() const
{
    std::vector<std::string> names;
    for (const CIniProfile::Section& section : m_selection.GetSections()) {
        for (const ini::Entry& entry : section.entries) {
            // An empty value ends its own section only; the next section is still read.
            if (entry.value.empty())
                break;
            names.push_back(entry.value);
        }
    }
    // With no names saved, these two are ticked to begin with.
    if (names.empty())
        return { "ETF", "开放式基金" };
    return names;
}

void CJijinWnd::SaveSelection() const
{
    std::vector<std::string> names;
    // The shown text is stored, since BuildTree looks for names when it restores the ticks.
    for (HTREEITEM item = m_tree.GetFirstCheckedItem(); item; item = m_tree.GetNextCheckedItem(item))
        names.push_back(m_tree.GetItemText(item));
    const CIniProfile::Section sections[] = { { "MAIN", CIniProfile::Numbered("基金类型", names) } };
    m_selection.WriteSections(sections);
}
