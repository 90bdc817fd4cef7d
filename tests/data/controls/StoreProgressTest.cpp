/*
 * Checks that an open progress object disables the main window and marks the program as busy, and
 * that letting go of it undoes both. The folders are set before the stores are created.
 */
#include "data/store/CalcBusy.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LocalStores.h"
#include "data/store/Progress.h"
#include "platform/ui/App.h"
#include "platform/ui/Ui.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(StoreProgress, TheMainWindowWaitsForAComputation)
{
    const CTemporaryFolder folder;
    SetFolders(folder / "install", folder / "user");
    CreateLocalStores();
    EXPECT_TRUE(OpenProgress("计算", 2)->HandleMessages()); // no main window yet

    CWnd frame;
    ASSERT_TRUE(frame.Create("Frame", "", WS_OVERLAPPED, { 0, 0, 300, 300 }, nullptr, 0));
    CWinApp app;
    app.m_pMainWnd = &frame;
    {
        const auto progress = OpenProgress("计算", 2);
        progress->Step("平安%s");
        EXPECT_TRUE(progress->HandleMessages());
        EXPECT_FALSE(frame.IsWindowEnabled());
        // Closing the inner one must not free the window while the outer one still runs.
        OpenProgress("计算", 1).reset(); // one inside the other
        EXPECT_FALSE(frame.IsWindowEnabled());
        EXPECT_TRUE(g_bCalcBusy);
    }
    EXPECT_FALSE(g_bCalcBusy);
    EXPECT_TRUE(frame.IsWindowEnabled());
}
