#include "modules/formulacalc/FormulaFile.h"

#include "platform/base/CodePages.h"
#include "platform/base/Text.h"
#include "platform/base/Tokenizer.h"

#include <algorithm>
#include <charconv>

namespace
{

struct Word
{
    std::string_view word;
    std::uint32_t value;
};
constexpr Word kinds[] = {
    { "indicator", IndicatorFormula }, { "condition", ConditionFormula }, { "system", SystemFormula }, { "colorbars", ColorBarFormula },
};
constexpr Word flags[] = {
    { "main", OverPriceBars }, { "candles", WithCandles }, { "bars", WithBars }, { "closes", WithCloseLine }, { "pucu", DrawnAsPucu }, { "sar", DrawnAsSar },
};

constexpr std::string_view margin = "    ";

std::uint32_t ReadWords(std::string_view value, std::span<const Word> words)
{
    std::uint32_t result = 0;
    for (std::string_view part : text::Split(value, ',')) {
        for (const Word& word : words)
            result |= text::EqualNoCase(text::Trim(part), word.word) ? word.value : 0;
    }
    return result;
}

void ReadParameter(std::string_view value, tag_INDEXINFO& info)
{
    CTokenizer parts(value, ",");
    const std::string written = parts.NextToken();
    const std::string_view name = text::Cut(text::Trim(written), MaximumParameterName);
    if (info.parameterCount == static_cast<int>(std::size(info.parameters)) || !IsFormulaCode(name))
        return;
    FormulaParameter& parameter = info.parameters[info.parameterCount++];
    parameter.name = name;
    parameter.standard = parts.NextFloat();
    parameter.minimum = parts.NextFloat();
    parameter.maximum = std::max(parts.NextFloat(1000), parameter.minimum);
    parameter.step = std::max(parts.NextFloat(1), 0.0f);
    parameter.standard = std::clamp(parameter.standard, parameter.minimum, parameter.maximum);
    std::fill(std::begin(parameter.values), std::end(parameter.values), parameter.standard);
}

template <size_t Size>
int ReadNumbers(std::string_view value, float (&numbers)[Size])
{
    int count = 0;
    for (CTokenizer parts(value, ","); parts.HasMoreTokens() && count < static_cast<int>(Size); ++count)
        numbers[count] = parts.NextFloat();
    return count;
}

void ReadValue(std::string_view key, std::string_view value, FormulaText& formula)
{
    tag_INDEXINFO& info = formula.info;
    if (key == "number")
        info.number = static_cast<std::int16_t>(text::ToInt(value) < MaximumFormulas ? std::max(text::ToInt(value), -1) : -1);
    else if (key == "kind")
        info.kind = static_cast<std::uint8_t>(ReadWords(value, kinds));
    else if (key == "name")
        info.name = text::Cut(value, MaximumName);
    else if (key == "group")
        formula.groupName = text::Cut(value, 35);
    else if (key == "flags")
        info.flags = ReadWords(value, flags);
    else if (key == "parameter")
        ReadParameter(value, info);
    else if (key == "references")
        info.referenceCount = ReadNumbers(value, info.references);
    else if (key == "axis")
        info.hasAxisValues = ReadNumbers(value, info.axisValues) > 0;
    else if (key == "statistics" && text::ToInt(value) != 0)
        info.status |= NeedsStatistics;
    else if (key == "deleted" && text::ToInt(value) != 0)
        info.status |= DeletedFormula;
}

std::string* TextOf(std::string_view key, FormulaText& formula)
{
    return key == "formula" ? &formula.text : key == "form" ? &formula.info.formText : key == "usage" ? &formula.info.usageNote : nullptr;
}

void AppendText(std::string& file, std::string_view key, std::string_view value)
{
    if (value.empty())
        return;
    file += std::string(key) + "=\r\n";
    for (std::string_view line : text::Split(value, '\n'))
        file += std::string(margin) + std::string(text::TrimRight(line, "\r")) + "\r\n";
}

std::string WriteWords(std::uint32_t value, std::span<const Word> words)
{
    std::string result;
    for (const Word& word : words) {
        if (value & word.value)
            result += (result.empty() ? "" : ",") + std::string(word.word);
    }
    return result;
}

std::string WriteNumbers(const float* numbers, int count)
{
    std::string result;
    for (int i = 0; i < count; ++i)
        result += (i ? "," : "") + NumberText(numbers[i]);
    return result;
}

std::string WriteFormula(const FormulaText& formula)
{
    const tag_INDEXINFO& info = formula.info;
    std::string file = "[" + info.code + "]\r\n";
    const auto line = [&file](std::string_view key, std::string_view value) {
        if (!value.empty())
            file += std::string(key) + "=" + std::string(value) + "\r\n";
    };
    line("number", std::to_string(info.number));
    line("kind", kinds[std::min<int>(info.kind, FormulaKinds - 1)].word);
    line("name", info.name);
    line("group", formula.groupName);
    line("flags", WriteWords(info.flags, flags));
    line("statistics", info.status & NeedsStatistics ? "1" : "");
    line("deleted", info.IsDeleted() ? "1" : "");
    for (int i = 0; i < info.parameterCount; ++i) {
        const FormulaParameter& parameter = info.parameters[i];
        const float numbers[] = { parameter.standard, parameter.minimum, parameter.maximum, parameter.step };
        line("parameter", parameter.name + "," + WriteNumbers(numbers, 4));
    }
    line("references", WriteNumbers(info.references, info.referenceCount));
    line("axis", info.hasAxisValues ? WriteNumbers(info.axisValues, 7) : "");
    AppendText(file, "formula", formula.text);
    AppendText(file, "form", info.formText);
    AppendText(file, "usage", info.usageNote);
    return file + "\r\n";
}

} // namespace

bool IsFormulaCode(std::string_view code)
{
    for (size_t at = 0; at < code.size(); at += text::CharBytes(code, at)) {
        const char c = code[at];
        const bool isLetter = (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
        if (!isLetter && text::CharBytes(code, at) == 1)
            return false;
    }
    return !code.empty();
}

std::string NumberText(float value)
{
    char digits[64];
    return { digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr };
}

std::vector<FormulaText> ReadFormulas(std::string_view bytes, int* misnamed)
{
    const std::string file = ReadForeignText(bytes.substr(0, MaximumFormulaFile)); // other editors write UTF-8
    std::vector<FormulaText> formulas;
    std::string* longText = nullptr;
    for (std::string_view line : text::Split(file, '\n')) {
        line = text::TrimRight(line, "\r");
        const size_t indent = line.starts_with(margin) ? margin.size() : line.starts_with('\t') ? 1 : 0; // some editors make tabs of blanks
        if (longText && indent > 0) {
            if (longText->size() + line.size() < MaximumFormulaText)
                (*longText += line.substr(indent)) += '\n';
            continue;
        }
        if (line.starts_with('[')) {
            formulas.emplace_back().info.code = text::Upper(line.substr(1, text::FindLast(line, ']') - 1));
            longText = nullptr;
            continue;
        }
        const size_t sign = text::Find(line, '=');
        if (formulas.empty() || sign == std::string_view::npos)
            continue;
        const std::string key = text::Lower(text::Trim(line.substr(0, sign)));
        const std::string_view value = text::Trim(line.substr(sign + 1));
        longText = TextOf(key, formulas.back());
        if (!longText)
            ReadValue(key, value, formulas.back());
        else if (!value.empty())
            (*longText += value) += '\n';
    }

    const auto isMisnamed = [](const FormulaText& formula) {
        return formula.info.code.size() > MaximumCode || !IsFormulaCode(formula.info.code);
    };
    if (misnamed) // files of other programs have sections, too, but no formulas in them
        *misnamed = static_cast<int>(std::ranges::count_if(formulas,
            [&](const FormulaText& formula) { return isMisnamed(formula) && !formula.text.empty() && !formula.info.IsDeleted(); }));
    std::erase_if(formulas, isMisnamed);
    for (FormulaText& formula : formulas) {
        for (std::string* text : { &formula.text, &formula.info.formText, &formula.info.usageNote })
            *text = text::TrimRight(*text, "\r\n");
    }
    return formulas;
}

std::string WriteFormulas(const std::vector<FormulaText>& formulas)
{
    std::string file;
    for (const FormulaText& formula : formulas)
        file += WriteFormula(formula);
    return file;
}
