// One link and a host that answers only when the test says so.

#include "data/ids/Messages.h"
#include "data/quote/QuoteProtocol.h"
#include "tests/data/quote/TestPeers.h"
#include "tests/data/quote/TestWindows.h"

namespace
{

// Runs a quote connection against a test host on this machine and checks what it sends, holds back
// or refuses. The link reports through window messages, which OnMessage turns into m_connected and
// m_replies; the tests wait for those with RunUntil and answer requests by their number at the
// host. In these tests Send gives 0 for a request that is accepted or quietly dropped, and -1 for
// one that is refused. Pacing and request ids are tested at the end without a link.
const std::string Nothing(wire::EmptyReplyBody, '\0');

class Connection : public testing::Test
{
protected:
    Connection()
    {
        g_ProxySettings = {};
        g_hCommWnd = g_hConnectDlg =
            m_windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM lParam) { return OnMessage(message, wParam, lParam); });
        g_quoteConnections[0] = &m_link;
        g_onLinkLost = [this](int) { ++m_lost; };
    }
    ~Connection() override
    {
        // Closed while everything that the link may call still exists: members are destroyed in
        // reverse order, so onReply and m_replies would go before m_link does.
        m_link.Close();
        g_quoteConnections[0] = nullptr;
        g_hCommWnd = g_hConnectDlg = 0;
        g_onLinkLost = {};
        g_ProxySettings = {};
    }

    LRESULT OnMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam)
    {
        // The workers start only after the connect has been completed, and m_connected needs both
        // steps to succeed.
        if (message == WM_QUOTE_CONNECT_DONE)
            m_connected = CompleteQuoteConnect(static_cast<int>(lParam), static_cast<int>(wParam)) && m_link.StartWorkers();
        if (message == WM_QUOTE_REPLY) {
            m_replies.push_back(g_replies[0].header.routingTag);
            if (onReply)
                onReply();
        }
        return 0;
    }

    void Connect()
    {
        // A test may connect twice, and the old true would end the wait at once.
        m_connected = false;
        m_link.SetHost("127.0.0.1", m_host.Port());
        ASSERT_EQ(m_link.Connect(), 1);
        ASSERT_TRUE(m_windows.RunUntil([&] { return m_connected; }));
    }

    int Send(int tag, int priority = 1, std::uint16_t type = 4)
    {
        return m_link.SendRequest({ .tag = tag, .isBackground = priority == 2 }, &type, sizeof type);
    }
    bool WaitForReplies(size_t count)
    {
        return m_windows.RunUntil([&] { return m_replies.size() >= count; });
    }

    CTestWindows m_windows;
    CTestHost m_host;
    CQuoteConnection m_link { 0 };
    bool m_connected = false;
    int m_lost = 0;
    std::vector<int> m_replies;
    std::function<void()> onReply;
};

} // namespace

TEST_F(Connection, SendsQueuedRequestsOneAfterTheOther)
{
    EXPECT_EQ(Send(1), -1); // not connected yet
    Connect();
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(Send(300 + i), 0);
    for (size_t i = 0; i < 3; ++i) {
        ASSERT_TRUE(m_host.WaitFor(i + 1));
        // Gives a request that is sent too early 20 ms to show up; a check made at once would miss
        // it.
        m_windows.RunFor(20);
        EXPECT_EQ(m_host.GetCount(), i + 1) << "the next one waits for the reply";
        const auto request = m_host.Get(i);
        EXPECT_EQ(+request.header.linkKind, wire::MainHostLink);
        EXPECT_EQ(+request.header.routingTag, 300 + i);
        m_host.Answer(i, Nothing);
    }
    EXPECT_TRUE(WaitForReplies(3));
    EXPECT_EQ(m_replies, (std::vector<int> { 300, 301, 302 }));
}

TEST_F(Connection, DropsWhatDoesNotFitTheQueue)
{
    Connect();
    Send(1);
    // With this request unanswered, the queue can't drain while the loop fills it.
    ASSERT_TRUE(m_host.WaitFor(1));
    const auto before = g_bytesRequested.load();
    for (int i = 0; i < CQuoteConnection::QueueSlots + 5; ++i)
        EXPECT_EQ(Send(2), 0);
    EXPECT_EQ(m_link.GetQueueLength(), CQuoteConnection::QueueSlots);
    // The five beyond the last slot are answered with 0 but not counted. A request that is kept
    // adds two bytes, the size of its type.
    EXPECT_EQ(g_bytesRequested - before, 2u * CQuoteConnection::QueueSlots);
    m_link.SetQueueLength(0);
    EXPECT_EQ(m_link.GetQueueLength(), 0);
}

TEST_F(Connection, LetsFiveImmediateRequestsOutAndNoBackgroundOneBesideThem)
{
    Connect();
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(Send(100 + i), 0);
    EXPECT_EQ(Send(105), -1);
    ASSERT_TRUE(m_host.WaitFor(5));
    for (size_t i = 0; i < 5; ++i)
        m_host.Answer(i, Nothing);
    ASSERT_TRUE(WaitForReplies(5));
    // One background request goes once the five are answered, a second is refused while the first
    // is open, and the user's 42 still passes beside it.
    EXPECT_EQ(Send(40, 2), 0);
    EXPECT_EQ(Send(41, 2), -1);
    EXPECT_EQ(Send(42), 0);
}

// A slow host would answer nothing but refreshes.
TEST_F(Connection, WhatTheUserOpensComesBeforeRefreshes)
{
    Connect();
    const auto start = GetTickCount();
    // The request really is sent here. If it is accepted, the check passes only when the time
    // since the start of the test excuses it, as may happen on a slow machine.
    const auto mustWait = [&] { return Send(41, 2) == -1 || GetTickCount() - start > 3000; }; // then refreshes go on all the same
    EXPECT_EQ(Send(40, 2), 0);
    EXPECT_EQ(Send(100), 0);
    ASSERT_TRUE(m_host.WaitFor(2));
    m_host.Answer(1, Nothing);
    ASSERT_TRUE(WaitForReplies(1));
    EXPECT_TRUE(mustWait()) << "the refresh before is still under way";
    m_host.Answer(0, Nothing);
    ASSERT_TRUE(WaitForReplies(2));

    Send(300);
    ASSERT_TRUE(m_host.WaitFor(3));
    // 301 waits in the queue behind 300, and that is what holds the refresh back: once 301 has
    // gone out, 41 is accepted although 301 has no reply yet.
    Send(301);
    EXPECT_TRUE(mustWait()) << "what was opened isn't";
    m_host.Answer(2, Nothing);
    ASSERT_TRUE(m_host.WaitFor(4));
    EXPECT_TRUE(m_windows.RunUntil([&] { return m_link.GetQueueLength() == 0; }));
    EXPECT_EQ(Send(41, 2), 0);
}

TEST_F(Connection, KeepsTheNewestPageRequestOfTheUser)
{
    constexpr int PageTag = 10;
    Connect();
    EXPECT_EQ(Send(PageTag, 1, 1341), 0);
    ASSERT_TRUE(m_host.WaitFor(1));
    // 1342 waits behind 1341 and is later replaced by 1397, so the host sees two requests and not
    // three.
    EXPECT_EQ(Send(PageTag, 1, 1342), 0);
    EXPECT_EQ(Send(PageTag, 2, 1396), -1); // a background request neither goes nor takes the place
    EXPECT_EQ(Send(PageTag, 1, 1397), 0);  // the newest does
    m_host.Answer(0, Nothing);
    ASSERT_TRUE(m_host.WaitFor(2));
    EXPECT_EQ(m_host.Get(1).Type(), 1397);
    m_host.Answer(1, Nothing);
    ASSERT_TRUE(WaitForReplies(2));
    EXPECT_EQ(Send(PageTag, 1, 1341), 0);
    EXPECT_TRUE(m_host.WaitFor(3));
}

TEST_F(Connection, CanBeClosedInsideTheHandlingOfAReplyWhoseBytesStay)
{
    Connect();
    Send(1);
    ASSERT_TRUE(m_host.WaitFor(1));
    bool isSame = false;
    onReply = [&] {
        m_link.Close();
        // Time for a receiver that still runs to write the next reply over the first.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        isSame = std::string_view(g_replies[0].body, 3) == "one";
    };
    const auto header = m_host.Get(0).header;
    // Sent in one piece, so that the other two replies follow right behind the one whose handling
    // closes the link.
    m_host.Send(ReplyFrame(header, "one") + ReplyFrame(header, "two") + ReplyFrame(header, "three"));
    ASSERT_TRUE(WaitForReplies(1));
    EXPECT_TRUE(isSame);
    m_windows.RunFor(20);
    EXPECT_EQ(m_replies.size(), 1u);
    EXPECT_EQ(m_lost, 0); // nobody is told of a link that the program closed itself
    EXPECT_FALSE(m_link.IsStarted());

    onReply = {};
    Connect();
    Send(7);
    ASSERT_TRUE(m_host.WaitFor(2));
    m_host.Answer(1, Nothing);
    EXPECT_TRUE(WaitForReplies(2));
}

TEST_F(Connection, EndsWhenTheHostDiesOrTalksNonsense)
{
    // The third fault is a frame that is cut off: its body has 1000 characters, but the link ends
    // after 700 bytes of the frame.
    const std::function<void()> faults[] = {
        [&] { m_host.Drop(); },
        [&] { m_host.Send("HTTP/1.1 400 Bad Request\r\n\r\n"); },
        [&] { m_host.Send(ReplyFrame({}, std::string(1000, 'x')).substr(0, 700)), m_host.Drop(); },
    };
    for (const auto& fault : faults) {
        // The host keeps counting over the rounds, so the wait is for one more than before.
        const size_t before = m_host.GetCount();
        Connect();
        Send(1);
        ASSERT_TRUE(m_host.WaitFor(before + 1));
        const int lost = m_lost;
        fault();
        EXPECT_TRUE(m_windows.RunUntil([&] { return m_lost == lost + 1; }));
        EXPECT_FALSE(m_link.IsStarted());
        EXPECT_EQ(Send(1), -1);
        m_link.SetQueueLength(0);
    }
}

TEST_F(Connection, IsCalledOffWhileItWaitsForAHostThatDoesNotAnswer)
{
    // A proxy that takes the link and never says a word.
    CTestListener silent([](int socket, const network::CStopSignal& stop) {
        network::WaitReadable(socket, network::In(60000), &stop);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    g_ProxySettings.hasProxy = 1;
    g_ProxySettings.proxyPort = silent.Port();
    text::SetField(g_ProxySettings.proxyAddress, "127.0.0.1");
    m_link.SetHost("127.0.0.1", m_host.Port());
    ASSERT_EQ(m_link.Connect(), 1);
    // Close has to fall into the wait for the proxy's answer, not before the link to the proxy
    // exists.
    ASSERT_TRUE(m_windows.RunUntil([&] { return silent.GetAccepted() == 1; }));
    const auto start = GetTickCount();
    m_link.Close();
    EXPECT_LT(GetTickCount() - start, 5000u); // the wait itself would last 14 seconds
    EXPECT_FALSE(m_link.IsConnecting());
}

TEST(RequestPacing, GivesUpRepliesThatNeverCome)
{
    CRequestPacing pacing;
    pacing.QueuedSent(1000);
    // A reply counts as lost when more than LostAfter has passed, not at that very moment.
    EXPECT_FALSE(pacing.IsQueuedReady(1000 + CRequestPacing::LostAfter));
    EXPECT_TRUE(pacing.IsQueuedReady(1001 + CRequestPacing::LostAfter));

    for (int i = 0; i < 5; ++i)
        pacing.ImmediateSent(false, 2000 + static_cast<std::uint64_t>(i) * 1000);
    EXPECT_FALSE(pacing.MaySendImmediate(false, 10000));
    // The request of 2000 is lost by now, which leaves four under way and room for one of the
    // user's. A background request has to wait until the last one, of 6000, is lost too.
    EXPECT_TRUE(pacing.MaySendImmediate(false, 2001 + CRequestPacing::LostAfter));
    EXPECT_FALSE(pacing.MaySendImmediate(true, 2001 + CRequestPacing::LostAfter));
    EXPECT_TRUE(pacing.MaySendImmediate(true, 7000 + CRequestPacing::LostAfter));

    using Page = CRequestPacing::Page;
    EXPECT_EQ(pacing.AskForPage(false, 50000), Page::SendNow);
    pacing.PageSent(false, 50000);
    EXPECT_EQ(pacing.AskForPage(false, 50001), Page::Keep);
    EXPECT_FALSE(pacing.IsPageDue(50000 + CRequestPacing::LostAfter));
    EXPECT_TRUE(pacing.IsPageDue(50001 + CRequestPacing::LostAfter)); // what waited goes without the lost reply
}

TEST(RequestIds, CountFromOneAndNeverReachZero)
{
    std::uint16_t counter = 0;
    EXPECT_EQ(MakeRequestId(&counter, KindComView), 2049);
    for (int i = 0; i < 1022; ++i)
        MakeRequestId(&counter, KindComView);
    // Numbers run from 1 to 1023 above 2048. After 1 + 1022 calls the counter is at 3071; the next
    // call gives 2049 and skips 2048, whose number would be zero.
    EXPECT_EQ(counter, 2048 + 1023);
    EXPECT_EQ(MakeRequestId(&counter, KindComView), 2049);
    EXPECT_EQ(GetRequestTargetKind(counter), KindComView);

    int unit = 0, sub = 0;
    UnpackReplyTag(PackReplyTag(3, 7), &unit, &sub);
    EXPECT_EQ(unit, 3);
    EXPECT_EQ(sub, 7);
}
