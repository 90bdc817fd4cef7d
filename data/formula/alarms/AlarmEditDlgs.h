#pragma once
// The dialogs of one price alarm and of one formula alarm.

#include "data/controls/ColorLabel.h"
#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/indicators/DescFormDlg.h"

// Empty when the user cancels. He is told of those for which no alarm can be kept.
IndexList ChooseAlarmInstruments(CWnd& owner);

class CPriceWarnEditDlg : public CDialog
{
public:
    static constexpr int IDD = 356;
    // Behind each control for the price above, the next number is the same control for the price below.
    enum Control {
        DeleteButton = 35,
        AllSettingsButton = 36,
        NameLabel = 1072,
        UpPriceSpin = 1270,
        UpPercentSpin = 1272,
        UpPriceEdit = 1287,
        DownPriceEdit = 1288,
        UpPercentEdit = 1289,
        TurnoverEdit = 1291,
        PremiumEdit = 1292,
        UpActionCombo = 1400,
        AverageCheck = 2010,
        HintLabel = 2011,
        UpActionLabel = 4830,
    };

    CPriceWarnEditDlg(const CodeRecord& code, const WarnStockItem& item, CWnd* parent);

    WarnStockItem m_item;
    bool m_standsAlone = false; // outside the list: it needs a condition, and offers to delete the alarm
    bool m_wantsDeletion = false;

    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    double GetPrevClose() const;
    double GetNumber(int edit) const;
    void SetPrice(int side, double price);
    const char* FindFault() const;

    void OnPriceChanged(int edit);
    void OnSpin(int spin, NMHDR* notice, LRESULT* answer);
    void OnDelete();
    void OnAllSettings();

    CodeRecord m_code; // a copy, since a new login may come while the dialog is open
    int m_decimals;
    CColorLabel m_name, m_hint;
};

class CFormulaWarnDlg : public CDialog
{
public:
    static constexpr int IDD = 901;
    enum Control { HintLabel = 1114, NoteButton = 1592, PeriodCombo = 1782, FormulaCombo = 1783, FormPlace = 1784 };

    CFormulaWarnDlg(const FormulaAlarmRecord& record, CWnd* parent) : CDialog(IDD, parent), m_record(record) {}

    FormulaAlarmRecord m_record; // an alarm that has a formula already keeps it

    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    tag_INDEXINFO* GetChosen() const;
    void OnFormulaChosen();
    void OnNote();

    CComboBox m_periods, m_formulaCombo;
    CColorLabel m_hint;
    CDescFormDlg m_form;
    std::vector<tag_INDEXINFO*> m_formulas; // by row
};
