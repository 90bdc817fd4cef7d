#pragma once

// CwDataLink.dll, the client of the financial-data service: get the engine, Init, create sessions, Start or Run, send,
// Stop or Interrupt, delete the engine.

#include <cstdint>

// ---- On the wire

struct [[gnu::packed]] CwRequestHead
{
    std::uint8_t ofCaller[6];
    std::int32_t totalLength; // head and body
    std::uint8_t moreOfCaller[4];
};
static_assert(sizeof(CwRequestHead) == 14);

struct [[gnu::packed]] CwReplyHead
{
    std::uint8_t ofHost[12];
    std::int32_t totalLength; // head and body
    std::uint8_t moreOfHost[4];
    std::int32_t code; // 0 to 99: another record of the answer follows
};
static_assert(sizeof(CwReplyHead) == 24);

constexpr int CwUsualPort = 7722;
constexpr int CwRequestCapacity = 10240;
constexpr int CwReplyCapacity = 61440;
constexpr int CwLastRecord = 100;
constexpr int CwRefusedRecord = -1;

enum CwProxyType : std::uint8_t { CwNoProxy = 0, CwSocks5Proxy = 1, CwHttpProxy = 2 };

struct [[gnu::packed]] CwHostRecord
{
    char port[8];
    char host[100];
    std::uint8_t proxyType;
    char proxyHost[100];
    char proxyPort[8];
    char proxyUser[100];
    char proxyPassword[100];
};
static_assert(sizeof(CwHostRecord) == 417);

// ---- Interfaces; the order of their operations is fixed

class IRequest
{
public:
    virtual ~IRequest() = default;
    virtual const CwRequestHead* GetHead() const = 0;
    virtual CwRequestHead* GetHead() = 0;
    virtual const char* GetBody() const = 0;
    virtual char* GetBody() = 0;
    virtual int GetBodyLength() const = 0; // 0 when the head's length is impossible
    virtual void Reset() = 0;              // the head alone
    virtual std::uint16_t GetFirstWord() const = 0;
    virtual int GetCapacity() const = 0;
};

class IReply
{
public:
    virtual ~IReply() = default;
    virtual const CwReplyHead* GetHead() const = 0;
    virtual CwReplyHead* GetHead() = 0;
    virtual const char* GetBody() const = 0;
    virtual char* GetBody() = 0;
    virtual int GetBodyLength() const = 0;
    virtual bool Set(const char* data, unsigned length, int code) = 0;
    virtual int GetCode() const = 0;
    virtual int GetTotalLength() const = 0;
};

// The states of a session, which its sink is told; and how a request ends.
enum CwStatus : int { CwClosed = 0, CwConnecting = 1, CwConnected = 2, CwFailed = 0, CwAnswered = 100 };

// Is called on any thread. It may send and close, but not stop the engine.
class ICwSessionSink
{
public:
    virtual ~ICwSessionSink() = default;
    virtual void OnRecord(IReply* reply) = 0; // valid during the call
    virtual void OnStatus(int code) = 0;
};

// Belongs to the engine, which deletes it in Stop or at the end of Run.
class ICwRequestSession
{
public:
    virtual ~ICwRequestSession() = default;
    virtual void SendRequest(ICwSessionSink* sink, IRequest* request) = 0;     // takes a copy
    virtual bool SendRequestSync(ICwSessionSink* sink, IRequest* request) = 0; // records, but no status
    virtual void SetSink(ICwSessionSink* sink) = 0;
    virtual void Close() = 0;
    virtual int GetState() = 0;
    virtual void ClearQueue() = 0;   // the requests that wait are dropped untold
    virtual void ResetPending() = 0; // the rest of the present answer goes to nobody
    virtual int CurrentHostIndex() = 0;
    virtual bool GetCurrentHost(CwHostRecord* host) = 0;
};

// Its loop ends for good when no session is open, so sessions are created before Start or Run.
class ICwDataEngin
{
public:
    virtual ~ICwDataEngin() = default;
    virtual void Init(const char* iniPath) = 0;
    virtual void SetTimeOut(unsigned seconds) = 0;
    virtual void Start(int threads) = 0;
    virtual void Stop() = 0;
    virtual void Run(int threads) = 0;
    virtual void Interrupt() = 0; // ends Run, from another thread
    virtual ICwRequestSession* CreateRequestSessionTo(const CwHostRecord* host, ICwSessionSink* sink) = 0;
    virtual ICwRequestSession* CreateRequestSession(ICwSessionSink* sink) = 0;
    virtual ICwRequestSession* CreateShortSessionTo(const CwHostRecord* host, ICwSessionSink* sink) = 0;
    virtual ICwRequestSession* CreateShortSession(ICwSessionSink* sink) = 0;
    virtual IRequest* CreateRequest() = 0;
    virtual void DeleteRequest(IRequest* request) = 0;
    virtual void HttpGet(const char* host, int port, const char* request) = 0; // what comes back goes to the standard output
};

extern "C" ICwDataEngin* GetCwDataEnginInstance();
extern "C" void DelCwDataEnginInstance();
