#pragma once

// The funds that have passed a screening, with their values and a line that counts them.

#include "modules/qzvctrl/GridCtrl.h"
#include "qzvframe/common/QzvPane.h"
#include "qzvframe/fund/ScreeningRun.h"

// The logical expression as a script. Without a path there is none, and every fund that has a value passes.
struct ExpressionScript
{
    std::string path;
    std::vector<std::string> conditionNames; // the column of each parameter
};

class CDisplayWnd : public CQzvPane
{
public:
    CDisplayWnd() : CQzvPane("CDisplayWnd") {}

    void SetConditions(ExpressionScript script) { m_script = std::move(script); } // for the next result

    // False, with the reason and an empty grid, where the script could not be run.
    bool ShowResult(std::span<const ScreeningQuery> columns, const Calculator& calculator, std::string& error);
    void ExportToExcel(bool isFetching);
    void TakeNewTables() override;

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);

    void OnSorted(NMHDR* header, LRESULT*);
    void OnOpenFund(NMHDR* header, LRESULT*);

    void InitGrid();
    void ShowCounts(size_t selected, size_t total);

    CGridCtrl m_grid;
    CStatic m_status;
    ExpressionScript m_script;
    int m_tables = 0; // the edition of latest figures that are shown; 0 without any
};
