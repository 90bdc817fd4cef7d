#pragma once

// Fetches the products of the user who is signed in.

#include "addinhost/FeatureObject.h"

class CAutoReqProInfo : public CFeatureObject<CAutoReqProInfo, addin::IAutoRunFeature>
{
public:
    static constexpr char ClassName[] = "CAutoReqProInfo";
    using CFeatureObject::CFeatureObject;

    int Start(addin::IRunContext* run) override;
    void OnMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    addin::IRunContext* m_run = nullptr; // while a job is out
    WPARAM m_jobId = 0;
};
