#include "Update/UpdateJob.h"

#include "Patcher/common/Signature.h"
#include "platform/base/Base.h"
#include "platform/web/WebRequest.h"

#include <thread>

namespace
{

constexpr std::chrono::milliseconds PauseBeforeDownload(200);

std::string GetDownloadRequest(const std::string& name) { return DownloadPath + text::Replace(UrlEncode(name), "%2F", "/"); }

} // namespace

CUpdateJob::CUpdateJob(std::string folder, PatcherApi patcher) : m_folder(std::move(folder)), m_patcher(patcher), m_swap(m_folder) {}

UpdateOutcome CUpdateJob::Fetch(HWND window)
{
    if (!m_swap.HasFolder())
        return UpdateOutcome::Busy;
    const UpdateSettings settings = ReadUpdateSettings(m_folder);
    const std::string answer = m_patcher.getVersionInfo(settings.server, GetCheckRequest(settings.version));
    if (SaysCurrent(answer))
        return UpdateOutcome::Current;
    const std::optional<UpdateReply> reply = ParseUpdateReply(answer);
    if (!reply)
        return UpdateOutcome::NoReply;
    if (!IsNewerVersion(reply->version, settings.version))
        return UpdateOutcome::Current; // an older one would bring its faults back
    if (settings.publicKey.empty() && !IsSecureService(settings.server))
        return UpdateOutcome::Untrusted;
    if (!MayWriteInFolder(m_folder))
        return UpdateOutcome::ReadOnly;
    if (m_swap.IsInterrupted())
        return UpdateOutcome::NoSwap; // the old plan would take the new downloads for its own, unchecked

    m_reply = *reply;
    if (const UpdateOutcome outcome = FetchList(settings); outcome != UpdateOutcome::Fetched)
        return outcome;
    if (!std::ranges::all_of(m_reply.names, [this](const std::string& name) { return IsInstallableName(m_folder, name); }))
        return UpdateOutcome::BadName;

    for (size_t i = 0; i < m_reply.names.size(); ++i) {
        const std::string digest = m_reply.digests.empty() ? "" : m_reply.digests[i];
        if (const UpdateOutcome outcome = FetchFile(window, settings, m_reply.names[i], digest); outcome != UpdateOutcome::Fetched) {
            m_failedName = m_reply.names[i];
            m_reply.names.resize(i + 1); // the others weren't fetched
            DeleteDownloads();
            return outcome;
        }
    }
    return UpdateOutcome::Fetched;
}

// Whoever answers in the service's place can leave out files. With a key, its maker's list says what the version consists of.
UpdateOutcome CUpdateJob::FetchList(const UpdateSettings& settings)
{
    if (settings.publicKey.empty())
        return UpdateOutcome::Fetched;
    constexpr HWND nobody = 0; // the progress is that of the files
    const UpdateOutcome outcome = FetchFile(nobody, settings, VersionListFile);
    if (outcome != UpdateOutcome::Fetched)
        return outcome;
    const std::string path = m_folder + VersionListFile + DownloadEnding;
    const std::optional<UpdateReply> list = ParseVersionList(files::Read(path).value_or(""));
    files::Delete(path);
    if (!list || list->version != m_reply.version)
        return UpdateOutcome::BadSignature;
    m_reply = *list;
    return UpdateOutcome::Fetched;
}

// A version that was signed twice under one name has two lists. The digest keeps their files from mixing.
UpdateOutcome CUpdateJob::FetchFile(HWND window, const UpdateSettings& settings, const std::string& name, const std::string& digest)
{
    const std::string request = GetDownloadRequest(name);
    const std::string download = name + DownloadEnding;
    const std::string path = m_folder + download;
    if (const size_t slash = name.rfind('/'); slash != std::string::npos)
        files::CreateFolder(m_folder + name.substr(0, slash));
    files::Delete(path); // one from an earlier run may be read-only
    std::this_thread::sleep_for(PauseBeforeDownload);
    if (!m_patcher.downloadFile(window, GetServiceAddress(settings.server) + request, download))
        return UpdateOutcome::NoDownload;
    if (settings.publicKey.empty())
        return UpdateOutcome::Fetched;

    const std::string signature = m_patcher.getVersionInfo(settings.server, request + SignatureEnding);
    if (IsSignedFile({ m_reply.version, name, path }, signature, settings.publicKey) && (digest.empty() || GetFileDigest(path) == digest))
        return UpdateOutcome::Fetched;
    files::Delete(path);
    return UpdateOutcome::BadSignature;
}

UpdateOutcome CUpdateJob::Install()
{
    if (m_swap.Install(m_reply))
        return UpdateOutcome::Installed;
    if (!m_swap.IsInterrupted()) // else the next start goes on with them
        DeleteDownloads();
    return UpdateOutcome::NoSwap;
}

void CUpdateJob::DeleteDownloads() const
{
    for (const std::string& name : m_reply.names)
        files::Delete(m_folder + name + DownloadEnding);
}
