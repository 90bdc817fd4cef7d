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
    void OnOK() override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    // The price or the quantity.
    struct Field
    {
        bool isOffered = false; // by the form, and not typed
        int unreadTicks = 0;    // until the user can have read what the form has changed by itself
    };

    struct Order
    {
        double price;
        int quantity;
    };

    void GiveUp();
    void NoteHand();
    LRESULT OnUserGoesOn(WPARAM to, LPARAM message);
    void OnCodeTyped();
    void OnSideChosen();
    void OnPriceTyped();
    void OnQuantityTyped();
    const CBrush* OnCtlColor(CDC* dc, CWnd* control, unsigned);
    void OnTimer(std::uintptr_t timer);
    void FollowQuote();
    bool IsInHand() const;
    void OnDestroy();
    void ShowSide();
    void ShowInstrument();
    void ShowQuote();
    void Offer();
    bool Renew(Field& field, int control, const std::string& text);
    void DropOfferedQuantity();
    bool HasFreshQuote() const;
    std::optional<int> GetRoom() const;
    std::string LimitToRoom(double offered) const;
    void ShowRoom();
    int GetSide() const;
    static std::optional<PaperTerms> FindByCode(const std::string& typed);
    bool HasSeenForm();
    std::optional<Order> ReadOrder();
    bool HasSeenOffer();
    bool ConfirmQuantity(const std::string& quantity);
    bool IsForPage(int control) const;
    void LeaveToPage(const std::string& typed, int key);
    void PlaceOrders(double at, int count);
    void Refuse(std::string_view why, int control);
    void GoTo(int control);
    void RefuseOrder(std::string_view why);

    std::optional<PaperTerms> m_terms;
    std::optional<PaperStock> m_shownBefore; // on the page as the form opened
    int m_turnsBefore = 0;
    Field m_price, m_quantity;
    bool m_isNamed = false;  // to the user, who has wanted to order: he orders next at just this price
    int m_offerDay = 0;      // of the quote whose price was last offered; 0: an old one
    int m_unreadTicks = 0;   // until the user can have read the form, or why it was refused; none once he has typed or chosen the side
    std::string m_refusal;   // that shows; empty once he has typed
    bool m_isUnsent = false; // he has pressed Return, and may take the order for done
    bool m_isRenewing = false;
};
