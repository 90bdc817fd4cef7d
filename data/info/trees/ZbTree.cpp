// The tree of indicators: a leaf goes to the chart in front.

#include "data/info/trees/PanelTree.h"
#include "data/pages/SpecialCharts.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/WindowClass.h"

namespace
{

class CZbTree : public CPanelTree
{
public:
    CZbTree() : CPanelTree(TreeId, ScrollBarId) {}

private:
    enum ControlId { TreeId = 603, ScrollBarId = 803 };
    // One number carries both the kind and the formula: trade system 5 is sent as 0x10005. The
    // ranges stay apart as long as formula numbers are below 0x10000.
    enum FirstValue { Indicators = 0, TradeSystems = 0x10000, ColorBars = 0x20000, NoMarks = 0x30000, SpecialCharts = 0x40000 };

    void AddLeaf(HTREEITEM group, const tag_INDEXINFO& formula, int value)
    {
        Add(formula.code + " " + formula.name, IndicatorIcon, group, ShellFunction(IndicatorPane, value));
    }

    void AddFormulas(const char* title, FormulaKind kind, FirstValue first, std::optional<int> type = {})
    {
        // The group is added before its formulas are looked up, so it appears even if none belongs
        // to it.
        const HTREEITEM group = Add(title, IndicatorGroupIcon);
        for (const int number : g_formulas->GetIndexNumbers(kind)) {
            // Numbers without a formula are skipped. Without a type, all formulas of the kind are
            // listed.
            if (const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number); formula && (!type || formula->group == type))
                AddLeaf(group, *formula, first + number);
        }
    }

    void Fill() override
    {
        // Without formulas the tree stays empty, even without the item that removes the marks.
        if (!g_formulas)
            return;
        for (int type = 0; type < g_formulas->GetTypeNum(); ++type)
            AddFormulas(g_formulas->GetTypeName(type), IndicatorFormula, Indicators, type);
        const HTREEITEM special = Add("特殊画线指标", IndicatorGroupIcon);
        // A special chart is known by its place in the list: the first is 0x40000, the second
        // 0x40001. Reordering the list changes what the values mean.
        for (int value = SpecialCharts; const tag_INDEXINFO& chart : GetSpecialCharts())
            AddLeaf(special, chart, value++);
        AddFormulas("交易系统指示", SystemFormula, TradeSystems);
        AddFormulas("五彩K线指示", ColorBarFormula, ColorBars);
        Add("删除指示", IndicatorIcon, TVI_ROOT, ShellFunction(IndicatorPane, NoMarks));
        m_tree.Expand(m_tree.GetRootItem(), TVE_EXPAND);
    }
};

const bool registered = RegisterWindowClass<CZbTree>("CZbTree");

} // namespace
