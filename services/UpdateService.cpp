#include "services/UpdateService.h"

#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "Patcher/common/Signature.h"
#include "platform/base/Base.h"

namespace
{

constexpr char VersionFileName[] = ".version";

// With "/" behind their folders, in the order of the alphabet. Links are left out.
std::vector<std::string> ListFiles(const std::string& folder)
{
    namespace fs = std::filesystem;
    const fs::path root = files::NativePath(folder);
    std::vector<std::string> names;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end; entry.increment(error)) {
        std::string name = text::FromUtf8(entry->path().lexically_relative(root).native());
        if (fs::is_regular_file(entry->symlink_status(error)) && name != VersionFileName && !name.ends_with(SignatureEnding))
            names.push_back(std::move(name));
    }
    std::ranges::sort(names);
    return names;
}

bool IsVersionName(const std::string& version)
{
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '.' || letter == '-' || letter == '_'; };
    return !version.empty() && version.size() <= LongestSetting && !SaysCurrent(version) && std::ranges::all_of(version, isPlain);
}

} // namespace

std::string SignVersion(const std::string& folder, const std::string& version, std::string_view privateKey)
{
    if (!IsVersionName(version))
        return "a version is made of letters, digits and \"._-\", and doesn't begin with 0";
    for (const std::string& name : ListFiles(folder)) {
        if (!IsInstallableName(folder, name) || name.find('*') != name.npos)
            return "no updater takes the name " + name;
        const std::string signature = SignFile({ version, name, folder + name }, privateKey);
        if (signature.empty() || !files::Replace(folder + name + SignatureEnding, signature + "\n"))
            return "can't sign " + name + " with this key";
    }
    return files::Replace(folder + VersionFileName, version) ? "" : "can't write into the folder";
}

CUpdateService::CUpdateService(CServiceHost& host, std::string folder, Signatures signatures)
    : m_folder(std::move(folder)), m_signatures(signatures)
{
    host.Serve(CheckPath, std::bind_front(&CUpdateService::Check, this));
    host.ServeBelow(DownloadPath, std::bind_front(&CUpdateService::Download, this));
}

ServiceReply CUpdateService::Check(const ServiceRequest& request) const
{
    UpdateReply reply { .version = std::string(text::Trim(files::Read(m_folder + VersionFileName).value_or(""))) };
    if (reply.version.empty() || reply.version == request.Get(VersionParameter))
        return { CurrentVersionReply };
    reply.names = ListFiles(m_folder);
    for (const std::string& name : reply.names)
        reply.totalBytes += static_cast<std::int64_t>(files::GetSize(m_folder + name));
    return { FormatUpdateReply(reply) };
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
