#include "addinhost/PellamExport.h"

#include "addinhost/ConnectionInfoCache.h"

using namespace addin;

int CPellamExport::AttachHost(void*, void*)
{
    m_origin.context.Refresh();
    return 1;
}

int CPellamExport::QueryConnectionInfo(const ConnectionKey* key, void*, ConnectionInfo* output, int* code, void*)
{
    if (!GetEntry() || GetEntry()->GetFeatureName() != std::string_view(FeatureName) || !key || !output)
        return 0;
    if (code)
        *code = ConnectionInfoCode;
    if (const std::optional<std::string> found = GetConnectionInfoCache().Lookup(*key))
        output->length = static_cast<std::uint32_t>(found->copy(output->text, sizeof output->text));
    return 1;
}
