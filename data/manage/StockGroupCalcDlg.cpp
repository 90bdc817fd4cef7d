/*
 * Combines two groups of instruments as sets and lets the user save the outcome to a block. Choose
 * stores a group, OnCalculate fills m_result from both groups and the operation, and OnOK saves
 * m_result. Choosing another group or operation empties m_result, so a new calculation is needed
 * before saving. The dialog is modeless, so a follower at the end passes on changes to the user's
 * blocks while it exists.
 */
#include "data/manage/StockGroupCalcDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockTable.h"
#include "data/manage/ChangeRangeDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <unordered_set>

namespace
{

enum Control {
    FirstButton = 28,
    SecondButton = 42,
    CalculateButton = 44,
    ResultList = 1220,
    OperationBox = 1761,
    FirstName = 1762,
    SecondName = 1763,
    ResultLabel = 1764,
};

} // namespace

// First finds the codes that both groups hold, in the order of the second. With {1, 2, 3} and {2,
// 3, 4} these are {2, 3}, which is the intersection. For the difference they are taken out of the
// gathered codes of both, which leaves {1, 4}.
IndexList CombineGroups(const BlockRef& first, const BlockRef& second, GroupOperation operation)
{
    const IndexList firstCodes = GetBlockRefCodes(first);
    const std::unordered_set<int> inFirst(firstCodes.begin(), firstCodes.end());
    IndexList common = GetBlockRefCodes(second);
    std::erase_if(common, [&](int index) { return !inFirst.contains(index); });
    if (operation == GroupOperation::Intersection)
        return common;

    IndexList all = GatherBlockCodes(std::array { first, second }, BlockCodeMaximum, true);
    if (operation == GroupOperation::Difference) {
        const std::unordered_set<int> inBoth(common.begin(), common.end());
        std::erase_if(all, [&](int index) { return inBoth.contains(index); });
    }
    return all;
}

BEGIN_MESSAGE_MAP(CStockGroupCalcDlg, CDialog)
    ON_COMMAND(FirstButton, OnChooseFirst)
    ON_COMMAND(SecondButton, OnChooseSecond)
    ON_COMMAND(CalculateButton, OnCalculate)
    ON_CBN_SELCHANGE(OperationBox, ForgetResult)
    ON_NOTIFY(NM_DBLCLK, ResultList, OnDoubleClick)
END_MESSAGE_MAP()

bool CStockGroupCalcDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.TakeOver(ResultList, this);
    m_names[0].SubclassDlgItem(FirstName, this);
    m_names[1].SubclassDlgItem(SecondName, this);
    for (CColorLabel& name : m_names)
        name.FollowTextColor(&GetTheme().accent);
    m_operation.SubclassDlgItem(OperationBox, this);
    // The order must be that of GroupOperation, because OnCalculate casts the selected position to
    // it.
    for (const char* operation : { "并集 (+)", "差集 (-)", "交集 (*)" })
        m_operation.AddString(operation);
    m_operation.SetCurSel(0);
    return true;
}

// Cancelling leaves the group and any result as they were.
void CStockGroupCalcDlg::Choose(int group)
{
    CChangeRangeDlg dialog(this);
    dialog.m_isSingle = true;
    if (dialog.DoModal() != IDOK)
        return;
    m_groups[group] = dialog.m_choices.front();
    m_names[group].SetText(m_groups[group].owner);
    ForgetResult();
}

// What can be saved is always that of the groups and the operation that show.
void CStockGroupCalcDlg::ForgetResult()
{
    m_result.clear();
    m_list.Show(m_result);
    SetDlgItemText(ResultLabel, "计算结果");
}

// Finds the group by block number and stores the new name in it. FollowBlocks searches by the
// stored name, so a renaming has to arrive here first, or the block would count as deleted there.
void CStockGroupCalcDlg::FollowRenaming(int block, std::string_view name)
{
    for (BlockRef& group : m_groups) {
        if (group.kind == UserBlockRange && group.number == block)
            group = MakeRange(UserBlockRange, block, name);
    }
}

// Block numbers shift when blocks are moved or deleted, so each user block is looked up again by
// its name and gets its present number. Groups of other kinds are not touched.
void CStockGroupCalcDlg::FollowBlocks()
{
    for (int i = 0; i < 2; ++i) {
        BlockRef& group = m_groups[i];
        if (group.kind != UserBlockRange)
            continue;
        // The search counts from the start of a longer row of blocks: a name found at
        // FirstOwnBlock + 2 is block 2 here. A negative number means that no own block has this
        // name; the group then becomes NoRange, which OnCalculate refuses.
        const int block = FindUserBlockByName(group.owner) - FirstOwnBlock;
        group = block < 0 ? BlockRef { NoRange, -1 } : MakeRange(UserBlockRange, block, group.owner);
        m_names[i].SetText(block < 0 ? "请选择..." : group.owner);
    }
}

void CStockGroupCalcDlg::OnCalculate()
{
    if (m_groups[0].kind == NoRange || m_groups[1].kind == NoRange) {
        ShowMessageBox(m_hWnd, "请选择两个股票组合!", MB_ICONERROR);
        return;
    }
    m_result = CombineGroups(m_groups[0], m_groups[1], static_cast<GroupOperation>(m_operation.GetCurSel()));
    m_list.Show(m_result);
    SetDlgItemText(ResultLabel, text::Format("计算结果,共%zu只", m_result.size()));
}

// Does not call CDialog::OnOK, so the dialog stays open after saving and the same result can be
// saved to another block. An empty result is not saved.
void CStockGroupCalcDlg::OnOK()
{
    CAddToBlockDlg dialog(this);
    if (m_result.empty() || dialog.DoModal() != IDOK)
        return;
    bool clearsFirst = true;
    AddCodesToBlockAsk(dialog.Picked, clearsFirst);
    AddCodesToBlock(m_result, dialog.Picked, { .showsInGrid = true, .clearsFirst = clearsFirst });
}

void CStockGroupCalcDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    if (const int row = m_list.GetSelectedRow(); row >= 0)
        OpenCodeInCurrentComView(g_stockTable->GetCodeRecord(m_list.GetIndex(row)));
}

static const BlockTableFollower follower(
    [](int block, std::string_view name) {
        // Find gives null when there is no such dialog, and then there is nothing to follow.
        if (auto* dialog = g_modelessDialogs.Find<CStockGroupCalcDlg>())
            dialog->FollowRenaming(block, name);
    },
    [] {
        if (auto* dialog = g_modelessDialogs.Find<CStockGroupCalcDlg>())
            dialog->FollowBlocks();
    });

static const FrameCommand calculatesGroups(CommandGroupCalculator, [](CWnd& frame) { g_modelessDialogs.Show<CStockGroupCalcDlg>(&frame); });

static const TourStop groupsStop(603, "group-calculation", [](CTour& tour) {
    return tour.InDialog<CStockGroupCalcDlg>(CommandGroupCalculator, [&](CStockGroupCalcDlg& dialog) {
        for (const auto& [button, category] : { std::pair { FirstButton, CategoryShAShares }, { SecondButton, CategoryGrowthBoard } }) {
            tour.InDialog<CChangeRangeDlg>([&] { dialog.SendMessage(WM_COMMAND, button); },
                [&](CChangeRangeDlg& ranges) {
                    // The list in the range dialog has the same id as ResultList. The category
                    // serves as the row number, so this relies on the rows there standing in
                    // category order.
                    dynamic_cast<CIconListCtrl&>(*ranges.GetDlgItem(ResultList)).SelectRow(category);
                    if (button == FirstButton)
                        tour.Picture("ranges");
                    ranges.OnOK();
                    return true;
                });
        }
        dialog.SendMessage(WM_COMMAND, CalculateButton);
        // The label ends with this character only after a calculation; the text that ForgetResult
        // sets does not.
        return dialog.GetDlgItemText(ResultLabel).ends_with("只");
    });
});
