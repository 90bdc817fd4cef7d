/*
 * Checks the two kinds of intraday cache and the mine title maps against real files in a small
 * market. Past days go to one file per instrument and are found by date, while today's data shares
 * one file per market that must be created before anything is kept in it. Each test writes, reads
 * back and looks at the file size, which shows whether a block was added or reused.
 * CreateLocalStores ends the life of what an earlier login left.
 */
#include "data/store/history/IntradayCache.h"
#include "data/store/LocalStores.h"
#include "data/store/MineTitles.h"
#include "tests/data/store/SmallMarket.h"

TEST(IntradayCache, PastDaysAreKeptOnce)
{
    CSmallMarket market;
    const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
    std::vector<char> data(IntradayBlockSize, 'a');
    // The third write repeats the first date with other bytes; it must neither add a block nor
    // replace the first one, hence two blocks below and 'a' on reading.
    for (int date : { 20120611, 20120612, 20120611 }) {
        WriteIntradayCache(record, date, date, data);
        data[0] = static_cast<char>(data[0] + 1);
    }
    EXPECT_EQ(files::GetSize(g_strUserPath + "zst_cache\\0#000001.zst"), 2u * 39008);
    std::int32_t stamp = 0;
    EXPECT_TRUE(ReadIntradayCache(record, 20120611, &stamp, data));
    // The stamp went in as 0, so for a past day it is filled by the read.
    EXPECT_EQ(stamp, 20120611);
    EXPECT_EQ(data[0], 'a');
    EXPECT_FALSE(ReadIntradayCache(record, 20120613, &stamp, data));

    CreateLocalStores(); // as each login does
    EXPECT_FALSE(ReadIntradayCache(record, 20120611, &stamp, data));
}

TEST(IntradayCache, TodayHasOneBlockForEachInstrument)
{
    CSmallMarket market;
    const CodeRecord* first = g_stockTable->FindCodeRecord("000001", Shenzhen);
    const CodeRecord* second = g_stockTable->FindCodeRecord("000002", Shenzhen);
    std::vector<char> data(IntradayTodayBlockSize, 'a');
    // Until the file for the day exists, a write is dropped without an error.
    WriteIntradayCache(first, 0, 0, data); // no code table yet
    EXPECT_FALSE(ReadIntradayCache(first, 0, nullptr, data));

    ASSERT_TRUE(CreateTodayIntradayFile(Shenzhen, 6));
    WriteIntradayCache(second, 0, 0, data);
    data[0] = 'b';
    WriteIntradayCache(first, 0, 0, data);
    data[0] = 'c';
    WriteIntradayCache(second, 0, 0, data);
    // Six entries of 5 bytes, one for each instrument announced, then one block of 6240 for each
    // of the two written. The second write for 000002 reuses its block, and the order of writing
    // needn't follow the order of codes.
    EXPECT_EQ(files::GetSize(g_strUserPath + "hq_cache\\sz.tfz"), 6u * 5 + 2 * 6240);
    EXPECT_TRUE(ReadIntradayCache(first, 0, nullptr, data));
    EXPECT_EQ(data[0], 'b');
    EXPECT_TRUE(ReadIntradayCache(second, 0, nullptr, data));
    EXPECT_EQ(data[0], 'c');
    // An instrument that was never written has no data, although the file exists.
    EXPECT_FALSE(ReadIntradayCache(g_stockTable->FindCodeRecord("131800", Shenzhen), 0, nullptr, data));

    CodeRecord future {};
    future.market = 47;
    text::SetField(future.code, "IFL0");
    std::vector<char> block(IntradayBlockSize, 'x');
    WriteIntradayCache(&future, 0, 5, block);
    // For this market the stamp is a condition on reading today's block: it was written with 5, so
    // asking with 6 finds nothing.
    std::int32_t same = 5, other = 6;
    EXPECT_TRUE(ReadIntradayCache(&future, 0, &same, block));
    EXPECT_FALSE(ReadIntradayCache(&future, 0, &other, block));
}

TEST(MineTitles, AreForgottenWithANewLogin)
{
    g_klineMineTitles[{ Shanghai, "600000" }].titles.resize(2);
    g_dayMineTitles[{ Shanghai, "600000" }].titles.resize(1);
    CreateLocalStores();
    EXPECT_TRUE(g_klineMineTitles.empty());
    EXPECT_TRUE(g_dayMineTitles.empty());
}
