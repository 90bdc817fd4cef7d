/*
 * Shows a row of slanted, overlapping tabs and splits it into pages when it is too narrow for all
 * of them. Each change of tabs, selection or size leads to Layout, which forms the pages, shows
 * the arrow buttons, places the tabs and cuts their overlapping shapes, in that order. While
 * layout is suspended, changes are just recorded, and one Layout catches up at the end. A click on
 * a tab moves the selection first and then tells the parent, while the arrows and the mouse wheel
 * turn the page without touching the selection.
 */
#include "data/controls/ButtonTabBar.h"

#include "data/controls/PaintHelper.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <utility>

static constexpr int pageButtonWidth = 18;

BEGIN_MESSAGE_MAP(CButtonTabBar, CWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEWHEEL()
    ON_MESSAGE(WM_SKINBTN_CLICKED, OnButton)
END_MESSAGE_MAP()

int CreateButtonTabBar(CWnd* parent, CButtonTabBar* bar, int id)
{
    bar->Init(id, 0, 0);
    bar->SetOverlap(TabSlant);
    return bar->Create("", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), parent, id);
}

void ApplyButtonTabBarSkin(CButtonTabBar* bar)
{
    bar->Invalidate();
    for (int i = 0; i < bar->GetButtonCount(); ++i)
        bar->GetButton(i)->Invalidate();
}

void CButtonTabBar::Init(int barId, int leftMargin, int topMargin)
{
    m_barId = barId;
    m_leftMargin = leftMargin;
    m_topMargin = topMargin;
    m_backward.Init(BackwardId, {}, SKINBTN_PUSH, DT_CENTER, false, 0x00FF00);
    m_forward.Init(ForwardId, {}, SKINBTN_PUSH, DT_CENTER, false, 0x00FF00);
}

// ---- Looks of the owner's

void CButtonTabBar::SetSkinBitmaps(const int (&ids)[9])
{
    // The tab widths depend on the bitmaps, so all tabs are measured again before the layout.
    m_skin = LoadSkinBitmaps(ids);
    for (ButtonTabEntry& tab : m_tabs) {
        Dress(*tab.button);
        tab.width = MeasureTab(*tab.button);
    }
    Layout();
}

void CButtonTabBar::SetPageButtonBitmaps(const int (&backward)[3], const int (&forward)[3])
{
    const auto middles = [](CSkinButton& button, const int(&ids)[3]) {
        // Of each three pieces the first two are the ends, as MeasureTab counts them; the arrows
        // have only a middle.
        button.LoadBitmapsById({ 0, 0, ids[0], 0, 0, ids[1], 0, 0, ids[2] });
        // Takes out the arrow that OnCreate has set, so this must be called after the window is
        // created, or the drawn arrow would return.
        button.SetDrawCallback(nullptr);
        button.Invalidate(false);
    };
    middles(m_backward, backward);
    middles(m_forward, forward);
}

void CButtonTabBar::SetBackgroundColors(COLORREF top, COLORREF bottom)
{
    m_ground = { top, bottom };
    Invalidate(false);
}

// A negative index colours all tabs and is kept for those added later. Otherwise just that tab
// changes, until it is dressed again with the common colours.
void CButtonTabBar::SetTabTextColors(COLORREF normal, COLORREF pressed, COLORREF hover, int index)
{
    if (index < 0)
        m_textColors = { normal, pressed, hover };
    for (int i = 0; i < GetButtonCount(); ++i)
        if (index < 0 || i == index) {
            GetButton(i)->SetTextColors(normal, pressed, hover);
            GetButton(i)->Invalidate(false);
        }
}

void CButtonTabBar::Dress(CSkinButton& tab) const
{
    if (m_textColors)
        tab.SetTextColors((*m_textColors)[0], (*m_textColors)[1], (*m_textColors)[2]);
    if (m_skin)
        tab.SetBitmaps(*m_skin);
}

// The width is that of the text plus both ends: with bitmaps of 6 pixels each and a text of 40 it
// is 56. The tab must have been dressed before.
int CButtonTabBar::MeasureTab(const CSkinButton& tab) const
{
    // Declared before the DC and so destroyed after it, as the DC still holds the font at the end.
    CFont font;
    tab.CreateStateFont(&font);
    CDC measuring;
    measuring.CreateCompatibleDC(nullptr);
    measuring.SelectObject(&font);
    const auto widthOf = [this](size_t piece) { return CPaintHelper::GetBitmapObjectSize((*m_skin)[piece].get()).cx; };
    const int ends = m_skin ? widthOf(0) + widthOf(1) + 4 : 2 * TabSlant + 8;
    return measuring.GetTextExtent(tab.GetText()).cx + ends;
}

// ---- Window

int CButtonTabBar::OnCreate(CREATESTRUCT*)
{
    if (Default() == -1)
        return -1;
    const auto arrow = [](CPaintHelper::Direction direction) {
        // The direction is captured by value because the button calls this long after OnCreate has
        // returned.
        return [direction](CSkinButton*, CDC* dc, CRect rect, int look, bool) {
            CPaintHelper::DrawArrowHead(
                dc, rect.CenterPoint(), 3, direction, look == SKINBTN_NORMAL ? GetTheme().dimText : GetTheme().text);
        };
    };
    m_backward.SetDrawCallback(arrow(CPaintHelper::Left));
    m_forward.SetDrawCallback(arrow(CPaintHelper::Right));
    // Both are created hidden; ShowPageButtons decides when they appear.
    m_backward.Create("", "Backward", WS_CHILD, CRect(), this, BackwardId);
    m_forward.Create("", "Forward", WS_CHILD, CRect(), this, ForwardId);
    return 0;
}

// ---- Tabs

int CButtonTabBar::FindId(int id) const
{
    const auto found = std::find_if(m_tabs.begin(), m_tabs.end(), [id](const ButtonTabEntry& tab) { return tab.id == id; });
    return found == m_tabs.end() ? -1 : static_cast<int>(found - m_tabs.begin());
}

CSkinButton* CButtonTabBar::GetButton(int index) const
{
    return index >= 0 && index < GetButtonCount() ? m_tabs[static_cast<size_t>(index)].button.get() : nullptr;
}

// Returns 0 and leaves the bar unchanged if the id is taken or the window cannot be created. A
// position that is negative or past the end appends the tab.
int CButtonTabBar::AddButton(int position, int id, std::string_view text, std::string_view tip, int data)
{
    if (FindId(id) >= 0)
        return 0;
    auto button = std::make_unique<CSkinButton>(id, text, SKINBTN_TAB, DT_CENTER | DT_VCENTER, true);
    button->SetTipText(tip);
    Dress(*button);
    const int width = MeasureTab(*button);
    if (!button->Create("", "", WS_CHILD | WS_TABSTOP, CRect(0, 0, width, std::max(1, GetClientRect().Height() - m_topMargin)), this, id))
        return 0;

    // The selection is remembered by id, because the insertion shifts indexes: with tab 2 chosen,
    // a new tab at 1 makes it tab 3.
    const int selected = m_selection < 0 ? -1 : m_tabs[static_cast<size_t>(m_selection)].id;
    const bool isFirst = m_tabs.empty();
    const int at = position < 0 || position > GetButtonCount() ? GetButtonCount() : position;
    m_tabs.insert(m_tabs.begin() + at, { std::move(button), width, id, data });
    m_selection = isFirst ? 0 : FindId(selected);
    // The first tab is chosen by itself, without a message to the parent.
    if (isFirst)
        m_tabs.front().button->SetCheck(true);
    if (!m_isSuspended)
        Layout();
    return 1;
}

void CButtonTabBar::DeleteAllButtons()
{
    LockRedraw();
    m_tabs.clear();
    m_pages.clear();
    m_marked.clear();
    m_selection = -1; // the page stays for the tabs to come
    // With no pages left this hides both arrows.
    ShowPageButtons();
    UnlockRedraw();
}

// The marks are indexes, which OnButton compares with that of the clicked tab. A marked tab
// reports a click even if it is already chosen.
void CButtonTabBar::AddMarkedId(int index)
{
    if (std::find(m_marked.begin(), m_marked.end(), index) == m_marked.end())
        m_marked.push_back(index);
}

void CButtonTabBar::GetCurSel(int* index, int* id) const
{
    *index = m_selection;
    *id = m_selection < 0 ? 0 : m_tabs[static_cast<size_t>(m_selection)].id;
}

// A negative index means that the id is to be looked up. Returns 0 if there is no such tab; the
// parent is not told in either case.
int CButtonTabBar::SetCurSel(int index, int id)
{
    if (index < 0)
        index = FindId(id);
    if (index < 0 || index >= GetButtonCount())
        return 0;
    m_selection = index;
    for (int i = 0; i < GetButtonCount(); ++i)
        GetButton(i)->SetCheck(i == index);
    // Makes the next BuildPages turn to the page of this tab, even if the layout is suspended now
    // and happens later.
    m_turnsToSelection = true;
    if (!m_isSuspended)
        Layout();
    return 1;
}

// ---- Layout

void CButtonTabBar::LockRedraw()
{
    // The depth counts downwards: the first lock takes it from 0 to -1 and stops the painting,
    // nested ones only count.
    if (--m_redrawDepth == -1 && m_hWnd)
        SetRedraw(false);
}

void CButtonTabBar::UnlockRedraw()
{
    // From -2 to -1 an outer lock is still in force; at 0 painting resumes with a full repaint.
    if (++m_redrawDepth < 0 || !m_hWnd)
        return;
    m_redrawDepth = 0;
    SetRedraw(true);
    Invalidate();
}

void CButtonTabBar::EnableLayout(bool on)
{
    // Repeated calls with the same value are ignored, which keeps the lock and its release in
    // pairs.
    if (m_isSuspended == !on)
        return;
    m_isSuspended = !on;
    if (!on)
        return LockRedraw();
    // Done before the release, so the new arrangement appears in one repaint.
    Layout();
    UnlockRedraw();
}

// The order matters: the arrows and places need the pages, and the regions need the positions and
// shapes that PlaceTabs stores.
void CButtonTabBar::Layout()
{
    BuildPages();
    ShowPageButtons();
    PlaceTabs();
    UpdateRegions();
}

void CButtonTabBar::OnSize(unsigned, int width, int height)
{
    Default();
    // At a width of 300 the forward button spans 281 to 299 and the backward one 262 to 280, with
    // a pixel between them. MeasurePage reserves this room, so the two must change together.
    const int right = width - 1;
    m_forward.MoveWindow(right - pageButtonWidth, m_topMargin, pageButtonWidth, height - m_topMargin);
    m_backward.MoveWindow(right - 2 * pageButtonWidth - 1, m_topMargin, pageButtonWidth, height - m_topMargin);
    if (!m_isSuspended)
        Layout();
}

// Tells whether all tabs from this one on fit into the full width, as if there were no arrows.
bool CButtonTabBar::FitsFrom(int tab, int x) const
{
    const int right = GetClientRect().right;
    for (; tab < GetButtonCount(); ++tab) {
        if (x + Width(tab) > right)
            return false;
        x += Width(tab) - m_overlap;
    }
    return true;
}

// The longest run of tabs that leaves the page buttons free; the first page takes their room, too, if that is enough for all.
CButtonTabBar::Page CButtonTabBar::MeasurePage(int first) const
{
    const int last = GetButtonCount() - 1;
    // At a width of 300 this is 261, just left of the backward button.
    const int room = GetClientRect().right - 2 * pageButtonWidth - 3;
    int x = m_leftMargin;
    for (int i = first; i <= last; ++i) {
        if (x + Width(i) > room) {
            // With tabs of 100, an overlap of 10 and no margin, the third would end at 280. If it
            // is the last, it fits into the 300 and no arrows are needed; with a fourth, the page
            // ends after the second.
            if (first == 0 && FitsFrom(i, x))
                break;
            // A tab too wide for the room gets a page of its own, so each page holds at least one
            // tab and BuildPages comes to an end. The advance is the run's full width: 190 for two
            // tabs of 100 that overlap by 10.
            return i == first ? Page { first, first, Width(first) } : Page { first, i - 1, x + m_overlap - m_leftMargin };
        }
        x += Width(i) - m_overlap;
    }
    return { first, last, -1 };
}

void CButtonTabBar::BuildPages()
{
    m_pages.clear();
    for (int first = 0; first < GetButtonCount(); first = m_pages.back().last + 1)
        m_pages.push_back(MeasurePage(first));
    if (!m_pages.empty() && m_pages.back().last == GetButtonCount() - 1)
        m_pages.back().advance = -1;
    // The flag is used up here, so a later resize does not pull the user back from a page turned
    // to by hand.
    if (std::exchange(m_turnsToSelection, false))
        m_page = static_cast<int>(
            std::ranges::find_if(m_pages, [this](const Page& page) { return page.last >= m_selection; }) - m_pages.begin());
    // Fewer pages may remain after a resize, so the current one is pulled back into range; -1
    // stands for no pages.
    m_page = m_pages.empty() ? -1 : std::clamp(m_page, 0, static_cast<int>(m_pages.size()) - 1);
}

void CButtonTabBar::ShowPageButtons()
{
    const int last = static_cast<int>(m_pages.size()) - 1;
    m_backward.ShowWindow(last > 0 && m_page > 0 ? SW_SHOW : SW_HIDE);
    m_forward.ShowWindow(last > 0 && m_page < last ? SW_SHOW : SW_HIDE);
}

void CButtonTabBar::PlaceTabs()
{
    if (m_pages.empty())
        return;
    int x = m_leftMargin;
    for (int i = 0; i < m_page; ++i)
        x -= m_pages[static_cast<size_t>(i)].advance - m_overlap;
    const Page& page = m_pages[static_cast<size_t>(m_page)];
    const int height = std::max(1, GetClientRect().Height() - m_topMargin);
    for (int i = 0; i < GetButtonCount(); ++i) {
        ButtonTabEntry& tab = m_tabs[static_cast<size_t>(i)];
        // Kept for UpdateRegions, which needs the distance between neighbours.
        tab.x = x;
        tab.button->MoveWindow(x, m_topMargin, tab.width, height, false);
        tab.button->BuildRegion(&tab.shape);
        tab.button->ShowWindow(i >= page.first && i <= page.last ? SW_SHOW : SW_HIDE);
        x += tab.width - m_overlap;
    }
}

// The chosen tab lies over both neighbours, every other one over its right neighbour.
void CButtonTabBar::UpdateRegions()
{
    if (m_pages.empty())
        return;
    const Page& page = m_pages[static_cast<size_t>(m_page)];
    for (int i = page.first; i <= page.last; ++i) {
        const ButtonTabEntry& tab = m_tabs[static_cast<size_t>(i)];
        CRgn visible, other;
        // Works on a copy, so that the full shape stays for cutting the neighbours.
        visible.CombineRgn(&tab.shape, nullptr, CRgn::RGN_COPY);
        const auto leaveOut = [&](int neighbour) {
            const ButtonTabEntry& over = m_tabs[static_cast<size_t>(neighbour)];
            other.CombineRgn(&over.shape, nullptr, CRgn::RGN_COPY);
            // Each shape is relative to its own button: for a neighbour at 90 and this tab at 0 it
            // has to be moved by 90.
            other.OffsetRgn(over.x - tab.x, 0);
            visible.CombineRgn(&visible, &other, CRgn::RGN_DIFF);
        };
        // With the middle one of three tabs chosen, both outer ones lose the overlap to it and it
        // loses nothing. The page's limits are checked because hidden tabs must not cut visible
        // ones.
        if (i > page.first && i != m_selection)
            leaveOut(i - 1);
        if (i < page.last && i + 1 == m_selection)
            leaveOut(i + 1);
        tab.button->SetWindowRgn(&visible);
        tab.button->Invalidate(false);
    }
}

// Does nothing beyond the first or last page. The pages are not rebuilt, since neither the tabs
// nor the width have changed.
void CButtonTabBar::TurnPage(int by)
{
    const int page = m_page + by;
    if (page < 0 || page >= static_cast<int>(m_pages.size()))
        return;
    LockRedraw();
    m_page = page;
    ShowPageButtons();
    PlaceTabs();
    UpdateRegions();
    UnlockRedraw();
}

void CButtonTabBar::OnPaint()
{
    CPaintDC dc(this);
    const CRect all = GetClientRect();
    // The owner's colours replace the theme's fill and the line at the bottom as well.
    if (m_ground)
        return CPaintHelper::GradientFillRect(&dc, all, (*m_ground)[0], (*m_ground)[1], false);
    dc.FillSolidRect(all, GetTheme().bar);
    dc.FillSolidRect(all.left, all.bottom - 1, all.Width(), 1, GetTheme().line);
}

bool CButtonTabBar::OnMouseWheel(unsigned, short delta, CPoint)
{
    TurnPage(delta > 0 ? -1 : 1);
    return true;
}

LRESULT CButtonTabBar::OnButton(WPARAM, LPARAM id)
{
    if (id == BackwardId || id == ForwardId) {
        TurnPage(id == BackwardId ? -1 : 1);
        return 0;
    }
    const int index = FindId(static_cast<int>(id));
    const bool isMarked = std::find(m_marked.begin(), m_marked.end(), index) != m_marked.end();
    // A click on the chosen tab is passed on only if that tab is marked.
    if (index < 0 || (index == m_selection && !isMarked))
        return 0;
    const int before = m_selection;
    // Filled before SetCurSel, which overwrites the old selection.
    const TabBarChange change { m_barId, before, before < 0 ? -1 : m_tabs[static_cast<size_t>(before)].id, index, static_cast<int>(id) };
    // Comes before the message, so a parent that asks for the selection while handling it gets the
    // new tab.
    SetCurSel(index);
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_TABBAR_SELCHANGE, 0, reinterpret_cast<LPARAM>(&change));
    return 0;
}
