#pragma once

// What smart screening found: its conditions on six tabs, and the instruments that meet the chosen one, with their quotes.

#include "data/controls/ColorLabel.h"
#include "data/formula/select/PatternSelector.h"
#include "data/frame/ModelessDialogs.h"
#include "platform/ui/Lists.h"

class CSmartSelectDlg : public CDialog, public OutlivesLogin
{
public:
    static constexpr int IDD = 426;
    enum Control { Tabs = 1296, ConditionList = 1302, ResultList = 1303, BlockButton = 1325, AnalyseButton = 1326, CountLabel = 1328 };
    explicit CSmartSelectDlg(CWnd* frame = nullptr) : CDialog(IDD, frame) {}
    bool Create(CWnd* frame) { return CDialog::Create(IDD, frame); }

    void SetResults(CPatternSelector selector, int date);
    bool IsCurrent() const { return !m_isOfToday || m_selector.IsCurrent(); }
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override { OnAnalyse(); }
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void RestorePosition();
    void ShowTitle();
    void FillConditions(int chosen);
    void AddCondition(const char* name, IndexList hits);
    void ColorCondition(int row);
    void ShowResults();
    void ShowQuotes();
    IndexList RowsInSight() const;
    void AskForQuotes();

    void OnTabChanged(NMHDR*, LRESULT*) { FillConditions(0); }
    void OnConditionChanged(NMHDR*, LRESULT*);
    void OnResultDoubleClick(NMHDR*, LRESULT*) { OnAnalyse(); }
    void OnTimer(std::uintptr_t);
    LRESULT OnQuotesRefreshed(WPARAM, LPARAM);
    void OnSysColorChange();
    void OnAnalyse();
    void OnSaveAsBlock();

    CTabCtrl m_tabs;
    CListCtrl m_conditionList;
    CListCtrl m_resultList;
    CColorLabel m_count;
    CImageList m_images;
    CPatternSelector m_selector;
    int m_date = 0;                // up to which it looked at bars
    bool m_isOfToday = false;      // when it did: prices have gone on since
    std::vector<IndexList> m_hits; // of each condition of the tab
    int m_condition = -1;
    IndexList m_results;
};
