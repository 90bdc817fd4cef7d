#pragma once

// What an add-in offers to the trading client that loads it. The order of each object's operations is binding.

#include "modules/api/AddinHosting.h"

namespace addin
{

class IFeatureEntry;
struct FeatureClassRecord;

// ---- Feature objects: made by an entry's Run, driven and released by the host

class IFeature
{
public:
    virtual IFeature* GetObject() = 0;
    virtual IFeatureEntry* GetEntry() = 0;
    virtual void SetEntry(IFeatureEntry* entry) = 0;
    virtual void Release() = 0;
};

enum StepResult {
    StepFailed = -1, // the run context was told why
    StepDone = 0,
    StepGoesOn = 1, // a reply is still to come
};

class ILoginFeature : public IFeature
{
public:
    virtual int Start(IRunContext* run) = 0;
    virtual int OnReply(IRunContext* run, INotification* notification) = 0;
};

class IAutoRunFeature : public IFeature
{
public:
    virtual int Start(IRunContext* run) = 0;
    virtual void OnMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam) = 0;
};

struct ConnectionKey
{
    std::int32_t loginType;
    const char* account;
};

struct ConnectionInfo
{
    std::uint32_t length;
    char text[199]; // without a terminator
};
constexpr int ConnectionInfoCode = 204;

class IServiceFeature : public IFeature
{
public:
    virtual IServiceFeature* GetService(int number) = 0;
    virtual int AttachHost(void* reserved, void* secondReserved) = 0;

    // Places in the call table that no service uses.
    virtual void OnOpen() {}
    virtual void OnClose() {}
    virtual void OnNotice1(void*) {}
    virtual void OnNotice2(void*) {}
    virtual void OnNotice3(void*) {}
    virtual void OnNotice4(void*) {}
    virtual void OnNotice5(void*) {}
    virtual void OnNotice6(void*) {}
    virtual void OnNotice7(void*) {}
    virtual void OnNotice8(void*) {}
    virtual void OnNotice9(void*) {}
    virtual void OnNotice10(void*) {}
    virtual void OnNotice11(void*) {}
    virtual void OnNotice12(void*) {}
    virtual void OnNotice13(void*) {}
    virtual void OnNotice14(void*) {}
    virtual void OnNotice15(void*) {}
    virtual void OnPairNotice(void*, void*) {}
    virtual int OnEvent(int, void*, void*, void*, void*) { return 0; }

    virtual int QueryConnectionInfo(const ConnectionKey* key, void* reserved, ConnectionInfo* output, int* code, void* secondReserved) = 0;
};

// ---- The list of features

enum FeatureKind {
    ServiceKind = 1, // IServiceFeature
    FirstObjectKind = 100,
    LoginKind = 102,   // ILoginFeature
    AutoRunKind = 103, // IAutoRunFeature
    LastObjectKind = 104,
    DialogKind = 110, // is over when Run returns
};

class IFeatureEntry
{
public:
    virtual int GetKind() = 0;
    virtual int GetIndex() = 0;
    virtual const char* GetFeatureName() = 0;
    virtual const char* GetFeatureTitle() = 0;
    virtual const FeatureClassRecord* GetClassRecord() = 0;
    virtual int Run(void* argument, IFeature* existing, IFeature** result) = 0; // 1: it ran, or the object was made
};

// ---- The add-in

struct InterfaceRow
{
    const char* name;
    const char* version;
    int flags;
};

constexpr int ResourceModuleEvent = -65530; // its value is the module that texts come from; null: the add-in's own

class IAddin
{
public:
    virtual const char* GetName() = 0;
    virtual const char* GetTitle() = 0;
    virtual const char* GetBuildDate() = 0;
    virtual const char* GetBuildTime() = 0;
    virtual int GetInterfaces(InterfaceRow* rows, int count) = 0; // how many were copied; without room, how many there are
    virtual int Attach(IAddinPort* host, void* reserved, void* secondReserved) = 0;
    virtual void Shutdown() = 0;
    virtual IAddinPort* GetHost() = 0;
    virtual int GetFeatures(IFeatureEntry** entries, int count) = 0; // like GetInterfaces
    virtual bool PreTranslateMessage(HWND window, MSG* message) = 0;
    virtual int CanRunFeature(IFeatureEntry* entry, void* argument, IFeature* existing, IFeature** result, int* status) = 0;
    virtual void RefreshModules(void* reserved) = 0;

    // Places in the call table that no add-in uses.
    virtual void OnNotice1(void*) {}
    virtual void OnNotice2(void*) {}
    virtual void OnNotice3(void*) {}
    virtual void OnNotice4(void*) {}
    virtual void OnNotice5(void*) {}
    virtual void OnNotice6(void*) {}
    virtual void OnNotice7(void*) {}
    virtual void OnNotice8(void*) {}
    virtual void OnNotice9(void*) {}
    virtual void OnNotice10(void*) {}
    virtual void OnNotice11(void*) {}
    virtual void OnNotice12(void*) {}
    virtual void OnNotice13(void*) {}
    virtual void OnNotice14(void*) {}
    virtual void OnPairNotice(void*, void*) {}

    virtual int OnHostEvent(int code, const void* value, void* reserved, void* secondReserved, void* thirdReserved) = 0;
};

using GetAddinObject = IAddin* (*)(); // the export Addin_GetObject

} // namespace addin
