// The scheme files of combined screening: a count, the conditions, and a text that is only handed on.

#include "data/formula/select/ConditionText.h"
#include "data/formula/select/SchemeBytes.h"
#include "data/formula/select/SchemeFileDlg.h"
#include "data/pages/RenamedFormulas.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Clock.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"

namespace
{

// Its right operands and its text follow.
struct [[gnu::packed]] StoredCondition
{
    std::int32_t kind;
    std::int32_t index;
    std::int16_t operation;
    std::int16_t leftSource;
    std::int16_t leftSub;
    float leftValue;
    std::int32_t rightCount;
    std::int32_t date;
};
// The fields before leftValue take 14 bytes, so natural alignment would pad there and give 28. The
// files hold 26, which is why the struct is packed.
static_assert(sizeof(StoredCondition) == 26);

constexpr int resetDate = -1;
constexpr int lastOperator = 13; // the last two have no name and are never met

// A length takes one byte, or says that a wider one follows.
constexpr std::uint8_t widerThanByte = 0xFF;
// Both values are taken out of the range of 16-bit lengths: a text of 0xFFFE bytes or more gets a
// 32-bit length, so that no length can be mistaken for a marker.
constexpr std::uint16_t wideCharacters = 0xFFFE, widerThanWord = 0xFFFF;

// A text of 200 bytes is preceded by one byte, one of 300 by 0xFF and a 16-bit 300, and one of
// 70000 by 0xFF, 0xFFFF and a 32-bit 70000.
void AppendText(std::string& bytes, std::string_view text)
{
    AppendRecord(bytes, static_cast<std::uint8_t>(std::min<size_t>(text.size(), widerThanByte)));
    if (text.size() >= widerThanByte)
        AppendRecord(bytes, text.size() < wideCharacters ? static_cast<std::uint16_t>(text.size()) : widerThanWord);
    if (text.size() >= wideCharacters)
        AppendRecord(bytes, static_cast<std::uint32_t>(text.size()));
    bytes += text;
}

std::optional<std::string> ReadText(CByteReader& reader)
{
    // Each wider length is read only after the marker for it, and a one-byte length can equal
    // neither of the 16-bit markers. Whether the bytes sufficed is asked once, at the end.
    size_t length = reader.Read<std::uint8_t>();
    if (length == widerThanByte)
        length = reader.Read<std::uint16_t>();
    if (length == wideCharacters)
        return std::nullopt;
    if (length == widerThanWord)
        length = reader.Read<std::uint32_t>();
    const std::string_view text = reader.ReadBytes(length);
    return reader.Ok() ? std::optional(std::string(text)) : std::nullopt;
}

bool IsSound(const ConditionOperand& operand)
{
    // A line number goes on to CFormulaOutput as an index, so it is checked here; GetPrice checks
    // the number of a price itself.
    return operand.source >= PriceOperand && operand.source <= ConstantOperand && std::isfinite(operand.value)
        && (operand.source != LineOperand || (operand.sub >= 0 && operand.sub < CFormulaOutput::AllLines));
}

// The user may have given his own formula another name since, or other parameters: new ones stand behind the old.
std::vector<float> ReadParameters(const ConditionRecord& condition)
{
    const bool hasFormula = g_formulas && condition.kind != FieldCondition && condition.kind != PatternCondition;
    const tag_INDEXINFO* formula = hasFormula ? g_formulas->GetIndexInfo(condition.kind, condition.index) : nullptr;
    std::vector<float> values = formula ? ReadTextParameters(condition.text) : std::vector<float>();
    // The text may hold more values than the formula now takes: 4 values for a formula of 3 are
    // cut to 3. With only 2 nothing is padded, and FindFormulas takes the third from the user's
    // values.
    if (formula)
        values.resize(std::min<size_t>(values.size(), formula->parameterCount));
    return values;
}

std::optional<ConditionRecord> ReadCondition(CByteReader& reader)
{
    const auto stored = reader.Read<StoredCondition>();
    const auto rightCount = static_cast<size_t>(stored.rightCount);
    // A negative count turns into a huge one in the cast, and a count that has to be clipped means
    // damage. Both are refused before a vector of that size is made.
    if (reader.ClipCount(rightCount, sizeof(ConditionOperand)) != rightCount)
        return std::nullopt;
    ConditionRecord condition {
        .kind = static_cast<ConditionKind>(stored.kind),
        .index = stored.index,
        .operation = static_cast<ConditionOperator>(stored.operation),
        .left = { static_cast<OperandSource>(stored.leftSource), stored.leftSub, stored.leftValue },
        .right = std::vector<ConditionOperand>(rightCount),
        .date = stored.date < 0 ? g_state.tradingDate : int { stored.date },
    };
    reader.ReadRecords(rightCount, std::span(condition.right));
    const std::optional<std::string> text = ReadText(reader);
    const bool isKnown = condition.kind >= IndicatorCondition && condition.kind <= PatternCondition && condition.operation >= NoOperator
        && condition.operation <= lastOperator;
    if (!text || !isKnown || !IsValidDate(condition.date) || !IsSound(condition.left) || !std::ranges::all_of(condition.right, IsSound))
        return std::nullopt;

    // The text has to be in place first, since both calls below work on it.
    condition.text = *text;
    SetTextDate(condition.text, condition.date);
    condition.parameters = ReadParameters(condition);
    return condition;
}

// When a formula changes, this brings the saved schemes that use it up to date. An empty result is
// given for a scheme that is damaged or does not name the formula.
const FormulaFollower savedSchemes([](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
    ChangeSchemes(CombinedSchemes, [&](std::string_view bytes) {
        CCombineSelector scheme;
        if (!scheme.Deserialize(bytes) || !scheme.Follow(before, after))
            return std::optional<std::string>();
        // Deserialize has already replaced a reset date by the trading date, so only the raw bytes
        // still tell. The first condition, right behind the count, speaks for the whole file;
        // there is one, because Follow has found a condition.
        const auto first = CByteReader(bytes.substr(sizeof(std::int32_t))).Read<StoredCondition>();
        return std::optional(scheme.Serialize(first.date < 0));
    });
});

} // namespace

void CCombineSelector::SetWay(Way way) { m_schemeText = text::Format("%d,%d", way.isAnyEnough, way.slot); }

std::optional<CCombineSelector::Way> CCombineSelector::GetWay() const
{
    // The text "1,6" means that any is enough, in slot 6. Other texts give no way, but
    // m_schemeText keeps them, so Serialize writes them back unchanged.
    const std::vector<std::string_view> words = text::Split(m_schemeText, ',');
    const auto slot = words.size() == 2 ? ReadTypedNumber<int>(words[1]) : std::nullopt;
    if (!slot || *slot < 0 || *slot >= FormulaSlots || (words[0] != "0" && words[0] != "1"))
        return std::nullopt;
    return Way { words[0] == "1", *slot };
}

// The order of the parts has to match that in which ReadCondition and Deserialize take them, as
// nothing in the bytes names them.
std::string CCombineSelector::Serialize(bool resetDates) const
{
    std::string bytes;
    AppendRecord(bytes, static_cast<std::int32_t>(m_conditions.size()));
    for (const ConditionRecord& condition : m_conditions) {
        const StoredCondition stored {
            .kind = condition.kind,
            .index = condition.index,
            .operation = condition.operation,
            .leftSource = condition.left.source,
            .leftSub = condition.left.sub,
            .leftValue = condition.left.value,
            .rightCount = static_cast<std::int32_t>(condition.right.size()),
            .date = resetDates ? resetDate : condition.date,
        };
        AppendRecord(bytes, stored);
        for (const ConditionOperand& operand : condition.right)
            AppendRecord(bytes, operand);
        AppendText(bytes, condition.text);
    }
    AppendText(bytes, m_schemeText);
    return bytes;
}

bool CCombineSelector::Deserialize(std::string_view bytes)
{
    CByteReader reader(bytes);
    std::vector<ConditionRecord> conditions;
    // The count is not used to reserve memory: a damaged, huge one just runs until ReadCondition
    // fails for want of bytes. The members are replaced only after the last read, so a failure
    // leaves the scheme as it was.
    for (auto left = reader.Read<std::uint32_t>(); left > 0; --left) {
        std::optional<ConditionRecord> condition = ReadCondition(reader);
        if (!condition)
            return false;
        conditions.push_back(std::move(*condition));
    }
    const std::optional<std::string> schemeText = ReadText(reader);
    if (!schemeText)
        return false;
    m_conditions = std::move(conditions);
    m_schemeText = *schemeText;
    return true;
}

std::set<int> GetSchemeFormulas(int kind)
{
    std::set<int> numbers;
    ChangeSchemes(CombinedSchemes, [&](std::string_view bytes) {
        CCombineSelector scheme;
        // The outcome can be ignored, because a damaged file leaves this new scheme's list empty
        // and adds no numbers.
        scheme.Deserialize(bytes);
        for (const ConditionRecord& condition : scheme.GetConditions()) {
            if (condition.kind == kind)
                numbers.insert(condition.index);
        }
        return std::nullopt;
    });
    return numbers;
}
