#pragma once

// The entries of a plug-in that shows a CFlowWnd. A library exports only what its own sources define, so each of these plug-ins
// includes this in its one source, and defines g_plugIn there.

#include "modules/flow/table/FlowWnd.h"
#include "platform/base/Text.h"

#include <map>
#include <memory>

extern const FlowPlugIn g_plugIn;

static SchemeColorRecord g_colors {};
static CMarketReader g_market;
static std::map<int, std::unique_ptr<CFlowWnd>> g_units; // by instance

extern "C" {

int TE_GetModuleInfo(TeModuleInfo* info)
{
    info->kind = TePageUnit;
    info->unitNumber = g_plugIn.unitNumber;
    text::SetField(info->name, g_plugIn.name);
    text::SetField(info->menuText, g_plugIn.title);
    return 1;
}

int TE_RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback) { return g_market.Use(data), 1; }
int TE_InitModule(const char*, const char*, int) { return 1; }
int TE_UnInitModule(int) { return g_units.clear(), 1; }
int TE_ShowFunc(HWND, int, int, int) { return 0; } // it has no window outside a page

int TE_SetScheme(SchemeColorRecord colors, SchemeFontRecord, int)
{
    g_colors = colors;
    for (const auto& unit : g_units)
        unit.second->Invalidate();
    return 1;
}

int TE_ShowModule(HWND parent, char*, int instance)
{
    auto made = std::make_unique<CFlowWnd>(g_plugIn, g_market, g_colors);
    if (!IsWindow(parent) || !made->Open(*CWnd::FromHandle(parent)))
        return 0;
    g_units[instance] = std::move(made);
    return 1;
}

int TE_ExitModule(int instance) { return static_cast<int>(g_units.erase(instance)); }

int TE_ArrangeWnd(int width, int height, int instance)
{
    if (!g_units.contains(instance))
        return 0;
    g_units[instance]->MoveWindow(0, 0, width, height);
    g_units[instance]->Invalidate();
    return 1;
}

int TE_ProcMsg(std::uint32_t message, WPARAM, LPARAM, int)
{
    if (message != TeOrderFlowNotice)
        return 0;
    for (const auto& unit : g_units)
        unit.second->Refresh();
    return 1;
}

int TE_SetCurrentGPCode(short market, const char* code, int instance)
{
    return g_units.contains(instance) && g_units[instance]->Show(code, market);
}

int TE_GetCurrentGPInfo(int* market, char* code, int instance)
{
    if (!g_units.contains(instance))
        return 0;
    const MarketInstrument& shown = g_units[instance]->Shown();
    *market = shown.market;
    std::strcpy(code, shown.code.c_str()); // 260 bytes for at most 20
    return !shown.code.empty();
}

} // extern "C"
