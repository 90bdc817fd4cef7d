// The units beside the chart at their usual size, and the costs of 5,000 bars under a moving cursor.

#include "bench/Compare.h"
#include "data/panels/CdpUnit.h"
#include "data/panels/chips/CbUnit.h"
#include "data/panels/FjbUnit.h"
#include "data/panels/FsbUnit.h"
#include "data/panels/Tick2Unit.h"
#include "data/panels/TickUnit.h"
#include "tests/data/panels/LivePanels.h"

namespace
{

// Times the repainting of five units, then the work of the unit of costs when it is told of new
// bars and of a moved cursor. Nothing is measured until quotes and trades have come in. The bars
// are made by formula and handed over in the page's shared cursor record, which must be filled
// before the messages go out.
constexpr double ms = 1e6;

struct Panels : LivePanels
{
    // The test fixture is used as a plain object here, which needs some TestBody.
    void TestBody() override {}
    using LivePanels::page, LivePanels::session;
};

std::vector<DayRecord> MakeBars(int count)
{
    std::vector<DayRecord> bars;
    for (int i = 0; i < count; ++i) {
        // A slow wave of 8 and a quick one of 1 around 20 keep the price between 11 and 29. With
        // the 2% added and taken off below, highs and lows stay within the 10 to 30 of the
        // cursor's scale.
        const float price = 20 + 8 * std::sin(static_cast<float>(i) * 0.013f) + std::cos(static_cast<float>(i) * 0.7f);
        bars.push_back({ { AddDays(20050104, i) }, price, price * 1.02f, price * 0.98f, price, 0, 50000000 });
    }
    return bars;
}

} // namespace

int main()
{
    bench::CReport report;
    Panels panels;
    CPanelsPage& page = panels.page;
    g_UserRights.shanghaiPush = 1;
    UseColorScheme(BuiltInSchemes[0]);
    CPanelMarket::Trade(SecondOf(10, 0));

    const CRect lower(0, 0, 188, 300);
    auto& singles = page.Add<CTick2Unit>(TICK2_UNIT, lower, TICK_SMALL);
    auto& costs = page.Add<CCbUnit>(CB_UNIT, { 0, 0, 188, 700 });
    const std::pair<const char*, CUnit*> units[] = { { "paint the trades", &page.Add<CTickUnit>(TICK_UNIT, lower, TICK_SMALL) },
        { "paint the single trades", &singles }, { "paint the prices", &page.Add<CFjbUnit>(FJB_UNIT, lower, FJB_SMALL) },
        { "paint the minutes", &page.Add<CFsbUnit>(FSB_UNIT, lower, FSB_SMALL) },
        { "paint the facts", &page.Add<CCdpUnit>(CDP_UNIT, lower) } };
    page.Show("600000", Shanghai);
    if (!panels.session.RunUntil([&] { return costs.Code->pivot.farHigh > 0 && !singles.GetRecords().empty(); }))
        return 1;
    for (const auto& [name, unit] : units)
        report.Costs(name, 0.15 * ms, [unit] { unit->ProcessMsg(WM_PAINT, 0, 0); });

    const auto bars = std::make_shared<std::vector<DayRecord>>(MakeBars(5000));
    KlineCursor& cursor = page.Units.KlineCursorShare;
    // Bar 4999 is the last of 5000. Pixels count downwards, so the low price has the larger y: 20
    // of price over 430 pixels.
    cursor = { .instrument = IdOf(*costs.Code), .bars = bars, .bar = 4999, .lowY = 450, .highY = 20, .high = 30, .low = 10 };
    report.Costs("costs of 5000 bars anew", 6 * ms, [&] { costs.ProcessMsg(WM_UNIT_NOTICE3, 0, 0); });
    report.Costs("move the cursor over them, to anywhere", 2 * ms, [&] {
        // 1237 and 5000 have no common factor, so the cursor visits all bars before it repeats
        // one. From 4999 it goes to 1236.
        cursor.bar = (cursor.bar + 1237) % 5000;
        costs.ProcessMsg(WM_UNIT_NOTICE5, 0, 0);
    });
    return report.Result();
}
