#pragma once

#include <string>

namespace files
{

// Like UserDataFolder, but for what the program trusts because it has written it: no pack that is unpacked there reaches these.
std::string UserConfigFolder();
std::string UserCacheFolder();

} // namespace files
