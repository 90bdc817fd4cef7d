#pragma once

// The user's own orders and deals as the intraday chart marks them: their states, tips and places.

#include "data/records/Records.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Geometry.h"

#include <optional>
#include <string>
#include <vector>

// What the trade client knows about the user's trading in one instrument.
struct ZstTrades
{
    std::vector<TradeOrderRecord> orders;
    std::vector<TradeDealRecord> deals;
    std::vector<TradeCodeItem> presets; // orders that wait to be sent
    int position = 0;
    std::string account; // all but its end hidden
};

// An order that was placed by a click on a price. The axis is stretched until orders to buy are in sight.
struct ChartOrder
{
    int market;
    std::string code;
    int side;
    float price;
};
extern std::vector<ChartOrder> g_chartOrders;

bool CanTradeFromChart(const CodeRecord* code);
bool OffersGridTrade();

enum FillState { OverFilled, Unfilled, PartlyFilled, WhollyFilled };
FillState OrderFillState(const TradeOrderRecord& order);
bool IsOpenOrder(const TradeOrderRecord& order);
inline int SideOf(const TradeCodeItem& preset) { return preset.side == '0' ? BuyAction : SellAction; }

std::string DescribeOrder(const TradeOrderRecord& order, int decimals);
std::string DescribeDeal(const TradeDealRecord& deal, int decimals);
std::string DescribePreset(const TradeCodeItem& preset, int decimals);

// Places the square marks of orders so that none covers another. Corners lie on a grid of half a mark's size. Where one is taken,
// the mark with the higher price goes above the other.
class CZstMarkLayout
{
public:
    static constexpr int Size = 12;

    explicit CZstMarkLayout(const CRect& pane, bool isFlipped = false) : m_pane(pane), m_isFlipped(isFlipped) {}

    CRect Place(CPoint at, double price); // empty: it would leave the pane
    CRect PlaceAtEdge(int y, double price);

private:
    CRect Stack(int left, int y, double price);

    struct Placed
    {
        CPoint corner;
        double price;
    };
    CRect m_pane;
    bool m_isFlipped;
    std::vector<Placed> m_placed;
};
