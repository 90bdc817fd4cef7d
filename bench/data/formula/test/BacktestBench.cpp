// The search for the best parameters of a trade system, against the engine's share of it.

#include "bench/Compare.h"
#include "data/bridge/FormulaStart.h"
#include "data/controls/LongWork.h"
#include "data/formula/test/ParamTest.h"
#include "data/store/history/BarFiles.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "tests/MadeMarket.h"

static void WriteBars(const CodeRecord& code, int count)
{
    std::vector<DayRecord> bars(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
        DayRecord& bar = bars[i];
        bar.date = AddDays(MadeMarketDate, i + 1 - count);
        bar.open = bar.high = bar.low = bar.close = static_cast<float>(20 + std::sin(i * 0.7) + 3 * std::cos(i * 0.05));
    }
    files::Delete(GetDayFileName(code.market, code.code));
    WriteDayFile(&code, bars);
}

int main()
{
    constexpr int valuesOfEach = 100;
    CMadeMarket market;
    InitFormulaEngine();
    const CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    WriteBars(code, 1000);
    tag_INDEXINFO& system = *g_formulas->GetIndexInfo(SystemFormula, "MA交易");
    system.parameters[0].maximum = system.parameters[1].maximum = valuesOfEach;

    const auto search = [&] {
        CCombinationTotals totals;
        CLongWork work(nullptr, [](const CLongWork::Progress&) {});
        work.Run(1, [&](std::int64_t) {
            bench::Keep(ParamTest { SystemFormula, system.number }.FindBest(
                code, CCombinations(system), TotalReturn, totals, [&] { return work.GoOn(); }));
        });
    };
    const auto engineAlone = [&] {
        const int count = LoadBars(code, {});
        std::vector<float> buys, sells;
        CalcInterface::Allocfloat(buys, count);
        CalcInterface::Allocfloat(sells, count);
        float* const lines[] = { buys.data(), sells.data() };
        for (int combination = 0; combination < valuesOfEach * valuesOfEach; ++combination) {
            system.parameters[0].values[DaySlot] = static_cast<float>(combination / valuesOfEach + 1);
            system.parameters[1].values[DaySlot] = static_cast<float>(combination % valuesOfEach + 1);
            g_formulas->Calc(SystemFormula, system.number, lines);
        }
    };
    // A click just behind one look at the messages is seen by the next.
    const auto stop = [&] {
        CCombinationTotals totals;
        int looks = 0;
        CLongWork work(nullptr, [&](const CLongWork::Progress&) { ++looks; });
        work.Run(1, [&](std::int64_t) {
            ParamTest { SystemFormula, system.number }.FindBest(
                code, CCombinations(system), TotalReturn, totals, [&] { return work.GoOn() && looks < 2; });
        });
    };

    bench::CReport report;
    report.Compare("10,000 combinations over 1,000 bars", 1.5, search, engineAlone);
    system.parameters[0].maximum = valuesOfEach * valuesOfEach;
    report.Below("stop a search", 100e6, stop);
    g_formulas.reset();
    return report.Result();
}
