#pragma once

#include <cstdint>

// To an embedded browser that has the focus. Not 0: what is typed belongs to its page, not to the keyboard wizard.
constexpr std::uint32_t WM_BROWSER_TAKES_TEXT = 7440;
