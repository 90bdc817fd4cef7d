// One reply of the alarms' polling, with all the alarms that there can be, against its formulas alone.

#include "bench/Compare.h"
#include "data/bridge/FormulaStart.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

int main()
{
    CMadeMarket market;
    InitFormulaEngine();
    IndexList reply = GetCategoryCodes(-1, CategoryAShares);
    reply.resize(std::min(reply.size(), CWarnEngine::BatchSize));

    // Those of the reply stand last, behind alarms of other codes.
    g_settings.conditionAlarms = true;
    for (size_t i = reply.size(); i < MostPriceAlarms; ++i)
        text::SetField(g_alarms.prices.emplace_back().code, text::Format("7%05zu", i));
    for (const int index : reply) {
        g_alarms.prices.push_back(WarnStockItem::Of(*g_stockTable->GetCodeRecord(index)));
        g_alarms.prices.back().upPrice = 9999;
    }
    const std::vector<int> numbers = g_formulas->GetIndexNumbers(ConditionFormula);
    for (size_t i = 0; i < FormulaAlarmCount; ++i) {
        const tag_INDEXINFO& formula = *g_formulas->GetIndexInfo(ConditionFormula, numbers[i % numbers.size()]);
        FormulaAlarmRecord& slot = g_alarms.formulas[i] = { .number = formula.number, .isEnabled = 1 };
        text::SetField(slot.code, formula.code);
        const ParameterValues values = GetParameterValues(formula, DaySlot);
        std::memcpy(slot.values, values.data(), sizeof slot.values);
    }

    const auto judge = [&] {
        g_warnEngine.Reset(); // or a quote that was seen would run no formula
        g_warnEngine.Judge(reply);
    };
    const auto compute = [&] {
        for (const int index : reply) {
            const CodeRecord& code = *g_stockTable->GetCodeRecord(index);
            g_formulas->InputDataInfo(code.code, code.market, PeriodDay, -1, true, 0);
            std::vector<float> line;
            CalcInterface::Allocfloat(line, static_cast<int>(g_formulas->GetBars().size()));
            float* const lines[] = { line.data() };
            for (const FormulaAlarmRecord& slot : g_alarms.formulas)
                g_formulas->Calc(ConditionFormula, slot.number, lines);
        }
    };
    bench::CReport report;
    report.Compare("a reply against 3,000 price and 20 formula alarms", 2, judge, compute);
    judge();
    const bool hasJudged = !g_warnEngine.GetSignals(WarnList::Conditions).empty();
    g_formulas.reset();
    return hasJudged ? report.Result() : 2;
}
