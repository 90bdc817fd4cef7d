#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarAdjustment.h"
#include "data/zst/HistiCacheIndex.h"
#include "data/zst/ZstStatDlg.h"
#include "platform/base/Files.h"
#include "tests/data/zst/ChartFixture.h"

namespace
{

constexpr SessionTable shareHours { { { 570, 690 }, { 780, 900 }, { 900, 900 }, { 900, 900 } } };

class Statistics : public IntradayChart
{
protected:
    Statistics()
    {
        g_histiCache.Clear();
        session->supervisor.SetReceiver(KindZstStatDlg, session->windows.Add([this](std::uint32_t message, WPARAM channel, LPARAM) {
            beforeReply();
            return CWnd::GetActiveWindow()->SendMessage(message, channel);
        }));
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) { return said = text, IDCANCEL; };
    }
    ~Statistics() override
    {
        g_shell = {};
        g_pageServices = {};
    }

    // Inside the dialog that the action opens, once it has all ticks. Whether it had to ask for any.
    bool InDialog(const std::function<void()>& open, const std::function<void(CZstStatDlg&)>& work)
    {
        bool hasAsked = false, wasOpen = false;
        robot.Later([&] {
            auto* dialog = dynamic_cast<CZstStatDlg*>(CWnd::GetActiveWindow());
            ASSERT_TRUE(dialog);
            wasOpen = true;
            hasAsked = !dialog->IsComplete();
            session->RunUntil([&] { return dialog->IsComplete(); }, 20000);
            EXPECT_TRUE(dialog->IsComplete());
            work(*dialog);
            dialog->OnCancel();
        });
        open();
        EXPECT_TRUE(wasOpen);
        return hasAsked;
    }
    void OpenWhole() { chart.ProcessMsg(WM_ZST_RANGESTAT, 1, 0); }
    void Mark(int record) // the second mark opens the dialog
    {
        chart.ProcessMsg(WM_MOUSEMOVE, 0, MAKELPARAM(chart.m_layout.RecordToX(record), 100));
        chart.ProcessMsg(WM_KEYDOWN, VK_SPACE, 0);
    }

    CZstUnit& chart = page.AddChart();
    CRobot robot;
    std::string said;
    std::function<void()> beforeReply = [] {};
};

TEST_F(Statistics, CountsBothEndsOfTheIntervalAndNothingBeyond)
{
    const ZstInterval interval { 0, 600, 1, 800, { 20261225, 20261224 }, true, shareHours };
    const TickRecord later[] = { { 570, 10100, 600, 1, 0 }, { 600, 10200, 10, 1, 1 }, { 601, 99000, 9000, 1, 0 } };
    const TickRecord earlier[] = { { 799, 1000, 9000, 1, 0 }, { 800, 10000, 500, 1, 1 }, { 850, 0, 7, 1, 2 }, { 899, 9900, 20, 1, 0 } };
    ZstIntervalStats stats;
    const CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    stats.Count(code, interval, 0, later, 500);
    stats.Count(code, interval, 1, earlier, 500);
    EXPECT_EQ((std::array { stats.m_startPrice, stats.m_endPrice, stats.m_highPrice, stats.m_lowPrice }),
        (std::array { 10000, 10200, 10200, 9900 }));
    EXPECT_EQ((std::array { stats.m_volume, stats.m_outerVolume, stats.m_innerVolume, stats.m_bigBuyVolume, stats.m_bigSellVolume }),
        (std::array<double, 5> { 1137, 620, 510, 600, 500 }));
    ASSERT_EQ(stats.m_bigOrders.size(), 2u);
    EXPECT_EQ(stats.m_bigOrders[0].date, 20261225);
    EXPECT_EQ(interval.CountMinutes(), 100 + 31);

    ZstIntervalStats ofIndex;
    ofIndex.Count(*g_stockTable->FindCodeRecord("999999", Shanghai), interval, 0, later, 500);
    EXPECT_EQ(ofIndex.m_outerVolume + ofIndex.m_bigVolume, 0);
}

TEST_F(Statistics, TicksOfAllDaysAddUpToWhatTheMarketTraded)
{
    ASSERT_TRUE(isConnected);
    g_charts.today = { true, 1 };
    for (const int index : { IndexOf("000001", Shenzhen), static_cast<int>(g_stockTable->GetIndexFuturesCodes(1).at(0)) }) {
        Show(chart, index);
        ASSERT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetRecord({ 0, 0 }) != nullptr; }));
        double volume = 0;
        for (int i = 0; i < chart.m_minutes.GetMinutesShown(0); ++i)
            volume += chart.m_minutes.GetRecord({ 0, i })->volume;
        const auto board = Host().Market().Board();
        const CInstrumentDay& today = *board->Find(chart.Market, text::Field(chart.Code->code));
        const auto minutes = today.MinutesAt(Now);
        for (const auto& minute : minutes)
            volume += static_cast<double>(minute.volume);
        const double last = static_cast<double>(minutes.back().close) / today.Of().divisor;
        InDialog([&] { OpenWhole(); },
            [&](CZstStatDlg& dialog) {
                EXPECT_GT(dialog.GetStats().m_tradeCount, 1000) << "more than a page";
                EXPECT_EQ(dialog.GetStats().m_volume, volume);
                EXPECT_NEAR(text::ToDouble(dialog.GetDlgItemText(CZstStatDlg::EndPriceEdit)), last, 0.001);
            });
    }
}

// Ten shares become more, and each is worth less.
TEST_F(Statistics, DaysBeforeNewSharesHaveTheirPricesAdjustedWhereTheUserWantsIt)
{
    ASSERT_TRUE(isConnected);
    const int index = IndexOf("000541", Shenzhen);
    const auto events = g_stockTable->GetCapitalChanges(g_stockTable->GetCodeRecord(index), true, 500);
    const auto bonus =
        std::ranges::find_if(events, [](const GbbqRecord& one) { return one.category == GbbqExRights && one.bonusShares > 0; });
    ASSERT_NE(bonus, events.end());
    g_charts.today = { true, 1 };
    std::vector<double> first, dayBefore;
    for (const int mode : { 0, int { AdjustForward }, int { AdjustBackward } }) {
        g_state.adjustment.mode = mode;
        Show(chart, index, bonus->date);
        ASSERT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetRecord({ 0, 0 }) != nullptr; }));
        dayBefore.push_back(chart.m_minutes.GetRecord({ 0, 239 })->price);
        InDialog([&] { OpenWhole(); },
            [&](CZstStatDlg& dialog) { first.push_back(text::ToDouble(dialog.GetDlgItemText(CZstStatDlg::StartPriceEdit))); });
    }
    g_state.adjustment.mode = 0;
    const auto after = [&](double price) { return (price - bonus->dividend / 10.0) / (1 + bonus->bonusShares / 10.0); };
    for (const size_t adjusted : { 1, 2 }) { // the later day keeps its prices in both ways
        EXPECT_NEAR(dayBefore.at(adjusted), after(dayBefore.at(0)), 0.001);
        EXPECT_NEAR(dayBefore.at(adjusted), chart.m_minutes.m_quote.prevClose, 0.01);
        EXPECT_NEAR(first.at(adjusted), after(first.at(0)), 0.011);
    }
}

TEST_F(Statistics, TradesThatComeBetweenTwoPagesAreNotCountedTwice)
{
    Show(chart, IndexOf("000001", Shenzhen));
    std::vector<std::pair<int, double>> counted;
    const auto count = [&](CZstStatDlg& dialog) { counted.emplace_back(dialog.GetStats().m_tradeCount, dialog.GetStats().m_volume); };
    InDialog([&] { OpenWhole(); }, count);
    int second = Now;
    beforeReply = [&] { Host().Clock().Set(MadeMarketDate, second += 30, 0); };
    InDialog([&] { OpenWhole(); }, count);
    Host().Clock().Set(MadeMarketDate, Now, 0);
    EXPECT_GT(counted.at(0).first, 1000) << "more than a page";
    EXPECT_EQ(counted.at(1), counted.at(0));
}

TEST_F(Statistics, AReplyThatStaysAwayIsOwnedUpTo)
{
    Show(chart, IndexOf("000001", Shenzhen));
    robot.Later([&] {
        auto& dialog = dynamic_cast<CZstStatDlg&>(*CWnd::GetActiveWindow());
        dialog.SendMessage(WM_TIMER, CZstStatDlg::ReplyTimer);
        EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::ProgressLabel), "未能获取全部成交明细!");
        session->RunUntil([&] { return dialog.IsComplete(); }, 20000);
        EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::ProgressLabel), "") << "a late one still counts";
        dialog.OnCancel();
    });
    OpenWhole();
}

TEST_F(Statistics, TheAfternoonOfAnIndexHasItsOwnMinutesAndCountsMoney)
{
    Show(chart, IndexOf("999999", Shanghai));
    chart.ProcessMsg(WM_KEYDOWN, VK_TAB, 0);
    double money = 0;
    // The last one follows the stored quote, which is of the close.
    for (int i = chart.m_layout.m_firstRecord; i + 1 < chart.m_minutes.m_minuteCount; ++i)
        money += chart.m_minutes.GetRecord({ 0, i })->volume * 1e4;
    InDialog([&] { OpenWhole(); },
        [&](CZstStatDlg& dialog) {
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::StartEdit), FormatMonthDay(MadeMarketDate) + "/13:00");
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::MinutesEdit), "120个");
            const std::string shown = dialog.GetDlgItemText(CZstStatDlg::VolumeEdit);
            EXPECT_TRUE(shown.ends_with("亿")) << shown;
            EXPECT_NEAR(text::ToDouble(shown) * 1e8, money, money * 0.02);
        });
}

TEST_F(Statistics, APastDayIsAskedForOnceAndTodayAlways)
{
    Show(chart, IndexOf("000001", Shenzhen), PrevWorkdayDate(MadeMarketDate));
    std::vector<double> volumes;
    const auto open = [&] {
        return InDialog([&] { OpenWhole(); }, [&](CZstStatDlg& dialog) { volumes.push_back(dialog.GetStats().m_volume); });
    };
    EXPECT_TRUE(open());
    EXPECT_FALSE(open());
    files::Replace(g_strUserPath + "zst_cache\\histicache.htc", "cut");
    EXPECT_TRUE(open());
    EXPECT_EQ(volumes, std::vector(3, volumes[0]));

    Show(chart, IndexOf("000001", Shenzhen));
    EXPECT_TRUE(open());
    EXPECT_TRUE(open());
}

TEST_F(Statistics, ADayWithoutTicksShowsNoPrices)
{
    Show(chart, IndexOf("000001", Shenzhen), 20261220); // a Sunday
    InDialog([&] { OpenWhole(); },
        [](CZstStatDlg& dialog) {
            for (const int edit : { CZstStatDlg::HighEdit, CZstStatDlg::RiseEdit, CZstStatDlg::AverageEdit, CZstStatDlg::PerTradeEdit })
                EXPECT_EQ(dialog.GetDlgItemText(edit), "--") << edit;
            EXPECT_FALSE(dialog.GetDlgItem(CZstStatDlg::Pie)->IsWindowVisible());
        });
    g_bHqConnected = 0;
    OpenWhole();
    EXPECT_EQ(said, "请先连接行情主站!");
}

TEST_F(Statistics, TwoMarksSpanTheIntervalAndTheThresholdCountsAnew)
{
    Show(chart, IndexOf("000001", Shenzhen));
    Mark(119);
    InDialog([&] { Mark(119); },
        [&](CZstStatDlg& dialog) {
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::StartEdit), FormatMonthDay(MadeMarketDate) + "/11:29");
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::MinutesEdit), "1个");
            EXPECT_EQ(dialog.GetStats().m_volume, chart.m_minutes.m_today[119].volume);
        });
    const std::string path = g_strUserPath + "big.txt";
    g_pageServices.askExport = [&](CWnd*, std::string_view, ExportChoice& choice, bool) { return choice.path = path, true; };
    Mark(59);
    InDialog([&] { Mark(30); },
        [&](CZstStatDlg& dialog) {
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::StartEdit), FormatMonthDay(MadeMarketDate) + "/10:00");
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::MinutesEdit), "30个");
            const ZstIntervalStats before = dialog.GetStats();
            const auto set = [&](int threshold) {
                dialog.SetDlgItemInt(CZstStatDlg::ThresholdEdit, threshold);
                robot.Click(*dialog.GetDlgItem(CZstStatDlg::ThresholdButton));
            };
            set(4);
            EXPECT_EQ(said, "门限值必须大于5!");
            EXPECT_EQ(dialog.GetStats().m_bigCount, before.m_bigCount);
            set(5);
            EXPECT_EQ(g_settings.bigVolumes[0], 5);
            EXPECT_GT(dialog.GetStats().m_bigCount, before.m_bigCount);
            EXPECT_EQ(dialog.GetStats().m_volume, before.m_volume);
            dialog.SetDlgItemText(CZstStatDlg::ThresholdEdit, "");
            dialog.GetDlgItem(CZstStatDlg::ThresholdEdit)->SetFocus();
            robot.Type("99999999999999");
            robot.Click(*dialog.GetDlgItem(CZstStatDlg::ThresholdButton));
            EXPECT_EQ(dialog.GetStats().m_bigCount, 0);
            set(5);

            dialog.SendMessage(WM_COMMAND, CZstStatDlg::CommandExportBigOrders);
            EXPECT_EQ(std::ranges::count(files::Read(path).value_or(""), '\n'), 3 + dialog.GetStats().m_bigCount);
        });
}

TEST_F(Statistics, AMarkStaysAtItsMinuteWhenDaysAreAddedAndTheChartBecomesNarrower)
{
    Show(chart, IndexOf("000001", Shenzhen));
    Mark(30);
    g_charts.today = { true, 1 };
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
    chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(945, 600));
    Settle(chart);
    chart.ProcessMsg(WM_PAINT, 0, 0);
    InDialog([&] { Mark(59); },
        [&](CZstStatDlg& dialog) {
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::StartEdit), FormatMonthDay(MadeMarketDate) + "/10:00");
            EXPECT_EQ(dialog.GetDlgItemText(CZstStatDlg::MinutesEdit), "30个");
        });
}

} // namespace
