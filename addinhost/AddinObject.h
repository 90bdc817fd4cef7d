#pragma once

// The add-in as its host sees it: its name, the interfaces it was built against, and its features.

#include "addinhost/AddinFeature.h"
#include "addinhost/HostContext.h"
#include "platform/base/Modules.h"

#include <vector>

class CAddinObject : public addin::IAddin
{
public:
    struct ModuleState
    {
        HMODULE instance;
        HMODULE resources;
    };

    CAddinObject();
    virtual ~CAddinObject() = default;

    const char* GetName() override { return "AddinHost"; }
    const char* GetTitle() override { return "Ostrel证券网站注册"; }
    const char* GetBuildDate() override { return "Dec 23 2011"; }
    const char* GetBuildTime() override { return "13:54:31"; }
    int GetInterfaces(addin::InterfaceRow* rows, int count) override;
    int Attach(addin::IAddinPort* host, void*, void*) override;
    void Shutdown() override;
    addin::IAddinPort* GetHost() override { return m_context.host; }
    int GetFeatures(addin::IFeatureEntry** entries, int count) override;
    bool PreTranslateMessage(HWND window, MSG* message) override;
    int CanRunFeature(addin::IFeatureEntry*, void*, addin::IFeature*, addin::IFeature**, int*) override { return 1; }
    void RefreshModules(void*) override { m_context.Refresh(); }
    int OnHostEvent(int code, const void* value, void*, void*, void*) override;

    virtual const ModuleState& GetModuleState() const { return m_module; }
    HWND GetMainWindow() const { return m_mainWindow; }

private:
    template <typename Dialog>
    int RunDialog();

    HostContext m_context;
    std::vector<std::unique_ptr<CAddinFeature>> m_features;
    HWND m_mainWindow = 0;
    ModuleState m_module;
};
