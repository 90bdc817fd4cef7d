#include "data/quote/HostFileDownload.h"

#include "data/store/StoreFiles.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

static constexpr int LargestFile = 256 << 20; // it is collected in memory

CHostFileDownload::CHostFileDownload(std::string_view remoteName, std::string_view localPath, int channel)
    : m_remoteName(remoteName), m_localPath(localPath), m_channel(channel)
{}

int CHostFileDownload::RequestInfo()
{
    return m_channel == 0 ? g_quoteProtocol->RequestFileInfo(m_remoteName) : g_quoteProtocol->RequestExt9304(m_remoteName);
}

CHostFileDownload::Step CHostFileDownload::OnInfo()
{
    int flag = 0;
    m_size = m_channel == 0 ? g_quoteProtocol->DecodeFileInfo(&flag, &m_digest) : g_quoteProtocol->DecodeExt9304(&flag, &m_digest);
    m_data.clear();
    if (m_size <= 0)
        return Step::Missing;
    if (m_size > LargestFile)
        return Step::Broken;
    if (files::GetSize(m_localPath) == static_cast<std::uint64_t>(m_size)
        && (m_digest.empty() || text::EqualNoCase(GetFileMD5(m_localPath), m_digest)))
        return Step::Current;
    return Step::More;
}

int CHostFileDownload::RequestChunk()
{
    const auto offset = static_cast<std::uint32_t>(m_data.size());
    return m_channel == 0 ? g_quoteProtocol->RequestFileChunk(m_remoteName, offset) : g_quoteProtocol->RequestExt9305(m_remoteName, offset);
}

CHostFileDownload::Step CHostFileDownload::OnChunk()
{
    const auto came =
        static_cast<size_t>(m_channel == 0 ? g_quoteProtocol->DecodeFileChunk(&m_data) : g_quoteProtocol->DecodeExt9305(&m_data));
    if (m_data.size() > static_cast<size_t>(m_size))
        return Step::Broken;
    if (came == wire::FileChunk)
        return Step::More;
    const bool whole = m_data.size() == static_cast<size_t>(m_size) && (m_digest.empty() || text::EqualNoCase(MD5_Text(m_data), m_digest));
    return whole && Store() ? Step::Stored : Step::Broken;
}

bool CHostFileDownload::Store() const
{
    if (unpack) {
        const std::string arrived = m_localPath + ".new";
        const bool isUnpacked = files::Replace(arrived, m_data) && unpack(arrived);
        files::Delete(arrived);
        if (!isUnpacked)
            return false;
    }
    return files::Replace(m_localPath, m_data);
}
