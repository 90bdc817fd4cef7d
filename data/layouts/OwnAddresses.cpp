#include "data/layouts/OwnAddresses.h"

#include "data/store/settings/MainSettings.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"

#include <algorithm>

static constexpr const char* Section = "OwnAddresses";

bool IsOwnAddress(std::string_view address)
{
    return std::ranges::count(ini::Entries(UserFile(), Section), address, &ini::Entry::value) > 0;
}

void KeepOwnAddress(std::string_view address)
{
    const size_t number = ini::Entries(UserFile(), Section).size() + 1;
    if (!address.empty() && !IsOwnAddress(address))
        ini::SetText(UserFile(), Section, std::to_string(number), ini::Quoted(address));
}
