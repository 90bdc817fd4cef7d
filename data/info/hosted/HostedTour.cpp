// The tour through the pages that the report engine and the information client fill.

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/info/hosted/ContainerViews.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/web/BrowserView.h"
#include "platform/ui/FindInside.h"
#include "platform/web/Browser.h"

namespace
{

bool ShowsRows(const CWnd& page)
{
    const auto* list = FindShown<CListCtrl>(page);
    return list && list->GetItemCount() > 0;
}

bool ShowsCards(const CWnd& page) { return FindShown<CButton>(page); }

template <typename View>
bool Visit(CTour& tour, const char* page, bool (*isFilled)(const CWnd&))
{
    const bool isShown = tour.WaitUntil([&] {
        const auto* view = dynamic_cast<View*>(g_viewList.ActiveView());
        return view && isFilled(*view);
    });
    tour.Picture(page);
    CloseViewByName(page);
    tour.robot.Rest();
    return isShown;
}

const TourStop hostedStop(275, "hosted-pages", [](CTour& tour) {
    tour.Command(CommandSingleItemData);
    bool areFilled = Visit<CPyView>(tour, "Py", ShowsRows);
    tour.Command(CommandMultiItemData);
    areFilled &= Visit<CMultiPyView>(tour, "MultiPy", ShowsRows);
    tour.Command(CommandMetadataPlatform);
    areFilled &= Visit<CDBToolView>(tour, "DBTool", ShowsRows);
    tour.Command(CommandDeepNews);
    areFilled &= Visit<CCjzx2View>(tour, "Cjzx2", ShowsRows);
    RunLinkCommand("pyweb");
    return Visit<CPyWebView>(tour, "PyWeb", ShowsCards) && areFilled;
});

const TourStop workshopStop(276, "hosted-workshop", [](CTour& tour) {
    const auto browser = [] {
        const auto* page = dynamic_cast<CIEBrowserView*>(g_viewList.ActiveView());
        return page ? FindInside<CBrowser>(*page) : nullptr;
    };
    tour.Command(CommandInfoWorkshop);
    return tour.WaitUntil(browser) && browser()->WaitUntilShown(tour.patience);
});

} // namespace
