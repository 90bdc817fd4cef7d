#pragma once

// Small dialogs about one formula: its parameters, how it is used, and which one ranks a report.

#include "data/formula/indicators/DescFormDlg.h"
#include "platform/ui/Lists.h"

#include <optional>

// The chart that owns it follows every change. Cancelled, it has the user's own values again.
class CIndexParamDlg : public CDialog
{
public:
    static constexpr int IDD = 501;
    explicit CIndexParamDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    void SetIndex(int kind, int number, int slot, CWnd* owner);

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnParametersChanged(WPARAM, LPARAM);
    void TellChart() const;
    void OnRestoreDefaults();
    void OnDeleteIndicator();

    CDescFormDlg m_form;
    std::optional<CParameterGuard> m_trial; // what the chart shows meanwhile
    tag_INDEXINFO* m_formula = nullptr;
    int m_slot = DaySlot;
    HWND m_chart = 0;
};

class CIndexNoteDlg : public CDialog
{
public:
    static constexpr int IDD = 487;
    explicit CIndexNoteDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    void SetIndex(int kind, std::string_view shortName); // also of a special chart
    void SetIndexByNumber(int kind, int number, bool isSpecial);

    bool OnInitDialog() override;

private:
    std::string m_caption;
    std::string m_note;
};

void ShowUsageNote(CWnd* owner, int kind, std::string_view shortName);

// An indicator by which a report ranks its instruments.
struct RankIndexEntry
{
    int number = -1;
    int period = PeriodDay;
    ParameterValues values {};
};

class CSortIndexDlg : public CDialog
{
public:
    static constexpr int IDD = 328;
    explicit CSortIndexDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    RankIndexEntry m_entry; // after IDOK

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    tag_INDEXINFO* GetChosen() const;
    void OnItemChanged(NMHDR*, LRESULT*);

    CListCtrl m_list;
    CImageList m_images;
    CDescFormDlg m_form;
    std::vector<tag_INDEXINFO*> m_formulas; // by row
};
