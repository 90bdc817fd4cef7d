// TradeAid.dll: reads what the broker's definitions, eTrade.xml, say of accounts and of the centres that take orders:
//
//     <trade broker="..." secondPassword="1" accountLength="8" features="1">
//         <kind code="8"/><kind code="9" name="客户号"/>
//         <branch code="00001" id="1" kind="8" name="营业部"/>
//         <verify mode="2" name="动态口令"/>
//         <centre name="..." address="..." port="7708" type="0" weight="50" areas="1,2" branches="1,2" vip="1"/>
//     </trade>

#include "modules/api/HostTable.h"
#include "modules/api/WtDefInfo.h"
#include "modules/common/Markup.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

namespace
{

constexpr int tradePort = 7708;

// The view points into the element, so it must not outlive the document. A missing attribute and
// an empty one look the same here.
std::string_view TextOf(const XmlElement& element, std::string_view name)
{
    const std::string* value = element.Find(name);
    return value ? std::string_view(*value) : std::string_view();
}

// The value for a missing attribute is used only when the attribute is absent, so a caller can
// pass -1 to tell that from a written 0.
template <typename Number = int>
Number NumberOf(const XmlElement& element, std::string_view name, int missing = 0)
{
    const std::string* value = element.Find(name);
    return static_cast<Number>(value ? text::ToInt(*value) : missing);
}

// Takes one child of the root into the record. Kinds without a code, entries beyond the fixed room
// and unknown names are passed over, and the rest of the file is still read.
void TakeEntry(const XmlElement& entry, WtDefInfo& info)
{
    const std::string_view name = TextOf(entry, "name");
    if (entry.name == "kind" && entry.Find("code") && info.count < WtDefInfo::Room) {
        info.kind[info.count] = NumberOf<std::int16_t>(entry, "code");
        // The count goes up only here, after the code was stored, so that code and name share one
        // index.
        text::SetField(info.name[info.count++], name);
    } else if (entry.name == "branch" && info.branchCount < WtDefInfo::BranchRoom) {
        auto& branch = info.branches[info.branchCount++];
        text::SetField(branch.code, TextOf(entry, "code"));
        text::SetField(branch.name, name);
        branch.id = NumberOf<std::int16_t>(entry, "id");
        branch.kind = NumberOf<std::int16_t>(entry, "kind", -1);
    } else if (entry.name == "verify") {
        const int mode = NumberOf(entry, "mode", -1);
        if (mode == 0)
            text::SetField(info.lastText, name);
        else if (mode > 0 && mode <= static_cast<int>(std::size(info.texts)))
            text::SetField(info.texts[mode - 1], name);
    }
}

// 1 when the file lists kinds; the record is empty else.
int GetWtDefInfoFromXML(const char* broker, const char* path, WtDefInfo* info, int, int)
{
    *info = {};
    // A null path is read as an empty one; without a document the record stays cleared and the
    // result is 0.
    const auto document = ReadXml(ReadMarkupFile(path ? path : ""));
    if (!document)
        return 0;
    const std::string* owner = document->Find("broker");
    // Only a file that names its broker, read for a caller who names one too, can belong to
    // others; if either name is missing, the flag stays false.
    info->isForOthers = owner && broker && *broker && *owner != broker;
    info->hasSecondPassword = NumberOf(*document, "secondPassword") != 0;
    info->accountLength = NumberOf<std::uint8_t>(*document, "accountLength");
    info->features[0] = NumberOf(*document, "features") != 0;
    for (const XmlElement& entry : document->children)
        TakeEntry(entry, *info);
    return info->count > 0;
}

// The ordinary centres, or those for special customers.
int ProcessWTHostFromXML(const char*, const char* path, int, int isVip, HostTable* hosts, int, int)
{
    *hosts = {};
    const auto document = ReadXml(ReadMarkupFile(path ? path : ""));
    if (!document)
        return 0;
    for (const XmlElement& centre : document->children) {
        // Both sides are reduced to yes or no before they are compared, so any nonzero value means
        // special, and a centre without the attribute is an ordinary one.
        if (centre.name != "centre" || (NumberOf(centre, "vip") != 0) != (isVip != 0) || hosts->count >= HostTable::Room)
            continue;
        // The table is a set of parallel arrays, and this index ties the fields of one centre
        // together.
        const int i = hosts->count++;
        text::SetField(hosts->name[i], TextOf(centre, "name"));
        text::SetField(hosts->address[i], TextOf(centre, "address"));
        text::SetField(hosts->areas[i], TextOf(centre, "areas"));
        text::SetField(hosts->yybIds[i], TextOf(centre, "branches"));
        hosts->port[i] = NumberOf<std::uint16_t>(centre, "port", tradePort);
        hosts->weight[i] = NumberOf(centre, "weight");
        hosts->hostType[i] = NumberOf(centre, "type");
    }
    // Tells that the file could be read, even if no centre matched; the caller has to look at the
    // count.
    return 1;
}

// The names must stay exactly as callers look them up, since they are plain strings that no
// compiler checks.
const modules::CRegistration registration("TradeAid.dll",
    { modules::Export("GetWtDefInfoFromXML", GetWtDefInfoFromXML), modules::Export("ProcessWTHostFromXML", ProcessWTHostFromXML) });

} // namespace
