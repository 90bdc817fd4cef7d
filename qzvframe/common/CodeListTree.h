#pragma once

// A tree of classes, such as industries or kinds of funds, out of the report library's code lists.

#include "modules/qzvctrl/XHtmlTree.h"

#include <functional>
#include <map>

struct ConstListEntry
{
    std::string listCode;
    std::string itemCode;
    std::string itemName;
    std::string parentCode;
};

class CCodeListTree : public CXHtmlTree
{
public:
    struct Group
    {
        const char* listCode;
        const char* name;
        const char* rootKey;         // the parent code of its uppermost entries
        const char* codePrefix = ""; // entries whose code begins otherwise are left out
    };

    bool Create(CWnd* parent, int id, bool hasCheckBoxes);
    void Clear();

    // The group's top item.
    HTREEITEM AddCodeListGroup(const Group& group, const std::function<bool(const ConstListEntry&)>& isChecked = {});

    const ConstListEntry* EntryOf(HTREEITEM item) const; // null for a top item

private:
    std::map<HTREEITEM, ConstListEntry> m_entries;
};
