// The tour through the pages of the web, the illustrated data and the topics.

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/info/hosted/F11View.h"
#include "data/info/hosted/TopicView.h"
#include "data/info/ReportSearchDlg.h"
#include "data/info/web/HomePageView.h"
#include "data/info/web/PageFiles.h"
#include "data/info/web/PopupBrowserDlg.h"
#include "platform/ui/FindInside.h"

namespace
{

template <typename View>
View* InFront()
{
    return dynamic_cast<View*>(g_viewList.ActiveView());
}

template <typename View>
bool ShowsPage(CTour& tour)
{
    const auto hasBegun = [] { return InFront<View>() && !InFront<View>()->browser.GetAddress().empty(); };
    return tour.WaitUntil(hasBegun) && InFront<View>()->browser.WaitUntilShown(tour.patience);
}

template <typename View>
bool ShowsRows(CTour& tour)
{
    constexpr int topicList = 2;
    const auto hasRows = [](const CWnd& page) {
        for (const CWnd* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
            const auto* list = FindInside<CListCtrl>(*child, topicList);
            if (list && list->IsWindowVisible() && list->GetItemCount() > 0)
                return true;
        }
        return false;
    };
    return tour.WaitUntil([&] { return InFront<View>() && hasRows(*InFront<View>()); });
}

bool PictureAndClose(CTour& tour, const char* page, bool isShown)
{
    tour.Picture();
    CloseViewByName(page);
    tour.robot.Rest();
    return isShown;
}

const TourStop stops[] = {
    { 250, "info-home",
        [](CTour& tour) {
            tour.Command(CommandHomePage);
            return PictureAndClose(tour, "HomePage", ShowsPage<CHomePageView>(tour));
        } },
    { 251, "info-help",
        [](CTour& tour) {
            OpenLink(PrepareWebPages() + "help.htm");
            return PictureAndClose(tour, "WebInfo", ShowsPage<CIEBrowserView>(tour));
        } },
    { 252, "info-illustrated",
        [](CTour& tour) {
            tour.Find("600000");
            tour.robot.Key(VK_F11);
            return PictureAndClose(tour, "F11", ShowsRows<CF11View>(tour));
        } },
    { 253, "info-deep",
        [](CTour& tour) {
            tour.Find("600000");
            tour.robot.Key(VK_F9);
            return PictureAndClose(tour, "Topic", ShowsRows<CTopicView>(tour));
        } },
    { 254, "info-topic",
        [](CTour& tour) {
            RunLinkCommand("topic_results");
            return PictureAndClose(tour, "Topic", ShowsRows<CTopicView>(tour));
        } },
    { 255, "info-popup",
        [](CTour& tour) {
            return tour.InDialog<CPopupBrowserDlg>([] { OpenLink(PrepareWebPages() + "help.htm", LinkInWindow); },
                [&](CPopupBrowserDlg& popup) { return popup.browser.WaitUntilShown(tour.patience); });
        } },
    { 256, "info-report-search",
        [](CTour& tour) { return tour.InDialog<CReportSearchDlg>([&] { CReportSearchDlg(&tour.frame).DoModal(); }); } },
};

} // namespace
