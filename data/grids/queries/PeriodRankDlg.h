#pragma once

// Asks by what, between which days and among which instruments the interval report is to rank.

#include "data/controls/ColorLabel.h"
#include "data/grids/reports/IntervalReportGrid.h"
#include "platform/ui/Dialog.h"

class CPeriodRankDlg : public CDialog
{
public:
    static constexpr int IDD = 547;
    enum Control {
        AdjustCheck = 1065,
        Note = 1224,
        StartPicker = 1237,
        EndPicker = 1238,
        FirstKindRadio = 1373,
        CategoriesRadio = 1381,
        BlocksRadio = 1382,
        RangeCombo = 1742,
    };
    explicit CPeriodRankDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    DateRange m_range;
    int m_kind = CIntervalReportGrid::ByChange;
    CategoryChoice m_list;

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void FillRanges();

    CDateTimeCtrl m_start, m_end;
    CComboBox m_ranges;
    CColorLabel m_note;
    std::vector<CategoryChoice> m_choices; // of the box's lines
};
