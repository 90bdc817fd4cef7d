/*
 * Reads a system-indicator file into a list of indicator records and a list of tree nodes that
 * show them. Nodes name their parent and their indicator by index, which stays valid while both
 * vectors grow, and a parent is added before its children. The layout decides whether groups come
 * from nested elements or from a folder path in each record.
 */
#include "qzvframe/common/SysIndex.h"

#include "modules/common/Markup.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <map>

namespace
{

constexpr size_t ValueTypeAt = 5;
constexpr size_t DecimalsAt = 7;
constexpr size_t FolderPathAt = 11;

SysIndicatorRec MakeRecord(const XmlElement& element)
{
    SysIndicatorRec record;
    // Attributes beyond the twelfth are dropped, and missing ones stay empty, so At works for each
    // position from 1 to 12.
    for (size_t at = 0; at < std::min(element.values.size(), record.values.size()); ++at)
        record.values[at] = element.values[at].second;
    return record;
}

int AddGroup(SysIndex& index, std::string_view text, int parent, bool isOpen)
{
    index.nodes.push_back({ .text = std::string(text), .parent = parent, .isOpen = isOpen });
    return static_cast<int>(index.nodes.size()) - 1;
}

void AddIndicator(SysIndex& index, SysIndicatorRec record, int parent)
{
    // Taken before the record is appended, so it is the index the record is about to get. The
    // title is copied into the node before the record is moved away.
    const int number = static_cast<int>(index.indicators.size());
    index.nodes.push_back({ .text = record.Title(), .parent = parent, .indicator = number });
    index.indicators.push_back(std::move(record));
}

void AddMembers(SysIndex& index, const XmlElement& group, int parent)
{
    for (const XmlElement& element : group.children) {
        // The attribute "open" makes an element a group, whose first attribute is its title.
        // AddGroup runs as an argument, so the group has its index before its members are added.
        // An element without attributes is skipped.
        if (const std::string* open = element.Find("open"))
            AddMembers(index, element, AddGroup(index, element.values.front().second, parent, text::ToInt(*open) != 0));
        else if (!element.values.empty())
            AddIndicator(index, MakeRecord(element), parent);
    }
}

void AddByFolders(SysIndex& index, const XmlElement& root)
{
    // The parent is part of the key, so equal names in different places stay apart: "A\B" and
    // "C\B" make four groups, and a second "A\B" makes none.
    std::map<std::pair<int, std::string>, int> folders; // by parent and name
    for (const XmlElement& element : root.children) {
        const SysIndicatorRec record = MakeRecord(element);
        int parent = SysIndex::None;
        for (const std::string_view name : text::Split(record.At(FolderPathAt), '\\')) {
            if (name.empty())
                continue;
            const auto [folder, isNew] = folders.try_emplace({ parent, std::string(name) });
            if (isNew)
                folder->second = AddGroup(index, name, parent, parent == SysIndex::None);
            parent = folder->second;
        }
        // A record whose path names no folder is left out of the tree and of the indicators, so
        // Find does not know it.
        if (parent != SysIndex::None)
            AddIndicator(index, record, parent);
    }
}

} // namespace

int SysIndicatorRec::ValueType() const { return text::ToInt(At(ValueTypeAt)); }

int SysIndicatorRec::Decimals() const { return text::ToInt(At(DecimalsAt)); }

const SysIndicatorRec* SysIndex::Find(std::string_view key) const
{
    // Searched from the end, so a later record overrides an earlier one with the same key. The
    // result points into the vector and is valid only until that changes or goes away.
    const auto found = std::find_if(indicators.rbegin(), indicators.rend(), [key](const auto& record) { return record.Key() == key; });
    return found == indicators.rend() ? nullptr : &*found;
}

SysIndex ReadSysIndex(std::string_view path, SysIndex::Layout layout)
{
    SysIndex index;
    const std::optional<XmlElement> root = ReadXml(ReadMarkupFile(path));
    if (!root)
        return index;
    if (layout == SysIndex::FolderPaths)
        AddByFolders(index, *root);
    else
        AddMembers(index, *root, SysIndex::None);
    return index;
}
