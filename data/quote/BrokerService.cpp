/*
 * Entries of QJSRun.dll are looked up by name at each call and skipped if absent. The option QSRun
 * governs the event and login calls, but not the question about rights, where an absent entry
 * means no.
 */
#include "data/quote/BrokerService.h"

#include "data/quote/OemOptions.h"
#include "platform/base/Modules.h"

#include <cstdint>

namespace
{

template <typename Function> Function* Entry(const char* name) { return GetProcAddressAs<Function*>(LoadLibrary("QJSRun.dll"), name); }

void Tell(const char* name)
{
    const auto tell = g_oemOptions.QSRun ? Entry<int(int)>(name) : nullptr;
    if (tell)
        tell(0);
}

} // namespace

namespace brokerservice
{

void Trigger(int event, int value)
{
    const auto trigger = g_oemOptions.QSRun ? Entry<int(int, int)>("QS_Trigger") : nullptr;
    if (trigger)
        trigger(event, value);
}

void BeforeTradeLogin() { Tell("QS_BeforeLoginJY"); }
void AfterTradeLogin() { Tell("QS_AfterLoginJY"); }

bool IsAllowedWithoutTrade()
{
    constexpr int rightsRequest = 3;
    constexpr int room = 4472;
    // Only the return value decides. The answer and its length are passed because the entry takes
    // them, and are not looked at afterwards.
    const auto ask = Entry<int(int, const void*, int, void*, std::int32_t*, int)>("QS_GN");
    char question[80] = {}, answer[room] = {};
    std::int32_t length = 0;
    return ask && ask(rightsRequest, question, sizeof question, answer, &length, 0) != 0;
}

} // namespace brokerservice
