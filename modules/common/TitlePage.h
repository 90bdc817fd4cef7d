#pragma once

// A web page that lists titles, in the colours of the program.

#include "modules/api/TitleRecord.h"

#include <span>
#include <string>
#include <string_view>

// An address of the web that is none of the terminal's own links: what came from outside may lead only there.
bool IsPlainWebAddress(std::string_view address);
std::string DateText(int date); // "2026-12-25"; nothing where the number is no date
std::string EscapeHtml(std::string_view text);
std::string MakePlainPage(std::string_view heading, std::string_view body, bool isLight);               // the body is HTML
std::string MakeTitlePage(std::string_view heading, std::span<const TitleRecord> titles, bool isLight); // GBK
