#pragma once

// The address book of servers: one table for each kind of host.

#include "modules/api/HostTable.h"
#include "platform/base/Types.h"

#include <functional>
#include <string_view>

inline HostTable HqHosts {}; // main quote hosts
inline HostTable L2Hosts {}; // advanced quotes
inline HostTable DsHosts {}; // extended markets
inline HostTable VipHosts[2] {};
inline HostTable SsDsHosts {}; // extended markets of the advanced service
inline HostTable WtHosts {};   // trade centres
