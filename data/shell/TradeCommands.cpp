/*
 * Turns command numbers of the main frame into messages to the tabs of the assist bar, signing the
 * user in first where a command needs the trade window. ReadClient fills the shared abilities and
 * settings from the client, ForgetClient clears them, and Offers answers from them. Run first
 * decides between an outside trade program and the embedded client, then looks up the order's row
 * in a table and passes on the price level and the instrument.
 */
#include "data/shell/TradeCommands.h"

#include "data/bridge/LevelOrders.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/OutsideModules.h"
#include "data/bridge/TradeQueries.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/login/LoginDlg.h"
#include "data/login/TradeClient.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/panels/HqServices.h"
#include "data/quote/OemOptions.h"
#include "data/shell/assist/AssistBar.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/shell/SideBars.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "platform/ui/KeyGuard.h"

namespace
{

struct OrderCommands
{
    int first;             // for the last price; the levels of the book follow
    std::uint32_t message; // to the tabs of the assist bar
    bool isOrdinary = false;
    bool needsCredit = false;
};
// Lightning and ordinary orders send the same two messages and differ only in isOrdinary, which
// opens the trade window first and adds a flag to the level.
constexpr OrderCommands orderCommands[] = {
    { CommandLightningBuy, WM_TRADE_ORDER_BUY },
    { CommandLightningSell, WM_TRADE_ORDER_SELL },
    { .first = CommandCreditBuy, .message = WM_TRADE_ORDER_KIND6, .needsCredit = true },
    { .first = CommandCreditSell, .message = WM_TRADE_ORDER_KIND7, .needsCredit = true },
    { .first = CommandBuy, .message = WM_TRADE_ORDER_BUY, .isOrdinary = true },
    { .first = CommandSell, .message = WM_TRADE_ORDER_SELL, .isOrdinary = true },
};

const OrderCommands* FindOrder(int command)
{
    for (const OrderCommands& order : orderCommands) {
        // Each row covers LastAskLevel + 1 consecutive numbers, so the ranges must not overlap:
        // the first match wins.
        if (command >= order.first && command <= order.first + LastAskLevel)
            return &order;
    }
    return nullptr;
}

bool IsWindowCommand(int command) { return command >= CommandFirstTradeWindow && command <= CommandTrade; }

void SendToAssistTabs(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0)
{
    if (CAssistBar* bar = CAssistBar::Current())
        bar->SendToPanes(message, wParam, lParam);
}

std::vector<HqOrder> GetOrdersForPanel(const CodeRecord* code)
{
    std::vector<TradeOrderRecord> records;
    if (code)
        QueryTradeOrders(true, code, records);
    std::vector<HqOrder> orders;
    for (const TradeOrderRecord& record : records) {
        // Direction 0 is a buy and a positive one a sell. A record with direction 1, quantity 500
        // and dealt 200 becomes a sell with 500 ordered and 200 filled.
        if (record.direction >= 0) // not withdrawn
            orders.push_back(
                { .isSell = record.direction != 0, .price = record.price, .ordered = record.quantity, .filled = record.dealt });
    }
    return orders;
}

int GetOrderedStock()
{
    InstrumentView* page = GetActiveInstrumentView();
    return page ? page->GetOrderedStock() : -1;
}

bool IsRowOfAccountLit()
{
    const CAssisWnd* window = GetAssistPane(TradeTab);
    return window && window->HasLitRow();
}

} // namespace

bool HasTradeClient() { return TC_Login && TC_CreateAll && IsPaperTradeOn() && !g_oemOptions.NoJY; }

bool SignInToTradeClient(CWnd& frame)
{
    if (tradeclient::IsLoggedIn())
        return true;
    CLoginDlg login(&frame);
    login.startupMode = 0;
    login.tradeLoginOnly = 1;
    // IDOK alone isn't enough: the client itself must also report the login before the frame is
    // told to refresh its options and deals.
    if (login.DoModal() != IDOK || !tradeclient::IsLoggedIn())
        return false;
    frame.SendMessage(WM_TRADE_NOTIFY, TradeOptionsChanged);
    frame.SendMessage(WM_TRADE_NOTIFY, TradeDealsChanged);
    RebuildInformationTrees();
    return true;
}

const CodeRecord* GetTradedRecord(HWND owner, int index)
{
    // The result points to a record that isn't the caller's own; copy it before showing a dialog,
    // as CancelAll does.
    const CodeRecord* code = RecordOf(index);
    if (CanOrder(code))
        return code;
    ShowMessageBox(owner, "该品种不能进行此操作!", MB_ICONERROR | MB_PASSING);
    return nullptr;
}

void CTradeCommands::ReadClient()
{
    // Comes before the check, so that nothing of an earlier client remains when there is none now.
    ForgetClient();
    if (!HasTradeClient())
        return;
    LoadTradeStrategySettings();
    const TradeClientOptions options = QueryTradeClientOptions();
    g_bDblClickOrder = options.ordersByDoubleClick != 0;
    g_tradeAbilities = {
        .canTrade = !g_oemOptions.NoPellamJY, .hasCredit = options.hasCredit != 0, .hasOnlyMainMarkets = options.hasOnlyMainMarkets != 0,
        .hasInformation = g_oemOptions.HasRelativeInfo != 0,
    };
    g_hqServices.orders = GetOrdersForPanel;
}

void CTradeCommands::ForgetClient()
{
    g_tradeStrategySettings = {};
    g_bDblClickOrder = false;
    g_tradeAbilities = {};
    // Takes back the callback that ReadClient set, so panels no longer ask for orders through it.
    g_hqServices.orders = nullptr;
}

bool CTradeCommands::Offers(int command)
{
    // Window commands need no embedded client if an outside program can take them, but NoJY rules
    // out both. Orders depend on canTrade instead, and credit orders on hasCredit too.
    if (IsWindowCommand(command))
        return HasTradeClient() || (!g_oemOptions.NoJY && HasOutsideTradeProgram());
    if (const OrderCommands* order = FindOrder(command))
        return g_tradeAbilities.canTrade && (g_tradeAbilities.hasCredit || !order->needsCredit);
    return g_tradeAbilities.canTrade && command >= CommandShowOrders && command <= CommandCancelAll;
}

// The instrument is looked up last: the tables may be others after a dialog.
void CTradeCommands::Run(int command)
{
    if (IsWindowCommand(command) && (PrefersOutsideTradeProgram() || !HasTradeClient()))
        return RunOutsideTradeProgram(m_frame);
    const OrderCommands* order = FindOrder(command);
    // Lightning and credit orders go out without opening the trade window. For the commands that
    // do open it, a cancelled login ends the whole command here.
    const bool showsWindow = order ? order->isOrdinary : IsWindowCommand(command) || command == CommandShowOrders;
    if (showsWindow && !ShowWindow())
        return;

    if (InstrumentView* page = GetActiveInstrumentView())
        page->LeaveRows();
    g_modelessDialogs.SendToAll(WM_UNIT_LEAVEROW);
    if (order) {
        if (CAssistBar* bar = CAssistBar::Current(); bar && bar->IsFullSize() && !IsRowOfAccountLit())
            bar->SetFullSize(false); // the order is for what it covers
        // The distance from the row's first number is the level: first itself gives 0, the last
        // price, and first + 3 gives 3. The flag for ordinary orders is combined with it below.
        const auto level = static_cast<WPARAM>(command - order->first);
        SendToAssistTabs(order->message, order->isOrdinary ? level | OrdinaryOrderFlag : level, GetOrderedStock());
    } else if (command == CommandShowOrders) {
        SendToAssistTabs(WM_TRADE_SHOW_CODE, static_cast<WPARAM>(GetActiveViewCodeIndex()));
    } else if (command == CommandCancelAll) {
        CancelAll();
    } else if (command == CommandLightningHand) {
        SendToAssistTabs(WM_TRADE_LIGHTNING_HAND);
    }
}

// The order matters: the tab is only shown once the login has succeeded.
bool CTradeCommands::ShowWindow() { return SignInToTradeClient(m_frame) && ShowAssistTab(TradeTab); }

void CTradeCommands::CancelAll()
{
    if (!CheckTradeLogin(m_frame.m_hWnd))
        return;
    const CodeRecord* found = GetTradedRecord(m_frame.m_hWnd, GetOrderedStock());
    if (!found)
        return;
    // Copied because the question below runs a message loop, during which the tables may be
    // replaced and the pointer lose its record.
    const CodeRecord code = *found;
    const std::string name(text::Field(code.name));
    const CAssistBar* bar = CAssistBar::Current();
    // With the bar at normal size and no row lit, the page shows which instrument is meant and the
    // orders are cancelled without a question. A full-size bar or a lit row makes it doubtful, so
    // the user is asked, with No as the default.
    const bool isPageMeant = !(bar && bar->IsFullSize()) && !IsRowOfAccountLit(); // it tells whose orders these are
    if (!isPageMeant
        && ShowMessageBox(m_frame.m_hWnd, "撤消" + name + "的全部委托吗?", MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    if (!CancelAllOpenOrders(m_frame.m_hWnd, code.market, code.code))
        ShowMessageBox(m_frame.m_hWnd, name + "没有委托被撤消。", MB_ICONINFORMATION | MB_PASSING);
}
