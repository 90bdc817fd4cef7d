// Opening a layout, keeping it, and the tabs that lead to the others.

#include "data/grids/HqGridUnit.h"
#include "data/ids/FrameCommands.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutActions.h"
#include "data/layouts/LayoutMenus.h"
#include "data/layouts/SaveLayoutDlg.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/CalcBusy.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/DC.h"

namespace
{

constexpr int MenuTab = 19400;
// A tab's id is this plus the layout's place in g_layouts: number 3 has the id 19404, and
// OnTabChosen subtracts it again. MenuTab lies just below, outside that range.
constexpr int FirstLayoutTab = 19401;
constexpr int ShownTabsHeight = 22;
// SetTimer counts in milliseconds, so a setting of 10 seconds becomes 10000.
constexpr unsigned Second = 1000;

const ScreenLayoutRecord unnamedLayout { .shortName = "tmp", .displayName = "tmp" };

} // namespace

// ---- Which layout it is

int CComView2::GetLayoutNumber() const { return IsNewLayout ? NewLayoutNumber : FindLayoutByFile(LayoutFile, LayoutKind); }

ScreenLayoutRecord CComView2::GetLayout() const
{
    // The number is searched for on each call and not kept, since the list can change while the
    // page is open. A number outside the list yields unnamedLayout.
    const int number = GetLayoutNumber();
    return number >= 0 && number < std::ssize(g_layouts) ? g_layouts[number] : unnamedLayout;
}

// ---- Opening

LRESULT CComView2::OnLayoutOpen(WPARAM wParam, LPARAM force)
{
    const int number = static_cast<int>(wParam);
    const bool isNew = number == NewLayoutNumber;
    if (g_bCalcBusy) { // it may be one of the units that computes
        // The click has already moved the tab selection, so it is set back to the layout that
        // stays open.
        UpdateTitle();
        return 0;
    }
    // Dialogs during an opening let further messages in; a second request that arrives then is
    // refused.
    if (m_isOpening || (isNew ? !HasRoomForLayout(this) : number < 0 || number >= std::ssize(g_layouts)))
        return 0;
    m_lead.Rest(GetTickCount()); // the click that opens the layout must not choose an instrument in its lists
    // The layout already open counts as success without any work. Force reads it again, except for
    // a new one, whose places exist only on screen.
    if (number == GetLayoutNumber() && (!force || isNew))
        return 1;

    const ScreenLayoutRecord wanted = isNew ? unnamedLayout : g_layouts[number]; // saving a new one changes the list
    const bool isSame = number == GetLayoutNumber();
    // What is selected must be noted before OpenLayout clears the units. Only a reload of the same
    // layout restores it.
    const std::vector<Stay> stays = isSame ? GetStays() : std::vector<Stay>();
    m_isOpening = true;
    if (IsNewLayout && !SaveNewLayout()) { // it stays until it has a name or is deleted: its places were work
        m_isOpening = false;
        if (m_hWnd)
            UpdateTitle();
        return 0;
    }
    // The old layout has to be written before the flags below change, because WriteLayout does
    // nothing while IsNewLayout is set. A failure is reported but does not stop the opening.
    if (!WriteLayout())
        ReportUnsavedLayout(this);
    IsNewLayout = EditMode = isNew;
    AutoPage = AutoPage && isSame;
    const bool isOpen = m_hWnd && OpenLayout(wanted);
    m_isOpening = false;
    if (isOpen)
        Resume(stays);
    // When the file cannot be read, the page falls back to a new layout. The request for that
    // passes through this method again, so m_isOpening must be false by now; isNew is excluded so
    // that a failing new layout does not start another.
    if (!isOpen && !isNew && m_hWnd) {
        NotifyLayoutsChanged(); // its file is gone
        OnNewLayout();
    }
    return isOpen;
}

// In the order of the file: after a layout was edited, its units get other slots when it is read again.
std::vector<CComView2::Stay> CComView2::GetStays() const
{
    std::vector<Stay> stays;
    for (const LayoutStep& step : m_tree.BuildStepList()) {
        const int slot = step.leaf->UnitSlot;
        // A stock of -1 marks a unit without a list.
        stays.push_back({ GetGrid(slot) ? GetGrid(slot)->GetCurrentStock() : -1, slot == FocusSlot });
    }
    return stays;
}

void CComView2::Resume(std::span<const Stay> stays)
{
    const std::vector<LayoutStep> steps = m_tree.BuildStepList();
    // Entries are matched by position, not by slot: the second one goes to the second step,
    // whatever slot its unit has now. The shorter of the two lists sets the limit.
    for (size_t i = 0; i < std::min(stays.size(), steps.size()); ++i) {
        const int slot = steps[i].leaf->UnitSlot;
        if (CHqGridUnit* grid = GetGrid(slot))
            grid->GetGrid().SelectStock(stays[i].stock);
        if (stays[i].hasFocus)
            SetFocusSlot(slot);
    }
}

bool CComView2::OpenLayout(const ScreenLayoutRecord& layout)
{
    if (IsInformationEdition())
        PostToFrame(WM_HIDE_SIDE_BARS);
    SetTimer(PlayTimer, static_cast<unsigned>(g_settings.layoutPlaySeconds) * Second);
    SetTimer(ReloadTimer, Second);
    ReloadPending = false;
    ClearUnits();
    LayoutKind = layout.kind;
    LayoutFile = layout.shortName;
    const bool isRead = ReadLayout(IsNewLayout ? GetNewLayoutPath() : layout.Path());
    // ReadLayout may show dialogs, and the page can be closed while one is open.
    if (!m_hWnd)
        return false;
    if (!isRead)
        LayoutFile.clear();

    RebuildLayoutTabs();
    UpdateTitle();
    FocusSlot = FindSlot([this](int slot) { return IsSlotShown(slot, ShownSlot); });
    RecalcLayout();
    if (isRead && IsWindowVisible()) { // each unit has just painted itself
        ValidateRect(nullptr);
        CClientDC dc(this);
        DrawUnitFrames(&dc);
    }
    // The snapshot is taken from the finished units and not from the file, so whatever
    // CollectUnitKeys adds does not look like a change by the user later.
    m_written = GetContent();
    return isRead;
}

bool CComView2::ReadLayout(const std::string& path)
{
    std::optional<LayoutContent> content = ReadLayoutFile(path);
    if (!content)
        return false;
    // All questions come before the first unit is made: the page may close behind a dialog.
    m_groups.Load(content->groups);
    if (NeedsExtendedHost(*content))
        OfferExtMarketHost();
    const bool hasNewKeys = CompleteKeys(*content);
    if (!m_hWnd)
        return false;
    // Completed keys must be written here. They become part of the snapshot in m_written, so a
    // later WriteLayout would see no difference and leave them out of the file.
    if (hasNewKeys)
        WriteLayoutFile(path, *content);

    m_groups.LookUp();
    NewRequestId();
    for (CQuoteConnection* connection : g_quoteConnections) {
        if (connection)
            connection->ResetPageSlot();
    }
    if (!MakeUnits(*content)) {
        userfiles::KeepCopy(path); // what found no place would be lost with the next save
        PostMessage(WM_LAYOUT_FULL);
    }
    return true;
}

// False when a step found no place.
bool CComView2::MakeUnits(const LayoutContent& content)
{
    // SplitWhich names an earlier step, not a slot. If step 2 splits step 1, slotOfStep[1] tells
    // which unit that is; a negative value means there is nothing to split.
    std::vector<int> slotOfStep;
    bool isWhole = true;
    for (const LayoutFileStep& step : content.steps) {
        // The results are gathered without stopping, so one step that finds no place does not keep
        // the following ones from being tried.
        isWhole &= SplitUnit(step.SplitWhich >= 0 ? slotOfStep[step.SplitWhich] : -1, step);
        // A page that is gone reports success, which spares the caller a copy of the file and a
        // message to a closed window.
        if (!m_hWnd)
            return true;
        slotOfStep.push_back(Units.count - 1);
    }
    return isWhole;
}

void CComView2::ForgetLayout()
{
    ClearUnits();
    IsNewLayout = EditMode = false;
    LayoutFile.clear();
    Invalidate();
}

void CComView2::LeaveDeletedLayout()
{
    // This comes first because it clears IsNewLayout. Otherwise the next opening would ask for a
    // name for the layout just deleted.
    ForgetLayout();
    if (const int first = FindFirstLayout(); first >= 0) {
        SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(first));
        return;
    }
    SendMessage(WM_LAYOUT_TABS);
    // Closing the parent can destroy this page, so the handle is copied beforehand and the copy is
    // tested afterwards.
    const HWND page = m_hWnd;
    GetParent()->SendMessage(WM_CLOSE);
    if (IsWindow(page)) // the first page of the program stays
        SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(FindMyLayout()));
}

// ---- Keeping

LayoutContent CComView2::GetContent()
{
    LayoutContent content { .groups = m_groups.GetTexts() };
    for (const LayoutStep& step : m_tree.BuildStepList()) {
        const int slot = step.leaf->UnitSlot;
        // The units' current state is collected into m_places before the keys are copied. Even a
        // mere comparison with m_written therefore updates the places.
        CollectUnitKeys(slot);
        const Place& place = m_places[slot];
        content.steps.push_back(
            { step.SplitWhich, step.HowToSplit, step.SplitRatio, place.Group, place.Locked, step.leaf->Fixed, place.keys });
    }
    return content;
}

bool CComView2::WriteLayout()
{
    // True means that nothing stands in the way, not that a file was written: an empty page, a new
    // layout or one missing from the list has nothing to write here.
    if (Units.count == 0 || IsNewLayout || GetLayoutNumber() < 0)
        return true;
    LayoutContent content = GetContent();
    // The file is touched only when the content differs from the last snapshot.
    if (content != m_written && !WriteLayoutFile(GetLayout().Path(), content))
        return false;
    m_written = std::move(content);
    return true;
}

// What is being edited is kept when the user says so.
void CComView2::KeepDefaults()
{
    if (!EditMode && !m_isOpening)
        WriteLayout();
}

bool CComView2::OfferToSave()
{
    if (!EditMode || GetContent() == m_written)
        return true;
    ActivateViewByName("Com2");
    const int answer = ShowMessageBox(m_hWnd, "正在设置的版面还没有存盘,是否保存?", MB_YESNOCANCEL | MB_ICONQUESTION);
    // No lets the caller go on without saving; Cancel, or closing the box, holds it back.
    if (answer != IDYES)
        return answer == IDNO;
    if (IsNewLayout)
        return SaveNewLayout();
    const bool isWritten = WriteLayout();
    if (!isWritten)
        ReportUnsavedLayout(this);
    return isWritten;
}

void CComView2::SaveUnasked()
{
    if (!EditMode || GetContent() == m_written)
        return;
    if (!IsNewLayout) {
        WriteLayout();
        return;
    }
    ScreenLayoutRecord layout { .number = GetFreeLayoutNumber() };
    int count = 0;
    // File name and shown name share one count and must both be free. If NEW1 and 未命名2 are taken,
    // the layout becomes NEW3 and 未命名3.
    do {
        layout.shortName = text::Format("NEW%d", ++count);
        layout.displayName = text::Format("未命名%d", count);
    } while (FindLayoutByFile(layout.shortName, layout.kind) >= 0 || FindLayoutByName(layout.displayName, layout.kind) >= 0);
    SaveNewLayoutAs(layout);
}

bool CComView2::SaveNewLayout()
{
    CSaveLayoutDlg dialog(this);
    // The page may have been closed while the dialog was open, so OK alone is not enough.
    if (dialog.DoModal() != IDOK || !m_hWnd)
        return false;
    const bool isWritten = SaveNewLayoutAs(dialog.GetLayout());
    if (!isWritten)
        ReportUnsavedLayout(this);
    return isWritten;
}

bool CComView2::SaveNewLayoutAs(const ScreenLayoutRecord& layout)
{
    m_written = GetContent();
    ini::CBatch batch(layout.Path());
    WriteLayoutInfo(layout);
    WriteLayoutFile(layout.Path(), m_written);
    if (!batch.Commit())
        return false;
    // The temporary file and the new state are given up only after the commit. If that fails, the
    // layout is still a new one and its file is still there.
    files::Delete(GetNewLayoutPath());
    IsNewLayout = false;
    LayoutFile = layout.shortName;
    // LayoutFile must be set by now, so that tabs and title built from the changed list find this
    // layout in it.
    NotifyLayoutsChanged();
    return true;
}

// ---- Tabs and title

int CComView2::TabBarHeight() const
{
    const bool wantsAll = LayoutKind == ScreenLayoutRecord::System && IsInformationEdition();
    return g_settings.layoutTabs && !wantsAll ? ShownTabsHeight : 0;
}

LRESULT CComView2::OnLayoutTabs(WPARAM, LPARAM)
{
    RecalcLayout();
    RebuildLayoutTabs();
    UpdateTitle();
    return 0;
}

void CComView2::RebuildLayoutTabs()
{
    // Tabs show one kind at a time; whatever is not a system layout is treated as custom.
    const int kind = LayoutKind == ScreenLayoutRecord::System ? ScreenLayoutRecord::System : ScreenLayoutRecord::Custom;
    TabBar.EnableLayout(false);
    ApplyButtonTabBarSkin(&TabBar);
    TabBar.DeleteAllButtons();
    if (kind == ScreenLayoutRecord::Custom)
        TabBar.AddButton(-1, MenuTab, "定制版面", "定制版面操作和总体切换菜单", 0);
    TabBar.AddMarkedId(0);
    for (int number = 0; number < std::ssize(g_layouts); ++number) {
        const ScreenLayoutRecord& layout = g_layouts[number];
        // A system layout that has no tab of its own still gets one while it is open, so that the
        // selection has something to rest on.
        if (layout.kind == kind && (layout.showsTab || (kind == ScreenLayoutRecord::System && number == GetLayoutNumber())))
            TabBar.AddButton(-1, FirstLayoutTab + number, layout.displayName, layout.displayName, 0);
    }
    TabBar.EnableLayout(true);
}

void CComView2::UpdateTitle()
{
    // A layout without a tab falls back to the first one, which in the custom bar is the menu's.
    if (GetLayoutNumber() < 0 || !TabBar.SetCurSel(-1, FirstLayoutTab + GetLayoutNumber()))
        TabBar.SetCurSel(0);
    g_viewList.SetViewTitle(EditMode ? "正在设置..." : GetLayoutNumber() >= 0 ? GetLayout().displayName : "", this);
    if (g_viewList.ActiveView() == this)
        NotifyViewActivate("Com2", "定制版面", LayoutFile);
}

// Posted, since opening a layout destroys the tab whose message this is.
LRESULT CComView2::OnTabChosen(WPARAM, LPARAM)
{
    int index = 0, id = 0;
    TabBar.GetCurSel(&index, &id);
    if (id == MenuTab)
        PostMessage(WM_LAYOUT_MENU);
    else
        PostMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(id - FirstLayoutTab));
    return 0;
}

void CComView2::ShowLayoutMenu()
{
    UpdateTitle(); // the click has chosen the menu's tab: the layout's own is chosen again
    CMenu menu = BuildLayoutMenu();
    // The menu opens right below the tabs, at (0, 22) in the page, or at its top edge when the bar
    // has no height.
    CPoint corner(0, TabBarHeight());
    ClientToScreen(&corner);
    TrackMenu(menu, corner);
}

void CComView2::TrackMenu(CMenu& menu, CPoint screen)
{
    CWnd* frame = CWnd::FromHandle(g_hMainWnd);
    menu.UpdateItems(frame ? frame : this); // the frame asks the page first
    TrackPageMenu(menu, screen, this);
}
