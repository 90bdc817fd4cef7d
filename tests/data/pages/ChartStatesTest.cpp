/*
 * Writes the chart settings to a temporary user folder and reads them back, both as written and
 * after damage. The readers fill the globals g_charts, g_settings and OverlayMemory, so StartAnew
 * resets these first: what the tests then see comes from the files or is a default.
 */
#include "data/pages/ChartStates.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "tests/TemporaryFolder.h"

#include <algorithm>
#include <utility>

namespace
{

class ChartMemory : public testing::Test
{
protected:
    ~ChartMemory() override
    {
        g_charts = {};
        g_settings = {};
        OverlayMemory = {};
        g_strUserPath = m_before;
    }
    static void StartAnew()
    {
        g_charts = {};
        g_settings = {};
        OverlayMemory = {};
        ReadUserSettings();
        ReadChartStates();
    }

    CTemporaryFolder folder;

private:
    // Points the user path at the temporary folder and keeps the old one for the destructor.
    // folder is declared above because its path is needed here.
    std::string m_before = std::exchange(g_strUserPath, folder.Path());
};

} // namespace

TEST_F(ChartMemory, LastsOverRuns)
{
    IndicatorGroup& futures = g_charts.indicators[5];
    futures.paneNames[2] = "KDJ";
    futures.paneCount = 4;
    futures.tradeSystem = "MACD";
    futures.extra[1] = "|RSI|WR";
    g_charts.hasKlineIndicator = false;
    g_charts.barCount = 240;
    g_charts.klineStyle = 1;
    g_charts.klineDrawing = TowerDrawing;
    g_charts.tokens[NewsToken] = false;
    // One list for each count from 0 to 16. With a count of 4 it holds 0.25, 0.5, 0.75 and 1.
    for (int count = 0; count <= 16; ++count) {
        g_charts.paneShares.emplace_back();
        for (int i = 0; i < count; ++i)
            g_charts.paneShares.back().push_back(static_cast<float>(i + 1) / static_cast<float>(count));
    }
    const std::vector<std::vector<float>> shares = g_charts.paneShares;
    OverlayMemory = { false, 3, { { 1, "999999" }, { 0, "000001" } } };
    ASSERT_TRUE(WriteChartStates());
    ASSERT_TRUE(WriteUserSettings());
    StartAnew();
    EXPECT_EQ(g_charts.indicators[5].paneNames[2], "KDJ");
    EXPECT_EQ(g_charts.indicators[5].paneCount, 4);
    EXPECT_EQ(g_charts.indicators[5].tradeSystem, "MACD");
    EXPECT_EQ(g_charts.indicators[5].extra[1], "|RSI|WR");
    // A group that wasn't touched keeps its default.
    EXPECT_EQ(g_charts.indicators[0].paneNames[2], "MACD");
    EXPECT_FALSE(g_charts.hasKlineIndicator);
    EXPECT_EQ(g_charts.barCount, 240);
    EXPECT_EQ(g_charts.klineStyle, 1);
    EXPECT_EQ(g_charts.klineDrawing, TowerDrawing);
    EXPECT_FALSE(g_charts.ShowsToken(NewsToken));
    EXPECT_EQ(g_charts.paneShares, shares);
    ASSERT_EQ(OverlayMemory.codes.size(), 2u);
    EXPECT_EQ(OverlayMemory.axisMode, 3);
    EXPECT_EQ(OverlayMemory.codes[1].code, "000001");
}

TEST_F(ChartMemory, ADamagedFileCountsAsMissing)
{
    ASSERT_TRUE(WriteChartStates());
    const std::string charts = files::Read(folder / "user_fx.dat").value();
    std::string overlays(898, '\0');
    overlays[3] = 2;  // instruments
    overlays[5] = 47; // and one of a market that has none here
    overlays.replace(11, 6, "IF1201");
    overlays.replace(18, 6, "000001");
    files::Replace(folder / "overlap.dat", overlays);

    std::string wild = charts;
    // The two bytes make 32767, low byte first, far more than the 10 panes allowed.
    wild.replace(168, 2, "\xFF\x7F"); // panes of the first group
    std::ranges::fill(wild.end() - 576, wild.end(), '\xFF');
    files::Replace(folder / "user_fx.dat", wild);
    StartAnew();
    EXPECT_LE(g_charts.indicators[0].paneCount, 10);
    EXPECT_TRUE(g_charts.paneShares.empty());
    // The unknown market costs only its own entry; the other instrument stays.
    ASSERT_EQ(OverlayMemory.codes.size(), 1u);
    EXPECT_EQ(OverlayMemory.codes[0].code, "000001");

    // A count this large makes the reader drop the whole list, though the entries are unchanged.
    // The chart file, cut to 5000 bytes, yields the defaults in the same way.
    overlays[3] = 100;
    files::Replace(folder / "overlap.dat", overlays);
    files::Replace(folder / "user_fx.dat", charts.substr(0, 5000));
    StartAnew();
    EXPECT_TRUE(OverlayMemory.codes.empty());
    EXPECT_EQ(g_charts.indicators[0].paneNames[0], "MA");
    EXPECT_EQ(g_charts.barCount, 130);
}
