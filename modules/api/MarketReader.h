#pragma once

// The terminal's data as outside modules read it: through the callback that they were given, in its records.

#include "modules/api/ModuleCallbacks.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct MarketInstrument
{
    std::string code;
    std::string name;
    short market = 0;
    int decimals = 2;
    bool isIndex = false;

    bool operator==(const MarketInstrument&) const = default;
};

struct [[gnu::packed]] MarketQuote
{
    std::int32_t first;
    float previousClose;
    float open;
    float high;
    float low;
    float last;
    std::int32_t spare;
    std::int32_t volume;
    std::int32_t currentVolume;
    float amount;
    char further[121];
};
static_assert(sizeof(MarketQuote) == 161);

using MarketFinance = std::array<char, 201>; // by the offsets of the finance record

// What those bought and sold who took the other side's price, in yuan.
struct MarketFlow
{
    static constexpr int SizeCount = 4; // of orders, the largest first
    struct Amounts
    {
        double bought = 0, sold = 0;
        bool operator==(const Amounts&) const = default;
    };
    struct Span
    {
        int days = 1;
        double traded = 0; // 0: the host hasn't told
        Amounts bySize[SizeCount];

        Amounts SumOfLargest(int sizes) const
        {
            Amounts sum;
            for (int size = 0; size < sizes; ++size)
                sum = { sum.bought + bySize[size].bought, sum.sold + bySize[size].sold };
            return sum;
        }
    };
    Span today;
    Span past[3] = { { 3 }, { 5 }, { 10 } }; // without today, which is one of their days
};

// What one share brings to those who held it over the close before.
struct MarketDividend
{
    int date = 0;
    double cash = 0;
    double newShares = 0; // below 0 in a consolidation

    // For a whole holding. Parts of a share don't count.
    long long SharesFor(long long held) const
    {
        constexpr double tiny = 0.00001;
        const double shares = newShares * static_cast<double>(held);
        return static_cast<long long>(shares + std::copysign(tiny, shares));
    }
};

struct MarketBlock
{
    std::string name;
    std::vector<MarketInstrument> members; // of Shenzhen and Shanghai
    bool hasOthers = false;
    int kind = ModuleCategories; // a CMarketReader::BlockKind
};

class CMarketReader
{
public:
    enum BlockKind {
        Categories = ModuleCategories,
        Regions = ModuleRegions,
        Industries = ModuleIndustries,
        Concepts = ModuleConcepts,
        UserBlocks = ModuleUserBlocks,
        OwnIndexes = ModuleComposites,
    };

    void Use(ModuleDataCallback data) { m_data = data; }

    int GetActiveIndex() const { return static_cast<int>(Ask({}, 0, ModuleActiveInstrument, nullptr, 0)); } // -1: none
    int CountPageTurns() const { return static_cast<int>(Ask({}, 0, ModulePageTurns, nullptr, 0)); }

    bool GetInstrument(int index, MarketInstrument& found) const
    {
        ModuleCodeRecord record {};
        if (index < 0 || Ask({}, 0, ModuleCodeOfIndex, &record, 0, static_cast<unsigned long>(index)) <= 0)
            return false;
        found = { Text(record.code), Text(record.name), record.market, record.decimals, record.isIndex != 0 };
        return true;
    }

    bool FindInstrument(std::string_view code, short market, MarketInstrument& found) const
    {
        ModuleProfileRecord profile {};
        if (Ask(code, market, ModuleProfile, &profile, 0) <= 0)
            return false;
        found = { std::string(code), Text(profile.name), market, profile.decimals, profile.isIndex != 0 };
        return true;
    }

    bool GetQuote(const MarketInstrument& of, MarketQuote& quote) const
    {
        quote = {};
        return Ask(of.code, of.market, ModuleQuote, &quote, 0) > 0;
    }
    bool GetFinance(const MarketInstrument& of, MarketFinance& figures) const
    {
        figures = {};
        return Ask(of.code, of.market, ModuleFinance, figures.data(), 0) > 0;
    }

    // Nothing while the host has sent none for today.
    std::optional<MarketFlow> GetOrderFlow(const MarketInstrument& of) const
    {
        constexpr int money = 2, activeBuys = 2, activeSells = 3;
        constexpr double countUnit = 0.00002;
        struct [[gnu::packed]]
        {
            std::uint16_t reserved;
            float factors[3];
            std::uint16_t counts[3][MarketFlow::SizeCount][4];
            struct [[gnu::packed]]
            {
                float factor;
                std::uint16_t counts[MarketFlow::SizeCount][4];
                float further[2];
            } past[3];
            char instrument[9];
        } record {};
        static_assert(sizeof record == 251);
        MarketQuote quote;
        if (!GetQuote(of, quote) || Ask(of.code, of.market, ModuleOrderFlow, &record, 0) <= 0 || !(record.factors[money] > 0))
            return {};

        MarketFlow flow;
        flow.today.traded = quote.amount;
        for (int size = 0; size < MarketFlow::SizeCount; ++size) {
            const double unit = record.factors[money] * countUnit;
            flow.today.bySize[size] = { record.counts[money][size][activeBuys] * unit, record.counts[money][size][activeSells] * unit };
            for (size_t i = 0; i < std::size(flow.past); ++i) {
                const auto past = record.past[i];
                flow.past[i].traded = past.factor;
                flow.past[i].bySize[size] = { past.counts[size][activeBuys] * countUnit * past.factor,
                    past.counts[size][activeSells] * countUnit * past.factor };
            }
        }
        return flow;
    }

    // The highest and the lowest price of a day behind this close; nothing where there are none.
    struct Limits
    {
        float upper = 0;
        float lower = 0;
    };
    std::optional<Limits> GetLimits(const MarketInstrument& of, float previousClose, bool isNextDay) const
    {
        float prices[3] = { previousClose };
        if (Ask(of.code, of.market, ModuleLimitPrices, prices, 0, 0, isNextDay) <= 0)
            return {};
        return Limits { prices[1], prices[2] };
    }

    // The quote host's day and time; nothing before the first login.
    struct Clock
    {
        int date = 0; // yyyymmdd
        int time = 0; // hhmmss
    };
    std::optional<Clock> GetClock() const
    {
        const ModuleProgramState state = GetProgramState();
        if (!state.isClockKnown)
            return {};
        return Clock { state.hostDate, state.hostTime };
    }

    // The day that its trades count for: where they go on past midnight, the evening's. 0 before the first login.
    int GetMarketDay(const MarketInstrument& of) const
    {
        return static_cast<int>(std::max(Ask(of.code, of.market, ModuleMarketDay, nullptr, 0), 0L));
    }

    // "行情时间:2026-12-25 10:32", "行情日期:2026-12-25" once the day's trade is over, or "脱机行情:2026-12-25" without its host.
    std::string GetQuoteTime(const MarketInstrument& of) const
    {
        char time[ModuleQuoteTimeSize] = {};
        Ask(of.code, of.market, ModuleQuoteTime, time, 0);
        return Text(time);
    }

    // The day that the terminal's tables are of; 0 while the main host is away.
    int GetTradingDay() const
    {
        const ModuleProgramState state = GetProgramState();
        return state.isConnected ? state.tradingDate : 0;
    }

    // Whether the host of this instrument's quotes is there and has sent one in the last seconds.
    bool HasNewQuote(const MarketInstrument& of) const
    {
        const ModuleProgramState state = GetProgramState(of);
        return (of.market > LastOfMain ? state.isExtendedConnected : state.isConnected) && state.isQuoteNew;
    }

    // A future, once it has expired.
    bool IsNoLongerListed(const MarketInstrument& of) const
    {
        MarketInstrument found;
        return GetProgramState().isExtendedConnected && !FindInstrument(of.code, of.market, found);
    }

    // Else its prices are shown dim.
    bool IsFed(const MarketInstrument& of) const { return Ask(of.code, of.market, ModuleIsFed, nullptr, 0) != 0; }

    // Oldest first.
    std::vector<MarketDividend> GetDividends(const MarketInstrument& of) const
    {
        constexpr double sharesTold = 10;
        std::vector<ModuleDividend> told(static_cast<size_t>(std::max(Ask(of.code, of.market, ModuleDividends, nullptr, -1), 0L)));
        if (!told.empty())
            Ask(of.code, of.market, ModuleDividends, told.data(), static_cast<short>(told.size()));
        std::vector<MarketDividend> dividends;
        for (const ModuleDividend one : told)
            dividends.push_back({ one.date, WithoutNoise(one.cash) / sharesTold, WithoutNoise(one.newShares) / sharesTold });
        return dividends;
    }

    ModuleMarketPhase GetPhase(const MarketInstrument& of) const { return GetProgramState(of).phase; }

    std::vector<MarketBlock> GetBlocks(BlockKind kind) const
    {
        constexpr bool withOthers = true;
        const long room = Ask({}, 0, static_cast<short>(kind), nullptr, -1, 0, withOthers);
        if (room < static_cast<long>(sizeof(ModuleBlockList)))
            return {};
        std::vector<char> bytes(static_cast<size_t>(room));
        if (Ask({}, 0, static_cast<short>(kind), bytes.data(), 0, 0, withOthers) <= 0)
            return {};

        ModuleBlockList list;
        std::memcpy(&list, bytes.data(), sizeof list);
        std::vector<MarketBlock> blocks(std::min<size_t>(list.count, ModuleBlockList::Room));
        size_t at = sizeof list;
        for (size_t i = 0; i < blocks.size(); ++i) {
            blocks[i].name = Text(list.names[i]);
            blocks[i].kind = kind;
            ModuleCodeItem item;
            for (int left = list.memberCounts[i]; left > 0 && at + sizeof item <= bytes.size(); --left, at += sizeof item) {
                std::memcpy(&item, &bytes[at], sizeof item);
                if (item.market <= LastOfMain)
                    blocks[i].members.push_back({ Text(item.code), Text(item.name), item.market });
                else
                    blocks[i].hasOthers = true;
            }
        }
        return blocks;
    }

    // The newest ones, oldest first and adjusted for ex-rights.
    template <typename Bar>
    std::vector<Bar> GetDayBars(const MarketInstrument& of, short most) const
    {
        static_assert(sizeof(Bar) == 35);
        std::vector<Bar> bars(static_cast<size_t>(most));
        bars.resize(static_cast<size_t>(std::clamp<long>(Ask(of.code, of.market, ModuleDayBars, bars.data(), most, 0, true), 0, most)));
        return bars;
    }

private:
    static constexpr short LastOfMain = 1; // of the main host's markets

    ModuleProgramState GetProgramState(const MarketInstrument& of = {}) const
    {
        ModuleProgramState state {};
        Ask(of.code, of.market, ModuleProgram, &state, 0);
        return state;
    }

    long Ask(std::string_view code, short market, short type, void* buffer, short count, unsigned long param = 0, bool flag = false) const
    {
        if (!m_data)
            return -1;
        char text[24] = {};
        std::copy_n(code.begin(), std::min(code.size(), sizeof text - 1), text);
        return m_data(text, market, type, buffer, count, {}, {}, flag, param);
    }
    template <size_t Size>
    static std::string Text(const char (&field)[Size])
    {
        return std::string(text::Field(field));
    }

    ModuleDataCallback m_data = nullptr;
};
