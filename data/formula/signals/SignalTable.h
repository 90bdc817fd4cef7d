#pragma once

// The signals that the host computes for the whole market: points to buy and sell, patterns of the main force, and the state
// of the market itself.

#include "data/store/table/InstrumentId.h"
#include "data/store/table/StockTable.h"

#include <array>
#include <map>
#include <string_view>
#include <vector>

struct [[gnu::packed]] SignalRecord
{
    static constexpr int MostValues = 49;

    std::uint8_t market;
    char code[6];
    std::uint16_t second; // after 06:00
    std::uint8_t reserved9;
    char kind[14];
    std::uint8_t valueCount;
    float values[MostValues + 1];
    std::uint8_t reserved225[15];

    bool IsSet(int slot) const { return values[slot] > 0.0001f; }
};
static_assert(sizeof(SignalRecord) == 240 && offsetof(SignalRecord, values) == 25);

enum SignalList { MainForceList, PioneerList, GatheredList, LiftedList, GatheredBlockList, LiftedBlockList };

class CSignalTable
{
public:
    static constexpr int ReplyTag = 51;
    static constexpr size_t MostRecords = 30000;

    void Clear(); // another host, or another day, counts anew
    bool RequestSignals() const;
    bool ReadReply(); // true: the host has more
    void ParseReply(std::string_view bytes);
    bool HasChangedSince(int& seen) const; // each list that shows signals keeps its own count

    // Slots; -1 where none is set.
    int GetIndexSignal() const;
    int GetXlplSignal() const;
    int FindSignalSlot(int index, bool isMedium) const;
    int FindRecentSignal(int index, bool& isRecent) const;

    IndexList CollectSignalStocks(int list, int maximum = 8000) const; // the newest first

    // An instrument has to meet all of these that are on to be in the list of the main force.
    enum Condition { ShortBuy = 1, MediumBuy, BothBuys, SuitsMarket, StrongPattern };
    std::array<bool, 10> conditions { false, false, false, false, false, true };

private:
    const SignalRecord* Find(int index, std::string_view kind) const;
    bool MeetsConditions(const SignalRecord& record, int marketState) const;
    bool BelongsTo(const SignalRecord& record, int list, int marketState) const;

    std::vector<SignalRecord> m_records;
    std::map<std::pair<InstrumentId, std::string>, size_t> m_places; // by instrument and kind
    std::uint32_t m_nextKey = 0;
    int m_updates = 0;
};

inline CSignalTable g_signalTable;

const char* GetSignalSlotName(int slot); // empty for a slot that has none
