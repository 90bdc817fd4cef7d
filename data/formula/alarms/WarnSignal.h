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
    // Alarms whose condition holds no longer, so that they may come again
    WarnPastUpBreak,
    WarnPastDownBreak,
    WarnPastTurnover,
    WarnPastPremium,
    WarnPastAboveAverage,
    WarnPastBelowAverage,
    WarnKindCount,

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
    float limit = 0; // what the user had set: an alarm that he has moved is another alarm
    int day = 0;     // of an alarm by formula, which is told once a day

    static RadarSignalRecord Now(const CodeRecord& code, const QuoteRecord& quote, int kind);
    bool IsSame(const RadarSignalRecord& other) const; // also if one of them has meanwhile become an alarm of the past
    bool IsPast() const { return kind >= WarnPastUpBreak && kind < WarnKindCount; }
    bool Buys() const { return action == ActionBuyAbove || action == ActionBuyBelow; }
    bool Sells() const { return action == ActionSellAbove || action == ActionSellBelow; }
    std::string GetTimeText() const;
};

std::string GetWarnKindName(int kind); // of a formula, too
WarnColorClass GetWarnKindColorClass(int kind, int side);

int GetTradeSide(const QuoteRecord& quote);
bool HasPrices(const QuoteRecord& quote);
float GetEarlierPrice(const CodeRecord& code, const QuoteRecord& quote); // some minutes ago
