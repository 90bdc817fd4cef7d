#pragma once

// Puts the downloaded files of a version in the place of the old ones: all of them, or none. The plan is written down
// before the first file moves, so that the next start of launcher or updater can finish a swap that was cut off.
// There is one swap in a folder at a time.

#include "Patcher/common/Installation.h"
#include "Patcher/common/UpdateExchange.h"

#include <filesystem>

constexpr char DownloadEnding[] = ".bak";
constexpr char SwapPlanFile[] = "UpDate.swap";

// For names from outside: relative, inside the folder, through no link, and none that the swap needs for itself.
bool IsInstallableName(const std::string& folder, std::string_view name);

class CFileSwap
{
public:
    explicit CFileSwap(std::string folder);
    ~CFileSwap();
    CFileSwap(const CFileSwap&) = delete;
    CFileSwap& operator=(const CFileSwap&) = delete;

    bool HasFolder() const { return m_hasFolder; } // false: another program is updating it

    // Every file lies ready under its name and DownloadEnding. False: the old files and their version stand.
    bool Install(const UpdateReply& update);
    bool IsInterrupted() const { return ReadPlan().has_value(); }
    bool FinishInterrupted(); // true when there was one, and the new version stands now

private:
    struct Paths
    {
        std::filesystem::path target, download, replaced;
    };
    Paths GetPaths(const std::string& name) const;

    std::optional<UpdateReply> ReadPlan() const;
    UpdateSettings ReadKnownSettings(const UpdateReply& update) const;
    bool CarryOut(const UpdateReply& update);
    static bool IsSwappedIn(const Paths& file);
    static bool SwapIn(const Paths& file);
    static bool SwapBack(const Paths& file);

    std::string m_folder;
    int m_lock;
    bool m_hasFolder;
};
