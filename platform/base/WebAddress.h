#pragma once

#include <string>
#include <string_view>

// A text's GBK bytes in percent codes, so that none of its characters ends the value. UrlEncode in platform/web codes UTF-8.
std::string EncodeQueryValue(std::string_view value);
