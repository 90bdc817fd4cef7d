// The installed launcher and updater on a virtual screen, worked from outside. With LAUNCH_PICTURES=folder each step leaves a picture.

#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "platform/base/Processes.h"
#include "platform/web/Download.h"
#include "tests/installed/Installed.h"

#include <fstream>

namespace
{

// Adds to the copied installation a local service that offers a newer version 2.0, so that
// launcher, updater and main program can be driven through an update and a login. The windows are
// found and operated with xdotool.
class Launch : public InstalledPrograms
{
protected:
    void SetUp() override
    {
        // A fatal failure in the base returns only from the base's function. Without this check
        // the rest would go on without a screen.
        ASSERT_NO_FATAL_FAILURE(InstalledPrograms::SetUp());
        fs::create_directories(served / "version");
        for (const char* name : replaced) {
            fs::copy_file(installed / name, served / "version" / name);
            // Bytes added behind the end of a program or library do not keep it from running, but
            // they make the served file differ from the installed one and let the test recognise
            // it after the swap.
            std::ofstream(served / "version" / name, std::ios::app) << "newer";
        }

        const std::string key = (served / "key").native();
        // The tool prints the public key behind an equals sign. It goes into the settings of the
        // installation, while the served version is signed with the key file it belongs to.
        const std::string line = Shell(Tool("services") + " keys " + key);
        Shell(Tool("services") + " sign " + key + " 2.0 " + (served / "version").native());
        const std::string port = std::to_string(FindFreePort());
        address = "http://127.0.0.1:" + port;
        ini::SetText(folder + UpdateSettingsFile, "Setting", "PublicKey", line.substr(line.find('=') + 1));
        ini::SetText(folder + UpdateSettingsFile, "Setting", "SvrUrl", address);
        ini::SetText(folder + "LoginPad.ini", "Member", "BaseUrl", address);
        // With a check each second, the main program notices a second login well within the minute
        // that WaitUntil allows.
        ini::SetInt(folder + "LoginPad.ini", "Member", "SessionCheckSeconds", 1);
        StartHelper(Tool("services") + " " + served.native() + " --port " + port + " --account demo:123456");
        // The launcher must not start before the service answers, or it would find no update.
        ASSERT_TRUE(WaitUntil([this] { return DownloadText(address + "/").has_value(); }));
    }

    bool IsRunning(const char* program) const { return !ListOwnProcesses(folder + program).empty(); }

    // Both the redirection and the ampersand are needed for Shell to return while the launcher is
    // still running.
    void StartLauncher() { Shell(Environment() + Quoted(prefix / "bin/terminal-launcher") + " >/dev/null &"); }

    // The newest window of a program with this title; empty while none shows.
    std::string FindWindow(const char* program, const std::string& title) const
    {
        std::string window;
        for (const ProcessEntry& process : ListOwnProcesses(folder + program)) {
            // With --all a window must match both the process and the title. The title is a
            // pattern, so an empty one matches whatever the window is called.
            const std::string search = text::Format("xdotool search --all --onlyvisible --pid %d --name '%s'", process.id, title.c_str());
            window = Shell("LC_ALL=C.UTF-8 " + screen + search + " 2>/dev/null | tail -1");
        }
        return window;
    }

    std::string WaitForWindow(const char* program, const std::string& title)
    {
        std::string window;
        // The result of WaitUntil can be ignored: after a timeout the window is still empty, and
        // that is what callers test.
        WaitUntil([&] { return !(window = FindWindow(program, title)).empty(); });
        if (const char* pictures = std::getenv("LAUNCH_PICTURES"))
            Shell(text::Format("sleep 2; %s import -window root '%s/%d.png'", screen.c_str(), pictures, ++steps));
        return window;
    }

    bool Enter(const char* program, const std::string& title, const std::string& keys = "")
    {
        // The keys are names as xdotool knows them, separated by spaces, and Return always
        // follows. The result tells only that the window appeared, not that the keys had an
        // effect.
        const std::string window = WaitForWindow(program, title);
        if (!window.empty())
            Shell(screen + "xdotool windowfocus --sync " + window + " sleep 0.2 key " + keys + " Return");
        return !window.empty();
    }

    // Without a window manager a window that is still opening may take the focus from the message above it. The key must not reach
    // any other: it would close the next message unread.
    bool Confirm(const char* program, const std::string& title)
    {
        const std::string window = WaitForWindow(program, title);
        const std::string hasFocus = "[ \"$(xdotool getwindowfocus -f)\" = " + window + " ]";
        // The focus is set, read back after a pause, and only if it is still on this window is
        // Return pressed. The text goes through sh -c because DISPLAY, set in front of the
        // command, would otherwise reach only the first part of the chain.
        const std::string press = "xdotool windowfocus " + window + " sleep 0.2; " + hasFocus + " && xdotool key Return; sleep 0.3";
        return !window.empty() && WaitUntil([&] {
            Shell(screen + "sh -c '" + press + "' 2>/dev/null");
            // Done once the window is gone or a newer one with the same title has taken its place;
            // until then each round presses again.
            return FindWindow(program, title) != window;
        });
    }

    static constexpr const char* replaced[] = { LauncherFile, UpdaterFile, "Patcher.dll" };
    const fs::path served = place.Native() / "served";
    std::string address;
    int steps = 0;
};

// Follows one user all the way: the launcher's notice, the updater's message of success, the login
// in the renewed launcher, the main program, and its end after the same account logs in elsewhere.
TEST_F(Launch, FromAnOutdatedFolderToASecondLoginElsewhere)
{
    StartLauncher();
    ASSERT_TRUE(Confirm(LauncherFile, "提醒"));
    ASSERT_TRUE(Confirm(UpdaterFile, "升级完成"));
    EXPECT_EQ(ReadUpdateSettings(folder).version, "2.0");
    // The swapped files must also still be executable, or the launcher could not be started again.
    for (const char* name : replaced)
        EXPECT_TRUE(files::Read(folder + name)->ends_with("newer") && access((installed / name).c_str(), X_OK) == 0) << name;

    ASSERT_TRUE(Enter(LauncherFile, "Quelmar", "d e m o Tab 1 2 3 4 5 6"));
    ASSERT_NE(WaitForWindow(MainProgramFile, ""), "");
    EXPECT_FALSE(IsRunning(UpdaterFile));

    const WebLimits patient { .milliseconds = 60000 }; // checking a password takes a busy machine long
    // This login bypasses the launcher and takes the session over from the main program, which
    // learns of it at its next check.
    const auto answer = DownloadText(address + "/Member/Login?UserName=demo&Password=123456", patient);
    ASSERT_TRUE(answer.value_or("").starts_with("0|")) << answer.value_or("no answer");
    EXPECT_TRUE(IsRunning(MainProgramFile)); // until the user has read why
    ASSERT_TRUE(Confirm(LauncherFile, "Quelmar"));
    EXPECT_TRUE(WaitUntil([this] { return !IsRunning(MainProgramFile) && !IsRunning(LauncherFile); }));
}

TEST_F(Launch, TheLauncherFinishesASwapThatWasCutOff)
{
    // Sets up the state after half a swap: the plan names updater and launcher, but only the
    // launcher's new file still waits under its download name.
    fs::copy_file(served / "version" / LauncherFile, files::NativePath(folder + LauncherFile + DownloadEnding));
    files::Replace(folder + SwapPlanFile, FormatUpdateReply({ "2.0", 0, { UpdaterFile, LauncherFile } }));
    StartLauncher();
    ASSERT_NE(WaitForWindow(LauncherFile, "Quelmar"), "");
    EXPECT_EQ(ReadUpdateSettings(folder).version, "2.0");
    // /proc leads to the file that the process really runs. The served launcher is longer by the
    // five bytes of "newer", so the size shows whether the new one was started.
    const std::string running = text::Format("/proc/%d/exe", ListOwnProcesses(folder + LauncherFile).back().id);
    EXPECT_EQ(fs::file_size(running), fs::file_size(served / "version" / LauncherFile));
}

} // namespace
