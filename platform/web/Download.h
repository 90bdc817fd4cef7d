#pragma once

// Web requests for worker threads of a program with windows: each comes back when it is done. Addresses and forwarding
// are those of WebRequest.h.

#include "platform/web/WebRequest.h"

#include <cstdint>
#include <optional>

struct DownloadLimits
{
    int connectMilliseconds = 2000;
    int connectRetries = 1;
    int milliseconds = 30000; // once connected: for the next 16 KB, or for all the rest
    std::uint64_t mostBytes = 1ull << 30;
};

constexpr size_t DownloadBlockBytes = 10240;

// Told the size of each block that was written, a whole one but for the last; false stops the download.
using DownloadProgress = std::function<bool(size_t bytes)>;

// True when an answer with status 200 came whole and is the file now. Else a file of that name stays as it was.
bool DownloadToFile(
    std::string_view address, std::string_view path, const DownloadProgress& progress = {}, const DownloadLimits& limits = {});

// The answer, whatever its status.
WebAnswer DownloadToMemory(std::string_view address, const WebLimits& limits = {}, int connectRetries = 0);

// The short answer of a service, its lines run together. Nothing unless it came whole, with status 200.
std::optional<std::string> DownloadText(std::string_view address, const WebLimits& limits = {}, int connectRetries = 0);
