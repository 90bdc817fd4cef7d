#pragma once

// All formulas of the program by kind: to read, to change, to write new ones, to hand on and to take over.

#include "data/formula/indicators/FormulaTree.h"
#include "platform/ui/Dialog.h"

class CFormulaManagerDlg : public CDialog
{
public:
    static constexpr int IDD = 62002;
    explicit CFormulaManagerDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    bool m_isChanged = false; // the user has changed, written or imported a formula

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override { OnEdit(); }
    DECLARE_MESSAGE_MAP()

private:
    void OnKind(NMHDR*, LRESULT*);
    void OnChosen(NMHDR*, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT* answer);
    void OnEdit();
    void OnNew() { Edit(-1); }
    void OnImport();
    void OnExport();
    void Edit(int number);
    void Refill(int chosen);
    int GetKind() const { return std::max(m_kinds.GetCurSel(), 0); }

    CTabCtrl m_kinds;
    CFormulaTree m_tree;
};
