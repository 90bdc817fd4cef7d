#pragma once

// The left pane of the stock window: which indicators are wanted, of which shares, for which periods.

#include "qzvframe/common/IndicatorTreePane.h"
#include "qzvframe/common/ReportQuery.h"
#include "qzvframe/common/ReportTime.h"
#include "qzvframe/common/WaitDialog.h"
#include "qzvframe/stock/ClrListBox.h"
#include "qzvframe/stock/Extraction.h"

class CPaDataChartWnd;

class CPaTreeWnd : public CIndicatorTreePane
{
public:
    CPaTreeWnd();
    ~CPaTreeWnd() override;

    void SetDataPane(CPaDataChartWnd* pane) { m_dataPane = pane; }

    // The data pane's buttons.
    void ExtractData();
    void NewTemplate();
    void ChooseReportPeriods();
    void ChooseGrowthAnalysis();

    bool IsExtracting() const { return m_extraction.has_value(); }
    void TakeNewTables() override;
    std::vector<const SysIndicatorRec*>& Chosen() { return m_chosen; } // the data pane deletes and moves them
    const GrowthChoices& Growth() const { return m_growth; }
    std::vector<std::string> DefaultPeriods() const;

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned, int width, int height);
    void OnDestroy();

    // Indicators and figures
    void ChooseIndicator(const SysIndicatorRec& indicator) override;
    void ApplyTemplate(const tagMyBoard& board) override;
    tagMyBoard MakeTemplate() const override;
    void OnAddIndicator();
    void SendNextQuery();
    LRESULT OnQueryAnswer(WPARAM, LPARAM);
    void StopExtraction();

    // The list of shares
    bool IsMultiStock() const { return m_multiBox.GetCheck() != 0; }
    std::vector<StockEntry> CollectStockRows();
    bool AddStock(const std::string& entry); // false: the list is full
    void OnStockCodeChanged();
    void OnChooseStocks();
    void OnDeleteStock();
    void OnClearStocks();
    void OnMultiStock();
    void LoadStockSelection();
    void SaveStockSelection() const;

    CPaDataChartWnd* m_dataPane = nullptr;

    std::vector<const SysIndicatorRec*> m_chosen;
    std::vector<std::string> m_periods;
    bool m_hasHadPeriods = false; // from then on, none means that the user wants none
    int m_timeSpan = CReportTime::CustomPeriods;
    int m_reportType = CReportTime::Consolidated;
    int m_sortOrder = PeriodsAscending;
    GrowthChoices m_growth;

    CReportLink m_link;
    std::optional<CExtraction> m_extraction; // while one runs
    cWaitDialog m_wait;

    CStockCodes m_codes;
    std::string m_selectionBeside; // the template file, whose folder holds the list
    CStatic m_listLabel, m_codeLabel;
    CButton m_multiBox, m_addButton, m_chooseButton, m_deleteButton, m_clearButton;
    CClrListBox m_stockList;
    CColorEdit m_codeEdit;
};
