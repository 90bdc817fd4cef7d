#pragma once

// Frame windows: bars at the edges, a view in the middle. The main frame holds many pages, each in a child frame, of
// which one shows.

#include "platform/ui/ControlBar.h"
#include "platform/ui/MenuBar.h"
#include "platform/ui/View.h"

#include <functional>
#include <span>

class CMDIChildWnd;
class CMDIFrameWnd;

// A key that runs a command.
struct ACCEL
{
    enum Modifiers : std::uint8_t { FSHIFT = 4, FCONTROL = 8, FALT = 16 };
    int fVirt = 0; // exactly these
    int key = 0;
    int cmd = 0;
};

class CFrameWnd : public CWnd
{
public:
    CFrameWnd();
    ~CFrameWnd() override;
    bool Create(std::string_view title, const CRect& rect, CWnd* parent = nullptr,
        std::uint32_t style = WS_OVERLAPPED | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME);

    // The menu bar above all others. Its entries, and those of menus that the frame owns, ask for their state as they open.
    void SetMenu(CMenu menu);
    CMenuBar* GetMenuBar() { return m_menuBar.m_hWnd ? &m_menuBar : nullptr; }

    // Bars. Docked ones lie in the dock bar of their side; the frame makes one for each side that it allows.
    void EnableDocking(unsigned sides);
    void DockControlBar(CControlBar* bar, unsigned side = 0, bool newRow = true); // 0: the side that it was created for
    void FloatControlBar(CControlBar* bar, CPoint screen);                        // in a small window above the frame
    void ShowControlBar(CControlBar* bar, bool show);
    CControlBar* GetControlBar(int id) const;
    CDockBar* GetDockBar(unsigned side) const;
    virtual void RecalcLayout(); // bars first, the rest to the view
    void UpdateBars();           // their buttons and panes ask for their state

    CView* GetActiveView() const { return m_activeView; }
    void SetActiveView(CView* view, bool notify = true);
    virtual CFrameWnd* GetActiveFrame() { return this; }

    virtual bool CanClose(); // false: the user wants to go on

    void SetShortcuts(std::span<const ACCEL> shortcuts) { m_shortcuts.assign(shortcuts.begin(), shortcuts.end()); }
    bool TranslateShortcut(const MSG* message);

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override; // the active view and its document, the frame, the application
    bool PreTranslateMessage(MSG* message) override;

    static constexpr int PaneId = 0xE900;

protected:
    friend class CControlBar;
    friend class CDocTemplate;
    virtual std::unique_ptr<CDockBar> MakeDockBar(unsigned side);                                        // a frame may have its own kind
    virtual CView* CreateClient(const std::shared_ptr<CDocument>& document, std::string_view viewClass); // what fills the middle
    virtual void PlaceClient(const CRect& rect);
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void OnSetFocus(CWnd* from);
    void OnInitMenuPopup(CMenu* menu, unsigned index, bool isSystem);
    bool OnEraseBkgnd(CDC* dc);
    void OnClose();
    DECLARE_MESSAGE_MAP()

private:
    void AddBar(CControlBar* bar);
    void RemoveBar(const CControlBar* bar);

    struct FloatingBar;
    CMenuBar m_menuBar;
    std::vector<CControlBar*> m_bars; // that lie in the frame itself, in the order in which they take their room
    std::vector<std::unique_ptr<CDockBar>> m_dockBars;
    std::vector<std::unique_ptr<FloatingBar>> m_floating;
    std::vector<ACCEL> m_shortcuts;
    CView* m_activeView = nullptr;
    bool m_isLayingOut = false;
};

// A page in the main frame. Its title is shown in the main frame's.
class CMDIChildWnd : public CFrameWnd
{
public:
    bool CreateInFrame(CMDIFrameWnd* main, std::string_view title);
    void ActivateFrame(); // in front of the other pages

protected:
    friend class CDocTemplate;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    CMDIFrameWnd* m_main = nullptr;
    int m_iconId = 0;
};

class CMDIFrameWnd : public CFrameWnd
{
public:
    CMDIFrameWnd();
    ~CMDIFrameWnd() override;
    // The page that shows; null when there is none.
    CMDIChildWnd* MDIGetActive() const { return m_active; }
    void MDIActivate(CMDIChildWnd* page);
    const std::vector<CMDIChildWnd*>& GetPages() const { return m_pages; } // the last is the newest in use
    CFrameWnd* GetActiveFrame() override;
    CWnd& GetClientWindow() { return *m_client; }

    void SetFrameTitle(std::string_view title); // the program's part; "title - [page]"
    virtual void OnUpdateFrameTitle();

    bool OnCmdMsg(int id, int code, CCmdUI* ui) override; // the page first
    bool CanClose() override;

protected:
    friend class CMDIChildWnd;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void OnSetFocus(CWnd* from);
    void PlaceClient(const CRect& rect) override;
    DECLARE_MESSAGE_MAP()

private:
    void RemovePage(CMDIChildWnd* page);
    std::vector<CMDIChildWnd*> m_pages;
    CMDIChildWnd* m_active = nullptr;
    std::string m_title;
    std::unique_ptr<CWnd> m_client;
};

void ForEachFrame(const std::function<void(CFrameWnd&)>& action); // that shows
