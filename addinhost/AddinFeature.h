#pragma once

// One entry of the add-in's list of features: a dialog that its owner runs, or a class of objects that the host drives.

#include "addinhost/FeatureObject.h"

#include <variant>

class CAddinObject;

class CAddinFeature : public addin::IFeatureEntry
{
public:
    struct Description
    {
        int kind;
        const char* name;
        std::variant<const char*, int> title; // or the number of a text
        int (CAddinObject::*handler)() = nullptr;
        const addin::FeatureClassRecord* classRecord = nullptr;
    };

    CAddinFeature(CAddinObject& owner, const Description& description) : m_owner(owner), m_is(description) {}
    virtual ~CAddinFeature() = default;

    int GetKind() override { return m_is.kind; }
    int GetIndex() override { return -1; }
    const char* GetFeatureName() override { return m_is.name; }
    const char* GetFeatureTitle() override;
    const addin::FeatureClassRecord* GetClassRecord() override;
    int Run(void* argument, addin::IFeature* existing, addin::IFeature** result) override;

private:
    CAddinObject& m_owner;
    const Description m_is;
};
