#include "data/bridge/ModuleRecords.h"

#include "data/store/table/InstrumentValues.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <span>

namespace
{

// Where a piece of the store's quote goes.
struct Piece
{
    int to;
    int from;
    int size;
};

constexpr Piece quotePieces[] = {
    { 0, 0, 28 }, { 28, 32, 4 }, { 32, 36, 4 }, { 36, 40, 4 }, { 44, 48, 4 }, { 48, 52, 4 }, { 53, 142, 4 }, { 57, 146, 4 },
};
constexpr Piece quoteDepth[] = { { 61, 60, 20 }, { 81, 80, 20 }, { 101, 100, 20 }, { 121, 120, 20 } };
constexpr Piece quoteOfIndex[] = { { 61, 28, 4 }, { 65, 56, 4 }, { 69, 80, 4 }, { 73, 120, 4 } };

constexpr Piece briefPieces[] = { { 0, 0, 2 }, { 2, 4, 20 }, { 22, 32, 4 }, { 26, 36, 4 }, { 30, 40, 4 }, { 38, 48, 4 }, { 42, 52, 4 } };
constexpr Piece briefDepth[] = { { 47, 60, 4 }, { 51, 100, 4 }, { 55, 60, 12 }, { 67, 80, 12 }, { 79, 100, 12 }, { 91, 120, 12 } };
constexpr Piece briefOfIndex[] = { { 47, 28, 4 }, { 51, 56, 4 }, { 55, 80, 4 }, { 59, 120, 4 }, { 63, 60, 12 }, { 75, 100, 8 } };

void CopyPieces(std::span<const Piece> pieces, const QuoteRecord& quote, char* to)
{
    for (const Piece& piece : pieces)
        std::memcpy(to + piece.to, reinterpret_cast<const char*>(&quote) + piece.from, static_cast<size_t>(piece.size));
}

template <typename Value>
void Put(char* record, int at, Value value)
{
    std::memcpy(record + at, &value, sizeof value);
}

int InnerVolume(const QuoteRecord& quote) { return quote.volume - quote.outerVolume; }

// Figures that are kept in units of 10,000.
struct Figure
{
    int to;
    size_t from;
};
constexpr Figure figures[] = {
    { 61, offsetof(FinanceFigures, totalShares) }, { 77, offsetof(FinanceFigures, bShares) }, { 81, offsetof(FinanceFigures, hShares) }, { 89, offsetof(FinanceFigures, totalAssets) },
    { 93, offsetof(FinanceFigures, currentAssets) }, { 97, offsetof(FinanceFigures, fixedAssets) }, { 101, offsetof(FinanceFigures, intangibleAssets) },
    { 109, offsetof(FinanceFigures, currentLiabilities) }, { 117, offsetof(FinanceFigures, capitalReserve) }, { 121, offsetof(FinanceFigures, netAssets) },
    { 125, offsetof(FinanceFigures, mainRevenue) }, { 129, offsetof(FinanceFigures, mainProfit) }, { 133, offsetof(FinanceFigures, otherProfit) },
    { 137, offsetof(FinanceFigures, operatingProfit) }, { 141, offsetof(FinanceFigures, investmentIncome) }, { 145, offsetof(FinanceFigures, subsidyIncome) },
    { 149, offsetof(FinanceFigures, nonOperatingBalance) }, { 153, offsetof(FinanceFigures, priorYearAdjustment) }, { 157, offsetof(FinanceFigures, profitBeforeTax) },
    { 161, offsetof(FinanceFigures, profitAfterTax) }, { 165, offsetof(FinanceFigures, netProfit) }, { 169, offsetof(FinanceFigures, undistributedProfit) },
};

constexpr float unit = 10000;

float Over(float value, float divisor) { return IsGiven(std::fabs(divisor)) ? value / divisor : 0; }

std::array<float, 4> OfWarrant(const CodeRecord& code, const QuoteRecord& quote)
{
    const WarrantValues values = CalcWarrantValues(&code, &quote);
    return { static_cast<float>(values.leverage), static_cast<float>(values.intrinsic), static_cast<float>(values.premium), 0 };
}

std::array<float, 4> PerShare(const CodeRecord& code)
{
    const FinanceFigures& of = code.finance;
    if (!(of.totalShares > 1))
        return {};
    const float assets = IsGiven(std::fabs(of.adjustedNetAssetsPerShare)) ? of.adjustedNetAssetsPerShare : of.netAssets / of.totalShares;
    return { of.undistributedProfit / of.totalShares, Over(of.netProfit * 12, code.reportMonths) / of.totalShares,
        of.capitalReserve / of.totalShares, assets };
}

} // namespace

ModuleQuoteRecord MakeModuleQuote(const CodeRecord* code, const QuoteRecord& quote)
{
    ModuleQuoteRecord record {};
    CopyPieces(quotePieces, quote, record.data());
    Put(record.data(), 40, InnerVolume(quote));
    Put(record.data(), 52, static_cast<std::uint8_t>(quote.flags & 3));
    CopyPieces(IsIndexRecord(code) ? std::span<const Piece>(quoteOfIndex) : quoteDepth, quote, record.data());
    return record;
}

size_t MakeModuleBriefQuote(const CodeRecord* code, const QuoteRecord& quote, char* brief)
{
    const bool isIndex = IsIndexRecord(code);
    CopyPieces(briefPieces, quote, brief);
    Put(brief, 34, InnerVolume(quote));
    Put(brief, 46, static_cast<std::uint8_t>(quote.flags & 3));
    CopyPieces(isIndex ? std::span<const Piece>(briefOfIndex) : briefDepth, quote, brief);
    return isIndex ? ModuleBriefIndexSize : ModuleBriefQuoteSize;
}

ModuleFinanceRecord MakeModuleFinance(const CodeRecord& code, const QuoteRecord& quote)
{
    ModuleFinanceRecord made {};
    char* const record = made.data();
    text::SetField(record, 8, text::Field(code.name), false);
    Put(record, 9, static_cast<std::int16_t>(std::clamp<float>(code.lotSize, 0, INT16_MAX)));
    Put(record, 11, static_cast<std::int32_t>(code.minuteVolume));
    Put(record, 49, code.floatShares * unit);
    Put(record, 53, static_cast<std::int32_t>(code.listingDate));
    Put(record, 57, static_cast<std::int16_t>(code.region));
    Put(record, 59, static_cast<std::int16_t>(code.industry));
    const FinanceFigures of = code.finance;
    for (const Figure& figure : figures) {
        float value = 0;
        std::memcpy(&value, reinterpret_cast<const char*>(&of) + figure.from, sizeof value);
        Put(record, figure.to, value * unit);
    }
    for (int at : { 105, 113 })
        Put(record, at, static_cast<float>(of.longTermInvestment));
    Put(record, 173, static_cast<float>(of.adjustedNetAssetsPerShare));
    Put(record, 177, IsGiven(of.netAssets) ? of.netProfit / of.netAssets * 100 : 0.0f);
    const int kind = GetCodeKind(code.market, text::Field(code.code));
    Put(record, 181, IsWarrantKind(kind) ? OfWarrant(code, quote) : PerShare(code));
    Put(record, 197, IsGiven(of.totalAssets) ? of.netAssets / of.totalAssets : 0.0f);
    return made;
}
