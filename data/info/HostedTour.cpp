// The tour through the pages that the report engine and the information client fill.

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/info/BrowserView.h"
#include "data/info/ContainerViews.h"
#include "data/info/LinkTargets.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Lists.h"
#include "platform/ui/RichEdit.h"
#include "platform/web/Browser.h"

namespace
{

template <typename Control>
Control* FindShown()
{
    // Goes through the direct children of the active page and returns the first match that is
    // visible. A hidden match does not end the search, and without an active page the result is
    // null.
    const CView* page = g_viewList.ActiveView();
    for (const CWnd* child = page ? page->GetFirstChild() : nullptr; child; child = child->GetNextSibling()) {
        if (auto* control = FindInside<Control>(*child); control && control->IsWindowVisible())
            return control;
    }
    return nullptr;
}

// A missing list counts as not filled, so a wait on this goes on while the page is still being
// built.
bool ShowsRows() { return FindShown<CListCtrl>() && FindShown<CListCtrl>()->GetItemCount() > 0; }
bool ShowsText() { return FindShown<CRichEditCtrl>() && FindShown<CRichEditCtrl>()->GetTextLength() > 0; }

// Waits for the page, takes its picture and closes it. Picture and closing follow a failed wait
// too, so the tour can go on; the result tells whether the page was filled.
template <typename View>
bool Visit(CTour& tour, const char* page, bool (*isFilled)())
{
    // The type test keeps rows or text of the page before from passing for those of this one.
    const bool isShown = tour.WaitUntil([&] { return dynamic_cast<View*>(g_viewList.ActiveView()) && isFilled(); });
    tour.Picture(page);
    CloseViewByName(page);
    tour.robot.Rest();
    return isShown;
}

// Visit stands to the right of &= and to the left of &&, so it runs for each page even after an
// earlier one has failed.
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
    return Visit<CPyWebView>(tour, "PyWeb", ShowsText) && areFilled;
});

const TourStop workshopStop(276, "hosted-workshop", [](CTour& tour) {
    const auto browser = [] {
        // The browser is looked up anew at each call, since the page may not be there yet.
        const auto* page = dynamic_cast<CIEBrowserView*>(g_viewList.ActiveView());
        return page ? FindInside<CBrowser>(*page) : nullptr;
    };
    tour.Command(CommandInfoWorkshop);
    return tour.WaitUntil(browser) && browser()->WaitUntilShown(tour.patience);
});

} // namespace
