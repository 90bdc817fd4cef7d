/*
 * Shows web addresses and local pages in a browser inside a view, with buttons for going back,
 * forward, stopping, refreshing and closing. ShowWebInfoPage notes the active instrument, brings
 * the view to the front and sends it a message; the handler then reads the address from
 * WebInfoViewUrl, which must be set before. Pages from the trade cache are remembered in
 * m_tradePage and deleted after a delay, when another address is shown or when the view goes.
 * While one is remembered, only the close button works.
 */
#include "data/info/web/BrowserView.h"

#include "data/ids/Messages.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/web/PageFiles.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Frame.h"
#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int BrowserId = 1;
constexpr int ToolBarId = 4071;
constexpr int WebToolBarSet = 11;
constexpr unsigned FocusMilliseconds = 500, TradePageMilliseconds = 5000;

const bool registered = RegisterWindowClass<CIEBrowserView>("CIEBrowserView");

// Only a file that lies in the trade client's own cache folder is one, whatever the address says.
bool IsTradePage(const std::string& address)
{
    // A cheap test of the text comes first, so that ordinary addresses never reach the file
    // system.
    if (text::Find(address, "zzc.html") == address.npos)
        return false;
    std::error_code error;
    // The canonical path has its dots and links resolved, so the real folder is compared. A file
    // that isn't there leaves an empty path, for which both comparisons below fail without an
    // exception.
    const std::filesystem::path folder = std::filesystem::canonical(files::NativePath(address), error).parent_path();
    const auto holdsIt = [&](const std::string& parent) {
        return std::filesystem::equivalent(folder, files::NativePath(parent + "wt_cache"), error);
    };
    return holdsIt(g_strUserPath) || holdsIt(userfiles::WritablePath(g_strHomePath));
}

} // namespace

CBrowserView::CBrowserView(const Kind& kind) : CHostedView(kind.name, kind.title)
{
    AnnouncedTitle = kind.activity;
    ToolBarSet = kind.toolBar;
}

void CBrowserView::Open() { browser.Create(WS_VISIBLE | WS_TABSTOP, GetClientRect(), this, BrowserId); }

// ---- Any address

void ShowWebInfoPage()
{
    const int index = GetActiveViewCodeIndex();
    // Without a record the instrument noted last stays in place.
    if (const CodeRecord* code = g_stockTable->GetCodeRecord(index))
        WebInfoViewCode = { std::string(text::Field(code->code)), code->market };
    if (CView* page = ActivateViewByName("WebInfo"))
        page->SendMessage(WM_WEBINFO_SHOW);
}

BEGIN_MESSAGE_MAP(CIEBrowserView, CBrowserView)
    ON_MESSAGE(WM_WEBINFO_SHOW, OnShowWebInfo)
    ON_COMMAND_RANGE(Back, Close, OnButton)
    ON_WM_TIMER()
END_MESSAGE_MAP()

CIEBrowserView::CIEBrowserView() : CBrowserView({ "WebInfo", "服务资讯", "网站浏览", WebToolBarSet })
{
    if (g_oemOptions.CanKeyGuyInAll)
        browser.typing = CWebBrowser2::Typing::IntoWizard;
    // With the option set no handler is installed, and OpenNewWindow is never reached.
    if (!g_oemOptions.PopNoIEWindow)
        browser.onNewWindow = [this](const BrowserLink& link) { OpenNewWindow(link); };
}

void CIEBrowserView::OnInitialUpdate()
{
    CBrowserView::OnInitialUpdate();
    CreateToolBar(*GetParentFrame());
}

void CIEBrowserView::CreateToolBar(CFrameWnd& frame)
{
    constexpr int strip = 802, iconSize = 16;
    constexpr const char* labels[] = { "后退", "前进", "停止", "刷新", "关闭" };
    if (!m_toolBar.Create(&frame, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS | TBSTYLE_LIST, ToolBarId))
        return;
    m_toolBar.LoadImageLists(iconSize, strip);
    CToolBarCtrl& buttons = m_toolBar.GetToolBarCtrl();
    // Labels, pictures and the Command values must keep the same order: the fourth label has i =
    // 3, picture 3 and the command 33333, which is Refresh.
    for (int i = 0; i < std::ssize(labels); ++i)
        buttons.AddButton({ .command = Back + i, .image = i, .text = labels[i] });
    m_toolBar.SetWrapCount(buttons.GetButtonCount());
    frame.EnableDocking(CBRS_ALIGN_ANY);
    frame.DockControlBar(&m_toolBar);
}

// Looked up anew from code and market at each call, so no table index has to be kept.
int CIEBrowserView::GetCurrentStock() { return g_stockTable->GetCodeIndex(WebInfoViewCode.code, WebInfoViewCode.market); }

bool CIEBrowserView::RefreshLook()
{
    PrepareWebPages(); // for those that a way leads back to
    const std::string address = browser.GetAddress();
    // Everything up to and including the last backslash: C:\a\b.htm gives C:\a\.
    const std::string folder = address.substr(0, text::FindLast(address, '\\') + 1);
    // Only a folder that already has the style sheet is written to. The page is then loaded again
    // even if the colours were the same, since WriteSchemeStyle also answers true for an unchanged
    // file.
    if (!folder.empty() && files::Exists(folder + SchemeStyleFile) && WriteSchemeStyle(folder))
        browser.Refresh();
    return true;
}

// The desktop's browser takes what wants a window of its own; a page of the installation can stay here.
void CIEBrowserView::OpenNewWindow(const BrowserLink& link)
{
    if (IsWebAddress(link.address))
        OpenLink(link.address, LinkInBrowser, Origin::Outside);
    else
        browser.CBrowser::Navigate(link.address, link.standing);
}

LRESULT CIEBrowserView::OnShowWebInfo(WPARAM, LPARAM)
{
    const std::string address = WebInfoViewUrl;
    if (BeginsWith(address, g_strHomePath) || BeginsWith(address, userfiles::WritablePath(g_strHomePath + "webs\\")))
        PostToFrame(WM_HIDE_SIDE_BARS);
    // The same trade page asked for again must survive, as it is about to be opened.
    if (address != m_tradePage)
        DeleteTradePage();
    browser.Open(address, WebInfoViewOrigin);
    // Setting a timer whose number is in use starts it afresh, so the delay counts from the latest
    // address.
    SetTimer(FocusTimer, FocusMilliseconds);
    if (IsTradePage(address)) {
        m_tradePage = address;
        // The browser gets 5000 ms to read the file before OnTimer deletes it.
        SetTimer(TradePageTimer, TradePageMilliseconds);
    }
    return 0;
}

void CIEBrowserView::OnButton(int command)
{
    // Closing is handled before the test for a trade page, so it works at any time. The message is
    // posted, so the frame closes only after this handler has returned.
    if (command == Close)
        GetParentFrame()->PostMessage(WM_CLOSE);
    if (!m_tradePage.empty())
        return;
    switch (command) {
    case Back: return browser.GoBack();
    case Forward: return browser.GoForward();
    case Stop: return browser.Stop();
    case Refresh: return browser.Refresh();
    default: return;
    }
}

// A page that takes the focus as it loads would keep the keys from the keyboard wizard.
void CIEBrowserView::OnTimer(std::uintptr_t id)
{
    // Both timers fire once per start.
    KillTimer(id);
    if (id == TradePageTimer)
        DeleteTradePage();
    else if (IsChild(GetFocus()))
        GetParentFrame()->SetFocus();
}

void CIEBrowserView::DeleteTradePage()
{
    // The member is emptied as the path is handed over, so a later call, such as the destructor's,
    // has nothing to delete.
    if (!m_tradePage.empty())
        files::Delete(std::exchange(m_tradePage, {}));
}
