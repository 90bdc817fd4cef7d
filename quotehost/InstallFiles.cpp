// What the terminal reads from its install folder before anything else: where its hosts are, how it is dressed, which
// markets it shows.

#include "data/records/TemplateRecords.h"
#include "modules/api/CwDataLink.h"
#include "modules/utilkit/Keys.h"
#include "modules/utilkit/QzvIni.h"
#include "modules/wire/Wire.h"
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/ShippedFile.h"

namespace
{

// The templates of indicators that a new user begins with; none has a period.
constexpr TemplateRecord FirstTemplates[] = {
    { "趋势", 4, 0, { "MA", "VOL", "MACD", "DMI" } },
    { "短线", 4, 0, { "EXPMA", "VOL", "KDJ", "RSI" } },
};

// One section with a single host, this computer; only the section's name and the port differ.
// HostNum must match the numbered keys. The text ends with a line break, so that sections can be
// joined.
std::string HostList(const char* section, int port)
{
    return text::Format(
        "[%s]\r\nHostNum=1\r\nPrimaryHost=0\r\nHostName01=本地行情主站\r\nIPAddress01=127.0.0.1\r\nPort01=%d\r\n", section, port);
}

std::string MainConfiguration()
{
    // ChatAreaNum has to match the numbered pairs that follow, here 01 to 03.
    constexpr char assistTabs[] = "[Integrity]\r\nChatAreaNum=3\r\nHasObserver=1\r\n"
                                  "ChatAreaStr01=信息地雷\r\nAreaType01=4\r\n"
                                  "ChatAreaStr02=投资日记\r\nAreaType02=6\r\n"
                                  "ChatAreaStr03=交易委托\r\nAreaType03=9\r\n";
    // The hosts share one address and are told apart by their ports alone.
    return HostList("HQHOST", wire::MainPort) + HostList("DSHOST", wire::SecondPort)
        + text::Format("[CWSYS]\r\nCWHostNum=1\r\nCWHost01=127.0.0.1\r\nCWPort01=%d\r\n", CwUsualPort)
        + "[Other]\r\nHasDS=1\r\nVersion_Title=Quelmar证券分析交易系统\r\n[Version]\r\nPaperTrade=1\r\nHasTL=2\r\n" + assistTabs;
}

std::string AdvancedHosts() { return HostList("L2HOST", wire::MainPort) + HostList("DSHOST", wire::SecondPort); }

std::string ExtendedMarkets()
{
    // The two lists run in parallel: the first name belongs to the first market number, so 47 is
    // shown as 中金所期货. Both must have the same length.
    struct Group
    {
        const char* name;
        const char* markets;
        const char* names;
    };
    constexpr Group groups[] = {
        { "期货", "47,28,29,30", "中金所期货,郑州商品,大连商品,上海期货" },
        { "香港", "31,48,27,32", "香港主板,香港创业板,香港指数,香港权证" },
        { "基金", "33,34", "开放式基金,货币型基金" },
        { "环球", "12,10", "国际指数,基本汇率" },
    };
    // [GUISet] has to come last, because the loop adds its keys to the end of this text.
    std::string text =
        "[OEM]\r\nDSOEMName=扩展行情\r\nHasHKMarket=1\r\nHasGZQHMarket=1\r\nHasFundMarket=1\r\nHasGlobalZSMarket=1\r\n[GUISet]\r\n";
    int number = 0;
    for (const auto& group : groups) {
        // Raised before use, so the keys start at 01: the first group gives GUIMarket01=期货.
        ++number;
        text += text::Format("GUIMarket%02d=%s\r\nGUIMarketSet%02d=%s\r\nGUIMarketName%02d=%s\r\n", number, group.name, number,
            group.markets, number, group.names);
    }
    return text;
}

// Every packed file uses the same pass phrase.
std::string Pack(std::string_view text) { return PackQzvIni(text, GetQzvIniPassPhrase()); }

} // namespace

std::vector<CMarketFiles::NamedFile> CMarketFiles::InstallFiles()
{
    // The first three are handed out as they are made, those with Pack() in packed form.
    // PriPack_def.dat is the memory of FirstTemplates byte for byte, so the layout of
    // TemplateRecord is the format of that file.
    std::vector<NamedFile> files {
        { "Revazez.dll", MainConfiguration() },
        { "dsmarket.dat", ExtendedMarkets() },
        { "incon.dat", Classifications() },
        { "PriPack_def.dat", std::string(reinterpret_cast<const char*>(FirstTemplates), sizeof FirstTemplates) },
        { "uioptions.dll",
            Pack("[EMBUI]\r\nLogoMaxPassordLen=30\r\nLogoMaxAuthPassLen=30\r\nCustomQsZXTree=1\r\nForceShowSwitchV=1\r\n"
                 "CanUpDownZXG=1\r\nUpDownZXGInJy=1\r\nWenxHttp=http://127.0.0.1:7780\r\n") },
        { "cmddiy.dai", Pack("[CMD]\r\nCmdNum=0\r\n") },
        { "qzvcomte.dat", Pack(AdvancedHosts()) },
        { "qscomte.dat", Pack(HostList("VIPHOST", wire::MainPort)) },
    };
    // The shipped files are copied into strings of their own and follow the made ones.
    for (const CShippedFile* shipped : CShippedFile::All())
        files.push_back({ std::string(shipped->name), std::string(shipped->bytes) });
    return files;
}
