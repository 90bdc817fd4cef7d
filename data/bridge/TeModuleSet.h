#pragma once

// The function plug-ins of the installation. Each is a page unit, a function of the menu or a page of its own.

#include "modules/api/PlugIn.h"
#include "platform/base/Modules.h"

#include <string>
#include <string_view>
#include <vector>

struct TeModule
{
    HMODULE library = nullptr;
    TeModuleInfo info {};
    int (*TE_RegisterCallBack)(ModuleDataCallback data, ModuleCommandCallback command) = nullptr;
    int (*TE_SetScheme)(SchemeColorRecord colors, SchemeFontRecord fonts, int isChange) = nullptr;
    int (*TE_InitModule)(const char* installFolder, const char* userFolder, int reserved) = nullptr;
    int (*TE_ShowFunc)(HWND owner, int, int, int) = nullptr;
    int (*TE_ShowModule)(HWND parent, char* spare, int instance) = nullptr;
    int (*TE_ArrangeWnd)(int width, int height, int instance) = nullptr;
    int (*TE_ProcMsg)(std::uint32_t message, WPARAM wParam, LPARAM lParam, int instance) = nullptr;
    int (*TE_ExitModule)(int instance) = nullptr;
    int (*TE_GetCurrentGPInfo)(int* market, char* code, int instance) = nullptr;
    int (*TE_SetCurrentGPCode)(short market, const char* code, int instance) = nullptr;
    int (*TE_UnInitModule)(int reserved) = nullptr;
};

class CTeModuleSet
{
public:
    static constexpr int MostModules = 100;
    static constexpr int FirstUnitType = 50; // unit 0 of the plug-ins
    static constexpr int LastUnitType = 148;

    CTeModuleSet() = default;
    ~CTeModuleSet() { Release(); }
    CTeModuleSet(const CTeModuleSet&) = delete;
    CTeModuleSet& operator=(const CTeModuleSet&) = delete;

    int LoadAll(); // how many there are
    void Release();
    void ApplyScheme() const; // after a change of colours or fonts

    int LoadModule(const std::string& path, TeModule& module); // 1: it is ready and may be kept
    int IsAcceptable(TeModuleInfo& info) const;                // makes a unit's number its type

    int GetModuleInfo(int position, TeModuleInfo* info) const; // 0 outside
    const TeModule* GetEntry(int position, int* count = nullptr) const;
    const TeModule* FindModuleByName(std::string_view name) const;
    const char* FindUnitModuleName(int unitType) const;
    const TeModule* FindModuleByKind(int n, int kind) const;      // the n-th of its kind, from 0
    int GetPositionInKind(std::string_view name, int kind) const; // -1: none

private:
    bool Bind(TeModule& module) const;

    std::vector<TeModule> m_modules; // never grows once loaded: units keep pointers
};
extern CTeModuleSet g_teModules;

void RefreshForPlugIn(const TeModule& module); // quotes and statistics, when it works on them and they are old
