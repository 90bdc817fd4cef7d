#pragma once

// Dividends, bonus and rights issues and changes of the floating capital: those to come, today's, and those of the past year.

#include "data/grids/queries/FigureListCtrl.h"
#include "platform/ui/Dialog.h"

class CExRightsQueryDlg : public CDialog
{
public:
    static constexpr int IDD = 11032;
    enum Control { AnalyseButton = 26, List = 1220, CapitalCheck = 2050, FavoritesCheck = 2051, Tabs = 32954 };
    explicit CExRightsQueryDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    const CFigureListCtrl& GetList() const { return m_list; }

    bool OnInitDialog() override;
    void OnOK() override; // all events of the selected instrument
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void FillList();
    void OnTabChanged(NMHDR*, LRESULT*) { FillList(); }
    void OnAnalyse() { OpenSelectedInstrument(m_list); }
    void OnDoubleClick(NMHDR*, LRESULT*) { OnAnalyse(); }

    CTabCtrl m_tabs;
    CFigureListCtrl m_list;
};
