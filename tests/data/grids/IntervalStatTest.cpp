/*
 * Tests the statistics over a range of bars by opening the dialog modally and reading its controls
 * as text. DoModal blocks, so the checks are queued with robot.Later beforehand and end the dialog
 * themselves. The fixture's share and three bars are the common input: a test alters them first,
 * then hands them over through SetRange, sometimes with SetRawBars for the unadjusted bars.
 * Further tests move the date pickers, supply older days through TakeOlder and press a button
 * whose callback is swapped for the test and put back afterwards. The last two turn to the pattern
 * search, which ranks shares by how alike their closes run.
 */
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/manage/IntervalStatDlg.h"
#include "modules/qzvdeep/MatchDlg.h"
#include "platform/base/NoticeFlags.h"
#include "tests/data/formula/ScreeningFixture.h"

namespace
{

using Dlg = CIntervalStatDlg;

class IntervalStat : public ScreeningFixture
{
protected:
    IntervalStat()
    {
        // A copy, so that tests can change the share without touching the fixture's table.
        share = Code(Shares()[0]);
        text::SetField(share.code, "000999"); // without capital changes
        // Counted in units of 10,000, so this is 1,000,000 shares: the 50,000 traded on the last
        // two bars make a turnover of 5.00%.
        share.floatShares = 100;
    }

    // Runs look inside the dialog's message loop and cancels the dialog afterwards. The queued
    // lambda holds references to locals, which is sound because DoModal returns only after
    // EndDialog. Indexes first and last are both inclusive.
    void Visit(int first, int last, int period, const std::function<void(Dlg&)>& look)
    {
        Dlg dialog;
        dialog.SetRange(&share, bars, first, last, period);
        robot.Later([&] {
            look(dialog);
            dialog.EndDialog(IDCANCEL);
        });
        dialog.DoModal();
    }
    // Ends each text with a bar, so an empty control still leaves its mark: ten blank controls
    // read as ten bars.
    static std::string Read(Dlg& dialog, std::initializer_list<int> controls)
    {
        std::string texts;
        for (const int control : controls)
            texts += dialog.GetDlgItemText(control) + "|";
        return texts;
    }

    static CDateTimeCtrl& Picker(Dlg& dialog, int id) { return dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(id)); }
    // Sets the date, then sends the notice a picker gives when the user changes it. Only the NMHDR
    // part exists here, not a whole NMDATETIMECHANGE, so the handler must take the date from the
    // control and not from the notice.
    static void Choose(Dlg& dialog, int picker, int date)
    {
        Picker(dialog, picker).SetDate(date);
        NMHDR notice { Picker(dialog, picker).m_hWnd, static_cast<std::uintptr_t>(picker), DTN_DATETIMECHANGE };
        dialog.SendMessage(WM_NOTIFY, static_cast<WPARAM>(picker), reinterpret_cast<LPARAM>(&notice));
    }

    CodeRecord share;
    // The 19th and 20th are a weekend without bars, which lets the date tests choose a day that
    // has none.
    Days bars = {
        { .date = 20261217, .open = 9, .high = 10, .low = 9, .close = 10, .amount = 95000, .volume = 10000 },
        { .date = 20261218, .open = 10.5, .high = 12, .low = 10, .close = 11, .amount = 220000, .volume = 20000 },
        { .date = 20261221, .open = 11, .high = 13, .low = 11, .close = 12, .amount = 360000, .volume = 30000 },
    };
};

TEST_F(IntervalStat, SumsTheChosenBars)
{
    const auto expect = [](const char* figures) {
        return [figures](Dlg& dialog) {
            EXPECT_EQ(Read(dialog,
                          { Dlg::OpenEdit, Dlg::HighEdit, Dlg::LowEdit, Dlg::CloseEdit, Dlg::VolumeEdit, Dlg::AverageEdit, Dlg::ChangeEdit,
                              Dlg::AmplitudeEdit, Dlg::TurnoverEdit, Dlg::CountText }),
                figures);
        };
    };
    // The average is 580000 / 50000 = 11.600. Change and amplitude are measured from the close
    // before the range, 10: 12 - 10 = 2 is 20%, 13 - 10 = 3 is 30%.
    Visit(1, 2, PeriodDay, expect("10.50|13.00|10.00|12.00|500|11.600|2.00(20.00%)|3.00(30.00%)|5.00%|2个|"));
    // No bar comes before the first, so its open of 9 is the base: 10 - 9 = 1 is 11.11%.
    Visit(0, 0, PeriodDay, expect("9.00|10.00|9.00|10.00|100|9.500|1.00(11.11%)|1.00(11.11%)|1.00%|1个|"));
    for (DayRecord& bar : bars) // weeks count hundreds
        bar.volume = bar.volume / 100;
    // The last index lies beyond the data and is cut to the last bar, so two bars are counted. The
    // volumes are now 200 + 300, yet the figures must equal those of the days.
    Visit(1, 9, PeriodWeek, expect("10.50|13.00|10.00|12.00|500|11.600|2.00(20.00%)|3.00(30.00%)|5.00%|2个|"));
    // Without a lot size, volume and average stay blank instead of being divided by zero. The
    // turnover doesn't depend on it.
    share.lotSize = 0;
    Visit(1, 2, PeriodWeek, expect("10.50|13.00|10.00|12.00|||2.00(20.00%)|3.00(30.00%)|5.00%|2个|"));
    // A history of a single bar gives no figures, though the same range had them while more bars
    // followed.
    bars.resize(1);
    Visit(0, 0, PeriodDay, expect("||||||||||"));
}

TEST_F(IntervalStat, AdjustedVolumesLeaveTheTurnoverAsItWas)
{
    const Days raw = bars;
    for (DayRecord& bar : bars) // one new share for each old one
        bar.volume *= 2;
    Dlg dialog;
    dialog.SetRange(&share, bars, 1, 2, PeriodDay);
    // The turnover comes from these volumes, 50000 of 1,000,000 shares, while the volume shown
    // comes from the doubled ones, 100000 in lots of 100.
    dialog.SetRawBars(raw);
    robot.Later([&] {
        EXPECT_EQ(Read(dialog, { Dlg::VolumeEdit, Dlg::TurnoverEdit }), "1000|5.00%|");
        dialog.EndDialog(IDCANCEL);
    });
    dialog.DoModal();
}

// Each share became two on the second day. Before that twice as much was paid for one.
TEST_F(IntervalStat, TheAverageLiesAtTheLevelOfAdjustedPrices)
{
    Days raw = bars;
    // Raw prices are twice the adjusted ones, so the 10000 shares of this day count as 20000 in
    // the average. Dividing by the plain 30000 would give 13.67, above the highest price of 12.
    raw[0].open = 18, raw[0].high = 20, raw[0].low = 18, raw[0].close = 20, raw[0].amount = 190000;
    bars[0].amount = raw[0].amount;
    Dlg dialog;
    dialog.SetRange(&share, bars, 0, 1, PeriodDay);
    dialog.SetRawBars(raw);
    robot.Later([&] {
        EXPECT_EQ(Read(dialog, { Dlg::HighEdit, Dlg::VolumeEdit, Dlg::AverageEdit }), "12.00|300|10.250|"); // 410000 for 40000
        dialog.EndDialog(IDCANCEL);
    });
    dialog.DoModal();
}

TEST_F(IntervalStat, AHongKongShareTurnsOverItsIssuedShares)
{
    share.floatShares = 0;
    share.market = HongKongMainBoard;
    share.kind = HongKongClass;
    share.finance.hShares = 50; // in units of 10,000
    // 50000 traded of 500000 issued shares make 10%.
    Visit(1, 2, PeriodDay, [](Dlg& dialog) { EXPECT_EQ(Read(dialog, { Dlg::TurnoverEdit }), "10.00%|"); });
}

TEST_F(IntervalStat, AFutureHasNeitherAmountNorTurnover)
{
    share.floatShares = 0;
    share.market = 47;
    share.kind = 3;
    // The amount field holds the bits of an integer here. Read as a float it would be a
    // meaningless tiny number, so amount and average must both stay blank.
    for (DayRecord& bar : bars)
        bar.amount = std::bit_cast<float>(76115); // its open interest
    Visit(0, 2, PeriodDay, [](Dlg& dialog) {
        EXPECT_EQ(Read(dialog, { Dlg::VolumeEdit, Dlg::AmountEdit, Dlg::AverageEdit, Dlg::TurnoverEdit }), "60000||||");
    });
}

TEST_F(IntervalStat, ForeignIndexesCurrenciesAndReposHaveNoAveragePrice)
{
    share.floatShares = 0;
    // The bars still have amounts, and 675000 / 60000 would give 11.25. The blank average
    // therefore follows from the market, kind or code and not from missing data.
    const struct { int market, kind; const char* code; } cases[] = {
        { WorldIndexMarket, IndexClass, "DJI" }, { 10, CurrencyClass, "USDCNY" }, { Shanghai, 0, "204001" }, { Shenzhen, 0, "131800" },
    };
    for (const auto& [market, kind, code] : cases) {
        share.market = static_cast<std::uint8_t>(market);
        share.kind = static_cast<std::uint8_t>(kind);
        text::SetField(share.code, code);
        Visit(0, 2, PeriodDay, [](Dlg& dialog) { EXPECT_EQ(Read(dialog, { Dlg::VolumeEdit, Dlg::AverageEdit }), "60000||"); });
    }
}

TEST_F(IntervalStat, DatesChooseOtherBarsAndLeadOn)
{
    std::pair<int, int> ranked;
    const auto before = std::exchange(Dlg::s_showHotBlocks, [&](int start, int end) { ranked = { start, end }; });
    Visit(1, 2, PeriodDay, [this](Dlg& dialog) {
        // The steps build on each other. A start without a bar moves on to the next one, an end
        // goes back to the one before: the 20th ends at the 18th. In the last step the end falls
        // before the start, and the one bar of the 21st remains.
        const struct { int picker, date; const char* shown; } cases[] = {
            { Dlg::EndPicker, 20261220, "10.50|11.00|1个|" }, { Dlg::StartPicker, 20260101, "9.00|11.00|2个|" },
            { Dlg::EndPicker, 20270101, "9.00|12.00|3个|" }, { Dlg::StartPicker, 20261219, "11.00|12.00|1个|" },
            { Dlg::EndPicker, 20261217, "11.00|12.00|1个|" },
        };
        for (const auto& one : cases) {
            Choose(dialog, one.picker, one.date);
            EXPECT_EQ(Read(dialog, { Dlg::OpenEdit, Dlg::CloseEdit, Dlg::CountText }), one.shown) << one.date;
            EXPECT_GE(Picker(dialog, one.picker).GetDate(), bars.front().date) << "no earlier day is counted";
        }
        robot.Click(*dialog.GetDlgItem(Dlg::BlocksButton));
    });
    // The callback refers to a local of this test, so it must not outlive it.
    Dlg::s_showHotBlocks = before;
    EXPECT_EQ(ranked, std::pair(20261221, 20261221));
}

TEST_F(IntervalStat, ADateWithinAWeekStandsForTheWeek)
{
    // Gives the bars the Fridays 4, 11 and 18 December. Adding 7 to such a number works only
    // within one month.
    for (int friday = 20261204; DayRecord & bar : bars)
        bar.date = std::exchange(friday, friday + 7);
    Visit(0, 2, PeriodWeek, [](Dlg& dialog) {
        // An end on Tuesday the 15th takes in the week that closes on the 18th, where days would
        // have stopped at the 11th. The picker keeps the chosen date and doesn't jump to the
        // Friday.
        const struct { int picker, date; const char* shown; } cases[] = {
            { Dlg::StartPicker, 20261202, "9.00|12.00|3个|" }, { Dlg::StartPicker, 20261208, "10.50|12.00|2个|" },
            { Dlg::EndPicker, 20261215, "10.50|12.00|2个|" }, { Dlg::EndPicker, 20261209, "10.50|11.00|1个|" },
        };
        for (const auto& one : cases) {
            Choose(dialog, one.picker, one.date);
            EXPECT_EQ(Read(dialog, { Dlg::OpenEdit, Dlg::CloseEdit, Dlg::CountText }), one.shown) << one.date;
            EXPECT_EQ(Picker(dialog, one.picker).GetDate(), one.date);
        }
    });
}

TEST_F(IntervalStat, AnEarlierDateHasTheChartLoadOlderDays)
{
    const Days all = bars;
    bars.erase(bars.begin(), bars.begin() + 2);
    bars.push_back({ .date = 20261222, .open = 12, .high = 12, .low = 12, .close = 12, .amount = 12, .volume = 1 });
    Days whole = all;
    whole.push_back(bars.back());
    Visit(0, 1, PeriodDay, [&](Dlg& dialog) {
        int asked = 0;
        // True means that more days will come, so the figures stay blank. The first two requests
        // get that answer; the third gets false, and the dialog settles for the earliest bar it
        // has.
        dialog.m_loadOlder = [&] { return ++asked < 3; }; // two pages are on their way, one after the other
        const auto shown = [&] { return Read(dialog, { Dlg::OpenEdit, Dlg::LowEdit, Dlg::CountText }); };
        const CDateTimeCtrl& start = Picker(dialog, Dlg::StartPicker);
        Choose(dialog, Dlg::StartPicker, 20261201);
        EXPECT_EQ(shown(), "|||") << "no figures of other days than the dates tell";
        dialog.TakeOlder(std::span(whole).subspan(1), {});
        EXPECT_EQ(shown(), "|||");
        EXPECT_EQ(start.GetDate(), 20261201);
        dialog.TakeOlder(whole, {});
        EXPECT_EQ(shown(), "9.00|9.00|4个|");
        EXPECT_EQ(start.GetDate(), 20261217) << "there is no earlier day";
    });
}

TEST_F(IntervalStat, OlderDaysMayComeOnceItHasLedOn)
{
    Dlg* left = nullptr;
    // Clearing the pointer as it is used also proves, in the check at the end, that the button
    // reached this callback.
    const auto before = std::exchange(Dlg::s_showHotBlocks, [&](int, int) { std::exchange(left, nullptr)->TakeOlder(bars, {}); });
    Visit(1, 2, PeriodDay, [&](Dlg& dialog) {
        left = &dialog;
        dialog.m_loadOlder = [] { return true; };
        Choose(dialog, Dlg::StartPicker, 20261201);
        robot.Click(*dialog.GetDlgItem(Dlg::BlocksButton));
    });
    Dlg::s_showHotBlocks = before;
    EXPECT_FALSE(left);
}

TEST_F(IntervalStat, MinutesHaveTimesAndLeadNowhere)
{
    // Minutes are counted from midnight: 575 is 09:35, and the third bar at 585 is 09:45.
    for (std::uint16_t minute = 575; DayRecord & bar : bars) {
        bar.dateWord = (22 << 11) + 1221;
        bar.minute = std::exchange(minute, minute + 5);
    }
    Visit(0, 2, Period5Minutes, [](Dlg& dialog) {
        EXPECT_EQ(Read(dialog, { Dlg::StartEdit, Dlg::EndEdit }), "12/21/09:35|12/21/09:45|");
        EXPECT_TRUE(dialog.GetDlgItem(Dlg::StartEdit)->IsWindowVisible());
        EXPECT_FALSE(dialog.GetDlgItem(Dlg::StartPicker)->IsWindowVisible());
        EXPECT_FALSE(dialog.GetDlgItem(Dlg::PatternButton)->IsWindowEnabled());
    });
}

TEST_F(IntervalStat, APatternIsLookedForOnceTheUserHasAnsweredAboutMissingDays)
{
    g_state.isDayDataComplete = false;
    const int today = std::exchange(g_state.tradingDate, 20270115);
    g_shell.messageBox = [this](HWND, std::string_view, std::uint32_t type, std::string_view) {
        EXPECT_FALSE(type & MB_PASSING) << "it would lie behind the result";
        // MatchPattern was given a pointer to this very record, so the code has to be taken from
        // it before the question is asked, or the search would get an empty one.
        share = {}; // a download has renewed the tables
        return IDCANCEL;
    };
    // Static, so that the replacement search can reach it without a capture.
    static std::string wanted;
    const auto search = std::exchange(
        QzvDeep_Func, [](int, const char* code, const char*, int, const void*, int, int, int*, int, int) { return wanted = code, 1; });
    MatchPattern(&share, bars, PeriodDay);
    QzvDeep_Func = search;
    g_state.tradingDate = today;
    EXPECT_EQ(wanted, "000999");
}

TEST_F(IntervalStat, APatternFindsItsLikeAtAnyLevel)
{
    CMarketReader reader;
    reader.Use(OnModuleDataRequest);
    const CodeRecord& model = Code(Shares()[4]);
    const MarketInstrument known { model.code, model.name, model.market };
    const auto days = reader.GetDayBars<CalcBarRecord>(known, 60);
    std::vector<CalcBarRecord> pattern(days.begin(), days.begin() + 30);
    // Scaling and shifting the closes leaves their shape as it was, so the share they came from
    // must still match at 100.00.
    for (CalcBarRecord& bar : pattern)
        bar.close = bar.close * 3 + 5;

    // With a known instrument the search leaves that share out; with an empty one it is found and
    // heads the list.
    for (const bool isOwn : { false, true }) {
        CMatchDlg dialog(reader, isOwn ? known : MarketInstrument(), pattern, nullptr);
        std::string first, second;
        robot.Later([&] {
            EXPECT_TRUE(robot.WaitUntil([&] { return dialog.IsDone(); }, 60000));
            auto& list = dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(CMatchDlg::MatchList));
            EXPECT_EQ(list.GetItemText(0, 4) == "100.00", !isOwn); // it doesn't find itself
            if (!isOwn) {
                EXPECT_EQ(list.GetItemText(0, 0), known.code);
                // The last column shown is the change over the five days after the pattern, whose
                // last day is index 29.
                EXPECT_EQ(list.GetItemText(0, 5), text::Format("%.2f", (days[34].close / days[29].close - 1.0) * 100));
            }
            first = list.GetItemText(0, 0);
            second = list.GetItemText(1, 0);
            CRect row;
            list.GetItemRect(1, &row);
            robot.DoubleClick(list, row.CenterPoint());
        });
        EXPECT_EQ(dialog.DoModal(), IDOK);
        const std::vector<MarketInstrument> chosen = dialog.GetChosen();
        // With only two entries, a list in reverse order would pass the checks below as well.
        ASSERT_GT(chosen.size(), 2u);
        // The choice begins at the row that was double-clicked and ends with the one above it, so
        // the first row comes last.
        EXPECT_EQ(chosen.front().code, second);
        EXPECT_EQ(chosen.back().code, first);
    }
}

} // namespace
