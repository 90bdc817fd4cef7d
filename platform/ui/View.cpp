/*
 * Ties documents, views and page frames together and opens new pages. A view shares ownership of
 * its document, while the document lists its views by plain pointers, entered in CreateInFrame and
 * removed on WM_DESTROY. OpenDocument builds from the outside in: frame, view, the document's
 * content, layout, first update and only then activation.
 */
#include "platform/ui/Frame.h"
#include "platform/ui/native/Window.h"

// ---- Document

void CDocument::SetTitle(std::string_view title)
{
    m_title = title;
    // A view without a frame is passed over.
    for (CView* view : m_views)
        if (CFrameWnd* frame = view->GetParentFrame())
            frame->SetWindowText(title);
}

// ---- View

BEGIN_MESSAGE_MAP(CView, CWnd)
    ON_WM_PAINT()
    ON_WM_MOUSEACTIVATE()
END_MESSAGE_MAP()

bool CView::CreateInFrame(CWnd* parent, const std::shared_ptr<CDocument>& document, int id)
{
    // Set before Create, so that the view's WM_CREATE handler already finds its document.
    m_document = document;
    if (document)
        document->m_views.push_back(this);
    if (Create("View", {}, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, parent->GetClientRect(), parent, id))
        return true;
    // Does nothing if WM_DESTROY has already removed the view.
    if (document)
        std::erase(document->m_views, this);
    return false;
}

void CView::OnInitialUpdate() { OnUpdate(nullptr, 0); }

void CView::OnPaint()
{
    CPaintDC dc(this);
    OnDraw(&dc);
}

int CView::OnMouseActivate(CWnd*, unsigned, unsigned)
{
    // Before Default, so the view is already the active one when the click is processed further.
    CFrameWnd* frame = GetParentFrame();
    if (frame && frame->GetActiveView() != this)
        frame->SetActiveView(this);
    return static_cast<int>(Default());
}

LRESULT CView::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    // The base goes first, so a view's own WM_DESTROY handler still finds its document. The object
    // must outlive this call.
    const LRESULT answer = CWnd::WindowProc(message, wParam, lParam);
    if (message != WM_DESTROY)
        return answer;
    // Here rather than in the message map: a view with a handler of its own must not forget it.
    CFrameWnd* frame = GetParentFrame();
    if (frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr);
    if (m_document)
        std::erase(m_document->m_views, this);
    return answer;
}

bool CView::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    // The document is asked only if the view's side didn't take the command.
    return CWnd::OnCmdMsg(id, code, ui) || (m_document && m_document->OnCmdMsg(id, code, ui));
}

// ---- Document template

CDocTemplate::CDocTemplate(
    int id, std::string_view name, DocumentFactory makeDocument, std::string_view frameClass, std::string_view viewClass)
    : m_id(id), m_name(name), m_makeDocument(std::move(makeDocument)), m_frameClass(frameClass), m_viewClass(viewClass)
{}

CView* CDocTemplate::OpenDocument(CMDIFrameWnd* main, bool show)
{
    std::unique_ptr<CMDIChildWnd> made = MakeWindowOfClass<CMDIChildWnd>(m_frameClass);
    // Without a factory the page gets a plain CDocument. A factory may refuse by returning null.
    const std::shared_ptr<CDocument> document = m_makeDocument ? m_makeDocument() : std::make_shared<CDocument>();
    if (!made || !document)
        return nullptr;
    document->m_template = this;
    made->m_iconId = m_id;
    if (!made->CreateInFrame(main, m_name))
        return nullptr;

    // From here on the page's objects go with their windows, whatever its handlers do.
    CMDIChildWnd* page = made.get();
    // A copy, to ask later whether the window still exists: handlers may close the page during any
    // step below.
    const HWND handle = page->m_hWnd;
    HandlerInUse inUse(*page->GetWindow(), {});
    CWnd::KeepWithWindow(std::move(made));
    CView* view = page->CreateClient(document, m_viewClass);
    // The document starts when its view is already there, and is not asked if the view failed.
    if (!view || !IsWindow(handle) || !document->OnNewDocument()) {
        page->DestroyWindow();
        return nullptr;
    }
    page->SetActiveView(view, false);
    page->RecalcLayout();
    // After the layout, so the view has its place when it first updates.
    view->OnInitialUpdate();
    if (show && IsWindow(handle))
        page->ActivateFrame();
    return IsWindow(handle) && view->m_hWnd ? view : nullptr;
}
