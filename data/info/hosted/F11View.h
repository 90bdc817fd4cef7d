#pragma once

// "图文资料": the report module's pages about a company, chosen by tabs or, where one is installed, from an index page.

#include "data/controls/FlatButtons.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/web/WebBrowser2.h"

#include <array>

struct F11TabPlaces
{
    std::vector<CRect> tabs; // empty ones for those that find no room
    CRect back;
};
F11TabPlaces PlaceF11Tabs(int count, int width);

class CF11View : public CHostedView
{
public:
    static constexpr int MostTabs = 40;
    enum Command { FirstTab = 1500, LastTab = 1550, Back = 1551 };

    CF11View();

    int GetCurrentStock() override;
    bool ShowInstrument(int index) override;
    bool RefreshLook() override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override { return OffersKeys(message) || CHostedView::PreTranslateMessage(message); }
    DECLARE_MESSAGE_MAP()

protected:
    void Open() override;
    void Arrange(int width, int height) override;
    void Close() override;

private:
    struct Tab
    {
        std::string name;
        std::string entry; // "script,parameter"
    };
    static std::vector<Tab> ReadTabs();
    void CreateTabs();
    void CreateIndexPage();
    void LoadIndexPage();
    bool ShowEntry(std::string_view entry); // false: it has nothing about this instrument
    LRESULT OnCodeChanged(WPARAM, LPARAM);
    LRESULT OnQuoteCame(WPARAM, LPARAM) { return Refill(), 0; }
    void OnTab(int command) { ShowTab(m_chosenTab = static_cast<size_t>(command - FirstTab)); }
    bool ShowTab(size_t tab);
    void Refill();
    void OnBack() { PostMessage(WM_KEYDOWN, VK_ESCAPE); }

    std::unique_ptr<IF10Wnd, DeletedBy<&DestroyF10Wnd>> m_pages;
    std::unique_ptr<CWebBrowser2> m_indexPage;
    std::vector<Tab> m_tabs;
    CFont m_font;
    std::array<CColorTextButton, MostTabs> m_buttons;
    CColorTextButton m_back;
    ShellCode m_code;
    bool m_isIndex = false;
    std::string m_entry;
    size_t m_chosenTab = 0;
};
