#include "data/shell/Openers.h"

#include "data/controls/KeySearchWnd.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitMessages.h"
#include "data/pages/UnitPaint.h"
#include "data/pages/ViewList.h"
#include "data/quote/CustomCommands.h"
#include "data/shell/KeyGuy.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Schemes.h"
#include "data/shell/TerminalApp.h"
#include "data/store/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

namespace
{

// Functions of the charts that stand for an index.
struct FunctionIndex
{
    int market;
    const char* code;
};
constexpr int firstIndexFunction = 101;
constexpr FunctionIndex functionIndexes[] = {
    { 1, "999997" }, { 1, "999999" }, { 1, "999998" }, { 1, "999997" }, { 1, "999999" }, { 1, "999999" }, { 0, "399001" }, { 0, "399001" }, { 0, "399106" },
    { 0, "399003" }, { 0, "399004" }, { 0, "399001" }, { 0, "399001" }, { 1, "000300" }, { 1, "000016" }, { 0, "399005" }, { 0, "399006" }, { 1, "000010" }, { 0, "399300" },
};

const char* PageOf(int kind)
{
    switch (kind) {
    case GridFunction: return "Grid";
    case PageSwitch:
    case PageFunction: return "Com";
    case TextFunction: return "Txt";
    case NewsFunction: return "News";
    case ReportFunction: return "His";
    case CustomLayout:
    case SystemLayout: return "Com2";
    default: return "";
    }
}

void BringToFront(CView* view)
{
    if (auto* page = dynamic_cast<CMDIChildWnd*>(view->GetParent()))
        page->ActivateFrame();
    view->SetFocus();
}

CView* OpenView(std::string_view name)
{
    CDocTemplate* kind = GetApp() ? GetApp()->FindDocTemplate(name) : nullptr;
    return kind && HasPage(name) ? kind->OpenDocument(dynamic_cast<CMDIFrameWnd*>(GetApp()->m_pMainWnd ? GetApp()->m_pMainWnd : CMainFrame::Current())) : nullptr;
}

void ShowInCom(const CodeRecord* code, const BrowseList* list, bool inAnotherPage)
{
    if (!code)
        return;
    ShellCurrentCode = { code->code, code->market };
    g_handOver.stepping = list ? list->codes : IndexList();
    g_handOver.page = list && list->page ? *list->page : GridRowList();
    constexpr size_t mostPages = 3;
    const auto* kind = FindPageKind("Com");
    size_t open = 0;
    for (int i = 0; i < g_viewList.GetCount(); ++i)
        open += g_viewList.GetView(i)->GetClassName() == kind->viewClass;
    CView* view = inAnotherPage && open < mostPages ? OpenView("Com") : ActivateViewByName("Com");
    if (auto* page = dynamic_cast<InstrumentView*>(view))
        page->ShowInstrument(g_stockTable->GetGlobalIndex(code));
}

} // namespace

CView* FindOpenView(std::string_view name)
{
    const PageKind* kind = FindPageKind(name);
    for (int i = g_viewList.GetCount() - 1; kind && i >= 0; --i) {
        CView* view = g_viewList.GetView(i);
        const CDocTemplate* made = view->GetDocument() ? view->GetDocument()->GetDocTemplate() : nullptr;
        if (made && text::EqualNoCase(made->GetName(), kind->name))
            return view;
    }
    return nullptr;
}

void ConnectPageServices()
{
    g_pageServices.executeFunction = RunFunction;
    g_pageServices.activateViewByName = [](std::string_view name) {
        CView* view = FindOpenView(name);
        if (view)
            BringToFront(view);
        return view ? view : OpenView(name);
    };
    g_pageServices.openViewByName = OpenView;
    g_pageServices.closeViewByName = [](std::string_view name) {
        if (CView* view = FindOpenView(name))
            view->GetParent()->PostMessage(WM_CLOSE);
    };
    g_pageServices.openCodeInComView = ShowInCom;
    g_pageServices.openCodeInCurrentComView = [](const CodeRecord* code) { ShowInCom(code, nullptr, false); };
    g_pageServices.switchComView = [](const CodeRecord* code, const BrowseList* list, bool) { ShowInCom(code, list, false); };
    g_pageServices.back = GoBack;
    g_pageServices.notifyViewActivate = [](std::string_view name, std::string_view shortName, std::string_view code) { OnViewActivated(name, shortName, code); };
    g_pageServices.openKeyGuyOnChar = TakeTypedKey;
    CKeySearchWnd::s_openSearch = [](const MSG& typed, CWnd* pane) {
        bool isOpen = false;
        return TakeTypedKey(typed, pane, isOpen, false);
    };
    g_pageServices.runKeyGuyDlg = ChooseByKeys;
}

bool CanRunFunction(int kind, int number)
{
    return kind == CommandKind || kind == CustomCommand ? number != 0 : HasPage(PageOf(kind));
}

void RunFunction(int kind, int number)
{
    if (kind == CommandKind) {
        PostFrameCommand(number);
        return;
    }
    if (kind == CustomCommand) {
        if (const CustomCommandEntry* command = g_customCommands.GetItem(number - FirstCustomFunction); command && g_shell.open)
            g_shell.open(command->target);
        return;
    }
    const char* name = PageOf(kind);
    if (kind == PageFunction && number >= firstIndexFunction && number < firstIndexFunction + static_cast<int>(std::size(functionIndexes))) {
        const FunctionIndex& index = functionIndexes[number - firstIndexFunction];
        if (!g_stockTable->FindCodeRecord(index.code, index.market))
            return;
        ShellCurrentCode = { index.code, index.market };
    }
    CView* open = FindOpenView(name);
    if (!open && (kind == PageFunction || kind == PageSwitch))
        g_handOver.comFunction = number; // the new page begins with it
    CView* view = ActivateViewByName(name);
    if (view && (open || kind != PageFunction))
        view->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(number));
}

void OpenWizardItem(const KeyWizardItem& item, bool leavesLayout)
{
    if (item.index < 0) {
        RunFunction(item.kind, item.number);
        return;
    }
    const CodeRecord* code = item.index < FirstExtendedIndex ? g_stockTable->GetCodeRecord(item.index) : g_stockTable->GetDsRecord(item.index);
    auto* page = dynamic_cast<InstrumentView*>(g_viewList.ActiveView());
    if (leavesLayout || !page || !page->ShowInstrument(item.index))
        ShowInCom(code, nullptr, false);
}

bool RunKeyWizard(CWnd* over, std::string_view typed, bool leavesLayout)
{
    CKeyWizardDlg wizard(over, typed);
    if (wizard.DoModal() != IDOK)
        return false;
    OpenWizardItem(wizard.chosen, leavesLayout);
    return true;
}

void GoBack()
{
    if (CView* before = g_viewList.PreviousView())
        BringToFront(before);
}
