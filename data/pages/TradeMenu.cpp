#include "data/pages/TradeMenu.h"

#include "data/bridge/LevelOrders.h"
#include "data/ids/FrameCommands.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"

#include <span>

TradeAbilities g_tradeAbilities;

namespace
{

// In reverse order, since each item is inserted at the top of the menu.
struct OrderItem
{
    TradeCommand order;
    const char* text;
    bool needsCredit = false;
};
constexpr OrderItem levelItems[] = {
    { CommandSell, "普通卖出\t223" }, { CommandBuy, "普通买入\t221" },
    { CommandCreditSell, "闪电融券卖出\t233", true }, { CommandCreditBuy, "闪电融资买入\t211", true },
    { CommandLightningSell, "闪电卖出\t23" }, { CommandLightningBuy, "闪电买入\t21" },
};
constexpr OrderItem lastPriceItems[] = {
    { CommandSell, "普通卖出\t223" }, { CommandBuy, "普通买入\t221" }, { CommandCancelAll, "一键全撤\t24" },
    { CommandLightningSell, "闪电卖出\t23" }, { CommandLightningBuy, "闪电买入\t21" },
};

void InsertOrders(CMenu& menu, std::span<const OrderItem> items, int level, bool withCredit)
{
    for (const OrderItem& item : items) {
        if (!item.needsCredit || withCredit)
            menu.InsertMenu(0, MF_BYPOSITION, item.order + level, item.text);
    }
}

struct OrderTexts
{
    bool (*isMeant)(const CodeRecord* code);
    const char* buy;
    const char* sell;
};
constexpr OrderTexts textsWithoutBook[] = {
    { Is888Code, "一键式组合买入\t221", "一键式组合卖出\t223" },
    { IsHkSpecialRecord, "参与理财\t221", "退出理财\t223" },
    { IsHkRecord, "申购该基金\t221", "赎回该基金\t223" },
};

const OrderTexts* FindTextsWithoutBook(const CodeRecord* code)
{
    for (const OrderTexts& texts : textsWithoutBook) {
        if (texts.isMeant(code))
            return &texts;
    }
    return nullptr;
}

} // namespace

bool CanOrder(const CodeRecord* code)
{
    if (!g_tradeAbilities.canTrade || !CanTradeCode(code))
        return false;
    return !g_tradeAbilities.hasOnlyMainMarkets || (code->market <= Shanghai && !Is888Code(code));
}

int CommandAtBid(TradeCommand order, int place) { return order + place + FirstBidLevel; }
int CommandAtAsk(TradeCommand order, int place) { return order + place + FirstAskLevel; }

void AddTradeMenuItems(CMenu& menu, int askLevel, int bidLevel, int lastPrice, bool isExtended, bool withGeneral)
{
    if (!g_tradeAbilities.canTrade)
        return;
    if (withGeneral) {
        menu.InsertMenu(0, MF_BYPOSITION, CommandSetPriceAlarm, "设置预警委托");
        if (g_tradeAbilities.hasInformation)
            menu.InsertMenu(0, MF_BYPOSITION, CommandRelatedNews, "相关资讯");
        menu.InsertMenu(0, MF_BYPOSITION, CommandShowOrders, "撤单查询\t22");
    }
    const bool withCredit = g_tradeAbilities.hasCredit && !isExtended;
    if (askLevel >= 0)
        InsertOrders(menu, levelItems, FirstAskLevel + askLevel, withCredit);
    if (bidLevel >= 0)
        InsertOrders(menu, levelItems, FirstBidLevel + bidLevel, withCredit);
    if (lastPrice >= 0)
        InsertOrders(menu, lastPriceItems, LastPriceLevel, withCredit);
}

bool InsertOrdersWithoutBook(CMenu& menu, const CodeRecord* code)
{
    const OrderTexts* texts = FindTextsWithoutBook(code);
    if (!texts)
        return false;
    menu.InsertMenu(0, MF_BYPOSITION, CommandSell, texts->sell);
    menu.InsertMenu(0, MF_BYPOSITION, CommandBuy, texts->buy);
    return true;
}

void AppendQuickOrders(CMenu& menu, const CodeRecord* code)
{
    const OrderTexts* texts = FindTextsWithoutBook(code);
    menu.AppendMenu(MF_STRING, texts ? CommandSell : CommandAtBid(CommandLightningSell, 0), texts ? texts->sell : "闪电卖出\t23");
    menu.AppendMenu(MF_STRING, texts ? CommandBuy : CommandAtAsk(CommandLightningBuy, 0), texts ? texts->buy : "闪电买入\t21");
}
