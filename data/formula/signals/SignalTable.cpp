/*
 * Keeps the latest signal record for each pair of instrument and kind, and answers which slots of
 * it are set. A timer asks the host from m_nextKey onwards; the reply goes through ReadReply to
 * ParseReply, and as long as the host has more, the next request follows at once. Records lie in
 * m_records in order of first arrival, with m_places leading from the pair to the position. Clear
 * has to reset both together with the key, and does so after each login. Lists and single lookups
 * are computed from the records on demand, and m_updates tells viewers when to look again.
 */
#include "data/formula/signals/SignalTable.h"

#include "data/frame/FrameEvents.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <cstring>
#include <utility>

namespace
{

constexpr std::string_view mainForceKind = "QZV_ZLXG";
// Indexed by SignalList: the first two lists read the same kind and differ in the slots they test.
constexpr std::string_view kindsOfLists[] = { mainForceKind, mainForceKind, "BHH_X", "BHH_L", "BHH_X_BLOCK", "BHH_L_BLOCK" };

// Positions in SignalRecord::values. First and last names bound the ranges that FirstSet walks, so
// a renumbered slot also moves what the searches cover.
enum Slot {
    ShortBuySlot = 0,
    LastShortSlot = 3,
    MediumBuySlot = 4,
    LastMediumSlot = 7,
    LiftedSlot = 8,
    ShakenOutSlot = 9,
    RaidSlot = 10,
    AgainstTrendSlot = 11,
    ReboundSlot = 12,
    LastMainForceSlot = 13,
    FirstPatternSlot = 15,
    LastPatternSlot = 20,
    PioneerSlot = 21,
};
// Indexed by slot. An empty name marks a slot that searches with onlyNamed pass over.
constexpr const char* slotNames[LastPatternSlot + 1] = {
    "短线买入", "短线卖出", "", "", "中线买入", "中线卖出", "", "", "主力拉抬", "洗盘结束", "游击涨停", "逆势强牛", "超跌反弹", "", "",
    "势如破竹", "强势渐显", "步步为营", "绝地反击", "回戈一击", "蓄势冲关",
};

// The first that is set, from one slot to the other in either direction.
int FirstSet(const SignalRecord* record, int from, int to, bool onlyNamed = false)
{
    // Both ends are included: from 13 to 8 the step is -1 and the loop stops on reaching 7. A null
    // record gives -1 at once, so callers may pass the result of Find unchecked.
    const int step = from <= to ? 1 : -1;
    for (int slot = from; record && slot != to + step; slot += step) {
        if (record->IsSet(slot) && (!onlyNamed || *GetSignalSlotName(slot)))
            return slot;
    }
    return -1;
}

bool IsWorthListing(const CodeRecord& code)
{
    constexpr int youngDays = 8;
    if (const std::string_view name = text::Field(code.code); name.starts_with("880"))
        return IsConfigIndexCode(name); // a block has neither a profit nor a listing date
    // With the signal service on, companies with a loss and those listed for fewer than 8 days are
    // left out: 7 days is too young, 8 is enough. The small margin keeps a profit of zero from
    // counting as a loss. Without the service nothing is held back here.
    return !g_HostOptions.signalService || !(code.finance.netProfit < -0.0001f || GetDaysSinceListing(&code) < youngDays);
}

int GetMarketIndex() { return g_stockTable->GetCodeIndex("999999", Shanghai); }

} // namespace

const char* GetSignalSlotName(int slot) { return slot >= 0 && slot < std::ssize(slotNames) ? slotNames[slot] : ""; }

// ---- From the host

void CSignalTable::Clear()
{
    // Adds 1 if there was something to clear and 0 otherwise, so viewers of an empty table aren't
    // made to redraw. The count itself isn't reset, or their stored counts could match by chance.
    m_updates += !m_records.empty();
    m_records.clear();
    m_places.clear();
    m_nextKey = 0;
}

bool CSignalTable::RequestSignals() const
{
    const auto ask = [this] { return g_quoteProtocol->RequestSignals(g_state.tradingDate, static_cast<int>(m_nextKey)); };
    return g_quoteProtocol && g_linkSupervisor && g_linkSupervisor->Request(ReplyTag, ask);
}

bool CSignalTable::ReadReply()
{
    // Sized for the largest reply before decoding, then cut to the length that was really written.
    std::string bytes(wire::MaxReplyBody, '\0');
    std::uint32_t nextKey = 0, more = 0;
    bytes.resize(static_cast<size_t>(g_quoteProtocol->DecodeSignals(bytes, &nextKey, &more)));
    if (bytes.empty())
        return false; // asking again with the same key would bring the same
    m_nextKey = nextKey;
    ParseReply(bytes);
    ++m_updates;
    // Read as a signed number: 0xFFFFFFFF becomes -1 and means that nothing follows.
    return static_cast<std::int32_t>(more) > 0;
}

// Records come packed one after another: a head of 25 bytes, then as many floats as valueCount
// says. A count of 3 makes 25 + 12 = 37 bytes. A count above 49 is taken as no values at all,
// which also keeps the copy within the struct. A record cut off at the end stops the parsing, and
// those before it stay.
void CSignalTable::ParseReply(std::string_view bytes)
{
    constexpr size_t headSize = offsetof(SignalRecord, values);
    while (bytes.size() >= headSize) {
        const auto count = static_cast<std::uint8_t>(bytes[offsetof(SignalRecord, valueCount)]);
        const size_t size = headSize + (count <= SignalRecord::MostValues ? count * sizeof(float) : 0);
        if (size > bytes.size())
            return;
        // Zeroed first, so that slots the host didn't send read as not set.
        SignalRecord record {};
        std::memcpy(&record, bytes.data(), size);
        bytes.remove_prefix(size);

        // The kind may fill all its bytes; it needs an end before it is read as a string.
        record.kind[sizeof record.kind - 1] = 0;
        const std::pair key(InstrumentId { record.market, std::string(text::Field(record.code)) }, std::string(record.kind));
        if (const auto known = m_places.find(key); known != m_places.end()) {
            // A known pair is overwritten where it stands, so an update doesn't move it to the
            // front of the lists. New pairs are appended if there is room and the stock table
            // knows the instrument.
            m_records[known->second] = record;
        } else if (m_records.size() < MostRecords && g_stockTable->FindCodeRecord(key.first.code, record.market)) {
            // The size before push_back is the position that the new record will get.
            m_places[key] = m_records.size();
            m_records.push_back(record);
        }
    }
}

// True once per change for each counter passed in, because the call also brings "seen" up to date.
bool CSignalTable::HasChangedSince(int& seen) const { return std::exchange(seen, m_updates) != m_updates; }

// ---- Of one instrument

const SignalRecord* CSignalTable::Find(int index, std::string_view kind) const
{
    // An index without an instrument gives null. The pointer returned leads into m_records, so it
    // holds until the next reply or Clear.
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    const auto found = code ? m_places.find({ IdOf(*code), std::string(kind) }) : m_places.end();
    return found == m_places.end() ? nullptr : &m_records[found->second];
}

int CSignalTable::GetIndexSignal() const
{
    constexpr int lastState = 4;
    // Searched downwards, so the highest set state wins; GetXlplSignal goes upwards and takes the
    // lowest. With slots 1 and 3 set, this gives 3 and the other 1.
    return FirstSet(Find(GetMarketIndex(), "DPNX"), lastState, 0);
}

int CSignalTable::GetXlplSignal() const
{
    constexpr int lastState = 3;
    return FirstSet(Find(GetMarketIndex(), "BHH_XLPL"), 0, lastState);
}

int CSignalTable::FindSignalSlot(int index, bool isMedium) const
{
    const SignalRecord* record = Find(index, mainForceKind);
    return isMedium ? FirstSet(record, MediumBuySlot, LastMediumSlot) : FirstSet(record, ShortBuySlot, LastShortSlot);
}

int CSignalTable::FindRecentSignal(int index, bool& isRecent) const
{
    constexpr int firstMinute = 6 * 60, recentMinutes = 10;
    const SignalRecord* record = Find(index, mainForceKind);
    // Main force slots go first, from the highest down; the remaining named ones are searched only
    // if none of them is set.
    int slot = FirstSet(record, LastMainForceSlot, LiftedSlot, true);
    if (slot < 0)
        slot = FirstSet(record, LastPatternSlot, ShortBuySlot, true);
    // The record's seconds count from 06:00: 12600 is 210 minutes later, 09:30. At 09:39 the
    // signal is recent, at 09:40 no longer. The test of the slot must stay in front, as the record
    // may be null without it.
    isRecent = slot >= 0 && GetHostDate() == g_state.tradingDate && GetMinuteOfDay() - (firstMinute + record->second / 60) < recentMinutes;
    return slot;
}

// ---- Lists

bool CSignalTable::MeetsConditions(const SignalRecord& record, int marketState) const
{
    const auto anyOf = [&record](int from, int to) { return FirstSet(&record, from, to) >= 0; };
    // One entry per market state from 0 to 3. GetIndexSignal can also return 4 or -1, and
    // SuitsMarket then fails for every record.
    const bool bySlotsOfState[] = {
        anyOf(LiftedSlot, RaidSlot), record.IsSet(RaidSlot), anyOf(RaidSlot, ReboundSlot), anyOf(LiftedSlot, RaidSlot),
    };
    const std::pair<Condition, bool> tests[] = {
        { ShortBuy, record.IsSet(ShortBuySlot) },
        { MediumBuy, record.IsSet(MediumBuySlot) },
        { BothBuys, record.IsSet(ShortBuySlot) && record.IsSet(MediumBuySlot) },
        { SuitsMarket, marketState >= 0 && marketState < std::ssize(bySlotsOfState) && bySlotsOfState[marketState] },
        { StrongPattern, anyOf(FirstPatternSlot, LastPatternSlot) },
    };
    const auto isAsked = [this](const auto& test) { return conditions[test.first]; };
    // With no condition on, nothing is listed, since all_of alone would let everything through.
    // With ShortBuy and StrongPattern on, a record needs slot 0 and one of the slots 15 to 20.
    return std::ranges::any_of(tests, isAsked)
        && std::ranges::all_of(tests, [&](const auto& test) { return test.second || !isAsked(test); });
}

bool CSignalTable::BelongsTo(const SignalRecord& record, int list, int marketState) const
{
    if (list >= 0 && list < std::ssize(kindsOfLists) && record.kind != kindsOfLists[list])
        return false;
    return list == MainForceList ? MeetsConditions(record, marketState) : record.IsSet(list == PioneerList ? PioneerSlot : 0);
}

IndexList CSignalTable::CollectSignalStocks(int list, int maximum) const
{
    IndexList found;
    // Read once, as it is the same for all records of the walk.
    const int marketState = GetIndexSignal();
    for (auto record = m_records.rbegin(); record != m_records.rend() && std::ssize(found) < maximum; ++record) {
        const CodeRecord* code =
            BelongsTo(*record, list, marketState) ? g_stockTable->FindCodeRecord(text::Field(record->code), record->market) : nullptr;
        if (code && IsWorthListing(*code))
            found.push_back(static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(code)));
    }
    return found;
}

// ---- Polling

namespace
{

constexpr int SignalTimer = 622;
constexpr unsigned tickMilliseconds = 5000;
// Six ticks of 5 seconds: one request every 30 seconds while they succeed.
constexpr int ticksBetweenRequests = 6;
int g_ticksToWait = 0;

bool MayAsk() { return g_bHqConnected && g_HostOptions.signalService && g_state.isFrameRunning && !g_state.isDownloading; }

void AskWhenDue()
{
    // A request that can't be made leaves the counter at or below zero, so the next tick tries
    // again.
    if (--g_ticksToWait <= 0 && MayAsk() && g_signalTable.RequestSignals())
        g_ticksToWait = ticksBetweenRequests;
}

void TakeReply()
{
    // ReadReply has to stand first, since the reply must be taken even when no further request is
    // allowed. If the follow-up request fails, the wait is cut short and the timer takes over at
    // its next tick.
    if (g_signalTable.ReadReply() && MayAsk() && !g_signalTable.RequestSignals())
        g_ticksToWait = 0;
}

const FrameTimer timer(SignalTimer, tickMilliseconds, AskWhenDue);
const FrameReply reply(FrameReply::MainHost, CSignalTable::ReplyTag, TakeReply);
const LifeStep beginsAnew(LifeStep::AfterLogin, 0, [] {
    g_signalTable.Clear();
    g_ticksToWait = 0;
});
const LifeStep servesLists(
    LifeStep::AfterSettings, 0, [] { g_shell.signalStocks = [](int list) { return g_signalTable.CollectSignalStocks(list); }; });

} // namespace
