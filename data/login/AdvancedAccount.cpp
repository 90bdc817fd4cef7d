/*
 * Finds, judges and stores the account for advanced quotes. ReadL2Account gives what is stored;
 * GetL2Account builds on it and decides what applies now, and HasL2Account judges that result.
 */
#include "data/login/AdvancedAccount.h"

#include "data/login/SavedPasswords.h"
#include "data/login/TradeClient.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostTable.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Base.h"

namespace
{

constexpr size_t longestText = 19;

} // namespace

bool HasAdvancedQuotes() { return g_state.isHongKongEdition || HasAdvancedEngine(); }
bool NeedsAdvancedQuotes() { return ini::GetInt(g_strHomePath + "l2plugin.cfg", "Version", "MustQzvLevel2") != 0; }

AdvancedAccount ReadL2Account()
{
    AdvancedAccount account;
    const int type = ini::GetInt(UserFile(), "L2", "L2Type");
    // A stored number outside 0 to 2 falls back to the trade login: 7 becomes 0.
    account.type = type >= AccountFromTrade && type <= OrdinaryQuotes ? type : AccountFromTrade;
    account.user = text::Cut(ini::GetText(UserFile(), "L2", "L2UserName"), longestText);
    ReadSavedPassword(TerminalPasswordPrefix, account.password);
    return account;
}

// The command line's account comes first, then the stored one. The trade login's account replaces
// the latter only if the type asks for it, the client is logged in and hands one over. It is
// returned as AccountByHand, so callers treat it like a typed one.
AdvancedAccount GetL2Account()
{
    if (!g_callersAccount.user.empty())
        return { g_callersAccount.user, g_callersAccount.password, AccountByHand };
    AdvancedAccount account = ReadL2Account();
    if (NeedsAdvancedQuotes())
        account.type = AccountByHand;
    if (account.type != AccountFromTrade || !tradeclient::IsLoggedIn())
        return account;
    AdvancedAccount own { .type = AccountByHand };
    return tradeclient::GetAdvancedAccount(own.user, own.password) ? own : account;
}

bool GoesToAdvancedHosts(const AdvancedAccount& account)
{
    const bool isWanted = account.type == AccountByHand;
    return g_state.isHongKongEdition ? isWanted && L2Hosts.count > 0 : HasLevel2HostsToTry(isWanted);
}

int HasL2Account()
{
    if (!g_state.isHongKongEdition)
        return 0;
    const AdvancedAccount account = GetL2Account();
    return account.type == AccountByHand && !account.user.empty() && !account.password.empty();
}

bool SaveL2Account(const AdvancedAccount& account)
{
    ini::CBatch batch(UserFile());
    ini::SetInt(UserFile(), "L2", "L2Type", account.type);
    ini::SetText(UserFile(), "L2", "L2UserName", account.user);
    if (!batch.Commit())
        return false;
    // Written only after the batch is committed, so a failed save leaves the old password beside
    // the old name.
    WriteSavedPassword(TerminalPasswordPrefix, account.password);
    return true;
}
