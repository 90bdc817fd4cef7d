// QZVDeep.dll: deep analysis. Without the service behind it, it finds the stretches of local day bars that look like a given one.

#include "modules/api/InstrumentKey.h"
#include "modules/api/ModuleRequests.h"
#include "modules/qzvdeep/MatchDlg.h"
#include "platform/base/Modules.h"
#include "platform/ui/App.h"

namespace
{

constexpr int MatchCommand = 1;

// Both are filled by RegisterCallBackFunc, which has to run before Func can read bars through
// g_market or pass a choice on through g_command.
CMarketReader g_market;
ModuleCommandCallback g_command = nullptr;

int Nothing() { return 0; }

int RegisterCallBackFunc(ModuleDataCallback data, ModuleCommandCallback command, ModuleQueryCallback)
{
    g_market.Use(data);
    g_command = command;
    return 0;
}

// In the terminal's chart, which steps through all of them.
void ShowInTerminal(const std::vector<MarketInstrument>& shares)
{
    // The keys of all shares are joined into one string, in the order of GetChosen, so the
    // double-clicked share comes first.
    std::string keys;
    for (const MarketInstrument& share : shares)
        keys += MakeInstrumentKey(share.market, share.code);
    char none[24] = {};
    // Without a registered callback the choice is dropped silently.
    if (g_command)
        g_command(none, 0, keys.data(), static_cast<long>(keys.size()), ModuleShowList, 0, 0);
}

// Returns 0 when the request is refused and 1 once the dialog has been shown, even if it was
// cancelled.
int Func(int market, const char* code, const char* name, int command, const void* bars, int byteCount, int, int*, int, int)
{
    if (command != MatchCommand || !code || !name || !bars || byteCount <= 0)
        return 0;
    // byteCount is in bytes, so the division yields whole records and leaves out an incomplete one
    // at the end; less than one record gives an empty pattern, which is refused below.
    const std::span pattern(static_cast<const CalcBarRecord*>(bars), static_cast<size_t>(byteCount) / sizeof(CalcBarRecord));
    if (pattern.empty())
        return 0;
    CMatchDlg dialog(g_market, { code, name, static_cast<short>(market) }, pattern, GetMainWnd());
    if (dialog.DoModal() == IDOK)
        ShowInTerminal(dialog.GetChosen());
    return 1;
}

// No function refers to this object: its constructor takes the table of exports during static
// initialization.
const modules::CRegistration registration("QZVDeep.dll", {
    modules::Export("QzvDeep_Init", Nothing), modules::Export("QzvDeep_RegisterCallBackFunc", RegisterCallBackFunc),
    modules::Export("QzvDeep_Func", Func), modules::Export("QzvDeep_Uninit", Nothing),
});

} // namespace
