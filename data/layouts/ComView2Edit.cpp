// What the user changes in a layout.

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/QjSwap.h"
#include "data/controls/TextInputDlg.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/ranking/ZhSortUnit.h"
#include "data/info/web/WebPageUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutActions.h"
#include "data/layouts/LayoutCommands.h"
#include "data/layouts/LayoutMenus.h"
#include "data/layouts/OwnAddresses.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitFactory.h"
#include "data/store/ShellServices.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

// ---- The layout as a whole

void CComView2::SetEditMode(bool isOn)
{
    EditMode = isOn;
    SendMessage(WM_LAYOUT_TABS); // components hide or come back with their new places
}

void CComView2::OnToggleLayoutEdit()
{
    // A new layout needs a name before the mode can change, so cancelling its save dialog leaves
    // the page as it is. Once saved, IsNewLayout is false and the write below has a file to go to.
    if (!IsCustomLayout() || Units.count == 0 || (IsNewLayout && !SaveNewLayout()))
        return;
    // Leaving the mode writes first and flips the flag only on success. After a failed write the
    // user is still in edit mode with the changes on screen.
    if (EditMode && !WriteLayout())
        return ReportUnsavedLayout(this);
    SetEditMode(!EditMode);
}

void CComView2::OnNewLayout()
{
    if (IsNewLayout)
        return;
    files::CreateFolder(GetLayoutFolder(ScreenLayoutRecord::Custom));
    // The new layout is opened like any other, from a file, so this one-unit start must be on disk
    // before WM_LAYOUT_OPEN is sent.
    if (!files::Replace(GetNewLayoutPath(), text::Format("[%s]\r\nUnitNum=1\r\n", LayoutSection)))
        return ReportUnsavedLayout(this);
    if (SendMessage(WM_LAYOUT_OPEN, NewLayoutNumber))
        ShowMessageBox(m_hWnd, "Quelmar(R)提示:\r\n\r\n新建版面时,请点右键进行操作,\r\n新建完毕后,选择'退出设置版面'", MB_ICONINFORMATION);
}

void CComView2::OnDeleteLayout()
{
    // A new layout is not in the list yet, so only a saved one goes through DeleteLayout. The
    // other needs just the user's consent before the page moves on.
    if (!IsNewLayout && IsCustomLayout())
        DeleteLayout(this, GetLayout());
    else if (IsNewLayout && ConfirmDeletingLayout(this, GetLayout().displayName))
        LeaveDeletedLayout();
}

void CComView2::OnEditLayoutInfo()
{
    // A layout without a name gets one by being saved, so the same command opens the save dialog
    // for it.
    if (IsNewLayout)
        SaveNewLayout();
    else if (IsCustomLayout() && RenameLayout(this, GetLayout()) && !WriteLayout())
        ReportUnsavedLayout(this);
}

void CComView2::OnSendLayout()
{
    QjSwapRecord record { .type = QjSwapRecord::Layout };
    text::SetField(record.path, GetLayout().Path());
    // The record carries only a path, so edits on screen must reach the file before it is sent.
    // WriteLayout also returns true when nothing has changed, so an untouched layout goes out as
    // well.
    if (!WriteLayout() || !SendQjSwapFile(record))
        ShowMessageBox(m_hWnd, "发送失败!", MB_ICONERROR);
}

void CComView2::OnStartWithLayout() { ToggleFirstLayout(GetLayout()); }

void CComView2::OnUpdateLayoutCommand(CCmdUI* ui)
{
    const bool isOwn = IsCustomLayout() && Units.count > 0;
    switch (ui->m_nID) {
    case CommandNewLayout: ui->Enable(!IsNewLayout); break;
    case CommandSendLayout: ui->Enable(isOwn && !IsNewLayout && UQJ_TransSpecialData); break;
    case CommandStartWithLayout:
        ui->Enable(isOwn && !IsNewLayout);
        ui->SetCheck(IsFirstLayout(GetLayout()));
        break;
    case CommandEditLayout:
        ui->SetText(EditMode ? "退出设置版面" : "开始设置版面");
        ui->SetCheck(EditMode);
        // Editing follows the common rule below and not the stricter ones above: a new layout must
        // be able to leave edit mode.
        [[fallthrough]];
    default: ui->Enable(isOwn);
    }
}

// ---- Places

void CComView2::ReportFullLayout() { ShowMessageBox(m_hWnd, "不要再乱折腾啦,偶受不了的啦!", MB_ICONINFORMATION); }

void CComView2::OnInsertUnit(int id)
{
    constexpr float half = 50;
    if (!GetFocusUnit())
        return;
    const bool isBeside = id == CommandInsertLeft || id == CommandInsertRight;
    if (!SplitUnit(FocusSlot, { .HowToSplit = isBeside ? SideBySide : Stacked, .SplitRatio = half }))
        return ReportFullLayout();
    // A split gives the new unit the last slot. With units in slots 0 to 2 the new one is slot 3,
    // and it takes the focus from the unit that was split.
    FocusSlot = Units.count - 1;
    // The split itself serves right and below. For left and above the two cells change places
    // afterwards.
    if (id == CommandInsertLeft || id == CommandInsertAbove)
        m_tree.SwapCells(FocusSlot);
    RecalcLayout();
}

// The step list has one entry for each unit in the tree, so a size of 1 means the last unit, which
// must stay.
bool CComView2::CanDeleteUnit() const { return GetFocusUnit() && m_tree.BuildStepList().size() > 1; }

void CComView2::OnUpdateDeleteUnit(CCmdUI* ui) { ui->Enable(CanDeleteUnit()); }

void CComView2::OnDeleteUnit()
{
    if (!CanDeleteUnit() || ShowMessageBox(m_hWnd, "您确定删除本单元吗？", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    if (!m_tree.HideLeaf(FocusSlot))
        return;
    // Units.count is not lowered: m_places and the leaves of the tree are tied to slot numbers,
    // and the units behind this one must keep theirs.
    UnitHidden[FocusSlot] = true;
    CreateUnit(FocusSlot); // a blank one keeps the slot until the layout is opened again
    FocusSlot = FindSlot([this](int slot) { return IsSlotShown(slot, ShownSlot); });
    RecalcLayout();
}

void CComView2::OnLockSize(int id)
{
    const LayoutNode* leaf = m_tree.FindLeaf(FocusSlot);
    if (!leaf)
        return;
    // A size of 0 means not fixed, so the command works as a toggle. A unit 320 wide gets cx = 320
    // the first time and 0 the next; the other dimension keeps its value.
    CSize fixed = leaf->Fixed;
    if (id == CommandLockWidth)
        fixed.cx = fixed.cx ? 0 : leaf->Rect.Width();
    else
        fixed.cy = fixed.cy ? 0 : leaf->Rect.Height();
    m_tree.SetFixedSize(FocusSlot, fixed);
}

void CComView2::OnUpdateLockSize(CCmdUI* ui)
{
    const LayoutNode* leaf = m_tree.FindLeaf(FocusSlot);
    ui->SetCheck(leaf && (ui->m_nID == CommandLockWidth ? leaf->Fixed.cx : leaf->Fixed.cy) > 0);
}

// ---- Units

void CComView2::OnSetUnitType(int id)
{
    const std::optional<UnitChoice> choice = FindUnitOfCommand(id);
    if (!choice || !GetFocusUnit())
        return;
    const int group = GetGroupOfChartStyle(choice->type, choice->style);
    Place& place = m_places[FocusSlot];
    // The whole place is replaced, so no key of the former unit survives. A group that is not the
    // user's to choose also locks the unit.
    place = { .Group = group, .Locked = !IsUserGroup(group) };
    place.keys.SetTypeAndStyle(choice->type, choice->style);
    SetUnit(FocusSlot, MakeBlankUnit({ .Host = this, .UnitId = FocusSlot })); // the old one has no say in what the group shows
    // This must run while the slot still holds the blank unit. The finished one could count as a
    // follower of the group itself, and the row chosen in the list would be ignored.
    BeginWithChosenRow(group);
    CreateUnit(FocusSlot);
    RecalcLayout();
}

// The first unit beside a list shows the row that is chosen there. A new layout's usual share may not even be in the list.
void CComView2::BeginWithChosenRow(int group)
{
    const auto isInGroup = [&](int slot) { return GetGroup(slot) == group && IsSlotShown(slot, UsableSlot); };
    const int list = FindSlot([&](int slot) { return isInGroup(slot) && GetGrid(slot); });
    // FindSlot gives a negative number when nothing fits. With a list in slot 0 and no follower,
    // the group takes the code shown in slot 0; if slot 2 already follows the group, its code is
    // left alone.
    if (list >= 0 && FindSlot([&](int slot) { return isInGroup(slot) && IsSlotShown(slot, UT_FOLLOWSCODE); }) < 0)
        m_groups.SetCode(group, GetShownCode(list));
}

void CComView2::OnUpdateUnitType(CCmdUI* ui) { ui->Enable(GetFocusUnit() && IsUnitOffered(ui->m_nID)); }

// A chart that plays the favourites has a group of its own.
bool CComView2::MayJoinGroup() const
{
    return IsSlotShown(FocusSlot, UsableSlot | UT_UNLOCKED) && GetPlayOrder(UnitTypes[FocusSlot], UnitStyles[FocusSlot]) == NotPlaying;
}

void CComView2::OnJoinGroup(int id)
{
    if (!MayJoinGroup())
        return;
    // The group commands are numbered in sequence: CommandFirstGroup + 2 means group 2.
    m_places[FocusSlot].Group = id - CommandFirstGroup;
    // The set holds only the focused slot, so the other units of the old and the new group are not
    // asked to show anything.
    ShowCodes(Slots().set(FocusSlot), [this](int slot) { return GetWantedCode(slot); });
}

void CComView2::OnUpdateJoinGroup(CCmdUI* ui)
{
    ui->Enable(MayJoinGroup());
    ui->SetCheck(GetFocusUnit() && GetGroup(FocusSlot) == ui->m_nID - CommandFirstGroup);
}

void CComView2::OnToggleGainRank()
{
    CHqGridUnit* grid = GetGrid(FocusSlot);
    if (!grid)
        return;
    CStepKeys& keys = m_places[FocusSlot].keys;
    // The mode lives in the unit's keys, where GetContent picks it up for the file. A value of 0
    // turns it on, anything else turns it off.
    const bool isOn = keys.GetInt("ZAFMode") == 0;
    keys.SetInt("ZAFMode", isOn);
    constexpr GridSort unsorted;
    grid->ResetGridPosition();
    grid->SetFocusColumnMode(isOn);
    // The category stays the same and only the sort handed along differs: none when the mode goes
    // on, a default GridSort when it goes off.
    grid->SwitchCategory(grid->GetCategory(), isOn ? nullptr : &unsorted);
}

void CComView2::OnUpdateGainRank(CCmdUI* ui)
{
    ui->Enable(GetGrid(FocusSlot) != nullptr);
    ui->SetCheck(GetGrid(FocusSlot) && m_places[FocusSlot].keys.GetInt("ZAFMode") != 0);
}

void CComView2::OnRankLayoutDialog()
{
    if (auto* rankings = dynamic_cast<CZhSortUnit*>(GetFocusUnit()))
        rankings->EditSettings();
}

void CComView2::OnUpdateRankLayout(CCmdUI* ui) { ui->Enable(GetFocusUnitOfType(ZHSORT_UNIT) != nullptr); }

void CComView2::OnSetWebUrl()
{
    if (!GetFocusUnitOfType(WEB_UNIT))
        return;
    CTextInputBrowseDlg dialog(this);
    dialog.Title = "输入文件路径或网址";
    dialog.Prompt = "请输入本地文件路径或网址:\r\n(网址中若有xxxxxx,浏览时替换为证券代码,!!替换为sz或sh)";
    const std::string address = m_places[FocusSlot].keys.GetText(UrlKey);
    dialog.Text = IsLocalPath(address) ? ShowPath(address) : address;
    dialog.ShowBrowse = true;
    dialog.Filter = "浏览器可支持类型(*.*)|*.*||";
    if (dialog.DoModal() != IDOK)
        return;
    // The unit is looked up again because messages are handled while the dialog is open, and the
    // focused unit may be another one by now.
    if (auto* page = dynamic_cast<CWebPageUnit*>(GetFocusUnitOfType(WEB_UNIT))) {
        // Without an edit the stored address stays as it was, and OK merely loads the page again.
        if (dialog.IsEdited) {
            const std::string typed(text::Trim(dialog.Text));
            const std::string chosen = IsLocalPath(typed) ? TakePath(typed) : typed;
            m_places[FocusSlot].keys.SetText(UrlKey, chosen);
            KeepOwnAddress(chosen);
        }
        // The keys must reach the unit before it navigates, or it would not know the new address.
        ApplyUnitKeys(FocusSlot);
        page->NavigateCurrent();
        PaintUnit(FocusSlot, false); // says so where there is no such file
    }
}

static int ChartOfAxisCommand(int id) { return id < CommandFirstKlineYAxis ? ZST_UNIT : FXT_UNIT; }
// The intraday commands are numbered below the K-line ones, and the mode is the distance from the
// first of its range. CommandFirstKlineYAxis + 2 gives FXT_UNIT and mode 2.
static int ModeOfAxisCommand(int id) { return id - (id < CommandFirstKlineYAxis ? CommandFirstIntradayAxis : CommandFirstKlineYAxis); }

void CComView2::OnAxisMode(int id)
{
    if (!GetFocusUnitOfType(ChartOfAxisCommand(id)))
        return;
    // Storing the mode in the keys is what carries it into the layout's file; ShowAxes then brings
    // the chart in line with it.
    m_places[FocusSlot].keys.SetInt(GetAxisKey(UnitTypes[FocusSlot]), ModeOfAxisCommand(id));
    ShowAxes(FocusSlot);
    PaintUnit(FocusSlot, false);
}

void CComView2::OnUpdateAxisMode(CCmdUI* ui)
{
    const int type = ChartOfAxisCommand(ui->m_nID);
    ui->Enable(GetFocusUnitOfType(type) != nullptr);
    ui->SetCheck(GetFocusUnitOfType(type) && m_places[FocusSlot].keys.GetInt(GetAxisKey(type)) == ModeOfAxisCommand(ui->m_nID));
}
