#pragma once

// Picks one instrument or many out of the categories, blocks and markets, or by a typed code.

#include "data/manage/InstrumentListCtrl.h"
#include "data/manage/InstrumentRanges.h"
#include "platform/ui/Dialog.h"

class CSelectInstrumentDlg : public CDialog
{
public:
    static constexpr int IDD = 313;
    explicit CSelectInstrumentDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    enum Mode { Plain, Overlay, BaseInstrument, Compare, FuturesOverlay, HongKongOverlay };
    Mode m_mode = Plain;
    bool m_isSingle = false;
    const CodeRecord* m_base = nullptr; // overlays and comparisons begin with what is related to it
    bool m_preselectsFirst = true;      // of the related ones; else the second, which is the index of Shenzhen
    bool m_offersExtended = true;
    IndexList m_chosen; // after OK

    bool OnInitDialog() override;
    void OnOK() override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    bool HasRelatedTab() const { return m_mode != Plain && m_mode != BaseInstrument; }
    bool HasExtendedTab() const;
    void OnTabChange(NMHDR*, LRESULT*);
    void OnRangeChange(NMHDR*, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }
    void OnSelectAll();
    void ShowRelated();

    CTabCtrl m_tabs;
    CIconListCtrl m_rangeList;
    CInstrumentListCtrl m_instruments;
    std::vector<BlockRef> m_ranges; // of the tab
    int m_shownRange = -1;
    bool m_isWizardOpen = false;
};

IndexList ChooseInstruments(CWnd* owner, bool withExtended = true); // empty: cancelled
