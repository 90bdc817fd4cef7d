// What the units of the second column cost at their usual size, and the lightning chart with a very busy day.

#include "bench/Compare.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/TickZstUnit.h"
#include "data/store/LinkState.h"
#include "tests/MadeMarket.h"

#include <cmath>

// Puts one instrument with made prices, depth and order queue into the store, then times the
// repainting of five units and of the lightning chart with few and with many trades. The store is
// filled before the units are made, because make gives them their code and paints them once, which
// keeps the first picture out of the figures. The quote stays alive in main, where the last case
// raises its volume and pushes it again.
static void FillStore(const CodeRecord* code, QuoteRecord& quote)
{
    QuoteDepthRecord depth { .averageBid = 9.8f, .averageAsk = 10.2f, .totalBidVolume = 80000, .totalAskVolume = 60000 };
    for (int i = 0; i < 5; ++i) {
        // The first level is 0.01 away from 10 and the fifth 0.05, so bids run from 9.99 down to
        // 9.95 and asks from 10.01 up to 10.05. The depth prices lie 0.05 further out.
        const float away = 0.01f * static_cast<float>(i + 1);
        quote.bid[i] = 10 - away, depth.bid[i] = 9.95f - away;
        quote.ask[i] = 10 + away, depth.ask[i] = 10.05f + away;
        quote.bidVolume[i] = quote.askVolume[i] = depth.bidVolume[i] = depth.askVolume[i] = 1234 + 111 * i;
    }
    g_stockTable->SetQuote(Shenzhen, code->index, &quote, &depth);
    OrderQueueRecord queue { .bid = 9.99f, .ask = 10.01f, .bidCount = 120, .askCount = 120 };
    // Sizes are mixed but the same in every run, from 1 to 400: order 11 gives 407 % 400 + 1 = 8.
    for (int i = 0; i < 50; ++i)
        queue.bidOrders[i] = queue.askOrders[i] = static_cast<std::int16_t>(1 + i * 37 % 400);
    g_stockTable->SetOrderQueue(Shenzhen, code->index, &queue);
}

int main()
{
    const CMadeMarket market;
    g_HostOptions.secondCodeSet = g_UserRights.shenzhenPush = g_UserRights.mainForce = 1;
    CWnd host;
    host.Create("Bench", "", WS_OVERLAPPED | WS_VISIBLE, { 0, 0, 1200, 820 }, nullptr, 0);
    UseColorScheme(BuiltInSchemes[0]);
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    QuoteRecord quote { .prevClose = 10, .last = 10 };
    FillStore(g_stockTable->GetCodeRecord(index), quote);
    const auto make = [&](int type, int width, int height) {
        std::unique_ptr<CUnit> unit = MakeUnit({ .Host = &host, .Type = type });
        unit->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(width, height));
        unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
        unit->ProcessMsg(WM_PAINT, 1, 1);
        return unit;
    };

    constexpr double millisecond = 1e6;
    bench::CReport report;
    for (const int type : { HQ10_UNIT, QUEUE_UNIT, WTFB_UNIT, TICKSTAT_UNIT, ZLFXB_UNIT }) {
        const auto unit = make(type, 188, 399);
        report.Costs(GetUnitTypeName(type).c_str(), 0.2 * millisecond, [&] { unit->ProcessMsg(WM_PAINT, 0, 0); });
    }

    const auto makeLightning = [&](int trades) {
        std::vector<TickRecord> ticks;
        // However many trades there are, they spread over the same 120 minutes, 570 to 689, and
        // the same wave of prices. So the two charts differ in density and hardly in shape. Prices
        // stay between 9800 and 10220, volumes between 1 and 900.
        for (int i = 0; i < trades; ++i)
            ticks.push_back({ static_cast<std::int16_t>(570 + i * 120 / trades),
                10000 + static_cast<int>(200 * std::sin(9.0 * i / trades)) + i % 3 * 10, 1 + i * 79 % 900 });
        auto unit = make(TICKZST_UNIT, 1200, 800);
        // AddOlder belongs to the concrete class, and the cast to a reference throws if make gave
        // another type.
        dynamic_cast<CTickZstUnit&>(*unit).AddOlder(ticks);
        return unit;
    };
    const auto busy = makeLightning(100'000), usual = makeLightning(5'000);
    report.Compare(
        "lightning of 100,000 trades against 5,000", 1.5, [&] { busy->ProcessMsg(WM_PAINT, 0, 0); },
        [&] { usual->ProcessMsg(WM_PAINT, 0, 0); });
    report.Costs("lightning of 100,000 trades", 2 * millisecond, [&] { busy->ProcessMsg(WM_PAINT, 0, 0); });
    report.Costs("a further trade", 3 * millisecond, [&] {
        // The volume grows from call to call, so no push repeats the quote before it.
        quote.volume += 3;
        g_stockTable->SetQuote(Shenzhen, busy->Code->index, &quote);
        busy->ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
    });
    return report.Result();
}
