#include "modules/calcpad/TradeCosts.h"

#include <algorithm>
#include <cmath>

namespace
{

double Commission(double amount, const TradeRates& rates) { return std::max(amount * rates.commission / 1000, rates.leastCommission); }
double SellFee(double amount, const TradeRates& rates) { return Commission(amount, rates) + amount * rates.stampTax / 1000; }

} // namespace

TradeOutcome CalcTrade(double buyPrice, double sellPrice, double quantity, const TradeRates& rates)
{
    TradeOutcome outcome;
    if (!(buyPrice > 0) || !(quantity > 0))
        return outcome;
    const double bought = buyPrice * quantity;
    outcome.buyFee = Commission(bought, rates);
    const double paid = bought + outcome.buyFee;

    // The commission grows with the amount, or is the least one.
    const double byRate = paid / (1 - (rates.commission + rates.stampTax) / 1000);
    const double byLeast = (paid + rates.leastCommission) / (1 - rates.stampTax / 1000);
    constexpr double rounding = 1e-7;
    outcome.breakEven = std::ceil(std::max(byRate, byLeast) / quantity * 100 - rounding) / 100;

    if (!(sellPrice > 0))
        return outcome;
    const double sold = sellPrice * quantity;
    outcome.sellFee = SellFee(sold, rates);
    outcome.profit = sold - outcome.sellFee - paid;
    outcome.percent = outcome.profit / paid * 100;
    return outcome;
}

double CalcAverageCost(double price, double quantity, double morePrice, double moreQuantity)
{
    const double held = std::max(quantity, 0.0), more = std::max(moreQuantity, 0.0);
    return held + more > 0 ? (price * held + morePrice * more) / (held + more) : 0;
}
