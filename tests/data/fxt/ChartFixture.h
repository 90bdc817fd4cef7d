#pragma once

// K-line charts with the made-up market on disk and the shipped formulas.

#include "data/store/table/DsMarkets.h"
#include "tests/data/fxt/ChartPage.h"

class KlineChart : public testing::Test
{
protected:
    KlineChart()
    {
        g_settings = {};
        g_charts = {};
        g_formulas = std::make_unique<CalcInterface>();
        g_formulas->Init("install\\", g_strUserPath, "");
    }
    ~KlineChart() override { g_formulas.reset(); }

    static void LoadExtendedMarkets()
    {
        g_state.hasExtendedMarkets = true;
        LoadDsTables();
    }

    CMadeMarket market;
};
