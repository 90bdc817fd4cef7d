#pragma once

// How an edition of the program changes the login's account area. The plain program has none of it.

#include <string>

enum KeyMode { NoKeyDevice = 0, FilledByKeyDevice = 1, HeldByKeyDevice = 2, CheckedByKeyDevice = 3, OwnKeyDevice = 4 };

struct LoginEdition
{
    int keyMode = NoKeyDevice;
    bool usesPhoneKey = false;
    bool hidesSmsButton = false;       // of verification mode 3
    bool hasNoBranchesForFunds = false; // account kind 8
    bool showsSecondAccount = false;   // "account-second account"
    bool hidesSavedAccounts = false;
    bool choosesFirstKind = false;     // once the trade client reports no account any more
    bool canEncryptAccount = true;
    bool offersVipHosts = false;       // with the search for the fastest host
    bool alwaysVerifies = false;       // the user, also when the main window runs
    bool onlyVerifies = false;         // the user; then the program starts again for his broker
    int brokerEdition = 0;             // 1, 2: the type buttons show the kind of account
    std::string fundLabel, customerLabel, quoteCustomerLabel; // account kinds 8, 9 and 27; empty: their own names
};
inline LoginEdition g_loginEdition;
