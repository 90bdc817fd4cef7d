#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "tests/TemporaryFolder.h"

namespace
{

struct UserSettingsTest : testing::Test
{
    UserSettingsTest()
    {
        SetFolders(folder / "install\\", folder / "user\\");
        files::CreateFolder(g_strHomePath);
        files::CreateFolder(g_strUserPath);
    }
    ~UserSettingsTest() override
    {
        g_state = {};
        g_settings = {};
    }
    std::string File() const { return g_strUserPath + "user.ini"; }

    CTemporaryFolder folder;
};

TEST_F(UserSettingsTest, ValuesSurviveARestartAndStrangersKeepTheirLines)
{
    ini::SetText(File(), "Export", "Format", "2");
    g_settings.autoPageSeconds = 30;
    g_settings.boldKlines = true;
    g_settings.fonts[2] = { "楷体_GB2312", -14, 700 };
    g_settings.commonIndicators = { "KDJ", "主力" };
    g_state.dollarRate = 7.1234;
    g_state.bigVolumeBlock = "'A' + 'B'";
    ASSERT_TRUE(WriteUserSettings());

    g_settings = {};
    g_state.dollarRate = 1;
    ReadUserSettings();
    EXPECT_EQ(g_settings.autoPageSeconds, 30);
    EXPECT_TRUE(g_settings.boldKlines);
    EXPECT_EQ(g_settings.fonts[2].name, "楷体_GB2312");
    EXPECT_EQ(g_settings.fonts[2].height, -14);
    EXPECT_EQ(g_settings.commonIndicators, (std::vector<std::string> { "KDJ", "主力" }));
    EXPECT_DOUBLE_EQ(g_state.dollarRate, 7.1234);
    EXPECT_EQ(g_state.bigVolumeBlock, "'A' + 'B'");
    EXPECT_EQ(ini::GetText(File(), "Export", "Format"), "2");
}

TEST_F(UserSettingsTest, WildValuesBecomeDefaultsOrTheNearestLimit)
{
    struct Case
    {
        const char* key;
        const char* text;
        const int* value;
        int expected;
    };
    const Case cases[] = {
        { "AutoPageTime", "100000", &g_settings.autoPageSeconds, 8 },
        { "FixedWidth", "-3", &g_settings.sidePanelWidth, 188 },
        { "MinNNum", "0", &g_state.minuteCount, 1 },
        { "FixedXAxisNum", "1", &g_settings.rightSpace, 5 },
        { "NetCondition", "7", &g_state.networkCondition, 1 },
        { "QRParam2", "300", &g_settings.rangeDays[1], 299 },
        { "CBSwitch", "yes", &g_settings.chipDays, 1 },
        { "CycleReturn", "0", &g_settings.enterKey, 0 },
    };
    for (const Case& one : cases)
        ini::SetText(File(), "Other", one.key, one.text);
    ini::SetText(File(), "Other", "nOftenUseZb", "51");
    ini::SetText(File(), "RATE", "DOLLAR_RATE", "none");
    ReadUserSettings();
    for (const Case& one : cases)
        EXPECT_EQ(*one.value, one.expected) << one.key;
    EXPECT_EQ(g_settings.commonIndicators.size(), 22u);
    EXPECT_DOUBLE_EQ(g_state.dollarRate, 6.8);
}

TEST_F(UserSettingsTest, AFileOfOtherBytesIsKeptAside)
{
    const std::string damaged = "[Other]\r\nAutoPageTime=30\r\n" + std::string(3, '\0');
    ASSERT_TRUE(files::Replace(File(), damaged));
    ReadUserSettings();
    EXPECT_EQ(g_settings.autoPageSeconds, 8);
    ASSERT_TRUE(WriteUserSettings());
    EXPECT_EQ(files::Read(File() + ".bad"), damaged);
    EXPECT_EQ(ini::GetInt(File(), "Other", "AutoPageTime"), 8);
}

TEST_F(UserSettingsTest, NumberedKeysFindTheirValues)
{
    files::Replace(File(),
        "[movinginfo]\nSet0=0\nSet7=25\nSet10=255\nSet14=1\n[BigVol]\nWarnCheck12=0\n[TL]\nPreVol5=3\n[Other]\ncode1=IF1206-and-more\nZBSort04=KDJ\n");
    ReadUserSettings();
    EXPECT_EQ(g_settings.spread.legs[4].ratio, 1); // not in this edition
    g_state.hasSpreadTrading = 1;
    ReadUserSettings();
    const RollInfoSettings& roll = g_settings.rollInfo;
    EXPECT_TRUE(!roll.tickers[0].isOn && roll.tickers[1].interval == 25 && roll.tickers[0].textColor == 255 && roll.isOnTop);
    EXPECT_FALSE(g_settings.deepAlarmKinds[11]);
    EXPECT_EQ(g_settings.spread.legs[4].ratio, 3);
    EXPECT_EQ(g_settings.spread.legs[0].code, "IF1206-and");
    EXPECT_EQ(g_settings.sortIndicators[3], "KDJ");
}

TEST_F(UserSettingsTest, WhatAnotherProgramChangedMeanwhileStays)
{
    ReadUserSettings();
    ASSERT_TRUE(WriteUserSettings());
    ini::SetInt(File(), "Other", "AutoPageTime", 30);
    g_settings.boldKlines = true;
    ASSERT_TRUE(WriteUserSettings());
    EXPECT_EQ(ini::GetInt(File(), "Other", "AutoPageTime"), 30);
    EXPECT_EQ(ini::GetInt(File(), "Other", "BoldFXTLine"), 1);
}

TEST_F(UserSettingsTest, ANewUserStartsFromTheInstallationsSettings)
{
    ini::SetText(g_strHomePath + "user_def.ini", "Other", "AutoPageTime", "15");
    ReadUserSettings();
    EXPECT_EQ(g_settings.autoPageSeconds, 15);
    EXPECT_TRUE(files::Exists(File()));
}

} // namespace
