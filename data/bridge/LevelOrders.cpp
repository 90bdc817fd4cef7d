/*
 * Turns a level of the order book into a price and a quantity and hands both to the trade client's
 * form. PlaceLevelOrder gets the offer from FindOffer, and CountShares makes shares of its lots
 * according to g_tradeStrategySettings, which LoadTradeStrategySettings fills; until then the
 * switches are off and the quantity stays 0.
 */
#include "data/bridge/LevelOrders.h"

#include "data/bridge/ModuleEntries.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/ui/App.h"

#include <limits>

TradeStrategySettings g_tradeStrategySettings {};

namespace
{

struct Offer
{
    float price = 0;
    double lots = 0; // all that is offered at this price or a better one
};

// A quote holds the five best prices of either side, its depth the next five.
template <typename Book>
void AddLevel(Offer& offer, const Book& book, bool isAsk, int place)
{
    // The price is replaced at each level while the lots add up: volumes of 10, 20 and 30 make 60
    // lots at the third price.
    offer.price = isAsk ? book.ask[place] : book.bid[place];
    offer.lots += isAsk ? book.askVolume[place] : book.bidVolume[place];
}

Offer FindOffer(int level, const CodeRecord& record)
{
    constexpr int inQuote = 5;
    QuoteRecord quote;
    QuoteDepthRecord depth;
    g_stockTable->GetQuote(&record, &quote, &depth);

    Offer offer;
    const bool isAsk = level >= FirstAskLevel;
    // A level outside both sides of the book gives a negative number, so the loop doesn't run and
    // the price falls back below.
    const int deepest = level > LastAskLevel ? -1 : level - (isAsk ? FirstAskLevel : FirstBidLevel);
    for (int place = 0; place <= deepest; ++place) {
        if (place < inQuote)
            AddLevel(offer, quote, isAsk, place);
        else
            AddLevel(offer, depth, isAsk, place - inQuote);
    }
    if (!IsGiven(offer.price))
        offer.price = quote.last;
    if (!IsGiven(offer.price))
        offer.price = quote.prevClose;
    return offer;
}

// 0 leaves the quantity to the user.
int CountShares(double lots, const CodeRecord& record)
{
    const bool isWanted = g_tradeStrategySettings.quantitySwitches[0] && g_tradeStrategySettings.quantitySwitches[1];
    const double shares = lots * record.lotSize;
    // The range is checked before the cast, because a double beyond int can't be converted. 60
    // lots of 100 make 6000 shares.
    return isWanted && shares > 0 && shares <= std::numeric_limits<int>::max() ? static_cast<int>(shares) : 0;
}

} // namespace

void PlaceLevelOrder(int level, const CodeRecord& record, TradeAction kind)
{
    if (!TC_DoPellamJy)
        return;
    const Offer offer = FindOffer(level, record);
    const std::string price = FloatToPriceStr(offer.price, GetPriceDecimals(&record));
    const std::string shares = IntToCString(CountShares(offer.lots, record), 0);
    TC_DoPellamJy(
        kind, level, Is888Code(&record) ? BasketMarket : record.market, record.code, record.name, price.c_str(), shares.c_str(), 0);
    if (CWnd* frame = GetMainWnd())
        frame->SetForegroundWindow();
}

void LoadTradeStrategySettings()
{
    TradeStrategySettings settings {};
    int length = sizeof settings;
    const bool isAnswered = TC_DoPellamGN && TC_DoPellamGN(TradeSettings, nullptr, 0, &settings, &length, 0);
    g_tradeStrategySettings = isAnswered ? settings : TradeStrategySettings {};
}
