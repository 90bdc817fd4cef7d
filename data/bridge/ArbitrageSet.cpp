#include "data/bridge/ArbitrageSet.h"

#include "data/bridge/ModuleEntries.h"
#include "data/quote/LinkWindows.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr char indexCode[] = "000300";
constexpr int indexFutures = 47; // their market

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
        text::SetField(set.codes[i], leg.code);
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

double LastPrice(const CodeRecord* record)
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(record, &quote);
    return quote.last < 0.0001f ? quote.prevClose : quote.last;
}

void Value(ArbitrageBatch& batch)
{
    const CodeRecord* first = g_stockTable->FindCodeRecord(text::Field(batch.firstCode), batch.firstMarket);
    const CodeRecord* second = g_stockTable->FindCodeRecord(text::Field(batch.secondCode), batch.secondMarket);
    if (!first || !second)
        return;
    const bool isAgainstIndex = first->market == indexFutures && text::Field(second->code) == indexCode;
    if (first->market != second->market && !isAgainstIndex)
        return;
    const int multiplier = first->market > Shanghai ? int { first->contract.multiplier } : 1;
    batch.spread = LastPrice(first) - LastPrice(second);
    batch.profit = static_cast<double>(batch.quantity) * multiplier * (batch.openingSpread - batch.spread);
}

} // namespace

int LoadArbitragePair(ArbitrageSet& set, int maximum)
{
    set = {};
    if (!g_stockTable)
        return 0;
    set = g_settings.spread.isConfigured ? ReadConfiguredSet() : MakeDefaultSet(maximum);
    for (int i = 0; i < set.count; ++i) {
        if (!g_stockTable->FindCodeRecord(text::Field(set.codes[i]), set.markets[i]))
            text::SetField(set.codes[i], "N/A");
    }
    return set.count;
}

std::vector<ArbitrageBatch> QueryArbitrageBatches(int query)
{
    constexpr int listRequest = 75;
    constexpr size_t room = 100;
    if (!g_stockTable || !TC_GetJyStatus || !TC_DoPellamGN || !(TC_GetJyStatus(nullptr, nullptr, 0) & 1))
        return {};
    char asked[50] = {};
    std::memcpy(asked, &query, sizeof query);
    std::vector<ArbitrageBatch> batches(room);
    int length = static_cast<int>(room * sizeof(ArbitrageBatch));
    if (!TC_DoPellamGN(listRequest, asked, sizeof asked, batches.data(), &length, 0))
        length = 0;
    batches.resize(std::min(static_cast<size_t>(std::max(length, 0)) / sizeof(ArbitrageBatch), room));
    std::ranges::for_each(batches, Value);
    return batches;
}

bool SubmitTradeBatch(BatchOperation operation, int batch, std::string& reason)
{
    constexpr std::int32_t closeCode = 2, cancelCode = 3;
    const std::int32_t asked[] = { operation == CloseBatch ? closeCode : cancelCode, batch };
    TradeSpreadAnswer answer {};
    int length = 0;
    if (!g_hMainWnd || !TC_DoPellamGN || !TC_DoPellamGN(TradeSpread, asked, sizeof asked, &answer, &length, 0))
        return false;
    reason = text::Field(answer.text);
    return answer.isDone;
}
