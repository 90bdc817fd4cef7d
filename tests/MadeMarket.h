#pragma once

// A small made-up market on disk, as an install and a user folder, for tests that load a whole one. The folders are made
// once for a test program and copied for each test. The test folder's file USES names the room "quotehost".

#include "data/store/history/ExdayStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/StockTable.h"
#include "quotehost/MarketFiles.h"
#include "tests/MorningClock.h"
#include "tests/TemporaryFolder.h"

#include <memory>

constexpr int MadeMarketDate = 20261225;

class CMadeMarket
{
public:
    CMadeMarket() // sets the program's folders and loads the code tables
    {
        std::filesystem::copy(Original().Native(), m_folder.Native(), std::filesystem::copy_options::recursive);
        g_state = {};
        SetFolders(m_folder / "install", m_folder / "user");
        g_nHostToday = MadeMarketDate;
        isLoaded = Load();
    }
    ~CMadeMarket()
    {
        g_stockTable = std::make_unique<CStockTable>();
        g_exdayStore.reset(); // it would read this folder in the next test, too
        g_state = {};
        g_hostClockOffset[0] = g_hostClockOffset[1] = 0;
    }

    bool isLoaded = false;
    const std::string& Path() const { return m_folder.Path(); }
    std::string UserFile(std::string_view name) const { return m_folder / ("user\\" + std::string(name)); }

    bool Load() // once more, from what now lies on the disk
    {
        g_stockTable = std::make_unique<CStockTable>();
        return g_stockTable->LoadCodeTables(true);
    }

private:
    static const CTemporaryFolder& Original()
    {
        static const CTemporaryFolder folder;
        static const bool isWritten = [] {
            std::string failure;
            return WriteMarket(folder.Native(), { .seed = 3, .isSmall = true, .date = MadeMarketDate, .years = 1 }, failure);
        }();
        if (!isWritten)
            std::abort();
        return folder;
    }

    CMorningClock m_clock { MadeMarketDate };
    CTemporaryFolder m_folder;
};
