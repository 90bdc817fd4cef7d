// The alarms in the main frame: its timer, replies and commands.

#include "data/formula/alarms/AbsWarnPage.h"
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/formula/alarms/WarnOptionPages.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"
#include "platform/ui/View.h"

namespace
{

// ---- Quotes come in, signals go out

// A link takes one background request at a time, and other timers send some as well. If this period divided theirs, the poll would
// always come just before them and keep them waiting.
constexpr unsigned PollMilliseconds = 350;
constexpr int StepOrder = 60;

bool g_hasAnnounced[2]; // for this reply, by list: eighty signals are no reason for eighty sounds and paints

// The reply's instruments are copied first, since the next reply may come while formulas run.
template <typename Entry>
void Judge(std::span<const Entry> entries)
{
    IndexList indexes;
    for (const Entry& entry : entries) {
        const std::string_view code = text::Field(entry.code);
        const CodeRecord* record =
            entry.market > Shanghai ? g_stockTable->FindDsRecord(entry.market, code) : g_stockTable->FindCodeRecord(code, entry.market);
        if (record)
            indexes.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(record)));
    }
    std::ranges::fill(g_hasAnnounced, false);
    g_warnEngine.Judge(indexes);
}

void TakeMainQuotes()
{
    std::array<DeliveredListQuote, CWarnEngine::BatchSize> quotes;
    Judge<DeliveredListQuote>(std::span(quotes).first(std::max(g_quoteProtocol->DecodeQuoteList(quotes), 0)));
}

void TakeExtendedQuotes()
{
    std::array<wire::ExtInstrument, CWarnEngine::BatchSize> codes;
    Judge<wire::ExtInstrument>(std::span(codes).first(std::max(g_quoteProtocol->DecodeExtQuotes(codes), 0)));
}

// A minimized terminal stays so: whatever comes back from there takes the keyboard, and what the user types in another program would go
// into it as an order. A new list comes up without it; one that is there stays as the user has left it.
template <typename List>
void TellList(bool opens)
{
    if (List* list = g_modelessDialogs.Find<List>()) {
        list->PostMessage(WM_RADAR_SIGNAL);
        return;
    }
    CWnd* frame = GetMainWnd();
    if (!opens || !frame)
        return;

    // The user may be typing an order, or a code in the corner where the list comes up.
    CWnd* inUse = CWnd::GetActiveWindow();
    g_modelessDialogs.Show<List>(frame, SW_SHOWNOACTIVATE);
    if (!inUse)
        frame->FlashWindow(true);
    else if (inUse != frame)
        inUse->BringWindowToTop();
}

void Announce(WarnList list)
{
    const bool isFirst = !std::exchange(g_hasAnnounced[list == WarnList::Radar], true);
    if (list == WarnList::Conditions) {
        if (isFirst)
            PlayAlarmSound(list, g_alarms.options.sound, text::Field(g_alarms.options.soundFile));
        return TellList<CConditionListDlg>(g_alarms.options.opensList);
    }

    if (isFirst)
        PlayAlarmSound(list, g_alarms.radar.sound, text::Field(g_alarms.radar.soundFile));
    if (g_settings.alarms)
        TellList<CRadarListDlg>(g_alarms.radar.opensList);
    if (CView* page = g_viewList.ActiveView(); page && isFirst && g_warnEngine.HasRadarUnits())
        page->PostMessage(WM_RADAR_SIGNAL);
}

ChartStates::PriceAlarm FindPriceAlarm(const CodeRecord* code)
{
    const WarnStockItem* item = code ? FindWarnStockItem(*code) : nullptr;
    return item ? ChartStates::PriceAlarm { item->upPrice, item->downPrice } : ChartStates::PriceAlarm();
}

const FrameTimer pollTimer(CWarnEngine::PollTimer, PollMilliseconds, [] { g_warnEngine.Poll(); });
const FrameReply mainReply(FrameReply::MainHost, CWarnEngine::PollTag, TakeMainQuotes);
const FrameReply extendedReply(FrameReply::SecondHost, CWarnEngine::PollTag, TakeExtendedQuotes);
const FrameReply mainDays(FrameReply::MainHost, CMissingDays::ReplyTag, [] { g_warnEngine.TakeMissingDays(0); });
const FrameReply extendedDays(FrameReply::SecondHost, CMissingDays::ReplyTag, [] { g_warnEngine.TakeMissingDays(1); });
const InstrumentHolder keepsSignals([](const InstrumentHolder::Numbering& numberOf) { g_warnEngine.Renumber(numberOf); });
const LifeStep connects(LifeStep::AfterSettings, StepOrder, [] {
    g_warnEngine.Reset();
    g_warnEngine.onSignal = Announce;
    g_charts.findPriceAlarm = FindPriceAlarm;
});

// ---- Commands

void Toggle(bool& isOn)
{
    isOn = !isOn;
    g_warnEngine.Restart();
}

// False when the user declines.
bool OfferToStart(CWnd& frame, WarnList list)
{
    const bool isRadar = list == WarnList::Radar;
    bool& isOn = isRadar ? g_settings.alarms : g_settings.conditionAlarms;
    if (isOn || !(g_bHqConnected || g_bDsConnected))
        return true;

    const char* question = isRadar ? "市场雷达还没有打开,您是否想打开?" : "条件预警还没有打开,您是否想打开?";
    // It comes behind an alarm that is set: he may type on for the next share, whose initials may begin with Y.
    if (ShowMessageBox(frame.m_hWnd, question, MB_YESNO | MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION) != IDYES)
        return false;
    Toggle(isOn);
    return true;
}

void TakeChanges()
{
    WriteAlarmSettings();
    g_warnEngine.Restart();
    if (auto* list = g_modelessDialogs.Find<CRadarListDlg>())
        list->Fill(); // the settings say which signals it shows, and how
    SendToUnitViews(WM_UNIT_REPAINTALL);
}

bool RunSheet(CWnd& frame, std::string_view title, std::initializer_list<CPropertyPage*> pages)
{
    // The lists stay usable beside a sheet, and their buttons lead here, too. Two sheets would edit the same alarms.
    static bool isOpen = false;
    if (isOpen)
        return false;

    CPropertySheet sheet(title, &frame);
    sheet.m_psh.dwFlags |= PSH_NOAPPLYNOW;
    for (CPropertyPage* page : pages)
        sheet.AddPage(page);
    const AlarmSettings before = g_alarms; // some pages write at once
    isOpen = true;
    const bool isConfirmed = sheet.DoModal() == IDOK;
    isOpen = false;
    const AlarmSettings edited = std::exchange(g_alarms, before);
    TakeNewerAlarms();
    if (isConfirmed)
        TakeEditedAlarms(before, edited);
    TakeChanges();
    return isConfirmed;
}

void EditRadarSettings(CWnd& frame)
{
    COtherWarnPage kinds;
    CWarnInfoPage scope;
    if (RunSheet(frame, "市场雷达设置", { &kinds, &scope }) && !g_warnEngine.HasRadarUnits())
        OfferToStart(frame, WarnList::Radar);
}

void EditAlarmSettings(CWnd& frame)
{
    CPriceWarnPage prices;
    CFormulaWarnPage formulas;
    COtherWarn2Page notices;
    if (!RunSheet(frame, "条件预警设置", { &prices, &formulas, &notices }))
        return;
    if (g_alarms.prices.empty())
        ShowMessageBox(frame.m_hWnd, "您没有指定品种,条件预警将不会生效!", MB_ICONINFORMATION);
    else
        OfferToStart(frame, WarnList::Conditions);
}

const char* FindObstacle(const CodeRecord& code)
{
    const auto index = static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(&code));
    if (!HasLinkForQuotes({ &index, 1 }))
        return "没有连接行情,不能使用此功能!";
    if (!WarnStockItem::CanHold(code))
        return "该品种不能进行此操作!";
    if (!FindWarnStockItem(code) && g_alarms.prices.size() >= MostPriceAlarms)
        return "条件预警的品种太多,不能再加入!";
    return nullptr;
}

void EditPriceAlarm(CWnd& frame)
{
    if (InstrumentView* page = GetActiveInstrumentView())
        page->LeaveRows();
    const CodeRecord* inFront = g_stockTable->GetCodeRecord(GetActiveViewCodeIndex());
    if (!inFront)
        return;
    if (const char* obstacle = FindObstacle(*inFront)) {
        ShowMessageBox(frame.m_hWnd, obstacle, MB_ICONWARNING);
        return;
    }

    const CodeRecord code = *inFront; // a new login may come while the dialog is open
    const WarnStockItem* before = FindWarnStockItem(code);
    CPriceWarnEditDlg dialog(*inFront, before ? *before : WarnStockItem::Of(code), &frame);
    dialog.m_standsAlone = true;
    const bool isConfirmed = dialog.DoModal() == IDOK;
    TakeNewerAlarms();

    if (dialog.m_wantsDeletion)
        std::erase_if(g_alarms.prices, [&](const WarnStockItem& item) { return item.Is(code); });
    else if (!isConfirmed)
        return;
    else if (WarnStockItem* item = FindWarnStockItem(code))
        *item = dialog.m_item;
    else
        g_alarms.prices.push_back(dialog.m_item);
    TakeChanges();
    if (isConfirmed)
        OfferToStart(frame, WarnList::Conditions);
}

template <typename List, WarnList which>
void ShowList(CWnd& frame)
{
    if (g_modelessDialogs.Find<List>() || OfferToStart(frame, which))
        g_modelessDialogs.Show<List>(&frame);
}

const FrameCommand togglesRadar(
    CommandToggleRadar, [](CWnd&) { Toggle(g_settings.alarms); }, [](CCmdUI& state) { state.SetCheck(g_settings.alarms); });
const FrameCommand togglesAlarms(
    CommandToggleAlarms, [](CWnd&) { Toggle(g_settings.conditionAlarms); },
    [](CCmdUI& state) { state.SetCheck(g_settings.conditionAlarms); });
const FrameCommand setsRadar(CommandRadarSettings, EditRadarSettings);
const FrameCommand setsAlarms(CommandAlarmSettings, EditAlarmSettings);
const FrameCommand listsRadar(CommandRadarList, ShowList<CRadarListDlg, WarnList::Radar>);
const FrameCommand listsAlarms(CommandAlarmList, ShowList<CConditionListDlg, WarnList::Conditions>);
const FrameCommand setsPriceAlarm(CommandSetPriceAlarm, EditPriceAlarm);
const FrameShortcut priceAlarmKey(CommandSetPriceAlarm, ACCEL::FCONTROL, 'Y');

} // namespace
