#pragma once

// All layouts in one list: to copy, rename and delete them, to choose their tabs and the one that the program starts with.

#include "data/layouts/LayoutList.h"
#include "platform/ui/Ui.h"

class CLayoutManagerDlg : public CDialog
{
public:
    enum Control { List = 1810, CopyButton, RenameButton, DeleteButton, FirstCheck, TabCheck };

    explicit CLayoutManagerDlg(CWnd* parent = nullptr) : CDialog(11630, parent) {}

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    DECLARE_MESSAGE_MAP()

private:
    std::optional<ScreenLayoutRecord> GetChosen() const;
    void Fill(const ScreenLayoutRecord& chosen);
    void ShowChosen();

    void OnChosen(NMHDR*, LRESULT*) { ShowChosen(); }
    void OnAction(int control);

    CListCtrl m_list;
};
