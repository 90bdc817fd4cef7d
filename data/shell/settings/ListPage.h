#pragma once

// A page of the settings sheet with a list that the user lengthens, shortens and puts in order. It works on a copy until OK.

#include "platform/ui/Lists.h"
#include "platform/ui/PropertySheet.h"

#include <algorithm>
#include <optional>

// The controls, and what needs no knowledge of the entries. A template has those of the buttons that suit its list.
class CListPageBase : public CPropertyPage
{
public:
    enum Control { List = 1001, Offers, AddButton, ChangeButton, RemoveButton, UpButton, DownButton, StandardButton };
    struct Column
    {
        const char* title;
        int percent; // of the list's width
    };

    bool OnInitDialog() override;
    DECLARE_MESSAGE_MAP()

protected:
    CListPageBase(int templateId, std::vector<Column> columns, int mostRows);

    virtual int CountRows() const = 0;
    virtual std::vector<std::string> Describe(int row) const = 0; // a text for each column
    virtual int AddRow() = 0;                                     // its place; -1: the user thought again
    virtual void ChangeRow(int row) = 0;
    virtual void RemoveRow(int row) = 0;
    virtual void SwapRows(int one, int other) = 0;
    virtual void RestoreStandard() {}

private:
    int GetChosenRow() const { return m_list.GetNextItem(-1, LVNI_SELECTED); }
    void ShowRows(int chosen);
    void EnableButtons();
    void OnButton(int id);
    void OnChoiceChanged(NMHDR*, LRESULT*) { EnableButtons(); }
    void OnOfferTaken(NMHDR*, LRESULT*) { OnButton(AddButton); }
    void OnRowOpened(NMHDR*, LRESULT*) { OnButton(GetDlgItem(ChangeButton) ? ChangeButton : RemoveButton); }

    CListCtrl m_list;
    std::vector<Column> m_columns;
    int m_mostRows;
};

template <typename Entry>
class CListPage : public CListPageBase
{
protected:
    using CListPageBase::CListPageBase;

    virtual std::vector<std::string> TextsOf(const Entry& entry) const = 0;
    virtual std::optional<Entry> Ask(const Entry* before) = 0; // null: a new one

    std::vector<Entry> m_entries;

private:
    Entry& At(int row) { return m_entries[static_cast<size_t>(row)]; }
    int CountRows() const final { return static_cast<int>(m_entries.size()); }
    std::vector<std::string> Describe(int row) const final { return TextsOf(m_entries[static_cast<size_t>(row)]); }
    void RemoveRow(int row) final { m_entries.erase(m_entries.begin() + row); }
    void SwapRows(int one, int other) final { std::swap(At(one), At(other)); }

    // The first column names an entry: no name stands twice.
    int FindNamesake(const Entry& entry) const
    {
        const auto nameOf = [this](const Entry& one) { return TextsOf(one).front(); };
        return static_cast<int>(std::ranges::find(m_entries, nameOf(entry), nameOf) - m_entries.begin());
    }
    int AddRow() final
    {
        const std::optional<Entry> entry = Ask(nullptr);
        if (!entry)
            return -1;
        const int row = FindNamesake(*entry);
        (row < CountRows() ? At(row) : m_entries.emplace_back()) = *entry;
        return row;
    }
    void ChangeRow(int row) final
    {
        const std::optional<Entry> entry = Ask(&At(row));
        if (!entry)
            return;
        const int namesake = FindNamesake(*entry);
        At(row) = *entry;
        if (namesake != row && namesake < CountRows())
            RemoveRow(namesake);
    }
};
