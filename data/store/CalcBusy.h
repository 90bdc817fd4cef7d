#pragma once

#include <atomic>

// A screening, a test or a report computes and handles messages meanwhile: the main frame does not close, and no second
// computation begins. CLongWork alone sets it.
inline bool g_bCalcBusy = false;

// Day bars were written since smart screening last ran, so its cache is of no use.
inline std::atomic<bool> g_bSelectCacheStale = false;
