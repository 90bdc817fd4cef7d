#pragma once

// The conditions of combined screening, and which instruments meet them. Each is judged on its own day, and sees no later bar.
//
//     selector.BeginRun(slot);
//     hits = those of the candidates for which selector.EvaluateStock(code) holds;
//     hits = selector.ApplyRankConditions(candidates, hits);

#include "data/formula/indicators/FormulaRun.h"
#include "data/store/table/StockTable.h"

#include <optional>
#include <set>

// Scheme files keep all these numbers. The kinds of formulas are the engine's.
enum ConditionKind : std::int32_t { IndicatorCondition, FormulaCondition, FieldCondition, ColorBarCondition, PatternCondition };
enum OperandSource : std::int16_t { PriceOperand, LineOperand, FieldOperand, PatternOperand, ConstantOperand };
enum OperandPrice : std::int16_t { HighPrice, OpenPrice, LowPrice, ClosePrice };
enum ConditionOperator : std::int16_t {
    NoOperator = -1,
    OperatorEquals,
    OperatorAbove,
    OperatorBelow,
    OperatorRankIs,
    OperatorRankFirst,
    OperatorRankLast,
    OperatorCrossesUp,
    OperatorCrossesDown,
    OperatorRises,
    OperatorFalls,
    OperatorTurnsUp,
    OperatorTurnsDown,
};
constexpr const char* OperatorNames[] = {
    "等于", "大于", "小于", "排名为", "排名前", "排名后", "上穿", "下破", "上涨", "下跌", "上拐", "下拐",
};
constexpr bool IsRankOperator(int operation) { return operation >= OperatorRankIs && operation <= OperatorRankLast; }

struct ConditionOperand
{
    OperandSource source = PriceOperand;
    std::int16_t sub = 0; // an OperandPrice or the number of a line
    float value = 0;      // a constant
};
static_assert(sizeof(ConditionOperand) == 8);

struct ConditionRecord
{
    ConditionKind kind = IndicatorCondition;
    int index = 0; // a formula's number, a field's id, or a pattern's group * 100 + row
    ConditionOperator operation = NoOperator;
    ConditionOperand left;
    std::vector<ConditionOperand> right; // the last one counts
    int date = 0;
    std::string text;              // see ConditionText.h
    std::vector<float> parameters; // a file has them in the text alone; those behind them are the user's
};

class CCombineSelector
{
public:
    // ---- The list
    const std::vector<ConditionRecord>& GetConditions() const { return m_conditions; }
    void AddCondition(const ConditionRecord& condition) { m_conditions.push_back(condition); }
    void DeleteCondition(size_t position);
    void MoveToToday(int newestDayBefore, int today);                     // unless the user has chosen earlier days
    bool Follow(const tag_INDEXINFO& before, const tag_INDEXINFO& after); // a changed formula; false: no condition is on it
    bool HasConditionText(std::string_view text) const;
    bool HasRankConditions() const;
    int CountPlainConditions() const;
    bool FindFormulas(int slot); // the user may have deleted one since, or moved its lines
    bool HasFaultyFormula() const;

    // What the conditions are screened with. Of a file from before it was kept there: nothing.
    struct Way
    {
        bool isAnyEnough;
        int slot;
    };
    void SetWay(Way way);
    std::optional<Way> GetWay() const;

    // A scheme file. With its dates reset, its conditions are of the day on which it is read.
    std::string Serialize(bool resetDates) const;
    bool Deserialize(std::string_view bytes); // replaces the list; false: damaged, and the list stays

    // ---- A run
    void SetCombineMode(bool isAnyEnough) { m_isAnyEnough = isAnyEnough; }
    void SetPreciseAdjust(bool on) { m_isAdjusted = on; }
    void BeginRun(int slot);
    bool EvaluateStock(const CodeRecord& code);      // by the plain conditions; notes its values for the rankings
    bool HasGivenUp() const { return m_hasGivenUp; } // a condition, because it would take too long: it counts as not met
    IndexList ApplyRankConditions(const IndexList& candidates, IndexList hits) const; // also where there are none

private:
    struct Ranked
    {
        float value;
        std::int16_t index;
    };
    using Row = std::array<float, 3>; // on the condition's bar, the one before, and the one before that

    bool LoadStock(const CodeRecord& code, int date);
    int ApplyOperator(const CodeRecord& code, size_t position);
    bool EvalCondition(const CodeRecord& code, const ConditionRecord& condition, Row& left, Row& right);
    Row ReadOperand(const CodeRecord& code, const ConditionRecord& condition, const ConditionOperand& operand) const;
    std::optional<float> ReadField(const CodeRecord& code, const ConditionRecord& condition, std::span<const CalcBarRecord> bars) const;
    IndexList PickRanked(size_t position) const;

    std::vector<ConditionRecord> m_conditions;
    std::string m_schemeText; // the way: "1,6"
    bool m_isAnyEnough = false;
    bool m_isAdjusted = true;

    int m_slot = DaySlot;
    std::vector<int> m_marketDays;
    int m_newestDate = 0; // conditions of earlier days read bars instead of quotes
    int m_loadedDate = 0; // up to which the engine holds the instrument's bars
    int m_barCount = 0;
    CFormulaOutput m_output;
    bool m_hasGivenUp = false;
    std::vector<std::vector<Ranked>> m_rankings; // by condition
};

std::set<int> GetSchemeFormulas(int kind); // numbers that the user's scheme files keep
