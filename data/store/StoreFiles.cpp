#include "data/store/StoreFiles.h"

#include "data/store/GlobalState.h"
#include "data/store/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/TradingTime.h"
#include "modules/utilkit/UtilKit.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <filesystem>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

std::string GetModuleDir()
{
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return files::FromNativePath(program.parent_path()) + "\\";
}

std::string GetFileMD5(std::string_view path)
{
    const auto bytes = files::Read(path);
    return bytes && !bytes->empty() ? MD5_Text(*bytes) : std::string();
}

bool IsFileRecent(std::string_view path, int minutes)
{
    const auto entry = files::GetEntry(path);
    return entry && (clocks::Now() - entry->modified) / 60 < minutes;
}

void ClearReadOnlyAttr(std::string_view path)
{
    const auto entry = files::GetEntry(path);
    if (entry && entry->isReadOnly)
        files::SetReadOnly(path, false);
}

void CopyDirTree(std::string_view source, std::string_view target, bool recurse)
{
    for (const files::Entry& entry : files::Find(std::string(source) + "*.*"))
    {
        const std::string from = std::string(source) + entry.name, to = std::string(target) + entry.name;
        if (entry.name.starts_with('.'))
            continue;
        if (!entry.isFolder)
        {
            if (files::Copy(from, to))
                ClearReadOnlyAttr(to);
        }
        else if (recurse)
        {
            files::CreateFolder(to);
            CopyDirTree(from + "\\", to + "\\", true);
        }
    }
}

void DeleteFilesByPattern(std::string_view folder, std::string_view pattern)
{
    for (const files::Entry& entry : files::Find(std::string(folder) + std::string(pattern)))
    {
        if (!entry.isFolder)
            files::Delete(std::string(folder) + entry.name);
    }
}

void DeleteDirTree(std::string_view folder)
{
    for (const files::Entry& entry : files::Find(std::string(folder) + "\\*.*"))
    {
        const std::string path = std::string(folder) + "\\" + entry.name;
        if (!entry.name.starts_with('.'))
            entry.isFolder ? files::DeleteFolder(path) : files::Delete(path);
    }
}

void OpenHelpFile()
{
    if (g_shell.open)
        g_shell.open(g_state.helpAddress.empty() ? g_strHomePath + "qzvw.chm" : "http://" + g_state.helpAddress);
}

bool RunProgram(std::string_view path, const std::vector<std::string>& arguments)
{
    std::error_code error;
    const std::filesystem::path program = std::filesystem::absolute(files::NativePath(path), error);
    if (error || !std::filesystem::is_regular_file(program, error))
        return false;

    std::vector<std::string> texts = { program.string() };
    for (const std::string& argument : arguments)
        texts.push_back(text::ToUtf8(argument));
    std::vector<char*> pointers;
    for (std::string& each : texts)
        pointers.push_back(each.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, program.parent_path().c_str());
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t process = 0;
    const int failure = posix_spawn(&process, program.c_str(), &actions, &attributes, pointers.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    if (failure == 0)
        std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return failure == 0;
}
