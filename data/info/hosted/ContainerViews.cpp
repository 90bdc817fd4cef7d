/*
 * Opens scripts of the report engine in a container window that fills the page. A menu command or
 * link leaves the script's name in PyPageName and sends WM_HOSTVIEW_OPEN; the page then loads that
 * script from its own folder. CPyView makes its container at the first such message, the pages for
 * several scripts when they open, and the portfolio page loads its fixed script at once. The
 * engine has to be initialized before the container is made for a linked page.
 */
#include "data/info/hosted/ContainerViews.h"

#include "data/bridge/OutsideModules.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkTargets.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

constexpr char PageEntry[] = "InitContainer";
constexpr char SingleItemFolder[] = "py", MultiItemFolder[] = "multipy";
constexpr char FirstSingleItem[] = "returns", MetadataScript[] = "metadata"; // what the menu opens

// The array exists for its initialization, which registers the window classes at program start.
const bool registered[] = {
    RegisterWindowClass<CPyView>("CPyView"),
    RegisterWindowClass<CMultiPyView>("CMultiPyView"),
    RegisterWindowClass<CDBToolView>("CDBToolView"),
    RegisterWindowClass<CPyWebView>("CPyWebView"),
};

// "py" and "returns" give "py\returns.qzv" below the folder of figures.
std::string ScriptPath(const char* folder, const std::string& name) { return g_strFiguresPath + folder + "\\" + name + ".qzv"; }

void OpenMultiItemData(CWnd&)
{
    constexpr int firstGroup = 0, firstEntry = 0, opensIt = 1;
    const CView* page = ActivateViewByName("MultiPy");
    // The page's frame carries the bar with the scripts. If the page did not open or has another
    // frame, nothing is chosen.
    if (auto* frame = page ? dynamic_cast<HostedBarFrame*>(page->GetParentFrame()) : nullptr)
        frame->CallOutLookBar(firstGroup, firstEntry, opensIt);
}

void OpenMetadataPlatform(CWnd&)
{
    CView* page = ActivateViewByName("DBTool");
    if (!page)
        return;
    // The name must be set before the message is posted, because the page reads it when the
    // message is handled. The page inherits OnOpen from CMultiPyView, so the script comes from
    // "multipy", the folder that the menu's check looks in.
    PyPageName = MetadataScript;
    page->PostMessage(WM_HOSTVIEW_OPEN, OpenLinkedPage);
}

// The menu offers a page only if the installation has its script.
const FrameCommand commands[] = {
    { CommandSingleItemData, [](CWnd&) { RunLinkCommand(std::string("py_") + FirstSingleItem); }, {},
        [] { return files::Exists(ScriptPath(SingleItemFolder, FirstSingleItem)); } },
    { CommandMultiItemData, OpenMultiItemData, {}, [] { return files::Exists(OutLookBarDefinition()); } },
    { CommandMetadataPlatform, OpenMetadataPlatform, {}, [] { return files::Exists(ScriptPath(MultiItemFolder, MetadataScript)); } },
};

const MenuEntry entries[] = {
    { CommandSingleItemData, "单项数据", CommandFundPlatform },
    { CommandMultiItemData, "多项数据", CommandSingleItemData },
    { CommandMetadataPlatform, "元数据平台", CommandManageDelisted },
};

} // namespace

// ---- The container

BEGIN_MESSAGE_MAP(CContainerView, CHostedView)
    ON_COMMAND(CommandExport, OnExport)
END_MESSAGE_MAP()

void CContainerView::CreateContainer()
{
    const CRect room = GetClientRect();
    // The outside module's function may be missing; Hosted is then empty, and Arrange and
    // LoadLinkedScript do nothing.
    Hosted.reset(CreateF10Wnd ? CreateF10Wnd(m_hWnd, room, HostedStyle, 0) : nullptr);
    Arrange(room.Width(), room.Height());
}

void CContainerView::LoadLinkedScript(const char* folder)
{
    // "returns@5" loads the script "returns" with the parameter "5". A mark at the very start
    // splits nothing: the whole text is then taken as the name.
    const size_t mark = text::Find(PyPageName, '@');
    const bool hasParameter = mark != std::string::npos && mark > 0;
    const std::string name = hasParameter ? PyPageName.substr(0, mark) : PyPageName;
    // The name becomes part of a path, so it is checked before use. A refused name leaves the
    // script shown before in place.
    if (!Hosted || !files::IsSafeName(name))
        return;
    ScriptName = name;
    ScriptParam = hasParameter ? PyPageName.substr(mark + 1) : std::string();
    Hosted->Load(ScriptPath(folder, ScriptName), ScriptParam, PageEntry, Origin::Own);
}

void CContainerView::Arrange(int width, int height)
{
    if (Hosted)
        Hosted->MoveTo(0, 0, width, height, 0);
}

// ---- One script

BEGIN_MESSAGE_MAP(CPyView, CContainerView)
    ON_MESSAGE(WM_HOSTVIEW_OPEN, OnOpen)
END_MESSAGE_MAP()

// Only pages that a link opens need the report engine's data.
LRESULT CPyView::OnOpen(WPARAM how, LPARAM)
{
    // The page comes to the front whatever the message asks for; a value that is neither of the
    // two kinds loads nothing.
    ActivatePage();
    if (how == OpenLinkedPage)
        InitDataEngineOnce();
    else if (how == OpenLocalPage)
        InitJBPluginModules();
    else
        return 0;
    // Later opens use the same container and only load another script.
    if (!Hosted)
        CreateContainer();
    LoadLinkedScript(SingleItemFolder);
    return 0;
}

bool CPyView::PreTranslateMessage(MSG* message)
{
    // Characters go to OffersKeys unless an edit field has the focus. If it takes one, the base
    // class does not see the message.
    return (message->message == WM_CHAR && !IsEditFocused() && OffersKeys(message)) || CContainerView::PreTranslateMessage(message);
}

// ---- Several

BEGIN_MESSAGE_MAP(CMultiPyView, CContainerView)
    ON_MESSAGE(WM_HOSTVIEW_OPEN, OnOpen)
END_MESSAGE_MAP()

void CMultiPyView::Open()
{
    // Only the empty container is made here; a script comes with WM_HOSTVIEW_OPEN.
    InitDataEngineOnce();
    CreateContainer();
}

LRESULT CMultiPyView::OnOpen(WPARAM how, LPARAM)
{
    ActivatePage();
    if (how == OpenLinkedPage)
        LoadLinkedScript(MultiItemFolder);
    return 0;
}

// ---- The portfolio page

void CPyWebView::Open()
{
    // This page does not use PyPageName: its script is fixed, and the survey file's path goes
    // along as the parameter.
    InitDataEngineOnce();
    CreateContainer();
    if (Hosted)
        Hosted->Load(g_strHomePath + "pyweb\\km_portfolio.qzv", g_strHomePath + "pyweb\\km_portfolio_survey.xml", PageEntry, Origin::Own);
    else
        TellOfMissingModule("组件创建失败!请检查文件的完整性!");
}
