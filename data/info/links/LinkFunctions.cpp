/*
 * Runs functions that links call by a fixed name, such as F9 or PAD3. RunNamedFunction looks the
 * name up in one table and passes the row's kind and value to Run, which sends them to the frame,
 * the trade dialogs, the chart page or ExecuteFunction. The table only translates names; commands
 * that need more than posting, like the news and the layouts, are told apart in RunFrameFunction.
 * Nothing happens before the main window exists or for an unknown name.
 */
#include "data/info/links/LinkFunctions.h"

#include "data/bridge/ModuleEntries.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/Links.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/info/links/LinkSettings.h"
#include "data/pages/com/ComView.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/OemOptions.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Beside these, the kinds of ExecuteFunction.
enum NamedKind { FrameFunction = 50, TradeDialog = 51, ChartFunction = 52, KlineFunction = 54 };

// Passed unchanged to TC_GetDlg, so these are the trade module's own numbers, gaps included.
enum TradeDialogNumber {
    LeftMessages = 6,
    QjDialog = 7,
    Feedback = 8,
    ForgottenPassword = 9,
    SyncPassword = 10,
    OneTimePassword = 21,
    ChangePassword = 23,
    AccountReport = 24,
};

// The "ETF" row posts it like any frame command, and showsEtfs at the end of the file answers it
// with the list of funds.
constexpr int CommandEtfList = 33668;

// Lists are numbered in the order of Category, so a category is simply added to the first list's
// number.
constexpr int ListOf(Category category) { return FunctionFirstCategory + category; }
constexpr int Market(int number) { return CommandFirstMarket + number; }

// The kind says how to read value: as a frame command, a dialog number or a function of
// ExecuteFunction.
struct NamedFunction
{
    std::string_view name;
    int kind;
    int value;
    // Zero stands for a single name without a number. A count of 1 would be different: it would
    // need the name with a 1 behind it.
    int count = 0; // so many in a row, whose names end in their number from 1
};

// Several names may share a command, as QH and GZQH do. The digits in F10 or SORT67 belong to the
// name, whereas PAD and MODULE get theirs from the count.
constexpr NamedFunction namedFunctions[] = {
    { "HQ", FrameFunction, CommandQuotesPage },
    { "ZST", FrameFunction, CommandIntradayPage },
    { "ZST_L2", FrameFunction, CommandDeepIntraday },
    { "FXT", FrameFunction, CommandKlinePage },
    { "JY", FrameFunction, CommandTrade },
    { "ZX", FrameFunction, CommandNews },
    { "HOMEPAGE", FrameFunction, CommandHomePage },
    { "HOTBLOCK", FrameFunction, CommandHotBlocks },
    { "SETZXG", FrameFunction, CommandUserBlockSettings },
    { "MYPAD", FrameFunction, CommandMyLayouts },
    { "HK", FrameFunction, Market(HongKongMainBoard) },
    { "QH", FrameFunction, Market(IndexFuturesMarket) },
    { "SPQH", FrameFunction, Market(LastCommodityExchange) },
    { "GZQH", FrameFunction, Market(IndexFuturesMarket) },
    { "QZSDS", FrameFunction, CommandLightningHand },
    { "KQS", FrameFunction, CommandOrderBookWindow },
    { "SORT", FrameFunction, CommandRankings },
    { "BROADHQ", FrameFunction, CommandBigFont },
    { "SYSCFG", FrameFunction, CommandSettings },
    { "SYSHELP", FrameFunction, CommandHelp },
    { "INFOWORKSHOP", FrameFunction, CommandInfoWorkshop },
    { "ID_SELGP", FrameFunction, CommandCombinedScreening },
    { "ID_RIGHT_ADDBLOCK", FrameFunction, CommandAddToBlock },
    { "ID_RIGHT_DELETEGP", FrameFunction, CommandRemoveFromBlocks },
    { "ID_WRITETOTXTFILE", FrameFunction, CommandExport },
    { "ID_TOOLS", FrameFunction, CommandDrawToolBar },
    { "PAD", FrameFunction, CommandFirstLayoutShortcut, 10 },
    { "URGENT", FrameFunction, CommandHostNotice },
    { "JJREPORT", FrameFunction, CommandFundPlatform },
    { "GPGRADE", FrameFunction, CommandRating },
    { "QZVSERVICE", FrameFunction, CommandServiceZone },
    { "QZV_CALC", FrameFunction, CommandCalculator },
    { "QZV_NOTEPAD", FrameFunction, CommandNotepad },
    { "SHOWQJMAIN", FrameFunction, CommandQjWindow },
    { "HKSEATQUERY", FrameFunction, CommandBrokerQueue },
    { "HKJYTIME", FrameFunction, CommandTradingTimes },
    { "REGETRIGHT", FrameFunction, CommandRereadRights },
    { "LOGINDS", FrameFunction, CommandConnectExtended },
    { "MINIPAGE", FrameFunction, CommandMiniPage },
    { "MODULE", FrameFunction, CommandFirstPlugInModule, 14 },
    { "F10", FrameFunction, CommandBasicData },
    { "F9", FrameFunction, CommandDeepQuery },
    { "F11", FrameFunction, CommandIllustratedData },
    { "OBSERVER", FrameFunction, CommandObserverNews },
    { "CONNECT", FrameFunction, CommandConnect },
    { "HOMEPAGE_CFG", FrameFunction, CommandHomePageSettings },
    { "TLCFG", FrameFunction, CommandSpreadSettings },
    { "SELECTADDWT", FrameFunction, CommandChooseTradeProgram },
    { "CCG", FrameFunction, CommandHoldings },
    { "TZJC", FrameFunction, CommandInvestmentRecords },
    { "ZJPOWER", FrameFunction, CommandSecondColumnSet },
    { "ZJFLOW", FrameFunction, CommandThirdColumnSet },
    { "HQDDE", FrameFunction, CommandDayFlowColumns },
    { "HQSUP", FrameFunction, CommandManyDaysFlowColumns },
    { "HQDKZ", FrameFunction, CommandBookFlowColumns },
    { "SORT67", FrameFunction, CommandRiseRanking },
    { "AJH", FrameFunction, CommandHShares },
    { "ETF", FrameFunction, CommandEtfList },
    { "ID_OVERLAP", ChartFunction, CommandChooseOverlay },
    { "ID_UNOVERLAP", ChartFunction, CommandRemoveOverlays },
    { "ID_MOREINDEX", KlineFunction, CommandReplacePaneIndicator },
    { "SORT87", GridFunction, FunctionFirstRankings + CategoryAShares },
    { "AG", GridFunction, ListOf(CategoryAShares) },
    { "BG", GridFunction, ListOf(CategoryBShares) },
    { "ZXB", GridFunction, ListOf(CategorySmallBoard) },
    { "CYB", GridFunction, ListOf(CategoryGrowthBoard) },
    { "SB", GridFunction, ListOf(CategoryThirdBoard) },
    { "QZ", GridFunction, ListOf(CategoryWarrants) },
    { "SZQZ", GridFunction, ListOf(CategorySzBonds) },
    { "SHQZ", GridFunction, ListOf(CategoryShBonds) },
    { "ZXG", GridFunction, ListOf(CategoryFavorites) },
    { "BLOCKZS", GridFunction, ListOf(CategoryBlockIndexes) },
    { "JYSZS", GridFunction, ListOf(CategoryIndexes) },
    { "JYSJJ", GridFunction, ListOf(CategoryFunds) },
    { "SZAG", GridFunction, ListOf(CategorySzAShares) },
    { "SHAG", GridFunction, ListOf(CategoryShAShares) },
    { "SZBG", GridFunction, ListOf(CategorySzBShares) },
    { "SHBG", GridFunction, ListOf(CategoryShBShares) },
    { "F3", PageFunction, FunctionShanghaiIndex },
    { "F4", PageFunction, FunctionShenzhenIndex },
    { "CHANGEMIMA", TradeDialog, ChangePassword },
    { "REQACCREPORT", TradeDialog, AccountReport },
    { "LEAVEWORD", TradeDialog, LeftMessages },
    { "QJ", TradeDialog, QjDialog },
    { "FEEDBACK", TradeDialog, Feedback },
    { "FORGETPASS", TradeDialog, ForgottenPassword },
    { "SNYPWD", TradeDialog, SyncPassword },
    { "OTP", TradeDialog, OneTimePassword },
};

void OpenLayout(int position)
{
    if (position > 0 || !g_oemOptions.FirstHideWTFace)
        PostToFrame(WM_HIDE_SIDE_BARS, 1);
    else if (IsTradeSignedIn())
        SendToFrame(WM_COMMAND, CommandTrade);
    // Positions count from 0, so PAD3 arrives as 2 and opens the third layout. Posted last, so
    // that the side bars or the trade window are dealt with first.
    PostFrameCommand(CommandFirstCustomLayout + position);
}

void RunFrameFunction(int command)
{
    // With this option the news is a web page, and the frame command is never posted.
    if (command == CommandNews && g_oemOptions.OutStandZXGHY)
        OpenLink(g_oemOptions.WebButtonURL, g_oemOptions.MainWebPageInsideOpen);
    else if (command >= CommandFirstLayoutShortcut && command <= CommandLastLayoutShortcut)
        OpenLayout(command - CommandFirstLayoutShortcut);
    else
        PostFrameCommand(command);
}

void ShowTradeDialog(int number)
{
    // The entry is empty without the trade module, and then no dialog opens.
    if (!TC_GetDlg)
        return;
    // Messages belong to an account, so they need a login. The trade command is sent, not posted,
    // so that it is done before the dialog is asked for.
    if (number == LeftMessages) {
        if (!IsTradeSignedIn()) {
            ShowMessageBox(g_hMainWnd, "交易未登录，无法取留言信息!", MB_ICONERROR);
            return;
        }
        SendToFrame(WM_COMMAND, CommandTrade);
    }
    TC_GetDlg(number);
}

void RunInChart(int command, bool needsKline)
{
    // The cast also turns a failed activation into null, so one test covers a missing page and one
    // of another class.
    const auto* page = dynamic_cast<CComView*>(ActivateViewByName("Com"));
    if (!page)
        return;
    // Some commands work on the panes of the K-line page. The page is switched at once, the
    // command only posted, so it finds the right page when it arrives.
    if (needsKline && KindOf(page->PageMode) != KlinePage)
        ExecuteFunction(PageFunction, FunctionKline);
    PostFrameCommand(command);
}

void Run(int kind, int value)
{
    switch (kind) {
    case FrameFunction: return RunFrameFunction(value);
    case TradeDialog: return ShowTradeDialog(value);
    case ChartFunction:
    case KlineFunction: return RunInChart(value, kind == KlineFunction);
    // Kinds of ExecuteFunction pass through untouched, so the values of NamedKind must stay clear
    // of them.
    default: return ExecuteFunction(kind, value);
    }
}

const FrameCommand showsEtfs(CommandEtfList, [](CWnd&) { ExecuteFunction(GridFunction, ListOf(CategoryFunds)); });

} // namespace

void RunNamedFunction(std::string_view name)
{
    if (!g_hMainWnd)
        return;
    for (const NamedFunction& function : namedFunctions) {
        // A row with a count stands for that many names: PAD10 matches at i = 9 and runs the row's
        // value + 9, while PAD alone and PAD11 match nothing. A row without one is tried once, as
        // it is written.
        for (int i = 0; i < std::max(function.count, 1); ++i) {
            // The first match ends the search, so an earlier row would hide a later one of the
            // same name.
            if (text::EqualNoCase(name, std::string(function.name) + (function.count ? std::to_string(i + 1) : "")))
                return Run(function.kind, function.value + i);
        }
    }
}
