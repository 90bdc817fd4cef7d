#include "data/info/hosted/HostedViews.h"

#include "data/bridge/ModuleServices.h"
#include "data/bridge/OutsideModules.h"
#include "data/bridge/PlugInCommands.h"
#include "data/controls/ColorScheme.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/trees/InfoTree.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/quote/RefreshQueue.h"
#include "data/quote/UserRights.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IndicatorDesk.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/ControlOptions.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/Frame.h"
#include "platform/web/Browser.h"

#include <utility>

namespace
{

const bool registered[] = {
    RegisterWindowClass<CDBAdvView>("CDBAdvView"), RegisterWindowClass<CCjzxView>("CCjzxView"), RegisterWindowClass<CTopFuncView>("CTopFuncView"),
    RegisterWindowClass<CDBBrowseView>("CDBBrowseView"), RegisterWindowClass<CHGAdvView>("CHGAdvView"), RegisterWindowClass<CCjzx2View>("CCjzx2View"),
};

const FrameCommand showsDeepNews(CommandDeepNews, [](CWnd&) {
    if (CView* page = ActivateViewByName("Cjzx2"))
        page->PostMessage(WM_INFOVIEW_SHOW);
});
const MenuEntry deepNewsEntry(CommandDeepNews, "深度资讯", CommandNews);

void KeepInstrumentForNews()
{
    if (const CodeRecord* code = RecordOf(GetActiveViewCodeIndex()))
        CjzxViewCode = { std::string(text::Field(code->code)), code->market };
}

// The command asks for the newest titles; the page may still show a single text.
const FrameCommand showsNews(CommandNews, [](CWnd&) {
    constexpr WPARAM newestTitles = 1;
    if (CView* page = ActivateViewByName("Cjzx"))
        page->PostMessage(WM_INFOVIEW_FUNC, newestTitles);
});

const FrameCommand showsRelatedNews(CommandRelatedNews, [](CWnd&) {
    const CodeRecord* code = RecordOf(GetActiveViewCodeIndex());
    const CView* page = ActivateViewByName("Cjzx");
    if (page && code)
        INFO_ShowFunc(page->m_hWnd, NewsPane, 0, 0, code->market, std::string(text::Field(code->code)).c_str(), 0, nullptr, nullptr, 0, 0);
});

} // namespace

// ---- What all have in common

BEGIN_MESSAGE_MAP(CHostedView, CView)
    ON_WM_CREATE()
    ON_WM_DESTROY()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

int CHostedView::OnCreate(CREATESTRUCT*)
{
    Open();
    return 0;
}

void CHostedView::OnInitialUpdate()
{
    CView::OnInitialUpdate();
    g_viewList.AddView(m_title, this);
}

void CHostedView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    g_viewList.ActivateView(activate, this);
    CView::OnActivateView(activate, activated, deactivated);
    if (Destroying || !activate)
        return;
    SendToFrame(WM_SELECT_TOOLBAR, static_cast<WPARAM>(ToolBarSet));
    NotifyViewActivate(m_kind, AnnouncedTitle, {});
}

void CHostedView::OnDraw(CDC* dc) { dc->FillSolidRect(GetClientRect(), g_scheme[SchemeBackground]); }

bool CHostedView::PreTranslateMessage(MSG* message)
{
    const bool isForWeb = dynamic_cast<CBrowser*>(GetFocus()); // such a page has its own way through its links and fields
    return (!isForWeb && MovesFocus(*this, *message)) || CView::PreTranslateMessage(message);
}

void CHostedView::OnSize(unsigned, int width, int height) { Arrange(width, height); }

void CHostedView::OnDestroy()
{
    Destroying = true;
    Close();
    Default();
}

void CHostedView::AskForQuote(int index) const
{
    const std::int16_t indexes[] = { static_cast<std::int16_t>(index) };
    if (g_moduleServices.refreshQueue && index >= 0)
        g_moduleServices.refreshQueue->AddJob(m_hWnd, WM_QUOTES_REFRESHED, 0, 0, RefreshQuotes, indexes);
}

void CHostedView::OnExport()
{
    const auto* list = FindShown<CListCtrl>(*this); // a module may have a window for each kind of page
    if (list && !CheckTerminalMode())
        ExportList(*this, *list, AnnouncedTitle + std::string(".txt"), [this] { PrepareExport(); });
}

// The arrows move through the titles at once.
void CHostedView::OnSetFocus(CWnd*)
{
    if (auto* list = FindShown<CListCtrl>(*this))
        list->SetFocus();
}

bool CHostedView::OffersKeys(MSG* message) { return OpenKeyGuyOnChar(*message, this, KeyGuyOpen); }

void CHostedView::ActivatePage()
{
    if (auto* page = dynamic_cast<CMDIChildWnd*>(GetParent()))
        page->ActivateFrame();
}

// ---- Indicator desk

BEGIN_MESSAGE_MAP(CDBAdvView, CHostedView)
    ON_MESSAGE(WM_HOSTVIEW_OPEN, OnOpen)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_COMMAND(CommandExport, OnExport)
END_MESSAGE_MAP()

// The name comes out of a link; one that is no plain name, or has no desk, opens the first.
CDBAdvView::Files CDBAdvView::FilesOf(std::string_view argument)
{
    const auto system = [](std::string_view name) { return g_strFiguresPath + "adv\\SysIndex_" + std::string(name) + ".xml"; };
    Argument = files::IsSafeName(argument) && files::Exists(system(argument)) ? argument : "0";
    const std::string user = g_strTemplatePath + "adv_user\\";
    files::CreateFolder(user);
    return { g_strFiguresPath + "adv\\HQIndex.ini", system(Argument), user + "UserIndex_" + Argument + ".ini",
        g_strFiguresPath + "adv\\SysScheme_" + Argument + ".ini", user + "UserScheme_" + Argument + ".ini" };
}

void CDBAdvView::Open()
{
    InitDataEngineOnce();
    IndexDesk.reset(CreateIndicatorDeskInstance ? CreateIndicatorDeskInstance() : nullptr);
    if (!IndexDesk)
        return;
    const Files with = FilesOf(AdvViewArg);
    if (ProcessLoadIndex(IndexDesk.get(), with.quoteIndexes, with.systemIndexes, with.userIndexes))
        Hosted.reset(Creat3X1TWnd(IndexDesk.get(), with.scheme, with.userScheme, 1, 0, m_hWnd, CRect(), HostedStyle, 0));
}

void CDBAdvView::Arrange(int width, int height)
{
    if (Hosted)
        Hosted->MoveTo(CRect(0, 0, width, height), 1);
}

LRESULT CDBAdvView::OnOpen(WPARAM how, LPARAM)
{
    ActivatePage();
    if (how != OpenLinkedPage || !Hosted || AdvViewArg == Argument)
        return 0;
    const std::string before = Argument;
    const Files with = FilesOf(AdvViewArg);
    if (Argument != before)
        Hosted->Load(with.quoteIndexes, with.systemIndexes, with.userIndexes, with.scheme, with.userScheme);
    return 0;
}

LRESULT CDBAdvView::OnRefreshViews(WPARAM, LPARAM)
{
    if (Hosted)
        Hosted->Command(RefreshHosted, {}, {});
    return 0;
}

void CDBAdvView::PrepareExport()
{
    if (Hosted && g_bHqConnected)
        Hosted->Command(DeskFreshQuotes, {}, {});
}

void CDBAdvView::Close()
{
    Hosted.reset();
    IndexDesk.reset();
}

// ---- Databases

void CHGAdvView::Open()
{
    Hosted.reset(CreatQzvEDBWnd ? CreatQzvEDBWnd(m_hWnd, CRect(), HostedStyle, 0) : nullptr);
    const std::string user = g_strTemplatePath + "edb_user\\";
    if (Hosted)
        Hosted->Load(g_strFiguresPath + "edb\\TreeRootInfo.ini", user + "py\\", user + "EDBUserTemplate.xml");
}

void CHGAdvView::Arrange(int width, int height)
{
    if (Hosted)
        Hosted->MoveTo(CRect(0, 0, width, height), 1);
}

// ---- News

BEGIN_MESSAGE_MAP(CCjzxView, CHostedView)
    ON_WM_SETFOCUS()
    ON_MESSAGE(WM_INFOVIEW_FUNC, OnFunction)
    ON_MESSAGE(WM_INFOVIEW_SHOW, OnShow)
END_MESSAGE_MAP()

void CCjzxView::OnInitialUpdate()
{
    KeepInstrumentForNews();
    CHostedView::OnInitialUpdate();
    INFO_ShowFunc(m_hWnd, NewsPane, 0, 1, 0, nullptr, 0, nullptr, nullptr, 0, 0);
}

void CCjzxView::OnActivateView(bool activate, CView* activated, CView* deactivated)
{
    if (activate)
        KeepInstrumentForNews();
    CHostedView::OnActivateView(activate, activated, deactivated);
}

int CCjzxView::GetCurrentStock() { return g_stockTable->GetCodeIndex(CjzxViewCode.code, CjzxViewCode.market); }

void CCjzxView::Arrange(int width, int height) { INFO_ProcessMsg(NewsPane, m_hWnd, WM_SIZE, 0, MAKELPARAM(width, height)); }
void CCjzxView::Close() { INFO_ProcessMsg(NewsPane, m_hWnd, WM_DESTROY, 0, 0); }

LRESULT CCjzxView::OnFunction(WPARAM function, LPARAM)
{
    if (function >= FirstNoticeValue && function <= LastNoticeValue)
        OpenInfoValue(static_cast<int>(function));
    else if (function < FirstTitleValue)
        INFO_ShowFunc(m_hWnd, NewsPane, 0, static_cast<int>(function), 0, nullptr, 0, nullptr, nullptr, 0, 0);
    else if (function - FirstTitleValue < FunctionTreeTitles.size())
        INFO_ShowCjzx2Content(m_hWnd, &FunctionTreeTitles[function - FirstTitleValue]);
    return 0;
}

LRESULT CCjzxView::OnShow(WPARAM function, LPARAM value)
{
    INFO_ShowFunc(m_hWnd, NewsPane, 0, static_cast<int>(function), 0, nullptr, 0, nullptr, nullptr, 0, value);
    return 0;
}

BEGIN_MESSAGE_MAP(CCjzx2View, CHostedView)
    ON_WM_SETFOCUS()
    ON_MESSAGE(WM_INFOVIEW_SHOW, OnShow)
END_MESSAGE_MAP()

void CCjzx2View::Arrange(int width, int height) { INFO_ProcessMsg(TopicPane, m_hWnd, WM_SIZE, 0, MAKELPARAM(width, height)); }
void CCjzx2View::Close() { INFO_ProcessMsg(TopicPane, m_hWnd, WM_DESTROY, 0, 0); }

LRESULT CCjzx2View::OnShow(WPARAM topic, LPARAM)
{
    ActivatePage();
    INFO_ShowTopic(m_hWnd, static_cast<int>(topic), 0);
    return 0;
}

// ---- Plug-ins

bool OpenPlugInPage(int command)
{
    const TeModule* module = g_teModules.FindModuleByKind(command - CommandFirstPlugInPage, TeFunctionPage);
    if (!module || !HasRight(module->info.neededRight))
        return false;
    TopFuncModule = module;
    if (CView* view = ActivateViewByName("TopFunc"))
        view->PostMessage(WM_ASSIST_SHOW);
    return true;
}

BEGIN_MESSAGE_MAP(CTopFuncView, CHostedView)
    ON_MESSAGE(WM_ASSIST_SHOW, OnShowModule)
END_MESSAGE_MAP()

LRESULT CTopFuncView::OnShowModule(WPARAM, LPARAM)
{
    Hosted = TopFuncModule;
    if (!Hosted)
        return 0;
    RefreshForPlugIn(*Hosted);
    if (GetDocument())
        GetDocument()->SetTitle(text::Field(Hosted->info.menuText));
    Hosted->TE_ShowFunc(m_hWnd, 0, 0, 0);
    const CRect room = GetClientRect();
    Arrange(room.Width(), room.Height());
    return 0;
}

void CTopFuncView::Arrange(int width, int height)
{
    if (Hosted)
        Hosted->TE_ArrangeWnd(width, height, 0);
}

int CTopFuncView::GetCurrentStock()
{
    char code[260] = {};
    int market = -1;
    if (!Hosted)
        return -1;
    Hosted->TE_GetCurrentGPInfo(&market, code, 0);
    return g_stockTable->GetCodeIndex(text::Field(code), market);
}

bool CTopFuncView::ShowInstrument(int index)
{
    const CodeRecord* code = Hosted ? g_stockTable->GetCodeRecord(index) : nullptr;
    return code && Hosted->TE_SetCurrentGPCode(static_cast<std::int8_t>(code->market), code->code, 0) != 0;
}

bool CTopFuncView::PreTranslateMessage(MSG* message)
{
    if (OffersKeys(message))
        return true;
    if (Hosted && message->hwnd != m_hWnd)
        Hosted->TE_ProcMsg(message->message, message->wParam, message->lParam, 0);
    return CHostedView::PreTranslateMessage(message);
}
