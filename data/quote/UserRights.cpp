#include "data/quote/UserRights.h"

#include "data/quote/LinkWindows.h"
#include "data/quote/OemOptions.h"
#include "data/quote/SessionWatch.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Base.h"

namespace
{

constexpr int WindowSeconds = 20;
constexpr int MostAttempts = 8;

std::uint64_t g_windowStart = 0; // since when attempts are counted; 0: there was none
int g_attempts = 0;

std::string g_openRights; // of the host that was signed in to last

void AddOpenRights()
{
    const auto has = [](char letter) { return g_openRights.find(letter) != std::string::npos; };
    g_UserRights.shanghaiPush |= has('A');
    g_UserRights.shenzhenPush |= has('B');
    g_UserRights.mainForce |= has('E');
    g_UserRights.hongKong |= has('H');
    g_UserRights.warrantBook |= has('S');
}

} // namespace

int ParseUserRightLetters(std::string_view text, int editionLevel)
{
    const auto has = [&](char letter) { return text.find(letter) != std::string_view::npos; };
    auto& rights = g_UserRights;
    rights.shanghaiPush = rights.shenzhenPush = rights.hongKong = rights.extraMarkets = rights.warrantBook = rights.mainForce = 0;
    if (g_state.isHongKongEdition) {
        rights.hongKong = has('H');
        rights.extraMarkets = rights.hongKong && has('P');
        return rights.hongKong;
    }
    if (text.empty()) {
        rights.shanghaiPush = 1;
        return 1;
    }
    rights.shanghaiPush = has('A');
    rights.shenzhenPush = has('B');
    if (editionLevel > 1)
        return 1;
    rights.warrantBook = has('S');
    rights.mainForce = has('E');
    return 1;
}

void RenewUserRights(std::string_view text)
{
    const int shanghai = g_UserRights.shanghaiPush, shenzhen = g_UserRights.shenzhenPush;
    ParseUserRightLetters(text);
    if (g_bLevel2Login)
        return;
    g_UserRights.shanghaiPush = shanghai;
    g_UserRights.shenzhenPush = shenzhen;
    AddOpenRights();
}

void GrantOpenRights(std::string_view letters)
{
    g_openRights = letters;
    AddOpenRights();
}

bool HasRight(int letter)
{
    const UserRightsRecord& rights = g_UserRights;
    const std::pair<int, int> all[] = { { 0, 1 }, { 'A', rights.shanghaiPush }, { 'B', rights.shenzhenPush }, { 'H', rights.hongKong },
        { 'P', rights.extraMarkets }, { 'S', rights.warrantBook }, { 'E', rights.mainForce } };
    return std::ranges::any_of(all, [letter](const auto& right) { return right.first == letter && right.second != 0; });
}

int HasExtendedQuoteRights()
{
    const auto& options = g_oemOptions;
    return options.VBarURLNum > 0 || g_UserRights.extendedQuotes || options.HasGraphTS || options.ForceShowSwitchV;
}

int TabCountForRights() { return g_UserRights.extendedQuotes || g_oemOptions.HasGraphTS ? 4 : 3; }

int IsQuoteLinkLive()
{
    if (!g_bLevel2Login || !g_bHqConnected || !g_hMainWnd)
        return 1;
    return g_sessionWatch.IsRunning() && g_sessionWatch.IsSessionActive();
}

int LoadOemResourceName() { return !ini::GetText(g_strHomePath + "uioptions.dll", "EMBUI", "ResDllName").empty(); }

int ThrottleConnectAttempts()
{
    constexpr int perSecond = 1000;
    const std::uint64_t now = GetTickCount() / perSecond; // the clock may be set back
    if (g_windowStart == 0)
        g_windowStart = now;
    const auto passed = now - g_windowStart;
    if (passed < WindowSeconds && g_attempts > MostAttempts)
        return 1;
    ++g_attempts;
    if (passed > WindowSeconds)
        ResetConnectThrottle();
    return 0;
}

void ResetConnectThrottle()
{
    g_windowStart = 0;
    g_attempts = 0;
}
