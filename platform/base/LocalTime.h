#pragma once

// A moment as the calendar and the clock of this machine show it.

#include "platform/base/Clock.h"

std::tm ToLocalTime(std::time_t moment);
SYSTEMTIME ToSystemTime(std::time_t moment);
SYSTEMTIME ToSystemTime(const std::tm& parts);

constexpr int ToDate(const SYSTEMTIME& time) { return time.wYear * 10000 + time.wMonth * 100 + time.wDay; } // yyyymmdd
constexpr int ToSecondOfDay(const SYSTEMTIME& time) { return (time.wHour * 60 + time.wMinute) * 60 + time.wSecond; }
