#pragma once

// What Revazez.dll and the user's own files say of hosts, proxies, web addresses and the login. The login reads it anew each
// time it opens; everybody reads g_mainConfig.

#include <string>
#include <string_view>
#include <vector>

struct MainConfig
{
    struct Link
    {
        std::string name;
        std::string address;
    };
    struct ChatArea
    {
        std::string name;
        int type;
        std::string address;
    };
    struct CustomButton
    {
        std::string caption;
        int type;
        int command; // to the main frame; 0: it runs the program
        std::string program;
    };

    int usesInformationHost = 0;
    std::vector<Link> webPages;
    Link f11Page, email, helpPage, extraInformation;

    // Addresses and texts
    std::string companyCaption, companyAddress, forumAddress, webInformation, otherButtonAddress, userGuideAddress;
    std::string realHongKongAddress, helpAddress, aboutAddress, registerAddress, userInformationAddress, checkUserAddress;
    std::string titleName;    // of the main window and the login
    std::string versionTitle; // of message boxes
    std::string guestCaption, registeredCaption;
    std::string brokerPackage, cacheFile, secondCacheFile;
    std::string brokerProduct; // under which a broker's edition asks for its upgrades
    std::string alongProgram;
    std::string f11RegistryPath, f11RegistryValue, f11Parameter, f11MenuName, f11ErrorText;

    int hasBigToolBar = 0, hidesToolBar = 0, hasCustomMenu = 0;
    bool ToolBarHides() const { return hidesToolBar < 0 ? hasBigToolBar : hidesToolBar; }
    int showsRiskNotice = 1, connectsInformation = 0, usesExtendedMarkets = 0, showsVersion = 1, restoresRightButton = 0;
    int everyFirstHost = 0, offersGuest = 1, offersRegistered = 1, enablesUserName = 1, hostChecksUsers = 1;
    int noUrgentNotices = 0, hasWebInformation = 1;
    int asksForOtherHost = 1, drawsHosts = 0, signsInAfterErrors = 1, onlySecondPassword = 0, forbidsOtherHosts = 0;
    int sameHostRetries = 0;
    int timeOutSeconds = 8; // of the connect and of the login's answer
    int noUpgrades = 0, upgradeInformation = 2, isDebugMode = 0, shortRefresh = 0, canDownload = 1;
    int startsTradeAlong = 0, opensTradeAlong = 0, startsInformationAlong = 0;
    int hasChatSpecial = 0; // an area of type 9
    int hasObserver = 0;    // a last area with the observer's news

    std::vector<ChatArea> chatAreas;
    std::vector<CustomButton> buttons;

    int hasFixedExtendedHost = 0;
    int hasRelay = 0;
    int queryOnlyTrade = 0; // CXMode

    // Who signs in to quotes
    std::string userName = "GUEST";
    int savesPassword = 0;
    int lastLoginType = 0;    // 1: as a user with a name
    int findsFastestHost = 0; // NLB
};
inline MainConfig g_mainConfig;
inline constexpr char GuestName[] = "GUEST";
inline constexpr char ProgramVersion[] = "5.81";

void ReadSavedUser();
void SaveUser();
void ReadMainConfig(); // host tables, extended-market options, proxies, everything above
void SaveHostChoices();

// Advanced quotes of a Level-2 account: the host checks its users then.
void SetAdvancedQuoteMode(int on);
std::string GetAdvancedClientName(); // for the user-data module

int CommandOfCustomButton(int type); // to the main frame; 0: none
