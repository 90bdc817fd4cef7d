#pragma once

// Which blocks hold an instrument: the user's own, to take it out of them, and all, to open one in the quote grid.

#include "data/store/blocks/CodeBlocks.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CWhichBlocksDlg : public CDialog
{
public:
    static constexpr int IDD = 636;
    CWhichBlocksDlg(int index, CWnd* parent = nullptr) : CDialog(IDD, parent), m_index(index) {}

    bool OnInitDialog() override;
    void OnOK() override; // takes it out of the checked ones
    DECLARE_MESSAGE_MAP()

private:
    void OnCheckAll() { Check(true); }
    void OnCheckNone() { Check(false); }
    void Check(bool on);

    int m_index;
    CListCtrl m_list;
};

// Stays open beside the pages and follows their instrument.
class CCodeBlocksDlg : public CDialog
{
public:
    static constexpr int IDD = 568;
    explicit CCodeBlocksDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }
    void ShowCode(int index);

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnTimer(std::uintptr_t timer);
    LRESULT OnRefreshViews(WPARAM, LPARAM);
    void OnDoubleClick(NMHDR*, LRESULT*) { OpenBlock(); }
    void OpenBlock(); // in the grid, with the instrument in sight

    static inline bool s_followsPage = true;
    int m_index = -1;
    std::vector<CodeBlockRecord> m_blocks;
    CListCtrl m_list;
    CImageList m_icons;
};
