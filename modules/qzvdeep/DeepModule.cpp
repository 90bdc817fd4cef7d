// QZVDeep.dll: deep analysis. Without the service behind it, it finds the stretches of local day bars that look like a given one.

#include "modules/qzvdeep/MatchDlg.h"
#include "platform/base/Modules.h"
#include "platform/ui/App.h"

namespace
{

constexpr int MatchCommand = 1;

CMarketReader g_market;

int Nothing() { return 0; }

int RegisterCallBackFunc(ModuleDataCallback data, ModuleCommandCallback, ModuleQueryCallback)
{
    g_market.Use(data);
    return 0;
}

int Func(int market, const char* code, const char* name, int command, const void* bars, int byteCount, int, int*, int, int)
{
    if (command != MatchCommand || !code || !name || !bars || byteCount <= 0)
        return 0;
    const std::span pattern(static_cast<const CalcBarRecord*>(bars), static_cast<size_t>(byteCount) / sizeof(CalcBarRecord));
    if (pattern.empty())
        return 0;
    CMatchDlg(g_market, { code, name, static_cast<short>(market) }, pattern, GetMainWnd()).DoModal();
    return 1;
}

const modules::CRegistration registration("QZVDeep.dll", {
    modules::Export("QzvDeep_Init", Nothing), modules::Export("QzvDeep_RegisterCallBackFunc", RegisterCallBackFunc),
    modules::Export("QzvDeep_Func", Func), modules::Export("QzvDeep_Uninit", Nothing),
});

} // namespace
