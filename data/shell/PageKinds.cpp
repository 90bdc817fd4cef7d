#include "data/shell/PageKinds.h"

#include "data/controls/ColorScheme.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/ViewList.h"
#include "data/store/CalcBusy.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Frame.h"

namespace
{

constexpr PageKind pageKinds[] = {
    { "HomePage", "平台首页", "CHomePageView", 132 },
    { "Grid", "行情图", "CGridView", 130 },
    { "Com", "组合图", "CComView", 449 },
    { "Com2", "定制版面", "CComView2", 448 },
    { "His", "报表分析", "CHisView", 332 },
    { "Jj", "基金分析", "CJJView", 796 },
    { "Txt", "基本资料", "CTxtView", 178 },
    { "F11", "图文资料", "CF11View", 177 },
    { "News", "公告消息", "CNewsView", 179 },
    { "WebInfo", "服务资讯", "CIEBrowserView", 450 },
    { "Topic", "专题数据", "CTopicView", 333 },
    { "Cjzx", "财经资讯", "CCjzxView", 497 },
    { "Cjzx2", "深度资讯", "CCjzx2View", 498 },
    { "TopFunc", "深度分析", "CTopFuncView", 797 },
    { "PyWeb", "PY网页功能", "CPyWebView", 793 },
    { "Py", "单项数据", "CPyView", 495 },
    { "MultiPy", "多项数据", "CMultiPyView", 496, "CChildFrame_OutBar" },
    { "DBTool", "元数据平台", "CDBToolView", 337, "CChildFrame_DBTool" },
    { "DBAdv", "深度分析", "CDBAdvView", 334 },
    { "DBBrowse", "数据库浏览", "CDBBrowseView", 335 },
    { "BKAdv", "板块深度分析", "CBKAdvView", 330 },
    { "BKCwzb", "板块财务纵比", "CBKCwzbView", 331 },
    { "Cwzb", "财务纵比", "CCwzbView", 499 },
    { "JJAdv", "基金深度分析", "CJJAdvView", 336 },
    { "HGAdv", "经济分析", "CHGAdvView", 343 },
};

class CChildFrame : public CMDIChildWnd
{
public:
    bool CanClose() override
    {
        const bool isFirst = GetActiveView() && GetActiveView()->m_hWnd == g_firstPage;
        if (isFirst && g_state.isFrameRunning)
            return false;
        if (g_bCalcBusy) // it may be this page that computes: it closes afterwards
            SetTimer(CloseTimer, CloseRetryMilliseconds);
        return !g_bCalcBusy && CMDIChildWnd::CanClose();
    }

private:
    static constexpr std::uintptr_t CloseTimer = 1;
    static constexpr unsigned CloseRetryMilliseconds = 100;

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TIMER && wParam == CloseTimer && KillTimer(CloseTimer))
            PostMessage(WM_CLOSE);
        return CMDIChildWnd::WindowProc(message, wParam, lParam);
    }
};

class CComDoc : public CDocument
{};

// Menus and keys don't lead here; a module or a link may.
class CEmptyView : public CView
{
public:
    ~CEmptyView() override { g_viewList.RemoveView(this); }

    void OnInitialUpdate() override
    {
        g_viewList.AddView(GetPageKind(this)->title, this);
        GetDocument()->SetTitle(GetPageKind(this)->title);
    }
    void OnActivateView(bool activate, CView*, CView*) override
    {
        g_viewList.ActivateView(activate, this);
        if (!activate)
            return;
        SendToFrame(WM_SELECT_TOOLBAR, 0);
        NotifyViewActivate(GetPageKind(this)->name, GetPageKind(this)->title, {});
    }
    void OnDraw(CDC* dc) override
    {
        dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]);
        DrawCenteredNotice(dc, GetClientRect(), text::Format("本系统没有%s功能，按Esc键返回", GetPageKind(this)->title));
    }
};

const bool registered[] = { RegisterWindowClass<CChildFrame>("CChildFrame"), RegisterWindowClass<CEmptyView>("CEmptyView") };

} // namespace

void RegisterPages(CWinApp& app)
{
    for (const PageKind& kind : pageKinds) {
        const bool exists = IsWindowClass(kind.viewClass);
        app.AddDocTemplate(std::make_unique<CDocTemplate>(
            kind.icon, kind.name, [] { return std::make_shared<CComDoc>(); }, exists ? kind.frameClass : "CChildFrame",
            exists ? kind.viewClass : "CEmptyView"));
    }
}

const PageKind* FindPageKind(std::string_view name)
{
    for (const PageKind& kind : pageKinds) {
        if (text::EqualNoCase(kind.name, name))
            return &kind;
    }
    return nullptr;
}

const PageKind* GetPageKind(const CView* view)
{
    const CDocTemplate* made = view && view->GetDocument() ? view->GetDocument()->GetDocTemplate() : nullptr;
    return made ? FindPageKind(made->GetName()) : nullptr;
}

bool HasPage(std::string_view name)
{
    const PageKind* kind = FindPageKind(name);
    return kind && IsWindowClass(kind->viewClass);
}

std::unique_ptr<CWnd> MakePage(std::string_view name) { return HasPage(name) ? MakeWindowOfClass(FindPageKind(name)->viewClass) : nullptr; }

void GetViewClassIcon(const CView* view, int& icon)
{
    if (const PageKind* kind = GetPageKind(view))
        icon = kind->icon;
}
