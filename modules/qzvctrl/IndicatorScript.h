#pragma once

// The user's indicators: a formula names others by references in braces, and becomes a Python file with a name of its own.

#include <span>
#include <string>
#include <string_view>
#include <vector>

std::vector<std::string_view> FindReferenceTokens(std::string_view formula); // with their braces, each as often as it stands there

// The script keeps the formula as it was typed, in comment lines above the function made of it.
std::string BuildPseudocode(std::string_view formula);
std::string BuildFunctionText(std::string_view name, std::span<const int> parameterNumbers, std::string_view body);
std::string FindPseudocode(std::string_view script);      // without its end marker; empty where there is none
std::string StripPseudocode(std::string_view pseudocode); // the formula

std::string NewScriptName(); // "fun" and 32 hexadecimal digits
bool IsScriptName(std::string_view name);

void DeleteScriptFiles(const std::string& path); // with its compiled companion; nothing for an empty path
