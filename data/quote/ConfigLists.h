#pragma once

// Small lists of settings and text files: numbered strings, information providers and trees, broker seats, shortcuts.

#include "modules/api/Origin.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Strings "PREFIX01", "PREFIX02" ... of a section, each in a slot of its own; the number of slots read or written.
constexpr size_t StringSlot = 30;
int LoadStringList(
    char* buffer, std::string_view keyPrefix, const char* section, int maxCount, const char* countKey, std::string_view path);
void SaveStringList(
    const char* buffer, std::string_view keyPrefix, const char* section, int count, const char* countKey, std::string_view path);

struct InfoProviderLists
{
    struct Entry
    {
        std::int16_t id;
        std::string name;
        bool isMeta;
    };
    std::vector<Entry> companies;
    std::vector<Entry> branches;

    int expandAllTree = 1;
    int rollInfoSlow[5] = {};
    std::string statusBarShow;
    int meta2StartMeta = 0;
};
inline InfoProviderLists g_infoProviders;
void LoadInfoProviderLists();

struct InfoTreeNode
{
    std::int16_t id;
    std::string name; // with "*" behind it where it needs a higher right
    std::string url;
    int opensBrowser;
    std::string file;
    int right;
    Origin origin; // of the address and of the file
};
using InfoTreeRecord = std::vector<InfoTreeNode>;
InfoTreeRecord LoadInfoTree(int treeNumber, int rightsLevel); // the nodes that the user may see

// Which company a broker's seat belongs to.
struct BrokerSeat
{
    int number;
    int company;
};
struct BrokerCompany
{
    int number;
    std::string shortName;
    std::string fullName;
};
std::vector<BrokerSeat> ReadBrokerSeats(); // in the order of their files
std::vector<BrokerCompany> ReadBrokerCompanies();
void LoadBrokerSeats();
int FindBrokerSeatCompany(int seatId, std::string* shortName, std::string* fullName); // 0 for an unknown seat

// Instruments by the texts that the user types for them.
struct ShortcutString
{
    std::string text;
    std::uint8_t market;
    std::string code;
};
void LoadShortcutStrings();
bool SaveShortcutStrings();
const ShortcutString* FindShortcutString(std::string_view text);
void SetShortcutStrings(std::vector<ShortcutString> shortcuts);
std::vector<ShortcutString> GetShortcutStrings(); // by text
