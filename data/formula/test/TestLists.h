#pragma once

// What the tables of the back-tests have in common.

#include "data/formula/indicators/FormulaTree.h"
#include "data/store/NumberText.h"

constexpr const char* NoResult = "--  ";

struct TestColumn
{
    const char* title;
    int width;
};

inline void AppendColumn(CListCtrl& list, const TestColumn& column)
{
    const int place = list.GetColumnCount();
    list.InsertColumn(place, column.title, place == 0 ? LVCFMT_LEFT : LVCFMT_CENTER, column.width); // the first stays beside its icon
}

inline void SetRowIcon(CListCtrl& list, int icon)
{
    const CImageList images = MakeListIcons({ icon });
    list.SetImageList(&images, LVSIL_SMALL);
}

constexpr double ToPercent(double fraction) { return fraction * 100; }
inline std::string FormatReturn(double fraction) { return FormatDecimals(ToPercent(fraction), 1); }
