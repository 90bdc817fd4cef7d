#pragma once

// What a deployment sets for the launcher, and the account that the launcher remembers.

#include <string>

constexpr char LauncherSettingsFile[] = "LoginPad.ini";

struct LauncherSettings
{
    std::string folder; // of the installation, with a backslash at the end
    std::string title;  // of the product
    std::string baseAddress;
    std::string checkCode;
    unsigned sessionCheckMilliseconds = 0;
};

LauncherSettings ReadLauncherSettings(const std::string& folder);

struct SavedAccount
{
    std::string userName;
    std::string password;
};

SavedAccount ReadSavedAccount(const std::string& folder); // enciphers a password that it finds in plain text
void WriteSavedAccount(const std::string& folder, const SavedAccount& account);
