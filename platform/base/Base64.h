#pragma once

#include <string>
#include <string_view>

// Base64 of RFC 4648, with its padding and without line breaks.
std::string EncodeBase64(std::string_view bytes);
