#pragma once

// A screening, a test or a report computes and handles messages meanwhile: the main frame does not close, and no second
// computation begins. CLongWork alone sets it.
inline bool g_bCalcBusy = false;
