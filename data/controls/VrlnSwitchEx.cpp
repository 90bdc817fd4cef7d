/*
 * Keeps the items of a tab strip and which one is chosen, and turns mouse input into choices,
 * scrolling and commands. Items refer to each other only by index: the selection, the hovered tab
 * and the first visible one are plain numbers into m_items. Hit tests rely on rectangles from the
 * last layout, so changed items need RecalcLayout before clicks land properly. A click goes
 * through the arrows, then HitTest, then either the overflow menu or SetCurSel and OnItemClick.
 * Handlers and the menu can run foreign code that ends the window, which is why both paths check
 * the handle afterwards.
 */
#include "data/controls/VrlnSwitchEx.h"

#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Menu.h"
#include "platform/ui/WindowClass.h"

// Runs during static initialisation, so that owners can create the strip by this class name.
static const bool registered = RegisterWindowClass<CVrlnSwitchEx>("VRLN_SwitchEx");

BEGIN_MESSAGE_MAP(CVrlnSwitchEx, CWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

CVrlnSwitchEx::CVrlnSwitchEx(CWnd* notify, CWnd* menuOwner) : m_notify(notify), m_menuOwner(menuOwner) { UseScheme(); }

// The windows are only pointed to, so they must outlive their use here. Either may be null: then
// nothing is posted, or an overflow tab acts like any other.
void CVrlnSwitchEx::SetNotify(CWnd* notify, CWnd* menuOwner)
{
    m_notify = notify;
    m_menuOwner = menuOwner;
}

void CVrlnSwitchEx::SetStyle(int style) { m_style = style >= SwitchBelow && style <= SwitchLeftNarrow ? style : SwitchBelow; }

void CVrlnSwitchEx::UseScheme(int fontHeight, std::string_view face)
{
    m_hasOwnColors = false;
    m_font.CreateFont(fontHeight, 400, face);
}

// Call SetStyle first: some colours and the weight of the font are derived from the style in force
// now, and a later change of style doesn't redo them.
void CVrlnSwitchEx::SetColorsAndFont(COLORREF background, COLORREF selectedFace, COLORREF tabFace, COLORREF hotSelectedFace, COLORREF frame,
    COLORREF text, COLORREF selectedText, COLORREF hoverText, COLORREF arrow, int fontHeight, std::string_view face)
{
    const bool isDark = IsDarkColor(background);
    const auto grey = [](int level) { return RGB(level, level, level); };
    m_hasOwnColors = true;
    m_colors = { background, selectedFace, tabFace, hotSelectedFace, frame, text, selectedText, hoverText, arrow,
        isDark ? grey(28) : grey(230) };
    // The raised style and the slanting tabs keep the caller's selectedText; the other flat styles
    // replace it with cyan on dark or red on light.
    if (m_style == SwitchFlatRaised)
        m_colors.flatSelectedFace = isDark ? grey(80) : grey(180);
    else if (!IsPolygon())
        m_colors.selectedText = isDark ? RGB(0, 224, 224) : RGB(200, 0, 0);
    m_font.CreateFont(fontHeight, m_style == SwitchBelow && isDark ? 700 : 400, face);
}

// ---- Items

void CVrlnSwitchEx::InsertItem(int index, std::string_view text, unsigned message, WPARAM wParam, LPARAM lParam, unsigned flags)
{
    InsertItemWithTip(index, text, {}, message, wParam, lParam, flags);
}

void CVrlnSwitchEx::InsertItemWithTip(
    int index, std::string_view text, std::string_view tip, unsigned message, WPARAM wParam, LPARAM lParam, unsigned flags)
{
    SwitchItemRecord item;
    item.text = text;
    item.tip = tip;
    item.message = message;
    item.wParam = wParam;
    item.lParam = lParam;
    item.flags = flags;
    // An index out of range goes to the nearer end. The selection isn't shifted, so a tab inserted
    // before the chosen one makes the same number mean another item. Pointers from GetItem don't
    // survive this.
    m_items.insert(m_items.begin() + std::clamp(index, 0, GetItemCount()), std::move(item));
}

// Null for an index out of range, NoSelection included. The pointer holds until items are inserted
// or deleted.
const SwitchItemRecord* CVrlnSwitchEx::GetItem(int index) const
{
    return index >= 0 && index < GetItemCount() ? &m_items[static_cast<size_t>(index)] : nullptr;
}

void CVrlnSwitchEx::SetItemTexts(int index, std::string_view text, std::string_view tip)
{
    if (!GetItem(index))
        return;
    m_items[static_cast<size_t>(index)].text = text;
    m_items[static_cast<size_t>(index)].tip = tip;
}

void CVrlnSwitchEx::SetItemTextColor(int index, COLORREF color)
{
    if (GetItem(index))
        m_items[static_cast<size_t>(index)].color = color;
}

std::string CVrlnSwitchEx::GetItemText(int index) const
{
    const SwitchItemRecord* item = GetItem(index);
    return item ? item->text : std::string();
}

void CVrlnSwitchEx::DeleteAllItems()
{
    m_items.clear();
    // These would point into the emptied list. The selection stays, so a strip that is filled
    // again keeps its chosen place.
    m_hover = m_hot = -1;
}

// Notifies nobody. With five items, 9 chooses 4, and -1 keeps a chosen 2 but chooses 4 when
// nothing was chosen. While there are no items, an index of 0 or more is kept unchecked.
void CVrlnSwitchEx::SetCurSel(int index)
{
    const int before = m_selection;
    if (index == NoSelection)
        m_selection = index;
    else {
        if (index >= 0)
            m_selection = index;
        const int last = GetItemCount() - 1;
        // Nothing chosen before counts as beyond the end.
        if (last >= 0 && (m_selection < 0 || m_selection > last))
            m_selection = last;
    }
    if (m_selection != before) {
        // A new choice makes the strip follow it again after the user had scrolled elsewhere.
        m_followsChosen = true;
        ApplyScroll();
    }
    Redraw();
}

// ---- Window

int CVrlnSwitchEx::OnCreate(CREATESTRUCT*)
{
    if (Default() == -1)
        return -1;
    m_tip.Create(this);
    // One tool for the whole strip, with no text yet; OnMouseMove gives it the text of the tab
    // below the mouse.
    m_tip.AddTool(this, {});
    m_tip.SetMaxTipWidth(500);
    m_tip.SetDelayTime(500);
    return 0;
}

void CVrlnSwitchEx::OnSize(unsigned, int width, int height) { Layout({ 0, 0, width, height }); }

// The layout comes first, so that the rectangles fit when MoveWindow makes the strip paint, and
// because an unchanged size brings no OnSize. The window order and the flags are ignored.
void CVrlnSwitchEx::SetWindowPos(const CWnd*, int x, int y, int width, int height, unsigned)
{
    Layout({ 0, 0, width, height });
    MoveWindow(x, y, width, height);
}

// ---- Mouse

// Where two slanting tabs lie over each other, the later one begins in the middle, between the grounds of the two labels.
int CVrlnSwitchEx::HitTest(CPoint at) const
{
    const int along = IsVertical() ? at.y : at.x;
    const int overlap = IsPolygon() ? m_half / 2 : 0;
    int found = -1;
    for (int i = 0; i < GetItemCount(); ++i) {
        const CRect& hit = m_items[static_cast<size_t>(i)].hitRect;
        // The last match wins. With m_half 10 the overlap is 5: if one tab covers 0 to 60 and the
        // next begins at 50, 54 still hits the first and 55 the second.
        if (hit.PtInRect(at) && (found < 0 || along >= (IsVertical() ? hit.top : hit.left) + overlap))
            found = i;
    }
    return found;
}

void CVrlnSwitchEx::OnMouseMove(unsigned keys, CPoint at)
{
    if (!m_isInside) {
        m_isInside = true;
        TrackMouse();
    }
    const bool isOnArrow = m_hasArrows && (m_back.PtInRect(at) || m_forward.PtInRect(at));
    // The arrows lie over the tabs, so a tab beneath one is neither hot nor hovered.
    const int item = isOnArrow ? -1 : HitTest(at);
    if (item < 0 || m_items[static_cast<size_t>(item)].tip.empty()) {
        m_hover = -1;
        m_tip.UpdateTipText({}, this);
    } else if (item != m_hover) {
        m_hover = item;
        m_tip.Pop(); // and anew beside the mouse
        m_tip.UpdateTipText(m_items[static_cast<size_t>(item)].tip, this);
        // The tip control gets this move by hand, after the new text is set, so that it starts
        // timing for the new tab.
        MSG move { m_hWnd, WM_MOUSEMOVE, keys, MAKELPARAM(at.x, at.y), {} };
        m_tip.RelayEvent(&move);
        Redraw();
    }
    if (item == m_hot)
        return;
    m_hot = item;
    if (!m_hasOwnColors)
        Redraw();
}

void CVrlnSwitchEx::OnMouseLeave()
{
    m_hover = m_hot = -1;
    m_isInside = false;
    Redraw();
}

// Needs at least one item; both callers check that. Going back stops at the first item, going
// forward once the last one ends before the end of the bar.
void CVrlnSwitchEx::Scroll(int by)
{
    const SwitchItemRecord& last = m_items.back();
    const int end = IsVertical() ? last.hitRect.bottom : last.hitRect.right;
    if (by < 0 ? m_firstVisible == 0 : end < End())
        return;
    m_firstVisible += by;
    // Otherwise ApplyScroll could go back to the chosen tab and undo the user's scrolling.
    m_followsChosen = false;
    ApplyScroll();
    Redraw();
}

bool CVrlnSwitchEx::ClickArrow(CPoint at)
{
    if (!m_hasArrows || !(m_back.PtInRect(at) || m_forward.PtInRect(at)))
        return false;
    if (!m_items.empty())
        Scroll(m_back.PtInRect(at) ? -1 : 1);
    // True even when nothing could scroll, so that the click doesn't reach a tab below the arrow.
    return true;
}

bool CVrlnSwitchEx::OnMouseWheel(unsigned, short delta, CPoint)
{
    if (!m_hasArrows || m_items.empty())
        return false;
    Scroll(delta > 0 ? -1 : 1);
    return true;
}

void CVrlnSwitchEx::OnLButtonDown(unsigned, CPoint at)
{
    if (!m_bar.PtInRect(at) || ClickArrow(at))
        return;
    const int index = HitTest(at);
    if (index < 0)
        return;
    const SwitchItemRecord& item = m_items[static_cast<size_t>(index)];
    // A click on the chosen tab does nothing, except for a strip's only tab, one that acts again
    // or calls the handler, and the overflow tab, whose menu must open again.
    if (GetItemCount() > 1 && index == m_selection && !item.Has(ItemActsAgain) && !item.isOverflow && !item.Has(ItemCallsHandler))
        return;
    if (item.isOverflow && !item.Has(ItemCallsHandler) && m_menuOwner)
        return ShowOverflowMenu(item, index);
    // Chosen before the message goes out, so that a receiver asking GetCurSel gets the new tab.
    SetCurSel(index);
    OnItemClick(index);
}

void CVrlnSwitchEx::OnItemClick(int index)
{
    // The handler may change the items, or end the bar.
    const SwitchItemRecord item = m_items[static_cast<size_t>(index)];
    const HWND self = m_hWnd;
    if (item.Has(ItemCallsHandler)) {
        // A copy of the handler is called, so it may replace m_clickHandler while it runs.
        if (const SwitchClickHandler handler = m_clickHandler)
            handler(this, GetMainWnd() ? GetMainWnd() : GetTopLevelParent(), item.hitRect, item.message, item.wParam, item.lParam);
        // The handle was copied because the object may be gone by now. Choosing again overrides a
        // selection the handler made.
        if (IsWindow(self))
            SetCurSel(index);
        return;
    }
    if (item.message && m_notify)
        m_notify->PostMessage(item.message, item.wParam, item.lParam);
}

// Tabs may share one command, whose receiver asks the bar which of them is chosen: the menu tells them apart by their places.
void CVrlnSwitchEx::ShowOverflowMenu(const SwitchItemRecord& item, int index)
{
    CMenu menu;
    std::vector<WPARAM> commands;
    for (int i = index; i < GetItemCount(); ++i) {
        const SwitchItemRecord& entry = m_items[static_cast<size_t>(i)];
        commands.push_back(entry.wParam);
        // Menu ids are places counted from 1, since TrackPopupMenu returns 0 when nothing is
        // picked. A single & would mark a shortcut letter, so it is doubled.
        menu.AppendMenu(
            MF_STRING, static_cast<int>(commands.size()), (entry.Has(ItemIsIndented) ? "  " : "") + text::Replace(entry.text, "&", "&&"));
    }
    CPoint at = item.hitRect.TopLeft();
    ClientToScreen(&at);
    const HWND self = m_hWnd;
    const int before = m_selection;
    // The overflow tab looks chosen while its menu is open; cancelling brings back the earlier
    // choice.
    SetCurSel(index);
    const int chosen = menu.TrackPopupMenu(TPM_BOTTOMALIGN | TPM_RIGHTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY, at.x, at.y, m_menuOwner);
    if (!IsWindow(self))
        return;
    // Items may have changed while the menu was open, so the entry is looked up anew and the
    // command comes from the copied list. With index 4, picking the second line gives item 5 and
    // commands[1].
    const int now = chosen > 0 ? index + chosen - 1 : before;
    const SwitchItemRecord* entry = GetItem(now);
    SetCurSel(now);
    // Picking the tab that was chosen before posts nothing unless it acts again. The entry's
    // wParam goes out as WM_COMMAND, whatever its own message is.
    if (chosen > 0 && (now != before || !entry || entry->Has(ItemActsAgain)))
        m_menuOwner->PostMessage(WM_COMMAND, commands[static_cast<size_t>(chosen - 1)]);
}
