#include "data/bridge/FormulaStart.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/quote/ConfigLists.h"
#include "data/shell/KeyWizard.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"
#include "tests/data/OwnFormula.h"

namespace
{

TEST(KeyWizard, FindsWhatIsTyped)
{
    CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(share);
    const int index = g_stockTable->GetGlobalIndex(share);

    const std::string name = share->name;
    for (const std::string& typed : { std::string("600000"), std::string(" 60000"), std::string(share->pinyin), name, name.substr(2, 2) }) {
        const auto matches = MatchKeyWizardInput(typed);
        EXPECT_TRUE(std::any_of(matches.begin(), matches.end(), [index](const KeyWizardItem& item) { return item.index == index; }))
            << typed;
    }

    const auto category = MatchKeyWizardInput("1");
    ASSERT_FALSE(category.empty());
    EXPECT_EQ(category[0].kind, 1); // before all codes that begin with 1
    EXPECT_EQ(category[0].number, 1);
    for (const char* typed : { ".400", "。400", "．４００" }) { // as a Chinese input method makes them
        const auto functions = MatchKeyWizardInput(typed);
        ASSERT_FALSE(functions.empty()) << typed;
        EXPECT_EQ(functions[0].key, ".400") << typed;
    }
    EXPECT_TRUE(MatchKeyWizardInput("").empty());
    EXPECT_TRUE(MatchKeyWizardInput("ZZZZZZZZZZZZZZZZ").empty());
    EXPECT_EQ(MatchKeyWizardInput("6", {}, 3).size(), 3u);
    for (const KeyWizardItem& item : MatchKeyWizardInput("0", { .market = Shenzhen, .onlyInstruments = true }))
        EXPECT_EQ(g_stockTable->GetCodeRecord(item.index)->market, Shenzhen);

    const auto isIndicator = [](const KeyWizardItem& item) { return item.kind == PageFunction && item.text.starts_with("KDJ"); };
    for (const char* typed : { "KDJ", "kd" })
        EXPECT_TRUE(std::ranges::any_of(MatchKeyWizardInput(typed), isIndicator)) << typed;
    EXPECT_TRUE(std::ranges::none_of(MatchKeyWizardInput("KDJ", { .onlyInstruments = true }), isIndicator));

    // A name may begin with letters.
    text::SetField(g_stockTable->GetCodeRecord(index)->name, "ST某某");
    const auto marked = MatchKeyWizardInput("st某");
    ASSERT_EQ(marked.size(), 1u);
    EXPECT_EQ(marked[0].index, index);
}

TEST(KeyWizard, FindsEachIndicatorOnce)
{
    CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    InitFormulaEngine();
    const int own = FunctionFirstIndicator + g_formulas->GetIndexNo(IndicatorFormula, "EXPMA"); // not among the common ones
    const auto found = MatchKeyWizardInput("expma"), common = MatchKeyWizardInput("KDJ");
    const int average = FunctionFirstIndicator + g_formulas->GetIndexNo(IndicatorFormula, "MA");
    const auto whole = MatchKeyWizardInput("MA"); // also the beginning of MACD, a common one
    const int chinese = FunctionFirstIndicator + ImportFormula("[牛线]\r\nkind=indicator\r\nformula=\r\n    X:C;\r\n");
    const auto named = MatchKeyWizardInput("牛");
    g_formulas.reset();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].number, own);
    EXPECT_EQ(std::ranges::count(common, int { PageFunction }, &KeyWizardItem::kind), 1);
    const auto first = std::ranges::find(whole, int { PageFunction }, &KeyWizardItem::kind);
    ASSERT_NE(first, whole.end());
    EXPECT_EQ(first->number, average);
    ASSERT_EQ(named.size(), 1u);
    EXPECT_EQ(named[0].number, chinese);
}

TEST(KeyWizard, ShowsFirstWhatTheUserNamedHimself)
{
    CMadeMarket market;
    ASSERT_TRUE(market.isLoaded);
    const CodeRecord* share = g_stockTable->FindCodeRecord("600000", Shanghai);
    ASSERT_TRUE(share);
    const std::string initials(share->pinyin, 2); // of many shares

    SetShortcutStrings({ { initials, Shenzhen, "159901" } });
    g_userBlocks.push_back({ "某板块", initials });
    const auto matches = MatchKeyWizardInput(initials);
    g_userBlocks.pop_back();
    SetShortcutStrings({});

    ASSERT_GT(matches.size(), 2u);
    EXPECT_EQ(matches[0].key, "159901");
    EXPECT_EQ(matches[1].text, "某板块");
    EXPECT_EQ(std::ranges::count(matches, std::string("某板块"), &KeyWizardItem::text), 1);
}

} // namespace
