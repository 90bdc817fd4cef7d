/*
 * Writes a small market to disk on first use and hands fixtures their own copies, so a test may
 * change files without affecting another. The constructor clears the global state before it sets
 * folders and date, then loads the code tables.
 */
#include "tests/data/store/MadeMarket.h"

#include "data/store/GlobalState.h"
#include "data/store/LinkState.h"
#include "quotehost/MarketFiles.h"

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

CMadeMarket::CMadeMarket()
{
    std::filesystem::copy(Original().Native(), m_folder.Native(), std::filesystem::copy_options::recursive);
    g_state = {};
    SetFolders(m_folder / "install", m_folder / "user");
    g_nHostToday = MadeMarketDate;
    isLoaded = Load();
}

CMadeMarket::~CMadeMarket()
{
    g_stockTable.reset();
    g_state = {};
}

bool CMadeMarket::Load()
{
    // Destroys the old table before the new one is constructed; assignment alone would let both
    // exist together.
    g_stockTable.reset();
    g_stockTable = std::make_unique<CStockTable>();
    return g_stockTable->LoadCodeTables(true);
}
