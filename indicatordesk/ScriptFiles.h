#pragma once

// A user indicator's script file: the formula as it was typed, in comment lines, then the Python function made of it.
// A formula names other indicators by references such as {现价_1}; each distinct one is a parameter of the function.

#include "modules/api/IndicatorDesk.h"
#include "modules/qzvctrl/IndicatorScript.h"

#include <optional>
#include <string_view>

// ---- References

std::string MakeReferenceToken(std::string_view name, std::string_view formula); // with the smallest number that is free
std::string_view FindBadReference(std::string_view formula);                     // the first braces that name no indicator; empty: none
std::vector<std::string> CollectReferenceNames(std::string_view formula);        // each once
std::string RenameReferences(std::string_view formula, std::string_view oldName, std::string_view newName);
int NumberReferences(std::string& formula, std::vector<std::string>& mapping); // they become param1, param2…; appends

// ---- Files

std::string ScriptPath(IndicatorContainer& container, std::string_view scriptName);
std::string BuildScriptText(std::string formula, std::string_view scriptName);

std::optional<std::string> LoadPseudocode(std::string_view path); // nothing: the file can't be read; empty: it holds no formula

int CleanScriptFolder(IndicatorContainer& container, const std::string& folder); // deletes the scripts of no indicator
