#pragma once

#include <filesystem>
#include <string_view>

namespace files
{

// Whatever lies in this folder, or is written there, is from now on found in the other one. Before any thread starts.
void Divert(std::string_view folder, const std::filesystem::path& elsewhere);
void EndDiversions();

} // namespace files
