#pragma once

// Lists the drawn lines of all instruments, to edit or delete them. The store changes only with OK.

#include "data/records/DrawLineRecord.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CDrawLineBrowseDlg : public CDialog
{
public:
    enum { DeleteButton = 1942, LineList = 1943, EditButton = 2014, DeleteAllButton = 2044 };

    explicit CDrawLineBrowseDlg(CWnd* parent = nullptr);

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void OnDelete();
    void OnEdit();
    void OnDeleteAll();
    void OnDoubleClick(NMHDR*, LRESULT*) { OnEdit(); }
    DECLARE_MESSAGE_MAP()

private:
    void FillRow(int row);
    void ShowCount();
    int GetChosenRow(); // -1 after telling the user that there is none

    CListCtrl m_list;
    std::vector<DrawLineRecord> m_copy; // row by row
};
