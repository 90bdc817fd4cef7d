// The installed terminal, started for the first time by a user who may not write in its folder.

#include "platform/base/Base.h"
#include "tests/EnvironmentVariable.h"
#include "tests/ReportFiles.h"
#include "tests/installed/Installed.h"

#include <linux/capability.h>
#include <set>
#include <sys/prctl.h>

namespace
{

using Stops = std::vector<std::string>;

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
        std::set<int> ports;
        while (ports.size() < 3)
            ports.insert(FindFreePort());
        std::string options = text::Format(" --small --now %d-1000", ReportDataDate);
        constexpr const char* uses[][3] = { { "HQHOST", "Port01", "port" }, { "DSHOST", "Port01", "second-port" },
            { "CWSYS", "CWPort01", "finance-port" } };
        for (const auto& [section, key, option] : uses) {
            const int port = ports.extract(ports.begin()).value();
            ini::SetInt(folder + "Revazez.dll", section, key, port);
            options += text::Format(" --%s %d", option, port);
        }
        StartHelper("(exec " + Quoted(prefix / "bin/quotehost") + options + " >" + Quoted(place.Native() / "host.log") + ")");
        return WaitUntil([this] { return files::GetSize(place / "host.log") > 0; }); // it listens
    }

    void ForbidWriting()
    {
        Shell("chmod -R a-w " + Quoted(prefix));
        prctl(PR_CAPBSET_DROP, CAP_DAC_OVERRIDE); // or the programs that root starts would write all the same
    }

    void VisitEach(const Stops& stops) const
    {
        std::string route;
        for (const std::string& stop : stops)
            route += (route.empty() ? "" : ",") + stop;
        const fs::path pictures = place.Native() / "pictures";
        // A start that fails waits in a message box.
        const std::string terminal = "timeout -k 10 300 " + Quoted(prefix / "bin/terminal") + " tour=" + Quoted(pictures);
        const std::string said = Shell("cd /; " + Environment() + "TOUR_STOPS=" + route + " " + terminal + " 2>&1; echo ended with $?");

        ASSERT_TRUE(said.ends_with("ended with 0")) << said;
        ASSERT_EQ(said.find("the tour missed"), said.npos) << said;
        for (const std::string& stop : stops)
            EXPECT_FALSE(files::Find(place / text::Format("pictures\\*-%s-*.png", stop.c_str())).empty()) << stop;
    }
};

// Each needs other files of the installation. The host supplies the tables of the financial windows: without figures their stops fail.
TEST_F(InstalledTerminal, WalksThroughItsPagesAndKeepsTheUsersFilesInHisHome)
{
    ASSERT_TRUE(StartHost());
    ForbidWriting();
    VisitEach({
        "grid-a-shares",     // hosts and options
        "kline-periods",     // formulas
        "financial-funds",   // QzvFrame.dll, with the report engine and the libraries of its controls
        "financial-sectors", // from here on: one indicator file each
        "financial-sector-years", "financial-shares",
        "info-illustrated", // the definitions of pages
        "info-deep",
        "hosted-workshop",   // the browser and its pages
        "indicator-manager", // IndicatorDesk.dll and the script editor
    });
    EXPECT_NE(Shell("find " + Quoted(home) + " -path '*/T0002/user.ini'"), "");
    EXPECT_FALSE(fs::exists(installed / "T0002"));
}

TEST_F(InstalledTerminal, ShowsItsOwnPagesWhereTheBrowserCanNotStart)
{
    ASSERT_TRUE(StartHost());
    const CEnvironmentVariable browser("QTWEBENGINEPROCESS_PATH", "/nowhere");
    VisitEach({ "info-home", "info-help", "info-popup", "hosted-workshop" });
}

} // namespace
