#include "modules/utilkit/Passwords.h"

#include <sodium.h>

std::string HashPassword(std::string_view password)
{
    char hash[crypto_pwhash_STRBYTES] = {};
    if (sodium_init() < 0
        || crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE)
            != 0)
        return {};
    return hash;
}

bool IsPassword(std::string_view password, const std::string& hash)
{
    return !hash.empty() && sodium_init() >= 0 && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}
