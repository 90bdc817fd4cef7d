#pragma once
// What the radar looks for in a quote.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/alarms/WarnSignal.h"

// Returns the weightiest event of this quote. The code record keeps the state of order book and price limit, so that the next quote can
// be compared with it.
WarnKind EvalRadar(CodeRecord& code, const QuoteRecord& quote, const RadarSettings& wanted);
