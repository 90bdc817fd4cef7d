// Schemes and alarms keep formulas by their numbers: one that was deleted leaves its number to them.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/select/CombineSelector.h"
#include "data/store/LifeStep.h"

static const LifeStep guardsNumbers(LifeStep::AfterLogin, 0, [] {
    if (!g_formulas)
        return;
    g_formulas->getNamedNumbers = [](int kind) {
        std::set<int> numbers = GetSchemeFormulas(kind);
        for (const FormulaAlarmRecord& alarm : g_alarms.formulas) {
            if (kind == ConditionFormula)
                numbers.insert(alarm.number);
        }
        return numbers;
    };
});
