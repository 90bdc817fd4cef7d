// Composites are computed when somebody first looks at one. From then on their day follows the quotes of their members, which no page
// need show.

#include "data/frame/FrameEvents.h"
#include "data/pages/UnitView.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <array>

namespace
{

constexpr int MembersTimer = 624, MembersTag = 172;
constexpr unsigned retryPeriod = 1000; // while the link is busy
constexpr std::uint64_t period = 10000;
constexpr size_t mostAsked = 80; // at a time; of more members the others follow

size_t g_nextMember = 0;
std::uint64_t g_askedAt = 0;
std::uint64_t g_restsUntil = 0;

void Ask()
{
    constexpr int afterClose = 5; // minutes, for the last quotes
    if (GetTickCount() - g_askedAt < period)
        return;
    if (!g_localCodes || !g_localCodes->AreFollowed() || !g_bHqConnected || g_state.isDownloading || !IsTradeTimeNow(afterClose))
        return;
    IndexList members;
    for (const CompositeCodeRecord& composite : g_localCodes->GetCompositeCodes()) {
        const IndexList added = GetCompositeMembersByCode(text::Field(composite.code));
        members.insert(members.end(), added.begin(), added.end());
    }
    std::vector<wire::ListItem> items;
    for (size_t count = std::min(members.size(), mostAsked); count > 0; --count)
        items.push_back(ItemOf(g_stockTable->GetCodeRecord(members[g_nextMember++ % members.size()])));
    const auto request = [&items] { return g_quoteProtocol->RequestQuoteList(items); };
    if (!items.empty() && g_linkSupervisor->Request(MembersTag, request, true))
        g_askedAt = GetTickCount();
}

void Push(std::string_view code, int market)
{
    if (const int index = g_stockTable->GetCodeIndex(code, market); index >= 0)
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(index));
}

void Take()
{
    constexpr std::uint64_t rests = 100; // times as long as it took: large composites must not make the user wait
    std::array<DeliveredListQuote, mostAsked> quotes;
    for (int i = 0, count = g_quoteProtocol->DecodeQuoteList(quotes); i < count; ++i)
        Push(text::Field(quotes[static_cast<size_t>(i)].code), quotes[static_cast<size_t>(i)].market); // the host tells a change only once

    const std::uint64_t begin = GetTickCount();
    if (!g_localCodes || begin < g_restsUntil || g_state.isTableStale) // then the quotes are of a day that the tables don't know
        return;
    g_localCodes->FollowMembers();
    g_restsUntil = begin + rests * (GetTickCount() - begin);
    for (const CompositeCodeRecord& composite : g_localCodes->GetCompositeCodes())
        Push(text::Field(composite.code), Shenzhen);
}

const FrameTimer timer(MembersTimer, retryPeriod, Ask);
const FrameReply reply(FrameReply::MainHost, MembersTag, Take);

} // namespace
