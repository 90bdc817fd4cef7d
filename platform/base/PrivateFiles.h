#pragma once

#include <string_view>

namespace files
{

bool KeepFromOthers(std::string_view path); // from now on only its owner reads this file or folder; a missing file is made

} // namespace files
