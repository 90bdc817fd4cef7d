#pragma once

// Whether the local history is complete enough for a computation, and which commands can be offered.

#include "data/store/history/BarFiles.h"

// Makes sure that an instrument's day bars reach a date, by fetching the whole file if need be. False when there is no way.
bool EnsureDayFileCurrent(int market, std::string_view code, int neededDate);

// False when the user would rather complete it first. Who is only told goes on in any case.
enum class WhenIncomplete { Ask, Tell };
bool CheckMin5DataComplete(LocalHistory needed = LocalHistory::Days, WhenIncomplete reaction = WhenIncomplete::Ask);

// Whether figures of days up to this one are computed without days that are missing here, whatever the user has answered.
bool LacksDaysUpTo(int date);

// True when that would open a window and nobody is there to close it. No login and no trade strategy runs behind one, so a terminal
// that is left on would stay without the next day. For checks that the user has not asked for.
bool MustCheckWaitForUser();

bool IsLocalCmdUnavailable(int command);
bool HasServiceZoneMenu();
