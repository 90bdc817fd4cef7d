// What stands beside and over the day: earlier days, and other instruments on the chart's own minutes.

#include "data/pages/ChartStates.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingDates.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace
{

// Floor for the divisor in OverlayToPrice, so that an overlay without a previous close doesn't
// cause a division by zero.
constexpr float none = 0.0001f;

// Views the day's records as raw bytes for the cache to fill in place. The span owns nothing, and
// size must not exceed the bytes of the array.
std::span<char> BytesOf(ZstDay& day, size_t size) { return { reinterpret_cast<char*>(day.data()), size }; }

// Clamped so that the result can serve as a record count for a ZstDay. Zero means that no minute
// has begun, so callers who subtract one must check for -1.
int ElapsedOf(const CodeRecord* code) { return std::clamp(GetCodeElapsedMinutes(code), 0, ZstDayRoom); }

} // namespace

// ---- Overlays

std::vector<CodeRecord*> CZstUnit::ChooseOverlayCodes() const
{
    // The order of adding matters: an instrument's position here becomes its slot in m_overlays,
    // and once ZstOverlays are chosen later ones are dropped.
    std::vector<CodeRecord*> chosen;
    // Filters out failed lookups, the chart's own instrument and duplicates, so the callers below
    // may pass on whatever a search returned.
    const auto add = [&](CodeRecord* code) {
        if (code && code != Code && chosen.size() < ZstOverlays && std::ranges::find(chosen, code) == chosen.end())
            chosen.push_back(code);
    };
    const auto byIndex = [](int index) {
        return index < 0 ? nullptr : index < FirstExtendedIndex ? g_stockTable->GetCodeRecord(index) : g_stockTable->GetDsRecord(index);
    };
    const auto addPicked = [&](const ChartStates::Instrument& one) { add(g_stockTable->FindCodeRecord(one.code, one.market)); };
    if (IsSmallChart(Style) || !TakesOverlays())
        return chosen;
    if (Value > 0) {
        // Over a past day only the index of the instrument's market can be laid.
        if (g_settings.pastIndexOverlay && !IsExtended)
            add(g_stockTable->FindCodeRecord(Market == Shenzhen ? "399001" : "999999", Market));
        return chosen;
    }
    // Here the partner alone counts. Without one the list stays empty, and the automatic and
    // picked overlays further down are not considered.
    if (IsDsClass3Tl) {
        if (g_zstOptions.spreadPartner)
            addPicked(*g_zstOptions.spreadPartner);
        return chosen;
    }
    // A set of bits, so several kinds may be on at once. They are tried in the order market index,
    // industry index, underlying, which decides who gets the room.
    const int automatic = g_charts.autoOverlays;
    if (automatic & OverlayMarketIndex)
        add(byIndex(GetBenchmarkIndex(Code)));
    if (automatic & OverlayIndustryIndex)
        add(byIndex(GetConfiguredIndexOfCode(Code)));
    if (automatic & OverlayUnderlying && IsKind12Or1) {
        for (const RelationRecord& related : g_stockTable->GetRelatedCodes(Code)) {
            if (IsAShareKind(GetCodeKind(related.market, related.code)))
                add(g_stockTable->FindCodeRecord(text::Field(related.code), related.market));
        }
    }
    // The user's own picks count only while no automatic kind is switched on.
    if (automatic == 0)
        std::ranges::for_each(g_charts.intradayOverlays, addPicked);
    return chosen;
}

// Takes on the chosen overlays. Those that were there before keep the minutes they have.
void CZstUnit::UpdateOverlays()
{
    const std::vector<CodeRecord*> chosen = ChooseOverlayCodes();
    m_overlayCount = static_cast<int>(chosen.size());
    for (size_t i = 0; i < m_overlays.size(); ++i) {
        ZstOverlay& overlay = m_overlays[i];
        CodeRecord* code = i < chosen.size() ? chosen[i] : nullptr;
        // A slot is kept only if the same instrument stands in the same slot. Over a past day it
        // is rebuilt even then, because its minutes belong to one date and Value may have changed.
        if (overlay.code == code && Value == 0)
            continue;
        // Clears the quote, the minutes and the awaited flag together. A slot that gets an
        // instrument then gets both buffers, which LoadOverlays relies on when it dereferences
        // received unchecked.
        overlay = {};
        if (!code)
            continue;
        overlay.code = code;
        overlay.received = std::make_unique<ZstDay>();
        overlay.aligned = std::make_unique<ZstDay>();
    }
    ReadOverlayQuotes();
}

void CZstUnit::ReadOverlayQuotes()
{
    // Over a past day the previous close comes out of the cache in LoadOverlays, and a live quote
    // would overwrite it.
    if (Value > 0)
        return;
    for (int i = 0; i < m_overlayCount; ++i) {
        ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        if (!overlay.code)
            continue;
        g_stockTable->GetQuote(overlay.code, &overlay.quote);
        // Without a previous close the open stands in, so that changes can still be reckoned.
        if (!IsGiven(overlay.quote.prevClose))
            overlay.quote.prevClose = overlay.quote.open;
        // The overlay's newest minute is kept up to date from its quote, as the chart's own is.
        const int last = ElapsedOf(overlay.code) - 1;
        // A given first price is the sign that the day's minutes have been loaded. Without it, a
        // lone price from the quote would sit in an otherwise empty day. With 35 minutes elapsed,
        // last is 34; before the first minute it is -1.
        if (last < 0 || !overlay.received || !IsGiven((*overlay.received)[0].price) || !IsGiven(overlay.quote.last))
            continue;
        (*overlay.received)[static_cast<size_t>(last)].price = overlay.quote.last;
        // Only the received minutes were changed, so the aligned copy has to be made again.
        AlignOverlayMinutes(overlay);
    }
}

// Tries the cheapest source first: minutes already held, then the cache, then the server. With
// sendRequests false it makes do with the first two and leaves the rest empty.
void CZstUnit::LoadOverlays(bool sendRequests)
{
    for (int i = 0; i < m_overlayCount; ++i) {
        ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        if (!overlay.code)
            continue;
        // When asking anew the flag is dropped first and set again only where a request goes out
        // and its minutes are still to come. Otherwise an earlier wait stays in force.
        overlay.isAwaited = overlay.isAwaited && !sendRequests;
        if (IsGiven((*overlay.received)[0].price)) {
            AlignOverlayMinutes(overlay);
            if (!sendRequests)
                continue; // else it is asked for anew with the chart: a day may have begun, or minutes have been missed
        }
        const bool isExtended = g_stockTable->IsDsRecord(overlay.code);
        DsQuoteExtraRecord extra {};
        g_stockTable->GetDsQuote(overlay.code, nullptr, nullptr, &extra);
        // Goes both ways: for today's minutes of an extended instrument it carries the day's date
        // in, and for a past day it brings the previous close out.
        std::int32_t stamp = Value == 0 && isExtended ? extra.date : 0;
        if (Value > 0 && ReadIntradayCache(overlay.code, Value, &stamp, BytesOf(*overlay.received, IntradayBlockSize))) {
            // For a past day the stamp holds the bits of a float, not a number to convert:
            // 1092616192 (0x41200000) means 10.0.
            overlay.quote.prevClose = std::bit_cast<float>(stamp);
            AlignOverlayMinutes(overlay);
            continue;
        }
        // Today's block has another size for ordinary instruments than for extended ones, while
        // past days are read with the same size for both.
        if (Value == 0 && IsOffline()
            && ReadIntradayCache(
                overlay.code, 0, &stamp, BytesOf(*overlay.received, isExtended ? IntradayBlockSize : IntradayTodayBlockSize))) {
            AlignOverlayMinutes(overlay);
            continue;
        }
        // The connection that counts is that of the overlay's market, which may differ from the
        // chart's.
        if (!sendRequests || !g_quoteProtocol || !(isExtended ? g_bDsConnected : g_bHqConnected))
            continue;
        if (Value > 0) {
            overlay.isAwaited = true;
            // The slot is added to the reply number, so that replies for several overlays can be
            // told apart.
            BeginRequest(ReplyPastOverlay + i);
            g_quoteProtocol->RequestHistoryMinuteData(overlay.code, Value);
            continue;
        }
        BeginRequest((isExtended ? ReplyExtOverlay : ReplyOverlay) + i);
        // Goes in as the number of minutes elapsed. What the request leaves in it decides below
        // whether a reply has to be waited for.
        int count = ElapsedOf(overlay.code);
        const SessionTable sessions = GetSessionsOf(overlay.code);
        if (isExtended)
            g_quoteProtocol->RequestExtMinuteData(overlay.code, &count, overlay.received->data(), &sessions, extra.date);
        else
            g_quoteProtocol->RequestMinuteData(overlay.code, &count, overlay.received->data(), &sessions);
        overlay.isAwaited = count <= 0; // else all minutes were in the cache
        if (!overlay.isAwaited)
            AlignOverlayMinutes(overlay);
    }
}

// Puts the overlay's minutes below those of the chart by the time of day, since the two markets may trade at different hours.
void CZstUnit::AlignOverlayMinutes(ZstOverlay& overlay)
{
    // Until the first price has come nothing is done, and the aligned minutes stay as they were.
    if (!overlay.code || !overlay.received || !IsGiven((*overlay.received)[0].price))
        return;
    const SessionTable sessions = GetSessionsOf(overlay.code);
    // A past day is complete, so all its trading minutes count; today only those elapsed do.
    const int count = Value > 0 ? CountTradeMinutes(sessions) : ElapsedOf(overlay.code);
    ZstDay& received = *overlay.received;
    // Works in place: numbers the minutes and carries the last price over gaps, so 10, missing,
    // missing, 11 becomes 10, 10, 10, 11. The first price is known to be given, so there is
    // something to carry.
    for (int i = 0; i < std::min(count, ZstDayRoom); ++i) {
        ZstMinuteRecord& minute = received[static_cast<size_t>(i)];
        minute.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, sessions));
        if (i > 0 && !IsGiven(minute.price))
            minute.price = received[static_cast<size_t>(i - 1)].price;
    }
    ZstDay& aligned = *overlay.aligned;
    // With equal sessions the same index means the same minute in both days, and a plain copy will
    // do.
    if (std::memcmp(&sessions, &Sessions, sizeof sessions) == 0) {
        aligned = received;
        return;
    }
    // Both run forward in time, so one pass finds all minutes.
    aligned.fill({});
    // Moves up only on a match. A chart minute at which the overlay doesn't trade leaves it in
    // place, so the next search starts from the last match and skips nothing.
    int at = 0;
    for (int i = 0; i < m_minuteCount; ++i) {
        const int minute = BarIndexToMinute(i, 1, Sessions);
        const auto matches = [&](int record) {
            // Compared by time of day, since minutes past midnight may be counted on: with 1440
            // minutes to a day, 1500 and 60 are both 01:00.
            return received[static_cast<size_t>(record)].minute % MinutesPerDay == minute % MinutesPerDay;
        };
        int found = at;
        while (found < count && !matches(found))
            ++found;
        ZstMinuteRecord& target = aligned[static_cast<size_t>(i)];
        if (found < count) {
            target = received[static_cast<size_t>(found)];
            at = found;
        } else if (i == 0) {
            // Gives the carrying below a start if the chart opens at a minute the overlay doesn't
            // have.
            target.price = received[0].price;
        }
        // While the overlay's market is closed its last price runs on as a level line.
        if (i > 0 && !IsGiven(target.price))
            target.price = aligned[static_cast<size_t>(i - 1)].price;
        // Replaces the overlay's own minute number, which may differ by whole days, with that of
        // the chart.
        target.minute = static_cast<std::int16_t>(minute);
    }
}

float CZstUnit::GetOverlayBase(const ZstOverlay& overlay) const
{
    // Today's previous close is looked up in the table first, with the one in the overlay's quote
    // as fallback. For a past day only the latter applies.
    float base = Value > 0 ? overlay.quote.prevClose : g_stockTable->GetPrevClose(overlay.code);
    if (!IsGiven(base))
        base = overlay.quote.prevClose;
    // On this axis the centre need not be the previous close. Scaling the base cancels the centre
    // in OverlayToPrice: with close 10, centre 10.5 and base 20 the base becomes 21, and an
    // overlay price of 22 lands at 22 * 10.5 / 21 = 11, which is 10 per cent above the close.
    if (Value == 0 && g_charts.intradayAxis == FullAxis && IsGiven(m_quote.prevClose))
        base *= static_cast<float>(m_axisCentre) / m_quote.prevClose;
    return base;
}

// Where a price of the overlay stands on the chart's axis: by its change against its own previous close, or as it is if both
// instruments have similar prices.
double CZstUnit::OverlayToPrice(const ZstOverlay& overlay, float price) const
{
    const auto value = static_cast<double>(price);
    // With centre 10 and base 50, an overlay price of 51 lands at 10.2, 2 per cent up on both
    // scales.
    return m_absoluteOverlay ? value : value * m_axisCentre / static_cast<double>(std::max(GetOverlayBase(overlay), none));
}

bool CZstUnit::IsAbsoluteOverlay() const
{
    // Real prices are used only if all priced overlays are near enough; a single one too far away
    // puts them all on the relative scale. Without any priced overlay the answer is false as well.
    if (Value > 0 || !IsDsClass3Tl)
        return false;
    constexpr double farAway = 10; // per cent
    bool isPriced = false;
    for (int i = 0; i < m_overlayCount; ++i) {
        const ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        const auto base = overlay.code ? static_cast<double>(GetOverlayBase(overlay)) : 0;
        if (!overlay.HasPrices() || !IsGiven(base) || !IsGiven(m_axisCentre))
            continue;
        isPriced = true;
        const double distance = std::abs(base - m_axisCentre) * 100 / m_axisCentre;
        // With centre 4000 a base of 3900 is 2.5 per cent away and passes, while 3500 is 12.5 per
        // cent away and fails. A base equal to the centre may fail too: for it both scales give
        // the same price.
        if (distance < 0.0001 || distance > farAway)
            return false;
    }
    return isPriced;
}

bool CZstUnit::IsArbitrageShown() const
{
    // The absolute scale is required because the band compares the two instruments by their
    // prices, not by their changes.
    return !IsEmbedded() && !Option2 && IsDsClass3Tl && g_charts.spread.hasBand && m_absoluteOverlay && m_overlayCount > 0;
}

// The difference between a future and the instrument laid over it, minute by minute.
void CZstUnit::CalcArbitrageSeries()
{
    // Only the first overlay is the partner. Its aligned minutes are used, so index i means the
    // same time in both series.
    if (!IsDsClass3Tl || m_overlayCount == 0 || !m_overlays[0].HasPrices())
        return;
    const ZstDay& partner = *m_overlays[0].aligned;
    for (size_t i = 0; i < static_cast<size_t>(m_minuteCount); ++i) {
        // Prices of 4010 and 4000 give a ratio of 1.0025 or a difference of 10. Where the partner
        // has no price, the ratio keeps its former value, but the difference becomes 0.
        if (g_charts.spread.isRatio)
            m_ratios[i] = IsGiven(partner[i].price) ? m_today[i].price / partner[i].price : m_ratios[i];
        else
            m_ratios[i] = IsGiven(partner[i].price) ? m_today[i].price - partner[i].price : 0;
    }
}

// ---- Earlier days

void CZstUnit::NormaliseDay(ZstDay& minutes) const
{
    // Changes the records in place and must run once per loaded day, since a second run would
    // divide an index's volumes again. Missing averages take that of the minute before.
    for (int i = 0; i < std::min(m_minutesPerDay, ZstDayRoom); ++i) {
        ZstMinuteRecord& minute = minutes[static_cast<size_t>(i)];
        if (IsIndex)
            minute.volume /= IndexVolumeUnit;
        if (i > 0 && !IsGiven(minute.average))
            minute.average = minutes[static_cast<size_t>(i - 1)].average;
    }
}

void CZstUnit::LoadEarlierDays(bool sendRequests, bool areDatesAsked)
{
    // Day m_extraDays is the newest one. Without its date there is nothing to count back from, so
    // all earlier days are emptied.
    if (m_extraDays == 0 || GetDayDate(m_extraDays) <= 0) {
        for (ZstEarlierDay& day : m_days)
            day = {};
        return;
    }
    const bool isOnline = sendRequests && !IsOffline();
    // If this asks for the trading dates, the days below are marked as awaited but not requested
    // yet, as the list of dates may still change. Passing areDatesAsked as true skips the
    // question.
    const bool awaitsDates = isOnline && !areDatesAsked && RequestTradingDates(ReplyTradingDates);
    int i = m_extraDays;
    for (const int date : GetTradingDatesBefore(Code, GetDayDate(m_extraDays), m_extraDays)) {
        // Filled from the newest day backwards: with three extra days the first date goes to slot
        // 2, then 1, then 0. The list must therefore run from late to early and hold no more than
        // m_extraDays dates.
        ZstEarlierDay& day = m_days[static_cast<size_t>(--i)];
        day = { date, 0, std::make_unique<ZstDay>() };
        std::int32_t stamp = 0;
        if (ReadIntradayCache(Code, date, &stamp, BytesOf(*day.minutes, IntradayBlockSize))) {
            day.prevClose = std::bit_cast<float>(stamp);
            NormaliseDay(*day.minutes);
        } else if (isOnline) {
            // Set even if the request is held back for the dates, so that AskAgainForOthers still
            // counts the day as outstanding.
            day.isAwaited = true;
            if (awaitsDates)
                continue;
            BeginRequest(ReplyEarlierDay + i);
            if (IsExtended)
                g_quoteProtocol->RequestExtHistoryMinuteData(Code, date);
            else
                g_quoteProtocol->RequestHistoryMinuteData(Code, date);
        }
    }
}

void CZstUnit::AskAgainForOthers()
{
    // Both questions are settled before anything is sent, because loading changes the flags they
    // read.
    const bool awaitsDay = std::ranges::any_of(m_days, &ZstEarlierDay::isAwaited);
    const bool awaitsOverlay =
        std::ranges::any_of(std::span(m_overlays).first(static_cast<size_t>(m_overlayCount)), &ZstOverlay::isAwaited);
    // Nothing counts as lost until the chart's own data is ready.
    if (!m_lostOthers.IsLost(m_dataReady && (awaitsDay || awaitsOverlay || m_awaitedPanes.any()), IsExtended ? 1 : 0))
        return;
    // Goes through all earlier days again, not just the awaited ones; those found in the cache
    // cost no request.
    if (awaitsDay)
        LoadEarlierDays(true);
    if (awaitsOverlay)
        LoadOverlays(true);
    for (size_t pane = 0; pane < m_awaitedPanes.size(); ++pane) {
        if (m_awaitedPanes[pane])
            RequestPane(static_cast<int>(pane));
    }
}
