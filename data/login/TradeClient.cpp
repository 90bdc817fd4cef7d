#include "data/login/TradeClient.h"

#include "data/bridge/ModuleEntries.h"
#include "data/quote/TradeAccounts.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

static constexpr size_t textRoom = 1024;

namespace tradeclient
{

bool IsLoggedIn() { return TC_GetJyStatus && (TC_GetJyStatus(nullptr, nullptr, 0) & 1); }

bool Login(TradeLoginRecord& record, int flag)
{
    const std::string key = GetTradeLoginKey();
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(&record, sizeof record);
    return TC_Login && TC_Login(0, 1, &record, flag) != 0;
}

std::string GetLoginText()
{
    if (!TC_GetLoginRet)
        return "没有可用的交易系统!";
    std::string text(textRoom, '\0');
    TC_GetLoginRet(text.data());
    return std::string(text::Field(text.data(), text.size()));
}

std::string GetRights(int clientKind, int accountKind)
{
    constexpr size_t longest = 254;
    if (!TC_GetRightInfo)
        return {};
    std::string text(textRoom, '\0');
    std::uint32_t rights = 0;
    TC_GetRightInfo(&rights, clientKind, text.data(), accountKind);
    return std::string(text::Cut(text::Field(text.data(), text.size()), longest));
}

std::string GetGrantedRights() { return IsLoggedIn() ? g_tradeAccounts.rights : std::string(); }

void OpenDialog(int number)
{
    if (TC_GetDlg)
        TC_GetDlg(number);
}

bool GetAdvancedAccount(std::string& user, std::string& password)
{
    char name[256] = {}, secret[256] = {};
    if (!TC_GetL2Info)
        return false;
    TC_GetL2Info(name, secret);
    user = text::Field(name);
    password = text::Field(secret);
    return !user.empty();
}

std::vector<ReportedAccount> GetReportedAccounts()
{
    constexpr size_t room = 10;
    std::vector<ReportedAccount> accounts(room);
    int length = static_cast<int>(room * sizeof(ReportedAccount));
    if (!TC_DoPellamGN || !TC_DoPellamGN(TradeReportedAccounts, nullptr, 0, accounts.data(), &length, 0))
        length = 0;
    accounts.resize(std::min(static_cast<size_t>(std::max(length, 0)) / sizeof(ReportedAccount), room));
    return accounts;
}

} // namespace tradeclient
