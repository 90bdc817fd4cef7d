// Screening all A shares, against reading their bars and computing the formulas alone.

#include "bench/Compare.h"
#include "data/bridge/FormulaStart.h"
#include "data/controls/LongWork.h"
#include "data/formula/select/CondScheme.h"
#include "data/formula/select/PatternSelector.h"
#include "data/store/CalcBusy.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/history/BarAdjustment.h"
#include "tests/MadeMarket.h"

static void Compute(int kind, const char* name)
{
    std::vector<float> line;
    CalcInterface::Allocfloat(line, static_cast<int>(g_formulas->GetBars().size()));
    float* const lines[] = { line.data() };
    g_formulas->Calc(kind, g_formulas->GetIndexNo(kind, name), lines);
}

int main()
{
    CMadeMarket market;
    InitFormulaEngine();
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    const tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(ConditionFormula, "MACD买入");
    const CondScheme scheme { { CondSchemeRecord::Make(formula, GetParameterValues(formula, DaySlot), DaySlot) } };

    const auto screen = [&] {
        CCondSelector selector(scheme, {});
        CLongWork(nullptr, [](const CLongWork::Progress&) {}).ForEach(shares, [&](size_t, CodeRecord& code) {
            bench::Keep(selector.IsHit(code));
        });
    };
    const auto computeOne = [&] {
        for (const int index : shares) {
            const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            g_formulas->InputDataInfo(code.code, code.market, PeriodDay, -1, true, 0);
            Compute(ConditionFormula, "MACD买入");
        }
    };
    const auto screenSmartly = [] {
        g_bSelectCacheStale = true;
        bench::Keep(CPatternSelector().Select(MadeMarketDate));
    };
    const auto computeSeven = [&] {
        for (const int index : shares) {
            const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            std::vector<DayRecord> days = g_stockTable->ReadLocalRecords(&code, 500, PeriodDay);
            g_stockTable->GetHistory(&code, days, 0, static_cast<int>(days.size()) - 1, AdjustForward, PeriodDay);
            LoadDayBars(code, days);
            Compute(IndicatorFormula, "ZXNH");
            for (const char* name : { "BIAS买入", "SAR买入", "KDJ买入", "RSI买入", "MACD买入", "MTM买入" })
                Compute(ConditionFormula, name);
        }
    };
    bench::CReport report;
    report.Compare("screening with one condition", 1.5, screen, computeOne).Compare("smart screening", 1.5, screenSmartly, computeSeven);
    g_formulas.reset();
    return report.Result();
}
