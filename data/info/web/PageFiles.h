#pragma once

// Pages that the program writes from patterns, in the colours of the scheme.

#include <string>
#include <string_view>

// The installation's folder "webs", or the user's copy of it where that can't be written; with its style sheet of the moment.
std::string PrepareWebPages();

// A folder's variables --ground, --panel, --line, --text, --dim, --accent, --title and --hover, which its pages take their colours from.
constexpr const char* SchemeStyleFile = "scheme.css";
bool WriteSchemeStyle(const std::string& folder);
