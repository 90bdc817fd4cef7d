#pragma once

// A small made-up market on disk, as an install and a user folder, for tests that load a whole one. The folders are made
// once for a test program and copied for each test.

#include "data/store/StockTable.h"
#include "tests/TemporaryFolder.h"

#include <memory>

constexpr int MadeMarketDate = 20261225;

class CMadeMarket
{
public:
    CMadeMarket(); // sets the program's folders and loads the code tables
    ~CMadeMarket();

    bool isLoaded = false;
    const std::string& Path() const { return m_folder.Path(); }
    std::string UserFile(std::string_view name) const { return m_folder / ("user\\" + std::string(name)); }
    bool Load(); // once more, from what now lies on the disk

private:
    CTemporaryFolder m_folder;
};
