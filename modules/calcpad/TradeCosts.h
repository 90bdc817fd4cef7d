#pragma once

// What a purchase and a sale of shares cost and bring.

struct TradeRates
{
    double commission = 0.25; // per mille of the amount, both ways
    double leastCommission = 5;
    double stampTax = 0.5; // per mille, when selling
};

struct TradeOutcome
{
    double buyFee = 0;
    double sellFee = 0;
    double profit = 0;
    double percent = 0;   // of what was paid
    double breakEven = 0; // the lowest price whose sale loses nothing
};

// Nothing where a price or the quantity isn't positive. Prices move by priceStep.
TradeOutcome CalcTrade(double buyPrice, double sellPrice, double quantity, const TradeRates& rates, double priceStep = 0.01);

// Per share, after buying more; fees are left out.
double CalcAverageCost(double price, double quantity, double morePrice, double moreQuantity);
