/*
 * Declares the modeless window that lists an index's members by their points. Its handlers are
 * thin: tab and timer lead to Refresh, while Enter and a double click open the selected
 * instrument.
 */
#pragma once

// Which members move an index today, and by how many points.

#include "data/grids/queries/FigureListCtrl.h"
#include "data/grids/queries/IndexContribCalc.h"
#include "platform/ui/Dialog.h"

class CIndexContribDlg : public CDialog
{
public:
    static constexpr int IDD = 11005;
    enum Control { List = 1398, ExportButton = 1593, Tabs = 32954 };
    explicit CIndexContribDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    const CFigureListCtrl& GetList() const { return m_list; }

    bool OnInitDialog() override;
    // The base method isn't called, so the window stays open after an instrument is opened.
    void OnOK() override { OpenSelectedInstrument(m_list); }
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnShowIndex(WPARAM tab, LPARAM);
    void Refresh();
    void OnTabChanged(NMHDR*, LRESULT*) { Refresh(); }
    void OnTimer(std::uintptr_t);
    void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }
    // The notice of a column click begins with the NMHDR, which is why the pointer may be cast to
    // the longer structure.
    void OnTitleClick(NMHDR* notice, LRESULT*) { m_list.SortBy(reinterpret_cast<NMLISTVIEW*>(notice)->iSubItem); }
    void OnExport();

    CTabCtrl m_tabs;
    CFigureListCtrl m_list;
};
