#pragma once

// The formula window: a formula of the user's own is written, checked and kept here. Of a shipped one the parameters' values
// alone can be changed; a copy of it is the user's.

#include "modules/formulacalc/FormulaBook.h"
#include "platform/ui/Dialog.h"

class CFormulaDlg : public CDialog
{
public:
    CFormulaDlg(CFormulaBook& book, int kind, int number, int slot, CWnd* parent = nullptr);

    bool IsChanged() const { return m_isChanged; }
    int GetNumber() const { return m_formula.info.number; }

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    static constexpr int RowsShown = 4;

    void OnCheck();
    void OnStandardValues();
    void OnCopyFormula();
    void OnNewFormula();
    void OnDeleteFormula();
    void OnParameterPage(NMHDR*, LRESULT*);
    void OnTextPage(NMHDR*, LRESULT*);
    void OnFunctionChosen(NMHDR*, LRESULT*);
    void OnFunctionTaken(NMHDR*, LRESULT*);

    void FillFunctions();
    void AddFunction(HTREEITEM group, std::string_view name, std::string_view usage, bool hasArguments);
    void Show(); // the formula in the controls
    void ShowParameters();
    void TakeParameters(); // those shown, into the formula
    void Take();           // everything, into the formula
    void CloseUpParameters();
    void EnableFor(bool isOwn);
    void ShowTextPage(int page);
    std::unique_ptr<formula::CFormula> Check(); // null where there is an error, which is marked
    void Mark(const formula::Error* error);
    void Say(std::string_view text, bool isFault);
    bool LosesNothing(); // or the user agrees
    bool IsOwn() const { return !(m_formula.info.status & ShippedFormula); }
    bool Keep();

    CFormulaBook& m_book;
    int m_slot;
    FormulaText m_formula;
    std::string m_before; // as it was opened, to see whether something changed
    bool m_isChanged = false;
    int m_parameterPage = 0;

    struct Listed
    {
        std::string inserted;
        std::string usage;
    };
    std::vector<Listed> m_listed; // by the tree's item data, from 1

    CTabCtrl m_parameterTabs;
    CTabCtrl m_textTabs;
    CRichEditCtrl m_text;
    CRichEditCtrl m_usage;
    CTreeCtrl m_functions;
    CComboBox m_groups;
};
