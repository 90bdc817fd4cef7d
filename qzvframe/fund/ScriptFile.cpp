/*
 * Translates between a user's formula and the Python script that carries it, and runs such
 * scripts. BuildScriptText writes the formula twice, as pseudocode and as the body of a function,
 * and ReadFormula gets it back from the pseudocode. The values passed to RunScript must follow the
 * order in which the references stand in the formula.
 */
#include "qzvframe/fund/ScriptFile.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Wnd.h"
#include "qzvframe/common/IniProfile.h"
#include "qzvframe/common/SysIndex.h"

#include <algorithm>

std::vector<std::string> FindReferences(std::string_view formula)
{
    std::vector<std::string> keys;
    for (const std::string_view written : FindReferenceTokens(formula))
        keys.emplace_back(text::Trim(written.substr(1, written.size() - 2)));
    return keys;
}

// "{A}+{ B }+{A}" becomes param1+param2+param1, though three parameters are declared: the first
// pass replaces both {A}, and the unused param3 keeps the count equal to that of FindReferences.
std::string BuildScriptText(std::string_view formula, std::string_view name)
{
    // Only this copy is changed, as the tokens are views into the formula. The tab keeps further
    // lines inside the function.
    std::string body = text::Replace(formula, "\n", "\n\t");
    std::vector<int> numbers;
    for (const std::string_view written : FindReferenceTokens(formula)) {
        numbers.push_back(static_cast<int>(numbers.size()) + 1);
        body = text::Replace(body, written, "param" + std::to_string(numbers.back()));
    }
    return BuildPseudocode(formula) + BuildFunctionText(name, numbers, body);
}

std::optional<std::string> ReadFormula(std::string_view scriptText)
{
    const std::string pseudocode = FindPseudocode(scriptText);
    if (pseudocode.empty())
        return {};
    return text::Replace(StripPseudocode(pseudocode), "\r\n", "\n"); // as another editor may have left them
}

bool WriteScriptFile(CWnd* owner, std::string_view path, std::string_view text)
{
    if (ReplaceUserFile(path, text))
        return true;
    owner->MessageBox(files::LastErrorText(), "写入Py脚本文件错误", MB_ICONERROR);
    return false;
}

Calculator MakeCalculator() { return { CreateIndexCalcParticle(), DeleteIndexCalcParticle }; }

std::optional<std::vector<CalcOutcome>> RunScript(
    const Calculator& calculator, std::string_view path, const ScriptCalls& calls, CalcType wanted, std::string& error)
{
    if (!calculator) {
        error = "无法运行脚本";
        return {};
    }
    std::vector<CalcOutcome> outcomes;
    const bool hasRun = calculator->Compile(path, error) && calculator->RunAll(calls, wanted, outcomes, error);
    // Also done after a failure, since the same calculator goes on to serve the next script.
    calculator->Reset();
    return hasRun ? std::optional(std::move(outcomes)) : std::nullopt;
}

CalcValue MakeParameter(int valueType, const std::string& value)
{
    switch (valueType) {
    case ValueInteger: return { .type = CalcInteger, .number = text::ToDouble(value) };
    case ValueFloating: return { .type = CalcFloating, .number = text::ToDouble(value) };
    case ValueDate: return { .type = CalcDate, .number = text::ToDouble(value) };
    case ValueText: return { .type = CalcText, .text = value };
    default: return {};
    }
}
