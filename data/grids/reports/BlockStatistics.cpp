#include "data/grids/reports/BlockStatistics.h"

#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr double Tiny = 0.0001;

double Ratio(double value, double base, double leastBase) { return base > leastBase ? value / base : NoCellValue; }

// Hosts tell the flows of past days for shares, hardly for indexes and funds. Of a new share no days are missing.
bool KnowsPastFlows(int stock)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
    const MultiDayStatRecord* days = code ? g_stockTable->GetMultiDayStats(code->market, code->index) : nullptr;
    if (!days || !g_stockTable->KnowsPastDays())
        return false;
    const int kind = GetCodeKind(code->market, text::Field(code->code));
    return days->pastActivity[1] > 0 || IsAOrBShareKind(kind);
}

} // namespace

const std::optional<CBlockStatistician::Move>& CBlockStatistician::GetMove(int stock)
{
    const auto [found, isNew] = m_moves.try_emplace(stock);
    if (const CodeRecord* code = isNew ? g_stockTable->GetCodeRecord(stock) : nullptr)
        found->second = CalcMove(*code);
    return found->second;
}

std::optional<CBlockStatistician::Move> CBlockStatistician::CalcMove(const CodeRecord& code) const
{
    constexpr double dayLimit = 0.101; // a new listing's first day would outweigh its whole block
    QuoteRecord quote {};
    g_stockTable->GetQuote(&code, &quote);
    Move move { .price = GetCurrentPrice(quote) };
    if (!m_range) {
        if (!IsGiven(quote.last) || !IsGiven(quote.prevClose))
            return {};
        move.change = std::clamp((move.price - quote.prevClose) / quote.prevClose, -dayLimit, dayLimit);
        move.lots = GetCodeVolume(&code, quote);
        move.amount = quote.amount;
        return move;
    }

    DayBars all = ReadDayBars(&code);
    const size_t end = CountBarsUpTo(all, m_range->end);
    if (end == 0) // not yet listed
        return {};
    const size_t reference = std::clamp<size_t>(CountBarsBefore(all, m_range->start), 1, end) - 1;
    const std::span<DayRecord> bars = std::span(all).subspan(reference, end - reference);
    AdjustDayBars(code, bars);
    for (const DayRecord& bar : bars.subspan(1)) {
        move.lots += GetScaledCount(bar);
        move.amount += bar.amount;
    }
    move.lots /= GetBarUnitsPerLot(&code);
    if (const double before = bars.front().close; IsGiven(before))
        move.change = (bars.back().close - before) / before;
    return move;
}

BlockStatistics CBlockStatistician::Sum(const IndexList& members)
{
    constexpr double monthsOfYear = 12;
    BlockStatistics block { .members = static_cast<int>(members.size()) };
    if (members.empty())
        return block;
    double counted = 0, changes = 0, weightedChanges = 0, weights = 0, lots = 0, amount = 0, floatShares = 0, value = 0, profit = 0;
    double bestChange = 0;
    const CodeRecord* leader = nullptr;
    for (const int stock : members) {
        const std::optional<Move>& move = GetMove(stock);
        if (!move)
            continue;
        const CodeRecord& code = *g_stockTable->GetCodeRecord(stock);
        ++counted;
        changes += move->change;
        amount += move->amount;
        const bool isIndex = IsIndexRecord(&code); // its shares are those of the whole market, its price is none
        if (code.floatShares > 0 && !isIndex) {    // futures have none, and would turn the others over many times
            const double weight = move->price * code.floatShares;
            weightedChanges += move->change * weight;
            weights += weight;
            lots += move->lots;
            floatShares += code.floatShares;
        }
        if (IsGiven(move->price) && code.reportMonths > 0 && !isIndex) {
            value += move->price * code.finance.totalShares;
            profit += code.finance.netProfit * monthsOfYear / code.reportMonths;
        }
        block.rising += move->change > Tiny;
        if (move->change > Tiny && move->change >= bestChange) {
            bestChange = move->change;
            leader = &code;
        }
    }
    block.averageChange = Ratio(changes * 100, counted, 0);
    block.weightedChange = Ratio(weightedChanges * 100, weights, 1);
    block.amount = amount;
    block.turnover = Ratio(lots, floatShares, 1); // lots of 100 against units of 10,000: percent
    block.earningsRatio = Ratio(value, profit, Tiny);
    block.leader = leader ? GetInstrumentKey(leader) : std::string();
    if (!m_range) {
        IndexList withPast = members; // of the others today's flow would pass for that of many days
        std::erase_if(withPast, [](int stock) { return !KnowsPastFlows(stock); });
        const auto today = g_stockTable->SumMultiDayStats(members), past = g_stockTable->SumMultiDayStats(withPast);
        const bool hasPast = !withPast.empty();
        block.flows = { today[0], hasPast ? past[1] : NoCellValue, hasPast ? past[2] : NoCellValue, today[3] };
    }
    return block;
}
