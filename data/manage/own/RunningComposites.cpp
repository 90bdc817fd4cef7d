// Composites are computed once the quotes of their members have come, or when somebody reads their days before. From then on their day
// follows those quotes, which no page need show.

#include "data/frame/FrameEvents.h"
#include "data/pages/UnitView.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/CalcBusy.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "platform/ui/ModalDialogs.h"

#include <algorithm>
#include <array>
#include <utility>

namespace
{

constexpr int MembersTimer = 624, MembersTag = 172;
constexpr unsigned retryPeriod = 1000; // while the link is busy
constexpr std::uint64_t period = 10000;
constexpr size_t mostAsked = 80; // at a time; of more members the others follow
constexpr size_t allMembers = SIZE_MAX;

size_t g_nextMember = 0;
size_t g_asked = 0;   // members, from the next one on
size_t g_awaited = 0; // members whose quotes have yet to come: all at first, with a new link, and once more when trading rests
std::uint64_t g_asksAgainAt = 0;
std::uint64_t g_restsUntil = 0;

bool IsTraded()
{
    constexpr int afterClose = 5; // minutes, for the last quotes
    return IsTradeTimeNow(afterClose);
}

void Ask()
{
    if (!g_localCodes || g_localCodes->GetCompositeCodes().empty())
        return;
    const bool isLive = g_localCodes->AreFollowed() && IsTraded();
    if (isLive || !g_bHqConnected)
        g_awaited = allMembers;
    if (!g_bHqConnected || g_state.isDownloading || (isLive && GetTickCount() < g_asksAgainAt))
        return;
    if (g_awaited == 0 && !g_localCodes->AreFollowed() && !GetWaitingDialog() && !CMenu::IsTracking() && !g_bCalcBusy) {
        g_localCodes->ComputeQuotesIfNeeded();
        if (g_localCodes->AreFollowed())
            g_awaited = allMembers; // a dialog may have held it up; the replies tell the pages
    }
    if (g_awaited == 0)
        return;
    IndexList members;
    for (const CompositeCodeRecord& composite : g_localCodes->GetCompositeCodes()) {
        const IndexList added = GetCompositeMembersByCode(text::Field(composite.code));
        members.insert(members.end(), added.begin(), added.end());
    }
    g_awaited = std::min(g_awaited, members.size());
    std::vector<wire::ListItem> items;
    for (size_t i = 0; i < std::min(members.size(), mostAsked); ++i)
        items.push_back(ItemOf(g_stockTable->GetCodeRecord(members[(g_nextMember + i) % members.size()])));
    const auto request = [&items] { return g_quoteProtocol->RequestQuoteList(items); };
    if (items.empty() || !g_linkSupervisor->Request(MembersTag, request, true))
        return;
    // However many they are, each has its turn about once in a period.
    g_asksAgainAt = GetTickCount() + period * mostAsked / std::max(members.size(), mostAsked);
    g_asked = items.size();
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

    const size_t answered = std::exchange(g_asked, 0);
    g_nextMember += answered;
    g_awaited -= std::min(g_awaited, answered);
    const bool isLast = !IsTraded() && g_awaited == 0;

    const std::uint64_t begin = GetTickCount();
    if (!g_localCodes || g_state.isTableStale) // then the quotes are of a day that the tables don't know
        return;
    if (g_awaited > 0 && !g_localCodes->AreFollowed())
        return Ask(); // lists wait for their first value
    if (begin < g_restsUntil && !isLast)
        return;
    g_localCodes->FollowMembers();
    g_restsUntil = begin + rests * (GetTickCount() - begin);
    for (const CompositeCodeRecord& composite : g_localCodes->GetCompositeCodes())
        Push(text::Field(composite.code), Shenzhen);
}

const FrameTimer timer(MembersTimer, retryPeriod, Ask);
const LifeStep beginsAnew(LifeStep::AfterLogin, 0, [] {
    g_awaited = allMembers;
    if (g_state.isOffline)
        g_localCodes->ComputeQuotesIfNeeded(); // none will come
});
const FrameReply reply(FrameReply::MainHost, MembersTag, Take);

} // namespace
