#include "addinhost/AddinFeature.h"

#include "addinhost/AddinObject.h"
#include "modules/shieldcrt/ResStringCache.h"

using namespace addin;

const char* CAddinFeature::GetFeatureTitle()
{
    const int* number = std::get_if<int>(&m_is.title);
    return number ? GetResString(*number) : std::get<const char*>(m_is.title);
}

const FeatureClassRecord* CAddinFeature::GetClassRecord()
{
    return m_is.classRecord && m_is.classRecord->flags ? m_is.classRecord : nullptr;
}

int CAddinFeature::Run(void* argument, IFeature* existing, IFeature** result)
{
    if (result)
        *result = nullptr;
    if (int status = 0; !m_owner.CanRunFeature(this, argument, existing, result, &status))
        return status;
    if (m_is.handler)
        return (m_owner.*m_is.handler)();

    // Without a place for the object nobody could release it.
    if (!result)
        return 0;
    *result = existing;
    const bool makesObject = m_is.kind == ServiceKind || (m_is.kind >= FirstObjectKind && m_is.kind <= LastObjectKind);
    if (!makesObject || !m_is.classRecord)
        return 0;
    FeatureOrigin origin { .context = { .host = m_owner.GetHost() }, .entry = this, .argument = argument };
    origin.context.Refresh();
    IFeature* made = m_is.classRecord->create(origin);
    if (made)
        *result = made;
    return made != nullptr;
}
