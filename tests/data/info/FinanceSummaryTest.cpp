/*
 * Checks the text that BuildFinanceSummary makes for one code record and the rows that
 * FormatCapitalChange makes for capital changes. Tests start from the record that Company fills,
 * alter a few fields and read single values back through ValueOf, which builds the whole summary
 * again at each call. The index and the listed shares come from g_stockTable instead, so those
 * tests depend on the fixture's market.
 */
#include "data/info/texts/FinanceSummary.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

namespace
{

class FinanceSummary : public testing::Test
{
protected:
    // The figures are round so that ratios can be worked out by hand: net assets per share are
    // 5000 / 1000 = 5.000, the current ratio is 9000 / 4000 = 2.250 and the gross margin is (8000
    // - 6000) / 8000 = 25.00%.
    static CodeRecord Company(const char* number, int market)
    {
        CodeRecord code {};
        text::SetField(code.code, number);
        text::SetField(code.name, "样本股份");
        code.market = static_cast<std::uint8_t>(market);
        code.financeDate = 20260930;
        code.reportMonths = 9;
        code.floatShares = 600;
        code.finance = { .totalShares = 1000,
            .totalAssets = 20000,
            .currentAssets = 9000,
            .intangibleAssets = 77,
            .currentLiabilities = 4000,
            .netAssets = 5000,
            .mainRevenue = 8000,
            .mainProfit = 6000,
            .priorYearAdjustment = 1000,
            .netProfit = 400 };
        return code;
    }

    // What stands behind a label; "none" without it.
    static std::string ValueOf(const CodeRecord& code, const std::string& label)
    {
        const std::string summary = BuildFinanceSummary(code);
        // The leading space keeps a label from matching the tail of a longer one; it and the colon
        // are the 2 skipped below.
        const size_t at = text::Find(summary, " " + label + ":");
        if (at == std::string::npos)
            return "none";
        const std::string_view rest = text::TrimLeft(std::string_view(summary).substr(at + label.size() + 2));
        return std::string(rest.substr(0, rest.find_first_of(" \r")));
    }

    CMadeMarket market;
};

TEST_F(FinanceSummary, DerivesItsRatios)
{
    const CodeRecord code = Company("600999", Shanghai);
    for (const auto& [label, value] : { std::pair("每股净资产", "5.000元"), { "每股收益㈢", "0.400元" }, { "股东权益比", "25.00%" },
             { "流动比率", "2.250" }, { "速动比率", "2.000" }, { "净资产收益率㈢", "8.00%" }, { "销售毛利率", "25.00%" },
             { "净利润率", "5.00%" }, { "报告类别", "第三季度季报" } })
        EXPECT_EQ(ValueOf(code, label), value) << text::ToUtf8(label);
}

TEST_F(FinanceSummary, EachKindHasItsOwnRows)
{
    CodeRecord odd = Company("600999", Shanghai);
    odd.reportMonths = 5;
    // With one share, 400 / 1 would be a large figure, yet 0.000 is expected; five months also
    // give no quarter mark and no report kind.
    odd.finance.totalShares = 1;
    EXPECT_EQ(ValueOf(odd, "每股收益"), "0.000元");
    EXPECT_EQ(ValueOf(odd, "报告类别"), "none");

    CodeRecord warrant = Company("580999", Shanghai);
    warrant.finance.adjustedNetAssetsPerShare = 3.5f;
    EXPECT_EQ(ValueOf(warrant, "行权价"), "3.500元");
    EXPECT_EQ(ValueOf(warrant, "无形资产"), "0.00万元");
    EXPECT_EQ(ValueOf(Company("500999", Shanghai), "股东人数"), "none");
    EXPECT_EQ(BuildFinanceSummary(*g_stockTable->FindCodeRecord("999999", Shanghai)), "指数没有财务数据.");

    CodeRecord hongKong = Company("00999", 31);
    hongKong.kind = HongKongClass;
    // The total shown is this 3000, not the 1000 of totalShares.
    hongKong.finance.hShares = 3000;
    EXPECT_NE(text::Find(BuildFinanceSummary(hongKong), "货币单位（元）为港币"), std::string::npos);
    EXPECT_EQ(ValueOf(hongKong, "总股本"), "3000.00万股");
    EXPECT_EQ(ValueOf(hongKong, "存货"), "none") << "what isn't known reads as 0";
}

TEST_F(FinanceSummary, ABShareFindsTheFloatOfItsAShare)
{
    const CodeRecord* a = g_stockTable->FindCodeRecord("600000", Shanghai);
    CodeRecord b = Company("900999", Shanghai);
    b.finance.bShares = b.floatShares;
    EXPECT_EQ(ValueOf(b, "流通A股"), "0.00万股");

    CodeRecord* listed = g_stockTable->FindCodeRecord("900901", Shanghai);
    ASSERT_TRUE(listed);
    // Equal total shares lead the summary from the B share to the float of 600000; the B share
    // above has no such match and shows 0.00.
    listed->finance.totalShares = a->finance.totalShares;
    listed->finance.bShares = listed->floatShares;
    EXPECT_EQ(ValueOf(*listed, "流通A股"), text::Format("%.2f万股", a->floatShares));
}

TEST_F(FinanceSummary, CapitalChangesStandBelowTheirHeads)
{
    const auto line = [](int category, float a, float b, float c, float d) {
        const GbbqRecord change { .date = 20260105, .category = static_cast<std::uint8_t>(category), .values = { a, b, c, d } };
        return std::string(text::TrimRight(FormatCapitalChange(change)));
    };
    // The third value is printed before the first, and the zeros leave only blanks, which the
    // lambda trims at the end.
    EXPECT_EQ(line(GbbqExRights, 1.5f, 0, 3, 0), "20260105 除权除息    3.00 1.50");
    EXPECT_EQ(FormatCapitalChange({ .category = GbbqExRights }).size(), 86u) << "blanks stand for the shares";
    EXPECT_EQ(
        line(GbbqNonFloatListed, 1, 2, 3, 4), "20260105 非流通股上市" + std::string(30, ' ') + "1.0        3.0        2.0        4.0");
    EXPECT_EQ(line(GbbqReduction, 0, 0, 0.5f, 0), "20260105 非流通股缩股 比例:0.50");
    EXPECT_EQ(line(GbbqCallWarrants, 4.5f, 0, 2, 0), "20260105 送认购权证  份数:2.00 行权价:4.50");
    // Categories without a name still get a row, but their values are left out.
    for (const int unknown : { 0, 4, 15 })
        EXPECT_EQ(line(unknown, 1, 2, 3, 4), "20260105 未知股本变动");
}

} // namespace
