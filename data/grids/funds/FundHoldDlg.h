#pragma once

// What a fund holds, or the funds that hold an instrument: as a list and as a pie.

#include "data/grids/queries/FigureListCtrl.h"
#include "platform/ui/Dialog.h"

class CPieChartCtrl;

class CFundHoldDlg : public CDialog
{
public:
    static constexpr int IDD = 798;
    enum Control { List = 1398, Pie = 1934 };
    enum Mode { OfFund, OfInstrument };
    explicit CFundHoldDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    Mode m_mode = OfInstrument;
    std::string m_code;
    std::string m_name; // for the title; empty: the code stands there

    struct Slice
    {
        std::string label;
        int degrees;
    };
    const CFigureListCtrl& GetList() const { return m_list; }
    const std::vector<Slice>& GetSlices() const { return m_slices; }

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    void ShowHoldings();
    void ShowHolders();
    void AddSlice(const std::string& name, double percent);
    void AddRest();
    void OnTitleClick(NMHDR* notice, LRESULT*) { m_list.SortBy(reinterpret_cast<NMLISTVIEW*>(notice)->iSubItem); }
    void OnChosen(NMHDR*, LRESULT*);

    CFigureListCtrl m_list; // each row carries its place as filled, which is that of its slice
    CPieChartCtrl* m_pie = nullptr;
    std::vector<Slice> m_slices;
    int m_namedSlices = 0;
    double m_percentShown = 0;
    int m_degreesShown = 0;
};

void ShowFundHoldings(CWnd* owner, CFundHoldDlg::Mode mode, std::string_view code, std::string_view name = {});
