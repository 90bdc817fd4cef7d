/*
 * Keeps page pointers in two lists: one in opening order with titles, one ordered by use, whose
 * last element is the active page. Opening a page, bringing another to the front or closing the
 * active one counts a turn; stepping back does not. The free functions at the end look for an
 * instrument through the second list and give null or -1 when no page fits.
 */
#include "data/pages/ViewList.h"

#include <algorithm>
#include <ranges>

CViewList g_viewList;

void CViewList::AddView(std::string_view title, CView* view)
{
    // A page that is added again would otherwise stand twice in both lists.
    RemoveView(view);
    m_views.push_back({ view, std::string(title) });
    m_history.push_back(view);
    NoteTurn();
    SetViewTitle({}, view);
}

void CViewList::RemoveView(const CView* view)
{
    // This has to be asked before the erasure, after which the history ends with another page.
    if (view == ActiveView())
        NoteTurn(); // to the one behind it
    std::erase_if(m_views, [view](const Entry& entry) { return entry.view == view; });
    std::erase(m_history, view);
}

void CViewList::ActivateView(bool activated, CView* view)
{
    const auto known = std::find(m_history.begin(), m_history.end(), view);
    if (!activated || known == m_history.end() || view == m_history.back())
        return;
    // Moves the page to the end and keeps the order of the rest: with A activated, A B C becomes B
    // C A.
    std::rotate(known, known + 1, m_history.end());
    NoteTurn();
}

void CViewList::SetViewTitle(std::string_view subject, const CView* view)
{
    const auto entry = std::ranges::find(m_views, view, &Entry::view);
    if (entry != m_views.end() && view->GetDocument())
        view->GetDocument()->SetTitle(subject.empty() ? entry->title : entry->title + "-" + std::string(subject));
}

CView* CViewList::ActiveView() const { return m_history.empty() ? nullptr : m_history.back(); }

CView* CViewList::StepBack()
{
    if (m_history.size() < 2)
        return nullptr;
    // The active page goes to the far end, so A B C becomes C A B and B is returned.
    std::rotate(m_history.begin(), m_history.end() - 1, m_history.end());
    return m_history.back();
}

CView* CViewList::GetView(int position) const
{
    return position >= 0 && position < GetCount() ? m_views[static_cast<size_t>(position)].view : nullptr;
}

// A handler may close pages, so the list is not walked while they are called.
void CViewList::SendToAll(unsigned message, WPARAM wParam, LPARAM lParam) const
{
    std::vector<HWND> windows;
    for (const Entry& entry : m_views)
        windows.push_back(entry.view->m_hWnd);
    for (const HWND window : windows)
        ::SendMessage(window, message, wParam, lParam);
}

void CViewList::PostToAll(unsigned message, WPARAM wParam, LPARAM lParam) const
{
    // Posting only queues the message, so no handler runs during this walk.
    for (const Entry& entry : m_views)
        entry.view->PostMessage(message, wParam, lParam);
}

bool IsActiveViewValid()
{
    const CView* view = g_viewList.ActiveView();
    return view && IsWindow(view->m_hWnd);
}

InstrumentView* GetActiveInstrumentView() { return IsActiveViewValid() ? dynamic_cast<InstrumentView*>(g_viewList.ActiveView()) : nullptr; }

int GetActiveViewCodeIndex()
{
    auto* view = GetActiveInstrumentView();
    return view ? view->GetCurrentStock() : -1;
}

int GetLastViewCodeIndex()
{
    for (CView* view : std::views::reverse(g_viewList.GetHistory())) {
        auto* page = dynamic_cast<InstrumentView*>(view);
        if (const int index = page && IsWindow(view->m_hWnd) ? page->GetCurrentStock() : -1; index >= 0)
            return index;
    }
    return -1;
}
