#pragma once

// Asks where and in which form a view shall write what it shows. The view writes the file.

#include "data/pages/PageServices.h"
#include "platform/ui/Dialog.h"

class CExportDlg : public CDialog
{
public:
    static constexpr int IDD = 464;
    explicit CExportDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    enum Control {
        AdvancedButton = 289,
        ScreenRadio = 923,
        AllRowsRadio = 924,
        TextLabel = 1368,
        PathEdit = 1379,
        BrowseButton = 1603,
        RowsNote = 1726,
        Tabs = 32954,
    };

    std::string m_baseName = "T1";
    bool m_allowsAllRows = false;
    ExportChoice m_choice; // after OK

    bool OnInitDialog() override; // it ends with AdvancedButton when the user wants the other export
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnTabChange(NMHDR*, LRESULT*);
    void OnBrowse();
    void OnAdvancedExport() { EndDialog(AdvancedButton); }

    CTabCtrl m_tabs;
    std::string m_replacedPath; // the user has agreed to it while he looked for a place
};
