/*
 * Fills a tree with what a tab offers and translates between its items and choices.
 * FillConditionTree adds a root for each kind of condition and hangs the entries beneath;
 * m_choices maps the handles of selectable entries, and GetChoice and Choose search it in opposite
 * directions. Handles and map belong together and are renewed together.
 */
#include "data/formula/select/ConditionTree.h"

#include "data/formula/indicators/FormulaTree.h"
#include "data/formula/select/CustomFields.h"
#include "platform/base/Text.h"

namespace
{

enum Icon { GroupIcon = 719, ItemIcon = 720, RootIcon = 721 };

} // namespace

void CConditionTree::FillConditionTree(int tab)
{
    // The order must follow the Image enumeration, whose values serve as positions in this list.
    const CImageList images = MakeListIcons({ ItemIcon, GroupIcon, RootIcon });
    SetImageList(&images);
    SetRedraw(false);
    // The handles become invalid with DeleteAllItems, so the map must not outlast them.
    m_choices.clear();
    DeleteAllItems();
    AddFormulas("指标选股", IndicatorCondition, tab);
    AddFields("最新财务选股", FinanceFields, tab);
    AddFields("实时行情选股", QuoteFields, tab);
    AddFormulas("条件选股", FormulaCondition, tab);
    const HTREEITEM colorBars = Add("K线选股", RootImage);
    // On the own tab this root stays without entries, as do those of the fields.
    if (tab != OwnTab) {
        for (const tag_INDEXINFO* formula : ListFormulas(ColorBarFormula))
            AddChoice(formula->code + "—" + formula->name, colorBars, { ColorBarCondition, formula->number });
    }
    SetRedraw(true);
}

void CConditionTree::AddFormulas(std::string_view title, ConditionKind kind, int tab)
{
    const HTREEITEM root = Add(title, RootImage);
    // The first call, with null, yields the number of groups to make room for. AllTab asks for
    // none and so hangs the formulas right under the root.
    std::vector<FormulaTreeRecord> records(tab == AllTab ? 0 : static_cast<size_t>(g_formulas->GetTreeInfo(nullptr, kind)));
    if (!records.empty())
        g_formulas->GetTreeInfo(records.data(), kind);
    std::map<int, HTREEITEM> groups;
    for (const FormulaTreeRecord& record : records)
        groups[int { record.id }] = Add(text::Field(record.name), GroupImage, root);

    for (const tag_INDEXINFO* formula : ListFormulas(kind)) {
        // Shipped formulas are left out on OwnTab, the others on ShippedTab; GroupsTab leaves out
        // neither.
        const bool isLeftOut = tab == (formula->status & ShippedFormula ? OwnTab : ShippedTab);
        // Testing contains first keeps the lookup below from adding a null handle for an unknown
        // group.
        if (groups.empty() || (groups.contains(formula->group) && !isLeftOut))
            AddChoice(formula->code + " " + formula->name, groups.empty() ? root : groups[formula->group], { kind, formula->number });
    }
}

void CConditionTree::AddFields(std::string_view title, int group, int tab)
{
    const HTREEITEM root = Add(title, RootImage);
    for (const CustomField& field : CustomFieldTable) {
        if (tab != OwnTab && field.group == group)
            AddChoice(field.name, root, { FieldCondition, field.id });
    }
}

std::optional<CConditionTree::Choice> CConditionTree::GetChoice() const
{
    const auto chosen = m_choices.find(GetSelectedItem());
    return chosen != m_choices.end() ? std::optional(chosen->second) : std::nullopt;
}

bool CConditionTree::Choose(Choice choice)
{
    // Searches by value, as the map is ordered by handle. A choice without an item in the present
    // tab gives false.
    const auto item = std::ranges::find_if(m_choices, [&](const auto& one) { return one.second == choice; });
    return item != m_choices.end() && SelectItem(item->first) && EnsureVisible(item->first);
}
