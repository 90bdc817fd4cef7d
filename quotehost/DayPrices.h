#pragma once

// The way that a price takes through one day.

#include "quotehost/DayPath.h"

// The closing price of each minute with trade, by the minutes' volumes: from the bar's open to its close, touching its
// high and its low, and near its average price. Minutes without trade keep the price before them.
std::vector<int> DrawDayPrices(const CMarket& market, const Instrument& instrument, const DayBar& bar, std::span<const MinuteBar> minutes);
