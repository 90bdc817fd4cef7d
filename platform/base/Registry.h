#pragma once

// The per-user store of small values by path and name.

#include <optional>
#include <string>
#include <string_view>

namespace registry
{

std::optional<std::string> GetText(std::string_view path, std::string_view name);
bool SetText(std::string_view path, std::string_view name, std::string_view value);
bool DeleteValue(std::string_view path, std::string_view name);

} // namespace registry
