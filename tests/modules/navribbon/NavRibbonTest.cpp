/*
 * Writes a small definition file, builds the bar from it in a frame window and chooses links by
 * position. The registered callback keeps the command and its data in g_opened, where the test
 * reads them.
 */
#include "modules/navribbon/NavRibbon.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

std::string g_opened;
long Command(char*, short, char* data, long length, short command, short, unsigned long)
{
    g_opened = std::to_string(command) + ":" + std::string(data, static_cast<size_t>(length));
    return 1;
}

TEST(OutLookBar, OpensTheLinksOfItsDefinition)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "bar.dax", "outside=none\r\n[分析]\r\n研报=py_report\r\n[工具]\r\n计算=http://a.test/?x=1\r\n");
    CWnd frame;
    frame.Create("Frame", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    RegisterCallBackToRibbonBarDLL(nullptr, Command, nullptr);
    EXPECT_FALSE(CreateOutLookBar(&frame, 0, 0, 0, 0, 0, (folder / "missing.dax").c_str()));
    VOutLookBar* bar = CreateOutLookBar(&frame, 0, 0, 0, 0, 0, (folder / "bar.dax").c_str());
    ASSERT_TRUE(bar);
    // Sections and links count from 0, so this is the first link of the second section. Its
    // address keeps the later equals sign.
    EXPECT_TRUE(bar->Choose(1, 0, 1));
    EXPECT_EQ(g_opened, "15:http://a.test/?x=1");
    EXPECT_FALSE(bar->Choose(1, 1, 1));
    EXPECT_FALSE(bar->Choose(2, 0, 1));
    DeleteOutLookBar(bar);
}

} // namespace
