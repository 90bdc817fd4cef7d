#include "data/pages/ChartPair.h"

#include <optional>

static std::optional<std::pair<InstrumentId, InstrumentId>> g_pair;

void OpenPair(const CodeRecord& first, const CodeRecord& second) { g_pair = { IdOf(first), IdOf(second) }; }

void EndPair() { g_pair.reset(); }

const InstrumentId* FindPartner(const CodeRecord& shown)
{
    if (g_pair && g_pair->first != IdOf(shown))
        EndPair();
    return g_pair ? &g_pair->second : nullptr;
}
