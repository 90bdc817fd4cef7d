// The information items of the first provider, as a tree or as a page in a browser.

#include "data/controls/MyControlBar.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/texts/NewsView.h"
#include "data/info/trees/InfoTree.h"
#include "data/info/trees/MetaItems.h"
#include "data/info/web/BrowserView.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/StoreFiles.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/WindowClass.h"

namespace
{

constexpr int firstAddressKey = 100'000'000; // and the item's place; below lie columns

std::string GetTreeHomePage() { return GetEditionText("HomePage", "TreeHomePage"); }

// Some words stand for a function. They carry nothing with them, so a host's list may hold them as well.
void OpenItemAddress(const std::string& address, Origin origin)
{
    // The place in this list is what the message carries, so "Wenx_ccbg" sends 1 and the order
    // must stay. These words must match in case, unlike "Wenx".
    constexpr std::string_view reportWords[] = { "Wenx_search", "Wenx_ccbg", "Wenx_xxsd" };
    if (text::EqualNoCase(address, "Wenx"))
        RunProgram(g_strHomePath + "Wenx\\WenxClient.exe", { "terminal" });
    else if (const auto* word = std::ranges::find(reportWords, address); word != std::end(reportWords))
        PostToFrame(WM_OPEN_REPORT_SEARCH, static_cast<WPARAM>(word - reportWords));
    else if (address == "calc")
        PostFrameCommand(CommandCalculator);
    else
        OpenLink(address, LinkInPage, origin);
}

// Shows the items in one of two ways, chosen in OnCreate: in the inherited tree, or as a page in
// m_browser. A null m_browser means the tree, and the other methods go by that. Both ways turn an
// item into a key with KeyOf and open it through OpenKey.
class CZx3Tree : public CInfoTree
{
public:
    explicit CZx3Tree(bool isSecondPart = false) : CInfoTree(ScrollBarId), m_isSecondPart(isSecondPart) {}

    void Rebuild() override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    static constexpr int ScrollBarId = 808, BrowserId = 633;

    bool LoadItems(); // false: the provider has none
    std::vector<const META_ITEM_INFO*> ItemsOf(int kind, const META_ITEM_INFO* parent) const;
    int KeyOf(const META_ITEM_INFO& item) const;
    void OpenKey(int key);

    void Fill() override;
    std::string BuildInfoPage();
    void ShowPage(std::string_view templateName, const std::string& body);

    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnShown(WPARAM, LPARAM);

    const bool m_isSecondPart;
    int m_provider = 0;
    CMetaItems m_meta;
    std::unique_ptr<CWebBrowser2> m_browser; // in place of the tree
};

// The same pane for the second part of the items, with its own window class, page pattern and pane
// number.
class CZx4Tree : public CZx3Tree
{
public:
    CZx4Tree() : CZx3Tree(true) {}
};

const bool registered[] = { RegisterWindowClass<CZx3Tree>("CZx3Tree"), RegisterWindowClass<CZx4Tree>("CZx4Tree") };

BEGIN_MESSAGE_MAP(CZx3Tree, CInfoTree)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_MESSAGE(WM_SYSCOLORCHANGE, OnColorsChanged)
    ON_MESSAGE(WM_CONTROLBAR_PANE_SHOWN, OnShown)
END_MESSAGE_MAP()

// ---- Items

bool CZx3Tree::LoadItems()
{
    LoadInfoProviderLists();
    // Emptied before the provider is tested, so a false result leaves no items of an earlier load.
    m_meta.items.clear();
    if (g_infoProviders.companies.empty() || !g_infoProviders.companies.front().isMeta)
        return false;
    m_provider = g_infoProviders.companies.front().id;
    m_meta.Load(m_isSecondPart);
    return true;
}

std::vector<const META_ITEM_INFO*> CZx3Tree::ItemsOf(int kind, const META_ITEM_INFO* parent) const
{
    // The pointers lead into m_meta.items and hold until the next LoadItems. A null parent takes
    // all items of the kind, as for the groups.
    std::vector<const META_ITEM_INFO*> found;
    for (const META_ITEM_INFO& item : m_meta.items) {
        if (item.kind == kind && (!parent || item.parent == parent->id))
            found.push_back(&item);
    }
    return found;
}

int CZx3Tree::KeyOf(const META_ITEM_INFO& item) const
{
    // An item with an address at place 7 has the key 100000007; one without has its column number.
    // The place comes from the item's position in memory, so it must be an element of
    // m_meta.items, not a copy.
    return item.address[0] ? firstAddressKey + static_cast<int>(&item - m_meta.items.data()) : ColumnOf(m_provider, item.column);
}

void CZx3Tree::OpenKey(int key)
{
    // Keys also come from the text of a link in the page, so 0 and negative ones are ignored and a
    // place is tested against the list.
    if (key <= 0 || !g_state.isFrameRunning)
        return;
    if (key < firstAddressKey)
        SendToFrame(WM_SHELL_FUNCTION, m_isSecondPart ? SecondMetaPane : FirstMetaPane, key);
    else if (const auto place = static_cast<size_t>(key - firstAddressKey); place < m_meta.items.size())
        OpenItemAddress(std::string(text::Field(m_meta.items[place].address)), m_meta.origin);
}

void CZx3Tree::Rebuild()
{
    if (!m_browser)
        return CInfoTree::Rebuild();
    if (std::string home = GetTreeHomePage(); !home.empty()) {
        // The macros are filled in for the instrument of the active view, so the address can
        // differ at each rebuild.
        ExpandUrlMacros(home, RecordOf(GetActiveViewCodeIndex()));
        return ShowPage("treehomepage", EscapeHtml(home));
    }
    ShowPage(m_isSecondPart ? "meta_profile2" : "meta_profile", BuildInfoPage());
}

// ---- As a tree

void CZx3Tree::Fill()
{
    // With this option the level text becomes the first item, and the tree is filled without the
    // test for the trade login.
    if (g_oemOptions.TopShowMetaRightInfo)
        Add(GetLevelText(false).text, NoticeIcon);
    else if (AsksForTradeLogin())
        return;
    // The result is not needed: without a suitable provider the list is empty and the loops add
    // nothing.
    LoadItems();

    const auto add = [this](const META_ITEM_INFO& item, HTREEITEM parent) {
        // The action keeps the key and not the item, whose memory is given up when the list is
        // loaded again.
        return Add(text::Field(item.name), MetaItemIcon, parent, [this, key = KeyOf(item)] { OpenKey(key); });
    };
    for (const META_ITEM_INFO* group : ItemsOf(META_ITEM_INFO::Group, nullptr)) {
        const HTREEITEM top = Add(text::Field(group->name), InfoGroupIcon);
        for (const META_ITEM_INFO* item : ItemsOf(META_ITEM_INFO::Item, group)) {
            const HTREEITEM branch = add(*item, top);
            for (const META_ITEM_INFO* subItem : ItemsOf(META_ITEM_INFO::SubItem, item)) {
                add(*subItem, branch);
                // An item becomes a group in looks once it has a first child.
                SetIcon(branch, InfoGroupIcon);
            }
        }
    }
    ExpandLevels(2);
}

// ---- As a page

std::string CZx3Tree::BuildInfoPage()
{
    if (!LoadItems())
        return {};
    // The default LevelText is empty and counts as known, so with this option the list below is
    // always built.
    const LevelText level = g_oemOptions.TopShowMetaRightInfo ? LevelText() : GetLevelText(true);
    std::string body = level.text;
    // For an unknown level the first of two panes shows the text alone; the second still lists its
    // items.
    if (!level.isKnown && g_oemOptions.HasMetaTree2 && !m_isSecondPart)
        return body;

    // The number ties a heading to its list: group 0 has the ids KeyId0BG and KeyId0, which its
    // click passes to showHideModel. It must differ for each group.
    for (int number = 0; const META_ITEM_INFO* group : ItemsOf(META_ITEM_INFO::Group, nullptr)) {
        body += text::Format(
            "<dt><a href=\"#\" id=\"KeyId%dBG\" hidefocus=\"true\" onclick='showHideModel(\"KeyId%d\",\"KeyId%dBG\")'>%s</a></dt>\r\n"
            "        <dd id=\"KeyId%d\"><ul>\r\n",
            number, number, number, EscapeHtml(text::Field(group->name)).c_str(), number);
        // Items that are not allowed are shown in grey but keep their link. Subitems do not appear
        // in the page.
        for (const META_ITEM_INFO* item : ItemsOf(META_ITEM_INFO::Item, group))
            body += text::Format("<li><a href=\"%s%d\" hidefocus=\"true\"><font color=%s>%s</font></a></li>\r\n",
                std::string(InternalLinkPrefix).c_str(), KeyOf(*item), m_meta.IsItemAllowed(*item) ? "#000000" : "#999999",
                EscapeHtml(text::Field(item->name)).c_str());
        body += "        </ul></dd>\r\n";
        ++number;
    }
    return body;
}

// The page is written among those of the installation: only they may run the program's own links.
void CZx3Tree::ShowPage(std::string_view templateName, const std::string& body)
{
    const std::string name(templateName);
    const std::string form = files::Read(FindPagePattern(name + ".dat")).value_or("");
    // The body goes in last, so a scheme mark within an item's name is not replaced.
    const std::string page = text::Replace(text::Replace(form, "@@@SCHEME@@@", IsLightScheme() ? "light" : "dark"), "@@@BODY@@@", body);
    const std::string folder = userfiles::WritablePath(g_strHomePath + "webs\\");
    // If the folder or the file cannot be written, the browser stays on what it shows.
    if (files::CreateFolder(folder) && files::Replace(folder + name + ".htm", page))
        m_browser->Navigate(folder + name + ".htm");
}

// ---- The window

int CZx3Tree::OnCreate(CREATESTRUCT* how)
{
    if (!g_oemOptions.MetaUseWebProfile)
        return CInfoTree::OnCreate(how);
    m_browser = std::make_unique<CWebBrowser2>();
    if (!m_browser->Create(WS_CHILD | WS_VISIBLE, GetClientRect(), this, BrowserId))
        return -1;
    // Set before the first page is loaded. The keys stand in the profile page, so with a home page
    // no links are taken.
    if (GetTreeHomePage().empty())
        m_browser->TakeLinks(InternalLinkPrefix, [this](std::string_view key) { OpenKey(text::ToInt(key)); });
    Rebuild();
    return 0;
}

void CZx3Tree::OnSize(unsigned kind, int width, int height)
{
    // In this mode the inherited OnCreate was not run, so there is no tree or scroll bar to lay
    // out.
    if (m_browser)
        m_browser->MoveWindow(0, 0, width, height);
    else
        CInfoTree::OnSize(kind, width, height);
}

LRESULT CZx3Tree::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    if (!m_browser)
        return CInfoTree::OnColorsChanged(wParam, lParam);
    // The light or dark scheme is written into the page, so new colours need a new page.
    Rebuild();
    return 0;
}

LRESULT CZx3Tree::OnShown(WPARAM, LPARAM)
{
    // The active view may have changed while the pane was hidden, and the home page's address can
    // depend on it. The tree and the profile page stay as they are.
    if (m_browser && !GetTreeHomePage().empty())
        Rebuild();
    return 0;
}

// Esc leaves what an item has opened, also while the browser has the keys.
bool CZx3Tree::PreTranslateMessage(MSG* message)
{
    const CView* page = IsActiveViewValid() ? g_viewList.ActiveView() : nullptr;
    // Without a valid view page is null; the casts then give null too, and Esc goes the usual way.
    const bool isInformation =
        dynamic_cast<const CCjzxView*>(page) || dynamic_cast<const CNewsView*>(page) || dynamic_cast<const CIEBrowserView*>(page);
    if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE || !isInformation)
        return CInfoTree::PreTranslateMessage(message);
    PostFrameCommand(CommandBack);
    return true;
}

} // namespace
