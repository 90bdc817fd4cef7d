// The stops of the tour at the rankings, the small lists, the funds and the queries.

#include "data/frame/TourStop.h"
#include "data/grids/GridView.h"
#include "data/grids/funds/FundHoldDlg.h"
#include "data/grids/funds/JJView.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/grids/queries/ExRightsQueryDlg.h"
#include "data/grids/queries/IndexContribDlg.h"
#include "data/grids/queries/OnlineCountDlg.h"
#include "data/grids/queries/PeriodRankDlg.h"
#include "data/grids/ranking/MultiUnitDlg.h"
#include "data/grids/ranking/ZhSortSetDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/com/ComView.h"

namespace
{

constexpr int order = 60;

// Null while a page of another type, or none, is in front. A command may need time to bring its
// page up, so the stops call this again within their waits.
template <typename Page>
Page* InFront()
{
    return dynamic_cast<Page*>(g_viewList.ActiveView());
}

const TourStop rankingStop(order, "grids-ranking", [](CTour& tour) {
    return tour.InDialog<CMultiUnitDlg>([&] { tour.Find("87"); },
        [&](CMultiUnitDlg& window) {
            // Holds the window by reference and reads the count anew at each call, so the same
            // test serves for the first page and for the two set below.
            const auto isFilled = [&] { return window.GetUnit().GetBox(0).count > 0; };
            if (!tour.WaitUntil(isFilled))
                return false;
            tour.Picture("prices");
            if (!tour.InDialog<CZhSortSetDlg>([&] { window.SendMessage(WM_COMMAND, CommandRankingSettings); }))
                return false;
            window.OnCaptionButton1();
            window.GetUnit().SetPage(CZhSortUnit::FlowPage);
            // The result is kept, not returned at once: the picture is taken and the next page set
            // also when no flows came. The last wait is then skipped, as the stop has failed
            // already.
            const bool hasFlows = tour.WaitUntil(isFilled);
            tour.Picture("flows");
            window.GetUnit().SetPage(CZhSortUnit::BasicPage);
            window.OnCaptionButton2();
            return hasFlows && tour.WaitUntil(isFilled);
        });
});

const TourStop membersStop(order, "grids-members", [](CTour& tour) {
    tour.Command(CommandBlockIndexes);
    const auto hasMembers = [] {
        const CGlhqUnit* list = InFront<CGridView>() ? InFront<CGridView>()->GetUnit().GetListGrid() : nullptr;
        // Rows alone don't suffice, since the list can stand there before its quotes: the first
        // must have a value for the change. The count is tested first, so that row 0 is never read
        // from an empty list.
        return list && list->GetRowCount() > 0 && !list->GetCell(0, ChangeColumn).isMissing;
    };
    const bool isShown = tour.WaitUntil(hasMembers);
    tour.Picture();
    // Also after a failed wait, so that the next stop doesn't begin on the block indexes.
    tour.Command(CommandAShares);
    return isShown;
});

const TourStop relatedStop(order, "grids-related", [](CTour& tour) {
    OpenCodeInComView(g_stockTable->FindCodeRecord("600000", Shanghai));
    if (!tour.WaitUntil([] { return InFront<CComView>() != nullptr; }))
        return false;
    CComView& page = *InFront<CComView>();
    // The robot's key has to land in this page, so it needs the focus first.
    page.SetFocus();
    tour.robot.Type("`");
    const bool isShown = tour.WaitUntil([&page] {
        bool hasRows = false;
        page.ForEachUnit([&](int, CUnit& unit) {
            const auto* list = dynamic_cast<const CGlhqUnit*>(&unit);
            // The walk through the units goes on after a hit, so the result is gathered with "or";
            // a later unit can't undo it. Units of other types give a null list and count for
            // nothing.
            hasRows = hasRows || (list && list->GetRowCount() > 1 && !list->GetCell(0, ChangeColumn).isMissing);
        });
        return hasRows;
    });
    tour.Picture();
    tour.robot.Type("`");
    return isShown;
});

const TourStop fundsStop(order, "grids-funds", [](CTour& tour) {
    tour.Command(CommandLastFundPane);
    if (!tour.WaitUntil(
            [] { return InFront<CJJView>() && InFront<CJJView>()->GetGrid().GetPane() == CFundPlatformGrid::HeavyHoldingsPane; }))
        return false;
    constexpr int fundCountColumn = 2;
    CFundPlatformGrid& grid = InFront<CJJView>()->GetGrid();
    const auto showsHoldings = [&](const char* picture) {
        tour.Picture(picture);
        return tour.InDialog<CFundHoldDlg>([&] { grid.ShowHoldings(); }, [](CFundHoldDlg& dialog) { return !dialog.GetSlices().empty(); });
    };
    grid.SortBy({ fundCountColumn, true });
    const bool hasHolders = showsHoldings("shares");
    grid.SortBy({});
    tour.Command(CommandFirstFundPane);
    // The order matters: the pane must have changed before the second dialog opens, and hasHolders
    // stands last so that the open-end funds are tried even if the first dialog stayed empty.
    return tour.WaitUntil([&] { return grid.GetPane() == CFundPlatformGrid::OpenEndPane; }) && showsHoldings("open-end") && hasHolders;
});

// Dialog must have a Tabs id and a GetList. Tabs count from 0, so tab 1 is the second one.
template <typename Dialog>
bool ShowsRows(CTour& tour, const std::function<void()>& open, int tab)
{
    return tour.InDialog<Dialog>(open, [&](Dialog& dialog) {
        auto& tabs = dynamic_cast<CTabCtrl&>(*dialog.GetDlgItem(Dialog::Tabs));
        CRect place;
        tabs.GetItemRect(tab, &place);
        tour.robot.Click(tabs, place.CenterPoint());
        // Rows alone could still be those of the tab that the dialog opened with, so the selection
        // must have reached the clicked one too.
        return tour.WaitUntil([&] { return tabs.GetCurSel() == tab && dialog.GetList().GetItemCount() > 0; });
    });
}

const TourStop popularityStop(order, "grids-popularity", [](CTour& tour) {
    return ShowsRows<COnlineCountDlg>(
        tour, [&] { tour.Command(CommandPopularity); }, 1);
});
const TourStop rightsStop(order, "grids-ex-rights", [](CTour& tour) {
    return ShowsRows<CExRightsQueryDlg>(
        tour, [&] { tour.Command(CommandRightsQuery); }, 2);
});
const TourStop periodStop(order, "grids-period-ranking", [](CTour& tour) { return tour.InDialog<CPeriodRankDlg>(CommandStageRanking); });
// Opened by a message to the frame, where the stops above use a command.
const TourStop contributionStop(order, "grids-contribution", [](CTour& tour) {
    return ShowsRows<CIndexContribDlg>(
        tour, [] { PostToFrame(WM_SHOW_INDEX_CONTRIBUTION); }, 1);
});

} // namespace
