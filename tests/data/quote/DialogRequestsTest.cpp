/*
 * Checks that each reply goes to the dialog whose request it answers, even when several dialogs of
 * one kind ask one after another and a page is open too.
 */
#include "data/quote/DialogRequests.h"
#include "tests/data/quote/Session.h"

#include <gtest/gtest.h>

TEST(DialogRequests, AReplyComesToTheDialogThatAskedAndToNoPage)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort());
    ASSERT_TRUE(session.Connect());

    constexpr int tag = 152;
    std::uint16_t lastId = 0;
    std::string heard; // in capitals: the reply to the last request
    const auto listener = [&](char name) {
        return session.windows.Add([&, name](std::uint32_t, WPARAM channel, LPARAM) {
            // The expected aB means that the first dialog got its own, older reply, in small
            // letters because lastId has moved on, and the second got the newest.
            heard += IsReplyTo(lastId, static_cast<int>(channel)) ? static_cast<char>(std::toupper(name)) : name;
            EXPECT_EQ(int { g_replies[channel].header.routingTag }, tag);
            return LRESULT(0);
        });
    };
    const auto ask = [&](HWND dialog, WindowKind kind) {
        lastId = TakeDialogRequestId(dialog, kind);
        ASSERT_TRUE(Ask({ lastId, tag })->RequestCode4());
    };
    const HWND page = listener('p'), first = listener('a'), second = listener('b');
    constexpr HWND closed = 0x7FFFFFF;
    // The page is a view of the frame, yet its p must not turn up in what is heard.
    session.supervisor.frame.views = [page](int, bool) { return std::vector { page }; };

    for (const WindowKind kind :
        { KindMultiUnitDlg, KindOnlineCountDlg, KindUnitTabDlg, KindDownloadDlg, KindZstStatDlg, KindUpdateDataDlg, KindBrokerSeatDlg }) {
        heard.clear();
        ask(closed, kind);
        ask(first, kind);
        ask(second, kind);
        ASSERT_TRUE(session.RunUntil([&] { return heard.size() >= 2; })) << kind;
        EXPECT_EQ(heard, "aB") << kind;
    }
}
