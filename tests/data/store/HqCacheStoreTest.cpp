#include "tests/data/store/SmallMarket.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"

namespace
{

const CodeRecord* Find(const char* code, int market) { return g_stockTable->FindCodeRecord(code, market); }

} // namespace

TEST(CapitalChanges, FilesOfAnotherLengthAreRefused)
{
    CSmallMarket market;
    market.WriteCapitalChanges({ { 0, "000001", 20110104, 1, { 10, 0, 0, 0 } }, { 0, "000002", 20110104, 1, { 10, 0, 0, 0 } } });
    const std::string path = g_strUserPath + "hq_cache\\gbbq";
    const std::string bytes = *files::Read(path);
    for (auto [cut, expected] : { std::pair { bytes, 2 }, { bytes + "x", -1 }, { bytes.substr(0, 40), -1 }, { bytes.substr(0, 3), -1 },
             { std::string(4, '\0'), 0 }, { "\xFF\xFF\xFF\xFF", -1 } }) {
        files::Replace(path, cut);
        EXPECT_EQ(CHqCacheStore().LoadGbbq(), expected) << cut.size();
    }
    files::Delete(path);
    EXPECT_EQ(CHqCacheStore().LoadGbbq(), -1);
}

TEST(CapitalChanges, BelongToTheirInstrumentAndCurrency)
{
    CSmallMarket market;
    market.WriteCapitalChanges({
        { 1, "900901", 20110104, 1, { 6.8f, 0, 0, 0 } },
        { 0, "200002", 20110104, 1, { 0.87f, 0, 0, 0 } },
        { 0, "000001", 20110104, 1, { 6.8f, 0, 0, 0 } },
        { 1, "000001", 20110104, 13, { 1, 0, 2, 0 } },
        { 0, "000001", 20110105, 5, { 1, 1, 2, 2 } },
    });
    for (auto [code, number, dividend] :
        { std::tuple { "900901", 1, 1.f }, { "200002", 0, 1.f }, { "000001", 0, 6.8f }, { "000001", 1, 1.f } })
        EXPECT_FLOAT_EQ(g_stockTable->GetCapitalChanges(Find(code, number)).at(0).dividend, dividend) << code;
    EXPECT_EQ(g_stockTable->GetCapitalChanges(Find("000001", 0)).size(), 2u);
    EXPECT_EQ(g_stockTable->GetCapitalChanges(Find("000001", 0), true).size(), 1u);
    EXPECT_EQ(g_stockTable->GetCapitalChanges(Find("000001", 0), false, 1).size(), 1u);
    EXPECT_TRUE(g_stockTable->GetCapitalChanges(Find("600000", 1)).empty());

    const double rate = std::exchange(g_state.dollarRate, 3.4); // as the settings sheet does
    EXPECT_FLOAT_EQ(float { g_stockTable->GetCapitalChanges(Find("900901", 1)).at(0).dividend }, 2);
    g_state.dollarRate = rate;
}

TEST(CapitalChanges, AreListedByDate)
{
    CSmallMarket market;
    market.WriteCapitalChanges({
        { 0, "000001", 20110613, 1, {} }, // exactly a year ago
        { 0, "000001", 20110614, 1, {} }, { 0, "000001", 20120613, 1, {} }, { 0, "000001", 20120614, 1, {} },
        { 0, "200002", 20120614, 1, {} }, // no A share
    });
    for (auto [selection, date] : { std::pair { 0, 20120614 }, { 1, 20120613 }, { 2, 20110614 } }) {
        const auto found = g_stockTable->GetCapitalChangesByDate(selection);
        ASSERT_EQ(found.size(), 1u) << selection;
        EXPECT_EQ(found[0].date, date);
    }
}

TEST(CapitalChanges, ShareCapitalAtEveryDate)
{
    CSmallMarket market;
    market.WriteCapitalChanges({
        { 0, "000002", 9, 5, { 7, 7, 7, 7 } }, // no date, no event
        { 0, "000001", 20100104, 5, { 100, 200, 150, 300 } },
        { 0, "000001", 20110104, 1, { 10, 0, 0, 0 } },
        { 0, "000001", 20120104, 3, { 150, 300, 250, 300 } },
    });
    const int dates[] = { 20091231, 20100104, 20110630, 20120104, 20120613 };
    const float expected[] = { 100, 150, 150, 250, 250 };
    for (const char* code : { "000001", "000002" }) { // what counts where no change is known
        CodeRecord* record = g_stockTable->FindCodeRecord(code, Shenzhen);
        record->floatShares = 1;
        record->finance.totalShares = 2;
    }
    const auto series = g_stockTable->GetShareCapitalSeries(Find("000001", 0), dates);
    for (size_t i = 0; i < std::size(dates); ++i) {
        EXPECT_EQ(series[i].floating, expected[i]) << dates[i];
        EXPECT_EQ(g_stockTable->GetShareCapitalAt(Find("000001", 0), dates[i]).floating, expected[i]) << dates[i];
    }
    EXPECT_EQ(g_stockTable->GetShareCapitalSeries(Find("000002", 0), dates)[4].total, 2);
    EXPECT_EQ(g_stockTable->GetShareCapitalAt(Find("000002", 0), 20120613).total, 2);
}

// Hong Kong files

namespace
{

void WriteEnciphered(CSmallMarket& market, const std::string& name, std::string text)
{
    CBlowfish("GLOBED41863072_WRAKM", 20).Encrypt(text.data(), text.empty() ? 0 : static_cast<std::uint32_t>((text.size() - 1) / 8 * 8));
    market.Write("hq_cache\\" + name, text);
}

// Three Hong Kong markets with a code each.
void LoadHkMarkets(CSmallMarket& market)
{
    g_dsOptions.hasHongKong = true;
    g_UserRights.hongKong = 1;
    market.WriteExtended(
        { { 31, "HK" }, { 32, "HW" }, { 48, "HG" } }, { { 31, "00001", "", 2 }, { 32, "12345", "", 2 }, { 48, "08001", "", 2 } });
    ASSERT_TRUE(market.Load(true));
}

} // namespace

TEST(HongKongFiles, FillTheCodeRecords)
{
    CSmallMarket market;
    WriteEnciphered(market, "hkcwdata.dat", "00001||5|7\r\n99999|1|1\r\n08001|20000\r\n");
    WriteEnciphered(market, "hkqzinfo.dat", "12345|100|20120104|120601|121231|8.5|0.1|C|E|9\r\n00001|1|2\r\n");
    WriteEnciphered(market, "hkqxinfo.dat", "00001||A bonus|2|0.5\r\n08001|20120105|x|1|0|\r\n00001|20120106|B|4|0.5");
    LoadHkMarkets(market);

    const CodeRecord* share = Find("00001", 31);
    ASSERT_TRUE(share);
    EXPECT_EQ(share->finance.hShares, 0);
    EXPECT_EQ(share->financeDate, 5);
    EXPECT_EQ(share->finance.mainRevenue, 7);
    EXPECT_EQ(Find("08001", 48)->finance.hShares, 2);
    const CodeRecord* warrant = Find("12345", 32);
    EXPECT_EQ(warrant->listingDate, 20120104);
    EXPECT_EQ(warrant->finance.adjustedNetAssetsPerShare, 8.5f);
    EXPECT_EQ(warrant->industry, 'C');
    EXPECT_EQ(warrant->region, 'E');

    const auto events = g_stockTable->GetSideEvents(share);
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].date, 0);
    EXPECT_STREQ(events[0].text, "A bonus");
    EXPECT_EQ(events[1].factor, 4);

    // Bars move only with the right to see them.
    std::vector<DayRecord> bars { CSmallMarket::Bar(20120105, 20), CSmallMarket::Bar(20120106, 10) };
    g_UserRights.hongKong = 0;
    g_stockTable->GetHistory(share, bars, 0, 1, 1, PeriodDay);
    EXPECT_EQ(bars[0].close, 20);
    g_UserRights.hongKong = 1;
    g_stockTable->GetHistory(share, bars, 0, 1, 1, PeriodDay);
    EXPECT_EQ(bars[0].close, 10);
}

TEST(HongKongFiles, AMissingFileEndsTheRow)
{
    CSmallMarket market;
    WriteEnciphered(market, "hkqzinfo.dat", "12345|100|20120104\r\n");
    WriteEnciphered(market, "hkqxinfo.dat", "00001|20120105|x|1|0\r\n");
    LoadHkMarkets(market);
    EXPECT_EQ(Find("12345", 32)->listingDate, 0);
    EXPECT_TRUE(g_stockTable->GetSideEvents(Find("00001", 31)).empty());
}
