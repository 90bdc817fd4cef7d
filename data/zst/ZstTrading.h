#pragma once

// The user's trading on an intraday chart: marks of orders, deals and presets, the commands about them, and orders at a price that
// he picks with the mouse or the keys. Whoever calls any of it paints the chart anew.

#include "data/zst/ZstHotAreas.h"
#include "data/zst/ZstLayout.h"
#include "data/zst/ZstTrades.h"
#include "platform/ui/DC.h"

#include <memory>

constexpr size_t ZstMostOrders = 3000; // that the trade client lists

class CZstTrading
{
public:
    CZstTrading(const CUnit& unit, const CZstMinutes& minutes, const CZstLayout& layout);

    bool IsTradeChart() const; // else there are deals at most
    void Forget();             // another instrument comes
    void Load();               // places of earlier marks hold no longer
    void TakeNotice(WPARAM what, LPARAM value);
    const ZstTrades& GetTrades() const { return m_trades; }

    // Marks and commands
    void Draw(CDC* dc, CZstHotAreas& areas);
    bool SelectMark(int order, int preset); // -1: none. True: another one is chosen now
    void AddMenuItems(CMenu& menu) const;
    void Run(int command);
    void PlaceSpreadOrder() const;

    // Orders at a picked price
    bool IsPickingPrice() const;
    float GetPickPrice() const { return m_pickPrice; }
    void FollowPrice(); // a pick begins at the current one
    void SetPickPrice(double price);
    bool OnPickKey(int key);
    void PlaceGridOrder();
    void LeavePicking(); // another chart has ended it

private:
    void EndPicking();
    CZstMarkLayout MakeMarkLayout() const;
    int FindDay(int date) const;                                                                     // -1: the chart doesn't show it
    int TimeToX(int minuteOfDay, int day) const { return m_layout.MinuteToX(minuteOfDay + 1, day); } // minutes stand where they end
    void LayoutDealMarks(CDC* dc, CZstHotAreas& areas);
    void LayoutOrderMarks(CDC* dc, CZstHotAreas& areas);
    void LayoutPresetMarks(CDC* dc, CZstHotAreas& areas);
    CMenu MakeMarkMenu(int order, int preset);
    void EditPresetOrders() const;
    void OrderFromChart(int side, float price, int quantity, TradeSource source) const;
    int Cancel(const TradeOrderRecord& order); // 0: it wasn't withdrawn
    void CancelAndOrderAgain(const TradeOrderRecord& order);

    const CUnit& m_unit;
    const CZstMinutes& m_minutes;
    const CZstLayout& m_layout;
    ZstTrades m_trades;
    int m_orderSel = -1, m_presetSel = -1;
    std::optional<TradeOrderRecord> m_orderCopied;
    float m_pickPrice = 0;
    TradeGridRequest m_reorder;
    std::shared_ptr<bool> m_life = std::make_shared<bool>(); // who opens a dialog sees by it whether the chart is still there
};
