// Grid, panel, both charts and the list of trades tell the same about an instrument, and it is what the host knows.

#include "data/fxt/FxtUnit.h"
#include "data/grids/GridView.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/login/LoginDlg.h"
#include "data/pages/com/ComView.h"
#include "data/panels/HqUnit.h"
#include "data/panels/TickUnit.h"
#include "data/store/NumberText.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/Instruments.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Life.h"

#include <numeric>

namespace
{

constexpr int opening = SecondOf(10, 2, 20);
constexpr int machineAhead = SecondOf(4, 18); // the machine's clock is another than the market's
constexpr int paneTabs = 215;
enum Column { RatioColumn = 35, LotColumn = 92, NetValueColumn = 168 };

// What differs, a line for each figure.
class CDifferences
{
public:
    void Same(std::string_view what, std::string_view shown, std::string_view truth)
    {
        if (text::Trim(shown) != text::Trim(truth))
            lines += std::string(what) + ": " + text::ToUtf8(shown) + " instead of " + text::ToUtf8(truth) + "\n";
    }
    void Near(std::string_view what, double shown, double truth, double tolerance = 0)
    {
        // Written as a negation so that a NaN, for which the comparison is false, counts as a
        // difference. Same then compares the texts with six decimals, so a gap that vanishes there
        // adds no line.
        if (!(std::fabs(shown - truth) <= tolerance))
            Same(what, std::to_string(shown), std::to_string(truth));
    }
    // As exact as it is written: "12.3万" is right for 123456.
    void Reads(std::string_view what, std::string_view shown, double truth)
    {
        const double unit = shown.ends_with("亿") ? 1e8 : shown.ends_with("万") ? 1e4 : 1;
        // Both unit signs take the same number of bytes, so the length of one serves for either.
        const std::string_view number = text::Trim(shown.substr(0, shown.size() - (unit > 1 ? std::strlen("万") : 0)));
        const size_t point = number.find('.');
        // For "12.3万" the last digit is worth 0.1 and the unit 10,000, which allows 999: 123456
        // lies 456 away and passes, 124000 lies 1000 away and does not. Without a point and a unit
        // the tolerance is 0.999, so whole numbers must match exactly.
        const double lastDigit = point == number.npos ? 1 : std::pow(0.1, number.size() - point - 1);
        Near(what, text::ToDouble(number) * unit, truth, lastDigit * unit * 0.999);
    }

    std::string lines;
};

// The truth is what board says of day at the host's second now. PassOnHost keeps board and now in
// step, and the comparisons rely on that.
class Figures : public Life
{
protected:
    void SetUp() override
    {
        // The machine's clock is set before the program starts, so that it meets the differing
        // time from the beginning.
        SetMachineClock();
        StartHost(MadeMarketDate, now);
        Start({ "connect" });
        HearMessages();
        ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected && g_bDsConnected; }, patience));
    }

    // ---- Time

    void SetMachineClock() const { clocks::SetForTest((DateToCTime(MadeMarketDate) + machineSecond) * 1000); }
    // Moves the machine's clock alone, which leaves the host's second, and so the truth, where it
    // was.
    void PassOnMachine(int seconds)
    {
        machineSecond += seconds;
        SetMachineClock();
    }
    void PassOnHost(int seconds)
    {
        now += seconds;
        host->Clock().Set(MadeMarketDate, now, 0);
        // The truth is read from board, so it has to be fetched again after the host's clock has
        // moved.
        board = host->Market().Board();
    }
    void Pass(int seconds)
    {
        PassOnMachine(seconds);
        PassOnHost(seconds);
    }
    static void RunTimers()
    {
        // A test sets its clocks instead of waiting, so the timers' messages are sent by hand;
        // SendMessage returns when the view has handled them.
        for (const int timer : { MainQuotesTimer, SecondQuotesTimer, UnitTimer5s })
            g_viewList.ActiveView()->SendMessage(WM_TIMER, static_cast<WPARAM>(timer));
    }

    // ---- The instrument

    // The busiest of its kind, behind another one in the user's list.
    void Choose(InstrumentKind kind)
    {
        board = host->Market().Board();
        std::vector<const CInstrumentDay*> days;
        for (const auto& one : board->Day().All()) {
            if (one->Of().kind == kind && (kind != InstrumentKind::Index || one->Of().market == Shenzhen))
                days.push_back(one.get());
        }
        // Two are needed: the busiest is under test, the next one stands before it in the list.
        ASSERT_GE(days.size(), 2u);
        std::ranges::stable_sort(days, std::greater(), [this](const CInstrumentDay* one) { return one->At(now).deals; });
        day = days[0];
        before = IndexOf(*days[1]);
        index = IndexOf(*day);
        // The order matters: from the neighbour, VK_NEXT leads to the instrument under test and
        // VK_PRIOR leads back.
        const std::int16_t both[] = { static_cast<std::int16_t>(before), static_cast<std::int16_t>(index) };
        ASSERT_TRUE(WriteBlockCodes(FavoritesBlock, both));
    }
    static int IndexOf(const CInstrumentDay& one) { return g_stockTable->GetCodeIndex(one.Of().code, one.Of().market); }
    const QuoteRecord& Truth() const { return board->QuoteOf(*day); }
    double TrueVolume() const { return GetQuoteVolume(day->Of().IsExtended(), Truth()); }
    std::string Price(double price) const { return FormatDecimals(price, day->Of().decimals); }

    // ---- Pages

    void ShowInGrid(int stock)
    {
        frame->SendMessage(WM_COMMAND, CommandFavorites);
        auto* grid = dynamic_cast<CGridView*>(g_viewList.ActiveView());
        ASSERT_TRUE(grid && grid->GetUnit().GetGrid().SelectStock(stock));
        robot.Rest();
    }
    void Open(int stock)
    {
        ShowInGrid(stock);
        robot.Key(VK_RETURN);
        Show(CommandShowIntraday);
    }
    void Show(int command, int lowerTab = 0)
    {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        robot.Rest();
        // The lower tab is set on each call, so that a tab chosen in an earlier step does not
        // carry over.
        g_viewList.ActiveView()->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstLowerTab + lowerTab));
    }
    template <typename Unit>
    static Unit* UnitAt(int slot)
    {
        // Null when another kind of page is open or the slot holds another unit; Differences picks
        // its comparisons by this.
        const auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
        return page ? dynamic_cast<Unit*>(page->GetUnit(slot)) : nullptr;
    }
    // Paints the quote panel onto a sheet that keeps the texts, finds the first of the labels and
    // returns the text after it. The panel must be on the active page. Several labels can be given
    // because the wording differs between instruments.
    static std::string PanelValue(std::initializer_list<std::string_view> labels)
    {
        CClientDC dc(g_viewList.ActiveView());
        CTextSheet sheet(&dc);
        UnitAt<CHqUnit>(QuoteSlot)->PaintInstrument(sheet);
        const auto texts = sheet.Texts();
        const auto label = std::ranges::find_first_of(texts, labels, {}, &SheetText::text);
        // A missing label gives a distance of 0 and a label at the very end 1; neither has a text
        // behind it, so the result is empty.
        return texts.end() - label > 1 ? label[1].text : "";
    }
    std::string Cell(int column) const
    {
        // The row is read anew by index and not taken from the screen, so grid figures can be
        // checked while a chart is open.
        const GridSurroundings around;
        GridRow row;
        row.Read(index, around);
        return GetCellValue(row, column).text;
    }

    // ---- What each shows, against the host

    void CompareGrid(CDifferences& found) const
    {
        if (day->Of().IsOpenFund())
            return found.Reads("grid, value", Cell(NetValueColumn), Truth().last);
        found.Same("grid, last", Cell(LastColumn), Price(Truth().last));
        found.Same("grid, high", Cell(HighColumn), Price(Truth().high));
        found.Same("grid, low", Cell(LowColumn), Price(Truth().low));
        found.Reads("grid, volume", Cell(VolumeColumn), TrueVolume());
        if (day->Of().IsHongKong()) { // every formula of the terminal takes its volume for shares
            const double paid = Truth().amount / TrueVolume();
            // clamp returns paid itself when it lies between low and high, so the difference is 0.
            // With 10 to 12, a value of 12.5 becomes 12 and misses by 0.5.
            found.Near("amount for a share", paid, std::clamp<double>(paid, Truth().low, Truth().high), 0.001);
            found.Reads("grid, board lot", Cell(LotColumn), day->Of().lotSize);
        }
    }

    void ComparePanel(CDifferences& found) const
    {
        // For an open fund the panel is held against the grid's cell, which CompareGrid holds
        // against the host.
        if (day->Of().IsOpenFund())
            return found.Same("panel, value", PanelValue({ "最新净值" }), Cell(NetValueColumn));
        found.Same("panel, last", PanelValue({ "现价", "最新", "最新指数" }), Price(Truth().last));
        found.Same("panel, high", PanelValue({ "最高", "最高指数" }), Price(Truth().high));
        found.Same("panel, low", PanelValue({ "最低", "最低指数" }), Price(Truth().low));
        found.Reads("panel, volume", PanelValue({ "总量", "总成交量" }), TrueVolume());
        // The expected ratio is the volume per minute so far over MinuteVolume: 6000 in 60 minutes
        // against 50 gives 2. Where the panel shows no ratio, the grid's is not checked either.
        if (const std::string ratio = PanelValue({ "量比" }); !ratio.empty()) {
            found.Reads("grid, volume ratio", Cell(RatioColumn), TrueVolume() / day->At(now).minute / day->MinuteVolume());
            found.Reads("volume ratio", ratio, TrueVolume() / day->At(now).minute / day->MinuteVolume());
        }
    }

    void CompareIntraday(CDifferences& found, const CZstUnit& chart, const CInstrumentDay& of) const
    {
        // An open fund is expected to have no minutes, so its chart must be empty.
        const std::vector<MinuteBar> truth = of.Of().IsOpenFund() ? std::vector<MinuteBar>() : of.MinutesAt(now);
        const auto minutes = std::span(chart.m_minutes.m_today).first(static_cast<size_t>(chart.m_minutes.m_minuteCount));
        const QuoteRecord& quote = board->QuoteOf(of);
        found.Near("intraday, minutes", std::ssize(minutes), std::ssize(truth));
        // The loop below indexes both lists alike and the average needs a last minute, so unequal
        // or empty lists end here, the former already reported.
        if (minutes.size() != truth.size() || truth.empty())
            return;
        for (size_t i = 0; i < truth.size(); ++i) {
            const double price = static_cast<double>(truth[i].close) / of.Of().divisor;
            // Price formats both sides with the decimals of day, even when the chart belongs to
            // another instrument.
            found.Same("intraday, price of minute " + std::to_string(i), Price(minutes[i].price), Price(price));
        }
        const double volume =
            std::accumulate(minutes.begin(), minutes.end(), 0.0, [](double sum, const auto& minute) { return sum + minute.volume; });
        // Each minute loses less than one unit by the cutting, so 30 minutes may fall short by up
        // to 30.
        if (of.Of().IsIndex()) // money in units of 10,000, cut in each minute
            return found.Near("intraday, amount", volume, quote.amount / 10000, std::ssize(minutes));
        found.Near("intraday, volume", volume, GetQuoteVolume(of.Of().IsExtended(), quote));
        const double average = minutes.back().average;
        found.Near("intraday, average", average, std::clamp<double>(average, quote.low, quote.high), 0.001);
    }

    void CompareKline(CDifferences& found, const CFxtUnit& chart) const
    {
        const BarTextRecord& bar = chart.GetBarTexts();
        if (day->Of().IsOpenFund()) { // the stored bars are made as of the evening, when one more value is out
            const int published = board->Day().ExtraAt(*day, now).date;
            const auto ofThen = std::ranges::find_if(chart.Bars(), [&](const DayRecord& one) { return one.date == published; });
            return found.Same("K-line, value", ofThen == chart.Bars().end() ? "" : Price(ofThen->close), Price(Truth().last));
        }
        found.Same("K-line, close", bar.close, Price(Truth().last));
        found.Same("K-line, day", bar.date.substr(0, 10), FormatDateSep(MadeMarketDate, '/'));
        found.Same("K-line, open", bar.open, Price(Truth().open));
        found.Same("K-line, high", bar.high, Price(Truth().high));
        found.Same("K-line, low", bar.low, Price(Truth().low));
        found.Reads("K-line, volume", bar.volume, TrueVolume());
        const auto& lines = chart.GetLayout().m_panes[1].series.front()->lines;
        // The volume line may not reach the last bar while the chart is still being computed; -1
        // then stands for it and matches no volume, so that Agree goes on waiting.
        const bool isComputed = !chart.Bars().empty() && !lines.empty() && lines[0].size() >= chart.Bars().size();
        const double pane = isComputed ? lines[0][chart.Bars().size() - 1] : -1;
        found.Near("K-line, volume pane", pane, TrueVolume(), TrueVolume() * 1e-6);
    }

    // A quote brings several trades as one row, so that rows are compared by the minute.
    void CompareTrades(CDifferences& found, const CTickUnit& list) const
    {
        const auto rows = list.GetTicks();
        if (day->Of().IsOpenFund())
            return found.Near("trades, rows", std::ssize(rows), 0);
        if (rows.empty()) // they are not stored: a list that is made without a link has none
            return found.Same("trades", "none", hasLostTrades ? "none" : "some");
        found.Same("trades, price", Price(IntToPrice(list.Code, rows.back().price, list.PriceDecimals)), Price(Truth().last));
        std::map<int, std::pair<double, double>> volumes; // shown and true
        for (const TickRecord& row : rows)
            volumes[row.minute].first += row.volume;
        for (const Trade& trade : day->TradesAt(now))
            volumes[trade.second / 60].second += day->Of().IsIndex() ? trade.amount / 10000 : day->Of().ToldVolume(trade.volume);
        const double tolerance = day->Of().IsIndex() ? 60 : 0; // cut in each row
        // The first minute shown is left out, since the list may begin in the middle of it. A
        // later minute with trades but no row is in the map with 0 as shown, and so is found.
        for (auto minute = volumes.upper_bound(rows.front().minute); minute != volumes.end(); ++minute)
            found.Near("trades, volume at " + MinuteToHHMM(minute->first), minute->second.first, minute->second.second, tolerance);
    }

    std::string Differences() const
    {
        CDifferences found;
        found.Near("instrument", GetActiveViewCodeIndex(), index);
        CompareGrid(found);
        if (UnitAt<CHqUnit>(QuoteSlot))
            ComparePanel(found);
        if (const auto* chart = UnitAt<CZstUnit>(MainSlot))
            CompareIntraday(found, *chart, *day);
        if (const auto* chart = UnitAt<CFxtUnit>(MainSlot))
            CompareKline(found, *chart);
        if (const auto* list = UnitAt<CTickUnit>(LowerSlot))
            CompareTrades(found, *list);
        // The small chart shows an instrument of its own, so its truth is looked up by its market
        // and code.
        if (const auto* small = UnitAt<CZstUnit>(LowerSlot))
            CompareIntraday(found, *small, *board->Find(small->Market, small->Code->code));
        return found.lines;
    }
    // Replies may come later than the step that asks for them, so the comparison is repeated until
    // nothing differs or patience runs out. The message then compares once more and names what is
    // left.
    testing::AssertionResult Agree()
    {
        if (robot.WaitUntil([this] { return Differences().empty(); }, patience))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << day->Of().code << " at " << SecondsToHHMMSS(now) << "\n" << Differences();
    }

    // Quotes come in the middle and at the very end of each minute.
    testing::AssertionResult Watch(int minutes)
    {
        for (int half = 0; half < 2 * minutes; ++half) {
            // From second 20 this passes 39 to reach 59, then 30 to reach 29 of the next minute,
            // then 30 to reach 59 again.
            Pass(now % 60 == 59 ? 30 : 59 - now % 60);
            RunTimers();
            if (testing::AssertionResult agreed = Agree(); !agreed)
                return agreed;
        }
        return testing::AssertionSuccess();
    }

    int now = opening;
    int machineSecond = opening + machineAhead;
    std::shared_ptr<const CQuoteBoard> board;
    // Chosen once and kept while board is replaced, so successive boards must share the same
    // instrument objects.
    const CInstrumentDay* day = nullptr;
    int index = -1, before = -1;
    bool hasLostTrades = false;
};

struct Kind
{
    const char* name;
    InstrumentKind kind;
};
// The test names are made from this text, so each name must be unique and consist of letters,
// digits or underscores.
void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

class Agreement : public Figures, public testing::WithParamInterface<Kind>
{};

TEST_P(Agreement, HoldsWhenOpenedPagedToWatchedAndCutOff)
{
    // A failed ASSERT leaves only the function it stands in, so the test has to look for it here.
    ASSERT_NO_FATAL_FAILURE(Choose(GetParam().kind));
    Open(before);
    robot.Key(VK_NEXT);
    ASSERT_TRUE(Agree()) << "paged to, intraday";
    ASSERT_TRUE(Watch(2)) << "watched, intraday";

    Show(CommandShowKline);
    ASSERT_TRUE(Agree()) << "K-lines";
    ASSERT_TRUE(Watch(1)) << "watched, K-lines";
    robot.Key(VK_PRIOR);
    // 70 seconds always reach into another minute, so the page that is returned to has something
    // to catch up on.
    Pass(70);
    robot.Key(VK_NEXT);
    ASSERT_TRUE(Agree()) << "paged to, K-lines";

    Pass(70);
    ShowInGrid(index);
    ASSERT_TRUE(Agree()) << "grid";
    Pass(70);
    robot.Key(VK_RETURN);
    Show(CommandShowIntraday);
    ASSERT_TRUE(Agree()) << "opened";
    ASSERT_TRUE(Watch(2)) << "watched again";

    // The market stays as it was last heard of, while the machine's clock goes on.
    host->Stop();
    ASSERT_TRUE(robot.WaitUntil([] { return !g_bHqConnected && !g_bDsConnected; }, patience));
    PassOnMachine(20 * 60);
    RunTimers();
    robot.Rest();
    // No wait here: without a link nothing more can come, so the figures must already be right.
    EXPECT_EQ(Differences(), "") << "without a link";
    // Until now the list of trades on screen had to keep its rows; the pages opened next may build
    // a new one, which has none.
    hasLostTrades = true;
    for (const int command : { CommandShowKline, CommandShowIntraday }) {
        Show(command);
        RunTimers();
        robot.Rest();
        EXPECT_EQ(Differences(), "") << "without a link, another chart";
    }
}

INSTANTIATE_TEST_SUITE_P(Kinds, Agreement,
    testing::Values(Kind { "Share", InstrumentKind::Share }, Kind { "Index", InstrumentKind::Index }, Kind { "Bond", InstrumentKind::Bond },
        Kind { "ListedFund", InstrumentKind::Fund }, Kind { "OpenFund", InstrumentKind::OpenFund },
        Kind { "Future", InstrumentKind::Future }, Kind { "HongKongShare", InstrumentKind::HongKongShare }),
    testing::PrintToStringParamName());

TEST_F(Figures, AnOfflineStartShowsTheDayAsFarAsItWasReceived)
{
    Choose(InstrumentKind::Share);
    Open(index);
    ASSERT_TRUE(Agree());
    ASSERT_TRUE(Watch(2));
    RunTimers();
    // The first run is ended by hand, and the globals that would outlast it are reset, so that the
    // second start begins like a new process.
    TearDown();
    g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
    g_HostOptions = {};

    Start({ "offline" });
    Open(index);
    RunTimers();
    robot.Rest();
    CDifferences found;
    CompareGrid(found);
    ComparePanel(found);
    CompareIntraday(found, *UnitAt<CZstUnit>(MainSlot), *day);
    EXPECT_EQ(found.lines, "");

    // Going online brings the rest of the day, and the panes that the host offers.
    const auto countPanes = [] { return dynamic_cast<CVrlnSwitchEx&>(*g_viewList.ActiveView()->GetDlgItem(paneTabs)).GetItemCount(); };
    const int offlinePanes = countPanes();
    // Ten minutes that the stored day lacks, for the connection to bring.
    Pass(10 * 60);
    InDialog<CLoginDlg>([&](CLoginDlg& login) { robot.Click(*login.GetDlgItem(IDOK)); });
    frame->SendMessage(WM_COMMAND, CommandConnect);
    EXPECT_TRUE(Agree());
    EXPECT_GT(countPanes(), offlinePanes);
}

TEST_F(Figures, PagingBackwardsFollowsTheHostsRankingBeyondTheRowsThatWereShown)
{
    board = host->Market().Board();
    frame->SendMessage(WM_COMMAND, CommandRiseRanking);
    auto* page = dynamic_cast<CGridView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    std::vector<double> rises; // of all in the list that have traded, the weakest first
    const auto quoteOf = [&](int stock) -> const QuoteRecord& {
        const CodeRecord& code = *g_stockTable->GetCodeRecord(stock);
        return board->QuoteOf(*board->Find(code.market, code.code));
    };
    const auto riseOf = [&](int stock) { return static_cast<double>(quoteOf(stock).last) / quoteOf(stock).prevClose; };
    const CHqGrid& grid = page->GetUnit().GetGrid();
    for (const int stock : grid.GetStockList(true)) {
        // Instruments without a trade are left out here and passed over while paging, so both
        // sides count alike.
        if (quoteOf(stock).volume > 0)
            rises.push_back(riseOf(stock));
    }
    std::ranges::sort(rises);
    // There must be clearly more traded instruments than rows, so that paging has to go beyond
    // what was shown.
    ASSERT_GT(std::ssize(rises), std::ssize(grid.GetStockList(false)) + 10);
    ASSERT_TRUE(robot.WaitUntil([&] { return riseOf(grid.GetStockList(false).front()) == rises.back(); }, patience));
    ASSERT_TRUE(page->GetUnit().GetGrid().SelectStock(grid.GetStockList(false).front()));

    robot.Key(VK_RETURN);
    // Backwards from the strongest, the list starts again at its weakest end. If the last one has
    // no trade, step 1 is passed over and step 2 is compared with rises[0]. The bound on steps
    // ends the loop when too few traded ones turn up.
    for (size_t place = 0, steps = 0; place < 5; ++steps) {
        ASSERT_LT(steps, rises.size());
        robot.Key(VK_PRIOR);
        if (const int shown = GetActiveViewCodeIndex(); quoteOf(shown).volume > 0) {
            ASSERT_NEAR(riseOf(shown), rises[place++], 1e-6) << steps;
        }
    }
}

TEST_F(Figures, AHostThatHasFallenSilentAddsNoMinute)
{
    Choose(InstrumentKind::Share);
    Open(index);
    ASSERT_TRUE(Agree());
    const int minutes = UnitAt<CZstUnit>(MainSlot)->m_minutes.m_minuteCount;
    // From second 20, 45 seconds lead into the next minute of the machine's clock, while the
    // host's stands still.
    PassOnMachine(45);
    g_viewList.ActiveView()->SendMessage(WM_TIMER, UnitTimer5s); // no reply is read meanwhile
    EXPECT_EQ(UnitAt<CZstUnit>(MainSlot)->m_minutes.m_minuteCount, minutes);
}

TEST_F(Figures, TheBarOfAnExchangeRateKeepsItsFourthDecimal)
{
    Choose(InstrumentKind::Currency);
    Open(index);
    Show(CommandShowKline);
    const BarTextRecord& bar = UnitAt<CFxtUnit>(MainSlot)->GetBarTexts();
    ASSERT_TRUE(robot.WaitUntil([&] { return bar.close == Price(Truth().last); }, patience)) << bar.close;
    // CompareKline looks at neither of these two texts, so they are checked here: 7.1234 after
    // 7.1200 must give a change of 0.0034.
    EXPECT_EQ(bar.previousClose, Price(Truth().prevClose));
    EXPECT_EQ(bar.change, Price(static_cast<double>(Truth().last) - Truth().prevClose));
}

TEST_F(Figures, AChartThatIsStillLoadingSurvivesAChangeOfTheTabBesideIt)
{
    constexpr int pricesTab = 1;
    Choose(InstrumentKind::Share);
    Open(before);
    Show(CommandShowKline);
    // Late replies keep the new chart loading while the tab is changed; the delay is lifted before
    // the waiting in Agree.
    host->SetBehaviour({ .delayMilliseconds = 100 });
    robot.Key(VK_NEXT);
    g_viewList.ActiveView()->SendMessage(WM_COMMAND, CommandFirstLowerTab + pricesTab);
    host->SetBehaviour({});
    EXPECT_TRUE(Agree());
}

TEST_F(Figures, TheSmallIndexChartFollowsTheQuotes)
{
    Choose(InstrumentKind::Share);
    Open(index);
    g_state.statusCodes[0] = g_state.statusCodes[1] = {}; // else the status bar would fetch the index
    Show(CommandShowKline);
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    // Only the detail part of the present mode is kept; the page and its lower part are set anew.
    page.SetPageMode(KlinePage + LowerIndex + DetailOf(page.PageMode));
    // Without this check a missing chart would go unnoticed, as Differences skips units that are
    // not there.
    ASSERT_TRUE(UnitAt<CZstUnit>(LowerSlot));
    ASSERT_TRUE(Agree());
    EXPECT_TRUE(Watch(1));
}

TEST_F(Figures, TheClockCatchesUpWithAHostThatIsAhead)
{
    Choose(InstrumentKind::Share);
    Open(index);
    ASSERT_TRUE(Agree());
    PassOnHost(20 * 60);
    constexpr WPARAM hostClockTimer = 610;
    // Each round sends the clock's timer again, until the program's minute is the host's.
    EXPECT_TRUE(robot.WaitUntil(
        [&] {
            frame->SendMessage(WM_TIMER, hostClockTimer);
            return GetMinuteOfDay() == now / 60;
        },
        patience));
    Pass(60); // the panel counts the minutes when a quote comes, and the last one may have come before the clock was right
    RunTimers();
    const auto differences = [this] {
        CDifferences found;
        ComparePanel(found);
        CompareIntraday(found, *UnitAt<CZstUnit>(MainSlot), *day);
        return found.lines;
    };
    EXPECT_TRUE(robot.WaitUntil([&] { return differences().empty(); }, patience)) << differences();
}

} // namespace
