#include "data/shell/assist/InvestmentBook.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/OutsideModules.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/shell/assist/AssistBar.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/PortfolioBook.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Dialog.h"

namespace
{

void ShowBook(CWnd& frame, PortfolioPart part)
{
    const HMODULE module = LoadLibrary("PortfolioBook.dll");
    const auto takePrices = GetProcAddressAs<RegisterInvestGPInfoHqEntry*>(module, "RegisterInvestGPInfoHq");
    const auto show = GetProcAddressAs<ShowPortfolioBookEntry*>(module, "ShowPortfolioBook");
    if (!takePrices || !show) {
        TellOfMissingModule("PortfolioBook.dll模块装载失败!");
        return;
    }
    takePrices(GetInstrumentPrice);
    const CodeRecord* record = RecordOf(GetActiveViewCodeIndex());
    const std::string code(record ? text::Field(record->code) : "");
    show(frame.m_hWnd, part, g_strUserPath.c_str(), record ? record->market : 0, code.c_str(), GetMarketToday(), OnModuleDataRequest);

    SendToUnitViews(g_registeredMessages[ReReadNoticeMessage]); // the charts mark the days of the diary
    if (CAssisWnd* notes = GetAssistPane(NotesTab))
        notes->ShowInstrumentInFront();
}

const FrameCommand showsNotepad(CommandNotepad, [](CWnd& frame) { ShowBook(frame, PortfolioNotepad); });
const FrameCommand showsDiary(CommandDiary, ShowDiary);
const FrameCommand showsRecords(CommandInvestmentRecords, [](CWnd& frame) { ShowBook(frame, PortfolioRecords); });
const MenuEntry notepadEntry(CommandNotepad, "记事本", CommandCalculator);
const MenuEntry recordsEntry(CommandInvestmentRecords, "投资记录", CommandNotepad);

const TourStop diaryStop(417, "assist-diary", [](CTour& tour) { return tour.InDialog<CDialog>([&] { ShowDiary(tour.frame); }); });
const TourStop recordsStop(418, "assist-records", [](CTour& tour) { return tour.InDialog<CDialog>(CommandInvestmentRecords); });

} // namespace

void ShowDiary(CWnd& frame) { ShowBook(frame, PortfolioDiary); }
