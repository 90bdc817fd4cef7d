// The installed terminal, started for the first time by a user who may not write in its folder.

#include "platform/base/Base.h"
#include "tests/ReportFiles.h"
#include "tests/installed/Installed.h"

#include <linux/capability.h>
#include <sys/prctl.h>

namespace
{

// Each needs other files of the installation.
constexpr const char* stops[] = {
    "grid-a-shares",     // hosts and options
    "kline-periods",     // formulas
    "financial-funds",   // QzvFrame.dll, with the report engine and the libraries of its controls
    "hosted-workshop",   // the browser and its pages
    "indicator-manager", // IndicatorDesk.dll and the script editor
};

class InstalledTerminal : public InstalledPrograms
{
protected:
    void TearDown() override
    {
        Shell("chmod -R u+w " + Quoted(prefix));
        InstalledPrograms::TearDown();
    }

    bool StartHost()
    {
        const int port = FindFreePort();
        int secondPort = port;
        while (secondPort == port && port != 0)
            secondPort = FindFreePort();
        ini::SetInt(folder + "Revazez.dll", "HQHOST", "Port01", port);
        ini::SetInt(folder + "Revazez.dll", "DSHOST", "Port01", secondPort);
        const std::string options = text::Format(" --small --now %d-1000 --port %d --second-port %d", ReportDataDate, port, secondPort);
        StartHelper("(exec " + Tool("quotehost") + options + " >" + Quoted(place.Native() / "host.log") + ")");
        return WaitUntil([this] { return files::GetSize(place / "host.log") > 0; }); // it listens
    }

    void ForbidWriting()
    {
        Shell("chmod -R a-w " + Quoted(prefix));
        prctl(PR_CAPBSET_DROP, CAP_DAC_OVERRIDE); // or the programs that root starts would write all the same
    }
};

TEST_F(InstalledTerminal, WalksThroughItsPagesAndKeepsTheUsersFilesInHisHome)
{
    WriteReportFiles(folder); // an installation brings no figures
    ASSERT_TRUE(StartHost());
    ForbidWriting();

    std::string route;
    for (const char* stop : stops)
        route += (route.empty() ? "" : ",") + std::string(stop);
    const fs::path pictures = place.Native() / "pictures";
    // A start that fails waits in a message box.
    const std::string terminal = "timeout -k 10 300 " + Quoted(prefix / "bin/terminal") + " tour=" + Quoted(pictures);
    const std::string said = Shell("cd /; " + Environment() + "TOUR_STOPS=" + route + " " + terminal + " 2>&1; echo ended with $?");

    ASSERT_TRUE(said.ends_with("ended with 0")) << said;
    ASSERT_EQ(said.find("the tour missed"), said.npos) << said;
    for (const char* stop : stops)
        EXPECT_FALSE(files::Find(place / text::Format("pictures\\*-%s-*.png", stop)).empty()) << stop;
    EXPECT_NE(Shell("find " + Quoted(home) + " -path '*/T0002/user.ini'"), "");
    EXPECT_FALSE(fs::exists(installed / "T0002"));
}

} // namespace
