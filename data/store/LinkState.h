#pragma once

// What the whole program knows of its two quote links: who is connected, what the main host offers and which rights the
// login granted. The quote connection and the login write it on the user-interface thread; everybody reads it.

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

// Logged in to the main quote host; connected to the second, extended-market host.
inline std::atomic<int> g_bHqConnected = 0;
inline std::atomic<int> g_bDsConnected = 0;

// The login dialog's choice: advanced quotes of a Level-2 account.
inline std::atomic<int> g_bLevel2Login = 0;

// What the main host announced at login.
struct HostOptions
{
    int popularity = 0; // online figures for the popularity dialog
    int signalService = 0;
    int push = 0;               // real-time push, and with it tick data
    int pushRights = 0;         // only for users with the right A or B
    int summedTradesFirst = 0;  // such a host sets the user's wish for single trades aside, until he repeats it
    int isClockKnown = 0;       // a host has told its date and time
    int altMinuteCodes = 0;     // minutes come with buy and sell force
    int secondCodeSet = 0;      // order-flow statistics
    int secondCodeSetPush = 0;  // the same over several days
    int closedDay = 0;          // today is no trading day
    int tradingDate = 0;        // that its quotes are of; an open dialog keeps the program at the tables of an earlier one
    int urgentNotice = 0;       // the request for a notice may name the user's branch
    int sourceCount = 1;        // sources of basic information
    std::string sourceNames[3]; // empty: the default name
    std::string hostName;       // for the status bar
    std::string noLimitCodes;   // codes without price limits and financial figures
};
inline HostOptions g_HostOptions;

// The host's date, yyyymmdd; the machine's until a host has told its own.
inline int g_nHostToday = 0;
void SetHostToday(int date); // tables of another day than its quotes are stale from then on
int GetHostQuoteDate();      // on a holiday the last day of trading

// Seconds to add to the local clock for the host's clock, by link.
inline int g_hostClockOffset[2] = {};
inline float g_secondHostVersion = 0;

// Rights granted at login; each 0 or 1.
struct UserRightsRecord
{
    int shanghaiPush = 0; // A
    int shenzhenPush = 0; // B
    int hongKong = 0;     // H
    int extraMarkets = 0; // P: extended markets 23 to 26
    int warrantBook = 0;  // S
    int mainForce = 0;    // E
    int extendedQuotes = 0;
    struct Product
    {
        char letter;
        std::string text;
    };
    std::vector<std::string> brokerDescriptions;
    std::vector<Product> productDescriptions;
};
inline UserRightsRecord g_UserRights;
