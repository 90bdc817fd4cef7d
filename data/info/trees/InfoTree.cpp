/*
 * Rebuilds a tree of information when WM_INFO_NOTIFY arrives, and routes a chosen value to the
 * place that handles it.
 */
#include "data/info/trees/InfoTree.h"

#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/info/links/LinkSettings.h"
#include "data/pages/PageServices.h"
#include "data/quote/OemOptions.h"
#include "platform/ui/View.h"

BEGIN_MESSAGE_MAP(CInfoTree, CPanelTree)
    ON_MESSAGE(WM_INFO_NOTIFY, OnInfoNotify)
END_MESSAGE_MAP()

LRESULT CInfoTree::OnInfoNotify(WPARAM, LPARAM)
{
    Rebuild();
    return 0;
}

bool CInfoTree::AsksForTradeLogin()
{
    // Adds the notice only when the option demands a trade login and there is none.
    if (!g_oemOptions.HasQsZXOnlyLoginJy || IsTradeSignedIn())
        return false;
    Add("未登录交易,无内容", NoticeIcon);
    return true;
}

void OpenInfoValue(int value)
{
    // 960 is the host notice, and 961 to 969 become news categories 0 to 8 counted from the first.
    // Other values go to the "Cjzx" page, and are dropped if it cannot be activated.
    if (value == HostNoticeValue)
        PostFrameCommand(CommandHostNotice);
    else if (value >= FirstNoticeValue && value <= LastNoticeValue)
        ExecuteFunction(NewsFunction, FunctionFirstNewsCategory + value - FirstNoticeValue);
    else if (CView* page = ActivateViewByName("Cjzx"))
        page->PostMessage(WM_INFOVIEW_FUNC, static_cast<WPARAM>(value));
}
