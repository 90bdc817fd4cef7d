#include "data/quote/MainConfig.h"

#include "data/ids/FrameCommands.h"
#include "data/quote/HostLists.h"
#include "data/quote/QuoteConnection.h"
#include "data/quote/SettingsSource.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "modules/utilkit/Keys.h"
#include "modules/wire/Wire.h"
#include "platform/base/Base.h"
#include "platform/base/Secrets.h"

#include <utility>

namespace
{

// Names that lead nowhere outside: an installation that runs its service fills in its own.
constexpr char makerAddress[] = "http://www.quelmar.test";
constexpr char makerForum[] = "http://bbs.quelmar.test";
constexpr char makerHongKong[] = "http://www.quelmar.test/hk";
constexpr char makerRegister[] = "http://www.quelmar.test/register";

enum class File { Main, UserCommon, SystemCommon };

struct TextKey
{
    const char* section;
    const char* key;
    size_t buffer;
    const char* missing; // where the file has no such key
    const char* instead; // of an empty text
    std::string MainConfig::*field;
};
constexpr TextKey texts[] = {
    { "Other", "Corp", 48, "访问网站", "", &MainConfig::companyCaption },
    { "Other", "CorpWeb", 250, makerAddress, "", &MainConfig::companyAddress },
    { "Other", "ForumURL", 250, "", makerForum, &MainConfig::forumAddress },
    { "Other", "WebInfoURL", 250, "", "", &MainConfig::webInformation },
    { "Other", "OtherBtURL", 250, "", "", &MainConfig::otherButtonAddress },
    { "Other", "UserGuideBtURL", 250, "", "", &MainConfig::userGuideAddress },
    { "Other", "BuyRealHKURL", 250, "", makerHongKong, &MainConfig::realHongKongAddress },
    { "Other", "TitleName", 78, "Quelmar证券分析交易系统", "", &MainConfig::titleName },
    { "Other", "HelpURL", 250, "", "", &MainConfig::helpAddress },
    { "UserHost", "GuestLogin_Str", 18, "浏览用户", "", &MainConfig::guestCaption },
    { "UserHost", "RegisterLogin_Str", 18, "注册用户", "", &MainConfig::registeredCaption },
    { "UserHost", "Web_RegisterURL", 198, "", makerRegister, &MainConfig::registerAddress },
    { "UserHost", "Web_UserInfoURL", 198, "", makerRegister, &MainConfig::userInformationAddress },
    { "UserHost", "CheckUserURL", 198, "", "", &MainConfig::checkUserAddress },
    { "Other", "AboutURL", 250, "", "", &MainConfig::aboutAddress },
    { "Other", "Version_Title", 38, "", "QzvW", &MainConfig::versionTitle },
    { "Other", "BrokerProduct", 11, "", "", &MainConfig::brokerProduct },
    { "Other", "OtherFileName", 38, "", "customcfg_qzv.zip", &MainConfig::brokerPackage },
    { "Other", "CacheFileName", 38, "", "", &MainConfig::cacheFile },
    { "Other", "CacheFileName2", 38, "", "", &MainConfig::secondCacheFile },
    { "EXTERN", "AlongPathFile", 78, "", "", &MainConfig::alongProgram },
    { "EXTERN", "HKey_Path", 178, "", "", &MainConfig::f11RegistryPath },
    { "EXTERN", "HKey_KeyString", 178, "", "", &MainConfig::f11RegistryValue },
    { "EXTERN", "HKey_RunParam", 178, "", "", &MainConfig::f11Parameter },
    { "EXTERN", "HKey_MenuName", 38, "F11资讯程序", "", &MainConfig::f11MenuName },
    { "EXTERN", "HKey_ErrorInfo", 178, "", "", &MainConfig::f11ErrorText },
};

struct NumberKey
{
    const char* section;
    const char* key;
    int missing;
    int MainConfig::*field;
    File file = File::Main;
};
constexpr NumberKey numbers[] = {
    { "INFOHOST", "Info", 0, &MainConfig::usesInformationHost },
    { "QZVPROXY", "HasQzvProxy", 0, &MainConfig::hasRelay },
    { "Other", "RiskPost", 1, &MainConfig::showsRiskNotice },
    { "Other", "AutoConnectIn", 0, &MainConfig::connectsInformation },
    { "Other", "UseDS", 0, &MainConfig::usesExtendedMarkets, File::SystemCommon },
    { "Other", "ShowVersoin", 1, &MainConfig::showsVersion },
    { "Other", "HasBigToolBar", 0, &MainConfig::hasBigToolBar },
    { "Other", "AutoHideToolBar", -1, &MainConfig::hidesToolBar }, // -1: where there is a big one
    { "Version", "CustomMenu", 0, &MainConfig::hasCustomMenu },
    { "Other", "RestRightBtn", 0, &MainConfig::restoresRightButton },
    { "Other", "EveryFirstHost", 0, &MainConfig::everyFirstHost },
    { "UserHost", "GuestLogin", 1, &MainConfig::offersGuest },
    { "UserHost", "RegisterLogin", 1, &MainConfig::offersRegistered },
    { "UserHost", "EnableUserName", 1, &MainConfig::enablesUserName },
    { "Other", "HasUserHost", 1, &MainConfig::hostChecksUsers },
    { "Other", "NoUrgent", 0, &MainConfig::noUrgentNotices },
    { "Other", "NoAutoup", 0, &MainConfig::noUpgrades },
    { "Other", "HasWebInfo", 1, &MainConfig::hasWebInformation },
    { "Other", "HintSwitch", 1, &MainConfig::asksForOtherHost },
    { "Other", "RandSwitch", 0, &MainConfig::drawsHosts },
    { "Other", "NetErrorReLogin", 1, &MainConfig::signsInAfterErrors },
    { "UserHost", "VezizWtOnlyTXMM", 0, &MainConfig::onlySecondPassword },
    { "Other", "ForbidOtherHost", 0, &MainConfig::forbidsOtherHosts },
    { "Other", "ReConnectNum", 0, &MainConfig::sameHostRetries },
    { "Other", "LogoTimeOut", 8, &MainConfig::timeOutSeconds },
    { "Other", "WhichAutoUpInfo", 2, &MainConfig::upgradeInformation },
    { "Other", "DebugMode", 0, &MainConfig::isDebugMode },
    { "Integrity", "HasObserver", 0, &MainConfig::hasObserver },
    { "EXTERN", "AlongJy", 0, &MainConfig::startsTradeAlong },
    { "EXTERN", "AlongOpenWT", 0, &MainConfig::opensTradeAlong },
    { "EXTERN", "ZodovIrazODAdud", 0, &MainConfig::startsInformationAlong },
    { "Other", "ShortRefreshHQ", 0, &MainConfig::shortRefresh },
    { "Other", "CanDown", 1, &MainConfig::canDownload },
    { "Other", "CXMode", 0, &MainConfig::queryOnlyTrade, File::UserCommon },
    { "Other", "NLB", 0, &MainConfig::findsFastestHost, File::SystemCommon },
};

struct LinkKeys
{
    const char* section;
    const char* name;
    const char* address;
    size_t nameBuffer;
    size_t addressBuffer;
    MainConfig::Link MainConfig::*field;
};
constexpr LinkKeys links[] = {
    { "EXTERN", "F11WebPageName", "F11WebPageURL", 64, 260, &MainConfig::f11Page },
    { "Other", "EmailStr", "EmailURL", 48, 250, &MainConfig::email },
    { "Other", "HelpWebStr", "HelpWebURL", 48, 250, &MainConfig::helpPage },
    { "Other", "AddZxStr", "AddZxURL", 48, 250, &MainConfig::extraInformation },
};

constexpr int webPageRoom = 20;
constexpr int longestTimeOut = 120; // a wild value must not make the login wait for hours

void ReadWebPages(const CSettingsSource& main)
{
    const CSettingsSource own(UserFile());
    const auto& from = own.Text("EXTERN", "WebPageURL0", 260).empty() ? main : own;
    g_mainConfig.webPages.clear();
    for (int i = 0; i < webPageRoom; ++i) {
        MainConfig::Link page { from.Text("EXTERN", text::Format("WebPageName%d", i), 64),
            from.Text("EXTERN", text::Format("WebPageURL%d", i), 260) };
        if (page.name.empty() || page.address.empty())
            break;
        g_mainConfig.webPages.push_back(std::move(page));
    }
}

void ReadChatAreas(const CSettingsSource& main)
{
    constexpr int room = 19;
    auto& config = g_mainConfig;
    config.chatAreas.clear();
    config.hasChatSpecial = 0;
    const int count = main.Number("Integrity", "ChatAreaNum", 1);
    for (int i = 1; i <= (count <= room ? count : 0); ++i) {
        const int kind = main.Number("Integrity", text::Format("AreaType%02d", i)) & 0xFF;
        if (kind != 2 && kind != 4 && kind != 6 && kind != 9)
            continue;
        const std::string both = main.Text("Integrity", text::Format("ChatAreaStr%02d", i), 200); // "caption|address"
        const size_t bar = std::min(text::Find(both, '|'), both.size());
        config.chatAreas.push_back({ both.substr(0, bar), kind, both.substr(std::min(bar + 1, both.size())) });
        config.hasChatSpecial |= kind == 9;
    }
}

void ReadButtons(const CSettingsSource& main)
{
    constexpr int room = 20;
    auto& buttons = g_mainConfig.buttons;
    buttons.clear();
    const int count = main.Number("VitalBtn", "BtnNum");
    for (int i = 1; i <= (count <= room ? count : 0); ++i) {
        const int type = main.Number("VitalBtn", text::Format("BtnType%02d", i));
        buttons.push_back({ main.Text("VitalBtn", text::Format("BtnStr%02d", i), 48), type, CommandOfCustomButton(type),
            main.Text("VitalBtn", text::Format("BtnExecFile%02d", i), 178) });
    }
}

// Passwords that older versions left in the clear are enciphered at once.
std::string ReadProxyPassword(const CSettingsSource& own)
{
    const std::string stored = ini::GetText(UserCommonFile(), "PROXY", "ProxyPass");
    if (stored.empty())
        return {};
    if (const auto revealed = secrets::Reveal(stored))
        return *revealed;
    const std::string plain = own.Text("PROXY", "ProxyPass", 99);
    if (const std::string hidden = secrets::Protect(plain); !hidden.empty())
        ini::SetText(UserCommonFile(), "PROXY", "ProxyPass", hidden);
    return plain;
}

void ReadProxies(const CSettingsSource& main)
{
    ProxySettings settings {};
    LoadUserHostLists({ .relays = &settings, .path = EditionFile() });
    settings.relayCount = 1;
    while (settings.relayCount < std::size(settings.relayAddress) && settings.relayAddress[settings.relayCount][0])
        ++settings.relayCount;

    const CSettingsSource own(UserCommonFile());
    const int chosen = own.Number("QZVPROXY", "Primary");
    settings.relayChosen = static_cast<std::uint8_t>(chosen >= 0 && chosen < settings.relayCount ? chosen : 0);
    settings.useRelay = own.Number("QZVPROXY", "buse") && main.Number("QZVPROXY", "HasQzvProxy");
    settings.hasProxy = own.Number("PROXY", "HasProxy");
    const int kind = own.Number("PROXY", "SockType", 2);
    settings.sockType = static_cast<std::uint8_t>(kind >= 0 && kind <= 2 ? kind : 0);
    settings.proxyPort = own.Number("PROXY", "ProxyPort", 80);
    text::SetField(settings.proxyAddress, own.Text("PROXY", "ProxyIP", 99));
    text::SetField(settings.proxyUser, own.Text("PROXY", "ProxyUser", 99));
    text::SetField(settings.proxyPassword, ReadProxyPassword(own));
    g_ProxySettings = settings;
    g_bUseSpecNet = own.Number("Other", "UseSpecNet");
}

// An edition may name the one host of its extended markets; the user's list then plays no part.
void ReadFixedExtendedHost(const CSettingsSource& main)
{
    const std::string address = main.Text("Version", "FixedDSHost", sizeof DsHosts.address[0]);
    g_mainConfig.hasFixedExtendedHost = !address.empty();
    if (address.empty())
        return;
    DsHosts = { .count = 1 };
    text::SetField(DsHosts.name[0], address);
    text::SetField(DsHosts.address[0], address);
    DsHosts.port[0] = static_cast<std::uint16_t>(main.Number("Version", "FixedDSPort", wire::SecondPort));
}

// An edition that names its broker's package itself is upgraded by that broker alone.
void ReadFixedPackage(const CSettingsSource& main)
{
    constexpr size_t nameBuffer = 38;
    const std::string package = main.Text("Version", "FixedOtherFileName", nameBuffer);
    if (package.empty())
        return;
    g_mainConfig.brokerPackage = package;
    g_mainConfig.noUpgrades = 1;
}

void ReadHostTables(const CSettingsSource& main)
{
    const std::string phrase = GetQzvIniPassPhrase();
    for (const int kind : { UserHostList, AdvancedHostList, AdvancedDsHostList })
        LoadHostLists(kind, 0, phrase);
    LoadHostLists(VipHostLists, 1, phrase);
    L2Hosts.primaryHost = ClampHostIndex(L2Hosts, main.Number("OTHERHOST", "L2PrimaryHost"));
    SsDsHosts.primaryHost = ClampHostIndex(SsDsHosts, main.Number("OTHERHOST", "SSDSPrimaryHost"));
    LoadUserHostLists({ .quotes = &HqHosts, .extended = &DsHosts, .withPrimaries = true, .path = EditionFile() });
    if (HqHosts.count == 0)
        ShowMessageBox(0,
            "不能找到主站设置文件,可能原因:\r\n1.快捷方式的起始位置不正确.\r\n2:操作系统被某些恶意程序损坏.\r\n3:程序文件被破坏",
            MB_ICONERROR);
    ReadFixedExtendedHost(main);
    if (DsHosts.count == 0)
        g_state.hasExtendedMarkets = false;
}

void ReadMarketSetsOnce()
{
    static bool isRead = false;
    if (std::exchange(isRead, true))
        return;
    LoadDsMarketOptions();
    LoadGuiMarketSets(g_strHomePath + "dsmarket.dat");
}

} // namespace

int CommandOfCustomButton(int type)
{
    switch (type) {
    case 1:
    case 11: return CommandNews;
    case 2: return CommandTrade;
    case 3: return CommandBasicData;
    case 4: return CommandDownloadData;
    case 5: return CommandInfoMines;
    case 6: return CommandCalculator;
    case 7: return CommandDeepQuery;
    case 9: return CommandDisconnect;
    case 10: return CommandMyLayouts;
    default: return 0;
    }
}

void ReadSavedUser()
{
    const auto read = [](const std::string& file, const char* missing) {
        const CSettingsSource from(file);
        g_mainConfig.userName = from.Text("USER", "UserName", 49, missing);
        g_mainConfig.savesPassword = from.Number("USER", "SavePass") != 0;
        return !g_mainConfig.userName.empty();
    };
    if (!read(UserCommonFile(), ""))
        read(EditionFile(), GuestName);
}

void SaveUser()
{
    ini::CBatch batch(UserCommonFile());
    ini::SetText(UserCommonFile(), "USER", "UserName", g_mainConfig.userName);
    ini::SetInt(UserCommonFile(), "USER", "SavePass", g_mainConfig.savesPassword != 0);
}

void ReadMainConfig()
{
    auto& config = g_mainConfig;
    ReadSavedUser();
    const CSettingsSource main(EditionFile()), userCommon(UserCommonFile()), systemCommon(SystemCommonFile());
    ReadHostTables(main);
    ReadMarketSetsOnce();
    for (const auto& key : numbers) {
        const auto& from = key.file == File::Main ? main : key.file == File::UserCommon ? userCommon : systemCommon;
        config.*key.field = from.Number(key.section, key.key, key.missing);
    }
    for (const auto& key : texts) {
        auto& value = config.*key.field;
        value = main.Text(key.section, key.key, key.buffer, key.missing);
        if (value.empty())
            value = key.instead;
    }
    for (const auto& key : links)
        config.*key.field = { main.Text(key.section, key.name, key.nameBuffer), main.Text(key.section, key.address, key.addressBuffer) };
    ReadFixedPackage(main);
    ReadWebPages(main);
    ReadChatAreas(main);
    ReadButtons(main);
    ReadProxies(main);

    if (config.timeOutSeconds < 1)
        config.timeOutSeconds = 8;
    config.timeOutSeconds = std::min(config.timeOutSeconds, longestTimeOut);
    if (g_state.terminalMode)
        config.canDownload = 0;
    config.savesPassword = config.lastLoginType = 0;
    if (g_bLevel2Login) {
        config.hostChecksUsers = config.offersRegistered = 1;
        config.offersGuest = 0;
    }
    g_state.productTitle = config.versionTitle;
    g_state.helpAddress = config.helpAddress;
}

void SaveHostChoices()
{
    SaveUser();
    {
        ini::CBatch batch(EditionFile());
        SavePreferredHost(HqHosts);
        ini::SetInt(EditionFile(), "OTHERHOST", "L2PrimaryHost", L2Hosts.primaryHost);
        ini::SetInt(EditionFile(), "OTHERHOST", "SSDSPrimaryHost", SsDsHosts.primaryHost);
    }
    ini::SetInt(SystemCommonFile(), "Other", "NLB", g_mainConfig.findsFastestHost != 0);
}

void SetAdvancedQuoteMode(int on)
{
    g_bLevel2Login = on != 0;
    g_mainConfig.hostChecksUsers = on != 0;
    if (on)
        g_mainConfig.lastLoginType = 1;
}

std::string GetAdvancedClientName() { return g_bLevel2Login ? "qzvlevel2" : "qzv"; }
