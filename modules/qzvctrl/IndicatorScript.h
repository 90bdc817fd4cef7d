#pragma once

// The user's indicators: a formula names others by references in braces, and becomes a Python file with a name of its own.

#include <string>
#include <string_view>
#include <vector>

std::vector<std::string_view> FindReferenceTokens(std::string_view formula); // with their braces, each as often as it stands there

std::string NewScriptName(); // "fun" and 32 hexadecimal digits
bool IsScriptName(std::string_view name);

void DeleteScriptFiles(const std::string& path); // with its compiled companion; nothing for an empty path
