#pragma once

// The trade window: the account's money, its holdings, orders and deals, with the buttons to order and to withdraw.

#include "modules/tradecore/PaperClient.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CTradePanel : public CDialog
{
public:
    ~CTradePanel() override;

    bool CreateIn(CWnd* parent);
    void Arrange(int bottomMargin); // fills its parent down to there
    void Refresh(bool hasOrdered = false);
    void ShowPresets();
    void ShowInstrument(const PaperStock& stock);   // among the day's orders, ready to be withdrawn
    void OpenForm(int side);                        // as its buttons do
    void LeaveRowBeside(const PaperStock& ordered); // none is lit beside an order for another share

    bool OnInitDialog() override;
    void OnOK() override {} // Enter and Esc belong to the page around it
    void OnCancel() override {}
    DECLARE_MESSAGE_MAP()

private:
    enum Page { Holdings, Orders, Deals, Presets, Batches };
    struct Row
    {
        std::vector<std::string> cells;
        std::uintptr_t data = 0; // number of the order or batch; else made of the cells that tell it from other rows
        int coloredCell = 0;
        COLORREF color = 0xFFFFFFFF;
        bool isFed = true; // else the prices of a holding are dim
    };

    void OnSize(unsigned kind, int width, int height);
    void OnBuy() { OpenForm(0); }
    void OnSell() { OpenForm(1); }
    void OnWithdraw();
    void OnWithdrawAgain();
    void OnAccount();
    void OnChoice();
    void OnStrategy();
    void Keep(const PaperChoices& choices);
    void OnPage(NMHDR*, LRESULT*);
    void OnRowChosen(NMHDR* header, LRESULT*);
    void OnRowDoubleClicked(NMHDR*, LRESULT*);
    int GetOrderedRow(int side) const;
    void LeaveButton(bool isForRow);
    PaperStock GetStock(int row) const;
    static PaperPreset GetPreset(int row);
    void ShowColumns();
    void SelectRow(std::uintptr_t data);
    static std::vector<Row> WithKeys(std::vector<Row> rows, size_t keyCells);
    std::vector<Row> MakeRows() const;
    std::vector<Row> MakeHoldings() const;
    std::vector<Row> MakeOrders() const;
    std::vector<Row> MakeDeals() const;
    std::vector<Row> MakePresets() const;
    std::vector<Row> MakeBatches() const;
    bool ConfirmClosing(const PaperBatch& batch);
    std::string WithdrawRow(int row);

    CTabCtrl m_tabs;
    CListCtrl m_list;
    std::uintptr_t m_chosenRow = 0;
    int m_turnsAtChoice = 0;
};
