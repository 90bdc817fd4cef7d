#pragma once

// The other ends of a link, in the test's hands: a host that answers only what and when it is told.

#include "data/quote/ReplyReader.h"
#include "modules/utilkit/Network.h"
#include "modules/wire/Requests.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>

// Accepts links on a free port of this machine; each is served by a thread until the peer goes.
class CTestListener
{
public:
    using Serve = std::function<void(int socket, const network::CStopSignal& stop)>; // the socket is closed afterwards

    explicit CTestListener(Serve serve);
    ~CTestListener();

    int Port() const { return m_port; }
    int GetAccepted() const { return m_accepted; }

private:
    void Accept();

    Serve m_serve;
    int m_socket = -1;
    int m_port = 0;
    std::atomic<int> m_accepted = 0;
    network::CStopSignal m_stop;
    std::list<std::thread> m_links;
    std::thread m_thread;
};

struct TestRequest
{
    RequestHeader header;
    std::string body;
    std::uint16_t Type() const;
};

// A reply as it lies on the wire.
std::string ReplyFrame(const RequestHeader& request, std::string_view body, bool packed = false);

// Keeps every request of one link; the test answers them.
class CTestHost
{
public:
    CTestHost();
    ~CTestHost();

    int Port() const { return m_listener->Port(); }
    size_t GetCount();
    TestRequest Get(size_t number);
    bool WaitFor(size_t requests, int milliseconds = 60000);
    void Send(std::string_view bytes); // whatever they are
    void Answer(size_t number, std::string_view body) { Send(ReplyFrame(Get(number).header, body)); }
    void Drop();

private:
    void Serve(int socket, const network::CStopSignal& stop);

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::vector<TestRequest> m_requests;
    int m_socket = -1;
    std::unique_ptr<CTestListener> m_listener; // the last to come, the first to go
};
