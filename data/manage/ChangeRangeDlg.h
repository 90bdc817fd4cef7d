#pragma once

// Chooses the categories, blocks or markets that a computation works on.

#include "data/manage/InstrumentListCtrl.h"
#include "data/manage/InstrumentRanges.h"
#include "platform/ui/Dialog.h"

class CChangeRangeDlg : public CDialog
{
public:
    static constexpr int IDD = 459;
    static constexpr size_t MostChoices = 1000;
    explicit CChangeRangeDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::vector<BlockRef> m_choices; // those so far; after OK the new ones, with their names
    bool m_isSingle = false;
    bool m_allowsExtended = true;

    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnClick(NMHDR* notice, LRESULT*);
    void OnKey(NMHDR* notice, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT*);
    void Toggle(int row);
    bool IsChecked(int row) const { return m_list.GetItemImage(row) == CIconListCtrl::ChosenBlockIcon; }

    CIconListCtrl m_list;
    std::vector<BlockRef> m_rows;
};
