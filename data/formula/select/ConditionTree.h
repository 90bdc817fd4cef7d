#pragma once

// All that combined screening can ask about: indicators, figures, conditions and coloured K-lines.

#include "data/formula/select/CombineSelector.h"
#include "platform/ui/Lists.h"

#include <map>

class CConditionTree : public CTreeCtrl
{
public:
    enum Tab { GroupsTab, AllTab, ShippedTab, OwnTab };
    struct Choice
    {
        ConditionKind kind;
        int index; // a formula's number or a field's id
        bool operator==(const Choice&) const = default;
    };

    void FillConditionTree(int tab);
    std::optional<Choice> GetChoice() const; // nothing on a root or a group
    bool Choose(Choice choice);

private:
    enum Image { ItemImage, GroupImage, RootImage };
    HTREEITEM Add(std::string_view name, Image image, HTREEITEM parent = TVI_ROOT) { return InsertItem(name, image, image, parent); }
    void AddChoice(std::string_view name, HTREEITEM parent, Choice choice) { m_choices[Add(name, ItemImage, parent)] = choice; }
    void AddFormulas(std::string_view title, ConditionKind kind, int tab);
    void AddFields(std::string_view title, int group, int tab);

    std::map<HTREEITEM, Choice> m_choices;
};
