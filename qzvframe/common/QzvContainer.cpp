/*
 * Holds back its panes until TellWhyNoFigures has nothing to say, and shows its text until then.
 * One timer serves both phases: before the panes exist each tick tries Open again, afterwards it
 * looks for a newer table edition and passes the change on to the panes.
 */
#include "qzvframe/common/QzvContainer.h"

#include "modules/api/ReportKit.h"
#include "modules/common/Notice.h"
#include "modules/qzvctrl/ListTree.h"
#include "qzvframe/common/QzvPane.h"

#include <utility>

namespace
{

constexpr int TablesTimer = 1, TablesPause = 300;

// Visits all levels below the parent, and goes on into a window that matched. The next sibling is
// read after the action, so the action must not destroy the window it gets.
template <typename Wanted, typename Action>
void ForEachInside(const CWnd& parent, const Action& act)
{
    for (CWnd* child = parent.GetFirstChild(); child; child = child->GetNextSibling()) {
        if (auto* wanted = dynamic_cast<Wanted*>(child))
            act(*wanted);
        ForEachInside<Wanted>(*child, act);
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CQzvContainer, CWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

int CQzvContainer::OnCreate(CREATESTRUCT*)
{
    // Set before Open, so that the attempt is repeated if there are no figures yet.
    SetTimer(TablesTimer, TablesPause);
    Open();
    return 0;
}

void CQzvContainer::OnTimer(std::uintptr_t)
{
    if (!m_hasPanes)
        return Open();
    // A hidden window leaves m_tables as it is, so the first tick after it is shown again catches
    // up.
    if (!IsWindowVisible())
        return;
    AskForNewerTables();
    // The new edition is stored before the panes hear of it, so each change is passed on once.
    if (const int before = std::exchange(m_tables, GetTableEdition()); before != m_tables)
        ForEachInside<CQzvPane>(*this, [](CQzvPane& pane) { pane.TakeNewTables(); });
}

void CQzvContainer::Open()
{
    // Noted before the panes are made: tables that arrive during their creation then count as
    // newer at the next tick.
    m_tables = GetTableEdition();
    // The notice is stored even when empty, which clears the old one. Open runs on every tick
    // while waiting, so it repaints only if the text has changed.
    if (const std::string before = std::exchange(m_notice, TellWhyNoFigures()); !m_notice.empty()) {
        if (m_notice != before)
            Invalidate();
        return;
    }
    // If that wait handles messages, a tick would enter Open again while m_hasPanes is still false
    // and make the panes twice.
    KillTimer(TablesTimer); // a pane may wait for its tables
    CreatePanes();
    m_hasPanes = true;
    SetTimer(TablesTimer, TablesPause);
    // OnSize ignored all sizes up to now, so the panes get their first places here.
    const CRect room = GetClientRect();
    PlacePanes(room.Width(), room.Height());
}

void CQzvContainer::OnSize(unsigned, int width, int height)
{
    if (m_hasPanes)
        PlacePanes(width, height);
}

// A press dims the choice in the trees even where it takes the focus from none: a search chooses without giving it to them.
bool CQzvContainer::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_LBUTTONDOWN || message->message == WM_RBUTTONDOWN)
        ForEachInside<TListTree>(*this, [message](TListTree& tree) {
            if (tree.m_hWnd != message->hwnd)
                tree.SetActive(false);
        });
    return CWnd::PreTranslateMessage(message);
}

void CQzvContainer::OnPaint()
{
    CPaintDC dc(this);
    const CRect room = GetClientRect();
    dc.FillSolidRect(room, GetTheme().panel);
    const CFont* before = dc.SelectObject(&PaneFont());
    DrawNotice(dc, room, m_notice);
    dc.SelectObject(before);
}

void CQzvContainer::MoveTo(const CRect* rect, bool repaint)
{
    if (rect)
        MoveWindow(*rect, repaint);
}

int CQzvContainer::LeftColumnWidth(int width)
{
    constexpr int usual = 250, partOfNarrowWindow = 5;
    // A width of 800 gives 250, one of 200 gives 40. Exactly 250 still counts as narrow and gives
    // 50.
    return width > usual ? usual : width / partOfNarrowWindow;
}

int CQzvContainer::IndicatorPaneHeight(int height)
{
    constexpr int searchField = 25;
    // The search field's height is added to the half, so at 600 the pane gets 325.
    return height / 2 + searchField;
}
