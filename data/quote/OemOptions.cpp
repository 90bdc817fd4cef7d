#include "data/quote/OemOptions.h"

#include "data/quote/SettingsSource.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr char section[] = "EMBUI";
constexpr size_t nameBuffer = 19, addressBuffer = 299;
constexpr int shortestPassword = 6;

int ReadCount(const CSettingsSource& from, const char* key, int room) { return std::min(from.Number(section, key), room); }

std::vector<OemUiOptions::Link> ReadLinks(const CSettingsSource& from, int count, const std::string& prefix)
{
    std::vector<OemUiOptions::Link> links;
    for (int i = 1; i <= count; ++i)
        links.push_back({ from.Text(section, prefix + text::Format("Name%02d", i), nameBuffer),
            from.Text(section, prefix + text::Format("URL%02d", i), addressBuffer) });
    return links;
}

int ReadPasswordLength(const CSettingsSource& from, const char* key)
{
    const int length = from.Number(section, key, OemUiOptions::LongestPassword);
    return length < shortestPassword || length > OemUiOptions::LongestPassword ? OemUiOptions::LongestPassword : length;
}

} // namespace

void LoadOemUiOptions(OemUiOptions& options, bool hasQjModule)
{
    const CSettingsSource from(g_strHomePath + "uioptions.dll", GetQzvIniPassPhrase());
    if (!from.IsOpen())
        return;
#define OEM_READ(name) options.name = from.Number(section, #name);
    OEM_NUMBERS(OEM_READ)
#undef OEM_READ
#define OEM_READ(name, size, missing) options.name = from.Text(section, #name, size + 1, missing);
    OEM_TEXTS(OEM_READ)
#undef OEM_READ
    options.WritePreNameInLogo = from.Number(section, "WritePreNameInLogo", 1);
    options.UrgentUseQSIcon = from.Number(section, "UrgentUseQSIcon", 1);
    options.LogoMaxPassordLen = ReadPasswordLength(from, "LogoMaxPassordLen");
    options.LogoMaxAuthPassLen = ReadPasswordLength(from, "LogoMaxAuthPassLen");

    constexpr int barRoom = 8, pageRoom = 20, metaRoom = 10;
    options.VBarURLNum = ReadCount(from, "VBarURLNum", barRoom);
    options.VBarLinks = ReadLinks(from, options.VBarURLNum, "VBarAdd");
    options.VornBarURLNum = ReadCount(from, "VornBarURLNum", barRoom);
    options.VornBarLinks = ReadLinks(from, options.VornBarURLNum, "VornBarAdd");
    options.OtherHomePageNum = ReadCount(from, "OtherHomePageNum", pageRoom);
    options.OtherHomePages = ReadLinks(from, options.OtherHomePageNum, "OtherHomePage");
    options.GPMetaNum = ReadCount(from, "GPMetaNum", metaRoom);
    options.GPMetaKinds.clear();
    for (int i = 1; i <= options.GPMetaNum; ++i)
        options.GPMetaKinds.push_back(
            { from.Text(section, text::Format("GPMetaName%02d", i), nameBuffer), from.Number(section, text::Format("GPMetaType%02d", i)) });

    if (!hasQjModule)
        return;
    options.QJBrokerVersion = from.Number(section, "QJBrokerVersion");
    options.QJSysName = from.Text(section, "QJSysName", 18, "QuelmarQJ");
}
