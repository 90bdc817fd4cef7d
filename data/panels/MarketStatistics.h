#pragma once

// What all shares of a market are worth together.

struct MarketStatistics
{
    double totalShares = 0; // without H shares, in units of 10,000
    double floatShares = 0;
    double totalValue = 0;
    double floatValue = 0;
    double priceEarnings = 0; // of the A shares; the averages are 0 where nothing is known
    double priceBook = 0;
    double returnOnEquity = 0;
};

enum MarketSelector { StatisticsOfShenzhen = 0, StatisticsOfShanghai = 1, StatisticsOfBoth = 2 };
MarketStatistics CalcMarketStatistics(int selector);
