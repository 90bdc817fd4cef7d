#include "services/UpdateService.h"

#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "Patcher/common/Signature.h"
#include "platform/base/Base.h"

namespace
{

// With "/" behind their folders, in the order of the alphabet. Links are left out.
std::vector<std::string> ListFiles(const std::string& folder)
{
    namespace fs = std::filesystem;
    const fs::path root = files::NativePath(folder);
    std::vector<std::string> names;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end; entry.increment(error)) {
        std::string name = text::FromUtf8(entry->path().lexically_relative(root).native());
        if (fs::is_regular_file(entry->symlink_status(error)) && name != VersionListFile && !name.ends_with(SignatureEnding))
            names.push_back(std::move(name));
    }
    std::ranges::sort(names);
    return names;
}

bool IsVersionName(const std::string& version)
{
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '.' || letter == '-' || letter == '_'; };
    const bool hasNumber = IsNewerVersion(version, ""); // no updater finds any other newer than its own
    return hasNumber && version.size() <= LongestSetting && !SaysCurrent(version) && std::ranges::all_of(version, isPlain);
}

} // namespace

std::string SignVersion(const std::string& folder, const std::string& version, std::string_view privateKey)
{
    if (!IsVersionName(version))
        return "a version is made of letters, digits and \"._-\", has a number in it, and doesn't begin with 0";
    const auto sign = [&](const std::string& name) {
        const std::string signature = SignFile({ version, name, folder + name }, privateKey);
        return !signature.empty() && files::Replace(folder + name + SignatureEnding, signature + "\n");
    };
    UpdateReply list { .version = version, .names = ListFiles(folder) };
    if (list.names.empty())
        return "there is no file in the folder";
    for (const std::string& name : list.names) {
        if (!IsInstallableName(folder, name) || name.find('*') != name.npos)
            return "no updater takes the name " + name;
        if (!sign(name))
            return "can't sign " + name + " with this key";
        list.totalBytes += static_cast<std::int64_t>(files::GetSize(folder + name));
        list.digests.push_back(GetFileDigest(folder + name));
    }
    return files::Replace(folder + VersionListFile, FormatVersionList(list)) && sign(VersionListFile) ? "" : "can't write into the folder";
}

CUpdateService::CUpdateService(CServiceHost& host, std::string folder, Signatures signatures)
    : m_folder(std::move(folder)), m_signatures(signatures)
{
    host.Serve(CheckPath, std::bind_front(&CUpdateService::Check, this));
    host.ServeBelow(DownloadPath, std::bind_front(&CUpdateService::Download, this));
}

ServiceReply CUpdateService::Check(const ServiceRequest& request) const
{
    const std::optional<UpdateReply> list = ParseVersionList(files::Read(m_folder + VersionListFile).value_or(""));
    if (!list || !IsNewerVersion(list->version, request.Get(VersionParameter)))
        return { CurrentVersionReply };
    return { FormatUpdateReply(*list) };
}

ServiceReply CUpdateService::Download(const ServiceRequest& request) const
{
    const std::string name = request.path.substr(std::string_view(DownloadPath).size());
    const std::string path = m_folder + name;
    const bool isSignature = name.ends_with(SignatureEnding);
    const bool isOffered = IsInstallableName(m_folder, name) && files::Exists(path) && !files::IsFolder(path);
    if (!isOffered || (isSignature && m_signatures == Signatures::Missing))
        return { .status = ServiceReply::NotFound };
    if (isSignature && m_signatures == Signatures::Wrong)
        return { SignFile({ "", name, path }, MakeSigningKeys().privateKey) };
    return { .type = "application/octet-stream", .file = path };
}
