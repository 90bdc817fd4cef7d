/*
 * Makes the cells for the user's trading and for the holdings of a fund. TradeTables::Query
 * fetches accounts, positions, orders and deals once, and the cell methods only read these copies,
 * so figures stay as they were until the next Query. GetCell sums the records that a Scope lets
 * through, for one instrument in one account or in all, while GetOrderCell gathers the deals of a
 * single order. GetFundHoldingCell needs no Query and reads the global fund tables. Dashes stand
 * for what is not known, as opposed to a sum of 0.
 */
#include "data/grids/list/ListCells.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/PriceText.h"
#include "data/grids/GridColumns.h"
#include "data/store/NumberText.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

namespace
{

// Compared directly with the direction field of orders and deals, so the values must stay equal to
// those in the records.
enum Side { Buying = 0, Selling = 1 };

GridCell Plain(std::string text, double number = NoCellValue) { return { std::move(text), number, g_scheme[SchemeText] }; }
GridCell Unknown() { return { .text = "---", .color = g_scheme[SchemeAxisText], .isMissing = true }; }
GridCell Quantity(std::int64_t count) { return { std::to_string(count), static_cast<double>(count), g_scheme[SchemeGridVolume] }; }
GridCell Price(const GridRow& row, float price) { return IsGiven(price) ? Plain(FormatDecimals(price, row.decimals), price) : Unknown(); }
// A second of 0 means that there is no time, which GetOrderCell uses for orders without a fill.
GridCell Time(int second) { return second > 0 ? Plain(SecondsToHHMMSS(second), second) : Unknown(); }

// The records of one instrument, in one account or in all.
struct Scope
{
    template <typename Record>
    bool Holds(const Record& record) const
    {
        // Without an account the records of all accounts count.
        return HaveSameCode(record, *row.code) && (!account || text::Field(record.account) == text::Field(account->account));
    }

    // A reference, so a scope must not outlive the row it was made from.
    const GridRow& row;
    const TradeAccountRecord* account;
};

// With no positions at all the cell is unknown, but if others exist and none matches, the held
// quantity is a plain 0. The cost is an average weighted by quantity: 100 at 10 and 300 at 12 give
// 4600 / 400 = 11.5.
GridCell GetPositionCell(const std::vector<TradePositionRecord>& positions, const Scope& scope, int column)
{
    if (positions.empty())
        return Unknown();
    std::int64_t held = 0, available = 0;
    double paid = 0;
    for (const TradePositionRecord& position : positions) {
        if (!scope.Holds(position))
            continue;
        // The first matching position names the account, so a row for all accounts shows only one
        // of them.
        if (column == AccountColumn)
            return Plain(std::string(text::Field(position.account)), text::ToDouble(text::Field(position.account)));
        held += position.quantity;
        available += position.available;
        paid += double { position.cost } * position.quantity;
    }
    if (column == HeldColumn || column == AvailableColumn)
        return Quantity(column == HeldColumn ? held : available);
    // Also the end for columns that no case has answered, such as the balance without an account.
    // The test of held keeps the division below from a zero.
    if (column != CostColumn || held <= 0)
        return Unknown();
    const double cost = paid / static_cast<double>(held);
    return { FormatDecimals(cost, scope.row.decimals), cost, GetUpDownColor(cost, scope.row.CurrentPrice()) };
}

// What was dealt in the last minutes follows in brackets.
GridCell GetDealtCell(const std::vector<TradeOrderRecord>& deals, const Scope& scope, Side side)
{
    constexpr int recentSeconds = 300;
    SYSTEMTIME clock; // of the market, as the deals have it
    GetServerLocalTime(&clock);
    const int now = ToSecondOfDay(clock);
    std::int64_t all = 0, recent = 0;
    for (const TradeOrderRecord& deal : deals) {
        // Withdrawals are stored among the deals with a negative quantity and must not enter these
        // sums.
        if (!scope.Holds(deal) || deal.direction != side || deal.dealt <= 0)
            continue;
        all += deal.dealt;
        // The limit is included: at second 36000 of the day a deal of second 35700 is recent, one
        // of 35699 is not.
        recent += now - deal.time <= recentSeconds ? deal.dealt : 0;
    }
    GridCell cell = Quantity(all);
    // Deals of 500 with 200 of them recent read "500(200)". When the list of deals is empty the
    // bracket is left out.
    if (!deals.empty())
        cell.text += "(" + std::to_string(recent) + ")";
    return cell;
}

// Sums the quantities as ordered, whether or not they were filled or withdrawn since.
GridCell GetOrderedCell(const std::vector<TradeOrderDetail>& orders, const Scope& scope, Side side)
{
    std::int64_t ordered = 0;
    for (const TradeOrderDetail& detail : orders)
        ordered += scope.Holds(detail.order) && detail.order.direction == side ? detail.order.quantity : 0;
    return Quantity(ordered);
}

} // namespace

bool LacksWarrantTerms(const CodeRecord& code, int column)
{
    // Both ranges rest on the numbering of the grid's columns: one inserted between their ends
    // would count as a warrant term. Other columns give false for every market.
    const bool isTerm =
        (column >= WarrantTypeColumn && column <= ExpiryDateColumn) || (column >= IssuedSharesColumn && column <= CallPriceColumn);
    return isTerm && code.market != HongKongWarrantMarket;
}

void TradeTables::Query()
{
    QueryTradeAccounts(accounts);
    QueryTradePositions(false, positions);
    // The cache is read only after the order query has succeeded. On failure the deals are
    // emptied, so that none of an earlier query remain.
    deals = QueryTradeOrderDetails(false, nullptr, orders) ? TradeDealCache : std::vector<TradeOrderRecord>();
}

GridCell TradeTables::GetCell(const GridRow& row, int column, const TradeAccountRecord* account) const
{
    const Scope scope { row, account };
    // Answered from the account itself, so that an account without positions shows its number too.
    // Without an account the column falls through to GetPositionCell.
    if (account && column == AccountColumn)
        return Plain(std::string(text::Field(account->account)), text::ToDouble(text::Field(account->account)));
    if (account && column == BalanceColumn)
        return Plain(FloatToPriceStr(account->balance, 2), account->balance);
    switch (column) {
    case BoughtColumn:
    // The orders decide whether trading is known at all: if there are none the cell shows dashes,
    // otherwise a sum that may be 0.
    case SoldColumn: return orders.empty() ? Unknown() : GetDealtCell(deals, scope, column == BoughtColumn ? Buying : Selling);
    case BuyOrdersColumn:
    case SellOrdersColumn: return orders.empty() ? Unknown() : GetOrderedCell(orders, scope, column == BuyOrdersColumn ? Buying : Selling);
    default: return GetPositionCell(positions, scope, column);
    }
}

GridCell TradeTables::GetOrderCell(const GridRow& row, int column, const TradeOrderDetail& detail) const
{
    // The order's own sum sets what was withdrawn against what was dealt; the deals keep them apart.
    const TradeOrderRecord& order = detail.order;
    // The sign of a deal tells its kind: 600 and -400 give 600 filled and 400 withdrawn. The value
    // is widened to 64 bits before std::abs, so the sign can be dropped without overflow.
    std::int64_t filled = 0, withdrawn = 0;
    for (const TradeOrderRecord& deal : deals) {
        if (MatchTradeRecords(order, deal))
            (deal.dealt < 0 ? withdrawn : filled) += std::abs(std::int64_t { deal.dealt });
    }
    // Grey is for an order withdrawn in full; one withdrawn in part keeps the colour of its side.
    const bool isWithdrawn = withdrawn >= order.quantity;
    const COLORREF ofSide = g_scheme[isWithdrawn ? SchemeAxisText : order.direction == Buying ? SchemeRise : SchemeFall];
    switch (column) {
    case NameColumn: {
        GridCell name = GetCellValue(row, column);
        // The name changes colour once the order is wholly filled or wholly withdrawn. Until then,
        // and also when it was partly both, it keeps its usual colour.
        if (isWithdrawn || filled >= order.quantity)
            name.color = ofSide;
        return name;
    }
    case AccountColumn: return Plain(std::string(text::Field(order.account)), text::ToDouble(text::Field(order.account)));
    case SideColumn: return { order.direction == Buying ? "买入" : "卖出", static_cast<double>(order.direction), ofSide };
    case FilledColumn: return Quantity(filled);
    case WithdrawnColumn: return Quantity(withdrawn);
    case OrderedColumn: return Quantity(order.quantity);
    case OrderPriceColumn: return Price(row, order.price);
    case FillPriceColumn: return Price(row, order.dealPrice);
    case FillTimeColumn: return Time(filled ? order.time : 0);
    case OrderTimeColumn: return Time(detail.orderTime);
    default: return GetCellValue(row, column);
    }
}

GridCell GetFundHoldingCell(const CodeRecord& fund, const GridRow& row, int column)
{
    // A fund's record holds the numbers of its entries in the fund tables, from 1.
    const auto holdings = static_cast<size_t>(fund.industry - 1), info = static_cast<size_t>(fund.region - 1);
    // An entry number of 0 has become a huge index by the subtraction, so this one comparison
    // turns it away along with those past the end.
    if (holdings >= g_funds.extendedHoldings.size())
        return {};
    const FundHoldRecord& record = g_funds.extendedHoldings[holdings];
    // The size of the fund is needed for the percentage alone; shares and value are shown without
    // it.
    const double assets = info < g_funds.info.size() ? g_funds.info[info].size : 0;
    for (const FundHolding& holding : std::span(record.holdings, static_cast<size_t>(record.count))) {
        if (text::Field(holding.code) != text::Field(row.code->code))
            continue;
        switch (column) {
        case FundSharesColumn: return { FormatMoney(holding.shares), holding.shares, g_scheme[SchemeGridVolume] };
        case FundSharesBeforeColumn: return { FormatMoney(holding.previousShares), holding.previousShares, g_scheme[SchemeGridVolume] };
        case FundValueColumn: return Plain(FormatAmount(holding.value), holding.value);
        // The holding as a percentage of the fund: a value of 5 in assets of 200 gives 2.5. The
        // test comes before the division.
        default: return IsGiven(assets) ? Plain(FormatDecimals(holding.value * 100 / assets, 2), holding.value * 100 / assets) : GridCell();
        }
    }
    // An instrument that the fund does not hold gets an empty cell, not dashes.
    return {};
}
