#pragma once

// The instruments before and behind one: in the list that a page was opened from, else in the table.

#include "data/pages/RowList.h"

#include <tuple>

int StepThroughTable(int index, bool forward); // round the main markets, or the extended ones; -1 where there are none

class CBrowseSteps
{
public:
    void SetList(IndexList list, const GridRowList* page); // empty: none
    void Renumber(const std::function<int(int before)>& numberOf);
    GridRowList GetList() const;
    const IndexList& GetRows() const { return m_list; }
    // Its place, which it keeps: the user sees it there. -1 when it isn't in the list; where it stands twice, the first one from here on.
    int Hold(int stock, int from = 0);
    int Find(int stock, int from = 0) const;
    // Where the host has the one in this place, which it keeps from now on. Without an answer that is here.
    int Locate(int place);
    void Replace(int place, int stock);
    void Forget(); // what the host has told, for another round

    // Fetches who stands in these places, if the host hasn't told it yet. Backwards the user comes to the last one first.
    void Load(int first, int count, bool forward);

    // -1: there is none. An instrument from outside the list ends the list.
    int StepBrowse(int current, bool forward);
    // Through a list that may have changed meanwhile. What the host has told of its order holds while each step begins where the last one
    // ended.
    int StepBrowse(int current, bool forward, const GridRowList& page);

private:
    bool Fetch(int place, bool forward); // false when the host is silent

    IndexList m_list;
    GridRowList m_page;
    std::vector<bool> m_isLoaded; // the host has told which instrument has this place
    int m_lastStep = -1;
    std::tuple<int, int, int, int> m_steppedOrder;
};
