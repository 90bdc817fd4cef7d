#pragma once

// What bonds and open funds earn.

#include "quotehost/Instruments.h"

struct BondFigures
{
    double accruedInterest; // on a face value of 100
    double yield;           // to maturity, per cent
};
BondFigures BondFiguresOf(const Instrument& bond, int date, double price);

// The one dividend in an open fund's past, for each unit; 0 for funds that never paid.
double FundDividendOf(const Instrument& fund);

// A money fund's income of a day for 10,000 units, at a yearly yield in per cent.
double DailyIncomeOf(double yield);
