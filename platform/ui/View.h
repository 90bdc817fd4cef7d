#pragma once

// Documents and their views. A document template is one kind of page: its name and the classes that it is made of.

#include "platform/ui/CommonDialogs.h"
#include "platform/ui/WindowClass.h"
#include "platform/ui/Wnd.h"

class CDocTemplate;
class CFrameWnd;
class CMDIFrameWnd;
class CView;

class CDocument : public CCmdTarget
{
public:
    virtual bool OnNewDocument() { return true; } // false: it cannot be opened
    virtual bool SaveModified() { return true; }  // before its last view closes; false keeps it open
    virtual void SetTitle(std::string_view title);
    const std::string& GetTitle() const { return m_title; }
    CDocTemplate* GetDocTemplate() const { return m_template; }

    const std::vector<CView*>& GetViews() const { return m_views; }

private:
    friend class CDocTemplate;
    friend class CView;
    std::string m_title;
    CDocTemplate* m_template = nullptr;
    std::vector<CView*> m_views;
};

// What is being printed, and where on the page.
struct CPrintInfo
{
    PrintSettings m_settings; // OnPreparePrinting may choose others, such as the paper's direction
    bool m_bPreview = false;
    int m_nMaxPage = 1;
    int m_nCurPage = 1;
    CRect m_rectDraw; // the page without its margins
};

class CView : public CWnd
{
public:
    // Fills its place in the frame. Called by the document template; what a view has to prepare, it does in WM_CREATE.
    virtual bool CreateInFrame(CWnd* parent, const std::shared_ptr<CDocument>& document, int id);

    virtual void OnInitialUpdate(); // once, when all of the page is there; calls OnUpdate
    virtual void OnUpdate(CView*, LPARAM) { Invalidate(); }
    // Told to the view that was active and to the one that is now. Either may be null.
    virtual void OnActivateView(bool, CView* activated, CView* deactivated) { (void)activated, (void)deactivated; }
    virtual void OnDraw(CDC*) {} // by WM_PAINT

    virtual bool OnPreparePrinting(CPrintInfo*) { return true; } // false: don't print
    virtual void OnBeginPrinting(CDC*, CPrintInfo*) {}
    virtual void OnPrint(CDC* dc, CPrintInfo*) { OnDraw(dc); }
    virtual void OnEndPrinting(CDC*, CPrintInfo*) {}
    void OnFilePrint();        // the commands: asks for the printer first,
    void OnFilePrintDirect();  // prints at once,
    void OnFilePrintPreview(); // shows the pages

    CDocument* GetDocument() const { return m_document.get(); }

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override; // the view, then its document

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    int OnMouseActivate(CWnd* top, unsigned hit, unsigned message);
    DECLARE_MESSAGE_MAP()

private:
    void PrintPages(CPrintInfo& info);
    std::shared_ptr<CDocument> m_document; // goes with its last view
};

class CDocTemplate
{
public:
    using DocumentFactory = std::function<std::shared_ptr<CDocument>()>;

    // Frame and view by their registered class names; the id is that of the page's icon.
    CDocTemplate(int id, std::string_view name, DocumentFactory makeDocument, std::string_view frameClass, std::string_view viewClass);

    // A new page in front of the others, or hidden behind them. Null when a class is missing or refused to start.
    CView* OpenDocument(CMDIFrameWnd* main, bool show = true);

    int GetId() const { return m_id; }
    const std::string& GetName() const { return m_name; }

private:
    int m_id;
    std::string m_name;
    DocumentFactory m_makeDocument;
    std::string m_frameClass;
    std::string m_viewClass;
};
