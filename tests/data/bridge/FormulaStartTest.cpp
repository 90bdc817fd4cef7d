/*
 * Tests the formula engine and the callback through which modules ask for data, both fed from a
 * made market in the store. The tests that compute start the engine with InitFormulaEngine, load
 * bars into it with InputDataInfo, which returns their count, and then let Calc fill a line of
 * that length. The callback is one function for many requests: its third argument picks the period
 * or the kind of answer, and this decides how the buffer and the last argument are read.
 */
#include "data/bridge/FormulaStart.h"
#include "data/bridge/ModuleBars.h"
#include "data/bridge/ModuleCallbacks.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "modules/api/ModuleRequests.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"
#include "tests/MadeMarket.h"
#include "tests/data/OwnFormula.h"

#include <gtest/gtest.h>

namespace
{

class FormulaStart : public testing::Test
{
protected:
    // InitFormulaEngine keeps an engine that already runs, so without this reset the next test
    // would go on with the old one. The body runs before the market is destroyed.
    ~FormulaStart() override { g_formulas.reset(); }

    // In place of the instrument's history.
    void WriteCloses(const CodeRecord* record, std::initializer_list<float> closes)
    {
        std::vector<DayRecord> bars;
        for (float close : closes) {
            DayRecord& bar = bars.emplace_back(DayRecord {});
            // The size already counts the new bar, so the first date is 20261202. The dates are
            // plain numbers, which limits a call to 30 closes.
            bar.date = 20261201 + static_cast<int>(bars.size());
            bar.open = bar.close = close;
            bar.high = close + 1;
            bar.low = close - 1;
            bar.volume = 100;
            bar.amount = 1000;
        }
        files::Delete(GetDayFileName(record->market, text::Field(record->code)));
        WriteDayFile(record, bars);
    }

    CMadeMarket market;
};

TEST_F(FormulaStart, BarsOfADelistedShareCountSharesAsItsOwnDid)
{
    g_localInstruments = [] { return std::vector<LocalInstrument> { { "394001", "退市", "600946" }, { "393001", "组合", "" } }; };
    const std::pair<const char*, double> unitsPerLot[] = { { "000001", 100 }, { "394001", 100 }, { "393001", 1 } };
    for (const auto& [code, units] : unitsPerLot) {
        CodeRecord record {};
        text::SetField(record.code, code);
        // A lot size of 0 for the local instruments shows that the 100 of 394001 comes through the
        // code in its third field and not from its own record.
        record.lotSize = code[0] == '3' ? 0 : 100.0f;
        EXPECT_EQ(GetBarUnitsPerLot(&record), units) << code;
    }
    // The list is global and would otherwise be seen by later tests.
    g_localInstruments = {};
}

// A program that is killed has no time to do it at its end.
TEST_F(FormulaStart, ParametersAreKeptWithTheOtherSettings)
{
    InitFormulaEngine();
    tag_INDEXINFO& averages = *g_formulas->GetIndexInfo(IndicatorFormula, "MA");
    averages.parameters[0].values[DaySlot] = 7;
    g_formulas->KeepParameters(averages.kind, averages.number);
    for (const SettingsFile* file : SettingsFile::All())
        EXPECT_TRUE(!file->write || file->write());
    // The 7 stands sixth, the place of DaySlot among the values for the periods.
    EXPECT_NE(files::Read(g_strUserPath + "formulaparameters.ini").value_or("").find("M1=5,5,5,5,5,7,"), std::string::npos);
}

TEST_F(FormulaStart, IndicatorsComputeFromTheStore)
{
    ASSERT_EQ(InitFormulaEngine(), 1);
    const CalcInterface* engine = g_formulas.get();
    EXPECT_EQ(InitFormulaEngine(), 1);
    EXPECT_EQ(g_formulas.get(), engine) << "started once";
    for (const std::string& name : g_settings.commonIndicators)
        EXPECT_NE(GetIndicatorShortcut(name), "未知指标") << name;
    EXPECT_EQ(GetIndicatorShortcut("BRAR"), "BRAR情绪指标");
    EXPECT_EQ(GetIndicatorShortcut("?"), "未知指标");

    const CodeRecord* index = g_stockTable->FindCodeRecord("999999", 1);
    ASSERT_TRUE(index);
    const auto days = g_stockTable->ReadLocalRecords(index, 10000, 4);
    ASSERT_GT(days.size(), 60u);
    const int count = g_formulas->InputDataInfo("999999", 1, 4, -1, 1, 0);
    ASSERT_EQ(count, static_cast<int>(days.size()));
    EXPECT_EQ(g_formulas->GetBars().back().Date(), days.back().date);
    std::vector<float> line;
    CalcInterface::Allocfloat(line, count);
    float* const lines[] = { line.data() };
    ASSERT_EQ(g_formulas->Calc(IndicatorFormula, g_formulas->GetIndexNo(IndicatorFormula, "MA"), lines), 0);
    double sum = 0;
    for (size_t i = days.size() - 5; i < days.size(); ++i)
        sum += days[i].close;
    EXPECT_NEAR(line[static_cast<size_t>(count - 1)], sum / 5, 0.01);

    const int middle = days[days.size() / 2].date;
    const tag_NTime bound { static_cast<std::uint16_t>(middle / 10000), static_cast<std::uint8_t>(middle / 100 % 100),
        static_cast<std::uint8_t>(middle % 100) };
    // Both ranges include the bar of the bound itself. With 101 days the middle index is 50: up to
    // it there are 51 bars, and from it on 101 - 51 + 1 = 51.
    const int before = g_formulas->InputDataInfo("999999", 1, 4, tag_NTime {}, bound, 1, 0);
    EXPECT_EQ(before, static_cast<int>(days.size() / 2 + 1)) << "with an end alone all bars up to it";
    EXPECT_EQ(g_formulas->InputDataInfo("999999", 1, 4, bound, tag_NTime {}, 1, 0), static_cast<int>(days.size()) - before + 1);
    EXPECT_EQ(g_formulas->InputDataInfo("XXXXXX", 1, 4, -1, 1, 0), 0);
}

// Of 20,000 in all, 100 shares are traded, or 100 lots of them.
TEST_F(FormulaStart, VolumeByCapitalIsTheTurnover)
{
    files::Delete(market.UserFile("hq_cache\\gbbq"));
    ASSERT_TRUE(market.Load());
    InitFormulaEngine();
    const int number = ImportFormula("[TURNOVER]\nformula=\n    X:VOL/CAPITAL;\n");
    for (const auto& [code, turnover] : { std::pair { "600000", 0.005f }, { "510050", 0.005f }, { "580001", 0.5f }, { "999999", 0.5f } }) {
        CodeRecord* record = g_stockTable->FindCodeRecord(code, Shanghai);
        ASSERT_TRUE(record) << code;
        // Counted in units of 10,000, so this is 20,000 shares. 100 shares give 100 / 20,000 =
        // 0.005, and 100 lots of 100 give 0.5.
        record->floatShares = 2;
        const QuoteRecord idle {};
        g_stockTable->SetQuote(Shanghai, record->index, &idle);
        WriteCloses(record, { 10, 11 });
        for (const int period : { PeriodDay, PeriodMonth }) {
            std::vector<float> line;
            CalcInterface::Allocfloat(line, g_formulas->InputDataInfo(code, Shanghai, period, -1, 0, 0));
            float* const lines[] = { line.data() };
            ASSERT_EQ(g_formulas->Calc(IndicatorFormula, number, lines), 0);
            // Both days fall in December, so the month's bar has twice the volume and twice the
            // turnover.
            EXPECT_FLOAT_EQ(line[0], turnover * (period == PeriodMonth ? 2 : 1)) << code;
        }
    }
}

TEST_F(FormulaStart, BarsOfOneDirectionBecomeARun)
{
    char code[] = "600000";
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, 1);
    ASSERT_TRUE(record);
    WriteCloses(record, { 10, 11, 12, 11, 11, 13 });
    CalcBarRecord rows[10] = {};
    const tag_NTime end { 2026, 12, 10 }; // leaves today's bar out
    // The six closes make three runs: 10, 11, 12 up, then 11, 11 down, then 13 up. An unchanged
    // close joins the run before it. Low is the lowest of the run, 10 - 1 = 9, and amount is the
    // sum, 2 * 1000.
    ASSERT_EQ(OnModuleDataRequest(code, 1, 4, rows, 6, {}, end, 0, 100), 3);
    EXPECT_EQ(rows[0].close, 12);
    EXPECT_EQ(rows[0].low, 9);
    EXPECT_EQ(rows[1].open, 11);
    EXPECT_EQ(rows[1].close, 11);
    EXPECT_EQ(rows[1].amount, 2000);
    EXPECT_EQ(rows[2].close, 13);
    EXPECT_EQ(rows[3].close, 0);
    EXPECT_EQ(OnModuleDataRequest(code, 1, 4, nullptr, 5, {}, {}, 0, 0), 0);
    EXPECT_EQ(OnModuleDataRequest(code, 1, 4, rows, -7, {}, {}, 0, 0), 0);
}

TEST_F(FormulaStart, ModulesLearnAboutInstruments)
{
    char code[] = "600000";
    char unknown[] = "?";
    CodeRecord* record = g_stockTable->FindCodeRecord(code, 1);
    ASSERT_TRUE(record);
    const int global = g_stockTable->GetGlobalIndex(record);
    EXPECT_EQ(OnModuleDataRequest(code, 0, ModuleIndexOfCode, nullptr, 0, {}, {}, 0, 0), global);
    EXPECT_EQ(OnModuleDataRequest(unknown, 0, ModuleIndexOfCode, nullptr, 0, {}, {}, 0, 0), -1);
    EXPECT_EQ(OnModuleDataRequest(unknown, 1, 102, nullptr, 0, {}, {}, 0, 0), -1);

    ModuleCodeRecord brief;
    // The number in the last argument picks the instrument here and the code plays no part, which
    // is why an unknown one will do.
    ASSERT_EQ(OnModuleDataRequest(unknown, 0, ModuleCodeOfIndex, &brief, 1, {}, {}, 0, static_cast<unsigned long>(global)), 1);
    EXPECT_EQ(text::Field(brief.code), "600000");
    EXPECT_EQ(brief.market, 1);
    EXPECT_EQ(brief.decimals, 2);
    EXPECT_EQ(OnModuleDataRequest(unknown, 0, ModuleCodeOfIndex, &brief, 1, {}, {}, 0, 32000), 0);

    // The first price goes in as the base and the two limits come back behind it: 10 gives 11 and
    // 9. With a base of 0 there is no answer.
    float prices[3] = { 10 };
    EXPECT_EQ(OnModuleDataRequest(code, 1, ModuleLimitPrices, prices, 1, {}, {}, 0, 0), 1);
    EXPECT_FLOAT_EQ(prices[1], 11);
    EXPECT_FLOAT_EQ(prices[2], 9);
    prices[0] = 0;
    EXPECT_EQ(OnModuleDataRequest(code, 1, ModuleLimitPrices, prices, 1, {}, {}, 0, 0), 0);

    const int dates[] = { 20260105, 20261225 };
    float shares[4] = {};
    // The dates travel as an address in the last argument, which needs pointers to fit an unsigned
    // long. Each date fills two places, all shares and then the float.
    EXPECT_EQ(OnModuleDataRequest(code, 1, ModuleSharesAtDates, shares, 2, {}, {}, 0, reinterpret_cast<unsigned long>(dates)), 1);
    EXPECT_GT(shares[3], 1e6f);
    EXPECT_GE(shares[2], shares[3]) << "the float is a part of all shares";

    // A count of -1 asks only for the room in bytes. In the filled buffer the items follow two
    // leading bytes, in the order of the global index.
    const long room = OnModuleDataRequest(unknown, 0, ModuleAllCodes, nullptr, -1, {}, {}, 0, 0);
    std::vector<char> all(static_cast<size_t>(room));
    ASSERT_EQ(OnModuleDataRequest(unknown, 0, ModuleAllCodes, all.data(), 1, {}, {}, 0, 0), 1);
    ModuleCodeItem item;
    std::memcpy(&item, all.data() + 2 + static_cast<size_t>(global) * sizeof item, sizeof item);
    EXPECT_EQ(std::string_view(item.code, 6), "600000");
}

template <typename Value>
Value At(const char* record, int offset)
{
    Value value;
    // Copied bytewise, since fields such as the one at 61 are not aligned.
    std::memcpy(&value, record + offset, sizeof value);
    return value;
}

TEST_F(FormulaStart, QuotesAndFiguresStandWhereModulesReadThem)
{
    char code[] = "600000";
    CodeRecord* record = g_stockTable->FindCodeRecord(code, 1);
    ASSERT_TRUE(record);
    QuoteRecord quote {};
    quote.last = 10.5f;
    quote.volume = 900;
    quote.outerVolume = 500;
    quote.bid[0] = 10.4f;
    quote.askVolume[4] = 77;
    g_stockTable->SetQuote(1, record->index, &quote);
    char full[162] = {}, brief[104] = {}, finance[202] = {};
    full[161] = brief[103] = finance[201] = 'x'; // nothing is written beyond the record
    ASSERT_EQ(OnModuleDataRequest(code, 1, ModuleQuote, full, 1, {}, {}, 0, 0), 1);
    EXPECT_EQ(At<float>(full, 20), 10.5f);
    // This figure isn't set above but derived: 900 - 500 = 400.
    EXPECT_EQ(At<int>(full, 40), 400);
    EXPECT_EQ(At<float>(full, 61), 10.4f);
    EXPECT_EQ(At<int>(full, 137), 77);
    ASSERT_EQ(OnModuleDataRequest(code, 1, ModuleBriefQuote, brief, 1, {}, {}, 0, 0), 1);
    EXPECT_EQ(At<float>(brief, 18), 10.5f);
    EXPECT_EQ(At<int>(brief, 34), 400);
    EXPECT_EQ(At<float>(brief, 55), 10.4f);

    // Shares and money are kept in units of 10,000, so 200 becomes 2e6 and 60 becomes 6e5. The 0.6
    // is the profit per share, 60 / 200 = 0.3 for 6 months, taken up to a full year.
    record->finance.totalShares = 200;
    record->finance.netProfit = 60;
    record->finance.netAssets = 600;
    record->reportMonths = 6;
    ASSERT_EQ(OnModuleDataRequest(code, 1, ModuleFinance, finance, 1, {}, {}, 0, 0), 1);
    EXPECT_EQ(At<float>(finance, 61), 2e6f);
    EXPECT_EQ(At<float>(finance, 165), 6e5f);
    EXPECT_EQ(At<float>(finance, 177), 10);
    EXPECT_FLOAT_EQ(At<float>(finance, 185), 0.6f);
    EXPECT_TRUE(full[161] == 'x' && brief[103] == 'x' && finance[201] == 'x');

    char both[200];
    char composite[] = "000001";
    ASSERT_EQ(OnModuleDataRequest(composite, 0, ModuleCodeInMarkets, both, 1, {}, {}, 0, 0), 1);
    EXPECT_GE(both[0], 1);
    EXPECT_STREQ(both + 5, "000001");
}

} // namespace
