#pragma once

// Whether the local history is complete enough for a computation, and which commands can be offered.

// False when the user would rather complete it first.
bool CheckMin5DataComplete(bool extended, bool minuteData, bool quiet);

bool IsLocalCmdUnavailable(int command);
bool HasServiceZoneMenu();
