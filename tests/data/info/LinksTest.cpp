/*
 * Follows links from their text to their effect: commands, programs, orders, pages, macros and
 * news addresses. Nearly all tests run on the LinkTrace fixture in the same rhythm: set options or
 * module functions, open a link or run a command, then compare the whole trace, where an empty one
 * means that the link was refused or had nothing to do. Macro tests call ExpandUrlMacros, which
 * rewrites its string in place. Globals that the fixture doesn't reset, such as the custom
 * commands and the title groups, are put back by the tests that change them.
 */
#include "data/frame/FunctionRights.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/InfoContent.h"
#include "data/pages/ChartPair.h"
#include "data/pages/ChartStates.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/UrlEncoder.h"
#include "modules/api/TradeRecords.h"
#include "modules/common/TitlePage.h"
#include "modules/utilkit/UtilKit.h"
#include "tests/data/info/LinkTrace.h"

#include <sys/stat.h>

namespace
{

using Links = LinkTrace;

// The command is given without host and scheme; the expected text is the complete trace, in order.
struct Case
{
    std::string given, expected;
};

TEST_F(Links, EveryCommandReachesItsViewMessageOrCall)
{
    TC_GetDlg = [](int number) { return Note(text::Format("trade dialog %d", number)), 1; };
    QS_Trigger = [](int event, int) { return Note(text::Format("broker %d", event)), 1; };
    g_oemOptions.QSRun = 1;
    // The page has no instrument here, so the deep links fall back to 601398, whose index is
    // looked up because it depends on the made market.
    const std::string hides = "frame 2126(0,0)", usual = std::to_string(g_stockTable->GetCodeIndex("601398", Shanghai));
    // The order of the rows matters, as some leave values in globals that are checked after the
    // loop. Refused rows such as adv_a/b must not disturb what earlier ones left. Names with a
    // path, a drive or excessive length are expected to do nothing at all.
    std::vector<Case> cases = {
        { "ADV_1", "view DBAdv; " + hides + "; page 2229(1,0)" },
        { "browse_x", "view DBBrowse; " + hides + "; page 2229(1,0)" },
        { "bkadv_0", "view BKAdv; " + hides + "; page 2229(1,0)" },
        { "jjadv_0", "view JJAdv; " + hides + "; page 2229(1,0)" },
        { "hgadv", "view HGAdv; " + hides },
        { "cwzb", "view Cwzb; " + hides },
        { "bkcwzb", "view BKCwzb; " + hides },
        { "dbtool", "says 该功能只能内部使用." },
        { "deep_", "view Topic; " + hides + "; page 2229(1," + usual + ")" },
        { "deep_HK", "view Topic; " + hides + "; page 2234(2," + usual + ")" },
        { "py_a@1", "view Py; page 2229(1,0)" },
        { "localpy_a", "view Py; page 2229(10,0)" },
        { "multipy_a", "view MultiPy; " + hides + "; page 2229(1,0)" },
        { "outbar_1_2_3", "view MultiPy" },
        { "PyWeb", "view PyWeb; " + hides },
        { "pywebs", "" },
        { "pluginview_nobody", "" },
        { "gnplug_view_0", "command 23501" },
        { "gnplug_view_1", "command 23501" },
        { "gnplug_dlg_3", "command 23403" },
        { "gnplug_dlg_9629", "" }, // would be the trade window
        { "localurl\\a.htm", "frame 6400(5,-1)" },
        { "dlglocalurl\\a.htm", "frame 2180(1,0)" },
        { "inhttps://a.cn/", "frame 6400(5,-1)" },
        { "dlghttp://a.cn/", "frame 2180(1,0)" },
        { "http://a.cn/", "desktop http://a.cn/" },
        { "qzvpopie/a.cn", "frame 2180(1,0)" },
        { "qzvrunie/a|b|chttp://a.cn/", "frame 2182(1,0)" },
        { "qzvrunie/http://a.cn/", "" },
        { "info_3_2_7", "view Cjzx; frame 2127(0,0); page 6403(203,7)" },
        { "info2_8", "view Cjzx2; close Com2; " + hides + "; page 6403(8,0)" },
        { "topinfo_9_0", "" },
        { "gpmeta_0_-1", "" },
        { "code_600000", "chart 600000" },
        { "code_nothing", "" },
        { "breed_0000001", "chart 000001" },
        { "tloverlap_1600000_1601398", "chart 600000" },
        { "tloverlap__1601398", "" },
        { "dssc_31", "command 9331" },
        { "hqgui_2", "view Grid; page 6045(2,0)" },
        { "addinwt_on", "broker 2" },
        { "addinwt_off", "broker 3" },
        { "lockwt_on", "broker 4" },
        { "lockwt_off", "broker 5" },
        { "PAD1", "frame 2126(1,0); command 2100" },
        { "pad3", "frame 2126(1,0); command 2102" },
        { "PAD11", "" },
        { "MODULE14", "command 33714" },
        { "ID_OVERLAP", "view Com" }, // this page is no chart's
        { "F3", "function 2,102" },
        { "F4", "function 2,108" },
        { "LEAVEWORD", "says 交易未登录，无法取留言信息!" },
        { "topic_..\\..\\user", "" },
        { "adv_a/b", "" },
        { "py_c:x", "" },
        { std::string(10000, '_'), "" },
    };
    // The number in message 2229 is the place of the topic kind in this list, so topic gives 1 and
    // localtopic gives 10.
    int kind = 0;
    for (const char* topic :
        { "topic", "topic2", "topic3", "topicjj", "topicqh", "topiczq", "topichk", "topiclc", "topichg", "localtopic" })
        cases.push_back({ std::string(topic) + "_x", "view Topic; " + hides + text::Format("; page 2229(%d,0)", ++kind) });
    // Each pair is split at its equals sign: HQ=33039 becomes the command HQ with the expected
    // trace "command 33039".
    const auto addNamed = [&cases](const std::string& effect, std::string_view names) {
        for (const std::string_view pair : text::Split(names, ' '))
            cases.push_back({ std::string(text::Split(pair, '=')[0]), effect + std::string(text::Split(pair, '=')[1]) });
    };
    addNamed("command ",
        "HQ=33039 ZST=33040 ZST_L2=33050 FXT=33041 JY=33029 ZX=605 HOMEPAGE=33047 HOTBLOCK=33068 SETZXG=9061 MYPAD=645 HK=9331 QH=9347 "
        "SPQH=9330 GZQH=9347 QZSDS=5323 KQS=33661 SORT=581 BROADHQ=4002 SYSCFG=32958 SYSHELP=57667 INFOWORKSHOP=644 ID_SELGP=9002 "
        "ID_RIGHT_ADDBLOCK=32795 ID_RIGHT_DELETEGP=32797 ID_WRITETOTXTFILE=33233 ID_TOOLS=4104 URGENT=33307 JJREPORT=795 GPGRADE=33191 "
        "QZVSERVICE=32968 QZV_CALC=33251 QZV_NOTEPAD=32976 SHOWQJMAIN=629 HKSEATQUERY=34392 HKJYTIME=34391 REGETRIGHT=5403 "
        "LOGINDS=34383 MINIPAGE=5404 MODULE1=33701 F10=622 F9=611 F11=646 OBSERVER=610 CONNECT=33297 HOMEPAGE_CFG=9063 TLCFG=9062 "
        "SELECTADDWT=32922 CCG=32866 TZJC=32920 ZJPOWER=7091 ZJFLOW=7092 HQDDE=7093 HQSUP=7094 HQDKZ=7095 SORT67=584 AJH=32864 ETF=33668");
    addNamed("function 1,",
        "SORT87=87 AG=7 BG=8 ZXB=13 CYB=15 SB=18 QZ=14 SZQZ=6 SHQZ=5 ZXG=16 BLOCKZS=19 JYSZS=12 JYSJJ=10 SZAG=3 SHAG=1 SZBG=4 SHBG=2");
    addNamed("trade dialog ", "CHANGEMIMA=23 REQACCREPORT=24 QJ=7 FEEDBACK=8 FORGETPASS=9 SNYPWD=10 OTP=21");

    for (const auto& [command, expected] : cases) {
        // Scheme and host are in capitals on purpose: they have to be recognised in any case,
        // while the command behind them keeps its own.
        OpenLink("HTTP://QZVWX.TEST/" + command);
        // The cut keeps the row of 10000 underscores from flooding a failure message.
        EXPECT_EQ(Take(), expected) << command.substr(0, 40);
    }
    // The last accepted desk command was jjadv_0; the later adv_a/b has not replaced its argument.
    EXPECT_EQ(AdvViewArg, "0");
    EXPECT_EQ(WebInfoViewUrl, "https://a.cn/");
    EXPECT_EQ(PopupLinkUrl, "a.cn");
    EXPECT_EQ(PopupLinkTitle3 + " " + PopupLinkUrl3, "a http://a.cn/");
    // The overlay link pairs the two instruments for the chart, but must not enter the overlays
    // that the user has saved.
    const InstrumentId* partner = FindPartner(*g_stockTable->FindCodeRecord("600000", Shanghai));
    EXPECT_TRUE(partner && partner->code == "601398");
    EXPECT_TRUE(g_charts.intradayOverlays.empty() && OverlayMemory.codes.empty()) << "the user's own stay as they are";
}

TEST_F(Links, AProgramGetsItsArgumentsWithoutAShell)
{
    // The script ends each argument with a bar, which shows where one stops and the next begins.
    // It writes to another name and renames at the end, so the wait below can't see a half-written
    // file.
    files::Replace(g_strHomePath + "tool.sh", "#!/bin/sh\nprintf '%s|' \"$@\" > heard.tmp; mv heard.tmp heard\n");
    chmod(files::NativePath(g_strHomePath + "tool.sh").c_str(), S_IRWXU);
    // The quotes join "a b" into one argument and ;id arrives as mere text. A shell would have run
    // it as a second command.
    RunLinkCommand("exe:##homepath##tool.sh param:##client_ver## \"a b\" ;id");
    ASSERT_TRUE(robot.WaitUntil([] { return files::Exists(g_strHomePath + "heard"); }, 60000));
    EXPECT_EQ(files::Read(g_strHomePath + "heard"), "5.81|a b|;id|");
    // A program from the home folder starts without a question.
    EXPECT_EQ(Take(), "");

    // A program elsewhere is first shown to the user with its full command line; after a refusal
    // nothing more may appear in the trace.
    answer = IDCANCEL;
    RunLinkCommand("exe:/bin/sh param:-c id");
    EXPECT_EQ(Take(), "says 此链接要运行本软件以外的程序,是否继续?\r\n\r\n/bin/sh -c id");
}

TEST_F(Links, AnOrderAsksFirstAndTellsWhatBecameOfIt)
{
    // Plays the trade module: batch 7 succeeds, while another batch gets the error text, which has
    // to reach the user unchanged. The parameter named answer hides the fixture's member of that
    // name.
    TC_DoPellamGN = [](int request, const void* asked, int, void* answer, int*, int) {
        const auto& order = *static_cast<const TradeSpreadRequest*>(asked);
        Note(text::Format("order %d,%d,%d", request, static_cast<int>(order.command), int { order.batch }));
        auto& result = *static_cast<TradeSpreadAnswer*>(answer);
        result.isDone = order.batch == 7;
        text::SetField(result.text, "无此批次");
        return 1;
    };
    g_shell.isTradeLoggedIn = [] { return true; };
    RunLinkCommand("tlfinish_7");
    // The full sequence is question, order, outcome. Finishing sends command 2 and cancelling
    // sends command 3, both within request 60.
    EXPECT_EQ(Take(), "says 确定要对批次号 7 提交平仓委托吗?; order 60,2,7; says 该批次号平仓信息已提交!");
    RunLinkCommand("tlcancel_8");
    EXPECT_EQ(Take(), "says 确定要对批次号 8 提交取消委托吗?; order 60,3,8; says 无此批次");
    // Once the user declines, the question must stand alone, with no order behind it.
    answer = IDCANCEL;
    RunLinkCommand("tlfinish_7");
    EXPECT_EQ(Take(), "says 确定要对批次号 7 提交平仓委托吗?");
}

TEST_F(Links, ACommandThatTheEditionReservesIsRefused)
{
    // Command 701 is tied to the link ZXG, and the second file then limits 701 to certain rights.
    // The link is thus refused through the command it belongs to.
    files::Replace(g_strHomePath + "cmddiy.dai", "[CMD]\r\nCmdNum=1\r\nCmd1=701|自选|http://qzvwx.test/ZXG\r\n");
    files::Replace(g_strUserPath + g_state.infoIniName, "[right]\r\nfunc_right1=701|2,3\r\n");
    // Both files have to be written before these two calls read them.
    g_customCommands.Load(0, 1);
    LoadFunctionRights();
    // The small letters still find the custom command whose link is written ZXG.
    RunLinkCommand("zxg");
    EXPECT_EQ(Take(), "says 您的权限不够,请联系客服!");
    RunLinkCommand("ag");
    EXPECT_EQ(Take(), "function 1,7");
    // The fixture doesn't reset the custom commands, so they would otherwise reach into the next
    // test.
    g_customCommands = {};
    EXPECT_TRUE(IsNumberInCommaList("1,2,3", 3));
    // Numbers are compared whole: 13 and 30 contain the digit 3 but are not 3.
    EXPECT_FALSE(IsNumberInCommaList("1,13,30", 3));
}

TEST_F(Links, PagesOfTheInstallationHaveTheColoursOfNow)
{
    const std::string folder = g_strHomePath + "webs\\";
    files::CreateFolder(folder);
    // The stale style sheet must be there first, as the test is about it being replaced when a
    // page of this folder is opened.
    ASSERT_TRUE(files::Replace(folder + "scheme.css", "of another scheme"));
    OpenLink(&frame, folder + "workshop.htm", LinkInPage);
    EXPECT_EQ(WebInfoViewUrl, folder + "workshop.htm");
    EXPECT_NE(text::Find(files::Read(folder + "scheme.css").value_or(""), "--ground"), std::string_view::npos);
}

TEST_F(Links, TradePagesWaitForTheLoginWhereTheEditionSaysSo)
{
    TC_CallExtrenURL = [](const char* link) { return Note(std::string("client ") + link), 1; };
    const std::string guarded = "http://a.cn/?checkstatus", notice = std::string(NoticeLinkPrefix) + "1";
    // Without the setting the address is left to the caller, even though it asks for the check.
    EXPECT_FALSE(HandleLinkUrl(guarded, Origin::Own));
    Configure("Version", "CheckLinkLogin", "1");
    // Indexed by trade status: 0 is not logged in, 1 is logged in and 3 is locked. Status 2 isn't
    // tried; its empty entry only keeps the places right.
    const std::string expected[] = { "says 浏览该页面需要登录交易。\r\n\r\n您没有登录交易，是否现在就登录？; command 33029",
        "desktop " + guarded, "", "says 您的交易已经锁定了，请您解锁后再浏览该页面！\r\n\r\n是否现在就解除锁定？; command 33029" };
    for (const int status : { 0, 1, 3 }) {
        tradeStatus = status;
        OpenLink(nullptr, guarded, LinkInPage);
        EXPECT_EQ(Take(), expected[status]);
    }
    // The status is still 3 from the loop, and in that state the notice goes to the trade client.
    OpenLink(notice);
    EXPECT_EQ(Take(), "client " + notice);

    tradeStatus = 0;
    g_oemOptions.ErrURL_notesystem = notice; // would call itself for ever
    OpenLink(notice);
    // The fallback address is the notice itself, so the chain has to end in one message instead of
    // another round.
    EXPECT_EQ(Take(), "says 交易未登录,请先登录交易后,再进行相关的操作!");
}

TEST_F(Links, MacrosBecomeTheInstrumentTheDayAndTheUser)
{
    // The single-hash date macros give this trading date; the double-hash ones give a different
    // day, 20261225.
    g_state.tradingDate = 20260105;
    // A branch is filled up to four digits in an address, so 12 becomes 0012.
    g_loginRecord.branch = 12;
    text::SetField(g_loginRecord.account, "880001");
    text::SetField(g_loginRecord.personalName, "a b");
    files::CreateFolder(g_strUserPath + "blocknew");
    // A line is the market digit followed by the code. 123456 isn't in the market, so its place in
    // the expanded list stays empty and the commas remain: "600000,,000001".
    files::Replace(GetBlockFileName("ZXG"), "\r\n1600000\r\n1123456\r\n0000001\r\n");
    // An empty key leaves the instrument macros as they are. The index 999999 appears as 000001
    // when ##SC## stands before it, but keeps its own code when xxxxxx stands alone. Macros that
    // have no value here, such as ##qjtoken##, stay in the text.
    const struct
    {
        const char* key;
        std::string pattern, expected;
    } cases[] = {
        { "0000001", "!!xxxxxx ##SC## ##SETCODE##", "sz000001 ##SC## 0" },
        { "1999999", "##SC##xxxxxx", "sh000001" },
        { "1999999", "xxxxxx", "999999" },
        { "", "!!xxxxxx", "!!xxxxxx" },
        { "", "##YYYYMMDD## #YYYYMMDD# ##MMDD## #MMDD# ##YYMMDD## #YYMMDD#", "20261225 20260105 1225 0105 261225 260105" },
        { "", "qzv_username qzv_password ##homepath##", "member secret ##homepath##" },
        { "", "qzv_username qzv_md5password", "member " + MD5_Text("secret") },
        { "", "zzzzzz", "600000,,000001" },
        { "", "@@@@@@@@ $$$$ ### qzv_realname_urlcode ##qzvbk##", "880001 0012 0 a+b 0" },
        { "", "##qjtoken## qzv_secureuser qzv_brkdcode", "##qjtoken## qzv_secureuser qzv_brkdcode" },
    };
    // The rows are copied because the expansion changes the string it is given.
    for (auto [key, pattern, expected] : cases) {
        ExpandUrlMacros(pattern, g_stockTable->FindCodeRecordByKey(key));
        EXPECT_EQ(pattern, expected);
    }
    CodeRecord named {}; // by a host, as a macro for the user's own instruments
    text::SetField(named.code, "zzzzzz");
    std::string address = "xxxxxx";
    ExpandUrlMacros(address, &named);
    // What a macro has put in is not expanded again, or the user's list would appear here.
    EXPECT_EQ(address, "zzzzzz");
    const std::string table = market.UserFile("hq_cache\\shex.tnf");
    // Gives a listed instrument a code made of the characters that also form the branch macro. It
    // must come out percent-encoded, %24 for each sign, and not be replaced by the branch.
    files::Replace(table, text::Replace(files::Read(table).value_or(""), "600000", "$$$$$$"));
    // The changed table counts only after it has been loaded again.
    ASSERT_TRUE(market.Load());
    files::Replace(GetBlockFileName("ZXG"), "1$$$$$$\r\n");
    address = "zzzzzz";
    ExpandUrlMacros(address, nullptr);
    EXPECT_EQ(address, "%24%24%24%24%24%24");

    // The module rewrites the address in place, so its first letter tells whether it was called.
    // An address of 999 characters is handed over; one of 1000 or more is kept as it is.
    QZV_TransferURL = [](char* address, int, const char*, int) { return address[0] = '*', 1; };
    for (const size_t length : { 999, 1000, 10000 }) {
        std::string address(length, 'a');
        ExpandUrlMacros(address, nullptr);
        EXPECT_EQ(address, (length == 999 ? "*" : "a") + std::string(length - 1, 'a'));
    }
}

TEST_F(Links, EachBrokersMacrosHoldInItsEditionAlone)
{
    text::SetField(g_loginRecord.account, "880001");
    Configure("UrlMacros", "BrkdPrefix", "1234");
    TC_DoPellamGN = [](int request, const void*, int, void*, int*, int) { return request == 200 ? 1 : 0; };
    // A macro is filled only in the edition it belongs to and otherwise stays as text: edition 2
    // fills qzv_brkdcode but leaves qzv_brkbcode. Edition 1 instead empties its own macros while
    // nobody is logged in, so "a=&b=" remains. Its second code is the MD5 text of the first.
    const struct
    {
        const char* edition;
        int status;
        std::string pattern, expected;
    } cases[] = {
        { "1", 1, "qzv_brkacode1 qzv_brkacode2", "ODgwMDAx " + MD5_Text("ODgwMDAx") },
        { "1", 0, "a=qzv_brkacode1&b=qzv_brkacode2", "a=&b=" },
        { "1", 1, "qzv_brkassocode", "" },
        { "7", 1, "qzv_brkbcode0", "qzv_brkbcode0" },
        { "7", 0, "qzv_brkbcode1", "qzv_brkbcode1" },
        { "7", 0, "qzv_brkbcode", "ODgwMDAxfHw=" },
        { "2", 0, "qzv_brkdcode qzv_brkbcode", "MTIzNDg4MDAwMQ== qzv_brkbcode" },
    };
    for (auto [edition, status, pattern, expected] : cases) {
        // Edition and status are set anew before each row, so the rows don't depend on one
        // another.
        Configure("Version", "NewJy", edition);
        tradeStatus = status;
        ExpandUrlMacros(pattern, nullptr);
        EXPECT_EQ(pattern, expected) << edition;
    }
}

TEST_F(Links, ModulesEncipherWhatTheirMacrosStandFor)
{
    text::SetField(g_loginRecord.account, "880001");
    g_loginRecord.branch = 12;
    tradeStatus = 1;
    T_Encrypt = [](const char* plain, int, char* out, int room, int, const char*) { return std::snprintf(out, room, "%.20s", plain); };
    T_Encode = [](const char* bytes, int length, char* out, int room, int) { return std::snprintf(out, room, "x%.*s", length, bytes); };
    getEncryptParameter = [](const char* branch, const char* account, const char*) {
        return Note(text::Format("%s,%s", branch, account)), "sealed";
    };
    UQJ_Login = [](int, const char*, const char*, int) { return 1; };
    UQJ_SetLoginType = [](const char*, int, HWND, int, int, int) { return 1; };
    UQJ_GetTgcToken = [](char* token) { return std::sprintf(token, "token"); };
    // Writes the edition to the settings first, since the same macro may be filled in one edition
    // and ignored in another.
    const auto expanded = [](const char* edition, std::string text) {
        Configure("Version", "NewJy", edition);
        ExpandUrlMacros(text, nullptr);
        return text;
    };
    EXPECT_EQ(expanded("5", "a=******"), "a=sealed");
    // The module receives the branch already filled up to four digits.
    EXPECT_EQ(Take(), "0012,880001");
    // The plain text has fixed widths: "T|", the branch in 4 places, a bar, the account in 12 and
    // a bar, which makes exactly the 20 characters that the stub keeps. In this edition the six
    // stars are no macro.
    EXPECT_EQ(expanded("10", "a=qzv_brkecode03&b=******"), "a=" + CUrlEncoder::Encode("xT|12  |880001      |") + "&b=******");
    EXPECT_EQ(expanded("0", "##qjtoken##"), "##qjtoken##");
    // The token macro stays as text until this option is set.
    g_oemOptions.QJBrokerVersion = 1;
    EXPECT_EQ(expanded("0", "##qjtoken##"), "token");

    CLinkSupervisor supervisor;
    supervisor.login.user = "reader";
    g_linkSupervisor = &supervisor;
    EXPECT_EQ(expanded("0", "u=qzv_secureuser"), "u=xreader");
    // The supervisor is a local object, so the global pointer must be cleared before the test
    // ends.
    g_linkSupervisor = nullptr;
}

// The client of this installation writes the file that it is asked for.
TEST_F(Links, TheInformationClientIsAskedForFilesByName)
{
    const std::string file = g_strUserPath + "stock_600000";
    // The part after .xml isn't in the name of the file that appears; fixfile below adds .pdf to
    // the name it gets.
    RunLinkCommand("f10fun_" + file + ".xml.kind");
    EXPECT_TRUE(files::Exists(file + ".xml"));
    RunLinkCommand("fixfile_" + file);
    EXPECT_TRUE(files::Exists(file + ".pdf"));
}

TEST_F(Links, WhatComesFromOutsideOpensOnlyTheWebAndLearnsNothingPersonal)
{
    // Gives the open page an instrument, which is what xxxxxx stands for.
    page.index = g_stockTable->GetCodeIndex("600000", Shanghai);
    OpenLink("http://a.cn/xxxxxx?qzv_username,qzv_password,$$$$,##homepath##", LinkInBrowser, Origin::Outside);
    // From outside only the instrument is filled in. Name, password, branch and home folder stay
    // as their macros.
    EXPECT_EQ(Take(), "desktop http://a.cn/600000?qzv_username,qzv_password,$$$$,##homepath##");
    // Neither a command of the program, a local file nor a bare command word may have an effect
    // from outside.
    for (const std::string& link : { std::string("http://q.test/ZXG"), g_strUserPath + "user.ini", std::string("brkginfo") })
        OpenLink(link, LinkInPage, Origin::Outside);
    EXPECT_EQ(Take(), "");

    // Other spellings of the program's own host count as well: capitals, a port, a user name
    // before the host and an encoded dot. So does a scheme that isn't the web's.
    for (const char* link : { "HTTP://Q.test/exe:a", "http://qzvwx.test:80/a", "http://a@q.test/a", "http://q%2Etest/a", "javascript:a" })
        EXPECT_FALSE(IsPlainWebAddress(link)) << "a list of titles would link to " << link;

    Configure("Other", "TrustedLinkHosts", "www.a.cn, 10.0.0.8:81");
    // The user folder now lies within the home folder, so its files must be told apart from the
    // installation's pages, although both share the beginning of their path.
    SetFolders(g_strHomePath, g_strHomePath + "T0002\\");
    for (const std::string& origin :
        { g_strHomePath + "webs\\main.htm", std::string("https://WWW.a.cn//x?y=/z"), std::string("http://10.0.0.8:81") })
        EXPECT_TRUE(IsTrustedOrigin(origin)) << origin;
    files::CreateFolder(g_strUserPath);
    // The link sits in the user folder but points to an installed page, and it is refused all the
    // same.
    std::filesystem::create_symlink("../webs/main.htm", files::NativePath(g_strUserPath + "link.htm"));
    // Also refused are a path that climbs out of the home folder, a longer host that merely begins
    // with a listed one, a backslash before an at sign, and an empty origin.
    for (const std::string& origin :
        { g_strUserPath + "tmp\\urgent.mht", g_strUserPath + "link.htm", g_strHomePath + "..\\a.htm", std::string("http://www.a.cn.b.cn/"),
            std::string("http://www.a.cn\\@b.cn/"), std::string("http://10.0.0.8/"), std::string("about:blank"), std::string() })
        EXPECT_FALSE(IsTrustedOrigin(origin)) << origin;
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(files::NativePath(g_strHomePath));
    // With this folder in place, the origin below, read as a relative path, would lead to
    // webs/main.htm. It must not be taken for that file.
    std::filesystem::create_directory("blob:null");
    EXPECT_FALSE(IsTrustedOrigin("blob:null/1#/../../webs/main.htm")) << "a page that another one has made";
    // The working folder belongs to the whole process, so later tests need it back.
    std::filesystem::current_path(before);
}

TEST_F(Links, NewsItemsHaveAddressesAndRollByTheirGroups)
{
    ini::SetText(g_strHomePath + "QzvRun.dat", "QzvRun", "IwContentPath", "http://n/");
    // The setting has to be written before this reads it.
    ReadContentPath();
    const struct
    {
        std::uint8_t kind;
        const char *named, *expected;
    } cases[] = { { 0, "", "http://n/20240/7.txt" }, { 2, "", "http://n/20240/7.mht" }, { 4, "a.pdf", "http://n/202/a.pdf" },
        { 3, "a.cn", "http://a.cn" }, { 3, "https://a.cn", "https://a.cn" } };
    for (const auto& [kind, named, expected] : cases) {
        TitleRecord item { .item = 7, .folder = 20240, .contentKind = kind };
        text::SetField(item.address, named);
        EXPECT_EQ(BuildInfoContentUrl(item), expected);
    }

    RollTitleGroups = { { { { .item = 1 } }, { { .item = 2 }, { .item = 3 } }, {}, { { .item = 4 } } } };
    // Marks the second group as slow, so items 2 and 3 go to the slow list while 1 and 4 stay in
    // the usual one. The empty third group adds nothing.
    g_infoProviders.rollInfoSlow[1] = 1;
    IndexInfoContentItems();
    ASSERT_EQ(InfoTitleList.size(), 2u);
    EXPECT_EQ(int { InfoTitleList[1].item }, 4);
    EXPECT_EQ(SlowInfoTitleList.size(), 2u);
    g_infoProviders = {};
    RollTitleGroups = {};
    // Indexing the emptied groups clears both lists for later tests.
    IndexInfoContentItems();
}

} // namespace
