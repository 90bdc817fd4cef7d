// What a full day costs at 1200 x 800: the whole picture, a new quote, a step of the cursor.

#include "bench/Compare.h"
#include "data/controls/GdiKit.h"
#include "data/zst/ZstReplayDlg.h"
#include "data/zst/ZstUnit.h"
#include "modules/formulacalc/CalcInterface.h"
#include "tests/MadeMarket.h"

#include <cmath>

// Puts 240 made minutes straight into the chart and then prepares the scales, which depend on
// them. The chart's sessions turn each index into a minute.
static void FillDay(CZstUnit& chart)
{
    std::vector<ZstMinuteRecord> day;
    double price = 10;
    for (int i = 0; i < 240; ++i) {
        price += std::sin(i * 0.7) * 0.02 + std::sin(i * 0.05) * 0.01;
        // The volume stays between 1,000 and 9,999 and jumps from minute to minute: 1000 for i =
        // 0, 8919 for 1, 7838 for 2.
        day.push_back({ static_cast<std::int16_t>(BarIndexToMinute(i, 1, chart.Sessions)), static_cast<float>(price), 10.02f,
            static_cast<std::uint32_t>(1000 + i * 7919 % 9000) });
    }
    chart.m_minutes.ShowMade(day, 10);
    chart.PrepareScales();
}

int main()
{
    const CMadeMarket market;
    g_HostOptions.closedDay = 1; // all minutes of the day have passed
    g_formulas = std::make_unique<CalcInterface>();
    g_formulas->Init("install\\", "", "");
    CWnd host;
    host.Create("Bench", "", WS_OVERLAPPED | WS_VISIBLE, { 0, 0, 1200, 820 }, nullptr, 0);
    UseColorScheme(BuiltInSchemes[0]);

    const UnitCreateBlock block { .Host = &host, .UnitId = 1 };
    CZstUnit chart(&block);
    chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(1200, 800));
    const int index = g_stockTable->GetCodeIndex("000001", Shenzhen);
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
    FillDay(chart);
    g_bHqConnected = 1; // without a link a quote changes nothing
    // The painting that the message leaves pending is done at once by DrawAll, so it falls within
    // the measured time.
    const auto push = [&] {
        chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
        CPendingPaint::DrawAll();
    };
    chart.RepaintNow();

    // Limits are in nanoseconds: 700 * microsecond is 700,000, or 0.7 ms.
    constexpr double microsecond = 1000;
    bench::CReport report;
    report.Costs("whole day", 700 * microsecond, [&] { chart.RepaintNow(); });
    QuoteRecord quote {};
    quote.prevClose = quote.open = 10;
    report.Costs("new quote", 800 * microsecond, [&] {
        // The first run goes from 0 to 10.02, the next to 9.98, and so on, so price and volume
        // differ from the last quote each time.
        quote.last = quote.last > 10 ? 9.98f : 10.02f;
        quote.volume += 3;
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        push();
    });
    chart.m_cursor.isShown = true;
    int x = 100;
    const auto move = [&] {
        // Runs from 100 in steps of 3 up to 1102 and then starts over; y stays between 100 and
        // 399.
        x = x > 1100 ? 100 : x + 3;
        chart.DrawCursor({ x, 100 + x % 300 });
    };
    report.Costs("step of the cursor", 50 * microsecond, move);
    report.Compare("step of the cursor against the picture", 0.15, move, [&] { chart.RepaintNow(); });

    chart.Style = IndicatorPane;
    // The measures from here on are taken with the pane in the picture, the replay included.
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    report.Costs("new quote with an indicator below", 800 * microsecond, push);
    const auto replay = [&] {
        // The step moves the replay on, so each run first goes back by one minute.
        chart.m_minutes.ShowUpTo(chart.m_minutes.m_minuteCount - 1); // the last step costs the most
        chart.ProcessMsg(WM_ZST_REPLAYSTEP, ReplayNextMinute, 0);
        CPendingPaint::DrawAll();
    };
    const auto tick = [&] {
        chart.m_minutes.ShowUpTo({});
        push();
    };
    report.Compare("step of the replay against a new quote", 2, replay, tick);
    // The formulas are global; they are released here, while the market and the windows still
    // exist.
    g_formulas.reset();
    return report.Result();
}
