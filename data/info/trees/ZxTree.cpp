// The tree of information: tools, the providers' columns and links, the host's notices.

#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/info/texts/NewsView.h"
#include "data/info/trees/InfoTree.h"
#include "data/pages/PageServices.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/GlobalState.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/WindowClass.h"

namespace
{

// The search, or any column of the providers.
class CRecentSearchDlg : public CDialog
{
public:
    static constexpr int IDD = 608, ListId = 1001;
    explicit CRecentSearchDlg(CWnd* parent) : CDialog(IDD, parent) {}

    // The function number the caller opens once DoModal gives IDOK; it stays the search until OnOK
    // reads the list.
    int chosen = InfoSearch;

    bool OnInitDialog() override
    {
        m_list.SubclassDlgItem(ListId, this);
        Offer("资讯检索", InfoSearch);
        for (const auto& provider : g_infoProviders.companies) {
            for (const InfoTreeNode& node : LoadInfoTree(provider.id, GetUserLevel())) {
                // A node with an address or a file is passed over: the dialog can only hand back a
                // function number for the information pane, which an ordinary link doesn't have.
                if (node.url.empty() && node.file.empty())
                    Offer(provider.name + " - " + node.name, ColumnOf(provider.id, node.id));
            }
        }
        m_list.SetCurSel(0);
        return true;
    }

    void OnOK() override
    {
        // GetCurSel gives -1 when no row is selected; the lower bound of 0 turns that into the
        // first row.
        chosen = static_cast<int>(m_list.GetItemData(std::max(m_list.GetCurSel(), 0)));
        EndDialog(IDOK);
    }

private:
    // AddString tells where the row landed, so the number is tied to its own row even if the list
    // box sorts its rows.
    void Offer(const std::string& name, int value) { m_list.SetItemData(m_list.AddString(name), static_cast<std::uintptr_t>(value)); }

    CListBox m_list;
};

class CZxTree : public CInfoTree
{
public:
    CZxTree() : CInfoTree(ScrollBarId) {}

private:
    static constexpr int ScrollBarId = 805;

    void Fill() override;
    void AddTools();
    void AddNotices();
    void AddProviderGroup(const InfoProviderLists::Entry& provider);
};

const bool registered = RegisterWindowClass<CZxTree>("CZxTree");

void CZxTree::Fill()
{
    // Fills g_infoProviders, which the loop and the test for expanding below read.
    LoadInfoProviderLists();
    // Tools and notices swap places around the providers' groups, so each is added exactly once,
    // at the top or at the bottom.
    const bool areNoticesFirst = g_oemOptions.GgxxTopInZxTree;
    areNoticesFirst ? AddNotices() : AddTools();
    // With the option set the loop starts at 1. An empty list is no special case, as neither 0 nor
    // 1 is below a size of 0.
    for (size_t i = g_oemOptions.CustomQsZXTree ? 1 : 0; i < g_infoProviders.companies.size(); ++i) // the first may have its own pane
        AddProviderGroup(g_infoProviders.companies[i]);
    areNoticesFirst ? AddTools() : AddNotices();
    if (g_infoProviders.expandAllTree)
        ExpandLevels(1);
}

void CZxTree::AddTools()
{
    const HTREEITEM group = Add("资讯工具", InfoGroupIcon);
    Add("资讯收藏夹", InfoItemIcon, group, ShellFunction(InformationPane, InfoFavorites));
    Add("资讯设置", InfoItemIcon, group, ShellFunction(InformationPane, InfoSettings));
    Add("资讯检索", InfoItemIcon, group, ShellFunction(InformationPane, InfoSearch));
    // The dialog is built when the item is clicked, so it reads the providers as they are then; a
    // cancelled dialog sends nothing.
    Add("最近检索设置", InfoItemIcon, group, [] {
        if (CRecentSearchDlg dialog(GetMainWnd()); dialog.DoModal() == IDOK)
            SendToFrame(WM_SHELL_FUNCTION, InformationPane, dialog.chosen);
    });
}

void CZxTree::AddNotices()
{
    if (g_state.isHongKongEdition || g_state.isOnlyHongKong || g_state.hasRiskLevels)
        return;
    const HTREEITEM group = Add("公告消息", InfoGroupIcon);
    Add("服务器通告", InfoItemIcon, group, Command(CommandHostNotice));

    // Not by their values: those of a tenth category and more are the tools'.
    int function = FunctionFirstNewsCategory;
    // Each item captures its own number, and the counter moves on afterwards: the first category
    // gets FunctionFirstNewsCategory, the second one more, and HarbourName the number after the
    // last category. Reordering the calls therefore changes what the items open.
    const auto add = [&](const std::string& name) {
        Add(name, InfoItemIcon, group, [category = function++] { ExecuteFunction(NewsFunction, category); });
    };
    for (const RemoteMessageKind& kind : GetNoticeCategories())
        add(kind.name);
    add(HarbourName);
}

void CZxTree::AddProviderGroup(const InfoProviderLists::Entry& provider)
{
    constexpr size_t longestShortName = 6;
    constexpr int deepest = 3;
    const InfoTreeRecord nodes = LoadInfoTree(provider.id, GetUserLevel());
    if (nodes.empty())
        return;

    // A std::function, because the lambda has to call itself for the children. It captures nodes
    // and provider by reference and is not kept after this method.
    const std::function<void(const InfoTreeNode&, HTREEITEM, int)> addNode = [&](const InfoTreeNode& node, HTREEITEM parent, int level) {
        const Action open = node.url.empty() ? ShellFunction(InformationPane, ColumnOf(provider.id, node.id))
                                             : Link(node.url, node.origin, node.opensBrowser == 1);
        // Only an address on the third level gets the link icon at once; a node higher up may
        // still turn out to be a group.
        const HTREEITEM item = Add(node.name, level == deepest && !node.url.empty() ? InfoLinkIcon : InfoItemIcon, parent, open);
        // The record is a flat list, so each node searches all of it for its children. The limit
        // on the level also bounds the recursion: level 3 adds no children, whatever the record
        // says.
        for (const InfoTreeNode& child : nodes) {
            if (level < deepest && IsChildNode(child, node)) {
                SetIcon(item, InfoGroupIcon);
                addNode(child, item, level + 1);
            }
        }
    };
    // The size counts bytes, not characters: a name of 6 bytes gets the suffix, one of 7 stands as
    // it is.
    const HTREEITEM group = Add(provider.name.size() > longestShortName ? provider.name : provider.name + "资讯", InfoGroupIcon);
    for (const InfoTreeNode& node : nodes) {
        if (IsTopNode(node))
            addNode(node, group, 1);
    }
}

} // namespace
