// Signals and order flow of one instrument.

#include "data/bridge/ModuleRequest.h"
#include "data/bridge/ModuleServices.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/InstrumentId.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstdint>
#include <map>

namespace
{

// Serves twice: as the room AnswerDatedValues reports when asked, counted in entries and not
// bytes, and as the cap on what it requests.
constexpr int mostDatedValues = 2500;
constexpr int lastDate = 99991231;

// Copied to the module byte for byte, so the packing and the order of fields are the contract. The
// assert pins it: market at 242, code at 244 to 249, spare at 250, 251 bytes in all.
struct [[gnu::packed]] OrderFlow
{
    FlowStatRecord today;
    CodeExtraBlock past;
    std::int16_t market;
    char code[6]; // full to the last byte
    char spare;
};
static_assert(sizeof(OrderFlow) == 251 && offsetof(OrderFlow, market) == 242);

struct [[gnu::packed]] ShortOrderFlow
{
    FlowStatRecord today;
    char spare[110];
    std::int16_t market;
    char code[7];
};
static_assert(sizeof(ShortOrderFlow) == 229 && offsetof(ShortOrderFlow, market) == 220);

template <typename Value>
long GiveValues(const ModuleRequest& request, const std::vector<Value>& values)
{
    // Needs a buffer and a count of zero or more, which AnswerDatedValues has made sure of: cast
    // to size_t, a negative count would become a huge one and no longer limit the copy.
    const size_t count = std::min(values.size(), static_cast<size_t>(request.count));
    for (size_t i = 0; i < count; ++i) {
        const ModuleDatedValue value { values[i].date, values[i].value };
        std::memcpy(request.buffer + i * sizeof value, &value, sizeof value);
    }
    return static_cast<long>(count);
}

// What the host tells of some instruments alone, and some hosts of none.
bool LacksFlow(const CodeRecord& code)
{
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(code.market, code.index);
    // Only a statistics code can lack today's flow, and a code without an extra record does not
    // count as lacking history. Without secondCodeSet nothing counts as missing, so nothing is
    // asked for.
    const bool lacksToday = IsStatisticsCode(&code, false) && !code.flowRecordTime;
    return g_HostOptions.secondCodeSet && (lacksToday || (extra && !HasFlowHistory(*extra)));
}

// Panels ask the host for the flow of their instrument. One that only a module shows is asked for here, and again while
// the host has none: soon at first, then once a minute, as for some it never has any.
void FetchMissingFlow(const CodeRecord& code)
{
    // Milliseconds. The pauses between attempts run 5, 10, 20, 40 and then 60 seconds, as 80 is
    // cut to longestPause.
    constexpr std::uint64_t firstPause = 5000, longestPause = 60000;
    struct Attempt
    {
        std::uint64_t next = 0, pause = firstPause;
    };
    static std::map<InstrumentId, Attempt> attempts;
    if (!g_moduleServices.refreshQueue || !LacksFlow(code))
        return;
    Attempt& attempt = attempts[IdOf(code)];
    const std::uint64_t now = GetTickCount();
    if (now < attempt.next)
        return;
    // Both values are worked out from the old pause before the assignment: a first attempt at
    // 100000 sets next to 105000 and pause to 10000.
    attempt = { now + attempt.pause, std::min(attempt.pause * 2, longestPause) };
    const auto index = static_cast<std::int16_t>(g_stockTable->GetGlobalIndex(&code));
    for (const int kind : { RefreshFlowRecords, RefreshFlowHistory })
        g_moduleServices.refreshQueue->AddJob(0, 0, 0, 0, kind, { &index, 1 });
}

} // namespace

long AnswerDatedValues(const ModuleRequest& request)
{
    if (request.AsksForRoom())
        return mostDatedValues;
    if (request.count < 0)
        return 0;
    // Clears the whole room by the module's own count, not the capped one, so entries behind the
    // last value read as zero: of 3000 all are cleared and at most 2500 filled.
    std::memset(request.buffer, 0, static_cast<size_t>(request.count) * sizeof(ModuleDatedValue));
    const int most = std::min(request.count, mostDatedValues);
    const int to = request.to ? request.to : lastDate;
    // Capped while still unsigned, so a large param ends at 32767 and cannot turn negative in the
    // cast.
    const int number = static_cast<int>(std::min<unsigned long>(request.param, INT16_MAX));
    if (request.type == ModuleStrategyValues)
        return g_moduleServices.strategyValues
            ? GiveValues(request, g_moduleServices.strategyValues(*request.record, number, request.from, to, most))
            : 0;
    return g_configTables ? GiveValues(request, g_configTables->GetUserSignals(request.record, number, request.from, to, most)) : 0;
}

long AnswerSignalText(const ModuleRequest& request)
{
    // The room behind the blank is only written where there is a signal.
    constexpr char none[] = { 0, 0, 0, 0, ' ', 0 };
    float value = 0;
    std::string text;
    if (!g_configTables || !g_configTables->GetExternSignal(request.record, request.flag, static_cast<int>(request.param), value, text))
        return request.Give(none);
    // This path writes to the buffer itself and not through Give, so it has to make this test of
    // its own.
    if (!request.buffer)
        return 0;
    // The number as a float, as the lists hold it.
    const std::string_view shown = text::Cut(text, sizeof(ModuleSignalRecord::text) - 1);
    std::memcpy(request.buffer, &value, sizeof value);
    text::SetField(request.buffer + sizeof value, shown.size() + 1, shown);
    return 1;
}

long AnswerOrderFlow(const ModuleRequest& request)
{
    OrderFlow flow {};
    FetchMissingFlow(*request.record);
    g_stockTable->GetFlowStats(request.record, nullptr, &flow.today);
    if (const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(request.record->market, request.record->index))
        flow.past = extra->flow;
    flow.market = request.record->market;
    text::SetField(flow.code, sizeof flow.code, text::Field(request.record->code), false);
    return request.Give(flow);
}

long AnswerShortOrderFlow(const ModuleRequest& request)
{
    ShortOrderFlow flow {};
    // During a replay the module gets a cleared record and the result 0, so no live figures show
    // beside the replayed day.
    if (g_moduleServices.isReplaying && g_moduleServices.isReplaying())
        return request.Give(flow, 0);
    g_stockTable->GetFlowStats(request.record, nullptr, &flow.today);
    flow.market = request.record->market;
    text::SetField(flow.code, text::Field(request.record->code));
    return request.Give(flow);
}
