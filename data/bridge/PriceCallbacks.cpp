#include "data/bridge/ModuleCallbacks.h"

#include "data/bridge/ModuleServices.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/table/Turnover.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace
{

constexpr size_t codeRoom = 21;

std::string_view CodeText(const char* code) { return code ? std::string_view(code, strnlen(code, codeRoom - 1)) : std::string_view(); }

// The store knows only the quotes that a page has asked for. Those that modules want are fetched together, for their next look.
void AskForQuote(const CodeRecord* record)
{
    constexpr unsigned pause = 1500;
    static IndexList wanted;
    static auto askedAt = GetTickCount() - pause;
    const int index = g_stockTable->GetGlobalIndex(record);
    if (std::ranges::count(wanted, index) == 0)
        wanted.push_back(static_cast<std::int16_t>(index));
    if (!g_moduleServices.refreshQueue || GetTickCount() - askedAt < pause)
        return;
    askedAt = GetTickCount();
    g_moduleServices.refreshQueue->AddJob(g_hMainWnd, WM_QUOTES_REFRESHED, 0, 0, RefreshQuotes, std::exchange(wanted, {}));
}

} // namespace

int GetInstrumentPrice(char* code, short market, char* nameOut, int* lastOut, int* previousCloseOut)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(CodeText(code), market);
    if (nameOut) {
        const std::string_view name = record ? text::Field(record->name) : CodeText(code);
        text::SetField(nameOut, name.size() + 1, name);
    }
    QuoteRecord quote {};
    if (record) {
        g_stockTable->GetQuote(record, &quote);
        AskForQuote(record);
    }
    if (lastOut)
        *lastOut = std::bit_cast<int>(float { quote.last });
    if (previousCloseOut)
        *previousCloseOut = std::bit_cast<int>(float { quote.prevClose });
    return 1;
}

int GetMarqueeQuote(char* code, short market, void* out)
{
    if (!out)
        return 1;
    MarqueeQuote shown {};
    if (const CodeRecord* record = g_stockTable->FindCodeRecord(CodeText(code), market)) {
        QuoteRecord quote {};
        g_stockTable->GetQuote(record, &quote);
        shown.decimals = static_cast<std::int16_t>(GetPriceDecimals(record));
        shown.last = quote.last;
        shown.previousClose = quote.prevClose;
        shown.volume = static_cast<float>(quote.volume);
        if (record->market <= Shanghai && !IsIndexRecord(record) && record->floatShares > 1) {
            const auto minutes = static_cast<float>(GetCodeElapsedMinutes(record));
            shown.turnover = static_cast<float>(GetTurnoverOfLots(*record, quote.volume));
            if (minutes > 0 && record->minuteVolume > 0)
                shown.volumeRatio = shown.volume / minutes / static_cast<float>(record->minuteVolume);
        }
    }
    std::memcpy(out, &shown, sizeof shown);
    return 1;
}
