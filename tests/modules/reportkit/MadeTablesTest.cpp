// What the market maker writes, read as the windows read it.

#include "modules/common/Markup.h"
#include "quotehost/Finance.h"
#include "quotehost/Industries.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

// Reads the indicator lists that the windows use, turns their attributes into queries and compares
// the answers with the figures of the trading day. The report data lives as long as the fixture,
// since the files are read again on each call.
class MadeTables : public testing::Test
{
protected:
    static QueryAnswer Ask(const std::string& query) { return GetGlobalMainT2EEClientSession()->engine->Ask(query); }

    // The attributes of each indicator, counted from 1.
    std::vector<std::vector<std::string>> IndicatorsOf(const char* file) const
    {
        // Each list starts with an empty string, so that the first attribute has index 1. The
        // tests below rely on these positions: 1 is the name, 3 the table, 4 the column of the
        // value and 6 the column of its owner.
        std::vector<std::vector<std::string>> all;
        const std::function<void(const XmlElement&)> walk = [&](const XmlElement& parent) {
            for (const XmlElement& element : parent.children) {
                walk(element);
                // An element with the attribute "open" is only a group. Its children were already
                // collected by the recursive call above, so nothing is lost by skipping it.
                if (element.Find("open"))
                    continue;
                all.push_back({ "" });
                for (const auto& attribute : element.values)
                    all.back().push_back(attribute.second);
            }
        };
        walk(ReadXml(ReadMarkupFile(data.SystemFile(file))).value());
        return all;
    }

    double Figure(const char* file, std::string_view name, const std::string& conditions) const
    {
        for (const auto& at : IndicatorsOf(file)) {
            // The first indicator of that name wins. An empty cell makes std::stod throw, which
            // fails the test instead of passing as zero.
            if (at[1] == name)
                return std::stod(data.Cell(text::ToInt(at[3]), at[4], conditions));
        }
        // An unknown name gives NAN, which lies near no number, so EXPECT_NEAR fails on it.
        return NAN;
    }

    CReportData data;
};

TEST_F(MadeTables, EveryIndicatorHasFiguresForItsWindowsQuery)
{
    using Attributes = std::vector<std::string>;
    // Pairs an indicator file with the condition that its window adds to the query; the condition
    // depends on the attributes of the single indicator.
    struct Window
    {
        const char* file;
        std::string (*where)(const Attributes& at);
    };
    const Window windows[] = {
        { "adv\\JJSysIndex_0.xml",
            [](const Attributes& at) {
                // Keeps the column and the equals sign and puts 2 behind them: "T004=1" would
                // become " and T004=2".
                const std::string choice = at[10].empty() ? "" : " and " + at[10].substr(0, 5) + "2";
                // Kind 0 takes no condition at all, so the choice is dropped with it. Kind 1 asks
                // for the end of the quarter, other kinds for the trading day.
                return at[9] == "0" ? "" : " where " + at[8] + (at[9] == "1" ? "='20260930'" : "='20261225'") + choice;
            } },
        { "cwzb\\BkzbSysIndex.xml", [](const Attributes& at) { return " where " + at[9] + "=20201231"; } },
        { "adv\\BkhbSysIndex_0.xml",
            [](const Attributes& at) { return " where " + at[8].substr(0, 4) + (at[8].ends_with("日期") ? "=20261225" : "=20260930"); } },
        { "cwzb\\GpzbSysIndex.xml", [](const Attributes& at) { return " where " + at[8].substr(0, 4) + "=20201231 and " + at[10]; } },
    };
    for (const auto& [file, where] : windows) {
        std::set<std::string> keys;
        for (const Attributes& at : IndicatorsOf(file)) {
            // Figure looks indicators up by name, so a name may occur only once in a file.
            EXPECT_TRUE(keys.insert(at[1]).second) << at[1];
            const QueryAnswer answer = Ask("select " + at[6] + "," + at[4] + " from " + at[3] + where(at));
            std::set<std::string_view> owners;
            size_t filled = 0;
            for (size_t row = 0; row < answer.rows.size(); ++row) {
                // An owner that comes twice means that the condition leaves the value ambiguous.
                EXPECT_TRUE(owners.insert(answer.Cell(row, 0)).second) << "two values of " << at[1];
                filled += !answer.Cell(row, 1).empty();
            }
            // More than half of the rows need a value: of 11 rows, 6. A failed or empty answer
            // fails too, since 0 is not greater than 0.
            EXPECT_GT(filled, answer.rows.size() / 2) << file << " " << text::ToUtf8(at[1] + answer.failure);
        }
        EXPECT_GE(keys.size(), 15u) << file;
    }
}

TEST_F(MadeTables, StatementsAndTheirSumsAgreeWithTheTerminalsFinance)
{
    const CTradingDay& day = CReportData::Day();
    double profitOfBanks = 0, valueOfBanks = 0;
    for (const tagSECUMAIN& security : CwFileUtil::GetAllSecuMain(GetGlobalMainT2EEClientSession())) {
        const CInstrumentDay& share = *day.Find(text::ToInt(security.market), security.code);
        const CompanyFigures finance = FinanceOf(day.Market(), share.Of(), share.Bar());
        const std::string newest = text::Format("T001=%s and T002=%d and T003=1", security.securityId, finance.financeDate);
        const auto figure = [&](const char* name) { return Figure("cwzb\\GpzbSysIndex.xml", name, newest); };
        // The finance record counts profit in thousands, so a tenth of it is in units of ten
        // thousand. The tolerance allows for rounding to two decimals.
        EXPECT_NEAR(figure("净利润(万元)"), finance.figures[NetProfit] / 10.0, 0.006);
        EXPECT_NEAR(figure("总股本(万股)"), finance.figures[TotalShares], 0.006);
        EXPECT_NEAR(figure("每股净资产(元)"), finance.figures[NetAssetsPerShare], 0.011);
        if (share.Of().industry != 0)
            continue;
        // From thousands to units of a hundred million: 250000 becomes 2.5.
        profitOfBanks += finance.figures[NetProfit] / 1e5;
        // The close is in hundredths and the shares in ten thousands: 1050 and 200000 give 10.5
        // times 20, or 210.
        valueOfBanks += share.Bar().close / 100.0 * share.Bar().totalShares / 1e4;
    }

    // Finds the sector's own number through its class code. Industry 0 is the one whose shares
    // were summed above.
    const std::string banks = "T001=" + data.Cell(SectorTable, "T002", "T003=2 and T006='" + OwnClassCode(0, false) + "'");
    EXPECT_NEAR(Figure("cwzb\\BkzbSysIndex.xml", "净利润(亿元)", banks + " and T003=20260930"), profitOfBanks, 0.006);
    EXPECT_NEAR(Figure("adv\\BkhbSysIndex_0.xml", "总市值(亿元)", banks + " and T003=20261225"), valueOfBanks, 0.006);
}

TEST_F(MadeTables, AFundsValueIsTheOneThatItPublished)
{
    const CTradingDay& day = CReportData::Day();
    const double published = day.QuoteAt(*day.Find(33, "000001"), EndOfDay).last;
    const char* file = "adv\\JJSysIndex_0.xml";
    EXPECT_NEAR(Figure(file, "最新单位净值(元)", "T001='000001'"), published, 1e-5);
    const double now = Figure(file, "单位净值(元)", "T001='000001' and T002=20260930");
    const double before = Figure(file, "期末单位净值(元)", "T001='000001' and T002=20260630");
    // The rate follows from two published values: 1.05 after 1.00 is 5 percent.
    EXPECT_NEAR(Figure(file, "季度收益率(%)", "T001='000001' and T002=20260930"), (now / before - 1) * 100, 0.006);
}

TEST_F(MadeTables, EveryItemOfTheCodeListsLeadsToASectorAndEveryFundHasItsClasses)
{
    // One buffer serves all lists and is overwritten by each call, so the codes are copied into a
    // set before the next one.
    std::vector<tagMemConstInfo> entries(MostConstListEntries);
    const auto codesOf = [&entries](const char* list) {
        const int count = CwFileUtil::GetConstList(GetGlobalMainT2EEClientSession(), list, entries);
        EXPECT_GT(count, 0) << list;
        std::set<std::string> codes;
        for (int i = 0; i < count; ++i)
            codes.insert(entries[i].itemCode);
        return codes;
    };
    for (const auto& [list, where] :
        { std::pair { "964", "T003=2 and T006" }, { "974", "T003=3 and T007" }, { "966", "T003=8 and T010" } }) {
        // The brackets matter: they build a std::string first, since two plain character pointers
        // cannot be added.
        for (const std::string& code : codesOf(list))
            EXPECT_NE(data.Cell(SectorTable, "T002", where + ("='" + code + "'")), "") << list << " " << code;
    }
    const QueryAnswer funds = Ask("select T005,T011,T012 from 120108000");
    for (size_t row = 0; row < funds.rows.size(); ++row) {
        // Pairs each selected column with the code list that has to contain its value.
        for (const auto& [column, list] : { std::pair { 0, "998" }, { 1, "004" }, { 2, "005" } })
            EXPECT_TRUE(codesOf(list).contains(std::string(funds.Cell(row, column))));
    }
}

} // namespace
