#include "data/layouts/ListLead.h"

#include <gtest/gtest.h>

namespace
{

constexpr int list = 3, shown = 7, other = 8;
constexpr std::uint64_t followed = 1000, atRest = followed + CListLead::Pause, running = atRest - 1;

} // namespace

TEST(ListLead, ChartsFollowToTheRowAtWhichTheHandStops)
{
    const struct
    {
        const char* what;
        CListLead::Row row;
        bool isBusy;
        std::uint64_t now;
        CListLead::Answer answer;
        int late;
    } cases[] = {
        { "a click after a while", { list, other, false }, false, atRest, CListLead::FollowNow, -1 },
        { "the next key of a hand that runs", { list, other, false }, false, running, CListLead::FollowLater, other },
        { "requests wait for the host", { list, other, false }, true, atRest, CListLead::FollowLater, other },
        { "back at what the charts show", { list, shown, false }, false, running, CListLead::Nothing, -1 },
        { "a click beside the rows", { list, -1, false }, false, atRest, CListLead::Nothing, -1 },
        { "a page that the host has yet to tell", { list, other, true }, false, atRest, CListLead::AwaitHost, -1 },
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        CListLead lead;
        lead.Rest(followed);
        lead.Ask({ list, other, false }, shown, false, followed); // a row before, which this one replaces
        EXPECT_EQ(lead.Ask(one.row, shown, one.isBusy, one.now), one.answer);
        EXPECT_EQ(lead.TakeLate(list).value_or(-1), one.late);
        EXPECT_EQ(lead.TakeLate(list), std::nullopt) << "only once";
        EXPECT_EQ(lead.TakeKnown(list), one.answer == CListLead::AwaitHost);
    }
}

TEST(ListLead, WhoLeavesTheListOrTypesACodeMeanwhileIsNotFollowed)
{
    CListLead lead;
    lead.Ask({ list, other, false }, shown, true, followed);
    EXPECT_EQ(lead.TakeLate(list + 1), std::nullopt);
    EXPECT_EQ(lead.TakeLate(list), std::nullopt);
    lead.Ask({ list, other, false }, shown, true, followed);
    lead.Drop();
    EXPECT_EQ(lead.TakeLate(list), std::nullopt);
}
