/*
 * Polls the hosts for quotes of the watched instruments and turns what arrives into signals. Poll
 * goes through the watch list batch by batch, and a pass ends when m_cursor is back at 0. Judge
 * takes the delivered indexes, first through the radar's rules and then through the user's price
 * and formula alarms. Signals end up in bounded lists, and onSignal announces them; what was told
 * before is remembered apart from these lists, so that it isn't repeated. Indexes are valid for
 * one numbering only, and m_numbering lets a running Judge notice that they have changed.
 */
#include "data/formula/alarms/WarnEngine.h"

#include "data/formula/alarms/RadarRules.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Text.h"

#include <chrono>
#include <unordered_set>

namespace
{

constexpr int MinutesAroundSessions = 15;
constexpr std::chrono::milliseconds LongestHold { 30 }; // of the window
constexpr std::uint64_t ShortestPass = 900;             // ms: quotes are hardly newer before
constexpr bool InBackground = true;

// Only a break of a price limit can carry an order; the other kinds merely inform.
int GetAction(int kind, const WarnStockItem& item)
{
    if (kind == WarnUpBreak && item.upAction != BreakOnly)
        return item.upAction == BreakBuys ? ActionBuyAbove : ActionSellAbove;
    if (kind == WarnDownBreak && item.downAction != BreakOnly)
        return item.downAction == BreakBuys ? ActionBuyBelow : ActionSellBelow;
    return ActionNone;
}

bool HasHighPremium(const CodeRecord& code, const QuoteRecord& quote, int hundredths)
{
    // The setting is in hundredths of a per cent, and 0 turns it off. A price of 1.02 against a
    // value of 1.00 gives 200 and exceeds a setting of 150. A discount counts as much as a
    // premium.
    if (hundredths == 0 || !IsEtfCode(&code) || quote.volume <= 0 || !IsGiven(quote.iopv))
        return false;
    return std::abs(quote.last / quote.iopv - 1) * 10000 > hundredths;
}

// In the morning the main host may still serve the day before.
int GetJudgedDay(const CodeRecord& code)
{
    const bool hasOpened = GetMinuteOfDay() > GetSessionTable(code.market).sessions[0].open;
    return code.market > Shanghai || hasOpened ? GetQuoteDate(code) : g_state.tradingDate;
}

bool HasBarBegun(const CodeRecord& code, int slot, int before, int now)
{
    // For days and longer periods, and for extended markets, only a new quote leads to another
    // calculation.
    if (slot >= DaySlot || code.market > Shanghai)
        return false;
    const SessionTable& sessions = GetSessionTable(code.market);
    const int period = PeriodToCalcPeriod(slot);
    // Time alone can complete a bar: when the minute moves into the next one, a formula may give
    // another result without any new trade.
    return MinuteToBarIndex(before, period, sessions) != MinuteToBarIndex(now, period, sessions);
}

void Append(CWarnEngine::Signals& signals, const RadarSignalRecord& signal)
{
    // The oldest signal makes room.
    if (signals.size() == CWarnEngine::MostSignals)
        signals.pop_front();
    signals.push_back(signal);
    signals.back().name = GetWarnKindName(signal.kind);
}

} // namespace

void CWarnEngine::Reset()
{
    m_radar.clear();
    m_conditions.clear();
    m_bigVolumeHistory.clear();
    m_toldPrices.clear();
    m_toldFormulas.clear();
    // Stops a Judge that is waiting in its message loop, whose indexes may no longer fit.
    ++m_numbering;
    Restart();
}

void CWarnEngine::Renumber(const std::function<int(int before)>& numberOf)
{
    // Signals of another trading day aren't carried over.
    if (m_judgedDate != g_state.tradingDate)
        return Reset();
    for (Signals* signals : { &m_radar, &m_conditions, &m_bigVolumeHistory }) {
        for (RadarSignalRecord& signal : *signals)
            signal.index = static_cast<decltype(signal.index)>(numberOf(signal.index));
        // A negative number means that the instrument is gone. What was told is kept by identity
        // and not by index, so it needs no translation.
        std::erase_if(*signals, [](const RadarSignalRecord& signal) { return signal.index < 0; });
    }
    ++m_numbering;
    Restart();
}

void CWarnEngine::Restart()
{
    m_cursor = 0;
    m_hasPassed = false;
    m_extendedDue.clear();
    // The next quote of each instrument then counts as new, and its formulas are calculated again.
    // Since m_toldFormulas stays, they aren't told twice.
    m_work.clear();
    m_missingDays.ForgetRequests();
    // Deleted and set again, it is another alarm.
    std::erase_if(m_toldPrices, [](const auto& told) {
        return std::ranges::none_of(g_alarms.prices,
            [&id = told.first](const WarnStockItem& item) { return item.market == id.market && text::Field(item.code) == id.code; });
    });
}

void CWarnEngine::AddRadarUnit()
{
    // Must be asked before the unit is counted, as that alone makes the radar run. A radar already
    // running goes on with its pass.
    if (!IsRadarRunning())
        Restart();
    ++m_radarUnits;
}

bool CWarnEngine::IsRadarRunning() const { return g_settings.alarms || HasRadarUnits(); }

bool CWarnEngine::WatchesExtendedMarkets() const
{
    const auto isExtended = [](int index) { return index >= FirstExtendedIndex; };
    return (IsRadarRunning() || g_settings.conditionAlarms) && std::ranges::any_of(m_watched, isExtended);
}

// ---- Polling

IndexList WeaveWatchList(const IndexList& radar, const IndexList& own)
{
    // The share of a batch that matches the share of the whole list, but at least a quarter goes
    // to the user's own instruments. Were a batch 80 long, 20 own among 300 others would have an
    // even share of 6 and get 20; 200 among 200 get 41.
    const size_t evenShare = own.empty() ? 0 : CWarnEngine::BatchSize * own.size() / (own.size() + radar.size()) + 1;
    const size_t ownOfBatch = std::min(own.size(), std::max(evenShare, CWarnEngine::BatchSize / 4));
    IndexList woven;
    size_t nextOwn = 0;
    for (const std::int16_t index : radar) {
        if (woven.size() % CWarnEngine::BatchSize == 0) {
            // Starts again at the first when all have had their turn, so a short list of own
            // instruments is asked for several times in one pass.
            for (size_t i = 0; i < ownOfBatch; ++i)
                woven.push_back(own[nextOwn++ % own.size()]);
        }
        woven.push_back(index);
    }
    // Those that had no turn yet, which is all of them if the radar isn't running.
    for (; nextOwn < own.size(); ++nextOwn)
        woven.push_back(own[nextOwn]);
    return woven;
}

void CWarnEngine::BuildWatchList()
{
    m_watched.clear();
    std::unordered_set<int> known;
    const auto watch = [&](const CodeRecord& code) {
        const int index = g_stockTable->GetGlobalIndex(&code);
        // In the main markets, an instrument without a previous close and one that the user made
        // up have no quotes to ask for.
        const bool hasQuotes = code.market > Shanghai || (IsGiven(code.prevClose) && !IsLocalCustomCode(&code));
        if (hasQuotes && m_watched.size() < MostWatched && known.insert(index).second)
            m_watched.push_back(static_cast<std::int16_t>(index));
    };
    const auto watchScope = [&](int first, int count) {
        for (int index = first; index < first + count; ++index) {
            if (const CodeRecord* code = g_stockTable->GetCodeRecord(index); code && IsInRadarScope(*code))
                watch(*code);
        }
    };

    for (auto item = g_alarms.prices.rbegin(); item != g_alarms.prices.rend(); ++item) { // a new one is looked at right away
        if (const CodeRecord* code = g_settings.conditionAlarms ? item->FindRecord() : nullptr)
            watch(*code);
    }
    // The set of known indexes lives on, so the radar's part won't repeat an own instrument. The
    // limit on the number, however, starts afresh for that part.
    const IndexList own = std::exchange(m_watched, {});
    if (IsRadarRunning()) {
        watchScope(0, g_stockTable->GetCount(MainCount));
        watchScope(FirstExtendedIndex, g_stockTable->GetCount(ExtendedCount));
    }
    m_watched = WeaveWatchList(m_watched, own);
}

void CWarnEngine::Poll()
{
    const bool hasHost = g_bHqConnected || g_bDsConnected;
    if (!(IsRadarRunning() || g_settings.conditionAlarms) || !hasHost || !g_state.isFrameRunning || g_state.isDownloading)
        return;
    // Outside trading hours one full pass is still made; after it only extended markets keep the
    // polling going, as their hours differ.
    if (m_hasPassed && !WatchesExtendedMarkets() && !IsTradeTimeNow(MinutesAroundSessions))
        return;
    if (m_cursor == 0) {
        // The pass is over too soon to start another, but instruments left due by a busy link can
        // still be asked for.
        if (m_hasPassed && GetTickCount() - m_passBegan < ShortestPass)
            return AskExtended();
        BuildWatchList(); // for each pass, since the favourites may have changed
    }

    std::vector<wire::ListItem> main;
    size_t next = m_cursor, extended = 0;
    // Both kinds are collected in one go, and either of them can fill the batch. Indexes without a
    // record are passed over.
    for (; next < m_watched.size() && main.size() < BatchSize && extended < BatchSize; ++next) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(m_watched[next]);
        if (code && code->market > Shanghai) {
            ++extended;
            // Own instruments recur in the watch list and may still be due from an earlier batch.
            if (m_extendedDue.size() < BatchSize && std::ranges::find(m_extendedDue, m_watched[next]) == m_extendedDue.end())
                m_extendedDue.push_back(m_watched[next]);
        } else if (code)
            main.push_back(ItemOf(code));
    }
    AskExtended();

    const auto askMain = [&] { return g_quoteProtocol->RequestQuoteList(main); };
    // Only a refusal holds the cursor back. Without a connection to the main host it moves on, so
    // that the extended markets behind get their turn.
    if (!main.empty() && g_bHqConnected && !g_linkSupervisor->Request(PollTag, askMain, InBackground))
        return; // the link is busy: the same batch comes with the next tick

    if (m_cursor == 0)
        m_passBegan = GetTickCount();
    // Back at 0 the pass is complete, and the next call builds a new list. An empty list completes
    // a pass at once.
    m_cursor = next < m_watched.size() ? next : 0;
    m_hasPassed |= m_cursor == 0;
}

// Asks for the instruments of the extended markets. They stay due if their link is too busy.
void CWarnEngine::AskExtended()
{
    std::vector<wire::ExtInstrument> instruments;
    for (const int index : m_extendedDue) {
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(index))
            instruments.push_back(ExtInstrumentOf(code));
    }
    const auto ask = [&] { return g_quoteProtocol->RequestExtQuotes(instruments, true); };
    // A missing connection clears the list as well; the next pass brings its instruments up again.
    if (instruments.empty() || !g_bDsConnected || g_linkSupervisor->Request(PollTag, ask, InBackground))
        m_extendedDue.clear();
}

void CWarnEngine::Judge(const IndexList& delivered)
{
    // Renumber compares this with the trading date to decide whether the signals are still of use.
    m_judgedDate = g_state.tradingDate;
    // The radar's rules go first for the whole delivery, so that slow formulas don't hold them up.
    for (const int index : delivered) {
        if (CodeRecord* code = g_stockTable->GetCodeRecord(index))
            CheckRadarSignal(*code);
    }

    // Formulas take their time. A reply that comes in between is judged in one go, so that the loops never nest deeper.
    const int numbering = m_numbering;
    auto heldSince = std::chrono::steady_clock::now();
    for (const int index : delivered) {
        // The window has to stay responsive, so waiting messages are handled after every 30 ms of
        // work. The flag keeps a Judge that is called from there from doing the same.
        if (!m_isPumping && std::chrono::steady_clock::now() - heldSince > LongestHold) {
            m_isPumping = true;
            const bool goesOn = PumpWaitingMessages();
            m_isPumping = false;
            // After a new numbering the remaining indexes could mean other instruments.
            if (!goesOn || numbering != m_numbering)
                return;
            heldSince = std::chrono::steady_clock::now();
        }
        // Fetched again by index, because the table may have changed while messages were handled.
        if (const CodeRecord* code = g_stockTable->GetCodeRecord(index))
            CheckConditionAlarms(*code);
    }
}

// ---- The radar

bool IsWanted(const RadarSignalRecord& signal) { return signal.kind != WarnBigVolume || g_alarms.radar.findsBigVolume; }

void CWarnEngine::CheckRadarSignal(CodeRecord& code)
{
    QuoteRecord quote {};
    if (!IsRadarRunning() || !IsInRadarScope(code) || !g_stockTable->GetQuote(&code, &quote))
        return;

    const WarnKind kind = EvalRadar(code, quote, g_alarms.radar);
    if (kind != WarnNothing && StoreRadarSignal(RadarSignalRecord::Now(code, quote, kind)) && onSignal)
        onSignal(WarnList::Radar);
}

bool CWarnEngine::StoreRadarSignal(RadarSignalRecord signal)
{
    // The same event of an instrument is a repeat if either volume or price is unchanged. A high
    // that is merely held is stored once; one at a higher price with another volume is stored
    // again.
    const auto isKnownAs = [&](int kind) {
        return std::ranges::any_of(m_radar, [&](const RadarSignalRecord& old) {
            return old.index == signal.index && old.kind == kind
                && (old.volume == signal.volume || std::abs(old.price - signal.price) < LeastPrice);
        });
    };
    // The trade that completed a series is stored as that series.
    if (isKnownAs(signal.kind) || (signal.kind == WarnBigVolume && isKnownAs(WarnVolumeSeries)))
        return false;
    // Has to come after the search for repeats, since the call records the trade and would
    // otherwise count it twice.
    if (g_alarms.radar.findsSeries && RecheckRadarSignal(signal))
        signal.kind = WarnVolumeSeries;

    // Big trades that the user doesn't want to see are stored, too, so that their repeats are
    // recognised; the result only tells whether to announce the signal.
    Append(m_radar, signal);
    return IsWanted(signal);
}

// True when a big trade completes a series, which uses its trades up.
bool CWarnEngine::RecheckRadarSignal(const RadarSignalRecord& signal)
{
    if (signal.kind != WarnBigVolume)
        return false;

    m_bigVolumeHistory.push_back(signal);
    const double window = g_alarms.radar.seriesMinutes * 60.0;
    const auto secondOf = [&](const RadarSignalRecord& one) { // futures trade past midnight
        constexpr double secondsPerDay = 24 * 3600;
        return DaysBetween(ToDate(one.time), ToDate(signal.time)) * secondsPerDay + ToSecondOfDay(one.time);
    };
    // Drops old trades of all instruments: with 3 minutes, those more than 180 seconds away from
    // this one.
    std::erase_if(m_bigVolumeHistory, [&](const RadarSignalRecord& old) { return std::abs(secondOf(signal) - secondOf(old)) > window; });
    // The new trade is already among them, so with a setting of 3 the third one completes the
    // series.
    if (std::ranges::count(m_bigVolumeHistory, signal.index, &RadarSignalRecord::index) < g_alarms.radar.seriesTrades)
        return false;

    // The next series has to start from nothing instead of being completed by each further trade.
    std::erase_if(m_bigVolumeHistory, [&](const RadarSignalRecord& old) { return old.index == signal.index; });
    return true;
}

// ---- Prices and formulas

void CWarnEngine::CheckConditionAlarms(const CodeRecord& code)
{
    const WarnStockItem* item = g_settings.conditionAlarms ? FindWarnStockItem(code) : nullptr;
    QuoteRecord quote {};
    if (!item || !g_stockTable->GetQuote(&code, &quote) || !HasPrices(quote))
        return;

    // A copy, so that the test doesn't depend on an entry of the user's list while onSignal runs.
    TestPriceAlarm(code, quote, WarnStockItem(*item));
    TestFormulaAlarm(code, quote);
}

void CWarnEngine::TestPriceAlarm(const CodeRecord& code, const QuoteRecord& quote, const WarnStockItem& item)
{
    const float last = quote.last, earlier = GetEarlierPrice(code, quote), average = GetAverageLine(&code, quote);
    constexpr double hundredths = 100; // of a per cent
    // The setting is in hundredths of a per cent: 500 is exceeded by a turnover of 5.2, which
    // gives 520.
    const bool hasTurnedOver =
        item.turnover > 0 && code.floatShares > 1 && item.turnover < GetTurnoverOfLots(code, quote.volume) * hundredths;
    // While the price stays on its side it has crossed once, however often that of some minutes ago goes to and fro.
    const bool isAbove = item.crossesAverage && average + LeastPrice < last, isBelow = item.crossesAverage && last + LeastPrice < average;
    const struct
    {
        WarnKind kind;
        bool holds;
        float limit = 0;
        // Usually the same as the condition itself. For the averages it is only the side on which
        // the price lies, since the crossing holds just for a moment.
        bool lasts = holds; // until then it isn't told again
    } byFallingWeight[] = {
        { WarnPremium, HasHighPremium(code, quote, item.premium), static_cast<float>(item.premium) },
        { WarnTurnover, hasTurnedOver, static_cast<float>(item.turnover) },
        { WarnBelowAverage, isBelow && earlier > average + LeastPrice, 0, isBelow },
        { WarnAboveAverage, isAbove && earlier + LeastPrice < average, 0, isAbove },
        { WarnDownBreak, IsGiven(item.downPrice) && last <= item.downPrice + PriceRounding, item.downPrice },
        { WarnUpBreak, IsGiven(item.upPrice) && last >= item.upPrice - PriceRounding, item.upPrice },
    };

    // A quote gives one alarm at most. One that was told before, such as a turnover that stays reached all day, doesn't count: the next
    // kind has its turn.
    bool hasTold = false;
    // Goes on after an alarm was told, because the kinds that no longer last must still be reset.
    // A second one that holds isn't marked and gets its turn with the next quote.
    for (const auto& test : byFallingWeight) {
        std::optional<float>& told = m_toldPrices[IdOf(code)][test.kind];
        // Told at a limit of 10, it is due again after the price has fallen below, or once the
        // user has set another limit.
        if (!test.lasts || told != test.limit)
            told.reset();
        if (!test.holds || told || hasTold)
            continue;
        // Marked before Tell, so that it already counts as told while onSignal runs.
        told = test.limit;
        hasTold = true;
        Tell(code, quote, test.kind, GetAction(test.kind, item));
    }
}

void CWarnEngine::TestFormulaAlarm(const CodeRecord& code, const QuoteRecord& quote)
{
    // Without an enabled formula the host needn't be asked for days.
    if (std::ranges::none_of(g_alarms.formulas, [](const FormulaAlarmRecord& slot) { return slot.isEnabled != 0; }))
        return;
    // Leaves before m_work is touched, so that the quote still counts as new once the days have
    // come.
    if (!m_missingDays.Complete(code)) {
        m_hasPassed = false; // outside trading hours, too, it is looked at again
        return;
    }

    const AlarmWorkEntry now { quote.last, quote.volume, quote.serial, GetMinuteOfDay() };
    // Stores the state now and compares with the one before. An unchanged quote in the same bar
    // can't change a formula's result, so the calculation is saved.
    const AlarmWorkEntry before = std::exchange(m_work[IdOf(code)], now);
    const bool isNewQuote = std::abs(now.last - before.last) >= LeastPrice || now.volume != before.volume || now.serial != before.serial;

    int loadedPeriod = -1, barCount = 0;
    for (FormulaAlarmRecord& slot : g_alarms.formulas) {
        const int period = slot.period;
        tag_INDEXINFO* formula = slot.isEnabled ? slot.FindFormula() : nullptr;
        if (!formula || !(isNewQuote || HasBarBegun(code, period, before.minute, now.minute)))
            continue;
        // Bars are loaded only when the period differs from that of the formula calculated before;
        // neighbours with the same period share them.
        if (std::exchange(loadedPeriod, period) != period)
            barCount = m_missingDays.LoadBars(code, period);
        const ParameterValues values = slot.GetValues(*formula);
        if (barCount == 0 || !m_output.Calc(*formula, period, values, 1) || !IsSignal(m_output.Last(0)))
            continue;

        // Text and parameters are part of the identity, so a formula that was edited is another
        // alarm and may be told again on the same day.
        FormulaAlarm alarm { formula->number, period, values, g_formulas->GetText(ConditionFormula, formula->number) };
        const int day = GetJudgedDay(code);
        // Notes the day and compares it with the one noted before: a formula is told once a day
        // for each instrument, even if its condition comes and goes.
        if (std::exchange(m_toldFormulas[std::move(alarm)][IdOf(code)], day) == day)
            continue;
        Tell(code, quote, WarnFirstFormula + formula->number, ActionNone);
        loadedPeriod = -1; // whoever was told may have used the engine
    }
}

void CWarnEngine::Tell(const CodeRecord& code, const QuoteRecord& quote, int kind, int action)
{
    RadarSignalRecord signal = RadarSignalRecord::Now(code, quote, kind);
    signal.action = action;
    // Stored first, so that whoever is told finds the signal in the list.
    Append(m_conditions, signal);
    if (onSignal)
        onSignal(WarnList::Conditions);
}
