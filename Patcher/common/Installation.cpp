#include "Patcher/common/Installation.h"

#include "platform/base/Base.h"

#include <fcntl.h>
#include <unistd.h>

namespace
{

constexpr char Section[] = "Setting";
constexpr char VersionKey[] = "VerNo";
constexpr char ServerKey[] = "SvrUrl";
constexpr char PublicKeyKey[] = "PublicKey";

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

UpdateSettings ReadUpdateSettings(const std::string& folder, std::string_view file)
{
    const std::string path = folder + std::string(file);
    const auto read = [&](const char* key, const char* missing) {
        return std::string(text::Cut(ini::GetText(path, Section, key, missing), LongestSetting));
    };
    return {
        .version = read(VersionKey, "0"),
        .server = read(ServerKey, "http://127.0.0.1"),
        .startCommand = read("StartExE", "Client.exe"),
        .publicKey = read(PublicKeyKey, ""),
    };
}

bool WriteUpdateSettings(const std::string& folder, std::string_view version, const UpdateSettings& known)
{
    const std::string file = folder + UpdateSettingsFile;
    ini::CBatch batch(file);
    // A version may bring a new key. Without any, the next one would be refused.
    const bool lacksKey = !known.publicKey.empty() && ReadUpdateSettings(folder).publicKey.empty();
    return ini::SetText(file, Section, VersionKey, version) && ini::SetText(file, Section, ServerKey, known.server)
        && (!lacksKey || ini::SetText(file, Section, PublicKeyKey, known.publicKey)) && batch.Commit();
}
