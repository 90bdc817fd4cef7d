#pragma once

// The investment records: what is held and what it has brought, the records themselves, and a row to add one.

#include "modules/api/ModuleCallbacks.h"
#include "modules/portfoliobook/InvestmentRecords.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CRecordsDlg : public CDialog
{
public:
    static constexpr int IDD = 62072;
    enum Control {
        PositionList = 101,
        RecordList,
        DateField,
        CodeEdit,
        PriceEdit,
        QuantityEdit,
        FeeEdit,
        BuyButton,
        SellButton,
        DeleteButton,
        SumLabel
    };

    CRecordsDlg(
        CWnd* owner, std::string file, InstrumentPriceCallback prices, ModuleDataCallback data, int market, std::string code, int today);

    bool OnInitDialog() override;
    void OnOK() override {} // Enter knows no side
    DECLARE_MESSAGE_MAP()

private:
    struct Instrument
    {
        std::string name;      // empty: the terminal doesn't know it
        double price = 0;      // 0: not known
        bool isTraded = false; // today; else it is the last close
    };
    CDateTimeCtrl& DatePicker();
    Instrument Ask(int market, std::string code) const;
    int FindMarket(const std::string& code) const; // -1: none
    std::optional<std::vector<InvestmentPosition>> Sum(const std::vector<InvestmentRecord>& records) const;
    void Add(bool isSale);
    bool Take(std::vector<InvestmentRecord> records);
    void Refuse(std::string_view why, int control);
    void ShowPositions();
    void ShowRecords();
    void OnTimer(std::uintptr_t);
    void OnBuy() { Add(false); }
    void OnSell() { Add(true); }
    void OnDelete();
    void OnCodeTyped();
    void OfferPrice(int looksToCome);
    void OnPriceTyped() { m_looksToCome = 0; }

    const std::string m_file;
    const InstrumentPriceCallback m_prices;
    CMarketReader m_terminal;
    const int m_market;
    const std::string m_code;
    const int m_today; // of the market
    std::vector<InvestmentRecord> m_records;
    int m_looksToCome = 0; // that renew the offered price; then it stands, as a typed one does
    CListCtrl m_positions, m_list;
};
