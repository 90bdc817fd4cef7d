#pragma once

// The user's blocks in a list: to put instruments into one of them, or to pick one for something else. Blocks can be made,
// deleted and renamed on the way.

#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/Dialog.h"

class CAddToBlockDlg : public CDialog
{
public:
    static constexpr int IDD = 378;
    explicit CAddToBlockDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    IndexList Codes;          // to be put into the block; empty: the caller wants to know the block alone
    bool ShowsInGrid = false; // afterwards
    static constexpr int NoBlock = -3;
    int Picked = NoBlock; // -2 favourites, -1 condition stocks, else the place in the user's table

    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void FillList(int chosen);
    void OnChosen(NMHDR*, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT*);
    void OnNew();
    void OnDelete();
    void OnRename();
    bool AddCodes(int block);
    int GetRow();

    CIconListCtrl m_list;
};

// Asks which. False when the user thought better of it, or the block can't take them.
bool AddToChosenBlock(CWnd* owner, const IndexList& stocks);
