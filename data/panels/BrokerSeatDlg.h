/*
 * Declares a modeless dialog with a list of seats and two queue lists, one for sellers and one for
 * buyers. A seat is looked up in the first; ShowQueues then fills the other two from each reply.
 */
#pragma once

// Follows one seat of a broker in Hong Kong: in which queues of which instruments it stands.

#include "data/controls/ColorLabel.h"
#include "data/quote/ReplyRecords.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

#include <span>

class CBrokerSeatDlg : public CDialog
{
public:
    static constexpr int IDD = 896;
    enum Control {
        ByNumberRadio = 1987,
        NameCombo = 1988,
        NumberEdit = 1989,
        ByNameRadio = 1990,
        SeatList = 1991,
        RefreshCheck = 1992,
        SellLabel = 1993,
        BuyLabel = 1994,
        SearchButton = 1995,
        SellList = 1755,
        BuyList = 1756,
    };

    explicit CBrokerSeatDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }
    void ShowSeat(int seat);
    void ShowQueues(std::span<const BrokerQueueRecord> places);

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    // Enter starts a search; the base class would end the dialog.
    void OnOK() override { OnSearch(); }
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnSearchKind();
    void OnSearch();
    // With no row selected this passes -1, which Track ignores.
    void OnSeatDoubleClick(NMHDR*, LRESULT*) { Track(m_seats.GetNextItem(-1, LVNI_SELECTED)); }
    void OnQueueDoubleClick(NMHDR* notice, LRESULT*);
    void OnTimer(std::uintptr_t id);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    void Track(int row);
    void Request();

    // Id of the latest request; Request sets it and OnQuoteReply checks replies against it.
    std::uint16_t m_requestId = 0;
    CComboBox m_names;
    CListCtrl m_seats, m_sells, m_buys;
    CColorLabel m_sellLabel, m_buyLabel;
};
