#pragma once

// What the trade client keeps in the user's folder between two starts: the account that signed in last, what it holds, its
// rights to columns and reports, and its level of service. Each file is enciphered; a missing or foreign one gives nothing.

#include "data/store/ShellServices.h"
#include "modules/api/TradeRecords.h"

#include <span>

// The account as the rest of the program asks for it.
struct [[gnu::packed]] LoginRecord
{
    char id[11];
    char account[41];
    std::int16_t branch;
    std::uint8_t kind;
    std::uint8_t flags[2];
    std::uint8_t canQuery; // orders, holdings and accounts
    std::uint8_t canSeeDetails;
    std::uint8_t flag59;
    std::uint8_t reserved60[2];
    char personalName[21];
    char furtherName[21];
    std::uint8_t sessionMarks[3]; // only while the trade client is signed in
    char qjAccount[21];
    std::uint8_t isValid;
};
static_assert(sizeof(LoginRecord) == 129 && offsetof(LoginRecord, branch) == 52 && offsetof(LoginRecord, canQuery) == 57);
static_assert(
    offsetof(LoginRecord, personalName) == 62 && offsetof(LoginRecord, sessionMarks) == 104 && offsetof(LoginRecord, isValid) == 128);
inline LoginRecord g_loginRecord {}; // of the last login dialog

// What the signed-in account may do through the trade client: see orders, holdings and accounts, and their details.
inline int TradeQueryEnabled = 0;
inline int TradeDetailEnabled = 0;
void TakeTradeSwitches(); // both, and g_loginRecord, anew from the cache

// How an edition treats these files.
struct AccountCacheSwitches
{
    bool keepsNone = false; // the cached account is neither read nor needed
    bool clearsAtStart = false;
    int mostDays = 80; // an older account has to sign in again
};
AccountCacheSwitches ReadAccountCacheSwitches();
void ClearAccountCaches(); // at the start, where the edition wants it

struct [[gnu::packed]] ZxCacheHead
{
    std::int32_t reserved;
    std::int32_t listedReports;           // results for a typed list of codes
    std::int32_t heldForReports, reports; // held instruments asked for, and results
    std::int32_t heldForNotices, notices;
    char reserved24[1000];
};
static_assert(sizeof(ZxCacheHead) == TradeHoldingsHead);
struct [[gnu::packed]] ZxCacheRecord // a right to a column of information
{
    std::int16_t column;
    std::int16_t reserved2;
    std::int32_t isAllowed;
    char reserved8[8];
};
static_assert(sizeof(ZxCacheRecord) == 16);
using CcCacheRecord = TradeHoldingCache;
struct OtCacheRecord
{
    char text[800]; // "account-level of service"
};

int LoadClCacheAccount(LoginRecord& record);                                            // 1: a valid account, or the edition keeps none
int LoadZxCacheAccounts(std::span<ZxCacheRecord> records, ZxCacheHead* head = nullptr); // how many there were
int LoadCcCacheAccounts(std::span<CcCacheRecord> records);
std::vector<ShellServices::TradeCode> GetCachedHoldings(); // of cccache.dat, for the list of held instruments
int LoadOtCacheRecord(OtCacheRecord& record);
int SaveOtCacheRecord(OtCacheRecord& record); // the record itself is enciphered afterwards
bool IsColumnCached(int column);              // whether the account has the right to this column of information
int GetUserLevel();                           // as the last trade login left it; 0 before the first one
