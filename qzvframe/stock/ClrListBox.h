#pragma once

// A sorted list of shares by their display texts, each at most once.

#include "platform/ui/Lists.h"

class CClrListBox : public CListBox
{
public:
    bool Holds(std::string_view entry) const { return FindString(-1, entry) >= 0; }
    int AddOnce(std::string_view entry) { return Holds(entry) ? FindString(-1, entry) : AddString(entry); } // its place

    std::vector<std::string> GetEntries() const
    {
        std::vector<std::string> entries;
        for (int index = 0; index < GetCount(); ++index)
            entries.push_back(GetText(index));
        return entries;
    }

    void SetEntries(const std::vector<std::string>& entries)
    {
        SetRedraw(false);
        ResetContent();
        for (const std::string& entry : entries)
            AddString(entry);
        SetRedraw(true);
    }
};
