#include "platform/base/Programs.h"

#include "platform/base/ChildProgram.h"
#include "platform/base/Files.h"
#include "platform/base/FilesInside.h"
#include "platform/base/Text.h"

#include <cerrno>
#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <mutex>
#include <thread>

struct CChildProgram::State
{
    std::mutex lock;
    pid_t process = 0; // 0 before its number is free for others
};

namespace
{

using Child = std::shared_ptr<CChildProgram::State>;

// Else it would stay as a dead entry.
void AwaitEnd(const Child& child, pid_t process, const std::function<void()>& tellFailure)
{
    constexpr auto soon = std::chrono::seconds(10); // later it was the program that failed, not its start
    const auto start = std::chrono::steady_clock::now();
    siginfo_t how {};
    while (waitid(P_PID, static_cast<id_t>(process), &how, WEXITED | WNOWAIT) != 0 && errno == EINTR) {}
    const std::lock_guard locked(child->lock);
    child->process = 0;
    waitpid(process, nullptr, 0);
    if (tellFailure && how.si_code == CLD_EXITED && how.si_status != 0 && std::chrono::steady_clock::now() - start < soon)
        tellFailure();
}

// The arguments are native. A name without a folder is looked for where the system keeps its programs.
bool Start(std::vector<std::string> arguments, const std::string& folder, const std::function<void()>& tellFailure = {},
    const Child& child = std::make_shared<CChildProgram::State>())
{
    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t process = 0;
    const int error = posix_spawnp(&process, pointers[0], &actions, &attributes, pointers.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0)
        return files::Fail(error);
    child->process = process;
    std::thread(AwaitEnd, child, process, tellFailure).detach();
    return true;
}

bool IsWebAddress(std::string_view target)
{
    const std::string lower = text::Lower(text::Cut(target, 8));
    return lower.starts_with("http://") || lower.starts_with("https://");
}

} // namespace

bool StartProgram(std::string_view path, const std::vector<std::string>& arguments) { return CChildProgram().Start(path, arguments); }

bool CChildProgram::Start(std::string_view path, const std::vector<std::string>& arguments)
{
    std::error_code error;
    const auto program = std::filesystem::absolute(files::NativePath(path), error);
    if (error || !std::filesystem::is_regular_file(program, error))
        return files::Fail(ENOENT);
    std::vector<std::string> native = { program.native() };
    for (const std::string& argument : arguments)
        native.push_back(text::ToUtf8(argument));
    m_state = std::make_shared<State>();
    return ::Start(std::move(native), program.parent_path().native(), {}, m_state);
}

bool CChildProgram::IsRunning() const
{
    if (!m_state)
        return false;
    const std::lock_guard locked(m_state->lock);
    return m_state->process > 0;
}

void CChildProgram::AskToEnd() const
{
    if (!m_state)
        return;
    const std::lock_guard locked(m_state->lock);
    if (m_state->process > 0)
        kill(-m_state->process, SIGTERM); // it leads a group of its own
}

bool OpenThroughDesktop(std::string_view target, std::function<void()> tellFailure)
{
    if (IsWebAddress(target))
        return Start({ "xdg-open", text::ToUtf8(target) }, "/", tellFailure);

    using std::filesystem::perms;
    std::error_code error;
    const auto file = std::filesystem::absolute(files::NativePath(target), error);
    const auto state = std::filesystem::status(file, error);
    if (target.empty() || !std::filesystem::exists(state))
        return files::Fail(ENOENT);
    const bool isProgram = !std::filesystem::is_directory(state)
        && (state.permissions() & (perms::owner_exec | perms::group_exec | perms::others_exec)) != perms::none;
    if (isProgram || text::Lower(file.extension().native()) == ".desktop")
        return files::Fail(EACCES);
    return Start({ "xdg-open", file.native() }, "/", tellFailure);
}
