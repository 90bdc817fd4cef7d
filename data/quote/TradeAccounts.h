#pragma once

// What the trading link knows of accounts: the kinds that one may sign in with, the broker's branches, the ways to verify a
// user, and the accounts used before. All of it is empty without a trade client, and the login then offers quotes alone.

#include "modules/api/WtDefInfo.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum AccountKind : std::int16_t {
    FundAccount = 8,
    CustomerNumber = 9,
    QuoteCustomer = 27,
    TrialAccount = 28,
    UserNameAccount = 29,
    FirstPersonalAccount = 32,
    LastPersonalAccount = 35,
    TestAccount = 36,
};

struct TradeAccountTables
{
    struct Kind
    {
        std::int16_t code;
        std::string name;
    };
    struct Branch
    {
        std::string code; // up to 5 characters
        std::int16_t id;
        std::string name;
        std::int16_t kind = -1; // the account kind that belongs to it; -1: any
    };
    struct VerifyMode
    {
        int mode; // 0 to 7
        std::string caption;
    };
    std::string brokerKey; // whose definitions count; empty in the plain program
    std::vector<Kind> kinds;
    std::vector<Branch> branches;
    std::vector<VerifyMode> verifyModes;
    bool hasSecondPassword = false;
    bool hasFeatures = false;   // the broker offers more than orders
    int fixedAccountLength = 0; // of kinds 8 and 9; 0: any

    // Chosen last time
    int kindIndex = 0;
    int branchIndex = 0;
    std::string branchCode;
    int verifyIndex = 0;

    std::string account; // of the last trade login
    std::string rights;
};
inline TradeAccountTables g_tradeAccounts;
constexpr const char* ServiceUserRights = "服务用户"; // of who signs in with a user name and has no account to trade with

// Which of the service's own kinds an edition offers beside the broker's.
struct ServiceKinds
{
    bool onlyUserAccounts = false;
    bool quoteCustomer = false;
    bool trial = false;
    bool userName = false;
    bool serviceNames = false;
};
inline ServiceKinds g_serviceKinds;

void LoadAccountKinds(bool addServiceKinds, int edition = 0);
// A trade client that knows its branches and ways to verify adds them here; called each time the login opens.
inline std::function<void(TradeAccountTables& tables)> g_completeTradeAccounts;

int IsQuoteUserAccountKind(int kind); // an account of the quote service, not of the broker
int FindDefaultAccountKindIndex();    // -1: none
int FindAccountKind28Index();

// Accounts that signed in, newest first; kept on the disk enciphered for this user, and only while he wants it.
constexpr size_t MostRecentAccounts = 60;
const std::vector<std::string>& GetRecentAccounts();
void AddRecentAccount(std::string_view account);
void ReadRecentAccounts();
void SaveRecentAccounts(bool wanted);
