#include "platform/base/Modules.h"

#include "platform/base/Files.h"
#include "platform/base/ModuleStrings.h"
#include "platform/base/ReplacedProgram.h"
#include "platform/base/Text.h"

#include <dlfcn.h>

#include <cstdio>
#include <algorithm>
#include <fstream>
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

// By the same names. They have a lock of their own, for a library brings them while it is being loaded.
std::mutex stringsGuard;
std::map<std::string, std::map<int, std::string>>& Strings()
{
    static auto* strings = new std::map<std::string, std::map<int, std::string>>;
    return *strings;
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

std::function<void()>& Tell()
{
    static std::function<void()> tell;
    return tell;
}

// Where the layer itself lies, and with it the libraries that came with the program.
std::string LayerFolder()
{
    Dl_info layer {};
    dladdr(&guard, &layer);
    std::error_code error;
    return files::FromNativePath(std::filesystem::weakly_canonical(layer.dli_fname, error).parent_path()) + "\\";
}

// "x.so", "libx.so" or "x.dll" in the folder that the name gives, where that is a whole path: what lies in the folder where the user has
// started the program may be anybody's. An install folder may lie apart from the program, so a folder of that name beside the program is
// tried next, then the program's own.
void* OpenLibrary(std::string_view name, const std::string& shortName)
{
    static const std::string own = LayerFolder();
    const std::string given(name.substr(0, name.size() - FileName(name).size()));
    const std::string_view givenName = FileName(std::string_view(given).substr(0, given.size() - 1));
    const std::string namesake = files::IsSafeName(givenName) ? own + std::string(givenName) + "\\" : std::string();
    const bool isWhole = files::NativePath(given).is_absolute();
    for (const std::string& folder : { isWhole ? given : std::string(), namesake, own }) {
        for (const std::string& file : { folder + shortName + ".so", folder + "lib" + shortName + ".so", folder + shortName + ".dll" }) {
            if (folder.empty() || !files::Exists(file))
                continue;
            if (IsReplaced()) {
                if (Tell())
                    Tell()();
                return nullptr;
            }
            // Its code stays in memory for good: window classes, templates and icons that it registered point into it.
            if (void* library = dlopen(files::NativePath(file).c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE))
                return library;
            std::fprintf(stderr, "%s\n", dlerror());
        }
    }
    return nullptr;
}

// One more use of a module that is built in or loaded; null for any other.
Module* UseAgain(const std::string& shortName)
{
    const auto found = All().find(shortName);
    if (found == All().end() || (!found->second.library && found->second.entries.empty()))
        return nullptr;
    ++found->second.uses;
    return &found->second;
}

Module* Known(HMODULE handle)
{
    for (auto& [name, module] : All())
        if (&module == handle)
            return &module;
    return nullptr;
}

} // namespace

bool IsReplaced(const std::string& folder)
{
    constexpr size_t executable = 3; // of the access rights behind the addresses
    std::ifstream mapped("/proc/self/maps");
    for (std::string line; std::getline(mapped, line);) {
        const size_t rights = line.find(' '), path = line.find('/');
        if (path != std::string::npos && line[rights + executable] == 'x' && line.ends_with(" (deleted)")
            && std::string_view(line).substr(path).starts_with(folder))
            return true;
    }
    return false;
}

bool IsReplaced() { return IsReplaced(files::NativePath(LayerFolder()).string()); }

void TellOfRefusal(std::function<void()> tell) { Tell() = std::move(tell); }

CRegistration::CRegistration(std::string_view module, std::initializer_list<Entry> entries)
{
    const std::lock_guard lock(guard);
    Module& registered = All()[ShortName(module)];
    for (const Entry& entry : entries)
        registered.entries.emplace_back(entry.name, entry.function);
}

CStrings::CStrings(std::string_view module, std::initializer_list<std::pair<int, std::string_view>> strings)
{
    const std::lock_guard lock(stringsGuard);
    Strings()[ShortName(module)].insert(strings.begin(), strings.end());
}

} // namespace modules

HMODULE LoadLibrary(std::string_view name)
{
    const std::string shortName = modules::ShortName(name);
    if (!files::IsSafeName(shortName))
        return nullptr;

    std::unique_lock lock(modules::guard);
    if (const modules::Module* known = modules::UseAgain(shortName))
        return known;

    // While a library starts it may register modules and load others.
    lock.unlock();
    void* library = modules::OpenLibrary(name, shortName);
    if (!library)
        return nullptr;
    lock.lock();
    if (const modules::Module* known = modules::UseAgain(shortName))
        return known;
    modules::Module& module = modules::All()[shortName];
    module.library = library;
    module.uses = 1;
    return &module;
}

// The loader holds a lock of its own while a library registers its modules, so it is never called under the guard.
FARPROC GetProcAddress(HMODULE handle, std::string_view entry)
{
    std::unique_lock lock(modules::guard);
    const modules::Module* module = modules::Known(handle);
    if (!module)
        return nullptr;
    if (void* library = module->library) {
        lock.unlock();
        return reinterpret_cast<FARPROC>(dlsym(library, std::string(entry).c_str()));
    }
    for (const auto& [name, function] : module->entries)
        if (name == entry)
            return function;
    return nullptr;
}

bool FreeLibrary(HMODULE handle)
{
    std::unique_lock lock(modules::guard);
    modules::Module* module = modules::Known(handle);
    if (!module || module->uses == 0)
        return false;
    void* unused = --module->uses == 0 ? std::exchange(module->library, nullptr) : nullptr;
    lock.unlock();
    if (unused)
        dlclose(unused);
    return true;
}

HMODULE GetModuleHandle(std::string_view name)
{
    const std::string shortName = modules::ShortName(name);
    const std::scoped_lock lock(modules::guard, modules::stringsGuard);
    const bool isThere = !shortName.empty() && (modules::All().contains(shortName) || modules::Strings().contains(shortName));
    return isThere ? &modules::All()[shortName] : nullptr;
}

std::string LoadString(HMODULE handle, int id)
{
    const std::scoped_lock lock(modules::guard, modules::stringsGuard);
    const auto module = std::ranges::find(modules::All(), handle, [](const auto& named) -> HMODULE { return &named.second; });
    if (handle && module == modules::All().end())
        return {};
    const auto strings = modules::Strings().find(handle ? module->first : std::string());
    return strings != modules::Strings().end() && strings->second.contains(id) ? strings->second.at(id) : std::string();
}
