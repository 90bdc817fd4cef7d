#pragma once

// One lasting connection, kept alive by a heartbeat. A host that isn't reached in time is left for the next of the list.

#include "cwdatalink/CwSession.h"

class CwRequestSession final : public CwSession
{
public:
    CwRequestSession(EventLoop& loop, const CwSysConfig& config, ICwSessionSink* sink);
    ~CwRequestSession() override;

    void SendRequest(ICwSessionSink* sink, IRequest* request) override;
    bool SendRequestSync(ICwSessionSink* sink, IRequest* request) override;
    int GetState() override { return m_state; }

private:
    void OnTick() override { handle_heartbeat(); }
    void OnConnected(const Link&) override {}
    void OnUnreachable() override { m_state = CwClosed; }
    void OnTunnelRefused() override {}
    void OnAnswered(const Link& link) override { send_next_request(link); }
    void OnQueueEmpty() override {}
    void OnLetGo() override;

    void ConnectToCurrentHost();
    void StartQueue(); // with the lock
    void handle_heartbeat();
    void handle_write_heartbeat(const Link& link, const ErrorCode& error);
    int NextHost() const { return (m_currentHost + 1) % static_cast<int>(m_hosts.size()); }

    int m_ticks = 0; // seconds without a connection since the last attempt began
};
