/*
 * Carries notices of the messaging module into the program and gives the module a window for its
 * tree. CQJTree hands WM_QJ_NOTIFY on to the frame, where OnQjNotify either shuts the module down
 * or calls HandleQjNotify. A record notice carries only an id: ReceiveRecord reads the swap file
 * of that id and picks a receiver by the record's type. The receivers check what came in before
 * they open an instrument, fill in an order form, import a formula or install a layout. The static
 * objects in between hook the command, the menu entry, the sign-in and a tour stop into the frame.
 */
#include "data/shell/QjExchange.h"

#include "data/bridge/OutsideModules.h"
#include "data/bridge/QjSwap.h"
#include "data/controls/MyControlBar.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/Links.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/layouts/LayoutActions.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkWindows.h"
#include "data/shell/Openers.h"
#include "data/shell/SideBars.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "modules/api/TradeRecords.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Lists.h"
#include "platform/ui/WindowClass.h"

namespace
{

// The last byte of a field is its end, whatever the sender has put there.
template <size_t Size>
std::string TextOf(const char (&field)[Size])
{
    return std::string(text::Field(field, Size - 1));
}

void ReceiveInstruments(const QjSwapRecord& record)
{
    // Only keys that end in a comma count, because the last one may have been cut off by the end
    // of the field: of "A,B,C" the keys A and B are looked up. A text without a comma gives rfind
    // + 1 = 0 and so no keys. Empty and unknown keys are skipped.
    constexpr size_t longestText = 2047;
    const std::string_view keys = text::Field(record.text, longestText);
    IndexList found;
    for (const std::string_view key : text::Split(keys.substr(0, keys.rfind(',') + 1), ',')) {
        if (const int index = key.empty() ? -1 : g_stockTable->GetIndexByKey(key); index >= 0)
            found.push_back(static_cast<std::int16_t>(index));
    }
    // A single instrument is opened at once, several go to the block dialog, and none at all does
    // nothing.
    if (found.size() == 1)
        OpenCodeInCurrentComView(g_stockTable->GetCodeRecord(found.front()));
    else if (!found.empty())
        AddToChosenBlock(CWnd::FromHandle(g_hMainWnd), found);
}

// Somebody else wrote this: it only fills in the form, and only if the user wants that.
void ReceiveOrder(const QjOrder order)
{
    constexpr int noLevel = -1, source = 1, fewestDecimals = 2, mostDecimals = 3;
    constexpr double highestPrice = 1e9;
    const CodeRecord* found = g_stockTable->FindCodeRecord(TextOf(order.code), order.market);
    if (!found || found->market != order.market || text::Field(found->code) != TextOf(order.code)) // the table takes near misses
        return;
    const CodeRecord code = *found; // the tables may be others after a dialog
    // The instrument comes to the front even if the order itself is then refused or the trade
    // function is not there.
    OpenCodeInCurrentComView(found);
    // A price that is not a number fails both comparisons and is refused too.
    const bool isSound = order.kind <= QjOrder::Sell && order.price >= 0 && order.price < highestPrice && order.quantity >= 0;
    if (!TC_DoPellamJy || !isSound)
        return;

    const bool isSell = order.kind == QjOrder::Sell;
    // Two decimals, or three where the sender names three or more: 12.5 becomes "12.50" with
    // decimals 2 and "12.500" with decimals 3.
    const std::string price = text::Format("%.*f", order.decimals < mostDecimals ? fewestDecimals : mostDecimals, double { order.price });
    const std::string quantity = std::to_string(order.quantity);
    const std::string question = text::Format("收到一份委托:%s %s(%s),价格 %s,数量 %s。\r\n是否打开委托窗口?", isSell ? "卖出" : "买入",
        code.name, code.code, price.c_str(), quantity.c_str());
    // No is the default button, so a stray Return declines. The login check runs only after a Yes,
    // and a login that fails drops the order.
    if (ShowMessageBox(g_hMainWnd, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2 | MB_SERVICE_NOTIFICATION) != IDYES
        || !CheckTradeLogin(g_hMainWnd))
        return;
    TC_DoPellamJy(order.kind, noLevel, code.market, code.code, code.name, price.c_str(), quantity.c_str(), source);
}

void ReceiveFormula(const std::string& path)
{
    // The import fills in kind and number, which then identify the formula for the lookup and the
    // cases below.
    int kind = -1, number = -1;
    if (!g_formulas || !g_formulas->AutoImportExport(0, path, kind, number))
        return;
    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number);
    if (!formula)
        return;
    // The windows hear of the changed formulas before one of them is asked to show the new one.
    SendMessage(g_hMainWnd, WM_UNIT_FORMULASCHANGED);
    if (kind == IndicatorFormula) {
        if (!FindKlineInFront())
            ExecuteFunction(PageFunction, FunctionKline);
        // Looked up a second time, since the function just run may have brought a chart to the
        // front; it may also have failed to, hence the null test.
        const ChartUnit* chart = FindKlineInFront();
        if (!chart || !chart->ShowsIndicator(number)) // choosing one that already lies over the bars would take it away
            ExecuteFunction(PageFunction, FunctionFirstIndicator + number);
    } else if (kind == SystemFormula || kind == ColorBarFormula) {
        const char* name = kind == SystemFormula ? "交易系统" : "五彩K线";
        ShowMessageBox(g_hMainWnd,
            text::Format("%s公式:%s,已成功接收,请在分析图画面的右键菜单的%s指示中选用", name, formula->code.c_str(), name),
            MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION);
    }
}

void ReceiveLayout(const std::string& path)
{
    constexpr std::string_view ending = ".sp";
    constexpr std::uint64_t largest = 1 << 20;
    // Only the last part of the path counts as the name, and it is checked before the file is
    // read. The leading dot is refused because ".sp" alone would leave an empty layout name.
    const std::string name = path.substr(text::FindLast(path, '\\') + 1);
    if (!files::IsSafeName(name) || name.starts_with('.') || !text::Lower(name).ends_with(ending))
        return;
    // At most 1 << 20 = 1,048,576 bytes are accepted, and the content must pass as text.
    const std::optional<std::string> content = files::Read(path, largest);
    if (!content || !userfiles::IsText(*content))
        return;
    // InstallLayout gets the name without its ending: "abc.sp" goes in as "abc". The name it
    // answers with is the one searched for below, not the sender's.
    const auto installed = InstallLayout(CWnd::FromHandle(g_hMainWnd), name.substr(0, name.size() - ending.size()), *content);
    if (!installed)
        return;
    if (const int number = FindLayoutByFile(installed->substr(0, installed->find('.')), ScreenLayoutRecord::Custom); number >= 0)
        ExecuteFunction(CustomLayout, number);
}

void ReceiveRecord(int id)
{
    // Zeroed first, so that fields start out empty. A type that has no case below is dropped
    // without a word.
    QjSwapRecord record {};
    if (!ReadQjSwapFile(id, record))
        return;
    switch (record.type) {
    case QjSwapRecord::Instruments: return ReceiveInstruments(record);
    case QjSwapRecord::OrderForm: return ReceiveOrder(record.order);
    case QjSwapRecord::Formula: return ReceiveFormula(TextOf(record.path));
    case QjSwapRecord::Layout: return ReceiveLayout(TextOf(record.path));
    }
}

LRESULT OnQjNotify(CWnd&, WPARAM code, LPARAM value)
{
    // Switching off is obeyed in any state, while other notices count only as long as the module
    // is enabled. The tab goes before the module does, because its window calls the module's
    // functions.
    if (code == QjSwitchOff) {
        RemoveQjTab();
        UnloadQjModule();
    } else if (IsQjEnabled()) {
        HandleQjNotify(static_cast<int>(code), static_cast<int>(value));
    }
    return 0;
}

bool HasQjWindow() { return IsQjEnabled() || HasQjProgram(); }

void ShowQjWindow(CWnd& frame)
{
    // Without the module the separate program is started instead. With it, a requested login comes
    // first, and 0 stands in for the tree window that CQJTree would pass.
    if (!IsQjEnabled())
        return RunQjProgram(frame);
    if (IsQjLoginRequested())
        LoginQjModule(0);
    if (UQJ_ShowMainWnd)
        UQJ_ShowMainWnd();
}

const bool registered = RegisterWindowClass<CQJTree>("CQJTree");
const FrameMessageHandler takesNotices(WM_QJ_NOTIFY, OnQjNotify);
const FrameCommand showsWindow(CommandQjWindow, ShowQjWindow, {}, HasQjWindow);
const MenuEntry windowEntry(CommandQjWindow, "QJ交流系统", CommandCalculator);

// The tree signs in as it is made, and nothing can be sent before that. Its tab is there before the bars show.
const LifeStep signsIn(LifeStep::FrameOpened, 5, [] {
    if (IsQjLoginRequested())
        LoginQjModule(0);
    else if (IsQjEnabled())
        AddQjTab();
});

// The module is switched on for the time of this stop. One that the user works with is left alone: it would tell other people.
const TourStop messengerStop(416, "messenger", [](CTour& tour) {
    // A module already in use passes the stop untouched; the same question asked again gives the
    // result if the module could not be started.
    if (UsesQj() || !InitQjModule())
        return UsesQj();
    AddQjTab();
    CMyControlBar& bar = *FindSideBar(FunctionSideBar);
    const bool wasShown = bar.IsBarVisible();
    // AddQjTab has just appended the tab, so it is the last one. The user's tab and visibility are
    // noted before the bar is changed.
    const int usersTab = bar.GetSelectedPane(), tab = bar.GetPaneCount() - 1;
    bar.Show(true);
    bar.SelectPane(tab);
    tour.Find("600000");
    tour.Command(CommandSendInstrument);
    // The stop passes if the list in the tab holds exactly one row after the instrument was sent.
    const auto* list = FindInside<CListCtrl>(*bar.GetPane(tab));
    const bool cameBack = list && list->GetItemCount() == 1;
    tour.Command(CommandQjWindow);
    tour.Picture();
    // Takes the same way as a switch-off from the module, so the tab is gone before the user's own
    // tab is selected again.
    tour.frame.SendMessage(WM_QJ_NOTIFY, QjSwitchOff);
    bar.SelectPane(usersTab);
    bar.Show(wasShown);
    return cameBack;
});

} // namespace

void HandleQjNotify(int code, int value)
{
    // For a record, value is the id of the swap file to read. Other codes are ignored.
    if (code == QjShowMainWindow)
        OpenLink(std::string(InternalLinkPrefix) + "SHOWQJMAIN", LinkInPage);
    else if (code == QjRecordArrived)
        ReceiveRecord(value);
}

// ---- The tree's window

bool CQJTree::PreTranslateMessage(MSG* message)
{
    // The module sees the message first, but its answer is not used: the base class gets the
    // message in either case.
    if (UQJ_PreTransMsg)
        UQJ_PreTransMsg(message);
    return CWnd::PreTranslateMessage(message);
}

LRESULT CQJTree::WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    // Posted, not sent, so the login with this window's handle happens after WM_CREATE has been
    // dealt with. If a login is requested, it is left to signsIn and ShowQjWindow.
    case WM_CREATE: PostMessage(WM_INFO_NOTIFY); break;
    case WM_INFO_NOTIFY:
        if (!IsQjLoginRequested())
            LoginQjModule(m_hWnd);
        return 0;
    case WM_SIZE:
        if (UQJ_Resize)
            UQJ_Resize(m_hWnd);
        break;
    case WM_QJ_NOTIFY: PostToFrame(message, wParam, lParam); return 0;
    case WM_ERASEBKGND: return 1; // the module fills it
    }
    return CWnd::WindowProc(message, wParam, lParam);
}
