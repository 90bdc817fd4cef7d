/*
 * Exports the entry point that opens one of three modal dialogs, two for notes and one for trades,
 * each on its own file in the user's folder. The price callback is registered by a separate call
 * and held in a global, so it has to come before the trades are shown if they are to have prices.
 */
#include "modules/api/PortfolioBook.h"

#include "modules/portfoliobook/NotesDlg.h"
#include "modules/portfoliobook/RecordsDlg.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"

namespace
{

InstrumentPriceCallback g_prices = nullptr;

int RegisterInvestGPInfoHq(InstrumentPriceCallback prices)
{
    g_prices = prices;
    return 1;
}

// The information client reads the text files of the same folder, so the charts show the diary.
int ShowPortfolioBook(
    HWND owner, PortfolioPart part, const char* userFolder, int market, const char* code, int today, ModuleDataCallback data)
{
    // Nothing is put between the two, so userFolder must end with a backslash.
    const std::string folder = std::string(userFolder) + "notes\\";
    CWnd* const over = CWnd::FromHandle(owner);
    switch (part) {
    case PortfolioNotepad: return CNotesDlg(over, "记事本", folder + "notebook.txt", "", market).DoModal() > 0;
    case PortfolioDiary: return CNotesDlg(over, "投资日记", folder + "diary.txt", code, market).DoModal() > 0;
    case PortfolioRecords: return CRecordsDlg(over, folder + "records.csv", g_prices, data, market, code, today).DoModal() > 0;
    }
    return 0;
}

const modules::CRegistration registration("PortfolioBook.dll", {
    modules::Export("RegisterInvestGPInfoHq", RegisterInvestGPInfoHq), modules::Export("ShowPortfolioBook", ShowPortfolioBook),
});

} // namespace
