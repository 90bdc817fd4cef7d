// The stops of the tour at the layouts of the installation, at the making of one's own, and at the area below a chart.

#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/info/web/WebPageUnit.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutManagerDlg.h"
#include "data/layouts/SaveLayoutDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"

namespace
{

constexpr int order = 60;

CComView2* Page() { return dynamic_cast<CComView2*>(g_viewList.ActiveView()); }

bool HasLoaded()
{
    bool isLoading = false;
    Page()->ForEachUnit([&isLoading](int, CUnit& unit) {
        const auto* chart = dynamic_cast<const ChartUnit*>(&unit);
        isLoading |= chart && chart->IsLoading();
    });
    return !isLoading;
}

const TourStop shippedLayouts(order, "layouts", [](CTour& tour) {
    for (int number = 0; number < CountLayouts(ScreenLayoutRecord::System); ++number) {
        tour.Command(CommandFirstSystemLayout + number);
        if (!tour.WaitUntil([number] { return Page() && Page()->GetLayoutNumber() == number && HasLoaded(); }))
            return false;
        tour.Picture(g_layouts[number].shortName);
    }
    CloseViewByName("Com2");
    return CountLayouts(ScreenLayoutRecord::System) > 0;
});

const TourStop extensionTabs(order + 2, "layouts-extension", [](CTour& tour) {
    tour.Find("000001");
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    if (!page)
        return false;
    // The key goes from tab to tab, and closes the area behind the last one.
    const auto nextTab = [&] {
        page->SetFocus();
        tour.robot.Type("'");
        return !page->UnitRects[ExtensionSlot].IsRectEmpty();
    };
    while (nextTab()) {
        const auto* web = dynamic_cast<CWebPageUnit*>(page->GetUnit(ExtensionSlot));
        if (web && !tour.WaitUntil([web] { return files::Exists(web->GetUrl()); }))
            return false;
        if (web && web->GetBrowser())
            web->GetBrowser()->WaitUntilShown();
        tour.Picture(std::to_string(page->ExtTab));
    }
    return std::exchange(page->ExtTab, 0) > 1;
});

bool MakeLayout(CTour& tour)
{
    constexpr int gridOfAllMarkets = 33370, intradayChart = 33404, basicData = 33452;
    tour.Command(CommandNewLayout);
    if (!tour.WaitUntil([] { return Page() && Page()->IsEditing(); }))
        return false;
    for (const int command : { gridOfAllMarkets, CommandInsertRight, intradayChart, CommandInsertBelow, basicData, CommandInsertRight })
        Page()->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    if (!tour.WaitUntil(HasLoaded))
        return false;

    tour.robot.Later([&tour] {
        tour.robot.Key(VK_DOWN);
        tour.robot.Key(VK_RIGHT);
        tour.Picture("menu");
        CMenu::EndTracking();
    });
    tour.robot.Click(*Page(), Page()->UnitRects[0].CenterPoint(), VK_RBUTTON);
    tour.robot.Rest();

    const bool isNamed = tour.InDialog<CSaveLayoutDlg>(CommandEditLayout, [&tour](CSaveLayoutDlg& dialog) {
        tour.robot.Type("我的看盘");
        tour.Picture("name");
        dialog.SendMessage(WM_COMMAND, IDOK);
        return true;
    });
    if (!isNamed || !tour.WaitUntil([] { return !Page()->IsEditing(); }))
        return false;
    tour.Picture("own");
    return tour.InDialog<CLayoutManagerDlg>(CommandManageLayouts);
}

const TourStop ownLayout(order + 1, "layouts-editing", [](CTour& tour) {
    const auto messageBox = std::exchange(g_shell.messageBox, [](auto...) { return IDOK; });
    const bool isMade = MakeLayout(tour);
    if (isMade)
        Page()->SendMessage(WM_COMMAND, CommandDeleteLayout);
    g_shell.messageBox = messageBox;
    return isMade && tour.WaitUntil([] { return !Page(); });
});

} // namespace
