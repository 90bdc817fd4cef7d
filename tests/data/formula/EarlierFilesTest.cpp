// What a user had before: formulas, values of parameters, schemes and an alarm, as earlier versions wrote them, with their results.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/select/CombineSelector.h"
#include "data/formula/select/CondScheme.h"
#include "data/formula/test/ParamTest.h"
#include "data/store/LifeStep.h"
#include "tests/data/formula/ScreeningFixture.h"

namespace
{

constexpr const char* folder = "tests\\data\\formula\\earlier\\";

class EarlierFiles : public ScreeningFixture
{
protected:
    EarlierFiles()
    {
        g_formulas.reset();
        for (const files::Entry& file : files::Find(std::string(folder) + "*.*"))
            files::Replace(market.UserFile(file.name), files::Read(folder + file.name).value_or(""));
        InitFormulaEngine();
    }
    ~EarlierFiles() override { g_alarms = {}; }

    void Add(std::string_view what, const std::string& result) { results.append(what).append(": ").append(result).append("\r\n"); }
    void AddHits(std::string_view what, const std::function<bool(const CodeRecord&)>& isHit)
    {
        std::string codes;
        for (const int index : Where(isHit))
            codes.append(text::Field(Code(index).code)).append(" ");
        Add(what, codes);
    }
    std::string results;
};

TEST_F(EarlierFiles, GiveTheSameResults)
{
    CFormulaOutput output;
    const CodeRecord& share = Code(Shares()[3]);
    for (const char* name : { "MA", "MYKD" }) {
        ASSERT_GT(LoadBars(share, {}), 0);
        ASSERT_TRUE(output.Calc(Formula(IndicatorFormula, name), DaySlot));
        Add(name, FormatParameters(std::array { output.Last(1), output.Last(2) }));
    }

    CCombineSelector combined;
    ASSERT_TRUE(combined.Deserialize(files::Read(market.UserFile("my1.czs")).value_or("")));
    ASSERT_TRUE(combined.FindFormulas(DaySlot));
    combined.SetCombineMode(true);
    combined.BeginRun(DaySlot);
    AddHits("my1.czs", [&](const CodeRecord& code) { return combined.EvaluateStock(code); });

    const std::optional<CondScheme> scheme = CondScheme::Read(files::Read(market.UserFile("my2.cos")).value_or(""));
    ASSERT_TRUE(scheme);
    CCondSelector selector(*scheme, {});
    AddHits("my2.cos", [&](const CodeRecord& code) { return selector.IsHit(code); });

    ReadAlarmSettings();
    FormulaAlarmRecord& alarm = g_alarms.formulas[3];
    ASSERT_TRUE(alarm.isEnabled && alarm.FindFormula());
    AddHits("alarm", [&](const CodeRecord& code) {
        return LoadBars(code, {}) > 0 && output.Calc(*alarm.FindFormula(), DaySlot, alarm.GetValues(*alarm.FindFormula()), 1)
            && IsSignal(output.Last(0));
    });

    for (const char* name : { "MYSYS", "SHORTS" }) {
        const auto result = ParamTest { SystemFormula, Formula(SystemFormula, name).number }.RunParameterSet(share, {});
        ASSERT_TRUE(result);
        Add(name, text::Format("%d %.5f", result->trades, result->targets[TotalReturn]));
    }
    EXPECT_EQ(results, files::Read(market.UserFile("results.txt")).value_or(""));
}

TEST_F(EarlierFiles, KeepTheNumbersOfTheirFormulasFromOthers)
{
    LifeStep::RunAll(LifeStep::AfterLogin);
    const int inScheme = g_formulas->GetIndexNo(IndicatorFormula, "MYKD"), inAlarm = g_formulas->GetIndexNo(ConditionFormula, "两条");
    EXPECT_TRUE(g_formulas->getNamedNumbers(IndicatorFormula).contains(inScheme));
    g_alarms.formulas[0].number = inAlarm;
    EXPECT_TRUE(g_formulas->getNamedNumbers(ConditionFormula).contains(inAlarm));
}

} // namespace
