#pragma once

// What bonds and open funds earn.

#include "quotehost/Instruments.h"

struct BondFigures
{
    double accruedInterest; // on a face value of 100
    double yield;           // to maturity, per cent
};
BondFigures BondFiguresOf(const Instrument& bond, int date, double price);

// What an open fund has paid for each unit until a date: nothing, or one dividend.
constexpr int FundPayDate = 20251218;
double FundDividendOf(const Instrument& fund, int date);

// A money fund's income of a day for 10,000 units, at a yearly yield in per cent.
double DailyIncomeOf(double yield);
