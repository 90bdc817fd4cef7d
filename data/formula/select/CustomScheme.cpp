/*
 * Turns screening conditions into bytes and back, and judges instruments by them. A scheme is read
 * whole and then checked, so a selector built from it meets known fields and comparisons. The
 * selector fixes the indicator parameters when it is built; after that IsHit takes one instrument
 * at a time and works out a value for each condition until the outcome is settled. Values come
 * from the listing date, from an indicator over the instrument's bars, or from live prices and
 * financial figures.
 */
#include "data/formula/select/CustomScheme.h"

#include "data/formula/select/SchemeBytes.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

struct IndicatorField
{
    // A CustomFieldId, by which GetValue and NeedsBars search.
    int field;
    const char* shortName;
    // Counted from 0: KDJ is judged by its third output line, RSI by its first.
    int line;
};
constexpr IndicatorField indicatorFields[] = {
    { FieldKdj, "KDJ", 2 }, { FieldRsi, "RSI", 0 }, { FieldDmi, "DMI", 2 }, { FieldWr, "WR", 0 }, { FieldVr, "VR", 0 },
};

// The comparison later serves as an index and the field is looked up without a null test, so a
// record that fails here mustn't reach the dialogs. A text that fills its 50 bytes is refused as
// well.
bool IsSound(const CustomCondRecord& condition)
{
    return FindCustomField(condition.field) && condition.comparison >= IsAbove && condition.comparison <= IsBelow
        && std::isfinite(condition.value) && text::Field(condition.text).size() < sizeof condition.text;
}

} // namespace

CustomCondRecord CustomCondRecord::Make(const CustomField& field, int comparison, float value)
{
    // Indexed by CustomComparison, so the order must follow that enum. The text rounds to two
    // decimals, but the number is kept in full: 1.234 reads as 1.23 and is compared as 1.234.
    constexpr char signs[] = { '>', '=', '<' };
    CustomCondRecord condition { field.id, comparison, value };
    text::SetField(condition.text, text::Format("%s %c %.2f%s", field.name, signs[comparison], value, field.unit));
    return condition;
}

bool CustomScheme::NeedsBars() const
{
    // Listing days have no row in the table, so a scheme with that field alone needs no bars.
    return std::ranges::any_of(conditions,
        [](const CustomCondRecord& one) { return std::ranges::count(indicatorFields, int { one.field }, &IndicatorField::field) > 0; });
}

std::string CustomScheme::Write() const
{
    std::string bytes;
    AppendRecord(bytes, std::int32_t { isAnyEnough });
    AppendRecord(bytes, static_cast<std::int32_t>(conditions.size()));
    for (const CustomCondRecord& condition : conditions)
        AppendRecord(bytes, condition);
    return bytes;
}

std::optional<CustomScheme> CustomScheme::Read(std::string_view bytes)
{
    CByteReader reader(bytes);
    CustomScheme scheme { .isAnyEnough = reader.Read<std::int32_t>() != 0 };
    const size_t count = reader.Read<std::uint32_t>();
    // Tested before the loop, or a damaged count would have it append records by the million.
    // Exactly 50 still passes.
    if (count > MostConditions)
        return std::nullopt;
    while (scheme.conditions.size() < count)
        scheme.conditions.push_back(reader.Read<CustomCondRecord>());
    return reader.Ok() && std::ranges::all_of(scheme.conditions, IsSound) ? std::optional(scheme) : std::nullopt;
}

CCustomSelector::CCustomSelector(CustomScheme scheme, bool isAdjusted) : m_scheme(std::move(scheme)), m_isAdjusted(isAdjusted)
{
    for (const IndicatorField& field : indicatorFields) {
        if (const tag_INDEXINFO* formula = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, field.shortName) : nullptr)
            m_parameters[field.shortName] = GetParameterValues(*formula, DaySlot);
    }
}

bool CCustomSelector::IsHit(const CodeRecord& code)
{
    // Without this the indicators of this instrument would be calculated from the bars of the one
    // before.
    m_areBarsLoaded = false;
    const auto isMet = [&](const CustomCondRecord& condition) { return EvaluateCondition(condition, code); };
    // With no conditions "any" is false and "all" is true, so callers refuse an empty scheme
    // beforehand.
    return m_scheme.isAnyEnough ? std::ranges::any_of(m_scheme.conditions, isMet) : std::ranges::all_of(m_scheme.conditions, isMet);
}

bool CCustomSelector::EvaluateCondition(const CustomCondRecord& condition, const CodeRecord& code)
{
    constexpr float tolerance = 0.0001f;
    const std::optional<float> value = GetValue(condition.field, code);
    // A missing figure fails the condition whichever way it compares.
    if (!value)
        return false;
    switch (condition.comparison) {
    case IsAbove: return *value > condition.value;
    case IsBelow: return *value < condition.value;
    default: return std::abs(*value - condition.value) < tolerance;
    }
}

std::optional<float> CCustomSelector::GetValue(int field, const CodeRecord& code)
{
    if (field == FieldListingDays)
        return static_cast<float>(GetDaysSinceListing(&code));
    if (const auto* found = std::ranges::find(indicatorFields, field, &IndicatorField::field); found != std::end(indicatorFields))
        return GetIndicatorValue(code, found->shortName, found->line);
    const std::optional<float> value = GetFieldValue(field, code, GetLivePrices(code));
    // These are the ids 25 to 27. Net assets per share, 24, lies outside and stays without a
    // value.
    const bool isPerShare = field >= FieldReservePerShare && field <= FieldEarningsPerShare; // 0 without shares
    return isPerShare && !IsHongKongShare(code) ? value.value_or(0) : value;
}

std::optional<float> CCustomSelector::GetIndicatorValue(const CodeRecord& code, const char* shortName, int line)
{
    tag_INDEXINFO* formula = g_formulas ? g_formulas->GetIndexInfo(IndicatorFormula, shortName) : nullptr;
    if (!formula)
        return std::nullopt;
    // The exchange sets the flag and returns its former state, so the first indicator condition
    // loads the bars and the following ones reuse them.
    if (!std::exchange(m_areBarsLoaded, true))
        LoadBars(code, { .isAdjusted = m_isAdjusted });
    if (!m_output.Calc(*formula, DaySlot, m_parameters[shortName], line + 1) || IsNoValue(m_output.Last(line)))
        return std::nullopt;
    return m_output.Last(line);
}
