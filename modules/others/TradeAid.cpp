// TradeAid.dll: reads what the broker's definitions, eTrade.xml, say of accounts:
//
//     <trade><kind code="8"/><kind code="9" name="客户号"/></trade>

#include "modules/WtDefInfo.h"
#include "modules/others/report/Markup.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

namespace
{

// 1 when the file lists kinds; the record is empty else.
int GetWtDefInfoFromXML(const char* broker, const char* path, WtDefInfo* info, int, int)
{
    *info = {};
    const auto document = ReadXml(ReadMarkupFile(path ? path : ""));
    if (!document)
        return 0;
    const std::string* owner = document->Find("broker");
    info->isForOthers = owner && broker && *broker && *owner != broker;
    for (const XmlElement& entry : document->children) {
        const std::string* code = entry.Find("code");
        if (entry.name != "kind" || !code || info->count == WtDefInfo::Room)
            continue;
        info->kind[info->count] = static_cast<std::int16_t>(text::ToInt(*code));
        if (const std::string* name = entry.Find("name"))
            text::SetField(info->name[info->count], *name);
        ++info->count;
    }
    return info->count > 0;
}

const modules::CRegistration registration("TradeAid.dll", { modules::Export("GetWtDefInfoFromXML", GetWtDefInfoFromXML) });

} // namespace
