#include "data/grids/funds/FundFigures.h"

#include "data/grids/GridRow.h"
#include "modules/api/IsGiven.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace
{

std::span<const FundHolding> HoldingsOf(const FundHoldRecord& record) { return { record.holdings, static_cast<size_t>(record.count) }; }

double PercentOfCapital(const CodeRecord& code, double shares)
{
    return code.finance.totalShares > 1 ? shares * 100 / (code.finance.totalShares * Wan) : NoCellValue;
}

QuoteRecord QuoteOf(const CodeRecord* code)
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(code, &quote);
    return quote;
}

} // namespace

const FundBaseRecord* FindFundBase(std::string_view fund)
{
    const auto found = std::ranges::find_if(g_funds.base, [fund](const FundBaseRecord& record) { return record.code == fund; });
    return found == g_funds.base.end() ? nullptr : &*found;
}

std::span<const FundHolding> FindFundHoldings(std::string_view fund)
{
    const auto found = std::ranges::find_if(g_funds.holdings, [fund](const FundHoldRecord& record) { return record.code == fund; });
    return found == g_funds.holdings.end() ? std::span<const FundHolding>() : HoldingsOf(*found);
}

TopHolding FindTopHolding(std::string_view fund)
{
    TopHolding top;
    for (const FundHolding& holding : FindFundHoldings(fund)) {
        const CodeRecord* code = g_stockTable->FindCodeRecordAnyMarket(holding.code);
        const QuoteRecord quote = QuoteOf(code);
        const double gain = IsGiven(quote.last) ? double { quote.last - quote.prevClose } * holding.shares : 0;
        if (top.code.empty() || (code && gain > top.gain))
            top = { holding.code, gain };
    }
    return top;
}

std::vector<FundHolderEntry> ListFundHolders(std::string_view instrument)
{
    std::vector<FundHolderEntry> holders;
    const CodeRecord* code = g_stockTable->FindCodeRecordAnyMarket(instrument);
    if (!code || g_funds.base.empty())
        return holders;
    for (const FundHoldRecord& record : g_funds.holdings) {
        for (const FundHolding& holding : HoldingsOf(record)) {
            if (holding.code != instrument || !std::isfinite(holding.shares))
                continue;
            const FundBaseRecord* fund = FindFundBase(record.code);
            const double ofAssets = fund && IsGiven(fund->size) ? holding.value * 100.0 / fund->size : NoCellValue;
            holders.push_back({ fund ? fund->name : record.code, holding.shares, PercentOfCapital(*code, holding.shares), ofAssets,
                holding.previousShares });
        }
    }
    std::ranges::stable_sort(holders, std::greater(), &FundHolderEntry::shares);
    return holders;
}

std::vector<HeavyHoldingRecord> ListHeavyHoldings()
{
    std::vector<HeavyHoldingRecord> all;
    std::unordered_map<const CodeRecord*, size_t> places;
    for (const FundHoldRecord& record : g_funds.holdings) {
        for (const FundHolding& holding : HoldingsOf(record)) {
            const CodeRecord* code = g_stockTable->FindCodeRecordAnyMarket(holding.code);
            if (!code)
                continue;
            const auto [place, isNew] = places.try_emplace(code, all.size());
            HeavyHoldingRecord& sum = isNew ? all.emplace_back(holding.code, code->name) : all[place->second];
            ++sum.funds;
            sum.shares += holding.shares;
            sum.change += holding.shares - holding.previousShares;
        }
    }
    for (const auto& [code, place] : places) {
        const QuoteRecord quote = QuoteOf(code);
        const double price = GetCurrentPrice(quote);
        all[place].percentOfCapital = PercentOfCapital(*code, all[place].shares);
        all[place].value = IsGiven(price) ? price * all[place].shares : NoCellValue;
    }
    return all;
}
