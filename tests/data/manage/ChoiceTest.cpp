/*
 * Plays a user's part in the dialogs that pick instruments, ranges and blocks, and checks the text
 * that a bar export makes. A modal dialog gets its starting members and is run by Within, whose
 * lambda clicks rows and sends button commands; the outcome is then read from the dialog or from
 * the stored blocks. The modeless dialogs get their messages directly. Block names live in the
 * shared g_userBlocks, which the fixture empties before and after each test.
 */
#include "data/ids/FrameCommands.h"
#include "data/manage/BatchOperateDlg.h"
#include "data/manage/BlockTable.h"
#include "data/manage/ChangeRangeDlg.h"
#include "data/manage/CodeBlocksDlg.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/manage/StockGroupCalcDlg.h"
#include "data/manage/own/OwnInstrumentDlgs.h"
#include "data/manage/transfer/BarExport.h"
#include "data/manage/transfer/TrafficStatsDlg.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/blocks/Marks.h"
#include "data/store/history/BarFiles.h"
#include "tests/data/manage/Managing.h"

namespace
{

constexpr int RangeList = 1219, RightList = 1220, SelectAllButton = 1408;

TEST_F(Managing, AWholeCategoryIsChosenAtOnce)
{
    CSelectInstrumentDlg dialog;
    const auto work = [&] {
        ClickRow(ListOf(dialog, RangeList), CategoryGrowthBoard);
        dialog.SendMessage(WM_COMMAND, SelectAllButton);
        dialog.OnOK();
    };
    // OnOK ends the dialog itself, so the flag keeps Within from cancelling it as well, and IDOK
    // can come back.
    EXPECT_EQ(Within(dialog, work, true), IDOK);
    EXPECT_EQ(dialog.m_chosen, GetCategoryCodes(-1, CategoryGrowthBoard));
}

TEST_F(Managing, AnOverlayBeginsOnTheIndexOfItsMarket)
{
    for (const bool isShanghai : { true, false }) {
        CSelectInstrumentDlg dialog;
        dialog.m_mode = CSelectInstrumentDlg::Overlay;
        dialog.m_isSingle = true;
        dialog.m_preselectsFirst = isShanghai;
        Within(dialog, [&] { dialog.OnOK(); });
        ASSERT_EQ(dialog.m_chosen.size(), 1u);
        EXPECT_EQ(g_stockTable->GetCodeRecord(dialog.m_chosen[0])->market == Shanghai, isShanghai);
    }
}

TEST_F(Managing, RangesAreTickedAndComeBackWithTheirNames)
{
    g_userBlocks = { { "甲", "A", {} } };
    CChangeRangeDlg dialog;
    dialog.m_choices = { { CategoryRange, CategoryShAShares }, { UserBlockRange, 0 } };
    Within(dialog, [&] {
        CListCtrl& list = ListOf(dialog, RightList);
        // This click takes away the tick that the A shares had from the start, and the next one
        // ticks a region: 2 - 1 + 1 leaves two choices, the region ahead of the user's block.
        ClickRow(list, 0);
        ClickRow(list, list.FindItem("黑龙江"));
        dialog.OnOK();
    });
    ASSERT_EQ(dialog.m_choices.size(), 2u);
    EXPECT_STREQ(dialog.m_choices[0].owner, "黑龙江");
    EXPECT_EQ(GetBlockRefCodes(dialog.m_choices[0]), GetRegionCodes(0));
    EXPECT_STREQ(dialog.m_choices[1].owner, "甲");
}

TEST_F(Managing, GroupsAreCombined)
{
    const auto a = shares[0], b = shares[1], c = shares[2];
    WriteBlockCodes(FavoritesBlock, IndexList { a, b });
    WriteBlockCodes(ConditionBlock, IndexList { b, c });
    const BlockRef first { CategoryRange, CategoryFavorites }, second { CategoryRange, CategoryCondition };
    EXPECT_EQ(CombineGroups(first, second, GroupOperation::Union), (IndexList { a, b, c }));
    // The difference works both ways: a is only in the first group and c only in the second, and
    // both stay, while the shared b goes.
    EXPECT_EQ(CombineGroups(first, second, GroupOperation::Difference), (IndexList { a, c }));
    EXPECT_EQ(CombineGroups(first, second, GroupOperation::Intersection), IndexList { b });
}

TEST_F(Managing, AGroupFollowsItsBlock)
{
    constexpr int buttons[] = { 28, 42 }, calculateButton = 44, operationBox = 1761, firstName = 1762, resultLabel = 1764;
    g_userBlocks = { { "甲", "A", {} } };
    WriteBlockCodes(FirstOwnBlock, shares);
    auto* dialog = g_modelessDialogs.Show<CStockGroupCalcDlg>(nullptr);
    for (const int button : buttons) {
        // The chooser that the button opens is modal, so SendMessage doesn't return until it has
        // closed. Its clicks are therefore queued beforehand and reach it as the active window.
        robot.Later([this] {
            auto& ranges = dynamic_cast<CChangeRangeDlg&>(*CWnd::GetActiveWindow());
            ClickRow(ListOf(ranges, RightList), ListOf(ranges, RightList).FindItem("甲"));
            ranges.OnOK();
        });
        dialog->SendMessage(WM_COMMAND, button);
    }
    AnnounceBlockRenamed(0, "乙");
    g_userBlocks[0].name = "乙";
    KeepBlockTable();
    dialog->SendMessage(WM_COMMAND, calculateButton);
    EXPECT_EQ(dialog->GetDlgItemText(firstName), "乙");
    EXPECT_EQ(dialog->GetDlgItemText(resultLabel), text::Format("计算结果,共%zu只", shares.size()));

    auto& operation = dynamic_cast<CComboBox&>(*dialog->GetDlgItem(operationBox));
    // The key goes to the window with the focus. An arrow key makes the box notify its dialog of
    // the new choice, which setting the selection by code would not do.
    operation.SetFocus();
    robot.Key(VK_DOWN);
    EXPECT_EQ(dialog->GetDlgItemText(resultLabel), "计算结果") << "that of another operation isn't saved";
    EXPECT_EQ(ListOf(*dialog, RightList).GetItemCount(), 0);

    g_userBlocks.clear();
    KeepBlockTable();
    EXPECT_EQ(dialog->GetDlgItemText(firstName), "请选择...");
    dialog->DestroyWindow();
}

TEST_F(Managing, MarksAreListedByTheirFiltersAndChangedTogether)
{
    WriteCodeMark(g_stockTable->GetCodeRecord(shares[0]), 2);
    WriteCodeMark(g_stockTable->GetCodeRecord(shares[1]), 1);
    CMarkManageDlg dialog;
    Within(dialog, [&] {
        CListCtrl& list = ListOf(dialog, CMarkManageDlg::InstrumentList);
        EXPECT_EQ(list.GetItemText(0, 2) + list.GetItemText(1, 2), "①②");
        robot.Click(*dialog.GetDlgItem(1895)); // without the first mark
        // Ticking all reaches just the row that the filter left. The command for a mark is
        // CommandRemoveMark plus its number, so + 3 turns the remaining ② into ③.
        dialog.SendMessage(WM_COMMAND, CMarkManageDlg::TickAllButton);
        dialog.SendMessage(WM_COMMAND, CommandRemoveMark + 3);
        EXPECT_EQ(list.GetItemCount(), 1);
        EXPECT_EQ(list.GetItemText(0, 2), "③");
    });
}

TEST_F(Managing, TickedInstrumentsLeaveTheBlockThatShows)
{
    WriteBlockCodes(FavoritesBlock, shares);
    CBatchOperateDlg dialog;
    dialog.m_stocks = { shares[1], shares[2] };
    dialog.m_isBlockLocked = false;
    Within(dialog, [&] {
        dialog.SendMessage(WM_COMMAND, CBatchOperateDlg::TickAllButton);
        robot.Click(*dialog.GetDlgItem(CBatchOperateDlg::RemoveButton));
    });
    EXPECT_EQ(GetBlockCodes(FavoritesBlock), (IndexList { shares[0], shares[3] }));
}

TEST_F(Managing, ADeletedBlockLeavesTheListInPlaceOfOpeningItsNeighbour)
{
    constexpr int blockList = 1759;
    g_userBlocks = { { "甲", "A", {} }, { "乙", "B", {} } };
    WriteBlockCodes(FirstOwnBlock, IndexList { shares[0] });
    CCodeBlocksDlg dialog;
    Within(dialog, [&] {
        dialog.ShowCode(shares[0]);
        CListCtrl& list = ListOf(dialog, blockList);
        const auto find = [&list] {
            int row = list.GetItemCount() - 1;
            while (row >= 0 && list.GetItemText(row, 0) != "甲")
                --row;
            return row;
        };
        ASSERT_GE(find(), 0);
        list.SetItemState(find(), LVIS_SELECTED, LVIS_SELECTED);
        // With the first block gone, index 0 means 乙, so OnOK must not take the row that is still
        // selected for that one.
        g_userBlocks.erase(g_userBlocks.begin());
        dialog.OnOK();
        EXPECT_EQ(find(), -1);
    });
}

TEST_F(Managing, ACompositeIsRefusedUntilAllOfItIsSound)
{
    using Dlg = CLocalIndexSetDlg;
    Dlg dialog;
    Within(dialog, [&] {
        // The texts stay in the edits from step to step, so the order of the rows matters. It also
        // pins down the order of the checks: with 101 still in place, a base value of 0 is
        // reported first, and both are reported ahead of the missing members.
        const std::tuple<int, const char*, const char*> steps[] = {
            { Dlg::DigitsEdit, "07", "请填写完整品种代码后3位." },
            { Dlg::DigitsEdit, "007", "请填写品种简称,要求不多于8个字符或4个汉字." },
            { Dlg::NameEdit, "一二三四五", "请填写品种简称,要求不多于8个字符或4个汉字." },
            { Dlg::NameEdit, "一二三四", "无样本股,请作调节." },
            { Dlg::ExclusionEdit, "101", "新股剔除交易日数不得大于100,请作调节." },
            { Dlg::BaseValueEdit, "0", "基准数值至少应为1,请作调节." },
        };
        for (const auto& [edit, typed, fault] : steps) {
            dialog.SetDlgItemText(edit, typed);
            dialog.OnOK();
            EXPECT_EQ(dialog.GetDlgItemText(Dlg::StatusLabel), fault);
        }
        dialog.SetDlgItemText(Dlg::BaseValueEdit, "1000");
        dialog.SetDlgItemText(Dlg::ExclusionEdit, "0");
        auto& baseDate = dynamic_cast<CDateTimeCtrl&>(*dialog.GetDlgItem(Dlg::BaseDatePicker));
        for (const int market : { 20980104, 20980105 }) { // its day counts, whatever this machine's clock says
            // The base date is 20980105. On the day before, it lies in the future and is refused;
            // on the day itself it passes, and the missing members are the next fault.
            g_nHostToday = market;
            baseDate.SetDate(20980105);
            dialog.OnOK();
            EXPECT_EQ(
                dialog.GetDlgItemText(Dlg::StatusLabel), market < 20980105 ? "基准时间不得为未来时间,请作调节." : "无样本股,请作调节.");
        }
        dialog.AddMembers({ shares[0], GetCategoryCodes(-1, CategoryIndexes).front(), shares[0] });
    });
    EXPECT_EQ(dialog.m_members.size(), 1u);
}

TEST_F(Managing, TheDelistedAreOfferedWithoutTheirLineEnds)
{
    // Line by line: market 2 is dropped, the blank line is skipped, the code 6000011 is cut to six
    // characters and its name to eight, 金田 is taken whole, and the last line is dropped for want
    // of a name.
    files::Replace(market.UserFile("hq_cache\\pttab.dat"), "2,600001,NAME\r\n\r\n1,6000011,ABCDEFGHIJ\r\n0,000003,金田\r\n1,600002\r\n");
    CLocalPtStkSetDlg dialog;
    Within(dialog, [&] {
        const auto& list = dynamic_cast<CListBox&>(*dialog.GetDlgItem(CLocalPtStkSetDlg::ReferenceList));
        EXPECT_EQ(list.GetCount(), 2);
        EXPECT_EQ(list.GetText(0) + "|" + list.GetText(1), "上海,600001,ABCDEFGH|深圳,000003,金田");
    });
}

TEST_F(Managing, BarsAreExportedInEveryForm)
{
    const CodeRecord& code = *g_stockTable->FindCodeRecord("600000", Shanghai);
    const StoredDayRecord day { 20240105, 1050, 1080, 1020, 1060, 678.9f, 12345, 0 };
    files::Replace(GetDayFileName(Shanghai, "600000"), { reinterpret_cast<const char*>(&day), sizeof day });
    EXPECT_EQ(MakeBarExport(code, PeriodDay, { 3, 7, false, false }), "20240105 10.50 10.80 10.20 10.60 12345 678.900\r\n");
    // The first number picks the separator and the second the form of the date: 3 gives spaces and
    // 0 commas, 7 gives 20240105 and 5 gives 05-01-2024.
    EXPECT_EQ(MakeBarExport(code, PeriodDay, { 0, 5, false, false }), "05-01-2024,10.50,10.80,10.20,10.60,12345,678.900\r\n");

    const DayRecord bar = g_stockTable->ReadDataFile(&code, 1, Period5Minutes).at(0);
    const std::string last =
        text::Format("20261225;1500;%.2f;%.2f;%.2f;%.2f;%u;%.3f\r\n", +bar.open, +bar.high, +bar.low, +bar.close, +bar.volume, +bar.amount);
    EXPECT_TRUE(MakeBarExport(code, Period5Minutes, { 1, 7, true, false }).ends_with(last));
}

TEST_F(Managing, AdjustedBarsKeepTheLatestPrices)
{
    int adjustedCount = 0;
    for (const int share : GetCategoryCodes(-1, CategoryShAShares, 20)) {
        const std::string plain = MakeBarExport(*g_stockTable->GetCodeRecord(share), PeriodDay, { .isAdjusted = false });
        const std::string adjusted = MakeBarExport(*g_stockTable->GetCodeRecord(share), PeriodDay, { .isAdjusted = true });
        // Counts the shares whose text changed, as the check of the last line would also pass if
        // adjusting did nothing.
        adjustedCount += plain != adjusted;
        // The search starts at size() - 2 to pass over the final line end, so it finds the one
        // before the last line. The text needs at least two lines, since substr throws on npos.
        EXPECT_TRUE(adjusted.ends_with(plain.substr(plain.rfind('\n', plain.size() - 2))));
    }
    EXPECT_GT(adjustedCount, 0);
}

TEST_F(Managing, TrafficOfAPauseIsNotCounted)
{
    CTrafficStatsDlg dialog;
    dialog.Create(nullptr);
    const auto press = [&] { dialog.SendMessage(WM_COMMAND, CTrafficStatsDlg::StartButton); };
    press();
    g_bytesReceived += 1024000;
    press();
    g_bytesReceived += 5000;
    clocks::SetForTest(clocks::NowMilliseconds() + 10000);
    press();
    dialog.SendMessage(WM_TIMER, CTrafficStatsDlg::RefreshTimer);
    // 1024000 bytes are 8192000 bits; over 10 seconds that is 819200 a second, and divided by 1024
    // it shows as 800.0. The ten seconds fall into the pause and still count as time.
    EXPECT_EQ(dialog.GetDlgItemText(CTrafficStatsDlg::InLabel), "  1024000字节 (800.0kbps)");
}

} // namespace
