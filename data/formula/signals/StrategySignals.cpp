/*
 * Answers questions about a list of strategy records: which instruments have a signal on a day,
 * what it says, and which values a strategy gave. Records of kind Buy and Sell are signals and
 * pass through the user's switches in IsShown, except in GetCodeSignals; value points are read by
 * GetStrategyStocks alone. CollectStocks also leaves the market's state behind for GetState, so
 * that call has to come first. The steps at the end offer the lists to the shell and the values to
 * modules, and empty everything after login.
 */
#include "data/formula/signals/StrategySignals.h"

#include "data/bridge/ModuleServices.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <bit>

namespace
{

bool IsSignal(const StrategySignalRecord& record)
{
    return record.kind == StrategySignalRecord::Buy || record.kind == StrategySignalRecord::Sell;
}

bool IsOf(const StrategySignalRecord& record, const CodeRecord* code)
{
    // Codes are compared as numbers, so "000001" matches 1. Leading zeros are lost that way, and
    // the market has to agree too.
    return code && record.market == code->market && record.code == text::ToInt(text::Field(code->code));
}

template <typename Test>
CStrategySignals::Records Select(const CStrategySignals::Records& records, int maximum, Test isWanted)
{
    CStrategySignals::Records found;
    for (const StrategySignalRecord& record : records) {
        // Keeps the order of the records and takes the first ones up to the maximum.
        if (std::ssize(found) < maximum && isWanted(record))
            found.push_back(record);
    }
    return found;
}

int StateOf(float value)
{
    constexpr float level = 10;
    constexpr int rising = 5, undecided = 3, falling = 6;
    // The limits themselves are undecided: 10 and -10 give 3, 10.5 gives 5 and -10.5 gives 6.
    return value > level ? rising : value < -level ? falling : undecided;
}

} // namespace

int CStrategySignals::GetSignalDate()
{
    constexpr int lastMinuteBefore = 15 * 60 + 45;
    // On the trading day itself, 15:45 still leads to the workday before and 15:46 to the day
    // itself. If the host's date is another one, the trading date is used at any hour.
    const bool isOut = GetHostDate() != g_state.tradingDate || GetMinuteOfDay() > lastMinuteBefore;
    return isOut ? g_state.tradingDate : PrevWorkdayDate(g_state.tradingDate);
}

bool CStrategySignals::IsShown(const StrategySignalRecord& record) const
{
    return IsSignal(record) && shown[record.kind == StrategySignalRecord::Buy ? Buys : Sells] && ShowsStrategy(record.strategy);
}

CStrategySignals::Records CStrategySignals::GetCodeSignals(const CodeRecord* code, int maximum) const
{
    return Select(records, maximum, [code](const StrategySignalRecord& record) { return IsSignal(record) && IsOf(record, code); });
}

IndexList CStrategySignals::CollectStocks(int date, int maximum)
{
    // Reset first, so a day without a state record reads as unknown and not as the day asked for
    // before.
    m_state = -1;
    IndexList found;
    for (auto record = records.rbegin(); record != records.rend() && std::ssize(found) < maximum; ++record) {
        if (record->date != date)
            continue;
        if (record->strategy == StrategySignalRecord::MarketState)
            m_state = StateOf(record->value);
        // State records drop out here by themselves: their strategy number is 10, and
        // ShowsStrategy accepts 1 to 3.
        const int index = IsShown(*record) ? g_stockTable->GetCodeIndexOfNumber(record->code, record->market) : -1;
        // An instrument with several signals is listed once, at the place of its last one.
        if (index >= 0 && std::ranges::find(found, index) == found.end())
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

std::string CStrategySignals::GetSignalText(const CodeRecord* code, int date, bool kindOnly, int& kind) const
{
    // Takes the first match from the front of the list, whereas CollectStocks walks from the back.
    const auto found = std::ranges::find_if(
        records, [&](const StrategySignalRecord& record) { return record.date == date && IsShown(record) && IsOf(record, code); });
    if (found == records.end())
        return {};
    if (!kindOnly)
        return text::Format("%d号策略", int { found->strategy });
    // Written only on this path; with a strategy name or an empty result the caller's value stays
    // as it was.
    kind = found->kind;
    return kind == StrategySignalRecord::Buy ? "买" : "卖";
}

CStrategySignals::Records CStrategySignals::GetStrategyStocks(
    const CodeRecord* code, int strategy, int fromDate, int toDate, int maximum) const
{
    return Select(records, maximum, [&](const StrategySignalRecord& record) {
        // Both dates are included. A record with code 0 fits any instrument, whatever its market,
        // and also a null code.
        return record.kind == StrategySignalRecord::ValuePoint && record.strategy == strategy && record.date >= fromDate
            && record.date <= toDate && (record.code == 0 || IsOf(record, code));
    });
}

namespace
{

// Modules get the four bytes of a value as they are.
std::vector<ModuleServices::DatedValue> GiveValues(const CodeRecord& code, int strategy, int from, int to, int maximum)
{
    std::vector<ModuleServices::DatedValue> values;
    // A copy of the value is made first, since no reference can be bound to a field of a packed
    // struct. The bits pass unchanged: 1.0 arrives as 1065353216, not as 1.
    for (const StrategySignalRecord& record : g_strategySignals.GetStrategyStocks(&code, strategy, from, to, maximum))
        values.push_back({ record.date, std::bit_cast<std::int32_t>(float { record.value }) });
    return values;
}

const LifeStep serves(LifeStep::AfterSettings, 0, [] {
    g_shell.strategyStocks = [](int date) { return g_strategySignals.CollectStocks(date); };
    g_moduleServices.strategyValues = GiveValues;
});
// Replaces the whole object, so the switches return to their defaults along with the records and
// the state.
const LifeStep beginsEmpty(LifeStep::AfterLogin, 0, [] { g_strategySignals = {}; });

} // namespace
