#include "data/store/StockTable.h"

#include "data/store/GlobalState.h"
#include "data/store/Instruments.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "tests/data/store/MadeMarket.h"

#include <gtest/gtest.h>

// Every instrument is found by its code, its key and its number, and each answer is the first of the table.
TEST(StockTable, FindsEveryInstrumentOfTheMarket)
{
    const CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    auto& table = *g_stockTable;
    ASSERT_GT(table.GetCount(0), 60);
    ASSERT_EQ(table.GetCount(10), table.GetCount(0) + table.GetCount(4));

    for (int index = 0; index < table.GetCount(10); ++index)
    {
        CodeRecord* record = table.GetCodeRecord(index);
        ASSERT_NE(record, nullptr) << index;
        const std::string code(text::Field(record->code));
        EXPECT_EQ(table.GetGlobalIndex(record), index) << code;
        EXPECT_EQ(table.GetCodeIndex(code, record->market), index) << code;
        EXPECT_EQ(table.GetIndexByKey(text::Format("%d%s", record->market, code.c_str())), index);
        EXPECT_EQ(table.FindCodeRecordByKey(text::Format("%d#%s", record->market, code.c_str())), record);
        EXPECT_EQ(table.GetCodeIndexOfNumber(text::ToInt(code), record->market), index) << code;
        EXPECT_STREQ(table.GetNameByIndex(index), record->name);

        QuoteRecord quote;
        ASSERT_TRUE(table.GetQuote(record, &quote));
        EXPECT_EQ(quote.prevClose, record->prevClose) << code;
    }
    EXPECT_EQ(table.GetCodeRecord(table.GetCount(10)), nullptr);
    EXPECT_EQ(table.GetCodeRecord(-1), nullptr);
}

TEST(StockTable, TellsWhatIsNoInstrument)
{
    const CMadeMarket market;
    for (const char* key : { "", "1", "0", "x600000", "1#", "1#60000", "0600000" })
        EXPECT_EQ(g_stockTable->FindCodeRecordByKey(key), nullptr) << key;
    EXPECT_EQ(g_stockTable->GetCodeIndex("", 1), -1);
    EXPECT_EQ(g_stockTable->FindCodeRecord("000000", 1), nullptr);
    EXPECT_EQ(g_stockTable->GetMarketCodeRecord(1, 9000), nullptr);

    QuoteRecord quote;
    quote.last = 5;
    EXPECT_FALSE(g_stockTable->GetQuote(nullptr, &quote));
    EXPECT_EQ(quote.last, 0);
}
