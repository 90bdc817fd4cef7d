#pragma once

// The addresses of pages that the user has typed, which lie in his settings, or that the installation's layouts bring. Any other layout
// may come from anybody, and only a page that the user or the installation has chosen learns who he is.

#include <string_view>

bool IsOwnAddress(std::string_view address);
void KeepOwnAddress(std::string_view address);
