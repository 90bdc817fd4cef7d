/*
 * Declares the modeless window for the host's popularity lists. It keeps the last answer and the
 * state of its request, so that tabs can change without asking again and a lost reply can be
 * noticed.
 */
#pragma once

// How many users the quote host has, and which instruments they look at most and least.

#include "data/controls/ColorLabel.h"
#include "data/grids/queries/FigureListCtrl.h"
#include "data/pages/unit/LostWindowReplies.h"
#include "data/quote/ReplyRecords.h"
#include "platform/ui/Dialog.h"

class COnlineCountDlg : public CDialog
{
public:
    static constexpr int IDD = 548;
    enum Control { AnalyseButton = 26, List = 1220, Explanation = 1474, Status = 1744, Tabs = 32954 };
    explicit COnlineCountDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    const CFigureListCtrl& GetList() const { return m_list; }

    bool OnInitDialog() override;
    void OnOK() override; // saves the list as a block
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void Ask();
    void OnTimer(std::uintptr_t);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    void ShowTab();
    void OnTabChanged(NMHDR*, LRESULT*) { ShowTab(); }
    void OnAnalyse() { OpenSelectedInstrument(m_list); }
    void OnDoubleClick(NMHDR*, LRESULT*) { OnAnalyse(); }

    CTabCtrl m_tabs;
    CFigureListCtrl m_list;
    CColorLabel m_status;
    // The last answer that could be decoded, with the lists of all tabs; ShowTab reads it,
    // OnQuoteReply replaces it.
    OnlineFigures m_figures;
    std::uint16_t m_requestId = 0;
    // True from the start, since OnInitDialog sends the first request; cleared once an answer is
    // decoded.
    bool m_isWaiting = true;
    CLostWindowReplies m_lostReplies;
};
