#pragma once

// What is known of Hong Kong companies, of funds and of the companies behind an index. The reference files and the texts about an
// instrument tell the same.

#include "data/records/ReferenceRecords.h"
#include "quotehost/TradingDay.h"

struct HongKongFigures
{
    int reportDate;
    double shares;    // in units of 10,000
    double earnings;  // for each share, in Hong Kong dollars
    double netAssets; // the same
    double margin;    // of what it earns on what it sells
    double equity;    // the part of its assets that it owns

    double Revenue() const { return shares * earnings / margin; }
    double TotalAssets() const { return shares * netAssets / equity; }
};
HongKongFigures HongKongFiguresOf(const CTradingDay& day, const CInstrumentDay& company);

FundInfoRecord FundInfoOf(const CInstrumentDay& fund);
std::string FundManagerOf(const CInstrumentDay& fund);                             // the company that runs it
FundHoldRecord FundHoldingsOf(const CTradingDay& day, const CInstrumentDay& fund); // its ten largest

double IndexEarningsRatio(const CTradingDay& day, const Instrument& index); // of its companies at yesterday's close; 0 without one
