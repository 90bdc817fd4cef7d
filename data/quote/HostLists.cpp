#include "data/quote/HostLists.h"

#include "data/quote/MainConfig.h"
#include "data/quote/SettingsSource.h"
#include "data/quote/TradeAccounts.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ZipReader.h"
#include "data/store/settings/MainSettings.h"
#include "modules/api/CwDataLink.h"
#include "modules/wire/Wire.h"
#include "platform/base/Base.h"
#include "platform/base/Modules.h"

namespace
{

constexpr int InformationPort = 7711;
constexpr int TradePort = 7708;
constexpr int UserPort = 7715;
constexpr int RelayPort = 443;
constexpr int RelayRoom = 10;
constexpr size_t ShortText = 48; // buffers of names, addresses and areas
constexpr size_t RelayText = 49;
constexpr size_t BranchText = 98;

// Keys of one host; each is followed by its number.
struct HostKeys
{
    const char* count = "HostNum";
    const char* name = "HostName%02d";
    const char* address = "IPAddress%02d";
    const char* port = "Port%02d";
};
constexpr HostKeys financialKeys { "CWHostNum", "CWHostName%02d", "CWHost%02d", "CWPort%02d" };

struct TradeChoice
{
    const char* key;
    std::int16_t HostTable::*index;
};
// In the order of the centres' types.
constexpr TradeChoice tradeChoices[] = {
    { "PrimaryHost", &HostTable::primaryHost },
    { "XYPrimaryHost", &HostTable::xyPrimaryHost },
    { "QHPrimaryHost", &HostTable::qhPrimaryHost },
    { "UCPrimaryHost", &HostTable::ucPrimaryHost },
};

std::string Numbered(const char* key, int number)
{
    char name[40];
    std::snprintf(name, sizeof name, key, number); // one of the formats above
    return name;
}

int LimitCount(int count, int room) { return std::clamp(count, 0, room); }

void ReadHosts(
    const CSettingsSource& from, const char* section, int defaultPort, HostTable& table, const HostKeys& keys = {}, bool isTrade = false)
{
    table.count = static_cast<std::int16_t>(LimitCount(from.Number(section, keys.count), HostTable::Room));
    for (int i = 0; i < table.count; ++i) {
        const int number = i + 1;
        text::SetField(table.name[i], from.Text(section, Numbered(keys.name, number), ShortText));
        text::SetField(table.address[i], from.Text(section, Numbered(keys.address, number), ShortText));
        table.port[i] = static_cast<std::uint16_t>(from.Number(section, Numbered(keys.port, number), defaultPort));
        table.weight[i] = from.Number(section, Numbered("Weight%02d", number));
        text::SetField(table.areas[i], from.Text(section, Numbered("Areas%02d", number), ShortText));
        if (!isTrade)
            continue;
        table.hostType[i] = from.Number(section, Numbered("HostType%02d", number));
        text::SetField(table.yybIds[i], from.Text(section, Numbered("YYBIDS%02d", number), BranchText));
    }
}

void ReadPrimary(const CSettingsSource& from, const char* section, HostTable& table)
{
    table.primaryHost = ClampHostIndex(table, from.Number(section, "PrimaryHost"));
}

// The trade module knows the centres of its broker; without it there are none.
void ReadTradeDefinitions(HostTable& table, bool vip, bool withPrimaries)
{
    using ReadCentres = int(const char* broker, const char* path, int, int vipList, HostTable* table, int, int);
    const auto read = GetProcAddressAs<ReadCentres*>(LoadLibrary("TradeAid.dll"), "ProcessWTHostFromXML");
    table.count = 0;
    if (read)
        read(g_tradeAccounts.brokerKey.c_str(), (g_strHomePath + "eTrade.xml").c_str(), 1, vip, &table, 1, 0);
    table.count = static_cast<std::int16_t>(LimitCount(table.count, HostTable::Room));
    if (!withPrimaries)
        return;
    const CSettingsSource own(UserCommonFile());
    for (const auto& choice : tradeChoices)
        table.*choice.index = static_cast<std::int16_t>(own.Number(vip ? "VipWtHost" : "WTHOST", choice.key));
    table.primaryHost = ClampHostIndex(table, table.primaryHost);
}

void ReadTradeHosts(const CSettingsSource& from, const UserHostLists& lists, HostTable& table, bool vip)
{
    if (lists.tradeFromDefinitions)
        return ReadTradeDefinitions(table, vip, lists.withPrimaries);
    const char* section = vip ? "VipWtHost" : "WTHOST";
    ReadHosts(from, section, TradePort, table, {}, !vip);
    if (lists.withPrimaries)
        ReadPrimary(from, section, table);
}

void ReadRelays(const CSettingsSource& from, ProxySettings& relays)
{
    relays = {};
    for (int i = 0; i < RelayRoom; ++i) {
        const std::string number = i == 0 ? "" : std::to_string(i + 1);
        const auto address = from.Text("QZVPROXY", "IP" + number, RelayText);
        if (i > 0 && address.empty())
            break;
        text::SetField(relays.relayAddress[i], address);
        text::SetField(relays.relayDesc[i], from.Text("QZVPROXY", "Desc" + number, RelayText));
        relays.relayPort[i] = from.Number("QZVPROXY", "Port" + number, RelayPort);
    }
}

void WriteHosts(const std::string& path, const char* section, const HostTable& table, const HostKeys& keys = {})
{
    ini::SetInt(path, section, keys.count, table.count);
    for (int i = 0; i < table.count; ++i) {
        const int number = i + 1;
        ini::SetText(path, section, Numbered(keys.name, number), text::Field(table.name[i]));
        ini::SetText(path, section, Numbered(keys.address, number), text::Field(table.address[i]));
        ini::SetInt(path, section, Numbered(keys.port, number), table.port[i]);
        // Else another host would take over the weight of the one that stood here.
        if (table.weight[i] >= 1)
            ini::SetInt(path, section, Numbered("Weight%02d", number), table.weight[i]);
        else
            ini::DeleteKey(path, section, Numbered("Weight%02d", number));
        ini::SetText(path, section, Numbered("Areas%02d", number), text::Field(table.areas[i]));
    }
}

void WriteTradeChoices(const char* section, const HostTable& table)
{
    const std::string own = UserCommonFile();
    ini::CBatch batch(own);
    for (const auto& choice : tradeChoices)
        ini::SetInt(own, section, choice.key, table.*choice.index);
}

void WriteRelays(const std::string& path, const ProxySettings& relays)
{
    for (int i = 0; i < RelayRoom && relays.relayAddress[i][0]; ++i) {
        const std::string number = i == 0 ? "" : std::to_string(i + 1);
        ini::SetText(path, "QZVPROXY", "IP" + number, text::Field(relays.relayAddress[i]));
        ini::SetText(path, "QZVPROXY", "Desc" + number, text::Field(relays.relayDesc[i]));
        ini::SetInt(path, "QZVPROXY", "Port" + number, relays.relayPort[i]);
    }
}

void ReadUserHost(const CSettingsSource& from)
{
    constexpr struct
    {
        const char* address;
        const char* port;
    } entries[] = { { "IPAddress", "Port" }, { "BakIPAddress", "BakPort" }, { "BakIPAddress2", "BakPort2" } };
    g_newUserHostType = from.Number("USERHOST", "NewUserHostType");
    g_userHost.count = 0;
    for (const auto& entry : entries) {
        text::SetField(g_userHost.address[g_userHost.count], from.Text("USERHOST", entry.address, ShortText));
        g_userHost.port[g_userHost.count++] = from.Number("USERHOST", entry.port, UserPort);
    }
}

void ReadDescriptions(const CSettingsSource& from)
{
    constexpr int room = 100;
    constexpr size_t brokerText = 11, productText = 21, letterText = 2;
    auto& brokers = g_UserRights.brokerDescriptions;
    brokers.clear();
    for (int i = 1; i <= LimitCount(from.Number("QSDesc", "QSDescNum"), room); ++i)
        brokers.push_back(from.Text("QSDesc", Numbered("QSDesc%02d", i), brokerText));
    auto& products = g_UserRights.productDescriptions;
    products.clear();
    for (int i = 1; i <= LimitCount(from.Number("ProductDesc", "ProductDescNum"), room); ++i) {
        const auto letter = from.Text("ProductDesc", Numbered("ProductChar%02d", i), letterText);
        products.push_back({ letter.empty() ? '\0' : letter[0], from.Text("ProductDesc", Numbered("ProductDesc%02d", i), productText) });
    }
}

// Where another list has the preferred host of a table; -1: nowhere.
int FindPreferredHost(const HostTable& own, const HostTable& list)
{
    const int used = own.primaryHost;
    if (used < 0 || used >= own.count)
        return -1;
    const auto isIt = [&](int host) {
        return text::Field(list.address[host]) == text::Field(own.address[used]) && list.port[host] == own.port[used];
    };
    if (used < list.count && isIt(used)) // it may stand there twice
        return used;
    for (int host = 0; host < list.count; ++host) {
        if (isIt(host))
            return host;
    }
    return -1;
}

// The delivered hosts may all be dead.
void KeepHostInUse(const HostTable& own, HostTable& delivered)
{
    const int used = own.primaryHost;
    if (used < 0 || used >= own.count || delivered.count < 1 || FindPreferredHost(own, delivered) >= 0)
        return;
    const int last = std::min<int>(delivered.count, HostTable::Room - 1);
    text::SetField(delivered.name[last], text::Field(own.name[used]));
    text::SetField(delivered.address[last], text::Field(own.address[used]));
    text::SetField(delivered.areas[last], text::Field(own.areas[used]));
    delivered.port[last] = own.port[used];
    delivered.weight[last] = 0;
    delivered.count = static_cast<std::int16_t>(last + 1);
}

std::string AdvancedHostFile()
{
    return files::SafePath(
        g_strHomePath, ini::GetText(g_strHomePath + "l2plugin.cfg", "Version", "Level2_SepcComte", "qzvcomte.dat").substr(0, 19));
}

} // namespace

std::int16_t ClampHostIndex(const HostTable& table, int index)
{
    return static_cast<std::int16_t>(std::min(std::max(index, 0), table.count - 1));
}

int LoadHostLists(int kind, int fromVipFile, std::string_view passPhrase)
{
    const CSettingsSource from(fromVipFile ? g_strHomePath + "qscomte.dat" : AdvancedHostFile(), passPhrase);
    if (!from.IsOpen())
        return 0;
    switch (kind) {
    case VipHostLists:
        ReadHosts(from, "VIPHOST", wire::MainPort, VipHosts[0]);
        ReadHosts(from, "VIPHOST2", wire::MainPort, VipHosts[1]);
        break;
    case AdvancedHostList: ReadHosts(from, "L2HOST", wire::MainPort, L2Hosts); break;
    case AdvancedDsHostList: ReadHosts(from, "DSHOST", wire::SecondPort, SsDsHosts); break;
    case UserHostList: ReadUserHost(from); break;
    case WarrantFeedList: g_warrantFeedHost = { from.Text("FHOST", "IPAddress", ShortText), from.Number("FHOST", "Port", UserPort) }; break;
    case DescriptionLists: ReadDescriptions(from); break;
    }
    return 1;
}

void LoadUserHostLists(const UserHostLists& lists)
{
    const CSettingsSource from(lists.path);
    const auto read = [&](HostTable* table, const char* section, int port) {
        if (!table)
            return;
        ReadHosts(from, section, port, *table);
        if (lists.withPrimaries)
            ReadPrimary(from, section, *table);
    };
    read(lists.quotes, "HQHOST", wire::MainPort);
    read(lists.information, "INFOHOST", InformationPort);
    if (lists.trade)
        ReadTradeHosts(from, lists, *lists.trade, false);
    if (lists.vipTrade)
        ReadTradeHosts(from, lists, *lists.vipTrade, true);
    read(lists.extended, "DSHOST", wire::SecondPort);
    if (lists.relays)
        ReadRelays(from, *lists.relays);
}

bool SaveUserHostLists(const UserHostLists& lists)
{
    ini::CBatch batch(lists.path);
    const auto write = [&](const HostTable* table, const char* section) {
        if (!table || table->count < 1)
            return;
        if (lists.withPrimaries)
            ini::SetInt(lists.path, section, "PrimaryHost", table->primaryHost);
        WriteHosts(lists.path, section, *table);
    };
    write(lists.quotes, "HQHOST");
    write(lists.information, "INFOHOST");
    // Trade centres stay with the trade module; only the choice among them is the user's.
    if (lists.withPrimaries && lists.trade && lists.trade->count >= 1)
        WriteTradeChoices("WTHOST", *lists.trade);
    if (lists.withPrimaries && lists.vipTrade && lists.vipTrade->count >= 1)
        WriteTradeChoices("VipWtHost", *lists.vipTrade);
    write(lists.extended, "DSHOST");
    if (lists.relays)
        WriteRelays(lists.path, *lists.relays);
    return batch.Commit();
}

void LoadTradeCentres() { ReadTradeDefinitions(WtHosts, false, true); }

bool ChooseTradeCentre(int host)
{
    const auto type = static_cast<size_t>(WtHosts.hostType[host]);
    if (type >= std::size(tradeChoices))
        return false;
    WtHosts.*tradeChoices[type].index = static_cast<std::int16_t>(host);
    return ini::SetInt(UserCommonFile(), "WTHOST", tradeChoices[type].key, host);
}

void LoadQjCwHostLists(HostTable& qj, HostTable& financial, std::string_view path)
{
    const CSettingsSource from(path);
    ReadHosts(from, "QJHost", wire::MainPort, qj);
    ReadHosts(from, "CWSys", CwUsualPort, financial, financialKeys);
}

bool SaveQjCwHostLists(const HostTable& qj, const HostTable& financial, std::string_view path)
{
    const std::string file(path);
    ini::CBatch batch(file);
    if (qj.count > 0)
        WriteHosts(file, "QJHost", qj);
    if (financial.count > 0)
        WriteHosts(file, "CWSys", financial, financialKeys);
    return batch.Commit();
}

bool TakeDeliveredHostLists(std::string_view deliveredFile)
{
    const auto tables = std::make_unique<std::array<HostTable, 9>>();
    auto& [quotes, information, trade, vipTrade, extended, qj, financial, ownQj, ownFinancial] = *tables;
    ProxySettings relays {};
    UserHostLists lists { &quotes, &information, &trade, &vipTrade, &extended, &relays, false, std::string(deliveredFile) };
    LoadUserHostLists(lists);
    LoadQjCwHostLists(qj, financial, deliveredFile);
    LoadQjCwHostLists(ownQj, ownFinancial, EditionFile());
    KeepHostInUse(HqHosts, quotes);
    KeepHostInUse(DsHosts, extended);
    KeepHostInUse(ownFinancial, financial); // the data link begins with the first
    lists.path = EditionFile();
    ini::CBatch batch(lists.path);
    SaveUserHostLists(lists);
    SaveQjCwHostLists(qj, financial, lists.path);
    const bool isWritten = batch.Commit();
    SavePreferredHost(DsHosts);
    return isWritten;
}

bool UnpackHostArchive(const std::string& archive, const std::string& folder)
{
    bool hasHostList = false;
    if (!ExtractZipToFolder(archive, folder, &hasHostList))
        return false;
    if (hasHostList && !g_mainConfig.forbidsOtherHosts)
        TakeDeliveredHostLists(folder + "newhost.lst");
    return true;
}

void SavePreferredHost(const HostTable& table)
{
    const bool isExtended = &table == &DsHosts;
    const auto list = std::make_unique<HostTable>();
    LoadUserHostLists(
        { .quotes = isExtended ? nullptr : list.get(), .extended = isExtended ? list.get() : nullptr, .path = EditionFile() });
    const int place = FindPreferredHost(table, *list);
    ini::SetInt(EditionFile(), isExtended ? "DSHOST" : "HQHOST", "PrimaryHost", place >= 0 ? place : int { table.primaryHost });
}

int GetNoticeHqHost(std::string* address, int* port, int* index, bool takeNext)
{
    const auto hosts = std::make_unique<HostTable>();
    LoadUserHostLists({ .quotes = hosts.get(), .withPrimaries = true, .path = EditionFile() });
    if (hosts->count < 1)
        return 0;
    *index = takeNext ? (hosts->primaryHost + 1) % hosts->count : hosts->primaryHost;
    *address = text::Field(hosts->address[*index]);
    *port = hosts->port[*index];
    return 1;
}
