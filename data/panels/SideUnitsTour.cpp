// The stops of the tour at the tabs beside the chart, at the tables that fill the page, and at the windows of books and seats.

#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/com/ComView.h"
#include "data/pages/ViewList.h"
#include "data/panels/BigVolUnit.h"
#include "data/panels/BrokerSeatDlg.h"
#include "data/panels/CdpUnit.h"
#include "data/panels/chips/CbSetDlg.h"
#include "data/panels/chips/CbUnit.h"
#include "data/panels/DayReportUnit.h"
#include "data/panels/FjbUnit.h"
#include "data/panels/Tick2Unit.h"
#include "data/panels/warrants/KQS2Dlg.h"
#include "data/panels/warrants/KQSDlg.h"
#include "data/panels/warrants/KQSSetDlg.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"

namespace
{

constexpr int order = 40;

CComView* Page() { return dynamic_cast<CComView*>(g_viewList.ActiveView()); }

// Null when no chart page is in front, or when the slot is empty or holds a unit of another type.
// Callers look the unit up again at each step instead of keeping the pointer.
template <typename Unit>
Unit* UnitAt(int slot)
{
    return Page() ? dynamic_cast<Unit*>(Page()->GetUnit(slot)) : nullptr;
}

template <typename Unit>
bool WaitForRows(CTour& tour, int slot)
{
    // The last shown row stays below 0 until rows have been laid out, so this waits for something
    // to see and not merely for a reply.
    return tour.WaitUntil([slot] { return UnitAt<Unit>(slot) && UnitAt<Unit>(slot)->GetLastShown() >= 0; });
}

// Brings the code to the front and then switches the page mode. A code that isn't found in the
// stock table is looked up among the index futures. The mode is set after the wait, because Page()
// and its current mode belong to whatever is in front at that moment.
bool Show(CTour& tour, const char* code, std::uint32_t mode)
{
    const CodeRecord* const share = g_stockTable->FindCodeRecordAnyMarket(code);
    OpenCodeInComView(share ? share : g_stockTable->FindDsRecord(IndexFuturesMarket, code));
    const auto isInFront = [code] {
        return Page() && RecordOf(Page()->StockIndex) && std::string_view(RecordOf(Page()->StockIndex)->code).starts_with(code);
    };
    if (!tour.WaitUntil(isInFront))
        return false;
    tour.robot.Rest();
    // The detail part of the current mode is added back, so that choosing the lower tab doesn't
    // change it.
    Page()->SetPageMode(mode + DetailOf(Page()->PageMode));
    return true;
}

// For a stop that needs a right which only some accounts have.
class CLentRight
{
public:
    // The right is 1 while the object lives and gets its old value back on each way out of the
    // stop, early returns included. It must therefore be a named local, declared before the first
    // step that needs the right.
    explicit CLentRight(int& right) : m_right(right), m_before(std::exchange(right, 1)) {}
    ~CLentRight() { m_right = m_before; }

private:
    int& m_right;
    const int m_before;
};

const TourStop pricesStop(order, "side-prices",
    [](CTour& tour) { return Show(tour, "600000", IntradayPage + LowerPrices) && WaitForRows<CFjbUnit>(tour, LowerSlot); });

const TourStop singleTradesStop(order + 1, "side-single-trades", [](CTour& tour) {
    const CLentRight right(g_UserRights.shanghaiPush);
    if (!Show(tour, "600000", IntradayPage + LowerTicks) || !WaitForRows<CTick2Unit>(tour, LowerSlot))
        return false;
    tour.Picture();
    // Zooming moves the list from the lower slot to the main one, which is why the second wait
    // looks there. Escape is pressed even if no rows came, so that the page isn't left zoomed for
    // the next stop.
    Page()->Zoom(LowerSlot, true);
    const bool isShown = WaitForRows<CTick2Unit>(tour, MainSlot);
    tour.Picture("page");
    tour.robot.Key(VK_ESCAPE);
    return isShown;
});

const TourStop valuesStop(order + 2, "side-values", [](CTour& tour) {
    for (const char* code : { "399001", "IFL0", "600000" }) {
        // An index or an instrument of the extended markets counts as loaded once the unit exists.
        // A share must also have its pivot values, and Code is read for it alone, since the checks
        // before it end the expression.
        const auto isLoaded = [] {
            const CUnit* unit = UnitAt<CCdpUnit>(LowerSlot);
            return unit && (unit->IsIndex || unit->IsExtended || unit->Code->pivot.farHigh > 0);
        };
        if (!Show(tour, code, IntradayPage + LowerValues) || !tour.WaitUntil(isLoaded))
            return false;
        tour.Picture(code);
    }
    return true;
});

const TourStop mainForceStop(order + 2, "side-main-force", [](CTour& tour) {
    const auto hasRecords = [] { return UnitAt<CBigVolUnit>(LowerSlot) && UnitAt<CBigVolUnit>(LowerSlot)->GetList().Count() > 0; };
    return Show(tour, "600000", IntradayPage + LowerMainForce) && tour.WaitUntil(hasRecords);
});

const TourStop costsStop(order + 3, "side-costs", [](CTour& tour) {
    if (!Show(tour, "600000", KlinePage + LowerCosts))
        return false;
    if (!tour.WaitUntil([] { return UnitAt<CCbUnit>(LowerSlot) && UnitAt<CCbUnit>(LowerSlot)->IsShown(); }))
        return false;
    // The button's rectangle is relative to the unit, so the unit's corner is added to get a point
    // on the page. It is called only after the wait above has found the unit.
    const auto click = [&](int button) {
        const CCbUnit& unit = *UnitAt<CCbUnit>(LowerSlot);
        tour.robot.Click(*Page(), unit.GetButtonRect(button).CenterPoint() + unit.Rect.TopLeft());
    };
    // The chosen mode serves as the button's number too, so clicking the button with this number
    // at the end restores the user's choice.
    const int before = g_settings.chipDays;
    for (const auto& [mode, name] :
        { std::pair(CCbUnit::ByProfit, "profit"), { CCbUnit::BeforeDays, "before" }, { CCbUnit::WithinDays, "within" } }) {
        click(mode);
        tour.Picture(name);
    }
    click(before);
    return tour.InDialog<CCbSetDlg>([&] { click(CCbUnit::SettingsButton); });
});

const TourStop dayReportStop(order + 4, "side-day-report", [](CTour& tour) {
    if (!Show(tour, "600000", KlinePage + LowerTrades))
        return false;
    tour.robot.Key(VK_F1);
    const bool isShown = WaitForRows<CDayReportUnit>(tour, MainSlot);
    tour.Picture();
    tour.robot.Key(VK_ESCAPE);
    return isShown;
});

const TourStop warrantsStop(order + 5, "side-warrants", [](CTour& tour) {
    const CLentRight right(g_UserRights.warrantBook);
    // A book counts as filled once it has marks; the wait is shared by both windows below.
    const auto waitForBook = [&](CBookWindow& window) { return tour.WaitUntil([&] { return !window.GetMarks().empty(); }); };
    // This setting decides which book window the same command opens: CKQS2Dlg with ten levels,
    // CKQSDlg without. The steps are joined by && instead of early returns, so the line that
    // restores the setting is reached after a failure too.
    const bool before = std::exchange(g_settings.tenLevels, true);
    bool isShown = Show(tour, "580001", IntradayPage + LowerTrades) && tour.InDialog<CKQS2Dlg>(CommandOrderBookWindow, waitForBook);
    g_settings.tenLevels = false;
    isShown = isShown && tour.InDialog<CKQSDlg>(CommandOrderBookWindow, [&](CKQSDlg& window) {
        // SendMessage returns after the window has handled the command, so the wait that follows
        // concerns the newly chosen warrant.
        window.SendMessage(WM_COMMAND, CKQSDlg::CommandFirstWarrant + 1);
        return waitForBook(window);
    });
    g_settings.tenLevels = before;
    return isShown && tour.InDialog<CKQSSetDlg>(CommandOrderBookSettings);
});

const TourStop seatsStop(order + 6, "side-seats", [](CTour& tour) {
    constexpr int seat = 12;
    const CLentRight right(g_UserRights.hongKong);
    // The seats come over a connection of their own, so the dialog isn't opened before that is up.
    return tour.WaitUntil([] { return g_bDsConnected != 0; })
        && tour.InDialog<CBrokerSeatDlg>(CommandBrokerQueue, [&](CBrokerSeatDlg& dialog) {
               dialog.ShowSeat(seat);
               const auto rows = [&](int list) { return static_cast<CListCtrl*>(dialog.GetDlgItem(list))->GetItemCount(); };
               // One filled list is enough, since a seat may stand on one side alone.
               return tour.WaitUntil([&] { return rows(CBrokerSeatDlg::SellList) + rows(CBrokerSeatDlg::BuyList) > 0; });
           });
});

} // namespace
