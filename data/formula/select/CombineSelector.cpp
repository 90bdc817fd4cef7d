/*
 * Screens instruments by a list of conditions that compare, rank, match a pattern or let a formula
 * answer. EvaluateStock goes down the list, has the bars up to a condition's date loaded into the
 * shared engine, and folds the condition's answer into the result so far. Ranking conditions only
 * gather values in m_rankings, which ApplyRankConditions sorts after the last instrument. BeginRun
 * has to come first, and the list must not change until the rankings are applied, since m_rankings
 * goes by position.
 */
#include "data/formula/select/CombineSelector.h"

#include "data/formula/select/ConditionText.h"
#include "data/formula/select/CustomFields.h"
#include "data/formula/select/Patterns.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <utility>

namespace
{

// What a condition answers. A formula may give any other number: it has no influence, but as the first answer it rules the instrument
// out.
enum Result { Met = 1, NotMet = 0, Negative = -1, NoOpinion = -888888 };

// ReadOperand looks two bars back, so with fewer than three it would index before the first bar.
constexpr int leastBars = 4;
constexpr int mostPatternDays = 8000;
constexpr int mostMarketDays = 20000;
constexpr float least = 0.0001f;

bool IsFormulaKind(ConditionKind kind) { return kind == IndicatorCondition || kind == FormulaCondition || kind == ColorBarCondition; }
bool IsComparison(const ConditionRecord& condition) { return condition.kind == IndicatorCondition || condition.kind == FieldCondition; }
bool IsRanking(const ConditionRecord& condition) { return IsComparison(condition) && IsRankOperator(condition.operation); }

// Equal answers count once, so the order matters where any is enough: met, met, negative gives 1,
// 1, 0 and fails, while met, negative, met gives 1, 0, 1 and passes.
int CombineResults(int sofar, int next, bool isAnyEnough)
{
    const auto isKnown = [](int result) { return result == Met || result == NotMet || result == Negative || result == NoOpinion; };
    // A number outside Result is ignored as next but stays for good as sofar: a first answer of 2
    // can never become Met.
    if (!isKnown(sofar) || !isKnown(next) || next == NoOpinion || next == sofar)
        return sofar;
    // Has to come before the sum below, which would otherwise add -888888 to a real answer.
    if (sofar == NoOpinion)
        return next;
    return isAnyEnough ? sofar + next : NotMet; // met and negative cancel out
}

bool Compare(ConditionOperator operation, const std::array<float, 3>& left, const std::array<float, 3>& right)
{
    const auto above = [](float a, float b) { return !IsNoValue(a) && !IsNoValue(b) && a > b; };
    switch (operation) {
    case OperatorEquals: return !IsNoValue(left[0]) && !IsNoValue(right[0]) && std::abs(left[0] - right[0]) < least;
    case OperatorAbove: return above(left[0], right[0]);
    case OperatorBelow: return above(right[0], left[0]);
    // A crossing needs a strict gap on the earlier bar: left 9 then 11 against a steady 10 crosses
    // up, but left 10 then 11 does not.
    case OperatorCrossesUp: return above(right[1], left[1]) && above(left[0], right[0]);
    case OperatorCrossesDown: return above(left[1], right[1]) && above(right[0], left[0]);
    case OperatorRises: return above(right[0], left[1]);
    case OperatorFalls: return above(left[1], right[0]);
    case OperatorTurnsUp: return above(left[2], left[1]) && above(left[0], left[1]);
    case OperatorTurnsDown: return above(left[1], left[2]) && above(left[1], left[0]);
    default: return false;
    }
}

float GetPrice(const CalcBarRecord& bar, int which)
{
    // In the order of OperandPrice, high before open, because which indexes the array directly.
    const float prices[] = { bar.high, bar.open, bar.low, bar.close };
    return which >= HighPrice && which <= ClosePrice && IsGiven(prices[which]) ? prices[which] : NoValue;
}

// A week or a month may span a change of the shares that float.
float GetTurnover(const CodeRecord& code, std::span<const CalcBarRecord> bars, int period)
{
    std::vector<DayRecord> records;
    for (const CalcBarRecord& bar : bars.last(IsLongPeriod(period) ? 2 : 1))
        SetScaledCount(records.emplace_back(DayRecord { .date = bar.Date() }), bar.volume / GetCountUnit(&code, period));
    return static_cast<float>(GetTurnoverOfBar(code, records, records.size() - 1, IsLongPeriod(period) ? period : PeriodDay));
}

FieldPrices GetBarPrices(const CodeRecord& code, std::span<const CalcBarRecord> bars, int period)
{
    constexpr size_t ratioBars = 5;
    const CalcBarRecord& bar = bars.back();
    const float prevClose = bars[bars.size() - 2].close;
    FieldPrices prices { bar.close, bar.high, bar.low, bar.open, prevClose, bar.volume / GetBarUnitsPerLot(&code), bar.amount };
    double volumes = 0;
    // The bar itself is among the five: volumes of 100, 100, 100, 100 and 200 add up to 600, and
    // 200 / 600 * 5 gives 1.67. With five bars or fewer the sum stays 0 and the ratio keeps its
    // default.
    for (const CalcBarRecord& one : bars.last(bars.size() > ratioBars ? ratioBars : 0))
        volumes += one.volume;
    if (volumes > 0)
        prices.volumeRatio = static_cast<float>(bar.volume / volumes * ratioBars);
    if (code.market <= Shanghai)
        prices.turnover = GetTurnover(code, bars, period);
    return prices;
}

// A company's own figures are those of its latest report, but a price is that of one of the shares that there were.
bool IsPriced(int field) { return field == FieldMarketValue || field == FieldFloatValue || field >= FieldLast; }

// Works on a copy, so the caller's record keeps its present shares. hShares is scaled with the
// total: 200 of 1000 now become 160 for a date when the total was 800.
CodeRecord WithSharesOf(const CodeRecord& code, int date)
{
    const ShareCapital then = g_stockTable->GetShareCapitalAt(&code, date);
    CodeRecord changed = code;
    changed.floatShares = then.floating;
    if (code.finance.totalShares > 1)
        changed.finance.hShares = code.finance.hShares * then.total / code.finance.totalShares;
    changed.finance.totalShares = then.total;
    return changed;
}

// Loads daily bars into the engine over those that were there, so the caller has to forget what it
// had loaded. Without statistics, or with an index that names no pattern, the answer is no.
bool HasPattern(const CodeRecord& code, const ConditionRecord& condition, CFormulaOutput& output)
{
    const Pattern* pattern = FindPattern(condition.index);
    const std::vector<DayRecord> days = ReadDaysUpTo(code, condition.date, mostPatternDays);
    LoadDayBars(code, days);
    const std::optional<PositionStatistics> statistics = MeasurePosition(days, output);
    return pattern && statistics && TestPattern(*pattern, days, *statistics, CombinedLevels);
}

} // namespace

// ---- The list

void CCombineSelector::DeleteCondition(size_t position)
{
    if (position < m_conditions.size())
        m_conditions.erase(m_conditions.begin() + static_cast<std::ptrdiff_t>(position));
}

// Where only some conditions are of an earlier day, the distance between them is meant as well.
void CCombineSelector::MoveToToday(int newestDayBefore, int today)
{
    if (std::ranges::any_of(m_conditions, [=](const ConditionRecord& condition) { return condition.date < newestDayBefore; }))
        return;
    // The text names the date too, and HasConditionText compares whole texts, so both have to move
    // together.
    for (ConditionRecord& condition : m_conditions) {
        condition.date = today;
        SetTextDate(condition.text, today);
    }
}

bool CCombineSelector::Follow(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    bool isNamed = false;
    for (ConditionRecord& condition : m_conditions) {
        if (!IsFormulaKind(condition.kind) || condition.kind != after.kind || condition.index != after.number)
            continue;
        const ParameterValues values = CarryValues(before, after, ReadTextParameters(condition.text));
        condition.parameters.assign(values.begin(), values.begin() + after.parameterCount);
        SetTextParameters(condition);
        isNamed = true;
    }
    return isNamed;
}

bool CCombineSelector::HasConditionText(std::string_view text) const
{
    return std::ranges::find(m_conditions, text, &ConditionRecord::text) != m_conditions.end();
}

bool CCombineSelector::HasRankConditions() const { return std::ranges::any_of(m_conditions, IsRanking); }

int CCombineSelector::CountPlainConditions() const
{
    return static_cast<int>(std::ssize(m_conditions) - std::ranges::count_if(m_conditions, IsRanking));
}

bool CCombineSelector::FindFormulas(int slot)
{
    return std::ranges::all_of(m_conditions, [slot](ConditionRecord& condition) {
        if (!IsFormulaKind(condition.kind))
            return true;
        const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(condition.kind, condition.index);
        if (!formula || condition.kind != IndicatorCondition)
            return formula != nullptr;
        // The user's values fill the tail that the condition leaves open: with 2 of its own for a
        // formula of 3, the third is the user's. Line names depend on these values, so they are
        // completed first.
        ParameterValues values = GetParameterValues(*formula, slot);
        std::ranges::copy(condition.parameters, values.begin());
        std::vector<std::string> names;
        for (const FormulaLine& line : std::span(formula->lines, formula->lineCount))
            names.push_back(line.GetName(values));
        return FindTextLines(condition, names);
    });
}

bool CCombineSelector::HasFaultyFormula() const
{
    return std::ranges::any_of(m_conditions, [](const ConditionRecord& condition) {
        const tag_INDEXINFO* formula = IsFormulaKind(condition.kind) ? g_formulas->GetIndexInfo(condition.kind, condition.index) : nullptr;
        return formula && formula->status & FaultyFormula;
    });
}

// ---- One instrument

void CCombineSelector::BeginRun(int slot)
{
    m_slot = slot;
    m_hasGivenUp = false;
    m_rankings.assign(m_conditions.size(), {});
    // The days on which this instrument has records serve as the market's calendar. ReadField
    // bisects it, so it has to ascend; without the instrument it stays empty and no suspension is
    // noticed.
    const CodeRecord* reference = g_stockTable->FindCodeRecord("999999", Shanghai);
    m_marketDays.clear();
    for (const DayRecord& day : reference ? g_stockTable->ReadLocalRecords(reference, mostMarketDays, PeriodDay) : std::vector<DayRecord>())
        m_marketDays.push_back(day.date);
    m_newestDate = std::max(m_marketDays.empty() ? 0 : m_marketDays.back(), g_state.tradingDate);
}

bool CCombineSelector::LoadStock(const CodeRecord& code, int date)
{
    // Conditions of one date share a load. The count is kept too, so a date with too few bars
    // fails again without another load.
    if (std::exchange(m_loadedDate, date) != date)
        m_barCount = LoadBars(code, { .slot = m_slot, .isAdjusted = m_isAdjusted, .lastDate = date });
    return m_barCount >= leastBars;
}

bool CCombineSelector::EvaluateStock(const CodeRecord& code)
{
    // Only the date tells what is loaded, so without this the bars of the previous instrument
    // would be used again.
    m_loadedDate = m_barCount = 0;
    int result = NoOpinion;
    // There is no early end, even once the outcome is settled, because a ranking condition further
    // down still has to note its value.
    for (size_t position = 0; position < m_conditions.size(); ++position) {
        const int next = ApplyOperator(code, position);
        // The first answer is taken as it is: folded into NoOpinion, a number outside Result would
        // be dropped instead of ruling the instrument out.
        result = position == 0 ? next : CombineResults(result, next, m_isAnyEnough);
    }
    return result == Met;
}

int CCombineSelector::ApplyOperator(const CodeRecord& code, size_t position)
{
    const ConditionRecord& condition = m_conditions[position];
    if (condition.kind == PatternCondition) {
        m_loadedDate = m_barCount = 0; // patterns are of days, whatever the period is
        return HasPattern(code, condition, m_output) ? Met : NotMet;
    }

    Row left, right;
    const bool isComputed = EvalCondition(code, condition, left, right);
    const bool hasValue = isComputed && !IsNoValue(left[0]) && std::isfinite(left[0]);
    if (IsRanking(condition)) {
        if (hasValue)
            m_rankings[position].push_back({ left[0], static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(&code)) });
        return NoOpinion;
    }
    if (IsComparison(condition))
        return isComputed && Compare(condition.operation, left, right) ? Met : NotMet;
    // The cast drops the fraction, so 1.7 is Met and 0.9 is NotMet. Clamping first keeps a huge
    // float from overflowing the int, and still leaves it outside Result: 500 becomes 2.
    constexpr float beyondAll = 2;
    return hasValue ? static_cast<int>(std::clamp(left[0], -beyondAll, beyondAll)) : NotMet;
}

bool CCombineSelector::EvalCondition(const CodeRecord& code, const ConditionRecord& condition, Row& left, Row& right)
{
    if (!LoadStock(code, condition.date))
        return false;
    const ConditionOperand* other = condition.right.empty() ? nullptr : &condition.right.back();
    if (IsFormulaKind(condition.kind)) {
        tag_INDEXINFO* formula = g_formulas->GetIndexInfo(condition.kind, condition.index);
        const int lines = std::max<int>(condition.left.sub, other ? other->sub : 0) + 1;
        if (!formula || !m_output.Calc(*formula, m_slot, condition.parameters, lines)) {
            m_hasGivenUp = true;
            return false;
        }
    }
    left = ReadOperand(code, condition, condition.left);
    right = other ? ReadOperand(code, condition, *other) : Row { NoValue, NoValue, NoValue };
    return true;
}

CCombineSelector::Row CCombineSelector::ReadOperand(
    const CodeRecord& code, const ConditionRecord& condition, const ConditionOperand& operand) const
{
    const std::span<const CalcBarRecord> bars = g_formulas->GetBars();
    const std::span<const float> line = IsFormulaKind(condition.kind) ? m_output.Line(operand.sub) : std::span<const float>();
    float constant = NoValue;
    if (operand.source == ConstantOperand)
        constant = operand.value;
    else if (operand.source == FieldOperand)
        constant = ReadField(code, condition, bars).value_or(NoValue);

    Row row;
    // Place 0 is the newest bar. A constant or a field fills all three places, so a line can cross
    // a constant, but a field against a constant can neither cross nor turn.
    for (size_t back = 0; back < row.size(); ++back) {
        const size_t bar = bars.size() - 1 - back;
        if (operand.source == PriceOperand)
            row[back] = GetPrice(bars[bar], operand.sub);
        else
            row[back] = operand.source == LineOperand && !line.empty() ? line[bar] : constant;
    }
    return row;
}

std::optional<float> CCombineSelector::ReadField(
    const CodeRecord& code, const ConditionRecord& condition, std::span<const CalcBarRecord> bars) const
{
    if (condition.date >= m_newestDate)
        return GetFieldValue(condition.index, code, GetLivePrices(code));
    const int period = PeriodToCalcPeriod(m_slot), date = bars.back().Date();
    // The day before next is the last market day up to the condition's date. With market days 3, 4
    // and 5 and a condition of day 5, an instrument whose last bar is of day 4 did not trade, and
    // its last close becomes the previous close.
    const auto next = std::ranges::upper_bound(m_marketDays, condition.date);
    const bool isSuspended = code.market <= Shanghai && !IsLongPeriod(period) && next != m_marketDays.begin() && date < *std::prev(next);
    const FieldPrices prices = isSuspended ? FieldPrices { .prevClose = bars.back().close } : GetBarPrices(code, bars, period);
    return GetFieldValue(condition.index, IsPriced(condition.index) ? WithSharesOf(code, date) : code, prices);
}

// ---- Rankings

IndexList CCombineSelector::PickRanked(size_t position) const
{
    // Of equal values the later instrument ranks first.
    std::vector<Ranked> ranking(m_rankings[position].rbegin(), m_rankings[position].rend());
    std::ranges::stable_sort(ranking, std::greater(), &Ranked::value);
    const ConditionRecord& condition = m_conditions[position];
    if (condition.operation == OperatorRankLast)
        std::ranges::reverse(ranking);

    const float asked = condition.right.empty() ? 0 : condition.right.front().value;
    // Capped before the cast, since a float too large for size_t has no defined result. The cap is
    // one past the list: with 3 ranked, a rank of 10 becomes 4 and picks nothing rather than the
    // last.
    const size_t places = asked >= 1 ? static_cast<size_t>(std::min(asked, static_cast<float>(ranking.size() + 1))) : 0;
    const bool isOnePlace = condition.operation == OperatorRankIs;
    // A single place runs from end - 1 to end, so rank 2 picks ranking[1]. A rank below 1 is taken
    // as 1, while the first 0 are none.
    const size_t end = isOnePlace ? std::max<size_t>(places, 1) : places;
    IndexList picked;
    for (size_t place = isOnePlace ? end - 1 : 0; place < std::min(end, ranking.size()); ++place)
        picked.push_back(ranking[place].index);
    return picked;
}

// Each ranking in turn joins or narrows the hits and puts its own order in front, so the last one
// shapes the result most. Picks 7, 3 and hits 3, 5 give 7, 3, 5 where any is enough, otherwise 3.
IndexList CCombineSelector::ApplyRankConditions(const IndexList& candidates, IndexList hits) const
{
    // No plain condition has judged the candidates, so the rankings start from a neutral list:
    // nothing to join, or everything to narrow.
    if (HasRankConditions() && CountPlainConditions() == 0)
        hits = m_isAnyEnough ? IndexList() : candidates;
    const auto holds = [](const IndexList& list, std::int16_t index) { return std::ranges::find(list, index) != list.end(); };
    for (size_t position = 0; position < m_rankings.size(); ++position) {
        if (!IsRanking(m_conditions[position]))
            continue;
        IndexList picked = PickRanked(position);
        if (m_isAnyEnough) {
            std::erase_if(hits, [&](std::int16_t index) { return holds(picked, index); });
            picked.insert(picked.end(), hits.begin(), hits.end());
        } else {
            std::erase_if(picked, [&](std::int16_t index) { return !holds(hits, index); });
        }
        hits = std::move(picked);
    }
    return hits;
}
