/*
 * Runs the condition, custom, combined and plugin screening on the made-up market, with its
 * dialogs, scheme files, ranges and saved parameters. Selections are checked either directly
 * through Hits or by way of a dialog, which gets its scheme from Load and leaves its hits in
 * ConditionBlock. Both are compared with rules written out from the days, the quotes or the
 * figures of a share. Dialogs that wait for input block their caller, so the robot's keys are
 * queued before such a dialog opens. Formulas, blocks, alarms and the host's day are global, and
 * many tests change them on purpose.
 */
#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/formula/select/CombineSelectDlg.h"
#include "data/formula/select/CondSelectDlg.h"
#include "data/formula/select/CustomSelectDlg.h"
#include "data/formula/select/PatternSelector.h"
#include "data/formula/select/Patterns.h"
#include "data/formula/select/PluginSelectDlg.h"
#include "data/formula/select/SchemeFileDlg.h"
#include "data/formula/test/BestIndexDlg.h"
#include "data/formula/test/ParamTestDlg.h"
#include "data/manage/BlockEditing.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/manage/InstrumentRanges.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/CalcBusy.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/DataChecks.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Ini.h"
#include "tests/data/formula/ScreeningFixture.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

constexpr int weekSlot = 6;

class Screening : public ScreeningFixture
{
protected:
    // Tests add blocks of their own to this global list, and the next one must not find them.
    ~Screening() override { g_userBlocks.clear(); }

    static CondSchemeRecord Rises(float days, int slot = DaySlot)
    {
        return CondSchemeRecord::Make(Formula(ConditionFormula, "连涨"), { days }, slot);
    }
    static CondSchemeRecord Falls(float days) { return CondSchemeRecord::Make(Formula(ConditionFormula, "连跌"), { days }, DaySlot); }

    // Unadjusted unless a test says otherwise, because DaysOf, from which most expectations come,
    // reads the days as they are stored.
    static IndexList Hits(const CondScheme& scheme, CCondSelector::Options options = { .isAdjusted = false })
    {
        CCondSelector selector(scheme, options);
        return Where([&](const CodeRecord& code) { return selector.IsHit(code); });
    }
    static IndexList Hits(int field, CustomComparison comparison, float value)
    {
        CCustomSelector selector({ { CustomCondRecord::Make(*FindCustomField(field), comparison, value) } }, false);
        return Where([&](const CodeRecord& code) { return selector.IsHit(code); });
    }
    static QuoteRecord Quote(const CodeRecord& code)
    {
        QuoteRecord quote {};
        g_stockTable->GetQuote(&code, &quote);
        return quote;
    }

    void Load(CScreeningDlg& dialog, SchemeKind kind, std::string_view bytes)
    {
        // SaveScheme asks before it replaces a file, and the question would end up in told, which
        // tests compare word for word.
        for (const files::Entry& older : files::Find(g_strUserPath + "方案.*"))
            files::Delete(g_strUserPath + older.name);
        SaveScheme(&dialog, kind, "方案", bytes);
        // Queued first, since the command opens the list of schemes and returns only when that is
        // closed.
        robot.Later([&] { robot.Key(VK_RETURN); });
        dialog.SendMessage(WM_COMMAND, CScreeningDlg::LoadButton);
    }
};

TEST_F(Screening, ConditionsRunWithTheirOwnValuesAndPeriods)
{
    // If both must hold, the rule is that of the longer rise; if one is enough, as in the next
    // call, that of the shorter. The order of the two conditions differs as well and must not
    // matter.
    ExpectHits(Hits({ { Rises(1), Rises(2) } }), [](const CodeRecord& code) { return HasRisen(DaysOf(code), 2); });
    ExpectHits(Hits({ { Rises(2), Rises(1) }, true }), [](const CodeRecord& code) { return HasRisen(DaysOf(code), 1); });
    ExpectHits(Hits({ { Rises(1), Rises(1, weekSlot) } }), [](const CodeRecord& code) {
        return HasRisen(DaysOf(code), 1) && HasRisen(g_stockTable->ReadLocalRecords(&code, 9, PeriodWeek), 1);
    });
    // The conditions ran with 1 and 2, yet the formula still has its own 3.
    EXPECT_EQ(Formula(ConditionFormula, "连涨").parameters[0].values[DaySlot], 3);
}

TEST_F(Screening, InASpanEachConditionMayHoldOnAnotherDay)
{
    const auto hasRisenOn = [](const CodeRecord& code, int date) {
        const Days days = DaysOf(code, date);
        // A share suspended on that date ends with an earlier day, and its older rise must not
        // count for the date.
        return HasRisen(days, 2) && days.back().date == date;
    };
    // The 12th and 13th are a weekend, so the span holds two trading days, the 10th and 11th.
    const CCondSelector::Options span { .isAdjusted = false, .firstDate = 20261210, .lastDate = 20261213 };
    ExpectHits(
        Hits({ { Rises(2) } }, span), [&](const CodeRecord& code) { return hasRisenOn(code, 20261210) || hasRisenOn(code, 20261211); });
    // No day can both rise and fall, so hits are possible only if each condition may hold on a day
    // of its own.
    EXPECT_FALSE(Hits({ { Rises(1), Falls(1) } }, span).empty());
}

TEST_F(Screening, WeeksUpToADateKnowNoLaterDividend)
{
    constexpr int friday = 20260306, wednesday = 20260311;
    for (const bool isOffline : { true, false }) {
        g_state.isOffline = isOffline;
        for (const int index : Shares()) {
            const Days days = ReadDaysUpTo(Code(index), friday, 2000);
            // Takes only shares with a day on this Friday and another after the Wednesday but
            // within its week. For the others the last bar would not have to be that of the
            // Friday.
            if (days.empty() || days.back().date != friday || DaysOf(Code(index), wednesday + 2).back().date <= wednesday)
                continue;
            ASSERT_GT(LoadBars(Code(index), { .slot = weekSlot, .lastDate = wednesday }), 0);
            const std::span<const CalcBarRecord> weeks = g_formulas->GetBars();
            // On the Wednesday its week is not over, so the last bar has to be that of the week
            // before. Its close must equal the days as adjusted up to that Friday, with nothing
            // that came later.
            EXPECT_EQ(weeks.back().Date(), friday);
            EXPECT_FLOAT_EQ(float { weeks.back().close }, Close(days));
            EXPECT_FLOAT_EQ(float { weeks.front().open }, float { days.front().open });
        }
    }
}

// As on the charts: a share's new price after a bonus issue is no fall. Up to a date, bars know no later event.
TEST_F(Screening, HoursCloseWhereTheAdjustedDaysDo)
{
    // Ten new shares for each ten on the 10th, which halves the earlier prices, and a dividend of
    // 5 for each ten on the 18th. A limit of the 15th lies between the two, so only the first may
    // have an effect.
    files::Replace(market.UserFile("hq_cache\\gbbq"),
        CSmallMarket::CapitalChanges({ { Shanghai, "600000", 20261210, GbbqExRights, { 0, 0, 10, 0 } },
            { Shanghai, "600000", 20261218, GbbqExRights, { 5, 0, 0, 0 } } }));
    ASSERT_TRUE(market.Load());
    // Looked up after the load, which fills the table anew.
    const CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    const auto closes = [&code](const BarChoice& choice) {
        std::map<int, float> last;
        LoadBars(code, choice);
        // Later bars of a day overwrite the earlier ones, so of the hours the last close of each
        // day remains and can be compared with the daily bar.
        for (const CalcBarRecord& bar : g_formulas->GetBars())
            last[bar.Date()] = bar.close;
        return last;
    };
    constexpr int hourSlot = 4, beforeIssue = 20261209;
    for (const int lastDate : { 0, 20261215 }) {
        const std::map<int, float> days = closes({ .lastDate = lastDate });
        const std::map<int, float> hours = closes({ .slot = hourSlot, .lastDate = lastDate });
        ASSERT_TRUE(hours.contains(beforeIssue));
        for (const auto& [date, close] : hours)
            EXPECT_FLOAT_EQ(close, days.at(date)) << date << " up to " << lastDate;
    }
    // Up to the 15th only the issue is known: twice the adjusted close of the day before it is the
    // stored one.
    EXPECT_FLOAT_EQ(closes({ .lastDate = 20261215 })[beforeIssue] * 2, closes({ .isAdjusted = false })[beforeIssue]);

    // The box that turns adjustment off is there for days alone.
    const int number = ImportFormula("[RISEN]\nkind=condition\nformula=\n    X:C>LLV(C,60)*1.5;\n");
    const tag_INDEXINFO& risen = *g_formulas->GetIndexInfo(ConditionFormula, number);
    // Adjustment halves the closes before the issue, which puts the last close more than 1.5 times
    // above the lowest of 60 bars. The days do without it as asked and are no hit, while the hours
    // stay adjusted and are one.
    for (const auto& [slot, isHit] : { std::pair { int { DaySlot }, false }, { hourSlot, true } })
        EXPECT_EQ(CCondSelector({ { CondSchemeRecord::Make(risen, {}, slot) } }, { .isAdjusted = false }).IsHit(code), isHit) << slot;
}

// During the day, today belongs to the last of them.
TEST_F(Screening, GroupsOfDaysAreTheSameWithAndWithoutADate)
{
    constexpr int groupSlot = 9;
    const auto datesOf = [](const CodeRecord& code, int lastDate) {
        std::vector<int> dates;
        LoadBars(code, { .slot = groupSlot, .lastDate = lastDate });
        for (const CalcBarRecord& bar : g_formulas->GetBars())
            dates.push_back(bar.Date());
        return dates;
    };
    // Groups counted from another day would end on other dates, so the whole list of dates is
    // compared and not just the number of bars.
    for (const int index : Shares())
        EXPECT_EQ(datesOf(Code(index), MadeMarketDate), datesOf(Code(index), 0)) << Code(index).code;
}

TEST_F(Screening, WhatCannotBeComputedIsNoHit)
{
    CondSchemeRecord unknown = Rises(1);
    text::SetField(unknown.code, "没有");
    EXPECT_TRUE(Hits({ { unknown } }).empty());
    const IndexList risen = Hits({ { Rises(1) } });
    // Beside a condition that can be computed, an unknown formula is passed over, although both
    // are required. Alone it lets nobody through.
    EXPECT_EQ(Hits({ { unknown, Rises(1) } }), risen);

    ASSERT_GT(risen.size(), 2u);
    // One share loses its previous close and the next its day file. Both rose before, so that they
    // are missing now is due to the lack of data.
    Code(risen[0]).prevClose = 0;
    files::Delete(GetDayFileName(Code(risen[1]).market, Code(risen[1]).code));
    EXPECT_EQ(Hits({ { Rises(1) } }), IndexList(risen.begin() + 2, risen.end()));
}

// A share with a long history and a condition that looks back over half of it, again and again.
TEST_F(Screening, AConditionThatWouldTakeTooLongLetsNothingThroughAndIsTold)
{
    const CodeRecord& code = Code(Hits({ { Rises(1) } }).at(0));
    Days days(8000, DayRecord { .open = 1, .high = 9, .low = 1, .volume = 1 });
    for (int i = 0; i < std::ssize(days); ++i) {
        // The last of the 8000 days falls on the market's date. Closes alternate between 1 and 2
        // and end with 2, so the share itself has risen on its last day.
        days[i].date = AddDays(MadeMarketDate, i + 1 - static_cast<int>(days.size()));
        days[i].close = i % 2 ? 2 : 1;
    }
    WriteDayFile(&code, days);
    std::string source = "[HEAVY]\nkind=condition\nformula=\n    X:C>0";
    // Forty mean deviations with windows of 4000 to 4039 bars, far too much work for a history of
    // 8000 days.
    for (int i = 0; i < 40; ++i)
        source += "+AVEDEV(SQRT(0-C)," + std::to_string(4000 + i) + ")";
    const CondSchemeRecord heavy =
        CondSchemeRecord::Make(*g_formulas->GetIndexInfo(ConditionFormula, ImportFormula(source + ";\n")), {}, DaySlot);

    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    for (const bool isAnyEnough : { false, true }) {
        Load(dialog, ConditionSchemes, CondScheme { { heavy, Rises(1) }, isAnyEnough }.Write());
        dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
        // Exactly one message for the whole run, not one for each share. The exchange empties the
        // list for the next round.
        EXPECT_EQ(std::exchange(told, {}), std::vector<std::string> { "有的条件公式计算量太大,算不出的品种视为不满足该条件!" });
        // If both are required nobody passes; if one is enough, the shares that have risen remain,
        // among them the one that could not be computed.
        EXPECT_EQ(Sorted(GetBlockCodes(ConditionBlock)), isAnyEnough ? Hits({ { Rises(1) } }) : IndexList());
    }
}

TEST_F(Screening, ConditionSchemesAreReadWithCare)
{
    CondScheme scheme { .isAnyEnough = true };
    // Add keeps conditions of a period together: the third one, of days, goes before the weekly
    // one, which is therefore found at index 2 below.
    for (const CondSchemeRecord& condition : { Rises(2.5f), Rises(3, weekSlot), Rises(4) })
        scheme.Add(condition);
    const std::string bytes = scheme.Write();
    // The scheme starts with two single bytes and, from offset 4 on, the number of conditions as a
    // little-endian integer, here 3.
    EXPECT_EQ(bytes.substr(0, 8), std::string("\1\1\0\0\3\0\0\0", 8));
    EXPECT_EQ(CondScheme::Read(bytes)->Write(), bytes);
    EXPECT_EQ(scheme.conditions[0].Describe() + scheme.conditions[2].Describe(), "连涨 (2.50) 日线连涨 (3) 周线");
    EXPECT_EQ(Rises(0.618f).Describe(), "连涨 (0.618) 日线");

    // With 0 in the second byte the values are whole numbers. The bits of the integer 7 are put in
    // as a float, and reading has to give 7 and not a tiny fraction.
    std::string older = CondScheme { { Rises(std::bit_cast<float>(7)) } }.Write();
    older[1] = 0;
    EXPECT_EQ(CondScheme::Read(older)->conditions[0].GetValues(), std::vector<float> { 7 });

    // One byte too few, a count of 31 or a negative one, a name without an end and values out of
    // range: each makes the whole scheme unreadable, instead of giving a part of it.
    EXPECT_FALSE(CondScheme::Read(bytes.substr(0, bytes.size() - 1)));
    for (const auto& [at, wild] : { std::pair { 4, "\x1F" }, { 7, "\x80" }, { 8, "ABCDEFGHIJKLMN" }, { 22, "\x11" }, { 90, "\x0C" } })
        EXPECT_FALSE(CondScheme::Read(std::string(bytes).replace(at, std::strlen(wild), wild))) << at;
}

TEST_F(Screening, TheDialogPutsItsHitsIntoTheBlockUnlessItIsStopped)
{
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.ShowWindow(SW_SHOW);
    // The days in the comparison below are not adjusted.
    dialog.CheckDlgButton(CScreeningDlg::AdjustCheck, BST_UNCHECKED);
    Load(dialog, ConditionSchemes, CondScheme { { Rises(1) } }.Write());
    // The damaged file is refused and the scheme loaded before stays, since the runs below still
    // use it.
    Load(dialog, ConditionSchemes, "cut");
    EXPECT_EQ(told, std::vector<std::string> { "方案文件已损坏,不能引入!" });

    const IndexList before { Shares()[0] };
    WriteBlockCodes(ConditionBlock, before);
    // Posted, so it waits in the queue until the run handles messages, and stops it from within.
    // The dialog itself stays open.
    dialog.PostMessage(WM_COMMAND, IDCANCEL);
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    EXPECT_EQ(GetBlockCodes(ConditionBlock), before);
    EXPECT_FALSE(g_bCalcBusy);
    EXPECT_TRUE(dialog.GetDlgItem(CScreeningDlg::RunButton)->IsWindowEnabled());
    // With a single condition there is nothing to choose between all and any.
    EXPECT_FALSE(dialog.GetDlgItem(CScreeningDlg::AllRadio)->IsWindowEnabled());

    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    const IndexList hits = GetBlockCodes(ConditionBlock);
    ExpectHits(hits, [](const CodeRecord& code) { return HasRisen(DaysOf(code), 1); });
    // Hits and their share of all candidates: 3 out of 12 would read 3/25.0%.
    EXPECT_EQ(
        dialog.GetDlgItemText(CScreeningDlg::HitCount), text::Format("%zu/%.1f%%", hits.size(), hits.size() * 100.0 / Shares().size()));

    Formula(ConditionFormula, "连涨").status |= UsesFutureData;
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "选股完毕. 用到未来数据,结果不可信!");
}

TEST_F(Screening, ARunThatLacksItsDataDoesNotShowTheResultOfTheOneBefore)
{
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    Load(dialog, ConditionSchemes, CondScheme { { Rises(1) } }.Write());
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    ASSERT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "选股完毕.");

    g_state.isDayDataComplete = false;
    // The host is a week ahead of the stored days, so the run finds them lacking and asks. The
    // answer is now to cancel.
    SetHostToday(g_state.tradingDate = AddDays(MadeMarketDate, 7));
    g_shell.messageBox = [](auto...) { return IDCANCEL; };
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "选股没有完成!");
    // The count of the first run has to go, or it would be taken for the result of this one.
    EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::HitCount), "");

    // RSI needs the missing days and ends like the run above. The last price comes from the quotes
    // alone, so this run completes without them.
    for (const int field : { int { FieldRsi }, int { FieldLast } }) { // of bars, and of quotes
        CCustomSelectDlg custom;
        ASSERT_TRUE(custom.Create(nullptr));
        Load(custom, CustomSchemes, CustomScheme { { CustomCondRecord::Make(*FindCustomField(field), IsAbove, 1) } }.Write());
        custom.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
        EXPECT_EQ(custom.GetDlgItemText(CScreeningDlg::StatusLabel), field == FieldRsi ? "选股没有完成!" : "选股完毕.");
    }
}

TEST_F(Screening, WhoCallsOffTheRefreshOfQuotesCallsOffTheScreening)
{
    const CRefreshThatEnds refresh(RefreshEnd::Stopped);
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    Load(dialog, ConditionSchemes, CondScheme { { Rises(1) } }.Write());
    const IndexList before { Shares()[0] };
    WriteBlockCodes(ConditionBlock, before);
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "选股没有完成!");
    // A run that is called off leaves the block as it was, and the button below can be used again.
    EXPECT_EQ(GetBlockCodes(ConditionBlock), before);
    EXPECT_TRUE(dialog.GetDlgItem(CScreeningDlg::RunButton)->IsWindowEnabled());

    int date = 0;
    EXPECT_FALSE(CPatternSelector().RunSelectToDate(&date));
}

TEST_F(Screening, TheHitsGoIntoTheirBlockAlsoWhenAnotherWasDeletedMeanwhile)
{
    constexpr int first = FirstOwnBlock, second = FirstOwnBlock + 1, third = FirstOwnBlock + 2;
    const IndexList watched { Shares()[0] };
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    for (const int block : { first, second, third })
        WriteBlockCodes(block, watched);

    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.ShowWindow(SW_SHOW);
    Load(dialog, ConditionSchemes, CondScheme { { Rises(1) } }.Write());
    robot.Later([&] {
        // From the end one up is the second of the three blocks.
        robot.Key(VK_END);
        robot.Key(VK_UP);
        dialog.PostMessage(WM_COMMAND, CScreeningDlg::DeleteButton); // greyed while the run goes on
        // Runs once the choice has been made. With the first block gone, the chosen one has its
        // number and the third has that of the second, so a run that kept the mere number would
        // overwrite the third.
        robot.Later([] { g_userBlocks.erase(g_userBlocks.begin()); });
        robot.Key(VK_RETURN);
    });
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunIntoBlockButton);
    ASSERT_EQ(g_userBlocks.size(), 2u);
    EXPECT_GT(GetBlockCodes(first).size(), 1u);
    EXPECT_EQ(GetBlockCodes(second), watched);
}

TEST_F(Screening, TheDialogsReachTheHostsDayWhateverTheClockSays)
{
    SetHostToday(AddDays(MadeMarketDate, 1));
    const auto lastDay = [](auto&& dialog) {
        dialog.Create(nullptr);
        return dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(CCondSelectDlg::EndPicker)).GetDate();
    };
    // The machine is a day behind the host, then a day ahead of it. The pickers have to end on the
    // host's day both times.
    for (const int days : { 0, 2 }) {
        const CMorningClock clock(AddDays(MadeMarketDate, days));
        EXPECT_EQ(lastDay(CCondSelectDlg()), g_nHostToday) << days;
        EXPECT_EQ(lastDay(CCombineSelectDlg(nullptr)), g_nHostToday) << days;
        EXPECT_EQ(lastDay(CPluginSelectDlg(nullptr)), g_nHostToday) << days;
        EXPECT_EQ(lastDay(CBestIndexDlg(nullptr)), g_nHostToday) << days;
    }

    CSelectIntervalDlg interval(nullptr); // the day of the smart screening
    interval.m_start = g_nHostToday;
    // Return accepts the day only if the host's today lies within the range the dialog permits.
    robot.Later([&] { robot.Key(VK_RETURN); });
    EXPECT_EQ(interval.DoModal(), IDOK);
}

TEST_F(Screening, ASpanThatReachesToTodayReachesToTheNextDay)
{
    const auto checkEnd = [](auto&& dialog) {
        dialog.Create(nullptr);
        auto& end = dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(CCondSelectDlg::EndPicker));
        const auto logInOn = [&dialog](int date) {
            SetHostToday(g_state.tradingDate = date);
            // Renumber tells an open dialog of a new day. The indexes stay the same here, so only
            // the date can have an effect.
            dialog.Renumber([](int index) { return index; });
        };
        const int next = AddDays(end.GetDate(), 3);
        logInOn(next);
        EXPECT_EQ(end.GetDate(), next);
        // An end before today was chosen on purpose and stays at the next change of day, while one
        // that stood on today moved along.
        end.SetDate(MadeMarketDate);
        logInOn(AddDays(next, 1));
        EXPECT_EQ(end.GetDate(), MadeMarketDate) << "the user's choice";
    };
    checkEnd(CCondSelectDlg());
    checkEnd(CParamTestDlg(nullptr, SystemFormula));
    checkEnd(CBestIndexDlg(nullptr));
}

TEST_F(Screening, TheOpenDialogFollowsTheFormulas)
{
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    const auto& offered = dynamic_cast<CComboBox&>(*dialog.GetDlgItem(CCondSelectDlg::FormulaCombo));
    const int before = offered.GetCount();
    // A deleted formula keeps its place in the list and is only marked, so the dialog has to look
    // at the status.
    Formula(ConditionFormula, "连涨").status |= DeletedFormula;
    dialog.SendMessage(WM_UNIT_FORMULASCHANGED);
    EXPECT_EQ(offered.GetCount(), before - 1);
}

TEST_F(Screening, AResultIsCalledOlderThanTheConditionsOnceTheyAreOthers)
{
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    const std::string two = CondScheme { { Rises(1), Rises(2) } }.Write();
    const std::pair<const char*, std::function<void()>> changes[] = {
        { "any of them", [&] { dynamic_cast<CButton&>(*dialog.GetDlgItem(CScreeningDlg::AnyRadio)).Click(); } },
        { "one less", [&] { dialog.SendMessage(WM_COMMAND, CScreeningDlg::DeleteButton); } },
        { "another formula",
            [&] {
                // With one parameter more the saved values no longer fit the formula. The count is
                // put back at once, because there is no such parameter.
                ++Formula(ConditionFormula, "连涨").parameterCount;
                dialog.SendMessage(WM_UNIT_FORMULASCHANGED);
                --Formula(ConditionFormula, "连涨").parameterCount;
            } },
    };
    for (const auto& [what, change] : changes) {
        Load(dialog, ConditionSchemes, two);
        dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
        // Merely selecting a row leaves the conditions as they are, so the result still counts as
        // current.
        dialog.SendMessage(WM_COMMAND, MAKEWPARAM(CScreeningDlg::ConditionList, LBN_SELCHANGE));
        EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "选股完毕.") << what;
        change();
        EXPECT_EQ(dialog.GetDlgItemText(CScreeningDlg::StatusLabel), "此前的结果:选股完毕.") << what;
    }
}

TEST_F(Screening, ASchemeIsReplacedOnlyWhenTheUserAgrees)
{
    CWnd owner;
    ASSERT_TRUE(SaveScheme(&owner, CombinedSchemes, "my1", "one"));
    EXPECT_EQ(GetFreeSchemeName(CombinedSchemes, "my"), "my2");
    // No comes first, while the file still holds its first content; after a yes the two cases
    // could not be told apart.
    for (const int answer : { IDNO, IDYES }) {
        g_shell.messageBox = [answer](auto...) { return answer; };
        EXPECT_EQ(SaveScheme(&owner, CombinedSchemes, "my1", "two"), answer == IDYES);
        EXPECT_EQ(files::Read(g_strUserPath + "my1.czs"), answer == IDYES ? "two" : "one");
    }
}

TEST_F(Screening, ReturnBehindADeletedSchemeDeletesNoOther)
{
    constexpr int deleteButton = 20;
    CWnd owner;
    for (const char* name : { "my1", "my2", "my3" })
        ASSERT_TRUE(SaveScheme(&owner, CombinedSchemes, name, name));
    robot.Later([&] {
        CWnd* list = CWnd::GetActiveWindow();
        robot.Click(*list->GetDlgItem(deleteButton));
        // The click leaves the focus on the delete button. Return must nevertheless load the
        // scheme that is now selected, my2, and not delete it too.
        robot.Key(VK_RETURN);
        // If the list is still open, Escape closes it, so that a failure does not keep the test
        // waiting forever.
        if (list->IsWindowVisible())
            robot.Key(VK_ESCAPE);
    });
    EXPECT_TRUE(LoadChosenScheme(&owner, CombinedSchemes, [](std::string_view bytes) { return bytes == "my2"; }));
    EXPECT_EQ(told, std::vector<std::string> { "您确定删除方案\"my1.czs\"吗?" });
}

TEST_F(Screening, WhatHasNoMinutesIsNamedOrRefused)
{
    EXPECT_FALSE(CheckLocalData({ FirstExtendedIndex }, true));
    EXPECT_EQ(told, std::vector<std::string> { "暂不支持此周期,请选择其它周期!" });
    // Among others such an instrument is only counted in the message and the check succeeds;
    // alone, as above, it is refused.
    EXPECT_TRUE(CheckLocalData({ Shares()[0], FirstExtendedIndex }, true));
    EXPECT_TRUE(told.at(1).starts_with("范围中有1个品种没有本地的分钟线"));
}

TEST_F(Screening, SchemesFollowAFormulaThatIsRenamed)
{
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    Load(dialog, ConditionSchemes, CondScheme { { Falls(1), Rises(1) } }.Write());
    SaveScheme(&dialog, ConditionSchemes, "损坏", "cut");
    // Carries nothing but the two names and so does not denote the condition formula, whose
    // conditions have to keep their name. The announcement below has the whole record and must
    // reach the file and the open dialog alike.
    AnnounceFormulaChanged({ .code = "连跌" }, { .code = "别的" });
    tag_INDEXINFO changed = Formula(ConditionFormula, "连涨");
    changed.code = "我的连涨";
    AnnounceFormulaChanged(Formula(ConditionFormula, "连涨"), changed);

    const auto renamed = [](const std::string& bytes) {
        const std::optional<CondScheme> scheme = CondScheme::Read(bytes);
        // Bytes that cannot be read are returned as they are, so that a failure shows them.
        return scheme ? scheme->conditions[0].Describe() + "|" + scheme->conditions[1].Describe() : bytes;
    };
    const std::string expected = "连跌 (1) 日线|我的连涨 (1) 日线";
    EXPECT_EQ(renamed(files::Read(g_strUserPath + "方案.cos").value()), expected);
    EXPECT_EQ(files::Read(g_strUserPath + "损坏.cos"), "cut");
    EXPECT_EQ(dynamic_cast<CListBox&>(*dialog.GetDlgItem(CScreeningDlg::ConditionList)).GetText(1), "我的连涨 (1) 日线");
}

// Otherwise a scheme would go on with the number of another parameter.
TEST_F(Screening, SavedValuesStayWithTheirParametersWhenTheFormulaGetsOthers)
{
    // Each import that changes a formula now passes its old and new form on to the saved schemes
    // and alarms.
    g_formulas->onChanged = AnnounceFormulaChanged;
    const auto give = [](const std::vector<std::string>& parameters) {
        std::string text = "[ZZC]\r\nkind=condition\r\n";
        for (const std::string& name : parameters)
            text += "parameter=" + name + ",7,1,99,1\r\n";
        files::Replace(g_strUserPath + "zzc.txt", text + "formula=\r\n    X:C>MA(C," + parameters.back() + ");\r\n");
        g_formulas->ImportFormulas(g_strUserPath + "zzc.txt", [](const std::string&) { return FormulaDouble::Replace; });
    };
    give({ "N", "M" });
    const tag_INDEXINFO& formula = Formula(ConditionFormula, "ZZC");
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    Load(dialog, ConditionSchemes, CondScheme { { CondSchemeRecord::Make(formula, { 3, 2 }, DaySlot) } }.Write());
    CCombineSelector combined;
    // The text begins with the date of eight characters and a blank, which the comparison below
    // skips with substr(9).
    combined.AddCondition({ .kind = FormulaCondition, .index = formula.number, .date = MadeMarketDate, .text = "26-12-11 ZZC (3,2)" });
    SaveScheme(&dialog, CombinedSchemes, "综合", combined.Serialize(true));
    g_alarms.formulas[0] = { .number = formula.number, .code = "ZZC", .values = { 3, 2 } };

    const struct
    {
        std::vector<std::string> parameters;
        // Values go with the names, and a new parameter starts with its default of 7: N=3 and M=2
        // become 7, 3, 2 once K stands before them. When P takes the place of M and the number
        // stays the same, it counts as renamed and keeps the 2. N, removed in between, comes back
        // with 7 and not with its former 3.
        std::string values;
    } steps[] = { { { "K", "N", "M" }, "7,3,2" }, { { "K", "M" }, "7,2" }, { { "K", "P" }, "7,2" }, { { "P" }, "2" },
        { { "P", "N" }, "2,7" } };
    for (const auto& [parameters, values] : steps) {
        give(parameters);
        const std::string described = "ZZC (" + values + ")";
        EXPECT_EQ(CondScheme::Read(files::Read(g_strUserPath + "方案.cos").value())->conditions[0].Describe(), described + " 日线");
        EXPECT_EQ(dynamic_cast<CListBox&>(*dialog.GetDlgItem(CScreeningDlg::ConditionList)).GetText(0), described + " 日线");
        const std::string bytes = files::Read(g_strUserPath + "综合.czs").value();
        ASSERT_TRUE(combined.Deserialize(bytes));
        EXPECT_EQ(combined.GetConditions()[0].text.substr(9), described);
        EXPECT_EQ(combined.Serialize(true), bytes) << "its days are those on which it is read";
        const ParameterValues ofAlarm = g_alarms.formulas[0].GetValues(formula);
        // GetValues fills a fixed number of places, of which only the first belong to the formula.
        EXPECT_EQ(FormatParameters(std::span(ofAlarm).first(parameters.size())), values);
    }
    g_alarms = {};
}

TEST_F(Screening, TheDialogChecksEveryCondition)
{
    CondSchemeRecord unknown = Rises(1);
    text::SetField(unknown.code, "没有");
    const struct
    {
        std::vector<CondSchemeRecord> conditions;
        int button;
        // In most cases a good condition stands before the bad one, so checking only the first
        // would not do. The hours are refused because a span is checked, and 30 conditions are the
        // most there can be.
        const char* refusal;
    } cases[] = {
        { {}, CScreeningDlg::RunButton, "请加入选股条件!" },
        { { Rises(1), Rises(1, 0) }, CScreeningDlg::RunButton, "暂不支持此周期,请选择其它周期!" },
        { { Rises(1), Rises(1, 4) }, CScreeningDlg::RunButton, "日线以上周期才支持历史阶段选股!" },
        { { Rises(1), unknown }, CScreeningDlg::RunButton, "组合条件中有不存在的条件!" },
        { { Falls(1), Falls(2) }, CScreeningDlg::RunButton, "条件公式不能通过编译,不能选股!" },
        { std::vector(30, Rises(1)), CScreeningDlg::AddButton, "条件太多，不能再加入!" },
    };
    Formula(ConditionFormula, "连跌").status |= FaultyFormula;
    CCondSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    dialog.CheckDlgButton(CCondSelectDlg::SpanCheck, BST_CHECKED);
    for (const auto& one : cases) {
        Load(dialog, ConditionSchemes, CondScheme { one.conditions }.Write());
        dialog.SendMessage(WM_COMMAND, one.button);
        EXPECT_EQ(std::exchange(told, {}), std::vector<std::string> { one.refusal });
    }
    // A name that leads out of the user's folder is refused.
    EXPECT_FALSE(SaveScheme(&dialog, ConditionSchemes, "..\\外面", ""));
}

TEST_F(Screening, FieldsAgreeWithTheirDefinitions)
{
    ExpectHits(Hits(FieldChange, IsAbove, 0.5f), [](const CodeRecord& code) { return Quote(code).last > Quote(code).prevClose * 1.005; });
    ExpectHits(Hits(FieldEarningsPerShare, IsBelow, 0.5f),
        [](const CodeRecord& code) { return code.finance.netProfit < 0.5 * code.finance.totalShares; });
    ExpectHits(
        Hits(FieldTurnover, IsAbove, 1), [](const CodeRecord& code) { return Quote(code).volume * 100.0 > code.floatShares * 100.0; });
    ExpectHits(Hits(FieldWr, IsAbove, 53.3f), [](const CodeRecord& code) {
        const Days days = DaysOf(code);
        float high = 0, low = 1e9f;
        // A share with fewer than ten days gets a shorter span, as last must not ask for more than
        // there is; the size is tested again below, where it is no hit.
        for (const DayRecord& day : std::span(days).last(std::min<size_t>(days.size(), 10))) {
            high = std::max(high, float { day.high });
            low = std::min(low, float { day.low });
        }
        // Multiplied instead of divided, so a range of zero does no harm. With a high of 12, a low
        // of 10 and a close of 10.9 the figure is 55, which is above 53.3.
        return days.size() >= 10 && high - Close(days) > (high - low) * 0.533;
    });
}

TEST_F(Screening, AShareAtItsLimitHasRisenByNoMoreAndNoLessThanTenPercent)
{
    const CodeRecord& code = Code(Shares()[0]);
    for (int tenths = 10; tenths < 5000; ++tenths) {
        // Closes from 1.0 to 499.9 have one decimal, so ten percent more has no more than two and
        // needs no rounding: 10.1 gives 11.11. The figure must be exactly 10 in spite of the
        // floats, or conditions with the limit of 10 would miss or add shares.
        const auto close = static_cast<float>(tenths / 10.0), limit = static_cast<float>(tenths * 0.11);
        EXPECT_EQ(GetFieldValue(FieldChange, code, { .last = limit, .prevClose = close }), 10) << close;
        EXPECT_EQ(GetFieldValue(FieldAmplitude, code, { .high = limit, .low = close, .prevClose = close }), 10) << close;
    }
}

TEST_F(Screening, AShareWithoutATradeHasNoPriceButKeepsItsValue)
{
    const std::int16_t index = Shares()[0];
    const CodeRecord& code = Code(index);
    const QuoteRecord idle { .prevClose = 10 };
    g_stockTable->SetQuote(code.market, code.index, &idle);
    EXPECT_EQ(std::ranges::count(Hits(FieldLast, IsBelow, 1000), index), 0);
    // At the previous close the value is ten times the float and so not below it. Taken at the
    // missing last price it would be 0 and a hit.
    EXPECT_EQ(std::ranges::count(Hits(FieldFloatValue, IsBelow, code.floatShares), index), 0);
    // Equality allows for a small difference, since typed values and floats seldom agree exactly.
    EXPECT_EQ(std::ranges::count(Hits(FieldPrevClose, IsEqual, 10.00005f), index), 1);
}

// Before the market opens, and of a suspended share all day.
TEST_F(Screening, WithoutATradeTodayTheLastDayCounts)
{
    constexpr int earlySeconds = (8 * 60 + 50) * 60;
    const CodeRecord& code = Code(Shares()[0]);
    // Deleted first, so that the four days written below are all there are.
    files::Delete(GetDayFileName(code.market, text::Field(code.code)));
    std::vector<DayRecord> days(4);
    for (int i = 0; i < 4; ++i) {
        const float price = static_cast<float>(10 + i);
        // Tuesday to Friday of one week, with closes of 10 to 13: exactly the three rises asked
        // for, and a single weekly bar.
        days[i] = { .date = 20261215 + i, .open = price, .high = price, .low = price, .close = price, .amount = 1000, .volume = 100 };
    }
    WriteDayFile(&code, days);
    const QuoteRecord idle { .prevClose = 13 };
    g_stockTable->SetQuote(code.market, code.index, &idle);

    EXPECT_TRUE(CCondSelector({ { Rises(3) } }, {}).IsHit(code)) << "suspended";
    clocks::SetForTest((DateToCTime(MadeMarketDate) + earlySeconds) * 1000);
    g_bHqConnected = true;
    EXPECT_TRUE(CCondSelector({ { Rises(3) } }, {}).IsHit(code));
    // The day without a trade must not appear as a fifth bar, which would also break the rise.
    EXPECT_EQ(LoadBars(code, { .lastDate = MadeMarketDate }), 4);
    EXPECT_EQ(LoadBars(code, { .slot = weekSlot }), 1);
    EXPECT_EQ(ReadDaysUpTo(code, MadeMarketDate, 9).size(), 4u);
    EXPECT_TRUE(CPatternSelector().Select(MadeMarketDate));
    EXPECT_FALSE(files::Exists(market.UserFile("tmp\\clecache.tmp"))) << "soon out of date";
    g_bHqConnected = false;
    clocks::SetForTest({});
}

// Hosts tell its H shares and what it earned for each, but no total.
TEST_F(Screening, AHongKongShareIsMeasuredByItsHShares)
{
    CodeRecord code { .market = HongKongMainBoard };
    code.kind = HongKongClass;
    code.lotSize = 1;
    code.finance.hShares = 2000;
    code.finance.staffShares = 0.5f;
    code.finance.netProfit = 900;
    const FieldPrices prices { .last = 10, .prevClose = 9, .lots = 50000 };
    EXPECT_EQ(GetFieldValue(FieldFloatValue, code, prices), 20000);
    // A lot is one share here: 50000 out of 2000 times ten thousand is 0.25 percent.
    EXPECT_EQ(GetFieldValue(FieldTurnover, code, prices), 0.25f);
    // The host's figure for each share, which lies in staffShares, is used as it is, and the
    // profit of 900 plays no part.
    EXPECT_EQ(GetFieldValue(FieldEarningsPerShare, code, prices), 0.5f);
    EXPECT_FALSE(GetFieldValue(FieldMarketValue, code, prices)); // of its A and B shares

    CCustomSelector withSmallReserves({ { CustomCondRecord::Make(*FindCustomField(FieldReservePerShare), IsBelow, 1) } }, false);
    // A figure that is not known is no hit, not even for a condition that 0 would meet.
    EXPECT_FALSE(withSmallReserves.IsHit(code));
}

TEST_F(Screening, DividendsAndTheTermsOfWarrantsAreNoFiguresOfACompany)
{
    constexpr int intangibleAssets = 11, undistributedProfit = 22;
    CodeRecord code { .market = HongKongMainBoard };
    code.finance.undistributedProfit = 0.19f;
    EXPECT_FALSE(GetFieldValue(undistributedProfit, code, {}));
    // A fresh record, so nothing of the Hong Kong share remains.
    code = { .market = Shenzhen };
    code.finance.intangibleAssets = 1.5f;
    code.finance.adjustedNetAssetsPerShare = 6.7f;
    for (const char* number : { "000001", "030001" }) {
        text::SetField(code.code, number);
        for (const int field : { intangibleAssets, int { FieldNetAssetsPerShare } })
            EXPECT_EQ(GetFieldValue(field, code, {}).has_value(), number[1] == '0') << number;
    }
}

TEST_F(Screening, ACustomConditionIsTypedSavedAndRun)
{
    CCustomSelectDlg dialog;
    ASSERT_TRUE(dialog.Create(nullptr));
    const auto answer = [&](int button, const char* typed) {
        // Each of these buttons opens a dialog and returns only when it is closed, so typing is
        // queued beforehand.
        robot.Later([&] {
            robot.Type(typed);
            robot.Key(VK_RETURN);
        });
        dialog.SendMessage(WM_COMMAND, button);
    };
    answer(CScreeningDlg::AddButton, "5");
    answer(CCustomSelectDlg::ModifyButton, "100000");
    answer(CScreeningDlg::SaveButton, "Big");
    dialog.SendMessage(WM_COMMAND, CScreeningDlg::RunButton);
    ExpectHits(GetBlockCodes(ConditionBlock), [](const CodeRecord& code) { return code.finance.totalShares > 100000; });

    // Typed as Big, but the file's name is in small letters.
    EXPECT_EQ(files::Find(market.UserFile("*.cus")).at(0).name, "big.cus");
    const std::string bytes = *files::Read(market.UserFile("big.cus"));
    ASSERT_EQ(bytes.size(), 68u);
    EXPECT_STREQ(CustomScheme::Read(bytes)->conditions[0].text, "总股本 > 100000.00万股");
    for (const int at : { 4, 8, 10 })
        EXPECT_FALSE(CustomScheme::Read(std::string(bytes).replace(at, 1, "\x7F"))) << at;
}

TEST_F(Screening, DomainsThatMakeNoSenseAreLeftOut)
{
    SaveSelectDomains(std::vector<SelectDomainRecord> { { 0, CategoryGrowthBoard, "创业板" }, { 9, 0, "" }, { 7, 3, "我的" } });
    // All three are saved as they are and the second is left out on reading, so the third moves up
    // to index 1 but keeps its name under 03 in the file.
    const std::vector<SelectDomainRecord> domains = GetScreeningDomains();
    ASSERT_EQ(domains.size(), 2u);
    EXPECT_EQ(domains[1].number, 3);
    EXPECT_EQ(ini::GetText(market.UserFile("user.ini"), "XGDomain", "Name03"), "我的");
}

TEST_F(Screening, ARangeFollowsItsBlocks)
{
    const auto ranges = [] {
        std::string all;
        for (const SelectDomainRecord& domain : GetScreeningDomains())
            all += std::string(text::Field(domain.owner)) + std::to_string(domain.number) + " ";
        return all;
    };
    CWnd owner;
    g_userBlocks = { { "甲", "JIA", {} }, { "乙", "YI", {} }, { "丙", "BING", {} } };
    // Ranges hold a number and the name of the block. Deleting the first block moves the others
    // down by one, and the saved numbers have to follow.
    SaveSelectDomains(std::vector { MakeRange(UserBlockRange, 1, "乙"), MakeRange(UserBlockRange, 2, "丙") });
    g_state.bigVolumeBlock = "JIA";
    g_state.hasBigVolumeBlock = true;
    ASSERT_TRUE(DeleteUserBlock(owner, FirstOwnBlock));
    EXPECT_EQ(ranges(), "乙0 丙1 ");
    EXPECT_FALSE(g_state.hasBigVolumeBlock) << "big orders are listed for the CSI 300 again";

    robot.Later([&] {
        robot.Type("丁");
        robot.Key(VK_RETURN);
    });
    ASSERT_TRUE(RenameUserBlock(owner, FirstOwnBlock + 1));
    EXPECT_EQ(ranges(), "乙0 丁1 ");

    ASSERT_TRUE(DeleteUserBlock(owner, FirstOwnBlock));
    EXPECT_EQ(ranges(), g_userBlocks[0].name + "0 ");

    ASSERT_TRUE(DeleteUserBlock(owner, FirstOwnBlock));
    // The new block has the number 0 that the last range had, but another name, so the old range
    // must not fall to it.
    g_userBlocks = { { "戊", "WU", {} } };
    EXPECT_EQ(ranges(), "") << "whoever chose a block that is gone doesn't mean all shares";

    // Of long names only the beginning is known: two blocks may have the same.
    g_indexBlocks.push_back(g_indexBlocks.back());
    const std::vector<BlockRef> indexes = ListRanges(IndexRange);
    SaveSelectDomains(std::span(indexes).last(2));
    // With the same name twice only the number tells the two apart, so each range has to keep its
    // own.
    EXPECT_EQ(ranges(), text::Format("%s%zu %s%zu ", indexes.back().owner, indexes.size() - 2, indexes.back().owner, indexes.size() - 1));
}

} // namespace
