#pragma once

// The formulas of one kind in a tree, by their groups.

#include "modules/formulacalc/IndexInfo.h"
#include "platform/ui/Lists.h"

class CFormulaTree : public CTreeCtrl
{
public:
    // Indicators begin with the user's common ones. Those that lie over the price bars are left out where others are wanted.
    enum Which { All, OverPrices, InPanes };
    void Fill(int kind, Which which = All);
    void AddSpecialCharts();

    int GetChosen() const;                              // the formula's number; -1 on a group
    const tag_INDEXINFO* GetChosenSpecialChart() const; // null where none is chosen
    bool Choose(int number);
    void ChooseFirst();

private:
    void AddFormula(HTREEITEM group, const tag_INDEXINFO& info);

    HTREEITEM m_specialCharts = nullptr; // their group
};

std::string GetUsageNote(const tag_INDEXINFO* info); // never empty
