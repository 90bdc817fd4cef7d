#pragma once

#include <string>
#include <string_view>

std::string EscapeXml(std::string_view text); // for an attribute's value or an element's text
