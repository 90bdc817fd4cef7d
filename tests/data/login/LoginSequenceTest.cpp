// The sequence alone: a link, a host, and no window.

#include "data/login/LoginSequence.h"
#include "tests/data/login/LoginSession.h"
#include "tests/data/quote/TestWindows.h"

#include <gtest/gtest.h>

namespace
{

// Stands in for the dialog: a test window receives the messages of the link and passes them on to
// the sequence. Once connected, the sequence begins; each reply it waits for goes through onReply,
// where a test can change it, and then to TakeReply. The callbacks leave the outcome in status and
// end.
class LoginSequence : public testing::Test
{
protected:
    LoginSequence()
    {
        // The members are complete by now, so the session has written the host files that this
        // reads.
        ReadMainConfig();
        m_sequence.onStatus = [this](std::string_view text) { status = text; };
        m_sequence.onProgress = [](int percent) { EXPECT_TRUE(percent >= 0 && percent <= 100) << percent; };
        m_sequence.onEnd = [this](const LoginEnd& how) { end = how; };
        g_hCommWnd = g_hConnectDlg = m_windows.Add([this](std::uint32_t message, WPARAM wParam, LPARAM) -> LRESULT {
            CQuoteConnection& link = *g_quoteConnections[0];
            // The sequence may begin only when the connect has been completed and the workers run,
            // as they bring in the replies.
            if (message == WM_QUOTE_CONNECT_DONE && CompleteQuoteConnect(0, static_cast<int>(wParam)) && link.StartWorkers())
                m_sequence.Begin({ .user = "guest" });
            // Replies that the sequence isn't waiting for are left alone, and onReply doesn't see
            // them.
            if (message == WM_QUOTE_REPLY && m_sequence.IsDue(g_replies[0].header)) {
                if (onReply)
                    onReply(g_replies[0]);
                m_sequence.TakeReply();
            }
            return 0;
        });
    }
    // Runs before the members go, so the globals don't name a window that is being taken down.
    ~LoginSequence() override { g_hCommWnd = g_hConnectDlg = 0; }

    // Makes one complete login and returns when it has ended. Port 0 means the session's host. It
    // can be called again in the same test: the old outcome is cleared first, or the wait would be
    // over at once, and the old link is closed.
    void SignIn(int port = 0)
    {
        end.reset();
        CQuoteConnection& link = *g_quoteConnections[0];
        link.Close();
        link.SetHost("127.0.0.1", port ? port : session.host.MainPort());
        ASSERT_EQ(link.Connect(), 1);
        ASSERT_TRUE(m_windows.RunUntil([this] { return end.has_value(); })) << text::ToUtf8(status);
    }

    // The host has nothing to say to requests of this type.
    void EmptyReplies(std::uint16_t type)
    {
        onReply = [type](ChannelReply& reply) {
            if (reply.header.typeCode != type)
                return;
            // Length, flag and body are changed together, so that they agree about what has
            // arrived.
            reply.header.unpackedLength = wire::EmptyReplyBody;
            reply.isPlain = true;
            std::fill_n(reply.body, wire::EmptyReplyBody, '\0');
        };
    }

    std::string status;
    std::optional<LoginEnd> end;
    std::function<void(ChannelReply& reply)> onReply;

private:
    CTestWindows m_windows;

protected:
    // Made before the sequence and destroyed after it, so the link and the folders outlast their
    // user.
    CLoginSession session;

private:
    CLoginSequence m_sequence;
};

} // namespace

TEST_F(LoginSequence, EndsWithFreshTablesOrTellsWhyNot)
{
    // The successful case stands last because it leaves szex.tnf behind, and the failed ones are
    // checked for its absence. An emptyType of 0 stands for replies left as they are.
    const struct
    {
        HostBehaviour behaviour;
        std::uint16_t emptyType;
        LoginEnd::Kind kind;
        const char* why;
    } cases[] = {
        { { .loginRefusal = "您的帐号已停用" }, 0, LoginEnd::Failed, "您的帐号已停用" },
        { { .refusesService = true }, 0, LoginEnd::Failed, "主站拒绝提供服务!" },
        { {}, wire::TypeCodeTableCount, LoginEnd::Failed, "深圳INF数据有问题!" },
        { {}, wire::TypeCodeTablePage, LoginEnd::Failed, "传输深圳初始化数据失败!" },
        { {}, 0, LoginEnd::Done, "" },
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(text::ToUtf8(one.why));
        session.host.SetBehaviour(one.behaviour);
        EmptyReplies(one.emptyType);
        SignIn();
        EXPECT_EQ(end->kind, one.kind);
        // The reason may be in the status or in the notice; either will do.
        EXPECT_NE(text::Find(end->status + end->notice, one.why), std::string::npos) << text::ToUtf8(end->status + end->notice);
        EXPECT_EQ(files::Exists(g_strUserPath + "hq_cache\\szex.tnf"), one.kind == LoginEnd::Done);
    }
}

// A host may lack figures of new instruments. Whoever has none must still get in.
TEST_F(LoginSequence, AHostWithoutFiguresLetsTheUserIn)
{
    for (const std::uint16_t type : { wire::TypeFinanceBase, wire::TypeCapitalChangeBase }) {
        // Current files would save the sequence its questions, and the empty answer wouldn't be
        // met.
        for (const char* name : { "szex.tnf", "base.map", "gbbq.map" })
            files::Delete(g_strUserPath + "hq_cache\\" + name);
        const int asked = session.host.RequestCount(type);
        EmptyReplies(type);
        SignIn();
        EXPECT_EQ(end->kind, LoginEnd::Done) << type << " " << text::ToUtf8(end->status);
        // Shows that the host was asked and its empty answer accepted, not that the step was
        // skipped.
        EXPECT_GT(session.host.RequestCount(type), asked);
    }
    const int asked = session.host.RequestCount(wire::TypeCapitalChangeBase);
    onReply = {};
    SignIn();
    EXPECT_GT(session.host.RequestCount(wire::TypeCapitalChangeBase), asked) << "none of the changes has come yet";
}

TEST_F(LoginSequence, AShareThatTheHostLeavesOutHoldsNoTablesBack)
{
    SignIn();
    const std::string known = g_strUserPath + "hq_cache\\gbbq.map";
    constexpr size_t lineLength = 14;
    // Drops the first line of 14 bytes, so one share is no longer known and its changes have to be
    // asked for again.
    files::Replace(known, files::Read(known).value_or("").substr(lineLength)); // the first share has new ones
    EmptyReplies(wire::TypeCapitalChangeBase);
    SignIn();
    const int pages = session.host.RequestCount(wire::TypeCodeTablePage);
    SignIn();
    // The share stays unanswered in this login too, but that must not make the code tables count
    // as out of date.
    EXPECT_EQ(session.host.RequestCount(wire::TypeCodeTablePage), pages);
}

TEST_F(LoginSequence, SharesBehindThoseThatTheHostLeavesOutHaveTheirCapitalChanges)
{
    CQuoteHost whole({}); // with more shares than one question takes
    ASSERT_TRUE(whole.Start());
    EmptyReplies(wire::TypeCapitalChangeBase);
    // Empties just the first reply about capital changes and lets the later ones through. The old
    // onReply is copied into the lambda before the assignment replaces it.
    onReply = [leaveOut = onReply, isFirst = true](ChannelReply& reply) mutable {
        if (isFirst)
            leaveOut(reply);
        // Cleared after the call above; the other way round, the first reply would be spared as
        // well.
        isFirst &= reply.header.typeCode != wire::TypeCapitalChangeBase;
    };
    SignIn(whole.MainPort());
    EXPECT_EQ(end->kind, LoginEnd::Done);
    // Had the sequence given up at the empty answer, nothing would have been stored.
    EXPECT_GT(files::GetSize(g_strUserPath + "hq_cache\\gbbq.map"), 0u);
}

TEST_F(LoginSequence, ASpoiltTableIsFetchedAgainAndTakesThePlaceOfNoneThatTheProgramCanStartWith)
{
    const std::string table = g_strUserPath + "hq_cache\\szex.tnf";
    const struct
    {
        size_t place; // in the first code
        char character;
        LoginEnd::Kind kind;
    } cases[] = {
        { 0, '/', LoginEnd::Done },
        { 5, '\0', LoginEnd::Failed }, // no program starts with a code of five characters
    };
    SignIn();
    for (const auto& [place, character, kind] : cases) {
        // Writes seven other letters over the first seven bytes. The table then seems to come from
        // another host and is fetched again, while its length stays the same.
        const std::string before = "another" + files::Read(table)->substr(7); // host
        files::Replace(table, before);
        onReply = [&](ChannelReply& reply) {
            if (reply.header.typeCode == wire::TypeCodeTablePage)
                reply.body[sizeof(std::uint16_t) + place] = character;
        };
        SignIn();
        EXPECT_EQ(end->kind, kind);
        // A refused table must leave the old file untouched to the last byte; an accepted one
        // replaces it.
        EXPECT_EQ(files::Read(table) == before, kind == LoginEnd::Failed);
        onReply = {};
        const int pages = session.host.RequestCount(wire::TypeCodeTablePage);
        SignIn();
        const int pagesOfWhole = session.host.RequestCount(wire::TypeCodeTablePage);
        // Whichever way the spoilt login went, the next one fetches the pages again. The one after
        // that finds them current and asks for none.
        EXPECT_GT(pagesOfWhole, pages) << place;
        SignIn();
        EXPECT_EQ(session.host.RequestCount(wire::TypeCodeTablePage), pagesOfWhole);
    }
}

// Nobody may be there to answer a box: the reason goes to whoever began the login.
TEST_F(LoginSequence, SaysWhyTheTablesCantBeSaved)
{
    // A folder of that name can't be overwritten by a file, so saving fails although the host
    // delivered everything.
    files::CreateFolder(g_strUserPath + "hq_cache\\szex.tnf"); // in the table's place
    SignIn();
    EXPECT_EQ(end->kind, LoginEnd::Hopeless);
    EXPECT_TRUE(end->notice.starts_with("不能将TNF数据存盘\n" + files::LastErrorText())) << text::ToUtf8(end->notice);
    // With an empty reason the check above would prove little.
    EXPECT_NE(files::LastErrorText(), "");
}
