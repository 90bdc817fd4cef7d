#include "data/info/links/LinkSettings.h"

#include "data/bridge/ModuleEntries.h"
#include "data/bridge/QjSwap.h"
#include "data/controls/ColorScheme.h"
#include "data/frame/Links.h"
#include "data/quote/OemOptions.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/ShellServices.h"

namespace
{

enum TradeStatus { TradeSignedIn = 1, TradeLocked = 2 };

int GetTradeStatus() { return TC_GetJyStatus ? TC_GetJyStatus(nullptr, nullptr, 0) : 0; }

} // namespace

bool UsesBrokerService() { return g_oemOptions.QSRun || GetEditionNumber("Version", "CustomJCB"); }
bool SignsInToQj() { return IsQjEnabled() && IsQjLoginRequested(); }

bool IsTradeSignedIn() { return GetTradeStatus() & TradeSignedIn; }
bool IsTradeLocked() { return GetTradeStatus() & TradeLocked; }

// The edition may name a page for this. If that page needs the login itself, it ends up here again: then the message is shown.
void TellTradeLoginIsMissing()
{
    static bool isTelling = false;
    if (isTelling || g_oemOptions.ErrURL_notesystem.empty()) {
        ShowMessageBox(0, "交易未登录,请先登录交易后,再进行相关的操作!", MB_ICONERROR);
        return;
    }
    isTelling = true;
    OpenLink(g_oemOptions.ErrURL_notesystem, LinkInBrowser);
    isTelling = false;
}

bool IsLightScheme() { return !IsDarkColor(g_scheme[SchemeBackground]); }
