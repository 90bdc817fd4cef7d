/*
 * One constant table ties the name of a page to its title, icon, view class and frame class, and
 * the functions below only read it. RegisterPages turns each row into a document template that
 * carries the row's name. GetPageKind goes the other way, from a view over its document and
 * template back to the row. Lookups compare names without regard to case.
 */
#include "data/shell/PageKinds.h"

#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/Frame.h"

namespace
{

// A row that stops after the icon is open to Everybody and gets the plain CChildFrame.
// FindPageKind returns the first match, so two names must differ in more than case.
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
    { "Topic", "专题数据", "CTopicView", 333, Customers },
    { "Cjzx", "财经资讯", "CCjzxView", 497, Customers },
    { "Cjzx2", "深度资讯", "CCjzx2View", 498, Customers },
    { "TopFunc", "深度分析", "CTopFuncView", 797 },
    { "PyWeb", "PY网页功能", "CPyWebView", 793 },
    { "Py", "单项数据", "CPyView", 495, Customers },
    { "MultiPy", "多项数据", "CMultiPyView", 496, Customers, "CChildFrame_OutBar" },
    { "DBTool", "元数据平台", "CDBToolView", 337, Customers, "CChildFrame_DBTool" },
    { "DBAdv", "深度分析", "CDBAdvView", 334, Customers },
    { "DBBrowse", "数据库浏览", "CDBBrowseView", 335, Customers },
    { "BKAdv", "板块深度分析", "CBKAdvView", 330, Customers },
    { "BKCwzb", "板块财务纵比", "CBKCwzbView", 331, Customers },
    { "Cwzb", "财务纵比", "CCwzbView", 499, Customers },
    { "JJAdv", "基金深度分析", "CJJAdvView", 336, Customers },
    { "HGAdv", "经济分析", "CHGAdvView", 343, Customers },
};

class CComDoc : public CDocument
{};

} // namespace

void RegisterPages(CWinApp& app)
{
    for (const PageKind& kind : pageKinds) {
        const auto makeDocument = [] { return std::make_shared<CComDoc>(); };
        app.AddDocTemplate(std::make_unique<CDocTemplate>(kind.icon, kind.name, makeDocument, kind.frameClass, kind.viewClass));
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
    // A missing view, document or template ends in null, so callers must test the result even for
    // a view that exists.
    const CDocTemplate* made = view && view->GetDocument() ? view->GetDocument()->GetDocTemplate() : nullptr;
    return made ? FindPageKind(made->GetName()) : nullptr;
}

bool HasPage(std::string_view name) { return FindPageKind(name) != nullptr; }

// The caller owns the object.
std::unique_ptr<CWnd> MakePage(std::string_view name) { return HasPage(name) ? MakeWindowOfClass(FindPageKind(name)->viewClass) : nullptr; }
