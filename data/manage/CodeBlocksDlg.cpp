#include "data/manage/CodeBlocksDlg.h"

#include "data/controls/ListIcons.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/Messages.h"
#include "data/manage/CategoryNames.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"

namespace
{

enum Control { OwnList = 1303, AllButton = 1408, NoneButton = 43, CodeList = 1759, FollowCheck = 1881 };

constexpr int SystemBlockIcon = 265, OwnBlockIcon = 736;

constexpr std::uintptr_t followTimer = 256;
constexpr unsigned followPeriod = 500;

const char* KindOfBlock(int id)
{
    struct { int below; const char* name; } constexpr kinds[] = {
        { BlockRegion, "自定" }, { BlockIndustry, "地区" }, { BlockConcept, "行业" }, { BlockStyle, "概念" }, { BlockIndex, "风格" }, { BlockComposite, "指数" }, { BlockClass0, "组合" },
    };
    for (const auto& kind : kinds) {
        if (id < kind.below)
            return kind.name;
    }
    return "证监会行业";
}

} // namespace

// ---- The user's blocks

BEGIN_MESSAGE_MAP(CWhichBlocksDlg, CDialog)
    ON_COMMAND(AllButton, OnCheckAll)
    ON_COMMAND(NoneButton, OnCheckNone)
END_MESSAGE_MAP()

bool CWhichBlocksDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(OwnList, this);
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "板块简称", LVCFMT_LEFT, 110);
    m_list.InsertColumn(1, "板块名称", LVCFMT_LEFT, m_list.GetClientRect().Width() - 126);
    SetWindowText(std::string(g_stockTable->GetNameByIndex(m_index)) + "在下列自定义板块中");
    for (int block = 0; block < FirstOwnBlock + static_cast<int>(g_userBlocks.size()); ++block) {
        const IndexList codes = GetBlockCodes(block);
        if (std::find(codes.begin(), codes.end(), m_index) == codes.end())
            continue;
        const int row = m_list.InsertItem(m_list.GetItemCount(), GetUserBlockAbbr(block));
        m_list.SetItemText(row, 1, GetUserBlockName(block));
        m_list.SetItemData(row, static_cast<std::uintptr_t>(block));
    }
    if (m_list.GetItemCount() == 0) {
        ShowMessageBox(m_pParentWnd ? m_pParentWnd->m_hWnd : 0, "该品种不属于任何自定义板块", MB_PASSING | MB_ICONINFORMATION);
        EndDialog(IDCANCEL);
        return true;
    }
    m_list.SetCheck(0);
    return true;
}

void CWhichBlocksDlg::Check(bool on)
{
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, on);
}

void CWhichBlocksDlg::OnOK()
{
    bool isAnyChecked = false;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (!m_list.GetCheck(row))
            continue;
        isAnyChecked = true;
        const int block = static_cast<int>(m_list.GetItemData(row));
        const int category = block == FavoritesBlock ? CategoryFavorites : block == ConditionBlock ? CategoryCondition : CategoryBlocks;
        RemoveCodeFromBlock(category, block - FirstOwnBlock, m_index, true);
    }
    if (isAnyChecked)
        CDialog::OnOK();
}

// ---- All blocks

BEGIN_MESSAGE_MAP(CCodeBlocksDlg, CDialog)
    ON_WM_TIMER()
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_NOTIFY(NM_DBLCLK, CodeList, OnDoubleClick)
END_MESSAGE_MAP()

bool CCodeBlocksDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(CodeList, this);
    m_icons = MakeListIcons({ SystemBlockIcon, OwnBlockIcon });
    m_list.SetImageList(&m_icons, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    constexpr int kindWidth = 90, countWidth = 66;
    m_list.InsertColumn(0, "板块名称", LVCFMT_LEFT, m_list.GetClientRect().Width() - kindWidth - countWidth - 16);
    m_list.InsertColumn(1, "板块类别", LVCFMT_LEFT, kindWidth);
    m_list.InsertColumn(2, "品种数", LVCFMT_RIGHT, countWidth);
    CheckDlgButton(FollowCheck, s_followsPage ? BST_CHECKED : BST_UNCHECKED);
    SetTimer(followTimer, followPeriod);
    m_index = -1;
    return true;
}

void CCodeBlocksDlg::ShowCode(int index)
{
    const CodeRecord* code = index < 0 ? nullptr : g_stockTable->GetCodeRecord(index);
    if (!code)
        return;
    m_index = index;
    SetWindowText(
        text::Format("%s(%s)所属板块", std::string(text::Field(code->name)).c_str(), std::string(text::Field(code->code)).c_str()));
    m_blocks = GetCodeBlocks(index, false);
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    for (const CodeBlockRecord& block : m_blocks) {
        const bool isOwn = block.blockId < BlockRegion;
        const int row = m_list.InsertItem(m_list.GetItemCount(), block.name, isOwn);
        m_list.SetItemText(row, 1, KindOfBlock(block.blockId));
        m_list.SetItemText(row, 2, std::to_string(block.count));
    }
    m_list.SetRedraw(true);
}

void CCodeBlocksDlg::OnTimer(std::uintptr_t timer)
{
    if (timer != followTimer)
        return;
    s_followsPage = IsDlgButtonChecked(FollowCheck) == BST_CHECKED;
    const int index = GetActiveViewCodeIndex();
    if (s_followsPage && index >= 0 && index != m_index)
        ShowCode(index);
}

LRESULT CCodeBlocksDlg::OnRefreshViews(WPARAM, LPARAM)
{
    ShowCode(m_index);
    return 0;
}

void CCodeBlocksDlg::OnOK()
{
    if (GetFocus() == &m_list)
        OpenBlock();
}

void CCodeBlocksDlg::OpenBlock()
{
    const size_t row = static_cast<size_t>(m_list.GetNextItem(-1, LVNI_SELECTED));
    if (row >= m_blocks.size())
        return;
    // The user may have moved or deleted blocks since they were listed.
    const std::string name = m_blocks[row].name;
    const CategoryChoice block = FollowBlock({ CategoryBlocks, m_blocks[row].blockId }, name);
    if (GetCategoryName(block.category, block.block) != name)
        return ShowCode(m_index);
    g_handOver.refreshesGridInFront = false;
    CView* grid = ActivateViewByName("Grid");
    g_handOver.refreshesGridInFront = true;
    if (grid)
        grid->SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(block.block), m_index);
}

void CCodeBlocksDlg::OnCancel()
{
    s_followsPage = IsDlgButtonChecked(FollowCheck) == BST_CHECKED;
    PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this)));
}

static const FrameMessageHandler showsOwnerBlocks(WM_SHOW_OWNER_BLOCKS, [](CWnd& frame, WPARAM index, LPARAM) {
    if (auto* blocks = g_modelessDialogs.Show<CCodeBlocksDlg>(&frame))
        blocks->ShowCode(static_cast<int>(index));
    return 0;
});

static const LifeStep servesWhichBlocks(
    LifeStep::AfterSettings, 0, [] { g_shell.showWhichBlocks = [](int index) { CWhichBlocksDlg(index, GetMainWnd()).DoModal(); }; });
