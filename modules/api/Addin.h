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

// Places in a call table that nobody uses: Count of them with one argument.
template <int Place>
struct UnusedArgument;

template <typename Start, int Count>
class WithUnused : public WithUnused<Start, Count - 1>
{
public:
    using WithUnused<Start, Count - 1>::OnUnused;
    virtual void OnUnused(UnusedArgument<Count>*) {}
};

template <typename Start>
class WithUnused<Start, 0> : public Start
{
public:
    void OnUnused(); // for the first place to name
};

// How the call tables of a service and of the add-in go on behind their own starts.
template <typename Start, int Count>
class WithHostEvents : public WithUnused<Start, Count>
{
public:
    using WithUnused<Start, Count>::OnUnused;
    virtual void OnUnused(void*, void*) {}
    virtual int OnHostEvent(int /*code*/, const void* /*value*/, void*, void*, void*) { return 0; }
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

class IServiceFeature;

class IServiceStart : public IFeature
{
public:
    virtual IServiceFeature* GetService(int number) = 0;
    virtual int AttachHost(void* reserved, void* secondReserved) = 0;
    virtual void OnOpen() {}
    virtual void OnClose() {}
};

class IServiceFeature : public WithHostEvents<IServiceStart, 15>
{
public:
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

class IAddinStart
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
};

class IAddin : public WithHostEvents<IAddinStart, 14>
{};

using GetAddinObject = IAddin* (*)(); // the export Addin_GetObject

} // namespace addin
