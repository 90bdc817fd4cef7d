#pragma once

// The formulas of one kind in a tree, by their groups.

#include "data/controls/ListIcons.h"
#include "modules/formulacalc/IndexInfo.h"

void SelectRow(CListCtrl& list, int row); // -1: nothing happens
inline int GetSelectedRow(const CListCtrl& list) { return list.GetNextItem(-1, LVNI_SELECTED); }

class CFormulaTree : public CTreeCtrl
{
public:
    // Indicators begin with the user's common ones. What lies over the price bars is offered in one folder, or left out of
    // the groups.
    enum Which { All, OverPrices, InPanes };
    void Fill(int kind, Which which = All);
    void AddSpecialCharts();

    int GetChosen() const;                              // the formula's number; -1 on a group
    const tag_INDEXINFO* GetChosenSpecialChart() const; // null where none is chosen
    bool Choose(int number);
    void ChooseFirst();

private:
    enum Image { FolderImage, LeafImage };
    HTREEITEM AddFolder(std::string_view name) { return InsertItem(name, FolderImage, FolderImage); }
    HTREEITEM AddLeaf(HTREEITEM group, const tag_INDEXINFO& info);
    void AddFormula(HTREEITEM group, const tag_INDEXINFO& info);
    void FillOverPrices(int kind);
    void FillGroups(int kind, Which which);

    CImageList m_images = MakeListIcons({ FolderIcon, FormulaIcon });
    HTREEITEM m_specialCharts = nullptr; // their group
};

std::string GetUsageNote(const tag_INDEXINFO* info); // never empty
