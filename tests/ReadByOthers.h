#pragma once

#include "platform/base/Files.h"

#include <filesystem>

// Whether other users of this machine may read a file or folder.
inline bool IsReadByOthers(std::string_view path)
{
    using std::filesystem::perms;
    return (std::filesystem::status(files::NativePath(path)).permissions() & (perms::group_all | perms::others_all)) != perms::none;
}
