// How soon the launcher shows, and what it costs while it is hidden.

#include "LoginPad/LoginPadDlg.h"
#include "bench/Compare.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Ui.h"
#include "tests/LoginPad/StandIn.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

#include <spawn.h>
#include <sys/wait.h>

#include <thread>

namespace
{

namespace fs = std::filesystem;

// Ends when the dialog has been painted and nothing else waits.
[[noreturn]] void ShowAndEnd(const std::string& folder)
{
    const CWinApp app;
    CRobot().Later([] { _exit(0); });
    CLoginPadDlg(folder).DoModal();
    _exit(2);
}

// Signs in, lets the strip come to rest, and measures over two checks of the session.
[[noreturn]] void HideAndEnd(const std::string& folder)
{
    constexpr int settlingSeconds = 5, seconds = 60;
    constexpr double limit = 0.2;
    const CWinApp app;
    CLoginPadDlg dialog(folder);
    const auto live = [](int time) {
        std::this_thread::sleep_for(std::chrono::seconds(time));
        return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
    };
    std::thread([&] {
        const double before = live(settlingSeconds);
        const double percent = (live(seconds) - before) / seconds * 100;
        const int missed = bench::CReport().Takes("the hidden launcher", percent, limit, "% of a core").Result();
        std::fflush(stdout);
        _exit(ListOwnProcesses(folder + MainProgramFile).empty() ? 2 : missed);
    }).detach();
    CRobot().Later([&] { dialog.PostMessage(WM_COMMAND, IDOK); });
    dialog.DoModal();
    _exit(2);
}

// 1 when it passed a limit, more when it didn't run to its end.
int Start(std::string program, std::string kind, std::string folder)
{
    char* arguments[] = { program.data(), kind.data(), folder.data(), nullptr };
    pid_t child = 0;
    int status = -1;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments, environ) == 0)
        waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : 2;
}

} // namespace

int main(int count, char** arguments)
{
    if (count > 2)
        arguments[1] == std::string_view("show") ? ShowAndEnd(arguments[2]) : HideAndEnd(arguments[2]);

    const CTemporaryFolder folder;
    const CStandIn standIn;
    standIn.InstallIn(folder.Path());
    fs::copy("install/webs", folder.Native() / "webs", fs::copy_options::recursive);
    setenv("XDG_DATA_HOME", folder.Native().c_str(), 1);
    const CWebServer service([](const std::string& path) { return CWebServer::Page(path.starts_with("/Member/Login") ? "0|a" : "0"); });
    ini::SetText(folder / LauncherSettingsFile, "Member", "BaseUrl", service.Address(""));
    WriteUpdateSettings(folder.Path(), "1.0", { .server = service.Address("") });
    WriteSavedAccount(folder.Path(), { "demo", "123456" });

    const fs::path self = fs::read_symlink("/proc/self/exe");
    int failures = 0;
    bench::CReport report;
    report.CompareStarts(
        "from the launcher's start to its window", 3, [&] { failures |= Start(self, "show", folder.Path()); },
        [&] { failures |= Start(self.parent_path() / "bench_platform_windows", "bare", ""); });
    std::fflush(stdout);
    failures |= Start(self, "hide", folder.Path());
    return report.Result() | failures;
}
