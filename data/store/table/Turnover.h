#pragma once

#include "data/records/ExtendedMarkets.h"
#include "data/records/Records.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/FinanceMeanings.h"
#include "platform/base/SinglePrecision.h"

#include <span>
#include <vector>

// The shares that float, in units of 10,000. Of a Hong Kong share the host tells the issued shares alone.
inline double GetFloatShares(const CodeRecord& code)
{
    const bool hasIssuedAlone = code.kind == HongKongClass && code.floatShares <= 1;
    return WithoutNoise(hasIssuedAlone ? GetHongKongFigures(code).issuedShares : float { code.floatShares });
}

// The part of them that so many lots are, in per cent. Bars count otherwise: GetTurnoverRate is for them.
inline double GetTurnoverOfLots(const CodeRecord& code, double lots)
{
    constexpr double sharesPerUnit = 10000, percent = 100;
    return lots * double { code.lotSize } / (GetFloatShares(code) * (sharesPerUnit / percent));
}

// Of bars as they were traded, in per cent: each day counts the shares that floated then.
double SumTurnover(const CodeRecord& code, std::span<const DayRecord> days);
// The same of a single bar of any period. Where not all of its days are known, each counts as if it had the same turnover.
double GetTurnoverOfBar(const CodeRecord& code, std::span<const DayRecord> bars, size_t number, int period);

// The shares at the bars' dates, counted as their volumes are: where the user has volumes adjusted, too, ten old shares are the twenty that
// they have become. So one by the other is the turnover. The bars were adjusted by this AdjustType.
std::vector<ShareCapital> GetShareCapitalOfBars(const CodeRecord* record, std::span<const int> dates, int adjustMode);
