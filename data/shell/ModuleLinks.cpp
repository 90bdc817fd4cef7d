/*
 * Gives outside modules the shell's functions through g_moduleServices and carries out what they
 * ask for. The lists of instruments come by way of g_moduleIndexes and g_polledIndexes, not with
 * the messages. HasModuleLink has to approve a command before OpenModuleLink gets it, since the
 * latter takes whatever is no note for an exchange of blocks.
 */
#include "data/shell/ModuleLinks.h"

#include "data/bridge/ModuleServices.h"
#include "data/bridge/NoteUrls.h"
#include "data/bridge/TradeQueries.h"
#include "data/controls/HelpTexts.h"
#include "data/ids/FrameCommands.h"
#include "data/info/links/LinkOpener.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/OemOptions.h"
#include "data/quote/RefreshQueue.h"
#include "data/frame/FunctionRights.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/LogFile.h"
#include "data/shell/Openers.h"
#include "data/shell/Schemes.h"
#include "data/shell/TradeCommands.h"
#include "data/store/settings/GlobalState.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/Text.h"

namespace
{

ModuleServices::ActivePage GetActivePage()
{
    CView* view = IsActiveViewValid() ? g_viewList.ActiveView() : nullptr;
    if (!view)
        return {};
    return { view->m_hWnd, g_activeViewKind, FindOpenView("Com") == view };
}

const CodeRecord* RunWizardForModule(const KeyWizardCall& call)
{
    // An x of 0 means that the right and bottom values count instead: x 0, right 300 and bottom
    // 200 give (300, 200). If the result is (0, 0), the wizard gets no position at all.
    const CPoint at = call.x ? CPoint(call.x, call.y) : CPoint(call.right, call.bottom);
    return RunKeyGuyDlg({ .typed = call.hasFirst ? call.first : '\0', .at = at == CPoint() ? std::nullopt : std::optional(at) });
}

IndexList MatchForModule(std::string_view typed, int market, int maximum)
{
    IndexList indexes;
    // The result can hold nothing but indexes of the stock table, so functions are kept out of the
    // search.
    for (const KeyWizardItem& item : MatchKeyWizardInput(typed, { .market = market, .onlyInstruments = true }, maximum))
        indexes.push_back(static_cast<std::int16_t>(item.index));
    return indexes;
}

ModuleServices::WizardTexts BuildKeyWizardItems(int kind, int number)
{
    // For an instrument the number is its index. Without a record the search goes on in the
    // wizard's table, and if that fails too, both texts stay empty.
    if (const CodeRecord* record = kind == InstrumentWizardItem ? RecordOf(number) : nullptr)
        return { record->name, record->code };
    for (const KeyWizardEntry& entry : KeyWizardTable()) {
        if (entry.kind == kind && entry.number == number)
            return { entry.text, entry.key };
    }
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
    g_moduleServices.runKeyWizard = RunWizardForModule;
    g_moduleServices.matchKeyWizard = MatchForModule;
    g_moduleServices.describeWizardItem = BuildKeyWizardItems;
    g_moduleServices.mayRunFunction = [](std::string_view function) { return HasFunctionRight(function, GetUserLevel()); };
    // The length goes along because a string_view need not end with a zero, and as an argument the
    // line may contain percent signs.
    g_moduleServices.writeLog = [](std::string_view line) { g_log.Printf("%.*s", static_cast<int>(line.size()), line.data()); };
}

LRESULT RunModuleCommand(WPARAM wParam)
{
    // The request is in the low word. An empty list or an unknown first index leaves null, and the
    // message has no effect.
    const CodeRecord* first =
        (wParam & 0xFFFF) == ModuleShowList && !g_moduleIndexes.empty() ? g_stockTable->GetCodeRecord(g_moduleIndexes.front()) : nullptr;
    if (first) {
        // The whole list goes along, so that the chart page can step on from the first instrument.
        const BrowseList stepping { g_moduleIndexes };
        OpenCodeInComView(first, &stepping);
    }
    return 0;
}

void RefreshPolledQuotes(HWND frame)
{
    // Called by the frame's timer, so it must bear being called with no queue, with nothing to
    // poll or during a download.
    if (g_moduleServices.refreshQueue && !g_polledIndexes.empty() && !g_state.isDownloading)
        g_moduleServices.refreshQueue->AddJob(frame, WM_QUOTES_REFRESHED, 0, 0, RefreshQuotes, g_polledIndexes, GivesWay);
}

// Null means that the command is no link of the notes; both methods below decide by this.
static const std::string* FindNote(int command)
{
    switch (command) {
    case CommandCompanyPage: return &g_noteUrls.companyPage;
    case CommandCenterPage: return &g_noteUrls.center;
    case CommandTradingTimes: return &g_noteUrls.tradingTimes;
    default: return nullptr;
    }
}

bool IsExchangeOfOwnStocks(int command) { return command == CommandBlockToTrade || command == CommandBlockFromTrade; }

bool HasModuleLink(int command)
{
    // For a note the address alone decides. The option and the trade client matter only for the
    // exchange of blocks.
    if (const std::string* address = FindNote(command))
        return IsWebAddress(*address);
    return IsExchangeOfOwnStocks(command) && g_oemOptions.CanUpDownZXG && HasTradeClient();
}

void OpenModuleLink(int command, CWnd* frame)
{
    if (const std::string* note = FindNote(command)) {
        // A copy, so that filling in the active code leaves the note unchanged for the next
        // instrument.
        std::string address = *note;
        if (command == CommandCompanyPage)
            ExpandForActiveCode(address, Origin::Outside);
        OpenNoteUrl(address);
    } else
        ExportOwnBlockToTradeClient(frame->m_hWnd, command == CommandBlockToTrade ? BlockToTradeClient : BlockFromTradeClient);
}
