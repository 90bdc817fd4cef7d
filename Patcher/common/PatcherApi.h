#pragma once

// What the update library exports. Its functions wait for the service: call them from a worker.

#include "platform/base/Types.h"

#include <cstdint>
#include <string>

constexpr char PatcherFile[] = "Patcher.dll";
constexpr std::uint32_t WM_DOWNLOAD_PROGRESS = 10002; // posted for each block; lParam: its bytes

extern "C" {

// True also when the service can't tell: one that is down must keep nobody from working.
bool IsCurVesion(std::string server, std::string path);

// The answer with its lines run together; empty unless it came with status 200.
std::string getVersionInfo(std::string server, std::string path);

// Into the folder of the running program. False leaves a file of that name as it was.
bool DownloadFile(HWND window, std::string url, std::string fileName);
}

// An entry is null where the library is missing or lacks it.
struct PatcherApi
{
    decltype(&IsCurVesion) isCurrentVersion = nullptr;
    decltype(&::getVersionInfo) getVersionInfo = nullptr;
    decltype(&DownloadFile) downloadFile = nullptr;
};

PatcherApi LoadPatcher();
