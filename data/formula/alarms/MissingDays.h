#pragma once
// Day bars that have not been downloaded yet, from the host. Alarms judge while nobody is there to download them, and would compare
// today with the last day that the file has.

#include "data/records/HistoryRecords.h"
#include "data/store/table/InstrumentId.h"

#include <map>
#include <vector>

class CMissingDays
{
public:
    static constexpr int ReplyTag = 300; // above 255: the link sends it in its turn, like those of charts

    bool Complete(const CodeRecord& code);                // true when every day before that of its quote is known; else the host is asked
    void Take(int channel);                               // its answer
    void ForgetRequests();                                // a lost link owes their answers for ever
    int LoadBars(const CodeRecord& code, int slot) const; // hands all bars to the formula engine; the answer is their number

private:
    struct Days
    {
        bool IsAwaited() const;

        int today = 0;             // when it was asked for them
        std::uint16_t request = 0; // 0 once it is answered
        std::uint64_t askedAt = 0;
        std::vector<DayRecord> bars;
    };

    std::map<InstrumentId, Days> m_days;
    std::uint16_t m_request = 0;
};
