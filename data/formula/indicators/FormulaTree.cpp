#include "data/formula/indicators/FormulaTree.h"

#include "data/pages/SpecialCharts.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <map>

void CFormulaTree::AddFormula(HTREEITEM group, const tag_INDEXINFO& info)
{
    const HTREEITEM item = InsertItem(info.code + " " + info.name, group);
    SetItemData(item, static_cast<std::uintptr_t>(info.number) + 1); // 0: a group
}

void CFormulaTree::Fill(int kind, Which which)
{
    SetRedraw(false);
    m_specialCharts = nullptr;
    DeleteAllItems();
    const auto isWanted = [which](const tag_INDEXINFO* info) {
        return info && (which == All || (which == OverPrices) == ((info->flags & OverPriceBars) != 0));
    };
    if (g_formulas && kind == IndicatorFormula) {
        const HTREEITEM common = InsertItem("常用指标");
        for (const std::string& code : g_settings.commonIndicators) {
            if (const tag_INDEXINFO* info = g_formulas->GetIndexInfo(kind, code); isWanted(info))
                AddFormula(common, *info);
        }
        if (!ItemHasChildren(common))
            DeleteItem(common);
        else
            Expand(common, TVE_EXPAND);
    }
    std::vector<FormulaTreeRecord> groups(g_formulas ? static_cast<size_t>(g_formulas->GetTreeInfo(nullptr, kind)) : 0);
    if (!groups.empty())
        g_formulas->GetTreeInfo(groups.data(), kind);
    std::map<int, HTREEITEM> items;
    for (int number = 0; g_formulas && number < g_formulas->GetIndexNum(kind); ++number) {
        const tag_INDEXINFO* info = g_formulas->GetIndexInfo(kind, number);
        if (!isWanted(info))
            continue;
        if (info->group >= groups.size()) {
            AddFormula(nullptr, *info); // a kind without groups
            continue;
        }
        HTREEITEM& group = items[info->group];
        if (!group)
            group = InsertItem(groups[info->group].name);
        AddFormula(group, *info);
    }
    SetRedraw(true);
}

void CFormulaTree::AddSpecialCharts()
{
    m_specialCharts = InsertItem("特殊画线指标");
    for (const tag_INDEXINFO& chart : GetSpecialCharts())
        InsertItem(chart.code + " " + chart.name, m_specialCharts);
}

const tag_INDEXINFO* CFormulaTree::GetChosenSpecialChart() const
{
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
    for (HTREEITEM group = GetRootItem(); group; group = GetNextSiblingItem(group)) {
        if (static_cast<int>(GetItemData(group)) - 1 == number && number >= 0)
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
    const HTREEITEM top = GetRootItem();
    if (const HTREEITEM first = top && GetChildItem(top) ? GetChildItem(top) : top)
        SelectItem(first);
}

std::string GetUsageNote(const tag_INDEXINFO* info) { return info && !info->usageNote.empty() ? info->usageNote : "无用法注释"; }
