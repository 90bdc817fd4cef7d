#pragma once

// The Python files that the fund window writes: one function each, named like its file. That of a user's indicator begins
// with his formula as a comment, which is the only place where the formula is kept.

#include "modules/api/ReportKit.h"
#include "modules/qzvctrl/IndicatorScript.h"

#include <memory>
#include <optional>

class CWnd;

std::vector<std::string> FindReferences(std::string_view formula); // "{A}+{ B }+{A}" gives A, B, A

std::string BuildScriptText(std::string_view formula, std::string_view name); // a parameter for each reference
std::optional<std::string> ReadFormula(std::string_view scriptText);

bool WriteScriptFile(CWnd* owner, std::string_view path, std::string_view text); // tells the user of a failure

using Calculator = std::unique_ptr<IIndexCalcParticle, decltype(&DeleteIndexCalcParticle)>;
Calculator MakeCalculator();

// Compiles the file and calls its function once for each list of parameters. Nothing, with the reason, where it could not.
using ScriptCalls = std::vector<std::vector<CalcValue>>;
std::optional<std::vector<CalcOutcome>> RunScript(
    const Calculator& calculator, std::string_view path, const ScriptCalls& calls, CalcType wanted, std::string& error);

CalcValue MakeParameter(int valueType, const std::string& value); // of a system indicator
