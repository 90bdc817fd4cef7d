// Keys and mouse on a custom layout.

#include "data/controls/GdiKit.h"
#include "data/grids/HqGridUnit.h"
#include "data/ids/FrameCommands.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutMenus.h"
#include "data/pages/PageServices.h"
#include "data/pages/WheelZoom.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/settings/UserSettings.h"

namespace
{

// A window of its own: it lies over the units' windows as well, and no unit has to paint while it moves.
class CDragLine : public CWnd
{
    DECLARE_MESSAGE_MAP()

private:
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint()
    {
        constexpr int dotStep = 4;
        CPaintDC dc(this);
        const CRect line = GetClientRect();
        const COLORREF ground = g_scheme[SchemeBackground];
        dc.FillSolidRect(line, ground);
        g_GdiKit.DrawDottedLine(&dc, 0, 0, line.right - 1, line.bottom - 1, ground ^ RGB(255, 255, 255), dotStep);
    }
};
BEGIN_MESSAGE_MAP(CDragLine, CWnd)
    ON_WM_ERASEBKGND()
    ON_WM_PAINT()
END_MESSAGE_MAP()

bool IsPageKey(unsigned key) { return key == VK_PRIOR || key == VK_NEXT; }
bool IsTable(int type) { return type == TICK_UNIT || type == FJB_UNIT || type == FSB_UNIT || type == MMP_UNIT; }
bool TurnsInstruments(int type)
{
    return type == ZST_UNIT || type == FXT_UNIT || type == HQ_UNIT || type == LOWHQ_UNIT || type == HQ10_UNIT;
}
bool HasChosenRow(int type) { return type == HQGRID_UNIT || type == BIGVOL_UNIT || type == ZHSORT_UNIT; }

bool MovesChosenRow(int type, unsigned key)
{
    if (key == VK_LEFT || key == VK_RIGHT)
        return type == ZHSORT_UNIT;
    if (key == VK_UP || key == VK_DOWN)
        return HasChosenRow(type);
    const bool isToEnd = (key == VK_HOME || key == VK_END) && IsKeyDown(VK_CONTROL); // else they scroll the columns
    return type == HQGRID_UNIT && (IsPageKey(key) || isToEnd);
}

// Whoever clicks into a text or a page of the web marks something there, or types.
bool KeepsKeys(const CWnd& pressed)
{
    const std::string_view name = pressed.GetClassName();
    return CWnd::GetFocus() == &pressed && (name == "Browser" || name == "Edit" || name.find("RichEdit20A") != name.npos);
}

bool IsButtonMessage(std::uint32_t message)
{
    return message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_RBUTTONDOWN;
}

} // namespace

bool CComView2::PreTranslateMessage(MSG* message)
{
    // Also on a unit's own tabs and bars: their commands are for that unit.
    if (CWnd* pressed = IsButtonMessage(message->message) ? CWnd::FromHandle(message->hwnd) : nullptr) {
        CPoint at = message_map::Point(message->lParam);
        pressed->ClientToScreen(&at);
        ScreenToClient(&at);
        const int before = FocusSlot;
        SetFocusSlot(UnitAtPoint(at));
        if (pressed == this || (FocusSlot != before && !KeepsKeys(*pressed)) || !IsChild(GetFocus()))
            SetFocus();
    }
    const bool mayBeginSearch = message->message == WM_CHAR && !IsEditFocused() && !GetFocusUnitOfType(WEB_UNIT);
    if (mayBeginSearch && OpenKeyGuyOnChar(*message, this, KeyWizardOpen, GetLayout().leavesForInstrument))
        return true;
    return CUnitView::PreTranslateMessage(message);
}

// ---- Keys

void CComView2::OnKeyDown(unsigned key, unsigned, unsigned)
{
    const int slot = FocusSlot;
    if (!IsSlotShown(slot, UsableSlot))
        return;
    const int type = UnitTypes[slot];
    const bool keysLink = g_settings.layoutLinkMode == LinkByClickAndKeys;
    if (key == VK_RETURN && keysLink && HasChosenRow(type))
        return OpenUnitCodeInSingleView(slot, GetCurrentStock());
    if (key == VK_RETURN && IsSlotShown(slot, ListSlot) && type != RMREPORT_UNIT)
        return LinkFromUnit(slot, GetShownCode(slot));
    if (IsPageKey(key) && (IsTable(type) || TurnsInstruments(type)))
        return; // when it is let go

    const auto press = [key](CUnit& unit) { return unit.ProcessMsg(WM_KEYDOWN, key, 0) != 0; };
    if (!MovesChosenRow(type, key)) {
        if (key != VK_DELETE || !ActInGrid(slot, press))
            press(*GetUnit(slot));
        return;
    }
    press(*GetUnit(slot));
    m_lead.Drop();
    AutoPage = false; // the user wants to see this one
    if (keysLink && LeadsOthers(slot))
        LinkFromUnit(slot, GetShownCode(slot));
}

void CComView2::OnKeyUp(unsigned key, unsigned, unsigned)
{
    if (!IsSlotShown(FocusSlot, UsableSlot))
        return;
    const int type = UnitTypes[FocusSlot];
    if (!IsPageKey(key) || !TurnsInstruments(type))
        GetFocusUnit()->ProcessMsg(IsPageKey(key) && IsTable(type) ? WM_KEYDOWN : WM_KEYUP, key, 0);
    else if (IsUserGroup(GetGroup(FocusSlot)) && IsSlotShown(FocusSlot, UT_UNLOCKED))
        ChangeCode(NextGroupCode(GetCurrentStock(), key == VK_NEXT), true);
}

void CComView2::OnChar(unsigned character, unsigned, unsigned)
{
    if (IsSlotShown(FocusSlot, UsableSlot))
        GetFocusUnit()->ProcessMsg(WM_CHAR, character, 0);
}

void CComView2::OnPageKey(int id)
{
    const unsigned key = id == CommandPageUp ? VK_PRIOR : VK_NEXT;
    OnKeyDown(key, 1, 0);
    OnKeyUp(key, 1, 0);
}

bool CComView2::OnMouseWheel(unsigned keys, short delta, CPoint screen)
{
    CPoint at = screen;
    ScreenToClient(&at);
    const int slot = UnitAtPoint(at);
    if (slot >= 0 && ZoomByWheel(GetUnit(slot), UnitTypes[static_cast<size_t>(slot)], keys, delta, at))
        return true;
    SetFocusSlot(slot); // it is for what lies below the mouse, as a click is
    OnPageKey(delta > 0 ? CommandPageUp : CommandPageDown);
    return true;
}

bool CComView2::OnEscape()
{
    if (!DragBar)
        return SendEscToCurrentUnit();
    ReleaseCapture();
    return true;
}

// Lists answer every key; Esc is not theirs.
bool CComView2::SendEscToCurrentUnit()
{
    return IsSlotShown(FocusSlot, UsableSlot) && !IsSlotShown(FocusSlot, UT_LISTKIND)
        && GetFocusUnit()->ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0);
}

// ---- Mouse

// A unit that drags something keeps the mouse beyond its borders.
int CComView2::GetMouseSlot(CPoint at) const { return GetCapture() == this ? FocusSlot : UnitAtPoint(at); }

void CComView2::SendMouse(int slot, std::uint32_t message, unsigned keys, CPoint at)
{
    if (IsSlotShown(slot, UsableSlot))
        GetUnit(slot)->ProcessMsg(message, keys, MAKELPARAM(at.x, at.y));
}

void CComView2::MoveDragLine(CPoint at)
{
    const CRect& room = DragBar->Rect;
    if (!room.PtInRect(at))
        return;
    const bool isUpright = DragBar->HowToSplit == SideBySide;
    const CRect line = isUpright ? CRect(at.x, room.top + 1, at.x + 1, room.bottom) : CRect(room.left + 1, at.y, room.right, at.y + 1);
    if (m_dragLine)
        return m_dragLine->MoveWindow(line);
    m_dragLine = std::make_unique<CDragLine>();
    m_dragLine->Create("DragLine", "", WS_CHILD | WS_VISIBLE | WS_DISABLED, line, this, 0);
}

void CComView2::OnMouseMove(unsigned keys, CPoint at)
{
    TrackMouse();
    const LayoutNode* bar = DragBar ? DragBar : GetCapture() == this ? nullptr : m_tree.FindSplitter(at);
    const int slot = bar ? -1 : GetMouseSlot(at);
    if (const int before = std::exchange(HoverUnit, slot); before != slot)
        SendMouse(before, WM_UNIT_MOUSELEFT, keys, at);
    ::SetCursor(!bar ? IDC_ARROW : bar->HowToSplit == SideBySide ? IDC_SIZEWE : IDC_SIZENS);
    if (DragBar)
        MoveDragLine(at);
    SendMouse(slot, WM_MOUSEMOVE, keys, at);
}

void CComView2::OnLButtonDown(unsigned keys, CPoint at)
{
    if (LayoutNode* bar = m_tree.FindSplitter(at)) {
        SetCapture();
        DragBar = bar;
        return;
    }
    const int slot = UnitAtPoint(at);
    Sort(slot, [&] { SendMouse(slot, WM_LBUTTONDOWN, keys, at); });
    if (!IsSlotShown(slot, ListSlot))
        return;
    const int index = GetCodeAtPoint(slot, at);
    if (index < 0)
        return; // on a title, perhaps
    m_lead.Drop();
    AutoPage = false;
    if (IsClickLinkOn(slot))
        LinkFromUnit(slot, index);
}

void CComView2::OnLButtonUp(unsigned keys, CPoint at)
{
    if (!DragBar)
        return SendMouse(GetMouseSlot(at), WM_LBUTTONUP, keys, at);
    const bool isMoved = m_dragLine && CLayoutTree::MoveSplitter(*DragBar, at);
    ReleaseCapture();
    if (isMoved)
        RecalcLayout();
}

void CComView2::OnCaptureChanged(CWnd*)
{
    DragBar = nullptr;
    m_dragLine.reset();
}

void CComView2::OnLButtonDblClk(unsigned keys, CPoint at)
{
    const int slot = m_tree.FindSplitter(at) ? -1 : UnitAtPoint(at);
    const int index = IsSlotShown(slot, ListSlot) ? GetCodeAtPoint(slot, at) : -1;
    if (index < 0)
        SendMouse(slot, WM_LBUTTONDBLCLK, keys, at); // also on the titles of a list
    else if (g_settings.layoutLinkMode == LinkByDoubleClick)
        LinkFromUnit(slot, index);
    else
        OpenUnitCodeInSingleView(slot, index);
}

void CComView2::OnRButtonDown(unsigned keys, CPoint at)
{
    if (!EditMode && !DragBar)
        SendMouse(UnitAtPoint(at), WM_RBUTTONDOWN, keys, at);
}

void CComView2::OnRButtonUp(unsigned keys, CPoint at)
{
    if (DragBar)
        return;
    if (!EditMode) {
        const int slot = UnitAtPoint(at);
        m_lead.Drop(); // the menu is about what lies here
        return SendMouse(slot, WM_RBUTTONUP, keys, at);
    }
    CMenu menu = BuildEditMenu();
    ClientToScreen(&at);
    TrackMenu(menu, at);
}
