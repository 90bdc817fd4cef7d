#pragma once

// PortfolioBook.dll: the user's notepad, diary and investment records, in plain files of his folder.

#include "modules/api/ModuleCallbacks.h"
#include "platform/base/Types.h"

enum PortfolioPart { PortfolioNotepad, PortfolioDiary, PortfolioRecords };

using RegisterInvestGPInfoHqEntry = int(InstrumentPriceCallback prices);
// Returns when the user has closed it. New entries are about this instrument; the code may be empty. Today is the market's day.
using ShowPortfolioBookEntry = int(
    HWND owner, PortfolioPart part, const char* userFolder, int market, const char* code, int today, ModuleDataCallback data);
