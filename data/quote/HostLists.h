#pragma once

// Reads and writes the address book of servers: the lists of Revazez.dll, which the user may change, and those of the
// enciphered host files.

#include "data/quote/HostTable.h"
#include "modules/utilkit/Network.h"

#include <string>
#include <string_view>

// The user-data server with its two substitutes; the whole record also goes to outside modules.
struct [[gnu::packed]] UserHostRecord
{
    std::uint8_t count;
    char address[10][50];
    std::int32_t port[10];
};
static_assert(sizeof(UserHostRecord) == 541);
inline UserHostRecord g_userHost {};
inline int g_newUserHostType = 0;

struct WarrantFeedHost
{
    std::string address;
    int port = 0;
};
inline WarrantFeedHost g_warrantFeedHost;

enum HostListKind {
    VipHostLists = 1, // in qscomte.dat; the others in the advanced-quote host file
    AdvancedHostList = 2,
    UserHostList = 3,
    WarrantFeedList = 4,
    AdvancedDsHostList = 6,
    DescriptionLists = 7, // brokers and products, into the user's rights
};
int LoadHostLists(int kind, int fromVipFile, std::string_view passPhrase); // 0: the file can't be opened, nothing changes

// Which lists of a plain settings file are wanted; a null pointer leaves one out.
struct UserHostLists
{
    HostTable* quotes = nullptr;
    HostTable* information = nullptr;
    HostTable* trade = nullptr;
    HostTable* vipTrade = nullptr;
    HostTable* extended = nullptr;
    ProxySettings* relays = nullptr; // its relay list; everything else in it becomes zero
    bool withPrimaries = false;
    std::string path;
    bool tradeFromDefinitions = false; // the trade module's file instead of this one
};
void LoadUserHostLists(const UserHostLists& lists);
bool SaveUserHostLists(const UserHostLists& lists);

void LoadTradeCentres();          // into WtHosts, with the user's choices
bool ChooseTradeCentre(int host); // of WtHosts, as the preferred one of its type

// Hosts of the QJ module and of the financial-data service.
void LoadQjCwHostLists(HostTable& qj, HostTable& financial, std::string_view path);
bool SaveQjCwHostLists(const HostTable& qj, const HostTable& financial, std::string_view path);

// Lists that a login delivered take the place of the user's own, but for the hosts in use, which stay behind them; the tables in
// memory follow at the next login.
bool TakeDeliveredHostLists(std::string_view deliveredFile);
bool UnpackHostArchive(const std::string& archive, const std::string& folder); // it may bring such lists

// Which host of HqHosts or DsHosts is preferred, by its place in the file: a login may have delivered another list since.
void SavePreferredHost(const HostTable& table);

// The quote host that notices are fetched from: the preferred one, or the one behind it.
int GetNoticeHqHost(std::string* address, int* port, int* index, bool takeNext);

// An index inside the table; -1 for an empty one.
std::int16_t ClampHostIndex(const HostTable& table, int index);
