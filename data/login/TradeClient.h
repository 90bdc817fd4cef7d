#pragma once

// The outside trade client. Each call does nothing while the program has none.

#include "modules/api/TradeRecords.h"

#include <cstdint>
#include <string>
#include <vector>

// An account that the trade client knows of by itself, such as that of a key device.
struct [[gnu::packed]] ReportedAccount
{
    char branchCode[10];
    char account[16];
    char secondAccount[96];
    char verifyText[134];
};
static_assert(
    sizeof(ReportedAccount) == 256 && offsetof(ReportedAccount, secondAccount) == 26 && offsetof(ReportedAccount, verifyText) == 122);

namespace tradeclient
{

bool IsLoggedIn();
bool Login(TradeLoginRecord& record, int flag); // enciphers the record in place
std::string GetLoginText();                     // why the last login failed
std::string GetRights(int clientKind, int accountKind);
std::string GetGrantedRights(); // what that gave at the login of the account that is signed in now
void OpenDialog(int number);
bool GetAdvancedAccount(std::string& user, std::string& password); // of advanced quotes; false when it knows none
std::vector<ReportedAccount> GetReportedAccounts();

} // namespace tradeclient
