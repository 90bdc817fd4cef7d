#include "modules/api/HostTable.h"
#include "modules/api/WtDefInfo.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <memory>

TEST(TradeAid, ReadsBranchesWaysToVerifyAndCentres)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "eTrade.xml";
    files::Replace(path,
        "\xEF\xBB\xBF"
            + text::ToUtf8(
                "<trade accountLength='8'><kind code='8'/><branch code='00012' id='12' kind='8' name='南京路营业部'/>"
                "<verify mode='0' name='验证码'/><verify mode='4' name='口令卡'/><verify mode='9' name='?'/>"
                "<centre name='一' address='10.0.0.1' type='1'/><centre name='二' address='10.0.0.2' vip='1' port='80'/></trade>"));
    const auto read =
        GetProcAddressAs<int (*)(const char*, const char*, WtDefInfo*, int, int)>(LoadLibrary("TradeAid.dll"), "GetWtDefInfoFromXML");
    const auto info = std::make_unique<WtDefInfo>();
    ASSERT_EQ(read("", path.c_str(), info.get(), 0, 0), 1);
    EXPECT_EQ(info->accountLength, 8);
    EXPECT_EQ(text::Field(info->branches[0].code), "00012");
    EXPECT_EQ(text::Field(info->branches[0].name), "南京路营业部");
    EXPECT_EQ(text::Field(info->texts[3]), "口令卡");
    EXPECT_EQ(text::Field(info->lastText), "验证码");

    const auto list = GetProcAddressAs<int (*)(const char*, const char*, int, int, HostTable*, int, int)>(
        LoadLibrary("TradeAid.dll"), "ProcessWTHostFromXML");
    const auto hosts = std::make_unique<HostTable>();
    for (const int isVip : { 0, 1 }) {
        EXPECT_EQ(list("", path.c_str(), 1, isVip, hosts.get(), 1, 0), 1);
        ASSERT_EQ(hosts->count, 1);
        EXPECT_EQ(hosts->port[0], isVip ? 80 : 7708);
        EXPECT_EQ(hosts->hostType[0], !isVip);
    }
    EXPECT_EQ(list("", "\\none.xml", 1, 0, hosts.get(), 1, 0), 0);
    EXPECT_EQ(hosts->count, 0);
}

TEST(TradeAid, ReadsTheKindsOfAccounts)
{
    const CTemporaryFolder folder;
    const auto read =
        GetProcAddressAs<int (*)(const char*, const char*, WtDefInfo*, int, int)>(LoadLibrary("TradeAid.dll"), "GetWtDefInfoFromXML");
    const auto info = std::make_unique<WtDefInfo>();
    EXPECT_FALSE(read("", (folder / "eTrade.xml").c_str(), info.get(), 0, 0));
    std::string many = "<trade broker='A'><kind code='8'/><other code='1'/><kind code='9' name='客户'/>";
    for (int i = 0; i < 200; ++i)
        many += "<kind code='1'/>";
    files::Replace(folder / "eTrade.xml", many + "</trade>");
    EXPECT_TRUE(read("", (folder / "eTrade.xml").c_str(), info.get(), 0, 0));
    EXPECT_EQ(info->count, 100);
    EXPECT_EQ(info->kind[1], 9);
    EXPECT_EQ(text::Field(info->name[1]), "客户");
    EXPECT_EQ(info->isForOthers, 0);
    read("B", (folder / "eTrade.xml").c_str(), info.get(), 0, 0);
    EXPECT_EQ(info->isForOthers, 1);
}
