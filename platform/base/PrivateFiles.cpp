#include "platform/base/PrivateFiles.h"

#include "platform/base/Files.h"

namespace files
{

bool KeepFromOthers(std::string_view path)
{
    using std::filesystem::perms;
    if (!Exists(path) && !Replace(path, ""))
        return false;
    std::error_code error;
    std::filesystem::permissions(NativePath(path), perms::group_all | perms::others_all, std::filesystem::perm_options::remove, error);
    return !error;
}

} // namespace files
