// What stands beside and over the day: earlier days, and other instruments on the chart's own minutes.

#include "data/pages/ChartPair.h"
#include "data/pages/ChartStates.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/history/IntradayCache.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingDates.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstMinutes.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

namespace
{

constexpr float none = 0.0001f;

std::span<char> BytesOf(ZstDay& day, size_t size) { return { reinterpret_cast<char*>(day.data()), size }; }

int ElapsedOf(const CodeRecord* code) { return std::clamp(GetCodeElapsedMinutes(code), 0, ZstDayRoom); }

// When a minute of trade ends. Before a break BarIndexToMinute tells when trade goes on, which differs between markets.
int GetEndOfMinute(int record, const SessionTable& sessions) { return BarIndexToMinute(record - 1, 1, sessions) + 1; }

} // namespace

// ---- Overlays

std::vector<CodeRecord*> CZstMinutes::ChooseOverlayCodes() const
{
    std::vector<CodeRecord*> chosen;
    const auto add = [&](CodeRecord* code) {
        if (code && code != m_unit.Code && chosen.size() < ZstOverlays && std::ranges::find(chosen, code) == chosen.end())
            chosen.push_back(code);
    };
    const auto byIndex = [](int index) {
        return index < 0 ? nullptr : index < FirstExtendedIndex ? g_stockTable->GetCodeRecord(index) : g_stockTable->GetDsRecord(index);
    };
    const auto addPicked = [&](const InstrumentId& one) { add(g_stockTable->FindCodeRecord(one.code, one.market)); };
    if (IsSmallChart(m_unit.Style) || !TakesOverlays())
        return chosen;
    if (m_unit.Value > 0) {
        // Over a past day only the index of the instrument's market can be laid.
        if (g_settings.pastIndexOverlay && !m_unit.IsExtended)
            add(g_stockTable->FindCodeRecord(m_unit.Market == Shenzhen ? "399001" : "999999", m_unit.Market));
        return chosen;
    }
    if (const InstrumentId* partner = m_unit.Code ? FindPartner(*m_unit.Code) : nullptr)
        addPicked(*partner);
    if (m_unit.IsSpreadFuture()) {
        if (g_zstOptions.spreadPartner)
            addPicked(*g_zstOptions.spreadPartner);
        return chosen;
    }
    const int automatic = g_charts.autoOverlays;
    if (automatic & OverlayMarketIndex)
        add(byIndex(GetBenchmarkIndex(m_unit.Code)));
    if (automatic & OverlayIndustryIndex)
        add(byIndex(GetConfiguredIndexOfCode(m_unit.Code)));
    if (automatic & OverlayUnderlying && m_unit.IsWarrant()) {
        for (const RelationRecord& related : g_stockTable->GetRelatedCodes(m_unit.Code)) {
            if (IsAShareKind(GetCodeKind(related.market, related.code)))
                add(g_stockTable->FindCodeRecord(text::Field(related.code), related.market));
        }
    }
    if (automatic == 0)
        std::ranges::for_each(g_charts.intradayOverlays, addPicked);
    return chosen;
}

// Takes on the chosen overlays. Those that were there before keep the minutes they have.
void CZstMinutes::UpdateOverlays()
{
    const std::vector<CodeRecord*> chosen = ChooseOverlayCodes();
    m_overlayCount = static_cast<int>(chosen.size());
    for (size_t i = 0; i < m_overlays.size(); ++i) {
        ZstOverlay& overlay = m_overlays[i];
        CodeRecord* code = i < chosen.size() ? chosen[i] : nullptr;
        if (overlay.code == code && m_unit.Value == 0)
            continue;
        overlay = {};
        if (!code)
            continue;
        overlay.code = code;
        overlay.received = std::make_unique<ZstDay>();
        overlay.aligned = std::make_unique<ZstDay>();
    }
    ReadOverlayQuotes();
}

void CZstMinutes::ReadOverlayQuotes()
{
    if (m_unit.Value > 0)
        return;
    for (int i = 0; i < m_overlayCount; ++i) {
        ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        if (!overlay.code || overlay.pastDay > 0 || HasBegunNextDay(overlay))
            continue;
        g_stockTable->GetQuote(overlay.code, &overlay.quote);
        if (!IsGiven(overlay.quote.prevClose))
            overlay.quote.prevClose = overlay.quote.open;
        // The overlay's newest minute is kept up to date from its quote, as the chart's own is.
        const int last = ElapsedOf(overlay.code) - 1;
        if (last < 0 || !overlay.received || !IsGiven((*overlay.received)[0].price) || !IsGiven(overlay.quote.last))
            continue;
        (*overlay.received)[static_cast<size_t>(last)].price = overlay.quote.last;
        AlignOverlayMinutes(overlay);
    }
}

void CZstMinutes::FollowOverlays()
{
    ReadOverlayQuotes();
    const auto needsOtherDay = [this](const ZstOverlay& one) { return one.code && FindPastDayOf(one) != one.pastDay; };
    if (std::ranges::any_of(std::span(m_overlays).first(static_cast<size_t>(m_overlayCount)), needsOtherDay))
        LoadOverlays(true);
}

void CZstMinutes::LoadOverlays(bool sendRequests)
{
    for (int i = 0; i < m_overlayCount; ++i) {
        ZstOverlay& overlay = m_overlays[static_cast<size_t>(i)];
        if (!overlay.code)
            continue;
        overlay.isAwaited = overlay.isAwaited && !sendRequests;
        const int pastDay = FindPastDayOf(overlay);
        if (std::exchange(overlay.pastDay, pastDay) != pastDay)
            overlay.received->fill({});
        if (IsGiven((*overlay.received)[0].price)) {
            AlignOverlayMinutes(overlay);
            if (!sendRequests || pastDay > 0)
                continue; // else it is asked for anew with the chart: a day may have begun, or minutes have been missed
        }
        const bool isExtended = g_stockTable->IsDsRecord(overlay.code);
        DsQuoteExtraRecord extra {};
        g_stockTable->GetDsQuote(overlay.code, nullptr, nullptr, &extra);
        std::int32_t stamp = pastDay == 0 && isExtended ? extra.date : 0;
        if (pastDay > 0 && ReadIntradayCache(overlay.code, pastDay, &stamp, BytesOf(*overlay.received, IntradayBlockSize))) {
            overlay.quote.prevClose = std::bit_cast<float>(stamp);
            AlignOverlayMinutes(overlay);
            continue;
        }
        if (pastDay == 0 && IsOffline()
            && ReadIntradayCache(
                overlay.code, 0, &stamp, BytesOf(*overlay.received, isExtended ? IntradayBlockSize : IntradayTodayBlockSize))) {
            AlignOverlayMinutes(overlay);
            continue;
        }
        if (!sendRequests || !g_quoteProtocol || !(isExtended ? g_bDsConnected : g_bHqConnected))
            continue;
        if (m_unit.Value == 0 && !IsQuoteNew(overlay.code)) // the page's own rounds would bring it much later, and none after the close
            AskForQuote(overlay.code, ReplyOverlayQuote + i);
        if (pastDay > 0) {
            overlay.isAwaited = true;
            const auto host = m_unit.Ask(ReplyPastOverlay + i);
            isExtended ? host->RequestExtHistoryMinuteData(overlay.code, pastDay) : host->RequestHistoryMinuteData(overlay.code, pastDay);
            continue;
        }
        int count = ElapsedOf(overlay.code);
        const SessionTable sessions = GetSessionsOf(overlay.code);
        if (isExtended)
            m_unit.Ask(ReplyExtOverlay + i)->RequestExtMinuteData(overlay.code, &count, overlay.received->data(), &sessions, extra.date);
        else
            m_unit.Ask(ReplyOverlay + i)->RequestMinuteData(overlay.code, &count, overlay.received->data(), &sessions);
        overlay.isAwaited = count <= 0; // else all minutes were in the cache
        if (!overlay.isAwaited)
            AlignOverlayMinutes(overlay);
    }
}

int CZstMinutes::GetOverlayDate(const ZstOverlay& overlay)
{
    DsQuoteExtraRecord extra {};
    g_stockTable->GetDsQuote(overlay.code, nullptr, nullptr, &extra);
    return extra.date > 0 ? extra.date : g_state.tradingDate;
}

// Gold begins its next day at night, while a share shows the last one until the morning.
bool CZstMinutes::HasBegunNextDay(const ZstOverlay& overlay)
{
    const int shown = GetDayDate(m_extraDays);
    if (m_unit.Value > 0 || shown == 0 || GetElapsedMinutes() < GetWholeDay())
        return false;
    const int date = GetOverlayDate(overlay);
    const int opening = GetSessionsOf(overlay.code).sessions[0].open + (date > shown ? MinutesPerDay : 0);
    return date >= shown && opening >= m_unit.Sessions.sessions[3].close;
}

// The overlay's day to which the hours of the chart's belong; 0: its running one.
int CZstMinutes::FindPastDayOf(const ZstOverlay& overlay)
{
    if (!HasBegunNextDay(overlay))
        return m_unit.Value;
    return GetTradingDatesBefore(overlay.code, GetOverlayDate(overlay), 1).front();
}

// Puts the overlay's minutes below those of the chart by the time of day, since the two markets may trade at different hours.
void CZstMinutes::AlignOverlayMinutes(ZstOverlay& overlay)
{
    if (!overlay.code || !overlay.received)
        return;
    ZstDay& received = *overlay.received;
    if (!IsGiven(received[0].price) && overlay.pastDay == 0)
        received[0].price = overlay.quote.prevClose; // where it stands before its first trade, and from where it follows its quotes
    if (!IsGiven(received[0].price))
        return;
    ZstDay& aligned = *overlay.aligned;
    const SessionTable sessions = GetSessionsOf(overlay.code);
    const int count = overlay.pastDay > 0 ? CountTradeMinutes(sessions) : ElapsedOf(overlay.code);
    for (int i = 0; i < std::min(count, ZstDayRoom); ++i) {
        ZstMinuteRecord& minute = received[static_cast<size_t>(i)];
        minute.minute = static_cast<std::int16_t>(GetEndOfMinute(i, sessions));
        if (i > 0 && !IsGiven(minute.price))
            minute.price = received[static_cast<size_t>(i - 1)].price;
    }
    if (overlay.pastDay > 0 && m_unit.Value == 0) // its quote is of the next day
        overlay.quote.last = received[static_cast<size_t>(std::min(count, ZstDayRoom) - 1)].price;
    if (std::memcmp(&sessions, &m_unit.Sessions, sizeof sessions) == 0) {
        aligned = received;
        return;
    }
    // Both run forward in time, so one pass finds all minutes.
    aligned.fill({});
    int at = 0;
    int first = m_minuteCount; // of the chart's minutes in which the overlay was traded, too
    int before = m_unit.Sessions.sessions[0].open;
    for (int i = 0; i < m_minuteCount; ++i) {
        const int minute = GetEndOfMinute(i, m_unit.Sessions);
        const auto isSinceBefore = [&](int record) {
            const int age = (minute - received[static_cast<size_t>(record)].minute + 2 * MinutesPerDay) % MinutesPerDay;
            return age < minute - before;
        };
        int found = at;
        while (found < count && !isSinceBefore(found))
            ++found;
        while (found + 1 < count && isSinceBefore(found + 1)) // it may have been traded during a break of the chart's market
            ++found;
        ZstMinuteRecord& target = aligned[static_cast<size_t>(i)];
        if (found < count) {
            target = received[static_cast<size_t>(found)];
            at = found;
            first = std::min(first, i);
        } else if (i > 0) {
            target.price = aligned[static_cast<size_t>(i - 1)].price;
        }
        target.minute = static_cast<std::int16_t>(minute);
        before = minute;
    }

    // Before its first minute it stands at its previous close, and on the evening after its day at the last price of that.
    const bool hasEnded = first == m_minuteCount && count >= CountTradeMinutes(sessions);
    const float close = hasEnded ? received[static_cast<size_t>(count - 1)].price : overlay.quote.prevClose;
    for (ZstMinuteRecord& minute : std::span(aligned).first(static_cast<size_t>(first)))
        minute.price = IsGiven(close) ? close : received[0].price;
}

// The difference between a future and the instrument laid over it, minute by minute.
void CZstMinutes::CalcArbitrageSeries()
{
    if (!m_unit.IsSpreadFuture())
        return;
    if (m_overlayCount == 0 || !m_overlays[0].HasPrices())
        return m_ratios.fill(0);
    const ZstDay& partner = *m_overlays[0].aligned;
    for (size_t i = 0; i < static_cast<size_t>(m_minuteCount); ++i) {
        if (g_charts.spread.isRatio)
            m_ratios[i] = IsGiven(partner[i].price) ? m_today[i].price / partner[i].price : m_ratios[i];
        else
            m_ratios[i] = IsGiven(partner[i].price) ? m_today[i].price - partner[i].price : 0;
    }
}

// ---- Earlier days

void CZstMinutes::NormaliseDay(ZstEarlierDay& day) const
{
    const auto minutes = std::span(*day.minutes).first(static_cast<size_t>(std::clamp(GetWholeDay(), 0, ZstDayRoom)));
    RepairVolumes(minutes);
    float before = 0;
    for (ZstMinuteRecord& minute : minutes) {
        if (!IsGiven(minute.average))
            minute.average = before;
        before = minute.average;
    }
    RecalcAverageLine(minutes, day.prevClose);

    day.adjusted = GetAdjustedPrices(m_unit.Code, day.date, GetDayDate(m_extraDays));
    const auto adjust = [&day](float price) { return IsGiven(price) ? static_cast<float>(day.adjusted.At(price)) : 0; };
    day.prevClose = adjust(day.prevClose);
    for (ZstMinuteRecord& minute : minutes) {
        minute.price = adjust(minute.price);
        minute.average = adjust(minute.average);
        if (HasIopv())
            minute.iopv = adjust(minute.iopv);
    }
}

void CZstMinutes::LoadEarlierDays(bool sendRequests, bool areDatesAsked)
{
    if (m_extraDays == 0 || GetDayDate(m_extraDays) <= 0) {
        for (ZstEarlierDay& day : m_days)
            day = {};
        return;
    }
    const bool isOnline = sendRequests && !IsOffline();
    const bool awaitsDates = isOnline && !areDatesAsked && m_unit.RequestTradingDates(ReplyTradingDates);
    int i = m_extraDays;
    for (const int date : GetTradingDatesBefore(m_unit.Code, GetDayDate(m_extraDays), m_extraDays)) {
        ZstEarlierDay& day = m_days[static_cast<size_t>(--i)];
        day = { date, 0, std::make_unique<ZstDay>() };
        std::int32_t stamp = 0;
        if (ReadIntradayCache(m_unit.Code, date, &stamp, BytesOf(*day.minutes, IntradayBlockSize))) {
            day.prevClose = std::bit_cast<float>(stamp);
            NormaliseDay(day);
        } else if (isOnline) {
            day.isAwaited = true;
            if (awaitsDates)
                continue;
            const auto host = m_unit.Ask(ReplyEarlierDay + i);
            m_unit.IsExtended ? host->RequestExtHistoryMinuteData(m_unit.Code, date) : host->RequestHistoryMinuteData(m_unit.Code, date);
        }
    }
}

void CZstMinutes::AskAgainForOthers()
{
    const bool awaitsDay = std::ranges::any_of(m_days, &ZstEarlierDay::isAwaited);
    const bool awaitsOverlay =
        std::ranges::any_of(std::span(m_overlays).first(static_cast<size_t>(m_overlayCount)), &ZstOverlay::isAwaited);
    if (!m_lostOthers.IsLost(m_dataReady && (awaitsDay || awaitsOverlay || m_awaitedPanes.any()), m_unit.IsExtended ? 1 : 0))
        return;
    if (awaitsDay)
        LoadEarlierDays(true);
    if (awaitsOverlay)
        LoadOverlays(true);
    for (size_t pane = 0; pane < m_awaitedPanes.size(); ++pane) {
        if (m_awaitedPanes[pane])
            RequestPane(static_cast<int>(pane));
    }
}
