#pragma once
// What the radar looks for in a quote.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/alarms/WarnSignal.h"

// The weightiest kind that holds. The record remembers how its book and its limit stood.
WarnKind EvalRadar(CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted);
