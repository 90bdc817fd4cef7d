#pragma once

// What the open pages show, over a change of the instrument tables: every record may go, and the numbers of the instruments may
// be others.

#include "data/store/table/InstrumentId.h"
#include "data/store/table/StockTable.h"

#include <utility>
#include <vector>

class CKeptInstruments
{
public:
    CKeptInstruments(); // remembers the instruments by market and code, and takes their records from all units
    void Renumber();    // with the new tables: all that is kept outside the pages
    void ShowAgain();

private:
    struct Page
    {
        HWND view;
        std::vector<std::pair<int, int>> units; // slot and number
    };
    int NumberOf(int before) const;

    std::vector<InstrumentId> m_codes;    // of Shenzhen and Shanghai, by number
    std::vector<InstrumentId> m_extended; // from the first extended number on
    std::vector<Page> m_pages;
};
