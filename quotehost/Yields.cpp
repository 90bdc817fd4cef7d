/*
 * Makes up the earnings of bonds and open funds from draws seeded by the instrument. A bond's
 * accrued interest and yield share one generator, so the order of its draws is part of the result.
 */
#include "quotehost/Yields.h"

#include "quotehost/Chance.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double DaysInYear = 365;

} // namespace

BondFigures BondFiguresOf(const Instrument& bond, int date, double price)
{
    constexpr double FaceValue = 100, DaysInMonth = DaysInYear / 12;
    CChance chance(CChance::Mix(bond.seed, "coupon"));
    const double coupon = bond.kind == InstrumentKind::Convertible ? chance.Between(0.5, 1.8) : chance.Between(2.8, 4.6);
    const double dayOfYear = (date / 100 % 100 - 1) * DaysInMonth + date % 100;
    const double sincePayment = std::fmod(dayOfYear / DaysInYear + chance.Unit(), 1.0);
    const double yearsLeft = 8 + chance.Below(12) - sincePayment;
    // The yearly gain towards face value joins the coupon, over the average of price and face
    // value: coupon 3, price 110 and 10 years left give 2 / 105, or 1.9 per cent.
    const double yield = (coupon + (FaceValue - price) / yearsLeft) / ((FaceValue + price) / 2) * 100;
    return { std::round(coupon * sincePayment * 1000) / 1000, std::max(yield, 0.0) };
}

double FundDividendOf(const Instrument& fund, int date)
{
    CChance chance(CChance::Mix(fund.seed, "fund dividend"));
    return fund.kind == InstrumentKind::OpenFund && date >= FundPayDate && chance.Hits(0.4) ? 0.01 * (1 + chance.Below(12)) : 0;
}

double DailyIncomeOf(double yield)
{
    constexpr double Units = 10000;
    return yield / 100 * Units / DaysInYear;
}
