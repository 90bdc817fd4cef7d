#pragma once

// The finance record of Hong Kong shares and of warrants: some of its columns hold other figures than their names say.

#include "data/records/ExtendedMarkets.h"
#include "data/records/Records.h"
#include "modules/api/CodeKind.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

inline bool IsHongKongShare(const CodeRecord& code) { return code.market == HongKongMainBoard || code.market == HongKongGrowthBoard; }
inline bool IsWarrant(const CodeRecord& code)
{
    return code.market == HongKongWarrantMarket || IsWarrantKind(GetCodeKind(code.market, text::Field(code.code)));
}

// Whether the record tells this figure of a company, and no dividend or term of a warrant in its place.
inline bool IsCompanyFigure(const CodeRecord& code, float FinanceFigures::*figure)
{
    return !IsWarrant(code) && !(figure == &FinanceFigures::undistributedProfit && IsHongKongShare(code));
}

struct HongKongFigures
{
    float issuedShares = 0;                          // in units of 10,000; how many of them float isn't told
    float earnings = 0, dividend = 0, netAssets = 0; // of one share
};

inline HongKongFigures GetHongKongFigures(const CodeRecord& code)
{
    const FinanceFigures& of = code.finance;
    return { of.hShares, of.staffShares, of.undistributedProfit, of.adjustedNetAssetsPerShare };
}

// Of those listed in Shenzhen and Shanghai, strike and ratio alone are told.
struct WarrantTerms
{
    float strike = 0;
    float ratio = 0;                       // shares for one warrant
    int lastTradingDay = 0, expiryDay = 0; // yyyymmdd; 0: not told
    float callPrice = 0;
    float issued = 0;

    double SharesPerWarrant() const { return IsGiven(ratio) ? double { ratio } : 1; }
};

inline WarrantTerms GetWarrantTerms(const CodeRecord& code)
{
    // Days lie in the record without their century.
    const auto day = [](float shortDate) {
        constexpr int century = 20000000, daysOfCentury = 1000000;
        return shortDate >= 1 && shortDate < daysOfCentury ? static_cast<int>(shortDate) + century : 0;
    };
    const FinanceFigures& of = code.finance;
    return { .strike = of.adjustedNetAssetsPerShare,
        .ratio = of.intangibleAssets,
        .lastTradingDay = day(of.currentLiabilities),
        .expiryDay = day(of.longTermLiabilities),
        .callPrice = of.undistributedProfit,
        .issued = of.hShares };
}
