#pragma once

// What GifCanvas.dll and a container of its control agree on. The control has no window: the container draws it where it wants
// it. All calls are made on the container's thread.

#include "platform/base/Geometry.h"

#include <cstdint>
#include <string_view>

class CDC;

namespace ole
{

enum HRESULT : std::uint32_t {
    S_OK = 0,
    S_FALSE = 1,
    E_NOINTERFACE = 0x80004002,
    E_POINTER = 0x80004003,
    E_FAIL = 0x80004005,
    E_UNEXPECTED = 0x8000FFFF,
    CLASS_E_CLASSNOTAVAILABLE = 0x80040111,
};

using GUID = std::string_view;
constexpr GUID CLSID_GifPlayer = "{5E1A7C3D-2B94-4F08-9D6E-A13C7B52F8E4}";

// Each pointer that is handed out holds the object until its Release.
class IUnknown
{
public:
    static constexpr GUID Id = "IUnknown";
    virtual HRESULT QueryInterface(GUID id, void** object) = 0;
    virtual unsigned AddRef() = 0;
    virtual unsigned Release() = 0;
};

// ---- The container's side: it outlives the control, or is taken away from it first

class IStream
{
public:
    virtual HRESULT Read(void* bytes, std::uint32_t count, std::uint32_t* read) = 0; // fewer at the end
    virtual HRESULT Write(const void* bytes, std::uint32_t count) = 0;
};

class IOleInPlaceSite
{
public:
    virtual void OnPosRectChange(const CRect& position) = 0;
    virtual void InvalidateRect(const CRect& position) = 0;
};

class IAdviseSink
{
public:
    virtual void OnViewChange() = 0;
};

// ---- The control

class IGifPlayer : public IUnknown
{
public:
    static constexpr GUID Id = "{3B7D9E21-A4C6-4E58-B1F3-9C02D8E6A754}";
    virtual HRESULT LoadFromFile(const char16_t* FileName) = 0; // what is no picture shows as nothing
    virtual HRESULT _OnTimer() = 0;                             // the next frame; the control calls it itself
};

class IOleObject : public IUnknown
{
public:
    static constexpr GUID Id = "IOleObject";
    virtual HRESULT InPlaceActivate(IOleInPlaceSite* site, const CRect& position) = 0; // null: no longer in place
    virtual HRESULT SetExtent(CSize himetric) = 0;                                     // hundredths of a millimetre
    virtual HRESULT GetExtent(CSize* himetric) = 0;
    virtual HRESULT Close() = 0;
};

class IViewObject : public IUnknown
{
public:
    static constexpr GUID Id = "IViewObject";
    virtual HRESULT Draw(CDC* dc, const CRect& bounds) = 0;
    virtual HRESULT SetAdvise(IAdviseSink* sink) = 0; // hears of changes while the control is not in place
};

class IPersistStreamInit : public IUnknown
{
public:
    static constexpr GUID Id = "IPersistStreamInit";
    virtual HRESULT Load(IStream* stream) = 0;
    virtual HRESULT Save(IStream* stream) = 0;
};

// ---- The library

class IClassFactory
{
public:
    virtual HRESULT CreateInstance(GUID id, void** object) = 0;
};

using GetClassObject = HRESULT (*)(GUID classId, IClassFactory** factory); // the export DllGetClassObject
using CanUnloadNow = HRESULT (*)();                                        // DllCanUnloadNow: S_OK when no control is left

} // namespace ole
