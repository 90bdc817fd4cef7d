#pragma once

#include "data/records/Records.h"
#include "platform/base/SinglePrecision.h"

// The part of a share's floating capital that so many lots are, in per cent. Bars count otherwise: GetTurnoverRate is for them.
inline double GetTurnoverOfLots(const CodeRecord& code, double lots)
{
    constexpr double sharesPerUnit = 10000, percent = 100;
    return lots * double { code.lotSize } / (WithoutNoise(code.floatShares) * (sharesPerUnit / percent));
}
