#include "data/bridge/ArbitrageSet.h"

#include "data/bridge/ModuleEntries.h"
#include "data/quote/LinkWindows.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>

namespace
{

constexpr char indexCode[] = "000300";

ArbitrageSet ReadConfiguredSet()
{
    constexpr int configured = 4; // the fifth is kept, but not offered
    ArbitrageSet set {};
    set.count = configured;
    for (int i = 0; i < ArbitrageSet::Room; ++i) {
        const SpreadSettings::Leg& leg = g_settings.spread.legs[i];
        set.orders[i] = static_cast<std::int16_t>(leg.order);
        set.markets[i] = static_cast<std::int16_t>(leg.market);
        set.ratios[i] = leg.ratio;
        text::SetField(set.codes[i], text::Upper(text::Trim(leg.code))); // as it was typed
    }
    return set;
}

void Append(ArbitrageSet& set, std::string_view code, int market, bool isIndex)
{
    const int at = set.count++;
    set.markets[at] = static_cast<std::int16_t>(market);
    set.ratios[at] = 1;
    set.isIndex[at] = isIndex;
    text::SetField(set.codes[at], code);
}

ArbitrageSet MakeDefaultSet(int maximum)
{
    ArbitrageSet set {};
    const int most = std::clamp(maximum, 0, ArbitrageSet::Room);
    for (const std::int16_t index : g_stockTable->GetIndexFuturesCodes()) {
        if (const CodeRecord* record = set.count < most ? g_stockTable->GetCodeRecord(index) : nullptr)
            Append(set, text::Field(record->code), record->market, false);
    }
    if (set.count < most)
        Append(set, indexCode, Shanghai, true);
    return set;
}

void Value(ArbitrageBatch& batch)
{
    const CodeRecord* first = g_stockTable->FindCodeRecord(text::Field(batch.firstCode), batch.firstMarket);
    const CodeRecord* second = g_stockTable->FindCodeRecord(text::Field(batch.secondCode), batch.secondMarket);
    if (!first || !second)
        return;
    const bool isAgainstIndex = first->market == IndexFuturesMarket && text::Field(second->code) == indexCode;
    if (first->market != second->market && !isAgainstIndex)
        return;
    const int multiplier = first->market > Shanghai ? int { first->contract.multiplier } : 1;
    batch.spread = double { GetCurrentPrice(first) } - GetCurrentPrice(second);
    batch.profit = static_cast<double>(batch.quantity) * multiplier * (batch.openingSpread - batch.spread);
}

int RatioOf(const ArbitrageSet& set, const CodeRecord& code)
{
    int ratio = 0;
    for (int i = 0; i < set.count; ++i) {
        if (text::Field(set.codes[i]) == text::Field(code.code))
            ratio = set.ratios[i];
    }
    return ratio;
}

// The smallest change of its price: a contract's own one may be several units of the last decimal.
double PriceStepOf(const CodeRecord& code)
{
    constexpr double toldIn = 100; // the host tells it in hundredths
    const double step = code.market > Shanghai ? std::round(static_cast<double>(code.contract.firstRatio) * toldIn) / toldIn : 0;
    return step > 0 ? step : std::pow(10.0, -GetPriceDecimals(&code));
}

TradeSpreadLeg MakeLeg(const CodeRecord& code, TradeAction side, int ratio, float price)
{
    constexpr double indexStep = 0.01;
    const bool isIndex = code.market == Shanghai && text::Field(code.code) == indexCode;
    const int decimals = GetPriceDecimals(&code);
    TradeSpreadLeg leg { .isTraded = !isIndex, .market = code.market, .side = static_cast<std::uint8_t>(side) };
    text::SetField(leg.code, text::Field(code.code));
    text::SetField(leg.name, text::Field(code.name));
    leg.quantity = static_cast<std::int32_t>(std::min<std::int64_t>(std::int64_t { g_settings.spread.unitsPerOrder } * ratio, INT32_MAX));
    const double shown = std::pow(10.0, decimals);
    leg.price = std::round(price * shown) / shown; // a float's rest would add a cent to the margin
    leg.multiplier = code.market > Shanghai ? code.contract.multiplier : 1;
    leg.decimals = decimals;
    leg.priceStep = isIndex ? indexStep : PriceStepOf(code);
    return leg;
}

std::optional<TradeSpreadAnswer> SendSpreadRequest(const TradeSpreadRequest& request)
{
    const size_t size = sizeof request - (std::size(request.legs) - request.legCount) * sizeof(TradeSpreadLeg);
    TradeSpreadAnswer answer {};
    int length = sizeof answer;
    if (!TC_DoPellamGN || !TC_DoPellamGN(TradeSpread, &request, static_cast<int>(size), &answer, &length, 0))
        return {};
    return answer;
}

} // namespace

int LoadArbitragePair(ArbitrageSet& set, int maximum)
{
    set = g_settings.spread.isConfigured ? ReadConfiguredSet() : MakeDefaultSet(maximum);
    for (int i = 0; i < set.count; ++i) {
        if (!g_stockTable->FindCodeRecord(text::Field(set.codes[i]), set.markets[i]))
            text::SetField(set.codes[i], "N/A");
    }
    return set.count;
}

std::vector<ArbitrageBatch> QueryArbitrageBatches(int query)
{
    constexpr size_t room = 100;
    if (!TC_GetJyStatus || !TC_DoPellamGN || !(TC_GetJyStatus(nullptr, nullptr, 0) & 1))
        return {};
    char asked[50] = {};
    std::memcpy(asked, &query, sizeof query);
    std::vector<ArbitrageBatch> batches(room);
    int length = static_cast<int>(room * sizeof(ArbitrageBatch));
    if (!TC_DoPellamGN(TradeSpreadBatches, asked, sizeof asked, batches.data(), &length, 0))
        length = 0;
    batches.resize(std::min(static_cast<size_t>(std::max(length, 0)) / sizeof(ArbitrageBatch), room));
    std::ranges::for_each(batches, Value);
    return batches;
}

int PlaceArbitrageOrder(const CodeRecord* first, float firstPrice, const CodeRecord* second, float secondPrice, std::string& message)
{
    if (!first || !second || first == second) {
        message = "套利品种不合法，两品种相同或不存在";
        return -1;
    }
    if (!CheckTradeLogin(g_hMainWnd))
        return -1;
    ArbitrageSet set;
    LoadArbitragePair(set, ArbitrageSet::Room);
    const int firstRatio = RatioOf(set, *first), secondRatio = RatioOf(set, *second);
    if (firstRatio < 1 || secondRatio < 1) {
        message = "套利品种不合法，\r\n请在套利矩阵中切换相应的套利品种(双击矩阵单元)，\r\n套利品种请在套利设置中设置。";
        return -1;
    }
    const auto answer = SendSpreadRequest({ .batch = -1,
        .command = TradeSpreadRequest::NewOrder,
        .legCount = 2,
        .legs = { MakeLeg(*first, SellAction, firstRatio, firstPrice), MakeLeg(*second, BuyAction, secondRatio, secondPrice) } });
    if (answer && !answer->isDone)
        message = text::Field(answer->text);
    return answer && answer->isDone ? answer->result : -1;
}

bool SendArbitrageBatchCommand(bool cancel, int batch, std::string& message)
{
    if (!CheckTradeLogin(g_hMainWnd))
        return false;
    const auto answer = SendSpreadRequest({ .batch = batch, .command = cancel ? TradeSpreadRequest::Cancel : TradeSpreadRequest::Close });
    if (answer)
        message = text::Field(answer->text);
    return answer && answer->isDone;
}
