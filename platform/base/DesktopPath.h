#pragma once

// Paths as the user sees them, written as his desktop writes them. What he types may have either separator.

#include "platform/base/Files.h"
#include "platform/base/Text.h"

inline std::string ShowPath(std::string_view path) { return text::FromUtf8(files::NativePath(path).native()); }
inline std::string TakePath(std::string_view shown) { return text::Replace(text::Trim(shown), "/", "\\"); }
