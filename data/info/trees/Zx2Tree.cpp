// The function tree: the first provider's columns with their newest titles, its links, and the entries of its tree files.

#include "data/ids/Messages.h"
#include "data/info/links/LinkSettings.h"
#include "data/info/trees/InfoTree.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/store/LinkState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/WindowClass.h"

namespace
{

constexpr int mostTitles = 350;
constexpr size_t mostColumns = 50;

struct FunctionTreeConfig
{
    struct Entry
    {
        std::string title;
        std::string address;
        bool opensBrowser;
        int icon;
    };
    std::string mainAddress;
    std::vector<Entry> entries;
    Origin origin = Origin::Outside;
};

FunctionTreeConfig LoadConfig(std::string name, Origin namedBy)
{
    constexpr int mostEntries = 100;
    constexpr size_t longestTitle = 47, longestAddress = 297;
    // A refused name gives no entries and an empty main address, so its item appears but opens
    // nothing.
    if (!files::IsSafeName(name))
        return {};
    if (name == "zxtree3.cfg" && GetEditionNumber("Version", "ZxTreeAfterLogin") && IsTradeSignedIn())
        name = "zxtree3s.cfg";

    // The addresses take the origin that comes back with the file, which need not be the one
    // passed in.
    const auto& [file, origin] = FindInfoFile(name, namedBy);
    const auto number = [&file](const std::string& key) { return ini::GetInt(file, "AUTODOWN", key); };
    const auto text = [&file](const std::string& key, size_t longest) {
        return std::string(text::Cut(ini::GetText(file, "AUTODOWN", key), longest));
    };
    FunctionTreeConfig config { text("MainURL", longestAddress), {}, origin };
    // URLNum counts unless it is 0, then Num does: 0 and 12 give 12 entries, 250 gives 100. A
    // negative count gives none. The keys run from "Title01".
    const int count = std::min(number("URLNum") ? number("URLNum") : number("Num"), mostEntries);
    for (int i = 1; i <= count; ++i) {
        const std::string n = text::Format("%02d", i);
        config.entries.push_back(
            { text("Title" + n, longestTitle), text("URL" + n, longestAddress), number("OPENIE" + n) == 1, number("ICON" + n) });
    }
    return config;
}

int IconOfChoice(int choice)
{
    constexpr int icons[] = { 872, 873, 9164, 874 };
    // Choices start at 1: 3 gives 9164, while 0 or 5 falls back to InfoLinkIcon.
    return choice >= 1 && choice <= std::ssize(icons) ? icons[choice - 1] : InfoLinkIcon;
}

// Without a tag in front, and short enough for the bar.
std::string_view CleanTitle(std::string_view title)
{
    constexpr size_t longest = 22;
    title = text::Trim(title);
    // "[A]News" becomes "News". A title whose bracket is never closed keeps it.
    const std::string_view tagEnd = title.starts_with("【") ? "】" : title.starts_with('[') ? "]" : "";
    if (const size_t at = tagEnd.empty() ? title.npos : text::Find(title, tagEnd); at != title.npos)
        title.remove_prefix(at + tagEnd.size());
    return text::Cut(title, longest);
}

// Fill builds the items and notes in m_columns where the titles of each column go. The titles come
// later, column by column: AskForTitles sends a request, OnTitleNotify hangs the answer below the
// slot and asks for the next.
class CZx2Tree : public CInfoTree
{
public:
    CZx2Tree() : CInfoTree(ScrollBarId) {}

    DECLARE_MESSAGE_MAP()

private:
    static constexpr int ScrollBarId = 807;
    static bool ShowsTitles() { return !g_oemOptions.NoExpandTitleInQsZXTree; }

    void Fill() override;
    bool OpensGroups() const override { return true; }
    Action OpenerOf(const InfoTreeNode& node) const;
    HTREEITEM AddTopNode(const InfoTreeRecord& nodes, const InfoTreeNode& node); // where its titles go
    HTREEITEM AddFileNode(const InfoTreeNode& node);

    void AskForTitles();
    LRESULT OnTitleNotify(WPARAM, LPARAM);

    struct Column
    {
        int number;
        HTREEITEM slot;
    };
    int m_provider = 0;
    std::vector<Column> m_columns;
    // Index in m_columns of the column being asked for; it moves on when its answer is taken, not
    // when the request is sent.
    size_t m_asked = 0;
    int m_awaited = 0; // answers; those from before a rebuild are not wanted
};

const bool registered = RegisterWindowClass<CZx2Tree>("CZx2Tree");

BEGIN_MESSAGE_MAP(CZx2Tree, CInfoTree)
    ON_MESSAGE(WM_INFO_TITLES_READY, OnTitleNotify)
END_MESSAGE_MAP()

void CZx2Tree::Fill()
{
    constexpr int allLevels = 3;
    // The title items carry positions in this list, so it must be emptied together with the tree.
    // m_awaited is left alone, because answers to earlier requests may still come.
    FunctionTreeTitles.clear();
    m_columns.clear();
    m_asked = 0;
    LoadInfoProviderLists();
    if (AsksForTradeLogin() || g_infoProviders.companies.empty())
        return;

    m_provider = g_infoProviders.companies.front().id;
    const InfoTreeRecord nodes = LoadInfoTree(m_provider, GetUserLevel());
    for (size_t i = 0; i < nodes.size(); ++i) {
        const HTREEITEM slot = IsTopNode(nodes[i]) ? AddTopNode(nodes, nodes[i]) : nullptr;
        // The limit is on the place in the record, not on the columns found: a top node at index
        // 49 can get titles, one at 50 cannot.
        if (slot && i < mostColumns)
            m_columns.push_back({ ColumnOf(m_provider, nodes[i].id), slot });
    }
    ExpandLevels(allLevels);
    if (ShowsTitles())
        AskForTitles();
}

CPanelTree::Action CZx2Tree::OpenerOf(const InfoTreeNode& node) const
{
    if (!node.url.empty())
        return Link(node.url, node.origin, node.opensBrowser == 1);
    // Where titles are shown they do the opening, so the column's own item has no action.
    // Otherwise the item opens the column.
    return ShowsTitles() ? Action() : ShellFunction(FunctionPane, ColumnOf(m_provider, node.id));
}

HTREEITEM CZx2Tree::AddTopNode(const InfoTreeRecord& nodes, const InfoTreeNode& top)
{
    const HTREEITEM item = top.file.empty() ? Add(top.name, InfoGroupIcon, TVI_ROOT, OpenerOf(top)) : AddFileNode(top);
    // The titles go below the last added item without an address, at first the top item itself. If
    // B has none and C, added after it, has one, they go below B. A top node with a file or an
    // address starts with no slot, and null means no titles.
    HTREEITEM slot = top.file.empty() && top.url.empty() ? item : nullptr;
    const auto addBelow = [&](const InfoTreeNode& node, HTREEITEM parent) {
        const HTREEITEM added = Add(node.name, InfoItemIcon, parent, OpenerOf(node));
        slot = node.url.empty() ? added : slot;
        return added;
    };
    // The record is a flat list, so it is searched again for the children of each node. Nodes
    // deeper than the third level are not added.
    for (const InfoTreeNode& second : nodes) {
        if (!IsChildNode(second, top))
            continue;
        const HTREEITEM branch = addBelow(second, item);
        for (const InfoTreeNode& third : nodes) {
            if (IsChildNode(third, second))
                addBelow(third, branch);
        }
    }
    return slot;
}

// "+" begins a group, "-" marks what belongs to it, "@" indents.
HTREEITEM CZx2Tree::AddFileNode(const InfoTreeNode& node)
{
    const FunctionTreeConfig config = LoadConfig(node.file, node.origin);
    // The main address is used only if the file lists no entries.
    const HTREEITEM item =
        Add(node.name, InfoGroupIcon, TVI_ROOT, config.entries.empty() ? Link(config.mainAddress, config.origin) : Action());
    HTREEITEM group = item;
    for (const FunctionTreeConfig::Entry& entry : config.entries) {
        // The "@" is replaced before the other signs are tested, so "@-x" becomes an indented "-x"
        // and does not count as part of a group.
        const std::string title = entry.title.starts_with('@') ? "  " + entry.title.substr(1) : entry.title;
        if (title.starts_with('+')) {
            group = Add(title.substr(1), NoticeIcon, item);
            continue;
        }
        const bool isInGroup = title.starts_with('-');
        // An entry without "-" closes the group: after "+A", "-b", "c", "-d", b lies below A, but
        // c and d lie below the node itself.
        group = isInGroup ? group : item;
        // The flag serves as a length: 1 drops the "-", 0 keeps the whole title.
        Add(title.substr(isInGroup), IconOfChoice(entry.icon), group, Link(entry.address, config.origin, entry.opensBrowser));
    }
    return item;
}

// One column after the other: the client keeps only its last answer.
void CZx2Tree::AskForTitles()
{
    // Only a request that was accepted is counted. If the client is not connected the chain stops
    // here, and the next Fill starts it again.
    if (m_asked < m_columns.size() && std::ssize(FunctionTreeTitles) < mostTitles && INFO_IsConnect())
        m_awaited += INFO_AskCjzx2Title(m_columns[m_asked].number) != 0;
}

LRESULT CZx2Tree::OnTitleNotify(WPARAM, LPARAM)
{
    // If a rebuild comes while one answer is due, the new request makes it 2. The first answer
    // lowers that to 1 and is dropped; the second, for the new tree, is used.
    if (m_awaited == 0 || --m_awaited > 0 || m_asked >= m_columns.size())
        return 0;
    // With 340 titles held and 25 offered there is room for 10. The list is then cut to the number
    // really delivered, and a negative result counts as none.
    const int room = std::clamp(INFO_GetCjzxNum(), 0, mostTitles - static_cast<int>(FunctionTreeTitles.size()));
    std::vector<ext_info_title> titles(static_cast<size_t>(room));
    titles.resize(static_cast<size_t>(std::clamp(INFO_GetCjzxTitle(room, titles.data()), 0, room)));

    const HTREEITEM slot = m_columns[m_asked++].slot;
    for (const ext_info_title& title : titles) {
        const int icon = title.date < g_nHostToday ? InfoItemIcon : title.mark > 0 ? MarkedTitleIcon : NoticeIcon;
        // Must be taken before the title is stored: the present size is the position it will get.
        const int value = FirstTitleValue + static_cast<int>(FunctionTreeTitles.size());
        Add(CleanTitle(text::Field(title.text)), icon, slot, ShellFunction(FunctionPane, value));
        FunctionTreeTitles.push_back(title);
    }
    m_tree.Expand(slot, TVE_EXPAND);
    // Goes on even if this column brought no titles, since m_asked has already moved.
    AskForTitles();
    return 0;
}

} // namespace
