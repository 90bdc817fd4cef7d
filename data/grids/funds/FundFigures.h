#pragma once

// What the funds' latest reports say, from the side of a fund and from that of the shares that they hold.

#include "data/records/ReferenceRecords.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

constexpr double Wan = 10000;

const FundBaseRecord* FindFundBase(std::string_view fund);
std::span<const FundHolding> FindFundHoldings(std::string_view fund);

// The holding that has brought the fund most today. Without a code the fund has none.
struct TopHolding
{
    std::string code;
    double gain = 0;
};
TopHolding FindTopHolding(std::string_view fund);

// A fund with an instrument among its largest holdings. Percents that can't be computed are NoCellValue.
struct FundHolderEntry
{
    std::string name;
    double shares;
    double percentOfCapital;
    double percentOfAssets;
    double previousShares;
};
std::vector<FundHolderEntry> ListFundHolders(std::string_view instrument); // the largest first

// An instrument in all funds together.
struct HeavyHoldingRecord
{
    std::string code;
    std::string name;
    int funds = 0;
    double shares = 0;
    double percentOfCapital = 0;
    double value = 0;
    double change = 0; // of the shares, since the report before
};
std::vector<HeavyHoldingRecord> ListHeavyHoldings();
