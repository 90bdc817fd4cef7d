#pragma once

// Enciphered settings files: a mark, the length and digest of the text, then the text under a pass phrase.

#include <optional>
#include <string>
#include <string_view>

std::string PackQzvIni(std::string_view text, std::string_view passPhrase);

// The text of a packed file; a plain one is its own text. Nothing when it is damaged or the pass phrase is another one.
std::optional<std::string> UnpackQzvIni(std::string_view bytes, std::string_view passPhrase);
