#pragma once
// Polls the watched instruments, judges their quotes and keeps what the radar and the alarms have noticed.

#include "data/formula/alarms/AlarmSettings.h"
#include "data/formula/alarms/MissingDays.h"
#include "data/formula/alarms/WarnSignal.h"
#include "data/store/table/InstrumentId.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <utility>

class CWarnEngine
{
public:
    static constexpr int PollTimer = 8;
    static constexpr int PollTag = 43;
    static constexpr size_t BatchSize = 80;
    static constexpr size_t MostSignals = 2000;    // of each list: then the oldest makes room
    using Signals = std::deque<RadarSignalRecord>; // oldest first

    void Reset();
    // What was told today stays, so that it is not told again; with another trading day all is forgotten.
    void Renumber(const std::function<int(int before)>& numberOf);
    void Restart(); // after a change of switches or settings, and with a new link: looks at everything again, also outside trading hours

    // The radar runs for a unit that shows it, even while it is switched off.
    void AddRadarUnit();
    void RemoveRadarUnit() { --m_radarUnits; }
    bool HasRadarUnits() const { return m_radarUnits > 0; }
    bool IsRadarRunning() const;
    bool WatchesExtendedMarkets() const; // they have a link of their own, which is open only when something asks for it

    void Poll();
    void Judge(const IndexList& delivered); // may handle messages
    void TakeMissingDays(int channel) { m_missingDays.Take(channel); }
    void CheckRadarSignal(CodeRecord& code);
    void CheckConditionAlarms(const CodeRecord& code);

    const Signals& GetSignals(WarnList list) const { return list == WarnList::Radar ? m_radar : m_conditions; }

    std::function<void(WarnList list)> onSignal;

private:
    // How an instrument stood when its formulas last ran.
    struct AlarmWorkEntry
    {
        float last = 0;
        int volume = 0;
        int serial = 0;
        int minute = 0;
    };

    // Set otherwise, or with another text, it is another alarm.
    struct FormulaAlarm
    {
        int number = 0;
        int period = 0;
        ParameterValues values {};
        std::string text;
        auto operator<=>(const FormulaAlarm&) const = default;
    };

    void BuildWatchList();
    void AskExtended();
    bool StoreRadarSignal(RadarSignalRecord signal); // true when the user is to be told
    bool RecheckRadarSignal(const RadarSignalRecord& signal);
    void TestPriceAlarm(const CodeRecord& code, const QuoteRecord& quote, const WarnStockItem& item);
    void TestFormulaAlarm(const CodeRecord& code, const QuoteRecord& quote);
    void Tell(const CodeRecord& code, const QuoteRecord& quote, int kind, int action);

    Signals m_radar, m_conditions, m_bigVolumeHistory;
    std::map<InstrumentId, std::map<int, std::optional<float>>> m_toldPrices; // by kind, while it lasts: at the limit that was set
    std::map<FormulaAlarm, std::map<InstrumentId, int>> m_toldFormulas;       // on which day
    IndexList m_watched;
    IndexList m_extendedDue; // of the batches so far; they have a link of their own
    size_t m_cursor = 0;
    bool m_hasPassed = false; // once through the whole list
    std::uint64_t m_passBegan = 0;
    int m_radarUnits = 0;
    int m_numbering = 0;  // counts the times that the instruments were numbered anew
    int m_judgedDate = 0; // the trading day of the signals
    bool m_isPumping = false;
    std::map<InstrumentId, AlarmWorkEntry> m_work;
    CMissingDays m_missingDays;
    CFormulaOutput m_output;
};

inline CWarnEngine g_warnEngine;

// Big trades are kept for the series that they may make, also where the user doesn't want to see them.
bool IsWanted(const RadarSignalRecord& signal);

// One pass of the polling. The radar's takes its time, in which a price may cross and come back: so every batch begins
// with some of the user's own instruments, which take turns.
IndexList WeaveWatchList(const IndexList& radar, const IndexList& own);
