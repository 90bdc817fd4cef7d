/*
 * A dialog on top of CTestDlg that supplies its own settings, progress and renumbering steps, and
 * keeps an instrument and a select-all state between its handlers.
 */
#pragma once

// Tries trade systems with all their parameters on one instrument, and lists the best that each can reach.

#include "data/formula/test/TestDlg.h"

class CBestIndexDlg : public CTestDlg
{
public:
    static constexpr int IDD = 493;
    enum { AllDataRadio = 1374, InstrumentsEdit = 1397, TestsEdit = 1399, DoneEdit = 1407, SelectAllButton = 1408, SpanRadio = 1420 };
    // The values count up from 0 in this order, so a column put in the middle shifts those behind
    // it.
    enum Column { NameColumn, ScoreColumn, WinsColumn, LossesColumn, ParametersColumn };

    explicit CBestIndexDlg(CWnd* parent) : CTestDlg(IDD, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    void Renumber(const InstrumentHolder::Numbering& numberOf) override;

    DECLARE_MESSAGE_MAP()

private:
    void OnSelectAll();
    void OnPeriodChanged();
    void OnRangeModeChanged();
    void UpdateControls() override;
    void ShowProgress() override;
    std::string ReadSettings() const override;

    std::vector<int> GetCheckedSystems() const; // their numbers
    // isChecked is asked by a system's number, the same kind that GetCheckedSystems returns.
    void RefillSystemList(const std::function<bool(int system)>& isChecked);
    void ExploreSystem(int system, const TestSpan& span, int target);

    int m_instrument = 0;
    bool m_areAllSelected = false;
};
