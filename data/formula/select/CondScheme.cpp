/*
 * Keeps a list of formula conditions, turns it into bytes and back, and judges instruments by it.
 * IsHit goes through the list in order, loads bars into the shared engine when the slot changes,
 * and has Judge calculate each formula on them. A condition names its formula by code and looks it
 * up at each use, so a formula that is gone has no say.
 */
#include "data/formula/select/CondScheme.h"

#include "data/formula/select/SchemeBytes.h"
#include "modules/api/IsGiven.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

struct [[gnu::packed]] CondSchemeHeader
{
    std::uint8_t isAnyEnough;
    std::uint8_t hasFloats; // older files have whole numbers
    std::uint16_t spare;
    std::int32_t count;
};
static_assert(sizeof(CondSchemeHeader) == 8);

bool IsSound(const CondSchemeRecord& condition)
{
    // The order matters: GetValues sizes a vector by parameterCount and reads that many values, so
    // the count has to be checked before. A code that fills its whole field is refused.
    return text::Field(condition.code).size() < sizeof condition.code && condition.slot >= 0 && condition.slot < FormulaSlots
        && condition.parameterCount >= 0 && condition.parameterCount <= MostParameters
        && std::ranges::all_of(condition.GetValues(), [](float value) { return std::isfinite(value); });
}

} // namespace

// ---- One condition

CondSchemeRecord CondSchemeRecord::Make(const tag_INDEXINFO& formula, const ParameterValues& values, int slot)
{
    CondSchemeRecord condition { .parameterCount = formula.parameterCount, .slot = slot };
    text::SetField(condition.code, formula.code);
    for (int i = 0; i < formula.parameterCount; ++i)
        condition.values[i] = values[i];
    return condition;
}

std::vector<float> CondSchemeRecord::GetValues() const
{
    std::vector<float> given(static_cast<size_t>(parameterCount));
    for (size_t i = 0; i < given.size(); ++i)
        given[i] = values[i];
    return given;
}

std::string CondSchemeRecord::Describe() const
{
    return std::string(text::Field(code)) + " (" + FormatParameters(GetValues()) + ") " + GetSlotName(slot);
}

tag_INDEXINFO* CondSchemeRecord::FindFormula() const { return g_formulas->GetIndexInfo(ConditionFormula, text::Field(code)); }

// ---- The list

int CondScheme::Add(const CondSchemeRecord& condition)
{
    // Goes behind the last condition of the same slot, as base() of a reverse iterator points one
    // further. Adding slot 5 to slots 5, 5, 6 inserts at 2, and IsHit still loads each slot once.
    const auto last = std::find_if(conditions.rbegin(), conditions.rend(), [&](const auto& one) { return one.slot == condition.slot; });
    const auto added = conditions.insert(last == conditions.rend() ? conditions.end() : last.base(), condition);
    return static_cast<int>(added - conditions.begin());
}

bool CondScheme::Follow(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    bool isNamed = false;
    for (CondSchemeRecord& condition : conditions) {
        if (after.kind != ConditionFormula || text::Field(condition.code) != before.code)
            continue;
        // Made anew from the changed formula, so that a new code is taken over along with the
        // values.
        condition = CondSchemeRecord::Make(after, CarryValues(before, after, condition.GetValues()), condition.slot);
        isNamed = true;
    }
    return isNamed;
}

std::string CondScheme::Write() const
{
    std::string bytes;
    AppendRecord(bytes, CondSchemeHeader { isAnyEnough, true, 0, static_cast<std::int32_t>(conditions.size()) });
    for (const CondSchemeRecord& condition : conditions)
        AppendRecord(bytes, condition);
    return bytes;
}

std::optional<CondScheme> CondScheme::Read(std::string_view bytes)
{
    CByteReader reader(bytes);
    const auto header = reader.Read<CondSchemeHeader>();
    // The cast makes a negative count huge, so this one comparison refuses both.
    if (static_cast<size_t>(header.count) > MostConditions)
        return std::nullopt;
    CondScheme scheme { std::vector<CondSchemeRecord>(header.count), header.isAnyEnough != 0 };
    for (CondSchemeRecord& condition : scheme.conditions) {
        condition = reader.Read<CondSchemeRecord>();
        // In older files the same four bytes hold a whole number: the bits of the integer 12, read
        // as a float, would be almost 0, and become 12.0 here.
        for (int i = 0; i < MostParameters && !header.hasFloats; ++i)
            condition.values[i] = static_cast<float>(std::bit_cast<std::int32_t>(float { condition.values[i] }));
    }
    return reader.Ok() && std::ranges::all_of(scheme.conditions, IsSound) ? std::optional(scheme) : std::nullopt;
}

// ---- Judging

bool CCondSelector::IsHit(const CodeRecord& code)
{
    if (!IsGiven(code.prevClose) && !IsExternCode(&code))
        return false;
    // No condition has slot -1, so the first one always loads its bars.
    BarChoice bars { .slot = -1, .asTrends = m_options.asTrends, .lastDate = m_options.lastDate };
    bool isAnyMet = false;
    for (const CondSchemeRecord& condition : m_scheme.conditions) {
        if (bars.slot != condition.slot) {
            bars.slot = condition.slot;
            bars.isAdjusted = m_options.isAdjusted || !IsDaysSlot(condition.slot);
            if (LoadBars(code, bars) < 1)
                return false;
        }
        const std::optional<bool> isMet = Judge(condition);
        // Where any is enough, the first met condition settles it; otherwise the first that is not
        // met does. An empty answer equals neither true nor false, so the loop goes on.
        if (isMet == m_scheme.isAnyEnough)
            return *isMet;
        isAnyMet |= isMet.value_or(false);
    }
    // Where all are needed, one met condition and one without an answer make a hit, but an empty
    // list or one without any answers does not.
    return isAnyMet;
}

std::optional<bool> CCondSelector::Judge(const CondSchemeRecord& condition)
{
    tag_INDEXINFO* formula = condition.FindFormula();
    if (!formula || formula->status & FaultyFormula)
        return std::nullopt;
    if (!m_output.Calc(*formula, condition.slot, condition.GetValues(), 1)) {
        m_hasGivenUp = true;
        return false;
    }
    if (!m_options.lastDate)
        return IsSignal(m_output.Last(0));

    const std::span<const CalcBarRecord> bars = g_formulas->GetBars();
    const std::span<const float> values = m_output.Line(0);
    for (size_t bar = 0; bar < values.size(); ++bar) {
        // Values and bars run in parallel, and one signal from firstDate on is enough; earlier
        // bars only feed the calculation.
        if (IsSignal(values[bar]) && bars[bar].Date() >= m_options.firstDate)
            return true;
    }
    return false;
}
