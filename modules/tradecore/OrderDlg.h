#pragma once

// The order form: instrument, price and quantity, with what the market and the account allow.

#include "modules/tradecore/PaperClient.h"
#include "platform/ui/Dialog.h"

class COrderDlg : public CDialog
{
public:
    explicit COrderDlg(CWnd* parent = nullptr);

    // What stands in the form when it opens. Without a price that of the market; without a quantity none.
    bool isLightning = false;
    bool isPreset = false; // the order is only laid ready
    int gridOrders = 0;    // so many alike, at a price picked in the chart
    int side = PaperBuy;   // after OK: as ordered
    int market = -1;
    std::string code;
    std::string price;
    std::string quantity;
    bool isBestPrice = false; // the price is what the order book offers to this side, not the user's own
    bool isOffered = false;   // the same of the quantity: the form takes as much as he can trade

    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnCodeTyped();
    void OnSideChosen();
    void OnPriceTyped();
    void OnQuantityTyped();
    const CBrush* OnCtlColor(CDC* dc, CWnd* control, unsigned);
    void OnTimer(std::uintptr_t timer);
    void OnActivate(unsigned state, CWnd*, bool);
    void FollowQuote();
    void TakeAnswer();
    void OnDestroy();
    void OnShowWindow(bool isShown, unsigned);
    void ShowSide();
    void ShowInstrument();
    void ShowQuote();
    void OfferPrice();
    void RenewOfferedQuantity();
    void DropOfferedQuantity();
    void BeginReading();
    bool HasFreshQuote() const;
    std::optional<int> GetRoom() const;
    std::string LimitToRoom(double offered) const;
    void ShowRoom();
    int GetSide() const;
    void PlaceOrders(double at, int count);
    void Refuse(std::string_view why, int control);
    void GoTo(int control);
    void RefuseOrder(std::string_view why);

    std::optional<PaperTerms> m_terms;
    bool m_isPriceOffered = false;    // by the form, and not typed
    int m_freshOfferDay = 0;          // of the quote that the offered price is from; 0: an old one
    bool m_isQuantityOffered = false; // by an order book, and not typed
    int m_unreadTicks = 0;            // until the user can have read the form; none once he has typed a quantity or chosen the side
    bool m_isOfferUnread = false;     // the form has changed it by itself, and it hasn't been in sight for long enough since
    int m_newQuoteTicks = 0;          // for so long the offered price follows the quote
    int m_answerTicks = 0;            // the same right after the opening, while there is no quantity
};
