#pragma once

// Authenticates a registered or an internal user at the login, and then fetches his products.

#include "addinhost/FeatureObject.h"
#include "addinhost/Jobs.h"

class CGinaExtentAuth : public CFeatureObject<CGinaExtentAuth, addin::ILoginFeature>
{
public:
    static constexpr char ClassName[] = "CGinaExtentAuth";
    using CFeatureObject::CFeatureObject;

    int Start(addin::IRunContext* run) override;
    int OnReply(addin::IRunContext* run, addin::INotification* notification) override;

private:
    ServerOptions m_server;
};
