// The real library file against the local financial-data host.

#include "modules/api/CwDataLink.h"
#include "platform/base/Base.h"
#include "services/ProxyHost.h"
#include "services/finance/FinanceHost.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

#include <gtest/gtest.h>

#include <future>

using namespace std::literals;

namespace
{

bool Eventually(const std::function<bool()>& isTrue)
{
    const auto end = std::chrono::steady_clock::now() + 60s;
    while (!isTrue() && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(1ms);
    // Asked once more after the loop, so a condition that comes true in the last sleep still
    // counts. It also has to stay true, since a passing state could be gone at this second look.
    return isTrue();
}

// Writes down all that it is told: "[body]" for a record, "<code>" for a status.
class CSink : public ICwSessionSink
{
public:
    void OnRecord(IReply* reply) override { Note("[" + std::string(reply->GetBody(), static_cast<size_t>(reply->GetBodyLength())) + "]"); }
    void OnStatus(int code) override { Note("<" + std::to_string(code) + ">"); }
    std::string Heard()
    {
        const std::lock_guard hold(m_lock);
        return m_heard;
    }
    // Compares only the end of what was heard. Give it the last news expected, because anything
    // that follows moves the awaited text away from the end, and the wait then runs to its time
    // limit.
    bool Hears(std::string_view end)
    {
        return Eventually([&] { return Heard().ends_with(end); });
    }
    std::function<void(const std::string& news)> reacts;

private:
    void Note(const std::string& news)
    {
        // Reacts before noting and outside the lock. A reaction may thus call the session, even if
        // that brings news to this same sink, and a test that finds the news in Heard knows its
        // reaction has finished.
        if (reacts)
            reacts(news);
        const std::lock_guard hold(m_lock);
        m_heard += news;
    }
    std::mutex m_lock;
    std::string m_heard;
};

constexpr int NobodysPort = 1;

// Gives each test its own host, proxy and engine instance. Sessions are given the addresses of
// sinks, which is why the shared sinks are members: TearDown deletes the instance before members
// are destroyed. Sinks local to a test have to last until their calls are over.
class CwEngine : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(library);
        proxy.onLink = [this](const std::string&, int port) { ledTo = port; };
        ASSERT_TRUE(host.Start() && proxy.Start());
        engine = GetProcAddressAs<decltype(&GetCwDataEnginInstance)>(library, "GetCwDataEnginInstance")();
        engine->SetTimeOut(60);
    }
    void TearDown() override { GetProcAddressAs<decltype(&DelCwDataEnginInstance)>(library, "DelCwDataEnginInstance")(); }

    CwHostRecord HostAt(int port, CwProxyType proxyType = CwNoProxy) const
    {
        CwHostRecord record {
            .host = "127.0.0.1", .proxyType = proxyType, .proxyHost = "127.0.0.1", .proxyUser = "me", .proxyPassword = "secret"
        };
        text::SetField(record.port, std::to_string(port));
        text::SetField(record.proxyPort, std::to_string(proxy.GetPort()));
        return record;
    }
    // Returns only after waiting for <1><2>, so requests sent afterwards find the session
    // connected. Its status news goes to ofSession.
    ICwRequestSession* Lasting()
    {
        const CwHostRecord record = HostAt(host.GetPort());
        ICwRequestSession* session = engine->CreateRequestSessionTo(&record, &ofSession);
        engine->Start(3);
        EXPECT_TRUE(ofSession.Hears("<1><2>"));
        return session;
    }
    ICwRequestSession* Short(const CwHostRecord& record, CSink* sink = nullptr)
    {
        ICwRequestSession* session = engine->CreateShortSessionTo(&record, sink);
        engine->Start(2);
        return session;
    }
    // The operation is a template argument, so queued and blocking requests are built alike, and
    // the result is whatever that operation returns. The request is handed back to the engine as
    // soon as the call returns, even if the answer is still to come.
    template <auto Operation = &ICwRequestSession::SendRequest>
    auto Send(ICwRequestSession* session, CSink& sink, std::string_view argument, std::uint16_t function = CFinanceHost::Echo)
    {
        const std::shared_ptr<IRequest> request(engine->CreateRequest(), [this](IRequest* old) { engine->DeleteRequest(old); });
        std::memcpy(request->GetBody(), &function, sizeof function);
        // The body is two bytes of function number and then the argument without a closing zero:
        // "last" makes 6 bytes after the head. The argument may have at most CwRequestCapacity - 2
        // characters, or the copy runs past the body.
        argument.copy(request->GetBody() + sizeof function, argument.size());
        request->GetHead()->totalLength = static_cast<int>(sizeof(CwRequestHead) + sizeof function + argument.size());
        return (session->*Operation)(&sink, request.get());
    }
    bool SendSync(ICwRequestSession* session, CSink& sink, std::string_view argument)
    {
        return Send<&ICwRequestSession::SendRequestSync>(session, sink, argument);
    }
    std::string Init(const std::string& keys)
    {
        const std::string path = folder / "cw.ini";
        files::Replace(path, "[CWSYS]\r\n" + keys);
        engine->Init(path.c_str());
        return path;
    }

    CTemporaryFolder folder;
    CFinanceHost host { folder.Path() };
    std::atomic<int> ledTo = 0; // by the proxy
    CProxyHost proxy { "me:secret", true };
    std::array<CSink, 8> sinks;
    // A list keeps the address of each group while more are added, as sessions made earlier still
    // point to theirs.
    std::list<std::array<CSink, 4>> moreSinks;
    CSink ofSession;
    const HMODULE library = LoadLibrary("DAVererav\\CwDataLink.dll");
    ICwDataEngin* engine = nullptr;
};

} // namespace

TEST_F(CwEngine, EachRequestGetsItsOwnRecordsAndOneEnd)
{
    // One reply is filled to the last byte, so the four letters after it have to come in a second
    // record under the same single <100>.
    const std::string first(CwReplyCapacity, 'a');
    files::Replace(folder / "120108000.txt", first + "rest");
    ICwRequestSession* session = Lasting();
    Send(session, sinks[0], "120108000", CFinanceHost::Table);
    Send(session, sinks[1], "");
    Send(session, sinks[2], std::string(CwRequestCapacity - 2, 'x')); // too long with its head
    Send(session, sinks[3], "last");
    ASSERT_TRUE(sinks[3].Hears("[last]<100>"));
    engine->Stop();
    EXPECT_TRUE(sinks[0].Heard() == "[" + first + "][rest]<100>");
    EXPECT_EQ(sinks[1].Heard(), "<100>");
    EXPECT_EQ(sinks[2].Heard(), "<0>");
    EXPECT_EQ(ofSession.Heard(), "<1><2><0>");
}

// PrimaryCWHost counts from 0, so 1 means the entry with the suffix 02, where nobody listens. The
// session fails there with <0>, moves to index 0 and reports <1><2> from the real host. Both
// entries name the proxy, and ledTo shows which port it was asked for last.
TEST_F(CwEngine, GoesThroughAProxyToTheSecondHostWhenTheFirstIsNotThere)
{
    Init(text::Format("TimeOut=1\r\nCWHostNum=2\r\nPrimaryCWHost=1\r\n"
                      "CWHost02=127.0.0.1\r\nCWPort02=%d\r\nProxyType02=2\r\nProxyIP02=127.0.0.1\r\nProxyPort02=%d\r\n"
                      "CWHost01=127.0.0.1\r\nCWPort01=%d\r\nProxyType01=1\r\nProxyIP01=127.0.0.1\r\nProxyPort01=%d\r\n"
                      "ProxyUser01=me\r\nProxyPass01=secret\r\nProxyUser02=me\r\nProxyPass02=secret\r\n",
        NobodysPort, proxy.GetPort(), host.GetPort(), proxy.GetPort()));
    testing::internal::CaptureStdout();
    ICwRequestSession* session = engine->CreateRequestSession(&ofSession);
    EXPECT_EQ(session->CurrentHostIndex(), 1);
    Send(session, sinks[0], "too early");
    engine->Start(2);
    EXPECT_TRUE(ofSession.Hears("<0><1><2>"));
    EXPECT_EQ(session->CurrentHostIndex(), 0);
    Send(session, sinks[1], "through");
    EXPECT_TRUE(sinks[1].Hears("[through]<100>"));
    EXPECT_TRUE(Eventually([&] { return host.CountHeartbeats() > 0; }));
    // Stopped before the capture ends, so no engine thread is still printing while the trace is
    // taken.
    engine->Stop();
    const std::string trace = testing::internal::GetCapturedStdout();

    EXPECT_EQ(sinks[0].Heard(), "<0>");
    EXPECT_EQ(ledTo, host.GetPort());
    EXPECT_NE(trace.find("handle_read_record\n"), trace.npos);
    EXPECT_EQ(trace.find("secret"), trace.npos);
}

TEST_F(CwEngine, ReadsItsHostsWithDefaultsAndMendsAWrongPrimaryOne)
{
    // Three hosts have the indexes 0 to 2, so a primary one of 3 is out of range and Init writes 0
    // back to the file.
    const std::string path = Init("CWHostNum=3\r\nPrimaryCWHost=3\r\nProxyType01=12\r\nCWHost01=" + std::string(120, 'h') + "\r\n");
    EXPECT_EQ(GetPrivateProfileInt("CWSYS", "PrimaryCWHost", -1, path.c_str()), 0);
    CwHostRecord record;
    ASSERT_TRUE(engine->CreateShortSession(nullptr)->GetCurrentHost(&record));
    EXPECT_EQ(record.host, std::string(98, 'h'));
    EXPECT_STREQ(record.port, "7722");
    EXPECT_EQ(record.proxyType, CwSocks5Proxy);
    EXPECT_STREQ(record.proxyPort, "8080");

    Init("CWHostNum=0\r\n");
    ASSERT_TRUE(engine->CreateShortSession(nullptr)->GetCurrentHost(&record));
    EXPECT_STREQ(record.host, "");
}

// Runs four faults against both kinds of session, each time with four fresh sinks. Queued requests
// learn of the fault by exactly one <0>, the blocking one by its false result alone.
TEST_F(CwEngine, AHostsFaultFailsEveryRequestOnce)
{
    using enum CFinanceHost::Fault;
    Short(HostAt(host.GetPort())); // keeps the loop running
    for (const auto fault : { HangsUp, CutsRecord, AnnouncesTooMuch, WrongCode }) {
        for (const bool isShort : { false, true }) {
            SCOPED_TRACE(static_cast<int>(fault) * 10 + isShort);
            auto& [watcher, out, waiting, blocking] = moreSinks.emplace_back();
            const CwHostRecord record = HostAt(host.GetPort());
            // A lasting session has to reach <2> before the host hangs up, so that fault is held
            // back until the connection stands. The other faults are on from the start and still
            // let the session connect.
            host.SetFault(fault == HangsUp ? None : fault);
            ICwRequestSession* session =
                isShort ? engine->CreateShortSessionTo(&record, &watcher) : engine->CreateRequestSessionTo(&record, &watcher);
            ASSERT_TRUE(isShort || watcher.Hears("<2>"));
            host.SetFault(fault);
            Send(session, out, "one");
            Send(session, waiting, "two");
            EXPECT_TRUE(out.Hears("<0>") && waiting.Hears("<0>") && watcher.Hears("<0>"));
            EXPECT_FALSE(SendSync(session, blocking, "three"));

            // Nothing more comes once the session has closed.
            session->SetSink(&ofSession);
            // ofSession gathers news over all eight rounds, so growth is measured instead of
            // looking for a <0> that an earlier round may have left.
            const size_t before = ofSession.Heard().size();
            session->Close();
            EXPECT_TRUE(Eventually([&] { return ofSession.Heard().size() > before; }));
            EXPECT_EQ(out.Heard() + waiting.Heard() + blocking.Heard(), "<0><0>");
        }
    }
}

TEST_F(CwEngine, StoppingTellsThoseWhoWaitButNotTheRequestThatIsOut)
{
    host.SetFault(CFinanceHost::Fault::Stalls);
    ICwRequestSession* session = Lasting();
    Send(session, sinks[0], "out");
    Send(session, sinks[1], "waits");
    // Until the host has counted the request it might still be in the queue, and Stop would then
    // answer it with a <0>.
    ASSERT_TRUE(Eventually([&] { return host.CountRequests() == 1; }));
    EXPECT_FALSE(SendSync(session, sinks[2], "busy"));
    engine->Stop();
    EXPECT_EQ(sinks[0].Heard(), "");
    EXPECT_EQ(sinks[1].Heard(), "<0>");
}

TEST_F(CwEngine, ASinkMaySendResetClearAndClose)
{
    files::Replace(folder / "1.txt", std::string(CwReplyCapacity * 3, 'a'));
    ICwRequestSession* session = Lasting();
    // Runs at the first of three records. ResetPending drops the other two and the end, so this
    // reaction happens once and "behind" is sent once; the size checked below is one full record
    // with its two brackets.
    sinks[0].reacts = [&](const std::string&) {
        session->ResetPending();
        Send(session, sinks[1], "behind");
    };
    sinks[1].reacts = [&](const std::string& news) {
        if (news == "<100>")
            Send(session, sinks[2], "2.txt/../1", CFinanceHost::Table);
    };
    Send(session, sinks[0], "1", CFinanceHost::Table);
    ASSERT_TRUE(sinks[2].Hears("<0>")); // the host has no such table
    EXPECT_EQ(sinks[0].Heard().size(), CwReplyCapacity + 2u);
    EXPECT_EQ(sinks[1].Heard(), "[behind]<100>");

    ICwRequestSession* other = Short(HostAt(host.GetPort()));
    sinks[3].reacts = [&](const std::string& news) {
        if (news != "<100>")
            return;
        Send(other, sinks[4], "dropped");
        // Clearing the queue is silent: "dropped" hears nothing. The sink is changed before Close,
        // so the closing <0> goes to sinks[5].
        other->ClearQueue();
        other->SetSink(&sinks[5]);
        other->Close();
    };
    Send(other, sinks[3], "first");
    ASSERT_TRUE(sinks[5].Hears("<0>"));
    Send(other, sinks[6], "again");
    EXPECT_TRUE(sinks[6].Hears("[again]<100>"));
    EXPECT_EQ(sinks[4].Heard(), "");
}

TEST_F(CwEngine, NoRequestIsLostOrMixedUpAmongThreads)
{
    constexpr int rounds = 150;
    ICwRequestSession* session = Lasting();
    testing::internal::CaptureStdout();
    std::vector<std::jthread> callers;
    for (size_t caller = 0; caller < 4; ++caller) {
        callers.emplace_back([&, caller] {
            for (int round = 0; round < rounds; ++round) {
                const std::string word = std::to_string(caller) + "/" + std::to_string(round);
                CSink blocking;
                // False is allowed here, because another caller's request may be out at that
                // moment. Only a call that succeeds has to bring its own word, and without a
                // <100>, since its end is the return.
                if (SendSync(session, blocking, word)) {
                    EXPECT_EQ(blocking.Heard(), "[" + word + "]");
                }
                Send(session, sinks[caller], word);
                ASSERT_TRUE(sinks[caller].Hears("[" + word + "]<100>"));
            }
        });
    }
    callers.clear();
    engine->Stop();
    testing::internal::GetCapturedStdout();
}

TEST_F(CwEngine, CloseReleasesACallThatWaitsForASilentHost)
{
    host.SetFault(CFinanceHost::Fault::Stalls);
    int requests = 0;
    for (ICwRequestSession* session : { Lasting(), Short(HostAt(host.GetPort())) }) {
        auto call = std::async(std::launch::async, [&] { return SendSync(session, sinks[0], "never"); });
        ++requests;
        ASSERT_TRUE(Eventually([&] { return host.CountRequests() == requests; }));
        session->Close();
        EXPECT_FALSE(call.get());
    }
}

TEST_F(CwEngine, StoppingWaitsUntilBlockingCallsHaveLeftTheirSessions)
{
    // Notes nothing, but marks when a record arrives and when its handler is left. The pause would
    // expose a Stop that returned too early.
    struct CSlowSink : CSink
    {
        void OnRecord(IReply*) override
        {
            isInside = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
            hasLeft = true;
        }
        std::atomic<bool> isInside = false, hasLeft = false;
    } slow[2];
    // Two sessions, since a single one takes no second blocking call while the first is out.
    ICwRequestSession *lasting = Lasting(), *brief = Short(HostAt(host.GetPort()));
    const auto first = std::async(std::launch::async, [&] { SendSync(lasting, slow[0], "one"); });
    const auto second = std::async(std::launch::async, [&] { SendSync(brief, slow[1], "two"); });
    ASSERT_TRUE(Eventually([&] { return slow[0].isInside && slow[1].isInside; }));
    engine->Stop();
    EXPECT_TRUE(slow[0].hasLeft && slow[1].hasLeft);
}

TEST_F(CwEngine, AShortSessionConnectsForEachRequestAndSurvivesRefusals)
{
    const CwHostRecord record = HostAt(host.GetPort(), CwHttpProxy);
    ICwRequestSession* session = engine->CreateShortSessionTo(&record, &ofSession);
    // A blocking call connects on its own before Start has been called; the two queued ones wait
    // for the engine.
    EXPECT_TRUE(SendSync(session, sinks[0], "without threads"));
    Send(session, sinks[1], "one");
    Send(session, sinks[2], "two");
    engine->Start(2);
    EXPECT_TRUE(ofSession.Hears("<1><2><1><2><1><2>"));
    EXPECT_EQ(sinks[0].Heard() + sinks[1].Heard() + sinks[2].Heard(), "[without threads][one]<100>[two]<100>");

    for (const CwProxyType type : { CwNoProxy, CwSocks5Proxy, CwHttpProxy }) {
        ICwRequestSession* refused = Short(HostAt(NobodysPort, type));
        CSink& sink = sinks[3u + type];
        EXPECT_FALSE(SendSync(refused, sink, "x"));
        Send(refused, sink, "x");
        EXPECT_TRUE(sink.Hears("<0>"));
        Send(refused, sink, "x");
        EXPECT_TRUE(sink.Hears("<0><0>"));
    }
}

TEST_F(CwEngine, InterruptEndsRunAndItsSessions)
{
    const CwHostRecord record = HostAt(host.GetPort());
    engine->CreateRequestSessionTo(&record, &ofSession);
    // Run holds its thread, so it needs one of its own. The join makes sure the closing <0> is in
    // before it is compared.
    std::jthread runner([&] { engine->Run(2); });
    EXPECT_TRUE(ofSession.Hears("<2>"));
    engine->Interrupt();
    runner.join();
    EXPECT_EQ(ofSession.Heard(), "<1><2><0>");
}

TEST_F(CwEngine, PrintsWhatAWebServerAnswers)
{
    CWebServer server([](const std::string& path) {
        return path == "/good" ? "200 OK\r\nA: b\r\n\r\n" + std::string(100000, 'x')
            : path == "/bad"   ? "none\r\n"s
                               : "404 No\r\nC: d\r\n\r\nbody"s;
    });
    const std::string address = server.Address("");
    const int port = text::ToInt(address.substr(address.rfind(':') + 1));
    for (const char* path : { "/good", "/bad", "/gone" })
        engine->HttpGet("127.0.0.1", port, text::Format("GET %s HTTP/1.0\r\n\r\n", path).c_str());
    engine->HttpGet("127.0.0.1", NobodysPort, "GET / HTTP/1.0\r\n\r\n");
    testing::internal::CaptureStdout();
    engine->Run(1); // until nothing is pending
    const std::string trace = testing::internal::GetCapturedStdout();

    for (const char* line : { "A: b\r\n\n", "Invalid response\n", "Response returned with status code 404\n", "Error: " })
        EXPECT_NE(trace.find(line), trace.npos) << line;
    // Counts the whole body of /good; this works only while no other traced text contains an x.
    EXPECT_EQ(std::ranges::count(trace, 'x'), 100000);
    EXPECT_EQ(trace.find("body"), trace.npos);
}
