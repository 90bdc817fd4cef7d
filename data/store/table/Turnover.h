#pragma once

#include "data/records/ExtendedMarkets.h"
#include "data/records/Records.h"
#include "data/store/table/FinanceMeanings.h"
#include "platform/base/SinglePrecision.h"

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
