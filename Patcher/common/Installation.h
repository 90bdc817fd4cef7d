#pragma once

// The install folder as launcher and updater see it. Folders end with a backslash.

#include <string>
#include <string_view>

constexpr char LauncherFile[] = "LoginPad";
constexpr char UpdaterFile[] = "update.exe";
constexpr char MainProgramFile[] = "data.qzv";
constexpr char UpdateSettingsFile[] = "UpDate.ini";

// The updater's word to the launcher after a run that changed nothing. Without it the two would start each other for ever.
constexpr char SkipCheckArgument[] = "nocheck";

constexpr size_t LongestSetting = 259;

std::string GetProgramFolder();
bool MayWriteInFolder(const std::string& folder);

struct UpdateSettings
{
    std::string version;
    std::string server;       // a host, with or without scheme and port
    std::string startCommand; // what the updater starts when it ends
    std::string publicKey;    // of whoever signs the versions
};

UpdateSettings ReadUpdateSettings(const std::string& folder, std::string_view file = UpdateSettingsFile);
bool WriteUpdateSettings(const std::string& folder, std::string_view version, const UpdateSettings& known); // with the service known
