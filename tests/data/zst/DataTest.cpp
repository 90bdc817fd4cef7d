/*
 * Checks the intraday chart from the outside: tests send it the messages a page would send and
 * compare its minutes, layout and pixels with the market of the quote host. Most tests first let
 * Show load an instrument, then change a quote, a clock, a setting or the link, and look at what
 * the chart makes of it. Quotes go into the stock table before the push message, which names only
 * the index. The clock offset, the link flag, the settings and the host's clock are shared state,
 * which is why tests keep old values and put them back.
 */
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/NumberText.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/QuoteAge.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/ui/Theme.h"
#include "tests/data/zst/ChartFixture.h"
#include "tests/TemporaryFolder.h"

#include <bit>

namespace
{

// Reads pixels of what the page shows.
class CShown
{
public:
    // The picture is taken once, here, so an object keeps an earlier state of the page for
    // comparison with a later one.
    explicit CShown(CChartPage& page)
    {
        CRobot().TakePicture(page, &m_bitmap);
        m_dc.CreateCompatibleDC(nullptr);
        m_dc.SelectObject(&m_bitmap);
    }
    COLORREF At(int x, int y) const { return m_dc.GetPixel(x, y); }
    // Both pictures are read at the same coordinates. The right and bottom edges of the rectangle
    // do not count.
    int CountDifferences(const CShown& other, const CRect& rect) const
    {
        int count = 0;
        for (int y = rect.top; y < rect.bottom; ++y) {
            for (int x = rect.left; x < rect.right; ++x)
                count += At(x, y) != other.At(x, y);
        }
        return count;
    }

private:
    // The bitmap is declared before the context, so it is destroyed after the context into which
    // it is selected.
    CBitmap m_bitmap;
    CDC m_dc;
};

// The sum of the differences of the three channels, from 0 for equal colours to 765 between black
// and white. Pure red and pure blue are 510 apart.
double Distance(COLORREF a, COLORREF b)
{
    return std::abs(GetRValue(a) - GetRValue(b)) + std::abs(GetGValue(a) - GetGValue(b)) + std::abs(GetBValue(a) - GetBValue(b));
}

} // namespace

// What stands on the screen is what the market traded, minute by minute.
TEST_F(IntradayChart, PictureAndMarketAgree)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const auto board = Host().Market().Board();
    const int future = g_stockTable->GetIndexFuturesCodes(1).at(0);
    for (const int index : { IndexOf("000001", Shenzhen), IndexOf("399001", Shenzhen), future }) {
        Show(chart, index);
        const CInstrumentDay* day = board->Find(chart.Market, text::Field(chart.Code->code));
        ASSERT_TRUE(day) << chart.Code->code;
        const auto minutes = day->MinutesAt(Now);
        ASSERT_GE(chart.m_minutes.m_minuteCount, static_cast<int>(minutes.size())) << chart.Code->code;

        const CShown shown(page);
        const COLORREF ground = g_scheme[SchemeBackground];
        // The newest minute is left out, because quotes can still move it.
        for (size_t i = 1; i + 1 < minutes.size(); ++i) {
            const ZstMinuteRecord& minute = chart.m_minutes.m_today[i];
            const double price = static_cast<double>(minutes[i].close) / day->Of().divisor;
            // The market keeps prices as scaled numbers: with a divisor of 100, a close of 1234 is
            // 12.34. The tolerance lets rounding pass but not a whole cent, so 12.35 would fail.
            ASSERT_NEAR(minute.price, price, 0.006) << chart.Code->code << " minute " << i;
            if (!chart.IsIndex) {
                ASSERT_EQ(minute.volume, minutes[i].volume) << chart.Code->code << " minute " << i;
            }

            const int x = chart.m_layout.RecordToX(static_cast<int>(i)), y = chart.m_layout.PriceToY(price);
            // The start value lies above 765, the greatest distance there can be, so the first
            // pixel read replaces it. Twelve pixels around the expected point are searched.
            double nearest = 1000;
            for (int dy = -1; dy <= 2; ++dy) {
                for (int dx = -1; dx <= 1; ++dx) // the tip of a steep peak is faint
                    nearest = std::min(nearest, Distance(shown.At(x + dx, y + dy), g_scheme[SchemeOutput1]));
            }
            // The line may be blended with the ground, but must be clearly nearer to its own
            // colour. If the two colours are 400 apart, a pixel within 260 of the line's colour
            // has to be found, and bare ground fails.
            ASSERT_LT(nearest, Distance(ground, g_scheme[SchemeOutput1]) * 0.65) << chart.Code->code << " minute " << i;
            const int top = chart.m_layout.VolumeToY(minute.volume);
            // Bars of two pixels or less are passed over: with the bottom at 600, a top of 597 is
            // checked and one of 598 is not.
            if (top < chart.m_layout.m_volumeBottom - 2 && !chart.IsExtended) {
                ASSERT_EQ(shown.At(x, top + 1), g_scheme[SchemeVolume]) << chart.Code->code << " minute " << i;
            }
        }
    }
}

// All the figures of a page count money alike.
TEST_F(IntradayChart, AnIndexTellsItsMoneyAsTheMarketDoes)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("399001", Shenzhen));
    constexpr int minute = 60;
    const auto minutes = Host().Market().Board()->Find(Shenzhen, "399001")->MinutesAt(Now);
    const double money = static_cast<double>(minutes[minute].amount);
    // DrawCursor is called directly and not by way of a mouse message, so the test itself marks
    // the cursor as shown.
    chart.m_cursor.isShown = true;
    chart.DrawCursor({ chart.m_layout.RecordToX(minute), 100 });
    // The whole area left of the axis is searched, so the test does not depend on where the
    // cursor's figures are placed.
    const CRect window(1, 1, chart.m_layout.m_yAxisLeft - 1, chart.m_layout.m_chartBottom);
    EXPECT_TRUE(page.Shows(FormatMoney(money), window, SmallAxisFont, g_scheme[SchemeVolume])) << FormatMoney(money);
}

// The formula adds up the amounts of the minutes, so the highest point of its line has to be the
// amount of the day in the quote. Amounts counted in another unit would miss it by far more than
// the one percent allowed.
TEST_F(IntradayChart, FormulasCountTheMoneyOfIndexesAndReposInYuan)
{
    ASSERT_TRUE(isConnected);
    const CTemporaryFolder folder;
    // With a period of 0, SUM adds from the first minute on, and the last value is the total of
    // the day.
    ASSERT_TRUE(files::Replace(folder / "formula.txt", "[MONEY]\r\nnumber=500\r\nkind=indicator\r\nformula=\r\n    M:SUM(AMOUNT,0);\r\n"));
    // The formulas are read again with the temporary folder as their second path, where the new
    // file lies.
    g_formulas->Init("install\\", folder.Path(), "");
    g_charts.paneIndicator = "MONEY";
    CZstUnit& chart = page.AddChart(IndicatorPane);
    for (const auto& [code, market] : { std::pair("399001", Shenzhen), { "204001", Shanghai } }) {
        Show(chart, IndexOf(code, market));
        const double amount = chart.m_minutes.m_quote.amount;
        EXPECT_NEAR(chart.m_layout.m_paneIndicatorMax, amount, 0.01 * amount) << code;
    }
}

// A repo is quoted in its yearly rate, so price and volume make no amount. Of dear funds of Shenzhen no minute tells the value.
TEST_F(IntradayChart, TheCursorTellsOnlyFiguresThatTheInstrumentHas)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    // A close of 0 leaves the record's own value. The Shenzhen fund is tried at 9.9 and at 10.1,
    // on both sides of the limit above which its IOPV is no longer told, while the Shanghai fund
    // tells it at 10.1 too.
    const struct { const char* code; int market; float close; const char* label; bool isShown; } cases[] = {
        { "600000", Shanghai, 0, "成交额", true }, { "204001", Shanghai, 0, "成交额", false }, { "131800", Shenzhen, 0, "成交额", false },
        { "159901", Shenzhen, 9.9f, "IOPV", true }, { "159901", Shenzhen, 10.1f, "IOPV", false }, { "510050", Shanghai, 10.1f, "IOPV", true },
    };
    for (const auto& one : cases) {
        const int index = IndexOf(one.code, one.market);
        CodeRecord* code = g_stockTable->GetCodeRecord(index);
        ASSERT_TRUE(code) << one.code;
        const float close = code->prevClose;
        if (one.close > 0)
            code->prevClose = one.close;
        Show(chart, index);
        chart.m_cursor.isShown = true;
        chart.DrawCursor({ chart.m_layout.RecordToX(60), 100 });
        const CRect window(1, 1, chart.m_layout.m_yAxisLeft - 1, chart.m_layout.m_chartBottom);
        // The average price shows that the cursor's figures were drawn at all, so a missing label
        // in the next check means something. Bonds are excused from it.
        EXPECT_TRUE(page.Shows("均价", window, SmallAxisFont, g_scheme[SchemeAxisText]) || chart.IsBondKind) << one.code;
        EXPECT_EQ(page.Shows(one.label, window, SmallAxisFont, g_scheme[SchemeAxisText]), one.isShown) << one.code << " " << one.close;
        // The record belongs to the stock table and the next case may use the same fund, so its
        // close is put back.
        code->prevClose = close;
    }
}

// A day of even minutes with one outlier is written to the cache and loaded as a past day. For the
// share 4290000000 is still kept and one more becomes 0. For the index 2200000000 already counts
// as too much and comes out as 5.
TEST_F(IntradayChart, AVolumeThatNoMinuteCanHaveFlattensNoOther)
{
    ASSERT_TRUE(isConnected);
    constexpr int day = 20261215;
    CZstUnit& chart = page.AddChart();
    for (const auto& [code, market, sent, kept] : { std::tuple { "600000", Shanghai, 4290000001u, 0u },
             { "600000", Shanghai, 4290000000u, 4290000000u }, { "999999", Shanghai, 2200000000u, 5u } }) {
        const int index = IndexOf(code, market);
        ZstDay minutes {};
        for (ZstMinuteRecord& minute : minutes)
            minute = { .price = 10, .average = 10, .volume = 500 };
        minutes[7].volume = sent;
        // The first two cases write the same share and day, so what is held in memory from the
        // case before must not answer for the new block.
        ClearLocalCaches();
        // The price goes in as the bits of the float, not as a rounded number: 10.0f becomes
        // 1092616192. The minutes are written as the raw memory of their records.
        WriteIntradayCache(
            RecordOf(index), day, std::bit_cast<std::int32_t>(10.0f), { reinterpret_cast<const char*>(minutes.data()), IntradayBlockSize });
        Show(chart, index, day);
        EXPECT_EQ(std::uint32_t { chart.m_minutes.m_today[7].volume }, kept) << code;
    }
}

TEST_F(IntradayChart, BesideAFuturesVolumesTheCursorReadsTheAxisItsFigureStandsOn)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart(IndicatorPane);
    Show(chart, g_stockTable->GetIndexFuturesCodes(1).at(0));
    // At the bottom of the volumes the right axis stands at its least value, so the expected
    // figure is m_oiMin and needs no scaling.
    chart.DrawCursor({ 500, chart.m_layout.m_volumeBottom });
    const CRect axis(chart.m_layout.m_chartRight + 1, chart.m_layout.m_priceBottom, chart.LocalRect.right, chart.m_layout.m_chartBottom);
    const std::string least = text::Format("%.0f", chart.m_layout.m_oiMin);
    // The cursor's label has its own colours. As Shows compares every pixel with its ground, the
    // plain figures of the axis cannot be taken for the label.
    EXPECT_TRUE(page.Shows(least, axis, ChartFont, GetTheme().chosenText, GetTheme().chosen)) << least;
}

// A quote holds totals of the day and the chart has to turn their growth into the newest minute.
// So 700 more in the total must appear as 700 more in that minute, and the new price as its price.
TEST_F(IntradayChart, NewQuotesMoveTheNewestMinute)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const int index = IndexOf("000001", Shenzhen);
    Show(chart, index);
    const int last = chart.m_minutes.m_minuteCount - 1;
    const std::uint32_t before = chart.m_minutes.m_today[static_cast<size_t>(last)].volume;

    QuoteRecord quote {};
    g_stockTable->GetQuote(chart.Code, &quote);
    // Eight percent above the close before, for instance 10.80 after 10.00, is meant to lie beyond
    // what the axis has shown so far.
    quote.last = quote.high = quote.prevClose * 1.08f;
    quote.volume += 700;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    // The table already holds the new quote, so a chart that did not compare the index would take
    // it here.
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index + 1), 0); // of another instrument
    EXPECT_NE(chart.m_minutes.m_today[static_cast<size_t>(last)].price, quote.last);
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
    EXPECT_FLOAT_EQ(chart.m_minutes.m_today[static_cast<size_t>(last)].price, quote.last);
    EXPECT_EQ(chart.m_minutes.m_today[static_cast<size_t>(last)].volume, before + 700);
    EXPECT_GE(chart.m_layout.YToPrice(chart.m_layout.m_priceTop), static_cast<double>(quote.last) - 0.001); // the axis made room

    // A day that is over stays as it was.
    double sum = 0;
    for (int i = 0; i <= last; ++i)
        sum += chart.m_minutes.m_today[static_cast<size_t>(i)].volume;
    // The minutes together still have to give the volume of the quote, within one percent.
    EXPECT_NEAR(sum, quote.volume, quote.volume * 0.01);

    // With volume and amount at 0 there is nothing to divide, so the average of the minute before
    // has to go on.
    quote.volume = 0;
    quote.amount = 0;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
    EXPECT_EQ(chart.m_minutes.m_today[static_cast<size_t>(last)].average, chart.m_minutes.m_today[static_cast<size_t>(last - 1)].average)
        << "a price without trades has no average to fall to";
}

// The table holds a quote forty minutes older than the minutes that arrive. The chart must neither
// put that old price on its newest minute nor count from the old total when the next quote comes.
TEST_F(IntradayChart, MinutesStayRightBesideAQuoteFromBeforeTheyWereAskedFor)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    for (const char* code : { "000001", "399005" }) {
        const int index = IndexOf(code, Shenzhen);
        const CodeRecord* record = g_stockTable->GetCodeRecord(index);
        const auto quoteAt = [&](int second) {
            const auto& day = Host().Market().Board()->Day();
            return day.QuoteAt(*day.Find(Shenzhen, code), second);
        };
        const QuoteRecord old = quoteAt(Now - 40 * 60);
        // The old quote has to be in the table before Show, since the chart loads its minutes
        // beside whatever stands there.
        g_stockTable->SetQuote(Shenzhen, record->index, &old);
        Show(chart, index);
        const int last = chart.m_minutes.m_minuteCount - 1;
        const auto volumeOf = [&](int minute) { return static_cast<double>(chart.m_minutes.m_today[static_cast<size_t>(minute)].volume); };
        // The busiest of the sixty minutes before the newest one serves as the measure for the new
        // minute below.
        double most = 0;
        for (int i = last - 60; i < last; ++i)
            most = std::max(most, volumeOf(i));
        EXPECT_NEAR(chart.m_minutes.m_today[static_cast<size_t>(last)].price, quoteAt(Now).last, 0.01 * quoteAt(Now).last) << code;
        EXPECT_NE(chart.m_minutes.m_today[static_cast<size_t>(last)].price, old.last) << code;

        // The first new quote comes in the next minute.
        const int offset = std::exchange(g_hostClockOffset[0], g_hostClockOffset[0] + 60);
        const QuoteRecord quote = quoteAt(Now + 60);
        g_stockTable->SetQuote(Shenzhen, record->index, &quote);
        chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
        // One minute is added: if the newest record was 200, the count was 201 and is now 202.
        EXPECT_EQ(chart.m_minutes.m_minuteCount, last + 2) << code;
        // Growth counted from the old quote would put the trades from 13:40 to 14:21 into one
        // minute, far above three times the busiest one.
        EXPECT_LT(volumeOf(last + 1), most * 3) << code;
        // The second instrument starts from the same minute as the first.
        g_hostClockOffset[0] = offset;
    }
}

TEST_F(IntradayChart, TellsNoPriceBeforeItsDataAreThere)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart(ZST_SIDE);
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(IndexOf("000001", Shenzhen)), 0);
    QuoteRecord quote {};
    quote.prevClose = 10;
    g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
    chart.ProcessMsg(WM_UNIT_RELOAD, 1, 0);
    chart.ProcessMsg(WM_PAINT, 0, 0);
    const CRect title(chart.m_layout.m_axisLeft + 2, 1, chart.m_layout.m_chartRight, chart.m_layout.m_priceTop - 1);
    // The strip is empty only if not one of its pixels differs from the ground, so even a single
    // drawn digit fails here.
    EXPECT_TRUE(page.MiddlesOfTexts(title).empty()) << "the close before stands there as today's price";
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    Settle(chart);
    chart.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_FALSE(page.MiddlesOfTexts(title).empty());
    ForgetFreshQuotes(); // a slow host brings the minutes before the quote
    chart.ProcessMsg(WM_PAINT, 0, 0);
    EXPECT_TRUE(page.MiddlesOfTexts(title).empty());
}

// A chart that is open before the opening shows what one that is opened later shows.
TEST_F(IntradayChart, FollowsTheDayFromTheAuctionOn)
{
    ASSERT_TRUE(isConnected);
    // Moves the chart's clock and the host's together. From 14:20 to 9:20 the offset changes by
    // 33600 - 51600 = -18000 seconds. The chart's clock is read in whole minutes, so its seconds
    // within the minute stay as they are.
    const auto setClock = [](int hour, int minute) {
        const int second = hour * 3600 + minute * 60;
        g_hostClockOffset[0] += second - GetMinuteOfDay() * 60;
        Host().Clock().Set(MadeMarketDate, second, 0);
    };
    // The quote goes into the table first, because the message brings only the index and the chart
    // reads the figures from the table.
    const auto push = [](CZstUnit& chart, const QuoteRecord& quote) {
        g_stockTable->SetQuote(Shenzhen, chart.Code->index, &quote);
        chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(chart.StockIndex), 0);
    };
    CZstUnit& chart = page.AddChart(ZST_CELL);
    setClock(9, 20);
    Show(chart, IndexOf("000001", Shenzhen));
    QuoteRecord quote {};
    quote.prevClose = 10;
    const auto showAuction = [&](float price) {
        // Before the opening there is no last price. Equal first bid and ask carry the price of
        // the auction.
        quote.bid[0] = quote.ask[0] = price;
        push(chart, quote);
        return CShown(page);
    };
    const CRect title(0, 0, chart.LocalRect.right, chart.m_layout.m_priceTop - 1);
    EXPECT_GT(showAuction(10.2f).CountDifferences(showAuction(9.8f), title), 0) << "the title tells no price of the auction";

    Show(chart, IndexOf("399001", Shenzhen));
    setClock(9, 31);
    g_stockTable->GetQuote(chart.Code, &quote);
    // The price stays level in both pictures, so only the breadth can make them differ.
    quote.last = quote.prevClose;
    const auto showBreadth = [&](float breadth) {
        quote.netValue = breadth;
        push(chart, quote);
        return CShown(page);
    };
    EXPECT_GT(showBreadth(0.25f).CountDifferences(showBreadth(-0.25f), chart.LocalRect), 0) << "no bars of rising and falling issues";

    setClock(9, 5);
    CZstUnit& large = page.AddChart();
    Show(large, IndexOf("000001", Shenzhen));
    g_pageServices.chooseCompanion = [](CWnd*, const CodeRecord*, CompanionUse) { return IndexOf("600000", Shanghai); };
    large.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    g_pageServices = {};
    Settle(large);
    setClock(9, 30);
    QuoteRecord bank {};
    g_stockTable->GetQuote(large.m_minutes.m_overlays[0].code, &bank);
    // Five percent above the close before, so the first minute of the overlay cannot match by
    // showing the old close.
    bank.last = bank.prevClose * 1.05f;
    g_stockTable->SetQuote(Shanghai, large.m_minutes.m_overlays[0].code->index, &bank);
    g_stockTable->GetQuote(large.Code, &quote);
    // The push names only the chart's own instrument. The price of the overlay has to be fetched
    // from the table along with it.
    push(large, quote);
    ASSERT_TRUE(large.m_minutes.m_overlays[0].HasPrices()) << "what lies over it has no line all day";
    EXPECT_EQ((*large.m_minutes.m_overlays[0].aligned)[0].price, bank.last);
    Host().Clock().Set(MadeMarketDate, Now, 0);
}

// A quote may begin the new minute before the timer does, and the last trades of a session come when its minutes are over.
TEST_F(IntradayChart, PaneGoesOnWithTheQuotes)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const int index = IndexOf("000001", Shenzhen);
    const int offset = g_hostClockOffset[0];
    const std::int64_t start = clocks::Now();
    const auto setClock = [&](int second) {
        // The clock runs on while the test waits, so the time spent is taken off: two seconds into
        // the test, a move to Now + 60 adds 58 to the offset.
        g_hostClockOffset[0] = offset + second - Now - static_cast<int>(clocks::Now() - start); // however long the test has taken so far
        Host().Clock().Set(MadeMarketDate, second, 0);
        NoteHostHeard(0);
    };
    constexpr int close = 15 * 3600;
    // The first pair crosses from one minute into the next, the second goes from 14:59:10 to
    // 15:00:10, past the end of the session.
    for (const auto& [before, after] : { std::pair { Now, Now + 60 }, { close - 50, close + 10 } }) {
        setClock(before);
        // Records left from the first round would end the wait below before the pane has been
        // loaded anew.
        chart.m_minutes.m_paneRecs.clear();
        Show(chart, index);
        chart.ProcessMsg(WM_UNIT_AUXPANE, DrivePane, 1);
        ASSERT_TRUE(session->RunUntil([&] { return !chart.m_minutes.m_paneRecs.empty(); }, 20000));
        Settle(chart);
        // A copy, since the records in the chart change while the test waits for a newer one.
        const FlowStatRecord newest = chart.m_minutes.m_paneRecs.back();

        setClock(after);
        chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
        chart.ProcessMsg(WM_TIMER, UnitTimer5s, 0);
        // The whole record is compared byte by byte, so the last one counts as newer whether it
        // was appended or written over.
        const auto isNewer = [&] { return memcmp(&chart.m_minutes.m_paneRecs.back(), &newest, sizeof newest) != 0; };
        EXPECT_TRUE(session->RunUntil(isNewer, 20000)) << after;
    }
    setClock(Now);
}

// Both clocks jump ahead by ten minutes, as after a pause in which no quote came. The push that
// follows must make the chart fetch the breadth of the minutes between, not only that of the
// newest.
TEST_F(IntradayChart, AfterAPauseTheMissedMinutesHaveTheirBreadth)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("399001", Shenzhen));
    constexpr int pause = 600;
    // With 201 minutes so far, the pause adds records 201 to 210, and 206 lies in their midst,
    // where a push alone would not write.
    const auto missed = static_cast<size_t>(chart.m_minutes.m_minuteCount) + 5;
    const int offset = std::exchange(g_hostClockOffset[0], g_hostClockOffset[0] + pause);
    Host().Clock().Set(MadeMarketDate, Now + pause, 0);
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(chart.StockIndex), 0);
    EXPECT_TRUE(session->RunUntil([&] { return chart.m_minutes.m_ratios[missed] != 0; }, 20000));
    g_hostClockOffset[0] = offset;
    Host().Clock().Set(MadeMarketDate, Now, 0);
}

// Only the flag of the link is cleared, while the session itself stays connected. A reload without
// the link must leave the chart without data, and the timer alone, with no further reload, must
// ask for them once the flag is back.
TEST_F(IntradayChart, AsksAgainOnceTheLinkIsThere)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const int linked = g_bHqConnected.exchange(0);
    chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(IndexOf("000001", Shenzhen)), 0);
    chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
    chart.ProcessMsg(WM_TIMER, UnitTimer5s, 0);
    EXPECT_FALSE(chart.m_minutes.m_dataReady);
    g_bHqConnected = linked;
    chart.ProcessMsg(WM_TIMER, UnitTimer5s, 0);
    Settle(chart);
    EXPECT_GT(chart.m_minutes.m_minuteCount, 100);
    EXPECT_GT(chart.m_minutes.m_today[50].volume, 0u);
}

// One picture is taken before the cursor appears and compared after each way of leaving it. Each
// comparison wants zero differing pixels, so any remnant of lines, labels or figures is found.
TEST_F(IntradayChart, CursorLeavesNothingBehind)
{
    ASSERT_TRUE(isConnected);
    g_settings.fonts[1].height = 24; // higher than the axis of time
    g_GdiKit.Reload();
    CZstUnit& chart = page.AddChart();
    chart.Style = ForcePane;
    Show(chart, IndexOf("000001", Shenzhen));
    const CShown before(page);
    const CRect whole(0, 0, 1200, 782);

    const auto at = [&](int x, int y) { return MAKELPARAM(x, y); };
    chart.ProcessMsg(WM_LBUTTONDBLCLK, 0, at(500, 300));
    EXPECT_TRUE(chart.m_cursor.isShown);
    EXPECT_GT(before.CountDifferences(CShown(page), whole), 1000);
    // The cursor wanders over the whole width without a check in between, at heights 130, 250, 450
    // and 674. What a step failed to restore would still be there after Escape.
    for (const int x : { 60, 300, 700, 1149 })
        chart.ProcessMsg(WM_MOUSEMOVE, 0, at(x, x / 2 + 100));

    // By keys from minute to minute, around both ends.
    const int shown = chart.m_minutes.m_replayPos;
    const struct
    {
        int key;
        int record;
    } steps[] = { { VK_HOME, 0 }, { VK_LEFT, shown - 1 }, { VK_RIGHT, 0 }, { VK_RIGHT, 1 }, { VK_END, shown - 1 }, { VK_LEFT, shown - 2 } };
    for (const auto& step : steps) {
        chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(step.key), 0);
        EXPECT_EQ(chart.m_layout.XToPlace(chart.m_cursor.at.x).record, step.record) << step.key;
        // By keys the cursor also takes its height from the price of the minute, not from where
        // the mouse was.
        EXPECT_EQ(chart.m_cursor.at.y,
            chart.m_layout.PriceToY(static_cast<double>(chart.m_minutes.m_today[static_cast<size_t>(step.record)].price)));
    }
    // The result 1 says that the chart has used the key to close its cursor. Without a cursor the
    // result is 0 and the key is left to others.
    EXPECT_EQ(chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0), 1);
    EXPECT_EQ(before.CountDifferences(CShown(page), whole), 0);
    EXPECT_EQ(chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0), 0); // the page's own
    chart.ProcessMsg(WM_MOUSEMOVE, 0, at(300, 200));          // its time and price show on the axes
    EXPECT_GT(before.CountDifferences(CShown(page), whole), 100);
    chart.ProcessMsg(WM_MOUSELEAVE, 0, 0);
    EXPECT_EQ(before.CountDifferences(CShown(page), whole), 0);
    chart.ProcessMsg(WM_UNIT_MOUSELEFT, 0, 0);
    EXPECT_EQ(before.CountDifferences(CShown(page), whole), 0);
    // The larger font is gone from the kit only after a reload, so both lines are needed.
    g_settings = {};
    g_GdiKit.Reload();
}

// Days are numbered from the oldest: with four extra days, 0 to 3 are the earlier ones and 4 is
// the present. The prices of the earlier days are compared with the same days as the market works
// them out.
TEST_F(IntradayChart, DaysStandSideBySide)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    const int index = IndexOf("000001", Shenzhen);
    g_charts.today = { true, 4 };
    Show(chart, index);
    ASSERT_EQ(chart.m_layout.m_extraDays, 4);
    // GetRecord gives null for a day that has not arrived, so the first minute of each day tells
    // whether all are there.
    const auto hasAllDays = [&chart] {
        constexpr int days[] = { 0, 1, 2, 3 };
        return std::ranges::all_of(days, [&chart](int day) { return chart.m_minutes.GetRecord({ day, 0 }) != nullptr; });
    };
    ASSERT_TRUE(session->RunUntil(hasAllDays, 20000));
    const auto board = Host().Market().Board();
    const CInstrumentDay* today = board->Find(Shenzhen, "000001");
    for (int day = 0; day < 4; ++day) {
        const int date = chart.m_minutes.GetDayDate(day);
        const auto truth = CHostMarket::DayOf(*board, today->Of(), date);
        ASSERT_TRUE(truth) << date;
        // At 16:00 the session is over, so the market gives all 240 minutes, of which the first,
        // one in between and the last are compared.
        const auto minutes = truth->MinutesAt(16 * 3600);
        for (const int record : { 0, 100, 239 }) {
            const ZstMinuteRecord* minute = chart.m_minutes.GetRecord({ day, record });
            ASSERT_TRUE(minute) << date;
            EXPECT_NEAR(minute->price, static_cast<double>(minutes[static_cast<size_t>(record)].close) / today->Of().divisor, 0.006)
                << date << " " << record;
        }
        EXPECT_LT(date, chart.m_minutes.GetDayDate(day + 1));
    }
    // One past day alone, and back to the present.
    const int date = chart.m_minutes.GetDayDate(2);
    // Date and price are kept as values, because the next Show replaces the days they come from.
    const float first = chart.m_minutes.GetRecord({ 2, 0 })->price;
    g_charts.today = {};
    Show(chart, index, date);
    EXPECT_EQ(chart.m_minutes.m_minuteCount, 240);
    EXPECT_FLOAT_EQ(chart.m_minutes.m_today[0].price, first);
    // A push of the present day must not add a minute to a past day that stands alone.
    chart.ProcessMsg(WM_HQ_PUSH, static_cast<WPARAM>(index), 0);
    EXPECT_EQ(chart.m_minutes.m_minuteCount, 240);
    Show(chart, index);
    EXPECT_LT(chart.m_minutes.m_minuteCount, 240);

    // The keyboard's cursor stays on its minute, and there on the price, when earlier days or another instrument come.
    chart.ProcessMsg(WM_KEYDOWN, VK_END, 0);
    const int last = chart.m_layout.XToPlace(chart.m_cursor.at.x).record;
    // Two earlier days come first, so the present is day 2. A price above 0 is required because
    // the cursor would otherwise match a minute that is still empty.
    const auto isOnPrice = [&] {
        const ZstPlace place = chart.m_layout.XToPlace(chart.m_cursor.at.x);
        const float price = chart.m_minutes.m_today[static_cast<size_t>(last)].price;
        return price > 0 && place.day == 2 && place.record == last
            && chart.m_cursor.at.y == chart.m_layout.PriceToY(static_cast<double>(price));
    };
    g_charts.today = { true, 2 };
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
    EXPECT_TRUE(session->RunUntil(isOnPrice, 20000));
    Show(chart, IndexOf("600000", Shanghai));
    EXPECT_TRUE(session->RunUntil(isOnPrice, 20000));
}

// In the first minute an average over the day so far has only one price to count, so it must equal
// that price. This is asked of an earlier day, of the present and of a past day shown alone.
TEST_F(IntradayChart, TheAverageOfAnIndexIsTheSameKindOfLineOnEachDay)
{
    ASSERT_TRUE(isConnected);
    g_settings.indexAverage = true;
    g_charts.today = { true, 1 };
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("999999", Shanghai));
    for (const int day : { 0, 1 }) {
        const ZstMinuteRecord* first = nullptr;
        // A record may exist before it is filled, so the wait goes on until its volume is above 0.
        ASSERT_TRUE(session->RunUntil([&] { return (first = chart.m_minutes.GetRecord({ day, 0 })) && first->volume > 0; }, 20000));
        EXPECT_FLOAT_EQ(float { first->average }, float { first->price }) << day;
    }
    Show(chart, IndexOf("999999", Shanghai), 20260930);
    const ZstMinuteRecord& first = chart.m_minutes.m_today[0];
    ASSERT_TRUE(session->RunUntil([&] { return first.volume > 0 && chart.m_minutes.m_dataReady; }, 20000));
    EXPECT_FLOAT_EQ(float { first.average }, float { first.price }) << "a past day alone";
    g_settings.indexAverage = false;
}

TEST_F(IntradayChart, AHolidayIsNoDayOfTheChart)
{
    ASSERT_TRUE(isConnected);
    const std::string history = std::exchange(g_strHistoryPath, "build\\"); // nothing has been downloaded
    CZstUnit& chart = page.AddChart();
    g_charts.today = { true, 1 };
    // The day before 8 October has to be 30 September, since the days between belong to the
    // National Day holiday and have no trading.
    Show(chart, IndexOf("000001", Shenzhen), 20261008);
    EXPECT_TRUE(session->RunUntil([&] { return chart.m_minutes.GetDayDate(0) == 20260930 && chart.m_minutes.GetRecord({ 0, 0 }); }, 20000));
    g_strHistoryPath = history;
}

// The earlier days and the overlay are asked for, then the page takes a new request number, which
// makes the coming replies void. Only a second request, set off by the timer, can fill them.
TEST_F(IntradayChart, EarlierDaysAndOverlaysWhoseReplyNeverComesAreAskedForAgain)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    g_charts.today = { true, 2 };
    chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
    g_pageServices.chooseCompanion = [](CWnd*, const CodeRecord*, CompanionUse) { return IndexOf("600000", Shanghai); };
    chart.ProcessMsg(WM_UNIT_OVERLAYPICK, 0, 0);
    g_pageServices = {};
    page.NewRequestId(); // replies to what was asked before are not taken
    EXPECT_TRUE(session->RunUntil(
        [&] {
            // The timer message is sent by hand at each look, so the test need not wait for the
            // real timer.
            chart.ProcessMsg(WM_TIMER, UnitTimer5s, 0);
            return chart.m_minutes.GetRecord({ 0, 0 }) && chart.m_minutes.GetRecord({ 1, 0 }) && chart.m_minutes.m_overlays[0].HasPrices();
        },
        20000));
}

// The panes are taken in the order of their numbers, from IndicatorPane to WithdrawnPane. Each
// must draw something of its own in its plot, not merely its frame.
TEST_F(IntradayChart, EveryPaneShowsItsData)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    CRobot robot;
    for (int pane = IndicatorPane; pane <= WithdrawnPane; ++pane) {
        chart.ProcessMsg(WM_UNIT_AUXPANE, static_cast<WPARAM>(pane), 1);
        Settle(chart);
        ASSERT_EQ(chart.Style, pane);
        // The auction stands to the left of the minutes, between m_axisLeft and m_chartLeft. The
        // other panes lie below, from m_lowerTop down.
        const CRect plot = pane == AuctionPane ? CRect(chart.m_layout.m_axisLeft + 1, chart.m_layout.m_priceTop + 1,
                               chart.m_layout.m_chartLeft - 1, chart.m_layout.m_chartBottom)
                                               : CRect(chart.m_layout.m_chartLeft + 1, chart.m_layout.m_lowerTop + 1,
                                                   chart.m_layout.m_chartRight - 1, chart.m_layout.m_chartBottom - 1);
        const auto isDrawn = [&] {
            const CShown shown(page);
            int drawn = 0;
            for (int x = plot.left; x < plot.right; ++x) {
                // A pixel counts only if it is more than twice as far from the ground as the axes
                // are, so grid lines do not pass for data: axes at a distance of 150 ask for more
                // than 300.
                for (int y = plot.top; y < plot.bottom; ++y)
                    drawn += Distance(shown.At(x, y), g_scheme[SchemeBackground])
                        > 2 * Distance(g_scheme[SchemeAxes], g_scheme[SchemeBackground]);
            }
            return drawn > 50;
        };
        EXPECT_TRUE(session->RunUntil(isDrawn, 20000)) << pane;
        robot.SavePicture(page, "build/zst-pane" + std::to_string(pane) + ".png");
    }
    // Without the link no new figures can come for the next pane, so whatever is still in m_flow
    // would be those of the pane before.
    const int linked = g_bHqConnected.exchange(0);
    ASSERT_FALSE(chart.m_minutes.m_flow.empty());
    chart.ProcessMsg(WM_UNIT_AUXPANE, TotalPane, 1);
    EXPECT_TRUE(chart.m_minutes.m_flow.empty()) << "the figures of another pane stand for its own";
    g_bHqConnected = linked;
    chart.ProcessMsg(WM_UNIT_AUXPANE, WithdrawnPane, 1);
    // A step on from the last pane leads round to the plain chart.
    chart.ProcessMsg(WM_UNIT_AUXPANESTEP, 0, 0);
    EXPECT_EQ(chart.Style, PlainPane);
}

// Several days leave no room for the auction, but the choice of the pane has to survive them. It
// is given up only when the user chooses another pane meanwhile.
TEST_F(IntradayChart, TheAuctionComesBackAfterALookAtSeveralDays)
{
    ASSERT_TRUE(isConnected);
    CZstUnit& chart = page.AddChart();
    Show(chart, IndexOf("000001", Shenzhen));
    chart.ProcessMsg(WM_UNIT_AUXPANE, AuctionPane, 1);
    const auto hasAuction = [&](int days) {
        g_charts.today = { days > 0, days };
        chart.ProcessMsg(WM_UNIT_DAYSCHANGED, 0, 0);
        Settle(chart);
        // Both are needed: room to the left of the minutes and the records of the auction to fill
        // it.
        return chart.m_layout.m_chartLeft > chart.m_layout.m_axisLeft && !chart.m_minutes.m_auction.empty();
    };
    EXPECT_TRUE(hasAuction(0));
    EXPECT_FALSE(hasAuction(2));
    EXPECT_TRUE(hasAuction(0));
    // The answer does not matter here. The call only brings the chart back to several days before
    // the other pane is chosen.
    hasAuction(2);
    chart.ProcessMsg(WM_UNIT_AUXPANE, PlainPane, 1);
    EXPECT_FALSE(hasAuction(0)) << "the user has chosen another pane since";
}

// Nothing known, no trading hours, no trade yet, replies that nobody asked for: the chart stays calm.
TEST_F(IntradayChart, BadInputDrawsNothingWrong)
{
    CZstUnit& chart = page.AddChart();
    chart.ProcessMsg(WM_PAINT, 0, 0);
    session.reset(); // offline from here on
    g_bHqConnected = g_bDsConnected = 0;
    // In turn no instrument at all, a share, an index, and the first of the extended instruments.
    for (const int index : { -1, IndexOf("000001", Shenzhen), IndexOf("999999", Shanghai), FirstExtendedIndex }) {
        chart.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
        for (int pane = PlainPane; pane <= WithdrawnPane; ++pane) {
            chart.Style = pane;
            chart.ProcessMsg(WM_UNIT_RELOAD, 0, 0);
            chart.ProcessMsg(WM_PAINT, 0, 0);
            chart.ProcessMsg(WM_UNIT_TICK, 0, 0);
            // Nobody has asked for these replies. A chart with an instrument still answers 1, one
            // without answers 0, and neither may stumble over them.
            for (const int sub : { -5, 13, 31, 47, 59, 150 })
                EXPECT_EQ(chart.ProcessMsg(WM_QUOTE_REPLY, static_cast<WPARAM>(sub), 0), index < 0 ? 0 : 1);
            for (const int key : { VK_LEFT, VK_HOME, VK_END, VK_RIGHT })
                chart.ProcessMsg(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
        }
    }
    // The sizes go from nothing at all, over two with hardly room for the axes, to a very large
    // chart.
    for (const CSize size : { CSize { 0, 0 }, CSize { 30, 57 }, CSize { 126, 58 }, CSize { 3840, 2100 } }) {
        chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(size.cx, size.cy));
        chart.ProcessMsg(WM_PAINT, 0, 0);
        // In the chart 57 pixels high, row 28 is the middle of the left edge, where the border
        // must be seen.
        if (size.cy == 57) {
            EXPECT_EQ(CShown(page).At(0, 28), g_scheme[SchemeAxes]) << "the border stands also where there is no room for more";
        }
    }
}
