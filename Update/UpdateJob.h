#pragma once

// One run of the updater without its window: asks the service, fetches and checks the files, puts them in place.

#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "Patcher/common/PatcherApi.h"

enum class UpdateOutcome { Fetched, Installed, Current, ReadOnly, Busy, NoReply, Untrusted, BadName, NoDownload, BadSignature, NoSwap };

class CUpdateJob
{
public:
    CUpdateJob(std::string folder, PatcherApi patcher);

    // On a worker; it changes no file of the installation. The window gets WM_DOWNLOAD_PROGRESS.
    UpdateOutcome Fetch(HWND window);
    UpdateOutcome Install(); // what was fetched

    bool FinishInterrupted() { return m_swap.FinishInterrupted(); }
    const UpdateReply& GetReply() const { return m_reply; }           // complete before the first progress message
    const std::string& GetFailedName() const { return m_failedName; } // of the file that an outcome is about

private:
    UpdateOutcome FetchList(const UpdateSettings& settings);
    UpdateOutcome FetchFile(HWND window, const UpdateSettings& settings, const std::string& name, const std::string& digest = {});
    void DeleteDownloads() const;

    std::string m_folder;
    PatcherApi m_patcher;
    CFileSwap m_swap;
    UpdateReply m_reply;
    std::string m_failedName;
};
