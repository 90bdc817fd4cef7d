#include "data/info/trees/PanelTree.h"
#include "data/store/StoreFiles.h"
#include "platform/ui/WindowClass.h"
#include "tests/data/info/LinkTrace.h"

namespace
{

using Trees = LinkTrace;

HTREEITEM FindItem(CTreeCtrl& tree, HTREEITEM item, std::string_view name)
{
    for (; item; item = tree.GetNextSiblingItem(item)) {
        const HTREEITEM below = tree.GetItemText(item) == name ? item : FindItem(tree, tree.GetChildItem(item), name);
        if (below)
            return below;
    }
    return nullptr;
}

// A host could else run commands, learn the member's name, or have a script of its own read local files.
TEST_F(Trees, WhatAHostHasSentOpensOnlyTheWebAndMakesNoPages)
{
    g_state.isFrameRunning = true;
    const std::string package = g_strUserPath + HostPackageFolder, link = "http://qzvwx.test/code_600000\r\n";
    files::CreateFolder(package);
    for (const std::string& folder : { package, g_strUserPath }) {
        files::Replace(folder + "qzvinfo.ini",
            "[company]\r\ncompanyid_01=1\r\nismeta_01=1\r\n[infotree_1]\r\nnode_num=2\r\nnoderid_01=1\r\nnodestr_01=node\r\nnodeurl_01="
                + link
                + "noderid_02=2\r\nnodestr_02=file\r\nnodefile_02=t.cfg\r\n[Meta]\r\nNum=2\r\nInfo1=1,0,0,0,0\r\nName1=group\r\n"
                  "Info2=2,1,1,0,4\r\nName2=item\r\nUrl2="
                + link);
        files::Replace(folder + "t.cfg", "[AUTODOWN]\r\nNum=1\r\nTitle01=entry\r\nURL01=" + link);
        files::Replace(folder + "meta_profile.dat", "");
        for (const auto& [name, item] :
            { std::pair("CZxTree", "node"), { "CZx2Tree", "node" }, { "CZx2Tree", "entry" }, { "CZx3Tree", "item" } }) {
            const auto pane = MakeWindowOfClass<CPanelTree>(name);
            ASSERT_TRUE(pane && pane->Create("Pane", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 400), nullptr, 0));
            const HTREEITEM found = FindItem(pane->GetTree(), pane->GetTree().GetRootItem(), item);
            ASSERT_TRUE(found) << name << item;
            pane->GetTree().SelectItem(found);
            EXPECT_EQ(Take(), folder == package ? "" : "chart 600000") << name << item;
        }
        EXPECT_EQ(FindPagePattern("meta_profile.dat"), (folder == package ? g_strHomePath : folder) + "meta_profile.dat");
    }
}

} // namespace
