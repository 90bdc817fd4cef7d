#pragma once

// Secrets on disk, enciphered under a key that only this user can read (a file of mode 0600 in the user's data folder).

#include <optional>
#include <string>
#include <string_view>

namespace secrets
{

std::string Protect(std::string_view secret);             // printable text for a settings file; empty when no key can be made
std::optional<std::string> Reveal(std::string_view text); // nothing when the text was not made here or was changed

} // namespace secrets
