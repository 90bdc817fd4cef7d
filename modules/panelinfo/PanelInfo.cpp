// PanelInfo.dll: reads tabs above quote grids from a file.
//
//     <tabs>
//         <group text="研究" color="1">
//             <item text="个股">
//                 <page name="gg01" text="评级" tip="机构评级一览"/>
//             </item>
//         </group>
//     </tabs>
//
// A page shows the file that its name is part of; with domain="1" it is one of analysis windows.

#include "modules/api/TabSets.h"
#include "modules/common/Markup.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

namespace
{

std::string_view ValueOf(const XmlElement& element, std::string_view name)
{
    const std::string* value = element.Find(name);
    return value ? std::string_view(*value) : std::string_view();
}

void AddPages(Vorn_Info& set, const XmlElement& item)
{
    for (const XmlElement& element : item.children) {
        if (element.name != "page" || set.pages.size() >= Vorn_Info::MostPages)
            continue;
        TabSetPage page {};
        page.item = static_cast<std::uint16_t>(set.items.size() - 1);
        page.kind = text::ToInt(ValueOf(element, "domain")) ? DomainPage : ScriptPage;
        text::SetField(page.name, ValueOf(element, "name"));
        text::SetField(page.text, ValueOf(element, "text"));
        text::SetField(page.tip, ValueOf(element, "tip"));
        set.pages.push_back(page);
    }
}

void AddGroup(Vorn_Info& set, const XmlElement& element)
{
    TabSetGroup group {};
    text::SetField(group.key, "x" + std::to_string(set.groups.size())); // no other group's
    text::SetField(group.text, ValueOf(element, "text"));
    group.color = static_cast<std::uint16_t>(text::ToInt(ValueOf(element, "color")));
    set.groups.push_back(group);
    for (const XmlElement& child : element.children) {
        if (child.name != "item" || set.items.size() >= Vorn_Info::MostItems)
            continue;
        TabSetItem item {};
        text::SetField(item.key, "x" + std::to_string(set.items.size()));
        text::SetField(item.group, text::Field(group.key));
        text::SetField(item.text, ValueOf(child, "text"));
        set.items.push_back(item);
        AddPages(set, child);
    }
}

// How many pages were added.
int Control_GetVornInfo(const char* path, Vorn_Info* set, int)
{
    const auto document = ReadXml(ReadMarkupFile(path));
    const size_t before = set->pages.size();
    if (!document)
        return 0;
    for (const XmlElement& element : document->children) {
        if (element.name == "group" && set->groups.size() < Vorn_Info::MostGroups)
            AddGroup(*set, element);
    }
    return static_cast<int>(set->pages.size() - before);
}

const modules::CRegistration registration("PanelInfo.dll", { modules::Export("Control_GetVornInfo", Control_GetVornInfo) });

} // namespace
