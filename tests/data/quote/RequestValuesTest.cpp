// What reaches a host of the user's settings and instruments, and what a host can't do unasked.

#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/store/LocalStores.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Ini.h"
#include "tests/data/quote/Session.h"
#include "tests/data/quote/TestPeers.h"

namespace
{

// Each test starts with a signed-in main link whose host date is 18 July 2024. The host is
// declared before the session because the session needs its port, and it outlives the session,
// whose destructor closes the links first.
class RequestValues : public testing::Test
{
protected:
    void SetUp() override
    {
        session.windows.Post(g_hCommWnd, WM_QUOTE_RECONNECT, 0, 0);
        // The three answers meet the first three requests of the sign-in in this order, each under
        // the header of the request it answers. The second one carries the date.
        for (const std::string& answer : { std::string("\1"), ServerInformation(18), std::string(173, '\0') })
            host.Send(ReplyFrame(NextRequest().header, answer));
        ASSERT_TRUE(session.windows.RunUntil([] { return g_bHqConnected != 0; }));
    }
    void TearDown() override
    {
        // These are globals and would otherwise carry one test's settings and instruments into the
        // next.
        g_settings = {};
        g_localCodes.reset();
        g_localInstruments = {};
    }

    static std::string ServerInformation(std::uint8_t dayOfJuly)
    {
        wire::CWireWriter body;
        body.PutZeros(200);
        // The date lies at fixed places: the year in two bytes from offset 1, the day at 3, the
        // month at 4. With 18 as the day it is read as 20240718.
        body.Set(1, std::uint16_t { 2024 });
        body.Set(3, dayOfJuly);
        body.Set(4, std::uint8_t { 7 });
        return std::string(body.Bytes());
    }

    TestRequest NextRequest()
    {
        // Requests are handed out in order of arrival, m_seen being the first one not yet looked
        // at. The sender is woken at each check while waiting. On a timeout an empty request comes
        // back and m_seen stays where it is.
        const bool hasCome = session.windows.RunUntil([&] {
            session.Link(0).WakeSender();
            return host.GetCount() > m_seen;
        });
        return hasCome ? host.Get(m_seen++) : TestRequest {};
    }

    // The host has answered it by the time that this returns.
    template <typename Request>
    Request Sent(const std::function<int()>& request)
    {
        // The count is taken before the request goes out, so the wait ends only with a reply
        // handled after it. Two zero bytes serve as the answer, since the tests look at what was
        // sent and not at what came back.
        const int before = session.framesReplied;
        session.supervisor.Request(anyTag, request);
        const TestRequest sent = NextRequest();
        host.Send(ReplyFrame(sent.header, std::string(2, '\0')));
        session.windows.RunUntil([&] { return session.framesReplied > before; });
        return CByteReader(sent.body).Read<Request>();
    }

    static constexpr int anyTag = 200;
    CMadeMarket market;
    CTestHost host;
    CTestSession session { host.Port() };

private:
    size_t m_seen = 0;
};

} // namespace

TEST_F(RequestValues, TheMinutesOfTheRiseSpeedAreTheUsers)
{
    // The value has to be in the file before ReadUserSettings runs, because the requests take it
    // from the settings that were read.
    ini::SetInt(g_strUserPath + "user.ini", "Other", "ZFPeriod", 17);
    ReadUserSettings();
    const wire::ListItem bank[] = { { Shanghai, { '6', '0', '0', '0', '0', '0' } } };
    EXPECT_EQ(int { Sent<wire::SortedPageRequest>([] { return g_quoteProtocol->RequestSortedPage(0, 0, 0, 10, 0); }).speedMinutes }, 17);
    EXPECT_EQ(int { Sent<wire::QuoteListHead>([&] { return g_quoteProtocol->RequestQuoteList(bank); }).speedMinutes }, 17);
    EXPECT_EQ(int { Sent<wire::RankingRequest>([] { return g_quoteProtocol->RequestRanking(0, 5); }).speedMinutes }, 17);
}

TEST_F(RequestValues, ADelistedInstrumentIsAskedOfItsFormerMarket)
{
    CreateLocalStores();
    ASSERT_TRUE(g_localCodes->AddDelisted({ .code = "394001", .name = "旧转债", .formerMarket = Shanghai, .formerCode = "110001" }));
    // The record is looked up under Shenzhen with its present code 394001, so it must first be
    // appended to that market's table. The request has to carry Shanghai and 110001 instead.
    g_stockTable->AppendLocalCodes(Shenzhen, true);
    const CodeRecord* bond = g_stockTable->FindCodeRecord("394001", Shenzhen);
    // RequestBars returns 0 when it has sent a request, while Sent expects a nonzero result for
    // that, hence the comparison.
    const auto sent = Sent<wire::DelistedBarsRequest>([&] { return g_quoteProtocol->RequestBars(bond, 0, 10, PeriodDay, 1) == 0; });
    EXPECT_EQ(int { sent.instrument.market }, Shanghai);
    EXPECT_EQ(std::string_view(sent.instrument.code, 6), "110001");
}

TEST_F(RequestValues, NoticesAreAskedForByBranchWhereTheEditionWantsIt)
{
    g_HostOptions.urgentNotice = g_oemOptions.FormatAndUseYYBID = 1;
    g_loginRecord = { .branch = 37, .isValid = 1 };
    // Seven bytes are read: two of the request type, four digits of the branch and the closing
    // zero. Branch 37 is padded to "0037".
    const auto sent = Sent<std::array<char, 7>>([] { return g_quoteProtocol->RequestCode10(); });
    g_oemOptions = {};
    g_loginRecord = {};
    EXPECT_STREQ(sent.data() + sizeof(std::uint16_t), "0037");
}

TEST_F(RequestValues, UpgradesAreAskedForUnderTheAccountOrTheBrokersProduct)
{
    const auto ask = [this] { return Sent<wire::PassInfoRequest>([] { return g_quoteProtocol->RequestPassInfo("ann", 5.81f); }); };
    const auto account = [](const wire::PassInfoRequest& sent) { return std::string(text::Field(sent.account, sizeof sent.account)); };
    g_mainConfig.brokerProduct = "东方快车";
    const auto plain = ask();
    EXPECT_EQ(int { plain.upgradeKind }, 1);
    EXPECT_EQ(account(plain), "东方快车");

    g_bLevel2Login = 1;
    g_quoteProtocol->advancedUser.name = "ann-advanced";
    // The advanced login alone changes nothing. Only with the engine's entry in l2plugin.cfg does
    // the kind go from 1 to 4 and the advanced user's name replace the product.
    EXPECT_EQ(int { ask().upgradeKind }, 1) << "nothing of it is installed";
    ini::SetInt(g_strHomePath + "l2plugin.cfg", "Version", "HasLevel2Engine", 1);
    const auto advanced = ask();
    g_bLevel2Login = 0;
    g_mainConfig = {};
    EXPECT_EQ(int { advanced.upgradeKind }, 4);
    // The name has twelve characters and eleven of them arrive, so the last one is cut off.
    EXPECT_EQ(account(advanced), "ann-advance");
}

TEST_F(RequestValues, RepliesOfTheLoginCountOnlyWhereTheyWereAskedFor)
{
    RequestHeader unasked = host.Get(0).header;
    // A forged header with the right tag must not be enough: the supervisor has no such request
    // open, so the 19th may not become the host's day.
    unasked.routingTag = CLinkSupervisor::ServerInfoTag;
    host.Send(ReplyFrame(unasked, ServerInformation(19)));
    // This later reply travels over the same link behind the unasked one. Once it has been
    // handled, the unasked one has been as well, and the date can be checked without a fixed wait.
    Sent<std::uint16_t>([] { return g_quoteProtocol->RequestCode4(); });
    EXPECT_EQ(g_nHostToday, 20240718);

    session.supervisor.RenewSession();
    host.Send(ReplyFrame(NextRequest().header, ServerInformation(19)));
    // The same answer counts after RenewSession has asked for it, and the login goes on to its
    // next request.
    EXPECT_EQ(NextRequest().Type(), wire::TypeSessionKeys);
    EXPECT_EQ(g_nHostToday, 20240719);
}

TEST_F(RequestValues, ABusyLinkDoesNotLoseTheNewDay)
{
    const auto occupy = [this] { return session.supervisor.Request(anyTag, [] { return g_quoteProtocol->RequestOnlineCount(); }); };
    session.supervisor.RenewSession();
    const TestRequest renewal = NextRequest();
    // Requests are added until the link refuses one, so it has no place left for what should
    // follow the renewal.
    while (occupy()) {}
    host.Send(ReplyFrame(renewal.header, ServerInformation(19)));
    // The window's messages are not run here, so the answer stays unhandled while its place on the
    // link is taken again. The request for the session keys is then refused at first when the new
    // day is read.
    while (!occupy()) // the reply has come and makes room, but nobody has read it yet
        std::this_thread::yield();
    ASSERT_TRUE(session.windows.RunUntil([] { return g_nHostToday == 20240719; }));
    for (int i = 0; i < CRequestPacing::MostImmediate; ++i)
        host.Send(ReplyFrame(NextRequest().header, std::string(2, '\0')));
    const size_t asked = host.GetCount();
    // The session's RunUntil also fires the supervisor's timers, unlike the one of the windows.
    // The postponed request goes out from there once the answers above have made room.
    ASSERT_TRUE(session.RunUntil([&] { return host.GetCount() > asked; }, 10000));
    EXPECT_EQ(NextRequest().Type(), wire::TypeSessionKeys);
}

TEST_F(RequestValues, AReplyWithoutADateLeavesTheDay)
{
    session.supervisor.RenewSession();
    // Three bytes end before the day and the month. The login continues all the same, and the date
    // of the first sign-in stays.
    host.Send(ReplyFrame(NextRequest().header, std::string(3, '\0')));
    EXPECT_EQ(NextRequest().Type(), wire::TypeSessionKeys);
    EXPECT_EQ(g_nHostToday, 20240718);
}
