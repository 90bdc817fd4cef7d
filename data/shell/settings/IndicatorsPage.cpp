// The user's common indicators: they are the tabs below a K-line chart, and the keys from .301 on.

#include "data/bridge/FormulaStart.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/frame/OptionPage.h"
#include "data/ids/Functions.h"
#include "data/shell/settings/ListPage.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

namespace
{

class CIndicatorsPage : public CListPage<std::string>
{
public:
    static constexpr int IDD = 506;
    // Each common indicator needs a function number of its own, and both ends of the range count.
    static constexpr int mostIndicators = FunctionLastCommonIndicator - FunctionFirstCommonIndicator + 1;
    CIndicatorsPage() : CListPage(IDD, { { "常用指标", 35 }, { "名称", 65 } }, mostIndicators) {}

    bool OnInitDialog() override
    {
        m_entries = g_settings.commonIndicators;
        m_tree.SubclassDlgItem(Offers, this);
        m_tree.Fill(IndicatorFormula);
        // Once the first root item is deleted, GetRootItem gives the next one, which is then
        // expanded.
        m_tree.DeleteItem(m_tree.GetRootItem()); // the common ones stand beside it
        m_tree.Expand(m_tree.GetRootItem(), TVE_EXPAND);
        return CListPage::OnInitDialog();
    }

    bool OnApply() override
    {
        g_settings.commonIndicators = m_entries;
        return true;
    }

private:
    std::vector<std::string> TextsOf(const std::string& code) const override
    {
        // A code without a known formula keeps its row, with an empty name, so applying the page
        // doesn't drop it.
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, code) : nullptr;
        return { code, info ? info->name : "" };
    }

    std::optional<std::string> Ask(const std::string*) override
    {
        // If the chosen item yields no indicator, or the formulas aren't there, nothing is added.
        const tag_INDEXINFO* info = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, m_tree.GetChosen()) : nullptr;
        return info ? std::optional(info->code) : std::nullopt;
    }

    // The standard list is that of a newly made UserSettings; the user's own stays in force until
    // OnApply.
    void RestoreStandard() override { m_entries = UserSettings().commonIndicators; }

    CFormulaTree m_tree;
};

const OptionPage page(50, [] { return std::make_unique<CIndicatorsPage>(); });

} // namespace
