#include "Patcher/common/Installation.h"

#include "platform/base/Base.h"

#include <fcntl.h>
#include <unistd.h>

namespace
{

constexpr char Section[] = "Setting";
constexpr char VersionKey[] = "VerNo";
constexpr char ServerKey[] = "SvrUrl";

} // namespace

std::string GetProgramFolder()
{
    std::error_code error;
    return files::FromNativePath(std::filesystem::read_symlink("/proc/self/exe", error).parent_path()) + "\\";
}

bool MayWriteInFolder(const std::string& folder)
{
    return faccessat(AT_FDCWD, files::NativePath(folder).c_str(), W_OK | X_OK, AT_EACCESS) == 0;
}

UpdateSettings ReadUpdateSettings(const std::string& folder)
{
    const auto read = [&](const char* key, const char* missing) {
        return std::string(text::Cut(ini::GetText(folder + UpdateSettingsFile, Section, key, missing), LongestSetting));
    };
    return {
        .version = read(VersionKey, "0"),
        .server = read(ServerKey, "http://127.0.0.1"),
        .startCommand = read("StartExE", "Client.exe"),
        .publicKey = read("PublicKey", ""),
    };
}

bool WriteUpdateSettings(const std::string& folder, std::string_view version, std::string_view server)
{
    const std::string file = folder + UpdateSettingsFile;
    ini::CBatch batch(file);
    return ini::SetText(file, Section, VersionKey, version) && ini::SetText(file, Section, ServerKey, server) && batch.Commit();
}
