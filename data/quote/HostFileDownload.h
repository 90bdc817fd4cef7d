#pragma once

// One file from a quote host into a local one. The local file changes only when all of it arrived and, where the host told
// a digest, matches; else the old one stays.
//
//     RequestInfo, its reply: OnInfo; while that says More: RequestChunk, its reply: OnChunk.

#include "data/quote/QuoteProtocol.h"

class CHostFileDownload
{
public:
    CHostFileDownload() = default;
    CHostFileDownload(std::string_view remoteName, std::string_view localPath, int channel = 0);

    enum class Step {
        More,    // ask for the next chunk
        Current, // the local file is the host's already
        Missing, // the host has no such file
        Stored,
        Broken, // sizes or digests don't fit, or the file can't be written
    };

    // For an archive. It takes its place only once it is unpacked, so one that lies there needs no further look.
    std::function<bool(const std::string& archive)> unpack;

    int RequestInfo();
    Step OnInfo();
    int RequestChunk();
    Step OnChunk();

    int GetPercent() const { return m_size > 0 ? static_cast<int>(static_cast<std::int64_t>(m_data.size()) * 100 / m_size) : 0; }

private:
    bool Store() const;

    std::string m_remoteName;
    std::string m_localPath;
    int m_channel = 0;
    int m_size = 0;
    std::string m_digest;
    std::string m_data;
};
