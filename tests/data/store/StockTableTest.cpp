/*
 * Checks how the stock table loads its code lists, finds instruments, limits its size and keeps
 * quotes. Most tests write files into a folder and then call Load, which reads them, so the files
 * must be in place first. Own instruments come from the global function g_localInstruments; it is
 * set before Load, or before AppendLocalCodes when the list changes later. Some tests load twice
 * to play a restart.
 */
#include "data/store/table/StockTable.h"

#include "data/store/blocks/Marks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

// Every instrument is found by its code, its key and its number, and each answer is the first of the table.
TEST(StockTable, FindsEveryInstrumentOfTheMarket)
{
    const CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    auto& table = *g_stockTable;
    // Guards the loop below, which would pass without checking anything on an empty table.
    ASSERT_GT(table.GetCount(0), 60);
    ASSERT_EQ(table.GetCount(MainCount), table.GetCount(0) + table.GetCount(4));

    for (int index = 0; index < table.GetCount(MainCount); ++index) {
        CodeRecord* record = table.GetCodeRecord(index);
        ASSERT_NE(record, nullptr) << index;
        const std::string code(text::Field(record->code));
        EXPECT_EQ(table.GetGlobalIndex(record), index) << code;
        EXPECT_EQ(table.GetCodeIndex(code, record->market), index) << code;
        // A key has two forms: the market's digit directly before the code, as in 1600000, or the
        // market, a # and the code, as in 1#600000.
        EXPECT_EQ(table.GetIndexByKey(text::Format("%d%s", record->market, code.c_str())), index);
        EXPECT_EQ(table.FindCodeRecordByKey(text::Format("%d#%s", record->market, code.c_str())), record);
        // Leading zeros are lost in the number, so 000001 is looked up as 1.
        EXPECT_EQ(table.GetCodeIndexOfNumber(text::ToInt(code), record->market), index) << code;
        EXPECT_STREQ(table.GetNameByIndex(index), record->name);

        QuoteRecord quote;
        ASSERT_TRUE(table.GetQuote(record, &quote));
        EXPECT_EQ(quote.prevClose, record->prevClose) << code;
    }
    EXPECT_EQ(table.GetCodeRecord(table.GetCount(MainCount)), nullptr);
    EXPECT_EQ(table.GetCodeRecord(-1), nullptr);
}

TEST(StockTable, TellsWhatIsNoInstrument)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    // Besides malformed keys, the last one is well formed but names the wrong market: 600000
    // exists only in market 1.
    for (const char* key : { "", "1", "0", "x600000", "1#", "1#60000", "0600000" })
        EXPECT_EQ(Find(key), nullptr) << key;
    EXPECT_EQ(g_stockTable->GetCodeIndex("", 1), -1);
    EXPECT_EQ(g_stockTable->FindCodeRecord("000000", 1), nullptr);
    EXPECT_EQ(g_stockTable->GetMarketCodeRecord(1, 9000), nullptr);

    QuoteRecord quote;
    quote.last = 5;
    EXPECT_FALSE(g_stockTable->GetQuote(nullptr, &quote));
    // The output is cleared even when the call fails, so the 5 set before doesn't survive as a
    // seeming price.
    EXPECT_EQ(quote.last, 0);
}

// Rows 0 to 2 are 00000a, 00000A and 00000A. FindCodeRecord ignores case and so stops at row 0;
// GetCodeIndex heeds it and gives row 1, the first of the two equal ones.
TEST(StockTable, FirstMatchWinsAndCaseCountsForIndexesAlone)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "00000a" }, { 0, "00000A" }, { 0, "00000A" }, { 0, "000001" }, { 1, "00000a" }, { 1, "600000" } });
    ASSERT_TRUE(folder.Load());
    auto& table = *g_stockTable;
    EXPECT_EQ(table.GetGlobalIndex(table.FindCodeRecord("00000A", 0)), 0);
    EXPECT_EQ(table.GetCodeIndex("00000A", 0), 1);
    EXPECT_EQ(table.GetCodeIndex("00000a", 1), 4);
    EXPECT_EQ(table.FindCodeRecord("600000.SH", 1), table.GetCodeRecord(5)); // six characters count
    EXPECT_EQ(table.GetCodeIndex("6000009", 1), 5);
    EXPECT_EQ(table.GetCodeIndexAnyMarket("600000"), 5);
    // Without a market the whole text is compared, so a seventh character makes the search fail,
    // where GetCodeIndex above ignores it.
    EXPECT_EQ(table.GetCodeIndexAnyMarket("6000009"), -1);
}

TEST(StockTable, RefusesTablesThatHoldNothing)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 0, "000003" }, { 1, "600000" } });
    const std::string sound = folder.Read("hq_cache\\szex.tnf");
    std::string shortCode = sound;
    // The header takes 50 bytes and the first row begins with its code, so this cuts that code to
    // five characters. The one bad code is enough to refuse the table, though two sound rows
    // follow.
    shortCode[50 + 5] = 0;
    constexpr const char* Missing = "初始化文件不存在,不能脱机运行,必须先连接一次行情后才能脱机运行!";
    // Nothing at all, a header cut short, a header without rows, a first row that isn't whole, and
    // the short code.
    for (const std::string& bytes : { std::string(), sound.substr(0, 49), sound.substr(0, 50), sound.substr(0, 299), shortCode }) {
        folder.Write("hq_cache\\szex.tnf", bytes);
        EXPECT_FALSE(folder.Load()) << bytes.size();
        EXPECT_EQ(folder.messages.back(), Missing) << bytes.size();
    }
    // Bytes after the last whole row are ignored, so the count stays 3.
    folder.Write("hq_cache\\szex.tnf", sound + std::string(100, 'x'));
    EXPECT_TRUE(folder.Load());
    EXPECT_EQ(g_stockTable->GetCount(0), 3);
    // One market's file can't stand in for the other: without it the load fails with the same
    // message.
    files::Delete(g_strUserPath + "hq_cache\\shex.tnf");
    EXPECT_FALSE(folder.Load());
    EXPECT_EQ(folder.messages.back(), Missing);
}

TEST(StockTable, TakesNoTradingDateThatIsNone)
{
    // The second has a month 13. A bad date doesn't fail the load; the trading date just becomes
    // 0.
    for (const int date : { INT32_MIN, 20121301 }) {
        CTableFolder folder;
        folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } }, date);
        ASSERT_TRUE(folder.Load());
        EXPECT_EQ(g_state.tradingDate, 0);
    }
}

// Indexes of extended markets begin at 10,000: what Shenzhen and Shanghai hold stays below.
TEST(StockTable, SurplusRowsAreCut)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.WriteExtended({ { 47, "股指期货" } }, { { 47, "IF1206" } });
    const std::string sz = folder.Read("hq_cache\\szex.tnf"), sh = folder.Read("hq_cache\\shex.tnf");
    // Keeps the header once and repeats the rows behind it; the source table has a single row, so
    // the count is the number of rows.
    const auto repeat = [](const std::string& table, int count) {
        std::string bytes = table.substr(0, 50);
        while (count-- > 0)
            bytes += table.substr(50);
        return bytes;
    };
    folder.Write("hq_cache\\szex.tnf", repeat(sz, 5000));
    folder.Write("hq_cache\\shex.tnf", repeat(sh, 6000));
    g_localInstruments = [] { return std::vector<LocalInstrument>(2000, { "393001", "甲", "" }); };
    ASSERT_TRUE(folder.Load(true));
    EXPECT_EQ(g_stockTable->GetCount(MainCount), FirstExtendedIndex);
    // 5000 rows of the file and 1200 of the 2000 own instruments. Shanghai gets what is left below
    // 10,000, so 3800 of its 6000 rows.
    EXPECT_EQ(g_stockTable->GetCount(0), 6200);
    EXPECT_EQ(g_stockTable->GetCodeRecord(FirstExtendedIndex), Find("47#IF1206"));
    EXPECT_EQ(g_stockTable->GetCodeRecord(FirstExtendedIndex - 1)->market, Shanghai);
}

// Space isn't set aside for own instruments beforehand: 4500 rows in each market all load. When
// 1200 are added later, 9000 + 1200 = 10,200 would pass the limit, and the total is cut to 10,000.
TEST(StockTable, OnlyOwnInstrumentsThatExistTakeRoomFromTheMarkets)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    for (const char* name : { "hq_cache\\szex.tnf", "hq_cache\\shex.tnf" }) {
        std::string table = folder.Read(name);
        const std::string row = table.substr(sizeof(TnfHeader));
        for (int rows = 1; rows < 4500; ++rows)
            table += row;
        folder.Write(name, table);
    }
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(g_stockTable->GetCount(MainCount), 9000);
    g_localInstruments = [] { return std::vector<LocalInstrument>(1200, { "393001", "甲", "" }); };
    g_stockTable->AppendLocalCodes(Shenzhen, false);
    EXPECT_EQ(g_stockTable->GetCount(MainCount), FirstExtendedIndex);
}

TEST(StockTable, OwnInstrumentsKeepTheirValuesWhenTheListChanges)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    // Names an instrument that doesn't exist at the first load. It must count as a favourite as
    // soon as the list brings it.
    folder.Write("blocknew\\ZXG.blk", "0393001\r\n");
    g_localInstruments = [] { return std::vector<LocalInstrument> { { "397001", "外部", "" } }; };
    ASSERT_TRUE(folder.Load());
    WriteCodeMark(Find("0397001"), 2);
    Find("0397001")->prevClose = 12;

    // The new entry comes first and pushes 397001 one place on. Mark and previous close must
    // follow the code and not the position, while the name and the pinyin made from it are
    // renewed.
    g_localInstruments = [] { return std::vector<LocalInstrument> { { "393001", "指数", "" }, { "397001", "改名", "" } }; };
    g_stockTable->AppendLocalCodes(Shenzhen, true);
    // Copies found anew after the change; a pointer from before could now refer to another row.
    const CodeRecord moved = *Find("0397001"), added = *Find("0393001");
    EXPECT_STREQ(moved.name, "改名");
    EXPECT_STREQ(moved.pinyin, "GM");
    EXPECT_EQ(moved.mark, 2);
    EXPECT_EQ(float { moved.prevClose }, 12);
    EXPECT_EQ(added.mark, 0);
    for (const CodeRecord& own : { moved, added })
        EXPECT_TRUE(own.amountFactor == 1 && own.reportMonths == 12) << own.code;
    EXPECT_TRUE(IsCodeInFavorites(&added));
}

TEST(StockTable, AFundsKeyIsNoShareWhileTheExtendedMarketsAreOff)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.Write("blocknew\\ZXG.blk", "33#000001\r\n1600000\r\n");
    ASSERT_TRUE(folder.Load());
    // The extended markets aren't loaded, and the key must not fall back on the share with the
    // same code in market 0.
    EXPECT_EQ(g_stockTable->FindCodeRecordByKey("33#000001"), nullptr);
    const IndexList shown = GetBlockCodes(FavoritesBlock);
    EXPECT_EQ(CodesOf(shown), "600000");
    // Writing back the list as shown must not lose the key that couldn't be resolved; it is kept,
    // placed after the others.
    WriteBlockCodes(FavoritesBlock, shown);
    EXPECT_EQ(folder.Read("blocknew\\ZXG.blk"), "1600000\r\n33#000001\r\n");
}

TEST(StockTable, QuotesComeBackAtTheNextStart)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 1, "600000" } });
    // The seven-character code is cut to six, and the name to four Chinese characters, as the
    // checks below show.
    g_localInstruments = [] { return std::vector<LocalInstrument> { { "3930012", "我的指数很长", "" }, { "397001", "外部", "" } }; };
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(folder.Read("hq_cache\\sz.tcu"), std::string(300, '\0')); // made at the first start
    EXPECT_EQ(g_stockTable->GetCount(0), 4);
    EXPECT_EQ(g_stockTable->GetCount(3), 4);
    EXPECT_STREQ(Find("0393001")->name, "我的指数");
    EXPECT_EQ(IndexOf("1600000"), 4);

    QuoteRecord quote;
    // Fills each byte with a pattern, so that a field lost in saving shows up in the comparison at
    // the end. The previous close gets a plain value afterwards.
    std::memset(&quote, 0x5A, sizeof quote);
    quote.prevClose = 10;
    QuoteDepthRecord depth {};
    depth.totalBidVolume = 77;
    OrderQueueRecord queue {};
    queue.bidOrders[49] = 5;
    g_stockTable->SetQuote(0, 1, &quote, &depth);
    g_stockTable->SetOrderQueue(1, 0, &queue);
    g_stockTable->SetQuote(0, 3, &quote); // an own instrument: not saved
    // Shenzhen holds indexes 0 to 3, so 4 is outside and, like -1 below, must be dropped and not
    // written into a neighbouring row.
    g_stockTable->SetQuote(0, 4, &quote); // outside
    g_stockTable->SetQuote(1, -1, &quote);
    // Loading again stands for the next start: quotes set so far are saved and read back. The file
    // stays at 300 bytes, since own instruments have no place in it.
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(folder.Read("hq_cache\\sz.tcu").size(), 300u);
    EXPECT_EQ(folder.Read("hq_cache\\sh.th2").size(), 312u);

    QuoteRecord again;
    QuoteDepthRecord depthAgain;
    OrderQueueRecord queueAgain;
    ASSERT_TRUE(g_stockTable->GetQuote(Find("0000002"), &again, &depthAgain));
    EXPECT_EQ(std::memcmp(&again, &quote, sizeof quote), 0);
    EXPECT_EQ(depthAgain.totalBidVolume, 77);
    ASSERT_TRUE(g_stockTable->GetOrderQueue(Find("1600000"), &queueAgain));
    EXPECT_EQ(queueAgain.bidOrders[49], 5);
}

TEST(StockTable, FrontContractsChangeAfterTheThirdFriday)
{
    CTableFolder folder;
    folder.WriteExtended({ { 47, "股指期货" } },
        { { 47, "IF1206" }, { 47, "IF1207" }, { 47, "IF1208" }, { 47, "IF1209" }, { 47, "IF1212" }, { 47, "IF1303" }, { 47, "IF1301" } });
    // The contracts are those of this month, the next month and the two quarter months after them.
    // The third Friday of June 2012 is the 15th: that day still has IF1206, the day after begins
    // with IF1207. At the end of November only three of the four exist, and without a trading date
    // there are none. IF1301 is listed after IF1303 above, yet comes out in order.
    for (auto [date, codes] : { std::pair { 20120615, "IF1206 IF1207 IF1209 IF1212" }, { 20120616, "IF1207 IF1208 IF1209 IF1212" },
             { 20121130, "IF1212 IF1301 IF1303" }, { 0, "" } }) {
        folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } }, date);
        ASSERT_TRUE(folder.Load(true));
        EXPECT_EQ(CodesOf(g_stockTable->GetIndexFuturesCodes()), codes) << date;
    }
}

TEST(StockTable, TellsWhetherAQuoteMoved)
{
    CTableFolder folder;
    CodeRecord share {}, future {};
    future.market = 47;
    QuoteRecord quote {};
    quote.last = 10, quote.volume = 5, quote.amount = 50000;
    // For a share, a different price or volume counts as a move; for the future, a new price with
    // the same volume does not. By amount, the value is in units of ten thousand, so 50,000 equals
    // 5 and differs from 4.9. Without a record the answer is no, whatever the numbers.
    struct { const CodeRecord* record; bool byAmount; float price; double value; bool hasChanged; } const Cases[] = {
        { &share, false, 10, 4, true }, { &share, false, 10, 5, false }, { &share, false, 9, 5, true }, { &future, false, 9, 5, false },
        { &share, true, 10, 4.9, true }, { &share, true, 10, 5, false }, { nullptr, false, 0, 0, false },
    };
    CStockTable table;
    for (const auto& each : Cases)
        EXPECT_EQ(table.HasQuoteChanged(each.record, quote, each.byAmount, each.price, each.value), each.hasChanged)
            << each.price << " " << each.value;
}
