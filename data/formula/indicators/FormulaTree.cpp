/*
 * Fills a tree control with the engine's formulas of one kind and translates between its items and
 * formula numbers. Fill empties the tree and builds either one folder of what lies over the price
 * bars or the formulas' groups, with the user's common indicators in front. Special charts come in
 * afterwards through AddSpecialCharts and are told apart by their place in the folder, because
 * their leaves carry no number. Choose and GetChosen rely on the item data that AddFormula stores.
 */
#include "data/formula/indicators/FormulaTree.h"

#include "data/formula/indicators/FormulaRun.h"
#include "data/pages/SpecialCharts.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <map>

void SelectRow(CListCtrl& list, int row)
{
    if (row < 0)
        return;
    list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list.EnsureVisible(row);
}

HTREEITEM CFormulaTree::AddLeaf(HTREEITEM group, const tag_INDEXINFO& info)
{
    return InsertItem(info.code + " " + info.name, LeafImage, LeafImage, group);
}

void CFormulaTree::AddFormula(HTREEITEM group, const tag_INDEXINFO& info)
{
    // The shift by one keeps formula 0 apart from a folder, whose data stays 0: number 0 is stored
    // as 1, and GetChosen turns it back into 0, but a folder's 0 into -1.
    SetItemData(AddLeaf(group, info), static_cast<std::uintptr_t>(info.number) + 1); // 0: a group
}

void CFormulaTree::Fill(int kind, Which which)
{
    SetRedraw(false);
    SetImageList(&m_images);
    // The handle dies with the items, so AddSpecialCharts has to be called again after each Fill.
    m_specialCharts = nullptr;
    DeleteAllItems();
    if (which == OverPrices)
        FillOverPrices(kind);
    else if (g_formulas)
        FillGroups(kind, which);
    SetRedraw(true);
}

void CFormulaTree::FillOverPrices(int kind)
{
    const HTREEITEM folder = AddFolder(kind == SystemFormula ? "交易系统指示" : kind == ColorBarFormula ? "五彩K线指示" : "主图指标");
    for (const tag_INDEXINFO* info : ListFormulas(kind)) {
        if (kind != IndicatorFormula || info->flags & OverPriceBars)
            AddFormula(folder, *info);
    }
    Expand(folder, TVE_EXPAND);
}

void CFormulaTree::FillGroups(int kind, Which which)
{
    if (kind == IndicatorFormula) {
        const HTREEITEM common = AddFolder("常用指标");
        for (const std::string& code : g_settings.commonIndicators) {
            if (const tag_INDEXINFO* info = g_formulas->GetIndexInfo(kind, code))
                AddFormula(common, *info);
        }
        // Codes that the engine doesn't know were skipped above, so the folder can be empty; then
        // it goes again.
        if (!ItemHasChildren(common))
            DeleteItem(common);
        else
            Expand(common, TVE_EXPAND);
    }
    // The first call, with null, only asks for the number of groups; the second one fills the
    // records.
    std::vector<FormulaTreeRecord> groups(static_cast<size_t>(g_formulas->GetTreeInfo(nullptr, kind)));
    if (!groups.empty())
        g_formulas->GetTreeInfo(groups.data(), kind);
    // A folder is made when the first formula of its group turns up. Groups without a formula to
    // show therefore never appear, and the folders stand in the order of their lowest shown
    // number.
    std::map<int, HTREEITEM> items;
    for (const tag_INDEXINFO* info : ListFormulas(kind)) {
        if (which == InPanes && info->flags & OverPriceBars)
            continue;
        if (info->group >= groups.size()) {
            AddFormula(nullptr, *info); // a kind without groups
            continue;
        }
        HTREEITEM& group = items[info->group];
        if (!group)
            group = AddFolder(groups[info->group].name);
        AddFormula(group, *info);
    }
}

void CFormulaTree::AddSpecialCharts()
{
    m_specialCharts = AddFolder("特殊画线指标");
    for (const tag_INDEXINFO& chart : GetSpecialCharts())
        AddLeaf(m_specialCharts, chart);
}

const tag_INDEXINFO* CFormulaTree::GetChosenSpecialChart() const
{
    // The leaves were added in the order of GetSpecialCharts, so the count of siblings passed is
    // the index there.
    HTREEITEM item = m_specialCharts ? GetChildItem(m_specialCharts) : nullptr;
    for (size_t number = 0; item; item = GetNextSiblingItem(item), ++number) {
        if (item == GetSelectedItem())
            return &GetSpecialCharts()[number];
    }
    return nullptr;
}

int CFormulaTree::GetChosen() const
{
    const HTREEITEM chosen = GetSelectedItem();
    return chosen ? static_cast<int>(GetItemData(chosen)) - 1 : -1;
}

bool CFormulaTree::Choose(int number)
{
    // Without this, -1 would match the first folder, as its data of 0 also gives -1.
    if (number < 0) // special charts have none
        return false;
    // The first match wins: an indicator that is also among the common ones is chosen there, not
    // in its group.
    for (HTREEITEM group = GetRootItem(); group; group = GetNextSiblingItem(group)) {
        // Formulas of a kind without groups stand at the top level themselves.
        if (static_cast<int>(GetItemData(group)) - 1 == number)
            return SelectItem(group);
        for (HTREEITEM item = GetChildItem(group); item; item = GetNextSiblingItem(item)) {
            if (static_cast<int>(GetItemData(item)) - 1 == number)
                return SelectItem(item) && EnsureVisible(item);
        }
    }
    return false;
}

void CFormulaTree::ChooseFirst()
{
    // Takes the first leaf of the first folder, or the top item itself where it has no children.
    // An empty tree is left alone.
    const HTREEITEM top = GetRootItem();
    if (const HTREEITEM first = top && GetChildItem(top) ? GetChildItem(top) : top)
        SelectItem(first);
}

std::string GetUsageNote(const tag_INDEXINFO* info) { return info && !info->usageNote.empty() ? info->usageNote : "无用法注释"; }
