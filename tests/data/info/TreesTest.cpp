#include "data/info/trees/PanelTree.h"
#include "data/store/StoreFiles.h"
#include "modules/utilkit/ZipWriter.h"
#include "platform/ui/WindowClass.h"
#include "tests/WebServer.h"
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

std::unique_ptr<CPanelTree> OpenPane(const char* name)
{
    auto pane = MakeWindowOfClass<CPanelTree>(name);
    EXPECT_TRUE(pane && pane->Create("Pane", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 400), nullptr, 0));
    return pane;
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
                + "noderid_02=2\r\nnodestr_02=file\r\nnodefile_02=t.cfg\r\n[Meta]\r\nNum=3\r\nInfo1=1,0,0,0,0\r\nName1=group\r\n"
                  "Info2=2,1,1,0,4\r\nName2=item\r\nInfo3=3,1,1,0,5\r\nName3=word\r\nUrl3=Wenx_ccbg\r\nUrl2="
                + link);
        files::Replace(folder + "t.cfg", "[AUTODOWN]\r\nNum=1\r\nTitle01=entry\r\nURL01=" + link);
        files::Replace(folder + "meta_profile.dat", "");
        for (const auto& [name, item] : { std::pair("CZxTree", "node"), { "CZx2Tree", "node" }, { "CZx2Tree", "entry" },
                 { "CZx3Tree", "item" }, { "CZx3Tree", "word" } }) {
            const auto pane = OpenPane(name);
            const HTREEITEM found = FindItem(pane->GetTree(), pane->GetTree().GetRootItem(), item);
            ASSERT_TRUE(found) << name << item;
            pane->GetTree().SelectItem(found);
            const char* own = item == std::string_view("word") ? "frame 6054(1,0)" : folder == package ? "" : "chart 600000";
            EXPECT_EQ(Take(), own) << name << item; // a word carries nothing of the host's
        }
        EXPECT_EQ(FindPagePattern("meta_profile.dat"), (folder == package ? g_strHomePath : folder) + "meta_profile.dat");
    }
}

// An archive is read as settings where it keeps an entry as it is.
TEST_F(Trees, WhatAHostsTreeNamesIsTheHostsWhereverItLies)
{
    g_state.isFrameRunning = true;
    const struct
    {
        std::string link, opened;
    } cases[] = {
        { "http://qzvwx.test/exe:##homepath##update.exe param:-a", "" },
        { "HTTP://Q.test/http://a.cn/?u=qzv_username", "" },
        { g_strUserPath + "hostpack\\page.htm", "" },
        { "file:///etc/passwd", "" },
        { "brkginfo", "" },
        { "http://a.cn/xxxxxx?u=qzv_username&p=qzv_password", "desktop http://a.cn/xxxxxx?u=qzv_username&p=qzv_password" },
    };
    std::string entries = text::Format("\r\n[AUTODOWN]\r\nNum=%zu\r\n", std::size(cases));
    for (int n = 1; const auto& one : cases) {
        entries += text::Format("Title%02d=%d\r\nOPENIE%02d=1\r\nURL%02d=", n, n, n, n) + one.link + "\r\n";
        ++n;
    }
    CZipWriter archive;
    archive.Add("t.cfg", entries, false);
    files::CreateFolder(g_strUserPath + HostPackageFolder);
    files::Replace(g_strUserPath + HostPackageFolder + "qzvinfo.ini",
        "[company]\r\ncompanyid_01=1\r\n[infotree_1]\r\nnode_num=1\r\nnoderid_01=1\r\nnodestr_01=file\r\nnodefile_01=customcfg_qzv.zip\r\n");

    for (const std::string& folder : { g_strUserPath, g_strUserPath + HostPackageFolder, g_strHomePath }) {
        files::Replace(folder + "customcfg_qzv.zip", archive.Finish());
        const auto pane = OpenPane("CZx2Tree");
        for (int n = 1; const auto& [link, opened] : cases) {
            const HTREEITEM item = FindItem(pane->GetTree(), pane->GetTree().GetRootItem(), std::to_string(n++));
            ASSERT_TRUE(item) << folder << link;
            pane->GetTree().SelectItem(item);
            EXPECT_EQ(Take(), opened) << folder;
        }
        files::Delete(folder + "customcfg_qzv.zip");
    }
}

TEST_F(Trees, APageOfTheEditionTakesThePlaceOfTheTree)
{
    CWebServer server([](const std::string&) { return CWebServer::Page("page"); });
    Configure("HomePage", "TreeHomePage", server.Address("/tree?a=1&u=qzv_username"));
    ASSERT_TRUE(files::Copy("install\\treehomepage.dat", g_strHomePath + "treehomepage.dat"));
    g_oemOptions.MetaUseWebProfile = 1;
    const auto pane = OpenPane("CZx3Tree");
    ASSERT_TRUE(robot.WaitUntil([&] { return !server.GetPaths().empty(); }, 60000));
    EXPECT_EQ(server.GetPaths().front(), "/tree?a=1&u=member");
}

} // namespace
