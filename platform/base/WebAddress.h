#pragma once

#include <string>
#include <string_view>

// A text's GBK bytes in percent codes, so that none of its characters ends the value. UrlEncode in platform/web codes UTF-8.
std::string EncodeQueryValue(std::string_view value);

// The site that an address leads to, with its port where it names one: "www.a.cn", "10.0.0.8:81". Empty for what is no address of the
// web, and wherever a browser may go elsewhere than a reader thinks: with a user's name, backslashes, percent codes, characters that it
// drops or turns into others. Nobody trusts such an address.
std::string GetSite(std::string_view address);
