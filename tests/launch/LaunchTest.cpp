// The real programs on a virtual screen, worked from outside. With LAUNCH_PICTURES=folder each step leaves a picture.

#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "platform/base/Processes.h"
#include "platform/web/Download.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <netinet/in.h>

#include <fstream>

namespace
{

namespace fs = std::filesystem;

// What a command of this file prints.
std::string Shell(const std::string& command)
{
    std::string output;
    FILE* pipe = popen(text::ToUtf8(command).c_str(), "r");
    // An int keeps the end of the output distinct from a byte of 255.
    for (int letter; (letter = std::fgetc(pipe)) != EOF;)
        output += static_cast<char>(letter);
    pclose(pipe);
    return std::string(text::Trim(output));
}

bool WaitUntil(const std::function<bool()>& isTrue)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    // Asking before looking at the clock guarantees one attempt, however slow it is.
    while (!isTrue()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

int FindFreePort()
{
    // Port 0 leaves the choice to the system, and getsockname tells the result. The probe is
    // closed again so that the service can take the port; 0 is returned if the bind failed.
    sockaddr_in address { .sin_family = AF_INET, .sin_addr = { htonl(INADDR_LOOPBACK) } };
    socklen_t length = sizeof address;
    const int probe = socket(AF_INET, SOCK_STREAM, 0);
    const bool isBound = bind(probe, reinterpret_cast<sockaddr*>(&address), length) == 0;
    getsockname(probe, reinterpret_cast<sockaddr*>(&address), &length);
    close(probe);
    return isBound ? ntohs(address.sin_port) : 0;
}

// Puts together a folder that looks like an installation out of the freshly built programs,
// together with a local service that offers version 2.0 and a virtual screen. Each test gets its
// own folder, so an update can replace files there without touching the build.
class Launch : public testing::Test
{
protected:
    void SetUp() override
    {
        fs::create_directories(installed);
        fs::create_directories(served / "version");
        // The settings are written first, so that the loop below finds their files in place and
        // leaves them alone.
        Shell(Tool("marketmaker") + " --settings --out " + installed.native());
        // Programs look for their libraries beside themselves, and the layer for the others beside itself.
        for (const auto& entry : fs::directory_iterator(built)) {
            const fs::path name = entry.path().filename();
            const bool isLibrary = name.extension() == ".so" || name.extension() == ".dll" || name == "DAVererav";
            // These are real copies. The update replaces some of them, and a program started
            // through a link would count as lying in the build folder, where neither its settings
            // nor ListOwnProcesses would look for it. Other libraries are only linked, and so is
            // the folder DAVererav as a whole.
            if (name == MainProgramFile || name == "libplatform-base.so" || std::ranges::count(replaced, name))
                fs::copy_file(entry, installed / name);
            else if (isLibrary && !fs::exists(installed / name))
                fs::create_symlink(entry, installed / name);
        }
        for (const char* name : replaced) {
            fs::copy_file(built / name, served / "version" / name);
            // The added text leaves programs able to run and marks the served version: the tests
            // look for it at the end of the files and in their size.
            std::ofstream(served / "version" / name, std::ios::app) << "newer";
        }

        const std::string key = (served / "key").native();
        // What follows the equals sign in the tool's output is the public key. The updater's
        // settings receive it, and the version is signed with the matching key file.
        const std::string line = Shell(Tool("services") + " keys " + key);
        Shell(Tool("services") + " sign " + key + " 2.0 " + (served / "version").native());
        const std::string port = std::to_string(FindFreePort());
        address = "http://127.0.0.1:" + port;
        ini::SetText(folder + UpdateSettingsFile, "Setting", "PublicKey", line.substr(line.find('=') + 1));
        ini::SetText(folder + UpdateSettingsFile, "Setting", "SvrUrl", address);
        ini::SetText(folder + "LoginPad.ini", "Member", "BaseUrl", address);
        // The main program asks each second whether its session still holds, so the end of the
        // first test comes within the time limit.
        ini::SetInt(folder + "LoginPad.ini", "Member", "SessionCheckSeconds", 1);
        StartHelper(Tool("services") + " " + served.native() + " --port " + port + " --account demo:123456");
        // Waits for an answer from the service, since the process id alone does not tell that it
        // is listening yet.
        ASSERT_TRUE(WaitUntil([this] { return DownloadText(address + "/").has_value(); }));

        // Xvfb looks for a free display number and reports it through descriptor 4, so no number
        // has to be agreed upon between tests. The screen text ends in a space because commands
        // are appended to it directly.
        StartHelper("Xvfb -screen 0 1280x800x24 -nolisten tcp -noreset -displayfd 4 4>" + (place.Native() / "display").native());
        ASSERT_TRUE(WaitUntil([this] { return files::GetSize(place / "display") > 0; }));
        screen = "DISPLAY=:" + std::string(text::Trim(*files::Read(place / "display"))) + " QT_QPA_PLATFORM=xcb ";
    }

    void TearDown() override
    {
        // The programs end before the service and the screen that they use. They are looked up by
        // path, because the updater and the main program are started by other programs and not by
        // the test.
        for (const char* program : { UpdaterFile, LauncherFile, MainProgramFile })
            for (const ProcessEntry& process : ListOwnProcesses(folder + program))
                TerminateProcess(process);
        for (const pid_t helper : helpers)
            kill(helper, SIGTERM);
    }

    std::string Tool(const char* name) const { return "'" + (built / name).native() + "'"; }
    // The shell prints the id of the background process. Its own output is sent away, as Shell
    // reads until the last writer has closed the pipe.
    void StartHelper(const std::string& command) { helpers.push_back(text::ToInt(Shell(command + " >/dev/null 2>&1 & echo $!"))); }
    bool IsRunning(const char* program) const { return !ListOwnProcesses(folder + program).empty(); }

    void StartLauncher()
    {
        const std::string bearWithBrowser = "ASAN_OPTIONS=new_delete_type_mismatch=0:detect_leaks=0 "; // see WithBrowser.h
        // The variables in front of the command are inherited, so they also hold for the updater
        // and the main program that follow from this start.
        Shell(screen + bearWithBrowser + (installed / LauncherFile).native() + " >/dev/null &");
    }

    // The newest window of a program with this title, once it shows.
    std::string WaitForWindow(const char* program, const std::string& title)
    {
        std::string window;
        WaitUntil([&] {
            for (const ProcessEntry& process : ListOwnProcesses(folder + program)) {
                // Process and title must both match, and an empty title matches any. The UTF-8
                // locale is needed for the Chinese titles.
                const std::string search =
                    text::Format("xdotool search --all --onlyvisible --pid %d --name '%s'", process.id, title.c_str());
                window = Shell("LC_ALL=C.UTF-8 " + screen + search + " 2>/dev/null | tail -1");
            }
            return !window.empty();
        });
        // Pictures are numbered in the order of the waits, beginning with 1.png. One is also taken
        // when the wait ran out, which shows what was on the screen instead.
        if (const char* pictures = std::getenv("LAUNCH_PICTURES"))
            Shell(text::Format("sleep 2; %s import -window root '%s/%d.png'", screen.c_str(), pictures, ++steps));
        return window;
    }

    bool Enter(const char* program, const std::string& title, const std::string& keys = "")
    {
        const std::string window = WaitForWindow(program, title);
        // Return is pressed after the given keys, so without any the call simply confirms a
        // message. For a login, Tab moves from the name to the password.
        if (!window.empty())
            Shell(screen + "xdotool windowfocus --sync " + window + " sleep 0.2 key " + keys + " Return");
        return !window.empty();
    }

    static constexpr const char* replaced[] = { LauncherFile, UpdaterFile, "Patcher.dll" };
    // Members are initialised in the order of their declaration, so this one must stay ahead of
    // the paths derived from it.
    const CTemporaryFolder place;
    const fs::path built = files::NativePath(GetProgramFolder() + "bin");
    const fs::path installed = place.Native() / "installed", served = place.Native() / "served";
    // Ends in a backslash, so that file names can be appended directly.
    const std::string folder = place / "installed\\";
    std::string address, screen;
    std::vector<pid_t> helpers;
    int steps = 0;
};

// Runs through a complete update and login: both messages are confirmed, the renewed launcher
// takes name and password, and the main program has to give way when the account logs in a second
// time.
TEST_F(Launch, FromAnOutdatedFolderToASecondLoginElsewhere)
{
    StartLauncher();
    ASSERT_TRUE(Enter(LauncherFile, "提醒"));
    ASSERT_TRUE(Enter(UpdaterFile, "升级完成"));
    EXPECT_EQ(ReadUpdateSettings(folder).version, "2.0");
    // Checks contents and the permission to execute, since a swapped program without it could not
    // be started.
    for (const char* name : replaced)
        EXPECT_TRUE(files::Read(folder + name)->ends_with("newer") && access((installed / name).c_str(), X_OK) == 0) << name;

    ASSERT_TRUE(Enter(LauncherFile, "Quelmar", "d e m o Tab 1 2 3 4 5 6"));
    ASSERT_NE(WaitForWindow(MainProgramFile, ""), "");
    EXPECT_FALSE(IsRunning(UpdaterFile));

    // Logs in with the same account directly at the service, as another computer would. An answer
    // beginning with "0|" means that it was accepted.
    ASSERT_TRUE(DownloadText(address + "/Member/Login?UserName=demo&Password=123456").value_or("").starts_with("0|"));
    EXPECT_TRUE(IsRunning(MainProgramFile)); // until the user has read why
    ASSERT_TRUE(Enter(LauncherFile, "Quelmar"));
    // Confirming the message must end both programs, the launcher that shows it and the main
    // program.
    EXPECT_TRUE(WaitUntil([this] { return !IsRunning(MainProgramFile) && !IsRunning(LauncherFile); }));
}

TEST_F(Launch, TheLauncherFinishesASwapThatWasCutOff)
{
    // Only the launcher still has a downloaded file waiting, though the plan also names the
    // updater: that is how a swap looks when it stopped halfway. The next start has to complete it
    // and record the new version.
    fs::copy_file(served / "version" / LauncherFile, files::NativePath(folder + LauncherFile + DownloadEnding));
    files::Replace(folder + SwapPlanFile, FormatUpdateReply({ "2.0", 0, { UpdaterFile, LauncherFile } }));
    StartLauncher();
    ASSERT_NE(WaitForWindow(LauncherFile, "Quelmar"), "");
    EXPECT_EQ(ReadUpdateSettings(folder).version, "2.0");
    const std::string running = text::Format("/proc/%d/exe", ListOwnProcesses(folder + LauncherFile).back().id);
    // The path in /proc follows the running program itself, so an old launcher that was still
    // running would be five bytes too short.
    EXPECT_EQ(fs::file_size(running), fs::file_size(served / "version" / LauncherFile));
}

} // namespace
