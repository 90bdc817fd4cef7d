/*
 * Shows the registered pages as one sheet and, after OK, makes the program follow the new
 * settings. The commands at the end open it on a page of their choice through EditSettings. The
 * pages write their values when the sheet is applied; PutIntoEffect then has tabs, shortcuts,
 * colours, views and frame take them up, and saves them last. Cancelling skips that whole step.
 */
#include "data/shell/settings/SettingsSheet.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/OptionPage.h"
#include "data/frame/TourStop.h"
#include "data/grids/GridTabSets.h"
#include "data/grids/GridTabs.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ViewList.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Schemes.h"
#include "data/shell/settings/PlainPages.h"
#include "data/store/CalcBusy.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"

CSettingsSheet::CSettingsSheet(CWnd* parent) : CPropertySheet("系统设置", parent), m_made(OptionPage::MakeAll())
{
    // Without an Apply button, OK is the only way to take the changes over, so PutIntoEffect need
    // run only once, after DoModal.
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
    for (const auto& page : m_made)
        AddPage(page.get());
}

CPropertyPage* CSettingsSheet::ShowPage(std::string_view title)
{
    const auto found = std::ranges::find(m_made, title, &CPropertyPage::GetTitle);
    // Null also comes back when the page exists but could not be made the active one.
    return found != m_made.end() && SetActivePage(GetPageIndex(found->get())) ? found->get() : nullptr;
}

namespace
{

void PutIntoEffect(CMainFrame& frame)
{
    // The pages check each number by itself, not the two against each other. 60 and 5 are put in
    // order as 5 and 60 before anything below uses them.
    if (g_state.shortWindow > g_state.longWindow)
        std::swap(g_state.shortWindow, g_state.longWindow);
    LoadGridTabSets(); // reports and layouts show these tabs too
    LoadGridTabs();
    FillIndicatorShortcuts();
    ApplyColorScheme(g_settings.colorScheme);
    for (int i = 0; i < g_viewList.GetCount(); ++i) {
        // Views of other kinds give null here and are passed over.
        if (auto* page = dynamic_cast<InstrumentView*>(g_viewList.GetView(i)))
            page->OnSettingsChanged();
    }
    frame.FollowSettings();
    // By now the settings are in force, so a failed save costs only their being kept, and the user
    // is told.
    if (!frame.KeepSettings())
        ShowMessageBox(frame.m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
}

void EditSettings(CWnd& frame, std::string_view firstPage)
{
    CSettingsSheet sheet(&frame);
    sheet.ShowPage(firstPage);
    if (sheet.DoModal() == IDOK)
        PutIntoEffect(static_cast<CMainFrame&>(frame));
}

// A running calculation counts on the periods and the number of bars that it began with.
void EnableAtRest(CCmdUI& state) { state.Enable(!g_bCalcBusy); }

const FrameCommand editsSettings(
    CommandSettings, [](CWnd& frame) { EditSettings(frame, {}); }, EnableAtRest);
const FrameCommand editsHomePage(
    CommandHomePageSettings, [](CWnd& frame) { EditSettings(frame, HomePageTitle); }, EnableAtRest);
const FrameCommand editsSpreads(
    CommandSpreadSettings, [](CWnd& frame) { EditSettings(frame, SpreadPageTitle); }, EnableAtRest,
    [] { return g_state.hasSpreadTrading != 0; });

const TourStop settingsStop(900, "settings", [](CTour& tour) {
    return tour.InDialog<CSettingsSheet>(CommandSettings, [&tour](CSettingsSheet& sheet) {
        // Goes from the last page down to page 1, so that the sheet ends on page 0. A page that
        // can't be activated ends the stop with false.
        for (int page = sheet.GetPageCount() - 1; page > 0; --page) {
            if (!sheet.SetActivePage(page))
                return false;
            tour.Picture(std::to_string(page));
        }
        return sheet.SetActivePage(0);
    });
});

} // namespace
