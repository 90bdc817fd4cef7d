#pragma once

// The outside trade client. Each call does nothing while the program has none.

#include <cstdint>
#include <string>
#include <vector>

// What signs a user in to the trade client; it leaves the login enciphered.
struct [[gnu::packed]] TradeLoginRecord
{
    std::int16_t accountKind;
    char account[256];
    char password[256];
    std::uint8_t verifyMode;
    char verifyText[256];
    char branchCode[6];
    std::int16_t branchId;
    char reserved[21];
};
static_assert(sizeof(TradeLoginRecord) == 800);
static_assert(offsetof(TradeLoginRecord, password) == 258 && offsetof(TradeLoginRecord, verifyMode) == 514 && offsetof(TradeLoginRecord, branchCode) == 771);
static_assert(offsetof(TradeLoginRecord, branchId) == 777);

// An account that the trade client knows of by itself, such as that of a key device.
struct [[gnu::packed]] ReportedAccount
{
    char branchCode[10];
    char account[16];
    char secondAccount[96];
    char verifyText[134];
};
static_assert(sizeof(ReportedAccount) == 256 && offsetof(ReportedAccount, secondAccount) == 26 && offsetof(ReportedAccount, verifyText) == 122);

namespace tradeclient
{

bool IsLoggedIn();
bool Login(TradeLoginRecord& record, int flag); // enciphers the record in place
std::string GetLoginText();                     // why the last login failed
std::string GetRights(int clientKind, int accountKind);
void OpenDialog(int number);
std::vector<ReportedAccount> GetReportedAccounts();

} // namespace tradeclient
