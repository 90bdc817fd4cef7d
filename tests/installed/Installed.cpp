/*
 * Gives the tests of an installation their folders, a shell, a way to wait and a fixture with a
 * screen. SetUp copies the whole installation into a temporary folder and starts a virtual X
 * server, whose display number then goes into the environment of the programs under test. Helpers
 * run in the background and are remembered by process id, so that TearDown can end them after the
 * programs.
 */
#include "tests/installed/Installed.h"

#include "Patcher/common/Installation.h"
#include "platform/base/Processes.h"

#include <netinet/in.h>

fs::path BuiltFolder() { return files::NativePath(GetProgramFolder() + "bin"); }

fs::path InstalledFolder()
{
    // The folder with the programs lies two levels below the prefix, which is why SetUp goes up
    // twice to copy the whole.
    const fs::path folder = BuiltFolder().parent_path() / "installed/lib/terminal";
    if (!fs::exists(folder))
        throw std::runtime_error("Nothing is installed. These tests run through ctest: make test ROOM=installed");
    return folder;
}

// Paths are brought into the encoding of the program's other text here, and Shell turns the
// complete command back into UTF-8.
std::string Quoted(const fs::path& path) { return "'" + text::FromUtf8(path.native()) + "'"; }

std::string Tool(const char* name) { return Quoted(BuiltFolder() / name); }

// An installed program must find its libraries without the path that this test program is given.
std::string Shell(const std::string& command)
{
    std::string output;
    FILE* pipe = popen(("unset LD_LIBRARY_PATH; " + text::ToUtf8(command)).c_str(), "r");
    // The letter is an int, as a char could not tell EOF from a byte of 255.
    for (int letter; (letter = std::fgetc(pipe)) != EOF;)
        output += static_cast<char>(letter);
    pclose(pipe);
    return std::string(text::Trim(output));
}

bool WaitUntil(const std::function<bool()>& isTrue)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    // The condition is tested before the clock, so it is asked at least once, even if a single
    // call takes longer than the minute.
    while (!isTrue()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

int FindFreePort()
{
    // The port is left at 0, which lets the system choose a free one on bind; getsockname then
    // reads back which it was.
    sockaddr_in address { .sin_family = AF_INET, .sin_addr = { htonl(INADDR_LOOPBACK) } };
    socklen_t length = sizeof address;
    const int probe = socket(AF_INET, SOCK_STREAM, 0);
    const bool isBound = bind(probe, reinterpret_cast<sockaddr*>(&address), length) == 0;
    getsockname(probe, reinterpret_cast<sockaddr*>(&address), &length);
    close(probe);
    return isBound ? ntohs(address.sin_port) : 0;
}

void InstalledPrograms::SetUp()
{
    fs::copy(InstalledFolder().parent_path().parent_path(), prefix, fs::copy_options::recursive | fs::copy_options::copy_symlinks);
    // With -displayfd the server picks a free display number itself and writes it to descriptor 4,
    // here a file. Tests that run side by side thus get different screens, and a file that is no
    // longer empty tells that the number is known.
    StartHelper("Xvfb -screen 0 1280x800x24 -nolisten tcp -noreset -displayfd 4 4>" + (place.Native() / "display").native());
    ASSERT_TRUE(WaitUntil([this] { return files::GetSize(place / "display") > 0; }));
    screen = "DISPLAY=:" + std::string(text::Trim(*files::Read(place / "display"))) + " QT_QPA_PLATFORM=xcb ";
}

void InstalledPrograms::TearDown()
{
    // The programs are found by their full path in this test's copy, since the launcher starts
    // others whose ids nobody here has noted.
    for (const char* program : { UpdaterFile, LauncherFile, MainProgramFile })
        for (const ProcessEntry& process : ListOwnProcesses(folder + program))
            TerminateProcess(process);
    for (const pid_t helper : m_helpers)
        kill(helper, SIGTERM);
}

void InstalledPrograms::StartHelper(const std::string& command)
{
    // The output must be redirected: a background process that held on to the pipe would keep
    // Shell reading until it ended. That leaves the id from echo as the only text.
    m_helpers.push_back(text::ToInt(Shell(command + " >/dev/null 2>&1 & echo $!")));
}

std::string InstalledPrograms::Environment() const
{
    const std::string bearWithBrowser = "ASAN_OPTIONS=new_delete_type_mismatch=0:detect_leaks=0 "; // see WithBrowser.h
    // Data, settings and cache all go to the test's own home, so that the programs neither read
    // nor change those of the real user.
    const std::string folder = Quoted(home);
    return "LANG=C.UTF-8 " + screen + bearWithBrowser + "XDG_DATA_HOME=" + folder + " XDG_CONFIG_HOME=" + folder
        + " XDG_CACHE_HOME=" + folder + " ";
}
