#pragma once

// A connection for each request, always to the same host, without heartbeat or time-out.

#include "cwdatalink/CwSession.h"

class CwShortSession final : public CwSession
{
public:
    CwShortSession(EventLoop& loop, const CwSysConfig& config, ICwSessionSink* sink) : CwSession(loop, config, sink) { ArmTimer(); }
    ~CwShortSession() override;

    void SendRequest(ICwSessionSink* sink, IRequest* request) override;
    bool SendRequestSync(ICwSessionSink* sink, IRequest* request) override;
    int GetState() override { return CwConnected; } // it takes a request at any time

private:
    void OnTick() override {}
    void OnConnected(const Link& link) override { send_next_request(link); }
    void OnUnreachable() override { close(); }
    void OnTunnelRefused() override { close(); }
    void OnAnswered(const Link&) override { close_and_next_connect(); }
    void OnQueueEmpty() override { DropConnection(); }
    void OnLetGo() override { close(); }

    void StartQueue(std::unique_lock<std::mutex> hold);
    void close_and_next_connect();
    bool connect_sync(Connection& connection); // throws where the network fails

    std::atomic<bool> m_isEnding = false;
};
