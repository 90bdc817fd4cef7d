/*
 * Tests how quotes, reloads and replies travel from the session or the page down to the units on
 * an open page. The quote panel and the chart are replaced by units that keep a list of their
 * messages, and the tests compare counts in those lists before and after an event. Tests with a
 * CTestSession talk to a test host and wait for answers; those with only a CMadeMarket send the
 * page its messages directly. Link flags, settings and stock tables are global, so several tests
 * set them first or put them back afterwards.
 */
#include "data/ids/ChartCommands.h"
#include "data/ids/Messages.h"
#include "data/ids/PageReload.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "tests/data/pages/HeardUnit.h"
#include "tests/data/pages/PageFrame.h"
#include "tests/data/quote/Session.h"

namespace
{

// The casts to CHeardUnit below depend on this registration and the chart's: a unit of another
// class would make dynamic_cast throw.
const UnitClass<CHeardUnit> quotePanel(HQ_UNIT);

class COverlaidChart : public CHeardUnit, public ChartUnit
{
public:
    using CHeardUnit::CHeardUnit;
    // Gives the chart a second instrument from the extended range, so its page needs quotes for
    // more than the stock it was opened with.
    std::vector<const CodeRecord*> GetOverlays() const override { return { RecordOf(FirstExtendedIndex) }; }
};
const UnitClass<COverlaidChart> chart(ZST_UNIT);

TEST(LiveQuotes, ReachEveryOpenPageThroughTheUnitsThatShowThem)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort());
    ASSERT_TRUE(session.Connect());
    CPageFrame pages;
    // The lambda looks up pages.page at each call, so a push goes to the page that is current
    // then.
    session.supervisor.SetReceiver(KindComView, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
        return pages.page->SendMessage(message, wParam, lParam);
    }));
    ASSERT_TRUE(pages.page->OpenCode("600000", Shanghai));
    const auto& panel = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(QuoteSlot));

    // A push carries the table index of its instrument in wParam, so one for another stock doesn't
    // count.
    const auto isPushed = [&](const CHeardUnit::Heard& one) {
        return one.message == WM_HQ_PUSH && static_cast<int>(one.wParam) == pages.page->StockIndex;
    };
    // A request that finds the link busy is dropped; the page's timer asks again.
    bool isHeard = false;
    for (int i = 0; i < 30 && !isHeard; ++i) {
        pages.page->RequestPageQuotes(0);
        // Each round waits up to three seconds and the loop ends at the first hit, so only a push
        // that never comes costs all 30 rounds.
        isHeard = session.windows.RunUntil([&] { return std::any_of(panel.heard.begin(), panel.heard.end(), isPushed); }, 3000);
    }
    EXPECT_TRUE(isHeard);
    QuoteRecord quote {};
    ASSERT_TRUE(g_stockTable->GetQuoteByCode(&quote, "600000", Shanghai));
    EXPECT_GT(quote.last, 0);

    // Without a link nothing is asked, and the page goes on with what it has.
    session.Link(0).Close();
    g_bHqConnected = 0;
    // Counted after the link is closed, so pushes that came earlier can't hide or fake a change.
    const int before = panel.Count(WM_HQ_PUSH);
    pages.page->RequestPageQuotes(0);
    pages.robot.Rest();
    EXPECT_EQ(panel.Count(WM_HQ_PUSH), before);
}

TEST(LiveQuotes, AnOverlayOfAnotherMarketIsRefreshedToo)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort(), market.host.SecondPort());
    ASSERT_TRUE(session.Connect(0) && session.Connect(1));
    CPageFrame pages;
    session.supervisor.SetReceiver(KindComView, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
        return pages.page->SendMessage(message, wParam, lParam);
    }));
    ASSERT_TRUE(pages.page->OpenCode("600000", Shanghai, IntradayPage + LowerTrades + 1));
    const auto& shown = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(MainSlot));
    // Matches the overlay's index only; pushes for 600000 itself must not end the wait.
    const auto isOverlay = [](const CHeardUnit::Heard& one) { return one.message == WM_HQ_PUSH && one.wParam == FirstExtendedIndex; };
    const auto isHeard = [&] { return std::ranges::any_of(shown.heard, isOverlay); };
    for (int round = 0; round < 30 && !isHeard(); ++round) { // the first link's timer is twice as fast
        for (const int channel : { 0, 0, 1 })
            pages.page->RequestPageQuotes(channel);
        session.windows.RunUntil(isHeard, 3000);
    }
    EXPECT_TRUE(isHeard());
}

TEST(LiveQuotes, TheNextDayOfAnExtendedMarketIsLoadedUnderAnOpenPage)
{
    CMadeMarket market;
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    CPageFrame pages;
    const CodeRecord* code = RecordOf(FirstExtendedIndex);
    ASSERT_TRUE(code && pages.page->OpenCode(text::Field(code->code), code->market, IntradayPage + LowerTrades + 1));
    const auto& shown = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(MainSlot));
    // Stores a quote with the given date, tells the page of it, and returns how many full loads
    // followed. A full load shows as WM_PAINT with wParam 1; other paints are ignored.
    const auto countLoadsAfter = [&](int date) {
        const auto count = [&] {
            return std::ranges::count_if(shown.heard, [](const auto& one) { return one.message == WM_PAINT && one.wParam == 1; });
        };
        const auto before = count();
        const DsQuoteExtraRecord extra { .date = date };
        g_stockTable->SetDsQuote(code, nullptr, nullptr, &extra);
        pages.page->SendMessage(WM_HQ_PUSH, FirstExtendedIndex);
        pages.robot.Rest();
        return count() - before;
    };
    // Neither the first date nor its repeat loads anything. Going from 20261225 to 20261228 loads
    // once, and repeating the new date adds nothing.
    EXPECT_EQ(countLoadsAfter(20261225), 0);
    EXPECT_EQ(countLoadsAfter(20261225), 0);
    EXPECT_EQ(countLoadsAfter(20261228), 1);
    EXPECT_EQ(countLoadsAfter(20261228), 0);
}

TEST(LiveQuotes, APanelGetsItsAnswerWhateverChangesBesideIt)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort());
    ASSERT_TRUE(session.Connect());
    CPageFrame pages;
    session.supervisor.SetReceiver(KindComView, session.windows.Add([&](std::uint32_t message, WPARAM wParam, LPARAM lParam) {
        return pages.page->SendMessage(message, wParam, lParam);
    }));
    ASSERT_TRUE(pages.page->OpenCode("600000", Shanghai, IntradayPage + LowerChart + 1));
    const auto& panel = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(QuoteSlot));
    for (const int command : { CommandFirstLowerTab, CommandFirstLowerTab + 1, CommandFirstDetailTab + 1, CommandFirstDayCount + 2 }) {
        // Taken anew for each command, so both replies must arrive after this point, with the page
        // changed while they were outstanding.
        const int before = panel.Count(WM_QUOTE_REPLY);
        for (int request = 0; request < 2; ++request) // one is under way, the other waits in the queue
            panel.Ask(request)->RequestSingleQuote(panel.Code);
        pages.Command(command);
        EXPECT_TRUE(session.RunUntil([&] { return panel.Count(WM_QUOTE_REPLY) == before + 2; })) << command;
    }
    // The commands work on global chart settings, which go back to their defaults here.
    g_charts = {};
}

TEST(LiveQuotes, APageInFrontAgainAsksForWhatTheOneBeforeItHasDropped)
{
    CTestMarket market;
    CTestSession session(market.host.MainPort());
    ASSERT_TRUE(session.Connect());
    // The host leaves quote requests unanswered, so both are still open when the second page
    // appears.
    market.host.SetBehaviour({ .silentTypes = { wire::TypeQuotes } });
    CPageFrame pages;
    ASSERT_TRUE(pages.page->OpenCode("600000", Shanghai, IntradayPage + LowerTrades + 1));
    // Keeps hold of the first page, because pages.page is a different one after Open.
    CComView& page = *pages.page;
    const auto& panel = dynamic_cast<const CHeardUnit&>(*page.GetUnit(QuoteSlot));
    const auto& shown = dynamic_cast<const CHeardUnit&>(*page.GetUnit(MainSlot));
    for (int request = 0; request < 2; ++request) // one is under way, the other waits in the queue
        panel.Ask(request)->RequestSingleQuote(panel.Code);
    pages.Open();
    pages.page->NewRequestId();
    const int before = panel.Count(WM_UNIT_RELOAD), shownBefore = shown.Count(WM_UNIT_RELOAD);
    // The first visit reloads the panel, whose requests were dropped. The second finds nothing
    // newly dropped, so the total rises by one, not two. The chart had asked for nothing here and
    // is left alone.
    for (int visit = 0; visit < 2; ++visit)
        page.OnActivateView(true, &page, pages.page);
    EXPECT_EQ(panel.Count(WM_UNIT_RELOAD), before + 1);
    EXPECT_EQ(shown.Count(WM_UNIT_RELOAD), shownBefore);
}

TEST(LiveQuotes, StayWhileOnlyTheOtherHostIsBack)
{
    CMadeMarket market;
    CPageFrame pages;
    pages.page->OpenCode("600000", Shanghai, IntradayPage + LowerTrades + 1);
    const auto& shown = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(MainSlot));
    // Returns the number of full loads of the chart that one reload reason causes.
    const auto countLoads = [&](PageReload reason) {
        const auto isLoad = [](const auto& one) { return one.message == WM_PAINT && one.wParam == 1; };
        const auto before = std::ranges::count_if(shown.heard, isLoad);
        pages.page->SendMessage(WM_PAGE_RELOAD, reason);
        return std::ranges::count_if(shown.heard, isLoad) - before;
    };
    // Clears the flag and keeps its old value for the last line. While it is 0, LinkIsBack must
    // load nothing, though NewInstruments still does; with it at 1, LinkIsBack loads once.
    const int wasConnected = g_bHqConnected.exchange(0);
    EXPECT_EQ(countLoads(LinkIsBack), 0);
    EXPECT_EQ(countLoads(NewInstruments), 1);
    g_bHqConnected = 1;
    EXPECT_EQ(countLoads(LinkIsBack), 1);
    g_bHqConnected = wasConnected;
}

TEST(LiveQuotes, APanelThatAppearsLaterIsLoadedThen)
{
    // Starts from default settings, so the panels shown don't depend on what an earlier test left.
    g_settings = {};
    CMadeMarket market;
    CPageFrame pages;
    pages.page->OpenCode("600000", Shanghai, IntradayPage + LowerMainForce + 1);
    const auto& panel = dynamic_cast<const CHeardUnit&>(*pages.page->GetUnit(QuoteSlot));
    // A load can reach the panel as WM_UNIT_RELOAD or as a paint with wParam 1, so both are added
    // up. This is a running total since the page opened: staying at 1 after the second command
    // means no further load.
    const auto countLoads = [&] {
        return panel.Count(WM_UNIT_RELOAD)
            + std::ranges::count_if(panel.heard, [](const auto& one) { return one.message == WM_PAINT && one.wParam == 1; });
    };
    ASSERT_EQ(countLoads(), 0) << "another unit takes the whole side";
    pages.Command(CommandFirstLowerTab);
    EXPECT_EQ(countLoads(), 1);
    pages.Command(CommandFirstLowerTab + 1);
    EXPECT_EQ(countLoads(), 1) << "it has been there before";
}

TEST(LiveQuotes, OrderFlowIsAskedForAgainAfterAWhile)
{
    CMadeMarket market;
    CodeRecord* code = g_stockTable->FindCodeRecord("600000", Shanghai);
    const int index = g_stockTable->GetGlobalIndex(code);
    // The header is fresh and the record is 20 behind, so the two queries below must differ: not
    // stale with false, stale with true. An index of -1 is never stale.
    code->flowHeaderTime = GetFlowStamp();
    code->flowRecordTime = static_cast<std::uint16_t>(GetFlowStamp() - 20);
    EXPECT_FALSE(IsFlowStatStale(index, false));
    EXPECT_TRUE(IsFlowStatStale(index, true));
    EXPECT_FALSE(IsFlowStatStale(-1, true));

    // What never came is asked for at any hour, also at night on a machine far from the market.
    constexpr int eightHours = 8 * 60 * 60;
    // Moves the host clock offset back by 28800 seconds; a record time of 0, meaning none has
    // come, must count as stale all the same.
    g_hostClockOffset[0] = -eightHours;
    code->flowRecordTime = 0;
    EXPECT_TRUE(IsFlowStatStale(index, true));
}

} // namespace
