#pragma once

// A component is a window of its own that stands in the place of a unit. Its adapter turns the life of the unit (CExternUnit)
// into calls of the component, and registers with one line in its own file:
//
//     static const AdapterClass<CF10Adapter> registered(F10_UNIT);
//
// The base itself is the adapter of the function plug-ins; without a plug-in it does nothing.

#include "data/pages/unit/Unit.h"

#include <memory>
#include <string>
#include <string_view>

struct TeModule;

// wParam of WM_COMPONENT_EVENT points to it for as long as the call lasts; lParam is the sender's slot.
struct ComponentEvent
{
    HWND host;
    std::uint32_t message;
    WPARAM wParam;
    LPARAM lParam;
};

class CComponentAdapter
{
public:
    explicit CComponentAdapter(const UnitCreateBlock& block, std::string_view moduleName = {});
    virtual ~CComponentAdapter() = default;
    CComponentAdapter(const CComponentAdapter&) = delete;
    CComponentAdapter& operator=(const CComponentAdapter&) = delete;

    virtual int Create(HWND parent); // once; not 0: the component shows
    virtual void Arrange(int width, int height);
    virtual void SetStock(const CodeRecord& code);
    virtual void OnReply(WPARAM /* number */, LPARAM /* channel */) {}
    virtual bool IsLoading() const { return false; }                             // then it also gets WM_PAINT: the page may have begun anew
    virtual int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam); // all other messages of the unit
    void Exit();

    // What a layout keeps of the component.
    virtual void SetParamText(std::string_view) {}
    virtual void SetParamNumber(int) {}
    virtual std::string GetParamText() const { return {}; }
    virtual int GetParamNumber() const { return 0; }

    // A message for the units that are linked with this one.
    int NotifyHost(std::uint32_t message, WPARAM wParam, LPARAM lParam) const;

    const UnitCreateBlock Block;

private:
    const TeModule* Module;
    int Instance; // told to every entry of the plug-in
};

// The window of a component, which fills the one that the unit offers.
class CComponentWnd : public CWnd
{
public:
    bool Open(HWND parent, std::string_view title = "hidetswnd"); // true also when it is open already
    void Arrange(int width, int height);

    DECLARE_MESSAGE_MAP()

private:
    bool OnEraseBkgnd(CDC* dc);
};

using AdapterMaker = std::unique_ptr<CComponentAdapter> (*)(const UnitCreateBlock&);
void RegisterAdapterClass(int type, AdapterMaker maker);

template <typename Adapter>
struct AdapterClass
{
    explicit AdapterClass(int type)
    {
        RegisterAdapterClass(
            type, [](const UnitCreateBlock& block) -> std::unique_ptr<CComponentAdapter> { return std::make_unique<Adapter>(block); });
    }
};
