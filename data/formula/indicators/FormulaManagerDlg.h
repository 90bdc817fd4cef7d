#pragma once

// All formulas of the program by kind: to read, to change, to write new ones, to hand on and to take over.

#include "data/formula/indicators/FormulaTree.h"
#include "modules/formulacalc/FormulaImport.h"
#include "platform/ui/Dialog.h"

// A formula of a file has the name of one of the user's own, and is another.
class CFormulaDoubleDlg : public CDialog
{
public:
    static constexpr int IDD = 62003;
    enum Control { QuestionText = 101, AllCheck, BothButton };
    CFormulaDoubleDlg(std::string code, CWnd* parent) : CDialog(IDD, parent), m_code(std::move(code)) {}

    FormulaDouble m_answer = FormulaDouble::LeaveOut;
    bool m_isForAll = false;

    bool OnInitDialog() override;
    void OnOK() override { Answer(FormulaDouble::Replace); }
    void OnCancel() override { Answer(FormulaDouble::LeaveOut); }
    DECLARE_MESSAGE_MAP()

private:
    void OnBoth() { Answer(FormulaDouble::KeepBoth); }
    void Answer(FormulaDouble answer);

    std::string m_code;
};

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
    void OnExportAll();
    void Edit(int number);
    void Refill(int chosen);
    int GetKind() const { return std::max(m_kinds.GetCurSel(), 0); }

    CTabCtrl m_kinds;
    CFormulaTree m_tree;
};
