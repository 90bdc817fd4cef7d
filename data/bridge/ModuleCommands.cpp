// What outside modules may have the program do.

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/bridge/NoteUrls.h"
#include "data/bridge/OutsideModules.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/InstrumentValues.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

ModuleServices g_moduleServices;
// Each command overwrites this before its action runs, so actions read the instrument here and not
// from their Command.
ModuleInstrument g_moduleInstrument;
// The posted ModuleShowList message points into this list, so it has to outlive the call; the next
// such command replaces it.
IndexList g_moduleIndexes;
IndexList g_polledIndexes;

namespace
{

// The arguments of one call, as the actions get them. The data belongs to the caller and may be
// null, so what has to last beyond the call must be copied.
struct Command
{
    const char* data;
    long length;
    short number;
    short arg;
    unsigned long param;

    std::string_view Text() const { return data && length > 0 ? text::Field(data, static_cast<size_t>(length)) : std::string_view(); }
};

bool HasFrame() { return g_hMainWnd != 0; }

void PostCommand(HWND window, WPARAM id) { LinkWindows().Post(window, WM_COMMAND, id, 0); }

// A market and a code of six characters each; what the table doesn't know is left out.
IndexList ReadKeys(const Command& command, bool onlyMainMarkets = false)
{
    constexpr size_t keySize = 7, mostIndexes = 8000;
    IndexList found;
    // Bytes left over at the end are ignored: 20 bytes make two keys.
    const size_t count = command.data && command.length > 0 ? static_cast<size_t>(command.length) / keySize : 0;
    for (size_t i = 0; i < count && found.size() < mostIndexes; ++i) {
        const char* key = command.data + i * keySize;
        // Read as unsigned, or a market above 127 would come out negative.
        const int market = static_cast<unsigned char>(key[0]);
        const int index = onlyMainMarkets && market > Shanghai ? -1 : g_stockTable->GetCodeIndex(text::Field(key + 1, keySize - 1), market);
        if (index >= 0)
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

// ---- Instruments and blocks

long ShowList(const Command& command)
{
    if (!command.data || command.length <= 0)
        return 0;
    // The list is stored even without a frame; only the message needs one.
    g_moduleIndexes = ReadKeys(command);
    if (HasFrame())
        LinkWindows().Post(
            g_hMainWnd, WM_MODULE_COMMAND, g_moduleIndexes.size() << 16 | ModuleShowList, reinterpret_cast<LPARAM>(g_moduleIndexes.data()));
    return 1;
}

// Marks and blocks are read again before the message goes out, so that the views draw from the new
// ones when they handle it.
long ReloadMarks(const Command&)
{
    if (!HasFrame())
        return 1;
    g_stockTable->LoadMarks();
    g_stockTable->LoadDsMarks();
    LoadUserBlocks();
    g_state.blockChangeFlags[0] = 1;
    LinkWindows().Post(g_hMainWnd, WM_REFRESH_VIEWS, 0, 0);
    return 1;
}

long HaveBlocksChanged(const Command& command)
{
    // An argument of 0 to 2 reads flags 1 to 3; flag 0 is the one ReloadMarks sets. Reading clears
    // the flag, so a change is told once, and the exchange runs only for an argument in range.
    return command.arg >= 0 && command.arg <= 2 && std::exchange(g_state.blockChangeFlags[command.arg + 1], 0) != 0;
}

const CodeRecord* FindInstrument() { return g_stockTable->FindCodeRecord(g_moduleInstrument.code, g_moduleInstrument.market); }

long IsFavorite(const Command&)
{
    const CodeRecord* record = FindInstrument();
    // An instrument the table doesn't know answers 1, like one that is already among the
    // favorites.
    return !record || IsCodeInFavorites(record);
}

long AddFavorite(const Command&)
{
    if (const CodeRecord* record = FindInstrument()) // maybe in another market than the module said
        AddCodeToBlock(FavoritesBlock, text::Field(record->code), record->market);
    return 1;
}

// ---- Links, help, windows

long OpenAnyLink(const Command& command)
{
    const std::string link(command.Text());
    // Whatever isn't plainly marked as the program's own counts as coming from outside.
    const Origin origin = command.param == static_cast<unsigned long>(Origin::Own) ? Origin::Own : Origin::Outside;
    if (link.empty() || !HasFrame())
        return 1;
    // A window is used when either the program's mode or the command wants it. Otherwise the link
    // opens in a page, which is refused with a message while the assist bar is full, except for
    // internal links.
    if (g_moduleServices.linkMode == LinkInWindow || command.arg == LinkInWindow)
        OpenLink(link, LinkInWindow, origin);
    else if (!IsInternalLink(link) && g_moduleServices.isAssistBarFull && g_moduleServices.isAssistBarFull())
        ShowMessageBox(g_hMainWnd, "独立交易方式和交易全屏状态下,不能使用此功能", MB_OK | MB_ICONWARNING);
    else
        OpenLink(link, LinkInPage, origin);
    return 1;
}

long ShowHelp(const Command& command)
{
    constexpr size_t longest = 99;
    if (!command.data)
        return 0;
    const std::string_view asked = text::Cut(command.Text(), longest);
    // The part before the first bar and the part after it go to the help separately: "a|b" gives
    // "a" and "b". Without a bar the whole text is the first part and the second is empty.
    const size_t bar = text::Find(asked, '|');
    if (g_moduleServices.showHelp)
        g_moduleServices.showHelp(asked.substr(0, bar), bar == asked.npos ? std::string_view() : asked.substr(bar + 1));
    return 1;
}

long WriteLog(const Command& command)
{
    if (command.data && g_moduleServices.writeLog)
        g_moduleServices.writeLog(command.Text());
    return 1;
}

long IsAssistBarFull(const Command&) { return HasFrame() && g_moduleServices.isAssistBarFull && g_moduleServices.isAssistBarFull(); }

long RefreshHomePages(const Command&)
{
    if (HasFrame() && g_moduleServices.refreshHomePages)
        g_moduleServices.refreshHomePages();
    return 1;
}

long CancelLogin(const Command&)
{
    // The handle is read once, so that the window tested is also the one posted to.
    if (const HWND login = g_hLoginDlg)
        PostCommand(login, IDCANCEL);
    return 1;
}

long ShowMiniPage(const Command&)
{
    if (HasFrame())
        PostCommand(g_hMainWnd, CommandMiniPage);
    return 1;
}

long RunModuleFunction(const Command& command)
{
    if (!QZV_ShowGN)
        return 1;
    int answer = 0, length = sizeof answer;
    return QZV_ShowGN(command.arg, nullptr, 0, &answer, &length, command.param) != 0;
}

// ---- Quotes

HWND GetModuleWindow(const Command& command)
{
    // The argument chooses who is told: 1 the first grid, ModuleOwnWindow the window whose handle
    // is in the parameter, 2 to 5 the main frame. Any other gives 0, and QueueJob then adds
    // nothing.
    if (command.arg == 1)
        return g_moduleServices.firstGrid ? g_moduleServices.firstGrid() : 0;
    if (command.arg == ModuleOwnWindow)
        return command.param;
    return command.arg >= 2 && command.arg <= 5 ? g_hMainWnd.load() : 0;
}

void QueueJob(HWND target, std::uint32_t message, const Command& command, int kind, const IndexList& indexes, ReplaceMode mode,
    std::string_view name = {}, const RankingParameters* ranking = nullptr)
{
    // A module's own window is told the tick count of the request, the others get the argument
    // back. The parameter goes along unchanged in both cases.
    const WPARAM told = command.arg == ModuleOwnWindow ? GetTickCount() : static_cast<WPARAM>(command.arg);
    if (g_moduleServices.refreshQueue && target)
        g_moduleServices.refreshQueue->AddJob(
            target, message, told, static_cast<LPARAM>(command.param), kind, indexes, mode, name, ranking);
}

long PollQuotes(const Command& command)
{
    // Each poll replaces the whole list. The answer is 0 only when data was given but no key in it
    // named a known instrument of the main markets; null data empties the list and answers 1.
    g_polledIndexes = ReadKeys(command, true);
    return !command.data || !g_polledIndexes.empty();
}

// With the shares of the warrants among them: their limits follow from those.
IndexList ReadQuotedKeys(const Command& command)
{
    IndexList indexes = ReadKeys(command);
    // The loop runs over a copy, because adding to the list may move its elements and would
    // invalidate the iterators.
    for (const std::int16_t index : IndexList(indexes)) {
        if (const CodeRecord* share = FindWarrantUnderlying(g_stockTable->GetCodeRecord(index)))
            indexes.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(share)));
    }
    return indexes;
}

// Quotes of a list, or the finance figures of the one instrument.
long QueueQuotes(const Command& command)
{
    if (!HasFrame())
        return 1;
    const HWND target = GetModuleWindow(command);
    const ReplaceMode mode = command.arg == ModuleOwnWindow ? RenewsItself : GivesWay; // the trade client deals at them
    // Only a parameter of 1 from somewhere other than the main window asks for finance figures.
    // The instrument then goes by the code in g_moduleInstrument, and the data of the command
    // isn't read.
    if (command.arg == ModuleMainWindow || command.param != 1)
        QueueJob(target, WM_MODULE_QUOTES, command, RefreshQuotes, ReadQuotedKeys(command), mode, g_moduleInstrument.code);
    else
        QueueJob(target, WM_MODULE_QUOTES, command, RefreshFinanceXml, { 0 }, ReplacesItsKind, g_moduleInstrument.code);
    return 1;
}

long QueueRanking(const Command& command)
{
    constexpr int lastMainList = 10, lastExtendedList = 12;
    if (!HasFrame())
        return 1;
    RankingParameters ranking;
    // Other arguments send the ranking parameters as they are constructed.
    if (command.arg == 1 || command.arg == 2) {
        ranking.kind = 2;
        ranking.a = 80; // rows
        ranking.value = command.arg == 1 ? -1 : 0;
        // For argument 2 the parameter packs a character code and a number: 6505 gives 65, the
        // letter A, and 5, so the text is "A5". A plain 5 has no letter and gives "5". For
        // argument 1 the parameter is written out as it is.
        const int number = static_cast<int>(command.param % 100);
        const auto letter = static_cast<char>(command.param / 100 % 100);
        ranking.texts[2] =
            command.arg == 1 ? std::to_string(command.param) : (letter ? std::string(1, letter) : std::string()) + std::to_string(number);
    }
    QueueJob(
        g_hMainWnd, WM_MODULE_RANKING, command, command.arg == 2 ? lastExtendedList : lastMainList, { 0 }, ReplacesItsKind, {}, &ranking);
    return 1;
}

long QueueBlockQuotes(const Command& command)
{
    if (!HasFrame())
        return 1;
    const IndexList indexes = ReadKeys(command);
    if (g_moduleServices.writeLog)
        g_moduleServices.writeLog(text::Format("SWITCH_WTBKDATA,nCnt:%d", static_cast<int>(indexes.size())));
    QueueJob(g_hMainWnd, WM_MODULE_BLOCK, command, RefreshQuotes, indexes, ReplacesItsKind, g_moduleInstrument.code);
    return 1;
}

long RefreshWithDialog(const Command& command)
{
    const IndexList indexes = HasFrame() ? ReadKeys(command) : IndexList();
    if (indexes.empty())
        return 1;
    // The local list is lent to the refresh for as long as Send takes. The former pointer must be
    // put back before returning, or g_refreshList would point to a list that is gone. Posting
    // instead of sending would break this.
    const IndexList* const before = std::exchange(g_refreshList, &indexes);
    LinkWindows().Send(g_hMainWnd, WM_COMMAND, CommandRefreshQuotes, 0);
    g_refreshList = before;
    return 1;
}

long DoNothing(const Command&) { return 1; }

// Pairs a command number with the function that runs it.
struct Action
{
    short number;
    long (*run)(const Command& command);
};
// OnModuleCommand takes the first entry with the number. A command without an entry is posted to
// the main frame, so a new action takes effect only once it is listed here.
constexpr Action actions[] = {
    { ModuleShowList, ShowList },
    { ModuleOpenLink, OpenAnyLink },
    { ModuleWriteLog, WriteLog },
    { ModuleReloadMarks, ReloadMarks },
    { ModuleHaveBlocksChanged, HaveBlocksChanged },
    { ModuleIsFavorite, IsFavorite },
    { ModuleAddFavorite, AddFavorite },
    { ModuleIsAssistBarFull, IsAssistBarFull },
    { ModuleRefreshHomePages, RefreshHomePages },
    { ModuleCancelLogin, CancelLogin },
    { ModuleShowMiniPage, ShowMiniPage },
    { ModulePollQuotes, PollQuotes },
    { ModuleQueueQuotes, QueueQuotes },
    { ModuleQueueRanking, QueueRanking },
    { ModuleRunFunction, RunModuleFunction },
    { ModuleQueueBlockQuotes, QueueBlockQuotes },
    { ModuleRefreshQuotes, RefreshWithDialog },
    { ModuleShowHelp, ShowHelp },
    { ModuleNoCommand, DoNothing },
};

} // namespace

void BroadcastZmrbClientMessage(int code)
{
    if (g_editionCode != EmbeddedTradeEdition)
        return;
    // Windows gives every program that registers this name the same message number, which lets
    // another process recognize the broadcast. It is registered once, at the first notice in this
    // edition.
    static const std::uint32_t message = RegisterWindowMessage("ZMRBCLIENT");
    PostMessage(HWND_BROADCAST, message, static_cast<WPARAM>(code));
}

// Stores the instrument, then runs the matching action and returns its answer. A command left to
// the frame is only posted, so the 1 that comes back says nothing about its outcome.
long OnModuleCommand(char* code, short market, char* data, long dataLength, short command, short arg, unsigned long param)
{
    g_moduleInstrument = { code ? std::string(text::Field(code, 20)) : std::string(), market };
    const Command given { data, dataLength, command, arg, param };
    for (const Action& action : actions) {
        if (action.number == command)
            return action.run(given);
    }
    // The cast to unsigned short keeps a negative command out of the upper half, where
    // ModuleShowList has its count: -1 becomes 0xFFFF and not a word full of ones.
    if (HasFrame())
        LinkWindows().Post(
            g_hMainWnd, WM_MODULE_COMMAND, static_cast<WPARAM>(static_cast<unsigned short>(command)), static_cast<LPARAM>(param));
    return 1;
}
