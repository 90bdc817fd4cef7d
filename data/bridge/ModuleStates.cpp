// The program's state as modules read it: who is signed in, what is in front, where its windows lie.

#include "data/bridge/CursorData.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleRequest.h"
#include "data/bridge/ModuleServices.h"
#include "data/bridge/QjSwap.h"
#include "data/ids/Messages.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/MainConfig.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/TradingTime.h"
#include "modules/usersync/UserSync.h"
#include "platform/base/Text.h"
#include "platform/ui/Wnd.h"

#include <algorithm>
#include <array>

namespace
{

// Before the shell has handed its function in, the answer is a page without window, name or fixed
// slots, so callers need no test of their own.
ModuleServices::ActivePage GetActivePage()
{
    return g_moduleServices.activePage ? g_moduleServices.activePage() : ModuleServices::ActivePage();
}

bool IsDataLocal(const ModuleRequest& request)
{
    // The order matters: a request without a code is not local, an own code or one beyond the main
    // markets is, and the rest, also a code without a record, is local while the tables' trading
    // date differs from the host's date.
    if (request.code.empty())
        return false;
    if (request.record && (IsLocalCustomCode(request.record) || request.record->market > Shanghai))
        return true;
    return g_state.tradingDate != GetHostDate();
}

bool IsWeekend(int date)
{
    const int weekday = DateToWeekday(date);
    return weekday == 0 || weekday == 6;
}

// A program that runs over night hears of the new day only shortly before the opening. Weekends are known without that; sessions of
// the extended markets reach into them.
bool IsClosedDay(bool isExtended)
{
    const int today = GetHostDate();
    // The host's closedDay flag counts only once it has named today; before that a main market
    // goes by the calendar and an extended one is taken as open.
    return g_nHostToday == today ? g_HostOptions.closedDay != 0 : !isExtended && IsWeekend(today);
}

ModuleMarketPhase GetPhase(const CodeRecord* record)
{
    constexpr int auctionLead = 5; // minutes between the deals of the opening auction and the first session
    if (!record)
        return MarketRests;
    const bool isExtended = record->market > Shanghai;
    const SessionTable hours = GetSessionsOf(record);
    const int minute = ToSessionMinute(GetMinuteOfDay(isExtended), hours);
    const int close = hours.sessions[3].close;
    // Strictly later than the last close, so that the closing minute itself reaches the
    // MarketClosing test below. Without a known clock neither test is made.
    if (g_HostOptions.isClockKnown && (IsClosedDay(isExtended) || minute > close))
        return MarketClosed;
    if (!isExtended && g_state.tradingDate != GetHostDate())
        return MarketRests; // until the terminal has the new day's tables, nobody knows its dividends
    if (minute == close)
        return MarketClosing;
    // Lasts one minute: with a first session that opens at 570 it is 565, and from 566 to 569 the
    // market rests again.
    if (minute == hours.sessions[0].open - auctionLead)
        return MarketOpened;
    // The close is left out: a session from 570 to 690 holds 689 but not 690, so a break begins
    // with its first minute.
    const auto holds = [minute](const Session& session) { return minute >= session.open && minute < session.close; };
    return std::ranges::any_of(hours.sessions, holds) ? MarketDeals : MarketRests;
}

// Fills a state the caller has zeroed; without the protocol or the user sync their fields simply
// stay zero.
void SetAdvancedUser(ModuleProgramState& state)
{
    if (g_quoteProtocol)
        text::SetField(state.account, g_quoteProtocol->advancedUser.name);
    if (!g_userSync)
        return;
    std::int16_t kinds[2] = {};
    std::int32_t identity[2] = {};
    g_userSync->GetLevels(&state.levels[0], &state.levels[1]);
    g_userSync->GetKinds(&kinds[0], &kinds[1]);
    g_userSync->GetIdentity(&identity[0], &identity[1]);
    std::memcpy(state.kinds, kinds, sizeof kinds);
    std::memcpy(state.identity, identity, sizeof identity);
}

std::array<std::int32_t, 4> PlaceOf(HWND window)
{
    CRect place;
    if (const CWnd* shown = CWnd::FromHandle(window))
        shown->GetWindowRect(&place);
    return { place.left, place.top, place.right, place.bottom };
}

} // namespace

// The day that goes on past midnight on Friday rests over the weekend and ends on Monday. During the first login nobody knows yet which
// markets trade at night.
long AnswerMarketDay(const ModuleRequest& request)
{
    if (!g_HostOptions.isClockKnown || g_stockTable->GetCount(MainCount) == 0)
        return 0;
    const HostMoment now = GetHostMoment(false);
    // A weekend counts as its midnight. For a market that deals past midnight that minute lies at
    // MinutesPerDay or beyond, so Saturday and Sunday give the workday before; one that deals by
    // day only gets the date itself.
    const int minute = IsWeekend(now.date) ? 0 : now.minute;
    const bool beganBefore = request.record && ToSessionMinute(minute, GetSessionsOf(request.record)) >= MinutesPerDay;
    return beganBefore ? PrevWorkdayDate(now.date) : now.date;
}

long AnswerQuoteTime(const ModuleRequest& request)
{
    const CodeRecord& code = *request.record;
    const bool isExtended = code.market > Shanghai;
    const bool isConnected = isExtended ? g_bDsConnected : g_bHqConnected;
    const bool isDayOver = GetPhase(&code) != MarketDeals // the last minute counts from its start
        && GetCodeElapsedMinutes(&code) >= CountTradeMinutes(GetSessionsOf(&code));
    const int day = isExtended ? GetQuoteDate(code) : g_state.tradingDate; // in the morning the main host may still serve the day before
    const HostMoment now = GetHostMoment(isExtended);
    std::array<char, ModuleQuoteTimeSize> time {};
    // Offline and finished quotes are dated by their own day, running ones by the host's present
    // date and minute.
    text::SetField(time.data(), time.size(),
        !isConnected    ? "脱机行情:" + FormatDateSep(day, '-') // of some minute of that day
            : isDayOver ? "行情日期:" + FormatDateSep(day, '-')
                        : "行情时间:" + FormatDateSep(now.date, '-') + " " + MinuteToHHMM(now.minute));
    return request.Give(time);
}

long AnswerProgramState(const ModuleRequest& request)
{
    constexpr int tradeOnly = 2;
    constexpr int margin = 15; // minutes around a session
    // Zeroed first, so whatever is skipped below, such as the advanced user's fields in a plain
    // login, reads as zero or empty.
    ModuleProgramState state {};
    state.isDataLocal = IsDataLocal(request);
    state.tradingDate = g_state.tradingDate;
    state.isClockKnown = g_HostOptions.isClockKnown != 0;
    text::SetField(state.loginKind, GetAdvancedClientName());
    state.isAdvanced = g_bLevel2Login != 0;
    if (state.isAdvanced)
        SetAdvancedUser(state);
    state.isExtendedConnected = g_bDsConnected != 0;
    state.hasHongKongWarrants = HasHongKongWarrants();
    state.hostDate = g_HostOptions.isClockKnown ? GetHostDate() : g_nHostToday;
    SYSTEMTIME now;
    GetServerLocalTime(&now);
    // The digits read hhmmss: 9:05:07 becomes 90507, without a leading zero.
    state.hostTime = now.wHour * 10000 + now.wMinute * 100 + now.wSecond;
    state.isTradeOnly = g_state.loginMode == tradeOnly;
    state.isTradeTime = IsTradeTimeNow(margin);
    state.isConnected = g_bHqConnected != 0;
    state.isQuoteNew = IsQuoteNew(request.record);
    state.phase = GetPhase(request.record);
    return request.Give(state);
}

long AnswerCursorData(const ModuleRequest& request)
{
    // Cleared first, so that a cursor without data does not leave the figures of an earlier
    // request; the window fills it anew.
    g_cursorData = {};
    const auto page = GetActivePage();
    if (!page.window || !page.hasFixedSlots)
        return request.Give(g_cursorData, 0);
    ::SendMessage(page.window, WM_UNIT_CURSORDATA, 0, 0);
    // SendMessage returns only after the window has handled the message, so its data is in
    // g_cursorData by now; a posted message would come too late.
    return request.Give(g_cursorData);
}

long AnswerActiveInstrument(const ModuleRequest&) { return g_shell.activeIndex ? g_shell.activeIndex() : -1; }

long AnswerPageTurns(const ModuleRequest&) { return g_shell.countPageTurns ? g_shell.countPageTurns() : 0; }

long AnswerAccountState(const ModuleRequest& request)
{
    ModuleAccountState state {};
    // Null while the trade client is not loaded, and again after its unloading; the trade fields
    // then stay zero.
    if (TC_GetJyStatus) {
        char status[255] = {};
        int value = 0;
        state.isTradeLoggedIn = TC_GetJyStatus(status, &value, 0) & 1;
        text::SetField(state.tradeStatus, text::Field(status));
        state.tradeValue = value;
    }
    const TradeAccountTables& tables = g_tradeAccounts;
    if (tables.kindIndex >= 0 && tables.kindIndex < static_cast<int>(tables.kinds.size()))
        state.accountKind = tables.kinds[static_cast<size_t>(tables.kindIndex)].code;
    text::SetField(state.account, text::Field(g_loginRecord.account));
    state.branch = g_loginRecord.branch;
    std::memcpy(state.flags, g_loginRecord.flags, sizeof state.flags);
    text::SetField(state.personalName, text::Field(g_loginRecord.personalName));
    text::SetField(state.text, text::Field(g_loginRecord.furtherName));
    text::SetField(state.qjAccount, text::Field(g_loginRecord.qjAccount));
    text::SetField(state.tradeAccount, tables.account);
    text::SetField(state.viewName, GetActivePage().name);
    return request.Give(state);
}

long AnswerWindowPlaces(const ModuleRequest& request)
{
    if (!request.buffer)
        return 0;
    const std::int32_t none = 0;
    // The first number is cleared, so a missing main window shows a left edge of 0; the other
    // bytes of a missing window keep what the module had there.
    std::memcpy(request.buffer, &none, sizeof none);
    size_t at = 0;
    for (const HWND window : { g_hMainWnd.load(), GetActivePage().window }) {
        const auto place = PlaceOf(window);
        if (window)
            std::memcpy(request.buffer + at, &place, sizeof place);
        // Moves on also for a missing window: the page's place is at byte 16 with or without a
        // main window, and the buffer has to hold 32.
        at += sizeof place;
    }
    return 1;
}

long AnswerTicket(const ModuleRequest& request)
{
    constexpr size_t longest = 255;
    // The ticket is fetched into 1024 bytes of its own and then cut to 255 characters and an end;
    // the module still gets all 1024 bytes, zero behind the text.
    std::array<char, 1024> answer {}, ticket {};
    if (UQJ_GetTgcToken && IsQjLoginRequested()) {
        UQJ_GetTgcToken(ticket.data());
        text::SetField(answer.data(), longest + 1, text::Field(ticket.data(), ticket.size()));
    }
    return request.Give(answer);
}

long AnswerReserved(const ModuleRequest& request) { return request.Give(std::array<char, 822> {}); }

// What the trade client vouches for its user with at the broker's other services; the buffer has as many bytes as the count says.
long AnswerSignOnText(const ModuleRequest& request)
{
    constexpr int signOnRequest = 201;
    constexpr char service[] = "qzv_brkassocode";
    if (!request.buffer || request.count <= 0 || !TC_GetJyStatus || !TC_DoPellamGN || !(TC_GetJyStatus(nullptr, nullptr, 0) & 1))
        return 0;
    // One zero byte more than the client may fill, so the text has an end even when all count
    // bytes are used.
    std::vector<char> text(static_cast<size_t>(request.count) + 1);
    int length = request.count;
    if (!TC_DoPellamGN(signOnRequest, service, sizeof service, text.data(), &length, 0))
        return 0;
    text::SetField(request.buffer, static_cast<size_t>(request.count), text::Field(text.data(), text.size()));
    // An empty text counts as no answer although the client reported success.
    return request.buffer[0] != '\0';
}
