// Quotes carry no time. So that the terminal's clock stays with the host's, it asks now and then for the newest trade of an
// index that always trades.

#include "data/frame/FrameEvents.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

namespace
{

constexpr int HostClockTimer = 610;
constexpr int HostClockTag = 161;
constexpr unsigned period = 7000; // out of step with the other requests in the background: a link takes one at a time
constexpr int usualRounds = 4;    // between two questions while the clock is right

int g_roundsLeft = 0;

const CodeRecord* FindIndex() { return g_stockTable->FindCodeRecord("999999", Shanghai); }

void Ask()
{
    if (--g_roundsLeft > 0 || !g_bHqConnected || g_state.isDownloading || IsOutsideTradeTime())
        return;
    const auto request = [] { return g_quoteProtocol->RequestTradeDetail(FindIndex(), 0, 1); };
    if (g_linkSupervisor->Request(HostClockTag, request, true))
        g_roundsLeft = usualRounds;
}

void Take()
{
    const int before = g_hostClockOffset[0];
    TickRecord newest;
    g_quoteProtocol->DecodeTradeDetail(FindIndex(), { &newest, 1 });
    if (g_hostClockOffset[0] != before)
        g_roundsLeft = 0;
}

const FrameTimer timer(HostClockTimer, period, Ask);
const FrameReply reply(FrameReply::MainHost, HostClockTag, Take);

} // namespace
