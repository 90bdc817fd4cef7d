#pragma once

// The instruments before and behind one: in the list that a page was opened from, else in the table.

#include "data/pages/RowList.h"

#include <tuple>

class CBrowseSteps
{
public:
    void SetList(IndexList list, const GridRowList* page); // empty: none
    void Renumber(const std::function<int(int before)>& numberOf);
    GridRowList GetList() const;

    // -1: there is none. An instrument from outside the list ends the list.
    int StepBrowse(int current, bool forward);
    // Through a list that may have changed meanwhile. What the host has told holds while each step begins where the last one ended.
    int StepBrowse(int current, bool forward, const GridRowList& page);

private:
    void Fetch(int place, bool forward);

    IndexList m_list;
    GridRowList m_page;
    std::vector<bool> m_isLoaded; // the host has told which instrument has this place
    int m_lastStep = -1;
    std::tuple<int, int, int, int> m_steppedOrder;
};
