/*
 * Checks how optional outside modules are loaded, according to the edition code and the switches
 * in its settings. A module that isn't switched on counts as success and leaves its entry pointers
 * null, while one that is switched on and can't be loaded fails with a message. The pointers are
 * global, so each test ends by unloading.
 */
#include "data/bridge/OutsideModules.h"
#include "data/store/ShellServices.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

namespace
{

// The tests look at whether an entry was found and don't call it themselves.
int Nothing() { return 0; }

// Its last entry is missing.
const modules::CRegistration feed("FeedClient.dll", {
    modules::Export("FClient_Start", Nothing), modules::Export("FClient_SubScribleHQ", Nothing), modules::Export("FClient_DataACK", Nothing),
    modules::Export("FClient_10_DataACK", Nothing), modules::Export("FClient_GetLastErr", Nothing),
});

class OutsideModules : public testing::Test
{
protected:
    void SetUp() override
    {
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            said = text;
            return IDOK;
        };
    }
    void TearDown() override
    {
        UnloadOutsideModules();
        g_shell = {};
    }
    // The edition's switches are read as an ini file, whatever its extension says.
    void Switch(const char* section, const char* key, int value) { ini::SetInt(g_strHomePath + "Revazez.dll", section, key, value); }

    CMadeMarket market;
    std::string said;
};

TEST_F(OutsideModules, OneWithoutANeededEntryCountsAsMissing)
{
    EXPECT_FALSE(LoadFeedClientModule());
    // A failed load leaves the entries it found in place, so a set pointer doesn't prove that the
    // module is usable. Unloading clears them.
    EXPECT_TRUE(FClient_Start);
    EXPECT_FALSE(LoadFeedClientModule());
    UnloadFeedClientModule();
    EXPECT_FALSE(FClient_Start);
}

TEST_F(OutsideModules, LoadOnlyWhereTheEditionHasThem)
{
    // Success here means that nothing was needed. With NewJy at 5 the module is required, and the
    // same call fails.
    EXPECT_TRUE(LoadUrlParamModule());
    EXPECT_FALSE(getEncryptParameter);
    Switch("Version", "NewJy", 5);
    EXPECT_FALSE(LoadUrlParamModule());
}

TEST_F(OutsideModules, EndTheStartWhenOneThatIsSwitchedOnFails)
{
    ASSERT_TRUE(StartOutsideModules());
    EXPECT_EQ(said, "");
    EXPECT_TRUE(NewQZVImg && T_Encode);
    UnloadOutsideModules();
    EXPECT_FALSE(NewQZVImg);

    Switch("Other", "HasQJ", 1);
    EXPECT_TRUE(StartOutsideModules());
    UnloadOutsideModules();
    files::DeleteFolder(g_strHomePath + "QJMisc");
    // A file in the folder's place makes the module's preparation fail. Switching it off for the
    // user lets the start succeed again.
    files::Replace(g_strHomePath + "QJMisc", "a file where its folder belongs");
    EXPECT_FALSE(StartOutsideModules());
    EXPECT_EQ(said, "QuelmarQJ模块加载文件失败!");
    ini::SetInt(g_strUserPath + "syscomm.ini", "Other", "UseQJ", 0);
    EXPECT_TRUE(StartOutsideModules());

    Switch("Version", "CustomJCB", 1);
    EXPECT_FALSE(StartOutsideModules());
    EXPECT_EQ(said, "QJSRun.dll装载失败!");
}

TEST_F(OutsideModules, AnalysisWindowsNeedTheFrameLibraryInSomeEditions)
{
    g_editionCode = 3;
    EXPECT_TRUE(LoadJBPluginModules());
    InitDataEngineOnce();
    EXPECT_TRUE(CreateF10Wnd && CreateTopicReportWnd);
    EXPECT_FALSE(CreateBkhbWnd);
    EXPECT_TRUE(files::IsFolder(g_strTemplatePath + "cache"));
    EXPECT_EQ(said, "");
    UnloadJBPluginModules();
    EXPECT_FALSE(CreateF10Wnd);

    g_editionCode = 0;
    InitJBPluginModules();
    EXPECT_TRUE(CreateBkhbWnd && DeleteQzvGPCwzbWnd);
    EXPECT_EQ(said, "");
}

TEST_F(OutsideModules, HoldingsAreShownOnlyWhereTheEditionHasThem)
{
    InitKhfxModule();
    EXPECT_FALSE(CreateKHFXWnd);
    Switch("Other", "HasKHFX", 1);
    InitKhfxModule();
    EXPECT_TRUE(CreateKHFXWnd && CreateGRCGWnd);
}

} // namespace
