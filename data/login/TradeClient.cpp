#include "data/login/TradeClient.h"

#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/base/Modules.h"

namespace
{

// The module may come or go while the program runs, so that each call asks anew.
template <typename Function> Function* Entry(const char* name) { return GetProcAddressAs<Function*>(LoadLibrary("TradeCore.dll"), name); }

constexpr size_t textRoom = 1024;

} // namespace

namespace tradeclient
{

bool IsLoggedIn()
{
    const auto getStatus = Entry<int(int, const char*, const char*)>("TC_GetJyStatus");
    return getStatus && (getStatus(0, nullptr, nullptr) & 1);
}

bool Login(TradeLoginRecord& record, int flag)
{
    const std::string key = GetCipherKey("TradeLogin", "pwb_rkmo_fnhv_%&!");
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(&record, sizeof record);
    const auto login = Entry<int(int, int, void*, int)>("TC_Login");
    return login && login(0, 1, &record, flag) != 0;
}

std::string GetLoginText()
{
    const auto getText = Entry<int(char*)>("TC_GetLoginRet");
    std::string text(textRoom, '\0');
    if (!getText)
        return "没有可用的交易系统!";
    getText(text.data());
    return std::string(text::Field(text.data(), text.size()));
}

std::string GetRights(int clientKind, int accountKind)
{
    const auto getRights = Entry<int(std::uint32_t*, int, char*, int)>("TC_GetRightInfo");
    std::string text(textRoom, '\0');
    std::uint32_t rights = 0;
    if (!getRights)
        return {};
    getRights(&rights, clientKind, text.data(), accountKind);
    constexpr size_t longest = 254;
    return std::string(text::Cut(text::Field(text.data(), text.size()), longest));
}

void OpenDialog(int number)
{
    if (const auto open = Entry<int(int)>("TC_GetDlg"))
        open(number);
}

std::vector<ReportedAccount> GetReportedAccounts()
{
    constexpr int reportRequest = 15;
    constexpr size_t room = 10;
    const auto ask = Entry<int(int, const void*, int, void*, int*, int)>("TC_DoPellamGN");
    std::vector<ReportedAccount> accounts(room);
    int length = static_cast<int>(room * sizeof(ReportedAccount));
    if (!ask || !ask(reportRequest, nullptr, 0, accounts.data(), &length, 0))
        length = 0;
    accounts.resize(std::min(static_cast<size_t>(std::max(length, 0)) / sizeof(ReportedAccount), room));
    return accounts;
}

} // namespace tradeclient
