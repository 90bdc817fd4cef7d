#pragma once

// Pages that an outside module fills, or a browser: they keep its window as large as themselves, tell it what happens, and
// let it go at the end. Without the module a page stays empty.

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TeModuleSet.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "modules/api/OutsideWindows.h"

#include <memory>
#include <string>

// What links and commands hand over to the page that they open.
inline std::string AdvViewArg;                  // the name of an indicator desk
inline const TeModule* TopFuncModule = nullptr; // the plug-in of the function page
inline ShellCode CjzxViewCode;                  // the instrument that the user left for the news

constexpr int CommandDeepNews = 34280;
constexpr int RefreshHosted = 15044;                                      // for the Command of a module's window
constexpr std::uint32_t HostedStyle = WS_CHILD | WS_VISIBLE | WS_TABSTOP; // of a module's window

// Deletes a module's window or part, by an entry that is read when it is needed: it is bound only once the module is loaded.
template <auto* Entry>
struct DeletedBy
{
    template <typename Hosted>
    void operator()(Hosted* hosted) const
    {
        if (*Entry)
            (*Entry)(hosted);
    }
};

bool OpenPlugInPage(int command); // from CommandFirstPlugInPage on; false: there is no such plug-in

class CHostedView : public CView, public InstrumentView
{
public:
    CHostedView(const char* kind, const char* title) : AnnouncedTitle(title), m_kind(kind), m_title(title) {}
    ~CHostedView() override { g_viewList.RemoveView(this); }

    int GetSteppedTo() override { return m_isSteppedTo ? GetCurrentStock() : -1; }

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

protected:
    virtual void Open() {} // once the window is there
    virtual void Arrange(int width, int height) { (void)width, (void)height; }
    virtual void Close() {}         // before the window goes
    virtual void PrepareExport() {} // all rows will be written, also those out of sight

    void OnExport();                   // the list that shows, if there is one
    void OnSetFocus(CWnd*);            // passes the keyboard to it
    void AskForQuote(int index) const; // WM_QUOTES_REFRESHED tells that the store has it
    bool OffersKeys(MSG* message);     // to the keyboard wizard
    void ActivatePage();               // as every request to open something does first
    bool Destroying = false;
    bool m_isSteppedTo = false; // the user has turned here to the instrument that it shows
    const char* AnnouncedTitle; // to the shell, when the page comes to the front
    int ToolBarSet = 13;        // of the main frame, while the page is in front

private:
    int OnCreate(CREATESTRUCT* how);
    void OnDestroy();
    void OnSize(unsigned, int width, int height);
    bool OnEraseBkgnd(CDC*) { return true; }

    const char* m_kind;
    const char* m_title;
    bool KeyGuyOpen = false;
};

// "深度分析": a desk of indicators over lists of instruments.
class CDBAdvView : public CHostedView
{
public:
    CDBAdvView() : CHostedView("DBAdv", "深度分析") {}
    DECLARE_MESSAGE_MAP()

protected:
    void Open() override;
    void Arrange(int width, int height) override;
    void Close() override;
    void PrepareExport() override;

private:
    struct Files
    {
        std::string quoteIndexes, systemIndexes, userIndexes, scheme, userScheme;
    };
    Files FilesOf(std::string_view argument); // notes which one it is
    LRESULT OnOpen(WPARAM how, LPARAM);
    LRESULT OnRefreshViews(WPARAM, LPARAM);

    struct DeskDeleter
    {
        void operator()(IIndicatorDesk* desk) const
        {
            desk->Release();
            DeleteIndicatorDeskInstance(desk);
        }
    };
    std::unique_ptr<IIndicatorDesk, DeskDeleter> IndexDesk;
    std::unique_ptr<I3X1Wnd, DeletedBy<&Delete3X1TWnd>> Hosted;
    std::string Argument;
};

// "数据库浏览": no module fills it.
class CDBBrowseView : public CHostedView
{
public:
    CDBBrowseView() : CHostedView("DBBrowse", "数据库浏览") {}
};

// "经济分析": the window of the economic database, where an edition has one.
class CHGAdvView : public CHostedView
{
public:
    CHGAdvView() : CHostedView("HGAdv", "经济分析") {}

protected:
    void Open() override;
    void Arrange(int width, int height) override;
    void Close() override { Hosted.reset(); }

private:
    std::unique_ptr<IEconomyWnd, DeletedBy<&DeleteQzvEDBWnd>> Hosted;
};

// "财经资讯": the information client's titles and texts.
class CCjzxView : public CHostedView
{
public:
    CCjzxView() : CHostedView("Cjzx", "财经资讯") {}
    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    int GetCurrentStock() override;
    int GetOrderedStock() override { return -1; } // no share shows
    bool PreTranslateMessage(MSG* message) override { return OffersKeys(message) || CHostedView::PreTranslateMessage(message); }
    DECLARE_MESSAGE_MAP()

protected:
    void Arrange(int width, int height) override;
    void Close() override;

private:
    LRESULT OnFunction(WPARAM function, LPARAM);
    LRESULT OnShow(WPARAM function, LPARAM value);
};

// "深度资讯": one of the information client's topics.
class CCjzx2View : public CHostedView
{
public:
    CCjzx2View() : CHostedView("Cjzx2", "深度资讯") {}
    DECLARE_MESSAGE_MAP()

protected:
    void Arrange(int width, int height) override;
    void Close() override;

private:
    LRESULT OnShow(WPARAM topic, LPARAM);
};

// A function plug-in that fills a page.
class CTopFuncView : public CHostedView
{
public:
    CTopFuncView() : CHostedView("TopFunc", "深度分析") {}
    int GetCurrentStock() override;
    bool ShowInstrument(int index) override;
    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

protected:
    void Arrange(int width, int height) override;

private:
    LRESULT OnShowModule(WPARAM, LPARAM);

    const TeModule* Hosted = nullptr;
};
