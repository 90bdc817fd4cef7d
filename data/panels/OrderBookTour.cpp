// The tour's stops at the second column of an instrument's page, the lists of orders and the lightning chart.

#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/pages/com/ComView.h"
#include "data/panels/MmpUnit.h"
#include "data/panels/OrderUnit.h"
#include "data/panels/TickZstUnit.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/UserSettings.h"

namespace
{

// All the stops of this page share this one value for their place in the tour.
constexpr int order = 60;

CComView* Page() { return dynamic_cast<CComView*>(g_viewList.ActiveView()); }

// Polls until the slot holds a unit with some area, the page records the wanted type for it, and
// it isn't still loading. The page is fetched anew at each check, since a command may have changed
// the active view. Units that aren't charts fail the inner cast, so the loading test doesn't hold
// them back.
bool WaitForUnit(CTour& tour, int slot, int type)
{
    return tour.WaitUntil([slot, type] {
        const CUnit* unit = Page() ? Page()->GetUnit(slot) : nullptr;
        const auto* chart = dynamic_cast<const ChartUnit*>(unit);
        return unit && !unit->IsRectEmpty() && Page()->UnitTypes[static_cast<size_t>(slot)] == type && !(chart && chart->IsLoading());
    });
}

bool OpenIntraday(CTour& tour, std::string_view code, int market)
{
    const int index = g_stockTable->GetCodeIndex(code, market);
    OpenCodeInComView(RecordOf(index));
    // The command acts on the page's present instrument, so the wait for the new index comes
    // first. Without it, the intraday chart could be that of the instrument shown before.
    if (!tour.WaitUntil([index] { return Page() && Page()->StockIndex == index; }))
        return false;
    tour.Command(CommandShowIntraday);
    return WaitForUnit(tour, MainSlot, ZST_UNIT);
}

bool OpenShare(CTour& tour) { return OpenIntraday(tour, "000001", Shenzhen); }

// A unit can be in place before its records have arrived, so this waits for the records
// themselves. The cast gives null while another type of unit holds the slot. A page must be
// active, which the callers ensure by opening the share first.
template <typename List>
bool WaitForRecords(CTour& tour, int slot)
{
    return tour.WaitUntil([slot] {
        const auto* list = dynamic_cast<const List*>(Page()->GetUnit(slot));
        return list && !list->GetRecords().empty();
    });
}

const TourStop secondColumnStop(order, "books-column", [](CTour& tour) {
    // The order matters: entry i is reached by CommandFirstDetailTab + i, so "vane", entry 3,
    // stands for the fourth tab.
    constexpr std::pair<int, const char*> tabs[] = { { QUEUE_UNIT, "queue" }, { WTFB_UNIT, "distribution" }, { TICKSTAT_UNIT, "sizes" },
        { ZLFXB_UNIT, "vane" } };
    if (!OpenShare(tour) || !WaitForUnit(tour, DetailSlot1, HQ10_UNIT))
        return false;
    int command = CommandFirstDetailTab;
    for (const auto& [type, name] : tabs) {
        tour.Command(command++);
        if (!WaitForUnit(tour, DetailSlot2, type))
            return false;
        tour.Picture(name);
    }
    tour.Command(CommandFirstDetailTab);
    return true;
});

const TourStop bidAskStop(order, "books-bid-ask", [](CTour& tour) {
    constexpr int bidAskTab = 3;
    if (!OpenShare(tour))
        return false;
    tour.Command(CommandFirstLowerTab + bidAskTab);
    if (!WaitForRecords<CMmpUnit>(tour, LowerSlot))
        return false;
    tour.Picture("small");
    tour.Command(CommandEnlarge);
    // The result is kept rather than returned at once, so the page is shrunk and its first lower
    // tab chosen even when the enlarged list stays empty.
    const bool isEnlarged = WaitForRecords<CMmpUnit>(tour, MainSlot);
    tour.Picture("page");
    tour.Command(CommandShrink);
    tour.Command(CommandFirstLowerTab);
    return isEnlarged;
});

const TourStop extensionStop(order, "books-extension", [](CTour& tour) {
    if (!OpenShare(tour))
        return false;
    int seen = 0;
    // The tabs are walked because the units behind them are known only once each is chosen. The
    // first order list with records raises seen to 1, later ones are passed over, and the track
    // raises it to 2 and ends the walk. A track met before the orders ends it at 1, and the stop
    // fails.
    for (int tab = CommandFirstExtensionTab; tab <= CommandLastExtensionTab; ++tab) {
        tour.Command(tab);
        const int type = Page()->UnitTypes[ExtensionSlot];
        if (type == ORDER_UNIT && seen == 0 && WaitForRecords<COrderUnit>(tour, ExtensionSlot)) {
            tour.Picture("orders");
            ++seen;
        } else if (type == ZLGJT_UNIT && WaitForUnit(tour, ExtensionSlot, ZLGJT_UNIT)) {
            tour.Picture("track");
            ++seen;
            break;
        }
    }
    // The command toggles, so it is sent just when the extension stands open.
    if (Page()->ExtOpenIntraday)
        tour.Command(CommandToggleExtension);
    return seen == 2;
});

const TourStop lightningStop(order, "books-lightning", [](CTour& tour) {
    if (!OpenShare(tour))
        return false;
    tour.robot.Key(VK_F8);
    if (!WaitForUnit(tour, MainSlot, TICKZST_UNIT))
        return false;
    tour.Picture("today");
    tour.Command(CommandFirstLightningDayCount + 2);
    // Held back until the day count and the chart have been set back by the commands below. F8
    // leads from the intraday chart to the lightning chart and, pressed again, back.
    const bool hasDays = WaitForUnit(tour, MainSlot, TICKZST_UNIT);
    tour.robot.Key(VK_RIGHT);
    tour.Picture("days");
    tour.Command(CommandFirstLightningDayCount);
    tour.robot.Key(VK_F8);
    return hasDays && WaitForUnit(tour, MainSlot, ZST_UNIT);
});

const TourStop lightningKindsStop(order, "books-lightning-of", [](CTour& tour) {
    const std::tuple<const char*, int, const char*> kinds[] = { { "999999", Shanghai, "index" }, { "IFL0", IndexFuturesMarket, "future" },
        { "00001", HongKongMainBoard, "hong-kong" } };
    for (const auto& [code, market, name] : kinds) {
        if (!OpenIntraday(tour, code, market))
            return false;
        tour.robot.Key(VK_F8);
        if (!WaitForUnit(tour, MainSlot, TICKZST_UNIT))
            return false;
        tour.robot.Key(VK_RIGHT);
        tour.Picture(name);
        tour.robot.Key(VK_F8);
        // The next instrument must start from the intraday chart, or its F8 would lead the wrong
        // way.
        if (!WaitForUnit(tour, MainSlot, ZST_UNIT))
            return false;
    }
    return true;
});

const TourStop optionsStop(order, "books-options", [](CTour& tour) {
    if (!OpenShare(tour) || !WaitForUnit(tour, DetailSlot1, HQ10_UNIT))
        return false;
    // Turns one option on for the length of a picture, then puts back what it was before. The
    // reference parameter makes the change reach the settings themselves, and the repaint is asked
    // for before the picture so that it shows the option.
    const auto show = [&tour](auto& option, const char* name) {
        const auto before = std::exchange(option, true);
        Page()->Invalidate();
        tour.Picture(name);
        option = before;
    };
    show(g_settings.pillarLevels, "bars");
    show(g_settings.bigPanel, "big");
    show(g_settings.levelChanges, "changes");
    return true;
});

const TourStop vaneStop(order, "books-vane-at-cursor", [](CTour& tour) {
    constexpr int vaneTab = 3, barsBack = 5;
    if (!OpenShare(tour))
        return false;
    tour.Command(CommandShowKline);
    tour.Command(CommandDeepBookOnKline);
    // Counted from zero, tab 3 is the one whose unit is ZLFXB_UNIT, as in the table of
    // secondColumnStop.
    tour.Command(CommandFirstDetailTab + vaneTab);
    if (!WaitForUnit(tour, MainSlot, FXT_UNIT) || !WaitForUnit(tour, DetailSlot2, ZLFXB_UNIT))
        return false;
    // Both units are ready by now, so the five key presses reach a loaded chart and move its
    // cursor back from the newest bar.
    for (int i = 0; i < barsBack; ++i)
        tour.robot.Key(VK_LEFT);
    tour.Picture("back");
    tour.robot.Key(VK_ESCAPE);
    tour.Command(CommandFirstDetailTab);
    tour.Command(CommandDeepBookOnKline);
    return true;
});

const TourStop seatsStop(order, "books-seats",
    [](CTour& tour) { return OpenIntraday(tour, "00001", HongKongMainBoard) && WaitForUnit(tour, DetailSlot2, SEAT_UNIT); });

} // namespace
