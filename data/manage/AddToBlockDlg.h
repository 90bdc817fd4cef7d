#pragma once

// The user's blocks in a list: to put instruments into one of them, or to pick one for something else. Blocks can be made,
// deleted and renamed on the way.

#include "data/store/table/StockTable.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

#include <string>

// The name of a block and the abbreviation that names its file and finds it on the keyboard.
class CNewBlockDlg : public CDialog
{
public:
    static constexpr int IDD = 376;
    explicit CNewBlockDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::string Name, Abbreviation;
    bool IsNew = false; // else it gets another name

    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnNameChanged();
};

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
    bool KeepTable(int chosen); // it has changed
    int GetRow() const { return m_list.GetNextItem(-1, LVNI_SELECTED); }

    CListCtrl m_list;
};

bool AddToChosenBlock(CWnd* owner, const IndexList& stocks); // asks which; false when the user thought better of it
