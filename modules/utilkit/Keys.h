#pragma once

// The keys and pass phrases under which the program's files are enciphered. Each has a fixed value; an installation
// that uses others lists them in a settings file: [Keys] Name=value.

#include <string>
#include <string_view>

void SetKeyFile(std::string_view path); // before the first key is asked for; none at the start
std::string GetCipherKey(std::string_view name, std::string_view fixedValue);

// Of the files in which the trade client keeps the account and its rights.
inline std::string GetAccountCacheKey() { return GetCipherKey("AccountCache", "vrn_pqlw482gadget"); }

// Of the account and password that the terminal hands to the trade client.
inline std::string GetTradeLoginKey() { return GetCipherKey("TradeLogin", "pwb_rkmo_fnhv_%&!"); }

// Of the capital changes, as a host sends them and as they lie in gbbq.
inline std::string GetCapitalChangesKey() { return GetCipherKey("CapitalChanges", "518846195530"); }

// Of the settings files that OpenQzvIni reads.
inline std::string GetQzvIniPassPhrase() { return GetCipherKey("QzvIni", "marigol@wisp"); }
