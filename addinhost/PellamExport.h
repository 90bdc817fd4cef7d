#pragma once

// Tells the host the connection information that an account got at its login.

#include "addinhost/FeatureObject.h"

class CPellamExport : public CFeatureObject<CPellamExport, addin::IServiceFeature>
{
public:
    static constexpr char ClassName[] = "CPellamExport";
    static constexpr char FeatureName[] = "PellamGN.FN101";
    using CFeatureObject::CFeatureObject;

    IServiceFeature* GetService(int number) override { return number == 0 ? this : nullptr; }
    int AttachHost(void*, void*) override;

    // 1 also for an account that isn't known: the output then stays as it was.
    int QueryConnectionInfo(const addin::ConnectionKey* key, void*, addin::ConnectionInfo* output, int* code, void*) override;
};
