// The whole program on a market of full size: how long it starts, what it costs while quotes come in, and its memory.

#include "bench/Compare.h"
#include "data/ids/Functions.h"
#include "data/pages/PageServices.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Openers.h"
#include "data/shell/TerminalApp.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Ini.h"
#include "platform/ui/Robot.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/QuoteHost.h"
#include "tests/TemporaryFolder.h"

#include <filesystem>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

namespace
{

constexpr int marketDay = 20261225;

// ---- The programs that are measured. Each ends by itself

class CMeasuredApp : public CTerminalApp
{
public:
    CMeasuredApp(std::string_view kind, std::string_view folder) : m_isStart(kind == "start")
    {
        SetFolders(std::string(folder) + "\\install", std::string(folder) + "\\user");
        m_arguments = { "nodetect", m_isStart ? "offline" : "connect" };
    }

    // The first page has been painted when nothing else waits.
    bool OnIdle(long count) override
    {
        if (m_isStart && g_state.isFrameRunning)
            _exit(0);
        return CTerminalApp::OnIdle(count);
    }

    // Prints the share of a core in thousandths, and the memory in MB.
    void Live()
    {
        CRobot robot;
        robot.WaitUntil([] { return g_bHqConnected != 0; }, 60000);
        for (const char* page : { "300", "501" })
            RunFunction(PageFunction, std::atoi(page));
        OpenViewByName("Com");
        ActivateViewByName("Grid");
        robot.WaitUntil([] { return false; }, 5000);
        const double before = ProcessorSeconds();
        constexpr int seconds = 20;
        robot.WaitUntil([] { return false; }, seconds * 1000);
        std::printf("%.0f %ld\n", (ProcessorSeconds() - before) / seconds * 1000, ResidentMegabytes());
        std::fflush(stdout);
        _exit(0);
    }

private:
    static double ProcessorSeconds()
    {
        rusage used;
        getrusage(RUSAGE_SELF, &used);
        const auto seconds = [](const timeval& time) { return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6; };
        return seconds(used.ru_utime) + seconds(used.ru_stime);
    }
    static long ResidentMegabytes()
    {
        long pages = 0, resident = 0;
        if (FILE* file = std::fopen("/proc/self/statm", "r")) {
            if (std::fscanf(file, "%ld %ld", &pages, &resident) != 2)
                resident = 0;
            std::fclose(file);
        }
        return resident * sysconf(_SC_PAGESIZE) / (1024 * 1024);
    }

    bool m_isStart;
};

int RunMeasured(std::string_view kind, const char* folder)
{
    CMeasuredApp app(kind, folder);
    if (!app.InitInstance())
        return 1;
    if (kind == "live")
        app.Live();
    return app.Run();
}

// ---- What starts them

std::string g_folder;

void Start(const std::filesystem::path& program, const char* kind)
{
    std::string self = program;
    char* arguments[] = { self.data(), const_cast<char*>(kind), g_folder.data(), nullptr };
    pid_t child = 0;
    int status = 0;
    if (posix_spawn(&child, self.c_str(), nullptr, nullptr, arguments, environ) != 0 || waitpid(child, &status, 0) != child || status != 0)
        std::exit((std::fprintf(stderr, "the program %s did not run to its end\n", kind), 2));
}

bool CheckLife()
{
    const std::string command = "/proc/" + std::to_string(getpid()) + "/exe live '" + g_folder + "'";
    FILE* output = popen(command.c_str(), "r");
    int thousandths = -1, megabytes = -1;
    const bool isRead = output && std::fscanf(output, "%d %d", &thousandths, &megabytes) == 2;
    if (output)
        pclose(output);
    constexpr int mostThousandths = 30, mostMegabytes = 200;
    std::printf("%-44s %10.1f %% of a core (limit %d)%s\n", "idle with live quotes", thousandths / 10.0, mostThousandths / 10,
        thousandths > mostThousandths ? "  PASSED THE LIMIT" : "");
    std::printf("%-44s %10d MB (limit %d)%s\n", "memory with three pages", megabytes, mostMegabytes,
        megabytes > mostMegabytes ? "  PASSED THE LIMIT" : "");
    return isRead && thousandths <= mostThousandths && megabytes <= mostMegabytes;
}

} // namespace

int main(int count, char** arguments)
{
    const std::string_view kind = count > 1 ? arguments[1] : "";
    if (count > 2)
        return RunMeasured(kind, arguments[2]);

    CTemporaryFolder folder;
    g_folder = folder.Path();
    std::string failure;
    if (!WriteMarket(folder.Native(), { .seed = 1, .date = marketDay, .years = 1 }, failure))
        return std::fprintf(stderr, "%s\n", failure.c_str()), 2;

    constexpr double startLimit = 2.5;
    bench::CReport report;
    const std::filesystem::path self = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path bareWindow = self.parent_path() / "bench_platform_windows"; // a program that shows one and ends
    report.Compare(
        "from the start to the first page, offline", startLimit, [&] { Start(self, "start"); }, [&] { Start(bareWindow, "bare"); });

    CQuoteHost host({ .seed = 1, .date = marketDay, .second = 10 * 3600 });
    if (!host.Start())
        return 2;
    ini::SetInt(folder / "install\\Revazez.dll", "HQHOST", "Port01", host.MainPort());
    return report.Result() | !CheckLife();
}
