#include "data/layouts/OwnAddresses.h"

#include "data/layouts/LayoutFile.h"
#include "data/layouts/LayoutList.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Files.h"
#include "platform/base/IniDocument.h"

#include <algorithm>

static constexpr const char* Section = "OwnAddresses";

// The file as it was installed: what lies over it may be somebody else's.
static bool IsInstalled(std::string_view address, const std::string& path)
{
    const ini::CDocument layout(files::Read(path).value_or(""));
    return std::ranges::any_of(layout.SectionNames(), [&](const std::string& step) { return layout.Value(step, UrlKey) == address; });
}

bool IsOwnAddress(std::string_view address)
{
    const std::string folder = GetLayoutFolder(ScreenLayoutRecord::System);
    return std::ranges::count(ini::Entries(UserFile(), Section), address, &ini::Entry::value) > 0
        || std::ranges::any_of(files::Find(folder + "*.sp"), [&](const auto& file) { return IsInstalled(address, folder + file.name); });
}

void KeepOwnAddress(std::string_view address)
{
    const size_t number = ini::Entries(UserFile(), Section).size() + 1;
    if (!address.empty() && !IsOwnAddress(address))
        ini::SetText(UserFile(), Section, std::to_string(number), ini::Quoted(address));
}
