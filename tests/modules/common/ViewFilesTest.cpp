/*
 * Writes a list and a picture of a window to a temporary folder and reads the files back.
 */
#include "modules/common/ViewFiles.h"

#include "platform/base/Files.h"
#include "platform/ui/Ui.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(ViewFiles, ListsBecomeLinesAndFailuresAreTold)
{
    const CTemporaryFolder folder;
    CWnd frame;
    frame.CreateEx(0, "Frame", "", WS_POPUP, { 0, 0, 300, 200 }, nullptr, 0);
    CListCtrl list;
    ASSERT_TRUE(list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, { 0, 0, 300, 200 }, &frame, 1));
    list.InsertColumn(0, "代码");
    list.InsertColumn(1, "贡献");
    list.InsertItem(0, "600000");
    list.SetItemText(0, 1, " 1.25");
    const std::string path = folder / "list.txt";
    EXPECT_TRUE(ListCtrl2Txt(list, path));
    // The blank before 1.25 is gone: cells are trimmed.
    EXPECT_EQ(files::Read(path), "代码\t贡献\r\n600000\t1.25\r\n");
    // The path leads through an ordinary file, which can't hold another one, so writing must fail.
    EXPECT_FALSE(ListCtrl2Txt(list, path + "\\below.txt"));

    CBitmap picture;
    frame.CopyPicture(&picture);
    EXPECT_TRUE(SaveToBMPFile(picture, folder / "page.bmp"));
    EXPECT_EQ(files::Read(folder / "page.bmp")->substr(0, 2), "BM");
    EXPECT_FALSE(SaveToBMPFile(picture, path + "\\below.bmp"));
}

} // namespace
