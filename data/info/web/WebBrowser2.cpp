#include "data/info/web/WebBrowser2.h"

#include "data/info/links/LinkSettings.h"
#include "data/pages/BrowserKeys.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/WebAddress.h"

// The link as its page wrote it. An address of the web inside it keeps its percent codes, but for the "#" of macros.
static std::string AsWritten(const BrowserLink& link)
{
    const size_t inner = link.address.find("://", ShortInternalLinkPrefix.size());
    if (inner == std::string::npos)
        return link.GetReadableAddress();
    const std::string command = BrowserLink { link.address.substr(0, inner), {} }.GetReadableAddress();
    const std::string address = link.address.substr(inner);
    const size_t fragment = std::min(address.find('#'), address.size());
    return command + address.substr(0, fragment) + text::Replace(address.substr(fragment), "%23", "#");
}

// Many a site leads to what stands in its address, shows it or even runs it. Plain names and values do no harm there.
static bool HasPlainValues(std::string_view address)
{
    const std::string plain = "abcdefghijklmnopqrstuvwxyz0123456789-._,";
    const std::string rest = text::Lower(address.substr(address.find("//") + 2 + GetSite(address).size()));
    const size_t values = std::min(rest.find_first_of("?#"), rest.size());
    const std::string path = rest.substr(0, values);
    const bool isOwnPath = path.find("//") == path.npos && path.find("qzv_") == path.npos; // one that is empty makes "//", too
    return isOwnPath && path.find_first_not_of(plain + "/") == path.npos
        && rest.find_first_not_of(plain + "?#&=" + "!@$*", values) == rest.npos; // the last ones are for macros
}

BEGIN_MESSAGE_MAP(CWebBrowser2, CBrowser)
    ON_MESSAGE(WM_BROWSER_TAKES_TEXT, OnTakesText)
END_MESSAGE_MAP()

CWebBrowser2::CWebBrowser2()
{
    admit = [this](const BrowserLink& link) { return Admit(link); };
    onVetoed = [this](const BrowserLink& link) { Follow(link); };
}

void CWebBrowser2::TakeLinks(std::string_view prefix, std::function<void(std::string_view rest)> take)
{
    m_ownersPrefix = prefix;
    m_take = std::move(take);
}

void CWebBrowser2::Open(std::string_view addressOrPath, Origin chosenBy)
{
    CBrowser::Navigate(addressOrPath, chosenBy == Origin::Own ? Commands : Stranger);
}

void CWebBrowser2::ShowOutsidePage(std::string addressOrPath)
{
    std::string plain = addressOrPath;
    if (IsWebAddress(addressOrPath)) {
        const bool mayTell = IsTrustedOrigin(addressOrPath) && HasPlainValues(addressOrPath);
        ExpandUrlMacros(plain, nullptr, Origin::Outside);
        ExpandUrlMacros(addressOrPath, nullptr, mayTell ? Origin::Own : Origin::Outside);
    }
    CBrowser::Navigate(addressOrPath, addressOrPath == plain ? Stranger : Confidant);
}

std::optional<int> CWebBrowser2::Admit(const BrowserLink& link) const
{
    const bool isOwnPage = IsTrustedOrigin(link.address);
    const bool isOtherFile = link.address.starts_with('\\') && link.address != GetAddress();
    const bool leadsTooFar = (link.standing == Confidant && !isOwnPage) || (link.standing == Stranger && link.isOfPage && isOtherFile);
    if (IsOwners(link.address) || IsLinkOfProgram(link.address) || leadsTooFar)
        return {};
    return link.standing == Commands && !isOwnPage ? Guest : link.standing;
}

void CWebBrowser2::Follow(const BrowserLink& link)
{
    // What the program itself opens in a browser may be any text from outside, so a link needs a page that vouches for it.
    const Origin origin = link.isOfPage && link.standing == Commands ? Origin::Own : Origin::Outside;
    if (!IsOwners(link.address))
        HandleLinkUrl(IsInternalLink(link.address) ? AsWritten(link) : link.address, origin);
    else if (origin == Origin::Own)
        m_take(AsWritten(link).substr(m_ownersPrefix.size()));
}

// Alt+Left anywhere, Backspace where it doesn't belong to a text.
bool CWebBrowser2::LeadsBack(const MSG& key) const
{
    if (key.message == WM_SYSKEYDOWN)
        return key.wParam == VK_LEFT;
    return key.message == WM_KEYDOWN && key.wParam == VK_BACK && typing != Typing::IntoPage && !IsTextFieldActive();
}

bool CWebBrowser2::PreTranslateMessage(MSG* message)
{
    if (LeadsBack(*message)) {
        GoBack();
        return true;
    }
    constexpr std::uint32_t otherButtons[] = { WM_RBUTTONDOWN, WM_RBUTTONUP, WM_RBUTTONDBLCLK, WM_MBUTTONDOWN, WM_MBUTTONUP };
    const bool isOtherButton = std::ranges::count(otherButtons, message->message) > 0;
    return (isOtherButton && !hasMenu && !g_oemOptions.CanRightButtonInIE) || CBrowser::PreTranslateMessage(message);
}

LRESULT CWebBrowser2::OnTakesText(WPARAM, LPARAM)
{
    if (typing == Typing::IntoWizard)
        return !KeyWizardSwitch;
    return typing == Typing::IntoPage || IsTextFieldActive();
}

void ShowWebBackgroundPage(CWebBrowser2& browser)
{
    const std::string page = g_strHomePath + "webs\\qzvwebbk.htm";
    if (!IsLightScheme() && files::Exists(page))
        browser.CBrowser::Navigate(page, CWebBrowser2::Guest); // as most of those that follow, and have its view then
}
