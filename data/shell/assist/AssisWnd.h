#pragma once

// One tab of the assist bar: a page of the web, a window of the information client, or that of the trade client.

#include "data/info/web/WebBrowser2.h"
#include "platform/ui/Controls.h"

enum AssistTabKind { WebTab = 2, MineTab = 4, NotesTab = 6, TradeTab = 9 };

struct AssistTab
{
    std::string title;
    AssistTabKind kind;
    std::string address; // or a file
    bool isObserver = false;
};

// In wParam of the order messages, beside the level: the order is an ordinary one, not a lightning order.
constexpr WPARAM OrdinaryOrderFlag = 0x10000;

class CAssisWnd : public CWnd
{
public:
    enum Timer { FirstObserverTimer = 153, ObserverTimer = 256, FollowTimer = 257 };
    enum ControlId { BrowserId = 633, SignInButton = 634 };

    explicit CAssisWnd(AssistTab tab) : m_tab(std::move(tab)) {}

    CWebBrowser2* GetBrowser() const { return m_browser.get(); } // null until the tab was first selected
    void ShowInstrumentInFront();                                // its news, or the user's notes
    void KeepTitles();                                           // those that a chart hands in stay until another instrument is in front
    bool HasLitRow() const; // in a list that has the keyboard: an order that is typed is for it, unless the user has turned to the page

    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    bool IsInformation() const { return m_tab.kind == MineTab || m_tab.kind == NotesTab; }
    int GetInfoPane() const;
    void ShowTradeClient();
    void AskObserver();
    void WriteObserverPage();
    void PlaceOrder(WPARAM level, LPARAM index, int kind);

    int OnCreate(CREATESTRUCT* how);
    void OnDestroy();
    void OnSize(unsigned kind, int width, int height);
    bool OnEraseBkgnd(CDC* dc);
    void OnShowWindow(bool isShown, unsigned);
    void OnTimer(std::uintptr_t timer);
    void OnSignIn();
    LRESULT OnSelected(WPARAM, LPARAM);
    LRESULT OnShow(WPARAM, LPARAM);
    LRESULT OnColors(WPARAM, LPARAM);
    LRESULT OnBack(WPARAM, LPARAM);
    LRESULT OnForward(WPARAM, LPARAM);
    LRESULT OnHome(WPARAM, LPARAM);
    LRESULT OnObserverTitles(WPARAM, LPARAM);
    LRESULT OnBuy(WPARAM level, LPARAM index);
    LRESULT OnSell(WPARAM level, LPARAM index);
    LRESULT OnCreditBuy(WPARAM level, LPARAM index);
    LRESULT OnCreditSell(WPARAM level, LPARAM index);
    LRESULT OnShowCode(WPARAM index, LPARAM);
    LRESULT OnLightningHand(WPARAM, LPARAM);

    const AssistTab m_tab;
    bool m_isKeyGuyOpen = false;
    bool m_isStarted = false;
    int m_shownIndex = -1; // only compared with that of the instrument in front
    std::unique_ptr<CWebBrowser2> m_browser;
    CButton m_signIn;
};
