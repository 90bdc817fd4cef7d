#pragma once

// What companies report, made up so that price, capital and profit fit each other. The same figures stand in the finance
// table of the install folder and in the host's base-data replies.

#include "data/records/Records.h"
#include "data/records/ReferenceRecords.h"
#include "quotehost/Market.h"

// Money in thousands, shares in units of 10,000: the units of the finance table.
struct CompanyFigures
{
    float floatShares = 0;
    int region = 0; // from 1
    int industry = 0;
    int financeDate = 0;
    int listingDate = 0;
    float figures[FinanceFigureCount] = {}; // in the order of the table's columns
    float reportMonths = 12;
};
enum FigurePlace : int {
    TotalShares,
    StateShares,
    PriorProfit,
    PriorRevenue,
    BShares,
    HShares,
    EarningsPerShare,
    TotalAssets,
    CurrentAssets,
    FixedAssets,
    IntangibleAssets,
    Shareholders,
    CurrentLiabilities,
    LongLiabilities,
    CapitalReserve,
    NetAssets,
    Revenue,
    Costs,
    Receivables,
    OperatingProfit,
    InvestmentIncome,
    CashFlow,
    TotalCashFlow,
    Inventory,
    ProfitBeforeTax,
    ProfitAfterTax,
    NetProfit,
    RetainedProfit,
    NetAssetsPerShare,
};
static_assert(NetAssetsPerShare + 1 == FinanceFigureCount);

CompanyFigures FinanceOf(const CMarket& market, const Instrument& instrument, const DayBar& bar);

// Changes when there is something new to fetch; 0 for instruments without such data.
std::int16_t FinanceVersion(const CMarket& market, const Instrument& instrument, int day, int capitalChanges);

// Of the money that it trades in: Shanghai's B shares in US dollars, Shenzhen's in Hong Kong dollars.
float YuanPerUnit(const Instrument& instrument);

std::vector<GbbqRecord> CapitalRecords(const CMarket& market, const Instrument& instrument, const History& history);

// The last quarter whose report is out: 1 to 4, and its year.
struct Report
{
    int year;
    int quarter;

    int EndDate() const;
};
Report LastReport(int date);

CompanyFigures FinanceOf(const Instrument& instrument, const DayBar& bar, Report report); // with the shares of that bar
