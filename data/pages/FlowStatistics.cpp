// Keeps the order flow fresh of what the page in front shows.

#include "data/frame/FrameEvents.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"

namespace
{

enum Timer { HeaderTimer = 9, RecordTimer = 10 };
// Headers and records have a tag each, so that a reply reaches Take with the type it must decode.
enum Tag { HeaderTag = 45, RecordTag = 46 };
constexpr unsigned period = 8000;

// Asks for at most 80 instruments of the active page whose data is stale. Without such a page, a
// link or trading hours, the tick passes without a request.
void Request(Tag tag)
{
    constexpr int mostCodes = 80;
    const auto* page = GetActiveInstrumentView();
    if (!page || !g_bHqConnected || !g_HostOptions.secondCodeSet || g_state.isDownloading || IsOutsideTradeTime())
        return;
    const bool records = tag == RecordTag;
    const IndexList stale = page->CollectStaleCodes(mostCodes, records);
    // The lambda refers to the local list by reference, so it is valid only until this function
    // returns.
    if (!stale.empty())
        g_linkSupervisor->Request(
            tag, [&] { return g_quoteProtocol->RequestBatchCodeData(stale, records); }, true);
}

// The decoder lists the instruments that came, and all pages get one message for each, with its
// index as WPARAM.
void Take(Tag tag)
{
    std::vector<std::int16_t> came;
    g_quoteProtocol->DecodeBatchCodeData(tag == RecordTag ? wire::TypeFlowRecords : wire::TypeFlowHeaders, &came);
    for (const std::int16_t index : came)
        g_viewList.PostToAll(WM_HQ_PUSHFULL, static_cast<WPARAM>(index));
}

const FrameTimer headerTimer(HeaderTimer, period, [] { Request(HeaderTag); });
const FrameTimer recordTimer(RecordTimer, period, [] { Request(RecordTag); });
const FrameReply headerReply(FrameReply::MainHost, HeaderTag, [] { Take(HeaderTag); });
const FrameReply recordReply(FrameReply::MainHost, RecordTag, [] { Take(RecordTag); });

} // namespace
