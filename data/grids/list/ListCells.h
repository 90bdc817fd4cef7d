#pragma once

// The cells that only the small list has: of the user's own trading, and of what a fund holds.

#include "data/bridge/TradeQueries.h"
#include "data/grids/GridRow.h"
#include "data/records/ExtendedMarkets.h"

enum ListColumn {
    AccountColumn = 145,
    BalanceColumn,
    HeldColumn,
    AvailableColumn,
    BoughtColumn,
    SoldColumn,
    BuyOrdersColumn,
    SellOrdersColumn,
    CostColumn,
    SideColumn,
    FilledColumn,
    FillPriceColumn,
    FillTimeColumn,
    OrderedColumn,
    OrderPriceColumn,
    WithdrawnColumn,
    OrderTimeColumn,

    FundSharesColumn = 184,
    FundValueColumn,
    FundPartColumn,
    FundSharesBeforeColumn,
};
constexpr bool IsTradeColumn(int column) { return column >= AccountColumn && column <= OrderTimeColumn; }
constexpr bool IsFundHoldingColumn(int column) { return column >= FundSharesColumn && column <= FundSharesBeforeColumn; }

// The record of a warrant keeps its terms in fields that hold the balance sheet of a share. True if this is no warrant, so that the
// column must stay empty.
bool LacksWarrantTerms(const CodeRecord& code, int column);

// What the trade client knew when it was last asked.
struct TradeTables
{
    void Query();

    // A row stands for an instrument, for an instrument in one account, or for one order.
    GridCell GetCell(const GridRow& row, int column, const TradeAccountRecord* account = nullptr) const;
    GridCell GetOrderCell(const GridRow& row, int column, const TradeOrderDetail& order) const; // also of the name

    std::vector<TradeAccountRecord> accounts;
    std::vector<TradePositionRecord> positions;
    std::vector<TradeOrderDetail> orders;
    std::vector<TradeOrderRecord> deals; // withdrawals among them
};

GridCell GetFundHoldingCell(const CodeRecord& fund, const GridRow& row, int column);
