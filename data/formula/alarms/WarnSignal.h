/*
 * Holds what a radar or alarm finding consists of and declares the helpers around it. A
 * RadarSignalRecord joins the moment, price, volume and trade side with a kind and an action, and
 * starts out as nothing noticed, by the radar, side unknown. The helpers turn a kind into a name
 * or colour class, and read the trade side and an earlier price from a quote.
 */
#pragma once
// What the radar or an alarm has noticed.

#include "data/records/Records.h"
#include "platform/base/Clock.h"

#include <string>

enum WarnKind : int {
    WarnNothing = -1,
    WarnBigBids,
    WarnBigAsks,
    WarnVolumeRatio,
    WarnRiseBand,
    WarnFallBand,
    WarnBigVolume,
    WarnHugeAmount,
    WarnJumpUp,
    WarnJumpDown,
    WarnLongRise,
    WarnLongFall,
    WarnNewHigh,
    WarnNewLow,
    WarnUpBreak,
    WarnDownBreak,
    WarnTurnover,
    WarnPremium,
    WarnLimitUp,
    WarnLimitDown,
    WarnLimitUpOpened,
    WarnLimitDownOpened,
    WarnLimitUpToDown,
    WarnLimitDownToUp,
    WarnVolumeSeries,
    WarnAboveAverage,
    WarnBelowAverage,
    // Stands at 26 here. New kinds go above it, and the count must stay below WarnFirstFormula.
    WarnKindCount,

    // Kind 103 is therefore formula 3.
    WarnFirstFormula = 100, // plus the formula's number
};

enum WarnSide { WarnSideBought, WarnSideSold, WarnSideUnknown };
enum WarnColorClass { WarnRising, WarnFalling, WarnNeutral };
enum WarnAction { ActionOfRadar, ActionNone, ActionBuyAbove, ActionSellAbove, ActionBuyBelow, ActionSellBelow };

struct RadarSignalRecord
{
    SYSTEMTIME time {};
    int index = -1;
    float price = 0;
    int volume = 0; // of the last trade
    int side = WarnSideUnknown;
    int kind = WarnNothing;
    int action = ActionOfRadar;
    std::string name; // of the kind, as it was told

    static RadarSignalRecord Now(const CodeRecord& code, const QuoteRecord& quote, int kind);
    bool IsSame(const RadarSignalRecord& other) const;
    // ActionOfRadar and ActionNone neither buy nor sell.
    bool Buys() const { return action == ActionBuyAbove || action == ActionBuyBelow; }
    bool Sells() const { return action == ActionSellAbove || action == ActionSellBelow; }
    std::string GetTimeText() const;
};

std::string GetWarnKindName(int kind); // also of a formula that there is
WarnColorClass GetWarnKindColorClass(int kind, int side);

int GetTradeSide(const QuoteRecord& quote);
bool HasPrices(const QuoteRecord& quote);
float GetEarlierPrice(const CodeRecord& code, const QuoteRecord& quote); // some minutes ago
