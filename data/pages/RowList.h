#pragma once

// The rows of a quote grid as it hands them to other pages, which step through them. A sorted grid has only some of its
// rows loaded: the others are fetched by sending this block to the main frame with WM_FETCH_BROWSE_LIST, from firstRow on.

#include "data/store/table/StockTable.h"

struct GridRowList
{
    bool isValid = false;
    int category = 0;
    int block = -1;
    int sortColumn = 0;   // its id; 0 when unsorted
    int firstRow = 0;     // where the loaded rows begin
    int rowCount = 0;     // of the whole list
    int pageRows = 0;     // rows that one fetch loads
    int fullPageRows = 0; // rows that are loaded, from firstRow on
    int sortState = 0;    // 0 unsorted, 1 descending, 2 ascending
    IndexList rows;       // all of them; where nothing is loaded yet they stand in any order
};

// Rows that the host sorts and hands out page by page.
bool IsCodePageKind(const GridRowList& list);

// What a page opened from a list steps through.
struct BrowseList
{
    IndexList codes;
    int current = -1;                  // the instrument to begin with
    const GridRowList* page = nullptr; // when more can be fetched
};
