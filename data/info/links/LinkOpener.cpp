#include "data/info/links/LinkOpener.h"

#include "data/bridge/ModuleEntries.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/web/PageFiles.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkWindows.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/base/WebAddress.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int DeepQueryEdition = 11;
constexpr std::string_view DeepQueryMarker = "qzvcmd=9999";

std::string_view CommandOf(std::string_view link)
{
    return link.substr(BeginsWith(link, InternalLinkPrefix) ? InternalLinkPrefix.size() : ShortInternalLinkPrefix.size());
}

bool IsOwnLink(std::string_view link) { return IsInternalLink(link) || BeginsWith(link, NoticeLinkPrefix); }

// ---- Pages that one broker shows only to those who are signed in to trading

enum class Obstacle { None, NoLogin, Locked };

Obstacle FindObstacle(std::string_view address)
{
    const bool checksStatus = text::Find(address, "checkstatus") != address.npos;
    const bool wantsLogin = checksStatus || text::Find(address, "nologin") != address.npos;
    if (!wantsLogin || !BeginsWith(address, "http") || !GetEditionNumber("Version", "CheckLinkLogin"))
        return Obstacle::None;
    if (!IsTradeSignedIn())
        return Obstacle::NoLogin;
    return checksStatus && IsTradeLocked() ? Obstacle::Locked : Obstacle::None;
}

bool IsHeldUp(std::string_view address)
{
    const Obstacle obstacle = FindObstacle(address);
    if (obstacle == Obstacle::None)
        return false;
    const char* question = obstacle == Obstacle::NoLogin ? "浏览该页面需要登录交易。\r\n\r\n您没有登录交易，是否现在就登录？"
                                                         : "您的交易已经锁定了，请您解锁后再浏览该页面！\r\n\r\n是否现在就解除锁定？";
    static bool isAsking = false; // a page may have many such frames
    if (std::exchange(isAsking, true))
        return true;
    if (ShowMessageBox(g_hMainWnd, question, MB_OKCANCEL | MB_ICONWARNING) == IDOK)
        PostFrameCommand(CommandTrade);
    isAsking = false;
    return true;
}

void HandToTradeClient(std::string_view link)
{
    if (TC_CallExtrenURL)
        TC_CallExtrenURL(std::string(link).c_str());
}

bool OpenOwnWindow(CWnd* window, std::string_view link)
{
    const size_t marker = text::Find(link, DeepQueryMarker);
    if (marker != link.npos && marker > 0 && GetTradeEdition() == DeepQueryEdition) {
        if (window)
            window->PostMessage(WM_SHOW_DEEP_QUERY, 1);
        return true;
    }
    const bool isFirst = text::EqualNoCase(link, "brkginfo");
    if (!isFirst && !text::EqualNoCase(link, "brkfinfo"))
        return false;
    PostFrameCommand(isFirst ? CommandFirstTradeWindow : CommandFirstTradeWindow + 1);
    return true;
}

void ShowAddress(CWnd* window, std::string address, int mode, Origin origin)
{
    if (const std::string shipped = g_strHomePath + "webs\\"; BeginsWith(address, shipped))
        address.replace(0, shipped.size(), PrepareWebPages()); // in the colours of now
    if (window && mode == LinkInPage) {
        WebInfoViewUrl = address;
        WebInfoViewOrigin = origin;
        window->SendMessage(WM_SHELL_FUNCTION, WebInfoPane, -1);
    } else if (window && mode == LinkInWindow) {
        PopupLinkTitle = g_state.productName + "信息";
        PopupLinkUrl = address;
        PopupLinkOrigin = origin;
        window->SendMessage(WM_SHOW_POPUP_BROWSER, 1);
    } else if (g_shell.open && !CheckTerminalMode()) {
        g_shell.open(address);
    }
}

// A link elsewhere that leads to a file of the folder isn't inside: what the page has from beside it is somebody else's.
bool IsInside(std::string_view path, std::string_view folder)
{
    std::error_code error;
    const std::filesystem::path file = files::NativePath(path), holder = std::filesystem::weakly_canonical(file.parent_path(), error);
    const std::filesystem::path below =
        (holder / file.filename()).lexically_relative(std::filesystem::weakly_canonical(files::NativePath(folder), error));
    return file.is_absolute() && !folder.empty() && !below.empty() && *below.begin() != ".."; // else it may be any address
}

bool IsNamedByEdition(std::string_view address)
{
    const std::string site = GetSite(address);
    const std::string hosts = GetEditionText("Other", "TrustedLinkHosts"); // "www.a.cn,10.0.0.8:8080"
    const auto names = [&site](std::string_view host) { return text::EqualNoCase(text::Trim(host), site); };
    return !site.empty() && std::ranges::any_of(text::Split(hosts, ','), names);
}

const LifeStep servesLinks(LifeStep::AfterSettings, 0, [] {
    g_shell.openLink = [](std::string_view link, int mode, Origin origin) {
        OpenLink(CWnd::FromHandle(g_hMainWnd), std::string(link), mode, origin);
    };
});

} // namespace

void OpenLink(CWnd* window, std::string text, int mode, Origin origin)
{
    const bool isOwn = origin == Origin::Own;
    if (text.empty() || (!isOwn && (!IsWebAddress(text) || IsOwnLink(text))))
        return;
    if (IsInternalLink(text))
        return RunLinkCommand(CommandOf(text));
    if (BeginsWith(text, NoticeLinkPrefix))
        return IsTradeSignedIn() ? HandToTradeClient(text) : TellTradeLoginIsMissing();
    if (IsHeldUp(text) || (isOwn && OpenOwnWindow(window, text)))
        return;
    if (IsActiveViewValid() || (window && mode == LinkInWindow))
        ExpandForActiveCode(text, origin);
    if (!text.empty())
        ShowAddress(window, text, mode, origin);
}

void ExpandForActiveCode(std::string& text, Origin origin)
{
    ExpandUrlMacros(text, g_stockTable->GetCodeRecord(GetActiveViewCodeIndex()), origin);
}

bool IsLinkOfProgram(std::string_view address) { return IsOwnLink(address) || FindObstacle(address) != Obstacle::None; }

bool HandleLinkUrl(std::string_view address, Origin origin)
{
    if (!IsOwnLink(address)) {
        constexpr std::uint64_t restMilliseconds = 3000; // a page may try again and again
        static std::uint64_t answered = 0;
        if (FindObstacle(address) == Obstacle::None)
            return false;
        if (GetTickCount() - answered > restMilliseconds) {
            IsHeldUp(address);
            answered = GetTickCount();
        }
        return true;
    }
    if (origin != Origin::Own)
        return true;
    if (IsInternalLink(address))
        RunLinkCommand(CommandOf(address));
    else
        HandToTradeClient(address);
    return true;
}

// Its pages have a stand-in where the installation can't be written. The user's folder may lie inside the installation, and holds what
// hosts have sent.
bool IsTrustedOrigin(std::string_view origin)
{
    if (IsWebAddress(origin))
        return IsNamedByEdition(origin);
    const bool isInstalled = IsInside(origin, g_strHomePath) || IsInside(origin, userfiles::WritablePath(g_strHomePath + "webs\\"));
    return isInstalled && !IsInside(origin, g_strUserPath);
}
