// A market as the quote host makes it, on its way through files, loaders and rules: what the terminal says of each
// instrument must be what the market knows of it.

#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "data/store/LocalStores.h"
#include "data/store/blocks/SystemBlocks.h"
#include "platform/base/Text.h"
#include "quotehost/Market.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

class WholeMarket : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        made = std::make_unique<CMadeMarket>();
        market = std::make_unique<CMarket>(MarketSettings { .seed = 3, .isSmall = true, .date = MadeMarketDate });
        g_state.hasExtendedMarkets = true;
        CreateLocalStores();
        LoadConfigTablesAndDs();
    }
    static void TearDownTestSuite()
    {
        g_configTables.reset();
        market.reset();
        made.reset();
    }

    static std::unique_ptr<CMadeMarket> made;
    static std::unique_ptr<CMarket> market;
};
std::unique_ptr<CMadeMarket> WholeMarket::made;
std::unique_ptr<CMarket> WholeMarket::market;

int CategoryOf(const Instrument& it)
{
    switch (it.kind) {
    case InstrumentKind::Index: return CategoryIndexes;
    case InstrumentKind::Share: return CategoryAShares;
    case InstrumentKind::ForeignShare: return CategoryBShares;
    case InstrumentKind::Fund: return CategoryFunds;
    case InstrumentKind::Bond:
    case InstrumentKind::Convertible:
    case InstrumentKind::Repo: return CategoryBonds;
    case InstrumentKind::Warrant: return CategoryWarrants;
    default: return -1;
    }
}

} // namespace

TEST_F(WholeMarket, EachInstrumentIsWhatItWasMadeAs)
{
    std::set<int> members[15];
    for (int category = 0; category < 15; ++category) {
        for (int index : GetCategoryCodes(0, category))
            members[category].insert(index);
    }
    int found = 0;
    for (const Instrument& it : market->All()) {
        const CodeRecord* record = g_stockTable->FindCodeRecord(it.code, it.market);
        if (!record)
            continue; // not listed yet
        ++found;
        const std::string name = std::to_string(it.market) + " " + it.code;
        EXPECT_EQ(GetPriceDecimals(record), it.decimals) << name;
        EXPECT_EQ(record->lotSize, static_cast<float>(it.ToldLotSize())) << name;
        const int category = CategoryOf(it);
        const bool isListed = it.IsExtended() || category < 0 || members[category].contains(g_stockTable->GetGlobalIndex(record));
        EXPECT_TRUE(isListed) << name << " is missing in category " << category;
    }
    EXPECT_EQ(found, g_stockTable->GetCount(MainCount) + g_stockTable->GetCount(ExtendedCount));
}

TEST_F(WholeMarket, PricesKeepTheRulesOfTheDay)
{
    int quoted = 0, warrants = 0;
    for (int index = 0; index < g_stockTable->GetCount(MainCount); ++index) {
        const CodeRecord* record = g_stockTable->GetCodeRecord(index);
        QuoteRecord quote;
        ASSERT_TRUE(g_stockTable->GetQuote(record, &quote));
        if (quote.volume == 0 || IsIndexRecord(record))
            continue;
        ++quoted;
        const std::string code(text::Field(record->code));
        const float up = CalcLimitPrice(record, quote.prevClose, true), down = CalcLimitPrice(record, quote.prevClose, false);
        if (up > 0) {
            EXPECT_LE(quote.high, up + 0.0001f) << code;
            EXPECT_GE(quote.low, down - 0.0001f) << code;
        }
        // The paper account takes no order beyond the limits that the book ends at.
        if (const Instrument& it = *market->Find(record->market, code); it.kind == InstrumentKind::Warrant) {
            const DayBar bar = market->HistoryOf(it, market->Calendar().DayOf(MadeMarketDate)).bars.back();
            EXPECT_EQ(std::lround(up * static_cast<float>(it.divisor)), bar.highest) << code;
            EXPECT_EQ(std::lround(down * static_cast<float>(it.divisor)), bar.lowest) << code;
            ++warrants;
        }
        const float average = GetAvgPrice(record, quote);
        EXPECT_GE(average, quote.low * 0.999f) << code;
        EXPECT_LE(average, quote.high * 1.001f) << code;
    }
    EXPECT_GT(quoted, 100);
    EXPECT_GT(warrants, 0);
}

TEST_F(WholeMarket, IndexesHoldTheirMembers)
{
    int compared = 0;
    for (const Instrument& it : market->All()) {
        const IndexConfigRecord* definition = it.IsIndex() && it.market == Shanghai ? g_configTables->FindIndexConfig(it.code) : nullptr;
        if (!definition || definition->memberText == std::string_view("次新股")) // that one follows listing dates
            continue;
        std::string wanted, found;
        for (int member : market->MembersOf(it)) {
            const Instrument& share = market->All()[static_cast<size_t>(member)];
            const CodeRecord* record = g_stockTable->FindCodeRecord(share.code, share.market);
            if (record)
                wanted += g_configTables->IsCodeInIndexConfig(record, definition) ? "" : share.code + " ";
        }
        EXPECT_EQ(wanted, "") << it.code << " " << text::ToUtf8(it.name);
        ++compared;
    }
    EXPECT_GT(compared, 10);
}
