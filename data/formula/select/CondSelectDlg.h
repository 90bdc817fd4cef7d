/*
 * Declares a dialog that keeps its list of conditions as one CondScheme, which its button handlers
 * edit, its checks inspect and its run copies. Two small memories steer it: the description of the
 * formula in the form, and whether the list has been run.
 */
#pragma once

// Finds the instruments that meet a list of condition formulas, today or on some day of a span.

#include "data/formula/indicators/DescFormDlg.h"
#include "data/formula/select/CondScheme.h"
#include "data/formula/select/ScreeningDlg.h"
#include "data/pages/RenamedFormulas.h"

class CCondSelectDlg : public CScreeningDlg
{
public:
    static constexpr int IDD = 299;
    // These numbers must match the controls in the dialog template; the message map and the data
    // exchange find the controls by them.
    enum Control {
        PeriodCombo = 1106,
        StartPicker = 1237,
        EndPicker = 1238,
        TrendsCheck = 1337,
        NoteButton = 1594,
        FormulaButton = 1595,
        FormulaCombo = 1645,
        SpanCheck = 1863,
        FormPlace = 4830,
    };
    explicit CCondSelectDlg(CWnd* frame = nullptr) : CScreeningDlg(IDD, frame) {}

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

private:
    tag_INDEXINFO* GetFormula() const;
    void FillFormulas();
    void ShowParameters();
    void ShowConditions(int chosen);

    LRESULT OnFormulasChanged(WPARAM, LPARAM);
    void FollowFormula(const tag_INDEXINFO& before, const tag_INDEXINFO& after);
    void OnFormulaChanged();
    void OnPeriodChanged();
    void OnRangeCheck();
    void OnUsageNote();
    void OnViewFormula();
    void OnAddCondition();
    void OnDeleteCondition();
    void OnLoadScheme();
    void OnSaveScheme();

    void RunScreening() override;
    std::string ReadSettings() const override;
    bool CheckPeriods(bool inSpan);
    bool CheckFormulas();

    CComboBox m_formulas;
    CComboBox m_periods;
    CDateTimeCtrl m_start;
    CDateTimeCtrl m_end;
    CDescFormDlg m_form;
    std::string m_shownFormula; // as the form has it
    // A row of the list control is an index into its conditions.
    CondScheme m_scheme;
    bool m_isScreened = false; // another formula then begins a new list
    // Declared last, so it is built after m_scheme and destroyed before it. It holds a bound this,
    // so the dialog must stay at its address.
    const FormulaFollower m_followsFormulas { std::bind_front(&CCondSelectDlg::FollowFormula, this) };
};
