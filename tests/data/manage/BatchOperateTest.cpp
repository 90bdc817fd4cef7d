#include "data/manage/BatchOperateDlg.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

namespace
{

TEST(BatchOperateDlg, ActsOnWhatIsTicked)
{
    CMadeMarket market;
    CRobot robot;
    WriteBlockCodes(FavoritesBlock, {});
    CBatchOperateDlg dialog;
    dialog.m_stocks = GetCategoryCodes(-1, CategoryAShares, 3);
    std::string told;
    g_shell.messageBox = [&](HWND, std::string_view text, std::uint32_t, std::string_view) { return told = text, int { IDOK }; };
    robot.Later([&] {
        auto* list = dynamic_cast<CListCtrl*>(dialog.GetDlgItem(1303));
        dialog.SendMessage(WM_COMMAND, 27);
        EXPECT_EQ(told, "请在左边勾选需要加入板块的证券.");
        list->SetCheck(1);
        robot.Later([&] { robot.Key(VK_RETURN); }); // the favourites
        dialog.SendMessage(WM_COMMAND, 27);
    });
    dialog.DoModal();
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), IndexList { dialog.m_stocks[1] });
    g_shell.messageBox = nullptr;
}

} // namespace
