/*
 * Declares the window where a condition is put together from a tree, a form of parameters and
 * combo boxes, and then joins a list that can be saved, loaded and run. m_choice and the selected
 * operator decide which controls matter, and m_selector holds the finished conditions. The base
 * class is extended by its overrides for running, reading the settings and renumbering.
 */
#pragma once

// Combined screening: a list of conditions on indicators' lines, formulas and figures, each for a day of its own.

#include "data/formula/indicators/DescFormDlg.h"
#include "data/formula/select/ConditionTree.h"
#include "data/formula/select/ScreeningDlg.h"
#include "data/pages/RenamedFormulas.h"

class CCombineSelectDlg : public CScreeningDlg
{
public:
    static constexpr int IDD = 9020;
    enum Control {
        Tree = 603,
        PeriodCombo = 1106,
        DatePicker = 1238,
        UsageButton = 1594,
        FormulaButton = 1595,
        Tabs = 1875,
        LineCombo = 9021,
        OperatorCombo = 9022,
        RightCombo = 9023,
        FormPlace = 9025,
        UnitLabel = 9026,
    };

    explicit CCombineSelectDlg(CWnd* frame) : CScreeningDlg(IDD, frame) {}

    CConditionTree& GetTree() { return m_tree; }
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    // The condition that is being made
    tag_INDEXINFO* GetFormula() const;
    // Only these two kinds compare something; the others hold or don't by their formula alone.
    bool HasOperator() const { return m_choice && (m_choice->kind == IndicatorCondition || m_choice->kind == FieldCondition); }
    // Relies on the order of the enum: operators that need a right side stand before
    // OperatorRises.
    bool NeedsRightText() const { return HasOperator() && m_operators.GetCurSel() < OperatorRises; }
    void OnTabChanged(NMHDR*, LRESULT*);
    void OnTreeSelChanged(NMHDR*, LRESULT*);
    void ShowConditionControls();
    void OnPeriodChanged();
    LRESULT OnParametersChanged(WPARAM, LPARAM);
    void FillConditionCombos();
    void FillLineCombo();
    void FillRightCombo();
    void OnOperatorChanged();
    void OnUsageNote();
    void OnViewFormula();
    LRESULT OnFormulasChanged(WPARAM, LPARAM);

    // The list
    void AddLine(std::string_view name, ConditionOperand operand);
    // The row must exist; callers rule out -1 first, which the cast would turn into a huge index.
    ConditionOperand GetLineOperand(int row) const { return m_operands[static_cast<size_t>(row)]; }
    std::optional<ConditionOperand> ReadRightOperand(std::string_view typed, const ConditionRecord& condition) const;
    std::optional<ConditionRecord> ReadCondition();
    void OnAddCondition();
    void OnDeleteCondition();
    void ShowConditions(int chosen);
    void OnSaveScheme();
    void OnLoadScheme();

    void RunScreening() override;
    std::string ReadSettings() const override;

    CCombineSelector m_selector;
    // Declared after m_selector, so it is built later and destroyed earlier than the list it
    // changes. The list is shown again only if Follow reports a change.
    const FormulaFollower m_followsFormulas { [this](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
        if (m_selector.Follow(before, after))
            ShowConditions(GetChosenCondition());
    } };
    // Empty while nothing that can be a condition is chosen in the tree.
    std::optional<CConditionTree::Choice> m_choice;
    std::string m_shownFormula; // as the form has it

    CTabCtrl m_tabs;
    CConditionTree m_tree;
    CDescFormDlg m_form;
    CDateTimeCtrl m_date;
    CComboBox m_lines;
    std::vector<ConditionOperand> m_operands; // by row of the lines
    CComboBox m_operators;
    CComboBox m_right;
    CComboBox m_periods;
};
