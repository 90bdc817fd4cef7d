#include "qzvframe/common/CodeListTree.h"

#include "modules/api/ReportKit.h"
#include "platform/base/Text.h"
#include "qzvframe/common/QzvPane.h"

namespace
{

std::vector<ConstListEntry> ReadCodeList(std::string_view listCode)
{
    std::vector<tagMemConstInfo> records(MostConstListEntries);
    const int count = CwFileUtil::GetConstList(GetGlobalMainT2EEClientSession(), listCode, records);
    records.resize(std::clamp(count, 0, MostConstListEntries));

    std::vector<ConstListEntry> entries;
    for (const tagMemConstInfo& record : records) {
        entries.push_back({
            .listCode = std::string(text::Field(record.listCode)),
            .itemCode = std::string(text::Field(record.itemCode)),
            .itemName = std::string(text::Field(record.itemName)),
            .parentCode = std::string(text::Field(record.parentCode)),
        });
    }
    return entries;
}

} // namespace

bool CCodeListTree::Create(CWnd* parent, int id, bool hasCheckBoxes)
{
    constexpr std::uint32_t treeStyle = TVS_FULLROWSELECT | TVS_LINESATROOT | TVS_HASLINES | TVS_HASBUTTONS;
    if (!CXHtmlTree::Create(PaneStyle | WS_BORDER | treeStyle, {}, parent, id))
        return false;
    Initialize(hasCheckBoxes, true);
    return true;
}

void CCodeListTree::Clear()
{
    DeleteAllItems();
    m_entries.clear();
}

HTREEITEM CCodeListTree::AddCodeListGroup(const Group& group, const std::function<bool(const ConstListEntry&)>& isChecked)
{
    std::multimap<std::string, ConstListEntry> unplaced; // by parent; each is placed once, so a circle of parents ends
    for (const ConstListEntry& entry : ReadCodeList(group.listCode)) {
        if (entry.itemCode.starts_with(group.codePrefix))
            unplaced.emplace(entry.parentCode, entry);
    }

    HTREEITEM top = InsertItem(group.name, TVI_ROOT, XHTMLTREEDATA());
    std::map<std::string, HTREEITEM> parents { { group.rootKey, top } };
    while (!parents.empty()) {
        const auto [code, parent] = *parents.begin();
        parents.erase(code);
        const auto [first, last] = unplaced.equal_range(code);
        for (auto child = first; child != last; ++child) {
            const ConstListEntry& entry = child->second;
            HTREEITEM item = InsertItem(entry.itemName, parent, { .bChecked = isChecked && isChecked(entry) });
            m_entries[item] = entry;
            parents.try_emplace(entry.itemCode, item);
        }
        unplaced.erase(first, last);
    }
    return top;
}

const ConstListEntry* CCodeListTree::EntryOf(HTREEITEM item) const
{
    const auto found = m_entries.find(item);
    return found == m_entries.end() ? nullptr : &found->second;
}
