#pragma once

// A quote host on this machine: the main one and the second one, which serves the extended markets, each on a port of its
// own, for as many terminals as come. It trades a made-up day at any hour, and misbehaves on demand.

#include "modules/utilkit/Network.h"
#include "modules/wire/Wire.h"
#include "quotehost/HostBehaviour.h"
#include "quotehost/HostFiles.h"
#include "quotehost/HostMarket.h"

#include <atomic>
#include <list>
#include <thread>

struct HostSettings
{
    std::uint64_t seed = 1;
    bool isSmall = false; // some hundred instruments: quick to start
    int date = 0;         // yyyymmdd, 0: today or the last trading day before
    int second = -1;      // of the day; below 0: now if the market trades for a while yet, else in the middle of the morning
    double speed = 1;     // of the clock; 0 stops it
    int mainPort = 0;     // 0: any free one
    int secondPort = 0;
    bool isPublic = false;  // else it listens to this machine alone
    std::string folder;     // of files that it hands out; those it lacks are made up
    int financePort = 0;    // of the host of financial data beside it; 0: there is none
    int proxyPort = 0;      // of the proxy beside it; 0: there is none
    std::string proxyLogin; // "user:password"; empty: it asks for none
    HostBehaviour behaviour;
};

class CQuoteHost
{
public:
    explicit CQuoteHost(const HostSettings& settings);
    ~CQuoteHost() { Stop(); }

    bool Start(); // false when a port can't be had; see Failure
    void Stop();  // returns when every link is closed
    const std::string& Failure() const { return m_failure; }
    int MainPort() const { return m_listeners[0].port; }
    int SecondPort() const { return m_listeners[1].port; }

    CHostClock& Clock() { return m_clock; }
    CHostMarket& Market() { return m_market; }
    HostBehaviour Behaviour() const;
    void SetBehaviour(const HostBehaviour& behaviour);
    void DropLinks(); // as when the host is restarted; it goes on listening

    // Body of the answer, before it is scrambled and packed. Faults are not applied.
    std::string Answer(std::string_view requestBody);

    int LinkCount() const;
    int RequestCount(std::uint16_t type) const; // received since the start

private:
    struct Listener
    {
        int socket = -1;
        int port = 0;
        std::thread thread;
    };
    struct Link
    {
        int socket = -1;
        std::atomic<bool> isDone = false;
        std::thread thread;
    };

    bool Listen(Listener& listener, int port);
    void AcceptLinks(Listener& listener);
    void RemoveDoneLinks();

    void Serve(int socket);
    bool ReadRequest(int socket, bool isFirst, RequestHeader& header, std::string& body);
    bool Reply(int socket, const RequestHeader& request, std::uint16_t type, std::string body, const HostBehaviour& behaviour);

    HostSettings m_settings;
    CHostClock m_clock;
    CHostMarket m_market;
    CHostFiles m_files;
    std::string m_failure;

    network::CStopSignal m_stop;
    Listener m_listeners[2];

    mutable std::mutex m_lock; // of what follows
    HostBehaviour m_behaviour;
    std::list<Link> m_links;
    std::map<std::uint16_t, int> m_requestCounts;
};

// The reply frame of a body: scrambled where the type asks for it, packed where that helps.
std::string MakeFrame(const RequestHeader& request, std::uint16_t type, std::string body, Packing packing);
