#include "data/shell/ModuleLinks.h"

#include "data/bridge/ModuleServices.h"
#include "data/bridge/NoteUrls.h"
#include "data/bridge/TradeQueries.h"
#include "data/pages/HelpTexts.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/RefreshQueue.h"
#include "data/shell/FunctionRights.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/LogFile.h"
#include "data/shell/Openers.h"
#include "data/shell/TradeWnd.h"
#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Text.h"

namespace
{

constexpr int instrumentItem = -2; // in place of a function's kind

std::string NameOf(const CView* view)
{
    for (const char* name : { "Grid", "Com", "Com2", "HomePage", "His", "Txt", "F11", "News" })
        if (view && FindOpenView(name) == view)
            return name;
    return g_viewList.GetViewTitle(view);
}

ModuleServices::ActivePage GetActivePage()
{
    CView* view = IsActiveViewValid() ? g_viewList.ActiveView() : nullptr;
    if (!view)
        return {};
    return { view->m_hWnd, NameOf(view), FindOpenView("Com") == view };
}

std::vector<ModuleServices::WizardItem> MatchForModule(std::string_view typed, int market, bool onlyInstruments, int maximum)
{
    std::vector<ModuleServices::WizardItem> items;
    for (const KeyWizardItem& item : MatchKeyWizardInput(typed, { .market = market, .onlyInstruments = onlyInstruments }, maximum))
        items.push_back(item.index >= 0 ? ModuleServices::WizardItem(instrumentItem, item.index) : ModuleServices::WizardItem(item.kind, item.number));
    return items;
}

std::pair<std::string, std::string> DescribeForModule(ModuleServices::WizardItem item)
{
    if (item.first == instrumentItem) {
        const CodeRecord* record = g_stockTable ? g_stockTable->GetCodeRecord(item.second) : nullptr;
        return record ? std::pair<std::string, std::string>(record->name, record->code) : std::pair<std::string, std::string>();
    }
    for (const KeyWizardEntry& entry : KeyWizardTable())
        if (entry.kind == item.first && entry.number == item.second)
            return { entry.text, entry.key };
    return {};
}

} // namespace

void ConnectModuleServices()
{
    g_moduleServices.activePage = GetActivePage;
    g_moduleServices.firstGrid = [] {
        const CView* grid = FindOpenView("Grid");
        return grid ? grid->m_hWnd : HWND {};
    };
    g_moduleServices.showHelp = [](std::string_view entry, std::string_view title) { ShowFunctionHelp(entry, title); };
    g_moduleServices.refreshHomePages = NotifyHomePageViews;
    g_moduleServices.runKeyWizard = [](const KeyWizardCall& call) { return RunKeyGuyDlg({ .typed = call.hasFirst ? call.first : '\0' }); };
    g_moduleServices.matchKeyWizard = MatchForModule;
    g_moduleServices.describeWizardItem = DescribeForModule;
    g_moduleServices.mayRunFunction = [](std::string_view function) {
        OtCacheRecord level; // "account-level of service"
        const std::string* levels = FindFunctionRight(function);
        if (!levels || !LoadOtCacheRecord(level))
            return !levels;
        const std::string_view text = text::Field(level.text);
        const size_t dash = text::Find(text, '-');
        return ("," + *levels).find("," + std::to_string(dash == text.npos ? 0 : text::ToInt(text.substr(dash + 1))) + ",") != std::string::npos;
    };
    g_moduleServices.writeLog = [](std::string_view line) { g_log.Printf("%.*s", static_cast<int>(line.size()), line.data()); };
}

LRESULT RunModuleCommand(WPARAM wParam)
{
    const CodeRecord* first = (wParam & 0xFFFF) == ModuleListCommand && !g_moduleIndexes.empty() && g_stockTable ? g_stockTable->GetCodeRecord(g_moduleIndexes.front()) : nullptr;
    if (first) {
        const BrowseList stepping { g_moduleIndexes };
        OpenCodeInComView(first, &stepping);
    }
    return 0;
}

void RefreshPolledQuotes(HWND frame)
{
    if (g_moduleServices.refreshQueue && g_bHqConnected && !g_polledIndexes.empty() && !g_state.isDownloading)
        g_moduleServices.refreshQueue->AddJob(frame, WM_QUOTES_REFRESHED, 0, 0, RefreshQuotes, g_polledIndexes, 1);
}

static const std::string* FindNote(int command)
{
    switch (command) {
    case CommandCompanyPage: return &g_noteUrls.companyPage;
    case CommandCenterPage: return &g_noteUrls.center;
    case CommandTradingTimes: return &g_noteUrls.tradingTimes;
    default: return nullptr;
    }
}

bool HasModuleLink(int command)
{
    const std::string* address = FindNote(command);
    return address ? IsWebAddress(*address) : CTradeWnd::IsOffered();
}

void OpenModuleLink(int command, CWnd* frame)
{
    if (const std::string* address = FindNote(command))
        OpenNoteUrl(*address);
    else
        ExportOwnBlockToTradeClient(frame->m_hWnd, command == CommandBlockToTrade ? BlockToTradeClient : BlockFromTradeClient);
}
