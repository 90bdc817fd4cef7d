/*
 * Takes the tour through the alarm lists and the settings sheets. Each stop first creates a
 * CTourAlarms, which puts its own settings into g_alarms and g_settings, and whose destructor
 * brings the user's back however the stop ends.
 */
#include "data/formula/alarms/AbsWarnPage.h"
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"

namespace
{

// Radar and alarms run, silently, on a price that any share is above. Afterwards all is as the user had it.
class CTourAlarms
{
public:
    CTourAlarms()
    {
        g_alarms = {};
        g_alarms.radar.opensList = g_alarms.options.opensList = false;
        g_alarms.radar.sound = g_alarms.options.sound = SoundNone;
        g_alarms.radar.hugeAmount = smallAmount;
        if (const CodeRecord* code = g_stockTable->FindCodeRecord("600000", Shanghai))
            g_alarms.prices.emplace_back(WarnStockItem::Of(*code)).upPrice = lowestPrice;
        g_settings.alarms = g_settings.conditionAlarms = true;
        g_warnEngine.Restart();
    }

    ~CTourAlarms()
    {
        g_alarms = m_alarms;
        g_settings.alarms = m_hadRadar;
        g_settings.conditionAlarms = m_hadAlarms;
        // The engine is reset once the user's settings are back. The write comes last, so the
        // files hold them even if the tour's were saved meanwhile.
        g_warnEngine.Reset();
        WriteAlarmSettings();
    }

private:
    static constexpr float smallAmount = 10000, lowestPrice = 0.01f;
    // These initializers run before the constructor's body, so they copy the user's settings
    // before the body overwrites them.
    AlarmSettings m_alarms = g_alarms;
    bool m_hadRadar = g_settings.alarms, m_hadAlarms = g_settings.conditionAlarms;
};

template <typename List>
bool VisitList(CTour& tour, int command)
{
    return tour.InDialog<List>(command, [&](List& window) {
        const auto& list = dynamic_cast<CListCtrl&>(*window.GetDlgItem(List::SignalList));
        // Without a connection no signal may come, so opening the list is enough; otherwise a
        // first row must appear in time.
        return !g_bHqConnected || tour.WaitUntil([&] { return list.GetItemCount() > 0; });
    });
}

const TourStop listStop(440, "alarm-lists", [](CTour& tour) {
    const CTourAlarms alarms;
    if (!VisitList<CRadarListDlg>(tour, CommandRadarList))
        return false;
    g_settings.alarms = false; // the alarm needn't wait for its turn behind all shares
    g_warnEngine.Restart();
    return VisitList<CConditionListDlg>(tour, CommandAlarmList);
});

const TourStop settingsStop(441, "alarm-settings", [](CTour& tour) {
    const CTourAlarms alarms;
    const auto visitRadar = [&](CPropertySheet& sheet) {
        tour.Picture("kinds");
        return sheet.SetActivePage(1);
    };
    const auto visitAlarms = [&](CPropertySheet& sheet) {
        // The active page is looked up when the button is pressed, not when the function is made,
        // so the same helper serves the price page and, after SetActivePage(1), the formula page.
        const auto press = [&sheet](int button) { return [&sheet, button] { sheet.GetActivePage()->SendMessage(WM_COMMAND, button); }; };
        return tour.InDialog<CPriceWarnEditDlg>(press(CAbsWarnPage::EditButton)) && sheet.SetActivePage(1)
            && tour.InDialog<CFormulaWarnDlg>(press(CAbsWarnPage::AddButton)) && sheet.SetActivePage(0);
    };
    return tour.InDialog<CPropertySheet>(CommandRadarSettings, visitRadar)
        && tour.InDialog<CPropertySheet>(CommandAlarmSettings, visitAlarms);
});

} // namespace
