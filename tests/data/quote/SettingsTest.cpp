// Lists and options as they lie in an installation's files, with what a careless editor leaves there.

#include "data/quote/ConfigLists.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/HostLists.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "modules/utilkit/QzvIni.h"
#include "platform/base/Ini.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

class Settings : public testing::Test
{
protected:
    void SetUp() override
    {
        SetFolders(m_folder / "install", m_folder / "user");
        for (const auto& folder : { g_strHomePath, g_strUserPath + "hq_cache" })
            files::CreateFolder(folder);
    }
    void TearDown() override { g_isHostInArea = {}; }
    void Write(const std::string& name, const std::string& text) { ASSERT_TRUE(files::Replace(g_strHomePath + name, text)); }
    std::string Main() const { return g_strHomePath + "Revazez.dll"; }

    CTemporaryFolder m_folder;
};

} // namespace

TEST_F(Settings, HostListsStayInsideTheirTables)
{
    struct Case
    {
        const char* keys;
        int count;
        int primary;
        int port;
    };
    for (const auto& [keys, count, primary, port] :
        { Case { "HostNum=0", 0, -1, 0 }, Case { "HostNum=-9", 0, -1, 0 }, Case { "HostNum=200\r\nPrimaryHost=999", 150, 149, 7709 },
            Case { "HostNum=3\r\nPrimaryHost=7\r\nPort01=80", 3, 2, 80 }, Case { "HostNum=3\r\nPrimaryHost=-5", 3, 0, 7709 } }) {
        Write("Revazez.dll", std::string("[HQHOST]\r\n") + keys + "\r\nHostName01=" + std::string(300, 'x') + "\r\n");
        HostTable table {};
        LoadUserHostLists({ .quotes = &table, .withPrimaries = true, .path = Main() });
        EXPECT_EQ(table.count, count) << keys;
        EXPECT_EQ(table.primaryHost, primary) << keys;
        EXPECT_EQ(table.port[0], port) << keys;
        EXPECT_EQ(text::Field(table.name[0]).size(), count ? 47u : 0u) << keys;
    }
}

TEST_F(Settings, SavedHostsDoNotInheritAnothersWeight)
{
    HostTable table {};
    table.count = 2;
    table.weight[0] = 80;
    text::SetField(table.address[0], "a.test");
    text::SetField(table.address[1], "b.test");
    ASSERT_TRUE(SaveUserHostLists({ .quotes = &table, .withPrimaries = true, .path = Main() }));
    table.weight[0] = 0;
    table.weight[1] = 80;
    ASSERT_TRUE(SaveUserHostLists({ .quotes = &table, .withPrimaries = true, .path = Main() }));
    HostTable read {};
    LoadUserHostLists({ .quotes = &read, .path = Main() });
    EXPECT_EQ(read.weight[0], 0);
    EXPECT_EQ(read.weight[1], 80);

    std::string address;
    int port = 0, index = 0;
    ASSERT_TRUE(GetNoticeHqHost(&address, &port, &index, true));
    EXPECT_EQ(address, "b.test");
}

TEST_F(Settings, EncipheredHostListsAreReadAndDamagedOnesChangeNothing)
{
    Write("qzvcomte.dat",
        PackQzvIni(
            "[L2HOST]\r\nHostNum=1\r\nIPAddress01=l2.test\r\n[USERHOST]\r\nIPAddress=user.test\r\n[ProductDesc]\r\nProductDescNum=1\r\nProductChar01=A\r\nProductDesc01=level\r\n",
            "phrase"));
    for (const int kind : { AdvancedHostList, UserHostList, DescriptionLists })
        EXPECT_EQ(LoadHostLists(kind, 0, "phrase"), 1);
    EXPECT_EQ(text::Field(L2Hosts.address[0]), "l2.test");
    EXPECT_EQ(text::Field(g_userHost.address[0]), "user.test");
    EXPECT_EQ(g_userHost.port[2], 7715);
    ASSERT_EQ(g_UserRights.productDescriptions.size(), 1u);
    EXPECT_EQ(g_UserRights.productDescriptions[0].letter, 'A');
    EXPECT_EQ(LoadHostLists(AdvancedHostList, 0, "another"), 0);
    EXPECT_EQ(L2Hosts.count, 1);
}

TEST_F(Settings, AreasAreComparedAsWholeNumbers)
{
    Write("areas.dat", "3|北方|北方网络\r\nno number|x\r\n5|南方|南方网络\r\n\r\n13|西部|西部网络\r\n");
    CCustomCmdList list;
    ASSERT_TRUE(list.Load(1));
    ASSERT_EQ(list.GetAreaCount(), 4);
    EXPECT_EQ(list.GetAreaIndex(65536 + 5), 2);
    struct Case
    {
        int area;
        const char* hosts;
        bool passes;
    };
    for (const auto& [area, hosts, passes] : { Case { 3, "1,3", true }, Case { 3, "13", false }, Case { 1, "11,21", false },
             Case { 9, "2", true }, Case { 0, "2", true }, Case { 3, "", true } })
        EXPECT_EQ(list.IsHostInArea(area, hosts), passes) << area << " " << hosts;
}

TEST_F(Settings, CustomCommandsNeedANumber)
{
    Write("cmddiy.dai", "[CMD]\r\nCmdNum=3\r\nCmd1= 12|标题|http://a.test|x|y \r\nCmd2=0|keine|b\r\nCmd3=text|c|d\r\n");
    CCustomCmdList list;
    ASSERT_TRUE(list.Load(0, 1));
    ASSERT_EQ(list.GetCount(), 1);
    EXPECT_TRUE(list.FindByFields("HTTP://A.TEST", "X", "Y"));
    EXPECT_FALSE(list.FindByFields("http://a.test", "x", "z"));
    ASSERT_TRUE(list.Load(0, 0));
    EXPECT_EQ(list.GetCount(), 0) << "the plain program has none";
    files::Delete(g_strHomePath + "cmddiy.dai");
    EXPECT_FALSE(list.Load(0, 2));
}

TEST_F(Settings, OptionsKeepTheirLimits)
{
    for (const auto& [length, kept] : { std::pair(5, 30), std::pair(6, 6), std::pair(30, 30), std::pair(31, 30), std::pair(-1, 30) }) {
        Write("uioptions.dll",
            "[EMBUI]\r\nLogoMaxPassordLen=" + std::to_string(length)
                + "\r\nVBarURLNum=12\r\nOtherHomePageNum=-1\r\nVBarAddName08=last\r\n");
        OemUiOptions options;
        LoadOemUiOptions(options);
        EXPECT_EQ(options.LogoMaxPassordLen, kept) << length;
        EXPECT_EQ(options.VBarLinks.size(), 8u);
        EXPECT_EQ(options.VBarLinks[7].name, "last");
        EXPECT_EQ(options.OtherHomePageNum, -1);
        EXPECT_EQ(options.Sel2Caption, "独立行情");
    }
    files::Delete(g_strHomePath + "uioptions.dll");
    OemUiOptions none;
    LoadOemUiOptions(none);
    EXPECT_EQ(OemUiOptions::PasswordLimit(none.LogoMaxPassordLen), 30);
}

TEST_F(Settings, WildNumbersBecomeTheirDefaults)
{
    Write("Revazez.dll",
        "[HQHOST]\r\nHostNum=1\r\n[DSHOST]\r\nHostNum=1\r\n[Other]\r\nLogoTimeOut=-3\r\n[Integrity]\r\nChatAreaNum=20\r\n[VitalBtn]\r\nBtnNum=21\r\n"
        "[EXTERN]\r\nWebPageName0=main\r\nWebPageURL0=http://a.test\r\nWebPageName1=second\r\nWebPageURL1=http://b.test\r\n[QZVPROXY]\r\nIP=r1\r\nIP2=r2\r\nIP4=r4\r\n");
    files::Replace(g_strUserPath + "usercomm.ini",
        "[PROXY]\r\nHasProxy=1\r\nSockType=9\r\nProxyPass=opensesame\r\n[QZVPROXY]\r\nbuse=1\r\nPrimary=8\r\n");
    ReadMainConfig();
    EXPECT_EQ(g_mainConfig.timeOutSeconds, 8);
    EXPECT_TRUE(g_mainConfig.chatAreas.empty());
    EXPECT_TRUE(g_mainConfig.buttons.empty());
    EXPECT_EQ(g_mainConfig.webPages.size(), 2u);
    EXPECT_EQ(g_ProxySettings.relayCount, 2);
    EXPECT_EQ(g_ProxySettings.relayChosen, 0);
    EXPECT_EQ(g_ProxySettings.useRelay, 0);
    EXPECT_EQ(g_ProxySettings.sockType, 0);

    // A password that lay there in the clear is taken over and enciphered.
    EXPECT_EQ(std::string(g_ProxySettings.proxyPassword), "opensesame");
    EXPECT_EQ(files::Read(g_strUserPath + "usercomm.ini")->find("opensesame"), std::string::npos);
    ReadMainConfig();
    EXPECT_EQ(std::string(g_ProxySettings.proxyPassword), "opensesame");
    g_ProxySettings = {};
}

TEST_F(Settings, ListsOfStringsSeatsAndShortcuts)
{
    const std::string file = g_strUserPath + "user.ini";
    char slots[20 * StringSlot] = {};
    files::Replace(file, "[CACHETXT]\r\nTXTFIND01=one\r\nTXTFIND3=three\tx\r\n");
    EXPECT_EQ(LoadStringList(slots, "TXTFIND", "CACHETXT", 20, "CACHENUM", file), 20);
    EXPECT_STREQ(slots, "one");
    EXPECT_STREQ(slots + 2 * StringSlot, "three");

    files::Replace(g_strUserPath + "hq_cache\\brkseat.dat", "12,3,0456\r\n12,4\r\n");
    files::Replace(g_strUserPath + "hq_cache\\brkcomp.dat", "12|高盛|高盛证券\r\n");
    LoadBrokerSeats();
    std::string name;
    EXPECT_TRUE(FindBrokerSeatCompany(456, &name, nullptr));
    EXPECT_EQ(name, "高盛");
    EXPECT_FALSE(FindBrokerSeatCompany(4, &name, nullptr));
    for (const char* missing : { "brkseat.dat", "brkcomp.dat" }) {
        files::Delete(g_strUserPath + "hq_cache\\" + missing);
        LoadBrokerSeats();
        EXPECT_TRUE(FindBrokerSeatCompany(456, &name, nullptr)) << missing;
    }

    files::Replace(g_strUserPath + "shortcut.dat", "zgyh,1,601988\r\na,1\r\n");
    LoadShortcutStrings();
    ASSERT_TRUE(FindShortcutString("zgyh"));
    ASSERT_TRUE(SaveShortcutStrings());
    EXPECT_EQ(files::Read(g_strUserPath + "shortcut.dat"), "zgyh,1,601988\r\n");

    files::Replace(g_strUserPath + g_state.infoIniName,
        "[infotree_2]\r\nnode_num=3\r\nnodestr_01=a\r\nnodeqx_01=2\r\nnodestr_02=b\r\nnodestr_03=c\r\nnodeqx_03=3\r\n");
    const auto nodes = LoadInfoTree(2, 2);
    ASSERT_EQ(nodes.size(), 2u);
    EXPECT_EQ(nodes[0].name, "a*");
}

TEST_F(Settings, AnEditionMayFixItsPackageAndItsExtendedHost)
{
    g_state.hasExtendedMarkets = true;
    Write("Revazez.dll",
        "[HQHOST]\r\nHostNum=1\r\n[Other]\r\nOtherFileName=mine.zip\r\n"
        "[Version]\r\nFixedOtherFileName=broker.zip\r\nFixedDSHost=futures.test\r\nFixedDSPort=7000\r\n");
    ReadMainConfig();
    EXPECT_EQ(g_mainConfig.brokerPackage, "broker.zip");
    EXPECT_TRUE(g_mainConfig.noUpgrades);
    EXPECT_TRUE(std::exchange(g_state.hasExtendedMarkets, false));
    EXPECT_EQ(text::Field(DsHosts.address[DsHosts.primaryHost]), "futures.test");
    EXPECT_EQ(int { DsHosts.port[DsHosts.primaryHost] }, 7000);
}
