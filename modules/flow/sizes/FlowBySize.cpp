// A plug-in for pages: today's order flow by the size of the orders.

#include "modules/flow/table/FlowEntries.h"

static std::vector<FlowRow> MakeRows(const MarketFlow& flow)
{
    constexpr const char* sizes[MarketFlow::SizeCount] = { "超大单", "大单", "中单", "小单" };
    std::vector<FlowRow> rows;
    for (int size = 0; size < MarketFlow::SizeCount; ++size)
        rows.push_back({ sizes[size], flow.today.bySize[size], flow.today.traded });
    rows.push_back({ "合计", flow.today.SumOfLargest(MarketFlow::SizeCount), flow.today.traded });
    return rows;
}

const FlowPlugIn g_plugIn { .name = "QzvTA_ZJLX", .title = "资金流向分布", .unitNumber = 0, .makeRows = MakeRows };
