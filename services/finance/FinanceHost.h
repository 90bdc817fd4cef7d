#pragma once

// A host of the financial-data service. A request's body is a function (16 bits) and its argument. The answer comes in
// records whose codes count per cent, and whose heads begin with the caller's first six bytes. A table that the host doesn't
// have is an empty answer; what it doesn't understand is refused by an empty record of code -1, at which clients hang up.

#include "services/finance/Listener.h"

#include <atomic>
#include <cstdint>

class CFinanceHost
{
public:
    enum Function : std::uint16_t {
        Echo = 1,
        Table = 2, // by its number in digits
    };
    enum class Fault { None, HangsUp, Stalls, CutsRecord, AnnouncesTooMuch, WrongCode };

    using Tables = std::function<std::string(int number)>; // empty for one that there isn't; called on any thread

    explicit CFinanceHost(Tables tables = {});
    explicit CFinanceHost(const std::string& folder); // its files NUMBER.txt

    bool Start(int port = 0) { return m_listener.Start(port); }
    void Stop() { m_listener.Stop(); }
    int GetPort() const { return m_listener.GetPort(); }
    void SetFault(Fault fault) { m_fault = fault; }

    int CountRequests() const { return m_requests; }
    int CountHeartbeats() const { return m_heartbeats; }

private:
    void Serve(CListener::Peer peer);
    std::optional<std::string> Answer(std::string_view body) const;

    const Tables m_tables;
    std::atomic<Fault> m_fault = Fault::None;
    std::atomic<int> m_requests = 0, m_heartbeats = 0;
    CListener m_listener;
};
