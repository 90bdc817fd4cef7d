#include "platform/base/Processes.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

namespace
{

constexpr std::chrono::milliseconds LookInterval(10);

// The name of the start, for the file itself may be a link or replaced by an update. Empty once the process has ended.
std::string FileNameOf(int id)
{
    std::ifstream commandLine("/proc/" + std::to_string(id) + "/cmdline");
    std::string program;
    std::getline(commandLine, program, '\0');
    return text::FromUtf8(program.substr(program.rfind('/') + 1));
}

bool IsOwnProcess(int id, const std::filesystem::path& program)
{
    const std::string folder = "/proc/" + std::to_string(id);
    std::error_code error;
    const std::string file = std::filesystem::read_symlink(folder + "/exe", error).native();
    struct stat owner = {};
    return !error && (file == program.native() || file == program.native() + " (deleted)") && stat(folder.c_str(), &owner) == 0
        && owner.st_uid == geteuid();
}

} // namespace

bool IsProcessRunning(const ProcessEntry& process)
{
    return process.id > 0 && !process.fileName.empty() && FileNameOf(process.id) == process.fileName;
}

std::vector<ProcessEntry> ListProcesses()
{
    std::vector<ProcessEntry> processes;
    std::error_code error;
    for (std::filesystem::directory_iterator entry("/proc", error), end; !error && entry != end; entry.increment(error)) {
        const int id = text::ToInt(entry->path().filename().native());
        if (id <= 0)
            continue;
        if (std::string fileName = FileNameOf(id); !fileName.empty())
            processes.push_back({ id, std::move(fileName) });
    }
    return processes;
}

std::vector<ProcessEntry> ListOwnProcesses(std::string_view program)
{
    std::error_code error;
    const auto file = std::filesystem::weakly_canonical(files::NativePath(program), error);
    std::vector<ProcessEntry> processes = ListProcesses();
    std::erase_if(processes, [&](const ProcessEntry& process) { return !IsOwnProcess(process.id, file); });
    return processes;
}

bool TerminateProcess(const ProcessEntry& process, std::chrono::milliseconds grace)
{
    if (!IsProcessRunning(process) || kill(process.id, SIGTERM) != 0)
        return false;
    const auto end = std::chrono::steady_clock::now() + grace;
    while (IsProcessRunning(process) && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(LookInterval);
    if (IsProcessRunning(process))
        kill(process.id, SIGKILL);
    return true;
}
