#pragma once

// Whether the local history is complete enough for a computation, and which commands can be offered.

#include <string_view>

// Makes sure that an instrument's day bars reach a date, by fetching the whole file if need be. False when there is no way.
bool EnsureDayFileCurrent(int market, std::string_view code, int neededDate);

// False when the user would rather complete it first. Who is only told goes on in any case.
enum class LocalHistory { Days, ExtendedDays, Minutes };
enum class WhenIncomplete { Ask, Tell };
bool CheckMin5DataComplete(LocalHistory needed = LocalHistory::Days, WhenIncomplete reaction = WhenIncomplete::Ask);

bool IsLocalCmdUnavailable(int command);
bool HasServiceZoneMenu();
