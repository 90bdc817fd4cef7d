#include "data/store/IntradayCache.h"
#include "data/store/LocalStores.h"
#include "tests/data/store/SmallMarket.h"

TEST(IntradayCache, PastDaysAreKeptOnce)
{
    CSmallMarket market;
    const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
    std::vector<char> data(IntradayBlockSize, 'a');
    for (int date : { 20120611, 20120612, 20120611 })
    {
        WritePastIntraday(record, date, date, data);
        data[0] = static_cast<char>(data[0] + 1);
    }
    EXPECT_EQ(files::GetSize(g_strUserPath + "zst_cache\\0#000001.zst"), 2u * 39008);
    std::int32_t stamp = 0;
    EXPECT_TRUE(ReadPastIntraday(record, 20120611, &stamp, data));
    EXPECT_EQ(stamp, 20120611);
    EXPECT_EQ(data[0], 'a');
    EXPECT_FALSE(ReadPastIntraday(record, 20120613, &stamp, data));

    CreateLocalStores(); // as each login does
    EXPECT_FALSE(ReadPastIntraday(record, 20120611, &stamp, data));
}

TEST(IntradayCache, TodayHasOneBlockForEachInstrument)
{
    CSmallMarket market;
    const CodeRecord* first = g_stockTable->FindCodeRecord("000001", Shenzhen);
    const CodeRecord* second = g_stockTable->FindCodeRecord("000002", Shenzhen);
    std::vector<char> data(IntradayTodayBlockSize, 'a');
    WriteTodayIntraday(first, 0, data); // no code table yet
    EXPECT_FALSE(ReadTodayIntraday(first, 0, data));

    ASSERT_TRUE(CreateTodayIntradayFile(Shenzhen, 6));
    WriteTodayIntraday(second, 0, data);
    data[0] = 'b';
    WriteTodayIntraday(first, 0, data);
    data[0] = 'c';
    WriteTodayIntraday(second, 0, data);
    EXPECT_EQ(files::GetSize(g_strUserPath + "hq_cache\\sz.tfz"), 6u * 5 + 2 * 6240);
    EXPECT_TRUE(ReadTodayIntraday(first, 0, data));
    EXPECT_EQ(data[0], 'b');
    EXPECT_TRUE(ReadTodayIntraday(second, 0, data));
    EXPECT_EQ(data[0], 'c');
    EXPECT_FALSE(ReadTodayIntraday(g_stockTable->FindCodeRecord("131800", Shenzhen), 0, data));

    CodeRecord future {};
    future.market = 47;
    text::SetField(future.code, "IFL0");
    std::vector<char> block(IntradayBlockSize, 'x');
    WriteTodayIntraday(&future, 5, block);
    EXPECT_TRUE(ReadTodayIntraday(&future, 5, block));
    EXPECT_FALSE(ReadTodayIntraday(&future, 6, block));
}
