#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockColorPage.h"
#include "data/manage/BlockEditing.h"
#include "data/manage/BlockPage.h"
#include "data/pages/PageServices.h"
#include "platform/ui/Desktop.h"
#include "tests/FullDisk.h"
#include "tests/data/manage/Managing.h"

#include <sys/stat.h>

namespace
{

class BlockSheet : public Managing
{
protected:
    static constexpr int A = FirstOwnBlock, B = A + 1;
    BlockSheet()
    {
        g_userBlocks = { { "甲", "A", {} }, { "乙", "B", {} } };
        WriteBlockCodes(A, IndexList { shares[0] });
        WriteBlockCodes(B, IndexList { shares[1] });
        sheet.AddPage(&page);
        sheet.AddPage(&colors);
    }
    void Work(int block, int endButton, const std::function<void()>& work)
    {
        const auto all = [&] {
            ClickRow(ListOf(page, CBlockPage::BlockList), block);
            work();
            sheet.PressButton(endButton);
        };
        Within(sheet, all, true);
    }
    void Press(int button) { page.SendMessage(WM_COMMAND, button); }
    void Add(int share) { page.ImportText(g_stockTable->GetCodeRecord(shares[share])->code); }
    void Name(int button, const char* name, const char* abbreviation)
    {
        robot.Later([=] {
            auto& dialog = dynamic_cast<CNewBlockDlg&>(*CWnd::GetActiveWindow());
            dialog.SetDlgItemText(1290, name);
            dialog.SetDlgItemText(1037, abbreviation);
            dialog.OnOK();
        });
        Press(button);
    }

    CBlockPage page;
    CBlockColorPage colors;
    CPropertySheet sheet { "" };
};

TEST_F(BlockSheet, TheBlockThatWasUsedLastIsOfferedThoughAnotherWasDeleted)
{
    constexpr int blockList = 1032;
    g_userBlocks.push_back({ "丙", "C", {} });
    for (const int share : { 2, 3 }) {
        CAddToBlockDlg dialog;
        dialog.Codes = { shares[share] };
        const auto choose = [&] {
            if (share == 2)
                ClickRow(ListOf(dialog, blockList), B);
            robot.Key(VK_RETURN);
        };
        Within(dialog, choose, true);
        if (share == 2)
            g_userBlocks.erase(g_userBlocks.begin());
    }
    EXPECT_EQ(GetBlockCodes(A), (IndexList { shares[1], shares[2], shares[3] }));
}

// Screening's window lets the main window go on.
TEST_F(BlockSheet, ABlockIsChosenByItsNameThoughOthersWereDeletedWhileTheListShowed)
{
    constexpr int blockList = 1032, deleteButton = 1293;
    g_userBlocks.push_back({ "丙", "C", {} });
    CAddToBlockDlg dialog;
    const auto choose = [&] {
        CListCtrl& list = ListOf(dialog, blockList);
        ClickRow(list, B + 1);
        g_userBlocks.pop_back();
        dialog.SendMessage(WM_COMMAND, deleteButton);
        EXPECT_EQ(list.GetItemCount(), CountUserBlocks());
        EXPECT_FALSE(dialog.GetDlgItem(IDOK)->IsWindowEnabled());
        ClickRow(list, B);
        g_userBlocks.erase(g_userBlocks.begin());
        robot.Key(VK_RETURN);
    };
    Within(dialog, choose);
    EXPECT_EQ(GetUserBlockName(dialog.Picked + FirstOwnBlock), "乙");
}

TEST_F(BlockSheet, OnlyWhatABlockHasTakenCountsAsAdded)
{
    constexpr int blockList = 1032;
    g_userBlocks[0].abbreviation = ".A"; // a dynamic one
    for (const size_t count : { 1, 2 }) {
        for (const int block : { A, B }) {
            robot.Later([&] {
                ClickRow(ListOf(*CWnd::GetActiveWindow(), blockList), block);
                robot.Key(VK_RETURN);
                if (block == A) // the chooser is still there for another one
                    robot.Key(VK_ESCAPE);
            });
            EXPECT_EQ(AddToChosenBlock(nullptr, IndexList(shares.begin(), shares.begin() + count)), block == B);
        }
    }
}

TEST_F(BlockSheet, ChangesAreWrittenWhenAnotherBlockIsChosenAndCancelDropsOnlyTheLast)
{
    Work(A, IDCANCEL, [&] {
        Add(2);
        EXPECT_EQ(told, "从文本中导入了1只品种");
        EXPECT_EQ(page.GetDlgItemText(CBlockPage::TitleLabel), "甲(2)");
        ClickRow(ListOf(page, CBlockPage::BlockList), B);
        Add(3);
    });
    EXPECT_EQ(GetBlockCodes(A), (IndexList { shares[0], shares[2] }));
    EXPECT_EQ(GetBlockCodes(B), IndexList { shares[1] });
}

TEST_F(BlockSheet, ReturnBehindATypedCodeConfirmsAlsoAfterAShareWasRemoved)
{
    g_pageServices.runKeyGuyDlg = [this](const KeyGuyCall&) { return g_stockTable->GetCodeRecord(shares[2]); };
    Work(A, IDOK, [&] {
        ClickRow(ListOf(page, CBlockPage::CodeList), 0);
        robot.Click(*page.GetDlgItem(CBlockPage::RemoveCodesButton));
        robot.Type("6");
        robot.Key(VK_RETURN);
    });
    EXPECT_EQ(GetBlockCodes(A), IndexList { shares[2] });
    g_pageServices.runKeyGuyDlg = nullptr;
}

TEST_F(BlockSheet, DeletingABlockLeavesTheNextOneWhole)
{
    Work(A, IDOK, [&] {
        Add(2);
        Press(CBlockPage::DeleteButton);
        Add(3);
    });
    EXPECT_EQ(GetUserBlockName(A), "乙");
    EXPECT_EQ(GetBlockCodes(A), (IndexList { shares[1], shares[3] }));

    Work(A, IDOK, [&] { // the last one: now none is chosen
        Press(CBlockPage::DeleteButton);
        for (const int button : { CBlockPage::ExportButton, CBlockPage::ImportButton, CBlockPage::TextButton }) {
            told.clear();
            robot.Click(*page.GetDlgItem(button));
            EXPECT_EQ(told, "请先选择要操作的用户板块!") << button;
        }
    });
}

TEST_F(BlockSheet, WaitingChangesAndAllThatIsBoundFollowAMovedAndRenamedBlock)
{
    g_blockColors[0] = { "甲", RGB(1, 2, 3), {} };
    g_state.bigVolumeBlock = "A"; // big orders are listed for it
    Work(A, IDOK, [&] {
        Add(2);
        Press(CBlockPage::BlockUpButton); // the first becomes the last
        Name(CBlockPage::RenameButton, "丙", "b");
        EXPECT_EQ(told, "存在同名的板块简称,不能改名！");
        Name(CBlockPage::RenameButton, "丙", "C");
        Name(CBlockPage::NewButton, "丁", "D");

        sheet.SetActivePage(1);
        CWnd& label = *colors.GetDlgItem(CBlockColorPage::FirstLabel);
        EXPECT_EQ(label.GetWindowText(), "丙");
        robot.Click(label, { 5, 5 }, VK_RBUTTON);
        EXPECT_EQ(g_blockColors[0].name, "");
        robot.Later([&] {
            ClickRow(ListOf(*CWnd::GetActiveWindow(), 1032), A);
            robot.Key(VK_RETURN);
        });
        robot.Click(label);
    });
    LoadBlockConfig();
    LoadUserBlocks();
    EXPECT_EQ(GetBlockCodes(FindUserBlockByName("丙")), (IndexList { shares[0], shares[2] }));
    EXPECT_EQ(GetBlockCodes(A), IndexList { shares[1] });
    EXPECT_EQ(GetUserBlockAbbr(B + 1), "D");
    EXPECT_EQ(GetCodeBlockColor(g_stockTable->GetCodeRecord(shares[1]), 0), RGB(1, 2, 3));
    EXPECT_TRUE(IsCodeInBigVolBlock(g_stockTable->GetCodeRecord(shares[0])));
    g_blockColors[0] = {};
}

TEST_F(BlockSheet, TheColourThatIsOfferedFirstCanBeRead)
{
    Work(A, IDOK, [&] {
        sheet.SetActivePage(1);
        robot.Later([&] { robot.Key(VK_RETURN); });
        robot.Click(*colors.GetDlgItem(CBlockColorPage::FirstCell));
    });
    EXPECT_GT(g_blockColors[0].color, RGB(1, 0, 0));
    g_blockColors[0] = {};
}

TEST_F(BlockSheet, ADynamicBlockWithAnotherAbbreviationCanBeFilledAtOnce)
{
    Work(A, IDOK, [&] {
        const CWnd& add = *page.GetDlgItem(CBlockPage::AddCodeButton);
        Name(CBlockPage::RenameButton, "甲", ".IF");
        EXPECT_FALSE(add.IsWindowEnabled());
        Name(CBlockPage::RenameButton, "甲", "C");
        EXPECT_TRUE(add.IsWindowEnabled());
        Add(2);
    });
    EXPECT_EQ(GetBlockCodes(A), (IndexList { shares[0], shares[2] }));
}

TEST_F(BlockSheet, ABlockDeletedOnThePageOfColoursLeavesWaitingChangesWithTheirOwn)
{
    g_userBlocks.push_back({ "丙", "C", {} });
    Work(B, IDOK, [&] {
        Add(2);
        sheet.SetActivePage(1);
        robot.Later([&] {
            CWnd& choice = *CWnd::GetActiveWindow();
            ClickRow(ListOf(choice, 1032), A);
            choice.SendMessage(WM_COMMAND, 1293);
            robot.Key(VK_ESCAPE);
        });
        robot.Click(*colors.GetDlgItem(CBlockColorPage::FirstLabel));
        sheet.SetActivePage(0);
        EXPECT_EQ(ListOf(page, CBlockPage::BlockList).GetItemCount(), CountUserBlocks());
        Add(3); // to the one that shows now
    });
    EXPECT_EQ(GetBlockCodes(FindUserBlockByName("乙")), (IndexList { shares[1], shares[2] }));
    EXPECT_EQ(GetBlockCodes(FindUserBlockByName("丙")), IndexList { shares[3] });
}

TEST_F(BlockSheet, TheLastBlockThatFitsIsMadeAndTheNextRefused)
{
    while (g_userBlocks.size() + 1 < UserBlockMaximum)
        g_userBlocks.push_back({ std::to_string(g_userBlocks.size()), std::to_string(g_userBlocks.size()), {} });
    Work(A, IDOK, [&] {
        Name(CBlockPage::NewButton, "末", "LAST");
        Press(CBlockPage::NewButton);
        EXPECT_TRUE(told.starts_with("板块股太多"));
    });
    LoadBlockConfig();
    EXPECT_EQ(GetUserBlockAbbr(FirstOwnBlock + UserBlockMaximum - 1), "LAST");
}

TEST_F(BlockSheet, AFullBlockTakesNoMoreAndLosesNone)
{
    constexpr int firstCode = 700000;
    const std::string tableFile = market.UserFile("hq_cache\\shex.tnf");
    std::string table = files::Read(tableFile).value(), codes;
    for (int i = 0; i <= BlockCodeMaximum; ++i) {
        CodeRecord record = *g_stockTable->GetCodeRecord(shares[0]);
        text::SetField(record.code, std::to_string(firstCode + i));
        table.append(reinterpret_cast<const char*>(&record), sizeof record);
        codes += std::string(record.code) + " ";
    }
    ASSERT_TRUE(files::Replace(tableFile, table) && market.Load());

    Work(A, IDOK, [&] {
        SetClipboardText(codes);
        robot.Later([this] {
            robot.Key('V', CRobot::Control);
            dynamic_cast<CImportTextDlg&>(*CWnd::GetActiveWindow()).OnOK();
        });
        Press(CBlockPage::TextButton);
        EXPECT_EQ(told, "从文本中导入了7999只品种");
        Press(CBlockPage::CodeDownButton); // the last and the first change places

        CListCtrl& list = ListOf(page, CBlockPage::CodeList);
        list.EnsureVisible(100);
        ClickRow(list, 95);
        const int top = list.GetTopIndex();
        Press(CBlockPage::CodeUpButton);
        EXPECT_EQ(list.GetTopIndex(), top);
    });
    const IndexList kept = GetBlockCodes(A, INT_MAX);
    ASSERT_EQ(std::ssize(kept), BlockCodeMaximum);
    EXPECT_STREQ(g_stockTable->GetCodeRecord(kept.front())->code, "707998");
    EXPECT_EQ(kept.back(), shares[0]);
}

TEST_F(BlockSheet, FilesAreImportedWithTheirUnknownLinesAndExportedWithWaitingChanges)
{
    const std::string file = market.UserFile("甲.EBK");
    const std::string key = GetInstrumentKey(g_stockTable->GetCodeRecord(shares[2]));
    files::Replace(file, "\xEF\xBB\xBF" + key + "\n\n31#99999\n");
    Work(A, IDOK, [&] {
        answer = IDYES;
        page.ImportFrom(file);
        EXPECT_EQ(page.GetDlgItemText(CBlockPage::TitleLabel), "甲(2)");
        answer = IDNO;
        page.ImportFrom(file);
        EXPECT_EQ(page.GetDlgItemText(CBlockPage::TitleLabel), "甲(1)");
        files::Replace(market.UserFile("codes.txt"), "600000\r\n600036\r\n"); // without their markets
        page.ImportFrom(market.UserFile("codes.txt"));
        EXPECT_EQ(told, "不能打开此导入文件!");
        EXPECT_EQ(page.GetDlgItemText(CBlockPage::TitleLabel), "甲(1)");
        Add(3);
        page.ExportTo(file);
        EXPECT_EQ(files::Read(file), key + "\r\n" + GetInstrumentKey(g_stockTable->GetCodeRecord(shares[3])) + "\r\n31#99999\r\n");

        const CFullDisk full;
        page.ExportTo(file);
        EXPECT_EQ(told, "导出失败!请检查文件路径和权限");
    });
}

TEST_F(BlockSheet, WhatIsNoBlockIsRefusedAtOnce)
{
    const std::string pipe = market.UserFile("pipe"), letter = market.UserFile("letter.txt");
    ASSERT_EQ(mkfifo(files::NativePath(pipe).c_str(), 0600), 0);
    files::Replace(letter, "20261231\r\n600000\r\n1. one\r\n");
    answer = IDOK;
    Work(A, IDOK, [&] {
        for (const bool isEmpty : { false, true }) {
            for (const std::string& file : { pipe, letter }) {
                told.clear();
                page.ImportFrom(file);
                EXPECT_EQ(told, "不能打开此导入文件!") << file << isEmpty;
            }
            Press(CBlockPage::ClearButton);
        }
    });
}

} // namespace
