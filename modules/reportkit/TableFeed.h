#pragma once

// Brings the tables of the installation up to date from a host of the financial-data service, in the background, once. They
// come into a folder of their own: all that the installation's definitions name, also where there are none yet. The table of
// the days that the others hold is asked for first and written last: where it has not changed nothing is fetched, and an update
// that was cut short begins anew the next time.

#include "modules/api/CwDataLink.h"
#include "modules/reportkit/DataEngine.h"
#include "platform/base/Clock.h"
#include "platform/base/Modules.h"

#include <atomic>
#include <set>

class CTableFeed : public ICwSessionSink
{
public:
    // The configuration names the hosts in its section [CWSYS]; without one nothing is asked.
    CTableFeed(
        std::shared_ptr<CDataEngine> tables, const std::string& installFolder, std::string newFolder, const std::string& configuration);
    ~CTableFeed();
    CTableFeed(const CTableFeed&) = delete;
    CTableFeed& operator=(const CTableFeed&) = delete;

    bool IsDue() const;               // it began long enough ago for another one to find newer tables
    std::string TellProgress() const; // to a user who has no tables yet; empty when all that will come is there

    static inline std::atomic<int> edition = 0; // of the tables: another number once newer ones are all there

    void OnRecord(IReply* reply) override;
    void OnStatus(int code) override;

private:
    enum class Stage { NoHost, Connecting, Fetching, Unreachable, Ended };

    void Ask();
    void End();
    void Keep(const std::string& table);
    void PutOff(); // until the next connection, after the others; the second time it is given up

    const std::time_t m_began = clocks::Now();
    const std::shared_ptr<CDataEngine> m_tables;
    const std::string m_folder, m_oldDates;
    std::string m_newDates;
    std::vector<int> m_wanted; // the last is asked for next
    std::set<int> m_putOff;
    bool m_isWaiting = false;
    bool m_isComplete = true;
    std::string m_received;
    std::atomic<Stage> m_stage = Stage::NoHost;
    std::atomic<int> m_came = 0;
    const int m_count;
    const bool m_hasOlder; // tables without that of the days: an update was cut short

    const HMODULE m_library;
    ICwDataEngin* m_engine = nullptr;
    ICwRequestSession* m_session = nullptr;
};
