/*
 * Builds the start page and shows it in a browser view. MakeHomePage takes the user's own address
 * if there is one; otherwise it fills marks in the patterns under webs with the user's names and
 * with links to layouts and plug-ins, writes the results as .htm files and returns the page to
 * begin with. The view posts itself a refresh when it starts and when its look changes, and each
 * refresh builds the pages again before navigating.
 */
#include "data/info/web/HomePageView.h"

#include "data/bridge/OutsideModules.h"
#include "data/bridge/TeModuleSet.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/web/PageFiles.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/common/Markup.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/web/WebRequest.h"

namespace
{

constexpr int HomeToolBarSet = 13;
constexpr int MiddlePages = 20;
constexpr int SinglePageEdition = 1;

const bool registered = RegisterWindowClass<CHomePageView>("CHomePageView");

// The rows of a table with three links in each.
class CLinkRows
{
public:
    void Add(const std::string& command, std::string_view label, std::string_view style = {})
    {
        constexpr int cellsInRow = 3;
        // The third, sixth and ninth cells end a row and leave out the width. The next row is
        // opened straight away, and GetHtml closes it.
        const bool endsRow = ++m_cells % cellsInRow == 0;
        m_html += endsRow ? "<td>" : "<td width=\"33%\">";
        // The command is encoded for an address and the label for HTML, as names may hold any
        // character. The style goes in as it is, so it has to be a complete attribute with its
        // leading space.
        m_html += "<a href=\"" + text::Upper(InternalLinkPrefix) + UrlEncode(command) + "\" hidefocus=\"true\"";
        m_html += std::string(style) + ">" + EscapeHtml(label) + "</a></td>\r\n";
        if (endsRow)
            m_html += "</tr>\r\n<tr>\r\n";
    }
    std::string GetHtml() const { return "<tr>\r\n" + (m_cells ? m_html : "<td>暂无</td>") + "</tr>"; }

private:
    std::string m_html;
    int m_cells = 0;
};

struct Filling
{
    const char* mark;
    std::string html;
};

std::vector<Filling> UserFillings()
{
    return { { "@@@REALNAME@@@", EscapeHtml(text::Field(g_loginRecord.personalName)) },
        { "@@@QZVUSERNAME@@@", EscapeHtml(g_linkSupervisor ? g_linkSupervisor->login.user : "") } };
}

std::vector<Filling> LinkFillings()
{
    CLinkRows own, installed;
    // Before the layouts have set the function it is empty, and calling it would throw; an empty
    // list stands in.
    for (const HomePageLayout& layout : g_homePageLayouts ? g_homePageLayouts() : std::vector<HomePageLayout>()) {
        if (layout.isSystem)
            installed.Add("syspadcode_" + layout.name, layout.text, " style=\"color:Blue;\"");
        else
            own.Add("padcode_" + layout.name, layout.text);
    }
    // Pages and dialogs are counted apart and from 1, not by their position: a page, a dialog and
    // another page become gnplug_view_1, gnplug_dlg_1 and gnplug_view_2. Whatever resolves these
    // links has to count in the same way.
    int pages = 0, dialogs = 0;
    TeModuleInfo plugIn;
    for (int position = 0; g_teModules.GetModuleInfo(position, &plugIn); ++position) {
        if (plugIn.kind == TeFunctionPage)
            installed.Add(text::Format("gnplug_view_%d", ++pages), text::Field(plugIn.menuText));
        else if (plugIn.kind == TeMenuFunction)
            installed.Add(text::Format("gnplug_dlg_%d", ++dialogs), text::Field(plugIn.menuText));
    }
    return { { "@@@CUSTOMPAD@@@", own.GetHtml() }, { "@@@GNPLUGINS@@@", installed.GetHtml() } };
}

void WritePage(const std::string& folder, const std::string& name, const std::vector<Filling>& fillings)
{
    std::string page = ReadMarkupFile(g_strHomePath + "webs\\" + name + ".dat");
    // A pattern that is missing or empty writes nothing, and a page from an earlier run stays as
    // it was.
    if (page.empty())
        return;
    for (const auto& [mark, html] : fillings)
        page = text::Replace(page, mark, html);
    files::Replace(folder + name + ".htm", page);
}

} // namespace

std::string MakeHomePage()
{
    // Works on a copy, because the macros are expanded in place and the setting has to keep them
    // for the next time.
    if (std::string address = g_settings.homePage; !address.empty()) {
        ExpandUrlMacros(address, nullptr);
        return address;
    }
    const std::string folder = PrepareWebPages();
    if (g_editionCode == SinglePageEdition) {
        WritePage(folder, "main", UserFillings());
    } else {
        WritePage(folder, "left", UserFillings());
        const std::vector<Filling> links = LinkFillings();
        // The names run from middle001 to middle020. An edition may have fewer patterns, since
        // WritePage passes over those it can't read; the links are gathered once for all of them.
        for (int number = 1; number <= MiddlePages; ++number)
            WritePage(folder, text::Format("middle%03d", number), links);
    }
    // The written or copied main page is preferred; the one under pages serves when the folder has
    // none.
    return files::Exists(folder + "main.htm") ? folder + "main.htm" : g_strHomePath + "pages\\main.htm";
}

BEGIN_MESSAGE_MAP(CHomePageView, CBrowserView)
    ON_MESSAGE(WM_HOMEPAGE_REFRESH, OnRefresh)
END_MESSAGE_MAP()

CHomePageView::CHomePageView() : CBrowserView({ "HomePage", "平台首页", "平台首页", HomeToolBarSet })
{
    if (SignsInToQj())
        browser.typing = CWebBrowser2::Typing::IntoPage;
}

void CHomePageView::OnInitialUpdate()
{
    CBrowserView::OnInitialUpdate();
    // Posted, so the pages are built only after the view has finished its initialisation.
    PostMessage(WM_HOMEPAGE_REFRESH);
}

LRESULT CHomePageView::OnRefresh(WPARAM, LPARAM)
{
    browser.Navigate(MakeHomePage());
    return 0;
}
