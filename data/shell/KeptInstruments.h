#pragma once

// What the open pages show, over the change of the instrument tables that a new login brings: every record goes, and the
// numbers of the instruments may be others.

#include "data/store/table/StockTable.h"

#include <string>
#include <utility>
#include <vector>

class CKeptInstruments
{
public:
    CKeptInstruments(); // remembers the instruments by market and code, and takes their records from all units
    void ShowAgain();   // with the new tables

private:
    struct Code
    {
        int market;
        std::string code;
    };
    struct Page
    {
        HWND view;
        std::vector<std::pair<int, int>> units; // slot and number
    };
    int NumberOf(int before) const;

    std::vector<Code> m_codes;    // of Shenzhen and Shanghai, by number
    std::vector<Code> m_extended; // from the first extended number on
    std::vector<Page> m_pages;
};
