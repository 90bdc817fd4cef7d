#pragma once

// Asks for the user's level and rights at the login, and leaves them in the session's document.

#include "addinhost/FeatureObject.h"
#include "addinhost/Jobs.h"

class CGinaExtend : public CFeatureObject<CGinaExtend, addin::ILoginFeature>
{
public:
    static constexpr char ClassName[] = "CGinaExtend";
    using CFeatureObject::CFeatureObject;

    int Start(addin::IRunContext* run) override;
    int OnReply(addin::IRunContext* run, addin::INotification* notification) override;

private:
    int RequestLevel(addin::IRunContext& run, addin::ITcClient& session);
    void KeepLevel(addin::IReply& reply, addin::ITcClient& session);

    ServerOptions m_server;
};
