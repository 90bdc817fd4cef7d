// The life of a custom layout's page, the places of its units and what lies between them.

#include "data/layouts/ComView2.h"

#include "data/controls/GdiKit.h"
#include "data/grids/HqGridUnit.h"
#include "data/layouts/LayoutActions.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitFactory.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"

#include <algorithm>

namespace
{

const bool registered = RegisterWindowClass<CComView2>("CComView2");

constexpr int TabBarId = 9985;
constexpr int LayoutToolSet = 12;
constexpr int InLayout = 1; // the host option of its units

bool IsListType(int type)
{
    constexpr int lists[] = { HQGRID_UNIT, BIGVOL_UNIT, ZHSORT_UNIT, RADAR_UNIT, RMREPORT_UNIT, CWCT_UNIT, INFO_UNIT };
    return std::ranges::find(lists, type) != std::end(lists);
}

// Some types have a name in the files but no place on this page; others need what this installation lacks.
bool CanPlace(UnitCreateBlock& block)
{
    if (block.Type >= EXTERN1_UNIT)
        return UsePlugInOfType(block);
    return block.Type != HISK_UNIT && block.Type != KLIST_UNIT && (block.Type != SEAT_UNIT || g_state.hasExtendedMarkets);
}

} // namespace

CComView2::CComView2() : CUnitView(true) {}

CComView2::~CComView2() { DeleteAllUnits(); }

// ---- Life

int CComView2::OnCreate(CREATESTRUCT*) { return CreateButtonTabBar(this, &TabBar, TabBarId) ? 0 : -1; }

void CComView2::OnInitialUpdate()
{
    CUnitView::OnInitialUpdate();
    g_viewList.AddView("定制版面", this);
    if (const int first = FindFirstLayout(); first >= 0)
        SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(first));
    else
        SendMessage(WM_LAYOUT_TABS);
}

void CComView2::OnDestroy()
{
    KeepDefaults();
    g_viewList.RemoveView(this);
    ClearUnits();
}

void CComView2::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    CUnitView::OnActivateView(activate, activated, deactivated);
    g_viewList.ActivateView(activate, this);
    if (activate) {
        PostToFrame(WM_SELECT_TOOLBAR, LayoutToolSet);
        NotifyViewActivate("Com2", "定制版面", LayoutFile);
    } else {
        ClipCursor(nullptr);
        if (GetCapture() == this)
            ReleaseCapture();
        PostMessage(WM_UNIT_CANCEL, 1, 0);
    }
    ForEachUnit([this, activate](int slot, CUnit&) {
        if (activate && GetGrid(slot))
            GetGrid(slot)->GetGrid().BeginStay();
    });
}

// Units read many settings only when they are made, so the layout is opened again, unless it is being edited.
void CComView2::OnSettingsChanged()
{
    CUnitView::OnSettingsChanged();
    RecalcLayout();
    m_isReopenDue = !EditMode;
    if (g_viewList.ActiveView() == this)
        OnReloadTimer(true);
}

// ---- Slots

bool CComView2::IsSlotShown(int slot, int conditions) const
{
    const CUnit* unit = GetUnit(slot);
    if (!unit)
        return false;
    const int type = UnitTypes[slot];
    const bool isList = IsListType(type) || (unit->GetFlag1() && !unit->GetFlag2());
    const bool isSameGroup = GetUnit(FocusSlot) && GetGroup(slot) == GetGroup(FocusSlot);

    int holds = UT_PRESENT;
    holds |= UnitHidden[slot] ? 0 : UT_NOTHIDDEN;
    holds |= UnitRects[slot].IsRectEmpty() ? 0 : UT_HASAREA;
    holds |= type == BlankUnit ? UT_BLANK : UT_NOTBLANK;
    holds |= isList ? UT_LISTKIND : 0;
    holds |= !isList || (type == HQGRID_UNIT && UnitStyles[slot] == HQGRID_HKRELATE) ? UT_FOLLOWSCODE : 0;
    holds |= m_places[slot].Locked ? 0 : UT_UNLOCKED;
    holds |= isSameGroup ? UT_SAMEGROUP : UT_OTHERGROUP;
    return (holds & conditions) == conditions;
}

int CComView2::FindSlot(const std::function<bool(int slot)>& fits) const
{
    for (int slot = 0; slot < Units.count; ++slot) {
        if (fits(slot))
            return slot;
    }
    return -1;
}

int CComView2::UnitAtPoint(CPoint at) const
{
    return FindSlot([&](int slot) { return IsSlotShown(slot, ShownSlot) && UnitRects[slot].PtInRect(at); });
}

CHqGridUnit* CComView2::GetGrid(int slot) const { return dynamic_cast<CHqGridUnit*>(GetUnit(slot)); }

bool CComView2::IsGeneralGrid(int slot) const { return GetGrid(slot) && !GetGrid(slot)->IsSingleRow(); }

void CComView2::SendToTypes(std::initializer_list<int> types, std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    ForEachUnit([&](int slot, CUnit& unit) {
        if (std::ranges::find(types, UnitTypes[slot]) != types.end())
            unit.ProcessMsg(message, wParam, lParam);
    });
}

void CComView2::SetFocusSlot(int slot)
{
    if (!GetUnit(slot) || slot == FocusSlot)
        return;
    OnLateLink(); // the list that the hand leaves still leads its group to the row at which it stopped
    CUnitView::SetFocusSlot(slot);
    CClientDC dc(this);
    DrawUnitFrames(&dc);
}

// ---- Making units

bool CComView2::SplitUnit(int slot, const LayoutFileStep& step)
{
    const int added = Units.count;
    if (added == 0)
        m_tree.CreateRoot(added);
    else if (added == UnitSlotCount || !m_tree.SplitLeaf(slot, added, step.HowToSplit, step.SplitRatio))
        return false;
    m_tree.SetFixedSize(added, step.Fixed);
    m_places[added] = { .Group = step.Group, .Locked = step.Locked, .keys = step.keys };
    UnitHidden[added] = !m_tree.FindLeaf(added)->IsVisible();
    CreateUnit(added);
    return true;
}

// The keys of the slot's place say which unit. One that this installation can't make becomes a blank unit; its keys stay in the file
// for an installation that can.
void CComView2::CreateUnit(int slot)
{
    // The old one goes first. Whatever is handled while the new one is made finds a unit in the slot.
    SetUnit(slot, MakeBlankUnit({ .Host = this, .UnitId = slot }));
    UnitTypes[slot] = UnitStyles[slot] = BlankUnit;
    Place& place = m_places[slot];
    place.IsLoaded = false;
    const int type = UnitHidden[slot] ? BlankUnit : place.keys.GetType();
    const int style = type == HQGRID_UNIT ? std::max<int>(place.keys.GetStyle(), HQGRID_ALL) : place.keys.GetStyle();

    // The style of an intraday chart names the index that it is pinned to, which is the page's business (see UnitGroups.h). The chart
    // itself would take the number for that of its lower pane.
    UnitCreateBlock block {
        .Host = this, .UnitTable = &Units, .UnitId = slot, .Type = type, .Style = type == ZST_UNIT ? ZST_BIG : style, .HostOption = InLayout
    };
    g_charts.InitShowNum = place.keys.GetInt("InitShowNum");
    std::unique_ptr<CUnit> unit = CanPlace(block) ? MakeUnit(block) : nullptr;
    if (CUnit* made = unit.get()) {
        UnitTypes[slot] = type;
        UnitStyles[slot] = style;
        if (const PlayOrder order = GetPlayOrder(type, style); order != NotPlaying)
            m_groups.StartPlaying(order);
        SetUnit(slot, std::move(unit));
        ConfigureUnit(*made, type);
        made->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(GetWantedCode(slot)), 0);
        if (type == FXT_UNIT)
            ApplyChartWishes(*made, PendingPeriod, PendingIndex);
        ApplyUnitKeys(slot);
    }
    g_charts.InitShowNum = 0;
}

void CComView2::ClearUnits()
{
    if (DragBar)
        ReleaseCapture();
    DeleteAllUnits();
    m_tree.Clear();
    m_places = {};
    FocusSlot = HoverUnit = -1;
    m_lead.Drop();
}

// ---- Places

CRect CComView2::GetPageArea() const
{
    const CRect client = GetClientRect();
    return { 0, TabBarHeight(), client.right - 1, client.bottom - 1 }; // frames are drawn on all four edges
}

void CComView2::OnSize(unsigned, int width, int height)
{
    if (width > 0 && height > 0 && Initialized)
        RecalcLayout();
}

void CComView2::RecalcLayout()
{
    TabBar.MoveWindow(CRect(0, 0, GetClientRect().right, TabBarHeight()));
    LayoutAll();
    Invalidate();
}

void CComView2::LayoutAll()
{
    m_tree.Place(GetPageArea());
    for (int slot = 0; slot < Units.count; ++slot)
        PlaceUnit(slot, m_tree.FindLeaf(slot)->Rect);
    for (int slot = 0; slot < Units.count; ++slot) {
        if (IsSlotShown(slot, DrawableSlot) && !std::exchange(m_places[slot].IsLoaded, true))
            LoadUnit(slot);
    }
}

void CComView2::LoadUnit(int slot)
{
    if (CHqGridUnit* grid = GetGrid(slot)) {
        ApplyGridCategory(slot);
        // Orders and alarms are for the marked row. A ranking still begins at its top.
        grid->GetGrid().SelectStock(m_groups.GetCode(GetGroup(slot)), grid->GetGrid().IsSorted());
        ForEachUnit([&, list = grid->GetCategory()](int other, CUnit& unit) {
            if (UnitTypes[other] == RMREPORT_UNIT && GetGroup(other) == GetGroup(slot)) // it marks the block that is listed
                unit.ProcessMsg(WM_UNIT_LAYOUTLOADED, static_cast<WPARAM>(list.block), list.category);
        });
    } else if (UnitTypes[slot] == ZHSORT_UNIT)
        GetUnit(slot)->ProcessMsg(WM_UNIT_LAYOUTLOADED, 0, 0);
    else if (IsSlotShown(slot, TurningSlot) && GetUnit(slot)->StockIndex != GetWantedCode(slot))
        GetUnit(slot)->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(GetWantedCode(slot)), 0);
    PaintUnit(slot, UnitTypes[slot] != ZHSORT_UNIT); // that one has asked already
    m_places[slot].described = DescribeUnit(slot);
}

void CComView2::PlaceUnit(int slot, const CRect& rect)
{
    const bool hasArea = rect.Width() > 1 && rect.Height() > 1;
    UnitRects[slot] = hasArea ? rect : CRect();
    ShowAxes(slot);
    const CRect inner = hasArea ? CRect(rect.left + 1, rect.top + 1, rect.right, rect.bottom) : CRect();
    GetUnit(slot)->ProcessMsg(
        WM_UNIT_PLACE, static_cast<WPARAM>(MAKELPARAM(inner.left, inner.top)), MAKELPARAM(inner.Width(), inner.Height()));
    if (!hasArea && !GetGrid(slot))
        m_places[slot].IsLoaded = false; // its group may change the instrument meanwhile
}

// ---- Painting

// Anew: the unit loads its data again, from the host where there is a link.
void CComView2::PaintUnit(int slot, bool anew)
{
    if (!IsSlotShown(slot, DrawableSlot))
        return;
    if (IsSlotShown(slot, UT_BLANK))
        return DrawBlankUnit(slot, EditMode ? "空白单元 请点右键进行操作" : "空白单元");
    if (GetGroup(slot) == HangSengGroup && IsSlotShown(slot, UT_FOLLOWSCODE) && GetUnit(slot)->StockIndex < 0)
        return DrawBlankUnit(slot, "恒生指数:扩展行情未连接");
    GetUnit(slot)->ProcessMsg(WM_PAINT, anew, 0);
}

void CComView2::DrawBlankUnit(int slot, std::string_view notice)
{
    const CUnit& unit = *GetUnit(slot);
    CUnitDC dc(unit);
    DrawCenteredNotice(&dc, unit.LocalRect, notice);
}

// The unit that the keys go to stands out.
void CComView2::DrawUnitFrames(CDC* dc) const
{
    const Slots drawn = SelectSlots([this](int slot) { return IsSlotShown(slot, DrawableSlot); });
    for (int slot = 0; slot < Units.count; ++slot) {
        if (drawn[slot])
            g_GdiKit.FrameRectWithPen(dc, UnitRects[slot], g_scheme[SchemeAxes]);
    }
    if (drawn.count() > 1 && IsSlotShown(FocusSlot, DrawableSlot))
        g_GdiKit.FrameRectWithPen(dc, UnitRects[FocusSlot], g_scheme[SchemeGridSelection]);
}

void CComView2::OnDraw(CDC* dc)
{
    if (Units.count == 0)
        dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
    for (int slot = 0; slot < Units.count; ++slot) {
        if (dc->RectVisible(GetUnit(slot)->Rect))
            PaintUnit(slot, false);
    }
    DrawUnitFrames(dc);
}
