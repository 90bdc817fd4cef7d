/*
 * Checks at what prices the present holders of a share bought it. Distribute feeds bars to a
 * CChipDistribution and moves it to the last one; each bar takes its part of the shares from older
 * holders and adds them at its own prices. Further tests cover the settings file, the settings
 * dialog and the panel, which gets its bars and the cursor from the K-line chart through
 * page.Units.KlineCursorShare. The expected ratios are worked out by hand from volume and float,
 * where the float counts in units of 10,000 shares.
 */
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/chips/CbSetDlg.h"
#include "data/panels/chips/CbUnit.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "tests/data/panels/LivePanels.h"

namespace
{

constexpr int pane = 400;
constexpr double floating = 100; // a million shares

CChipDistribution Distribute(std::vector<ChipBar> bars, const ChipSettings& settings = {})
{
    // Counted before the bars are moved away, after which the vector can no longer be asked.
    const int last = static_cast<int>(bars.size()) - 1;
    CChipDistribution chips;
    chips.SetBars(std::move(bars), settings, pane);
    chips.MoveTo(last);
    return chips;
}

// The first bar turns over 1e6 of 1e6 shares and so holds them all at 8.82. The second turns over
// a quarter, which leaves 0.75 at 8.82 and puts 0.25 at 9.5. Nine tenths of the shares therefore
// reach from 8.82 to 9.5, a concentration of 100 * 0.68 / 18.32, about 3.71.
TEST(Chips, ABarTakesItsTurnoverFromOlderHolders)
{
    const std::vector<ChipBar> bars { { 8.82f, 8.82f, 8.82f, 1e6, floating }, { 9.5f, 9.5f, 9.5f, 2.5e5, floating } };
    for (const bool isTriangular : { false, true }) {
        const CChipDistribution chips = Distribute(bars, { .isTriangular = isTriangular });
        EXPECT_DOUBLE_EQ(chips.ProfitRatio(8.81), 0);
        EXPECT_DOUBLE_EQ(chips.ProfitRatio(8.82), 0.75);
        EXPECT_DOUBLE_EQ(chips.ProfitRatio(1e30), 1);
        EXPECT_DOUBLE_EQ(chips.GetBand(0.9).from, 8.82);
        EXPECT_DOUBLE_EQ(chips.GetBand(0.9).to, 9.5);
        EXPECT_NEAR(chips.GetBand(0.9).concentration, 100 * (9.5 - 8.82) / (9.5 + 8.82), 1e-9);
    }
    // The decay doubles what is taken from the older holders but not what is added: 0.5 stays at
    // 8.82 and 0.25 comes at 9.5, so 0.5 / 0.75 = 2/3 lie below 9.
    EXPECT_NEAR(Distribute(bars, { .decay = 2 }).ProfitRatio(9), 2.0 / 3, 1e-9);
}

TEST(Chips, WhereNoFloatIsKnownABarTakesOneInAHundred)
{
    constexpr double traded = 1e6;
    const std::vector<ChipBar> bars { { 8, 8, 8, traded }, { 8.82f, 8.82f, 8.82f, traded }, { 9.5f, 9.5f, 9.5f, traded } };
    // The newest bar weighs 1 and the one before it 0.99, so 0.99 / 1.99, about 0.497, lie below
    // 9. The bar at 8 has no term in this.
    EXPECT_NEAR(Distribute(bars).ProfitRatio(9), 0.99 / 1.99, 1e-9);
}

TEST(Chips, ABarIsSpreadEvenlyOrAroundItsMiddle)
{
    // From 8 to 8.04 there are five prices a cent apart. Spread evenly, 1000 shares give 200 to
    // each; around the middle they go as 0 : 1 : 2 : 1 : 0, which gives 250, 500 and 250.
    const std::vector<ChipBar> bars { { 8, 8.04f, 8, 1000, floating } };
    const auto top = [](const CChipDistribution& chips) { return std::vector(chips.All().end() - 5, chips.All().end()); };
    EXPECT_EQ(top(Distribute(bars, { .isTriangular = false })), (std::vector<double> { 200, 200, 200, 200, 200 }));
    EXPECT_EQ(top(Distribute(bars)), (std::vector<double> { 0, 250, 500, 250, 0 }));
}

TEST(Chips, FiguresDoNotDependOnWhereTheCursorWasBefore)
{
    std::vector<ChipBar> bars;
    for (int i = 0; i < 450; ++i) {
        // 37 and 100 share no divisor, so the prices run through a hundred different steps from 20
        // to 29.9 before they repeat. The volumes are 1% to 7% of the shares.
        const float price = 20 + static_cast<float>(i * 37 % 100) / 10;
        bars.push_back({ price, price + 1, price, 1e4 + i % 7 * 1e4, floating });
    }
    CChipDistribution moved = Distribute(bars);
    // One bar on, far back, one bar on again, to the end and back near the start. The comparison
    // is exact, so a step back may not leave even a rounding error behind.
    for (const int bar : { 200, 201, 99, 100, 449, 7 }) {
        moved.MoveTo(bar);
        CChipDistribution fresh;
        fresh.SetBars(bars, {}, pane);
        fresh.MoveTo(bar);
        EXPECT_EQ(moved.All(), fresh.All()) << bar;
    }
    EXPECT_TRUE(moved.Before()[1].buckets.empty()) << "ten bars back from the eighth";
    moved.MoveTo(300);
    // The shares bought before a number of days and those bought within it make up the whole. The
    // two lists hold their days in opposite order, hence 5 - i.
    for (size_t i = 0; i < 6; ++i)
        EXPECT_NEAR(moved.Before()[i].share + moved.Within()[5 - i].share, 1, 1e-6);
}

// Zooming out brings older bars, whose prices may be far higher.
TEST(Chips, FiguresOfADayStayWhenOlderBarsCome)
{
    std::vector<ChipBar> bars;
    for (int i = 0; i < 1200; ++i) {
        const float price = (i < 600 ? 90.0f : 20.0f) + static_cast<float>(i * 37 % 100) / 10;
        bars.push_back({ price, price + 1, price, 2e4, floating }); // 2% of the shares
    }
    // The bars at 90 and above end 600 bars before the last, outside the recent 500. At 2% a bar
    // about 0.98^500, or 0.004%, of the shares would still be older than those 500. As the
    // comparison is exact, not even that remainder may enter the figures.
    const CChipDistribution whole = Distribute(bars), recent = Distribute({ bars.end() - 500, bars.end() });
    EXPECT_EQ(recent.AverageCost(), whole.AverageCost());
    EXPECT_EQ(recent.ProfitRatio(22), whole.ProfitRatio(22));
    for (const double share : { 0.7, 0.9 }) {
        EXPECT_EQ(recent.GetBand(share).from, whole.GetBand(share).from);
        EXPECT_EQ(recent.GetBand(share).concentration, whole.GetBand(share).concentration);
    }
}

TEST(Chips, BarsThatMakeNoSenseAddNothing)
{
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // In turn: a float of zero, prices that are no numbers, a low above its high, and a range from
    // below zero to 1e30. With no holders at all the figures have to be 0 and not the result of a
    // division by zero.
    const CChipDistribution chips =
        Distribute({ { 5, 5, 5, 1000, 0 }, { nan, nan, nan, 1, 1 }, { 9, 3, 5, 1, 1 }, { -4, 1e30f, 5, 1, 1 } });
    EXPECT_EQ(chips.ProfitRatio(6), 0);
    EXPECT_EQ(chips.AverageCost(), 0);
    EXPECT_EQ(chips.GetBand(0.7).to, 0);
}

TEST(Chips, SettingsComeBackFromTheirFileAndSurviveItsDamage)
{
    CMadeMarket market;
    const std::string path = g_strUserPath + "cbset.dat";
    ChipSettings { 2.5f, false, { 7, 250 }, {} }.Save();
    std::string bytes = files::Read(path).value();
    ASSERT_EQ(bytes.size(), 62u);
    // The days 7 and 250 stand here as 16-bit numbers, low byte first: 0xFA is 250. The length is
    // given because the text has zeros in it, at which a plain literal would end.
    EXPECT_EQ(bytes.substr(22, 8), std::string("\2\0\0\0\7\0\xFA\0", 8));
    EXPECT_EQ(ChipSettings::Load().decay, 2.5f);
    EXPECT_FALSE(ChipSettings::Load().isTriangular);

    // Days far out of range: of these one comes back, held to 500. A file cut short gives the
    // default days instead.
    bytes.replace(22, 8, "\xFF\x7F\xFF\x7F\xFF\x7F\xFF\xFF");
    files::Replace(path, bytes);
    EXPECT_EQ(ChipSettings::Load().before, std::vector { 500 });
    files::Replace(path, bytes.substr(0, 30));
    EXPECT_EQ(ChipSettings::Load().before, ChipSettings().before);
}

TEST(Chips, TheDialogRefusesWhatIsNoSetting)
{
    CMadeMarket market;
    std::vector<std::string> said;
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) { return said.emplace_back(text), IDOK; };
    CCbSetDlg dialog;
    ASSERT_TRUE(dialog.Create(CCbSetDlg::IDD));
    // Types into a field if one is named, then presses the button, as the dialog reads its fields
    // at that moment.
    const auto press = [&](int button, int edit = 0, const char* typed = "") {
        if (edit)
            dialog.SetDlgItemText(edit, typed);
        dialog.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
    };
    // The six places are full, so adding is refused until one is removed. Then 20 is there
    // already, 250 is taken, and a decay of 11 is refused. These are the three messages, in this
    // order; the limit 0.1 itself is accepted.
    press(CCbSetDlg::AddButton);
    press(CCbSetDlg::RemoveButton);
    press(CCbSetDlg::AddButton, CCbSetDlg::DaysEdit, "20");
    press(CCbSetDlg::AddButton, CCbSetDlg::DaysEdit, "250");
    press(IDOK, CCbSetDlg::DecayEdit, "11");
    EXPECT_EQ(said, (std::vector<std::string> { "每种类型最多只能有6个!", "不要重复用一个参数!", "衰减系数不能超出0.1～10之间!" }));
    press(IDOK, CCbSetDlg::DecayEdit, "0.1");
    EXPECT_EQ(ChipSettings::Load().before, (std::vector { 10, 250, 20, 30, 60, 100 }));
    EXPECT_EQ(ChipSettings::Load().decay, 0.1f);
    g_shell = {};
}

TEST_F(LivePanels, CostsFollowTheCursorOfTheChart)
{
    auto& unit = page.Add<CCbUnit>(CB_UNIT, { 0, 0, 178, 600 });
    page.Show("600000", 1);
    // All four prices are the same and the volume is 1000, so the bars weigh alike and the shares
    // can be counted in whole bars.
    const auto bar = [](int date, float price) { return DayRecord { { date }, price, price, price, price, 0, 1000 }; };
    const auto bars =
        std::make_shared<std::vector<DayRecord>>(std::vector { bar(20240715, 8), bar(20240716, 9), bar(20240717, 7), bar(20240718, 7.5f) });
    // Puts the cursor on a bar as the K-line chart would, tells the unit, and returns its texts
    // with a bar after each. That way a label and its value can be searched for together.
    const auto shownAt = [&](int cursor, int period = PeriodDay) {
        page.Units.KlineCursorShare = { .instrument = IdOf(*unit.Code),
            .bars = bars,
            .period = period,
            .bar = cursor,
            .closeY = pane,
            .lowY = pane,
            .cursorValue = 8.5f,
            .high = 9,
            .low = 7 };
        unit.ProcessMsg(WM_UNIT_NOTICE5, 0, 0);
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        unit.FillSheet(sheet);
        ExpectReadable(sheet, 178, "costs");
        std::string shown;
        for (const SheetText& each : sheet.Texts())
            shown += each.text + "|";
        return shown;
    };
    // Two equal bars at 8 and 9: the close of 9 is above or at both, while 8.50 is above one,
    // hence 50%. With the third bar at 7, its close covers one of three and 8.50 covers two.
    EXPECT_NE(shownAt(1).find("2024/07/16|获利比例:|100.0%|8.50处获利盘:50.00%"), std::string::npos) << shownAt(1);
    EXPECT_NE(shownAt(2).find("2024/07/17|获利比例:|33.3%|8.50处获利盘:66.67%"), std::string::npos)
        << "the close is the lowest price in sight";
    // The bars are shared with the unit, which has to look at the last one again after the push.
    // With 9 as its close, the four bars are all in profit.
    bars->back() = bar(20240718, 9); // while the cursor stands elsewhere
    unit.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(unit.StockIndex), 0);
    EXPECT_NE(shownAt(3).find("获利比例:|100.0%"), std::string::npos) << shownAt(3);
    EXPECT_NE(shownAt(3).find("日前成本"), std::string::npos);
    EXPECT_NE(shownAt(3, PeriodWeek).find("根前成本"), std::string::npos) << "its bars are no days";
    // On the first bar the title stands alone, without figures.
    EXPECT_EQ(shownAt(0), "600000|");
    unit.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(178, 90));
    EXPECT_NE(shownAt(1).find("600000|成本分布"), std::string::npos); // in a low place the figures begin below the title

    page.Show("000001", 1);
    EXPECT_EQ(shownAt(2, Period5Minutes), "000001|") << "minutes of an index count its money";
    EXPECT_NE(shownAt(2).find("获利比例"), std::string::npos);

    page.Show("00001", 31);
    // 0.2 stands for 2000 shares, against a volume of 1000. After three bars the parts are 0.125
    // at 8, 0.25 at 9 and 0.5 at 7, so the close of 7 covers 0.5 / 0.875 = 57.1%.
    unit.Code->finance.hShares = 0.2f; // each bar turns half of them over
    EXPECT_NE(shownAt(2).find("获利比例:|57.1%"), std::string::npos) << shownAt(2);
}

// Ten shares have become more. Neither that nor the choice to adjust volumes as well changes when the holders came.
TEST_F(LivePanels, CostsCountOldSharesAsWhatTheyHaveBecome)
{
    auto& unit = page.Add<CCbUnit>(CB_UNIT, { 0, 0, 178, 600 });
    page.Show("000541", 0);
    const auto changes = g_stockTable->GetCapitalChanges(unit.Code);
    const auto bonus = std::ranges::find(changes, GbbqRightsListed, &GbbqRecord::category);
    ASSERT_NE(bonus, changes.end());
    for (const bool areVolumesAdjusted : { false, true }) {
        g_state.adjustment = { .mode = AdjustForward, .volumes = areVolumesAdjusted };
        const auto bars = std::make_shared<std::vector<DayRecord>>(3);
        for (int i = 0; i < 3; ++i) { // on each day half of the shares change hands
            constexpr int halfOfUnit = 5000;
            // The last bar falls on the day of the change and so is measured by the new float. The
            // volume is half the float in both cases: the float counts 10,000 shares, of which
            // 5000 are traded.
            const float floating = i < 2 ? bonus->floatBefore : bonus->floatAfter;
            bars->at(i).date = bonus->date - 2 + i;
            bars->at(i).volume = static_cast<std::uint32_t>(floating * halfOfUnit);
        }
        g_stockTable->GetHistory(unit.Code, *bars, 0, 2, AdjustForward, PeriodDay);
        // Set after GetHistory, so that whatever it does to the prices has no part in the result
        // and the volumes alone decide.
        for (int i = 0; i < 3; ++i) {
            DayRecord& bar = bars->at(i);
            bar.open = bar.high = bar.low = bar.close = i < 2 ? 8.0f : 9.0f;
        }
        page.Units.KlineCursorShare = {
            .instrument = IdOf(*unit.Code), .bars = bars, .bar = 2, .closeY = pane, .lowY = pane, .cursorValue = 8.5f, .high = 9, .low = 7
        };
        unit.ProcessMsg(WM_UNIT_NOTICE3, 0, 0);
        unit.ProcessMsg(WM_UNIT_NOTICE5, 0, 0);
        CClientDC dc(&page);
        CTextSheet sheet(&dc);
        unit.FillSheet(sheet);
        std::string shown;
        for (const SheetText& each : sheet.Texts())
            shown += each.text;
        // The parts are 0.125 and 0.25 at 8 and 0.5 at 9, so 0.375 / 0.875 = 42.86% lie below
        // 8.50.
        EXPECT_NE(shown.find("8.50处获利盘:42.86%"), std::string::npos) << shown; // 3/8 of the shares against 4/8
    }
    g_state.adjustment = {};
}

} // namespace
