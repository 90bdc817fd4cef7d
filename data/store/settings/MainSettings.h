#pragma once

// The settings files that several rooms read.

#include <string>
#include <string_view>

std::string EditionFile();      // Revazez.dll: what this edition has, and its hosts
std::string UserFile();         // user.ini: what the user set; most of it is read through SettingsTable.h
std::string UserCommonFile();   // usercomm.ini: his accounts and his way to the hosts
std::string SystemCommonFile(); // syscomm.ini: what the login connects by itself

std::string GetEditionText(std::string_view section, std::string_view key, std::string_view missing = {});
int GetEditionNumber(std::string_view section, std::string_view key, int missing = 0);
