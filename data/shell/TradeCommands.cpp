#include "data/shell/TradeCommands.h"

#include "data/bridge/LevelOrders.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TradeQueries.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/login/TradeClient.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/panels/HqServices.h"
#include "data/quote/OemOptions.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"

namespace
{

struct OrderCommands
{
    int first; // for the last price; the levels of the book follow
    TradeAction kind;
    bool showsWindow = false;
    bool needsCredit = false;
};
constexpr OrderCommands orderCommands[] = {
    { CommandLightningBuy, BuyAction },
    { CommandLightningSell, SellAction },
    { .first = CommandCreditBuy, .kind = CreditBuy, .needsCredit = true },
    { .first = CommandCreditSell, .kind = CreditSell, .needsCredit = true },
    { .first = CommandBuy, .kind = OrdinaryBuy, .showsWindow = true },
    { .first = CommandSell, .kind = OrdinarySell, .showsWindow = true },
};

const OrderCommands* FindOrder(int command)
{
    for (const OrderCommands& order : orderCommands) {
        if (command >= order.first && command <= order.first + LastAskLevel)
            return &order;
    }
    return nullptr;
}

bool IsWindowCommand(int command) { return command >= CommandFirstTradeWindow && command <= CommandTrade; }

const CodeRecord* InstrumentInFront() { return RecordOf(GetActiveViewCodeIndex()); }

// Null, and the user is told, where the client takes no orders for it.
const CodeRecord* TradedInstrumentInFront(HWND owner)
{
    const CodeRecord* code = InstrumentInFront();
    if (CanOrder(code))
        return code;
    ShowMessageBox(owner, "该品种不能进行此操作!", MB_OK | MB_ICONERROR);
    return nullptr;
}

std::vector<HqOrder> GetOrdersForPanel(const CodeRecord* code)
{
    std::vector<TradeOrderRecord> records;
    if (code)
        QueryTradeOrders(true, code, records);
    std::vector<HqOrder> orders;
    for (const TradeOrderRecord& record : records) {
        if (record.direction >= 0) // not withdrawn
            orders.push_back(
                { .isSell = record.direction != 0, .price = record.price, .ordered = record.quantity, .filled = record.dealt });
    }
    return orders;
}

} // namespace

void CTradeCommands::ReadClient()
{
    ForgetClient();
    if (!CTradeWnd::IsOffered())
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
    g_hqServices.orders = nullptr;
}

bool CTradeCommands::Offers(int command)
{
    if (IsWindowCommand(command))
        return CTradeWnd::IsOffered();
    if (const OrderCommands* order = FindOrder(command))
        return g_tradeAbilities.canTrade && (g_tradeAbilities.hasCredit || !order->needsCredit);
    return g_tradeAbilities.canTrade && command >= CommandShowOrders && command <= CommandCancelAll;
}

// The instrument is looked up last: the tables may be others after a dialog.
void CTradeCommands::Run(int command)
{
    const OrderCommands* order = FindOrder(command);
    const bool showsWindow = order ? order->showsWindow : IsWindowCommand(command) || command == CommandShowOrders;
    if (showsWindow ? !ShowWindow() : !CheckTradeLogin(m_frame.m_hWnd))
        return;

    if (order) {
        if (const CodeRecord* code = TradedInstrumentInFront(m_frame.m_hWnd))
            PlaceLevelOrder(command - order->first, *code, order->kind);
    } else if (command == CommandShowOrders) {
        ShowOrders();
    } else if (command == CommandCancelAll) {
        CancelAll();
    } else if (command == CommandLightningHand) {
        TC_DoPellamJy(LightningHand, 0, NoMarket, "", "", "", "", 0);
    }
}

bool CTradeCommands::ShowWindow()
{
    const bool wasLoggedIn = tradeclient::IsLoggedIn();
    CTradeWnd::Open(m_window, &m_frame);
    if (!tradeclient::IsLoggedIn())
        return false;
    if (!wasLoggedIn) {
        m_frame.SendMessage(WM_TRADE_NOTIFY, TradeOptionsChanged);
        m_frame.SendMessage(WM_TRADE_NOTIFY, TradeDealsChanged);
    }
    return true;
}

void CTradeCommands::ShowOrders()
{
    const CodeRecord* code = InstrumentInFront();
    TC_DoPellamJy(ShowInstrument, 0, code ? code->market : NoMarket, code ? code->code : "", "", "", "", 0);
}

void CTradeCommands::CancelAll()
{
    if (const CodeRecord* code = TradedInstrumentInFront(m_frame.m_hWnd))
        CancelAllOpenOrders(m_frame.m_hWnd, code->market, code->code);
}
