#include "platform/base/Modules.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <dlfcn.h>

#include <map>
#include <utility>
#include <mutex>
#include <string>
#include <vector>

namespace modules
{

namespace
{

struct Module
{
    std::vector<std::pair<std::string, FARPROC>> entries; // built in
    void* library = nullptr;                              // or loaded from a file
    int uses = 0;
};

std::mutex guard;

// By name without folder and ending, in lower case. Never taken apart: modules are asked until the very end.
std::map<std::string, Module>& All()
{
    static auto* all = new std::map<std::string, Module>;
    return *all;
}

std::string_view FileName(std::string_view path)
{
    const std::string_view name = path.substr(text::FindLast(path, '\\') + 1);
    return name.substr(name.rfind('/') + 1);
}

std::string ShortName(std::string_view name)
{
    std::string lower = text::Lower(FileName(name));
    for (const std::string_view ending : { ".dll", ".so" })
        if (lower.ends_with(ending))
            lower.resize(lower.size() - ending.size());
    return lower;
}

// "x.so", "libx.so" or "x.dll" in the folder that the name gives, or beside the program.
void* OpenLibrary(std::string_view name, const std::string& shortName)
{
    std::error_code error;
    const std::string own = files::FromNativePath(std::filesystem::read_symlink("/proc/self/exe", error).parent_path()) + "\\";
    const std::string given(name.substr(0, name.size() - FileName(name).size()));
    for (const std::string& folder : { given, own })
        for (const std::string& file : { folder + shortName + ".so", folder + "lib" + shortName + ".so", folder + shortName + ".dll" })
            if (!folder.empty() && files::Exists(file))
                if (void* library = dlopen(files::NativePath(file).c_str(), RTLD_NOW | RTLD_LOCAL))
                    return library;
    return nullptr;
}

Module* Known(HMODULE handle)
{
    for (auto& [name, module] : All())
        if (&module == handle)
            return &module;
    return nullptr;
}

} // namespace

CRegistration::CRegistration(std::string_view module, std::initializer_list<Entry> entries)
{
    const std::lock_guard lock(guard);
    Module& registered = All()[ShortName(module)];
    for (const Entry& entry : entries)
        registered.entries.emplace_back(entry.name, entry.function);
}

} // namespace modules

HMODULE LoadLibrary(std::string_view name)
{
    const std::string shortName = modules::ShortName(name);
    if (!files::IsSafeName(shortName))
        return nullptr;

    const std::lock_guard lock(modules::guard);
    const auto found = modules::All().find(shortName);
    if (found != modules::All().end() && (found->second.library || !found->second.entries.empty()))
    {
        ++found->second.uses;
        return &found->second;
    }
    void* library = modules::OpenLibrary(name, shortName);
    if (!library)
        return nullptr;
    modules::Module& module = modules::All()[shortName];
    module.library = library;
    module.uses = 1;
    return &module;
}

FARPROC GetProcAddress(HMODULE handle, std::string_view entry)
{
    const std::lock_guard lock(modules::guard);
    const modules::Module* module = modules::Known(handle);
    if (!module)
        return nullptr;
    if (module->library)
        return reinterpret_cast<FARPROC>(dlsym(module->library, std::string(entry).c_str()));
    for (const auto& [name, function] : module->entries)
        if (name == entry)
            return function;
    return nullptr;
}

bool FreeLibrary(HMODULE handle)
{
    const std::lock_guard lock(modules::guard);
    modules::Module* module = modules::Known(handle);
    if (!module || module->uses == 0)
        return false;
    if (--module->uses == 0 && module->library)
        dlclose(std::exchange(module->library, nullptr));
    return true;
}
