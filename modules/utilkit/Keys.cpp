#include "modules/utilkit/Keys.h"

#include "platform/base/Ini.h"

#include <mutex>

namespace
{

std::mutex guard;

std::string& KeyFile()
{
    static std::string file;
    return file;
}

} // namespace

void SetKeyFile(std::string_view path)
{
    const std::lock_guard lock(guard);
    KeyFile() = path;
}

std::string GetCipherKey(std::string_view name, std::string_view fixedValue)
{
    const std::lock_guard lock(guard);
    const std::string set = KeyFile().empty() ? std::string() : ini::GetText(KeyFile(), "Keys", name);
    return set.empty() ? std::string(fixedValue) : set;
}
