#pragma once

// Writes the local day or 5-minute bars of many instruments into text files, one for each.

#include "data/controls/ColorLabel.h"
#include "data/controls/LongWork.h"
#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/Dialog.h"

class CAdvExportDlg : public CDialog
{
public:
    static constexpr int IDD = 950;
    explicit CAdvExportDlg(CWnd* parent = nullptr);

    enum Control {
        AddButton = 25,
        RemoveButton = 35,
        ProgressBar = 501,
        FolderEdit = 951,
        RuleEdit = 952,
        SeparatorBox = 953,
        DateFormatBox = 954,
        InstrumentList = 955,
        DayRangeLabel = 956,
        TitleCheck = 957,
        AdjustCheck = 1336,
        BrowseButton = 1603,
        MinuteRangeLabel = 2031,
        DayRadio = 2032,
        MinuteRadio = 2033,
    };

    void AddCodes(IndexList indexes);

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;     // exports
    void OnCancel() override; // stops the export, else closes

    DECLARE_MESSAGE_MAP()

private:
    void OnAddCodes();
    void OnRemoveCodes() { m_list.RemoveSelectedFrom(m_codes); }
    void OnBrowseFolder();
    bool CheckInput();
    size_t Export(); // how many files there are

    IndexList m_codes;
    CInstrumentListCtrl m_list;
    CColorLabel m_dayRange, m_minuteRange;
    CComboBox m_separators, m_dateFormats;
    CProgressCtrl m_progress;
    CLongWork m_work;
};
