#pragma once

// Pages that are filled by a browser.

#include "data/controls/WrapToolBar.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/web/WebBrowser2.h"

class CBrowserView : public CHostedView
{
public:
    struct Kind
    {
        const char* name;
        const char* title;
        const char* activity; // as outside modules are told
        int toolBar;
    };
    explicit CBrowserView(const Kind& kind);
    bool PreTranslateMessage(MSG* message) override { return OffersKeys(message) || CHostedView::PreTranslateMessage(message); }

    CWebBrowser2 browser;

protected:
    void Open() override;
    void Arrange(int width, int height) override { browser.MoveWindow(0, 0, width, height); }
};

// "服务资讯": whatever address a link names, with the buttons of a browser.
class CIEBrowserView : public CBrowserView
{
public:
    enum Command { Back = 33330, Forward, Stop, Refresh, Close };
    enum Timer { FocusTimer = 16, TradePageTimer = 256 };

    CIEBrowserView();
    ~CIEBrowserView() override { DeleteTradePage(); }

    void OnInitialUpdate() override;
    int GetCurrentStock() override;
    bool RefreshLook() override;
    DECLARE_MESSAGE_MAP()

private:
    void CreateToolBar(CFrameWnd& frame);
    void OpenNewWindow(const BrowserLink& link);
    LRESULT OnShowWebInfo(WPARAM, LPARAM);
    void OnButton(int command);
    void OnTimer(std::uintptr_t id);
    void DeleteTradePage();

    CImageToolBar m_toolBar;
    std::string m_tradePage; // a file with the user's figures, which is not to stay on the disk
};
