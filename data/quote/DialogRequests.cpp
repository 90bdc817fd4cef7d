#include "data/quote/DialogRequests.h"

#include "data/quote/QuoteConnection.h"

#include <algorithm>
#include <map>

namespace
{

constexpr WindowKind pageKinds[] = { KindActiveView, KindComView, KindActiveView3, KindF10View, KindNewsView, KindComView2 };

std::map<WindowKind, std::uint16_t> counters;
std::map<std::uint16_t, HWND> askers; // by request id; ids are used again after a while, so the map stays small

} // namespace

std::uint16_t TakeDialogRequestId(HWND dialog, WindowKind kind)
{
    const std::uint16_t id = MakeRequestId(&counters[kind], kind);
    askers[id] = dialog;
    return id;
}

bool IsReplyTo(std::uint16_t requestId, int channel) { return g_replies[channel].header.requestId == requestId; }

bool IsDialogKind(int kind) { return kind != KindFrame && std::ranges::find(pageKinds, kind) == std::end(pageKinds); }

HWND FindAskingDialog(std::uint16_t requestId)
{
    const auto found = askers.find(requestId);
    return found != askers.end() ? found->second : 0;
}
