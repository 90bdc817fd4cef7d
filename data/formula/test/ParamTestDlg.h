#pragma once

// The back-test of a trade system or a condition over a list of instruments: all figures of one set of parameters, or the
// search for the best set.

#include "data/formula/test/ParamTest.h"
#include "data/formula/test/TestDlg.h"
#include "data/store/table/StockTable.h"

struct ResultColumn;

class CParamTestDlg : public CTestDlg
{
public:
    static constexpr int IDD = 491;
    enum {
        FormulaCombo = 1400,
        AddButton = 1403,
        RemoveButton = 1404,
        CostsRadio = 1410,
        NoCostsRadio = 1411,
        UsageButton = 1608,
        EditButton = 7011,
        CountEdit = 9003,
        KindLabel = 9004,
        MoreColumnsButton = 9006,
        BestModeRadio = 9007,
        SeveralModeRadio = 9008,
        ChartButton = 9009,
        RemoveAllButton = 9010,
        WindowLabel = 9011,
        WindowEdit = 9012,
        FirstParameterEdit = 9013,
        DetailButton = 9283,
        CommandFirstSystemColumn = 9040,
        CommandFirstConditionColumn = 9048,
        CommandLastColumn = 9055,
    };

    CParamTestDlg(CWnd* parent, FormulaKind kind) : CTestDlg(IDD, parent), m_kind(kind) {}

    void AddInstruments(const IndexList& indexes);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

    DECLARE_MESSAGE_MAP()

private:
    bool IsSystemTest() const { return m_kind == SystemFormula; }
    void UpdateControls() override;
    std::string ReadSettings() const override;

    // The formula
    const tag_INDEXINFO* GetFormula() const;
    bool CheckFormula(); // or tells the user that it was deleted, and shows those that are left
    void ListFormulaNames(int chosen);
    void FillFormulas(int chosen);
    void OnSystemChanged();
    void ShowParamEdits();
    void ShowParameter(int parameter);
    void OnUsageNote();
    void OnEditFormula();
    LRESULT OnFormulasChanged(WPARAM, LPARAM);
    void OnBestMode() { SetMode(true); }
    void OnSeveralMode() { SetMode(false); }
    void SetMode(bool isBestMode);

    // The list
    std::span<const ResultColumn> GetColumnTable() const;
    std::vector<ResultColumn> GetShownColumns() const; // behind the name
    int GetFirstColumnCommand() const { return IsSystemTest() ? CommandFirstSystemColumn : CommandFirstConditionColumn; }
    void SetupColumns();
    void OnMoreColumns();
    void OnToggleColumn(int command);
    void OnColumnClick(NMHDR* header, LRESULT*);
    void FillInstrumentRows();                         // and goes there
    void ListInstruments();                            // without results
    const CodeRecord* GetRowInstrument(int row) const; // null for the average
    void OnAddInstruments();
    void OnRemoveInstruments();
    void OnRemoveAll();
    void OnRowChanged(NMHDR*, LRESULT*) { UpdateControls(); }
    void OnListDblClk(NMHDR*, LRESULT*) { ShowStockDetail(); }

    // Runs
    ParamTest GetTest() const;
    TestedValues TakeTypedValues();
    bool RefreshQuotes() const; // false: the user has stopped it
    void TestTypedValues();
    void FindBestValues(const CCombinations& combinations);
    void WriteResult(int row, const TestResult& result);
    void WriteAverages(std::span<const TestResult> results);
    void ShowStockDetail();
    void OnPerfChart();

    FormulaKind m_kind;
    bool m_isBestMode = false;
    std::string m_shownFormula; // the one whose parameters show, and that the figures in the list are of
    int m_windowLength = 20;
    IndexList m_instruments;
    std::vector<bool> m_showsColumn; // by the table of all figures
    int m_focusRow = -1;
    CComboBox m_formulas;
};

// One of each may be open.
template <FormulaKind Kind>
class CParamTestDlgOf : public CParamTestDlg
{
public:
    explicit CParamTestDlgOf(CWnd* parent) : CParamTestDlg(parent, Kind) {}
};
