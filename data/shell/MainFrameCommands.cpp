#include "data/shell/MainFrame.h"

#include "data/bridge/OutsideModules.h"
#include "data/bridge/PlugInCommands.h"
#include "data/controls/GdiKit.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/hosted/HostedViews.h"
#include "data/pages/ChartStates.h"
#include "data/pages/com/ComView.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/shell/assist/AssistBar.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/PageKinds.h"
#include "data/shell/Schemes.h"
#include "data/shell/SideBars.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/grids/GridView.h"

BEGIN_MESSAGE_MAP(CMainFrame, CHostFrame)
    ON_WM_GETMINMAXINFO()
    ON_MESSAGE(WM_CLOSE_MODELESS, OnCloseModeless)
    ON_MESSAGE(WM_SELECT_TOOLBAR, OnSelectToolBar)
    ON_MESSAGE(WM_LAYOUT_TABS, OnLayoutsChanged)
    ON_COMMAND(CommandBack, OnBack)
    ON_COMMAND(CommandWizard, OnWizard)
    ON_COMMAND(CommandChooseInstrument, OnChooseInstrument)
    ON_COMMAND(CommandBigFont, OnBigFont)
    ON_UPDATE_COMMAND_UI(CommandBigFont, OnUpdateBigFont)
    ON_COMMAND(CommandLockCursor, OnLockCursor)
    ON_UPDATE_COMMAND_UI(CommandLockCursor, OnUpdateLockCursor)
    ON_COMMAND_RANGE(CommandDarkScheme, CommandLightScheme, OnScheme)
    ON_UPDATE_COMMAND_UI_RANGE(CommandDarkScheme, CommandLightScheme, OnUpdateScheme)
    ON_COMMAND_RANGE(CommandFirstHelpLink, CommandLastHelpLink, OnHelpLink)
    ON_COMMAND_RANGE(CommandFirstPlugInFunction, CommandLastPlugInPage, OnPlugIn)
    ON_COMMAND(CommandHide, OnHide)
    ON_COMMAND(CommandSignInAnew, OnSignInAnew)
    ON_COMMAND(CommandExit, OnExit)
END_MESSAGE_MAP()

namespace
{

// Some commands belong to pages: their keys only work while a page handles them.
constexpr ACCEL shortcuts[] = {
    { 0, VK_F5, CommandSwitchChart },
    { 0, VK_F11, CommandIllustratedData },
    { 0, VK_F12, CommandTrade },
    { 0, VK_ESCAPE, CommandBack },
    { ACCEL::FCONTROL, 'M', CommandMultiInstruments },
    { ACCEL::FCONTROL, 'X', CommandMultiPeriods },
    { ACCEL::FCONTROL, 'L', CommandToggleSidePanel },
    { ACCEL::FCONTROL, 'R', CommandOwnerBlocks },
    { ACCEL::FCONTROL, 'Q', CommandTextMark },
    { ACCEL::FCONTROL, 'B', CommandAdjustBackward },
    { ACCEL::FCONTROL, 'N', CommandAdjustFromDate },
    { ACCEL::FCONTROL, 'O', CommandChooseOverlay },
    { ACCEL::FCONTROL, 'G', CommandRemoveOverlays },
    { ACCEL::FCONTROL, 'E', CommandTradeSystems },
    { ACCEL::FCONTROL, 'K', CommandColorKlines },
    { ACCEL::FCONTROL, 'H', CommandClearSignals },
    { ACCEL::FCONTROL, 'I', CommandReplacePaneIndicator },
    { ACCEL::FCONTROL, 'W', CommandRangeStatistics },
    { ACCEL::FALT, 'Z', CommandAddToFavorites },
    { ACCEL::FALT, 'D', CommandRemoveFromBlocks },
    { ACCEL::FALT, 'R', CommandIndicatorUsage },
    { ACCEL::FALT, 'T', CommandIndicatorParameters },
    { ACCEL::FALT, 'S', CommandEditFormula },
    { ACCEL::FALT, 'Q', CommandHide },
};

struct FunctionKey
{
    int key;
    int kind;
    int number;
};
constexpr FunctionKey functionKeys[] = {
    { VK_F1, PageFunction, FunctionTrades },
    { VK_F2, PageFunction, FunctionPrices },
    { VK_F3, PageFunction, FunctionShanghaiIndex },
    { VK_F4, PageFunction, FunctionShenzhenIndex },
    { VK_F6, GridFunction, FunctionFirstCategory + CategoryFavorites },
    { VK_F10, TextFunction, FunctionBasicData }, // before the menu bar takes it
};

// The main menu always lists them, and nobody but the page in front can carry them out.
constexpr int pagesOwn[] = { CommandExport, CommandPrint, CommandPrintPreview };

bool TakesCommand(CWnd& page, int command)
{
    auto* grid = dynamic_cast<CGridView*>(&page);
    return page.FindEntry(MessageEntry::Command, 0, command) || (grid && grid->GetUnit().FindEntry(MessageEntry::Command, 0, command));
}

// Whether the command leads to the page that is in front already.
bool IsPageInFront(int command)
{
    CView* page = g_viewList.ActiveView();
    const auto* charts = dynamic_cast<CComView*>(page);
    const auto* grid = dynamic_cast<CGridView*>(page);
    const PageKind* kind = GetPageKind(page);
    switch (command) {
    case CommandQuotesPage: return grid && grid->GetCategory().category != CategoryFavorites; // which has a button of its own
    case CommandKlinePage: return charts && charts->GetChart(FXT_UNIT);
    case CommandIntradayPage: return charts && !charts->GetChart(FXT_UNIT) && charts->GetChart(ZST_UNIT);
    case CommandBasicData: return kind && std::string_view(kind->name) == "Txt";
    default: return false;
    }
}

} // namespace

// ---- What leads somewhere

std::vector<ACCEL> CMainFrame::AllShortcuts()
{
    std::vector<ACCEL> all(std::begin(shortcuts), std::end(shortcuts));
    for (const FrameShortcut* shortcut : FrameShortcut::All())
        all.push_back(shortcut->key);
    return all;
}

void CMainFrame::SetUpCommands()
{
    SetShortcuts(AllShortcuts());
    for (const char* name : { "Grid", "Com", "Com2" }) {
        if (auto sample = MakePage(name))
            m_pageSamples.push_back(std::move(sample));
    }
}

// Some commands of the frame depend on what the installation has.
bool CMainFrame::HasOwnTarget(int command) const
{
    switch (command) {
    case CommandConnectExtended: return g_state.hasExtendedMarkets;
    default: return FrameCommand::Offers(command) || HasModuleTarget(command) || FindEntry(MessageEntry::Command, 0, command) != nullptr;
    }
}

bool CMainFrame::HasTarget(int command, bool fromAnywhere)
{
    if (const CommandFunction* function = FindCommandFunction(command))
        return CanRunFunction(function->kind, function->number);
    if (const char* page = FindPageToOpen(command))
        return HasPage(page);
    if (command == CommandReplay && !g_pageServices.runReplay)
        return false;
    if (HasOwnTarget(command))
        return true;
    const auto takes = [command](const auto& page) { return TakesCommand(*page, command); };
    if (fromAnywhere && !FindPageOfCommand(command))
        return std::all_of(m_pageSamples.begin(), m_pageSamples.end(), takes);
    return std::any_of(m_pageSamples.begin(), m_pageSamples.end(), takes);
}

bool CMainFrame::IsTakenInFront(int command)
{
    CView* page = g_viewList.ActiveView();
    return page && TakesCommand(*page, command);
}

// ---- How commands travel: the page in front, the frame, a function of some page, the page that takes the command

bool CMainFrame::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    if (!ui && code == 0 && !HasOwnTarget(id))
        g_viewList.NoteTurn();              // it is for a page
    if (ui && id == CommandConditionStocks) // on a chart the same key opens the notes
        ui->SetText(IsChartInFront() ? "条件股" : "条件股\t17");
    if (CHostFrame::OnCmdMsg(id, code, ui) || (code == 0 && FrameCommand::Route(*this, id, ui)))
        return true;
    if (ui && std::ranges::count(pagesOwn, id))
        ui->Enable(IsTakenInFront(id));
    const CommandFunction* function = FindCommandFunction(id);
    const char* toOpen = FindPageToOpen(id);
    const char* taker = FindPageOfCommand(id);
    if (code != 0 || !(function || toOpen || taker) || !HasTarget(id))
        return false;
    if (ui) {
        ui->Enable(true);
        ui->SetCheck(IsPageInFront(id));
    } else if (function)
        RunFunction(function->kind, function->number);
    else if (toOpen)
        ActivateViewByName(toOpen);
    else
        RunInPage(taker, id);
    return true;
}

void CMainFrame::RunInPage(std::string_view name, int command)
{
    if (name == "Com") {
        RunFunction(PageFunction, FunctionKline); // with the list of the grid in front
    } else {
        g_handOver.refreshesGridInFront = false; // the command brings another list
        ActivateViewByName(name);
        g_handOver.refreshesGridInFront = true;
    }
    if (CView* page = FindOpenView(name))
        page->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
}

// Alt+S and Alt+T open menus as well. Where a chart has a use for them, it comes first.
bool CMainFrame::IsKeyOfPage(int key)
{
    return std::ranges::any_of(AllShortcuts(), [this, key](const ACCEL& shortcut) {
        CCmdUI state;
        state.m_nID = shortcut.cmd;
        return shortcut.fVirt == ACCEL::FALT && shortcut.key == key && OnCmdMsg(shortcut.cmd, 0, &state) && state.m_enabled;
    });
}

bool CMainFrame::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_MOUSEMOVE)
        m_toolBar.FollowMouse(message->pt);
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    const bool isPlain = !IsKeyDown(VK_CONTROL) && !IsKeyDown(VK_MENU);
    if (isKey && IsKeyDown(VK_CONTROL) && IsEditFocused())
        return CWnd::PreTranslateMessage(message); // a field has Ctrl keys of its own
    if (isKey && isPlain) {                        // F10 comes as a system key
        for (const FunctionKey& key : functionKeys) {
            if (static_cast<int>(message->wParam) == key.key && CanRunFunction(key.kind, key.number)) {
                RunFunction(key.kind, key.number);
                return true;
            }
        }
    }
    if (message->message == WM_SYSKEYDOWN && IsKeyOfPage(static_cast<int>(message->wParam)) && TranslateShortcut(message))
        return true;
    if (CHostFrame::PreTranslateMessage(message))
        return true;
    // A character that neither a page nor a field has used opens the keyboard wizard.
    bool isOpen = false;
    return OpenKeyGuyOnChar(*message, this, isOpen);
}

// ---- The commands

// Sets 1 to 4 belong to the pages of single instruments.
LRESULT CMainFrame::OnSelectToolBar(WPARAM set, LPARAM)
{
    constexpr WPARAM lastChartSet = 4, leaveFullSize = 3;
    if (set < 1 || set > lastChartSet)
        PostMessage(WM_HIDE_SIDE_BARS, leaveFullSize);
    m_toolBar.SelectSet(static_cast<int>(set));
    ReturnSideBars();
    return 0;
}

LRESULT CMainFrame::OnLayoutsChanged(WPARAM, LPARAM)
{
    FillIndicatorShortcuts();
    MakeMainMenu();
    return 0;
}

// A middle click on the caption is a message of the same number.
LRESULT CMainFrame::OnCloseModeless(WPARAM dialog, LPARAM)
{
    g_modelessDialogs.Close(dialog);
    return 0;
}

// From an enlarged bar to the page that it covers, which stays.
void CMainFrame::OnBack()
{
    CAssistBar* bar = CAssistBar::Current();
    if (bar && bar->IsFullSize())
        bar->SetFullSize(false);
    else
        GoBack();
}

void CMainFrame::OnWizard() { RunKeyWizard(this, {}); }

void CMainFrame::OnChooseInstrument()
{
    if (const int index = g_pageServices.chooseInstrument(this); index >= 0)
        OpenWizardItem({ .index = index });
}

void CMainFrame::OnBigFont()
{
    g_settings.bigGridFont = !g_settings.bigGridFont;
    g_GdiKit.Reload();
    g_viewList.SendToAll(WM_UNIT_REPAINTALL);
}

void CMainFrame::OnUpdateBigFont(CCmdUI* ui) { ui->SetCheck(g_settings.bigGridFont); }

void CMainFrame::OnLockCursor() { g_charts.isCursorLocked = !g_charts.isCursorLocked; }
void CMainFrame::OnUpdateLockCursor(CCmdUI* ui) { ui->SetCheck(g_charts.isCursorLocked); }

void CMainFrame::OnScheme(int id)
{
    g_settings.colorScheme = id - CommandDarkScheme;
    ApplyColorScheme(g_settings.colorScheme);
    SaveSchemes();
    Invalidate();
}

void CMainFrame::OnUpdateScheme(CCmdUI* ui) { ui->SetCheck(g_settings.colorScheme == ui->m_nID - CommandDarkScheme); }

void CMainFrame::OnHelpLink(int id)
{
    const std::vector<HelpLink> links = GetHelpLinks();
    if (const size_t position = static_cast<size_t>(id - CommandFirstHelpLink); position < links.size())
        OpenLink(links[position].address);
}

void CMainFrame::OnPlugIn(int id)
{
    if (RequireEmbeddedTradeLogin(m_hWnd) && !RunPlugInFunction(id, m_hWnd))
        OpenPlugInPage(id);
}

void CMainFrame::OnHide() { SendMessage(WM_SYSCOMMAND, SC_MINIMIZE); }

void CMainFrame::OnSignInAnew()
{
    if (asksBeforeLeaving && ShowMessageBox(m_hWnd, "重新登录将先退出系统,是否继续?", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    startsAgain = true;
    PostMessage(WM_CLOSE);
}

void CMainFrame::OnExit() { PostMessage(WM_CLOSE); }
