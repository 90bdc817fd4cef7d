#pragma once

// Picks one of the engine's formulas out of a tree for a chart; beside it stand its parameters, which the user confirms with it.

#include "data/formula/indicators/DescFormDlg.h"
#include "data/formula/indicators/FormulaTree.h"

class CIndexChooseDlg : public CDialog
{
public:
    static constexpr int IDD = 488;
    explicit CIndexChooseDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    // Which: an indicator for the main chart lies over the price bars, one for a pane doesn't.
    void SetChooseOptions(int kind, int slot, std::string_view chosen, CFormulaTree::Which which = CFormulaTree::All);
    void OfferSpecialCharts() { m_offersSpecialCharts = true; }

    // After IDOK.
    int m_nIndexNo = -1;
    bool m_bSpecial = false; // the number is that of a special chart
    ParameterValues m_fParams {};
    bool m_hasNewValues = false; // they are not those that the charts had

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override; // nothing happens on a group
    DECLARE_MESSAGE_MAP()

private:
    const tag_INDEXINFO* GetChosen() const; // null on a group
    void OnChosen(NMHDR*, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT* answer);
    void OnUsageNote();

    int m_kind = IndicatorFormula;
    int m_slot = DaySlot;
    std::string m_chosen;
    CFormulaTree::Which m_which = CFormulaTree::All;
    bool m_offersSpecialCharts = false;
    CFormulaTree m_tree;
    CDescFormDlg m_form;
};

int FindIndicator(std::string_view code);                          // its number, -1
std::string ChooseIndicator(CWnd* owner, std::string_view chosen); // for intraday charts: its short name; empty: cancelled
