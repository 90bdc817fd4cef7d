// The tree of web links, out of webinfo.ini.

#include "data/info/trees/PanelTree.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/WindowClass.h"

namespace
{

class CWebTree : public CPanelTree
{
public:
    CWebTree() : CPanelTree(TreeId, ScrollBarId) {}

private:
    enum ControlId { TreeId = 606, ScrollBarId = 802 };
    static constexpr int MostItems = 5000; // whatever counts a damaged file has
    static constexpr size_t LongestLink = 254;

    // The children of node 2 of section "0" stand in section "0*2".
    void LoadLinks(const std::string& file, const std::string& section, int count, HTREEITEM parent)
    {
        // m_itemCount is shared by all levels of the recursion, so the limit holds for the whole
        // tree, not for one section. Once it is reached, the loops further up end as well.
        for (int i = 0; i < count && m_itemCount++ < MostItems; ++i) {
            const std::string number = std::to_string(i);
            const std::string link(text::Cut(ini::GetText(file, section, "url" + number), LongestLink));
            const int children = ini::GetInt(file, section, "node" + number);
            // Children decide first: a node that has some gets the branch icon whatever its link
            // holds.
            const int icon = children > 0 ? BranchIcon : link.find("xxxxxx") != std::string::npos ? CodeLinkIcon : WebLinkIcon;
            // Add runs before the call it is an argument of, so the node exists when its children
            // are read. Node 3 of section "0*2" passes on "0*2*3"; with a count of 0 nothing is
            // read there.
            LoadLinks(file, section + "*" + number, children,
                Add(ini::GetText(file, section, "text" + number), icon, parent, Link(link, Origin::Own)));
        }
    }

    void Fill() override
    {
        const std::string file = g_strHomePath + "webinfo.ini";
        m_itemCount = 0;
        LoadLinks(file, "0", ini::GetInt(file, "root", "count"), TVI_ROOT);

        // Opens just the first top item that has children; without one, branch ends as null.
        HTREEITEM branch = m_tree.GetRootItem();
        while (branch && !m_tree.ItemHasChildren(branch))
            branch = m_tree.GetNextSiblingItem(branch);
        if (branch)
            m_tree.Expand(branch, TVE_EXPAND);
    }

    int m_itemCount = 0;
};

const bool registered = RegisterWindowClass<CWebTree>("CWebTree");

} // namespace
