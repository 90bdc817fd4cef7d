/*
 * Quotes are asked for here, replies go into the shared stock table, and two successive quotes are
 * turned into one trade row. A panel is told of a reply by a posted message and reads the table
 * itself, so panels of one instrument agree. COldQuote needs Begin for each new instrument before
 * IsDim has a meaning. CQuotePause has a fixed order: Begin when the trades are requested,
 * CountTradesOfQuote when they arrive, then OnQuote ahead of HidesTrades for each later quote.
 */
#include "data/panels/UnitQuotes.h"

#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/panels/HqUnit.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/records/ExtendedMarkets.h"
#include "data/records/FuturesTrades.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Clock.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <ranges>
#include <utility>

void RequestPushedQuote(const CUnit& unit)
{
    if (unit.Value != 0 || !unit.IsHqConnected() || !g_quoteProtocol)
        return;
    const auto host = Ask({ unit.GetAsker(0).id, CLinkSupervisor::PushTag });
    if (unit.IsExtended)
        host->RequestExtQuotes(std::array { ExtInstrumentOf(unit.Code) });
    else
        host->RequestQuotes(std::array { ItemOf(unit.Code) });
}

const CHqUnit* FindQuotePanel(const CUnit& unit)
{
    if (!unit.UnitTable)
        return nullptr;
    // The search stops at count, not at the end of the array. An empty slot does no harm, since
    // dynamic_cast turns a null pointer into null.
    for (const CUnit* other : std::span(unit.UnitTable->units).first(static_cast<size_t>(unit.UnitTable->count))) {
        const auto* panel = dynamic_cast<const CHqUnit*>(other);
        if (panel && panel->StockIndex == unit.StockIndex)
            return panel;
    }
    return nullptr;
}

void TakeQuoteReply(const CUnit& unit)
{
    // The old quote must be copied before decoding puts the new one into the table; read
    // afterwards, both stamps would be equal and no panel would be told.
    QuoteRecord before {}, now {};
    g_stockTable->GetQuote(unit.Code, &before);
    g_quoteProtocol->DecodeSingleQuote(unit.Code, &now, nullptr);
    if (now.stamp != before.stamp) // the host tells a change only once
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(unit.StockIndex));
}

void COldQuote::Begin(const CUnit& unit)
{
    // GetTickCount moves in steps of 10 to 16 ms, and IsDim wants strictly more than QuickAnswer
    // to have passed. A timer without this margin could fire one step too early and find nothing
    // to dim.
    constexpr unsigned clockError = 20;
    m_since = GetTickCount();
    m_isShown = unit.Code != nullptr;
    if (unit.Host && m_isShown && !IsQuoteNew(unit.Code))
        unit.Host->SetTimer(LateQuoteTimer, QuickAnswer + clockError);
}

bool COldQuote::IsDim(const CUnit& unit)
{
    // The first new quote clears m_isShown until the next Begin, so a panel that has turned bright
    // does not turn dim again. A null Code has left it false already, and IsQuoteNew is then not
    // called.
    m_isShown = m_isShown && !IsQuoteNew(unit.Code);
    return m_isShown && !IsLocalCustomCode(unit.Code) && unit.IsHqConnected() && IsTradedNow(unit.Code)
        && GetTickCount() - m_since > QuickAnswer;
}

std::optional<CPriceColors> COldQuote::UseColors(const CUnit& unit)
{
    // The colours are built in place inside the returned optional. The caller has to keep it in a
    // variable while it paints, as a discarded result ends at once.
    return IsDim(unit) ? std::optional<CPriceColors>(std::in_place, true) : std::nullopt;
}

void RequestOrderFlow(const CUnit& unit, int recordReply, int historyReply)
{
    // A null extra stands for two cases: an extended instrument, which is not looked up at all,
    // and one without a record.
    const CodeExtraRecord* extra = unit.IsExtended ? nullptr : g_stockTable->GetCodeExtra(unit.Market, unit.Code->index);
    if (!extra || !g_HostOptions.secondCodeSet || !unit.IsHqConnected() || !g_quoteProtocol)
        return;
    // The batch request takes 16-bit indices, so StockIndex has to fit into that range.
    const std::int16_t index = static_cast<std::int16_t>(unit.StockIndex);
    unit.Ask(recordReply)->RequestBatchCodeData({ &index, 1 }, BatchOfRecords);
    if (!HasFlowHistory(*extra))
        unit.Ask(historyReply)->RequestBatchCodeData({ &index, 1 }, BatchOfHistory);
}

void TakeOrderFlow(const CUnit& unit, int type)
{
    // Zero or a negative result means that nothing was decoded, and then nobody is made to
    // repaint.
    if (!g_quoteProtocol || g_quoteProtocol->DecodeBatchCodeData(type) <= 0)
        return;
    PostToUnitViews(WM_HQ_PUSHFULL, static_cast<WPARAM>(unit.StockIndex));
    if (type == wire::TypeFlowRecords)
        PostToFrame(WM_FLOWSTATS_READY);
}

int GetTradeMinute(const CUnit& unit)
{
    constexpr int secondsPerMinute = 60;
    constexpr int auctionLead = 5; // minutes: the opening auction deals at 09:25
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(unit.Code, nullptr, nullptr, &extra);
    // A tradeSecond of 34205 gives minute 570, which is 09:30. Zero means that the quote tells no
    // time, and the clock steps in.
    const int minute = extra.tradeSecond > 0 ? extra.tradeSecond / secondsPerMinute : GetMinuteOfDay(unit.IsExtended);
    if (unit.IsExtended)
        return minute;
    // The program's clock may be some seconds away from the host's.
    return std::clamp<int>(minute, unit.Sessions.sessions[0].open - auctionLead, unit.Sessions.sessions[3].close);
}

std::optional<TickRecord> MakeTickOfQuotes(const CUnit& unit, const QuoteRecord& before, const QuoteRecord& now)
{
    constexpr int neitherSide = 2;
    const CodeRecord* const code = unit.Code;
    if (!g_stockTable->HasQuoteChanged(code, now, unit.IsIndex, before.last, unit.GetTradedToday(before)))
        return {};
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(code, nullptr, nullptr, &extra);

    TickRecord tick {};
    tick.minute = static_cast<std::int16_t>(GetTradeMinute(unit));
    tick.price = PriceToInt(code, now.last);
    // When the day's total falls, say from 50000 to 0, the difference becomes -1 and the check at
    // the end drops the tick. The upper bound keeps the cast within 32 bits.
    tick.volume = static_cast<std::int32_t>(std::clamp(unit.GetTradedToday(now) - unit.GetTradedToday(before), -1.0, 2e9));
    tick.value = unit.IsIndex ? 0 : static_cast<std::int32_t>(std::int64_t { now.tradeCount } - before.tradeCount);
    const int direction = now.flags & 3;
    tick.nature = static_cast<std::uint16_t>(unit.IsIndex ? neitherSide : direction);
    if (unit.IsCheapListedFund) {
        // For these funds the trade count gives way to a value in thousandths. Adding 0.51 before
        // the cut rounds it: 1.2347 becomes 1235.21 and is stored as 1235.
        const double value = IsGiven(now.iopv) || !unit.IsSzListedFund ? now.iopv * 1000 + 0.51 : now.referencePrice * 0.01;
        tick.value = static_cast<std::int32_t>(value);
    }
    if (unit.IsExtended && code->kind == FuturesClass && !IsDsMarket23To26(unit.Market)) {
        tick.value = now.interestChange;
        int closing = now.hasExtra != 0 ? extra.closingPerMille & 0xFFFF : 0;
        // The host tells of the last trade alone, but the row counts all since the quote before.
        if (tick.volume > now.currentVolume && before.openInterest > 0) {
            // An earlier open interest of 0 is excluded by the condition, because the difference
            // would then be the whole open interest and not a change.
            tick.value = now.openInterest - before.openInterest;
            closing = ClosingPerMille(tick.volume, tick.value);
        }
        tick.nature = static_cast<std::uint16_t>(direction * FuturesSideFactor + closing);
    } else if (unit.IsExtended && code->kind == HongKongClass) {
        // The low byte holds the trade count and the bits above it the direction: count 0x44 with
        // direction 2 gives 0x244.
        tick.nature = static_cast<std::uint16_t>((now.tradeCount & 0xFF) | direction << 8);
        tick.value = 0;
    }
    // A volume of 0 passes, so a changed quote without new volume still makes a tick.
    if (tick.minute < 0 || tick.price < 1 || tick.volume < 0)
        return {};
    return tick;
}

size_t CQuotePause::CountTradesOfQuote(const CUnit& unit, const QuoteRecord& quote, std::span<const TickRecord> trades)
{
    constexpr size_t mostSince = 3; // the answers follow each other closely
    constexpr double otherTrade = std::numeric_limits<double>::infinity();
    const int price = PriceToInt(unit.Code, quote.last);
    // The trades of an index count money, its quote tells lots: the trade that comes closest is meant.
    const double moneyOfLot = unit.IsIndex ? unit.GetTradedToday(quote) / std::max<int>(quote.volume, 1) : 1;
    const auto distance = [&](const TickRecord& trade) {
        return trade.price == price ? std::fabs(trade.volume - quote.currentVolume * moneyOfLot) : otherTrade;
    };
    const auto newest = trades.last(std::min(trades.size(), mostSince + 1)) | std::views::reverse;
    // The newest trades come first, and of equally close ones min_element takes the first, hence
    // the newest.
    const auto quoted = std::ranges::min_element(newest, {}, distance);
    const bool isFound = quoted != newest.end() && distance(*quoted) < (unit.IsIndex ? otherTrade : 1);
    m_isBeforeTrades = !isFound || !IsQuoteNew(unit.Code); // trades are often alike
    // If the third newest of 10 trades matches, the iterator distance is 2 and the quote knows 8.
    // Without a match all 10 count, and the flag set above makes the next quote suspect.
    return trades.size() - static_cast<size_t>(isFound ? quoted - newest.begin() : 0);
}

void CQuotePause::Begin()
{
    m_heardAt = clocks::Now();
    m_isLong = m_isBeforeTrades = false;
}

void CQuotePause::OnQuote()
{
    constexpr int longest = 60; // seconds
    const std::time_t now = clocks::Now();
    // The exchange stores the new time and yields the previous one. A gap of exactly 60 seconds is
    // not yet long.
    m_isLong = now - std::exchange(m_heardAt, now) > longest;
}

bool CQuotePause::HidesTrades(const CUnit& unit, const TickRecord& tick, const QuoteRecord& now)
{
    // The exchange has to stand first: behind a true m_isLong it would be skipped, and the flag
    // would survive to hide a later tick.
    const bool mayHide = std::exchange(m_isBeforeTrades, false) || m_isLong;
    return mayHide && (unit.IsIndex || tick.volume > now.currentVolume);
}
