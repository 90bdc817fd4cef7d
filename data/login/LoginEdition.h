#pragma once

// How an edition of the program changes its login: section "LOGIN" of uioptions.dll. The plain program has none of it.

#include <functional>
#include <string>

enum KeyMode { NoKeyDevice = 0, FilledByKeyDevice = 1, HeldByKeyDevice = 2, CheckedByKeyDevice = 3, OwnKeyDevice = 4 };

struct LoginEdition
{
    // The account area
    int keyMode = NoKeyDevice;
    int usesPhoneKey = 0;
    int hidesSmsButton = 0;        // of verification mode 3
    int hasNoBranchesForFunds = 0; // account kind 8
    int showsSecondAccount = 0;    // "account-second account"
    int hidesSavedAccounts = 0;
    int choosesFirstKind = 0; // once the trade client reports no account any more
    int canEncryptAccount = 1;
    int offersQueryLogin = 0;                                 // an account that may only look
    std::string fundLabel, customerLabel, quoteCustomerLabel; // account kinds 8, 9 and 27; empty: their own names

    // The sequence
    int offersVipHosts = 0; // 1, 2: the first or second list, with the search for the fastest host
    int alwaysVerifies = 0; // the user, also when the main window runs
    int checksRights = 0;   // who has advanced quotes may still lack the right to this program
    int onlyVerifies = 0;   // the user; then the program starts again for his broker
    int startsAtOnce = 0;   // signs in when the program starts
    int alwaysType12 = 0;   // signs in to quotes as a trade account does
    int isTerminal = 0;     // has a logo and a package of settings of its own; not the same as TerminalMode
    int clientKind = 0;     // for the trade client; outside 1 to 99 the program's own

    std::string welcome;     // "@": none
    std::string advertising; // a page beside the form
};
inline LoginEdition g_loginEdition;
inline std::function<void(std::string& address)> g_expandPosterAddress; // puts values in place of the page's macros

void ReadLoginEdition(); // and which of the service's account kinds it offers
