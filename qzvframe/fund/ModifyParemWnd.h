#pragma once

// The pane of the conditions, a row for each chosen indicator. It starts a screening run and hands its outcome to the result pane.

#include "modules/qzvctrl/GridCtrl.h"
#include "qzvframe/common/DefaultParameterBar.h"
#include "qzvframe/fund/DisplayWnd.h"
#include "qzvframe/fund/LogicalExpression.h"
#include "qzvframe/fund/MidDlg.h"

class CIndexWnd;
class CJijinWnd;

class CModifyParemWnd : public CQzvPane
{
public:
    CModifyParemWnd(const CJijinWnd& funds, CDisplayWnd& results);
    void SetIndicatorPane(CIndexWnd& indicators) { m_indicators = &indicators; }

    // Those that have their row already are passed over.
    void AddSystemIndicators(const std::vector<const SysIndicatorRec*>& indicators);
    void AddUserIndicators(const std::vector<const UserIndicator*>& indicators);
    void DeleteCondition(std::string_view name);
    void DeleteAllConditions();

    std::vector<std::string> ChosenSys() const { return NamesOf(false); }
    std::vector<std::string> ChosenUser() const { return NamesOf(true); }

    void StartFetch(); // in place of a run that is under way
    bool IsFetching() const { return m_run.has_value(); }

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    void OnDoubleClick(NMHDR* header, LRESULT*);
    void OnRightClick(NMHDR* header, LRESULT*);
    void OnDeleteClicked() { DeleteCondition(m_clickedName); }
    void OnSaveTemplate();
    void OnDeleteTemplate();
    void OnManageIndicators();
    void OnExport() { m_results.ExportToExcel(IsFetching()); }
    LRESULT OnAnswer(WPARAM, LPARAM);

    void ResetGrid();
    void FitColumns();
    void AddRow(ConditionRow condition);
    ConditionRow* RowAt(int gridRow); // null for the titles
    std::vector<std::string> NamesOf(bool usersOwn) const;

    bool ReadGrid();
    bool CompileExpression();
    bool WriteExpressionScript(const LogicalExpression& expression);
    void SendNextQuery();
    void FinishRun();

    CIndexWnd* m_indicators = nullptr;
    const CJijinWnd& m_funds;
    CDisplayWnd& m_results;

    CButtonRow m_buttons;
    CDefaultParameterBar m_defaults;
    CGridCtrl m_grid;
    CMidDlg m_bar;
    std::vector<ConditionRow> m_rows;
    std::string m_clickedName;

    CReportLink m_link;
    std::optional<CScreeningRun> m_run;
};
