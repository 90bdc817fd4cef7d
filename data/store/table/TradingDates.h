#pragma once

// On which days an instrument was traded.

#include "data/records/Records.h"

#include <vector>

std::vector<int> GetTradingDatesBefore(const CodeRecord* record, int date, int count); // the nearest first
