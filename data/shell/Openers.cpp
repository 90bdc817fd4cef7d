/*
 * Leads functions, instruments and the wizard's choices to the page that shows them, and opens
 * that page where needed. RunFunction sorts by kind and mostly sends the number on to the page's
 * view, while ShowInFront and ShowInCom place an instrument. What a new page must know from the
 * start lies in g_handOver and is set before the page opens. g_viewList keeps the pages' history,
 * which GoBack follows. ConnectPageServices has to run before pages can reach these functions
 * through g_pageServices.
 */
#include "data/shell/Openers.h"

#include "data/bridge/ModuleServices.h"
#include "data/bridge/OutsideModules.h"
#include "data/controls/KeySearchWnd.h"
#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/frame/Links.h"
#include "data/grids/reports/HisView.h"
#include "data/info/texts/TxtView.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/layouts/ComView2.h"
#include "data/pages/com/ComView.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/LinkWindows.h"
#include "data/shell/KeyGuy.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Schemes.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"

#include <ranges>

namespace
{

// Commands and custom links have no page, so CanRunFunction and RunFunction deal with them before
// they ask here.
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
    g_viewList.NoteTurn();
    view->SetFocus();
}

// Does not look for a page that is already open; the activateViewByName service does that first.
// Null without the application, the main frame or a template of this name.
CView* OpenView(std::string_view name)
{
    CDocTemplate* kind = GetApp() ? GetApp()->FindDocTemplate(name) : nullptr;
    return kind && CMainFrame::Current() ? kind->OpenDocument(CMainFrame::Current()) : nullptr;
}

// Charts that were behind another page step through the list that it shows, where that holds the instrument.
CView* BringCharts(const CodeRecord* code, bool inAnotherPage = false)
{
    constexpr int mostPages = 3;
    // The view in front and its list are read before the switch, because afterwards the chart page
    // is the one in front.
    const CView* const before = g_viewList.ActiveView();
    InstrumentView* const front = GetActiveInstrumentView();
    const GridRowList shown = front && code ? front->GetSteppingRows() : GridRowList();
    // With two chart pages open a third is made. With three, the request goes to one that is open
    // already.
    CView* view = inAnotherPage && g_viewList.GetOpenCount<CComView>() < mostPages ? OpenView("Com") : ActivateViewByName("Com");
    // Charts that were in front already keep their state; only those that came from behind, or are
    // new, begin anew.
    if (auto* charts = dynamic_cast<CComView*>(view); charts && charts != before)
        charts->BeginAnew(code ? g_stockTable->GetGlobalIndex(code) : -1, shown);
    return view;
}

void ShowInCom(const CodeRecord* code, const BrowseList* list, bool inAnotherPage = false)
{
    if (!code)
        return;
    g_viewList.NoteTurn();
    // The code and the list are set before BringCharts, which may create the page. Without a list
    // both parts of g_handOver are emptied, so that no earlier list is stepped through.
    ShellCurrentCode = { code->code, code->market };
    g_handOver.stepping = list ? list->codes : IndexList();
    g_handOver.page = list && list->page ? *list->page : GridRowList();
    if (auto* page = dynamic_cast<InstrumentView*>(BringCharts(code, inAnotherPage)))
        page->ShowInstrument(g_stockTable->GetGlobalIndex(code));
}

// In the page in front, or where it declines, in that of the single instrument.
int ShowInFront(const CodeRecord& code, bool leavesLayout)
{
    g_viewList.NoteTurn();
    // Many charts stay: it takes the place of the chosen one.
    auto* charts = dynamic_cast<CComView*>(g_viewList.ActiveView());
    if (charts && charts->SetCodeInMultiPage(text::Field(code.code), code.market, -1))
        return 1;
    // With leavesLayout the page in front is passed over, even if it could show the instrument
    // itself.
    auto* page = leavesLayout ? nullptr : dynamic_cast<InstrumentView*>(g_viewList.ActiveView());
    if (!page || !page->ShowInstrument(g_stockTable->GetGlobalIndex(&code)))
        ShowInCom(&code, nullptr);
    return 1;
}

} // namespace

CView* FindOpenView(std::string_view name)
{
    const PageKind* kind = FindPageKind(name);
    // Goes backwards, so that of several open pages of this kind the one latest in the history is
    // found. An unknown name finds nothing.
    for (CView* view : g_viewList.GetHistory() | std::views::reverse) {
        if (kind && GetPageKind(view) == kind)
            return view;
    }
    return nullptr;
}

ChartUnit* FindKlineInFront()
{
    auto* page = dynamic_cast<CUnitView*>(IsActiveViewValid() ? g_viewList.ActiveView() : nullptr);
    for (int slot = 0; page && slot < page->Units.count; ++slot) {
        // A slot counts only if its unit exists and takes up room on the page. The search ends at
        // the first such slot, even if its unit is no ChartUnit and the result is null.
        if (page->UnitTypes[slot] == FXT_UNIT && page->GetUnit(slot) && !page->GetUnit(slot)->Rect.IsRectEmpty())
            return dynamic_cast<ChartUnit*>(page->GetUnit(slot));
    }
    return nullptr;
}

void ConnectPageServices()
{
    g_shell.showInGrid = [](int block, int category) {
        // The flag is down while the grid comes to the front and takes its category. It must be
        // raised on every way out, so an early return has no place in between.
        g_handOver.refreshesGridInFront = false;
        CView* view = ActivateViewByName("Grid");
        // The negative block number travels in the unsigned WPARAM, so the receiver has to cast it
        // back.
        if (view && category == CategoryBlocks && block < 0) // the favourites or the condition stocks
            view->SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(block), -1);
        else if (auto* grid = dynamic_cast<InstrumentView*>(view))
            grid->ShowCategory(category, block);
        g_handOver.refreshesGridInFront = true;
    };
    g_pageServices.executeFunction = RunFunction;
    g_pageServices.activateViewByName = [](std::string_view name) -> CView* {
        const PageKind* kind = FindPageKind(name);
        // The login comes before the search, so an open page for customers is not brought forward
        // without it either. Callers must be ready for null.
        if (kind && kind->audience == Customers && !RequireEmbeddedTradeLogin(g_hMainWnd))
            return nullptr;
        CView* view = FindOpenView(name);
        if (view)
            BringToFront(view);
        return view ? view : OpenView(name);
    };
    g_pageServices.closeViewByName = [](std::string_view name) {
        // Posted, not sent, so that the page closes after the current call has returned, which may
        // come from that very page.
        if (CView* view = FindOpenView(name))
            view->GetParent()->PostMessage(WM_CLOSE);
    };
    g_pageServices.openCodeInComView = ShowInCom;
    g_pageServices.openCodeInCurrentComView = [](const CodeRecord* code) {
        g_viewList.NoteTurn();
        auto* layout = dynamic_cast<CComView2*>(g_viewList.ActiveView());
        // A layout that accepts the code stays in front; otherwise the chart page takes it.
        if (!layout || !layout->ChangeCode(g_stockTable->GetGlobalIndex(code), false))
            ShowInCom(code, nullptr);
    };
    g_pageServices.switchComView = [](const CodeRecord* code, const BrowseList* list, bool byEnter) {
        ShowInCom(code, list);
        constexpr int firstRoundWithGrid = 2; // else the chart as it was
        // The page is looked up after ShowInCom, which may just have created it.
        if (CView* page = byEnter && g_settings.enterKey >= firstRoundWithGrid ? FindOpenView("Com") : nullptr)
            page->SendMessage(WM_PAGE_FUNCTION, FunctionIntraday);
    };
    g_pageServices.back = GoBack;
    g_pageServices.notifyViewActivate = [](std::string_view name, std::string_view shortName, std::string_view code) {
        OnViewActivated(name, shortName, code);
    };
    g_pageServices.openKeyGuyOnChar = TakeTypedKey;
    CKeySearchWnd::s_openSearch = [](const MSG& typed, CWnd* pane) {
        bool isOpen = false;
        // TakeTypedKey wants a variable for isOpen, but the search pane has no use for its value.
        return !GetEditionNumber("Version", "KeySearchDisabled") && TakeTypedKey(typed, pane, isOpen, false);
    };
    g_pageServices.runKeyGuyDlg = ChooseByKeys;
}

// Tells whether RunFunction would have somewhere to go. A chart function must be known to CComView
// and also have its page; a custom command needs no page.
bool CanRunFunction(int kind, int number)
{
    if (kind == CommandKind)
        return CMainFrame::Current() && CMainFrame::Current()->HasTarget(number, true);
    if (kind == PageFunction && !CComView::HasFunction(number))
        return false;
    return kind == CustomCommand || HasPage(PageOf(kind));
}

// The day's chart where the bars were, and the other way round. From another page the day comes first.
static void RunPageSwitch(int number)
{
    auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    if (!page) {
        // For FunctionSwitchChart the intraday chart opened here is already the result, so page
        // becomes null and no switch follows that would turn it round again. Other numbers open
        // the bars first and then send their own message.
        RunFunction(PageFunction, number == FunctionSwitchChart ? FunctionIntraday : FunctionKline);
        page = number == FunctionSwitchChart ? nullptr : dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    }
    if (page)
        page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(number));
}

// In the page with the chart, for the instrument in front; a grid gives its list along.
static void RunPageFunction(int number)
{
    if (!CComView::HasFunction(number))
        return;
    InstrumentView* front = GetActiveInstrumentView();
    // The page in front has the first choice; the chart page is needed only if it declines.
    if (front && front->RunPageFunction(number))
        return;

    // Must be read before the page is opened below, or a new page would look like an old one.
    const bool wasOpen = FindOpenView("Com") != nullptr;
    if (!wasOpen)
        g_handOver.comFunction = number; // the new page begins with it
    const bool isIndex = number >= FunctionFirstMarketIndex && number <= FunctionLastMarketIndex;
    const CodeRecord* code = isIndex ? nullptr : RecordOf(GetActiveViewCodeIndex());
    if (isIndex)
        BringCharts(nullptr); // no list leads on from it
    else if (!code)
        ActivateViewByName("Com");
    else if (!front || !front->OpenCurrentInChart())
        ShowInCom(code, nullptr);

    // A page that was open gets each function by message. A new one takes it from
    // g_handOver.comFunction, and only periods and indicators are sent to it as well.
    const bool isSentAlone =
        (number >= FunctionFirstPeriod && number <= FunctionLastPeriod) || number >= FunctionFirstIndicator; // periods and indicators
    if (CView* page = FindOpenView("Com"); page && (wasOpen || isSentAlone))
        page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(number));
}

// The text page shows the instrument in front, or else the last one before it, and steps through its page's list, or else through the
// grid's.
void RunF10Function(int number)
{
    if (const CodeRecord* code = RecordOf(GetLastViewCodeIndex()))
        TxtViewCode = { std::string(text::Field(code->code)), code->market };
    else if (TxtViewCode.code.empty())
        TxtViewCode = ShellCurrentCode;
    // Capital changes are source -1. For other numbers a -1 left from before becomes 0, while a
    // source of 2 stays 2.
    TxtViewSource = number == FunctionCapitalChanges ? -1 : std::max(TxtViewSource, 0);

    // The page's place and rows are taken now, since the text page is in front once it is
    // activated.
    InstrumentView* front = GetActiveInstrumentView();
    const int steppedTo = front ? front->GetSteppedTo() : -1;
    GridRowList rows = front ? front->GetSteppingRows() : GridRowList();
    if (auto* grid = dynamic_cast<InstrumentView*>(FindOpenView("Grid")); grid && rows.rows.empty())
        rows = grid->GetSteppingRows();
    if (auto* page = dynamic_cast<CTxtView*>(ActivateViewByName("Txt")))
        page->SetBrowseList({ .codes = rows.rows, .page = &rows }, steppedTo);
}

void RunFunction(int kind, int number)
{
    if (kind != CommandKind && kind != CustomCommand)
        g_viewList.NoteTurn();
    switch (kind) {
    case CommandKind: PostFrameCommand(number); return;
    case PageSwitch: RunPageSwitch(number); return;
    case PageFunction: RunPageFunction(number); return;
    case TextFunction: RunF10Function(number); return;
    case ReportFunction: OpenReport(number); return;
    case CustomLayout:
    case SystemLayout:
        if (CView* page = ActivateViewByName(PageOf(kind)))
            page->SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(number));
        return;
    case CustomCommand:
        // The numbers begin at FunctionFirstCustom, which is entry 0 of the table.
        if (const CustomCommandEntry* command = g_customCommands.GetItem(number - FunctionFirstCustom))
            OpenLink(command->target);
        return;
    default:
        if (kind == GridFunction && number >= FunctionFirstRankings && number <= FunctionLastRankings) {
            // Rankings run parallel to the categories: FunctionFirstRankings + 3 posts
            // CommandFirstCategoryRanking + 3. Only the last one stands apart and means the small
            // board.
            const int category = number == FunctionLastRankings ? int { CategorySmallBoard } : number - FunctionFirstRankings;
            return PostFrameCommand(CommandFirstCategoryRanking + category);
        }
        // Number 0 just opens the page, without a message.
        if (CView* page = ActivateViewByName(PageOf(kind)); page && number)
            page->SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(number));
    }
}

// Returns 1 if an instrument or an indicator was found and 0 if not. A choice of 0 searches
// without a given market, 1 to 19 mean the market one below, and from 20 on 20 is taken off: 2 is
// market 1, and 33 is market 13.
int ShowInstrumentInActiveView(int choice, std::string_view code, bool leavesLayout)
{
    constexpr int firstExtended = 20;
    const CodeRecord* record = nullptr;
    if (choice == 0)
        record = g_stockTable->FindCodeRecordAnyMarket(code);
    else
        record = g_stockTable->FindCodeRecord(code, choice >= firstExtended ? choice - firstExtended : choice - 1);
    if (record)
        return ShowInFront(*record, leavesLayout);
    // Links name indicators in the same way.
    const int indicator = choice == 1 ? FindIndicator(code) : -1;
    if (indicator < 0)
        return 0;
    RunFunction(PageFunction, FunctionFirstIndicator + indicator);
    return 1;
}

void OpenWizardItem(const KeyWizardItem& item, bool leavesLayout)
{
    constexpr int leaveFullSize = 3;
    // An index of 0 or more marks an instrument, whatever the kind says. Plain commands alone
    // leave the side bars as they are.
    if (item.index >= 0 || item.kind != CommandKind)
        SendToFrame(WM_HIDE_SIDE_BARS, leaveFullSize); // the assist bar would cover what was found
    if (item.index < 0)
        RunFunction(item.kind, item.number);
    else if (const CodeRecord* code = RecordOf(item.index))
        ShowInFront(*code, leavesLayout);
}

bool RunKeyWizard(CWnd* over, std::string_view typed, bool leavesLayout, bool takesInputMethod)
{
    if (CWnd* frame = CMainFrame::Current(); frame && frame->IsIconic())
        frame->ShowWindow(SW_RESTORE); // typed into a list that came up without it: what is typed is for the page in front
    CView* const page = g_viewList.ActiveView();
    // Asked before the dialog opens, because it takes the focus away.
    const bool isBesidePage = page && !page->IsChild(CWnd::GetFocus());
    if (page && over == CMainFrame::Current())
        over = page; // its corner, not that of the status bar
    if (InstrumentView* shown = GetActiveInstrumentView())
        shown->LeaveRows();
    CKeyWizardDlg wizard(over, typed);
    wizard.takesInputMethod = takesInputMethod;
    if (wizard.DoModal() != IDOK)
        return false;
    OpenWizardItem(wizard.chosen, leavesLayout);
    // The active view is asked for again, as the choice may have brought another page to the front
    // than the one kept in page.
    if (isBesidePage && wizard.chosen.index >= 0 && IsActiveViewValid())
        g_viewList.ActiveView()->SetFocus(); // the next keys are for the instrument that was opened, not for a list beside it
    return true;
}

void GoBack()
{
    auto* page = GetActiveInstrumentView();
    // The page may use Esc for a step of its own; the shell goes back a page only if it declines.
    if (page && page->OnEscape())
        g_viewList.NoteTurn();
    else
        ShellEscapeView();
}

// Esc leads back to the page before, and no further than to the first one. Who has stepped through a list from its charts or
// texts goes on there.
void ShellEscapeView()
{
    if (!IsActiveViewValid() || g_viewList.ActiveView()->m_hWnd == g_firstPage)
        return;
    // The list has to be taken from the page that is being left, so this comes before StepBack and
    // BringToFront. A steppedTo of -1 means that nothing was stepped through, and the list stays
    // empty.
    InstrumentView* left = GetActiveInstrumentView();
    const int steppedTo = left ? left->GetSteppedTo() : -1;
    const GridRowList list = steppedTo >= 0 ? left->GetSteppingRows() : GridRowList();
    CView* before = g_viewList.StepBack();
    if (!before)
        return;
    BringToFront(before);
    // By now the earlier page is in front, and it gets the place and the list of the one just
    // left.
    if (InstrumentView* page = GetActiveInstrumentView())
        page->GoOnFrom(steppedTo, list);
}

// Choice 1 is the one that also looks for indicators. An instrument of market 0 with the same code
// would be found first.
static const LinkCommand showsIndicator("zb_", [](std::string_view name) { ShowInstrumentInActiveView(1, name); });
