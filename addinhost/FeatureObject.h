#pragma once

// What all objects have in common that an entry makes for the host.

#include "addinhost/HostContext.h"

#include <new>

struct FeatureOrigin
{
    HostContext context;
    addin::IFeatureEntry* entry;
    void* argument; // of Run
};

struct addin::FeatureClassRecord
{
    const char* name;
    size_t size;
    unsigned flags;
    IFeature* (*create)(const FeatureOrigin& origin); // null without memory
};

template <typename Class>
constexpr addin::FeatureClassRecord classRecordOf = {
    Class::ClassName, sizeof(Class), 0, [](const FeatureOrigin& origin) -> addin::IFeature* { return new (std::nothrow) Class(origin); }
};

template <typename Class, typename Interface>
class CFeatureObject : public Interface
{
public:
    explicit CFeatureObject(const FeatureOrigin& origin) : m_origin(origin) {}

    addin::IFeature* GetObject() override { return this; }
    addin::IFeatureEntry* GetEntry() override { return m_origin.entry; }
    void SetEntry(addin::IFeatureEntry* entry) override { m_origin.entry = entry; }
    void Release() override { delete this; }
    virtual ~CFeatureObject() = default;
    virtual const addin::FeatureClassRecord* GetClassRecord() const { return &classRecordOf<Class>; }

protected:
    FeatureOrigin m_origin;
};
