#include "data/bridge/TeModuleSet.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/controls/CurrentScheme.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/RefreshChecks.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

CTeModuleSet g_teModules;

namespace
{

constexpr int pageSlots = 100;

template <typename Function>
bool Find(HMODULE library, const char* name, Function*& entry)
{
    entry = GetProcAddressAs<Function*>(library, name);
    return entry;
}

void GiveScheme(const TeModule& module, bool isChange)
{
    constexpr COLORREF marks = RGB(245, 147, 0); // of the volume and data words, which plug-ins mark things with
    SchemeColorRecord colors;
    SchemeFontRecord fonts;
    GetCurrentScheme(&colors, &fonts);
    colors.words[18] = colors.words[19] = marks;
    module.TE_SetScheme(colors, fonts, isChange);
}

} // namespace

int CTeModuleSet::LoadAll()
{
    Release();
    m_modules.reserve(MostModules);
    const std::string folder = g_strHomePath + "GNPlugins\\";
    for (const files::Entry& file : files::Find(folder + "TE_*.dll")) {
        if (m_modules.size() == MostModules)
            break;
        TeModule module;
        if (!file.isFolder && LoadModule(folder + file.name, module))
            m_modules.push_back(module);
    }
    return static_cast<int>(m_modules.size());
}

void CTeModuleSet::Release()
{
    for (TeModule& module : std::exchange(m_modules, {})) {
        module.TE_UnInitModule(0);
        FreeLibrary(module.library);
    }
}

void CTeModuleSet::ApplyScheme() const
{
    for (const TeModule& module : m_modules)
        GiveScheme(module, true);
}

int CTeModuleSet::LoadModule(const std::string& path, TeModule& module)
{
    module = {};
    module.library = LoadLibrary(path);
    if (!module.library)
        return 0;
    if (Bind(module))
        return 1;
    // It may have started something before its fault was found.
    if (module.TE_InitModule && Find(module.library, "TE_UnInitModule", module.TE_UnInitModule))
        module.TE_UnInitModule(0);
    FreeLibrary(std::exchange(module.library, nullptr));
    return 0;
}

// Each of the first entries is called as soon as it is found.
bool CTeModuleSet::Bind(TeModule& module) const
{
    int (*getInfo)(TeModuleInfo*) = nullptr;
    if (!Find(module.library, "TE_GetModuleInfo", getInfo))
        return false;
    getInfo(&module.info);
    if (!IsAcceptable(module.info))
        return false;

    if (!Find(module.library, "TE_RegisterCallBack", module.TE_RegisterCallBack))
        return false;
    module.TE_RegisterCallBack(OnModuleDataRequest, OnModuleCommand);
    if (!Find(module.library, "TE_SetScheme", module.TE_SetScheme))
        return false;
    GiveScheme(module, false);
    if (!Find(module.library, "TE_InitModule", module.TE_InitModule))
        return false;
    module.TE_InitModule(g_strHomePath.c_str(), g_strUserPath.c_str(), 0);

    return Find(module.library, "TE_ShowFunc", module.TE_ShowFunc) && Find(module.library, "TE_ShowModule", module.TE_ShowModule)
        && Find(module.library, "TE_ArrangeWnd", module.TE_ArrangeWnd) && Find(module.library, "TE_ProcMsg", module.TE_ProcMsg)
        && Find(module.library, "TE_ExitModule", module.TE_ExitModule)
        && Find(module.library, "TE_GetCurrentGPInfo", module.TE_GetCurrentGPInfo)
        && Find(module.library, "TE_SetCurrentGPCode", module.TE_SetCurrentGPCode)
        && Find(module.library, "TE_UnInitModule", module.TE_UnInitModule);
}

int CTeModuleSet::IsAcceptable(TeModuleInfo& info) const
{
    if (info.kind < TePageUnit || info.kind > TeFunctionPage)
        return 0;
    for (char(*text)[41] : { &info.name, &info.menuText, &info.thirdText, &info.fourthText })
        (*text)[40] = 0;
    if (info.kind == TePageUnit) {
        const int type = info.unitNumber + FirstUnitType;
        if (type < FirstUnitType || type > LastUnitType)
            return 0;
        info.unitNumber = static_cast<std::int16_t>(type);
    }
    if (info.kind == TeFunctionPage && (info.pageSlot < 0 || info.pageSlot >= pageSlots))
        return 0;

    return std::none_of(m_modules.begin(), m_modules.end(), [&info](const TeModule& other) {
        if (text::EqualNoCase(text::Field(other.info.name), text::Field(info.name)))
            return true;
        const bool hasSameNumber =
            info.kind == TePageUnit ? other.info.unitNumber == info.unitNumber : other.info.pageSlot == info.pageSlot;
        return other.info.kind == info.kind && info.kind != TeMenuFunction && hasSameNumber;
    });
}

int CTeModuleSet::GetModuleInfo(int position, TeModuleInfo* info) const
{
    const TeModule* module = GetEntry(position);
    if (module)
        *info = module->info;
    return module != nullptr;
}

const TeModule* CTeModuleSet::GetEntry(int position, int* count) const
{
    if (count)
        *count = static_cast<int>(m_modules.size());
    return position >= 0 && position < static_cast<int>(m_modules.size()) ? &m_modules[static_cast<size_t>(position)] : nullptr;
}

const TeModule* CTeModuleSet::FindModuleByName(std::string_view name) const
{
    const auto found =
        std::find_if(m_modules.begin(), m_modules.end(), [name](const TeModule& module) { return text::Field(module.info.name) == name; });
    return found == m_modules.end() ? nullptr : &*found;
}

const char* CTeModuleSet::FindUnitModuleName(int unitType) const
{
    for (const TeModule& module : m_modules) {
        if (module.info.kind == TePageUnit && module.info.unitNumber == unitType)
            return module.info.name;
    }
    return nullptr;
}

const TeModule* CTeModuleSet::FindModuleByKind(int n, int kind) const
{
    for (const TeModule& module : m_modules) {
        if (module.info.kind == kind && n-- == 0)
            return &module;
    }
    return nullptr;
}

int CTeModuleSet::GetPositionInKind(std::string_view name, int kind) const
{
    int position = 0;
    while (const TeModule* module = FindModuleByKind(position, kind)) {
        if (text::Field(module->info.name) == name)
            return position;
        ++position;
    }
    return -1;
}

void RefreshForPlugIn(const TeModule& module)
{
    constexpr int oldest = 600; // seconds
    if (module.info.dataNeeds >= 1)
        RefreshAllQuotesIfDue(oldest);
    if (module.info.dataNeeds >= 2 && g_HostOptions.secondCodeSet)
        RefreshAllStatisticsIfDue(oldest);
}
