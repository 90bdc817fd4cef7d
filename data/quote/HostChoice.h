#pragma once

// Which further hosts a login may try, and whether pages make room for the information beside them.

bool HasVipHostsToTry(int loginKind); // of the account: 0 is an ordinary one
bool HasLevel2HostsToTry();
bool IsInfoScreenMode();
