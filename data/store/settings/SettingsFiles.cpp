/*
 * Runs the reading of all settings at the start and their writing later on. Reading first checks
 * the plain text files, then loads user.ini, then calls the reader of each registered file.
 * Writing calls the registered writers first and combines their results into one answer. Damage
 * found on the way is collected elsewhere and fetched as a text for the user.
 */
#include "data/store/settings/SettingsFiles.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/IniOverlay.h"
#include "platform/base/Steps.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

namespace
{

// Their owners read them line by line whenever they need them, and would take other bytes for a file without entries.
void CheckTextFiles()
{
    const struct
    {
        std::string folder;
        const char* pattern;
    } places[] = {
        { g_strUserPath, "*.ini" }, { g_strUserPath, "mark.dat" }, { g_strUserPath, "shortcut.dat" }, { g_strUserPath + "pad\\", "*.sp" },
        { g_strTemplatePath + "adv_user\\", "*.ini" },
    };
    // The text that comes back is dropped: the call is made for its check, before the owner of the
    // file reads it.
    for (const auto& [folder, pattern] : places) {
        for (const files::Entry& entry : files::Find(folder + pattern))
            userfiles::ReadText(folder + entry.name);
    }
    if (const std::string hosts = ini::OverlayOf(EditionFile()); !hosts.empty())
        userfiles::ReadText(hosts);
    const std::string blocks = g_strUserPath + "blocknew\\";
    for (const files::Entry& entry : files::Find(blocks + "*.blk"))
        userfiles::Read(blocks + entry.name, userfiles::IsText); // their last line has no end
}

} // namespace

void ReadSettingsFiles()
{
    userfiles::Forget();
    CheckTextFiles();
    ReadUserSettings();
    for (const SettingsFile* file : SettingsFile::All())
        file->read();
}

// user.ini comes last: the others may leave values for it.
bool WriteSettingsFiles()
{
    files::CSteps steps;
    steps.Take(userfiles::WriteOwed());
    // A file without a writer counts as done. Each writer is called even when an earlier one
    // failed, so one refused file does not hold back the others.
    for (const SettingsFile* file : SettingsFile::All())
        steps.Take(!file->write || file->write());
    steps.Take(WriteUserSettings());
    return steps.AreDone();
}

std::string TakeDamageReport()
{
    constexpr size_t mostListed = 10;
    const std::vector<std::string> damaged = userfiles::TakeDamaged();
    if (damaged.empty())
        return {};
    std::string report = "设置文件已损坏,改用缺省设置。原文件保留为:";
    // With 12 damaged files, ten paths are listed and a line of dots stands for the other two.
    for (size_t i = 0; i < std::min(damaged.size(), mostListed); ++i)
        report += "\n" + ShowPath(damaged[i]);
    return damaged.size() > mostListed ? report + "\n..." : report;
}
