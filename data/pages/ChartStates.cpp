#include "data/pages/ChartStates.h"

ChartStates g_charts;
KlineCursor KlineCursorShare;
ArbitrageChoice g_arbitrage;
