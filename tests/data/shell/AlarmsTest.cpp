// An alarm on its whole way: from the dialog over the host's price to the list.

#include "data/formula/alarms/AbsWarnPage.h"
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/DeepWarnDlg.h"
#include "data/formula/alarms/RadarRules.h"
#include "data/formula/alarms/RadarUnit.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/ranking/MultiUnitDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/LinkState.h"
#include "data/store/history/BarFiles.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainStatusBar.h"
#include "quotehost/MarketEvents.h"
#include "tests/data/OwnFormula.h"
#include "tests/data/shell/Life.h"

#include <set>

namespace
{

class Alarms : public Life
{
protected:
    float MoveHostTo(int minute)
    {
        host->Clock().Set(MadeMarketDate, minute * 60, 0);
        const auto board = host->Market().Board();
        return board->QuoteOf(*board->Find(Shanghai, share)).last;
    }

    bool WaitUntilFresh()
    {
        return robot.WaitUntil([this] { return IsFresh(share.c_str()); }, patience);
    }

    // The files end with a day of long ago, when everything was cheap.
    void WatchWithoutDownload(const IndexList& watched)
    {
        for (const int index : watched) {
            const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            constexpr float cheap = 0.01f;
            const DayRecord old { .date = 20261201, .open = cheap, .high = cheap, .low = cheap, .close = cheap, .volume = 1 };
            files::Delete(GetDayFileName(code.market, text::Field(code.code)));
            ASSERT_TRUE(WriteDayFile(&code, std::span(&old, 1)));
            g_alarms.prices.push_back(WarnStockItem::Of(code));
        }
        g_alarms.formulas[0] = { .number = 0, .isEnabled = true, .code = "连涨", .values = { 1 } };
        g_alarms.formulas[1] = { .number = 0, .isEnabled = true, .code = "连跌", .values = { 1 } };
        frame->SendMessage(WM_COMMAND, CommandToggleAlarms);
    }
    static void ExpectDirections(const std::function<float(const CodeRecord*)>& closeBefore)
    {
        std::set<std::string> kinds;
        for (const RadarSignalRecord& signal : g_warnEngine.GetSignals(WarnList::Conditions)) {
            const CodeRecord* code = g_stockTable->GetCodeRecord(signal.index);
            kinds.insert(GetWarnKindName(signal.kind));
            EXPECT_EQ(GetWarnKindName(signal.kind), signal.price > closeBefore(code) ? "连续上涨" : "连续下跌") << code->code;
        }
        EXPECT_EQ(kinds.size(), 2u);
    }
    static std::int64_t CountOf(int index)
    {
        return std::ranges::count(g_warnEngine.GetSignals(WarnList::Conditions), index, &RadarSignalRecord::index);
    }

    static CodeRecord* Bank() { return g_stockTable->FindCodeRecord("600000", Shanghai); }
    static size_t Count() { return g_warnEngine.GetSignals(WarnList::Conditions).size(); }

    std::string share;
};

TEST_F(Alarms, ACrossingIsToldOnceAlsoOverALostLinkAndTheAlarmOutlivesARestart)
{
    GoOnline();
    const int start = 10 * 60, crossing = 11 * 60;
    float now = 0, later = 0;
    for (const int index : GetCategoryCodes(-1, CategoryAShares)) {
        const CodeRecord& record = *g_stockTable->GetCodeRecord(index);
        if (later != now || record.market != Shanghai)
            continue;
        share = record.code; // the first one that moves
        later = MoveHostTo(crossing);
        now = MoveHostTo(start);
    }
    ASSERT_NE(later, now);
    Find(share);
    ASSERT_TRUE(WaitUntilFresh());

    answer = IDYES;
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& dialog) {
        dialog.SendMessage(WM_COMMAND, IDOK);
        dialog.SetDlgItemText(later > now ? dialog.UpPriceEdit : dialog.DownPriceEdit, text::Format("%.2f", later));
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    robot.Key('Y', CRobot::Control);
    ASSERT_TRUE(robot.WaitUntil([] { return g_settings.conditionAlarms; }, patience));
    EXPECT_EQ(messages, (std::vector<std::string> { "请输入价量等条件(至少应输入一种条件)!", "条件预警还没有打开,您是否想打开?" }));
    frame->SetActiveWindow();
    Find("000001"); // from now on only the alarms ask for the quote
    EXPECT_EQ(Count(), 0u);

    MoveHostTo(crossing);
    ASSERT_TRUE(robot.WaitUntil([] { return Count() > 0; }, patience));
    const CWnd* window = g_modelessDialogs.Find<CConditionListDlg>();
    ASSERT_TRUE(window);
    EXPECT_EQ(
        dynamic_cast<CListCtrl&>(*window->GetDlgItem(CWarnGPDlg::SignalList)).GetItemText(0, 4), later > now ? "价位上破" : "价位下破");

    const int logins = host->RequestCount(wire::TypeLoginAlt);
    host->DropLinks(); // the next link may stand before anybody sees that this one is gone
    ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > logins && IsBack(); }, patience));
    g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord(share, Shanghai));
    EXPECT_EQ(Count(), 1u);

    g_pageServices.renumberInstruments([] {}); // as when the user edits his own instruments
    g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord(share, Shanghai));
    EXPECT_EQ(Count(), 1u);
    EXPECT_EQ(g_modelessDialogs.Find<CConditionListDlg>(), window) << "nothing new would open it again";

    ReadAlarmSettings(); // as after a kill
    ASSERT_EQ(g_alarms.prices.size(), 1u);
    EXPECT_FLOAT_EQ(g_alarms.prices[0].upPrice + g_alarms.prices[0].downPrice, later);

    TearDown();
    g_alarms = {};
    g_warnEngine.Reset();
    Start({ "connect" });
    EXPECT_TRUE(robot.WaitUntil([] { return Count() == 1; }, patience)) << "it is set, switched on and polled";
}

TEST_F(Alarms, OnesOfBothHostsArePolledTogetherAlsoAfterARestart)
{
    GoOnline();
    ASSERT_TRUE(robot.WaitUntil([] { return g_bDsConnected != 0; }, patience));
    for (const CodeRecord* code : { Bank(), g_stockTable->FindDsRecord(31, "00001"), g_stockTable->FindDsRecord(47, "IFL0") })
        g_alarms.prices.emplace_back(WarnStockItem::Of(*code)).upPrice = 0.01f;
    frame->SendMessage(WM_COMMAND, CommandToggleAlarms);
    EXPECT_TRUE(robot.WaitUntil([] { return Count() == 3; }, patience)) << Count();

    constexpr int priceCell = 2;
    auto& list = dynamic_cast<CListCtrl&>(*g_modelessDialogs.Find<CConditionListDlg>()->GetDlgItem(CWarnGPDlg::SignalList));
    for (int row = 0; row < list.GetItemCount(); ++row) {
        const bool isFuture = list.GetItemText(row, 0) == text::Field(g_stockTable->FindDsRecord(47, "IFL0")->name);
        const std::string price(text::Trim(list.GetItemText(row, priceCell)));
        EXPECT_TRUE(!isFuture || price.find('.') == price.size() - 2) << price << ": a future has one decimal everywhere";
    }

    TearDown();
    g_warnEngine.Reset();
    ini::SetInt(g_strUserPath + "syscomm.ini", "Other", "UseDS", 0); // no page asks for the second host now
    Start({ "connect" });
    EXPECT_TRUE(robot.WaitUntil([] { return Count() == 3; }, patience)) << Count();
}

TEST_F(Alarms, AListSaysThatItsHostIsGone)
{
    GoOnline();
    ASSERT_TRUE(robot.WaitUntil([] { return g_bDsConnected != 0; }, patience));
    g_settings.alarms = g_settings.conditionAlarms = true;
    const auto captions = [&] {
        std::string all;
        for (CWnd* list :
            std::initializer_list<CWnd*> { g_modelessDialogs.Find<CRadarListDlg>(), g_modelessDialogs.Find<CConditionListDlg>() }) {
            list->SendMessage(WM_TIMER);
            all += list->GetWindowText();
        }
        return all;
    };
    frame->SendMessage(WM_COMMAND, CommandRadarList);
    frame->SendMessage(WM_COMMAND, CommandAlarmList);
    EXPECT_EQ(captions(), "市场雷达[运行中]条件预警[运行中]");
    g_alarms.prices = { WarnStockItem::Of(*g_stockTable->FindDsRecord(47, "IFL0")) };
    g_bHqConnected = 0;
    EXPECT_EQ(captions(), "市场雷达[行情未连接]条件预警[运行中]");
    g_alarms.prices.push_back(WarnStockItem::Of(*Bank()));
    EXPECT_EQ(captions(), "市场雷达[行情未连接]条件预警[行情未连接]");
}

TEST_F(Alarms, FormulasCompareTodayWithYesterdayThoughItWasNotDownloaded)
{
    GoOnline();
    ASSERT_TRUE(robot.WaitUntil([] { return g_bDsConnected != 0; }, patience));
    IndexList watched = GetCategoryCodes(-1, CategoryAShares);
    for (const auto& [market, code] : { std::pair(31, "00001"), { 47, "IFL0" } })
        watched.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(code, market)));
    std::map<int, float> lastWeek;
    for (const int index : watched)
        lastWeek[index] = g_stockTable->ReadLastRecords(g_stockTable->GetCodeRecord(index), 2, PeriodWeek, 0, 1).front().close;
    WatchWithoutDownload(watched);

    const auto isTold = [&](int index) { return CountOf(index) > 0; };
    const auto areTold = [&] { return std::ranges::count_if(watched, isTold) > 10 && isTold(watched.end()[-2]) && isTold(watched.back()); };
    constexpr int weekSlot = DaySlot + 1;
    const std::pair<int, bool> cases[] = { { DaySlot, false }, { DaySlot, true }, { weekSlot, false } };
    for (const auto& [slot, areTablesOld] : cases) { // as when a dialog was left open over night
        g_state.isTableStale = areTablesOld;
        g_alarms.formulas[0].period = g_alarms.formulas[1].period = slot;
        g_warnEngine.Reset();
        EXPECT_TRUE(robot.WaitUntil(areTold, patience));
        ExpectDirections([&](const CodeRecord* code) {
            return slot == DaySlot ? g_stockTable->GetPrevClose(code) : lastWeek[g_stockTable->GetGlobalIndex(code)];
        });
    }
}

TEST_F(Alarms, FormulasAskAnewForTheDaysThatALostLinkOwed)
{
    GoOnline();
    const IndexList watched = GetCategoryCodes(-1, CategoryAShares);
    const int asked = host->RequestCount(wire::TypeBars), logins = host->RequestCount(wire::TypeLoginAlt);
    host->SetBehaviour({ .silentTypes = { wire::TypeBars } });
    WatchWithoutDownload(watched);
    ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeBars) > asked; }, patience));
    host->SetBehaviour({});
    host->DropLinks();
    ASSERT_TRUE(robot.WaitUntil([&] { return host->RequestCount(wire::TypeLoginAlt) > logins && IsBack(); }, patience));
    EXPECT_TRUE(robot.WaitUntil([] { return Count() > 10; }, patience));
}

TEST_F(Alarms, FormulasKnowTodayWhenTheirDaysCameBeforeItBegan)
{
    constexpr int night = 1800, morning = 10 * 3600;
    StartHost(MadeMarketDate, night);
    Start({ "connect" });
    ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, patience));
    const IndexList watched = GetCategoryCodes(-1, CategoryAShares);
    WatchWithoutDownload(watched);
    const auto areTold = [&] { return std::ranges::count_if(watched, [](int index) { return CountOf(index) > 0; }) > 10; };
    ASSERT_TRUE(robot.WaitUntil(areTold, patience));

    HearMessages();
    Find("600000");
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& dialog) { // which holds back the tables of the new day
        host->Clock().Set(MadeMarketDate, morning, 0);
        g_hostClockOffset[0] += morning - night;
        g_warnEngine.Reset();
        EXPECT_TRUE(robot.WaitUntil(areTold, patience));
        EXPECT_TRUE(g_state.isTableStale);
        ExpectDirections([](const CodeRecord* code) { return g_stockTable->GetPrevClose(code); });
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandSetPriceAlarm);
    g_hostClockOffset[0] = 0;
}

TEST_F(Alarms, AFormulaThatIsChangedAfterTheCloseIsTriedAtOnce)
{
    const auto formula = [](const char* condition) {
        return text::Format("[UPP]\r\nkind=condition\r\nformula=\r\n    X:%s;\r\n", condition);
    };
    constexpr int evening = 18 * 3600;
    StartHost(MadeMarketDate, evening);
    Start({ "connect" });
    ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, patience));
    ASSERT_GE(ImportFormula(formula("CLOSE<0")), 0);
    g_alarms.formulas[0] = { .number = 0, .isEnabled = true, .code = "UPP" };
    WarnStockItem& item = g_alarms.prices.emplace_back(WarnStockItem::Of(*Bank()));
    item.upPrice = 0.01f; // shows when the quote has come
    frame->SendMessage(WM_COMMAND, CommandToggleAlarms);
    ASSERT_TRUE(robot.WaitUntil([] { return Count() == 1; }, patience));

    RewriteFormula(formula("CLOSE>0"));
    frame->SendMessage(WM_UNIT_FORMULASCHANGED); // as the manager of formulas tells it
    EXPECT_TRUE(robot.WaitUntil([] { return Count() == 2; }, patience));
}

TEST_F(Alarms, ChartsOfAllPagesDrawThePricesThatWereSetOnAnother)
{
    Start({ "offline" });
    HearMessages();
    g_settings.conditionAlarms = true; // nothing offers to start it
    OpenCodeInCurrentComView(Bank());
    frame->SendMessage(WM_COMMAND, CommandIntradayPage);
    robot.Rest();
    const CView* page = g_viewList.ActiveView();
    frame->SendMessage(WM_COMMAND, CommandQuotesPage);
    robot.Rest();
    ASSERT_NE(g_viewList.ActiveView(), page);
    std::set<const CodeRecord*> drawn;
    g_charts.findPriceAlarm = [&](const CodeRecord* code) {
        drawn.insert(code);
        return ChartStates::PriceAlarm();
    };
    InDialog<CPropertySheet>([](CPropertySheet& sheet) { sheet.PressButton(IDOK); });
    frame->SendMessage(WM_COMMAND, CommandAlarmSettings);
    EXPECT_TRUE(drawn.contains(Bank()));
}

TEST_F(Alarms, TheUpperArrowsRaiseThePrice)
{
    Start({ "offline" });
    CPriceWarnEditDlg dialog(*Bank(), { .upPrice = 5 }, frame);
    const auto raise = [&](int spin) {
        CWnd& arrows = *dialog.GetDlgItem(spin);
        robot.Click(arrows, { arrows.GetClientRect().Width() / 2, 3 });
    };
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg&) {
        raise(dialog.UpPriceSpin);
        raise(dialog.UpPercentSpin + 1);
        EXPECT_EQ(dialog.GetDlgItemText(dialog.UpPriceEdit), "5.01");
        EXPECT_EQ(dialog.GetDlgItemText(dialog.DownPriceEdit), text::Format("%.2f", g_stockTable->GetPrevClose(Bank()) * 1.01));
        dialog.EndDialog(IDCANCEL);
    });
    dialog.DoModal();
}

TEST_F(Alarms, TheListOfInstrumentsTakesEachOnceUpToItsLimitAndLosesTheChosenRows)
{
    Start({ "offline" });
    HearMessages();
    IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    const auto codeOf = [&](size_t share) { return std::string(g_stockTable->GetCodeRecord(shares[share])->code); };
    g_alarms.prices.resize(MostPriceAlarms - 3);
    g_alarms.prices[1] = WarnStockItem::Of(*g_stockTable->GetCodeRecord(shares[0]));
    ASSERT_TRUE(WriteAlarmSettings());
    const std::string path = g_strUserPath + "col_warn3.dat", written = *files::Read(path);
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        CPropertyPage& page = *sheet.GetActivePage();
        InDialog<CSelectInstrumentDlg>([&](CSelectInstrumentDlg& choice) {
            choice.m_chosen = shares;
            choice.EndDialog(IDOK);
        });
        page.SendMessage(WM_COMMAND, CAbsWarnPage::AddButton);
        page.SendMessage(WM_COMMAND, CAbsWarnPage::AddButton);

        auto& list = dynamic_cast<CListCtrl&>(*page.GetDlgItem(CAbsWarnPage::AlarmList));
        list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED); // besides the last
        page.SendMessage(WM_COMMAND, CAbsWarnPage::RemoveButton);
        EXPECT_EQ(list.GetItemCount(), 2998);
        EXPECT_EQ(list.GetItemText(0, 0) + list.GetItemText(2996, 0) + list.GetItemText(2997, 0), codeOf(0) + codeOf(1) + codeOf(2));
        files::Replace(path, written.substr(0, written.size() - sizeof(WarnStockItem))); // by another program
        sheet.EndDialog(IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandAlarmSettings);
    EXPECT_EQ(messages, (std::vector<std::string> { "仅加入了前面3000只品种.", "预警品种数太多，不能再添加!" }));
    EXPECT_EQ(g_alarms.prices.size(), MostPriceAlarms - 4) << "the sheet was cancelled: only the other program has changed them";
}

TEST_F(Alarms, AConfirmedSheetKeepsWhatAnotherProgramOfTheFolderHasSetMeanwhile)
{
    Start({ "offline" });
    g_settings.conditionAlarms = true; // nothing offers to start it
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    const auto alarmOf = [&](size_t share) { return WarnStockItem::Of(*g_stockTable->GetCodeRecord(shares[share])); };
    const auto codes = [] {
        std::string all;
        for (const WarnStockItem& item : g_alarms.prices)
            all += std::string(text::Field(item.code)) + (item.upPrice > 0 ? "+ " : " ");
        return all;
    };
    const std::string path = g_strUserPath + "col_warn3.dat";
    g_alarms.prices = { alarmOf(0), alarmOf(1), alarmOf(3) };
    g_alarms.prices[1].upPrice = 100;
    g_alarms.radar.seriesTrades = 7;
    ASSERT_TRUE(WriteAlarmSettings());
    const std::string ofOther = *files::Read(path);
    const std::string wanted = std::string(text::Field(alarmOf(1).code)) + "+ " + std::string(text::Field(alarmOf(3).code)) + " ";

    g_alarms.prices = { alarmOf(0), alarmOf(1) };
    g_alarms.radar.seriesTrades = 3;
    ASSERT_TRUE(WriteAlarmSettings());
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        files::Replace(path, ofOther);
        CPropertyPage& page = *sheet.GetActivePage();
        dynamic_cast<CListCtrl&>(*page.GetDlgItem(CAbsWarnPage::AlarmList)).SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        page.SendMessage(WM_COMMAND, CAbsWarnPage::RemoveButton);
        frame->KeepSettings(); // as once a second
        EXPECT_EQ(files::Read(path), ofOther) << "nothing is confirmed yet";
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandAlarmSettings);
    EXPECT_EQ(codes(), wanted);
    EXPECT_EQ(g_alarms.radar.seriesTrades, 7);
    ReadAlarmSettings();
    EXPECT_EQ(codes(), wanted) << "in the file, too";
}

TEST_F(Alarms, TheRadarsSheetKeepsItsChoiceOnlyWhenConfirmed)
{
    constexpr int ownListRadio = 1848, soundFileEdit = 1504;
    Start({ "offline" });
    g_settings.alarms = true; // nothing offers to start it
    text::SetField(g_alarms.radar.soundFile, "\\tmp\\radar.wav");
    for (const int button : { IDCANCEL, IDOK }) {
        InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
            EXPECT_EQ(sheet.GetActivePage()->GetDlgItemText(soundFileEdit), "/tmp/radar.wav");
            sheet.SetActivePage(1);
            robot.Click(*sheet.GetActivePage()->GetDlgItem(ownListRadio));
            sheet.PressButton(button);
        });
        frame->SendMessage(WM_COMMAND, CommandRadarSettings);
        EXPECT_EQ(g_alarms.options.radarScope == ScopeOwnList, button == IDOK);
        EXPECT_EQ(text::Field(g_alarms.radar.soundFile), "\\tmp\\radar.wav");
    }
}

TEST_F(Alarms, AListsButtonOpensNoSecondSheetOverTheFirst)
{
    Start({ "offline" });
    for (const int command : { CommandAlarmSettings, CommandRadarSettings }) {
        InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
            robot.Later([&sheet] {
                auto& inFront = dynamic_cast<CPropertySheet&>(*CWnd::GetActiveWindow());
                EXPECT_EQ(&inFront, &sheet);
                inFront.PressButton(IDCANCEL);
                sheet.PressButton(IDCANCEL);
            });
            frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        });
        frame->SendMessage(WM_COMMAND, CommandAlarmSettings);
    }
}

TEST_F(Alarms, ListsThatWereLeftOnALargerScreenStandApartOnThisOne)
{
    Start({ "offline" });
    for (const char* section : { "WarnGPDlg", "TJWarnGPDlg" }) {
        for (const char* key : { "left", "top" })
            ini::SetInt(g_strUserPath + "user.ini", section, key, 9000);
    }
    CRect radar, conditions;
    g_modelessDialogs.Show<CRadarListDlg>(frame)->GetWindowRect(&radar);
    g_modelessDialogs.Show<CConditionListDlg>(frame)->GetWindowRect(&conditions);
    EXPECT_GE(radar.top, conditions.bottom);
}

TEST_F(Alarms, ACodeThatIsTypedIntoTheirListOpensItsInstrument)
{
    Start({ "offline" });
    frame->ShowWindow(SW_SHOWMINIMIZED);
    g_modelessDialogs.Show<CConditionListDlg>(frame)->GetDlgItem(CWarnGPDlg::SignalList)->SetFocus();
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        EXPECT_FALSE(frame->IsIconic()) << "it is for a page that nobody sees";
        EXPECT_FALSE(CWnd::GetFocus()->TakesInputMethod()) << "it would compose the rest of some initials";
        robot.Type("00001");
        robot.Key(VK_RETURN);
    });
    robot.Type("0");
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "000001");
    EXPECT_TRUE(g_modelessDialogs.Find<CConditionListDlg>());

    g_modelessDialogs.Find<CConditionListDlg>()->GetDlgItem(CWarnGPDlg::SignalList)->SetFocus();
    robot.Key(VK_F3);
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "999999") << "keys of the pages do nothing there";
}

TEST_F(Alarms, AWindowBesideThePagesLeavesItsRowOnceAnOrderIsTyped)
{
    GoOnline();
    g_settings.alarms = true;
    g_alarms.radar.sound = SoundNone;
    const QuoteRecord quote { .prevClose = 10, .last = 10, .currentVolume = 50'000'000 };
    g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
    g_warnEngine.Judge({ static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(Bank())) });
    g_deepWarnRecords = { { Shanghai, "600000", BigTrade } };
    auto& radar = dynamic_cast<CListCtrl&>(*g_modelessDialogs.Show<CRadarListDlg>(frame)->GetDlgItem(CWarnGPDlg::SignalList));
    auto& monitor = *g_modelessDialogs.Show<CDeepWarnDlg>(frame);
    frame->SendMessage(WM_COMMAND, CommandRankings);
    auto& rankings = *g_modelessDialogs.Find<CMultiUnitDlg>();
    ASSERT_TRUE(robot.WaitUntil([&] { return rankings.GetUnit().GetBox(0).count > 0; }, patience));

    const std::pair<CWnd*, std::function<bool()>> windows[] = {
        { &radar, [&] { return radar.GetNextItem(-1, LVNI_SELECTED) >= 0; } },
        { &monitor, [&] { return monitor.GetList().SelectedCode() != nullptr; } },
        { &rankings, [&] { return rankings.GetUnit().GetCurrentStockIndex() >= 0; } },
    };
    for (const auto& [window, isRowLit] : windows) {
        window->SetFocus();
        robot.Key(VK_DOWN);
        EXPECT_TRUE(isRowLit()) << window->GetWindowText();
        InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) { robot.Key(VK_ESCAPE); });
        robot.Type("2");
        robot.Rest();
        EXPECT_FALSE(isRowLit()) << window->GetWindowText();
    }
    g_deepWarnRecords.clear();
}

TEST_F(Alarms, AListComesUpWhereItWasLeftAlsoBelowThePage)
{
    Start({ "offline" });
    CRect page;
    g_viewList.ActiveView()->GetWindowRect(&page);
    const CPoint left(100, page.bottom - 50);
    ini::SetInt(g_strUserPath + "user.ini", "WarnGPDlg", "left", left.x);
    ini::SetInt(g_strUserPath + "user.ini", "WarnGPDlg", "top", left.y);
    CPoint corner;
    g_modelessDialogs.Show<CRadarListDlg>(frame)->ClientToScreen(&corner);
    EXPECT_EQ(corner, left);
}

TEST_F(Alarms, ListsThatAreOpenAsTheProgramEndsComeUpWhereTheyWere)
{
    const auto cornersOf = [&] {
        CPoint radar, monitor;
        g_modelessDialogs.Show<CRadarListDlg>(frame)->ClientToScreen(&radar);
        g_modelessDialogs.Show<CDeepWarnDlg>(frame)->ClientToScreen(&monitor);
        return std::vector { radar, monitor };
    };
    Start({ "offline" });
    cornersOf();
    g_modelessDialogs.Find<CRadarListDlg>()->MoveWindow(120, 90, 400, 200);
    g_modelessDialogs.Find<CDeepWarnDlg>()->MoveWindow(240, 130, 300, 200);
    const std::vector<CPoint> left = cornersOf();
    TearDown();
    Start({ "offline" });
    EXPECT_EQ(cornersOf(), left);
}

TEST_F(Alarms, ARadarUnitKeepsTheRadarRunningAndItsChoiceStaysWithTheSignal)
{
    constexpr int firstRow = 49, rowStep = 19;
    Start({ "offline" });
    g_alarms.radar.sound = SoundNone;
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    const auto tradeHugely = [&](size_t share) {
        const CodeRecord& code = *g_stockTable->GetCodeRecord(shares[share]);
        QuoteRecord quote {};
        quote.prevClose = quote.last = 10;
        quote.currentVolume = 5000;
        g_stockTable->SetQuote(code.market, code.index, &quote);
        g_warnEngine.Judge({ shares[share] });
    };
    const UnitCreateBlock block { .Host = frame, .Type = RADAR_UNIT };
    auto unit = std::make_unique<CRadarUnit>(&block);
    const auto choose = [&](int row) {
        unit->ProcessMsg(WM_LBUTTONDOWN, 0, MAKELPARAM(50, firstRow + row * rowStep + 5));
        return unit->ProcessMsg(WM_UNIT_GETCODE, 0, 0);
    };
    unit->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(300, firstRow + 2 * rowStep));
    EXPECT_EQ(choose(0), -1);

    for (const size_t share : { 0, 1, 2 })
        tradeHugely(share);
    unit->ProcessMsg(WM_RADAR_SIGNAL, 0, 0);
    EXPECT_EQ(choose(1), shares[2]);
    tradeHugely(3);
    unit->ProcessMsg(WM_RADAR_SIGNAL, 0, 0);
    EXPECT_EQ(unit->ProcessMsg(WM_UNIT_GETCODE, 0, 0), shares[2]);
    unit->ProcessMsg(WM_KEYDOWN, VK_UP, 0);
    EXPECT_EQ(choose(0), shares[0]);
    unit->ProcessMsg(WM_KEYDOWN, VK_DOWN, 0);
    EXPECT_EQ(choose(1), shares[3]);

    unit.reset();
    tradeHugely(4);
    EXPECT_EQ(g_warnEngine.GetSignals(WarnList::Radar).size(), 4u);
    EXPECT_FALSE(g_modelessDialogs.Find<CRadarListDlg>()) << "the switch is off";

    // With it on each signal sees to it that there is a list. What the user has minimized stays so.
    g_settings.alarms = true;
    g_alarms.radar.opensList = 1;
    tradeHugely(5);
    ASSERT_TRUE(g_modelessDialogs.Find<CRadarListDlg>());
    g_modelessDialogs.Find<CRadarListDlg>()->ShowWindow(SW_SHOWMINIMIZED);
    for (const int how : { SW_RESTORE, SW_SHOWMINIMIZED }) {
        frame->ShowWindow(how);
        tradeHugely(how == SW_RESTORE ? 6 : 7);
        robot.Rest();
        EXPECT_TRUE(g_modelessDialogs.Find<CRadarListDlg>()->IsIconic()) << how;
    }
    frame->ShowWindow(SW_RESTORE);
    frame->SendMessage(WM_COMMAND, CommandRadarList);
    CWnd& list = *g_modelessDialogs.Find<CRadarListDlg>();
    EXPECT_FALSE(list.IsIconic());
    const auto& rows = dynamic_cast<CListCtrl&>(*list.GetDlgItem(CWarnGPDlg::SignalList));
    EXPECT_TRUE(robot.WaitUntil([&] { return rows.GetItemCount() == 7; })) << rows.GetItemCount();
    list.SetActiveWindow();
    robot.Key(VK_ESCAPE);
    robot.Rest();
    ASSERT_FALSE(g_modelessDialogs.Find<CRadarListDlg>());
    frame->ShowWindow(SW_SHOWMINIMIZED);
    tradeHugely(8);
    ASSERT_TRUE(g_modelessDialogs.Find<CRadarListDlg>());
    EXPECT_FALSE(g_modelessDialogs.Find<CRadarListDlg>()->IsIconic());
    EXPECT_TRUE(frame->IsIconic()) << "it would take the keyboard from another program";
}

TEST_F(Alarms, TheStatusBarCountsWhatTheRadarShows)
{
    Start({ "offline" });
    g_settings.alarms = true;
    g_alarms.radar = { .findsHugeAmount = false, .opensList = false, .findsSeries = true, .sound = SoundNone };
    const QuoteRecord quote { .prevClose = 10, .last = 10, .currentVolume = 10000000 };
    g_stockTable->SetQuote(Bank()->market, Bank()->index, &quote);
    g_warnEngine.CheckRadarSignal(*Bank());

    auto& bar = dynamic_cast<CMainStatusBar&>(*frame->GetControlBar(0xE801));
    for (const auto& [findsBigVolume, shown] : { std::pair(true, "雷达 1"), { false, "雷达" } }) {
        g_alarms.radar.findsBigVolume = findsBigVolume;
        bar.ShowState();
        EXPECT_EQ(bar.GetPaneText(CMainStatusBar::AlarmPane), shown);
    }
}

TEST_F(Alarms, TheMonitorIsPagedFollowsThePageAndShowsOnlyTheWantedKinds)
{
    constexpr int surge = 4, plunge = 5, firstKindCheck = 1550;
    Start({ "offline" });
    g_deepWarnRecords.assign(100, { Shanghai, "600000", surge });
    g_deepWarnRecords.back() = { Shenzhen, "000001", plunge };
    frame->SendMessage(WM_COMMAND, CommandMonitorWindow);
    robot.Rest();
    CDeepWarnDlg& monitor = *g_modelessDialogs.Find<CDeepWarnDlg>();
    const CDeepWarnList& list = monitor.GetList();
    const CPoint topRow(50, 25), allButton(10, 8), favoritesButton(70, 8), currentButton(100, 8);
    const int top = list.HitTestDeepWarnItem(topRow);
    robot.Key(VK_PRIOR);
    EXPECT_EQ(list.SelectedCode(), g_stockTable->FindCodeRecord("000001", Shenzhen));
    robot.Key(VK_PRIOR);
    EXPECT_EQ(list.HitTestDeepWarnItem(topRow), top - (100 - top));

    robot.DoubleClick(monitor, topRow);
    EXPECT_EQ(CodeInFront(), "600000");
    robot.Click(monitor, currentButton);
    EXPECT_EQ(list.Count(), 99);
    OpenCodeInCurrentComView(g_stockTable->FindCodeRecord("000001", Shenzhen));
    EXPECT_TRUE(robot.WaitUntil([&] { return list.Count() == 1; }, patience));
    robot.Click(monitor, favoritesButton);
    EXPECT_EQ(list.Count(), 0);
    frame->SendMessage(WM_COMMAND, CommandAddToFavorites);
    EXPECT_TRUE(robot.WaitUntil([&] { return list.Count() == 1; }));

    robot.Click(monitor, allButton);
    robot.Rest();
    const CPoint bottomRow(50, 25 + 15 * (CDeepWarnList::RowsIn(monitor.GetClientRect().Height()) - 1));
    robot.Click(monitor, bottomRow);
    g_deepWarnRecords.push_back({ Shanghai, "600000", surge });
    monitor.Refilter();
    OpenCodeInCurrentComView(g_stockTable->FindCodeRecord("600000", Shanghai));
    robot.Rest();
    monitor.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(bottomRow.x, bottomRow.y)); // the second click, on the new record
    EXPECT_EQ(CodeInFront(), "000001");
    g_deepWarnRecords.pop_back();

    frame->SetActiveWindow();
    InDialog<CDialog>([](CDialog& settings) {
        settings.CheckDlgButton(firstKindCheck + plunge, BST_UNCHECKED);
        settings.SendMessage(WM_COMMAND, IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandMonitorSettings);
    EXPECT_EQ(list.Count(), 99);
    g_deepWarnRecords.clear();
}

// What follows a login waits until the user closes his dialog, while the link has been at the new day since the morning.
TEST_F(Alarms, TheMonitorForgetsItsRowsWhenTheHostBeginsANewDay)
{
    constexpr int surge = 4;
    Start({ "offline" });
    frame->SendMessage(WM_COMMAND, CommandMonitorWindow);
    robot.Rest();
    CDeepWarnDlg& monitor = *g_modelessDialogs.Find<CDeepWarnDlg>();
    g_deepWarnRecords.assign(1, { Shanghai, "600000", surge });
    monitor.Refilter();
    ASSERT_EQ(monitor.GetList().Count(), 1);
    ++g_HostOptions.tradingDate;
    EXPECT_TRUE(robot.WaitUntil([&] { return monitor.GetList().Count() == 0; }, patience));
}

TEST_F(Alarms, TheHostTellsOfARaidOnlyWhereAShareIsAtItsLimit)
{
    constexpr size_t raidSlot = 10;
    StartHost(MadeMarketDate, 15 * 3600);
    const auto board = host->Market().Board();
    for (const MarketSignal& signal : SignalsOf(*board)) {
        const bool isRaid = signal.values.size() > raidSlot && signal.values[raidSlot] > 0;
        EXPECT_TRUE(!isRaid || signal.day->LastAt(signal.second) == CMarket::LimitOf(signal.day->Of(), signal.day->Bar().reference, true));
    }
}

TEST_F(Alarms, TheRadarFindsThingsOfSeveralKindsInTheLocalMarket)
{
    GoOnline();
    g_alarms.radar.opensList = 0;
    g_alarms.radar.sound = 0;
    g_settings.alarms = true;
    std::set<int> kinds;
    for (int minute = 13 * 60; minute < 15 * 60; ++minute) {
        host->Clock().Set(MadeMarketDate, minute * 60 + 30, 0);
        const auto board = host->Market().Board();
        for (const int index : GetCategoryCodes(-1, CategoryAShares)) {
            CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            kinds.insert(EvalRadar(code, board->QuoteOf(*board->Find(code.market, code.code)), g_alarms.radar));
        }
    }
    kinds.erase(WarnNothing);
    EXPECT_GE(kinds.size(), 3u) << testing::PrintToString(kinds);
    g_alarms = {};
}

} // namespace
