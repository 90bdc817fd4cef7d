#pragma once

// The order form: instrument, price and quantity, with what the market and the account allow.

#include "modules/tradecore/PaperClient.h"
#include "platform/ui/Dialog.h"

class COrderDlg : public CDialog
{
public:
    explicit COrderDlg(CWnd* parent = nullptr);

    // What stands in the form when it opens. An empty price is that of the market.
    int side = PaperBuy;
    int market = -1;
    std::string code;
    std::string price;
    std::string quantity;

    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnCodeTyped();
    void OnSideChosen();
    void OnPriceTyped();
    void ShowInstrument();
    void ShowRoom();
    int GetSide() const;
    void Refuse(std::string_view why, int control);

    std::optional<PaperTerms> m_terms;
};
