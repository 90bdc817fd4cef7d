/*
 * Builds the paths of the shared settings files from the global folders and looks up edition
 * values in one of them.
 */
#include "data/store/settings/MainSettings.h"

#include "data/store/settings/GlobalState.h"
#include "platform/base/Ini.h"

// Put together at each call, so the path follows a later SetFolders.
std::string EditionFile() { return g_strHomePath + "Revazez.dll"; }
std::string UserFile() { return g_strUserPath + "user.ini"; }
std::string UserCommonFile() { return g_strUserPath + "usercomm.ini"; }
std::string SystemCommonFile() { return g_strUserPath + "syscomm.ini"; }

std::string GetEditionText(std::string_view section, std::string_view key, std::string_view missing)
{
    return ini::GetText(EditionFile(), section, key, missing);
}

int GetEditionNumber(std::string_view section, std::string_view key, int missing)
{
    return ini::GetInt(EditionFile(), section, key, missing);
}
