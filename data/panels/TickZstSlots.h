#pragma once

// The horizontal axis of the lightning chart: a slot for every trade, and empty ones for minutes that must show without.

#include "data/pages/ChartStates.h"
#include "data/quote/ReplyRecords.h"
#include "data/store/table/TradingTime.h"

#include <span>
#include <vector>

struct TickZstDay
{
    int date = 0;
    float reference = 0;     // its previous close
    int openInterest = 0;    // after its last trade
    bool isComplete = false; // the host has no older trades
    AdjustedPrices adjusted; // at which its prices show
    int dropped = 0;         // the host counts them, but they were no trades or are held as part of a pushed one
    std::vector<TickRecord> ticks;

    int GetNextStart() const; // of the page before those that are held
    void AddOlder(std::span<const TickRecord> page, const SessionTable& sessions);
};

struct TickZstPoint
{
    bool hasMark = false, hasLabel = false; // of the time
    bool isTrade = false;
    std::int16_t mark = 0; // 0 bought, 1 sold
    int date = 0;
    int minute = 0;
    int volume = 0;
    float price = 0, average = 0;
    int openInterest = 0;

    bool operator==(const TickZstPoint&) const = default;
};

class CTickZstSlots
{
public:
    void Begin(const CodeRecord* code, const SessionTable& sessions);
    void AddDay(const TickZstDay& day, bool hasLabels); // the oldest first
    void AddNewest(const TickZstDay& day);              // the last day, which has trades, has got one more

    int Count() const { return static_cast<int>(points.size()); }
    bool IsSessionOpen(int minute) const; // of any but the first

    std::vector<TickZstPoint> points;
    int lastTrade = -1;
    double high = 0, low = 0; // 0 without trades
    int mostInterest = 0, leastInterest = 0;

private:
    std::span<const Session> Sessions() const { return std::span(m_table.sessions).first(static_cast<size_t>(CountSessions(m_table))); }
    void BuildTimeMarks();
    bool IsMarkMinute(int minute) const;
    TickZstPoint SlotOf(const TickZstDay& day, int minute, bool hasLabels) const;
    void AddTrades(const TickZstDay& day, std::span<const TickRecord> ticks);
    void SetInterest(TickZstPoint& point, int interest);
    void AddTrade(TickZstPoint point, const TickRecord& tick, const AdjustedPrices& adjusted);

    const CodeRecord* m_code = nullptr;
    double m_priceUnit = 0;
    SessionTable m_table {};
    std::vector<int> m_minutes; // of trading, and the close
    std::vector<int> m_marks;

    // Of the last day so far
    bool m_hasLabels = false;
    size_t m_nextMinute = 0; // of m_minutes
    int m_runningMinute = 0;
    double m_amount = 0, m_volume = 0;
    float m_average = 0;
};
