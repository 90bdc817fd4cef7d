#pragma once

// "平台首页": the user's own start page, or the program's pages with links to all functions, layouts and plug-ins.

#include "data/ids/Messages.h"
#include "data/info/web/BrowserView.h"

#include <functional>
#include <vector>

struct HomePageLayout
{
    std::string name;
    std::string text;
    bool isSystem;
};
inline std::function<std::vector<HomePageLayout>()> g_homePageLayouts; // set by the layouts

// Writes the pages from their patterns; the address to begin with.
std::string MakeHomePage();

class CHomePageView : public CBrowserView
{
public:
    CHomePageView();
    void OnInitialUpdate() override;
    bool RefreshLook() override { return PostMessage(WM_HOMEPAGE_REFRESH); }
    DECLARE_MESSAGE_MAP()

private:
    LRESULT OnRefresh(WPARAM, LPARAM);
};
