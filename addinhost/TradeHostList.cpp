#include "addinhost/TradeHostList.h"

#include "addinhost/HostContext.h"
#include "addinhost/Jobs.h"
#include "modules/shieldcrt/XmlProfile.h"

namespace
{

constexpr size_t MostHosts = 150;

std::string ReadWord(const CXmlProfileNode& item, const char* attr)
{
    char word[260];
    item.ReadString(attr, word, sizeof word);
    return word;
}

bool IsOfBroker(const std::string& itemTag, std::string_view brokerTag, int brokerId)
{
    const bool isNumber = !itemTag.empty() && itemTag[0] >= '0' && itemTag[0] <= '9';
    return (isNumber && text::ToInt(itemTag) == brokerId) || itemTag == brokerTag;
}

std::vector<TradeHostList::Host> ReadHosts(const CXmlProfileNode& site)
{
    std::vector<TradeHostList::Host> hosts;
    const CXmlNodeIterator items = site.GetChildren("ITEM");
    for (XmlNode* position = items.GetHeadPosition(); position && hosts.size() < MostHosts;) {
        const CXmlProfileNode item = items.GetNext(&position);
        TradeHostList::Host& host = hosts.emplace_back();
        item.ReadString("Name", host.name, sizeof host.name);
        item.ReadString("Address", host.address, sizeof host.address);
        host.port = static_cast<std::uint16_t>(text::ToInt(ReadWord(item, "Port")));
        item.ReadInt("HostType", &host.type, 0);
    }
    return hosts;
}

} // namespace

TradeHostList TradeHostList::Read(addin::IAddinPort& client)
{
    const char* const userFolder = client.GetCacheDirectory();
    const std::string brokerTag = OrEmpty(client.GetBrokerTag());
    TradeHostList list {
        .brokerId = client.GetBrokerId(brokerTag.c_str()),
        .balancing = ini::GetInt(PathInDirectory(userFolder, "syscomm.ini"), "other", "NLB"),
        .primaryIndex = ini::GetInt(PathInDirectory(userFolder, "usercomm.ini"), "WTHOST", "PrimaryHost"),
    };

    const CXmlProfile config(client.GetHostConfig(), CXmlProfile::Loading);
    const CXmlNodeIterator items = config.GetSection("Classification").GetChildren("ITEM");
    for (XmlNode* position = items.GetHeadPosition(); position;) {
        const CXmlProfileNode item = items.GetNext(&position);
        if (!IsOfBroker(ReadWord(item, "qstag"), brokerTag, list.brokerId))
            continue;
        list.classification = ReadWord(item, "ClassificationName");
        if (list.hosts.empty())
            list.hosts = ReadHosts(item.GetChild("Site"));
    }
    return list;
}

int TradeHostList::ChooseHost() const
{
    const bool hasPrimary = primaryIndex >= 0 && primaryIndex < std::ssize(hosts);
    if (hasPrimary && hosts[static_cast<size_t>(primaryIndex)].type == ServiceHostType)
        return primaryIndex;
    if (const auto serving = std::ranges::find(hosts, ServiceHostType, &Host::type); serving != hosts.end())
        return static_cast<int>(serving - hosts.begin());
    return hasPrimary ? primaryIndex : 0;
}

void TradeHostList::SetUp(addin::ITcClient& session) const
{
    session.SetClassification(classification.c_str());
    session.SetBroker(brokerId, "");
    session.SetBalancing(balancing);
    session.SelectHost(ChooseHost());
    for (const Host& host : hosts) {
        session.AddHost(host.name, host.address, host.port, 1, 0);
        session.SetHostType(host.type);
    }
}
