/*
 * Fills g_noteUrls from neednote.dat and opens an address through the shell when it is a web
 * address; the logo is read first, as that replaces the whole struct.
 */
#include "data/bridge/NoteUrls.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/RichEdit.h"

namespace
{

constexpr size_t longest = 255;

std::string ReadNote(const char* section, const char* key, const std::string& folder = g_strUserPath + "hq_cache\\")
{
    return std::string(text::Cut(ini::GetText(folder + "neednote.dat", section, key), longest));
}

} // namespace

// A host's link would stay in the login window at all other hosts.
void ReadLogoUrl() { g_noteUrls = { .logo = ReadNote("URL", "ZDLogoPopURL", g_strHomePath) }; }

void ReadNoteUrls()
{
    g_noteUrls.advertisements[0] = ReadNote("F10", "ADSTR1");
    g_noteUrls.advertisements[1] = ReadNote("F10", "ADSTR2");
    g_noteUrls.tradingTimes = ReadNote("URL", "HKJyTimeURL");
    g_noteUrls.center = ReadNote("URL", "HKCenterURL");
    g_noteUrls.companyPage = ReadNote("URL", "CompanyWebURL");
}

bool OpenNoteUrl(const std::string& address)
{
    if (!IsWebAddress(address) || !g_shell.open)
        return false;
    // The year's last two digits, zero kept: 20070314 gives 2007 and then "07".
    g_shell.open(text::Replace(address, "#ShortYear#", text::Format("%02d", GetTodayDateInt() / 10000 % 100)));
    return true;
}

void OpenRichEditLink(const ENLINK& link)
{
    // The control also reports other mouse messages over a link; only the release of the left
    // button opens it.
    if (link.msg == WM_LBUTTONUP)
        OpenNoteUrl(link.target);
}
