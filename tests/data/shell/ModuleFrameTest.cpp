/*
 * Starts the whole program offline on a made market and calls it as modules do, through
 * OnModuleCommand and g_moduleServices, then checks the page in front, the key wizard and the
 * targets of the frame's commands. The market, the notes file and the stock table are in place
 * before InitInstance. At the end the frame closes and its messages run out before ExitInstance.
 */
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleServices.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/ViewList.h"
#include "data/shell/MainFrame.h"
#include "data/shell/ModuleLinks.h"
#include "data/shell/TerminalApp.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/ModuleRequests.h"
#include "platform/ui/Robot.h"
#include "tests/data/quote/Market.h"

TEST(ModuleFrame, WhatModulesAskForReachesThePages)
{
    CMadeMarket market;
    files::CreateFolder(g_strUserPath + "hq_cache");
    files::Replace(g_strUserPath + "hq_cache\\neednote.dat", "[URL]\r\nHKCenterURL=https://center.test/\r\n");
    g_stockTable = std::make_unique<CStockTable>(); // the program loads its own
    CRobot robot;
    CTerminalApp app;
    app.m_arguments = { "offline", "nodetect" };
    ASSERT_TRUE(app.InitInstance());
    CMainFrame* frame = CMainFrame::Current();
    frame->asksBeforeLeaving = false;
    robot.Rest();

    // The literal is split because a hex escape takes in the hex digits that follow it, and would
    // swallow 600000.
    char keys[] = "\x01"
                  "600000";
    // The length leaves out the closing null: 1 + 6 = 7 bytes.
    OnModuleCommand(nullptr, 0, keys, sizeof keys - 1, ModuleShowList, 0, 0);
    robot.Rest();
    const CodeRecord* front = g_stockTable->GetCodeRecord(GetActiveViewCodeIndex());
    ASSERT_TRUE(front);
    EXPECT_EQ(text::Field(front->code), "600000");
    EXPECT_TRUE(g_moduleServices.activePage().hasFixedSlots);
    const auto found = g_moduleServices.matchKeyWizard("600000", -1, 10);
    ASSERT_FALSE(found.empty());
    EXPECT_EQ(g_moduleServices.describeWizardItem(InstrumentWizardItem, found[0]).key, "600000");

    std::string opened;
    g_shell.open = [&opened](std::string_view target) { opened = target; };
    EXPECT_TRUE(frame->HasTarget(CommandCenterPage));
    EXPECT_FALSE(frame->HasTarget(CommandTradingTimes)) << "the notes name no address";
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "PaperTrade", 0);
    EXPECT_FALSE(frame->HasTarget(CommandBlockToTrade)) << "nobody trades here";
    frame->SendMessage(WM_COMMAND, CommandCenterPage);
    EXPECT_EQ(opened, "https://center.test/");

    frame->SendMessage(WM_CLOSE);
    robot.Rest();
    app.ExitInstance();
    // These globals outlive the test, and g_shell.open still refers to the local string opened.
    g_settings = {};
    g_shell = {};
}
