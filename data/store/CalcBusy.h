#pragma once

// A screening, a test or a report computes and handles messages meanwhile: the main frame does not close, and no second
// computation begins.
inline bool g_bCalcBusy = false;
