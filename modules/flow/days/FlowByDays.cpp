// A plug-in for pages: the order flow of today and of the last days with today, of all orders and of the large ones.

#include "modules/flow/table/FlowEntries.h"

static std::vector<FlowRow> MakeRows(const MarketFlow& flow)
{
    constexpr int largeSizes = 2;
    std::vector<FlowRow> rows;
    for (const auto& [name, sizes] : { std::pair<const char*, int>("全部", MarketFlow::SizeCount), { "大宗", largeSizes } }) {
        const MarketFlow::Amounts today = flow.today.SumOfLargest(sizes);
        rows.push_back({ text::Format("当日%s", name), today, flow.today.traded });
        for (const MarketFlow::Span& past : flow.past) {
            const MarketFlow::Amounts before = past.SumOfLargest(sizes);
            rows.push_back({ text::Format("%d日%s", past.days, name), { before.bought + today.bought, before.sold + today.sold },
                past.traded > 0 ? past.traded + flow.today.traded : 0 });
        }
    }
    return rows;
}

const FlowPlugIn g_plugIn { .name = "QzvTA_FZZQ", .title = "资金驱动力", .unitNumber = 1, .makeRows = MakeRows };
