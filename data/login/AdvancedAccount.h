#pragma once

// The account of advanced quotes: how the user wants to get it, and which one applies now.

#include <string>

enum AdvancedAccountType { AccountFromTrade = 0, AccountByHand = 1, OrdinaryQuotes = 2 };

struct AdvancedAccount
{
    std::string user;
    std::string password;
    int type = AccountFromTrade;
};
inline AdvancedAccount g_callersAccount;  // handed over on the command line
inline bool g_isAccountFromTrade = false; // the last login took it from the trade login: it has no password of its own

bool HasAdvancedQuotes();   // this installation has the service at all
bool NeedsAdvancedQuotes(); // and nothing else

AdvancedAccount ReadL2Account(); // as stored
AdvancedAccount GetL2Account();
bool GoesToAdvancedHosts(const AdvancedAccount& account);
int HasL2Account(); // 1: Hong Kong quotes in real time come with it
bool SaveL2Account(const AdvancedAccount& account);
