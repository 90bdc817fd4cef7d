#pragma once

// What the chart tells in words about one bar: in the second title line, the tip at the cursor and the cursor's window.

#include <string>

struct BarTextRecord
{
    bool isInterval = false; // begins and ends instead of one bar
    std::string code;
    std::string name;
    std::string date;  // and time
    std::string value; // at the cursor
    std::string open;
    std::string openChange; // against the previous close, in percent
    std::string high;
    std::string low;
    std::string close;
    std::string volume;
    std::string amount;
    std::string openInterest;
    std::string change; // close against the previous close
    std::string changePercent;
    std::string range; // high against low
    std::string rangePercent;
    std::string previousClose;
    std::string turnover;         // futures: the settlement price
    std::string floatShares;      // in units of 10,000
    bool isOrderedVolume = false; // open interest is called 订货量
    int changeSign = 0;
};
