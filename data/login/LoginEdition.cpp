#include "data/login/LoginEdition.h"

#include "data/quote/OemOptions.h"
#include "data/quote/SettingsSource.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/Keys.h"

namespace
{

struct NumberKey
{
    const char* key;
    int LoginEdition::*field;
    int missing = 0;
};
constexpr NumberKey numbers[] = {
    { "KeyMode", &LoginEdition::keyMode },
    { "PhoneKey", &LoginEdition::usesPhoneKey },
    { "HideSmsButton", &LoginEdition::hidesSmsButton },
    { "NoFundBranches", &LoginEdition::hasNoBranchesForFunds },
    { "ShowSecondAccount", &LoginEdition::showsSecondAccount },
    { "HideSavedAccounts", &LoginEdition::hidesSavedAccounts },
    { "ChooseFirstKind", &LoginEdition::choosesFirstKind },
    { "EncryptAccount", &LoginEdition::canEncryptAccount, 1 },
    { "QueryLogin", &LoginEdition::offersQueryLogin },
    { "VipHosts", &LoginEdition::offersVipHosts },
    { "AlwaysVerify", &LoginEdition::alwaysVerifies },
    { "CheckRights", &LoginEdition::checksRights },
    { "OnlyVerify", &LoginEdition::onlyVerifies },
    { "StartAtOnce", &LoginEdition::startsAtOnce },
    { "AlwaysType12", &LoginEdition::alwaysType12 },
    { "TerminalEdition", &LoginEdition::isTerminal },
    { "ClientKind", &LoginEdition::clientKind },
};

struct TextKey
{
    const char* key;
    size_t buffer;
    std::string LoginEdition::*field;
};
constexpr TextKey texts[] = {
    { "FundLabel", 33, &LoginEdition::fundLabel },
    { "CustomerLabel", 33, &LoginEdition::customerLabel },
    { "QuoteCustomerLabel", 33, &LoginEdition::quoteCustomerLabel },
    { "Welcome", 100, &LoginEdition::welcome },
    { "Advertising", 250, &LoginEdition::advertising },
};

struct KindKey
{
    const char* key;
    bool ServiceKinds::*field;
};
constexpr KindKey kinds[] = {
    { "OnlyUserAccounts", &ServiceKinds::onlyUserAccounts },
    { "Kind27", &ServiceKinds::quoteCustomer },
    { "Kind28", &ServiceKinds::trial },
    { "Kind29", &ServiceKinds::userName },
    { "ServiceNames", &ServiceKinds::serviceNames },
};

} // namespace

void ReadLoginEdition()
{
    constexpr char section[] = "LOGIN";
    const CSettingsSource from(g_strHomePath + "uioptions.dll", GetQzvIniPassPhrase());
    g_loginEdition = {};
    if (!from.IsOpen())
        return;
    for (const auto& [key, field, missing] : numbers)
        g_loginEdition.*field = from.Number(section, key, missing);
    for (const auto& [key, buffer, field] : texts)
        g_loginEdition.*field = from.Text(section, key, buffer);
    for (const auto& [key, field] : kinds)
        g_serviceKinds.*field = from.Number(section, key) != 0;
    if (g_loginEdition.advertising.empty())
        g_loginEdition.advertising = g_oemOptions.LogoIEUrl;
}
