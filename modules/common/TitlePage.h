#pragma once

// A web page that lists titles, in the colours of the program.

#include "modules/api/TitleRecord.h"

#include <span>
#include <string>
#include <string_view>

std::string EscapeHtml(std::string_view text);
std::string MakeTitlePage(std::string_view heading, std::span<const TitleRecord> titles, bool isLight); // GBK
