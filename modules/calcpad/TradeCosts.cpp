/*
 * Works out the fees, profit and break-even price of one purchase and sale. CalcTrade settles the
 * buying first, since what was paid is the base of the break-even price, the profit and the
 * percentage; the sale is added only where a selling price is given. CalcAverageCost stands apart
 * from it.
 */
#include "modules/calcpad/TradeCosts.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double rounding = 1e-7;

// Half a cent goes up, and the small extra catches halves that binary fractions leave a hair
// short: 1.005 gives 1.01.
double Cents(double money) { return std::floor(money * 100 + 0.5 + rounding) / 100; }

// Each fee is charged in whole cents.
double Commission(double amount, const TradeRates& rates)
{
    return Cents(std::max(amount * rates.commission / 1000, rates.leastCommission));
}
double SellFee(double amount, const TradeRates& rates) { return Commission(amount, rates) + Cents(amount * rates.stampTax / 1000); }

} // namespace

TradeOutcome CalcTrade(double buyPrice, double sellPrice, double quantity, const TradeRates& rates, double priceStep)
{
    TradeOutcome outcome;
    if (!(buyPrice > 0) || !(quantity > 0))
        return outcome;
    const double bought = buyPrice * quantity;
    outcome.buyFee = Commission(bought, rates);
    const double paid = bought + outcome.buyFee;

    // The commission grows with the amount, or is the least one.
    const double byRate = paid / (1 - (rates.commission + rates.stampTax) / 1000);
    // The sale has to cover both cases, so the larger amount counts. At the default rates, 1000
    // shares at 10 cost 10005 with the fee; byLeast is about 10015.01, or 1001.5 steps of 0.01,
    // which makes 10.02.
    const double byLeast = (paid + rates.leastCommission) / (1 - rates.stampTax / 1000);
    const double steps = std::ceil(std::max(byRate, byLeast) / quantity / priceStep - rounding);
    const double sale = steps * priceStep * quantity;
    const bool losesCents = sale - SellFee(sale, rates) < paid - rounding; // to the rounding of the fees
    outcome.breakEven = (steps + losesCents) * priceStep;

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
    // A negative quantity counts as none. 100 at 10 and 300 at 12 give 11.5.
    const double held = std::max(quantity, 0.0), more = std::max(moreQuantity, 0.0);
    return held + more > 0 ? (price * held + morePrice * more) / (held + more) : 0;
}
