#pragma once

// The purchases and sales that the user writes down himself, one line of a file each, and what they come to.

#include "modules/api/MarketReader.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

struct InvestmentRecord
{
    int date = 0;
    int market = 0;
    std::string code;
    int quantity = 0; // shares; negative: sold
    double price = 0;
    double fee = 0;
};

std::vector<InvestmentRecord> ReadInvestmentRecords(const std::string& file); // of a file with other lines a copy is kept
bool WriteInvestmentRecords(const std::string& file, const std::vector<InvestmentRecord>& records);

struct InvestmentPosition
{
    int market = 0;
    std::string code;
    long long quantity = 0;
    double cost = 0;     // of what is held, with its fees and less the dividends
    double realized = 0; // by sales, against the average cost
    bool hasDividends = false;
};

// Of records in the order of their dates, with what the holdings have brought up to this day. None where more is sold than was held then.
using DividendsOf = std::function<std::vector<MarketDividend>(int market, const std::string& code)>;
std::optional<std::vector<InvestmentPosition>> SumInvestments(
    const std::vector<InvestmentRecord>& records, const DividendsOf& dividendsOf, int today);
